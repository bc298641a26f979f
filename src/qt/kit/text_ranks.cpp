#include "qt/kit/text_ranks.h"

#include <algorithm>
#include <cstddef>
#include <span>

namespace {

constexpr int kPieceLength = 4; // as many characters as a number can hold

struct CEntry
{
    quint64 piece; // of its text
    size_t index;
};

// Sorts by one piece of the texts after the other.
class CRanking
{
public:
    explicit CRanking(const std::vector<QString>& textsIn) : texts(textsIn), ranks(textsIn.size()) {}

    std::vector<int> Rank()
    {
        std::vector<CEntry> entries;
        for (size_t i = 0; i < texts.size(); ++i)
            entries.push_back({0, i});
        Sort(entries, 0);
        return std::move(ranks);
    }

private:
    // Those that are the same up to there.
    void Sort(std::span<CEntry> entries, int nFrom)
    {
        for (CEntry& entry : entries)
            entry.piece = PieceOf(texts[entry.index], nFrom);
        std::ranges::sort(entries, {}, &CEntry::piece);
        while (!entries.empty()) {
            const quint64 piece = entries.front().piece;
            const auto end =
                std::ranges::find_if(entries, [piece](const CEntry& entry) { return entry.piece != piece; });
            const std::span same(entries.begin(), end);
            const bool fEnded = (piece & 0xffff) == 0;
            if (same.size() > 1 && !fEnded)
                Sort(same, nFrom + kPieceLength);
            else {
                for (const CEntry& entry : same)
                    ranks[entry.index] = nNext;
                ++nNext;
            }
            entries = entries.subspan(same.size());
        }
    }

    static quint64 PieceOf(const QString& text, int nFrom)
    {
        quint64 piece = 0;
        for (int i = nFrom; i < nFrom + kPieceLength; ++i)
            piece = piece << 16 | (i < text.size() ? text[i].unicode() : 0);
        return piece;
    }

    const std::vector<QString>& texts;
    std::vector<int> ranks;
    int nNext = 0;
};

} // namespace

std::vector<int> GUIUtil::RankTexts(std::vector<QString> texts)
{
    constexpr int kMaxLength = 1'000; // strangers write some of them
    for (QString& text : texts)
        text = text.left(kMaxLength).toCaseFolded();
    return CRanking(texts).Rank();
}
