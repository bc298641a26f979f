"""What the node answers to its commands."""

import pathlib
import unittest

from support.nodes import NodeTest, make_blocks
from support.transcript import check_transcript

TRANSCRIPTS = pathlib.Path(__file__).parent / "data" / "commands"
BLOCKS = 20


def known_values(rpc):
    """The blocks by height, and the transactions in them."""
    values = {}
    for height in range(BLOCKS + 1):
        values[f"block{height}"] = rpc.getblockhash(height)
        values[f"coinbase{height}"] = rpc.getblock(values[f"block{height}"])["tx"][0]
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
