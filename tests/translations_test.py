"""People read whole windows in their language: the catalogues have every text, with all that is filled in later."""

import pathlib
import re
import shutil
import subprocess
import tempfile
import unittest
import xml.etree.ElementTree as xml

PROJECT = pathlib.Path(__file__).resolve().parent.parent
CATALOGUES = PROJECT / "src/qt/look/translations"


def translations_of(message):
    """More than one when they depend on a number."""
    translation = message.find("translation")
    return [form.text or "" for form in translation.findall("numerusform")] or [translation.text or ""]


def places(text):
    """Where values come in. Those of the node's texts stay in their order, Qt's have numbers."""
    numbered = re.findall(r"%L?\d|%n", text)
    return sorted(numbered) if numbered else re.findall(r"%[-.\d]*[a-z]", text)


class Translations(unittest.TestCase):
    def faults_of(self, catalogue):
        for context in xml.parse(catalogue).getroot():
            for message in context.findall("message"):
                source = message.findtext("source")
                if message.find("translation").get("type") == "unfinished":
                    yield "not translated", context.findtext("name"), source
                    continue
                for translation in translations_of(message):
                    if places(translation) != places(source):
                        yield "other values", source, translation
                    if ("&" in source) != ("&" in translation) and "&&" not in source:
                        yield "a letter for Alt in one of them only", source, translation

    def test_catalogues_are_complete(self):
        # After a change of texts: tools/update_translations.py
        with tempfile.TemporaryDirectory() as scratch:
            copies = shutil.copytree(CATALOGUES, pathlib.Path(scratch) / "catalogues")
            subprocess.run([PROJECT / "tools/update_translations.py", copies], check=True)
            for catalogue in sorted(copies.glob("*.ts")):
                with self.subTest(catalogue.name):
                    self.assertEqual(list(self.faults_of(catalogue)), [])


if __name__ == "__main__":
    unittest.main()
