/*
 * Opens explorer pages on a small test chain and checks their HTML as text. The fixture turns
 * queries into pages, picks single values out of the first table, and can put a payment with
 * chosen outputs into a new block. The tests cover what a text may name, where the links lead, how
 * fees are told apart from rewards, and how long pages are cut.
 */
#include "chaindata/script.h"
#include "chaindata/transaction.h"
#include "qt/kit/units.h"
#include "qt/models/models_for_tests.h"
#include "qt/tools/explorer_pages.h"
#include "script/address.h"

#include <QRegularExpression>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <string>
#include <utility>
#include <vector>

namespace {

using testing::HasSubstr;

// The flag stays false until a test sets it. Open hands it over by reference, so the change counts
// from the next page on.
struct Explorer : testing::Test, CTestFolderChain
{
    QStringList Open(const QString& query) const { return explorerPage(*chain, query, fUnwanted); }
    QStringList Open(const uint256& hash) const { return Open(QString::fromStdString(hash.ToHex())); }
    std::string Read(const uint256& hash) const { return Open(hash).join("").toStdString(); }

    // Of the page's first table.
    static std::string ValueOf(const QString& label, const QStringList& page)
    {
        // The pattern skips one opening tag, if there is one, and takes the text up to the next
        // tag. So a value is found whether it stands bare, in a span or in a link. The page must
        // not be empty, since its first portion is read.
        const QRegularExpression row("<td class=\"d0\">" + label + "</td><td class=\"d1\">(?:<[^/>]*>)?([^<]*)");
        return row.match(page[0]).captured(1).toStdString();
    }

    // A mature coin of the maker's goes to these outputs, in the next block.
    CTransaction Spend(std::vector<CTxOut> vout)
    {
        const auto [prevout, coin] = maker.MatureCoin(Tip());
        CMutableTransaction tx(maker.Pay(prevout, coin.txout));
        tx.vout = std::move(vout);
        // Signed after the outputs are replaced, because the signature covers them.
        const CTransaction paid = maker.Sign(tx, coin.txout);
        // Whatever part of the coin the outputs leave over is the fee that the pages must show.
        nFee = coin.txout.nValue - paid.GetValueOut();
        Add(maker.Make(Tip(), {paid}));
        return paid;
    }

    std::atomic<bool> fUnwanted = false;
    CAmount nFee = 0;
};

} // namespace

TEST_F(Explorer, FindsWhatATextNames)
{
    const std::string address = CEncodedAddress(NewAddress()).ToBase58();
    for (const auto& [query, title] : std::vector<std::pair<std::string, std::string>>{
             {"0", "Block 0"},
             {"40", "Block 40"},
             {Tip().ToHex(), "Block 40"},
             {"0x" + Tip().ToHex(), "Block 40"},
             {address, "Transactions to/from&nbsp;<span>" + address},
             {"41", ""},
             {"-1", ""},
             {"", ""},
             {"<b>", ""},
         }) {
        const std::string page = Open(QString::fromStdString(query)).join("").toStdString();
        // Every page contains the empty title, so for the last four queries this line is the one
        // that tests anything.
        EXPECT_EQ(page.empty(), title.empty()) << query;
        EXPECT_THAT(page, HasSubstr(title)) << query;
    }
}

TEST_F(Explorer, LeadsFromPageToPage)
{
    const CTransaction paid = Spend({{UNITS_PER_COIN, maker.Script()}});
    const QStringList pages = Open(Tip()) + Open(paid.GetHash());
    int nLinks = 0;
    for (auto links = QRegularExpression("href=\"([^\"]*)\"").globalMatch(pages.join("")); links.hasNext(); ++nLinks) {
        const QString link = links.next().captured(1);
        // The chain had 40 blocks after the first, and Spend added number 41. The arrow to 42 is
        // therefore the one link that may lead nowhere.
        EXPECT_EQ(Open(link).isEmpty(), link == "42") << link.toStdString();
    }
    EXPECT_GE(nLinks, 8);
}

TEST_F(Explorer, TellsFeesWithoutTheReward)
{
    // Waits for the chain to reach stake blocks, so that the block made by Spend is one too, which
    // is asserted below.
    while (!chain->ReadBlock(*chain->GetTip())->IsStakeBlock())
        Grow(1);
    // The second output is worth nothing and has no address, so it brings out how each page shows
    // such a script.
    const CTransaction paid = Spend({{UNITS_PER_COIN, maker.Script()}, {0, CScript() << OP_RETURN}});
    const QString fee = MertuneUnits::formatWithUnit(MertuneUnits::VRX, nFee);
    const std::shared_ptr<const CBlock> block = chain->ReadBlock(*chain->GetTip());
    ASSERT_TRUE(block->IsStakeBlock());
    EXPECT_EQ(ValueOf("Fees", Open(Tip())), fee.toStdString());
    EXPECT_EQ(ValueOf("Fees", Open(paid.GetHash())), fee.toStdString());
    EXPECT_EQ(ValueOf("In Block", Open(paid.GetHash())), std::to_string(chain->GetChainHeight()));
    // The first two transactions of a stake block are the coinbase and the stake. Neither pays a
    // fee.
    EXPECT_EQ(ValueOf("Fees", Open(block->vtx[0].GetHash())), "-");
    EXPECT_EQ(ValueOf("Fees", Open(block->vtx[1].GetHash())), "-");
    EXPECT_THAT(Read(Tip()), HasSubstr("Non-standard script"));
    EXPECT_THAT(Read(paid.GetHash()), HasSubstr("RETURN"));
}

TEST_F(Explorer, CutsLongPagesIntoPortions)
{
    constexpr int kOutputs = 1'000;
    const CTransaction paid = Spend({kOutputs, {UNITS_PER_COIN, maker.Script()}});
    for (const uint256& hash : {Tip(), paid.GetHash()}) {
        const QStringList page = Open(hash);
        // At least, since other amounts may contain the same digits.
        EXPECT_GE(page.join("").count("1.00000000"), kOutputs);
        for (const QString& portion : page) {
            // The limit is the 50 lines that a portion may hold, with one amount of this kind on
            // each line.
            EXPECT_LE(portion.count("1.00000000"), 50);
            EXPECT_EQ(portion.count("<table"), portion.count("</table>"));
        }
    }
    fUnwanted = true;
    EXPECT_EQ(ValueOf("Fees", Open(Tip())), "unknown") << "no input is looked up any more";
}
