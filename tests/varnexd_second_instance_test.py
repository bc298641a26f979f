"""One data directory is for one node at a time. Waiting for it takes ten seconds, hence a file of its own."""

import unittest

from support.nodes import NodeTest


class SecondInstance(NodeTest):
    def setUp(self):
        super().setUp()
        self.first = self.start_node()
        self.before = self.first.files()
        self.second = self.make_node()
        self.second.directory = self.first.directory
        self.second.launch(f"-rpcport={self.second.rpc_port}", f"-port={self.second.port}")
        self.second.wait_until(lambda: "Waiting for another program" in self.second.output())

    def test_gives_up_and_has_touched_nothing(self):
        self.assertEqual(self.second.wait_for_end(), 1)
        self.assertEqual(
            self.second.errors(),
            f'Error: Cannot obtain a lock on data directory {self.first.chain_directory}. Varnex Core is probably '
            "already running.\nStop it first, or name another directory with -datadir.\n",
        )
        self.assertEqual(self.first.files(), self.before)
        self.assertEqual(self.first.rpc.getblockcount(), 0)

    def test_can_be_stopped_while_it_waits(self):
        self.second.interrupt()
        self.assertEqual(self.second.wait_for_end(), 1)
        self.assertEqual(self.first.files(), self.before)

    def test_takes_over(self):
        self.first.process.terminate()
        self.assertEqual(self.first.wait_for_end(), 0)
        self.second.wait_until(self.second.is_ready)
        self.assertEqual(self.second.rpc.getblockcount(), 0)


if __name__ == "__main__":
    unittest.main()
