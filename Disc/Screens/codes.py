"""The gate that wants to hear a word. Vesna's magazines print some, and people write others, each in the reader's
language."""
from nodes import *

CODES = (  # words in English, German and French, the number of what they bring, and what the gate answers
    (("SPARKS", "FUNKEN", "ETOILE"), 0, "MONEY"),
    (("GLITZY", "BLINKT", "BRILLE"), 1, "MORE"),
    (("CHIMES", "GLOCKE", "CLOCHE"), 3, "RINGTONE"),
    (("BISCUI", "LECKER", "GATEAU"), 13, "TREATS"),
    (("MUSEUM", "MUSEES"), 16, "PICTURES"),
    (("FLUFFY", "WOLLIG", "TOUFFU"), 8, "CLOTHES_8"),
    (("GOLDIE", "GOLDIG", "DORURE"), 9, "CLOTHES_9"),
    (("TICKET", "BILLET"), 10, "CLOTHES_10"),
    (("SUNSET", "ABENDS", "SOLEIL"), 11, "CLOTHES_11"),
    (("MEOWED", "MIAUEN", "MIAULE"), 12, "CLOTHES_12"),
    (("ROLLER", "ROLLEN", "ROULER"), 20, "CLOTHES_20"),
    (("FRIEND", "FREUND", "AMITIE"), 19, "ALL"),
)
# After which task who writes the word for what.
LETTERS = (
    (103, "CHARACTER_PIP", 10), (42, "PERSON_IDA", 13), (117, "PERSON_CORINNA", 8), (77, "PERSON_MOCHA", 12),
    (17, "PERSON_NILS", 16), (57, "PERSON_GRUSHA", 11), (27, "CHARACTER_LORCAN", 1), (98, "CHARACTER_BRISA", 20),
    (54, "PERSON_VESNA", 9),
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


def notes():
    """A text is gone once it was read. So each word that she was told hangs on the wall until the gate has heard it."""
    for i, (task, _, number) in enumerate(LETTERS):
        name, x, y = f"Gate Note {task}", 272 if i % 2 else -272, 96 - 44 * (i // 2)
        words = text(f"{name} Text", 0, 0, 76, 24, f"GATE_WORD_{number}", scale=0.66, colour=NIGHT)
        note = overlays(name, [patch(f"{name} Paper", "card", x, y, 88, 32, 11, [words])])
        note["visible"] = False  # what it holds comes with it
        yield note
        was_told = [{"IsTaskComplete": {"task": task}}, {"not IsCheatActive": {"flag": number}}]
        yield Node(keyword="condition", name=f"{name} Hangs", completion="once", conditions=was_told,
                   actions=[{"vaShowNode": {"node": name}}])
        yield Node(keyword="condition", name=f"{name} Falls", conditions=[{"begins IsCheatActive": {"flag": number}}],
                   actions=[{"vaShowNode": {"node": name, "show": False}}])


def magazine_note():
    """Those words can be read again, so it only tells where, in the last place on the wall."""
    printed = {"all": [{"IsCheatActive": {"flag": number}} for number in (0, 3, 19)]}
    name, x, y = "Gate Note Magazine", 272, -80
    words = text(f"{name} Text", 0, 0, 76, 24, "GATE_WORD_PRINTED", scale=0.58, colour=NIGHT)
    note = overlays(name, [patch(f"{name} Paper", "card", x, y, 88, 32, 11, [words])])
    note["visible"] = False
    return [note, Node(keyword="condition", name=f"{name} Hangs", completion="once", conditions=[{"none": [printed]}],
                       actions=[{"vaShowNode": {"node": name}}])]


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
            help_line("Cheat Name", None, 640, y=-110, scale=0.9), help_line("Codes Help", "CODES_HELP", 620)]),
        *gifts(), *notes(), *magazine_note(),
        table("Cheat Info", "Cheat Info DT Header", [*rows, unread, unread]),
        Node(keyword="refpoint", name="Gate", entityClass="Cheats")]


def write():
    world("Codes", "The gate that wants to hear a word.", {"World": codes()})
    part("hub/gate_letters", "Each of these tells a word that the gate in Button Street wants to hear.",
         [use("hub/gate_letter", task=task, sender=sender) for task, sender, _ in LETTERS])
