"""Draws every window into build/pictures/, as people with different desktops see it, and names what they cannot read or
reach there."""

import time
import unittest
import xml.etree.ElementTree as ElementTree

from support.programs import PROGRAMS
from support.windows import Windows, WindowsTest, start_screen

PICTURES = PROGRAMS.parent / "pictures"
CATALOGUE = PROGRAMS.parent.parent / "src/qt/look/translations/de.ts"

# A desktop where all is light on dark. Windows that take a part of its colours cannot be read.
DARK = "".join(
    f"[Colors:{part}]\nBackgroundNormal=20,20,20\nBackgroundAlternate=40,40,40\nForegroundNormal=250,250,250\n"
    for part in ("View", "Window", "Button", "Selection", "Tooltip", "Complementary")
)


class Pictures(WindowsTest):
    def draw(self, name, *options, screen="1024x768", texts=None, **env):
        """Opens one window after the other, as they come with these options."""
        texts = texts or {}
        env = {"QT_QPA_PLATFORM": "xcb", "DISPLAY": start_screen(self, screen)[0], **env}
        folder = PICTURES / name
        folder.mkdir(parents=True, exist_ok=True)
        faults = []
        wallet = self.make_node(kind=Windows)

        def take(window):
            wallet.ask("look", "")  # what has just opened is painted by then
            wallet.picture(folder / f"{window}-%1.png")
            faults.extend(wallet.ask("faults"))

        def click(text):
            wallet.click(texts.get(text, text).replace("&", ""))

        wallet.launch("-datadir=", *options, env=env)
        wallet.wait_for("Intro")
        take("intro")
        click("Cancel")
        wallet.wait_for_end()

        wallet.start(*options, env=env)
        wallet.mine_chain(20, int(time.time()))
        wallet.rpc.sendtoaddress(wallet.rpc.getnewaddress("Shop"), 1.5)
        wallet.wait_until(lambda: len(wallet.read("transactions")) == 21)
        take("main")
        for menu in ("&File", "&Settings", "&Tools", "&Help"):
            click(menu)
            wallet.wait_for("QMenu")
            take(menu.strip("&").lower())
            wallet.press("Escape")
        click("&Options...")
        wallet.wait_for("OptionsDialog")
        take("options")
        self.assertEqual(faults, [])

    def test_normal(self):
        self.draw("normal")


if __name__ == "__main__":
    unittest.main()
