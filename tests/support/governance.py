"""Proposals, final budgets and votes as every node has them: an independent model of their hashes and files.

Run by itself, it prints what stands in the tests of src/governance/.
"""

import struct

from masternodes import double_sha256, memory_order, sized

COIN = 100_000_000


def collateral(n):
    return memory_order(n) + struct.pack("<I", 1) + sized(b"") + b"\xff" * 4


def voter_key(n):
    return double_sha256(memory_order(n) + struct.pack("<I", 1))


def vote(voter, target, choice, time, signature):
    """A vote for a final budget has no choice."""
    body = collateral(voter) + target + (b"" if choice is None else struct.pack("<i", choice)) + struct.pack("<q", time)
    return double_sha256(body), body + sized(signature)


def proposal(name, url, start, end, amount, payee, time, fee):
    head, body = sized(name) + sized(url), struct.pack("<iiq", start, end, amount) + sized(payee)
    stamp = struct.pack("<q", time)
    return double_sha256(head + body), head + stamp + body + stamp + fee


def final_budget(name, start, payments, fee, time):
    body = struct.pack("<i", start) + bytes([len(payments)])
    for payee, amount, target in payments:
        body += sized(payee) + struct.pack("<q", amount) + target
    return double_sha256(sized(name) + body), sized(name) + fee + struct.pack("<q", time) + body + b"\0"


def question(name, description, end, time, fee):
    head = sized(name) + sized(description)
    return double_sha256(head + struct.pack("<i", end)), head + struct.pack("<iq", end, time) + fee


def mapped(entries):
    """In the order of the keys as numbers."""
    entries = sorted(entries, key=lambda entry: int.from_bytes(entry[0], "little"))
    return bytes([len(entries)]) + b"".join(key + value for key, value in entries)


def cache_file(magic, message_start, content):
    data = sized(magic) + message_start + content
    return data + double_sha256(data)


if __name__ == "__main__":
    regtest = bytes.fromhex("20ee32bc")
    payee = b"\x76\xa9\x14" + (7).to_bytes(20, "little") + b"\x88\xac"
    asked, asked_record = proposal(
        b"tea", b"tea.example", 288, 433, 10 * COIN, payee, 1_799_999_000, memory_order(5)
    )
    decided, decided_record = final_budget(
        b"main", 288, [(payee, 10 * COIN, asked)], memory_order(6), 1_799_999_500
    )
    yes, yes_record = vote(1, asked, 1, 1_799_999_600, b"signed")
    early, early_record = vote(2, memory_order(99), 2, 1_799_999_700, b"early")
    approval, approval_record = vote(1, decided, None, 1_799_999_800, b"approved")
    nothing = mapped([])
    budget = cache_file(
        b"MasternodeBudget",
        regtest,
        nothing * 4
        + mapped([(early, early_record)])
        + nothing
        + mapped([(asked, asked_record + mapped([(voter_key(1), yes_record)]))])
        + mapped([(decided, decided_record + mapped([(voter_key(1), approval_record)]))]),
    )
    asks, asks_record = question(b"tea", b"or coffee?", 900, 1_799_999_000, memory_order(5))
    opinion, opinion_record = vote(1, asks, 1, 1_799_999_600, b"signed")
    community = cache_file(
        b"MasternodeCommunityVote",
        regtest,
        nothing * 2
        + mapped([(early, early_record)])
        + mapped([(asks, asks_record + mapped([(voter_key(1), opinion_record)]))]),
    )
    for name, digest in ("proposal", asked), ("vote", yes), ("budget", decided), ("approval", approval), ("question", asks):
        print(name, digest[::-1].hex())
    for name, data in ("budget.dat", budget), ("communityvote.dat", community):
        print(name, len(data), data[-32:].hex())
