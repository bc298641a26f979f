"""Masternodes: an owner locks 25,000 coins, and a node without them serves in his name."""

import stat
import unittest

from support.masternode_nodes import COLLATERAL, MINUTE, MasternodeTest
from support.masternodes import payments_file
from support.nodes import MESSAGE_START, MINING_STEP, RpcError
from support.test_keys import ALERT_SECRET


class Owner(MasternodeTest):
    def test_runs_a_masternode_from_a_cold_wallet(self):
        cold = self.make_node()
        self.start_rich(cold, 100)
        txid, index = self.make_collateral(cold)
        key = cold.rpc.createmasternodekey()

        hot = self.make_node("masternode=1", f"masternodeprivkey={key}", "disablewallet=1")
        with open(hot.directory / "varnex.conf", "a") as settings:
            settings.write(f"masternodeaddr=127.0.0.1:{hot.port}\n")
        entry = f"mn1 127.0.0.1:{hot.port} {key} {txid} {index}"
        (cold.chain_directory / "masternode.conf").write_text(f"# My masternodes\r\n{entry}\r\n")
        cold.restart()
        collateral = {"txid": txid, "vout": index}
        self.assertEqual(cold.rpc.listlockunspent(), [collateral])

        watcher = self.make_node()
        nodes = cold, hot, watcher
        for node in hot, watcher:
            node.clock = cold.clock
            node.start()
        self.connect(hot, cold)
        self.connect(watcher, cold, hot)
        self.assertEqual(cold.rpc.listmasternodeconf()[0]["status"], "MISSING")
        started = cold.rpc.startmasternode("alias", "false", "mn1")
        self.assertEqual(started["detail"], [{"alias": "mn1", "result": "successful"}])
        cold.wait_until(lambda: self.have_status(["ACTIVE"], *nodes))
        self.assertEqual(hot.rpc.getmasternodestatus()["message"], "Masternode successfully started")

        # Its pings keep it alive.
        self.pass_time_until(lambda: self.have_status(["ENABLED"], *nodes))
        listed = watcher.rpc.listmasternodes()[0]
        self.assertEqual((listed["rank"], listed["txhash"], listed["outidx"]), (1, txid, index))

        # Nobody can spend the collateral by mistake.
        self.assertRaisesRegex(RpcError, "A masternode runs on this output", cold.rpc.lockunspent, True, [collateral])
        cold.rpc.lockunspent(True)
        self.assertEqual(cold.rpc.listlockunspent(), [collateral])
        self.assertNotIn(txid, [coin["txid"] for coin in cold.rpc.listunspent() if coin["amount"] == COLLATERAL])

        # Once it knows all, it votes for whom the tenth block from now will pay: itself.
        self.pass_time_until(lambda: hot.rpc.mnsync("status")["RequestedMasternodeAssets"] == 999)
        self.mine_for_all(cold, 1)
        winner = {"nHeight": cold.rpc.getblockcount() + 10, "winner": {"address": listed["addr"], "nVotes": 1}}
        for node in nodes:
            node.wait_until(lambda: winner in node.rpc.getmasternodewinners())
        self.mine_for_all(cold, 10)
        mined = cold.rpc.getblock(cold.rpc.getbestblockhash())
        outputs = cold.rpc.getrawtransaction(mined["tx"][0], 1)["vout"]
        self.assertEqual([output["scriptPubKey"]["addresses"] for output in outputs[1:]], [[listed["addr"]]])

        # All of that outlasts a restart.
        for node in nodes:
            node.restart()
            self.assertTrue(self.have_status(["ENABLED"], node))
            self.assertIn(winner, node.rpc.getmasternodewinners())
            self.connect(node, *(other for other in nodes if other is not node))
        self.assertEqual(hot.rpc.getmasternodestatus()["status"], 4)
        self.assertEqual(cold.rpc.listlockunspent(), [collateral])
        self.pass_time_until(lambda: watcher.rpc.listmasternodes()[0]["lastseen"] > listed["lastseen"] + 10 * MINUTE)

        # Without them it is forgotten, and the coins are free.
        hot.stop()
        # Its last ping may have reached one of them alone.
        self.pass_time_until(lambda: self.have_status(["EXPIRED"], cold))
        self.pass_time_until(lambda: self.have_status([], cold, watcher))
        cold.rpc.lockunspent(True, [collateral])
        self.assertEqual(cold.rpc.listlockunspent(), [])

        # The key has gone nowhere.
        self.assertEqual(cold.rpc.listmasternodeconf()[0]["privateKey"], "hidden")
        for path in cold.chain_directory / "masternode.conf", hot.directory / "varnex.conf":
            self.assertEqual(stat.S_IMODE(path.stat().st_mode), 0o600, path)
        for node in nodes:
            self.assertNotIn(key, node.log() + node.output() + node.errors())

    def test_runs_a_masternode_on_the_node_that_has_the_coins(self):
        node = self.make_node("masternode=1", f"masternodeprivkey={ALERT_SECRET}")
        with open(node.directory / "varnex.conf", "a") as settings:
            settings.write(f"masternodeaddr=127.0.0.1:{node.port}\n")
        self.start_rich(node)
        self.assertIn("Could not find suitable coins!", node.rpc.startmasternode("local", "false"))
        txid = node.rpc.sendtoaddress(node.rpc.getnewaddress(), COLLATERAL)
        node.mine_chain(1, node.clock + MINING_STEP)
        self.assertEqual(
            node.rpc.startmasternode("local", "false"), "Masternode input must have at least 15 confirmations"
        )
        self.assertEqual([coin["txid"] for coin in node.rpc.listlockunspent()], [txid])
        node.mine_chain(14, node.clock + 14 * MINING_STEP)
        self.assertEqual(node.rpc.startmasternode("local", "false"), "Masternode successfully started")
        node.restart()
        self.assertEqual([coin["txid"] for coin in node.rpc.listlockunspent()], [txid])
        self.assertEqual(node.rpc.getmasternodestatus()["txhash"], txid)


class Payments(MasternodeTest):
    def test_go_on_with_the_votes_of_the_last_run(self):
        node = self.start_node()
        addresses = [node.rpc.getnewaddress() for _ in range(2)]
        decoded = [node.rpc.decoderawtransaction(node.rpc.createrawtransaction([], {name: 1})) for name in addresses]
        payees = [bytes.fromhex(tx["vout"][0]["scriptPubKey"]["hex"]) for tx in decoded]
        node.stop()
        votes = [(bytes([voter]) * 32, 0, 1, payee, bytes(65)) for voter, payee in enumerate(payees)]
        (node.chain_directory / "mnpayments.dat").write_bytes(payments_file(MESSAGE_START, votes))
        node.start()
        (winner,) = [entry["winner"] for entry in node.rpc.getmasternodewinners() if entry["nHeight"] == 1]
        self.assertEqual(winner, [{"address": address, "nVotes": 1} for address in addresses])


class Settings(MasternodeTest):
    def test_that_leave_out_masternodes_let_no_coin_stake(self):
        """Everybody would refuse the blocks, which pay no masternode. The regression-test network has none at first."""
        node = self.make_node().start("-regtest=0", "-testnet", "-litemode", "-connect=127.0.0.1:1")
        self.assertFalse(node.rpc.getstakingstatus()["mnsync"])

    def test_that_cannot_work_end_the_start(self):
        key = f"-masternodeprivkey={ALERT_SECRET}"
        node = self.make_node()
        for options, message in [
            (["-masternode"], "You must specify a masternodeprivkey in the configuration. Please see documentation for help."),
            (["-masternode", "-masternodeprivkey=x"], "Invalid masternodeprivkey. Please see documenation."),
            (["-masternode", key, "-masternodeaddr=nowhere"], "Invalid -masternodeaddr address: nowhere"),
            (
                ["-masternode", key, "-masternodeaddr=1.2.3.4:5003"],
                "Invalid -masternodeaddr address: Invalid port 5003: only masternodes of the main network listen there",
            ),
            (["-masternode", key, "-litemode=1"], "You can not start a masternode in litemode"),
            (
                ["-masternode", key, "-txindex=0"],
                "Enabling Masternode support requires turning on transaction indexing.Please add txindex=1 to your "
                "configuration and start with -reindex",
            ),
        ]:
            with self.subTest(options=options):
                node.launch(*options)
                self.assertEqual(node.wait_for_end(), 1)
                self.assertIn(f"Error: {message}\n", node.errors())

        (node.chain_directory / "masternode.conf").write_text(f"mn1 1.2.3.4:25003 {ALERT_SECRET} 0\n")
        node.launch()
        self.assertEqual(node.wait_for_end(), 1)
        self.assertEqual(
            node.errors(),
            "Error reading masternode configuration file: Could not parse masternode.conf\nLine: 1\n",
        )


if __name__ == "__main__":
    unittest.main()
