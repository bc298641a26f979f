"""Clang refuses a command that reads the chain without its lock."""

import pathlib
import re
import subprocess
import unittest

ROOT = pathlib.Path(__file__).resolve().parent.parent
READ = "return Node().chain.chainActive.Height();"
REFUSED = [READ, "{ LOCK(cs_main); } " + READ]
ACCEPTED = ["LOCK(cs_main); " + READ, "cs_main.AssertHeld(); " + READ]


class Locks(unittest.TestCase):
    def test_a_command_that_does_not_hold_cs_main_does_not_compile(self):
        source = '#include "commands/context.h"\n#include "validation/chain_state.h"\n'
        for number, body in enumerate(REFUSED + ACCEPTED, 1):
            source += f'#line {number} "command"\nint Command{number}() {{ {body} }}\n'
        answer = subprocess.run(
            ["clang++", "-std=c++20", "-fsyntax-only", "-Werror=thread-safety", f"-I{ROOT}/src", "-xc++", "-"],
            input=source,
            capture_output=True,
            text=True,
        )
        errors = re.findall(r"^(.*?):(\d+):\d+: (?:fatal )?error: (.*?)(?: \[|$)", answer.stderr, re.M)
        refusal = "reading variable 'chainActive' requires holding lock 'cs_main'"
        self.assertEqual(errors, [("command", "1", refusal), ("command", "2", refusal)], answer.stderr)


if __name__ == "__main__":
    unittest.main()
