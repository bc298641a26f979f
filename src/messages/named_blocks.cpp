/*
 * Decides which blocks to ask one peer for, and in what order. Each name is an entry in one of two
 * lists, older or news, and byHash holds an iterator to it, so both have to change together.
 * AskForNext marks entries as asked and queues them in owed; Received takes them off again, and
 * then Erase, NoteParent or Refuse tells what became of the block. A pass that runs out of
 * candidates sets fNothingNext, which spares further passes until one of the other methods clears
 * it.
 */
#include "messages/named_blocks.h"

#include <algorithm>
#include <utility>

namespace {

// A block may be lost now and then. Who never sends it could have us load the next ones for ever.
constexpr int kMaxSkipped = 3;

} // namespace

void CNamedBlocks::AddNews(const uint256& hash)
{
    if (byHash.contains(hash))
        return;
    // The oldest news goes first, which also makes room in the total: with 4,000 older names and
    // 1,000 news, the new one still fits.
    if (news.size() >= MAX_NEWS)
        Erase(news.front().hash);
    if (size() < MAX_SIZE)
        Insert(news.end(), {.hash = hash, .fNews = true});
}

void CNamedBlocks::AddOlder(const uint256& hash)
{
    if (const auto found = byHash.find(hash); found != byHash.end()) {
        // A splice moves the list node itself, so the iterator in byHash stays valid. A name that
        // is already among the older ones keeps its place.
        if (std::exchange(found->second->fNews, false))
            older.splice(older.end(), news, found->second);
    } else if (size() < MAX_SIZE) {
        Insert(older.end(), {.hash = hash, .fNews = false});
    }
    fNothingNext = false;
}

void CNamedBlocks::Insert(Entries::const_iterator position, const CEntry& entry)
{
    // The position must belong to the list that fNews selects, and the hash must not be named yet,
    // or the list would get an entry that byHash does not lead to.
    byHash.emplace(entry.hash, (entry.fNews ? news : older).insert(position, entry));
    fNothingNext = false;
}

void CNamedBlocks::Erase(const uint256& hash)
{
    fNothingNext = false;
    // The hash may be a reference into the very entry that goes, so it is not read after the
    // extract.
    if (const auto erased = byHash.extract(hash))
        (erased.mapped()->fNews ? news : older).erase(erased.mapped());
}

// Its parent is never here, so nothing asks for it, and as it has a name, no later block leads back to it.
void CNamedBlocks::Refuse(const uint256& hash)
{
    NoteParent(hash, hash);
}

bool CNamedBlocks::IsAsked(const uint256& hash) const
{
    const auto found = byHash.find(hash);
    return found != byHash.end() && found->second->fAsked;
}

std::vector<uint256> CNamedBlocks::AskForNext(size_t nMost, bool fWithNews, const Condition& IsHere)
{
    // Cannot wrap around, as Ask lets owed grow to MAX_SIZE at most.
    nMost = std::min(nMost, MAX_SIZE - owed.size());
    if (fNothingNext || nMost == 0)
        return {};
    std::vector<uint256> vNext;
    AskForNextOf(older, nMost, IsHere, vNext);
    // Without news the pass is incomplete, so fNothingNext is not set here.
    if (!vNext.empty() || !fWithNews)
        return vNext;
    AskForNextOf(news, nMost, IsHere, vNext);
    if (vNext.empty() && owed.empty())
        vNext = AskForLostParent(IsHere);
    fNothingNext = vNext.size() < nMost;
    return vNext;
}

void CNamedBlocks::AskForNextOf(const Entries& entries, size_t nMost, const Condition& IsHere,
                                std::vector<uint256>& vNext)
{
    for (auto next = entries.begin(); next != entries.end() && vNext.size() < nMost;) {
        // Steps on before the entry is looked at, because Erase below would invalidate an iterator
        // to it.
        const CEntry& entry = *next++;
        if (entry.fAsked || entry.nSkipped > kMaxSkipped)
            continue;
        const uint256 hash = entry.hash;
        if (IsHere(hash)) {
            // A parent that is already asked for is enough, since answers come in order: if 3 came
            // before 2, one pass asks for 2 and then 3.
            Erase(hash);
        } else if (entry.hashParent.IsNull() || IsAsked(entry.hashParent) || IsHere(entry.hashParent)) {
            Ask(hash);
            vNext.push_back(hash);
        }
    }
}

// All that is left was refused, or has come too early, and its parents may have no names here. But who has a block has
// its parent.
std::vector<uint256> CNamedBlocks::AskForLostParent(const Condition& IsHere)
{
    for (const Entries* entries : {&older, &news}) {
        for (auto child = entries->begin(); child != entries->end(); ++child) {
            const uint256 hashParent = child->hashParent;
            if (hashParent.IsNull() || byHash.contains(hashParent) || IsHere(hashParent) || size() >= MAX_SIZE)
                continue;
            // Placed right before its child, so that a later pass meets the parent first.
            Insert(child, {.hash = hashParent, .fNews = child->fNews});
            Ask(hashParent);
            return {hashParent};
        }
    }
    return {};
}

void CNamedBlocks::Ask(const uint256& hash)
{
    if (owed.size() >= MAX_SIZE)
        return;
    // A block without a name here is owed all the same, only without the mark.
    owed.push_back(hash);
    if (const auto found = byHash.find(hash); found != byHash.end())
        found->second->fAsked = true;
}

void CNamedBlocks::Received(const uint256& hash)
{
    const auto found = std::ranges::find(owed, hash);
    if (found == owed.end())
        return;
    // If 2, 3 and 4 are owed and 3 comes, 2 counts as skipped once, both 2 and 3 may be asked for
    // again, and 4 stays owed.
    for (auto answered = owed.begin(); answered <= found; ++answered) {
        const auto entry = byHash.find(*answered);
        if (entry == byHash.end())
            continue;
        entry->second->fAsked = false;
        entry->second->nSkipped += answered < found ? 1 : 0;
    }
    owed.erase(owed.begin(), found + 1);
    fNothingNext = false;
}

bool CNamedBlocks::NoteParent(const uint256& hash, const uint256& hashParent)
{
    // The name may be gone by now, as Erase comes before Refuse when a block is judged. When there
    // is no room for it, nothing is noted.
    AddNews(hash);
    const auto found = byHash.find(hash);
    if (found == byHash.end())
        return false;
    fNothingNext = false;
    return std::exchange(found->second->hashParent, hashParent) == hashParent;
}

void CNamedBlocks::ForgetQuestions()
{
    // The noted parents stay, so a refused block is still not asked for.
    for (auto& [hash, entry] : byHash) {
        entry->fAsked = false;
        entry->nSkipped = 0;
    }
    owed.clear();
    fNothingNext = false;
}
