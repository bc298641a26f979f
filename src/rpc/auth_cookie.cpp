/*
 * Makes, finds, reads and removes the cookie file, and joins the configured user and password into
 * the same "user:password" form. A new cookie is written under a second name and then renamed, so
 * a reader finds either the old one or the whole new one.
 */
#include "rpc/auth_cookie.h"

#include "foundation/data_directory.h"
#include "foundation/encodings.h"
#include "foundation/files.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/platform.h"
#include "foundation/random.h"

#include <boost/filesystem/operations.hpp>

#include <array>
#include <cstdio>

namespace fs = boost::filesystem;

std::string ConfiguredCredentials()
{
    const std::string strPassword = GetArgString("-rpcpassword", "");
    return strPassword.empty() ? "" : GetArgString("-rpcuser", "") + ":" + strPassword;
}

fs::path GetAuthCookiePath()
{
    return PathFromOption("-rpccookiefile", ".cookie");
}

// In one step, but without waiting for the disk as WriteWholeFile does: clients wait, and a power cut ends the cookie.
static bool Publish(const fs::path& path, const std::string& cookie)
{
    const std::string strNew = path.string() + ".new";
    std::remove(strNew.c_str());
    const FileHandle file(platform::CreatePrivateFile(strNew));
    // The flush comes before the renaming, or the file could appear under its real name while
    // still empty. A failed step stops the later ones.
    return file && std::fwrite(cookie.data(), cookie.size(), 1, file.get()) == 1 && std::fflush(file.get()) == 0 &&
           platform::RenameOver(strNew, path.string());
}

bool WriteAuthCookie(std::string& cookie)
{
    std::array<unsigned char, 32> password;
    GetRandBytes(password);
    // 32 bytes become 44 characters, none of them a colon, so the first colon still ends the user
    // name.
    const std::string fresh = "__cookie__:" + EncodeBase64Text(password);
    const fs::path path = GetAuthCookiePath();
    if (!Publish(path, fresh)) {
        LogFormat("Unable to open cookie authentication file %s for writing\n", path);
        return false;
    }
    LogFormat("Generated RPC authentication cookie %s\n", path);
    // Only now, so that the caller's string stays as it was after a failure.
    cookie = fresh;
    return true;
}

bool ReadAuthCookie(std::string& cookie)
{
    std::string text;
    if (!ReadWholeFile(GetAuthCookiePath(), text))
        return false;
    // Without a line feed `find` returns npos, and the whole text is taken.
    cookie = text.substr(0, text.find('\n'));
    return true;
}

void DeleteAuthCookie()
{
    // With an error code `remove` does not throw, and a missing file is no error.
    boost::system::error_code error;
    fs::remove(GetAuthCookiePath(), error);
    if (error)
        LogFormat("%s: Unable to remove random auth cookie file: %s\n", __func__, error.message());
}
