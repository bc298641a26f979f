"""The masternode page: what a person starts there, every node sees."""

import unittest

from support.masternode_nodes import MasternodeTest
from support.windows import BOX, Windows

PASSPHRASE = "correct horse"
MINE = "tableWidgetMyMasternodes"
ALL = "tableWidgetMasternodes"
FIRST = "Köln"


class Page(MasternodeTest):
    def test_starts_masternodes(self):
        owner = self.make_node("staking=0", kind=Windows)
        self.start_rich(owner, 40)
        txid, index = self.make_collateral(owner)
        key = owner.rpc.createmasternodekey()
        server = self.make_node("masternode=1", f"masternodeprivkey={key}", "disablewallet=1")
        with open(server.directory / "varnex.conf", "a") as settings:
            settings.write(f"masternodeaddr=127.0.0.1:{server.port}\n")
        place = f"127.0.0.1:{server.port}"
        (owner.chain_directory / "masternode.conf").write_text(
            f"{FIRST} {place} {key} {txid} {index}\nmn2 {place} {key} {txid} 77\n", encoding="utf-8"
        )
        owner.rpc.encryptwallet(PASSPHRASE)
        owner.wait_for_end()
        owner.start()
        server.clock = owner.clock
        server.start()
        self.connect(server, owner)

        def statuses():
            return [(row[0], row[3]) for row in owner.read(MINE)]

        def order(button, question):
            owner.click(button)
            owner.wait_for(BOX, question)
            owner.click("Yes")

        def unlock():
            owner.type("passEdit1", PASSPHRASE)
            owner.click("OK")

        owner.click("Masternodes")
        owner.wait_until(lambda: statuses() == [(FIRST, "MISSING"), ("mn2", "MISSING")])
        owner.click("Start MISSING")
        owner.wait_for(BOX, "until masternode list is synced")
        owner.click("OK")

        self.assertFalse(owner.read("startButton", "enabled"))
        owner.click(FIRST)
        order("startButton", f"start masternode {FIRST}")
        unlock()
        owner.wait_for(BOX, f"Alias: {FIRST}<br>Successfully started masternode")
        owner.click("OK")
        owner.wait_until(lambda: statuses() == [(FIRST, "PRE_ENABLED"), ("mn2", "MISSING")])
        owner.wait_until(lambda: self.have_status(["ACTIVE"], owner, server))

        order("Start all", "ALL masternodes")
        owner.wait_for(BOX, "Successfully started 1 masternodes, failed to start 1, total 2\nFailed to start mn2. Error: ")
        owner.click("OK")
        self.assertEqual(owner.rpc.getwalletinfo()["unlocked_until"], 0)

        self.pass_time_until(lambda: self.have_status(["ENABLED"], owner, server))
        owner.click("Update status")
        owner.wait_until(lambda: statuses()[0] == (FIRST, "ENABLED"))
        owner.click("All Masternodes")
        owner.wait_until(lambda: [row[0:3:2] for row in owner.read(ALL) or []] == [[place, "ENABLED"]])
        self.assertEqual(owner.complaints(), [])

    def test_tells_of_many_failures_in_a_box_that_fits_the_screen(self):
        owner = self.make_node("staking=0", kind=Windows)
        owner.chain_directory.mkdir()
        lines = [f"mn{i} 127.0.0.1:{i} KEY {i:064x} 0\n" for i in range(1, 41)]
        (owner.chain_directory / "masternode.conf").write_text("".join(lines))
        owner.start()
        owner.click("Masternodes")
        owner.click("Start all")
        owner.click("Yes")
        owner.wait_for(BOX, "Successfully started 0 masternodes, failed to start 40, total 40$")
        owner.click("Show Details...")
        owner.wait_for("QTextEdit", "Failed to start mn40. Error: ")
        self.assertEqual(owner.ask("faults"), [])


if __name__ == "__main__":
    unittest.main()
