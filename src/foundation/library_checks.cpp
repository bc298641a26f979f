/*
 * Runs small known operations through the C and C++ runtime libraries and compares the results.
 * Each check answers with a bool, and the C++ ones stop at the first that fails.
 */
#include "foundation/library_checks.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <list>
#include <locale>
#include <numeric>
#include <stdexcept>
#include <string>

namespace {

bool MemcpySanityTest()
{
    void* (*volatile copy)(void*, const void*, size_t) = std::memcpy; // the library's, not the compiler's own
    std::array<unsigned, 1025> source, target{};
    std::iota(source.begin(), source.end(), 0U);
    copy(target.data(), source.data(), sizeof source);
    return target == source;
}

bool CharacterSanityTest()
{
    // narrow returns its second argument when it finds no match, so a broken facet gives b and not
    // a.
    const auto& characters = std::use_facet<std::ctype<char>>(std::locale());
    return characters.narrow(characters.widen('a'), 'b') == 'a';
}

bool ListSanityTest()
{
    std::list<size_t> list;
    for (size_t i = 1; i <= 100; ++i)
        list.push_back(i);
    if (list.size() != 100)
        return false;
    // Values were added in order from 1, so the last one equals the size after each removal.
    for (; !list.empty(); list.pop_back())
        if (list.back() != list.size())
            return false;
    return true;
}

bool StringRangeSanityTest()
{
    try {
        static_cast<void>(std::string().at(1));
    } catch (const std::out_of_range&) {
        return true;
    } catch (...) {
    }
    return false;
}

} // namespace

bool CLibrarySanityTest()
{
    return MemcpySanityTest();
}

bool CxxLibrarySanityTest()
{
    return CharacterSanityTest() && ListSanityTest() && StringRangeSanityTest();
}
