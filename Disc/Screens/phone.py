"""The phone: the game draws its pages itself, the world holds what the buttons do."""
from nodes import *


def phone():
    places = [("Back", -288, -186, LEFT, "PDA_CLOSE"), ("Alternative", -288, -72, LEFT, None), ("Action", 288, -186, RIGHT, "PDA_SELECT"),
              ("Action2", 288, -72, RIGHT, None), ("Action3", 288, -36, RIGHT, None)]  # subtitles stand between them
    out = []
    # A prompt is shown and hidden together with the band below it.
    for name, x, y, align, key in places:
        band = picture(name + " Band", "band", 46 if align == LEFT else -46, 0, 190, 38, priority=70)
        out.append(text(name, x, y, 190, 34, key, align, visible=False))
        out[-1].children = [band]
        hide([band])
    return [overlays("Phone Prompts", out)]


def write():
    world("PDA", "What the buttons do while the phone is up, what friends answer, and its covers.",
          {"World": [*phone(), "- {use: phone/letters}", "- {use: phone/covers}"], "Night Cover": [], "Citrus Cover": [], "Hearts Cover": []})
