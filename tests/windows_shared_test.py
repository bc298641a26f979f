"""Two people with varnex-qt share an address, and pay from it together."""

import time
import unittest

from support.windows import WindowsTest


class SharedAddress(WindowsTest):
    """Ann makes the address, Joe takes it in, and then it has 10 coins."""

    def setUp(self):
        super().setUp()
        self.ann = self.start_windows("-staking=0")
        self.joe = self.start_windows("-staking=0", f"-connect=127.0.0.1:{self.ann.port}")
        self.now = int(time.time())
        self.ann.mine_chain(20, self.now)
        self.owners = [self.ann.rpc.getnewaddress(), self.joe.rpc.getnewaddress()]
        joes_key = self.joe.rpc.validateaddress(self.owners[1])["pubkey"]

        self.ann.click("Multisignature creation...")
        self.ann.type("enterMSpinbox", "2")
        self.ann.type("multisigAddressLabel", "Together")
        self.ann.type("address#1", self.owners[0])
        self.ann.type("address#2", joes_key)
        self.ann.click("addMultisigButton")
        self.redeem = self.ann.wait_for("addMultisigStatus", "OP_CHECKMULTISIG$").splitlines()[-1]
        self.close(self.ann)
        self.address = self.ann.rpc.createmultisig(2, [self.owners[0], joes_key])["address"]
        self.ann.rpc.sendtoaddress(self.address, 10)
        self.mine()

        self.joe.click("Multisignature creation...")
        self.joe.type("multisigAddressLabel", "With Ann")
        self.joe.type("importRedeem", self.redeem)
        self.joe.click("importAddressButton")
        self.joe.wait_for("addMultisigStatus", f"^Multisignature address {self.address} has been added")
        self.close(self.joe)

    def close(self, wallet):
        """The next one is a new window."""
        self.assertTrue(wallet.ask("close", "MultisigDialog"))
        wallet.wait_until(lambda: wallet.read("MultisigDialog") is None)

    def mine(self):
        self.now += 125
        self.ann.mine_chain(1, self.now)
        self.joe.wait_until(lambda: self.joe.rpc.getbestblockhash() == self.ann.rpc.getbestblockhash())

    def make_payment(self, wallet, payee):
        """Of 1 coin. Returns it in hex, which nobody has signed."""
        wallet.click("Multisignature spending...")
        wallet.click("Coin Control")
        wallet.click("pushButtonSelectAll")
        wallet.click("OK")
        wallet.wait_for("labelQuantity_int", "^1$")
        wallet.type("destinationAddress", payee)
        wallet.type("destinationAmount", "1")
        wallet.click("createButton")
        wallet.wait_for("createButtonStatus", "successfully")
        wallet.click("Sign MultiSignature Tx")
        return wallet.read("transactionHex")

    def sign(self, wallet):
        """Returns what the window says."""
        wallet.click("signButton")
        return wallet.wait_for("signButtonStatus", ".")

    def commit(self, wallet, payee):
        wallet.click("commitButton")
        txid = wallet.wait_for("signButtonStatus", "successfully published").split()[-1]
        self.ann.wait_until(lambda: txid in self.ann.rpc.getrawmempool())
        self.mine()
        outputs = wallet.rpc.getrawtransaction(txid, 1)["vout"]
        paid = {output["scriptPubKey"]["addresses"][0]: output["value"] for output in outputs}
        self.assertEqual(paid.pop(payee), 1)
        self.assertEqual(list(paid), [self.address])

    def test_pays_what_both_have_signed(self):
        payee = self.start_node("-staking=0").rpc.getnewaddress()
        self.make_payment(self.ann, payee)
        half = self.sign(self.ann)
        self.assertIn(f"To {payee}: 1.00000000 tVRX", half)
        self.assertIn("Complete: false.", half)
        self.assertFalse(self.ann.read("commitButton", "enabled"))

        self.joe.click("Multisignature signing...")
        self.joe.type("transactionHex", half.split()[-1])
        whole = self.sign(self.joe)
        self.assertIn(f"To {payee}: 1.00000000 tVRX", whole)
        self.assertIn("Complete: true!", whole)
        self.commit(self.joe, payee)
        self.assertEqual(self.ann.complaints() + self.joe.complaints(), [])

    def test_pays_with_typed_keys(self):
        payee = self.joe.rpc.getnewaddress()
        self.make_payment(self.joe, payee)
        for number, owner in enumerate((self.ann, self.joe), 1):
            self.joe.click("addPrivKeyButton")
            self.joe.type(f"key#{number}", owner.rpc.dumpprivkey(self.owners[number - 1]))
        self.assertIn("Complete: true!", self.sign(self.joe))
        self.commit(self.joe, payee)
        self.assertEqual(self.joe.rpc.getbalance(), 1)


if __name__ == "__main__":
    unittest.main()
