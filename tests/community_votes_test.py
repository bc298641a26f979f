"""Questions to the community, which masternodes answer."""

import unittest

from support.masternode_nodes import MINUTE, MasternodeTest
from support.nodes import MINING_STEP, RpcError

QUESTION = ("tea", "or coffee?", 900)


class CommunityVote(MasternodeTest):
    def setUp(self):
        super().setUp()
        self.owner = self.make_node()
        self.start_rich(self.owner)
        self.collateral = self.make_collateral(self.owner)

    def start_masternode(self):
        """With a new key. It is announced, but does not run."""
        txid, index = self.collateral
        entry = f"mn1 127.0.0.1:{self.owner.port} {self.owner.rpc.createmasternodekey()} {txid} {index}\n"
        (self.owner.chain_directory / "masternode.conf").write_text(entry)
        self.owner.restart()
        if others := [node for node in self.nodes if node is not self.owner]:
            self.connect(self.owner, *others)
        self.assertEqual(self.owner.rpc.startmasternode("many", "false")["detail"][0]["error"], "")

    def join(self):
        node = self.make_node()
        node.clock = self.owner.clock
        node.start()
        self.connect(node, self.owner)
        return node

    def ask(self):
        """Returns the hash to vote for."""
        rpc = self.owner.rpc
        fee = rpc.preparecommunityproposal(*QUESTION)
        self.owner.mine_chain(2, self.owner.clock + 2 * MINING_STEP)
        with self.assertRaisesRegex(RpcError, "Collateral requires at least 3 confirmations - 2 confirmations"):
            rpc.submitcommunityproposal(*QUESTION, fee)
        self.owner.mine_chain(1, self.owner.clock + MINING_STEP)
        question = rpc.submitcommunityproposal(*QUESTION, fee)
        self.assertEqual(rpc.submitcommunityproposal(*QUESTION, fee), question)
        with self.assertRaisesRegex(RpcError, "It is known already"):  # nobody pays for it twice
            rpc.preparecommunityproposal(*QUESTION)
        return question

    def votes(self, node):
        return [(shown["Name"], shown["Yeas"], shown["Nays"]) for shown in node.rpc.getcommunityinfo()]

    def test_is_cast_on_one_node_and_counted_on_another(self):
        watcher = self.join()
        self.start_masternode()
        question = self.ask()
        watcher.set_clock(self.owner.clock)
        watcher.wait_until(lambda: self.votes(watcher) == [("tea", 0, 0)])

        voted = self.owner.rpc.mncommunityvote("alias", question, "yes", "mn1")
        self.assertEqual(voted["detail"], [{"node": "mn1", "result": "success", "error": ""}])
        watcher.wait_until(lambda: self.votes(watcher) == [("tea", 1, 0)])
        vote = watcher.rpc.getcommunityproposalvotes("tea")[0]
        self.assertEqual((vote["mnId"], vote["Vote"], vote["fValid"]), (self.collateral[0], "YES", True))
        voted = self.owner.rpc.mncommunityvote("many", question, "no")
        self.assertIn("time between votes is too soon", voted["detail"][0]["error"])

        # Whoever comes after the masternode has changed its key hears nothing of the old vote, until there is a new one.
        self.pass_time_until(lambda: self.owner.clock > vote["nTime"] + 70 * MINUTE)
        late = self.join()
        self.start_masternode()
        late.finish_sync()
        late.wait_until(lambda: self.votes(late) == [("tea", 0, 0)])
        for node in self.nodes:
            node.set_clock(late.clock)
        self.assertEqual(self.owner.rpc.mncommunityvote("many", question, "yes")["detail"][0]["error"], "")
        for node in self.nodes:
            node.wait_until(lambda: self.votes(node) == [("tea", 1, 0)])
            self.assertEqual({peer["banscore"] for peer in node.rpc.getpeerinfo()}, {0})

        late.restart()
        self.assertEqual(self.votes(late), [("tea", 1, 0)])


if __name__ == "__main__":
    unittest.main()
