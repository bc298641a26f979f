"""A room includes headers only of the rooms that its CMakeLists.txt names, and of those that they use. So do programs."""

import pathlib
import re
import unittest

SOURCE = pathlib.Path(__file__).resolve().parent.parent / "src"


def calls_of(function):
    """The folder, the arguments before USES and the rooms behind it of each call in the lists of the build."""
    for listfile in sorted(SOURCE.rglob("CMakeLists.txt")):
        for call in re.findall(rf"^ *{function}\((.*?)\)", listfile.read_text(), re.M | re.S):
            arguments, _, rest = call.partition("USES")
            yield listfile.parent, arguments.split(), re.match(r"[a-z_\s]*", rest).group().split()


def includes_of(source):
    return re.findall(r'^\s*#include "(\w+/[^"]+)"', source.read_text(), re.M)


def room_of(path):
    """The room of "qt/kit/units.h" is qt_kit."""
    return "_".join(path.split("/")[:-1])


def sources_of_program(folder, names):
    """The files of the program, and the headers beside them that they include."""
    found, waiting = set(), [folder / name for name in names]
    while waiting:
        source = waiting.pop()
        if source not in found:
            found.add(source)
            waiting += [SOURCE / path for path in includes_of(source) if path.startswith(f"{folder.name}/")]
    return found


class Rooms(unittest.TestCase):
    def setUp(self):
        self.folders, self.used = {}, {}
        for folder, (room, *_), rooms in calls_of("varnex_room"):
            self.folders[room], self.used[room] = folder, rooms
            self.assertEqual(room, room_of(f"{folder.relative_to(SOURCE)}/"))
        self.assertLess({"foundation", "qt_kit"}, self.used.keys())

    def open_to(self, rooms):
        return set(rooms).union(*(self.open_to(self.used[room]) for room in rooms))

    def assert_stays_below(self, sources, rooms):
        closed = self.used.keys() - self.open_to(rooms)
        offences = [
            f"{source.relative_to(SOURCE)} includes {path}"
            for source in sorted(sources)
            for path in includes_of(source)
            if room_of(path) in closed
        ]
        self.assertEqual(offences, [])

    def test_no_room_reaches_up(self):
        for room in self.used:
            with self.subTest(room):
                self.assert_stays_below(self.folders[room].rglob("*.[ch]*"), [room])

    def test_no_program_reaches_beyond_its_rooms(self):
        programs = list(calls_of("varnex_program"))
        self.assertTrue(programs)
        for folder, (program, *names), rooms in programs:
            with self.subTest(program):
                self.assert_stays_below(sources_of_program(folder, names), rooms)


if __name__ == "__main__":
    unittest.main()
