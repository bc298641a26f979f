#pragma once

#include <openssl/types.h>

// The certificates of those who vouch for shops: the system's, or those of the file that "-rootcertificates" names,
// which then also vouch for web servers. With an empty name, nobody vouches for a shop.

// Takes a fifth of a second with the system's. Once, before other threads ask for them. Tests give a store of their
// own, which is owned here from then on.
void LoadRootCAs(X509_STORE* store = nullptr);

// Owned here. Null before LoadRootCAs.
X509_STORE* getCertStore();
