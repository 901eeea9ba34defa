"""Backstage in the hall: what the buttons do while girls are chosen and dressed."""
from nodes import *


def question(name, key, height, y=30):
    return patch(name, "panel", 0, y, 420, height, 20, [
        text(name + " Text", 0, 0, 390, height - 20, key, wrap=True, alignY=1)])


def backstage():
    choose = help_line("BS Choose", "BACKSTAGE_CONFIRMSELECTION")
    # At the top, as long as they are chosen.
    choose.children.append(question("BS Rule", "BACKSTAGE_RULE_$sign", 92, 358))
    shown = [
        choose,
        help_line("BS Cancel", "BACKSTAGE_CANCELSELECTION", 320, -162),
        help_line("BS Dress", "BACKSTAGE_DRESS"),
        help_line("BS Hair", "BACKSTAGE_HAIR", 320, -162),
        question("BS Confirm", "BACKSTAGE_SURE", 64, 170),
        help_line("BS Confirm Buttons", "BACKSTAGE_YESNO"),
        help_line("BS Finish", "BACKSTAGE_BEGIN"),
        question("BS No Exit Overlay Set", "BACKSTAGE_UNDRESSED_$sign", 226)]
    hide(shown)
    return overlays("Backstage Set", shown, visible=True)


def write():
    hidden_part("hub/backstage",
                "What the buttons do backstage, and among the press. The clothes of the season have that sign.",
                [backstage(), overlays("Press Set", [help_line("Press Buttons", "PRESS_BUTTONS")])])
