"""The RPC server answers to the byte, whatever its clients do."""

import base64
import contextlib
import re
import select
import socket
import subprocess
import time
import unittest

from support.programs import PATIENCE
from support.rpc_server import AUTHORIZATION, Connection, PASSWORD, RpcServerTest, call, free_port, post

HASH = "00" * 31 + "0a"
CREDENTIALS = ["-rpcuser=owner", f"-rpcpassword={PASSWORD}"]


def reply(status, body, connection="close", content_type="application/json"):
    return (
        f"HTTP/1.1 {status}\r\nDate: DATE\r\nConnection: {connection}\r\nContent-Length: {len(body.encode())}\r\n"
        f"Content-Type: {content_type}\r\nServer: varnex-json-rpc/2.2.1.1\r\n\r\n{body}"
    )


def success(result, request_id="1", connection="keep-alive"):
    return reply("200 OK", f'{{"result":{result},"error":null,"id":{request_id}}}\n', connection)


def error(status, code, message, request_id="null"):
    body = f'{{"result":null,"error":{{"code":{code},"message":"{message}"}},"id":{request_id}}}\n'
    return reply(status, body)


def text(status, body):
    return reply(status, body, content_type="text/plain")


INVALID = "400 Bad Request"
UNKNOWN = "404 Not Found"
FAILED = "500 Internal Server Error"

# What a client sends, and what comes back. An empty reply: the server just ends the connection.
EXCHANGES = [
    (call("getblockcount"), success("7")),
    (post('{"method":"echo"}'), success("[]", "null")),
    (post('{"method":"echo","params":null,"id":[1,"x"]}'), success("[]", '[1,"x"]')),
    (post('{"method":"echo","params":["\\u00fc",1.50,null]}'), success('["ü",1.50,null]', "null")),
    # Who keeps the connection.
    (post('{"method":"echo","id":1}', "Connection: close\r\n"), success("[]", connection="close")),
    (post('{"method":"echo","id":1}', version="1.0"), success("[]", connection="close")),
    (post('{"method":"echo","id":1}', "CONNECTION:keep-alive\r\n", version="1.0"), success("[]")),
    (post('{"method":"echo","id":1}', "Connection: Keep-Alive\r\n"), success("[]")),
    # Requests that are none, and commands that fail.
    (post('{"id":"x","method":7}'), error(INVALID, -32600, "Method must be a string", '"x"')),
    (post('{"id":"x"}'), error(INVALID, -32600, "Missing method", '"x"')),
    (post('{"method":"echo","params":{}}'), error(INVALID, -32600, "Params must be an array")),
    (post("{"), error(FAILED, -32700, "Parse error")),
    (post(""), error(FAILED, -32700, "Parse error")),
    (post("[" * 100000), error(FAILED, -32700, "Parse error")),
    (post('"echo"'), error(FAILED, -32700, "Top-level object parse error")),
    (call("nothing"), error(UNKNOWN, -32601, "Method not found", "1")),
    (call("getbalance"), error(UNKNOWN, -32601, "Method not found (disabled)", "1")),
    (call("fail", "-8", '"Too \\"large\\""'), error(FAILED, -8, 'Too \\"large\\"', "1")),
    (call("fail"), error(FAILED, -1, "JSON value is not a string as expected", "1")),
    (call("crash"), text(FAILED, "Internal Server Error")),
    # Batches succeed whatever their parts do.
    (post("[]"), reply("200 OK", "[]\n", "keep-alive")),
    (
        post('[{"method":"getblockcount","id":1},5,{"method":"nothing","id":2}]'),
        reply(
            "200 OK",
            '[{"result":7,"error":null,"id":1},'
            '{"result":null,"error":{"code":-32600,"message":"Invalid Request object"},"id":null},'
            '{"result":null,"error":{"code":-32601,"message":"Method not found"},"id":2}]\n',
            "keep-alive",
        ),
    ),
    # Other paths, and REST without a password.
    (b"GET /other HTTP/1.1\r\n\r\n", text(UNKNOWN, "Not Found")),
    (b"GET /rest/other HTTP/1.1\r\n\r\n", text(UNKNOWN, "Not Found")),
    (b"GET /rest/test/5.json HTTP/1.1\r\n\r\n", text(INVALID, "Invalid hash: 5\r\n")),
    (b"GET /rest/test/crash HTTP/1.1\r\n\r\n", text(FAILED, "Internal Server Error")),
    (
        f"GET /rest/test/{HASH}.json HTTP/1.1\r\n\r\n".encode(),
        reply("200 OK", f'"{HASH}"\n', "keep-alive"),
    ),
    (
        f"GET /rest/test/{HASH}.hex HTTP/1.0\r\n\r\n".encode(),
        reply("200 OK", "0a" + "00" * 31 + "\n", content_type="text/plain"),
    ),
    # A body that is refused is not taken for the next request.
    (
        f"POST / HTTP/1.1\r\n{AUTHORIZATION}Content-Length: 33554433\r\n\r\n".encode() + call("getblockcount"),
        error(FAILED, -32700, "Parse error"),
    ),
    (
        f"GET /rest/test/{HASH}.json HTTP/1.1\r\nContent-Length: -1\r\n\r\n".encode() + call("getblockcount"),
        reply("200 OK", f'"{HASH}"\n'),
    ),
    # No HTTP, or too much of it.
    (b"PUT / HTTP/1.1\r\n\r\n", ""),
    (b"get / HTTP/1.1\r\n\r\n", ""),
    (b"POST  / HTTP/1.1\r\n\r\n", ""),
    (b"POST\r\n\r\n", ""),
    (b"POST /" + b"x" * 8192 + b" HTTP/1.1\r\n\r\n", ""),
    (b"POST / HTTP/1.1\r\n" + b"x: y\r\n" * 101 + AUTHORIZATION.encode() + b"\r\n", ""),
]


class Replies(RpcServerTest):
    def check(self, port, request, expected, piece_size):
        with Connection(port) as connection:
            connection.send(request, piece_size)
            received = re.sub("Date: [^\r]*", "Date: DATE", connection.receive_reply())
            self.assertEqual(received, expected)
            if "Connection: keep-alive" in expected:
                self.assertIn('"result":7', connection.ask(call("getblockcount")))
            else:
                self.assertTrue(connection.is_ended_by_server())

    def test_raw_requests_whole_and_in_pieces(self):
        _, port = self.start_server("-rest", *CREDENTIALS)
        for request, expected in EXCHANGES:
            for piece_size in (None, 7) if len(request) < 2000 else (None, 5000):
                with self.subTest(request=request[:200], piece_size=piece_size):
                    self.check(port, request, expected, piece_size)

    def test_connections_are_not_kept_when_the_user_does_not_want_it(self):
        _, port = self.start_server("-rpckeepalive=0", *CREDENTIALS)
        self.check(port, call("getblockcount"), success("7", connection="close"), None)
        self.check(port, b"GET /rest/test/1 HTTP/1.1\r\n\r\n", text(UNKNOWN, "Not Found"), None)

    def test_large_bodies(self):
        _, port = self.start_server(*CREDENTIALS)
        with Connection(port) as connection:
            self.assertEqual(len(connection.ask(call("letters", "30000000")).partition("\r\n\r\n")[2]), 30000034)
            many = ",".join(["12345678"] * 1000000)
            self.assertIn(f'{{"result":[{many}],', connection.ask(call("echo", many)))


class Passwords(RpcServerTest):
    def test_wrong_ones_cost_time_and_a_line_in_the_log(self):
        _, port = self.start_server(*CREDENTIALS)
        challenge = re.compile(
            "HTTP/1.0 401 Authorization Required\r\nDate: [^\r]*\r\nServer: varnex-json-rpc/2.2.1.1\r\n"
            'WWW-Authenticate: Basic realm="jsonrpc"\r\nContent-Type: text/html\r\nContent-Length: 296\r\n\r\n<!DOCTYPE'
        )
        attempts = [
            AUTHORIZATION.replace("Basic ", "basic "),
            AUTHORIZATION.replace("b3", "B3"),
            "Authorization: Basic b3duZXI6c2VzYW1lIQ==\r\n",  # one character more
            "Authorization: Basic\r\n",
        ]
        for header in attempts:
            with self.subTest(header=header), Connection(port) as connection:
                start = time.monotonic()
                # The reply survives although the body was never read.
                request = f"POST / HTTP/1.1\r\n{header}Content-Length: 2000000\r\n\r\n".encode() + bytes(2000000)
                self.assertRegex(connection.ask(request), challenge)
                self.assertGreaterEqual(time.monotonic() - start, 0.25)
        self.assertEqual(self.log().count("incorrect password attempt from 127.0.0.1\n"), len(attempts))
        self.assertNotIn(PASSWORD, self.log())

    def test_none_at_all_is_no_attempt(self):
        _, port = self.start_server()
        with Connection(port) as connection:
            self.assertIn("401 Authorization Required", connection.ask(b"POST / HTTP/1.1\r\n\r\n"))
        self.assertNotIn("incorrect password", self.log())


class States(RpcServerTest):
    def test_starting_up(self):
        process, port = self.start_server("-warmup", "-rest", *CREDENTIALS, stdin=subprocess.PIPE)
        with Connection(port) as connection:
            self.assertIn('"code":-32700', connection.ask(post("{")))
        with Connection(port) as connection:
            self.assertIn(error(FAILED, -28, "Loading...")[-80:], connection.ask(call("help")))
        with Connection(port) as connection:
            answer = connection.ask(b"GET /rest/nowhere HTTP/1.1\r\n\r\n")
            self.assertIn("HTTP/1.1 503 \r\n", answer)
            self.assertIn("\r\n\r\nService temporarily unavailable: Loading...\r\n", answer)
        process.stdin.write("\n")
        process.stdin.flush()
        answer = ""
        while '"result":7' not in answer:
            with Connection(port) as connection:
                answer = connection.ask(call("getblockcount"))

    def test_safe_mode(self):
        _, port = self.start_server("-warning=Odd blocks", *CREDENTIALS)
        for command, expected in [
            ("pay", error(FAILED, -2, "Safe mode: Odd blocks", "1")),
            ("nothing", error(UNKNOWN, -32601, "Method not found", "1")),
            ("getblockcount", success("7")),
        ]:
            with self.subTest(command=command), Connection(port) as connection:
                self.assertEqual(connection.ask(call(command)).partition("\r\n\r\n")[2], expected.partition("\r\n\r\n")[2])


class ManyClients(RpcServerTest):
    def connect(self, port, request=b""):
        connection = Connection(port)
        self.addCleanup(connection.close)
        connection.send(request)
        return connection

    def test_stalled_clients_delay_neither_others_nor_the_stop(self):
        process, port = self.start_server("-rpcthreads=1", *CREDENTIALS)
        stalled = [b"", b"POST / HT", call("echo", '"half a body"')[:-5]] * 3
        for request in stalled:
            self.connect(port, request)
        polls = [self.connect(port, call("longpoll")) for _ in range(3)]
        self.wait_for_commands("longpoll", 3)

        start = time.monotonic()
        thirteenth = self.connect(port)
        self.assertIn('"result":7', thirteenth.ask(call("getblockcount")))
        self.assertIn("Varnex server stopping", thirteenth.ask(call("stop")))
        for poll in polls:
            self.assertIn('"result":"woken"', poll.receive_reply())
        self.assertEqual(process.wait(timeout=PATIENCE), 0)
        self.assertLess(time.monotonic() - start, 20, "a client's time-out was waited for")

    def test_commands_beyond_the_threads_wait(self):
        process, port = self.start_server("-rpcthreads=0", *CREDENTIALS)  # counts as 1
        working = self.connect(port, call("work"))
        self.wait_for_commands("work")
        waiting = self.connect(port, call("getblockcount"))
        waiting.socket.settimeout(0.2)
        with self.assertRaises(TimeoutError):
            waiting.receive_reply()
        # But who asks for help, or for the stop. Then nobody waits for ever.
        self.assertIn("== Control ==", self.connect(port).ask(call("help")))
        self.assertIn("Varnex server stopping", self.connect(port).ask(call("stop")))
        self.assertEqual(process.wait(timeout=PATIENCE), 0)
        self.assertTrue(working.is_ended_by_server())

    def test_batches_end_when_the_server_stops(self):
        process, port = self.start_server(*CREDENTIALS)
        batch = '[{"method":"stop","id":1},{"method":"getblockcount","id":2}]'
        rest = '{"result":null,"error":{"code":-9,"message":"Shutting down"},"id":2}]\n'
        self.assertTrue(self.connect(port).ask(post(batch)).endswith(rest))
        self.assertEqual(process.wait(timeout=PATIENCE), 0)

    def test_those_who_keep_theirs_for_long_leave_room_for_others(self):
        for options, request, refusal in [
            (["-rest"], b"GET /rest/test/wait HTTP/1.1\r\n\r\n", "temporarily unavailable: too many requests"),
            ([], call("longpoll"), '"result":"busy"'),
        ]:
            with self.subTest(request=request):
                process, port = self.start_server(*options, *CREDENTIALS)
                clients = [self.connect(port, request) for _ in range(120)]
                answered = []
                end = time.monotonic() + PATIENCE
                while len(answered) < 70:
                    self.assertLess(time.monotonic(), end, f"{len(answered)} answers")
                    time.sleep(0.01)
                    answered = select.select([client.socket for client in clients], [], [], 0)[0]
                self.assertIn(refusal, answered[0].recv(1000).decode())
                self.assertIn("Varnex server stopping", self.connect(port).ask(call("stop")))
                self.assertEqual(process.wait(timeout=PATIENCE), 0)

    def test_the_longest_idle_one_makes_room(self):
        _, port = self.start_server(*CREDENTIALS)
        start = time.monotonic()
        clients = [self.connect(port) for _ in range(99)]
        polling = self.connect(port, call("longpoll"))
        self.assertIn('"result":7', clients[0].ask(call("getblockcount")))
        self.assertIn('"result":7', self.connect(port).ask(call("getblockcount")))
        self.assertGreaterEqual(time.monotonic() - start, 1, "cut off while it may be sending")
        self.assertTrue(clients[1].is_ended_by_server())
        self.assertIn('"result":7', clients[0].ask(call("getblockcount")))
        polling.socket.settimeout(0.05)
        self.assertRaises(TimeoutError, polling.receive_reply)


class Starting(RpcServerTest):
    def test_where_it_listens(self):
        local, everywhere = ["::1", "127.0.0.1"], ["::", "0.0.0.0"]
        for options, addresses in [
            ([], local),
            (["-rpcbind=0.0.0.0"], local),
            (["-rpcallowip=127.0.0.1"], local),
            (["-rpcallowip=127.0.0.0/7"], everywhere),
            (["-rpcallowip=10.0.0.0/8"], everywhere),
            (["-rpcallowip=10.0.0.0/8", "-rpcbind=127.0.0.1"], ["127.0.0.1"]),
            (["-rpcallowip=10.0.0.0/8", "-rpcbind=0.0.0.0", "-rpcbind=127.0.0.1"], ["0.0.0.0", "127.0.0.1"]),
            (
                ["-rpcallowip=10.0.0.0/8", "-rpcbind=127.0.0.1", "-rpcbind=127.0.0.1", "-rpcbind=0.0.0.0"],
                ["127.0.0.1", "127.0.0.1", "0.0.0.0"],
            ),
        ]:
            with self.subTest(options=options):
                self.home = self.fresh_directory()
                process, _ = self.start_server(*options)
                process.terminate()
                process.wait(timeout=PATIENCE)
                self.assertEqual(re.findall(r"(?<!ERROR: )Binding RPC on address (\S+)", self.log()), addresses)

    def test_what_is_wrong_is_told(self):
        with Connection(self.start_server()[1]) as other:
            taken = other.socket.getpeername()[1]
            for option, message in [
                ("-rpcallowip=10.0.0.0/33", "Invalid -rpcallowip subnet specification: 10.0.0.0/33. Valid are "),
                ("-rpcport=65536", "Invalid -rpcport: 65536"),
                ("-rpcport=x", "Invalid -rpcport: x"),
                (f"-rpcport={taken}", "An error occurred while setting up the RPC address "),
                ("-rpccookiefile=missing/cookie", "Error: A fatal internal error occured, see debug.log for details"),
            ]:
                with self.subTest(option=option):
                    status, output, errors = self.run_to_end(
                        "varnex-rpc-test-server", f"-datadir={self.fresh_directory()}", f"-rpcport={free_port()}", option
                    )
                    self.assertEqual((status, output, errors[: len(message)]), (0, "", message))
            message = "Could not parse -rpcbind value localhost as network address\n"
            options = [f"-datadir={self.home}", "-rpcallowip=1.2.3.4", "-rpcbind=localhost"]
            self.assertEqual(self.run_to_end("varnex-rpc-test-server", *options), (0, "", message))
            options = [f"-datadir={self.home}", "-rpcssl", "-rpcsslciphers=none"]
            self.assertIn("-rpcsslciphers=none", self.run_to_end("varnex-rpc-test-server", *options)[2])

    def test_nobody_else_is_told_the_password(self):
        for host in ["127.0.0.1", "::1"] if socket.has_ipv6 else ["127.0.0.1"]:
            port = free_port()
            family = socket.AF_INET6 if host == "::1" else socket.AF_INET
            with self.subTest(host=host), socket.create_server((host, port), family=family):
                status, _, errors = self.run_to_end(
                    "varnex-rpc-test-server", f"-datadir={self.home}", f"-rpcport={port}"
                )
                message = f"An error occurred while setting up the RPC address {host} port {port} for listening: "
                self.assertEqual((status, errors[: len(message)]), (0, message))
                self.assertFalse((self.home / "regtest" / ".cookie").exists())


class Stopping(RpcServerTest):
    def test_who_takes_the_port_is_told_no_password(self):
        """It is free while an answer is still on its way."""
        process, port = self.start_server()
        with Connection(port) as anybody:
            anybody.ask(b"POST / HTTP/1.1\r\n\r\n")  # its server has a cookie by now
        cookie = self.home / "regtest" / ".cookie"
        password = base64.b64encode(cookie.read_bytes()).decode()
        request = call("letters", "20000000").decode().replace(AUTHORIZATION, f"Authorization: Basic {password}\r\n")
        with Connection(port) as slow:
            slow.send(request.encode())
            slow.socket.recv(1)
            process.terminate()
            while process.poll() is None:
                with contextlib.suppress(OSError), socket.create_server(("127.0.0.1", port)):
                    self.assertFalse(cookie.exists())
                    return
        self.fail("It did not wait for the client.")


if __name__ == "__main__":
    unittest.main()
