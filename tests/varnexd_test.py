"""The life of a node: it starts, runs, notifies and stops, whatever comes in between."""

import random
import time
import unittest

from support.nodes import NodeTest, make_blocks, write_block_file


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


class Blocks(NodeTest):
    def test_are_indexed_anew_after_a_kill_too(self):
        blocks = make_blocks(220)
        node = self.make_node()
        node.import_blocks(blocks)
        node.stop()

        node.launch("-reindex")
        node.wait_for_log("Reindexing block file")
        node.kill()
        node.start()
        node.wait_for_log("Reindexing finished")
        self.assertEqual(node.rpc.getblockcount(), 220)
        node.restart()
        self.assertEqual(node.log().count("Reindexing finished"), 1)
        self.assertEqual(node.rpc.getblockcount(), 220)

    def test_come_from_files(self):
        node = self.make_node()
        write_block_file(node.directory / "more.dat", make_blocks(20))
        node.chain_directory.mkdir()
        write_block_file(node.chain_directory / "bootstrap.dat", make_blocks(10))
        node.launch("-loadblock=nowhere", f"-loadblock={node.directory / 'more.dat'}", "-stopafterblockimport")
        self.assertIn(node.wait_for_end(), (0, 1))  # it may have ended before the start did
        self.assertIn('Warning: Could not open blocks file "nowhere"', node.log())
        self.assertFalse((node.chain_directory / "bootstrap.dat").exists())
        self.assertTrue((node.chain_directory / "bootstrap.dat.old").exists())
        node.start()
        self.assertEqual(node.rpc.getblockcount(), 20)

    def test_travel_between_nodes_and_are_told_to_other_programs(self):
        blocks = make_blocks(20)
        source = self.make_node()
        source.import_blocks(blocks[:10])
        source.set_clock(blocks[-1].time)

        node = self.make_node(f"connect=127.0.0.1:{source.port}")
        told = node.directory / "told"
        address = f"ipc://{node.directory}/zmq"
        messages = self.subscribe(address, "hashblock", "rawblock")
        node.clock = blocks[-1].time
        node.start(f"-blocknotify=echo %s >> {told}", f"-zmqpubhashblock={address}", f"-zmqpubrawblock={address}")
        node.wait_until(lambda: node.rpc.getblockcount() == 10)

        # A subscriber misses what comes before it has connected.
        for height in range(11, 20):
            source.import_blocks(blocks[:height])
            node.wait_until(lambda: node.rpc.getblockcount() == height)
            block = blocks[height - 1]
            node.wait_until(lambda: told.exists() and block.hash in told.read_text().split())
            if "hashblock" in messages.read_text():
                break
        node.wait_until(lambda: "rawblock" in messages.read_text())
        self.assertIn(f"hashblock {block.hash} ", messages.read_text())
        self.assertIn(f"rawblock {block.data.hex()} ", messages.read_text())


if __name__ == "__main__":
    unittest.main()
