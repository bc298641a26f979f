"""Blocks come to a node from its own files, from others and from peers, and other programs hear of them."""

import time
import unittest

from support.nodes import NodeTest, RpcError, make_blocks, write_block_file


class Blocks(NodeTest):
    def test_wait_for_the_next_start_when_it_stops(self):
        node = self.make_node()
        path = node.directory / "blocks.dat"
        write_block_file(path, make_blocks(220))
        node.launch(f"-loadblock={path}")
        node.wait_for_log("Importing blocks file")
        node.interrupt()
        self.assertIn(node.wait_for_end(), (0, 1))
        node.start()
        self.assertIn(node.rpc.getblockcount(), range(221))
        node.restart(f"-loadblock={path}")
        node.wait_until(lambda: node.rpc.getblockcount() == 220)

    def test_are_indexed_anew_after_a_kill_too(self):
        blocks = make_blocks(220)
        node = self.make_node()
        node.import_blocks(blocks[:100])
        node.stop()
        write_block_file(node.chain_directory / "blocks" / "blk00001.dat", blocks[100:])

        node.launch("-reindex")
        node.wait_for_log("Reindexing block file")
        node.kill()
        node.start()
        node.wait_for_log("Reindexing finished")
        self.assertEqual(node.rpc.getblockcount(), 220)
        node.kill()
        node.start()
        self.assertEqual(node.log().count("Reindexing finished"), 1)
        self.assertEqual(node.rpc.getblockcount(), 220)

    def test_come_from_files(self):
        node = self.make_node()
        write_block_file(node.directory / "more.dat", make_blocks(20))
        node.chain_directory.mkdir()
        write_block_file(node.chain_directory / "bootstrap.dat", make_blocks(10))
        node.launch("-loadblock=nowhere", f"-loadblock={node.directory / 'more.dat'}", "-stopafterblockimport")
        self.assertEqual(node.wait_for_end(), 0)
        self.assertIn('Warning: Could not open blocks file "nowhere"', node.log())
        self.assertFalse((node.chain_directory / "bootstrap.dat").exists())
        self.assertTrue((node.chain_directory / "bootstrap.dat.old").exists())
        node.start()
        self.assertEqual(node.rpc.getblockcount(), 20)

    def test_tell_where_the_time_goes(self):
        node = self.make_node()
        node.import_blocks(make_blocks(1), "-debug=bench")
        for step in ("Connect 1 transactions", "Verify 0 txins", "Index writing", "Callbacks", "Connect total"):
            self.assertRegex(node.log(), rf" - {step}: \d+\.\d\dms ")

    def test_of_a_bootstrap_file_are_safe_before_it_is_put_aside(self):
        node = self.make_node()
        node.chain_directory.mkdir()
        write_block_file(node.chain_directory / "bootstrap.dat", make_blocks(10))
        node.launch()
        node.wait_until((node.chain_directory / "bootstrap.dat.old").exists)
        node.kill()
        node.start()
        self.assertEqual(node.rpc.getblockcount(), 10)

    def test_of_our_own_are_safe_at_once(self):
        node = self.start_node("-keypool=1")
        node.mine_chain(20, int(time.time()))
        balance = node.rpc.getbalance()
        node.kill()
        node.start()
        self.assertEqual(node.rpc.getblockcount(), 20)
        self.assertEqual(node.rpc.getbalance(), balance)

    def test_are_mined_at_the_beginning_only(self):
        node = self.make_node("keypool=1")
        node.import_blocks(make_blocks(200))
        self.assertRaisesRegex(RpcError, "Wallet keypool empty", node.rpc.setgenerate, True, 1)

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
        for block in blocks[10:]:
            self.assertIsNone(source.rpc.submitblock(block.data.hex()))
            node.wait_until(lambda: told.exists() and block.hash in told.read_text().split())
            if node.happens_within(2, lambda: f"hashblock {block.hash} " in messages.read_text()):
                break
        node.wait_until(lambda: f"rawblock {block.data.hex()} " in messages.read_text())


if __name__ == "__main__":
    unittest.main()
