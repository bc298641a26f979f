/*
 * Keeps the objects of one kind together with the votes on them, decides what comes in, and drops
 * what no longer holds. An object goes through Add, which checks rules and then the fee, and ends
 * in `entries`, or in `waiting` until CheckWaiting finds its fee confirmed. A vote goes through
 * AddVote, which checks masternode and signature, and then KeepVote, which settles it against
 * earlier votes. CheckAndRemove judges all entries anew, and ListOffers and TakeNews pass on only
 * what it left valid. Fee searches run on copies without the lock, so results are written back by
 * looking the hash up again.
 */
#include "governance/voted_objects.h"

#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "masternode/chain_view.h"
#include "masternode/masternode_list.h"
#include "masternode/message_signer.h"
#include "masternode/sporks.h"
#include "net/peer_network.h"
#include "script/signed_message.h"

#include <limits>
#include <utility>

namespace {

constexpr size_t kSpentChecks = 20; // at each call

// Whether a vote may follow the one that its masternode has cast before. Their times are strangers' numbers.
bool MayReplace(int64_t nPrevious, int64_t nTime, int64_t nLeastSeconds, const uint256& hash, std::string& strError)
{
    // Equal times pass this test but fail the next one, as 0 seconds have gone by.
    if (nTime < nPrevious) {
        strError = FormatString("new vote older than existing vote - %s\n", hash.ToText());
        return false;
    }
    // Subtracted as unsigned numbers, since the distance between two extreme signed times would
    // overflow. The result is exact because nTime is not the smaller one here.
    const uint64_t nSeconds = static_cast<uint64_t>(nTime) - static_cast<uint64_t>(nPrevious);
    // With a least distance of 3600, a vote of time 1000 can be followed by one of 4600, but not
    // by one of 4599.
    if (nSeconds >= static_cast<uint64_t>(nLeastSeconds))
        return true;
    strError =
        FormatString("time between votes is too soon - %s - %d sec < %d sec\n", hash.ToText(), nSeconds, nLeastSeconds);
    return false;
}

} // namespace

template<typename Object>
CVotedObjects<Object>::CVotedObjects(const CGovernanceWorld& worldIn, std::function<std::string(const Object&)> TitleIn)
    : world(worldIn), Title(std::move(TitleIn))
{}

// Looking up.

template<typename Object>
void CVotedObjects<Object>::LookAtMasternodes() const
{
    // Has to run before tallies are read or ballots are asked whether they are listed, so that
    // both follow the present masternode list. That is why `ballots` is mutable: lookups that are
    // const refresh it too.
    ballots.SetMasternodes(world.list.ListKeys());
}

template<typename Object>
auto CVotedObjects<Object>::StoredOf(const uint256& hash, const CEntry& entry) const -> Stored
{
    // The tally is as fresh as the last LookAtMasternodes, which callers run first under the same
    // lock. fValid is older: CheckAndRemove set it, or it is still the initial true.
    return {hash, entry.object, entry.fValid, ballots.On(hash).tally, entry.fee};
}

template<typename Object>
auto CVotedObjects<Object>::List() const -> std::vector<Stored>
{
    LOCK(cs);
    LookAtMasternodes();
    std::vector<Stored> objects;
    for (const auto& [hash, entry] : entries)
        objects.push_back(StoredOf(hash, entry));
    return objects;
}

template<typename Object>
auto CVotedObjects<Object>::Find(const uint256& hash) const -> std::optional<Stored>
{
    LOCK(cs);
    LookAtMasternodes();
    const auto it = entries.find(hash);
    return it == entries.end() ? std::nullopt : std::optional(StoredOf(hash, it->second));
}

template<typename Object>
std::optional<Object> CVotedObjects<Object>::FindObject(const uint256& hash) const
{
    LOCK(cs);
    const auto it = entries.find(hash);
    return it == entries.end() ? std::nullopt : std::optional(it->second.object);
}

template<typename Object>
auto CVotedObjects<Object>::ListVotes(const uint256& hash) const -> std::vector<CCastVote<Vote>>
{
    LOCK(cs);
    LookAtMasternodes();
    std::vector<CCastVote<Vote>> votes;
    // Votes on an object that has not arrived are held in `ballots` too, but this gives an empty
    // list for it.
    if (entries.contains(hash))
        for (const auto& [key, ballot] : ballots.On(hash).mapBallots)
            votes.push_back({key, ballot.vote, ballot.IsListed()});
    return votes;
}

template<typename Object>
size_t CVotedObjects<Object>::size() const
{
    LOCK(cs);
    return entries.size();
}

template<typename Object>
size_t CVotedObjects<Object>::CountVotes() const
{
    LOCK(cs);
    return ballots.size();
}

template<typename Object>
bool CVotedObjects<Object>::IsKnown(const uint256& hash) const
{
    LOCK(cs);
    // An object turned down only for its fee is in none of these unless it waits, so it may be
    // asked for again.
    return entries.contains(hash) || waiting.contains(hash) || refused.Contains(hash) || removed.Contains(hash);
}

template<typename Object>
bool CVotedObjects<Object>::IsVoteKnown(const uint256& hash) const
{
    LOCK(cs);
    return ballots.Find(hash) != nullptr || refused.Contains(hash);
}

template<typename Object>
bool CVotedObjects<Object>::IsKept(const uint256& hash) const
{
    LOCK(cs);
    // The hash may be that of a vote or of an object. A vote is traced to its object, and any
    // other hash is looked up as an object itself, so an early vote gives false.
    const auto* pBallot = ballots.Find(hash);
    return entries.contains(pBallot ? pBallot->vote.GetObjectHash() : hash);
}

template<typename Object>
auto CVotedObjects<Object>::FindVoteToServe(const uint256& hash) -> std::optional<Vote>
{
    LOCK(cs);
    auto* pBallot = ballots.Find(hash);
    if (pBallot == nullptr)
        return std::nullopt;
    // Votes read from the file have no signer yet. The key is recovered from the signature at the
    // first request and stays in the ballot, so later requests are spared the work.
    if (!pBallot->signer.IsValid())
        pBallot->signer.RecoverFromCompact(SignedMessageDigest(pBallot->vote.SignedText()), pBallot->vote.vchSig);
    return pBallot->signer.IsValid() && pBallot->MayBeOffered() ? std::optional(pBallot->vote) : std::nullopt;
}

// Checks.

template<typename Object>
bool CVotedObjects<Object>::CheckRules(const Object& object, std::string& strError) const
{
    // Without a tip the rules are checked against height -1.
    const CBlockIndex* pindexTip = world.chain.GetTip();
    return object.IsValid(strError, Title(object), pindexTip ? pindexTip->nHeight : -1);
}

template<typename Object>
CFee CVotedObjects<Object>::LookForFee(const uint256& hash, const Object& object, std::string& strError) const
{
    return FindFee(world.transactions, world.chain.GetTip(), object.nFeeTXHash, hash, Object::kKind.nFee, strError);
}

template<typename Object>
bool CVotedObjects<Object>::CheckFee(const Object& object, std::string& strError) const
{
    return LookForFee(object.GetHash(), object, strError).state == CFee::GOOD;
}

template<typename Object>
int CVotedObjects<Object>::GetTenthOfMasternodes() const
{
    // Rounds down: 2,345 enabled masternodes give 234, and fewer than ten give 0, so that a single
    // nay more than yeas is then enough for removal.
    return static_cast<int>(world.list.CountEnabledMasternodes(world.sporks.GetMinPeerProtocolVersion()) / 10);
}

template<typename Object>
bool CVotedObjects<Object>::CheckVotesAndRules(const Object& object, const CVoteTally& votes, int nTenth,
                                               std::string& strError) const
{
    // Only votes of listed masternodes count. With a tenth of 100, 150 nays against 50 yeas leave
    // the object in, and 151 against 50 remove it, whatever the rules would say.
    if (votes.listed.nNays - votes.listed.nYeas <= nTenth)
        return CheckRules(object, strError);
    strError = Title(object) + "Active removal";
    return false;
}

template<typename Object>
bool CVotedObjects<Object>::Check(const Stored& stored, std::string& strError) const
{
    if (!CheckVotesAndRules(stored.object, stored.votes, GetTenthOfMasternodes(), strError))
        return false;
    // The fee found earlier is enough while it stands in the present chain; only otherwise is it
    // searched for again.
    if (stored.fee.StandsIn(world.chain.GetTip()) || CheckFee(stored.object, strError))
        return true;
    // Replaces the detailed reason that CheckFee has left.
    strError = Title(stored.object) + "Invalid collateral";
    return false;
}

// Objects that come.

template<typename Object>
bool CVotedObjects<Object>::Add(const Object& object, std::string& strError)
{
    const uint256 hash = object.GetHash();
    {
        LOCK(cs);
        // Success without a second announcement to the peers.
        if (entries.contains(hash))
            return true;
        if (removed.Contains(hash)) {
            strError = Title(object) + "Removed before";
            return false;
        }
    }
    // A breach of the rules is remembered, so that peers are not asked for the object again. A
    // failed fee search further down is not, because the fee may still turn up.
    if (!CheckRules(object, strError)) {
        LOCK(cs);
        refused.Insert(hash);
        return false;
    }
    // Runs without the lock because it asks the chain. If another thread adds the same object
    // meanwhile, Keep just writes the same entry again.
    const CFee fee = LookForFee(hash, object, strError);
    if (fee.state == CFee::GOOD) {
        Keep(hash, object, fee);
        return true;
    }
    LOCK(cs);
    // When the waiting room is full, the object is dropped without a trace and can be sent again
    // later.
    if (fee.state == CFee::YOUNG && waiting.size() < MAX_WAITING)
        waiting.insert({hash, {object, fee}});
    return false;
}

template<typename Object>
void CVotedObjects<Object>::CEntry::SetFee(const CFee& feeIn)
{
    fee = feeIn;
    // The time of an object is that of the block with its fee, which is the same for all nodes on
    // that chain. Without a block the time stays as it was.
    if (fee.pindex)
        object.nTime = fee.pindex->nTime;
}

template<typename Object>
void CVotedObjects<Object>::Keep(const uint256& hash, const Object& object, const CFee& fee)
{
    {
        LOCK(cs);
        // An object is either waiting or kept, not both.
        waiting.erase(hash);
        CEntry& entry = entries[hash];
        entry.object = object;
        entry.object.nTime = 0; // whoever passes it on can change that
        // After the reset, so that the time of the block is what remains.
        entry.SetFee(fee);
    }
    LogFormatCategory(Object::kKind.strLogCategory, "%s - new %s\n", Object::kKind.strObject, hash.ToText());
    // Sent once the entry is in place and the lock released, so a peer that asks at once can be
    // served.
    world.network.RelayInventoryToPeers(CInv(Object::kKind.nObjectType, hash));
}

// Votes that come.

template<typename Object>
VoteVerdict CVotedObjects<Object>::AddVote(const Vote& vote, std::string& strError, bool fMayBeEarly)
{
    if (!IsBareInput(vote.vin)) {
        strError = "Invalid input";
        LOCK(cs);
        refused.Insert(vote.GetHash());
        return VoteVerdict::Refused;
    }
    // A copy, so its key can be used without the list's lock. An unknown masternode is not held
    // against the vote, as its announcement may follow.
    const std::optional<CMasternode> mn = world.list.FindByVin(vote.vin.prevout);
    if (!mn) {
        strError = "Unknown masternode " + vote.vin.prevout.ToText();
        return VoteVerdict::UnknownMasternode;
    }
    // Before anything is remembered: a forged copy must not shut the true vote out.
    if (!VerifyMessage(mn->pubKeyMasternode, vote.vchSig, vote.SignedText())) {
        strError = "Failure to verify signature.";
        return VoteVerdict::BadSignature;
    }
    // The key that has just verified the signature goes along as the signer, which spares
    // FindVoteToServe the recovery.
    const VoteVerdict verdict = KeepVote(vote, mn->pubKeyMasternode, fMayBeEarly, strError);
    // Early votes are not announced: peers could not place them either. They stay in setNews until
    // TakeNews finds their object.
    if (verdict == VoteVerdict::Counted)
        world.network.RelayInventoryToPeers(CInv(Object::kKind.nVoteType, vote.GetHash()));
    return verdict;
}

template<typename Object>
VoteVerdict CVotedObjects<Object>::KeepVote(const Vote& vote, const CPubKey& signer, bool fMayBeEarly,
                                            std::string& strError)
{
    const uint256 hash = vote.GetHash();
    const uint256& hashObject = vote.GetObjectHash();
    const int64_t nLatest = GetTime() + BETWEEN_VOTES;
    LOCK(cs);
    const bool fEarly = !entries.contains(hashObject);
    if (fEarly && !fMayBeEarly) {
        strError = Object::UnknownText(hashObject);
        return VoteVerdict::Refused;
    }
    // Without this limit a vote dated far ahead would block its masternode, since MayReplace turns
    // down anything older. At time 10,000 the latest date allowed is 13,600.
    if (vote.nTime > nLatest) { // later it may be welcome
        strError = FormatString("new vote is too far ahead of current time - %s - nTime %d - Max Time %d\n",
                                hash.ToText(), vote.nTime, nLatest);
        return VoteVerdict::Refused;
    }
    if (removed.Contains(hashObject)) {
        strError = Object::UnknownText(hashObject);
        refused.Insert(hash);
        return VoteVerdict::Refused;
    }
    const auto& mapBallots = ballots.On(hashObject).mapBallots;
    // A masternode has one ballot on each object, so an earlier one must give way or win.
    if (const auto it = mapBallots.find(vote.vin.prevout.HashKey()); it != mapBallots.end()) {
        // Copied, because Erase below destroys the ballot it comes from.
        const uint256 hashPrevious = it->second.hash;
        const bool fReplace = MayReplace(it->second.vote.nTime, vote.nTime, BETWEEN_VOTES, hash, strError);
        // The loser of the two is remembered as refused. When the same vote comes twice, nothing
        // may be inserted, or the ballot we keep would be listed as refused; MayReplace then turns
        // the copy down for its 0 seconds.
        if (hash != hashPrevious)
            refused.Insert(fReplace ? hashPrevious : hash);
        if (!fReplace)
            return VoteVerdict::Refused;
        ballots.Erase(hashPrevious);
    }
    ballots.Insert(vote, hash, signer);
    setNews.insert(hash);
    if (!fEarly)
        return VoteVerdict::Counted;
    // Needs the new ballot in place, as it looks the voter up there and counts this vote too.
    LimitEarlyVotes(vote.vin.prevout);
    return VoteVerdict::Early;
}

template<typename Object>
void CVotedObjects<Object>::LimitEarlyVotes(const COutPoint& voter)
{
    // at() relies on the voter having a ballot, which KeepVote has just inserted. setObjects also
    // names objects that are there, so they are sorted out below.
    const auto& [key, pubKey, setObjects] = ballots.GetVoters().at(voter);
    std::vector<std::pair<int64_t, uint256>> early; // by time
    for (const uint256& hashObject : setObjects)
        if (!entries.contains(hashObject)) {
            const auto& ballot = ballots.On(hashObject).mapBallots.at(key);
            early.emplace_back(ballot.vote.nTime, ballot.hash);
        }
    // With the 101st early vote the oldest goes, and among equal times the one with the smallest
    // hash. That can be the vote just inserted. One removal is enough to stop growth, since each
    // call follows one insertion.
    if (early.size() > MAX_EARLY_VOTES)
        ballots.Erase(std::ranges::min(early).second);
}

// What peers may have.

template<typename Object>
std::vector<CInv> CVotedObjects<Object>::ListOffers(const uint256& hashWanted) const
{
    LOCK(cs);
    LookAtMasternodes();
    std::vector<CInv> offers;
    for (const auto& [hash, entry] : entries) {
        // An entry that is kept but not valid is left out together with its votes.
        if (!entry.fValid || (!hashWanted.IsNull() && hash != hashWanted))
            continue;
        // The object precedes its votes, so a peer that works through the list in order meets it
        // first.
        offers.emplace_back(Object::kKind.nObjectType, hash);
        for (const auto& [key, ballot] : ballots.On(hash).mapBallots)
            if (ballot.MayBeOffered())
                offers.emplace_back(Object::kKind.nVoteType, ballot.hash);
    }
    return offers;
}

template<typename Object>
std::vector<CInv> CVotedObjects<Object>::TakeNews(bool fAll)
{
    LOCK(cs);
    LookAtMasternodes();
    std::vector<CInv> offers;
    for (const auto& [hash, entry] : entries)
        if (entry.fValid)
            offers.emplace_back(Object::kKind.nObjectType, hash);
    // Puts every ballot back among the news, so that the loop below applies the same conditions to
    // old and new votes.
    if (fAll)
        for (const auto& [hashObject, box] : ballots.GetBoxes())
            for (const auto& [key, ballot] : box.mapBallots)
                setNews.insert(ballot.hash);
    for (auto it = setNews.begin(); it != setNews.end();) {
        const auto* pBallot = ballots.Find(*it);
        const auto entry = pBallot ? entries.find(pBallot->vote.GetObjectHash()) : entries.end();
        const bool fOffer = entry != entries.end() && entry->second.fValid && pBallot->MayBeOffered();
        if (fOffer)
            offers.emplace_back(Object::kKind.nVoteType, *it);
        // A vote leaves the news once it is offered or its ballot is gone. One whose object is
        // missing or invalid, or that may not be offered now, stays for a later call.
        it = fOffer || pBallot == nullptr ? setNews.erase(it) : std::next(it);
    }
    return offers;
}

// Upkeep.

template<typename Object>
void CVotedObjects<Object>::CheckWaiting()
{
    std::map<uint256, CEntry> candidates;
    {
        LOCK(cs);
        // The chain must not be asked under the lock, so the loop works on a copy.
        candidates = waiting;
    }
    for (auto& [hash, candidate] : candidates) {
        CFee& fee = candidate.fee;
        const int nDepth = GetDepth(world.chain.GetTip(), fee.pindex);
        std::string strError;
        // At depth 0 the block found before no longer counts, and the fee is searched for from
        // scratch. Otherwise the depth alone decides, and the transaction need not be looked up
        // again.
        if (nDepth == 0)
            fee = LookForFee(hash, candidate.object, strError);
        else if (nDepth >= Params().GetProposalFeeConfirmations())
            fee.state = CFee::GOOD;
        if (fee.state == CFee::GOOD) {
            Keep(hash, candidate.object, fee);
            continue;
        }
        LOCK(cs);
        // Stores the fee as it was found now, so the next call can start from its block. What is
        // erased is not marked as refused and may be sent again.
        if (fee.MayComeBack())
            waiting.insert_or_assign(hash, candidate);
        else
            waiting.erase(hash);
    }
}

template<typename Object>
void CVotedObjects<Object>::LookForLostFees()
{
    const CBlockIndex* pindexTip = world.chain.GetTip();
    std::map<uint256, Object> objects;
    {
        LOCK(cs);
        for (const auto& [hash, entry] : entries)
            if (!entry.fee.StandsIn(pindexTip))
                objects.emplace(hash, entry.object);
    }
    for (const auto& [hash, object] : objects) {
        std::string strError;
        CFee fee = LookForFee(hash, object, strError);
        // Without a transaction index a failed search does not prove that the transaction is gone,
        // so the object must not lose its fee over it.
        if (fee.state == CFee::MISSING && !world.transactions.HasTransactionIndex())
            fee.state = CFee::FOUND_BEFORE;
        LOCK(cs);
        // The entry may have been removed during the search. Writing through entries[hash] would
        // bring it back as an empty object.
        if (const auto it = entries.find(hash); it != entries.end())
            it->second.SetFee(fee);
    }
}

template<typename Object>
void CVotedObjects<Object>::CheckAndRemove()
{
    if (world.chain.IsImporting())
        return; // the blocks with the fees may be yet to come
    // Comes before the lock because it asks the chain. Import fills in no fees, so objects from
    // the file get theirs here.
    LookForLostFees();
    // After a start most masternodes are missing, and their votes with them: a few must not decide for all.
    const int nTenth = world.sync.IsSyncFinished() ? GetTenthOfMasternodes() : std::numeric_limits<int>::max();
    LOCK(cs);
    LookAtMasternodes();
    for (auto it = entries.begin(); it != entries.end();) {
        auto& [hash, entry] = *it;
        std::string strError;
        const bool fSound = CheckVotesAndRules(entry.object, ballots.On(hash).tally, nTenth, strError);
        entry.fValid = fSound && entry.fee.IsPaid();
        // An invalid entry can stay, because its kind stays or because its fee may return. It then
        // remains in the lookups but is not offered to peers.
        if (entry.fValid || Object::kKind.fStays || (fSound && entry.fee.MayComeBack())) {
            ++it;
            continue;
        }
        LogFormatCategory(Object::kKind.strLogCategory, "%s - removed %s - %s\n", Object::kKind.strObject,
                          hash.ToText(), fSound ? "Invalid collateral" : strError);
        if (!fSound)
            removed.Insert(hash); // what has only lost its fee may come again
        // Must come before the entry is erased, since `hash` refers to the key inside it.
        ballots.EraseVotesOn(hash);
        it = entries.erase(it);
    }
}

template<typename Object>
void CVotedObjects<Object>::ForgetSpentVoters()
{
    std::vector<COutPoint> vGone;
    {
        LOCK(cs);
        LookAtMasternodes();
        const auto& voters = ballots.GetVoters();
        // Goes on behind the voter where the last call stopped. With 50 unlisted voters the calls
        // take 20, 20 and 10, and then start over.
        auto it = voters.upper_bound(lastSpentCheck);
        for (; it != voters.end() && vGone.size() < kSpentChecks; ++it)
            if (!it->second.pubKey.IsValid())
                vGone.push_back(it->first);
        // back() is used only if the loop stopped before the end, which means that vGone is full
        // and so not empty.
        lastSpentCheck = it == voters.end() ? COutPoint() : vGone.back();
    }
    // What remains are the spent ones. An unspent collateral means that the masternode is merely
    // unlisted and may return, so its votes are kept.
    std::erase_if(vGone, [&](const COutPoint& out) { return world.chain.FindUnspentOutput(out).has_value(); });
    LOCK(cs);
    for (const COutPoint& out : vGone)
        ballots.EraseVotesOf(out);
}

// The file.

template<typename Object>
CVotedFile<Object> CVotedObjects<Object>::Export() const
{
    LOCK(cs);
    CVotedFile<Object> file;
    // All objects go in first, because the votes are sorted by whether their object is in the
    // file.
    for (const auto& [hash, entry] : entries)
        file.mapObjects[hash].object = entry.object;
    for (const auto& [hashObject, box] : ballots.GetBoxes()) {
        const auto stored = file.mapObjects.find(hashObject);
        // Waiting objects are not written, so votes on them are saved as early ones. Those are
        // keyed by their own hash, because one masternode can have several.
        for (const auto& [key, ballot] : box.mapBallots)
            if (stored == file.mapObjects.end())
                file.mapEarlyVotes.emplace(ballot.hash, ballot.vote);
            else
                stored->second.mapVotes.emplace(key, ballot.vote);
    }
    return file;
}

template<typename Object>
void CVotedObjects<Object>::Import(const CVotedFile<Object>& file)
{
    LOCK(cs);
    entries.clear();
    waiting.clear();
    ballots = {};
    setNews.clear();
    const auto Insert = [&](const Vote& vote) {
        // The lock checker does not carry the lock of the function over into the lambda.
        cs.AssertHeld();
        const uint256 hash = vote.GetHash();
        // The first vote of a masternode on an object wins, so votes stored with objects go before
        // the early ones.
        if (!IsBareInput(vote.vin) || ballots.On(vote.GetObjectHash()).mapBallots.contains(vote.vin.prevout.HashKey()))
            return;
        // The empty key means that the signer is not known yet. Recovering all keys at the start
        // would take long, so it is left to the first request.
        ballots.Insert(vote, hash, CPubKey());
        setNews.insert(hash);
    };
    for (const auto& [hash, stored] : file.mapObjects) {
        // The entry is filed under the hash computed from the object, not under the key in the
        // file. Its fee stays unset and fValid true until CheckAndRemove has looked at it.
        entries[stored.object.GetHash()].object = stored.object;
        for (const auto& [key, vote] : stored.mapVotes)
            Insert(vote);
    }
    for (const auto& [hash, vote] : file.mapEarlyVotes)
        Insert(vote);
}

template class CVotedObjects<CBudgetProposal>;
template class CVotedObjects<CFinalizedBudget>;
template class CVotedObjects<CCommunityProposal>;
