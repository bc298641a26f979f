"""varnex-cli behaves in scripts: its exit status, what it prints, and where."""

import pathlib
import re
import socket
import subprocess
import threading
import time
import unittest

from support.nodes import NodeTest
from support.programs import PATIENCE
from support.rpc_server import Connection, PASSWORD, RpcServerTest, free_port

DATA = pathlib.Path(__file__).parent / "data"
CREDENTIALS = ["-rpcuser=owner", f"-rpcpassword={PASSWORD}"]


class CliTest(RpcServerTest):
    def setUp(self):
        super().setUp()
        (self.home / "varnex.conf").write_text("regtest=1\n")

    def cli(self, port, *arguments, **options):
        return self.run_to_end("varnex-cli", f"-datadir={self.home}", f"-rpcport={port}", *arguments, **options)

    @staticmethod
    def answer_once(listener, reply):
        client, _ = listener.accept()
        with client:
            client.recv(65536)
            client.sendall(reply.encode())


class Answers(CliTest):
    def test_of_a_server(self):
        _, port = self.start_server()  # the password is that of the cookie
        for arguments, answer in [
            (["getblockcount"], (0, "7\n", "")),
            (["getblockhash", '"text"'], (0, "text\n", "")),
            (["getblockhash", '""'], (0, "", "")),
            (["getblockhash", "null"], (0, "", "")),
            (["getblockhash", "false"], (0, "false\n", "")),
            (["getblockhash", '{"a":[1.10]}'], (0, '{\n  "a": [\n    1.10\n  ]\n}\n', "")),
            (["echo", "1", "-rpcwait", ""], (0, '[\n  "1",\n  "-rpcwait",\n  ""\n]\n', "")),
            (["nothing"], (32601 % 256, "", "error code: -32601\nerror message:\nMethod not found\n")),
            (["fail", "-8", "Bad"], (8, "", "error code: -8\nerror message:\nBad\n")),
            (["fail", "0", "Odd"], (1, "", "error code: 0\nerror message:\nOdd\n")),
            (["fail", "-512", "Odd"], (1, "", "error code: -512\nerror message:\nOdd\n")),
            (["getblockhash", "x"], (1, "", "error: Error parsing JSON:x\n")),
            (["-rpcpassword=wrong", "-rpcwait", "help"], (1, "", "error: incorrect rpcuser or rpcpassword (authorization failed)\n")),
            ([], (1, "", "error: too few parameters\n")),
        ]:
            with self.subTest(arguments=arguments):
                self.assertEqual(self.cli(port, *arguments), answer)
        self.assertFalse((self.home / "debug.log").exists())

    def test_of_strange_servers(self):
        json = "HTTP/1.1 200 OK\r\nContent-Length: {}\r\n\r\n{}"
        for reply, answer in [
            ("", "error: no response from server\n"),
            ("HTTP/1.1 200 OK\r\n\r\n", "error: no response from server\n"),
            ("HTTP/1.1 403 Forbidden\r\nContent-Length: 9\r\n\r\nForbidden", "error: server returned HTTP error 403\n"),
            (json.format(5, "<html"), "error: couldn't parse reply from server\n"),
            (json.format(2, "[]"), "error: JSON value is not an object as expected\n"),
            (json.format(2, "{}"), "error: expected reply to have result, error and id properties\n"),
            (json.format(23, '{"error":{"code":-300}}'), "error code: -300\n\n"),
            (json.format(11, '{"error":5}'), "error: JSON value is not an integer as expected\n"),
        ]:
            with self.subTest(reply=reply), socket.create_server(("127.0.0.1", 0)) as listener:
                server = threading.Thread(target=self.answer_once, args=(listener, reply))
                server.start()
                status, output, errors = self.cli(listener.getsockname()[1], *CREDENTIALS, "getinfo")
                server.join()
                self.assertEqual((output, errors), ("", answer))
                self.assertEqual(status, 300 % 256 if "-300" in answer else 1)
        self.assertFalse((self.home / "regtest").exists(), "that is the node's to create")


class Waiting(CliTest):
    def test_without_a_server(self):
        self.assertEqual(self.cli(free_port(), "help"), (1, "", "error: couldn't connect to server\n"))

    def test_for_the_server_to_start(self):
        port = free_port()
        cookie = self.home / "regtest" / ".cookie"
        cookie.parent.mkdir()
        cookie.write_text("__cookie__:of an earlier run")
        arguments = [f"-datadir={self.home}", f"-rpcport={port}"]
        waiting = self.start("varnex-cli", *arguments, "-rpcwait", "getblockcount")
        server, _ = self.start_server("-warmup", port=port, stdin=subprocess.PIPE)
        while "earlier" in cookie.read_text():
            time.sleep(0.01)
        self.assertEqual(self.cli(port, "help"), (28, "", "error code: -28\nerror message:\nLoading...\n"))
        server.stdin.write("\n")
        server.stdin.flush()
        self.assertEqual((*waiting.communicate(timeout=PATIENCE), waiting.returncode), ("7\n", "", 0))

    def test_for_the_cookie_of_this_start(self):
        """It may have read the one before."""
        cookie = self.home / "regtest" / ".cookie"
        cookie.parent.mkdir()
        cookie.write_text("__cookie__:old")
        refusal, reply = "HTTP/1.1 401 Unauthorized\r\n\r\n", 'HTTP/1.1 200 OK\r\nContent-Length: 12\r\n\r\n{"result":7}'
        with socket.create_server(("127.0.0.1", 0)) as listener:
            waiting = self.start(
                "varnex-cli", f"-datadir={self.home}", f"-rpcport={listener.getsockname()[1]}", "-rpcwait", "getblockcount"
            )
            client, _ = listener.accept()
            with client:
                client.recv(65536)
                cookie.write_text("__cookie__:new")
                client.sendall(refusal.encode())
            self.answer_once(listener, reply)
            self.assertEqual((*waiting.communicate(timeout=PATIENCE), waiting.returncode), ("7\n", "", 0))


class Crash(NodeTest):
    """The port of a node that has crashed is anybody's."""

    def setUp(self):
        super().setUp()
        self.node = self.make_node()
        config = self.node.directory / "varnex.conf"
        config.write_text(re.sub("rpc(user|password)=.*\n", "", config.read_text()))  # the cookie serves
        self.node.launch()
        self.assertEqual(self.cli("-rpcwait", "getblockcount"), (0, "0\n", ""))
        self.node.kill()

    def cli(self, *arguments):
        return self.run_to_end("varnex-cli", *self.node.place(), *arguments)

    def hear(self, stranger):
        client, _ = stranger.accept()
        with client:
            return client.recv(65536)

    def test_tells_a_stranger_nothing(self):
        with socket.create_server(("127.0.0.1", self.node.rpc_port)) as stranger:
            for options in [], CREDENTIALS:
                asking = self.start("varnex-cli", *self.node.place(), *options, "walletpassphrase", "correct horse", "60")
                self.assertEqual(self.hear(stranger), b"")
                output, errors = asking.communicate(timeout=PATIENCE)
                self.assertEqual((asking.returncode, output), (1, ""))
                self.assertIn("somebody else listens at its port", errors)
            waiting = self.start("varnex-cli", *self.node.place(), "-rpcwait", "getblockcount")
            self.assertEqual(self.hear(stranger), b"")
        self.node.launch()
        self.assertEqual((*waiting.communicate(timeout=PATIENCE), waiting.returncode), ("0\n", "", 0))

    def test_leaves_no_cookie_to_a_node_without_a_server(self):
        self.node.launch("-server=0")
        self.node.wait_until(lambda: "Done loading" in self.node.output())
        with socket.create_server(("127.0.0.1", self.node.rpc_port)) as stranger:
            self.assertEqual(self.cli("getnewaddress")[:2], (1, ""))
            self.assertEqual(self.hear(stranger), b"")


class Options(CliTest):
    def test_help_and_version(self):
        version = "Varnex Core RPC client version 2.2.1.1\n"
        help_text = (DATA / "varnex_cli_help.txt").read_text()
        for arguments, output in [([], help_text), (["-?"], help_text), (["-version", "help"], version)]:
            self.assertEqual(self.run_to_end("varnex-cli", *arguments), (1, output, ""))

    def test_what_is_wrong_is_told(self):
        (self.home / "bad.conf").write_text("nonsense\n")
        for option, message in [
            ("-datadir=missing", 'Error: Specified data directory "missing" does not exist.\n'),
            ("-conf=bad.conf", "Error reading configuration file: the options configuration file contains an invalid"),
            ("-testnet", "Error: Invalid combination of -regtest and -testnet.\n"),
            ("-rpcport=0", "error: Invalid -rpcport: 0\n"),
        ]:
            with self.subTest(option=option):
                status, output, errors = self.cli(1, option, "help")
                self.assertEqual((status, output, errors[: len(message)]), (1, "", message))


class Tls(CliTest):
    """The certificate is made out to localhost by an authority of its own."""

    def test_passwords_go_to_the_right_server_only(self):
        certificate, authority = DATA / "rpc_server.cert", DATA / "rpc_authority.cert"
        _, port = self.start_server(
            "-rpcssl", f"-rpcsslcertificatechainfile={certificate}", f"-rpcsslprivatekeyfile={DATA / 'rpc_server.pem'}"
        )
        for host, trusted, accepted in [
            ("localhost", authority, True),
            ("127.0.0.1", authority, False),
            ("127.0.0.1", certificate, True),
            ("localhost", "missing.cert", False),
        ]:
            with self.subTest(host=host, trusted=trusted):
                status, output, errors = self.cli(
                    port, "-rpcssl", f"-rpcconnect={host}", f"-rpcsslcertificatechainfile={trusted}", "getblockcount"
                )
                self.assertEqual((status, output), (0, "7\n") if accepted else (1, ""))
                self.assertEqual("certificate verify failed" in errors, not accepted, errors)

        # Who speaks no TLS is nobody's trouble but his own.
        with Connection(port) as connection:
            connection.send(b"POST / HTTP/1.1\r\n\r\n")
            self.assertNotIn(b"HTTP", connection.received.read())


if __name__ == "__main__":
    unittest.main()
