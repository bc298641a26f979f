"""The tools of varnex-qt: what they show is what the node says to others."""

import time
import unittest

from support.windows import WindowsTest


class Console(WindowsTest):
    def enter(self, wallet, command):
        wallet.type("lineEdit", command)
        wallet.press("Return")

    def wait_for_answer(self, wallet, text):
        wallet.wait_until(lambda: text in (wallet.read("messagesWidget") or ""))

    def test_answers_as_varnex_cli(self):
        wallet = self.start_windows("-staking=0")
        wallet.mine_chain(3, int(time.time()))
        wallet.click("Debug console")
        self.enter(wallet, "getinfo")
        status, printed, _ = self.run_to_end("varnex-cli", f"-datadir={wallet.directory}", "getinfo")
        self.assertEqual(status, 0)
        self.wait_for_answer(wallet, printed.strip())
        wallet.press("Up")
        self.assertEqual(wallet.read("lineEdit"), "getinfo")
        self.assertEqual(wallet.complaints(), [])

    def test_imports_a_key_while_the_program_ends(self):
        miner = self.start_node("-staking=0")
        miner.mine_chain(60, int(time.time()))
        reward = miner.rpc.listtransactions("*", 1)[0]
        key = miner.rpc.dumpprivkey(reward["address"])
        wallet = self.start_windows("-staking=0", f"-connect=127.0.0.1:{miner.port}")
        wallet.wait_until(lambda: wallet.rpc.getblockcount() == 60)
        wallet.click("Debug console")
        self.enter(wallet, f"importprivkey {key}")
        wallet.interrupt()
        self.assertEqual(wallet.wait_for_end(), 0, wallet.errors())
        wallet.start("-staking=0")
        self.assertEqual([found["txid"] for found in wallet.rpc.listtransactions()], [reward["txid"]])

    def test_fills_the_window_without_a_wallet(self):
        node = self.start_windows("-disablewallet")
        self.assertEqual(node.titles(), ["Varnex Core - Node [regtest]"])
        node.wait_for("peerHeading", "^Select a peer")
        node.press("Alt+C")
        self.enter(node, "getblockcount")
        self.wait_for_answer(node, "0")
        node.press("Escape")
        self.enter(node, "getbalance")
        self.wait_for_answer(node, "Method not found (disabled) (code -32601)")
        node.click("labelConnectionsIcon")
        node.wait_for("peerHeading")
        node.click("Exit")
        self.assertEqual(node.wait_for_end(), 0, node.errors())
        self.assertEqual(node.complaints(), [])


class Signatures(WindowsTest):
    def test_prove_the_address_to_others(self):
        wallet = self.start_windows("-staking=0")
        address = wallet.rpc.getnewaddress()
        wallet.rpc.encryptwallet("secret")
        wallet.wait_for_end()
        wallet.start("-staking=0")

        wallet.click("Sign message...")
        wallet.type("addressIn_SM", address)
        wallet.type("messageIn_SM", "I owe you")
        wallet.press("Alt+M")
        wallet.wait_for("AskPassphraseDialog")
        wallet.press("Escape")
        wallet.wait_for("statusLabel_SM", "^Wallet unlock was cancelled.$")
        wallet.click("signMessageButton_SM")
        wallet.type("passEdit1", "secret")
        wallet.press("Return")
        wallet.wait_for("statusLabel_SM", "Message signed.")
        signature = wallet.read("signatureOut_SM")
        self.assertTrue(wallet.rpc.verifymessage(address, signature, "I owe you"))
        wallet.ask("close", "SignVerifyMessageDialog")

        wallet.click("Verify message...")
        wallet.type("addressIn_VM", address)
        wallet.type("messageIn_VM", "I owe you")
        wallet.type("signatureIn_VM", signature)
        wallet.press("Alt+M")
        wallet.wait_for("statusLabel_VM", "Message verified.")
        self.assertEqual(wallet.complaints(), [])


class MultiSend(WindowsTest):
    def test_is_set_for_the_wallet(self):
        wallet = self.start_windows("-staking=0")
        address = wallet.rpc.getnewaddress()
        wallet.click("MultiSend")
        wallet.type("multiSendPercentEdit", "30")
        wallet.type("multiSendAddressEdit", address)
        wallet.click("Add")
        wallet.wait_for("message", f"{address} - 30%")
        wallet.click("multiSendStakeCheckBox")
        wallet.click("Activate")
        wallet.wait_for("message", "^MultiSend activated$")
        switches, _, entries = wallet.rpc.multisend("print")
        self.assertTrue(switches["MultiSendStake Activated?"])
        self.assertFalse(switches["MultiSendMasternode Activated?"])
        self.assertEqual(entries, {"Address 0": address, "Percent": 30})
        self.assertEqual(wallet.complaints(), [])


class Bip38Tool(WindowsTest):
    def test_carries_a_key_with_its_money_to_another_wallet(self):
        old = self.start_windows("-staking=0")
        old.mine_chain(60, int(time.time()))
        reward = old.rpc.listtransactions("*", 1)[0]
        old.click("BIP38 tool")
        old.type("addressIn_ENC", reward["address"])
        old.type("passphraseIn_ENC", "a-phrase")
        old.click("encryptKeyButton_ENC")
        encrypted = old.wait_for("encryptedKeyOut_ENC", "^6P")

        new = self.start_windows("-staking=0", f"-connect=127.0.0.1:{old.port}")
        new.wait_until(lambda: new.rpc.getblockcount() == 60)
        new.click("BIP38 tool")
        new.click("BIP 38 Decrypt")
        new.type("encryptedKeyIn_DEC", encrypted)
        new.type("passphraseIn_DEC", "a-phrase")
        new.click("decryptKeyButton_DEC")
        new.wait_for("addressOut_DEC", reward["address"])
        new.click("importAddressButton_DEC")
        new.wait_for("statusLabel_DEC", "^Successfully")
        self.assertEqual([found["txid"] for found in new.rpc.listtransactions()], [reward["txid"]])
        new.ask("close", "Bip38ToolDialog")  # keys reach nobody after a progress window, where there is no screen
        new.wait_until(lambda: len(new.read("listTransactions") or []) == 1)
        self.assertEqual(old.complaints() + new.complaints(), [])


if __name__ == "__main__":
    unittest.main()
