"""What happens to masternodes when lines, nodes and power fail, and when an owner means harm."""

import os
import shutil
import struct
import unittest

from support.masternode_nodes import MINUTE, MasternodeTest
from support.peers import Peer


class Troubles(MasternodeTest):
    def start_network(self, owner, *nodes):
        """Every other node is connected to the owner's."""
        for node in nodes:
            node.clock = owner.clock
            node.start()
            self.connect(node, owner)

    def is_enabled_on(self, *nodes):
        return self.have_status(["ENABLED"], *nodes)

    def test_a_server_hears_late_that_it_was_started(self):
        """Also the one whose line was down for a moment: it knows the list, and does not ask for it again."""
        owner, watcher = self.make_node(), self.make_node()
        self.start_rich(owner, 30)
        hosts = first, offline, off = self.start_masternodes(owner, 3)
        self.start_network(owner, watcher, first, offline)
        owner.rpc.startmasternode("alias", "false", "mn0")
        self.pass_time_until(lambda: self.have_status(["ENABLED"], owner, watcher, first, offline))
        self.pass_time_until(lambda: offline.rpc.mnsync("status")["RequestedMasternodeAssets"] == 999)
        offline.rpc.disconnectnode(f"127.0.0.1:{owner.port}")
        owner.wait_until(lambda: len(owner.rpc.getpeerinfo()) == 2)
        for alias in "mn1", "mn2":
            owner.rpc.startmasternode("alias", "false", alias)
        watcher.wait_until(lambda: len(watcher.rpc.listmasternodes()) == 3)
        self.assertTrue(self.have_status(["ENABLED"], offline))

        self.start_network(owner, off)
        self.connect(offline, watcher)
        self.pass_time_until(lambda: self.have_status(["ENABLED"] * 3, owner, watcher, *hosts))

    def test_an_owner_shows_each_half_of_the_network_another_key(self):
        """What he signs with either reaches both halves. Nobody is to blame for passing it on."""
        left, right, watcher = self.make_node(), self.make_node(), self.make_node()
        self.start_rich(left, 30)
        (host,) = self.start_masternodes(left, 1)
        left.stop()
        shutil.copytree(left.chain_directory, right.chain_directory)
        config = right.chain_directory / "masternode.conf"
        text = config.read_text()
        left.start()
        config.write_text(text.replace(text.split()[2], left.rpc.createmasternodekey()))
        right.clock = left.clock
        right.start()
        self.start_network(left, host)
        self.start_network(right, watcher)
        for owner in left, right:
            owner.rpc.startmasternode("all", "false")
        watcher.wait_until(lambda: self.have_status(["ACTIVE"], *self.nodes))

        self.connect(left, right, watcher)
        self.connect(host, right, watcher)
        self.pass_time_until(lambda: self.is_enabled_on(left, host))
        self.mine_for_all(left, 20)
        self.assertTrue(self.have_status(["ACTIVE"], right, watcher))
        for node in self.nodes:
            # With a clock that runs so fast, a connection may seem to have been mute for too long.
            self.assertEqual({peer["banscore"] for peer in node.rpc.getpeerinfo()}, {0})
            self.assertEqual(node.rpc.listbanned(), [])

        # Once the other key has been silent for two hours, all know the same.
        self.pass_time_until(lambda: self.is_enabled_on(*self.nodes))

    def test_a_node_misses_a_new_key(self):
        """It learns it from its peer, though a stranger sends forged pings all the time."""
        owner, watcher = self.make_node(), self.make_node()
        self.start_rich(owner, 30)
        (host,) = self.start_masternodes(owner, 1)
        self.start_network(owner, host, watcher)
        owner.rpc.startmasternode("all", "false")
        self.pass_time_until(lambda: self.is_enabled_on(*self.nodes))

        watcher.rpc.disconnectnode(f"127.0.0.1:{owner.port}")
        watcher.wait_until(lambda: not watcher.rpc.getpeerinfo())
        config = owner.chain_directory / "masternode.conf"
        old_key = config.read_text().split()[2]
        new_key = owner.rpc.createmasternodekey()
        for node, path in (owner, config), (host, host.directory / "varnex.conf"):
            path.write_text(path.read_text().replace(old_key, new_key))
            node.restart()
        self.connect(host, owner)
        owner.rpc.startmasternode("all", "false")
        self.pass_time_until(lambda: self.is_enabled_on(owner, host))

        self.connect(watcher, owner)
        stranger = Peer(watcher.port).shake_hands()
        self.addCleanup(stranger.close)
        start = watcher.clock

        def learns():
            stranger.send("mnp", self.forge_ping(watcher))
            stranger.wait_until_handled()
            return watcher.rpc.listmasternodes()[0]["lastseen"] > start

        self.pass_time_until(learns)
        self.assertLessEqual(watcher.clock, start + 30 * MINUTE)
        self.assertEqual({peer["banscore"] for peer in watcher.rpc.getpeerinfo()}, {0})

    def forge_ping(self, node):
        listed = node.rpc.listmasternodes()[0]
        vin = bytes.fromhex(listed["txhash"])[::-1] + struct.pack("<I", listed["outidx"]) + b"\0" + b"\xff" * 4
        block = bytes.fromhex(node.rpc.getbestblockhash())[::-1]
        return vin + block + struct.pack("<q", node.clock) + b"\x41\x1f" + os.urandom(64)

    def test_an_owner_gives_two_masternodes_the_same_key(self):
        """The server would serve for one of them alone."""
        owner, watcher = self.make_node(), self.make_node()
        self.start_rich(owner, 30)
        self.start_masternodes(owner, 2)
        config = owner.chain_directory / "masternode.conf"
        first, second = config.read_text().splitlines()
        config.write_text(f"{first}\n{second.replace(second.split()[2], first.split()[2])}\n")
        owner.restart()
        self.start_network(owner, watcher)
        started = owner.rpc.startmasternode("all", "false")["detail"]
        self.assertEqual([entry["result"] for entry in started], ["success", "failed"])
        self.assertIn("has this key. Each needs its own.", started[1]["error"])

        # With another line, the server may leave the first one.
        config.write_text(config.read_text().splitlines()[1])
        owner.restart()
        self.connect(owner, watcher)
        self.assertEqual(owner.rpc.startmasternode("all", "false")["detail"][0]["error"], "")

    def test_servers_and_wallet_lose_their_power_together(self):
        """After hours: what they wrote down when they began is too old by then."""
        owner = self.make_node()
        self.start_rich(owner, 30)
        hosts = self.start_masternodes(owner, 2)
        self.start_network(owner, *hosts)
        owner.rpc.startmasternode("all", "false")
        self.pass_time_until(lambda: self.have_status(["ENABLED"] * 2, *self.nodes))
        end = owner.clock + 150 * MINUTE
        self.pass_time_until(lambda: owner.clock > end)
        for node in self.nodes:
            node.kill()
        owner.start()
        self.start_network(owner, *hosts)
        self.pass_time_until(lambda: self.have_status(["ENABLED"] * 2, *self.nodes))
        self.assertLess(owner.clock, end + 20 * MINUTE)

    def test_a_collateral_moves_into_a_later_block(self):
        """The other half of the network has never seen it, and has the longer chain. Nobody lists the masternode then,
        until its owner starts it again."""
        owner, other = self.make_node(), self.make_node()
        self.start_rich(owner, 30)
        other.clock = owner.clock
        other.start()
        self.connect(other, owner)
        other.rpc.disconnectnode(f"127.0.0.1:{owner.port}")
        (host,) = self.start_masternodes(owner, 1)
        self.start_network(owner, host)
        owner.rpc.startmasternode("all", "false")
        self.pass_time_until(lambda: self.is_enabled_on(owner, host))

        other.mine_chain(20, other.clock)
        other.set_clock(owner.clock)
        self.connect(other, owner, host)
        self.assertTrue(self.is_enabled_on(owner, host))
        self.mine_for_all(owner, 16)
        self.pass_time_until(lambda: self.have_status([], *self.nodes))
        waiting = "Hot node, waiting for remote activation."
        self.pass_time_until(lambda: waiting in host.log()[-1000:])
        owner.rpc.startmasternode("all", "false")
        self.pass_time_until(lambda: self.is_enabled_on(*self.nodes))


if __name__ == "__main__":
    unittest.main()
