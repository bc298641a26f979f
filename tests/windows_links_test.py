"""Whoever opens a payment link finds the payment filled in, in the wallet that is open or that opens then."""

import unittest

from support.windows import BOX, Windows, WindowsTest

ADDRESS = "2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf"
LINK = f"varnex:{ADDRESS}?amount=1.5&label="


class Links(WindowsTest):
    def open_beside(self, wallet, *links):
        """As the desktop does: the program starts once more. Returns that run."""
        again = self.make_node(kind=Windows)
        again.directory, again.chain_directory = wallet.directory, wallet.chain_directory
        return again.launch(*links)

    def assert_opens(self, wallet, label, *options):
        again = self.open_beside(wallet, *options, LINK + label)
        self.assertEqual(again.wait_for_end(), 0)
        self.assertEqual(again.errors(), "")
        self.assert_is_filled_in(wallet, label)

    def assert_is_filled_in(self, wallet, label):
        wallet.wait_for("addAsLabel", f"^{label}$")
        self.assertEqual(wallet.read("payTo"), ADDRESS)
        self.assertEqual(wallet.read("payAmount", "value"), 150_000_000)
        wallet.click("Clear All")

    def test_open_in_the_wallet_that_runs(self):
        wallet = self.start_windows()
        wallet.wait_for("MertuneGUI")
        self.assert_opens(wallet, "shop")
        self.assert_opens(wallet, "shortcut", f"-datadir={wallet.directory}/../{wallet.directory.name}")

        second = self.open_beside(wallet)  # by accident
        second.wait_until(second.titles)
        self.assert_opens(wallet, "beside")
        second.interrupt()
        self.assertEqual(second.wait_for_end(), 1)
        self.assert_opens(wallet, "after")
        self.assertEqual(wallet.complaints(), [])

    def test_open_a_wallet(self):
        wallet = self.start_windows(LINK + "first")
        self.assert_is_filled_in(wallet, "first")
        wallet.kill()
        wallet.start(LINK + "again")
        self.assert_is_filled_in(wallet, "again")
        self.assert_opens(wallet, "later")

    def test_open_one_wallet_when_several_come_at_once(self):
        wallet = self.make_node(kind=Windows)
        runs = [self.open_beside(wallet, f"{LINK}{number}") for number in range(4)]
        wallet.wait_until(lambda: sum(run.process.poll() == 0 for run in runs) == 3)
        (opened,) = (run for run in runs if run.process.poll() is None)
        opened.wait_for("addAsLabel#4")
        self.assertEqual({opened.read(f"addAsLabel#{row}") for row in range(1, 5)}, {"0", "1", "2", "3"})

    def test_tell_what_is_wrong_with_them(self):
        """In a box, as there is no desktop to show a notice."""
        wallet = self.start_windows()
        wallet.wait_for("MertuneGUI")
        wrong = {f"varnex:{ADDRESS}?req-more=1": "cannot be parsed", "varnex:?r=" + "no%0A" * 999: "is invalid: no"}
        for link, text in wrong.items():
            self.assertEqual(self.open_beside(wallet, link).wait_for_end(), 0)
            wallet.wait_for(BOX, text)
            self.assertEqual(wallet.ask("faults"), [])
            wallet.click("OK")

    def test_are_typed_or_pasted(self):
        wallet = self.start_windows()
        wallet.wait_for("MertuneGUI")
        wallet.click("Open URI...")
        wallet.type("uriEdit", LINK + "typed")
        wallet.click("OK")
        self.assert_is_filled_in(wallet, "typed")


if __name__ == "__main__":
    unittest.main()
