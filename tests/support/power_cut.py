"""Nodes whose computer loses its power."""

import ctypes
import os
import shutil

from support.nodes import Node
from support.programs import PROGRAMS

LIBRARY = PROGRAMS / "libvarnex-test-power-cut.so"


class FragileNode(Node):
    def __init__(self, test, settings=()):
        super().__init__(test, settings)
        test.addCleanup(shutil.rmtree, f"{self.directory}.disk", ignore_errors=True)

    def launch(self, *options, **process_options):
        ctypes.CDLL(LIBRARY).PlanPowerCut(os.fsencode(self.directory))
        environment = {
            "LD_PRELOAD": str(LIBRARY),
            "VARNEX_POWER_CUT": str(self.directory),
            # The sanitizer would have to come first.
            "ASAN_OPTIONS": os.environ.get("ASAN_OPTIONS", "") + ":verify_asan_link_order=0",
        }
        return super().launch(*options, env=environment, **process_options)

    def cut_power(self):
        """Kills it. Whatever it has not synced may be lost."""
        self.kill()
        ctypes.CDLL(LIBRARY).StrikePowerCut(os.fsencode(self.directory))
