/*
 * Runs a wallet node in a forked process, kills it at random moments and checks that the next one,
 * started on the same directory, keeps what the last one answered. WalletKilled is the parent: it
 * makes the blocks and remembers addresses and payments, while CNode in the child carries out one
 * Order after another. Orders and answers travel through two pipes, as a length followed by that
 * many bytes. An order gets one answer, even if an empty one, so the parent must read them in the
 * order it asked.
 */
#include "foundation/random.h"
#include "support/data_directory.h"
#include "support/power_cut.h"
#include "support/wallet_chain.h"
#include "wallet/key_pool.h"
#include "wallet/wallet_database.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <optional>
#include <set>

namespace {

// What the test asks of the node's process. The answer is the promise.
enum class Order : unsigned char
{
    Height,
    TakeBlock,
    Flush,
    // This has no result, but an empty message still comes back and has to be read.
    Resubmit,
    Pool,
    NewAddress,
    OwnScripts,
    Pay,
    Money,
};

bool WriteAll(int fd, const CDataStream& stream)
{
    // The length goes in the machine's own byte order, as both ends are the same program. A write
    // cut short counts as failure.
    const auto nSize = static_cast<uint32_t>(stream.size());
    return write(fd, &nSize, sizeof nSize) == sizeof nSize && write(fd, stream.data(), nSize) == ssize_t{nSize};
}

// False when the other side has ended before all was said.
bool ReadAll(int fd, CDataStream& stream)
{
    const auto read = [fd](unsigned char* pBytes, size_t nSize) {
        // A pipe may deliver less than was asked for: if 4 of 10 bytes arrive, the loop goes on
        // for the other 6. Zero from ::read means that the other side has closed. With nSize 0
        // nothing is read and the answer is true, which lets empty messages through.
        for (ssize_t n = 1; nSize > 0 && n > 0; nSize -= static_cast<size_t>(n), pBytes += n)
            if ((n = ::read(fd, pBytes, nSize)) <= 0)
                return false;
        return true;
    };
    uint32_t nSize;
    if (!read(reinterpret_cast<unsigned char*>(&nSize), sizeof nSize))
        return false;
    std::vector<unsigned char> bytes(nSize);
    if (!read(bytes.data(), nSize))
        return false;
    stream = CDataStream(bytes, STREAM_NETWORK, PROTOCOL_VERSION);
    return true;
}

// A node with a wallet, which starts from what the last one has left on the disk, and obeys until it is killed.
class CNode : CTestWalletChain
{
public:
    explicit CNode(const boost::filesystem::path& directory) : CTestWalletChain(directory)
    {
        SetMockTime(Params().GenesisBlock().nTime); // else all blocks would be too old for its keys
        // Done again if an earlier node was killed before its wallet was encrypted. The exit codes
        // differ so that Kill can report where a node gave up, and _exit keeps the child from
        // running the cleanup it inherited from the test program.
        if (!wallet->IsEncrypted() && !(wallet->keyPool.TopUpKeyPool() && wallet->EncryptWallet("secret")))
            _exit(3);
        SetMockTime(0);
        if (!wallet->UnlockWithPassphrase("secret"))
            _exit(4);
        // cs_main comes before cs_wallet, here as elsewhere.
        LOCK(cs_main);
        LOCK(wallet->cs_wallet);
        CBlockLocator locator;
        CWalletDB(*environment, kFile).ReadBestBlock(locator); // without one, from the first block on
        // The wallet may have written less than the chain beside it. Going through the blocks
        // after its own best block brings back what it lacks.
        wallet->RescanFromBlock(chain->FindLocatorFork(locator), true);
    }

    void Obey(Order order, CDataStream& in, CDataStream& out)
    {
        CValidationState state;
        switch (order) {
        case Order::Height:
            out << chain->GetChainHeight();
            break;
        case Order::TakeBlock: {
            auto pblock = std::make_shared<CBlock>();
            in >> *pblock;
            out << chain->ProcessNewBlock(state, CChainState::NO_PEER, pblock);
            break;
        }
        case Order::Flush:
            out << chain->FlushChainStateToDisk(state, FlushMode::Always);
            break;
        case Order::Resubmit:
            wallet->ResubmitUnconfirmedToMempool();
            break;
        case Order::Pool:
            out << Pooled();
            break;
        case Order::NewAddress:
            out << BuildScriptForDestination(NewAddress());
            break;
        case Order::OwnScripts: {
            std::vector<CScript> scripts;
            in >> scripts;
            // The cast fixes the type on the wire, since the parent reads a uint64_t.
            out << static_cast<uint64_t>(std::ranges::count_if(
                scripts, [this](const CScript& script) { return IsMine(*wallet, script) == OWN_SPENDABLE; }));
            break;
        }
        case Order::Pay: {
            CAmount nAmount;
            in >> nAmount;
            CWalletTx wtx;
            CPoolKeyReservation changeKey(*wallet);
            CAmount nFee;
            std::string strReason;
            // A null hash says that no payment was made, and the parent then records no promise.
            if (wallet->CreateTransaction({{maker.Script(), nAmount}}, wtx, changeKey, nFee, strReason) &&
                wallet->CommitTransaction(wtx, changeKey, strReason))
                out << wtx.GetHash();
            else
                out << uint256();
            break;
        }
        case Order::Money:
            out << wallet->GetBalance() + wallet->GetUnconfirmedBalance();
            break;
        }
    }
};

// Lives in the test's process and outlasts the nodes. What they have promised is kept here, out of
// reach of the kills.
class WalletKilled : public testing::Test
{
protected:
    void Start()
    {
        std::signal(SIGPIPE, SIG_IGN); // the node may end at any time
        int orders[2], answers[2];
        // Each pipe call gives 0 or -1, so the sum is 0 only when both have worked.
        ASSERT_EQ(pipe(orders) + pipe(answers), 0);
        powerCut.reset();
        // Made anew for each node, and before the fork, so that it is in place when the node
        // begins to write.
        powerCut.emplace(folder.path().string());
        pid = fork();
        if (pid == 0) {
            // If the child kept this end open, it would never see the orders come to an end.
            close(orders[1]);
            close(answers[0]);
            CNode node(folder.path());
            for (CDataStream in(STREAM_NETWORK, PROTOCOL_VERSION); ReadAll(orders[0], in);) {
                CDataStream out(STREAM_NETWORK, PROTOCOL_VERSION);
                Order order;
                in >> reinterpret_cast<unsigned char&>(order);
                node.Obey(order, in, out);
                if (!WriteAll(answers[1], out))
                    _exit(2);
            }
            // Reached when the parent has closed the orders. The child must not return from here,
            // or it would go on as a second test program.
            _exit(5);
        }
        close(orders[0]);
        // Without this the parent would itself hold the writing end, and reading after a kill
        // would wait forever instead of ending.
        close(answers[1]);
        fdOrders = orders[1];
        fdAnswers = answers[0];
    }

    template<typename... Args>
    void Send(Order order, const Args&... args)
    {
        CDataStream stream(STREAM_NETWORK, PROTOCOL_VERSION);
        stream << static_cast<unsigned char>(order);
        ((stream << args), ...);
        ASSERT_TRUE(WriteAll(fdOrders, stream));
    }
    // Undefined when the node has not answered.
    template<typename Answer>
    bool Receive(Answer& answer)
    {
        CDataStream stream(STREAM_NETWORK, PROTOCOL_VERSION);
        if (!ReadAll(fdAnswers, stream))
            return false;
        stream >> answer;
        return true;
    }
    template<typename Answer, typename... Args>
    Answer Ask(Order order, const Args&... args)
    {
        // If no answer comes, the caller gets this empty value and a recorded failure. ASSERT is
        // not possible here, as it needs a function returning void.
        Answer answer{};
        Send(order, args...);
        EXPECT_TRUE(Receive(answer)) << static_cast<int>(order);
        return answer;
    }

    ~WalletKilled() override
    {
        if (pid > 0)
            Kill(); // when something failed
    }
    void Kill()
    {
        kill(pid, SIGKILL);
        int nStatus;
        // Setting pid to 0 keeps the destructor from killing again. Until waitpid the number stays
        // taken, so the signal cannot hit a foreign process.
        waitpid(std::exchange(pid, 0), &nStatus, 0);
        // A node that had already ended by itself is not changed by the signal. Its own exit code
        // shows up here.
        EXPECT_TRUE(WIFSIGNALED(nStatus)) << "it ended by itself: " << WEXITSTATUS(nStatus);
        // A kill alone loses nothing that was already handed to the operating system. In half of
        // the cases the power goes as well.
        if (RandomBelow(2) == 0)
            powerCut->Strike();
    }

    uint256 Tip() const { return vBlocks.back()->GetHash(); }
    std::shared_ptr<const CBlock> NextBlock(const std::vector<CTransaction>& vtx)
    {
        // Noted when the block is made, whether or not a node ever takes it: a block that was lost
        // is offered again after the next start.
        for (const CTransaction& tx : vtx)
            mined.insert(tx.GetHash());
        return vBlocks.emplace_back(maker.Make(Tip(), vtx));
    }
    // A block in which the maker pays to the address.
    std::shared_ptr<const CBlock> Gift(const CScript& scriptTo)
    {
        auto [prevout, coin] = maker.MatureCoin(Tip());
        // Looks further for a coin of at least 2, so that the maker's output stays above zero when
        // 1 is taken from it.
        for (size_t nSkip = 1; coin.txout.nValue < 2 * UNITS_PER_COIN; ++nSkip)
            std::tie(prevout, coin) = maker.MatureCoin(Tip(), nSkip);
        CMutableTransaction tx(maker.Pay(prevout, coin.txout));
        // What the first output loses the second one gets, so the fee stays as it was.
        tx.vout[0].nValue -= UNITS_PER_COIN;
        tx.vout.emplace_back(UNITS_PER_COIN, scriptTo);
        return NextBlock({maker.Sign(tx, coin.txout)});
    }
    // Worked out from the test's own chain, without asking the node. Only the maker and the wallet
    // own coins there, so what is not the maker's is the wallet's.
    CAmount MoneyOfTheWallet() const
    {
        CAmount nTotal = 0;
        for (const auto& [out, coin] : maker.CoinsAt(Tip()))
            nTotal += coin.txout.scriptPubKey == maker.Script() ? 0 : coin.txout.nValue;
        return nTotal;
    }

    CTestWalletChain::CNetwork network;
    CTestDataDirectory folder;
    CTestBlockMaker maker;
    // Needs maker, which therefore has to be declared before it.
    std::vector<std::shared_ptr<const CBlock>> vBlocks = maker.MakeChain(Params().HashGenesisBlock(), 30);

    std::optional<CPowerCut> powerCut;
    pid_t pid = 0;
    int fdOrders = -1, fdAnswers = -1;

    std::vector<CScript> addresses; // that it has given out
    std::set<uint256> payments;     // that it has confirmed
    std::set<uint256> mined;
};

// Addresses that were given out are never lost or given out again, and payments that were confirmed go out, whatever
// moment the process ends at, or the power.
TEST_F(WalletKilled, KeepsEveryPromise)
{
    const char* pszRounds = std::getenv("VARNEX_KILL_ROUNDS");
    // Three rounds unless the environment says otherwise. Text that is no number gives 0 rounds,
    // and then the check at the end fails.
    const int nRounds = pszRounds ? std::atoi(pszRounds) : 3;
    // An ASSERT inside Start or Send leaves only that function, so the loop has to ask for
    // failures itself.
    for (int nRound = 0; nRound < nRounds && !HasFailure(); ++nRound) {
        SCOPED_TRACE(nRound);
        Start();
        // The network has what the node has lost.
        for (auto n = static_cast<size_t>(Ask<int>(Order::Height)); n < vBlocks.size(); ++n)
            ASSERT_TRUE(Ask<bool>(Order::TakeBlock, *vBlocks[n]));
        ASSERT_EQ(Ask<uint64_t>(Order::OwnScripts, addresses), addresses.size());
        // Payments confirmed by an earlier node but not yet in a block have to come back into the
        // pool from the wallet, to be mined just below.
        Send(Order::Resubmit);
        // Takes the empty answer out of the pipe. Left there, it would be read as the answer to
        // the next question.
        CDataStream nothing(STREAM_NETWORK, PROTOCOL_VERSION);
        ASSERT_TRUE(ReadAll(fdAnswers, nothing));
        ASSERT_TRUE(Ask<bool>(Order::TakeBlock, *NextBlock(Ask<std::vector<CTransaction>>(Order::Pool))));
        for (const uint256& txid : payments)
            ASSERT_TRUE(mined.contains(txid)) << txid.ToHex();
        // Comes after the pool was mined. Before that, a payment known to the wallet but not to
        // the chain would make the two sums differ.
        ASSERT_EQ(Ask<CAmount>(Order::Money), MoneyOfTheWallet());

        for (uint64_t nOrders = 1 + RandomBelow(12); nOrders > 0; --nOrders) {
            // Of eight cases three ask for an address, three pay, one brings a gift and one
            // flushes. Without any address yet it is always the first, as a gift needs somewhere
            // to go.
            const uint64_t nWhat = addresses.empty() ? 0 : RandomBelow(8);
            if (nWhat < 3)
                Send(Order::NewAddress);
            else if (nWhat < 6)
                Send(Order::Pay, static_cast<CAmount>(1'000'000 + RandomBelow(20'000'000)));
            else if (nWhat == 6)
                Send(Order::TakeBlock, *Gift(addresses[RandomBelow(addresses.size())]));
            else
                Send(Order::Flush);
            if (nOrders == 1) {
                // Less than 3 milliseconds, so the kill may come before, during or after the work
                // on the last order.
                usleep(static_cast<useconds_t>(RandomBelow(3'000)));
                Kill();
            }
            // The last answer may still have been given.
            if (nWhat < 3) {
                // The pipe keeps what was written before the kill. An answer that got out is a
                // promise; without one there is nothing to hold the node to.
                if (CScript script; Receive(script)) {
                    ASSERT_EQ(std::ranges::count(addresses, script), 0);
                    addresses.push_back(script);
                }
            } else if (nWhat < 6) {
                if (uint256 txid; Receive(txid) && !txid.IsNull())
                    payments.insert(txid);
            } else if (bool fDone; Receive(fDone)) {
                ASSERT_TRUE(fDone);
            }
        }
        // Closed only now, because the last answer was still read after the kill.
        close(fdOrders);
        close(fdAnswers);
    }
    EXPECT_GT(addresses.size(), 0U);
}

// What blocks bring while many come is written together, some blocks later.
TEST_F(WalletKilled, HasWhatAFirstSyncHasBrought)
{
    Start();
    for (const auto& pblock : vBlocks)
        ASSERT_TRUE(Ask<bool>(Order::TakeBlock, *pblock));
    addresses.push_back(Ask<CScript>(Order::NewAddress));
    for (int nRound = 0; nRound < 4 && !HasFailure(); ++nRound) {
        SCOPED_TRACE(nRound);
        // 2 to 6 gifts that the node confirms, before one more whose answer nobody waits for.
        for (uint64_t nBlocks = 2 + RandomBelow(5); nBlocks > 0; --nBlocks)
            ASSERT_TRUE(Ask<bool>(Order::TakeBlock, *Gift(addresses[0])));
        if (nRound % 2 == 0) {
            // In rounds 0 and 2 the chain is on the disk up to here, so these blocks need not be
            // offered again. What the wallet had not written itself, it has to find when CNode
            // rescans.
            ASSERT_TRUE(Ask<bool>(Order::Flush));
        }
        Send(Order::TakeBlock, *Gift(addresses[0]));
        usleep(static_cast<useconds_t>(RandomBelow(3'000)));
        Kill();
        close(fdOrders);
        close(fdAnswers);

        Start();
        // vBlocks[0] follows the genesis block, so a node at height 30 has the indices 0 to 29 and
        // lacks those from 30 on.
        for (auto n = static_cast<size_t>(Ask<int>(Order::Height)); n < vBlocks.size(); ++n)
            ASSERT_TRUE(Ask<bool>(Order::TakeBlock, *vBlocks[n]));
        ASSERT_EQ(Ask<CAmount>(Order::Money), MoneyOfTheWallet());
    }
}

} // namespace
