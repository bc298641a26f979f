"""The network's switches: whoever holds the key sets them for all nodes."""

import stat
import unittest

from support.nodes import NodeTest
from support.test_keys import ALERT_SECRET, SPORK_SECRET

PAYMENTS = "SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT"
LIMIT = "SPORK_5_MAX_VALUE"


class Sporks(NodeTest):
    def test_hold_on_all_nodes_and_after_a_restart(self):
        holder, other = self.make_node(f"sporkkey={SPORK_SECRET}").start(), self.start_node()
        self.assertEqual(stat.S_IMODE((holder.directory / "varnex.conf").stat().st_mode), 0o600, "it holds the key")
        self.assertEqual(other.rpc.spork("show")[LIMIT], 1000)
        self.assertFalse(other.rpc.spork("active")[PAYMENTS])
        self.assertEqual(other.rpc.spork(PAYMENTS, 0), "failure")
        self.assertEqual(holder.rpc.spork("SPORK_1", 0), "Invalid spork name")
        self.assertEqual(holder.rpc.spork(PAYMENTS, 0), "success")

        # One was set before they met, the other one is after it.
        other.rpc.addnode(f"127.0.0.1:{holder.port}", "onetry")
        other.wait_until(lambda: other.rpc.spork("active")[PAYMENTS])
        self.assertEqual(holder.rpc.spork(LIMIT, 500), "success")
        other.wait_until(lambda: other.rpc.spork("show")[LIMIT] == 500)

        holder.stop()
        other.restart()
        holder.start()
        for node in (holder, other):
            self.assertTrue(node.rpc.spork("active")[PAYMENTS])
            self.assertEqual(node.rpc.spork("show")[LIMIT], 500)

    def test_are_set_with_the_right_key_alone(self):
        node = self.make_node()
        node.launch(f"-sporkkey={ALERT_SECRET}")
        self.assertEqual(node.wait_for_end(), 1)
        self.assertEqual(node.errors(), "Error: Unable to sign spork message, wrong key?\n")


class Synchronisation(NodeTest):
    def test_ends_with_a_single_peer(self):
        node, peer = self.start_node(), self.start_node()
        node.wait_until(lambda: node.rpc.mnsync("status")["RequestedMasternodeAssets"] == 1)
        self.assertFalse(node.rpc.getstakingstatus()["mnsync"])
        node.rpc.addnode(f"127.0.0.1:{peer.port}", "onetry")
        node.finish_sync()
        self.assertEqual(node.rpc.mnsync("reset"), "success")
        self.assertFalse(node.rpc.getstakingstatus()["mnsync"])
        node.finish_sync()


if __name__ == "__main__":
    unittest.main()
