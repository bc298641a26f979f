"""varnex-qt beside real nodes, used as a person does:

    class Something(WindowsTest):
        def test_that_it_happens(self):
            wallet = self.start_windows()
            wallet.click("Send")
            wallet.wait_for("label", "Sent")
"""

import contextlib
import json
import os
import re
import socket
import subprocess

from support.nodes import Node, NodeTest

BOX = "qt_msgbox_label"  # the text of a message box


def start_screen(test, size="1024x768"):
    """One that nobody sees. Returns its name and its process, which the end of the test ends."""
    readable, writable = os.pipe()
    command = ["Xvfb", "-displayfd", str(writable), "-screen", "0", f"{size}x24"]
    process = subprocess.Popen(command, pass_fds=[writable], stderr=subprocess.DEVNULL)
    test.addCleanup(process.wait)
    test.addCleanup(process.kill)
    os.close(writable)
    with open(readable) as display:
        return f":{display.readline().strip()}", process


class Windows(Node):
    """A node with windows, which nobody sees."""

    program = "varnex-test-windows"

    def __init__(self, test, settings=()):
        super().__init__(test, ["server=1", *settings])
        self.orders = None
        self.replies = None

    def launch(self, *options, env=None, **process_options):
        self.orders, theirs = socket.socketpair()
        self.replies = self.orders.makefile()
        self.test.addCleanup(self.orders.close)
        self.test.addCleanup(self.replies.close)
        home = self.test.home
        places = {f"XDG_{name}_HOME": str(home / name) for name in ("CACHE", "CONFIG", "DATA")}
        runtime = home / "runtime"
        runtime.mkdir(mode=0o700, exist_ok=True)
        env = {
            "QT_QPA_PLATFORM": "offscreen",
            "LC_ALL": "C.UTF-8",
            "XDG_RUNTIME_DIR": str(runtime),
            "DBUS_SESSION_BUS_ADDRESS": "disabled:",
            **places,
            **(env or {}),
        }
        with theirs:
            return super().launch(*options, stdin=theirs, env=env, **process_options)

    def ask(self, order, *arguments):
        answer = ""
        with contextlib.suppress(ConnectionError):
            self.orders.sendall(json.dumps([order, *arguments]).encode() + b"\n")
            answer = self.replies.readline()
        if not answer:
            self.test.fail(f"The program has ended with status {self.wait_for_end()}: {self.errors()}")
        return json.loads(answer)[0]

    def complaints(self):
        """What Qt did not like, but for what a platform without a screen cannot do."""
        return re.findall("GUI: (?!This plugin does not support|.*systemTrayWindowChanged|.*Loaded).*", self.log())

    # What a person does. Widgets are named by their object's name; buttons, menus, tabs and rows by their text.

    def click(self, name, window=""):
        """Until the window is there that it opens, when that is named: a menu that opens while the last window still
        closes goes with it, and the click on its entry is lost."""

        def is_done():
            if not self.ask("click", name, window):
                return False
            return not window or self.happens_within(10, lambda: self.read(window) is not None)

        self.wait_until(is_done)

    def type(self, name, text):
        self.wait_until(lambda: self.ask("type", name, text))

    def press(self, key):
        """Such as "Return" or "Alt+2"."""
        self.wait_until(lambda: self.ask("press", key))

    # What a person sees.

    def read(self, name, property=""):
        """The text of a widget, or the value of its property; the rows of a table. None while it is not to be seen."""
        return self.ask("read", name, property)

    def wait_for(self, name, pattern=""):
        """Until the widget is there and has such a text, which is returned."""
        seen = []

        def is_there():
            seen.append(self.read(name))
            return seen[-1] is not None and re.search(pattern, seen[-1])

        self.wait_until(is_there)
        return seen[-1]

    def titles(self):
        return self.ask("look", "")

    def picture(self, path):
        """Of each window. The path has "%1" for its number."""
        return self.ask("look", os.fspath(path))


class WindowsTest(NodeTest):
    def start_windows(self, *options):
        return self.make_node(kind=Windows).start(*options)
