#pragma once

// Whether the runtime libraries work, as far as a quick look tells. Asked once, at start-up, before money depends
// on them.
bool CLibrarySanityTest();
bool CxxLibrarySanityTest();
