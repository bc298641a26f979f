#pragma once

#include <boost/filesystem.hpp>

#include <string>

// A fresh, empty directory that lives as long as this object.
class CTemporaryDirectory
{
public:
    CTemporaryDirectory()
        : directory(boost::filesystem::temp_directory_path() /
                    boost::filesystem::unique_path("varnex-test-%%%%%%%%%%%%"))
    {
        boost::filesystem::create_directory(directory);
    }
    ~CTemporaryDirectory()
    {
        boost::system::error_code ignored;
        boost::filesystem::remove_all(directory, ignored);
    }
    CTemporaryDirectory(const CTemporaryDirectory&) = delete;
    CTemporaryDirectory& operator=(const CTemporaryDirectory&) = delete;

    const boost::filesystem::path& path() const { return directory; }

    // A path within: `directory / "wallet.dat"`.
    boost::filesystem::path operator/(const std::string& name) const { return directory / name; }

private:
    boost::filesystem::path directory;
};
