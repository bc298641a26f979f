#include "commands/context.h"
#include "commands/groups.h"
#include "commands/json_forms.h"
#include "foundation/data_stream.h"
#include "foundation/version.h"
#include "validation/chain_state.h"

#include <univalue.h>

// What the REST interface serves: blocks and transactions.

namespace {

template<typename Record>
CDataStream ToNetworkBytes(const Record& record)
{
    CDataStream stream(STREAM_NETWORK, PROTOCOL_VERSION);
    stream << record;
    return stream;
}

RestErr NotFound(const CRestResource& resource)
{
    return {404, resource.strHash + " not found"};
}

CRestReply RestGetTransaction(const std::string& text)
{
    const CChainState& chain = Node().chain;
    const CRestResource resource = ParseRestResource(text);
    CTransaction tx;
    uint256 hashBlock;
    if (!chain.GetTransaction(resource.hash, tx, hashBlock, true))
        throw NotFound(resource);
    return BuildRestReply(resource.format, ToNetworkBytes(tx), [&] {
        UniValue object(UniValue::VOBJ);
        TransactionToJson(chain, tx, hashBlock, object);
        return object;
    });
}

template<bool fTxDetails>
CRestReply RestGetBlock(const std::string& text)
{
    const CChainState& chain = Node().chain;
    const CRestResource resource = ParseRestResource(text);
    const CBlockIndex* pindex;
    {
        LOCK(cs_main);
        pindex = chain.mapBlockIndex.Find(resource.hash);
    }
    const std::shared_ptr<const CBlock> pblock = pindex ? chain.ReadBlock(*pindex) : nullptr;
    if (!pblock)
        throw NotFound(resource);
    return BuildRestReply(resource.format, ToNetworkBytes(*pblock),
                          [&] { return BlockToJson(chain, *pblock, *pindex, fTxDetails); });
}

constexpr CRestEndpoint kRestEndpoints[] = {
    {"/rest/tx/", RestGetTransaction},
    {"/rest/block/notxdetails/", RestGetBlock<false>},
    {"/rest/block/", RestGetBlock<true>},
};

} // namespace

std::span<const CRestEndpoint> RestEndpoints()
{
    return kRestEndpoints;
}
