"""A node gets the chain, whatever some of its peers do."""

import random
import time
import unittest

from support.chain_peers import BAD, ChainPeer, Inventing, Silent
from support.nodes import NodeTest, make_blocks

BLOCKS = 250


class BadPeers(NodeTest):
    def setUp(self):
        super().setUp()
        self.blocks = make_blocks(BLOCKS)

    def make_peer(self, kind=ChainPeer, blocks=None):
        peer = kind(self.blocks if blocks is None else blocks)
        self.addCleanup(peer.close)
        return peer

    def wait_for_blocks(self, node, count=BLOCKS):
        node.wait_until(lambda: node.rpc.getblockcount() == count)

    def test_cannot_stop_a_first_sync(self):
        def begin(kind, calls_us):
            node = self.start_node()
            bad = self.make_peer(kind)
            if calls_us:
                bad.call(node.port)
            else:
                node.rpc.addnode(bad.listen().address, "onetry")
            node.wait_until(lambda: bad.meetings)
            node.rpc.addnode(self.make_peer().listen().address, "onetry")
            return node

        # All at the same time: each may keep us waiting for a minute.
        for node in [begin(kind, place % 2) for place, kind in enumerate(BAD)]:
            self.wait_for_blocks(node)

    def test_cannot_take_all_places(self):
        bad = [self.make_peer(Silent).listen() for _ in range(4)]
        peers = [*bad, self.make_peer().listen()]
        node = self.make_node("maxconnections=4", *(f"addnode={peer.address}" for peer in peers)).start()
        self.wait_for_blocks(node)

    def test_cannot_delay_news_after_a_pause(self):
        *old, last, new = self.blocks
        node = self.make_node()
        node.import_blocks([*old, last])
        node.set_clock(last.time + 7 * 3600)
        node.restart()
        for _ in range(20):
            self.make_peer(Inventing).call(node.port)
        honest = self.make_peer(blocks=[*old, last]).call(node.port)
        node.wait_until(lambda: node.rpc.getconnectioncount() == 21)
        start = time.monotonic()
        honest.announce(new)
        self.wait_for_blocks(node)
        self.assertLess(time.monotonic() - start, 60)  # else it waits for the turns of all, for minutes


class Lossy(ChainPeer):
    def send_block(self, peer, block):
        if random.random() > 0.02:
            super().send_block(peer, block)


class OnePeer(NodeTest):
    def test_may_lose_blocks_on_the_way(self):
        blocks = make_blocks(BLOCKS)
        peer = Lossy(blocks).listen()
        self.addCleanup(peer.close)
        node = self.make_node(f"connect={peer.address}").start()
        node.wait_until(lambda: node.rpc.getblockcount() == BLOCKS)


if __name__ == "__main__":
    unittest.main()
