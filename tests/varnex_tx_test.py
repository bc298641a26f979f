"""varnex-tx creates, edits and signs transactions, and leaves no trace."""

import json
import os
import pathlib
import subprocess
import sys
import unittest

from support.programs import ProgramTest
from support.test_keys import ALERT_SECRET, SPORK_SECRET

DATA = pathlib.Path(__file__).parent / "data"
HELP = (DATA / "varnex_tx_help.txt").read_text()
# A transaction with all kinds of parts.
PAYMENTS_AS_JSON = (DATA / "varnex_tx_payments.json").read_text()
PAYMENTS = json.loads(PAYMENTS_AS_JSON)["hex"]

EMPTY = "01000000000000000000"
EMPTY_AS_JSON = """\
{
    "txid": "d21633ba23f70118185227be58a63527675641ad37967e2aa461559f577aec43",
    "version": 1,
    "locktime": 0,
    "vin": [
    ],
    "vout": [
    ],
    "hex": "01000000000000000000"
}
"""

TXID = "000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f"
OTHER_TXID = "22" * 32
# The same as transactions hold them: an output of the first, the last possible one of the second.
OUTPOINT = "1f1e1d1c1b1a191817161514131211100f0e0d0c0b0a0908070605040302010000000000"
OTHER_OUTPOINT = OTHER_TXID + "0e640300"
FINAL = "ffffffff"

# What the owners of the two secrets are paid to on the test network. Two of three: they and somebody else.
ALERT_PUBKEY = "03130e16fdb851595a7b0fad8e2183779768e113205c5022a10d18a861cbef353d"
ALERT_SCRIPT = "76a9148cd7f10deb4b119fd36e6cb9e8b5097432c534d688ac"
SPORK_ADDRESS = "2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf"
SPORK_SCRIPT = "76a9142f8ac78cabf05258b0881714f775fcf806aeb6b488ac"
SHARED_ADDRESS = "5wjUBGPgLZVhbYwChjMX4jPFbvUhBBim5u"
SHARED_SCRIPT = "a914493c2179b773c25d7283049726f30952a50c747a87"
REDEEM_SCRIPT = (
    "522103130e16fdb851595a7b0fad8e2183779768e113205c5022a10d18a861cbef353d"
    "2102b13be946ab8bb4974808c0df164fabd2df2c65633ea7c9daa5a11386e5c2a4f6"
    "210279be667ef9dcbbac55a06295ce870b07029bfcdb2dce28d959f2815b16f8179853ae"
)

# 1.5 coins to SPORK_ADDRESS, and the lock time.
ONE_OUTPUT = "0180d1f00800000000" + "19" + SPORK_SCRIPT + "00000000"

SIGNATURES = {
    "ALL": "304502210095a84f074b02fb9dad0bb914da84b621725030cc4bfa11475e04e3667f03b68b"
    "02201d3a25fd9bda85adcc8153bc83e4097f80a3b4d962494d25e65c82449bedb45c01",
    "NONE": "304402206c91d39c75efc8788ff9891ad27f13c6f285e3433db39f21c9121359a96a7c87"
    "02201ab9bef91b4b4b9e4f3f3dc9d30651070a5dba465612bcd3a7a157d48f0463dc02",
    "SINGLE": "30450221008bea6977f845e818e4e6172243f87ef79a943883c553f90d4410ffd47531859d"
    "022038095e638610dfb39bb614445bb3caeb2e815c555bee2461f0cf1ca40039745f03",
    "ALL|ANYONECANPAY": "3045022100b54c894e1f78a8c7552c3bce07cae43a7731a06fdf67aab1a5928749dc0fc62f"
    "022049e860c967f97da2d5f1d74f3f9cc31ca64a65526e6a48431c5f346221e3ff3d81",
    "NONE|ANYONECANPAY": "3044022073c57fee03c1939f27e5faa31888d6a01fc61f9eb2da41183740941bd3747baa"
    "022041c9675e4ae499d67c86199f00ead03cde0952ddf579869995fe42b731226ddc82",
    "SINGLE|ANYONECANPAY": "3045022100a19c654005d75e84dbae992f37b44373ad332e0c9db6fe5128684666020da960"
    "022060a47f43bbfed0318b7b3e736b5ea100076f23692946c4d64d3260b7400847b283",
}

SIGNED_BY_TWO = (
    "01000000011f1e1d1c1b1a191817161514131211100f0e0d0c0b0a0908070605040302010000000000fdfd00"
    "0047304402204b057e1a0ecb9b1fc69bb7c760d476faf09fb2ca9b69a1902a988656ecd6c1f2"
    "02203924ad27c9175a55f038d52afe9c9e153f662fbc3134d35cc4074aa84c0c37d401"
    "483045022100edcf0ff304bfa27044630544ac82cbc980db7ad390d102f8f884494120fa211c"
    "022053c818ec6cb3d699a7d23ffba047fa5bf28bf66e349719310b75056b28aeec6101"
    "4c69522103130e16fdb851595a7b0fad8e2183779768e113205c5022a10d18a861cbef353d"
    "2102b13be946ab8bb4974808c0df164fabd2df2c65633ea7c9daa5a11386e5c2a4f6"
    "210279be667ef9dcbbac55a06295ce870b07029bfcdb2dce28d959f2815b16f8179853ae"
    "ffffffff0180d1f008000000001976a9142f8ac78cabf05258b0881714f775fcf806aeb6b488ac00000000"
)


def push(data):
    """The hex with its length before it."""
    return f"{len(data) // 2:02x}{data}"


def register(name, value):
    return f"set={name}:{json.dumps(value)}"


def keys(*secrets):
    return register("privatekeys", secrets)


def output(script, **members):
    """An element of the register "prevtxs"."""
    return {"txid": TXID, "vout": 0, "scriptPubKey": script, **members}


class VarnexTx(ProgramTest):
    def tearDown(self):
        self.assertEqual(list(self.home.iterdir()), [])

    def assert_prints(self, text, *arguments, **options):
        self.assertEqual(self.run_to_end("varnex-tx", *arguments, **options), (0, text, ""))

    def assert_gives(self, transaction, *arguments, **options):
        self.assert_prints(transaction + "\n", *arguments, **options)

    def assert_fails(self, message, *arguments, **options):
        self.assertEqual(self.run_to_end("varnex-tx", *arguments, **options), (1, "", message + "\n"))

    def test_helps(self):
        for arguments in [], ["-?"], ["/HELP", EMPTY], ["-help", "-create", "unknown"]:
            self.assertEqual(self.run_to_end("varnex-tx", *arguments), (1, HELP, ""))

    def test_creates_all_kinds_of_parts(self):
        arguments = [
            "-testnet",
            "-create",
            f"in={TXID}:0",
            f"in={OTHER_TXID}:222222",
            "locktime=4294967295",
            f"outaddr=1.5:{SPORK_ADDRESS}",
            f"outaddr= .00000001 :{SHARED_ADDRESS}",
            "outscript=0:RETURN 'hi'",
        ]
        self.assert_gives(PAYMENTS, *arguments)
        self.assert_prints(PAYMENTS_AS_JSON, "-json", *arguments)

    def test_edits_from_left_to_right(self):
        first, second = f"in={TXID}:none", f"in={OTHER_TXID}:222222"
        for transaction, commands in [
            (f"0100000001{OUTPOINT}00{FINAL}0000000000", [second, first, "delin"]),
            (f"0100000001{OTHER_OUTPOINT}00{FINAL}0000000000", [second, first, "delin=1x"]),
            ("01000000000100e1f505000000000000000000", ["outscript=2:1", "outscript=1:", "delout=0"]),
            ("0100000000000f000000", ["locktime=15", "nversion=01"]),
            (EMPTY, ["locktime=15", "locktime"]),
        ]:
            self.assert_gives(transaction, "-create", *commands)
            self.assert_gives(transaction, EMPTY, *commands)

    def test_prints_the_form_that_is_asked_for(self):
        self.assert_gives(EMPTY, "-nojson", EMPTY)
        self.assert_gives(json.loads(EMPTY_AS_JSON)["txid"], "-json=0", "/TXID", EMPTY)
        self.assert_prints(EMPTY_AS_JSON, "-txid", "--json", EMPTY)

    def test_reads_a_pipe_to_its_end(self):
        transaction = "0100000000fd0004" + "000000000000000000" * 1024 + "00000000"
        parts = [transaction[:7], transaction[7:5000], transaction[5000:], "\r\n \n"]
        slow_writer = "import sys, time\nfor part in sys.argv[1:]: print(part, end='', flush=True); time.sleep(0.1)"
        with subprocess.Popen([sys.executable, "-c", slow_writer, *parts], stdout=subprocess.PIPE) as writer:
            self.assert_gives(transaction, "-", stdin=writer.stdout)

    def test_tells_of_a_result_that_was_not_written(self):
        reader, closed_pipe = os.pipe()
        os.close(reader)
        for stdout in closed_pipe, os.open("/dev/full", os.O_WRONLY):
            result = self.run_to_end("varnex-tx", EMPTY, stdout=stdout)
            self.assertEqual(result, (1, None, "error: error writing stdout\n"))
            os.close(stdout)

    def test_refuses_what_is_wrong_and_prints_nothing_else(self):
        main_address = "EMVHWAiGqoRNwseFEpdLuXck81uvM23Rt8"
        self.assert_fails("Error: Invalid combination of -regtest and -testnet.", "-testnet", "-regtest")
        self.assert_fails("error: too few parameters", "-json")
        directory = os.open("/", os.O_RDONLY)
        self.assert_fails("error: error reading stdin", "-", stdin=directory)
        os.close(directory)
        for transaction in "", "-", "0", "0g", EMPTY[:-2], " " + EMPTY:
            self.assert_fails("error: invalid transaction encoding", transaction, "-help")
        for message, *commands in [
            ("unknown command", "-json", "-", "-?", "NVERSION=1", ""),
            ("Invalid TX version requested", "nversion", "nversion=2", "nversion=4294967297"),
            ("Invalid TX locktime requested", "locktime=4294967296", "locktime=-1"),
            ("Invalid TX input index ''", "delin"),
            ("Invalid TX input index '-1'", "delin=-1"),
            ("Invalid TX output index '1'", "delout=1"),
            ("Invalid TX output index '4294967296'", "delout=4294967296"),
            ("TX input missing separator", "in", f"in={TXID}", f"in={TXID}:", "in=:0"),
            ("invalid TX input txid", f"in={TXID}0:0", f"in={TXID[1:]}:0", f"in=0x{TXID[2:]}:0"),
            ("invalid TX input vout", f"in={TXID}:222223", f"in={TXID}:-1", f"in={TXID}:4294967296"),
            ("TX output missing separator", "outaddr=1", "outaddr=1:", "outscript=1", "outscript=:1"),
            ("invalid TX output value", f"outaddr=-1:{SPORK_ADDRESS}", "outscript=12345678901:", "outscript=1,5:"),
            ("invalid TX output address", f"outaddr=1:{main_address}", "outaddr=1:" + SPORK_ADDRESS[:-1]),
            ("script parse error", "outscript=1:OP_UNHEARD_OF"),
            ("Register input requires NAME:VALUE", "set", "set=a", "set=a:", "set=:1"),
            ("Cannot parse JSON for key a", "set=a:[", "load=a:/dev/null"),
            ("Register load requires NAME:FILENAME", "load", "load=a", "load=a:", "load=:/dev/null"),
            ("Cannot open file missing", "load=a:missing"),
            ("Error reading file /", "load=a:/"),
        ]:
            for command in commands:
                with self.subTest(command):
                    self.assert_fails("error: " + message, "-testnet", "-create", "outscript=1:", command)

    def test_refuses_to_sign_with_wrong_registers(self):
        outputs = register("prevtxs", [])
        for message, *commands in [
            ("unknown sighash flag/sign option", "sign=all"),
            ("privatekeys register variable must be set.", outputs, "sign"),
            ("privatekey not a string", register("privatekeys", {"a": 5}), "sign"),
            ("privatekey not valid", keys(ALERT_SECRET, ALERT_SECRET[:-1]), "sign"),
            # The number zero, in the right form.
            ("privatekey not valid", keys("Gyd6kRv9ubwrEtRxjBdSyoDbsvhTACHWaiH5S4RE2gPsQkfLaLj5"), "sign"),
            ("prevtxs register variable must be set.", register("privatekeys", 5), "sign"),
        ]:
            self.assert_fails("error: " + message, "-testnet", "-create", *commands)

        mismatch = (
            "Previous output scriptPubKey mismatch:\n"
            "OP_HASH160 493c2179b773c25d7283049726f30952a50c747a OP_EQUAL\n"
            "vs:\n"
            "1"
        )
        for message, *outputs in [
            ("expected prevtxs internal object", TXID),
            ("prevtxs internal object typecheck fail", output(SHARED_SCRIPT, vout="0")),
            ("prevtxs internal object typecheck fail", {"txid": TXID, "vout": 0}),
            ("txid must be hexadecimal string (not 'x')", output(SHARED_SCRIPT, txid="x")),
            ("vout must be positive", output(SHARED_SCRIPT, vout=-1)),
            ("scriptPubKey must be hexadecimal string (not '0')", output("0")),
            ("redeemScript must be hexadecimal string (not '')", output(SHARED_SCRIPT, redeemScript=5)),
            (mismatch, output(SHARED_SCRIPT), output(SHARED_SCRIPT), output("51", vout=0.9)),
        ]:
            self.assert_fails("error: " + message, "-create", keys(), register("prevtxs", outputs), "sign")

    def test_signs_with_every_hash_type(self):
        outputs = register("prevtxs", [output(ALERT_SCRIPT)])
        for hash_type, signature in [("", SIGNATURES["ALL"]), *SIGNATURES.items()]:
            signed = push(push(signature) + push(ALERT_PUBKEY))
            self.assert_gives(
                f"0100000002{OUTPOINT}{signed}{FINAL}{OTHER_TXID}0700000000{FINAL}{ONE_OUTPUT}",
                *["-testnet", "-create", f"in={TXID}:0", f"in={OTHER_TXID}:7", f"outaddr=1.5:{SPORK_ADDRESS}"],
                *[keys(ALERT_SECRET), outputs, "sign=" + hash_type],
            )

    def test_owners_sign_one_after_the_other_in_either_order(self):
        outputs = register("prevtxs", [output(SHARED_SCRIPT, redeemScript=REDEEM_SCRIPT)])
        create = ["-testnet", "-create", f"in={TXID}:0", f"outaddr=1.5:{SPORK_ADDRESS}"]
        for first, second in [(ALERT_SECRET, SPORK_SECRET), (SPORK_SECRET, ALERT_SECRET)]:
            _, half_signed, _ = self.run_to_end("varnex-tx", *create, keys(first), outputs, "sign")
            self.assertNotEqual(half_signed, SIGNED_BY_TWO + "\n")
            self.assert_gives(SIGNED_BY_TWO, "-testnet", half_signed.strip(), keys(second), outputs, "sign")
            self.assert_gives(SIGNED_BY_TWO, *create, outputs, keys(first), "sign", keys(second), "sign")

    def test_loads_keys_from_a_long_file(self):
        file = self.fresh_directory() / "keys:1.json"
        file.write_text(json.dumps([ALERT_SECRET, SPORK_SECRET], indent=5000))
        outputs = register("prevtxs", [output(SHARED_SCRIPT, redeemScript=REDEEM_SCRIPT)])
        create = ["-testnet", "-create", f"in={TXID}:0", f"outaddr=1.5:{SPORK_ADDRESS}"]
        self.assert_gives(SIGNED_BY_TWO, *create, f"load=privatekeys:{file}", outputs, "sign")

    def test_signs_a_single_output_only_where_there_is_one(self):
        """The second input keeps the signature that it has, and the third, of which nothing is known, what it has."""
        signature = (
            "3044022006d5cbbc2cfe18014c5ab5f45cf1cebd8ffaeba41bec4809d9a6d64d6b9d7be0"
            "02207f79266cdbf84a67ae99669c5d4541f6a79c39c0bfb961a9e7253feb6481bbe703"
        )
        earlier_signature = (
            "3045022100b4609e75121ba854c1e196e203c2d166aa39d604b6ce1e78e8dc25e6a19752c9"
            "022015990bd8b9f33a02c98eb87f4f8067014f9a0645e731e4306f9dd2fc0b41902082"
        )
        others = (
            f"{OUTPOINT[:64]}01000000{push(push(earlier_signature) + push(ALERT_PUBKEY))}{FINAL}"
            f"{OTHER_TXID}000000000151{FINAL}{ONE_OUTPUT}"
        )
        self.assert_gives(
            f"0100000003{OUTPOINT}{push(push(signature) + push(ALERT_PUBKEY))}{FINAL}{others}",
            *["-testnet", f"0100000003{OUTPOINT}00{FINAL}{others}", keys(ALERT_SECRET)],
            *[register("prevtxs", [output(ALERT_SCRIPT), output(ALERT_SCRIPT, vout=1)]), "sign=SINGLE"],
        )

    def test_what_it_cannot_sign_stays_unsigned(self):
        unsigned = f"0100000001{OUTPOINT}00{FINAL}0000000000"
        for sign, previous in [
            ("sign", output(SPORK_SCRIPT)),
            ("sign", output(ALERT_SCRIPT, vout=2**32)),
            ("sign", output(SHARED_SCRIPT)),
            ("sign", output(SHARED_SCRIPT, redeemScript="00" * 521)),
            ("sign=SINGLE", output(SHARED_SCRIPT, redeemScript=REDEEM_SCRIPT)),
        ]:
            outputs = register("prevtxs", [previous])
            self.assert_gives(unsigned, "-testnet", unsigned, keys(ALERT_SECRET), outputs, sign)


if __name__ == "__main__":
    unittest.main()
