#pragma once

#include "foundation/secure_memory.h"
#include "script/key.h"

#include <string>
#include <vector>

// Private keys as texts that a passphrase protects, after BIP38. The passphrase counts byte by byte. Each call takes
// 16 MB and a good part of a second.

// The key must be valid. The text begins with 6P and is the same each time.
std::string Bip38EncryptKey(const CKey& key, const SecureString& strPassphrase);

// Reads the texts of Bip38EncryptKey, and those that others made from an intermediate code. False, with `key`
// unchanged, for a wrong passphrase, and for keys of other networks.
bool Bip38DecryptKey(const std::string& strEncrypted, const SecureString& strPassphrase, CKey& key);

// Without the question whose key it is, which only the tests leave out: the standard's examples are of another network.
// `addressHash` is what the text says of the key's address.
bool Bip38DecryptRecord(const std::string& strEncrypted, const SecureString& strPassphrase, CKey& key,
                        std::vector<unsigned char>& addressHash);
