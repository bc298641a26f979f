#include <boost/filesystem/operations.hpp>
#include <gtest/gtest.h>

#include <cstdlib>

namespace {

namespace fs = boost::filesystem;

// Part of every test program: no test may touch the wallet of whoever runs it. The home comes into being when a test
// writes there.
class CPrivateHome : public testing::Environment
{
public:
    void SetUp() override { setenv("HOME", home.c_str(), 1); }
    void TearDown() override { fs::remove_all(home); }

private:
    const fs::path home = fs::temp_directory_path() / fs::unique_path("varnex-test-home-%%%%%%%%%%%%");
};

[[maybe_unused]] const auto* const registered = testing::AddGlobalTestEnvironment(new CPrivateHome);

} // namespace
