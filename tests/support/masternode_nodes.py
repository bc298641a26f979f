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

    def start_masternodes(self, owner, count):
        """Nodes that serve for collaterals of the owner's."""
        address = owner.rpc.getnewaddress()
        txids = [owner.rpc.sendtoaddress(address, COLLATERAL) for _ in range(count)]
        owner.mine_chain(15, owner.clock + 15 * MINING_STEP)
        indexes = {output["txhash"]: output["outputidx"] for output in owner.rpc.getmasternodeoutputs()}
        hosts, lines = [], []
        for number, txid in enumerate(txids):
            key = owner.rpc.createmasternodekey()
            host = self.make_node("masternode=1", f"masternodeprivkey={key}", "disablewallet=1")
            hosts.append(host)
            lines.append(f"mn{number} 127.0.0.1:{host.port} {key} {txid} {indexes[txid]}\n")
        (owner.chain_directory / "masternode.conf").write_text("".join(lines))
        owner.restart()
        return hosts

    def connect(self, node, *others):
        for other in others:
            address = f"127.0.0.1:{other.port}"
            node.rpc.addnode(address, "onetry")
            node.wait_until(lambda: any(peer["addr"] == address and peer["subver"] for peer in node.rpc.getpeerinfo()))
            node.wait_until(lambda: node.rpc.getbestblockhash() == other.rpc.getbestblockhash())

    def running(self):
        return [node for node in self.nodes if node.process and node.process.poll() is None]

    def mine_for_all(self, miner, count):
        for _ in range(count):
            clock = miner.clock + MINING_STEP
            for node in self.running():
                node.set_clock(clock)
            miner.rpc.setgenerate(True, 1)
            for node in self.running():
                node.wait_until(lambda: node.rpc.getbestblockhash() == miner.rpc.getbestblockhash())

    def pass_time_until(self, condition):
        """Five minutes at a time, as nodes end connections that are mute for long."""
        running = self.running()
        for _ in range(40):
            for node in running:
                node.set_clock(node.clock + 5 * MINUTE)
            if running[0].happens_within(0.5, condition):
                return
        self.fail(f"It does not happen. What the nodes said last:\n{self.last_words()}")

    def have_status(self, status, *nodes):
        return all([entry["status"] for entry in node.rpc.listmasternodes()] == status for node in nodes)
