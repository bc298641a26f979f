"""A peer that speaks the network protocol byte by byte, so that a test can say what no real node would:

    peer = Peer(node.port)
    peer.shake_hands()
    peer.send("ping", bytes(8))
    self.assertEqual(peer.receive("pong"), bytes(8))
"""

import contextlib
import hashlib
import select
import socket
import struct
import time

from support.programs import PATIENCE

MESSAGE_START = bytes.fromhex("20ee32bc")  # of the regression-test network
PROTOCOL_VERSION = 70920
NODE_NETWORK = 1

TX, BLOCK = 1, 2  # kinds of inventory


def double_sha256(data):
    return hashlib.sha256(hashlib.sha256(data).digest()).digest()


def message(command, payload=b"", start=MESSAGE_START, size=None, checksum=None):
    """Right in every byte, unless the test says otherwise."""
    size = len(payload) if size is None else size
    checksum = double_sha256(payload)[:4] if checksum is None else checksum
    return start + struct.pack("<12sI", command.encode(), size) + checksum + payload


# The parts of payloads. Hashes are texts, as commands show them.


def compact_size(n):
    if n < 253:
        return bytes([n])
    return b"\xfd" + struct.pack("<H", n) if n < 0x10000 else b"\xfe" + struct.pack("<I", n)


def read_compact_size(data):
    """The number, and what follows it."""
    form = {253: "<H", 254: "<I", 255: "<Q"}.get(data[0])
    if form is None:
        return data[0], data[1:]
    end = 1 + struct.calcsize(form)
    return struct.unpack(form, data[1:end])[0], data[end:]


def inventory(kind, hashes):
    items = [struct.pack("<i", kind) + bytes.fromhex(name)[::-1] for name in hashes]
    return compact_size(len(items)) + b"".join(items)


def read_inventory(payload):
    """Pairs of kind and hash."""
    count, data = read_compact_size(payload)
    return [
        (struct.unpack_from("<i", data, at)[0], data[at + 4 : at + 36][::-1].hex())
        for at in range(0, count * 36, 36)
    ]


def read_locator(payload):
    """The hashes of a "getblocks", and the one to stop at."""
    count, data = read_compact_size(payload[4:])
    names = [data[at : at + 32][::-1].hex() for at in range(0, (count + 1) * 32, 32)]
    return names[:-1], names[-1]


def address(host, port=5003, services=NODE_NETWORK):
    return struct.pack("<Q", services) + bytes(10) + b"\xff\xff" + socket.inet_aton(host) + struct.pack(">H", port)


def timed_address(host, seconds):
    return struct.pack("<I", seconds) + address(host)


class Peer:
    def __init__(self, port, host="127.0.0.1", source=""):
        self.use(socket.create_connection((host, port), source_address=(source, 0)))

    @classmethod
    def of(cls, connection):
        """For one that the node has made."""
        peer = cls.__new__(cls)
        peer.use(connection)
        return peer

    def use(self, connection):
        self.socket = connection
        self.socket.setsockopt(socket.IPPROTO_TCP, socket.TCP_NODELAY, 1)
        self.socket.setsockopt(socket.SOL_SOCKET, socket.SO_RCVTIMEO, struct.pack("ll", PATIENCE, 0))

    def __enter__(self):
        return self

    def __exit__(self, *_):
        self.close()

    def close(self):
        self.socket.close()

    def disconnect(self):
        """Also wakes a thread that reads."""
        with contextlib.suppress(OSError):
            self.socket.shutdown(socket.SHUT_RDWR)

    def send_bytes(self, data, piece_size=None):
        """False when the node has ended the connection."""
        piece_size = piece_size or max(len(data), 1)
        with contextlib.suppress(ConnectionError):
            for start in range(0, len(data), piece_size):
                self.socket.sendall(data[start : start + piece_size])
            return True
        return False

    def send(self, command, payload=b""):
        return self.send_bytes(message(command, payload))

    def next_message(self):
        """Its command and payload. None when the node has ended the connection."""
        with contextlib.suppress(ConnectionError):
            header = self.socket.recv(24, socket.MSG_WAITALL)
            if len(header) == 24:
                command, size = struct.unpack("<12sI", header[4:20])
                payload = self.socket.recv(size, socket.MSG_WAITALL) if size else b""
                assert header == message(command.rstrip(b"\0").decode(), payload)[:24], "a damaged message"
                return command.rstrip(b"\0").decode(), payload
        return None

    def receive(self, *commands):
        """The payload of the next message with one of these commands. What comes before it is skipped."""
        while True:
            received = self.next_message()
            if received is None:
                raise ConnectionError(f"The node has ended the connection instead of sending {commands}.")
            if received[0] in commands:
                return received[1]

    def is_ended_by_node(self):
        """Reads on until it is."""
        while self.next_message() is not None:
            pass
        return True

    def send_version(self, version=PROTOCOL_VERSION, height=0, seconds=None, nonce=1):
        seconds = int(time.time()) if seconds is None else seconds
        nowhere = address("0.0.0.0", 0)
        self.send(
            "version",
            struct.pack("<iQq", version, NODE_NETWORK, seconds)
            + nowhere
            + nowhere
            + struct.pack("<Q", nonce)
            + b"\x06/test/"
            + struct.pack("<i?", height, True),
        )

    def shake_hands(self, **version):
        """As whoever connects does it."""
        self.send_version(**version)
        self.receive("verack")
        self.send("verack")
        return self

    def wait_until_handled(self):
        """All that was sent until now."""
        nonce = struct.pack("<d", time.monotonic())
        self.send("ping", nonce)
        while self.receive("pong") != nonce:
            pass

    def serve(self, blocks, until):
        """Plays a node with this chain, until the condition holds."""
        places = {block.hash: place for place, block in enumerate(blocks)}
        self.send("inv", inventory(BLOCK, [blocks[-1].hash]))
        while not until():
            if not select.select([self.socket], [], [], 0.05)[0]:
                continue
            command, payload = self.next_message()
            if command == "getblocks":
                known, stop = read_locator(payload)
                first = max((places[name] + 1 for name in known if name in places), default=0)
                wanted = blocks[first : places.get(stop, len(blocks))]
                self.send("inv", inventory(BLOCK, [block.hash for block in wanted]))
            elif command == "getdata":
                for kind, name in read_inventory(payload):
                    if kind == BLOCK and name in places:
                        self.send("block", blocks[places[name]].data)
