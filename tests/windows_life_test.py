"""The life of varnex-qt: it starts, tells what stops it, and ends whatever comes in between."""

import contextlib
import os
import pathlib
import random
import resource
import signal
import time
import unittest

from support.nodes import RpcError, make_blocks
from support.rpc_server import PASSWORD
from support.windows import BOX, Windows, WindowsTest, start_screen


def runs_in(folder):
    """Whether a program works with this folder, also one that the test has not started itself."""
    for arguments in pathlib.Path("/proc").glob("[0-9]*/cmdline"):
        with contextlib.suppress(OSError):
            if os.fsencode(folder) in arguments.read_bytes():
                return True
    return False


class Life(WindowsTest):
    def test_ends_by_its_menu(self):
        wallet = self.start_windows()
        wallet.wait_for("MertuneGUI")
        self.assertEqual(wallet.titles(), ["Varnex Core - Wallet [regtest]"])
        wallet.click("Exit")
        self.assertEqual(wallet.wait_for_end(), 0, wallet.errors())
        self.assertEqual(wallet.errors(), "")
        self.assertEqual(wallet.complaints(), [])

    def test_ends_at_any_moment_of_the_start(self):
        wallet = self.make_node(kind=Windows)
        wallet.import_blocks(make_blocks(220))
        wallet.stop()
        for _ in range(10):
            wallet.launch()
            seconds = random.uniform(0, 0.6)
            with self.subTest(seconds=seconds):
                time.sleep(seconds)
                wallet.interrupt()
                # Until it listens to signals, they end it at once.
                self.assertIn(wallet.wait_for_end(), (0, 1, -2), wallet.errors())
                self.assertEqual(wallet.errors(), "")
        wallet.start()
        self.assertEqual(wallet.rpc.getblockcount(), 220)
        wallet.stop()

    def test_asks_once_where_to_keep_the_data(self):
        wallet = self.make_node(kind=Windows)
        wallet.place = lambda: [
            *("-regtest", "-rpcuser=owner", f"-rpcpassword={PASSWORD}", f"-rpcport={wallet.rpc_port}"),
            *(f"-port={wallet.port}", "-listenonion=0"),
        ]
        wallet.launch()
        wallet.click("dataDirCustom")
        wallet.type("dataDirectory", str(self.home / "chosen"))
        wallet.click("OK")
        wallet.wait_for("MertuneGUI")
        wallet.stop()
        self.assertTrue((self.home / "chosen" / "regtest" / "wallet.dat").exists())
        wallet.start()
        self.assertEqual(sorted(path.name for path in self.home.glob("*")), ["CONFIG", "chosen", "runtime"])

    def test_starts_anew_when_all_is_free(self):
        wallet = self.start_windows("-style", "fusion", "-staking=0", "varnex:2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf")
        wallet.mine_chain(20, int(time.time()))
        balance = wallet.rpc.getbalance()
        self.assertGreater(balance, 0)
        wallet.click("Wallet Repair")
        wallet.click("Rebuild index")
        self.assertEqual(wallet.wait_for_end(), 0, wallet.errors())
        wallet.wait_until(wallet.answers)
        wallet.wait_until(lambda: wallet.rpc.getblockcount() == 20)
        self.assertEqual(wallet.rpc.getbalance(), balance)
        wallet.rpc.stop()
        wallet.wait_until(lambda: not runs_in(wallet.directory))
        self.assertRegex(wallet.log(), r"(?s)Varnex version.*Shutdown: done.*Varnex version.*Reindexing block file")

    def test_ends_in_order_when_the_display_goes(self):
        """As at the end of some sessions."""
        display, screen = start_screen(self)
        wallet = self.make_node(kind=Windows)
        wallet.start(env={"QT_QPA_PLATFORM": "xcb", "DISPLAY": display})
        wallet.wait_for("MertuneGUI")
        screen.kill()
        self.assertEqual(wallet.wait_for_end(), 1)
        self.assertTrue(wallet.log().endswith("Shutdown: done\n"), wallet.log()[-1000:])


class Trouble(WindowsTest):
    """A box tells what to do."""

    def assert_refuses(self, wallet, pattern):
        wallet.wait_for(BOX, pattern)
        wallet.click("OK")
        self.assertEqual(wallet.wait_for_end(), 1)

    def test_of_its_files(self):
        wallet = self.make_node(kind=Windows)
        for file, content, message in (
            ("varnex.conf", "regtest\n", r"^Error: Cannot parse configuration file: .*\. Only use key=value syntax\.$"),
            ("varnex.conf", "regtest=1\ntestnet=1\n", r"^Error: Invalid combination of -regtest and -testnet\."),
        ):
            with self.subTest(message):
                (wallet.directory / file).write_text(content)
                self.assert_refuses(wallet.launch(), message)

    def test_with_another_program_in_its_folder(self):
        first = self.start_node()
        wallet = self.make_node(kind=Windows)
        wallet.directory = first.directory
        wallet.launch(f"-rpcport={wallet.rpc_port}", f"-port={wallet.port}", "-server")
        self.assert_refuses(wallet, "already running")
        self.assertEqual(first.rpc.getblockcount(), 0)

    def test_with_a_full_disk(self):
        blocks = make_blocks(20)
        wallet = self.make_node("disablewallet=1", kind=Windows)
        wallet.import_blocks(blocks[:19])
        wallet.stop()
        wallet.start(preexec_fn=lambda: signal.signal(signal.SIGXFSZ, signal.SIG_IGN))
        resource.prlimit(wallet.process.pid, resource.RLIMIT_FSIZE, (0, 0))  # for the node, the disk is full now
        with self.assertRaisesRegex(RpcError, "Failed to write block"):
            wallet.rpc.submitblock(blocks[19].data.hex())
        # The node has stopped. The reason stays on the screen until somebody has read it.
        wallet.wait_until(lambda: not wallet.ask("read", "ShutdownWindow"))
        self.assertIsNone(wallet.process.poll())
        self.assert_refuses(wallet, "^Error: ")
        wallet.start()
        self.assertEqual(wallet.rpc.getblockcount(), 19)


if __name__ == "__main__":
    unittest.main()
