/*
 * Base for the conversations of the fuzz targets: it owns one incoming peer and the message table,
 * and turns input bytes into payloads. Derived classes register their handlers in messages before
 * they send, because Receive calls what it finds for a command.
 */
#pragma once

#include "decisions.h"
#include "foundation/assertion.h"
#include "foundation/data_stream.h"
#include "foundation/version.h"
#include "messages/layer_messages.h"
#include "net/peer_network.h"

#include <cstdint>
#include <ios>
#include <span>

// What a stranger says to the layers above the chain, as the bytes of the fuzzer decide: garbage, and records from a
// store, whole or with bytes changed.
class CLayerTalk : protected CFuzzDecisions
{
protected:
    CLayerTalk(std::span<const unsigned char> bytesIn, CPeerNetwork& networkIn)
        : CFuzzDecisions(bytesIn), network(networkIn)
    {}
    // The network belongs to a world that outlives this object, so the peers of one input must not
    // stay for the next.
    ~CLayerTalk() { network.Stop(); }

    void SendGarbage(std::span<const char* const> commands)
    {
        CDataStream garbage(STREAM_NETWORK, PROTOCOL_VERSION);
        const auto piece = Piece();
        garbage.write(piece.data(), piece.size());
        Receive(commands[Number(commands.size())], garbage);
    }
    template<typename Record>
    void SendRecord(const char* command, const Record& record)
    {
        CDataStream payload(STREAM_NETWORK, PROTOCOL_VERSION);
        payload << record;
        Damage(payload);
        Receive(command, payload);
    }
    void Damage(CDataStream& stream)
    {
        // Changes up to three bytes, or none; a mask of 0 leaves its byte as it was. The stream
        // must not be empty, as the place is taken modulo its size.
        for (size_t nLeft = Number(4); nLeft > 0; --nLeft)
            stream.data()[(Number(256) * 256 + Number(256)) % stream.size()] ^= static_cast<unsigned char>(Number(256));
    }

    CPeerNetwork& network;
    const CNodeHandle peer = network.AddPeer(CSocket(), {.fIncoming = true});
    CLayerMessages messages;

private:
    void Receive(const char* command, CDataStream& payload)
    {
        try {
            (*messages.FindMessage(command))(*peer, payload, [](int) {});
        } catch (const std::ios_base::failure&) {
            // the payload ends early
        }
        // Answers are thrown away, or they would pile up over a long input.
        peer->TakeUnsentBytes();
    }
};
