#include "chaindata/block.h"
#include "foundation/assertion.h"
#include "foundation/data_stream.h"
#include "foundation/version.h"

#include <algorithm>
#include <span>

// Whatever can be read as a record is written back as the same bytes; everything else throws a stream failure.
template<typename Record>
static void ReadAndWriteBack(std::span<const unsigned char> bytes)
{
    CDataStream in(bytes, STREAM_NETWORK, PROTOCOL_VERSION);
    Record record;
    try {
        in >> record;
    } catch (const std::ios_base::failure&) {
        return;
    }
    record.ToText();
    CDataStream out(STREAM_NETWORK, PROTOCOL_VERSION);
    out << record;
    ASSERT(out.size() == bytes.size() - in.size() && std::equal(out.begin(), out.end(), bytes.begin()));
}

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t nSize)
{
    ReadAndWriteBack<CTransaction>({data, nSize});
    ReadAndWriteBack<CBlock>({data, nSize});
    const CScript script(std::span(data, nSize));
    script.CountRedeemSigOps(script);
    return 0;
}
