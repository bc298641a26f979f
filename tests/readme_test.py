"""The README shows the main job. Exactly its commands run here, but for the ports."""

import os
import pathlib
import re
import signal
import subprocess
import unittest

from support.programs import PROGRAMS, ProgramTest
from support.rpc_server import free_port

README = pathlib.Path(__file__).parent.parent / "README.md"


def examples():
    """The blocks of commands about the demo node."""
    blocks = re.findall(r"^```\n(.*?)^```$", README.read_text(), re.MULTILINE | re.DOTALL)
    return [re.sub(r"\./run |build/bin/", f"{PROGRAMS}/", block) for block in blocks if "demo" in block]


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

    def prepare(self, start):
        """Makes the demo's folder. Returns the command that starts the node, and its port."""
        preparation, daemon = start.rstrip().rsplit("\n", 1)
        self.assertEqual(self.shell(preparation).communicate()[0], "")
        port = free_port()
        with open(self.home / "demo" / "varnex.conf", "a") as settings:
            settings.write(f"rpcport={free_port()}\nport={port}\n")
        return daemon, port

    def test_the_main_job(self):
        start, mine, stake, window, *_ = examples()
        daemon, port = self.prepare(start)
        for shown, free in (("25003", port), ("25005", free_port()), ("25006", free_port())):
            self.assertIn(shown, stake)
            stake = stake.replace(shown, str(free))

        node = self.shell("exec " + daemon)
        self.addCleanup(node.communicate)
        self.addCleanup(node.kill)
        while not node.stdout.readline().startswith("Ctrl-C"):
            self.assertIsNone(node.poll())
        ask = f"{PROGRAMS}/varnex-cli -datadir=demo -rpcwait"
        stop_friend = f"{PROGRAMS}/varnex-cli -datadir=demo/friend stop"
        self.addCleanup(lambda: self.shell(stop_friend).communicate())
        answers = self.shell(f"{mine}{stake}{ask} getblockcount; echo $!")
        output = answers.communicate()[0]
        self.assertEqual(answers.returncode, 0, output)
        none, mined, staked, paid, height, friend = output.splitlines()
        self.assertEqual((none, mined, paid), ("0.00000000", "4625000.00000000", "1.50000000"))
        # More of the mined coins have become mature, and a block was staked, or some on a slow machine.
        self.assertIn(float(staked) % 25_000, range(1, 10))
        node.send_signal(signal.SIGINT)
        self.assertEqual(node.wait(60), 0)
        self.assertEqual(os.listdir(self.home), ["demo"], "git would list what else lies there")

        # The coins stake on in the window, as the friend's node still runs.
        wallet = self.shell("exec xvfb-run -a " + window)
        self.addCleanup(wallet.communicate)
        self.addCleanup(wallet.kill)
        grown = self.shell(f"while [ $({ask} getblockcount) -le {height} ]; do sleep 1; done; {ask} stop")
        self.assertEqual(grown.communicate()[0], "Varnex server stopping\n")
        output = wallet.communicate(timeout=60)[0]
        self.assertEqual(wallet.returncode, 0, output)
        self.assertIn("Done loading\n", output)
        self.shell(f"{stop_friend}; while kill -0 {friend} 2>/dev/null; do sleep 0.1; done").communicate()

    def test_a_backup_comes_back(self):
        start, *_, stay, back_up, bring_back = examples()
        self.prepare(start)
        ask = f"{PROGRAMS}/varnex-cli -datadir=demo -rpcwait"
        stop = f"{ask} stop; wait\n"
        commands = self.shell(
            f"{stay}{ask} getnewaddress kept\n{back_up}{ask} getnewaddress lost\n{stop}"
            f"{bring_back}{stay}{ask} getaddressesbyaccount kept\n{ask} getaddressesbyaccount lost\n{stop}"
        )
        output = commands.communicate()[0]
        self.assertEqual(commands.returncode, 0, output)
        kept, _, _, *after = output.splitlines()
        self.assertEqual(after, ["[", f'  "{kept}"', "]", "[", "]", "Varnex server stopping"])


if __name__ == "__main__":
    unittest.main()
