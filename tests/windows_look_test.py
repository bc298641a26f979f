"""Windows name their pictures in texts, and Qt shows nothing where there is none: each of them must exist."""

import os
import pathlib
import re
import unittest

SOURCE = pathlib.Path(__file__).resolve().parent.parent / "src/qt"
LIST = pathlib.Path(os.environ["VARNEX_PROGRAMS"]).parent / "src/qt/look/look.qrc"


class Look(unittest.TestCase):
    @unittest.skipUnless(LIST.exists(), "built without windows")
    def test_has_every_picture_that_a_window_names(self):
        has = {f":/{name}" for name in re.findall(r'alias="([^"]+)"', LIST.read_text())}
        for path in sorted(SOURCE.rglob("*.*")):
            if path.suffix in (".cpp", ".h", ".ui"):
                # Names that are put together end in something else than a quotation mark.
                named = re.findall(r'[">](:/(?:icons|images|css)/[\w-]+)["<]', path.read_text())
                self.assertEqual(set(named) - has, set(), path)


if __name__ == "__main__":
    unittest.main()
