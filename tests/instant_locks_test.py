"""A shop hands over the goods seconds after the payment: six masternodes have locked it."""

import base64
import struct
import unittest

from support.masternode_nodes import MasternodeTest
from support.nodes import MINING_STEP, RpcError
from support.peers import Peer, read_inventory
from support.rpc_server import free_port

MASTERNODES = 6  # fewer than ten: all of them have to vote
MINED_AFTER = 20  # seconds in the memory pool
VOTE = 5  # a kind of inventory


class Shop(MasternodeTest):
    def setUp(self):
        """A payer has four coins. A peer that is not banned can say what it likes to the shop."""
        super().setUp()
        self.shop = shop = self.make_node("whitelist=127.0.0.1")
        self.start_rich(shop, 30)
        self.hosts = self.start_masternodes(shop, MASTERNODES)
        lines = (shop.chain_directory / "masternode.conf").read_text().splitlines()
        self.masternodes = [(key, txid, int(index)) for _, _, key, txid, index in map(str.split, lines)]
        topic = f"tcp://127.0.0.1:{free_port()}"
        shop.restart(f"-zmqpubhashtxlock={topic}", "-quicktxdepth=100")  # of which 60 count
        self.messages = self.subscribe(topic, "hashtxlock")
        self.payer, self.thief = self.make_node(), self.make_node()
        for node in *self.hosts, self.payer, self.thief:
            node.clock = shop.clock
            node.start()
            self.connect(node, shop)

        for _ in range(4):
            shop.rpc.sendtoaddress(self.payer.rpc.getnewaddress(), 500)
        shop.mine_chain(6, shop.clock + 6 * MINING_STEP)
        for host in self.hosts:
            host.set_clock(shop.clock)
        shop.rpc.startmasternode("all", "false")
        self.pass_time_until(lambda: self.have_status(["ENABLED"] * MASTERNODES, shop, self.payer, *self.hosts))
        self.payer.wait_until(lambda: self.payer.rpc.getbalance() == 2000)
        self.coins = [{"txid": coin["txid"], "vout": coin["vout"]} for coin in self.payer.rpc.listunspent()]
        self.stranger = Peer(shop.port).shake_hands()
        self.addCleanup(self.stranger.close)

    def sign_payment(self, coin, receiver):
        """All of the coin, but for the fee."""
        rpc = self.payer.rpc
        return rpc.signrawtransaction(rpc.createrawtransaction([coin], {receiver.rpc.getnewaddress(): 499.99}))["hex"]

    def request_lock(self, payment):
        self.stranger.send("ix", bytes.fromhex(payment))
        self.stranger.wait_until_handled()

    def wait_for_lock(self, txid):
        for node, depth in (self.shop, 60), (self.payer, 5):
            node.wait_until(lambda: txid in node.rpc.getrawmempool())
            node.wait_until(lambda: node.rpc.gettransaction(txid)["confirmations"] == depth)
            self.assertEqual(node.rpc.gettransaction(txid)["bcconfirmations"], 0)
        self.shop.wait_until(lambda: txid in self.messages.read_text())

    def mine_rival(self, payment):
        """The thief has heard of no lock, and the shop does not follow him."""
        shop, thief = self.shop, self.thief
        tip = shop.rpc.getbestblockhash()
        thief.rpc.sendrawtransaction(payment)
        thief.set_clock(thief.clock + MINED_AFTER)
        thief.mine_chain(1, thief.clock)
        stolen = thief.rpc.getbestblockhash()
        self.assertNotEqual(stolen, tip)
        thief.rpc.addnode(f"127.0.0.1:{shop.port}", "onetry")
        shop.wait_until(lambda: stolen in [branch["hash"] for branch in shop.rpc.getchaintips()])
        self.assertEqual(shop.rpc.getbestblockhash(), tip)

    def test_takes_payments_in_seconds(self):
        shop, payer, thief = self.shop, self.payer, self.thief
        forged_coin, plain_coin, raw_coin, locked_coin = self.coins

        # Anybody can ask for a lock on the coins of others: it keeps them from nothing.
        payment = self.sign_payment(forged_coin, shop)
        amount, less = ((value * 10**6).to_bytes(8, "little").hex() for value in (49_999, 49_998))
        self.request_lock(payment.replace(amount, less))
        self.assertIn(" : rejected ", shop.log())
        shop.rpc.sendrawtransaction(payment)

        # A payment that all have got as a plain one.
        payment = self.sign_payment(plain_coin, shop)
        txid = shop.rpc.sendrawtransaction(payment)
        for node in self.hosts:
            node.wait_until(lambda: txid in node.rpc.getrawmempool())
        self.assertEqual(shop.rpc.gettransaction(txid)["confirmations"], 0)
        self.request_lock(payment)
        self.wait_for_lock(txid)

        self.wait_for_lock(payer.rpc.sendrawtransaction(self.sign_payment(raw_coin, shop), False, True))

        rival = self.sign_payment(locked_coin, payer)
        thief.restart()  # alone
        txid = payer.rpc.sendtoaddressix(shop.rpc.getnewaddress(), 100)
        self.wait_for_lock(txid)

        # Nobody takes another payment with these coins, not even in a block.
        self.assertRaisesRegex(RpcError, "tx-lock-conflict", shop.rpc.sendrawtransaction, rival)
        self.mine_rival(rival)
        shop.mine_chain(2, shop.clock + MINING_STEP)
        self.assertIn(txid, shop.rpc.getblock(shop.rpc.getblockhash(shop.rpc.getblockcount() - 1))["tx"])
        thief.wait_until(lambda: thief.rpc.getbestblockhash() == shop.rpc.getbestblockhash())

    def wait_for_votes(self, txid, count):
        seen = set()
        while len(seen) < count:
            seen.update(name for kind, name in read_inventory(self.stranger.receive("inv")) if kind == VOTE)

    def vote(self, masternode, txid):
        """By hand: the payer has the key."""
        key, collateral, index = masternode
        height = self.shop.rpc.getblockcount()
        while self.coins[0]["txid"] not in self.shop.rpc.getblock(self.shop.rpc.getblockhash(height))["tx"]:
            height -= 1
        lock_height = height + 3
        rpc = self.payer.rpc
        rpc.importprivkey(key, "masternode", False)
        (address,) = rpc.getaddressesbyaccount("masternode")
        signature = base64.b64decode(rpc.signmessage(address, f"{txid}{lock_height}"))
        voter = bytes.fromhex(collateral)[::-1] + struct.pack("<I", index) + b"\0" + b"\xff" * 4
        return bytes.fromhex(txid)[::-1] + voter + bytes([len(signature)]) + signature + struct.pack("<i", lock_height)

    def test_a_late_vote_takes_off_young_blocks_only(self):
        """Who keeps the last vote back can publish a block with a rival, and date that back."""
        shop, thief, payer = self.shop, self.thief, self.payer
        self.hosts.pop().stop()
        followers = [shop, payer, *self.hosts]
        thief.restart()
        for coin, seconds, is_final in (self.coins[0], 0, True), (self.coins[1], 50, False):
            payment = self.sign_payment(coin, shop)
            txid = shop.rpc.decoderawtransaction(payment)["txid"]
            self.request_lock(payment)
            self.wait_for_votes(txid, MASTERNODES - 1)
            tip = shop.rpc.getbestblockhash()
            thief.rpc.sendrawtransaction(self.sign_payment(coin, payer))
            thief.mine_chain(1, thief.clock + MINED_AFTER)
            stolen = thief.rpc.getbestblockhash()
            thief.rpc.addnode(f"127.0.0.1:{shop.port}", "onetry")
            for node in followers:
                node.wait_until(lambda: node.rpc.getbestblockhash() == stolen)
                node.set_clock(node.clock + seconds)

            self.stranger.send("txlvote", self.vote(self.masternodes[-1], txid))
            self.stranger.wait_until_handled()
            if is_final:
                self.wait_for_lock(txid)
            for node in followers:
                node.wait_until(lambda: node.rpc.getbestblockhash() == (tip if is_final else stolen))
            if is_final:
                shop.mine_chain(2, shop.clock + MINING_STEP)
                self.assertIn(txid, shop.rpc.getblock(shop.rpc.getblockhash(shop.rpc.getblockcount() - 1))["tx"])
                thief.wait_until(lambda: thief.rpc.getbestblockhash() == shop.rpc.getbestblockhash())
                thief.restart()
            else:
                self.assertEqual(shop.rpc.gettransaction(txid)["confirmations"], -1)

    def test_loses_a_payment_when_the_whole_network_has_missed_the_lock(self):
        shop, thief = self.shop, self.thief
        thief.restart()
        payment = self.sign_payment(self.coins[0], shop)
        self.wait_for_lock(self.payer.rpc.sendrawtransaction(payment, False, True))
        self.mine_rival(self.sign_payment(self.coins[0], self.payer))
        thief.mine_chain(25, thief.clock + 25 * MINING_STEP)
        shop.wait_until(lambda: shop.rpc.getbestblockhash() == thief.rpc.getbestblockhash())
        txid = shop.rpc.decoderawtransaction(payment)["txid"]
        self.assertEqual(shop.rpc.gettransaction(txid)["confirmations"], -1)


if __name__ == "__main__":
    unittest.main()
