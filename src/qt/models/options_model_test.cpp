/*
 * Runs the options model against real QSettings and the global argMap, both emptied before each
 * test. Start stands for a program start: it drops the old model and its options and builds a new
 * one from what the settings kept, so that tests see what survives. They cover the hand-over to
 * the node, persistence, restart requests, unusable proxies and the reset.
 */
#include "foundation/options.h"
#include "qt/models/options_model.h"

#include <QCoreApplication>
#include <QSettings>
#include <gtest/gtest.h>

#include <map>
#include <memory>

namespace {

struct Options : testing::Test
{
    Options()
    {
        QCoreApplication::setOrganizationName("Varnex");
        QCoreApplication::setApplicationName("Varnex-Qt-test");
        QSettings().clear();
        argMap.clear();
    }
    ~Options() override { argMap.clear(); }

    // As at the next start of the program.
    void Start()
    {
        // The old model must be gone first: after a Reset its destructor clears the settings,
        // which would otherwise happen once the new one has loaded them. Emptying argMap keeps the
        // old options from passing as the user's.
        model.reset();
        argMap.clear();
        model = std::make_unique<OptionsModel>(false);
    }
    bool Set(OptionsModel::OptionID option, const QVariant& value)
    {
        return model->setData(model->index(option), value);
    }
    QVariant Get(OptionsModel::OptionID option) const { return model->data(model->index(option)); }

    std::unique_ptr<OptionsModel> model;
};

} // namespace

TEST_F(Options, GiveTheNodeItsShareUnlessTheUserHas)
{
    Start();
    const std::map<std::string, std::string> defaults{
        {"-dbcache", "100"}, {"-par", "0"}, {"-spendzeroconfchange", "0"}, {"-upnp", "0"}, {"-listen", "1"}};
    EXPECT_EQ(argMap, defaults) << "neither a proxy nor a language";
    EXPECT_EQ(model->getOverriddenByCommandLine(), "");

    model.reset();
    argMap = {{"-dbcache", "300"}, {"-proxy", "127.0.0.1:9"}, {"-lang", "de"}};
    model = std::make_unique<OptionsModel>(true);
    EXPECT_EQ(GetArgString("-dbcache", ""), "300");
    // In the order of PassToNode. -lang and -proxy count as overrides although the settings name
    // no language and use no proxy.
    EXPECT_EQ(model->getOverriddenByCommandLine(), "-dbcache=300 -lang=de -proxy=127.0.0.1:9 ");
    EXPECT_EQ(Get(OptionsModel::ShowMasternodesTab), true) << "the user has his first masternode, and has not decided";
}

TEST_F(Options, AreKept)
{
    Start();
    // The proxy rows are stored one at a time, passing through "[::1]:9050", and end as one
    // setting. UseProxy is what puts it into argMap.
    const std::vector<std::pair<OptionsModel::OptionID, QVariant>> values{{OptionsModel::MinimizeToTray, true},
                                                                          {OptionsModel::DisplayUnit, 2},
                                                                          {OptionsModel::Digits, "5"},
                                                                          {OptionsModel::Language, "de"},
                                                                          {OptionsModel::HideZeroBalances, false},
                                                                          {OptionsModel::DatabaseCache, qint64{250}},
                                                                          {OptionsModel::ProxyIP, "::1"},
                                                                          {OptionsModel::ProxyPort, "9150"},
                                                                          {OptionsModel::StakeSplitThreshold, 500},
                                                                          {OptionsModel::UseProxy, true}};
    for (const auto& [option, value] : values)
        EXPECT_TRUE(Set(option, value));
    EXPECT_TRUE(model->isRestartRequired());
    Start();
    for (const auto& [option, value] : values)
        EXPECT_EQ(Get(option), value) << option;
    // The constructor takes the flag back, as the changes are now in effect.
    EXPECT_FALSE(model->isRestartRequired());
    EXPECT_EQ(GetArgString("-proxy", ""), "[::1]:9150");
    EXPECT_EQ(GetArgString("-dbcache", ""), "250");
}

TEST_F(Options, AskForARestartOnlyWhereSomethingChanges)
{
    Start();
    // Row 0 is left out, as it would go to the desktop's autostart. Each other row gets its own
    // value back, which must count as no change.
    for (int row = 1; row < OptionsModel::OptionRowCount; ++row)
        Set(static_cast<OptionsModel::OptionID>(row), Get(static_cast<OptionsModel::OptionID>(row)));
    for (const auto option : {OptionsModel::MinimizeToTray, OptionsModel::CoinControlFeatures})
        Set(option, true);
    EXPECT_FALSE(model->isRestartRequired());
    Set(OptionsModel::ThreadsScriptVerif, 2);
    EXPECT_TRUE(model->isRestartRequired());
}

TEST_F(Options, RefuseAProxyThatWouldStopTheNextStart)
{
    Start();
    for (const char* pszHost : {"", "localhost", "0.0.0.0"})
        Set(OptionsModel::ProxyIP, pszHost);
    for (const char* pszPort : {"", "0", "99999", "x"})
        Set(OptionsModel::ProxyPort, pszPort);
    EXPECT_EQ(QSettings().value("addrProxy").toString(), "127.0.0.1:9050");

    Set(OptionsModel::UseProxy, true);
    // A port that is too large, no port, and no text: host and port both fall back to the
    // defaults.
    for (const char* pszDamaged : {"127.0.0.1:99999", "10.0.0.1", ""}) {
        model.reset();
        QSettings().setValue("addrProxy", pszDamaged);
        Start();
        EXPECT_EQ(GetArgString("-proxy", ""), "127.0.0.1:9050") << pszDamaged;
    }
}

TEST_F(Options, KeepTheDataDirectoryWhenTheyAreReset)
{
    Start();
    QSettings().setValue("strDataDir", "/home/joe/coins");
    Set(OptionsModel::DisplayUnit, 1);
    model->Reset();
    // Stored after Reset, so it goes only with the second clearing in the destructor, which Start
    // triggers.
    QSettings().setValue("nWindowPos", 5); // by a window that closes
    Start();
    EXPECT_FALSE(QSettings().contains("nWindowPos"));
    EXPECT_EQ(model->getDisplayUnit(), 0);
    EXPECT_EQ(QSettings().value("strDataDir").toString(), "/home/joe/coins")
        << "the next start would show another wallet";
}
