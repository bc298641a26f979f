"""Peers with a chain, honest and otherwise, that a node loads its blocks from:

    honest = ChainPeer(blocks).listen()
    node.rpc.addnode(honest.address, "onetry")
    Silent(blocks).call(node.port)

Each kind overrides what it does differently. They run on threads of their own until `close`.
"""

import contextlib
import itertools
import os
import socket
import threading
import time

from support.peers import BLOCK, Peer, inventory, message, read_inventory, read_locator

LIST = 500  # names in an answer

_hosts = itertools.count(2)


def next_host():
    """Nodes connect to no address twice."""
    return f"127.0.{os.getpid() % 250 + 1}.{next(_hosts)}"


class ChainPeer:
    """Answers as a node does, and names no block twice."""

    def __init__(self, blocks, height=None):
        self.blocks = list(blocks)
        self.places = {block.hash: place for place, block in enumerate(self.blocks)}
        self.height = len(self.blocks) if height is None else height
        self.host = next_host()
        self.sent = []  # names of the blocks that have left
        self.listener = None
        self.peers = []
        self.meetings = 0  # peers so far
        self.closing = False

    # How the connection comes about.

    def listen(self):
        self.listener = socket.create_server((self.host, 0))
        self.address = f"{self.host}:{self.listener.getsockname()[1]}"
        self.start(self.accept)
        return self

    def accept(self):
        with self.listener, contextlib.suppress(OSError):
            while True:
                connection, _ = self.listener.accept()
                self.start(self.run, Peer.of(connection))

    def call(self, port):
        self.start(self.run, Peer(port, source=self.host))
        return self

    def start(self, task, *arguments):
        threading.Thread(target=task, args=arguments, daemon=True).start()

    def close(self):
        self.closing = True
        if self.listener:
            self.listener.shutdown(socket.SHUT_RDWR)
        for peer in list(self.peers):
            peer.disconnect()

    # What it says.

    def run(self, peer):
        self.peers.append(peer)
        self.meetings += 1
        peer.named = set()
        with contextlib.suppress(OSError, ConnectionError):
            peer.send_version(height=self.height)
            self.greet(peer)
            while not self.closing and (received := peer.next_message()):
                self.handle(peer, *received)
        self.peers.remove(peer)
        peer.close()

    def handle(self, peer, command, payload):
        if command == "version":
            peer.send("verack")
        elif command == "ping":
            peer.send("pong", payload)
        elif command == "getblocks":
            self.name_blocks(peer, read_locator(payload)[0])
        elif command == "getdata":
            self.send_blocks(peer, [name for kind, name in read_inventory(payload) if kind == BLOCK])

    def greet(self, peer):
        pass

    def name(self, peer, names):
        new = [name for name in names if name not in peer.named]
        peer.named.update(new)
        if new:
            peer.send("inv", inventory(BLOCK, new))

    def name_blocks(self, peer, known):
        first = next((self.places[name] + 1 for name in known if name in self.places), 0)
        self.name(peer, [block.hash for block in self.blocks[first : first + LIST]])

    def send_blocks(self, peer, names):
        for name in names:
            if name in self.places:
                self.send_block(peer, self.blocks[self.places[name]])

    def send_block(self, peer, block):
        self.sent.append(block.hash)
        peer.send("block", block.data)

    def announce(self, block):
        """It has just come."""
        self.places[block.hash] = len(self.blocks)
        self.blocks.append(block)
        for peer in list(self.peers):
            with contextlib.suppress(OSError):
                self.name(peer, [block.hash])


class Silent(ChainPeer):
    """Answers no question for blocks."""

    def name_blocks(self, peer, known):
        pass


class Withholding(ChainPeer):
    """Names blocks, and sends none."""

    def send_blocks(self, peer, names):
        pass


class WithholdingTheNext(ChainPeer):
    """Sends all blocks but those that would come next."""

    def send_blocks(self, peer, names):
        super().send_blocks(peer, names[1:])


class Inventing(Withholding):
    """Names blocks that do not exist."""

    def name_blocks(self, peer, known):
        self.name(peer, [os.urandom(32).hex() for _ in range(LIST)])


class Slow(ChainPeer):
    """Sends a block now and then."""

    PAUSE = 1

    def send_block(self, peer, block):
        time.sleep(self.PAUSE)
        super().send_block(peer, block)


class Backwards(ChainPeer):
    """Sends the last block first."""

    def send_blocks(self, peer, names):
        super().send_blocks(peer, names[::-1])


class Changing(ChainPeer):
    """Sends other transactions than the block's."""

    def send_block(self, peer, block):
        peer.send("block", block.data[:-1] + bytes([block.data[-1] ^ 1]))


class Endless(ChainPeer):
    """Begins a block that never ends."""

    def send_blocks(self, peer, names):
        peer.send_bytes(message("block", size=0x200000)[:24])
        while not self.closing and peer.send_bytes(b"x"):
            time.sleep(0.5)


class Leaving(ChainPeer):
    """Ends the connection in the middle."""

    def send_block(self, peer, block):
        if len(self.sent) % 50 == 49:
            self.sent.append(None)
            raise ConnectionError
        super().send_block(peer, block)


BAD = [Silent, Withholding, WithholdingTheNext, Inventing, Slow, Backwards, Changing, Endless, Leaving]
