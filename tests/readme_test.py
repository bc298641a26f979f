"""The README shows the main job. Exactly its commands run here, but for the ports."""

import os
import pathlib
import re
import subprocess
import unittest

from support.programs import PROGRAMS, ProgramTest
from support.rpc_server import free_port

README = pathlib.Path(__file__).parent.parent / "README.md"


def examples():
    """The blocks of commands about the demo node."""
    blocks = re.findall(r"^```\n(.*?)^```$", README.read_text(), re.MULTILINE | re.DOTALL)
    return [block.replace("./run ", f"{PROGRAMS}/") for block in blocks if "demo" in block]


class Readme(ProgramTest):
    def shell(self, commands):
        return subprocess.Popen(
            ["bash", "-ec", commands],
            cwd=self.home,
            env=dict(os.environ, HOME=str(self.home)),
            stdout=subprocess.PIPE,
            stderr=subprocess.STDOUT,
            text=True,
        )

    def test_the_main_job(self):
        start, use = examples()
        preparation, daemon = start.rstrip().rsplit("\n", 1)
        self.assertEqual(self.shell(preparation).communicate()[0], "")
        with open(self.home / "demo" / "varnex.conf", "a") as settings:
            settings.write(f"rpcport={free_port()}\nport={free_port()}\n")

        node = self.shell("exec " + daemon)
        self.addCleanup(node.communicate)
        self.addCleanup(node.kill)
        while not node.stdout.readline().startswith("Ctrl-C"):
            self.assertIsNone(node.poll())
        answers = self.shell(use)
        self.assertEqual(answers.communicate()[0], "25000.00000000\n1.50000000\nVarnex server stopping\n")
        self.assertEqual(answers.returncode, 0)
        self.assertEqual(node.wait(60), 0)


if __name__ == "__main__":
    unittest.main()
