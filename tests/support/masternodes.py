"""What masternodes are to every node: an independent model of their scores and ranks, and of their files.

Run by itself, it prints what stands in the tests of src/masternode/.
"""

import hashlib
import struct


def double_sha256(data):
    return hashlib.sha256(hashlib.sha256(data).digest()).digest()


def number(data):
    return int.from_bytes(data, "little")


def score(block_hash, txid, index):
    """Of a collateral, by the hash of the block before the height in question; bytes as they lie in memory."""
    collateral = ((number(txid) + index) % 2**256).to_bytes(32, "little")
    return abs(number(double_sha256(block_hash + collateral)) - number(double_sha256(block_hash)))


def compact(value):
    size = (value.bit_length() + 7) // 8
    mantissa = value << 8 * (3 - size) if size <= 3 else value >> 8 * (size - 3)
    if mantissa & 0x800000:  # the sign
        mantissa, size = mantissa >> 8, size + 1
    return size << 24 | mantissa


def ranked(block_hash, collaterals):
    """The pairs of txid and index, the best first."""
    return sorted(collaterals, key=lambda out: (-compact(score(block_hash, *out)), number(out[0]), out[1]))


def sized(data):
    assert len(data) < 253
    return bytes([len(data)]) + data


def cache_file(message_start, txid, index, host, port, keys, signature, time, ping_block, ping_time, ping_signature):
    """The file of a node that knows one enabled masternode, with its collateral in block 7, and has asked nobody."""
    vin = txid + struct.pack("<I", index) + sized(b"") + b"\xff" * 4
    address = bytes(10) + b"\xff\xff" + bytes(host) + struct.pack(">H", port)
    announcement = vin + address + sized(keys[0]) + sized(keys[1]) + sized(signature) + struct.pack("<qi", time, 70920)
    ping = vin + ping_block + struct.pack("<q", ping_time) + sized(ping_signature)
    data = sized(b"MasternodeCache") + message_start
    # Enabled; of an age of 1 at height 7; two flags and three numbers that nobody uses any more.
    data += b"\1" + announcement + struct.pack("<i", 1) + ping + struct.pack("<ii??qii", 1, 7, False, True, 0, 0, 0)
    data += bytes(3)
    data += b"\1" + double_sha256(struct.pack("<q", time) + sized(keys[0])) + announcement + ping + bytes(8)
    data += b"\1" + double_sha256(vin + struct.pack("<q", ping_time)) + ping
    return data + double_sha256(data)


def payments_file(message_start, votes):
    """Of votes that are a collateral's txid and index, a height, a payee and a signature; one for each payee."""
    entries, tallies = {}, {}
    for txid, index, height, payee, signature in votes:
        name = double_sha256(sized(payee) + struct.pack("<i", height) + txid + struct.pack("<I", index))
        vin = txid + struct.pack("<I", index) + sized(b"") + b"\xff" * 4
        entries[number(name)] = name + vin + struct.pack("<i", height) + sized(payee) + sized(signature)
        tallies.setdefault(height, []).append(sized(payee) + struct.pack("<i", 1))
    data = sized(b"MasternodePayments") + message_start
    data += bytes([len(entries)]) + b"".join(entries[key] for key in sorted(entries))
    data += bytes([len(tallies)])
    for height in sorted(tallies):
        data += struct.pack("<ii", height, height) + bytes([len(tallies[height])]) + b"".join(tallies[height])
    return data + double_sha256(data)


def memory_order(n):
    return n.to_bytes(32, "little")


if __name__ == "__main__":
    for txid, index in (1, 0), (2**256 - 1, 2), (7, 3):
        print("score", f"{score(memory_order(99), memory_order(txid), index):064x}")
    for height in 100, 101:
        best = ranked(memory_order(height - 1), [(memory_order(n), 1) for n in range(1, 13)])
        print("ranks for", height, [number(txid) for txid, _ in best])
    file = cache_file(
        message_start=bytes.fromhex("338ae5a8"),  # of the test network
        txid=memory_order(5),
        index=1,
        host=(1, 2, 3, 4),
        port=15003,
        keys=(b"\2" * 33, b"\4" * 65),
        signature=b"announced",
        time=1_799_999_000,
        ping_block=memory_order(9),
        ping_time=1_799_999_900,
        ping_signature=b"pinged",
    )
    print("mncache.dat", len(file), file[-32:].hex())
    file = payments_file(
        message_start=bytes.fromhex("338ae5a8"),
        votes=[(memory_order(7), 1, 1234, b"\x76\xa9\x14" + bytes([n]) * 20 + b"\x88\xac", b"voted") for n in (1, 2)],
    )
    print("mnpayments.dat", len(file), file[-32:].hex())
