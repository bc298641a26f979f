#include "foundation/assertion.h"
#include "net/address_manager.h"
#include "net/filtered_block.h"
#include "net/tor_control.h"
#include "sockets/host_names.h"
#include "sockets/network_subnet.h"
#include "sockets/socks5.h"

#include <sys/socket.h>

#include <span>
#include <string>

using Bytes = std::span<const unsigned char>;

// An address book that can be read is whole: what it writes reads as the same.
static void ReadAddressBook(Bytes bytes)
{
    const auto written = [](const CAddressManager& book) {
        CDataStream stream(STREAM_DISK, 1);
        book.WriteTo(stream);
        return stream;
    };
    // A book is large, so one that is refused at once only takes time.
    if (bytes.size() < 50 || bytes[1] != 32)
        return;
    CAddressManager book;
    CDataStream in(bytes, STREAM_DISK, 1);
    try {
        book.ReadFrom(in);
    } catch (const std::ios_base::failure&) {
        return;
    }
    CDataStream first = written(book);
    const std::string strFirst = first.str();
    CAddressManager copy;
    copy.ReadFrom(first);
    ASSERT(written(copy).str() == strFirst);

    const CPeerAddress selected = book.SelectForConnection();
    book.MarkAttempt(selected);
    book.MarkGood(selected);
    book.AddAddresses(book.SampleForGetAddr(), selected);
}

// Addresses and subnets have a text that gives them back.
static void ReadTexts(Bytes bytes)
{
    const std::string text(bytes.begin(), bytes.end());
    CNetworkEndpoint endpoint;
    if (ResolveEndpointNumeric(text, endpoint, 1))
        ASSERT(CNetworkEndpoint(endpoint.ToString()) == endpoint);
    if (const CNetworkSubnet subnet(text); subnet.IsValid())
        ASSERT(CNetworkSubnet(subnet.ToString()).ToString() == subnet.ToString());
    ParseReplyMapping(text);
}

// A proxy that says all of this at once, and then ends the connection.
static void HearProxy(Bytes bytes)
{
    int descriptors[2];
    ASSERT(socketpair(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK, 0, descriptors) == 0);
    CSocket near(descriptors[0]);
    const CSocket far(descriptors[1]);
    SendToSocket(far, bytes);
    shutdown(far.Descriptor(), SHUT_WR);
    const CProxyCredentials credentials{"user", "password"};
    Socks5Connect("host", 1, &credentials, near);
}

static void ReadLightClient(Bytes bytes)
{
    CDataStream in(bytes, STREAM_NETWORK, 1);
    try {
        CPeerBloomFilter filter;
        in >> filter;
        CTransaction tx;
        in >> tx;
        if (filter.IsWithinSizeLimits())
            filter.MatchesTransaction(tx);
    } catch (const std::ios_base::failure&) {
    }
    CDataStream proofBytes(bytes, STREAM_NETWORK, 1);
    try {
        CPartialMerkleProof proof;
        proofBytes >> proof;
        std::vector<uint256> vMatched;
        proof.ExtractMatches(vMatched);
    } catch (const std::ios_base::failure&) {
    }
}

// What strangers, proxies and files tell the network layer. The first byte chooses who speaks.
extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t nSize)
{
    constexpr void (*readers[])(Bytes) = {ReadAddressBook, ReadTexts, HearProxy, ReadLightClient};
    if (nSize > 0)
        readers[data[0] % std::size(readers)]({data + 1, nSize - 1});
    return 0;
}
