"""Whoever pays a shop sees whose it is, pays what he sees, and is thanked."""

import socket
import time
import unittest

from support.programs import PROGRAMS
from support.shop import NAME, PRICE, SCRIPT, THANKS, THIEF, Shop, read_fields
from support.windows import BOX, Windows, WindowsTest, start_screen

PICTURES = PROGRAMS.parent / "pictures/requests"


class PaymentRequests(WindowsTest):
    def setUp(self):
        super().setUp()
        PICTURES.mkdir(parents=True, exist_ok=True)
        self.shop = Shop(self.fresh_directory())
        self.addCleanup(self.shop.close)

    def start_wallet(self, *options):
        screen, _ = start_screen(self)
        wallet = self.make_node(kind=Windows)
        return wallet.start("-staking=0", *options, env={"QT_QPA_PLATFORM": "xcb", "DISPLAY": screen})

    def start_customer(self, *options):
        """Who trusts the authority, and has some money."""
        wallet = self.start_wallet(f"-rootcertificates={self.shop.authority}", *options)
        wallet.mine_chain(20, int(time.time()))
        return wallet

    def open(self, wallet, kind):
        wallet.click("Open URI...")
        wallet.type("uriEdit", self.shop.link(kind))
        wallet.click("OK")

    def take(self, wallet, name):
        wallet.picture(PICTURES / f"{name}-%1.png")
        self.assertEqual(wallet.ask("faults"), [])

    def pay(self, wallet):
        """Says yes, and returns the question."""
        wallet.click("sendButton")
        question = wallet.wait_for(BOX, "Are you sure you want to send")
        wallet.click("Yes")
        return question

    def assert_paid_once(self, wallet, script):
        """Exactly the price, to nobody else, as the shop was told."""
        wallet.wait_until(lambda: self.shop.payments)
        (payment,) = self.shop.payments
        transaction = wallet.rpc.decoderawtransaction(payment[2][0].hex())
        self.assertIn(transaction["txid"], wallet.rpc.getrawmempool())
        outputs = {out["scriptPubKey"]["hex"]: round(out["value"] * 100_000_000) for out in transaction["vout"]}
        self.assertEqual(outputs.pop(script.hex()), PRICE)
        (change,) = outputs
        self.assertTrue(wallet.rpc.validateaddress(self.address_of(wallet, change))["ismine"])
        return payment

    def address_of(self, wallet, script):
        return wallet.rpc.decodescript(script)["addresses"][0]

    def test_name_the_shop_that_is_paid(self):
        wallet = self.start_customer(self.shop.link())
        wallet.wait_for("payTo_s", f"^{NAME}$")
        self.assertEqual(wallet.read("memoTextLabel_s"), "One cake & <candles>")
        self.assertEqual(wallet.read("payAmount_s", "value"), PRICE)
        self.take(wallet, "verified")
        self.assertIn(NAME.replace(" ", "&nbsp;"), self.pay(wallet))
        wallet.wait_for(BOX, f"^{THANKS}$")
        self.take(wallet, "thanks")
        wallet.click("OK")

        payment = self.assert_paid_once(wallet, SCRIPT)
        self.assertEqual(payment[1], [b"order 17"])
        refund = self.address_of(wallet, read_fields(payment[3][0])[2][0].hex())
        self.assertEqual(wallet.rpc.getaddressesbyaccount(f"Refund from {NAME}"), [refund])
        self.assertTrue(wallet.rpc.validateaddress(refund)["ismine"])
        self.assertEqual({headers["Accept-Encoding"] for headers in self.shop.headers}, {"identity"})
        self.assertEqual(wallet.complaints(), [])

    def test_name_nobody_who_is_unknown(self):
        wallet = self.start_customer()
        self.open(wallet, "foreign")
        wallet.wait_for("payTo_is", f"^{self.address_of(wallet, SCRIPT.hex())}$")
        wallet.click("Clear All")
        self.open(wallet, "altered")
        thief = self.address_of(wallet, THIEF.hex())
        wallet.wait_for("payTo_is", f"^{thief}$")
        self.assertIsNone(wallet.read("payTo_s"))
        self.take(wallet, "unverified")
        self.assertIn(thief, self.pay(wallet))
        self.assert_paid_once(wallet, THIEF)

    def test_are_not_paid_twice_when_the_shop_fails(self):
        wallet = self.start_customer(self.shop.link())
        wallet.wait_for("payTo_s")
        self.shop.close()
        self.pay(wallet)
        wallet.wait_for(BOX, "^Your payment was sent.*\n\nError communicating")
        self.take(wallet, "failed")

    def test_tell_a_shops_name_to_the_proxy_alone(self):
        with socket.create_server(("127.0.0.1", 0)) as proxy:
            proxy.settimeout(60)
            wallet = self.start_wallet(f"-proxy=127.0.0.1:{proxy.getsockname()[1]}")
            wallet.click("Open URI...")
            wallet.type("uriEdit", "varnex:?r=https://shop.invalid")
            wallet.click("OK")
            connection, _ = proxy.accept()
            with connection:
                self.assertEqual(connection.recv(3), b"\x05\x01\x00")
                connection.sendall(b"\x05\x00")
                self.assertEqual(connection.recv(100), b"\x05\x01\x00\x03\x0cshop.invalid\x01\xbb")

    def test_are_refused_before_anybody_pays(self):
        wallet = self.start_customer()
        for kind, text in (("expired", "^Payment request has expired.$"), ("endless", "is too large .* allowed 50000")):
            self.open(wallet, kind)
            wallet.wait_for(BOX, text)
            wallet.click("OK")
        self.assertLess(self.shop.wasted, 20_000_000)

        stranger = self.start_wallet()
        self.open(stranger, "good")
        reasons = {f"Varnex Core - {reason} error" for reason in ("Network request", "Payment request")}
        for _ in range(2):
            # One after the other: of two at once, the user may see the one that is blocked.
            stranger.wait_until(lambda: reasons & set(stranger.titles()))
            (title,) = reasons & set(stranger.titles())
            reasons.remove(title)
            stranger.click("OK")
        self.assertEqual(self.shop.payments, [])


if __name__ == "__main__":
    unittest.main()
