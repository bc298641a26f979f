"""The life of a node: it starts, runs and stops."""

import unittest

from support.nodes import NodeTest, make_blocks


class Life(NodeTest):
    def test_from_nothing_and_on(self):
        node = self.start_node()
        self.assertEqual(node.rpc.getblockcount(), 0)
        blocks = make_blocks(5)
        node.import_blocks(blocks)
        node.set_clock(blocks[-1].time)
        node.restart()
        self.assertEqual(node.rpc.getblockcount(), 5)
        node.interrupt()
        self.assertEqual(node.wait_for_end(), 0)

    def test_goes_on_after_a_kill(self):
        node = self.make_node()
        node.import_blocks(make_blocks(5))
        node.kill()
        node.start()
        self.assertIn(node.rpc.getblockcount(), range(6))


if __name__ == "__main__":
    unittest.main()
