"""What varnexd does not accept: it says why, ends with status 1 and leaves the data directory as it was."""

import socket
import unittest

from support.nodes import NodeTest


class Help(NodeTest):
    def test_lists_the_options(self):
        _, text, _ = self.run_to_end("varnexd", "-?")
        status, full_text, errors = self.run_to_end("varnexd", "-help", "-help-debug")
        self.assertEqual((status, errors), (1, ""))
        self.assertIn("Set database cache size in megabytes (4 to 1024, default: 100)\n", text)
        self.assertIn("successfully locked transaction (0-60,\n", text)
        self.assertNotIn("-dropmessagestest", text)
        self.assertIn("-dropmessagestest", full_text)

    def test_tells_the_version_first(self):
        status, text, _ = self.run_to_end("varnexd", "-?", "-version")
        self.assertEqual(status, 1)
        self.assertRegex(text, r"^Varnex Core Daemon version [\d.]+\nCopyright")


class Refused(NodeTest):
    def test_before_the_start(self):
        node = self.make_node()
        nowhere = node.directory / "nowhere"
        for arguments, message in [
            ([f"-datadir={nowhere}"], f'Specified data directory "{nowhere}" does not exist.'),
            (["-testnet"], "Invalid combination of -regtest and -testnet.\nLeave one of them out."),
            (["getinfo"], "There is no RPC client functionality in varnexd anymore. Use the varnex-cli utility instead."),
            ([""], "There is no RPC client functionality in varnexd anymore. Use the varnex-cli utility instead."),
        ]:
            with self.subTest(arguments=arguments):
                status, output, errors = self.run_to_end("varnexd", f"-datadir={node.directory}", *arguments)
                self.assertEqual((status, output, errors), (1, "", f"Error: {message}\n"))
        self.assertFalse(node.chain_directory.exists())

        # Where nobody may write, not even the administrator.
        options = ["-datadir=/proc", f"-conf={node.directory / 'varnex.conf'}"]
        status, output, errors = self.run_to_end("varnexd", *options)
        self.assertEqual((status, output), (1, ""))
        self.assertRegex(errors, "^Error: Cannot write to data directory /proc/regtest: .*\n$")

        (node.directory / "varnex.conf").write_text("regtest\n")
        status, _, errors = self.run_to_end("varnexd", f"-datadir={node.directory}")
        self.assertEqual(status, 1)
        self.assertTrue(errors.startswith("Error reading configuration file: "), errors)

    def test_by_the_start(self):
        node = self.make_node()
        taken = socket.create_server(("127.0.0.1", 0))
        self.addCleanup(taken.close)
        address = f"127.0.0.1:{taken.getsockname()[1]}"
        for options, *messages in [
            (
                ["-socks=5"],
                "Unsupported argument -socks found. Setting SOCKS version isn't possible anymore, only SOCKS5 "
                "proxies are supported.",
            ),
            (["-tor"], "Unsupported argument -tor found, use -onion."),
            (["-checklevel=3"], "Unsupported argument -checklevel found."),
            (["-minrelaytxfee=0"], "Invalid amount for -minrelaytxfee=<amount>: '0'"),
            (["-minrelaytxfee=much"], "Invalid amount for -minrelaytxfee=<amount>: 'much'"),
            (["-reservebalance=much"], "Invalid amount for -reservebalance=<amount>"),
            (["-mintxfee=0"], "Invalid amount for -mintxfee=<amount>: '0'"),
            (["-paytxfee=much"], "Invalid amount for -paytxfee=<amount>: 'much'"),
            (["-paytxfee=0.00001"], "Invalid amount for -paytxfee=<amount>: '0.00001' (must be at least 0.00010000 VRX/kB)"),
            (["-maxtxfee=much"], "Invalid amount for -maxtxfee=<amount>: 'much'"),
            (
                ["-maxtxfee=0.001", "-minrelaytxfee=0.002"],
                "Invalid amount for -maxtxfee=<amount>: '0.001' (must be at least the minrelay fee of 0.00200000 VRX/kB "
                "to prevent stuck transactions)",
            ),
            *(
                ([f"-wallet={name}"], f"Wallet {name} resides outside data directory {node.chain_directory}")
                for name in ("", ".", "..", "sub/w.dat", "C:\\w.dat")
            ),
            (["-onlynet=ipv4", "-onlynet=bogus"], "Unknown network specified in -onlynet: 'bogus'"),
            (["-whitelist=10.0.0.0/8", "-whitelist=10.x"], "Invalid netmask specified in -whitelist: '10.x'"),
            (["-dns=0", "-proxy=name"], "Lookup(): Invalid -proxy address or hostname: 'name'"),
            (["-proxy=0.0.0.0"], "isValid(): Invalid -proxy address or hostname: '0.0.0.0'"),
            (["-dns=0", "-onion=name"], "Invalid -onion address or hostname: 'name'"),
            (["-bind=name"], "Cannot resolve -bind address: 'name'"),
            (["-whitebind=name"], "Cannot resolve -whitebind address: 'name'"),
            (["-whitebind=127.0.0.1"], "Need to specify a port with -whitebind: '127.0.0.1'"),
            (["-dns=0", "-externalip=name"], "Cannot resolve -externalip address: 'name'"),
            (["-rpcport=x"], "Invalid -rpcport: x"),
            (["-port=x"], "Invalid -port: x"),
            (["-port=70000"], "Invalid -port: 70000"),
        ]:
            with self.subTest(options=options):
                self.assertEqual(self.start_in_vain(node, *options), messages)
        with self.subTest("an address that is taken"):
            (node.directory / "varnex.conf").write_text(f"regtest=1\nrpcport={node.rpc_port}\n")
            self.assertEqual(
                self.start_in_vain(node, f"-bind={address}"),
                [
                    f"Unable to bind to {address} on this computer. Varnex Core is probably already running.",
                    "Failed to listen on any port. Use -listen=0 if you want this.",
                ],
            )
        names = sorted(path.name for path in node.chain_directory.iterdir())
        self.assertEqual(names, [".lock", "db.log", "debug.log", "masternode.conf"])

    def start_in_vain(self, node, *options):
        """The messages."""
        node.launch(*options)
        self.assertEqual(node.wait_for_end(), 1)
        lines = node.errors().splitlines()
        for line in lines:
            self.assertTrue(line.startswith("Error: "), line)
            self.assertIn(line, node.log())
        return [line.removeprefix("Error: ") for line in lines]

    def test_but_some_only_with_a_warning(self):
        node = self.start_node(
            "-debugnet",
            "-benchmark",
            "-testnet=yes",
            "-paytxfee=0.2",
            "-maxtxfee=11",
            "-zmqpubhashtx=nowhere",
            "-porxy=127.0.0.1:9050",
            "VARNEX:address",
        )
        node.stop()
        self.assertEqual(
            node.errors().splitlines(),
            [
                "Warning: Unsupported argument -debugnet ignored, use -debug=net.",
                "Warning: Unsupported argument -benchmark ignored, use -debug=bench.",
                "Warning: -testnet takes a number: 'yes' counts as 0.",
                "Warning: -paytxfee is set very high! This is the transaction fee you will pay if you send a "
                "transaction.",
                "Warning: -maxtxfee is set very high! Fees this large could be paid on a single transaction.",
                "Warning: ZeroMQ notifications are not sent. The reason stands in debug.log.",
            ],
        )


if __name__ == "__main__":
    unittest.main()
