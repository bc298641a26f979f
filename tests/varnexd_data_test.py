"""What a node makes of the data that it finds."""

import os
import shutil
import unittest

from support.nodes import NodeTest, make_blocks
from support.programs import PROGRAMS


class Data(NodeTest):
    def setUp(self):
        super().setUp()
        self.node = self.make_node()
        self.node.import_blocks(make_blocks(20))
        self.node.stop()

    def start_in_vain(self, *options, **process_options):
        """What it says."""
        self.node.launch(*options, **process_options)
        self.assertEqual(self.node.wait_for_end(), 1)
        return self.node.errors() + self.node.output()

    def test_of_an_old_version_is_indexed(self):
        directory = self.node.chain_directory
        shutil.move(directory / "blocks" / "blk00000.dat", directory / "blk0001.dat")
        shutil.rmtree(directory / "blocks")
        self.node.start()
        self.node.wait_until(lambda: self.node.rpc.getblockcount() == 20)
        self.assertIn("Hardlinked", self.node.log())
        self.node.restart("-resync")
        self.node.wait_until(lambda: self.node.rpc.getblockcount() == 20)

    def test_without_an_index_is_indexed(self):
        for path in ("blocks/index", "chainstate"):
            shutil.rmtree(self.node.chain_directory / path)
        self.node.start()
        self.node.wait_until(lambda: self.node.rpc.getblockcount() == 20)

    def test_of_another_kind_is_left_alone(self):
        answer = self.start_in_vain("-txindex=0")
        self.assertIn("You need to rebuild the database using -reindex to change -txindex.\n", answer)
        self.assertIn("Start once with -reindex to rebuild it.\n", answer)
        self.node.start("-txindex=0", "-reindex")
        self.node.wait_until(lambda: self.node.rpc.getblockcount() == 20)
        self.node.stop()

        shutil.move(self.node.chain_directory, self.node.directory / "testnet4")
        answer = self.start_in_vain("-regtest=0", "-testnet")
        self.assertIn("Incorrect or no genesis block found. Wrong datadir for network?\n", answer)

    def test_that_is_damaged_is_rebuilt_when_the_user_says_so(self):
        (self.node.chain_directory / "blocks" / "blk00000.dat").unlink()
        answer = self.start_in_vain()
        self.assertIn("Error: Error loading block database.\n", answer)
        self.assertIn("Start once with -reindex to rebuild it.\n", answer)
        self.assertEqual(self.node.start("-reindex").rpc.getblockcount(), 0)

    def test_whose_coins_are_damaged_is_rebuilt_when_the_user_says_so(self):
        self.node.start().stop()  # what the log of the coins held lies in a table then
        for table in (self.node.chain_directory / "chainstate").glob("*.ldb"):
            content = table.read_bytes()
            table.write_bytes(content[:100] + b"damage" + content[106:])
        answer = self.start_in_vain()
        self.assertIn("Error: Error opening block database.\n", answer)
        self.assertIn("Start once with -reindex to rebuild it.\n", answer)
        self.node.start("-reindex")
        self.node.wait_until(lambda: self.node.rpc.getblockcount() == 20)

    def test_that_cannot_be_opened_is_not_called_damaged(self):
        for name in "blocks/blk00000.dat", "blocks/index", "chainstate", "blocks":
            with self.subTest(name):
                path = self.node.chain_directory / name
                kept = self.node.directory / "elsewhere"
                shutil.move(path, kept)
                path.symlink_to(self.node.directory / "not mounted")
                answer = self.start_in_vain()
                self.assertIn(f"{path}, a part of the block chain, cannot be opened: No such file or directory", answer)
                self.assertNotIn("-reindex", answer)
                path.unlink()
                shutil.move(kept, path)

    def give_to_nobody(self):
        """Tells how to start the node as this user, who owns all that it has."""
        nobody = 65534
        self.node.program = shutil.copy(PROGRAMS / "varnexd", self.node.directory)  # he may not enter the checkout
        for path in self.node.directory, *self.node.directory.rglob("*"):
            os.chown(path, nobody, -1)
        return {"preexec_fn": lambda: os.setuid(nobody)}

    @unittest.skipIf(os.getuid(), "only the administrator can start it as somebody else")
    def test_that_belongs_to_the_administrator_is_not_called_damaged(self):
        """He has started the node once."""
        as_nobody = self.give_to_nobody()
        table = next((self.node.chain_directory / "chainstate").glob("*.log"))
        os.chown(table, 0, -1)
        table.chmod(0o600)
        answer = self.start_in_vain(**as_nobody)
        self.assertIn(f"{table}, a part of the block chain, cannot be opened: Permission denied", answer)
        self.assertNotIn("-reindex", answer)

    @unittest.skipIf(os.getuid(), "only the administrator can start it as somebody else")
    def test_on_a_disk_of_its_own_is_opened(self):
        """Such a disk has a folder that only the administrator may enter, and others keep their files there."""
        as_nobody = self.give_to_nobody()
        for name in "blocks", "chainstate", "sporks":
            (self.node.chain_directory / name / "lost+found").mkdir(mode=0o700)
            (self.node.chain_directory / name / "swapfile").touch(mode=0o600)
        self.assertEqual(self.node.start(**as_nobody).rpc.getblockcount(), 20)

    def test_goes_for_a_resync_only_when_the_start_is_well(self):
        other = self.start_node()
        self.assertIn("for listening", self.start_in_vain("-resync", f"-rpcport={other.rpc_port}"))
        self.assertEqual(self.node.start().rpc.getblockcount(), 20)
        self.assertEqual(self.node.restart("-resync").rpc.getblockcount(), 0)

    def test_on_another_disk_makes_room_there_for_a_resync(self):
        """The user keeps other things on it, too."""
        disk = self.fresh_directory()
        blocks = self.node.chain_directory / "blocks"
        shutil.move(blocks, disk)
        blocks.symlink_to(disk / "blocks")
        old = disk / "blocks" / "blk00001.dat"
        old.touch()
        on_disk = "photos/1.jpg", "wallet.dat", "blk-1.dat", "7.log", "index/CURRENT.txt"
        others = [disk / "blocks" / name for name in on_disk]
        others += [self.node.chain_directory / "chainstate" / name for name in ("2026-01-02.log", "blk00001.dat")]
        for path in others:
            path.parent.mkdir(exist_ok=True)
            path.write_text("mine")
        self.assertEqual(self.node.start("-resync").rpc.getblockcount(), 0)
        self.assertTrue(blocks.is_symlink())
        self.assertFalse(old.exists())
        self.assertEqual(self.node.restart("-reindex").rpc.getblockcount(), 0)
        self.assertEqual(self.node.restart().rpc.getblockcount(), 0)
        self.assertEqual({path.read_text() for path in others}, {"mine"})


if __name__ == "__main__":
    unittest.main()
