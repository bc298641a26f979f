/*
 * Connects the wallet with the desktop: clipboard, opening of files and start at login. The last
 * is no setting of the wallet but a file in the user's autostart folder, so its presence and
 * content are the state that GetStartOnSystemStartup() reads and SetStartOnSystemStartup()
 * changes. Paths pass between Qt and Boost as UTF-8.
 */
#include "qt/kit/desktop.h"

#include "foundation/data_directory.h"
#include "foundation/files.h"

#include <QClipboard>
#include <QCoreApplication>
#include <QDesktopServices>
#include <QGuiApplication>
#include <QStandardPaths>
#include <QUrl>
#include <boost/filesystem/operations.hpp>

#include <string>

namespace {

void Open(const boost::filesystem::path& path)
{
    boost::system::error_code error;
    // With the error code, a path that cannot be examined counts as missing instead of throwing.
    if (boost::filesystem::exists(path, error))
        QDesktopServices::openUrl(QUrl::fromLocalFile(GUIUtil::pathToQString(path)));
}

// Where desktops look for what to start.
boost::filesystem::path StartEntryPath()
{
    const QString settings = QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation);
    return GUIUtil::qstringToPath(settings) / "autostart" / "varnex.desktop";
}

// As the command line of such a file is quoted: once for its words, once more as a text of the file.
QString QuoteForEntry(QString word)
{
    // The backslash must come first, or those put before the other characters would be doubled as
    // well.
    for (const char* const c : {"\\", "\"", "`", "$"})
        word.replace(c, QString("\\") + c);
    // The second layer: a $ has become \$ and now becomes \\$. A percent sign is doubled because a
    // single one starts a field code in an Exec line.
    word.replace("\\", "\\\\").replace("%", "%%");
    return '"' + word + '"';
}

std::string MakeStartEntry()
{
    const QString entry = "[Desktop Entry]\n"
                          "Type=Application\n"
                          "Name=Varnex\n"
                          "Exec=" +
                          QuoteForEntry(QCoreApplication::applicationFilePath()) + " -min\n";
    return entry.toStdString();
}

} // namespace

boost::filesystem::path GUIUtil::qstringToPath(const QString& text)
{
    return text.toStdString();
}

QString GUIUtil::pathToQString(const boost::filesystem::path& path)
{
    return QString::fromStdString(path.string());
}

void GUIUtil::setClipboard(const QString& text)
{
    QClipboard* const clipboard = QGuiApplication::clipboard();
    clipboard->setText(text, QClipboard::Clipboard);
    // Only some platforms, such as X11, have a selection that the middle button pastes.
    if (clipboard->supportsSelection())
        clipboard->setText(text, QClipboard::Selection);
}

void GUIUtil::openConfigfile()
{
    Open(GetConfigFilePath());
}

void GUIUtil::openMNConfigfile()
{
    Open(GetMasternodeConfigFilePath());
}

void GUIUtil::openDebugLogfile()
{
    Open(GetDataDirectory() / "debug.log");
}

void GUIUtil::showBackups()
{
    Open(GetDataDirectory() / "backups");
}

bool GUIUtil::GetStartOnSystemStartup()
{
    // The desktop's own settings switch an entry off in this way.
    std::string entry;
    // The line break in the search ties the key to the start of a line. A missing or unreadable
    // file means no start.
    return ReadWholeFile(StartEntryPath(), entry) && entry.find("\nHidden=true") == std::string::npos;
}

bool GUIUtil::SetStartOnSystemStartup(bool fStart)
{
    const boost::filesystem::path path = StartEntryPath();
    boost::system::error_code error;
    if (!fStart) {
        // Removing a file that is not there is no error, so switching off twice succeeds.
        boost::filesystem::remove(path, error);
        return !error;
    }
    boost::filesystem::create_directories(path.parent_path(), error);
    // The entry is written anew as a whole, so a Hidden=true that the desktop had added is gone
    // afterwards.
    return !error && WriteWholeFile(path, MakeStartEntry());
}
