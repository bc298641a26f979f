"""The community's money: people ask for it, masternodes vote, and blocks pay."""

import unittest

from support.masternode_nodes import COLLATERAL, MasternodeTest
from support.nodes import make_blocks
from support.test_keys import MINER_SECRET, SPORK_SECRET

MASTERNODES = 7
IMPORTED = 240
SUPERBLOCK = 288
BLOCK_SECONDS = 130
SPORKS = (
    "SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT",
    "SPORK_9_MASTERNODE_BUDGET_ENFORCEMENT",
    "SPORK_13_ENABLE_SUPERBLOCKS",
)


class BudgetTest(MasternodeTest):
    """The owner of seven masternodes, who stakes all blocks, and others who follow them."""

    def setUp(self):
        super().setUp()
        self.blocks = make_blocks(IMPORTED)
        self.owner = self.make_node(f"sporkkey={SPORK_SECRET}", "budgetvotemode=suggest", "keypool=10")
        self.owner.import_blocks(self.blocks)
        self.owner.rpc.importprivkey(MINER_SECRET)
        self.running = [self.owner]
        self.set_clocks(self.blocks[-1].time)
        for spork in SPORKS:
            self.assertEqual(self.owner.rpc.spork(spork, 1), "success")

    def set_clocks(self, seconds):
        for node in self.running:
            node.set_clock(seconds)

    def join(self, node):
        node.clock = self.owner.clock
        node.start()
        self.running.append(node)
        self.connect(node, self.owner)

    def finish_sync(self, node):
        node.finish_sync()
        self.set_clocks(node.clock)

    def wait_for_agreement(self):
        for node in self.running:
            node.wait_until(lambda: node.rpc.getbestblockhash() == self.owner.rpc.getbestblockhash())

    def grow_to(self, height):
        rpc = self.owner.rpc
        while (count := rpc.getblockcount()) < height:
            self.set_clocks(self.owner.clock + BLOCK_SECONDS)
            self.owner.wait_until(lambda: rpc.getblockcount() > count)
            self.wait_for_agreement()

    def start_masternodes(self, *others):
        """One runs; the others are no more than announced, which only those hear who are there."""
        rpc = self.owner.rpc
        keys = [rpc.createmasternodekey() for _ in range(MASTERNODES)]
        masternode = self.make_node("masternode=1", f"masternodeprivkey={keys[0]}", "keypool=10")
        with open(masternode.directory / "varnex.conf", "a") as settings:
            settings.write(f"masternodeaddr=127.0.0.1:{masternode.port}\n")
        for node in masternode, *others:
            self.join(node)
            self.finish_sync(node)
        self.finish_sync(self.owner)

        payments = {rpc.getnewaddress(): COLLATERAL for _ in range(MASTERNODES)}
        txid = rpc.sendmany("", payments)
        self.grow_to(rpc.getblockcount() + 16)
        outputs = [output["outputidx"] for output in rpc.getmasternodeoutputs() if output["txhash"] == txid]
        self.assertEqual(len(outputs), MASTERNODES)
        lines = [
            f"mn{n} 127.0.0.1:{masternode.port + n} {key} {txid} {index}\n"
            for n, (key, index) in enumerate(zip(keys, outputs))
        ]
        (self.owner.chain_directory / "masternode.conf").write_text("".join(lines))
        self.owner.restart()
        for node in masternode, *others:
            self.connect(node, self.owner)
        self.finish_sync(self.owner)
        self.announce_masternodes()
        return masternode

    def announce_masternodes(self):
        started = self.owner.rpc.startmasternode("many", "false")
        self.assertEqual([entry["error"] for entry in started["detail"]], [""] * MASTERNODES)


class Budgets(BudgetTest):
    def propose(self, payments):
        """Asks for one payment to each address, in coins. Returns the hashes."""
        rpc = self.owner.rpc
        asked = [
            (f"idea {n}", f"https://example.org/{n}", 1, SUPERBLOCK, address, coins)
            for n, (address, coins) in enumerate(payments.items())
        ]
        fees = [rpc.preparebudget(*proposal) for proposal in asked]
        self.grow_to(rpc.getblockcount() + 3)
        hashes = [rpc.submitbudget(*proposal, fee) for proposal, fee in zip(asked, fees)]
        # Whoever is not sure whether it has worked asks again. A fee may also have been paid before such a text was
        # refused.
        again = [rpc.submitbudget(f"{name}%", *others, fee) for (name, *others), fee in zip(asked, fees)]
        self.assertEqual(again, hashes)
        return hashes

    def payment_of(self, node, height):
        """The address and the coins that the block pays beside its maker and a masternode."""
        stake = node.rpc.getrawtransaction(node.rpc.getblock(node.rpc.getblockhash(height))["tx"][1], 1)
        output = stake["vout"][-1]
        return output["scriptPubKey"]["addresses"][0], output["value"]

    def test_two_proposals_go_their_whole_way(self):
        watcher = self.make_node("keypool=10")
        masternode = self.start_masternodes(watcher)
        rpc = self.owner.rpc
        self.assertEqual(rpc.getnextsuperblock(), SUPERBLOCK)
        payments = {watcher.rpc.getnewaddress(): coins for coins in (100, 250)}
        hashes = self.propose(payments)
        for proposal in hashes:
            voted = rpc.mnbudgetvote("many", proposal, "yes")
            self.assertEqual(voted["overall"], f"Voted successfully {MASTERNODES} time(s) and failed 0 time(s).")
        for node in masternode, watcher:
            node.wait_until(lambda: [p["Yeas"] for p in node.rpc.getbudgetinfo()] == [MASTERNODES] * 2)

        # The owner's node fixes what will be paid. The masternode that runs agrees by itself.
        self.grow_to(SUPERBLOCK - 4)
        masternode.wait_until(lambda: masternode.rpc.mnfinalbudget("show"))
        final = masternode.rpc.mnfinalbudget("show")["main"]
        self.assertEqual((final["BlockStart"], final["BlockEnd"], final["Status"]), (SUPERBLOCK, SUPERBLOCK + 1, "OK"))

        def votes(node):
            node.rpc.checkbudgets()
            return node.rpc.mnfinalbudget("show")["main"]["VoteCount"]

        masternode.wait_until(lambda: votes(masternode) == 1)
        self.owner.wait_until(lambda: votes(self.owner) == 1)
        voted = rpc.mnfinalbudget("vote-many", final["Hash"])
        self.assertEqual(voted["overall"], f"Voted successfully {MASTERNODES - 1} time(s) and failed 1 time(s).")

        # Others come late, or are gone between the payments.
        late = self.make_node("keypool=10")
        self.join(late)
        self.announce_masternodes()
        late.wait_until(lambda: len(late.rpc.listmasternodes()) == MASTERNODES)
        self.finish_sync(late)
        late.wait_until(lambda: votes(late) == MASTERNODES)
        self.grow_to(SUPERBLOCK)
        watcher.restart()
        self.connect(watcher, self.owner)
        self.grow_to(SUPERBLOCK + 2)
        paid = dict(self.payment_of(late, height) for height in (SUPERBLOCK, SUPERBLOCK + 1))
        self.assertEqual(paid, payments)

        # A superblock is as good the second time.
        tip, superblock = late.rpc.getbestblockhash(), late.rpc.getblockhash(SUPERBLOCK)
        late.rpc.invalidateblock(superblock)
        self.assertEqual(late.rpc.getblockcount(), SUPERBLOCK - 1)
        late.rpc.reconsiderblock(superblock)
        late.wait_until(lambda: late.rpc.getbestblockhash() == tip)
        for node in self.running:
            self.assertEqual([peer["banscore"] for peer in node.rpc.getpeerinfo() if peer["banscore"]], [])

        # Were all nodes to load the chain anew, nobody else would have the votes.
        watcher.restart("-resync")
        self.assertEqual(watcher.rpc.getblockcount(), 0)
        for name in ("idea 0", "idea 1"):
            self.assertEqual(len(watcher.rpc.getbudgetvotes(name)), MASTERNODES)


    def burnt_fees(self, heights):
        """How often somebody has burnt 50 VRX in these blocks."""
        rpc = self.owner.rpc
        payments = (
            rpc.getrawtransaction(txid, 1)
            for height in heights
            for txid in rpc.getblock(rpc.getblockhash(height))["tx"]
        )
        return sum(
            output["value"] == 50 and output["scriptPubKey"]["type"] == "nulldata"
            for payment in payments
            for output in payment["vout"]
        )

    def test_votes_change_the_order_until_the_last_moment(self):
        """Meanwhile two nodes have no connection, and hear of nothing."""
        watcher, late = self.make_node("keypool=10"), self.make_node("keypool=10")
        self.start_masternodes(watcher, late)
        rpc = self.owner.rpc
        payments = {watcher.rpc.getnewaddress(): coins for coins in (100, 200, 300)}
        hashes = self.propose(payments)
        self.grow_to(SUPERBLOCK - 15)
        for node in watcher, late:
            node.rpc.disconnectnode(node.rpc.getpeerinfo()[0]["addr"])
            node.wait_until(lambda: not node.rpc.getpeerinfo())
            self.running.remove(node)

        # Each block the last one gets more votes than the others have.
        votes = {proposal: 0 for proposal in hashes}
        orders = []
        for wanted in 1, 2, 3, 4, 5, 6, 7, 7:
            favourite = min(votes, key=votes.get)
            for masternode in range(votes[favourite], wanted):
                rpc.mnbudgetvote("alias", favourite, "yes", f"mn{masternode}")
            votes[favourite] = wanted
            if wanted >= 3:
                self.grow_to(max(SUPERBLOCK - 8, rpc.getblockcount() + 1))
                orders.append([proposal["Hash"] for proposal in rpc.getbudgetprojection()])
        self.assertGreater(len(set(map(tuple, orders))), 2)
        self.assertEqual(self.burnt_fees(range(SUPERBLOCK - 8, SUPERBLOCK - 2)), 1)
        final = rpc.mnfinalbudget("show")["main"]
        rpc.mnfinalbudget("vote-many", final["Hash"])

        watcher.set_clock(self.owner.clock)
        self.connect(watcher, self.owner)
        self.running.append(watcher)
        self.grow_to(SUPERBLOCK + 3)
        paid = dict(self.payment_of(watcher, height) for height in range(SUPERBLOCK, SUPERBLOCK + 3))
        self.assertEqual(paid, payments)

        # Who comes back later refuses the superblocks, until he hears of the votes.
        late.set_clock(self.owner.clock)
        late.rpc.addnode(f"127.0.0.1:{self.owner.port}", "onetry")
        late.wait_until(lambda: late.rpc.getblockcount() == SUPERBLOCK - 1)
        for height in range(SUPERBLOCK + 4, SUPERBLOCK + 7):
            late.set_clock(self.owner.clock + BLOCK_SECONDS)
            self.grow_to(height)
            late.wait_until(lambda: any(budget["VoteCount"] for budget in late.rpc.mnfinalbudget("show").values()))
        late.wait_until(lambda: late.rpc.getblockcount() == height)


class NoMasternodes(MasternodeTest):
    def test_nobody_takes_the_money_for_himself(self):
        """A node that finds no masternode starts over to look for them, again and again."""
        blocks = make_blocks(SUPERBLOCK)
        greedy = make_blocks(SUPERBLOCK, more=4000)[-1]
        node, peer = self.make_node("keypool=10"), self.make_node("keypool=10")
        for each in node, peer:
            each.import_blocks(blocks[:-1])
            each.set_clock(blocks[-1].time)
        self.connect(node, peer)
        node.finish_sync()
        node.set_clock(node.clock + 5)
        node.wait_until(lambda: node.rpc.mnsync("status")["RequestedMasternodeAssets"] < 999)
        self.assertEqual(node.rpc.submitblock(greedy.data.hex()), "inconclusive")
        self.assertIsNone(node.rpc.submitblock(blocks[-1].data.hex()))


if __name__ == "__main__":
    unittest.main()
