"""The gate that wants to hear a word. Vesna's magazines print some, each in the reader's language."""
from nodes import *

CODES = (  # words, the number of what they bring, and what the gate answers
    (("SPARKS", "FUNKEN", "ETOILE"), 0, "MONEY"),
    (("GLITZY",), 1, "MORE"),
    (("CHIMES", "GLOCKE", "CLOCHE"), 3, "RINGTONE"),
    (("BISCUI",), 13, "TREATS"),
    (("MUSEUM",), 16, "PICTURES"),
    (("FLUFFY",), 8, "CLOTHES"),
    (("GOLDIE",), 9, "CLOTHES"),
    (("TICKET",), 10, "CLOTHES"),
    (("SUNSET",), 11, "CLOTHES"),
    (("MEOWED",), 12, "CLOTHES"),
    (("ROLLER",), 20, "CLOTHES"),
    (("FRIEND", "FREUND", "AMITIE"), 19, "ALL"),
)

# What comes with the last word, from left to right.
GIFTS = "money", "ringtone", "poster", "note", "cover", "heart"


def gifts():
    """One after the other, as long as the gate's answer is there."""
    signs = [f"Gate Gift {name}" for name in GIFTS]
    for i, name in enumerate(GIFTS):
        x = 92 * i - 230
        sign = overlays(signs[i], [
            patch(f"{signs[i]} Tile", "tile", x, -151, 46, 46, 14),
            picture(f"{signs[i]} Picture", f"gift_{name}", x, -151, 36),
            text(f"{signs[i]} Name", x, -184, 92, 20, f"GATE_{name.upper()}", scale=0.58, shadow=(1.5, [20, 10, 40]))])
        sign["visible"] = False  # what it holds comes with it
        yield sign
    yield Node(keyword="condition", name="Gate Gives", conditions=[{"begins IsCheatActive": {"flag": 19}},
                                                                    {"vfNodeVisible": {"node": "Cheat Name"}}],
               actions=[{"vaShowNode": {"node": sign, "delay": round(0.8 + 0.25 * i, 2)}} for i, sign in enumerate(signs)])
    yield Node(keyword="condition", name="Gate Has Given", conditions=[{"not vfNodeVisible": {"node": "Cheat Name"}}],
               actions=[{"vaShowNode": {"node": sign, "show": False}} for sign in signs])


def codes():
    places = [70 * i - 175 for i in range(6)]
    tiles = [patch(f"Letter Back {i + 1}", "tile", x, 20, 62, 76, 14) for i, x in enumerate(places)]
    letters = [text(f"Cheat Data 0{i + 1}", x, 20, 60, 50, scale=1.8, colour=BERRY) for i, x in enumerate(places)]
    rows = [{"cheat": number, "message": "CODE_" + answer, "letters": [ord(letter) - ord("A") for letter in word]}
            for words, number, answer in CODES for word in words]
    unread = {"letters": [25] * 6}  # the game passes over the last two rows
    return [
        *view("gatehouse"), use("hub/gate_opens"),
        overlays("Codes Set", [
            text("Codes Heading", 0, 150, 560, 40, "CODES", scale=LARGE, shadow=(1.5, [20, 10, 40])),
            *tiles, *letters,
            picture("Cheats Arrow Up", "arrow_up", places[0], 78, 34),
            picture("Cheats Arrow Down", "arrow_down", places[0], -38, 34),
            help_line("Cheat Name", None, y=-110), help_line("Codes Help", "CODES_HELP", 620)]),
        *gifts(),
        table("Cheat Info", "Cheat Info DT Header", [*rows, unread, unread]),
        Node(keyword="refpoint", name="Gate", entityClass="Cheats")]


def write():
    world("Codes", "The gate that wants to hear a word.", {"World": codes()})
