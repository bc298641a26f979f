#pragma once

#include <boost/filesystem/path.hpp>

#include <cstdint>
#include <optional>
#include <vector>

// Whether a database file ends with a page. False also when it cannot be read.
bool HasWholePages(const boost::filesystem::path& path);

// Where the damaged pages of a database file begin that claim a kind which our files never have. The library believes
// them, and writes behind its memory. Nothing when the file cannot be read.
std::optional<std::vector<uint64_t>> FindForeignPages(const boost::filesystem::path& path);

// So that the library passes over them. False when the file cannot be written.
bool MarkPagesUnused(const boost::filesystem::path& path, const std::vector<uint64_t>& vOffsets);
