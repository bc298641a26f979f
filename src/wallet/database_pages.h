#pragma once

#include <boost/filesystem/path.hpp>

// The library believes what the pages of a database file say of themselves. Damaged ones make it end the program, write
// behind its memory, or refuse records that are sound: they are found here before it sees them.

// Whether a database file ends with a page. False also when it cannot be read.
bool HasWholePages(const boost::filesystem::path& path);

// Whether the pages that describe the database say what those of our files do. They may still be empty, as a crash
// leaves them to the log. True also for a file that is not there.
bool HasOurDescription(const boost::filesystem::path& path);

// Whether every page is of a kind that our files have. False also when the file cannot be read.
bool HasOurPages(const boost::filesystem::path& path);

// Changes a copy of a damaged file so that the library can read the sound pages of it, and passes over the others.
// False when it cannot be written.
bool MakeSalvageable(const boost::filesystem::path& path);
