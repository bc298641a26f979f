#pragma once

#include "foundation/encodings.h"
#include "foundation/files.h"
#include "masternode/cache_file.h"
#include "support/data_directory.h"

#include <gtest/gtest.h>

#include <string>

// Writes the file of a state, which must be as long and have the checksum that the model of it says, and reads it into
// another object.
inline void ExpectFileOfModel(const std::string& strName, const std::string& strMagic, CCachedState& state,
                              CCachedState& other, size_t nSize, const std::string& strChecksum)
{
    const CTestDataDirectory folder;
    CCacheFile file(strName, strMagic, "");
    EXPECT_EQ(file.Read(state), CacheFileResult::Missing);
    ASSERT_TRUE(file.Write(state));
    std::string bytes;
    ASSERT_TRUE(ReadWholeFile(GetDataDirectory() / strName, bytes));
    ASSERT_EQ(bytes.size(), nSize);
    CDataStream checksum(STREAM_DISK, 0);
    checksum.write(bytes.data() + bytes.size() - 32, 32);
    EXPECT_EQ(HexEncode(checksum), strChecksum);

    ASSERT_EQ(file.Read(other), CacheFileResult::Ok);
    EXPECT_EQ(other.ToString(), state.ToString());
    CDataStream before(STREAM_DISK, 0), after(STREAM_DISK, 0);
    state.WriteTo(before);
    other.WriteTo(after);
    EXPECT_EQ(before.str(), after.str());
}
