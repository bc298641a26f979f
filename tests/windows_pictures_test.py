"""Draws every window into build/pictures/, as people with different desktops see it, and names what they cannot read or
reach there."""

import pathlib
import time
import unittest
import xml.etree.ElementTree as ElementTree

from support.programs import PROGRAMS
from support.windows import BOX, Windows, WindowsTest, start_screen

PICTURES = PROGRAMS.parent / "pictures"
CATALOGUE = pathlib.Path(__file__).resolve().parent.parent / "src/qt/look/translations/de.ts"

# A desktop where all is light on dark. Windows that took a part of its colours could not be read.
DARK = "".join(
    f"[Colors:{part}]\nBackgroundNormal=20,20,20\nBackgroundAlternate=40,40,40\nForegroundNormal=250,250,250\n"
    for part in ("View", "Window", "Button", "Selection", "Tooltip", "Complementary")
)

FRIENDS_KEY = "02b13be946ab8bb4974808c0df164fabd2df2c65633ea7c9daa5a11386e5c2a4f6"  # the public one


def german_texts():
    messages = ElementTree.parse(CATALOGUE).iter("message")
    return {message.findtext("source"): message.findtext("translation") for message in messages}


class Pictures(WindowsTest):
    def draw(self, name, *options, screen="1024x768", texts=None, **env):
        """Goes through the windows as they come with these options. The texts are those of menus in the language."""
        env = {"QT_QPA_PLATFORM": "xcb", "DISPLAY": start_screen(self, screen)[0], **env}
        options = ("-staking=0", *options)
        folder = PICTURES / name
        folder.mkdir(parents=True, exist_ok=True)
        faults = set()
        wallet = self.make_node(kind=Windows)

        def take(window):
            wallet.picture(folder / f"{window}-%1.png")
            faults.update(f"{window}: {fault}" for fault in wallet.ask("faults"))

        def click(text, window=""):
            wallet.click((texts or {}).get(text, text).replace("&", ""), window)

        def is_open(window):
            return wallet.read(window) is not None

        def close(window):
            self.assertTrue(wallet.ask("close", window))

        def draw_menu(menu):
            """False when it has not stayed open: it can go with the last one, which still closes."""
            click(menu, "QMenu")
            take(menu.strip("&").lower())
            return wallet.ask("close", "QMenu")

        # Whoever has a masternode sees their page.
        wallet.chain_directory.mkdir(parents=True, exist_ok=True)
        (wallet.chain_directory / "masternode.conf").write_text(f"mn1 127.0.0.1:5003 KEY {'ab' * 32} 1\n")

        wallet.launch("-datadir=", *options, env=env)
        wallet.wait_for("Intro")
        take("intro")
        close("Intro")
        wallet.wait_for_end()

        wallet.start(*options, env=env)
        wallet.mine_chain(20, int(time.time()))
        wallet.rpc.sendtoaddress(wallet.rpc.getnewaddress("Shop"), 1.5)
        wallet.wait_until(lambda: len(wallet.read("listTransactions") or []) == 9)
        wallet.wait_until(lambda: wallet.read("labelTransactionsStatus") is None)  # it knows that it is up to date
        take("main")
        for tab, page in (
            ("&Send", "SendCoinsDialog"),
            ("&Receive", "ReceiveCoinsDialog"),
            ("&Transactions", "TransactionView"),
            ("&Masternodes", "MasternodeList"),
            ("All Masternodes", "filterLineEdit"),
        ):
            click(tab)
            wallet.wait_for(page)
            take(tab.strip("&").lower().replace(" ", "-"))
        for menu in ("&File", "&Settings", "&Tools", "&Help"):
            wallet.wait_until(lambda menu=menu: draw_menu(menu))
        click("&Blockchain explorer", "BlockExplorer")
        wallet.wait_for("content", "Block 20")
        take("explorer")
        close("BlockExplorer")
        for action, window in (
            ("Open &URI...", "OpenURIDialog"),
            ("&Backup Wallet...", "QFileDialog"),
            ("&Sending addresses...", "AddressBookPage"),
            ("&Receiving addresses...", "AddressBookPage"),
            ("&Command-line options", "HelpMessageDialog"),
            ("&About Varnex Core", "HelpMessageDialog"),
            ("&Options...", "OptionsDialog"),
        ):
            click(action, window)
            take(action.replace("&", "").strip(".").lower().replace(" ", "-"))
            close(window)
            wallet.wait_until(lambda: not is_open(window))

        self.draw_signatures(wallet, click, take, close)
        self.draw_multisend(wallet, click, take, close)
        self.draw_bip38_tool(wallet, click, take, close)
        self.draw_shared_address(wallet, click, take, close)
        self.draw_tools(wallet, click, take, close)
        self.draw_passphrases(wallet, click, take, close, lambda: wallet.start(*options, env=env))

        wallet.ask("brief")
        wallet.wait_for("QProgressDialog")
        take("brief")
        wallet.stop()

        wallet.launch("-port=0", *options, env=env)
        wallet.wait_for(BOX)  # and behind it the splash
        take("start")
        close("QMessageBox")
        wallet.wait_for_end()
        self.assertEqual(faults, set())

    def draw_signatures(self, wallet, click, take, close):
        """One that is good, and one that is not."""
        address = wallet.rpc.getnewaddress()
        signature = wallet.rpc.signmessage(address, "I owe you 5 VRX.")
        for action, name, side, button, status in (
            ("Sign &message...", "sign", "SM", "signMessageButton_SM", "ok"),
            ("&Verify message...", "verify", "VM", "verifyMessageButton_VM", "error"),
        ):
            click(action, "SignVerifyMessageDialog")
            wallet.type(f"addressIn_{side}", address)
            wallet.type(f"messageIn_{side}", "I owe you 5 VRX.")
            if side == "VM":
                wallet.type("signatureIn_VM", signature[:-8])
            wallet.click(button)
            wallet.wait_until(lambda: wallet.read(f"statusLabel_{side}", "status") == status)
            take(name)
            close("SignVerifyMessageDialog")
            wallet.wait_until(lambda: wallet.read("SignVerifyMessageDialog") is None)

    def draw_multisend(self, wallet, click, take, close):
        for name, percent in (("Savings", 30), ("A friend, whose name is long", 5)):
            wallet.rpc.multisend(wallet.rpc.getnewaddress(name), str(percent))
        click("&MultiSend", "MultiSendDialog")
        # The window learns of new labels a moment later.
        wallet.wait_until(lambda: wallet.click("viewButton") or "whose name" in wallet.read("message"))
        take("multisend")
        close("MultiSendDialog")
        wallet.wait_until(lambda: wallet.read("MultiSendDialog") is None)

    def draw_bip38_tool(self, wallet, click, take, close):
        click("&BIP38 tool", "Bip38ToolDialog")
        wallet.type("addressIn_ENC", wallet.rpc.getnewaddress())
        wallet.type("passphraseIn_ENC", "a phrase")
        wallet.click("encryptKeyButton_ENC")
        wallet.wait_for("statusLabel_ENC", "0-9")
        take("bip38-refused")
        wallet.type("passphraseIn_ENC", "a-phrase")
        wallet.click("encryptKeyButton_ENC")
        encrypted = wallet.wait_for("encryptedKeyOut_ENC", "^6P")
        take("bip38-encrypt")
        click("BIP 38 &Decrypt")
        wallet.type("encryptedKeyIn_DEC", encrypted)
        wallet.type("passphraseIn_DEC", "a-phrase")
        wallet.click("decryptKeyButton_DEC")
        wallet.wait_for("addressOut_DEC", ".")
        wallet.click("importAddressButton_DEC")
        wallet.wait_for("statusLabel_DEC", ".")
        take("bip38-decrypt")
        close("Bip38ToolDialog")
        wallet.wait_until(lambda: wallet.read("Bip38ToolDialog") is None)

    def draw_shared_address(self, wallet, click, take, close):
        """Which two people share, and a payment from there that the first of them has signed."""
        owners = [wallet.rpc.getnewaddress(), FRIENDS_KEY]
        click("&Multisignature creation...", "MultisigDialog")
        wallet.type("enterMSpinbox", "2")
        wallet.type("multisigAddressLabel", "Holidays")
        for number, owner in enumerate(owners, 1):
            wallet.type(f"address#{number}", owner)
        wallet.click("addMultisigButton")
        wallet.wait_for("addMultisigStatus", "OP_CHECKMULTISIG$")
        take("shared-address")

        wallet.rpc.sendtoaddress(wallet.rpc.createmultisig(2, owners)["address"], 10)
        wallet.mine_chain(1, wallet.clock + 125)
        click("&Create MultiSignature Tx")
        wallet.click("pushButtonCoinControl")
        wallet.click("pushButtonSelectAll")
        take("shared-coins")
        close("CoinControlDialog")
        wallet.wait_for("labelQuantity_int", "^1$")
        wallet.type("destinationAddress", wallet.rpc.getnewaddress())
        wallet.type("destinationAmount", "1.5")
        wallet.click("createButton")
        wallet.wait_for("createButtonStatus", ".")
        take("shared-payment")
        click("&Sign MultiSignature Tx")
        wallet.click("signButton")
        wallet.wait_for("signButtonStatus", ".")
        wallet.click("addPrivKeyButton")
        take("shared-signature")
        close("MultisigDialog")
        wallet.wait_until(lambda: wallet.read("MultisigDialog") is None)

    def draw_tools(self, wallet, click, take, close):
        """With a peer, and with an answer in the console."""
        friend = self.start_node(f"-connect=127.0.0.1:{wallet.port}")
        friend.wait_until(lambda: friend.rpc.getblockcount() == wallet.rpc.getblockcount())
        for action, name in (
            ("&Information", "information"),
            ("&Debug console", "console"),
            ("&Network Monitor", "traffic"),
            ("&Peers list", "peers"),
            ("Wallet &Repair", "repair"),
        ):
            click(action, "RPCConsole")
            if name == "console":
                wallet.type("lineEdit", "getinfo")
                wallet.press("Return")
                wallet.wait_until(lambda: '"errors"' in wallet.read("messagesWidget"))
            elif name == "traffic":
                wallet.click("sldGraphRange")
                wallet.press("Home")  # to the shortest time
                for _ in range(20):
                    wallet.rpc.ping()
                    time.sleep(0.1)
            elif name == "peers":
                wallet.wait_until(lambda: wallet.read("peerWidget"))

                def shows_the_peer():  # a row that has just come may go again
                    wallet.click("peerWidget")
                    wallet.press("Space")
                    return (wallet.read("peerDirection") or "N/A") not in ("N/A", "k. A.")

                wallet.wait_until(shows_the_peer)
            take(name)
            close("RPCConsole")
            wallet.wait_until(lambda: wallet.read("RPCConsole") is None)
        friend.stop()

    def draw_passphrases(self, wallet, click, take, close, start):
        """Encrypts the wallet, and starts again."""
        click("&Encrypt Wallet...", "AskPassphraseDialog")
        wallet.type("passEdit2", "secret")
        wallet.type("passEdit3", "secret")
        take("encrypt")
        wallet.click("OK")
        wallet.wait_for(BOX)
        take("encrypt-question")
        wallet.press("Tab")  # to "Yes", in any language
        wallet.press("Return")
        wallet.wait_for(BOX, "backups")
        self.assertIsNone(wallet.read(f"{BOX}#2"), "it is said once")
        take("encrypt-end")
        close("QMessageBox")
        wallet.wait_for_end()
        start()
        for action, name in (
            ("&Unlock Wallet...", "unlock"),
            ("&Change Passphrase...", "change-passphrase"),
            ("labelEncryptionIcon", "unlock-all"),
        ):
            click(action, "AskPassphraseDialog")
            take(name)
            close("AskPassphraseDialog")
            wallet.wait_until(lambda: wallet.read("AskPassphraseDialog") is None)

    def test_normal(self):
        self.draw("normal")

    def test_large(self):
        self.draw("large", screen="2048x1536", QT_SCALE_FACTOR="2")

    def test_german(self):
        self.draw("german", "-lang=de", texts=german_texts())

    def test_without_a_wallet(self):
        node = self.make_node("disablewallet=1", kind=Windows)
        node.start(env={"QT_QPA_PLATFORM": "xcb", "DISPLAY": start_screen(self)[0]})
        node.wait_for("RPCConsole")
        node.picture(PICTURES / "without-a-wallet-%1.png")

    def test_dark_desktop(self):
        settings = self.home / "CONFIG"
        settings.mkdir()
        (settings / "kdeglobals").write_text(DARK)
        self.draw("dark", XDG_CURRENT_DESKTOP="KDE", KDE_SESSION_VERSION="5")


if __name__ == "__main__":
    unittest.main()
