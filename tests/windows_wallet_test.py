"""What the windows show of a wallet, while commands and blocks change it."""

import os
import re
import subprocess
import time
import unittest

from support.nodes import make_blocks
from support.test_keys import MINER_SECRET
from support.windows import BOX, Windows, WindowsTest


class Overview(WindowsTest):
    def test_tells_what_the_first_blocks_have_earned(self):
        wallet = self.start_windows("-staking=0")
        wallet.mine_chain(20, int(time.time()))
        for label, amount in (("labelTotal", 500000), ("labelAvailable", 125000), ("labelImmature", 375000)):
            wallet.wait_for(label, f">{amount}.00 tVRX<")
        self.assertIsNone(wallet.read("labelPending"))

    def test_comes_to_rest(self):
        wallet = self.start_windows("-staking=0")
        wallet.mine_chain(1, int(time.time()))
        wallet.wait_for("progressBarLabel", "^No block source available...$")
        self.start_node(f"-connect=127.0.0.1:{wallet.port}")
        wallet.wait_for("progressBarLabel", "^Synchronizing ")
        wallet.finish_sync()
        wallet.wait_until(lambda: wallet.read("progressBarLabel") is None)
        for _ in range(5):  # without masternodes, the node asks for them again and again
            wallet.set_clock(wallet.clock + 5)
            time.sleep(0.3)
            self.assertIsNone(wallet.read("progressBarLabel"))


class Payments(WindowsTest):
    def test_appear_by_themselves(self):
        blocks = make_blocks(120)
        wallet = self.start_windows("-staking=0")
        wallet.import_blocks(blocks)
        wallet.set_clock(blocks[-1].time + 125)

        def shown():
            return [row[3:5] for row in wallet.read("transactionTable")]

        wallet.click("Transactions")
        wallet.rpc.importprivkey(MINER_SECRET, "rewards")
        wallet.wait_until(lambda: shown() == [["Mined", "rewards"]] * 120)
        wallet.rpc.sendtoaddress("2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf", 1.5)
        wallet.wait_until(lambda: ["Sent to", " (2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf)"] in shown())
        self.assertEqual(wallet.complaints(), [])

    def test_have_a_notice_of_the_desktop(self):
        daemon = self.run_beside("dbus-daemon", "--session", "--nofork", "--nopidfile", "--print-address")
        session = {"DBUS_SESSION_BUS_ADDRESS": daemon.stdout.readline().strip()}
        notices = self.home / "notices"
        with open(notices, "w") as output:
            self.run_beside("dbus-monitor", "interface=org.freedesktop.Notifications", stdout=output, env=session)
        wallet = self.make_node("staking=0", kind=Windows)
        wallet.wait_until(notices.read_text)  # the monitor listens
        wallet.start(env=session)

        def noticed():
            # What came before the window has opened the wallet is no news.
            wallet.rpc.setgenerate(True, 1)
            return wallet.happens_within(5, lambda: "Incoming transaction" in notices.read_text())

        wallet.wait_until(noticed)

    def run_beside(self, *command, stdout=subprocess.PIPE, env=None):
        env = {**os.environ, **(env or {})}
        process = subprocess.Popen(command, stdout=stdout, stderr=subprocess.DEVNULL, env=env, text=True)
        self.addCleanup(process.communicate)
        self.addCleanup(process.kill)
        return process


class Paying(WindowsTest):
    """A wallet with 20 blocks, and a friend who has them too."""

    def setUp(self):
        super().setUp()
        now = int(time.time())
        self.friend = self.make_node("staking=0").start()
        self.friend.set_clock(now)
        self.wallet = self.make_node("staking=0", f"connect=127.0.0.1:{self.friend.port}", kind=Windows).start()
        self.wallet.mine_chain(20, now)
        self.friend.wait_until(lambda: self.friend.rpc.getblockcount() == 20)

    def fill_in(self, label, amount):
        self.wallet.click("Send")
        self.wallet.type("payTo", self.friend.rpc.getnewaddress())
        self.wallet.type("addAsLabel", label)
        self.wallet.type("payAmount", amount)
        self.wallet.click("sendButton")

    def say_yes(self):
        """Returns the fee that the question tells."""
        question = self.wallet.wait_for(BOX, "Are you sure you want to send")
        self.wallet.click("Yes")
        return re.search(r"([\d.]+) tVRX</span></span> are added as transaction fee", question)[1]

    def payments(self):
        return [row[3:6] for row in self.wallet.read("transactionTable") or () if row[3] == "Sent to"]

    def test_a_friend(self):
        self.fill_in("Joe", "1.5")
        fee = self.say_yes()
        # Clicks are lost until the payment is sent.
        self.wallet.wait_until(
            lambda: self.wallet.ask("click", "Transactions") and self.wallet.read("transactionTable") is not None
        )
        total = f"[-{1.5 + float(fee):.8f}]"
        self.wallet.wait_until(lambda: self.payments() == [["Sent to", "Joe", total]])
        self.friend.wait_until(lambda: self.friend.rpc.getunconfirmedbalance() == 1.5)

        self.wallet.click("Sending addresses...")
        self.wallet.wait_for("AddressBookPage")
        self.wallet.wait_until(lambda: [row[0] for row in self.wallet.read("tableView")] == ["Joe"])
        self.assertEqual(self.wallet.complaints(), [])

    def test_more_than_one_has(self):
        self.fill_in("Joe", "1000000")
        self.wallet.wait_for(BOX, "exceeds your balance")
        self.wallet.press("Return")
        self.wallet.wait_until(lambda: self.wallet.read(BOX) is None)
        self.assertEqual(self.wallet.read("addAsLabel"), "Joe")

    def test_with_a_passphrase(self):
        wallet = self.wallet
        wallet.click("Encrypt Wallet...")
        wallet.type("passEdit2", "long and secret")
        wallet.type("passEdit3", "long and secret")
        wallet.press("Return")
        wallet.click("Yes")
        wallet.wait_for(BOX, "Varnex will close now")
        wallet.press("Return")
        self.assertEqual(wallet.wait_for_end(), 0, wallet.errors())

        wallet.start()
        self.fill_in("Joe", "1.5")
        wallet.type("passEdit1", "wrong")
        wallet.click("OK")
        wallet.wait_for(BOX, "incorrect")
        wallet.ask("close", "QMessageBox")
        wallet.wait_until(lambda: wallet.read(BOX) is None)
        wallet.type("passEdit1", "long and secret")
        wallet.click("OK")
        self.say_yes()
        self.friend.wait_until(lambda: self.friend.rpc.getunconfirmedbalance() == 1.5)


class Backups(WindowsTest):
    def test_show_the_same_money(self):
        wallet = self.make_node("staking=0", kind=Windows).start()
        wallet.mine_chain(5, int(time.time()))
        wallet.click("Transactions")
        wallet.wait_until(lambda: len(wallet.read("transactionTable")) == 5)
        before = wallet.read("transactionTable")

        wallet.click("Backup Wallet...")
        wallet.type("fileNameEdit", "saved")
        wallet.press("Return")
        saved = self.home / "saved.dat"
        wallet.wait_until(saved.exists)
        wallet.wait_until(lambda: wallet.read("QFileDialog") is None)
        wallet.stop()
        saved.replace(wallet.chain_directory / "wallet.dat")
        wallet.start().click("Transactions")
        wallet.wait_until(lambda: wallet.read("transactionTable") == before)


if __name__ == "__main__":
    unittest.main()
