"""A room includes headers only of the rooms that its CMakeLists.txt names, and of those that they use."""

import pathlib
import re
import unittest

SOURCE = pathlib.Path(__file__).resolve().parent.parent / "src"


def rooms_used_by_name():
    used = {}
    for listfile in SOURCE.glob("*/CMakeLists.txt"):
        call = re.search(r"varnex_room\((.*?)\)", listfile.read_text(), re.S)
        if call:
            uses = re.search(r"\bUSES\b([a-z\s]*)", call.group(1))
            used[listfile.parent.name] = set(uses.group(1).split()) if uses else set()
    return used


def closure(room, used):
    open_rooms = {room}
    for below in used[room]:
        open_rooms |= closure(below, used)
    return open_rooms


class Rooms(unittest.TestCase):
    def test_no_room_reaches_up(self):
        used = rooms_used_by_name()
        self.assertIn("foundation", used)
        offences = []
        for room in used:
            allowed = closure(room, used)
            for source in sorted((SOURCE / room).rglob("*.[ch]*")):
                for included in re.findall(r'^\s*#include "([a-z_]+)/', source.read_text(), re.M):
                    if included in used and included not in allowed:
                        offences.append(f"{source.relative_to(SOURCE)} includes {included}/")
        self.assertEqual(offences, [])


if __name__ == "__main__":
    unittest.main()
