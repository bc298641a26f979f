/*
 * Keeps the payment requests in the wallet's address book, as values of the address to be paid,
 * each under the key "rr" and its id. Listing walks all entries and picks out these keys; storing
 * and erasing build the same key again, so the three must agree on its form.
 */
#include "qt/models/receive_requests.h"

#include "script/address.h"
#include "wallet/address_book.h"
#include "wallet/wallet.h"

#include <charconv>

namespace {

const std::string kPrefix = "rr"; // "rr1" is the key of the first request

} // namespace

std::vector<CStoredRequest> ListReceiveRequests(const CWallet& wallet)
{
    std::vector<CStoredRequest> requests;
    LOCK(wallet.cs_wallet);
    for (const auto& [destination, entry] : wallet.addressBook.GetEntries())
        for (const auto& [strKey, strValue] : entry.mapData) {
            // The bare prefix has no id and is passed over as well.
            if (strKey.size() <= kPrefix.size() || !strKey.starts_with(kPrefix))
                continue;
            // The id starts as 0 and stays so when no number follows the prefix: "rr12" gives 12,
            // "rrx" gives 0.
            CStoredRequest& request = requests.emplace_back(CStoredRequest{0, strValue});
            std::from_chars(strKey.data() + kPrefix.size(), strKey.data() + strKey.size(), request.id);
        }
    return requests;
}

bool StoreReceiveRequest(CWallet& wallet, const std::string& strAddress, int64_t id, const std::string& bytes)
{
    LOCK(wallet.cs_wallet);
    return wallet.addressBook.AddDestinationValue(CEncodedAddress(strAddress).GetDestination(),
                                                  kPrefix + std::to_string(id), bytes);
}

bool EraseReceiveRequest(CWallet& wallet, const std::string& strAddress, int64_t id)
{
    LOCK(wallet.cs_wallet);
    return wallet.addressBook.EraseDestinationValue(CEncodedAddress(strAddress).GetDestination(),
                                                    kPrefix + std::to_string(id));
}
