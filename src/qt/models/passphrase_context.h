#pragma once

// Who asks for the wallet's passphrase.
enum class PassphraseContext
{
    UnlockFromMenu,
    UnlockFull, // for whatever needs all keys
    Encrypt,
    ToggleLock,
    ChangePassphrase,
    SendCoins,
    Bip38Tool,
    Multisignature,
    SignMessage,
};
