#include "qt/kit/text_ranks.h"

#include <algorithm>
#include <cstddef>
#include <numeric>

std::vector<int> GUIUtil::RankTexts(std::vector<QString> texts)
{
    constexpr int kMaxLength = 1'000; // strangers write some of them
    for (QString& text : texts)
        text = text.left(kMaxLength).toCaseFolded();
    std::vector<size_t> order(texts.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::sort(order, {}, [&texts](size_t i) -> const QString& { return texts[i]; });
    std::vector<int> ranks(texts.size());
    int nRank = 0;
    for (size_t i = 1; i < order.size(); ++i)
        ranks[order[i]] = nRank += texts[order[i]] != texts[order[i - 1]];
    return ranks;
}
