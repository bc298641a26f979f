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

namespace fs = boost::filesystem;

fs::path GetAuthCookiePath()
{
    const fs::path path = GetArgString("-rpccookiefile", ".cookie");
    return path.is_absolute() ? path : GetDataDirectory() / path;
}

// The file appears whole: a client never reads half a cookie.
static bool WritePrivateFile(const fs::path& path, const std::string& text)
{
    fs::path temporary = path;
    temporary += fs::unique_path(".%%%%%%%%");
    const FileHandle file(platform::CreatePrivateFile(temporary.string()));
    if (file && std::fwrite(text.data(), 1, text.size(), file.get()) == text.size() && CommitFileToDisk(file.get()) &&
        ReplaceFileByRename(temporary, path))
        return true;
    std::remove(temporary.c_str());
    return false;
}

bool WriteAuthCookie(std::string& cookie)
{
    std::array<unsigned char, 32> password;
    GetRandBytes(password);
    const std::string fresh = "__cookie__:" + EncodeBase64Text(password);
    const fs::path path = GetAuthCookiePath();
    if (!WritePrivateFile(path, fresh)) {
        LogFormat("Unable to open cookie authentication file %s for writing\n", path);
        return false;
    }
    LogFormat("Generated RPC authentication cookie %s\n", path);
    cookie = fresh;
    return true;
}

bool ReadAuthCookie(std::string& cookie)
{
    std::string text;
    if (!ReadWholeFile(GetAuthCookiePath(), text))
        return false;
    cookie = text.substr(0, text.find('\n'));
    return true;
}

void DeleteAuthCookie()
{
    boost::system::error_code error;
    fs::remove(GetAuthCookiePath(), error);
    if (error)
        LogFormat("%s: Unable to remove random auth cookie file: %s\n", __func__, error.message());
}
