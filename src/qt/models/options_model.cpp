/*
 * Keeps the options in memory and in QSettings, and hands the node its share. The constructor
 * loads and repairs the stored values, then passes them on as options, noting those that were
 * already given. Later edits come through setData: Store or StoreProxy writes a real change to
 * both places and marks a restart where one is needed, and Announce tells those who can follow at
 * once. The proxy is one setting behind two rows, and autostart lives in the desktop.
 */
#include "qt/models/options_model.h"

#include "foundation/options.h"
#include "net/node_network.h"
#include "qt/kit/desktop.h"
#include "qt/kit/units.h"
#include "qt/models/worker.h"
#include "sockets/host_names.h"
#include "sockets/proxies.h"

#include <QNetworkProxy>

#include <algorithm>
#include <limits>
#include <utility>

namespace {

constexpr const char* kRestartKey = "fRestartRequired";
constexpr const char* kProxyKey = "addrProxy";
constexpr const char* kDataDirectoryKey = "strDataDir";

struct CStoredOption
{
    const char* pszKey; // null when it is stored in another way
    QVariant defaultValue;
    bool fNeedsRestart;
};

// By row.
const std::array<CStoredOption, OptionsModel::OptionRowCount>& StoredOptions()
{
    // The order must be that of OptionID, since rows index this table. The type of a default
    // counts as much as its value: Typed turns what is stored or edited into it, so digits stay a
    // text and the cache a qint64.
    static const std::array<CStoredOption, OptionsModel::OptionRowCount> options{{
        {nullptr, false, false},
        {"fMinimizeToTray", false, false},
        {"fUseUPnP", false, false},
        {"fMinimizeOnClose", false, false},
        {"fUseProxy", false, true},
        {nullptr, "127.0.0.1", true},
        {nullptr, "9050", true},
        {"nDisplayUnit", int{MertuneUnits::VRX}, false},
        {"strThirdPartyTxUrls", "", true},
        {"digits", "2", true},
        {"language", "", true},
        {"fCoinControlFeatures", false, false},
        {"nThreadsScriptVerif", 0, true},
        {"nDatabaseCache", qint64{100}, true},
        {"bSpendZeroConfChange", false, true},
        {"fHideZeroBalances", true, false},
        {"fShowMasternodesTab", false, true},
        {"fListen", true, true},
        {"nStakeSplitThreshold", 1, false},
    }};
    return options;
}

QString JoinProxy(const QString& strHost, const QString& strPort)
{
    // An IPv6 host needs brackets to keep its colons apart from the port: "::1" and "9050" give
    // "[::1]:9050".
    return (strHost.contains(':') ? "[" + strHost + "]:" : strHost + ":") + strPort;
}

// The node would not start with another one.
bool IsUsableProxy(const QString& strProxy)
{
    CNetworkEndpoint endpoint;
    return ResolveEndpointNumeric(strProxy.toStdString(), endpoint) && endpoint.IsValid() && endpoint.GetPort() != 0;
}

// The settings are texts on the disk. What does not read as it should is as if it were missing.
QVariant Typed(QVariant value, const QVariant& example)
{
    // convert changes the copy in place, and fails on a text such as "abc" where a number is due.
    return value.convert(static_cast<int>(example.type())) ? value : example;
}

} // namespace

OptionsModel::OptionsModel(bool fHasMasternodes, QObject* parent) : QAbstractListModel(parent)
{
    // This is the start for which the last run's changes waited.
    setRestartRequired(false);
    Load(fHasMasternodes);
    PassToNode();
}

OptionsModel::~OptionsModel()
{
    // Windows may have stored something since Reset, so the settings are cleared once more.
    if (fResetSettings)
        ClearSettings();
}

void OptionsModel::Load(bool fHasMasternodes)
{
    for (int row = 0; row < OptionRowCount; ++row) {
        const CStoredOption& option = StoredOptions()[static_cast<size_t>(row)];
        QVariant& value = values[static_cast<size_t>(row)];
        value = row == ShowMasternodesTab ? QVariant(fHasMasternodes) : option.defaultValue;
        if (!option.pszKey)
            continue;
        if (settings.contains(option.pszKey))
            value = Typed(settings.value(option.pszKey), value);
        else if (row != ShowMasternodesTab) // the first masternode may come later
            settings.setValue(option.pszKey, value);
    }
    // A stored number can be a proper int and still no unit.
    if (!MertuneUnits::valid(getDisplayUnit()))
        values[DisplayUnit] = int{MertuneUnits::VRX};

    const QString strProxy = settings.value(kProxyKey).toString();
    // The last colon is the one before the port: "[::1]:9150" splits at 5 into "[::1]", which
    // loses its brackets, and "9150".
    const int nColon = strProxy.lastIndexOf(':');
    if (IsUsableProxy(strProxy)) {
        values[ProxyIP] = strProxy.left(nColon).remove('[').remove(']');
        values[ProxyPort] = strProxy.mid(nColon + 1);
    }
    // Replaces an unusable text by the default; PassToNode reads the proxy from this setting.
    settings.setValue(kProxyKey, JoinProxy(Value(ProxyIP).toString(), Value(ProxyPort).toString()));
}

void OptionsModel::PassToNode()
{
    const auto pass = [this](const char* pszOption, int row) {
        const QVariant& value = Value(row);
        // QVariant would write a bool as "true" or "false"; the node gets 1 or 0.
        const std::string strValue =
            value.type() == QVariant::Bool ? (value.toBool() ? "1" : "0") : value.toString().toStdString();
        if (!SetArgIfUnset(pszOption, strValue))
            NoteOverridden(pszOption);
    };
    pass("-dbcache", DatabaseCache);
    pass("-par", ThreadsScriptVerif);
    pass("-spendzeroconfchange", SpendZeroConfChange);
    pass("-upnp", UseUPnP);
    pass("-listen", Listen);
    // An empty language is not passed, so a -lang that the user gave has to be noted separately.
    if (!getLanguage().isEmpty())
        pass("-lang", Language);
    else if (HasArg("-lang"))
        NoteOverridden("-lang");

    const std::string strProxy = settings.value(kProxyKey).toString().toStdString();
    // With the proxy on, ours has to find the place free; with it off, a given -proxy that is not
    // empty overrides that choice.
    if (Value(UseProxy).toBool() ? !SetArgIfUnset("-proxy", strProxy) : !GetArgString("-proxy", "").empty())
        NoteOverridden("-proxy");
}

void OptionsModel::NoteOverridden(const std::string& strOption)
{
    strOverriddenOptions += QString::fromStdString(strOption + "=" + GetArgString(strOption, "") + " ");
}

void OptionsModel::ClearSettings()
{
    const QVariant dataDirectory = settings.value(kDataDirectoryKey);
    settings.clear();
    if (dataDirectory.isValid())
        settings.setValue(kDataDirectoryKey, dataDirectory);
}

void OptionsModel::Reset()
{
    ClearSettings();
    fResetSettings = true;
    if (GUIUtil::GetStartOnSystemStartup())
        GUIUtil::SetStartOnSystemStartup(false);
}

int OptionsModel::rowCount(const QModelIndex&) const
{
    return OptionRowCount;
}

QVariant OptionsModel::data(const QModelIndex& index, int role) const
{
    if (!index.isValid() || index.row() >= OptionRowCount || role != Qt::EditRole)
        return {};
    // Autostart is asked of the desktop each time; its value in the array is not used.
    return index.row() == StartAtStartup ? GUIUtil::GetStartOnSystemStartup() : Value(index.row());
}

bool OptionsModel::setData(const QModelIndex& index, const QVariant& value, int role)
{
    if (!index.isValid() || index.row() >= OptionRowCount || role != Qt::EditRole)
        return false;
    bool fDone = true;
    switch (const int row = index.row()) {
    case StartAtStartup:
        // Once past the check above, only this row can make the result false; a refused proxy or
        // unit still gives true.
        fDone =
            value.toBool() == GUIUtil::GetStartOnSystemStartup() || GUIUtil::SetStartOnSystemStartup(value.toBool());
        break;
    case ProxyIP:
        // Each half is checked and stored together with the other half that holds now.
        StoreProxy(value.toString(), Value(ProxyPort).toString());
        break;
    case ProxyPort:
        StoreProxy(Value(ProxyIP).toString(), value.toString());
        break;
    case DisplayUnit:
        setDisplayUnit(value.toInt());
        break;
    default:
        if (Store(row, value))
            Announce(row);
    }
    // Sent even when nothing was stored, so that a view can drop a refused entry and show the old
    // value.
    Q_EMIT dataChanged(index, index);
    return fDone;
}

bool OptionsModel::Store(int row, const QVariant& value)
{
    const CStoredOption& option = StoredOptions()[static_cast<size_t>(row)];
    // Converted before comparing: for an int row, the text "2" equals a stored 2 and asks for no
    // restart.
    const QVariant typed = Typed(value, option.defaultValue);
    if (typed == Value(row))
        return false;
    values[static_cast<size_t>(row)] = typed;
    settings.setValue(option.pszKey, typed);
    if (option.fNeedsRestart)
        setRestartRequired(true);
    return true;
}

void OptionsModel::StoreProxy(const QString& strHost, const QString& strPort)
{
    const QString strProxy = JoinProxy(strHost, strPort);
    if (strProxy == settings.value(kProxyKey).toString() || !IsUsableProxy(strProxy))
        return;
    settings.setValue(kProxyKey, strProxy);
    setRestartRequired(true);
    values[ProxyIP] = strHost;
    values[ProxyPort] = strPort;
}

// What holds at once.
void OptionsModel::Announce(int row)
{
    const QVariant& value = Value(row);
    switch (row) {
    case UseUPnP: // waits for the old thread
        // fOn is copied, so the job itself needs nothing of this model.
        Ask(this, [fOn = value.toBool()] { NodeNetwork().portMapping.MapPortThreadControl(fOn); }, [] {});
        break;
    case CoinControlFeatures:
        Q_EMIT coinControlFeaturesChanged(value.toBool());
        break;
    case HideZeroBalances:
        Q_EMIT hideZeroBalancesChanged(value.toBool());
        break;
    case StakeSplitThreshold:
        Q_EMIT stakeSplitThresholdChanged(value.toInt());
        break;
    default:
        break;
    }
}

void OptionsModel::setDisplayUnit(int unit)
{
    if (MertuneUnits::valid(unit) && Store(DisplayUnit, unit))
        Q_EMIT displayUnitChanged(unit);
}

void OptionsModel::TakeStakeSplitThreshold(uint64_t nThreshold)
{
    constexpr uint64_t kMax = std::numeric_limits<int>::max();
    // Larger values are capped, 5000000000 to 2147483647. The wallet's value goes only into
    // memory, not into the settings, and stakeSplitThresholdChanged stays silent because it stands
    // for the user's own edits.
    const QVariant value = static_cast<int>(std::min(nThreshold, kMax));
    // A dialog that is open would write the old one into the wallet.
    if (std::exchange(values[StakeSplitThreshold], value) != value)
        Q_EMIT dataChanged(index(StakeSplitThreshold), index(StakeSplitThreshold));
}

bool OptionsModel::isRestartRequired() const
{
    return settings.value(kRestartKey, false).toBool();
}

void OptionsModel::setRestartRequired(bool fRequired)
{
    settings.setValue(kRestartKey, fRequired);
}

bool OptionsModel::getProxySettings(QNetworkProxy& proxy)
{
    CProxySetting setting;
    // Asks the node and not the settings, since the command line may have chosen another proxy.
    if (!GetNetworkProxy(NET_IPV4, setting)) {
        proxy.setType(QNetworkProxy::NoProxy);
        return false;
    }
    proxy = QNetworkProxy(QNetworkProxy::Socks5Proxy, QString::fromStdString(setting.proxy.CNetworkAddress::ToString()),
                          setting.proxy.GetPort());
    return true;
}
