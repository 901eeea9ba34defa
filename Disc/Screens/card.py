"""The memory card: the same frame at power-on, for loading and for saving."""
from nodes import *


def card(prefix, title):
    return patch(f"{prefix} Card", "card", 0, 0, 520, 290, 22, [
        heading(f"{prefix} Heading", title, 150, 290),
        picture(f"{prefix} Picture", "icon_card", -210, 112, 40)])


def slots(prefix, chooser, slot):
    """Three saved games: what each is called, and when it was saved."""
    texts, ink = [], NIGHT + [128]
    for i in range(3):
        y = 56 - 60 * i
        texts += [text(f"{slot} {i + 1:02}", -215, y, 190, 36, None, LEFT, TEXT, ink),
                  text(f"{slot} Details {i + 1:02}", 215, y, 260, 50, None, RIGHT, 0.85, ink, wrap=True, alignY=1)]
    return [patch(chooser, "choice", 0, 56, 470, 52, 20), bright(f"{prefix} Slots", texts)]


def message(prefix):
    """In place of the saved games, with up to three answers."""
    answers = ("Ok", -52), ("Cancel", -82), ("Retry", -112)
    return [text(f"{prefix} Edit", 0, 86, 440, 110, colour=NIGHT, wrap=True, pivotY=0, table="SaveGameText"),
            *[text(f"{prefix} {name}", 0, y, 440, 30, colour=NIGHT, table="SaveGameText") for name, y in answers]]


def spinner(prefix):
    """It turns as long as the card is busy (SPIN)."""
    return picture(f"{prefix} Spinner", "spinner", 205, 112, 40)


def card_at_power_on():
    return overlays("Boot Screen", [sky("Boot"), card("Boot", "MEMORY_CARD"), *message("Boot"), spinner("Boot")])


def load_game():
    return overlays("LoadSave Screen", [
        sky("LoadSave"), card("LoadSave", "MENU_LOAD"), *slots("LoadSave", "LoadSave Chooser", "LoadSave Save"),
        *message("LoadSave"), spinner("LoadSave"), help_line("LoadSave Instructions", "HELP_SLOTS")])


def save_game():
    return overlays("Save Set", [
        shade(), card("Save", "SAVE_GAME"), *slots("Save", "Save Option Chooser", "Save"),
        *message("Save"), help_line("Save Instructions", "HELP_SLOTS"), spinner("Save")])
