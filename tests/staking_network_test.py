"""The coin lives: wallets mine its first blocks, then their coins make the others, and a network that was split agrees
again."""

import shutil
import time
import unittest

from support.nodes import MINING_STEP, NodeTest, make_blocks
from support.peers import Peer
from support.test_keys import MINER_SECRET

MINED = 200  # after these blocks there are only staked ones
# Few keys, and no wait until they know all about masternodes.
QUICK = ("keypool=10", "litemode=1")


def tip(node):
    return node.rpc.getblock(node.rpc.getbestblockhash())


class StakingTest(NodeTest):
    def connect(self, node, other):
        address = f"127.0.0.1:{other.port}"
        node.rpc.addnode(address, "onetry")
        # Both have heard each other then. Who has been mute has to go when the clock jumps.
        node.wait_until(lambda: any(peer["addr"] == address and peer["subver"] for peer in node.rpc.getpeerinfo()))

    def wait_for_agreement(self, node, other):
        node.wait_until(lambda: node.rpc.getbestblockhash() == other.rpc.getbestblockhash())


class Coins(StakingTest):
    def stake_next_block(self, node, other):
        """The other one's clock stops at the last block, so that it makes none. It takes blocks from 180 s ahead."""
        last = tip(node)
        other.set_clock(last["time"])
        node.set_clock(last["time"] + 130)
        other.wait_until(lambda: other.rpc.getblockcount() > last["height"])

    def stakes(self, node):
        """The transactions that staked the blocks, in their order."""
        blocks = map(node.rpc.getblockhash, range(MINED + 1, node.rpc.getblockcount() + 1))
        return [node.rpc.getrawtransaction(node.rpc.getblock(name)["tx"][1], 1) for name in blocks]

    def test_are_mined_and_stake_and_stake_again(self):
        nodes = first, second = self.make_node(*QUICK).start(), self.make_node(*QUICK).start()
        half = MINED // 2
        now = int(time.time())
        first.mine_chain(half, now - half * MINING_STEP)
        first.set_clock(now)
        self.connect(second, first)
        self.wait_for_agreement(*nodes)
        second.mine_chain(half, now)
        self.connect(first, second)
        self.wait_for_agreement(*nodes)

        # Each may use 15 coins. When all have staked, the first stakes are more than an hour old and may do so again.
        heights = [*range(16, half + 1), *range(half + 16, MINED + 1)]
        locked = [{"txid": first.rpc.getblock(first.rpc.getblockhash(height))["tx"][0], "vout": 0} for height in heights]
        for node in nodes:
            self.assertTrue(node.rpc.lockunspent(False, locked))
        for _ in range(16):
            self.stake_next_block(first, second)
            self.stake_next_block(second, first)
        self.wait_for_agreement(*nodes)

        stakes = self.stakes(first)
        names = {stake["txid"] for stake in stakes}
        self.assertTrue([stake for stake in stakes if stake["vin"][0]["txid"] in names], "No stake was staked again.")

        # Each block has earned its maker one coin, and nobody else has got any.
        balances = [node.rpc.getbalance() for node in nodes]
        earned = [balance - half * 25_000 for balance in balances]
        self.assertGreater(min(earned), 0)
        self.assertEqual(sum(earned), len(stakes))
        self.assertEqual(first.rpc.getinfo()["moneysupply"], sum(balances))
        for node in nodes:
            node.stop()


class Split(StakingTest):
    def stake_alone(self, node, count):
        """Makes so many blocks with nobody but a mute peer, as a node without peers does not stake."""
        with Peer(node.port) as peer:
            peer.shake_hands(seconds=node.clock)
            for height in range(node.rpc.getblockcount() + 1, node.rpc.getblockcount() + count + 1):
                peer.wait_until_handled()  # the clock will jump, and who was silent for long has to go
                node.set_clock(tip(node)["time"] + 600)
                node.wait_until(lambda height=height: node.rpc.getblockcount() == height)

    def test_of_more_than_an_hour_heals_with_the_same_wallet_on_both_sides(self):
        blocks = make_blocks(MINED)
        node, copy = self.make_node(*QUICK), self.make_node(*QUICK)
        node.import_blocks(blocks)
        node.rpc.importprivkey(MINER_SECRET)
        node.rpc.encryptwallet("phrase")
        node.wait_for_end()
        shutil.copytree(node.chain_directory, copy.chain_directory)
        for each in (node, copy):
            each.clock = blocks[-1].time
            each.start()
            each.rpc.walletpassphrase("phrase", 0, True)

        self.stake_alone(node, 7)
        self.assertGreater(tip(node)["time"] - blocks[-1].time, 3600)
        self.stake_alone(copy, 9)
        node.set_clock(copy.clock)
        self.connect(node, copy)
        node.wait_until(lambda: node.rpc.getblockhash(MINED + 1) == copy.rpc.getblockhash(MINED + 1))
        node.kill()  # wherever it is now on its way to the other branch
        node.start()
        self.connect(node, copy)
        self.wait_for_agreement(node, copy)
        self.assertEqual(node.rpc.getblockcount(), MINED + 9)
        self.assertEqual(node.rpc.getbalance(), copy.rpc.getbalance())

        # The blocks that lost have cost no coin.
        node.rpc.walletpassphrase("phrase", 0, True)
        self.stake_alone(node, 1)
        node.stop()
        copy.stop()


if __name__ == "__main__":
    unittest.main()
