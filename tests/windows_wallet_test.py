"""What the windows show of a wallet, while commands and blocks change it."""

import unittest

from support.nodes import make_blocks
from support.test_keys import MINER_SECRET
from support.windows import WindowsTest


class Payments(WindowsTest):
    def test_appear_by_themselves(self):
        blocks = make_blocks(120)
        wallet = self.start_windows("-staking=0")
        wallet.import_blocks(blocks)
        wallet.set_clock(blocks[-1].time + 125)

        def shown():
            return [row[3:5] for row in wallet.read("transactions")]

        wallet.rpc.importprivkey(MINER_SECRET, "rewards")
        wallet.wait_until(lambda: shown() == [["Mined", "rewards"]] * 120)
        wallet.rpc.sendtoaddress("2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf", 1.5)
        wallet.wait_until(lambda: ["Sent to", " (2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf)"] in shown())
        self.assertEqual(wallet.complaints(), [])


if __name__ == "__main__":
    unittest.main()
