#include "wallet/wallet_records.h"

#include "foundation/data_stream.h"
#include "foundation/text.h"
#include "foundation/version.h"
#include "wallet/wallet_tx.h"

namespace {

// The names that fields of a transaction have, or once had, among its attributes.
void EraseReserved(Attributes& attributes)
{
    for (const char* name : {"fromaccount", "version", "spent", "n", "timesmart"})
        attributes.erase(name);
}

} // namespace

void PutOrderPosition(Attributes& attributes, int64_t nOrderPosition)
{
    if (nOrderPosition != -1)
        attributes["n"] = Int64ToString(nOrderPosition);
}

int64_t TakeOrderPosition(Attributes& attributes)
{
    const auto node = attributes.extract("n");
    return node.empty() ? -1 : ToInt64(node.mapped());
}

bool CAccountingRecord::IsStorable() const
{
    return strOtherAccount.size() <= MAX_TEXT && PackComment().size() <= MAX_TEXT;
}

std::string CAccountingRecord::PackComment() const
{
    std::string strPacked = strComment.c_str();
    Attributes attributes = mapAttributes;
    attributes.erase("n");
    PutOrderPosition(attributes, nOrderPosition);
    if (attributes.empty() && vchExtra.empty())
        return strPacked;
    CDataStream stream(STREAM_DISK, ClientVersionNumber);
    stream << '\0' << attributes;
    stream.write(vchExtra.data(), vchExtra.size());
    return strPacked + stream.str();
}

void CAccountingRecord::UnpackComment(const std::string& strPacked)
{
    mapAttributes.clear();
    vchExtra.clear();
    strComment = strPacked.c_str();
    if (strComment.size() < strPacked.size()) {
        const std::string strRest = strPacked.substr(strComment.size() + 1);
        CDataStream stream({reinterpret_cast<const unsigned char*>(strRest.data()), strRest.size()}, STREAM_DISK,
                           ClientVersionNumber);
        stream >> mapAttributes;
        vchExtra.assign(stream.begin(), stream.end());
    }
    nOrderPosition = TakeOrderPosition(mapAttributes);
}

Attributes CWalletTx::PackAttributes() const
{
    Attributes packed = mapAttributes;
    EraseReserved(packed);
    packed["fromaccount"] = strFromAccount;
    PutOrderPosition(packed, nOrderPosition);
    if (nSmartTime != 0)
        packed["timesmart"] = Int64ToString(nSmartTime);
    return packed;
}

void CWalletTx::UnpackAttributes()
{
    strFromAccount = mapAttributes["fromaccount"];
    nOrderPosition = TakeOrderPosition(mapAttributes);
    const auto smartTime = mapAttributes.find("timesmart");
    nSmartTime = smartTime == mapAttributes.end() ? 0 : static_cast<uint32_t>(ToInt64(smartTime->second));
    EraseReserved(mapAttributes);
}
