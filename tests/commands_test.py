"""What the node answers to its commands."""

import pathlib
import unittest

from support.nodes import NodeTest, make_blocks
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
        node = self.make_node()
        blocks = make_blocks(BLOCKS)
        node.import_blocks(blocks)
        node.set_clock(blocks[-1].time + 60)
        values = known_values(node.rpc)
        for path in sorted(TRANSCRIPTS.iterdir()):
            check_transcript(self, node.rpc, path, values)
        node.stop()


if __name__ == "__main__":
    unittest.main()
