#pragma once

#include "foundation/uint256.h"

#include <cstddef>
#include <cstdint>
#include <deque>
#include <functional>
#include <list>
#include <map>
#include <vector>

// The blocks that a peer has named and that we lack, in the order in which to ask for them, and which of them it owes
// us.
//
// A name stays until the block is here, whatever else happens to it: peers name none of their last 1,000 blocks twice.
// So of the news, the last 1,000 are kept: a sync of days needs the places for what comes before. Of the others it is
// the first ones, or strangers would fill the memory.
class CNamedBlocks
{
public:
    static constexpr size_t MAX_SIZE = 5000;
    static constexpr size_t MAX_NEWS = 1000;

    // News is what the peer announces when it has just got it. All that it names of the older chain comes before that.
    void AddNews(const uint256& hash);
    void AddOlder(const uint256& hash);
    // The block is here, whoever sent it, or has come and is about to be judged. Others may follow it now.
    void Erase(const uint256& hash);
    // The block that the peer has sent is not valid. It is not asked for it again, nor for what comes after it, until
    // others have brought a valid one with this name.
    void Refuse(const uint256& hash);
    size_t size() const { return byHash.size(); }

    using Condition = std::function<bool(const uint256& hash)>;
    // The next ones, at most so many, which the peer owes us from now on: news only when nothing else is left. What
    // came before its parent is asked for once more behind that. `IsHere` tells which blocks we have.
    std::vector<uint256> AskForNext(size_t nMost, bool fWithNews, const Condition& IsHere);
    // One that is asked for out of its turn.
    void Ask(const uint256& hash);
    // The peer has sent the block. Peers answer in order: what it was asked for before and has not sent, it does not
    // have, or that was lost.
    void Received(const uint256& hash);
    // It has sent the block before its parent. True when that happens again.
    bool NoteParent(const uint256& hash, const uint256& hashParent);
    // Whatever the peer was asked for may be asked for again.
    void ForgetQuestions();
    size_t CountOwed() const { return owed.size(); }

private:
    struct CEntry
    {
        uint256 hash;
        uint256 hashParent = {}; // known once the block came too early; the block itself when it was refused
        bool fNews;
        bool fAsked = false;
        uint8_t nSkipped = 0; // so many times the peer has sent a later one instead
    };
    using Entries = std::list<CEntry>;

    void Insert(Entries::const_iterator position, const CEntry& entry);
    bool IsAsked(const uint256& hash) const;
    void AskForNextOf(const Entries& entries, size_t nMost, const Condition& IsHere, std::vector<uint256>& vNext);
    std::vector<uint256> AskForLostParent(const Condition& IsHere);

    Entries older, news;
    std::map<uint256, Entries::iterator> byHash;
    std::deque<uint256> owed;  // in the order of the questions, also what others have brought meanwhile
    bool fNothingNext = false; // as long as nothing changes
};
