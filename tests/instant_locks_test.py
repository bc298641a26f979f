"""A shop hands over the goods seconds after the payment: six masternodes have locked it."""

import unittest

from support.masternode_nodes import COLLATERAL, MasternodeTest
from support.nodes import MINING_STEP, RpcError
from support.rpc_server import free_port

VOTES_TO_LOCK = 6


class Shop(MasternodeTest):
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

    def test_takes_payments_in_seconds(self):
        shop = self.make_node()
        self.start_rich(shop, 30)
        hosts = self.start_masternodes(shop, VOTES_TO_LOCK)
        topic = f"tcp://127.0.0.1:{free_port()}"
        shop.restart(f"-zmqpubhashtxlock={topic}", "-quicktxdepth=100")  # of which 60 count
        messages = self.subscribe(topic, "hashtxlock")
        payer, thief = self.make_node(), self.make_node()
        for node in *hosts, payer, thief:
            node.clock = shop.clock
            node.start()
            self.connect(node, shop)

        # The payer gets a coin that is small enough.
        shop.rpc.sendtoaddress(payer.rpc.getnewaddress(), 500)
        shop.mine_chain(6, shop.clock + 6 * MINING_STEP)
        for host in hosts:
            host.set_clock(shop.clock)
        shop.rpc.startmasternode("all", "false")
        self.pass_time_until(lambda: self.have_status(["ENABLED"] * len(hosts), shop, payer, *hosts))
        payer.wait_until(lambda: payer.rpc.getbalance() == 500)
        (coin,) = payer.rpc.listunspent()
        inputs = [{"txid": coin["txid"], "vout": coin["vout"]}]
        rival = payer.rpc.createrawtransaction(inputs, {payer.rpc.getnewaddress(): 499.99})
        rival = payer.rpc.signrawtransaction(rival)["hex"]
        thief.restart()  # alone

        txid = payer.rpc.sendtoaddressix(shop.rpc.getnewaddress(), 100)
        for node, depth in (shop, 60), (payer, 5):
            node.wait_until(lambda: node.rpc.gettransaction(txid)["confirmations"] == depth)
            self.assertEqual(node.rpc.gettransaction(txid)["bcconfirmations"], 0)
        shop.wait_until(lambda: txid in messages.read_text())

        # Nobody takes another payment with these coins, not even in a block.
        self.assertRaisesRegex(RpcError, "tx-lock-conflict", shop.rpc.sendrawtransaction, rival)
        tip = shop.rpc.getbestblockhash()
        thief.rpc.sendrawtransaction(rival)
        thief.mine_chain(1, thief.clock)
        stolen = thief.rpc.getbestblockhash()
        self.assertNotEqual(stolen, tip)
        thief.rpc.addnode(f"127.0.0.1:{shop.port}", "onetry")
        shop.wait_until(lambda: stolen in [branch["hash"] for branch in shop.rpc.getchaintips()])
        self.assertEqual(shop.rpc.getbestblockhash(), tip)
        shop.mine_chain(2, shop.clock + MINING_STEP)
        self.assertIn(txid, shop.rpc.getblock(shop.rpc.getblockhash(shop.rpc.getblockcount() - 1))["tx"])
        thief.wait_until(lambda: thief.rpc.getbestblockhash() == shop.rpc.getbestblockhash())


if __name__ == "__main__":
    unittest.main()
