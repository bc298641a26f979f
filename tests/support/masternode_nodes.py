"""Real nodes with masternodes."""

import time

from support.nodes import MINING_STEP, NodeTest

COLLATERAL = 25_000
MINUTE = 60


class MasternodeTest(NodeTest):
    def start_rich(self, node, blocks=20):
        """With the coins of all blocks. From now on its clock is ahead: after a restart, nothing seems to be old."""
        node.start()
        node.mine_chain(blocks, int(time.time()))

    def make_collateral(self, node):
        """The txid and the index of an output with 15 blocks on it."""
        txid = node.rpc.sendtoaddress(node.rpc.getnewaddress(), COLLATERAL)
        node.mine_chain(15, node.clock + 15 * MINING_STEP)
        outputs = node.rpc.getmasternodeoutputs()
        self.assertEqual([output["txhash"] for output in outputs], [txid])
        return txid, outputs[0]["outputidx"]

    def connect(self, node, *others):
        for other in others:
            address = f"127.0.0.1:{other.port}"
            node.rpc.addnode(address, "onetry")
            node.wait_until(lambda: any(peer["addr"] == address and peer["subver"] for peer in node.rpc.getpeerinfo()))
            node.wait_until(lambda: node.rpc.getbestblockhash() == other.rpc.getbestblockhash())

    def pass_time_until(self, condition):
        """Five minutes at a time, as nodes end connections that are mute for long."""
        running = [node for node in self.nodes if node.process.poll() is None]
        for _ in range(40):
            for node in running:
                node.set_clock(node.clock + 5 * MINUTE)
            if running[0].happens_within(0.5, condition):
                return
        self.fail(f"It does not happen. What the nodes said last:\n{self.last_words()}")

    def have_status(self, status, *nodes):
        return all([entry["status"] for entry in node.rpc.listmasternodes()] == status for node in nodes)
