#pragma once

#include "chaindata/script.h"

#include <string>
#include <vector>

class CWallet;

// An address that several people share: its money moves when so many of them sign. It pays to a redeem script, which
// all of them need in their wallets. The first makes it and sends the others its text, CScript::ToText: "2 KEY KEY 2
// OP_CHECKMULTISIG". The address is that of CScriptID(script).
//
// These are for the worker, and take cs_main and cs_wallet. When they cannot do it, they throw std::runtime_error with
// a text for MultisigDialog::tr. An empty label leaves the one that the address has.

// A key is the hex of a public key, or an address of the wallet's own. Their order counts: another one gives another
// address.
CScript AddSharedAddress(CWallet& wallet, int nRequired, const std::vector<std::string>& keys,
                         const std::string& strLabel);

// Reads the text that the first owner has sent, and finds the money that the address has received since.
CScript ImportSharedAddress(CWallet& wallet, const std::string& strRedeem, const std::string& strLabel);

// Whether the keys that are not in this wallet suffice. Whoever has sent the text may have put in none of its keys.
bool CanOthersPay(const CWallet& wallet, const CScript& redeemScript);
