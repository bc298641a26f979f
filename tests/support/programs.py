"""Runs the programs under test as their users do, each test in a fresh home."""

import os
import pathlib
import subprocess
import tempfile
import unittest

PROGRAMS = pathlib.Path(os.environ["VARNEX_PROGRAMS"])
PATIENCE = 180  # seconds, for a slow machine with much else to do: only what fails takes so long


class ProgramTest(unittest.TestCase):
    """The programs run in `self.home`, which goes when the test ends."""

    def setUp(self):
        self.home = self.fresh_directory()

    def fresh_directory(self):
        directory = tempfile.TemporaryDirectory(prefix="varnex-test-")
        self.addCleanup(directory.cleanup)
        return pathlib.Path(directory.name)

    def start(self, program, *arguments, **options):
        """A running program, with texts on its pipes. The options are those of subprocess.Popen, but that `env` adds to
        the environment."""
        options = {"stdin": subprocess.DEVNULL, "stdout": subprocess.PIPE, "stderr": subprocess.PIPE, **options}
        options["env"] = {**os.environ, "HOME": str(self.home), **options.get("env", {})}
        return subprocess.Popen([PROGRAMS / program, *arguments], text=True, cwd=self.home, **options)

    def run_to_end(self, program, *arguments, **options):
        """The exit status, and what the program wrote to standard output and to standard error."""
        with self.start(program, *arguments, **options) as process:
            output, errors = process.communicate(timeout=PATIENCE)
            return process.returncode, output, errors
