"""What the node answers to its commands."""

import contextlib
import pathlib
import socket
import threading
import unittest

from support.nodes import NodeTest, make_blocks
from support.programs import PATIENCE
from support.test_keys import MINER_SECRET
from support.transcript import check_transcript

TRANSCRIPTS = pathlib.Path(__file__).parent / "data" / "commands"
BLOCKS = 20


def known_values(rpc):
    """The blocks by height, the transactions in them, and a payment from the first one."""
    values = {"miner_secret": MINER_SECRET}
    for height in range(BLOCKS + 1):
        values[f"block{height}"] = rpc.getblockhash(height)
        values[f"coinbase{height}"] = rpc.getblock(values[f"block{height}"])["tx"][0]
    coin = {"txid": values["coinbase1"], "vout": 0}
    payees = {"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf": 24999.9, "5wjUBGPgLZVhbYwChjMX4jPFbvUhBBim5u": 0.05}
    values["payment"] = rpc.createrawtransaction([coin], payees)
    values["payment_id"] = rpc.decoderawtransaction(values["payment"])["txid"]
    values["signed_payment"] = rpc.signrawtransaction(values["payment"], None, [MINER_SECRET])["hex"]
    values["signed_payment_id"] = rpc.decoderawtransaction(values["signed_payment"])["txid"]
    return values


class Answers(NodeTest):
    maxDiff = None

    def test_are_to_the_letter(self):
        node = self.make_node("disablewallet=1")
        blocks = make_blocks(BLOCKS)
        node.import_blocks(blocks)
        node.set_clock(blocks[-1].time + 60)
        values = known_values(node.rpc)
        for path in sorted(TRANSCRIPTS.iterdir()):
            check_transcript(self, node.rpc, path, values)
        node.stop()

    def test_tell_of_peers_and_keep_them_away(self):
        node, peer = self.start_node(), self.start_node()
        address = f"127.0.0.1:{peer.port}"
        node.rpc.addnode(address, "add")
        node.rpc.addnode(address, "onetry")  # as the added ones have their turn every two minutes
        node.wait_until(lambda: [info["subver"] for info in node.rpc.getpeerinfo()] == ["/Varnex Core:2.2.1.1/"])
        info = node.rpc.getpeerinfo()[0]
        self.assertEqual((info["addr"], info["inbound"], info["startingheight"]), (address, False, 0))
        self.assertEqual(list(info)[-5:], ["banscore", "synced_headers", "synced_blocks", "inflight", "whitelisted"])
        self.assertEqual(
            node.rpc.getaddednodeinfo(True),
            [{"addednode": address, "connected": True, "addresses": [{"address": address, "connected": "outbound"}]}],
        )

        node.rpc.addnode(address, "remove")
        node.rpc.disconnectnode(address)
        node.wait_until(lambda: node.rpc.getconnectioncount() == 0)
        peer.wait_until(lambda: peer.rpc.getconnectioncount() == 0)

        # A ban ends connections, and lets none come.
        node.rpc.addnode(address, "onetry")
        peer.wait_until(peer.rpc.getconnectioncount)
        peer.rpc.setban("127.0.0.0/8", "add")
        peer.wait_until(lambda: peer.rpc.getconnectioncount() == 0)
        peer.restart()
        self.assertEqual(peer.rpc.listbanned()[0]["address"], "127.0.0.0/255.0.0.0")

    def test_do_not_wait_for_a_peer_that_another_command_tries(self):
        proxy = socket.create_server(("127.0.0.1", 0))
        self.addCleanup(proxy.close)
        proxy.settimeout(PATIENCE)
        node = self.start_node("-rpcthreads=1", f"-proxy=127.0.0.1:{proxy.getsockname()[1]}")

        def connect():
            with contextlib.suppress(ConnectionError):
                node.rpc.addnode("peer.example", "onetry")

        connecting = threading.Thread(target=connect)
        connecting.start()
        connection, _ = proxy.accept()
        self.addCleanup(connection.close)
        self.assertTrue(connection.recv(100))  # the greeting, which nobody answers
        self.assertEqual(node.rpc.getblockcount(), 0)
        connection.setblocking(False)
        self.assertRaises(BlockingIOError, connection.recv, 100)  # the node waits still
        node.stop()
        connecting.join()


if __name__ == "__main__":
    unittest.main()
