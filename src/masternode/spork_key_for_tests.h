#pragma once

#include "foundation/encodings.h"
#include "script/address.h"
#include "support/test_keys.h"

#include <string>

// The key that sets switches on the test and regression-test networks, and its text for "-sporkkey".

inline CKey TestSporkKey()
{
    CKey key;
    key.AssignSecret(ParseHexBytes(kTestSporkSecret), false);
    return key;
}

inline std::string SecretText(const CKey& key)
{
    CEncodedSecret secret;
    secret.SetFromKey(key);
    return secret.ToBase58();
}
