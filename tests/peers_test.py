"""What a node does with its peers, honest and otherwise."""

import os
import re
import time
import unittest
from unittest import mock

from support.nodes import NodeTest, make_blocks
from support.peers import BLOCK, Peer, compact_size, inventory, message, timed_address
from support.test_keys import MINER_SECRET


class Strangers(NodeTest):
    def setUp(self):
        super().setUp()
        # Its memory is measured: the address sanitizer must not keep much of what is free again.
        with mock.patch.dict(os.environ, ASAN_OPTIONS="quarantine_size_mb=8"):
            self.node = self.start_node("-par=8")

    def connect(self):
        peer = Peer(self.node.port)
        self.addCleanup(peer.close)
        return peer

    def test_handshake_one_byte_at_a_time(self):
        peer = self.connect()
        peer.shake_hands()
        peer.send_bytes(message("ping", b"12345678"), piece_size=1)
        self.assertEqual(peer.receive("pong"), b"12345678")

    def test_damaged_messages_are_skipped(self):
        peer = self.connect().shake_hands()
        peer.send_bytes(message("ping", b"damaged!", checksum=b"none"))
        peer.send("ping", b"12345678")
        self.assertEqual(peer.receive("pong"), b"12345678")

    def test_a_flood_of_damaged_messages_does_not_fill_the_disk(self):
        peer = self.connect().shake_hands()
        peer.send_bytes(message("ping", b"damaged!", checksum=b"none") * 2000)
        peer.wait_until_handled()
        self.assertIn(self.node.log().count("CHECKSUM ERROR"), range(90, 201))  # a new minute may have begun

    def test_who_speaks_for_another_network_has_to_go(self):
        peer = self.connect().shake_hands()
        peer.send_bytes(message("ping", b"12345678", start=b"????"))
        self.assertTrue(peer.is_ended_by_node())

    def test_announced_sizes_are_not_believed(self):
        honest = self.connect().shake_hands()
        liar = self.connect().shake_hands()
        liar.send_bytes(message("block", size=0x7FFFFFFF))
        self.assertTrue(liar.is_ended_by_node())

        # Each promises 2 MB and sends nothing more.
        before = self.node.memory()
        for _ in range(50):
            self.connect().shake_hands().send_bytes(message("block", size=0x200000))
        honest.wait_until_handled()
        self.assertLess(self.node.memory() - before, 50_000_000)

    def test_a_flood_does_not_drown_others(self):
        flood = self.connect().shake_hands()
        honest = self.connect().shake_hands()
        before = self.node.memory()
        flood.socket.setblocking(False)
        pings = rest = message("ping", b"12345678") * 1000
        end = time.monotonic() + 2
        while time.monotonic() < end:  # and never reads an answer
            try:
                rest = rest[flood.socket.send(rest):] or pings
            except BlockingIOError:
                honest.wait_until_handled()
        # It is 10 MB, and 50 with the race checker; without limits more than 130.
        self.assertLess(self.node.memory() - before, 80_000_000)

    def test_blocks_of_nothing_leave_no_memory_behind(self):
        # Each takes 50 MB when it is read, which several threads do while the blocks between them are connected.
        nothing = bytes(80) + compact_size(199_990) + bytes(10) * 199_990
        peer = self.connect().shake_hands()
        before = self.node.memory()
        for block in make_blocks(24):
            peer.send_bytes(message("block", nothing) + message("block", block.data))
        peer.wait_until_handled()
        self.assertEqual(self.node.rpc.getblockcount(), 24)
        self.assertLess(self.node.memory() - before, 150_000_000)


class KnownAddresses(NodeTest):
    def test_good_and_banned_ones_survive_a_kill(self):
        node = self.make_node("connect=127.0.0.1:1").start()  # nobody is there, and it tries nobody else
        with Peer(node.port) as peer:
            peer.shake_hands()
            addresses = [timed_address(f"{i}.{i}.1.1", int(time.time())) for i in range(20, 120)]
            peer.send("addr", compact_size(len(addresses)) + b"".join(addresses))
            peer.wait_until_handled()
        node.restart()
        node.rpc.setban("9.8.7.6", "add")
        node.kill()
        unfinished = node.chain_directory / "peers.dat.0123abcd.varnex-unfinished"
        unfinished.touch()
        node.start()
        self.assertFalse(unfinished.exists())
        self.assertEqual([ban["address"] for ban in node.rpc.listbanned()], ["9.8.7.6/255.255.255.255"])
        none, stored, left = map(int, re.findall(r"Loaded (\d+) addresses", node.log()))
        self.assertEqual(none, 0)
        self.assertGreater(stored, 50)  # some take the places of others
        self.assertEqual(left, stored)


class Blocks(NodeTest):
    def test_come_in_any_order(self):
        node = self.start_node()
        blocks = make_blocks(20)
        node.set_clock(blocks[-1].time)
        with Peer(node.port) as peer:
            peer.shake_hands(height=20)
            for block in reversed(blocks):
                peer.send("block", block.data)
            peer.serve(blocks, until=lambda: node.rpc.getblockcount() == 20)

            # And others can have them.
            peer.send("getdata", inventory(BLOCK, [blocks[7].hash]))
            self.assertEqual(peer.receive("block"), blocks[7].data)

    def test_invalid_ones_are_refused(self):
        node = self.start_node()
        block = make_blocks(1)[0]
        with Peer(node.port) as peer:
            peer.shake_hands()
            peer.send("block", block.data[:36] + bytes(32) + block.data[68:])  # another merkle root
            self.assertIn(b"bad-header", peer.receive("reject"))  # its work was for another one
            self.assertTrue(peer.is_ended_by_node())
        self.assertEqual(node.rpc.getblockcount(), 0)


class Transactions(NodeTest):
    def test_come_in_any_order(self):
        node = self.make_node()
        blocks = make_blocks(20)
        node.import_blocks(blocks)

        def pay_miner(coin, amount):
            """Signed, with the output that it makes."""
            payment = node.rpc.createrawtransaction([coin], {miner: amount})
            data = node.rpc.signrawtransaction(payment, [coin], [MINER_SECRET])["hex"]
            decoded = node.rpc.decoderawtransaction(data)
            return data, {"txid": decoded["txid"], "vout": 0, "scriptPubKey": decoded["vout"][0]["scriptPubKey"]["hex"]}

        reward = node.rpc.getrawtransaction(node.rpc.getblock(blocks[0].hash)["tx"][0], 1)
        script = reward["vout"][0]["scriptPubKey"]
        miner = script["addresses"][0]
        coin = {"txid": reward["txid"], "vout": 0, "scriptPubKey": script["hex"]}
        parent, coin = pay_miner(coin, 24999.9)
        child, _ = pay_miner(coin, 24999.8)
        with Peer(node.port) as peer:
            peer.shake_hands()
            for data, count in [(child, 0), (parent, 2)]:
                peer.send("tx", bytes.fromhex(data))
                peer.wait_until_handled()
                self.assertEqual(len(node.rpc.getrawmempool()), count)


class Line(NodeTest):
    """Three nodes, of which only the middle one connects to the others."""

    def wait_for_tip(self, nodes, height):
        for node in nodes:
            node.wait_until(lambda node=node: node.rpc.getblockcount() == height)

    def test_syncs_splits_and_agrees(self):
        common = make_blocks(230)
        short = make_blocks(240, fork=230, seed=1)
        long = make_blocks(250, fork=230, seed=2)
        left, right = self.make_node(), self.make_node()
        middle = self.make_node()

        def start(node, blocks=None):
            if blocks:
                node.import_blocks(blocks)
            else:
                node.start()
            node.set_clock(long[-1].time)

        def connect():
            """Once the clocks are right: who is catching up announces nothing."""
            for node in (left, right):
                middle.rpc.addnode(f"127.0.0.1:{node.port}", "onetry")

        start(left, common)
        start(right)
        start(middle)
        connect()
        self.wait_for_tip([middle, right], 230)

        middle.stop()
        start(left, short)
        start(right, long)
        start(middle)
        connect()
        self.wait_for_tip([left, middle, right], 250)


if __name__ == "__main__":
    unittest.main()
