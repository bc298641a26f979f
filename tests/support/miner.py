"""A miner outside of the node: it puts blocks together from the node's templates."""

import subprocess

from support.nodes import Block
from support.programs import PROGRAMS

ANYONE = "51"  # the output script that everybody may spend


def compact(data):
    """With its length in front; shorter than 253 bytes."""
    return bytes([len(data)]) + data


def coinbase(height, value, script=ANYONE):
    """Pays the whole value to the script. For heights from 17 to 127."""
    prevout = bytes(32) + b"\xff" * 4
    script_sig = compact(bytes([height])) + b"\0"
    output = value.to_bytes(8, "little") + compact(bytes.fromhex(script))
    return b"\x01\0\0\0\x01" + prevout + compact(script_sig) + b"\xff" * 4 + b"\x01" + output + bytes(4)


def mine(template, spoil=lambda head: head):
    """The next block, with the work done."""
    head = (
        template["version"].to_bytes(4, "little")
        + bytes.fromhex(template["previousblockhash"])[::-1]
        + bytes(32)
        + template["curtime"].to_bytes(4, "little")
        + bytes.fromhex(template["bits"])[::-1]
        + bytes(4)
    )
    transactions = [coinbase(template["height"], template["coinbasevalue"])]
    transactions += [bytes.fromhex(tx["data"]) for tx in template["transactions"]]
    block = (spoil(head) + bytes([len(transactions)]) + b"".join(transactions)).hex()
    answer = subprocess.run([PROGRAMS / "varnex-test-miner"], input=block, capture_output=True, text=True, check=True)
    name, data = answer.stdout.split()
    return Block(name, bytes.fromhex(data))
