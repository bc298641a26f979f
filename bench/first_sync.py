"""How long the first sync takes, as a multiple of the time that its signatures take by themselves on all processors:

    cmake --build --preset release --target varnexd varnex-sync-chain
    python3 bench/first_sync.py build/bin [--old DIRECTORY] [--blocks 5000] [--rounds 3]

It makes a chain, lets nodes import it from a file and fetch it from another node, with and without delay and with a
wallet that owns a tenth of all payments, and prints a line for each. With --old, the programs there take turns with the
others. On a busy machine look at the processor time: the rest is what others have left.
"""

import argparse
import asyncio
import contextlib
import os
import pathlib
import re
import statistics
import subprocess
import sys
import threading
import time

arguments = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
arguments.add_argument("programs", type=pathlib.Path)
arguments.add_argument("--old", type=pathlib.Path)
arguments.add_argument("--blocks", type=int, default=5000)
arguments.add_argument("--rounds", type=int, default=3)
arguments.add_argument("--only", help="the part of a line's name")
arguments = arguments.parse_args()

os.environ["VARNEX_PROGRAMS"] = str(arguments.programs.resolve())
sys.path.insert(0, str(pathlib.Path(__file__).parents[1] / "tests"))

from support import nodes, programs  # noqa: E402

DELAY = 0.05  # seconds, each way
MINED = 200  # blocks without payments
SETTINGS = ("checkblockindex=0", "checkmempool=0", "staking=0")  # with a block of its own the sync would be over
PROCESSORS = os.cpu_count()


class DelayedPort:
    """Passes connections on to a node, and everything that is said there a little later."""

    def __init__(self, target):
        self.target = target
        self.loop = asyncio.new_event_loop()
        self.port = nodes.free_port()
        self.loop.run_until_complete(asyncio.start_server(self.connected, "127.0.0.1", self.port))
        threading.Thread(target=self.loop.run_forever, daemon=True).start()

    async def connected(self, reader, writer):
        far_reader, far_writer = await asyncio.open_connection("127.0.0.1", self.target)
        await asyncio.gather(self.pass_on(reader, far_writer), self.pass_on(far_reader, writer))

    async def pass_on(self, reader, writer):
        while data := await reader.read(1 << 16):
            self.loop.call_later(DELAY, writer.write, data)
        self.loop.call_later(DELAY, writer.close)


class Measurement(nodes.NodeTest):
    """Nodes that live until the measurement ends."""

    def __init__(self, chain, keys):
        super().__init__()
        self.chain, self.keys = chain, keys

    def new_node(self, with_money=False):
        node = self.make_node(*SETTINGS)
        if with_money:
            node.start()
            node.rpc.importwallet(str(self.keys))
            node.stop()
        return node

    def watch(self, node):
        """Seconds, processor seconds and peak memory until the node has the chain, and how much longer the last tenth
        of the blocks took than the first."""
        start = time.monotonic()
        progress = [(0, node.rpc.getblockcount())]
        while progress[-1][1] < arguments.blocks:
            time.sleep(0.02)
            progress.append((time.monotonic() - start, node.rpc.getblockcount()))
        tenth = (arguments.blocks - MINED) / 10

        def reached(height):
            return next(seconds for seconds, there in progress if there >= height)

        first = reached(MINED + tenth) - reached(MINED)
        last = progress[-1][0] - reached(arguments.blocks - tenth)
        process = pathlib.Path("/proc") / str(node.process.pid)
        ticks = (process / "stat").read_text().rpartition(")")[2].split()[11:13]
        memory = int(re.search(r"VmHWM:\s*(\d+)", (process / "status").read_text()).group(1)) / 1024
        return progress[-1][0], sum(map(int, ticks)) / os.sysconf("SC_CLK_TCK"), memory, last / max(first, 0.001)

    def import_file(self, with_money=False):
        node = self.new_node(with_money)
        node.start(f"-loadblock={self.chain}")
        result = self.watch(node)
        node.wait_for_log("blocks from external file")
        milliseconds = re.search(r"blocks from external file in (\d+)ms", node.log()).group(1)
        return int(milliseconds) / 1000, *result[1:]

    def sync(self, delayed=False, with_money=False):
        server = self.new_node().start(f"-loadblock={self.chain}")
        server.wait_until(lambda: server.rpc.getblockcount() == arguments.blocks)
        node = self.new_node(with_money).start()
        port = DelayedPort(server.port).port if delayed else server.port
        node.rpc.addnode(f"127.0.0.1:{port}", "onetry")
        return self.watch(node)


CASES = {
    "import": lambda measurement: measurement.import_file(),
    "import, own payments": lambda measurement: measurement.import_file(with_money=True),
    "sync": lambda measurement: measurement.sync(),
    "sync, 50 ms each way": lambda measurement: measurement.sync(delayed=True),
    "sync, own payments": lambda measurement: measurement.sync(with_money=True),
}


def run(case, directory, *files):
    programs.PROGRAMS = directory
    measurement = Measurement(*files)
    measurement.setUp()
    try:
        return CASES[case](measurement)
    finally:
        measurement.doCleanups()


def make_chain(directory):
    """Kept beside the programs for later runs."""
    chain, keys = directory / f"sync-{arguments.blocks}.dat", directory / "sync-keys.txt"
    if not chain.exists():
        new = chain.with_suffix(".new")
        subprocess.run([directory / "varnex-sync-chain", "make", str(arguments.blocks), new, keys], check=True)
        new.replace(chain)
    return chain, keys


def main():
    directory = arguments.programs.resolve()
    files = make_chain(directory)

    def bare():
        command = [directory / "varnex-sync-chain", "check", files[0], str(PROCESSORS)]
        return map(float, subprocess.run(command, check=True, capture_output=True, text=True).stdout.split())

    versions = {"new": directory}
    if arguments.old:
        versions["old"] = arguments.old.resolve()
    print(f"{PROCESSORS} processors, {os.getloadavg()[0]:.1f} others at work; the median of {arguments.rounds}")
    print(f"{'':28}{'seconds':>9}{'x bare':>8}{'processor s':>13}{'x bare':>8}{'last/first':>12}{'MB':>7}")
    for case in CASES:
        if arguments.only and arguments.only not in case:
            continue
        results = {version: [] for version in versions}
        for _ in range(arguments.rounds):
            for version, place in versions.items():
                _, seconds, processor = bare()
                wall, used, memory, growth = run(case, place, *files)
                results[version].append((wall, wall / seconds, used, used / processor, growth, memory))
        for version, rounds in results.items():
            wall, ratio, used, used_ratio, growth, memory = map(statistics.median, zip(*rounds))
            print(
                f"{case + ', ' + version:28}{wall:9.2f}{ratio:8.2f}{used:13.2f}{used_ratio:8.2f}{growth:12.2f}{memory:7.0f}",
                flush=True,
            )


with contextlib.suppress(KeyboardInterrupt):
    main()
