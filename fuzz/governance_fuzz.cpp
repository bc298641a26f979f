/*
 * Fuzz target for the budget manager and the community questions, fed through their network
 * messages. A static world prepares proposals, final budgets and questions once; each input then
 * gets a fresh manager and holds a conversation of sent records, clock moves, clean-ups and
 * damaged files. After every step the whole stored state is checked against the world's
 * masternodes and their keys. The world outlives the conversation, so clock and peers are put back
 * at its end.
 */
#include "foundation/settings.h"
#include "governance/budget_manager.h"
#include "governance/governance_for_tests.h"
#include "governance/vote_messages.h"
#include "layer_talk.h"
#include "validation/reward.h"

#include <algorithm>
#include <array>
#include <ios>
#include <span>
#include <vector>

// Strangers talk about the community's money to a node that follows the chain. What they cannot invent, votes that
// masternodes have signed and proposals with a fee, they take from a store, whole or with bytes changed. Whatever they
// say, only listed masternodes decide, each once, and no final budget can make a block invalid.

namespace {

constexpr uint32_t kMasternodes = 4;

struct CWorld : CTestGovernance
{
    CWorld() : CTestGovernance(kMasternodes)
    {
        fLogToDebugFile = false;
        // Budget n pays proposals 1 to n: the first budget has one payment, the third has three,
        // and p1 is in all of them. They share name and start height, so they compete for the same
        // blocks from 288 on.
        for (uint64_t n = 1; n <= 3; ++n) {
            const CBudgetProposal proposal =
                Paid(CBudgetProposal{.strProposalName = "p" + std::to_string(n),
                                     .nBlockStart = 288,
                                     .nBlockEnd = *ProposalBlockEnd(288, 1),
                                     .nAmount = 10 * UNITS_PER_COIN,
                                     .address = BuildScriptForDestination(CKeyID(num160(n)))});
            proposals.push_back(proposal);
            questions.push_back(Paid(CCommunityProposal{.strProposalName = proposal.strProposalName}));
            CFinalizedBudget budget{.strBudgetName = "main", .nBlockStart = 288};
            for (const CBudgetProposal& earlier : proposals)
                budget.vecBudgetPayments.push_back({earlier.GetHash(), earlier.address, earlier.nAmount});
            budgets.push_back(Paid(budget));
        }
        chain.AddBlocks(1); // the last fees are young
    }

    std::vector<CBudgetProposal> proposals;
    std::vector<CFinalizedBudget> budgets;
    std::vector<CCommunityProposal> questions;
};

class CConversation : CLayerTalk
{
public:
    CConversation(CWorld& worldIn, std::span<const unsigned char> bytesIn)
        : CLayerTalk(bytesIn, worldIn.network), world(worldIn)
    {
        // Sets the mock clock to the time just read, so that from here on it moves only by the
        // steps.
        SetMockTime(nStart);
        manager.AddMessages(messages);
        AddVotedObjectMessages(messages, questions, world.world);
    }
    // The next conversation reads its nStart from this clock. Without the reset, time would creep
    // forward from input to input, and a result would depend on the inputs before it.
    ~CConversation() { SetMockTime(nStart); }

    void Hold()
    {
        while (!IsOver()) {
            Step();
            CheckState();
        }
    }

private:
    void Step()
    {
        static constexpr std::array kCommands{"mprop", "mvote", "fbs", "fbvote", "mnvs", "mcprop", "mcvote"};
        const CTestMasternode& mn = OneOf(world.vMasternodes);
        // From 5000 seconds before now to 4900 after: 0 gives -5000, 50 gives now, 99 gives +4900.
        // It is drawn for every step, also for those without a vote, so a step uses up the same
        // leading bytes whatever its kind.
        const int64_t nTime = GetTime() + static_cast<int64_t>(Number(100)) * 100 - 5000;
        switch (Number(11)) {
        case 0:
            return SendGarbage(kCommands);
        case 1:
            return SendRecord("mprop", OneOf(world.proposals));
        case 2:
            return SendRecord("fbs", OneOf(world.budgets));
        case 3:
            return SendRecord("mcprop", OneOf(world.questions));
        case 4:
            // The vote is signed as it stands, with a choice from 0 to 3, and SendRecord may
            // damage it afterwards. So the manager sees odd choices under a right signature as
            // well as records whose signature no longer fits.
            return SendRecord("mvote",
                              CTestGovernance::Signed(CBudgetVote{.nProposalHash = OneOf(world.proposals).GetHash(),
                                                                  .nVote = static_cast<int32_t>(Number(4)),
                                                                  .nTime = nTime},
                                                      mn));
        case 5:
            return SendRecord(
                "fbvote", CTestGovernance::Signed(
                              CFinalizedBudgetVote{.nBudgetHash = OneOf(world.budgets).GetHash(), .nTime = nTime}, mn));
        case 6:
            return SendRecord("mcvote",
                              CTestGovernance::Signed(CBudgetVote{.nProposalHash = OneOf(world.questions).GetHash(),
                                                                  .nVote = static_cast<int32_t>(Number(4)),
                                                                  .nTime = nTime},
                                                      mn));
        case 7:
            return SendRecord("mnvs", Number(2) != 0 ? OneOf(world.proposals).GetHash() : uint256());
        case 8:
            // Up to 99 minutes, and forward only.
            return SetMockTime(GetTime() + 60 * static_cast<int64_t>(Number(100)));
        case 9:
            manager.CheckAndRemove();
            questions.CheckAndRemove();
            return questions.CheckWaiting();
        default:
            return ReadFile();
        }
    }

    // Of another node, whose disk damages it.
    void ReadFile()
    {
        // The damaged copy goes into a separate manager, because its contents would break the
        // checks that CheckState makes on the real one.
        CDataStream file(STREAM_DISK, 0);
        manager.WriteTo(file);
        Damage(file);
        CBudgetManager other(world.world);
        try {
            other.ReadFrom(file);
        } catch (const std::ios_base::failure&) {
            // A failed read must leave nothing half loaded. If the damage goes unnoticed, the
            // calls below have to cope with what was read.
            ASSERT(other.proposals.size() + other.finalBudgets.size() == 0);
        }
        other.GetFinalizedBudgets();
        other.CheckAndRemove();
        other.GetBudget();
    }

    template<typename Object>
    void CheckObjects(const CVotedObjects<Object>& objects) const
    {
        for (const CVotedObject<Object>& stored : objects.List()) {
            // The yes votes are counted afresh from the single votes and must match the running
            // tally, which would drift if a replaced or expired vote were not taken off.
            int nYeas = 0;
            for (const auto& cast : objects.ListVotes(stored.hash)) {
                // No stranger can sign for a masternode, so each stored vote must name one of the
                // world's and carry a signature by its key, even if the vote no longer counts as
                // valid.
                const auto voter = std::ranges::find(world.vMasternodes, cast.vote.vin, &CTestMasternode::vin);
                ASSERT(voter != world.vMasternodes.end());
                ASSERT(VerifyMessage(voter->keyMasternode.DerivePubKey(), cast.vote.vchSig, cast.vote.SignedText()));
                nYeas += cast.fValid && cast.vote.GetChoice() == VOTE_YES;
            }
            ASSERT(stored.votes.listed.nYeas == nYeas);
            std::string strError;
            ASSERT(objects.CheckFee(stored.object, strError));
        }
    }
    void CheckState() const
    {
        CheckObjects(manager.proposals);
        CheckObjects(manager.finalBudgets);
        CheckObjects(questions);
        // The height is 288 + 3 - 1 = 290, the third one from the start of the budgets. An answer
        // must exist, though it may hold no payments; those it has must be positive, within the
        // cycle's limit and go to a key hash.
        const auto due =
            manager.ListBlockPayments(288 + static_cast<int>(world.budgets.size()) - 1, *world.chain.GetTip());
        ASSERT(due);
        for (const CBudgetPayment& payment : due->payments) {
            ASSERT(payment.txout.nValue > 0 && payment.txout.nValue <= GetCycleBudgetLimit(288));
            ASSERT(payment.txout.scriptPubKey.IsKeyHashPayment());
        }
    }

    CWorld& world;
    const int64_t nStart = GetTime();
    CBudgetManager manager{world.world};
    CVotedObjects<CCommunityProposal> questions{world.world};
};

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t nSize)
{
    // Built by the first input and shared by all later ones, since signing and paying for its
    // records again would slow each run.
    static CWorld world;
    CConversation(world, {data, nSize}).Hold();
    return 0;
}
