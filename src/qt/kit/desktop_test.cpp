/*
 * Checks the start entry, the opening of files and the conversion of paths against the real file
 * system. Instead of starting programs, UrlCatcher registers itself for file addresses and records
 * what would have been opened. The entry is looked up under the home folder by its full path, so
 * the test also fixes where the desktop has to find it.
 */
#include "chaindata/chain_params.h"
#include "foundation/files.h"
#include "qt/kit/desktop.h"
#include "support/data_directory.h"

#include <QClipboard>
#include <QDesktopServices>
#include <QDir>
#include <QGuiApplication>
#include <QUrl>
#include <gtest/gtest.h>

#include <string>

namespace {

// Takes what the desktop would open.
class UrlCatcher : public QObject
{
    Q_OBJECT

public:
    // Qt calls the handler by its name, which is why Open() has to be invokable.
    UrlCatcher() { QDesktopServices::setUrlHandler("file", this, "Open"); }
    // Unregistered before the object goes, as later calls would otherwise still be directed to it.
    ~UrlCatcher() override { QDesktopServices::unsetUrlHandler("file"); }

    Q_INVOKABLE void Open(const QUrl& url) { opened << url.toLocalFile(); }

    QStringList opened;
};

} // namespace

TEST(Desktop, StartsTheWalletAtLogin)
{
    const std::string strEntry = QDir::homePath().toStdString() + "/.config/autostart/varnex.desktop";
    EXPECT_FALSE(GUIUtil::GetStartOnSystemStartup());
    // Switching off what was never on counts as success.
    EXPECT_TRUE(GUIUtil::SetStartOnSystemStartup(false));
    ASSERT_TRUE(GUIUtil::SetStartOnSystemStartup(true));
    EXPECT_TRUE(GUIUtil::GetStartOnSystemStartup());
    std::string entry;
    ASSERT_TRUE(ReadWholeFile(strEntry, entry));
    EXPECT_TRUE(entry.starts_with("[Desktop Entry]\nType=Application\n"));
    // The line breaks on both sides make sure that this is the complete line, with the program in
    // quotes and the argument outside them.
    EXPECT_NE(entry.find("\nExec=\"" + QCoreApplication::applicationFilePath().toStdString() + "\" -min\n"),
              std::string::npos);

    // Does what a desktop does when the user disables the entry there: the file stays, but the
    // wallet must report that it does not start.
    ASSERT_TRUE(WriteWholeFile(strEntry, entry + "Hidden=true\n"));
    EXPECT_FALSE(GUIUtil::GetStartOnSystemStartup());
    EXPECT_TRUE(GUIUtil::SetStartOnSystemStartup(false));
    EXPECT_FALSE(boost::filesystem::exists(strEntry));
}

TEST(Desktop, OpensOnlyWhatIsThere)
{
    SelectNetworkParams(NET_REGTEST);
    const CTestDataDirectory directory;
    UrlCatcher catcher;
    const auto OpenAll = [] {
        GUIUtil::openConfigfile();
        GUIUtil::openMNConfigfile();
        GUIUtil::showBackups();
    };
    // First with nothing in place, to show that missing files are passed over silently.
    OpenAll();
    EXPECT_EQ(catcher.opened, QStringList());
    // Empty files are enough, since only their existence is tested before opening.
    ASSERT_TRUE(WriteWholeFile(GetConfigFilePath(), ""));
    ASSERT_TRUE(WriteWholeFile(GetMasternodeConfigFilePath(), ""));
    boost::filesystem::create_directory(GetDataDirectory() / "backups");
    OpenAll();
    EXPECT_EQ(catcher.opened, QStringList() << GUIUtil::pathToQString(GetConfigFilePath())
                                            << GUIUtil::pathToQString(GetMasternodeConfigFilePath())
                                            << GUIUtil::pathToQString(GetDataDirectory() / "backups"));
}

TEST(Desktop, KeepsLettersOfPaths)
{
    // Letters beyond ASCII, from two scripts, would be damaged if the two directions used
    // different encodings.
    const QString text = QString::fromUtf8("/home/jürgen/кошелёк");
    EXPECT_EQ(GUIUtil::pathToQString(GUIUtil::qstringToPath(text)), text);
}

#include "desktop_test.moc"
