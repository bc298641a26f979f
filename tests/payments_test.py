"""A payment made by hand, by two owners who share an address and a miner outside of the node."""

import http.client
import json
import threading
import unittest

from support.miner import mine
from support.nodes import NodeTest, RpcError, make_blocks
from support.rpc_server import Connection, post
from support.test_keys import ALERT_SECRET, MINER_SECRET, SPORK_SECRET

ALERT_PUBKEY = "03130e16fdb851595a7b0fad8e2183779768e113205c5022a10d18a861cbef353d"
SPORK_PUBKEY = "02b13be946ab8bb4974808c0df164fabd2df2c65633ea7c9daa5a11386e5c2a4f6"
PAYEE = "2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf"


def get(node, path):
    """The status and the body of a REST reply."""
    connection = http.client.HTTPConnection("127.0.0.1", node.rpc_port)
    connection.request("GET", "/rest/" + path)
    reply = connection.getresponse()
    status, body = reply.status, reply.read()
    connection.close()
    return status, body


class MinedTest(NodeTest):
    """Two nodes with the same 20 blocks, connected: one alone hands out no templates."""

    def setUp(self):
        super().setUp()
        blocks = make_blocks(20)
        self.node = self.make_node("rest=1", "debug=rpc")
        self.peer = self.make_node()
        for node in (self.node, self.peer):
            node.import_blocks(blocks)
            node.set_clock(blocks[-1].time + 125)
        self.rpc = self.node.rpc
        self.coin = {"txid": self.rpc.getblock(blocks[0].hash)["tx"][0], "vout": 0}
        self.peer.rpc.addnode(f"127.0.0.1:{self.node.port}", "onetry")
        self.node.wait_until(lambda: any(peer["subver"] for peer in self.rpc.getpeerinfo()))  # hears of payments

    def pay(self, coin, payees):
        """Spends a miner's coin, and returns the id."""
        signed = self.rpc.signrawtransaction(self.rpc.createrawtransaction([coin], payees), None, [MINER_SECRET])
        return self.rpc.sendrawtransaction(signed["hex"])

    def start_polls(self, count):
        """So many clients that wait for another template. Returns their threads, and the list where the answers come."""
        template = self.rpc.getblocktemplate()
        requests = [
            {"method": "gethashespersec", "id": 0},  # which the log mentions
            {"method": "getblocktemplate", "params": [{"longpollid": template["longpollid"]}], "id": 1},
        ]
        answers = []

        def poll():
            with Connection(self.node.rpc_port) as connection:
                reply = connection.ask(post(json.dumps(requests)))
            answers.append(json.loads(reply.partition("\r\n\r\n")[2])[1])

        threads = [threading.Thread(target=poll) for _ in range(count)]
        for thread in threads:
            thread.start()
        self.node.wait_until(lambda: self.node.log().count("method=gethashespersec") == count)
        return threads, answers

    def mine_block(self):
        block = mine(self.rpc.getblocktemplate())
        self.assertIsNone(self.rpc.submitblock(block.data.hex()))
        return block


class Payment(MinedTest):
    def test_of_two_owners_is_made_mined_found_and_undone(self):
        rpc = self.rpc
        shared = rpc.createmultisig(2, [ALERT_PUBKEY, SPORK_PUBKEY])
        first_id = self.pay(self.coin, {shared["address"]: 24999.99})
        output = {
            "txid": first_id,
            "vout": 0,
            "scriptPubKey": rpc.gettxout(first_id, 0)["scriptPubKey"]["hex"],
            "redeemScript": shared["redeemScript"],
        }

        # Each owner signs a copy without seeing the other's; whoever has both joins them.
        unsigned = rpc.createrawtransaction([output], {PAYEE: 24999.9})
        copies = [rpc.signrawtransaction(unsigned, [output], [secret]) for secret in (ALERT_SECRET, SPORK_SECRET)]
        self.assertEqual([copy["complete"] for copy in copies], [False, False])
        signed = rpc.signrawtransaction(copies[0]["hex"] + copies[1]["hex"], [output], [])
        self.assertTrue(signed["complete"])
        # One after the other does it too.
        in_turn = rpc.signrawtransaction(copies[0]["hex"], [output], [SPORK_SECRET])
        self.assertEqual(in_turn, signed)

        txid = rpc.sendrawtransaction(signed["hex"])
        self.assertEqual(rpc.getrawmempool(True)[txid]["depends"], [first_id])
        self.peer.wait_until(lambda: txid in self.peer.rpc.getrawmempool())

        template = rpc.getblocktemplate()
        self.assertEqual([tx["depends"] for tx in template["transactions"]], [[], [1]])
        block = self.mine_block()
        self.peer.wait_until(lambda: self.peer.rpc.getbestblockhash() == block.hash)
        fees = rpc.getfeeinfo(1)
        self.assertEqual((fees["txcount"], fees["ttlfee"]), (2, "0.10"))

        # Found again by its id, by its block, and without a password.
        found = rpc.getrawtransaction(txid, 1)
        self.assertEqual((found["hex"], found["blockhash"], found["confirmations"]), (signed["hex"], block.hash, 1))
        self.assertIn(txid, rpc.getblock(block.hash)["tx"])
        self.assertEqual(get(self.node, f"tx/{txid}.hex"), (200, signed["hex"].encode() + b"\n"))
        self.assertEqual(get(self.node, f"block/{block.hash}.bin"), (200, block.data))
        self.assertEqual(get(self.node, f"block/{txid}.bin"), (404, f"{txid} not found\r\n".encode()))
        with self.assertRaisesRegex(RpcError, "^transaction already in block chain$"):
            rpc.sendrawtransaction(signed["hex"])

        rpc.gettxoutsetinfo()  # writes the coins of the block
        rpc.invalidateblock(block.hash)
        self.assertEqual(rpc.getblockcount(), 20)
        self.assertNotIn("blockhash", rpc.getrawtransaction(txid, 1))
        self.assertIn(txid, rpc.getrawmempool())
        self.assertEqual(rpc.sendrawtransaction(signed["hex"]), txid)


class OutsideMiner(MinedTest):
    def test_hears_what_became_of_his_blocks(self):
        rpc = self.rpc
        template = rpc.getblocktemplate()
        block = mine(template)
        data = block.data.hex()
        self.assertIsNone(rpc.getblocktemplate({"mode": "proposal", "data": data}))
        self.assertIsNone(rpc.submitblock(data))
        self.assertEqual(rpc.submitblock(data), "duplicate")
        self.assertEqual(rpc.getblocktemplate({"mode": "proposal", "data": data}), "duplicate")

        rival = mine({**template, "curtime": template["curtime"] - 1}).data.hex()
        self.assertEqual(
            rpc.getblocktemplate({"mode": "proposal", "data": rival}), "inconclusive-not-best-prevblk"
        )
        self.assertEqual(rpc.submitblock(rival), "inconclusive")

        greedy = mine({**rpc.getblocktemplate(), "coinbasevalue": 25_000 * 10**8 + 1}).data.hex()
        self.assertEqual(rpc.submitblock(greedy), "bad-cb-amount")
        self.assertEqual(rpc.submitblock(greedy), "duplicate-invalid")

    def test_waits_for_the_next_block_and_holds_up_nobody(self):
        threads, answers = self.start_polls(6)  # more than commands may run at a time
        self.pay(self.coin, {PAYEE: 24999.9})
        self.assertEqual(answers, [])
        block = self.mine_block()
        for thread in threads:
            thread.join()
        self.assertEqual({answer["result"]["previousblockhash"] for answer in answers}, {block.hash})

    def test_is_told_when_the_node_stops(self):
        threads, answers = self.start_polls(1)
        self.node.stop()
        threads[0].join()
        self.assertEqual(answers[0]["error"], {"code": -9, "message": "Shutting down"})


if __name__ == "__main__":
    unittest.main()
