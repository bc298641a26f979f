"""Real nodes of the regression-test network, and blocks for them:

    class Something(NodeTest):
        def test_that_it_happens(self):
            node = self.start_node("-txindex=0")
            self.assertEqual(node.rpc.getblockcount(), 0)
            node.import_blocks(make_blocks(5))
            node.restart()
            self.assertEqual(node.rpc.getblockcount(), 5)
"""

import contextlib
import functools
import json
import os
import pathlib
import re
import signal
import subprocess
import time
import typing

from support.programs import PATIENCE, PROGRAMS, ProgramTest
from support.rpc_server import PASSWORD, Connection, call, free_port

IN_WARMUP = -28
MINING_STEP = 125  # seconds
MESSAGE_START = bytes.fromhex("20ee32bc")


class RpcError(Exception):
    def __init__(self, error):
        super().__init__(error["message"])
        self.code = error["code"]


class Rpc:
    """The commands as methods: rpc.getblockhash(5)."""

    def __init__(self, port):
        self._port = port

    def __getattr__(self, method):
        return functools.partial(self.call, method)

    def call(self, method, *params):
        return json.loads(self.call_for_text(method, *map(json.dumps, params)))

    def call_for_text(self, method, *params):
        """The result as the node has written it. The parameters are texts in JSON."""
        with Connection(self._port) as connection:
            reply = connection.ask(call(method, *params))
        head, _, body = reply.partition("\r\n\r\n")
        if not body.startswith("{"):
            raise ConnectionError(head or "no reply")
        answer = json.loads(body)
        if answer["error"] is not None:
            raise RpcError(answer["error"])
        return body.removeprefix('{"result":').rpartition(',"error":null')[0]


class Node:
    """One varnexd with a data directory, a configuration file and ports of its own. It keeps them between its runs, and
    knows no other node but those of "-connect" and "-addnode"."""

    program = "varnexd"

    def __init__(self, test, settings=()):
        self.test = test
        self.directory = test.fresh_directory()
        self.chain_directory = self.directory / "regtest"
        self.port = free_port()
        self.rpc_port = free_port()
        self.rpc = Rpc(self.rpc_port)
        self.process = None
        self.clock = 0
        lines = [
            "regtest=1",
            "rpcuser=owner",
            f"rpcpassword={PASSWORD}",
            f"rpcport={self.rpc_port}",
            f"port={self.port}",
            f"bind=127.0.0.1:{self.port}",
            "discover=0",
            "listenonion=0",
            "dnsseed=0",
            *settings,
        ]
        (self.directory / "varnex.conf").write_text("\n".join(lines) + "\n")

    def launch(self, *options, **process_options):
        """Starts it and returns at once. Its output goes to files: nobody reads pipes all the time."""
        with open(self.directory / "stdout", "w") as output, open(self.directory / "stderr", "w") as errors:
            self.process = self.test.start(
                self.program, *self.place(), *options, stdout=output, stderr=errors, **process_options
            )
        return self

    def place(self):
        return [f"-datadir={self.directory}"]

    def start(self, *options, **process_options):
        """Starts it, and returns when it runs commands."""
        self.launch(*options, **process_options)
        self.wait_until(self.is_ready)
        if self.clock:
            self.rpc.setmocktime(self.clock)
        return self

    def is_ready(self):
        self.test.assertIsNone(self.process.poll(), f"The node has ended: {self.errors()}")
        return self.answers()

    def answers(self):
        try:
            self.rpc.help()
            return True
        except ConnectionError:
            return False
        except RpcError as error:
            if error.code != IN_WARMUP:
                raise
            return False

    def wait_until(self, condition):
        if not self.happens_within(PATIENCE, condition):
            self.test.fail(f"It does not happen. What the nodes said last:\n{self.test.last_words()}")

    def happens_within(self, seconds, condition):
        end = time.monotonic() + seconds
        while not condition():
            if time.monotonic() > end:
                return False
            time.sleep(0.02)
        return True

    def wait_for_log(self, text):
        self.wait_until(lambda: text in self.log())

    # How a run ends.

    def interrupt(self):
        """As Ctrl-C does."""
        self.process.send_signal(signal.SIGINT)

    def wait_for_end(self):
        """The exit status."""
        return self.process.wait(PATIENCE)

    def stop(self):
        self.rpc.stop()
        self.test.assertEqual(self.wait_for_end(), 0, self.errors())

    def kill(self):
        """As a power cut does, but for what the system still writes."""
        if self.process:
            self.process.kill()
            self.process.wait()
            self.test.assertNotIn("Sanitizer", self.errors())

    def restart(self, *options):
        self.stop()
        return self.start(*options)

    # What it tells.

    def log(self):
        with contextlib.suppress(FileNotFoundError):
            return (self.chain_directory / "debug.log").read_text()
        return ""

    def output(self):
        return (self.directory / "stdout").read_text()

    def errors(self):
        return (self.directory / "stderr").read_text()

    def files(self):
        """What lies in its directory, but for the log and the output: the time of the last change by path."""
        paths = (path for path in self.directory.rglob("*") if path.name not in ("debug.log", "stdout", "stderr"))
        return {path: path.stat().st_mtime_ns for path in paths}

    def memory(self):
        """That it holds now, in bytes."""
        status = (pathlib.Path("/proc") / str(self.process.pid) / "status").read_text()
        return 1024 * int(re.search(r"VmRSS:\s*(\d+) kB", status).group(1))

    # What the test does to it.

    def set_clock(self, seconds):
        """Stops the node's clock at this time, also in later runs. 0 lets it go on. With the time of the newest block,
        the node knows that it is up to date."""
        self.clock = seconds
        self.rpc.setmocktime(seconds)

    def finish_sync(self):
        """Moves its clock on until it has asked its peers for all about masternodes, which takes half a minute. Before
        that, its coins stake no block."""
        self.clock = self.clock or int(time.time())

        def step():
            self.set_clock(self.clock + 5)
            return self.happens_within(0.3, lambda: self.rpc.getstakingstatus()["mnsync"])

        self.wait_until(step)

    def mine_chain(self, count, end):
        """Lets the wallet mine so many blocks, 125 s after each other: other steps take up to 700 times the work. The
        clock stops at `end`, the time of the last one: were it to go on, the wallet could stake the next."""
        for clock in range(end - (count - 1) * MINING_STEP, end + 1, MINING_STEP):
            self.set_clock(clock)
            self.rpc.setgenerate(True, 1)

    def import_blocks(self, blocks, *options):
        """Starts it anew with these blocks, and returns when it has read them."""
        path = self.directory / "import.dat"
        write_block_file(path, blocks)
        if self.process and self.process.poll() is None:
            self.stop()
        self.start(f"-loadblock={path}", *options)
        self.wait_until(lambda: self.rpc.getblockcount() >= len(blocks))


class NodeTest(ProgramTest):
    def setUp(self):
        super().setUp()
        self.nodes = []

    def make_node(self, *settings, kind=Node):
        """A node that does not run yet. The settings stand in its configuration file."""
        node = kind(self, settings)
        self.nodes.append(node)
        self.addCleanup(node.kill)
        return node

    def start_node(self, *options, **process_options):
        return self.make_node().start(*options, **process_options)

    def last_words(self):
        """The end of each node's log, for whoever reads why a test failed."""
        ends = ("\n".join(node.log().splitlines()[-15:]) for node in self.nodes)
        return "\n\n".join(f"node {number}:\n{end}" for number, end in enumerate(ends, 1))

    def subscribe(self, address, *topics):
        """A file that receives a line for each ZeroMQ message: the topic, then the body and the count as hex."""
        path = self.fresh_directory() / "messages"
        with open(path, "w") as output:
            subscriber = self.start("varnex-test-subscriber", address, *topics, stdout=output)
        self.addCleanup(subscriber.communicate)
        self.addCleanup(subscriber.kill)
        return path


class Block(typing.NamedTuple):
    hash: str
    data: bytes

    @property
    def time(self):
        return int.from_bytes(self.data[68:72], "little")


@functools.cache
def make_blocks(count, spacing=60, fork=0, seed=0, more=0):
    """Valid blocks from height 1 on: 200 mined ones, then staked ones, the last of which creates so many coins `more`
    than its reward. The same numbers make the same blocks, and chains with other seeds share the blocks up to the height
    `fork`. The first 24 cost nothing; 200 take seconds, so they are kept for later runs."""
    program = PROGRAMS / "varnex-test-blocks"
    arguments = [str(n) for n in (count, spacing, fork, seed, more)]
    kept = PROGRAMS.parent / "test-blocks" / "-".join(arguments)
    if not kept.exists() or kept.stat().st_mtime < program.stat().st_mtime:
        text = subprocess.run([program, *arguments], check=True, capture_output=True, text=True).stdout
        kept.parent.mkdir(exist_ok=True)
        new = kept.with_name(f"{kept.name}.{os.getpid()}")
        new.write_text(text)
        new.replace(kept)
    lines = kept.read_text().splitlines()
    return tuple(Block(name, bytes.fromhex(data)) for name, data in map(str.split, lines))


def write_block_file(path, blocks):
    """In the form of the node's own block files."""
    with open(path, "wb") as file:
        for block in blocks:
            file.write(MESSAGE_START + len(block.data).to_bytes(4, "little") + block.data)
