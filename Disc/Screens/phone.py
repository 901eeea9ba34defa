"""The phone: the game draws its pages itself, the world holds what the buttons do."""
from nodes import *


def prompt(name, x, y, align, key=None):
    """It is shown and hidden together with the band below it."""
    band = picture(name + " Band", "band", 46 if align == LEFT else -46, 0, 190, 38, priority=70)
    return text(name, x, y, 190, 34, key, align, children=[band], visible=False)


def prompts():
    """On both sides of it."""
    left, right = -288, 288
    return overlays("Phone Prompts", [
        prompt("Back", left, HELP, LEFT, "PDA_CLOSE"),
        prompt("Alternative", left, -72, LEFT),
        prompt("Action", right, HELP, RIGHT, "PDA_SELECT"),
        prompt("Action2", right, -72, RIGHT),
        prompt("Action3", right, -36, RIGHT)])


def write():
    covers = {"Night Cover": [], "Citrus Cover": [], "Hearts Cover": []}
    world("PDA", "What the buttons do while the phone is up, what friends answer, and its covers.",
          {"World": [prompts(), use("phone/letters"), use("phone/covers")]} | covers)
