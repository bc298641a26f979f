/*
 * Finds the row for a network's name in a fixed table and builds its style from it, loading the
 * pictures and translating the title at that moment.
 */
#include "qt/kit/network_style.h"

#include "qt/kit/look.h"

#include <QCoreApplication>

namespace {

struct NetworkRow
{
    const char* network;
    const char* applicationName;
    const char* icon;
    const char* titleSuffix;
    const char* splash;
};
// The macro merely marks the suffixes for translation; forNetwork looks them up later, in the same
// "SplashScreen" context, which has to match.
constexpr NetworkRow kNetworks[] = {
    {"main", "Varnex-Qt", ":/icons/mertune", "", ":/images/splash"},
    {"test", "Varnex-Qt-testnet", ":/icons/mertune_testnet", QT_TRANSLATE_NOOP("SplashScreen", "[testnet]"),
     ":/images/splash_testnet"},
    {"regtest", "Varnex-Qt-testnet", ":/icons/mertune_testnet", QT_TRANSLATE_NOOP("SplashScreen", "[regtest]"),
     ":/images/splash_testnet"},
};

} // namespace

std::unique_ptr<const NetworkStyle> NetworkStyle::forNetwork(const QString& strNetwork)
{
    for (const NetworkRow& row : kNetworks) {
        if (strNetwork == row.network)
            return std::unique_ptr<const NetworkStyle>(new NetworkStyle{
                row.applicationName, QIcon(row.icon), QCoreApplication::translate("SplashScreen", row.titleSuffix),
                LoadPicture(row.splash)});
    }
    return nullptr;
}
