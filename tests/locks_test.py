"""Clang refuses code that reads the chain, or a part of the wallet, without its lock."""

import pathlib
import re
import subprocess
import unittest

ROOT = pathlib.Path(__file__).resolve().parent.parent
HEADERS = ["commands/context.h", "commands/node_wallet.h", "validation/chain_state.h", "wallet/wallet.h"]
HEADERS += ["wallet/wallet_ledger.h"]
# What is read, under which lock, and how.
READS = [
    ("chainActive", "cs_main", "return Node().chain.chainActive.Height();"),
    ("ledger", "wallet.cs_wallet", "return int(wallet.ledger.GetTransactions().size());"),
]


class Locks(unittest.TestCase):
    def test_what_a_lock_guards_does_not_compile_without_it(self):
        bodies, refusals = [], []
        for name, lock, read in READS:
            for refused in [read, f"{{ LOCK({lock}); }} {read}"]:
                bodies.append(refused)
                refusal = f"reading variable '{name}' requires holding lock '{lock}'"
                refusals.append(("command", str(len(bodies)), refusal))
            bodies += [f"LOCK({lock}); {read}", f"{lock}.AssertHeld(); {read}"]
        source = "".join(f'#include "{header}"\n' for header in HEADERS)
        for number, body in enumerate(bodies, 1):
            source += f'#line {number} "command"\nint Command{number}([[maybe_unused]] CWallet& wallet) {{ {body} }}\n'
        answer = subprocess.run(
            ["clang++", "-std=c++20", "-fsyntax-only", "-Werror=thread-safety", f"-I{ROOT}/src", "-xc++", "-"],
            input=source,
            capture_output=True,
            text=True,
        )
        errors = re.findall(r"^(.*?):(\d+):\d+: (?:fatal )?error: (.*?)(?: \[|$)", answer.stderr, re.M)
        self.assertEqual(errors, refusals, answer.stderr)


if __name__ == "__main__":
    unittest.main()
