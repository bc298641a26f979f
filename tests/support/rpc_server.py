"""The test server (rpc_test_server.cpp), and what speaking to a server needs."""

import base64
import contextlib
import random
import re
import socket
import time

from support.programs import PATIENCE, ProgramTest

PASSWORD = "sesame"
AUTHORIZATION = "Authorization: Basic " + base64.b64encode(b"owner:" + PASSWORD.encode()).decode() + "\r\n"


taken_ports = []


def free_port():
    """A port on which nobody listens, on either loopback address. The system gives none of these to others, and until
    this process ends, no other test takes it."""
    while True:
        port = random.randrange(10_000, 32_000)
        with contextlib.suppress(OSError):
            claim = socket.socket(socket.AF_UNIX)
            claim.bind(f"\0varnex-test-port-{port}")  # a name that only one can hold
            taken_ports.append(claim)
            socket.create_server(("127.0.0.1", port)).close()
            if socket.has_ipv6:
                socket.create_server(("::1", port), family=socket.AF_INET6).close()
            return port


def post(body, headers="", version="1.1"):
    """A request with the right password."""
    length = f"Content-Length: {len(body.encode())}\r\n"
    return f"POST / HTTP/{version}\r\n{AUTHORIZATION}{length}{headers}\r\n{body}".encode()


def call(method, *params):
    return post(f'{{"method":"{method}","params":[{",".join(params)}],"id":1}}')


class Connection:
    """A client's connection, which sends and receives bytes."""

    def __init__(self, port, host="127.0.0.1"):
        self.socket = socket.create_connection((host, port), timeout=PATIENCE)
        self.socket.setsockopt(socket.IPPROTO_TCP, socket.TCP_NODELAY, 1)
        self.received = self.socket.makefile("rb")

    def __enter__(self):
        return self

    def __exit__(self, *_):
        self.close()

    def close(self):
        self.received.close()
        self.socket.close()

    def send(self, data, piece_size=None):
        piece_size = piece_size or max(len(data), 1)
        with contextlib.suppress(ConnectionError):  # the server may have heard enough
            for start in range(0, len(data), piece_size):
                self.socket.sendall(data[start : start + piece_size])

    def receive_reply(self):
        """Head and body of one reply; fewer bytes when the server ends the connection."""
        head = b""
        while not head.endswith(b"\r\n\r\n"):
            line = self.received.readline()
            if not line:
                return head.decode()
            head += line
        length = int(re.search(rb"Content-Length: (\d+)", head).group(1))
        return (head + self.received.read(length)).decode()

    def is_ended_by_server(self):
        return self.received.read(1) == b""

    def ask(self, request):
        self.send(request)
        return self.receive_reply()


class RpcServerTest(ProgramTest):
    """Starts test servers, each with a data directory and a port of its own."""

    def start_server(self, *options, port=None, **process_options):
        port = port or free_port()
        process = self.start(
            "varnex-rpc-test-server",
            f"-datadir={self.home}",
            f"-rpcport={port}",
            "-debug=rpc",
            *options,
            **process_options,
        )
        self.addCleanup(process.communicate)
        self.addCleanup(process.kill)
        while process.poll() is None:
            with contextlib.suppress(ConnectionRefusedError), Connection(port):
                return process, port
            time.sleep(0.005)
        self.fail(process.communicate()[1])

    def log(self):
        return (self.home / "regtest" / "debug.log").read_text()

    def wait_for_commands(self, method, count=1):
        """Until so many have begun to run."""
        while self.log().count(f"method={method}\n") < count:
            time.sleep(0.01)
