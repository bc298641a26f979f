"""The power fails at any moment. The next start is well, and has all that the node has promised."""

import contextlib
import os
import random
import threading
import time
import unittest

from support.nodes import NodeTest, RpcError, make_blocks
from support.power_cut import FragileNode

ROUNDS = int(os.environ.get("VARNEX_KILL_ROUNDS", 3))
STRANGER = "2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf"
PHRASE = "correct horse"


class PowerCut(NodeTest):
    def setUp(self):
        super().setUp()
        self.node = self.make_node("keypool=20", kind=FragileNode)
        self.rpc = self.node.rpc
        self.addresses = []
        self.payments = []
        self.blocks = []
        self.backup = None
        self.is_encrypted = False

    def make_address(self):
        address = self.rpc.getnewaddress()
        self.assertNotIn(address, self.addresses)
        self.addresses.append(address)

    def pay(self):
        self.payments.append(self.rpc.sendtoaddress(random.choice([STRANGER, *self.addresses]), 1))

    def mine(self):
        self.node.set_clock(self.node.clock + 125)
        self.blocks += self.rpc.setgenerate(True, 1)

    def reorganise(self):
        self.rpc.invalidateblock(self.rpc.getbestblockhash())
        self.mine()
        self.mine()

    def back_up(self):
        path = self.node.directory / f"backup-{len(self.addresses)}"
        self.rpc.backupwallet(str(path))
        self.backup = path, list(self.addresses), list(self.payments), self.is_encrypted

    def encrypt(self):
        """The node stops then."""
        if not self.is_encrypted:
            self.rpc.encryptwallet(PHRASE)
            self.is_encrypted = True

    def unlock(self):
        try:
            self.rpc.walletpassphrase(PHRASE, 0)
            self.is_encrypted = True
        except RpcError as error:
            self.assertIn("unencrypted wallet", str(error))
            self.assertFalse(self.is_encrypted)

    def check_promises(self):
        self.unlock()
        for address in self.addresses:
            self.rpc.dumpprivkey(address)
        for block in self.blocks:
            self.rpc.getblock(block)
        self.mine()
        for payment in self.payments:
            self.assertGreater(self.rpc.gettransaction(payment)["confirmations"], 0)

    def test_costs_nothing_that_was_promised(self):
        node = self.node.start()
        node.mine_chain(30, int(time.time()) - 1_000_000)
        deeds = [self.make_address, self.pay, self.mine] * 4
        deeds += [self.reorganise, self.back_up, self.encrypt, self.rpc.stop]
        for _ in range(ROUNDS):
            cut = threading.Timer(random.uniform(0, 2), node.process.kill)
            cut.start()
            with contextlib.suppress(ConnectionError):
                while True:
                    random.choice(deeds)()
            cut.join()
            node.cut_power()
            if random.random() < 0.5:
                node.launch()
                time.sleep(random.uniform(0, 1))
                node.cut_power()
            node.start()
            self.check_promises()

        balance = self.rpc.getbalance()
        node.restart("-rescan")
        self.assertEqual(self.rpc.getbalance(), balance)
        if self.backup:
            # Not later payments: their coins may belong to keys that came after the backup.
            path, self.addresses, self.payments, self.is_encrypted = self.backup
            node.stop()
            path.replace(node.chain_directory / "wallet.dat")
            node.start()
            self.check_promises()

    def test_does_not_end_a_reindex(self):
        node = self.node
        node.import_blocks(make_blocks(220))
        node.stop()
        for _ in range(ROUNDS):
            node.launch("-reindex")
            time.sleep(random.uniform(0, 2))
            node.cut_power()
            node.start()
            node.wait_until(lambda: self.rpc.getblockcount() == 220)
            node.stop()


if __name__ == "__main__":
    unittest.main()
