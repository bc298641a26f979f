/*
 * Turns a text into a page of HTML about a block, a transaction or an address. explorerPage looks
 * the text up and hands what it finds to a CPageWriter, made anew for each call, which fills
 * tables with links whose targets are such texts again. Rows that may be many go through
 * CLongTable, which cuts them into portions with a complete table in each. Amounts and outputs
 * that cannot be found travel as empty optionals and end up as "unknown" on the page. The writer
 * watches a flag of the caller's and remembers one transaction between its lookups.
 */
#include "qt/tools/explorer_pages.h"

#include "chaindata/block.h"
#include "chainstate/active_chain.h"
#include "chainstate/block_index.h"
#include "commands/json_forms.h"
#include "foundation/serialize.h"
#include "foundation/version.h"
#include "qt/kit/units.h"
#include "script/address.h"
#include "script/script_text.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "validation/main_lock.h"
#include "validation/reward.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QList>

#include <algorithm>
#include <memory>
#include <optional>

namespace {

// Windows draw so many at once without a pause that anybody would notice.
constexpr int kLinesPerPortion = 50;
// CLongTable counts this exact text to learn how tall a row is, so whatever breaks lines inside a
// cell has to use it. A break spelt otherwise would go uncounted and make portions too long.
const QString kLineBreak = "<br/>";

// The text goes in as it stands, both as target and as caption. Callers here pass hashes, heights
// and Base58 addresses, which hold no character that HTML would take for markup.
QString htmlLink(const QString& text)
{
    return "<a href=\"" + text + "\">" + text + "</a>";
}

// Cells are HTML already and are not escaped here, so plain text must be escaped by whoever builds
// the cell. The classes d0, d1 and so on count the columns from the left.
QString htmlTableRow(const QStringList& cells)
{
    QString row = "<tr>";
    for (int i = 0; i < cells.size(); ++i)
        row += "<td class=\"d" + QString::number(i) + "\">" + cells[i] + "</td>";
    return row + "</tr>";
}

// Of labels with their values.
QString htmlTable(const QList<QStringList>& rows)
{
    QString table = "<table>";
    for (const QStringList& row : rows)
        table += htmlTableRow(row);
    return table + "</table>";
}

QString ToText(const uint256& hash)
{
    return QString::fromStdString(hash.ToHex());
}

// One may be 20,000 characters long.
QString FoldedScript(const CScript& script)
{
    constexpr int kWidth = 64;
    const QString text = QString::fromStdString(FormatScriptText(script));
    QStringList lines;
    // Cutting comes before escaping, so that the entity for a less-than sign is not split between
    // two lines. 20,000 characters make 313 lines, the last one with 32 characters.
    for (int i = 0; i < text.size(); i += kWidth)
        lines << text.mid(i, kWidth).toHtmlEscaped();
    return "<pre>" + lines.join(kLineBreak) + "</pre>";
}

// In the local time zone, which Qt takes when none is given.
QString timeToText(int64_t nTime)
{
    return QDateTime::fromSecsSinceEpoch(nTime).toString("yyyy-MM-dd hh:mm:ss");
}

template<typename T>
QString SizeToText(const T& value)
{
    return QString::number(SerialSizeOf(value, STREAM_NETWORK, PROTOCOL_VERSION));
}

// A table whose rows may be many. It goes on in the next portion, with columns of the same width.
class CLongTable
{
public:
    explicit CLongTable(const QStringList& headings)
        : portions{QString(kBegin) + "<tr><th>" + headings.join("</th><th>") + "</th></tr>"}
    {}

    // The limit counts lines of text, not rows, and the tallest cell decides for its row. After
    // rows of 30 and 15 lines, a row of 10 would make 55, so the table is closed, another is
    // begun, and the count starts again at 10.
    void AddRow(const QStringList& cells)
    {
        int nRowLines = 1;
        for (const QString& cell : cells)
            nRowLines = std::max(nRowLines, cell.count(kLineBreak) + 1);
        nLines += nRowLines;
        // A row is not divided here. One that is taller than the limit stands alone in a portion
        // that is longer than the others.
        if (nLines > kLinesPerPortion) {
            portions.back() += "</table>";
            portions << kBegin;
            nLines = nRowLines;
        }
        portions.back() += htmlTableRow(cells);
    }
    // Closes the table that is still open, so it is called once, after the last row. Title and
    // headings stand in the first portion only.
    QStringList Finish(const QString& title)
    {
        portions.front().prepend(title);
        portions.back() += "</table>";
        return portions;
    }

private:
    static constexpr const char* kBegin = "<table width=\"99%\">"; // rounded up, all would need a scroll bar

    QStringList portions;
    int nLines = 0;
};

class CPageWriter
{
    // Gives tr() to a class that is no QObject. Translations are looked up under the context named
    // here, so another name would lose them.
    Q_DECLARE_TR_FUNCTIONS(BlockExplorer)

public:
    CPageWriter(const CChainState& chainIn, const std::atomic<bool>& fUnwantedIn)
        : chain(chainIn), fUnwanted(fUnwantedIn)
    {}

    QStringList blockPage(const CBlockIndex& index)
    {
        const QString height = QString::number(index.nHeight);
        const QString title = "<h2><a class=\"nav\" href=\"" + QString::number(index.nHeight - 1) +
                              "\">\u25c4&nbsp;</a>" + tr("Block") + " " + height + "<a class=\"nav\" href=\"" +
                              QString::number(index.nHeight + 1) + "\">&nbsp;\u25ba</a></h2>";
        const std::shared_ptr<const CBlock> block = chain.ReadBlock(index);
        if (!block)
            return {title + "<p>" + tr("This block is not on the disk.") + "</p>"};

        CLongTable transactions({tr("Hash"), tr("From"), tr("Amount"), tr("To"), tr("Amount")});
        CAmount nValueOut = 0;
        // Empty as soon as one input is unknown, and it stays so, because a partial sum would pass
        // for the real fee. A transaction with inputs of 10 and outputs of 9 adds 1.
        std::optional<CAmount> nFees = 0;
        for (const CTransaction& tx : block->vtx) {
            const std::optional<CAmount> nInput = AddTransaction(transactions, tx);
            // The coinbase has its row in the table by now, but it spends no earlier output, so it
            // counts neither for the value out nor for the fees.
            if (tx.IsCoinbaseTx())
                continue;
            nValueOut += tx.GetValueOut();
            // A stake transaction pays its reward through its outputs, so input less output would
            // be no fee. Its outputs do count in the value out above.
            if (!tx.IsStakeTx())
                nFees = nFees && nInput ? std::optional(*nFees + *nInput - tx.GetValueOut()) : std::nullopt;
        }
        // The reward is computed from the block before. The first block has none, so its value out
        // stands there instead.
        const QString information =
            htmlTable({{tr("Height"), height},
                       {tr("Size"), SizeToText(*block)},
                       {tr("Number of Transactions"), QString::number(block->vtx.size())},
                       {tr("Value Out"), amountToHtml(nValueOut)},
                       {tr("Fees"), amountToHtml(nFees)},
                       {tr("Generated"), amountToHtml(index.pprev ? Reward(*index.pprev) : nValueOut)},
                       {tr("Timestamp"), timeToText(block->nTime)},
                       {tr("Difficulty"), QString::number(BlockDifficulty(&index), 'f', 4)},
                       {tr("Bits"), QString::number(block->nBits)},
                       {tr("Nonce"), QString::number(block->nNonce)},
                       {tr("Version"), QString::number(block->nVersion)},
                       {tr("Hash"), "<pre>" + ToText(block->GetHash()) + "</pre>"},
                       {tr("Merkle Root"), "<pre>" + ToText(block->hashMerkleRoot) + "</pre>"}});
        return QStringList{title + information} + transactions.Finish("<h2>" + tr("Transactions") + "</h2>");
    }

    QStringList transactionPage(const uint256& hashBlock, const CTransaction& tx)
    {
        const bool fReward = tx.IsCoinbaseTx() || tx.IsStakeTx();
        const CAmount nOutput = tx.GetValueOut();
        std::optional<CAmount> nInput = 0;
        CLongTable inputs({"#", tr("Taken from"), tr("Address"), tr("Amount")});
        for (size_t i = 0; i < tx.vin.size(); ++i) {
            if (tx.IsCoinbaseTx()) {
                // The input of a coinbase points to no earlier output, so one fixed row shows the
                // output total. nInput stays 0 and makes the fee below negative, but the page
                // prints "-" for both.
                inputs.AddRow({"0", "coinbase", "-", amountToHtml(nOutput)});
                break;
            }
            const COutPoint& out = tx.vin[i].prevout;
            const std::optional<CTxOut> spent = prevOutOf(out);
            // One unknown input makes the whole sum unknown, and with it the fee.
            nInput = nInput && spent ? std::optional(*nInput + spent->nValue) : std::nullopt;
            inputs.AddRow({QString::number(i),
                           "<span>" + htmlLink(ToText(out.hash)) + ":" + QString::number(out.n) + "</span>",
                           spent ? scriptToHtml(spent->scriptPubKey, true) : tr("unknown"), amountToHtml(spent)});
        }
        CLongTable outputs({"#", tr("Redeemed in"), tr("Address"), tr("Amount")});
        for (size_t i = 0; i < tx.vout.size(); ++i)
            outputs.AddRow({QString::number(i), tr("unknown"), scriptToHtml(tx.vout[i].scriptPubKey, true),
                            amountToHtml(tx.vout[i].nValue)});

        // Null when the index has no block of this hash. The cells for block and time are then
        // left blank.
        const CBlockIndex* pindex = FindBlock(hashBlock);
        const std::optional<CAmount> nFee = nInput ? std::optional(*nInput - nOutput) : std::nullopt;
        const QString information =
            htmlTable({{tr("In Block"), pindex ? htmlLink(QString::number(pindex->nHeight)) : ""},
                       {tr("Size"), SizeToText(tx)},
                       {tr("Input"), tx.IsCoinbaseTx() ? "-" : amountToHtml(nInput)},
                       {tr("Output"), amountToHtml(nOutput)},
                       {tr("Fees"), fReward ? "-" : amountToHtml(nFee)},
                       {tr("Timestamp"), pindex ? timeToText(pindex->nTime) : ""},
                       {tr("Hash"), "<pre>" + ToText(tx.GetHash()) + "</pre>"}});
        return QStringList{"<h2>" + tr("Transaction") + "</h2>" + information} +
               inputs.Finish("<h3>" + tr("Inputs") + "</h3>") + outputs.Finish("<h3>" + tr("Outputs") + "</h3>");
    }

    // The node keeps no list of an address's transactions.
    QStringList addressPage(const CEncodedAddress& address) const
    {
        return CLongTable({tr("Date"), tr("Hash"), tr("From"), tr("Amount"), tr("To"), tr("Amount"), tr("Delta"),
                           tr("Balance")})
            .Finish("<h1>" + tr("Transactions to/from") + "&nbsp;<span>" + QString::fromStdString(address.ToBase58()) +
                    "</span></h1>");
    }

    // Null when the text names none.
    const CBlockIndex* FindBlock(const QString& query) const
    {
        bool fNumber;
        // A hash of 64 decimal digits overflows an int, so toInt fails and the text is still
        // looked up as a hash. A text with 0x before it fails too, because toInt reads base 10.
        const int nHeight = query.toInt(&fNumber);
        if (fNumber) {
            LOCK(cs_main);
            // A height that the active chain does not have falls through to the lookup by hash.
            if (const CBlockIndex* pindex = chain.chainActive[nHeight])
                return pindex;
        }
        return FindBlock(uint256(query.toStdString()));
    }

private:
    const CBlockIndex* FindBlock(const uint256& hash) const
    {
        LOCK(cs_main);
        return chain.mapBlockIndex.Find(hash);
    }

    static CAmount Reward(const CBlockIndex& indexPrev)
    {
        // Held for the calculation alone, not while the page is written.
        LOCK(cs_main);
        return GetBlockRewardAt(indexPrev.nHeight, indexPrev.nMoneyTotal);
    }

    // None when nobody knows it: it was spent, and there is no index of transactions.
    std::optional<CTxOut> prevOutOf(const COutPoint& out)
    {
        uint256 hashBlock;
        // The order matters. Once the flag is set, no lookup reaches the disk and the loops over
        // inputs run out quickly. Then the remembered transaction is tried, and another is fetched
        // into its place only when the hash differs. The last test keeps the index below within
        // the outputs.
        if (fUnwanted || (parent.GetHash() != out.hash && !chain.GetTransaction(out.hash, parent, hashBlock, true)) ||
            out.n >= parent.vout.size())
            return std::nullopt;
        return parent.vout[out.n];
    }

    QString amountToHtml(const std::optional<CAmount>& nAmount) const
    {
        return "<span>" + (nAmount ? MertuneUnits::formatWithUnit(MertuneUnits::VRX, *nAmount) : tr("unknown")) +
               "</span>";
    }
    QString amountToHtml(const std::optional<CTxOut>& out) const
    {
        return amountToHtml(out ? std::optional(out->nValue) : std::nullopt);
    }

    // The page of a block passes false for showScript: AddTransaction sets addresses and amounts
    // side by side line by line, and a folded script of several lines would push them out of step.
    QString scriptToHtml(const CScript& script, bool showScript) const
    {
        if (script.empty())
            return tr("unknown");
        if (CTxDestination destination; ExtractScriptDestination(script, destination))
            return htmlLink(QString::fromStdString(CEncodedAddress(destination).ToBase58()));
        return showScript ? FoldedScript(script) : tr("Non-standard script");
    }

    // Returns what its inputs are worth together, if all are known. A long one takes several rows.
    std::optional<CAmount> AddTransaction(CLongTable& table, const CTransaction& tx)
    {
        std::optional<CAmount> nInput = 0;
        QStringList from, fromAmounts, to, toAmounts;
        for (const CTxIn& in : tx.vin) {
            if (tx.IsCoinbaseTx()) {
                from << "coinbase";
                fromAmounts << amountToHtml(tx.GetValueOut());
                break;
            }
            const std::optional<CTxOut> spent = prevOutOf(in.prevout);
            nInput = nInput && spent ? std::optional(*nInput + spent->nValue) : std::nullopt;
            from << (spent ? scriptToHtml(spent->scriptPubKey, false) : tr("unknown"));
            fromAmounts << amountToHtml(spent);
        }
        for (const CTxOut& out : tx.vout) {
            to << scriptToHtml(out.scriptPubKey, false);
            toAmounts << amountToHtml(out.nValue);
        }
        // Rows of at most 50 lines fit into a portion. With 1 input and 120 outputs there are
        // three rows, of 50, 50 and 20 lines. The hash stands in the first alone, and mid() gives
        // nothing for the side that has run out.
        for (int i = 0; i < std::max(from.size(), to.size()); i += kLinesPerPortion) {
            const auto linesOf = [i](const QStringList& all) { return all.mid(i, kLinesPerPortion).join(kLineBreak); };
            table.AddRow({i == 0 ? htmlLink(ToText(tx.GetHash())) : "", linesOf(from), linesOf(fromAmounts),
                          linesOf(to), linesOf(toAmounts)});
        }
        return nInput;
    }

    const CChainState& chain;
    // A reference, so that a change the caller makes is seen in the middle of a page. The flag has
    // to outlive the writer.
    const std::atomic<bool>& fUnwanted;
    CTransaction parent; // that was found last: many inputs may spend the same
};

} // namespace

QStringList explorerPage(const CChainState& chain, const QString& query, const std::atomic<bool>& fUnwanted)
{
    CPageWriter writer(chain, fUnwanted);
    if (const CBlockIndex* pindex = writer.FindBlock(query))
        return writer.blockPage(*pindex);
    CTransaction tx;
    uint256 hashBlock;
    // Also fills hashBlock, from which transactionPage finds the height and time to show.
    if (chain.GetTransaction(uint256(query.toStdString()), tx, hashBlock, true))
        return writer.transactionPage(hashBlock, tx);
    const CEncodedAddress address(query.toStdString());
    return address.IsValid() ? writer.addressPage(address) : QStringList();
}
