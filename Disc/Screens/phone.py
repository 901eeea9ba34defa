"""The phone: the game draws its pages itself, the world holds what the buttons do."""
from nodes import *


def phone():
    places = [("Back", -288, -186, LEFT, "PDA_CLOSE"), ("Alternative", -288, -72, LEFT, None), ("Action", 288, -186, RIGHT, "PDA_SELECT"),
              ("Action2", 288, -72, RIGHT, None), ("Action3", 288, -36, RIGHT, None)]  # subtitles stand between them
    out = []
    if in_gallery():
        page = [picture("Page", "t_phone_screenbase", 0, 0, 410, 470)]
        names = ["MESSAGES", "CONTACTS", "TASKS", "PHOTO", "SETTINGS", "INFO", "MP3PLAYER", "GPS", "RETURNHOME"]
        cells = [(1, 0), (1, 1), (2, 0), (2, 1), (3, 0), (3, 1), (2, 2), (1, 2), (3, 2)]
        rect = lambda column, row: dict(leftU=column / 4, rightU=(column + 1) / 4, topV=(0, 0.33, 0.66)[row], bottomV=(0.33, 0.65, 1)[row])
        page += [picture("Page Signal", "t_pda_icon_group", 136, 182, 56, **rect(0, 0)), picture("Page Battery", "t_pda_icon_group", -144, 182, 56, **rect(0, 1)), picture("Page Mail", "Mail_UnRead_Icon_PDA", -49, 148, 64, colour=[127, 127, 127, 110])]
        for i, name in enumerate(names):
            x, y = (i % 3) * 130 - 170, 80 - i // 3 * 115
            page += [picture("Page " + name, "t_pda_icon_group", x + 35, y + 35, 70, colour=[127, 127, 127, 70] if i == 3 else None, **rect(*cells[i])),
                     text("Page Name " + name, x + 35, y - 13, 200, 30, "PDA_" + name, scale=1.3, colour=[0, 0, 0])]
        out = [picture("Phone Body", "look_phone", 0, 6, 300, 420), make("containeroverlay", "Phone Screen", 0, 38, page)]
        out[1]["placement"]["scale"] = [0.61, 0.61, 1]
    # A prompt is shown and hidden together with the band below it.
    for name, x, y, align, key in places:
        if in_gallery() and not key:
            continue
        band = picture(name + " Band", "band", 46 if align == LEFT else -46, 0, 190, 38, priority=70)
        out.append(text(name, x, y, 190, 34, key, None, align, visible=None if in_gallery() else False))
        out[-1].children = [band]
        if not in_gallery():
            hide([band])
    return [overlays("Phone Prompts", out)]


PAGES = {"phone": phone}


def write():
    world("PDA", "What the buttons do while the phone is up, what friends answer, and its covers.",
          {"World": [*phone(), "- {use: phone/letters}", "- {use: phone/covers}"], "Night Cover": [], "Citrus Cover": [], "Hearts Cover": []})
