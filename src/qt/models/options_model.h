#pragma once

#include <QAbstractListModel>
#include <QSettings>
#include <QString>
#include <QVariant>

#include <array>
#include <cstdint>
#include <string>

class QNetworkProxy;

// What the user has set in the windows, one row for each option, with its value as Qt::EditRole. It lives in the
// settings of the selected network, and the node gets its share as options before it starts: whoever gave one by
// himself, on the command line or in the configuration file, has the last word.
class OptionsModel : public QAbstractListModel
{
    Q_OBJECT

public:
    enum OptionID
    {
        StartAtStartup,
        MinimizeToTray,
        UseUPnP,
        MinimizeOnClose,
        UseProxy,
        ProxyIP,   // "127.0.0.1", "::1"
        ProxyPort, // "9050"
        DisplayUnit,
        ThirdPartyTxUrls,
        Digits,
        Language, // empty for the system's
        CoinControlFeatures,
        ThreadsScriptVerif,
        DatabaseCache,
        SpendZeroConfChange,
        HideZeroBalances,
        ShowMasternodesTab,
        Listen,
        StakeSplitThreshold,
        OptionRowCount
    };

    // Before the node reads its options. Whoever has masternodes sees their tab until he decides otherwise.
    explicit OptionsModel(bool fHasMasternodes, QObject* parent = nullptr);
    ~OptionsModel() override;

    // Forgets all settings but where the data lies: another folder would show another wallet. The defaults come with
    // the next start. What windows store until this model ends is forgotten, too.
    void Reset();
    bool IsReset() const { return fResetSettings; }

    int rowCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role = Qt::EditRole) const override;
    bool setData(const QModelIndex& index, const QVariant& value, int role = Qt::EditRole) override;

    int getDisplayUnit() const { return Value(DisplayUnit).toInt(); }
    void setDisplayUnit(int unit);
    QString getThirdPartyTxUrls() const { return Value(ThirdPartyTxUrls).toString(); }
    QString getLanguage() const { return Value(Language).toString(); }
    bool getCoinControlFeatures() const { return Value(CoinControlFeatures).toBool(); }
    bool getHideZeroBalances() const { return Value(HideZeroBalances).toBool(); }
    bool getMinimizeToTray() const { return Value(MinimizeToTray).toBool(); }
    bool getMinimizeOnClose() const { return Value(MinimizeOnClose).toBool(); }
    bool getShowMasternodesTab() const { return Value(ShowMasternodesTab).toBool(); }

    // "-dbcache=300 -par=2 ": settings that do not count in this run.
    QString getOverriddenByCommandLine() const { return strOverriddenOptions; }
    // Whether a change waits for the next start.
    bool isRestartRequired() const;
    void setRestartRequired(bool fRequired);
    // The proxy of the node. False without one.
    static bool getProxySettings(QNetworkProxy& proxy);

    // The wallet's own threshold counts once there is a wallet.
    void TakeStakeSplitThreshold(uint64_t nThreshold);

Q_SIGNALS:
    void displayUnitChanged(int unit);
    void coinControlFeaturesChanged(bool fEnabled);
    void hideZeroBalancesChanged(bool fHide);
    void stakeSplitThresholdChanged(int nThreshold); // by the user

private:
    void ClearSettings();
    const QVariant& Value(int row) const { return values[static_cast<size_t>(row)]; }
    void Load(bool fHasMasternodes);
    void PassToNode();
    void NoteOverridden(const std::string& strOption);
    // False when it is as before.
    bool Store(int row, const QVariant& value);
    void StoreProxy(const QString& strHost, const QString& strPort);
    void Announce(int row);

    QSettings settings;
    std::array<QVariant, OptionRowCount> values; // by row
    QString strOverriddenOptions;
    bool fResetSettings = false;
};
