"""The life of a node: it starts, runs and stops, whatever comes in between."""

import os
import random
import re
import resource
import signal
import subprocess
import time
import unittest

from support.nodes import IN_WARMUP, NodeTest, RpcError, make_blocks


class Life(NodeTest):
    def test_from_nothing_and_on(self):
        node = self.start_node()
        self.assertEqual(node.rpc.getblockcount(), 0)
        node.import_blocks(make_blocks(5))
        node.restart()
        self.assertEqual(node.rpc.getblockcount(), 5)
        node.interrupt()
        self.assertEqual(node.wait_for_end(), 0)
        self.assertEqual(node.errors(), "")
        self.assertTrue(node.output().endswith("Stopping...\nStopped.\n"))

    def test_stops_at_any_moment_of_the_start(self):
        node = self.make_node()
        node.import_blocks(make_blocks(220))
        node.stop()
        for _ in range(10):
            node.launch()
            seconds = random.uniform(0, 0.3)
            with self.subTest(seconds=seconds):
                time.sleep(seconds)
                node.interrupt()
                # Until it listens to signals, they end it at once.
                self.assertIn(node.wait_for_end(), (0, 1, -2), node.errors())
                self.assertEqual(node.errors(), "")
        node.start()
        self.assertEqual(node.rpc.getblockcount(), 220)

    def test_tells_by_its_status_that_it_had_to_stop(self):
        blocks = make_blocks(20)
        node = self.make_node("disablewallet=1")
        node.import_blocks(blocks[:19])
        node.stop()
        node.start(preexec_fn=lambda: signal.signal(signal.SIGXFSZ, signal.SIG_IGN))
        resource.prlimit(node.process.pid, resource.RLIMIT_FSIZE, (0, 0))  # for the node, the disk is full now
        with self.assertRaisesRegex(RpcError, "Failed to write block"):
            node.rpc.submitblock(blocks[19].data.hex())
        self.assertEqual(node.wait_for_end(), 1)
        node.start()
        self.assertEqual(node.rpc.getblockcount(), 19)

    def test_keeps_its_messages_from_its_files_when_streams_are_closed(self):
        node = self.start_node(preexec_fn=lambda: os.closerange(0, 3))
        for stream in range(3):
            self.assertEqual(os.readlink(f"/proc/{node.process.pid}/fd/{stream}"), "/dev/null")

    def test_tells_how_to_ask_it_something(self):
        node = self.make_node()
        directory = node.directory / "Anna's node"
        directory.mkdir()
        (node.directory / "varnex.conf").rename(directory / "varnex.conf")
        node.directory = directory
        node.start()
        node.wait_until(lambda: "Ctrl-C stops it." in node.output())  # a moment after it answers
        command = re.search("Ask it something: (.*)", node.output())[1]
        answer = subprocess.run(command, shell=True, capture_output=True, text=True)
        self.assertEqual((answer.returncode, answer.stderr), (0, ""))
        self.assertIn("getblockcount", answer.stdout)

    def test_tells_what_it_is_doing_while_it_starts(self):
        node = self.make_node()
        node.import_blocks(make_blocks(220))
        node.stop()
        told = None
        while told is None:  # another start, if this one was too quick
            node.launch()
            while told is None and node.process.poll() is None:
                try:
                    node.rpc.getblockcount()
                    break
                except ConnectionError:
                    pass
                except RpcError as error:
                    self.assertEqual(error.code, IN_WARMUP)
                    told = str(error)
            node.wait_until(node.is_ready)
            node.stop()
        self.assertIn(told, ["RPC server started", *node.output().splitlines()])


if __name__ == "__main__":
    unittest.main()
