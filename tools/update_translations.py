#!/usr/bin/env python3
"""Brings the catalogues of the windows' texts up to date: new texts come in as unfinished, those that are gone go.

    tools/update_translations.py [FOLDER]

FOLDER has the catalogues when they are not those of src/qt/look/translations.
"""

import pathlib
import re
import subprocess
import sys
import tempfile

SOURCE = pathlib.Path(__file__).resolve().parent.parent / "src"

# What the node says is translated when it says it. These functions get the text that Qt's tool cannot find.
TRANSLATING = re.compile(
    r"\b(?:TranslateText|ReportInitProgress|ReportInvalidOption|ReportBelowRelayMinimum|RefuseOption|FormatTranslated)\("
)
LITERAL = r'"(?:[^"\\]|\\.)*"'
TOKEN = re.compile(rf"(?P<text>{LITERAL}(?:\s*{LITERAL})*)|[()]")


def texts_of_call(code, position):
    """The literals up to the parenthesis that ends the call."""
    depth = 1
    for token in TOKEN.finditer(code, position):
        if token["text"]:
            yield token["text"]
        else:
            depth += 1 if token[0] == "(" else -1
            if depth == 0:
                return


def texts_of_node():
    for path in sorted(SOURCE.rglob("*.cpp")):
        if path.relative_to(SOURCE).parts[0] not in ("qt", "programs") and not path.name.endswith("_test.cpp"):
            code = path.read_text()
            for call in TRANSLATING.finditer(code):
                yield from texts_of_call(code, call.end())


def is_source(path):
    return path.suffix in (".cpp", ".h", ".ui") and not path.name.endswith("_test.cpp")


def collect_sources(folder):
    """What lupdate reads: the windows' sources, and the texts of the node in the context where the windows look."""
    for path in filter(is_source, (SOURCE / "qt").rglob("*.*")):
        copy = folder / path.relative_to(SOURCE)
        copy.parent.mkdir(parents=True, exist_ok=True)
        # It takes the second half of 1'000 for the begin of a character, and misses what comes behind it. Some versions
        # stumble over "std::".
        copy.write_text(re.sub(r"(?<=\d)'(?=\d)|\bstd::", "", path.read_text()))
    texts = (f'QT_TRANSLATE_NOOP("varnex-core", {text});\n' for text in texts_of_node())
    (folder / "qt/node.cpp").write_text("".join(texts))


def main(catalogues=SOURCE / "qt/look/translations"):
    with tempfile.TemporaryDirectory() as scratch:
        collect_sources(pathlib.Path(scratch))
        for catalogue in sorted(pathlib.Path(catalogues).glob("*.ts")):
            if not catalogue.read_bytes():
                catalogue.unlink()  # lupdate begins a new one, but cannot read an empty one
            languages = ["-source-language", "en", "-target-language", catalogue.stem]
            # English says what the sources say, but tells one thing from several.
            extent = ["-pluralonly"] if catalogue.stem == "en" else []
            options = ["-silent", "-no-obsolete", "-locations", "none", *languages, *extent, "-I", scratch]
            lupdate = ["lupdate", *options, f"{scratch}/qt", "-ts", str(catalogue)]
            complaints = subprocess.run(lupdate, stderr=subprocess.PIPE, text=True).stderr
            if complaints:
                sys.exit(complaints)


if __name__ == "__main__":
    main(*sys.argv[1:])
