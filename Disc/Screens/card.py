"""The memory card: the same frame at power-on, for loading and for saving."""
from nodes import *


def card_frame(prefix, title):
    """It shows three saves or a message."""
    slots = [(i, 56 - 60 * (i - 1)) for i in (1, 2, 3)]
    out = [] if prefix == "Save" else [sky(prefix)]
    out += [patch(f"{prefix} Card", "card", 0, 0, 520, 290, 22, [heading(f"{prefix} Heading", title, 150, 290), picture(f"{prefix} Picture", "icon_card", -210, 112, 40)])]
    if prefix != "Boot":
        pre = "Save" if prefix == "Save" else "LoadSave Save"
        out += [patch("Save Option Chooser" if prefix == "Save" else "LoadSave Chooser", "choice", 0, 56, 470, 52, 20)]
        texts = []
        for i, y in slots:
            texts += [text(f"{pre} {i:02}", -215, y, 190, 36, None, LEFT, TEXT, NIGHT + [128]),
                      text(f"{pre} Details {i:02}", 215, y, 260, 50, None, RIGHT, 0.85, NIGHT + [128], wrap=True, alignY=1)]
        out += bright(f"{prefix} Slots", texts)
    table = "SaveGameText"
    out += [text(f"{prefix} Edit", 0, 86, 440, 110, None, CENTRE, TEXT, NIGHT, wrap=True, pivotY=0, table=table),
            *[text(f"{prefix} {name}", 0, y, 440, 30, None, CENTRE, TEXT, NIGHT, table=table) for name, y in (("Ok", -52), ("Cancel", -82), ("Retry", -112))]]
    if prefix != "Boot":
        out += help_line(f"{prefix} Instructions", "HELP_SLOTS")
    if prefix == "Save":
        out += [picture("Save Spinner", "spinner", 205, 112, 40)]
    return out


def card_at_power_on():
    return [overlays("Boot Screen", card_frame("Boot", "MEMORY_CARD"))]


def load_game():
    return [overlays("LoadSave Screen", card_frame("LoadSave", "MENU_LOAD"))]


def save_game():
    return [overlays("Save Set", [shade(), *card_frame("Save", "SAVE_GAME")])]
