"""The wallet as people and scripts use it: through the node's commands."""

import contextlib
import json
import os
import pathlib
import re
import shutil
import threading
import unittest

from support.nodes import NodeTest, RpcError, make_blocks, write_block_file
from support.test_keys import MINER_SECRET
from support.transcript import check_transcript

TRANSCRIPTS = pathlib.Path(__file__).parent / "data" / "wallet_commands"
STRANGER = "2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf"
SCRIPT = "5wjUBGPgLZVhbYwChjMX4jPFbvUhBBim5u"


class WalletTest(NodeTest):
    def start_rich_node(self, *settings):
        """The wallet owns the coins of all 30 blocks. From the 20 oldest, it can pay."""
        blocks = make_blocks(30, spacing=125)
        node = self.make_node("keypool=20", *settings)
        node.import_blocks(blocks)
        node.set_clock(blocks[-1].time)
        node.rpc.importprivkey(MINER_SECRET, "miner")
        return node

    def mine(self, node):
        node.set_clock(node.clock + 125)
        (block,) = node.rpc.setgenerate(True, 1)
        return block

    def assert_refused(self, code, command, *parameters):
        with self.assertRaises(RpcError) as caught:
            command(*parameters)
        self.assertEqual(caught.exception.code, code, caught.exception)


class Answers(WalletTest):
    def test_are_to_the_letter(self):
        node = self.start_rich_node()
        rpc = node.rpc
        values = {
            "miner": rpc.getaddressesbyaccount("miner")[0],
            "miner_secret": MINER_SECRET,
            "stranger": STRANGER,
            "script": SCRIPT,
            "wallet_file": node.chain_directory / "wallet.dat",
            "bob": rpc.getnewaddress("bob"),
            "carol": rpc.getaccountaddress("carol"),
            "before_tip": rpc.getbestblockhash(),
        }
        values["payment"] = rpc.sendtoaddress(values["bob"], 10, "rent", "bob")
        values["carol"] = rpc.getaccountaddress("carol")
        values["tip"] = self.mine(node)
        values["now"] = node.clock
        (coin,) = rpc.listunspent(1, 1, [values["bob"]])
        values["payment_output"] = coin["vout"]
        # Signatures differ in length, and so do fees.
        values["fee_decimals"] = f"{-rpc.gettransaction(values['payment'])['fee']:.8f}".removeprefix("0.")
        for name in ("balances", "history", "coins", "payments", "staking", "passphrases", "accounts", "keys"):
            check_transcript(self, rpc, TRANSCRIPTS / f"{name}.txt", values)
        node.stop()

    def test_have_examples_that_can_be_sent(self):
        rpc = self.start_node().rpc
        commands = re.findall(r"^(\w+)", rpc.help(), re.MULTILINE)
        self.assertIn("setban", commands)
        for command in commands:
            for request in re.findall("--data-binary '(.*)' -H", rpc.help(command)):
                with self.subTest(request=request):
                    self.assertEqual(json.loads(request)["method"], command)


class ADay(WalletTest):
    def test_of_payments_and_passphrases(self):
        node = self.start_rich_node()
        rpc = node.rpc
        shop, friend = rpc.getnewaddress("shop"), rpc.getnewaddress("friend")
        rpc.sendtoaddress(shop, 100)
        self.mine(node)
        rpc.sendmany("shop", {friend: 30, STRANGER: 20.5})
        self.mine(node)
        self.assertEqual(rpc.call_for_text("getbalance", '"friend"'), "30.00000000")
        self.assertLess(rpc.getbalance("shop"), 49.5)  # it paid the fee
        balance = rpc.call_for_text("getbalance")

        self.assertIn("wallet encrypted", rpc.encryptwallet("first phrase"))
        self.assertEqual(node.wait_for_end(), 0, node.errors())
        self.assertIn("Warning: Older copies of the wallet", node.errors())
        node.start()
        self.assertEqual(rpc.getwalletinfo()["unlocked_until"], 0)
        self.assertEqual(rpc.call_for_text("getbalance"), balance)
        self.assert_refused(-13, rpc.sendtoaddress, STRANGER, 1)
        self.assert_refused(-13, rpc.dumpprivkey, shop)
        self.assert_refused(-14, rpc.walletpassphrase, "some phrase", 60)

        # A wrong parameter leaves it as it was.
        self.assert_refused(-1, rpc.walletpassphrase, "first phrase", "60")
        self.assertEqual(rpc.getwalletinfo()["unlocked_until"], 0)
        self.assert_refused(-13, rpc.sendtoaddress, STRANGER, 1)

        rpc.walletpassphrase("first phrase", 10**12, True)
        self.assertEqual(rpc.getwalletinfo()["unlocked_until"], node.clock + 100_000_000)
        self.assertTrue(rpc.getstakingstatus()["walletunlocked"])
        self.assert_refused(-17, rpc.walletpassphrase, "first phrase", 60, True)
        self.assert_refused(-14, rpc.walletpassphrase, "some phrase", 60)
        self.assert_refused(-13, rpc.sendtoaddress, STRANGER, 1)
        self.assert_refused(-13, rpc.dumpprivkey, shop)

        rpc.walletpassphrasechange("first phrase", "second phrase")
        self.assert_refused(-13, rpc.sendtoaddress, STRANGER, 1)  # still open for staking alone
        self.assertTrue(rpc.getstakingstatus()["walletunlocked"])
        self.assert_refused(-14, rpc.walletpassphrase, "first phrase", 60)
        rpc.walletpassphrase("second phrase", 60)
        rpc.sendtoaddress(STRANGER, 1)
        rpc.walletlock()
        self.assert_refused(-13, rpc.sendtoaddress, STRANGER, 1)

        # Whoever does not know the old phrase leaves the wallet locked.
        rpc.walletpassphrase("second phrase", 60)
        self.assert_refused(-14, rpc.walletpassphrasechange, "some phrase", "third phrase")
        self.assertEqual(rpc.getwalletinfo()["unlocked_until"], 0)
        self.assert_refused(-13, rpc.sendtoaddress, STRANGER, 1)

        rpc.walletpassphrase("second phrase", 1)
        node.wait_until(lambda: rpc.getwalletinfo()["unlocked_until"] == 0)
        self.assert_refused(-13, rpc.sendtoaddress, STRANGER, 1)
        for phrase in ("first phrase", "second phrase", "some phrase"):
            self.assertNotIn(phrase, node.log())
        node.stop()

    def test_of_moving_house(self):
        old = self.start_rich_node()
        friend = old.rpc.getnewaddress("a friend, 100%")
        old.rpc.sendtoaddress(friend, 100)
        self.mine(old)
        dump = old.directory / "dump"
        old.rpc.dumpwallet(str(dump))
        self.assertEqual(dump.stat().st_mode & 0o777, 0o600)
        self.assertIn(f"label=a%20friend,%20100%25 # addr={friend}\n", dump.read_text())

        new = self.make_node(f"connect=127.0.0.1:{old.port}", "keypool=20")
        new.clock = old.clock
        new.start()
        new.wait_until(lambda: new.rpc.getblockcount() == 31)
        self.assertEqual(new.rpc.getbalance(), 0)
        new.rpc.importwallet(str(dump))
        self.assertEqual(new.rpc.call_for_text("getbalance"), old.rpc.call_for_text("getbalance"))
        self.assertEqual(new.rpc.getaccount(friend), "a friend, 100%")
        new.restart()
        self.assertEqual(new.rpc.call_for_text("getbalance"), old.rpc.call_for_text("getbalance"))
        self.assertNotIn(MINER_SECRET, old.log() + new.log())

        # One key alone, under a passphrase.
        address = new.rpc.getnewaddress()
        encrypted = new.rpc.bip38encrypt(address, "a phrase")["Encrypted Key"]
        old.rpc.importaddress(address, "paper", False)
        self.assertEqual(old.rpc.bip38decrypt(encrypted, "a phrase")["Address"], address)
        self.assertEqual(old.rpc.getaccount(address), "paper")
        self.assertEqual(old.rpc.dumpprivkey(address), new.rpc.dumpprivkey(address))
        self.assert_refused(-4, old.rpc.bip38decrypt, encrypted, "a phrase")

    def test_of_payments_while_nobody_listens(self):
        """The clock stands still: they cannot wait for their next turn."""
        node = self.start_rich_node()
        peer = self.make_node()
        peer.import_blocks(make_blocks(30, spacing=125))
        peer.set_clock(node.clock)
        for payments in (1, 2):
            node.rpc.sendtoaddress(STRANGER, payments)
            node.rpc.addnode(f"127.0.0.1:{peer.port}", "onetry")
            peer.wait_until(lambda payments=payments: len(peer.rpc.getrawmempool()) == payments)
            peer.restart()
            node.wait_until(lambda: node.rpc.getconnectioncount() == 0)
            self.assertEqual(peer.rpc.getrawmempool(), [])

    def test_of_a_new_chain_while_a_payment_is_on_its_way(self):
        node = self.start_rich_node()
        txid = node.rpc.sendtoaddress(STRANGER, 5)
        pipe = node.directory / "pipe"
        os.mkfifo(pipe)
        node.restart("-resync", f"-loadblock={pipe}")  # the blocks come when the node is long ready
        self.assertEqual(node.rpc.getrawmempool(), [])
        write_block_file(pipe, make_blocks(30, spacing=125))
        node.wait_until(lambda: node.rpc.getrawmempool() == [txid])

    def test_of_an_accident_while_moving_house(self):
        old = self.start_rich_node()
        dump = old.directory / "dump"
        old.rpc.dumpwallet(str(dump))
        new = self.make_node("keypool=20")
        new.import_blocks(make_blocks(30, spacing=125))
        new.restart()  # with the blocks on the disk

        # The last key has arrived, and the end of the dump has not.
        pipe = new.directory / "pipe"
        os.mkfifo(pipe)

        def import_keys():
            with contextlib.suppress(ConnectionError):
                new.rpc.importwallet(str(pipe))

        importing = threading.Thread(target=import_keys)
        importing.start()
        with open(pipe, "w") as writer:
            writer.write(dump.read_text())
            writer.flush()
            last_address = dump.read_text().split("addr=")[-1].split()[0]
            new.wait_for_log(f"Importing {last_address}")
            new.kill()
        importing.join()
        new.start()
        self.assertEqual(new.rpc.getbalance(), old.rpc.getbalance())

        # Of a salvaged wallet only the keys are left. The chain has the rest, whatever is said of a rescan.
        new.restart("-salvagewallet", "-rescan=0")
        self.assertEqual(new.rpc.getbalance(), old.rpc.getbalance())

    def test_of_a_block_that_cannot_be_read(self):
        blocks = make_blocks(30, spacing=125)
        node = self.make_node("keypool=20", "checkblocks=1")
        node.import_blocks(blocks)
        node.stop()
        path = node.chain_directory / "blocks" / "blk00000.dat"
        data = path.read_bytes()
        path.write_bytes(data.replace(blocks[4].data[:80], bytes(80)))
        node.start()
        self.assert_refused(-4, node.rpc.importprivkey, MINER_SECRET)
        self.assertEqual(len(node.rpc.listtransactions("*", 50)), 29)
        node.stop()
        path.write_bytes(data)
        node.start()
        self.assertEqual(len(node.rpc.listtransactions("*", 50)), 30)

    def test_of_looking_back(self):
        node = self.start_rich_node()
        rpc = node.rpc
        payment = rpc.sendtoaddress(rpc.getnewaddress("shop"), 5, "shoes")
        replaced = self.mine(node)
        self.assertEqual(rpc.listsinceblock(replaced)["transactions"], [])
        rpc.invalidateblock(replaced)
        self.mine(node)
        since = rpc.listsinceblock(replaced)["transactions"]
        self.assertIn(payment, [entry["txid"] for entry in since])

        # All transactions come back from the chain, and with them what the user wrote.
        balance, history = rpc.getbalance(), rpc.listtransactions("*", 50)
        node.restart("-zapwallettxes=1")
        self.assertEqual(rpc.getbalance(), balance)
        self.assertEqual(rpc.listtransactions("*", 50), history)
        node.restart("-zapwallettxes=2")
        self.assertEqual(rpc.getbalance(), balance)
        self.assertNotIn("comment", rpc.gettransaction(payment))
        node.stop()

    def test_of_looking_back_at_a_chain_that_is_read_anew(self):
        node = self.start_rich_node()
        rpc = node.rpc
        rpc.sendtoaddress(rpc.getnewaddress("shop"), 5, "shoes")
        self.mine(node)
        history = rpc.listtransactions("*", 50)
        node.restart("-zapwallettxes=1", "-reindex")
        node.wait_until(lambda: rpc.listtransactions("*", 50) == history)
        node.restart()
        self.assertEqual(rpc.listtransactions("*", 50), history)

        # Who has deleted the chain misses his coins, and starts again before all blocks are there.
        blocks = shutil.copy(node.chain_directory / "blocks" / "blk00000.dat", node.directory)
        node.restart("-resync", "-zapwallettxes=1", f"-loadblock={blocks}")
        node.wait_until(lambda: rpc.listtransactions("*", 50) == history)
        node.restart()
        self.assertEqual(rpc.listtransactions("*", 50), history)

    def test_of_repairs(self):
        """None that the window offers costs a label, or makes the backup useless for what comes later."""
        node = self.start_rich_node()
        rpc = node.rpc
        labels = {rpc.getnewaddress(name): name for name in ("shop", "rent")}
        backup = node.directory / "backup"
        rpc.backupwallet(str(backup))
        later = []
        for repair in (
            "-salvagewallet",
            "-rescan",
            "-zapwallettxes=1",
            "-zapwallettxes=2",
            "-upgradewallet",
            "-reindex",
            "-resync",
        ):
            with self.subTest(repair):
                node.restart(repair)
                self.assertEqual({address: rpc.getaccount(address) for address in labels}, labels)
                later.append(rpc.getnewaddress())
        node.stop()
        backup.replace(node.chain_directory / "wallet.dat")
        node.start()
        for address in later:
            self.assertTrue(rpc.validateaddress(address)["ismine"], address)


class Notifications(WalletTest):
    def test_do_not_keep_a_node_from_stopping(self):
        busy = self.fresh_directory() / "busy"
        busy.touch()
        node = self.start_rich_node(f"walletnotify=while [ -e {busy} ]; do sleep 0.1; done")
        node.stop()
        busy.unlink()

    def test_are_not_lost_when_the_node_stops(self):
        told = self.fresh_directory() / "told"
        node = self.start_rich_node()
        node.restart(f"-walletnotify=sleep 0.2; echo %s >> {told}")
        payments = {node.rpc.sendtoaddress(STRANGER, 1) for _ in range(3)}
        node.stop()
        self.assertLessEqual(payments, set(told.read_text().split()))


class Staking(WalletTest):
    def test_makes_blocks_that_others_accept(self):
        blocks = make_blocks(220)
        node = self.make_node("keypool=20")
        node.import_blocks(blocks)
        node.set_clock(blocks[-1].time)
        node.rpc.importprivkey(MINER_SECRET)
        peer = self.make_node(f"connect=127.0.0.1:{node.port}", "keypool=20")
        peer.clock = node.clock
        peer.start()

        def peer_has_more():
            for each in (node, peer):
                each.set_clock(each.clock + 20)
            return peer.rpc.getblockcount() > 220

        node.wait_until(peer_has_more)
        self.assertTrue(node.rpc.getstakingstatus()["staking status"])
        self.assertFalse(peer.rpc.getstakingstatus()["staking status"])
        newest = node.rpc.listtransactions("*", 1)[0]
        self.assertTrue(newest["generated"])


if __name__ == "__main__":
    unittest.main()
