#pragma once

#include <QString>
#include <boost/filesystem/path.hpp>

// What the user's desktop does for the wallet.
namespace GUIUtil {

boost::filesystem::path qstringToPath(const QString& text);
QString pathToQString(const boost::filesystem::path& path);

// For both ways of pasting: by key and with the middle button.
void setClipboard(const QString& text);

// Open files and folders of the node in the program that the user has for them. Nothing happens when they are missing.
void openConfigfile();
void openMNConfigfile();
void openDebugLogfile();
void showBackups();

// Whether the wallet starts, minimised, when the user logs in. Setting returns false when it could not be stored.
bool GetStartOnSystemStartup();
bool SetStartOnSystemStartup(bool fStart);

} // namespace GUIUtil
