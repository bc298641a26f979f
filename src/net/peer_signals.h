#pragma once

#include <boost/signals2/signal.hpp>

class CNode;

// How the network layer speaks to whoever knows the chain. Receivers run on the thread that raises the signal, without
// any lock of the network layer. They are connected before the network starts and disconnected after it has stopped.
struct CPeerEventSignals
{
    // The last answer counts; DEFAULT stands for a question that nobody receives.
    template<typename T, T DEFAULT>
    struct LastAnswer
    {
        using result_type = T;
        template<typename Answers>
        T operator()(Answers answer, Answers end) const
        {
            T last = DEFAULT;
            for (; answer != end; ++answer)
                last = *answer;
            return last;
        }
    };

    // The height of our chain, for our "version". May not wait for a block to connect.
    boost::signals2::signal<int(), LastAnswer<int, 0>> GetHeight;

    // Answers what the peer still waits for, then handles at most one of its messages (CNode::TakeMessage), or goes on
    // with the last one. False ends the connection. Raised while there is something to do (CNode::HasWork). For a peer
    // that does not read its answers, only its blocks and payments are.
    boost::signals2::signal<bool(CNode& peer), LastAnswer<bool, false>> ProcessMessages;

    // Sends what is due. Most announcements wait for a call with `fTrickle`. Whoever we trust always gets it. Of the
    // others it is one in each round, and up to ten times a second one that we have called, both chosen by chance.
    boost::signals2::signal<void(CNode& peer, bool fTrickle)> SendMessages;

    // Once for each peer, before its first message and after its last. Any thread that makes or ends connections
    // raises them, so they may not wait for a block to connect either.
    boost::signals2::signal<void(int nPeerId, CNode& peer)> InitializeNode;
    boost::signals2::signal<void(int nPeerId)> FinalizeNode;

    // The oldest protocol version that the chain's present rules allow.
    boost::signals2::signal<int(), LastAnswer<int, 70919>> GetMinPeerVersion;
};
