"""What opens over the game while it waits: the pause menu's world, a sector for each menu."""
from card import save_game
from nodes import *
from two import AWAY as UNSEEN
from two import TWO_PLAY, SECOND_DRESSES, unseen_turns


def message():
    """Below the face of the girl, who may hold up what it is about."""
    ok = text("Message Ok", 0, 0, 180, 36, "OKBUTTON", colour=NIGHT)
    return overlays("Message Set", [
        shade(30), patch("Message Panel", "panel", 0, -134, 560, 190),
        text("Message String Overlay", 0, -60, 500, 110, wrap=True, pivotY=0, lineSpacing=2),
        patch("Message Button", "choice", 0, -194, 190, 42, 19, [ok])])


def ground(name):
    """It hides what stands there on the screen that the menu opened over."""
    return fill(name + " Ground", [25, 16, 44], 0, HELP, 640, 36)


def answer(name, x):
    label = text(f"Question {name} Text", 0, 0, 170, 36, "QUESTION_" + name.upper(), colour=NIGHT)
    return patch("Question " + name, "choice", x, -206, 180, 42, 19, [label])


def question():
    """Below the face of who asks, also that of a child, or of whom it is asked about."""
    return overlays("Question Set", [
        shade(30), ground("Question"), patch("Question Panel", "panel", 0, -174, 610, 124),
        text("Simple Option Message", 0, -118, 580, 62, wrap=True, pivotY=0, alignY=1),
        answer("Yes", -102), answer("No", 102)])


def keys(name, key):
    return [ground(name), help_line(name, key)]


def buttons():
    """What the pad does in the city, also when the game pauses elsewhere, and what saves. It comes and goes with the
    heading."""
    rows = [text(f"City Buttons {i + 1}", 0, 28 - 28 * i, 560, 28, f"CITY_BUTTONS_{i + 1}", scale=0.8)
            for i in range(3)]
    titles = [patch(f"{name} Place", "capsule", x, 56, width, 24, 12, [
        text(f"{name} Title", 0, 0, width - 10, 24, key, scale=0.7, colour=GOLD)])
        for name, x, width, key in (("City Buttons", -190, 140, "CITY_BUTTONS"), ("Diary", 84, 384, "TIP05"))]
    return patch("City Buttons", "panel", 0, BELOW, 580, 98, children=[*rows, *titles])


BELOW, AWAY = -299, -500  # where it stands from the heading, or isn't seen
HEADING, HIGHER, FEW = 146, 212, 6  # more rows than that need the room of the heading and of the buttons


def only_one():
    """Two players aren't in the city. Only who paused can go on, and her controller may have come out.
    It covers what the screen below says of that."""
    rows = [text(f"Pause Rule {i + 1}", 0, 14 - 28 * i, 560, 28, f"PAUSE_RULE_{i + 1}", scale=0.8) for i in range(2)]
    return patch("Pause Rule", "panel", 0, AWAY, 580, 104, children=rows)


def has_menu(name, player, *when):
    return Node(keyword="condition", name=name, conditions=when,
                actions=[{"vaShowNode": {"node": "Second Has Menu", "show": player == 2}}])


def stands(node, name, when, there, elsewhere):
    """Where it is while any of this holds, and else."""
    return [Node(keyword="condition", name=f"{node} {name}{' No More' * (how == 'ends')}",
                 conditions=[{f"{how} any": when}],
                 actions=[{"vaAlterToPosition": {"node": node, "value": [0, y]}}])
            for how, y in (("begins", there), ("ends", elsewhere))]


def whose_menu():
    """Whoever pauses still holds START when the menu comes. The game shows all that belongs to its heading then.
    The line about controllers would say nothing new."""
    opens, second, is_long = seen("Menu Opens"), seen("Second Has Menu"), seen(f"Pause Item {FEW + 1}")
    places = [*stands("City Buttons", "Give Way", [TWO_PLAY, is_long], AWAY, BELOW),
              *stands("Pause Rule", "Counts", [TWO_PLAY], BELOW, AWAY),
              *stands("Variable Menu Paused", "Gives Way", [is_long], HIGHER, HEADING)]
    pauses = [has_menu(f"Player {i} Pauses", i, {"begins vfTestInputChannel": {
        "node": f"Pad {i}", "channel": 1, "value": 0.5}}, opens) for i in (1, 2)]
    has_opened = Node(keyword="condition", name="Menu Is Open", conditions=[opens],
                      actions=[{"vaShowNode": {"node": "Menu Opens", "show": False, "delay": 0.2}}])
    return [*places, *pauses, has_opened, Node(keyword="refpoint", name="Second Has Menu", visible=False),
            *unseen_turns({"all": [TWO_PLAY, {"none": [second]}]}, {"all": [TWO_PLAY, second]}, line=UNSEEN)]


def pause():
    """The game shows the rows that it needs."""
    count, row = 12, 28  # she can have nine tasks
    items = [choice(f"Pause Item {i + 1}", 0, 170 - row * i, 290, visible=False) for i in range(count)]
    paused = heading("Variable Menu Paused", "PAUSED", HEADING, 260)
    paused.children += [buttons(), only_one(), holder("Menu Opens", [])]
    return overlays("Pause Set", [
        shade(), paused, patch("Variable Menu Background", "card", 0, 16, 560, row * (count - 1) + 64, 22),
        bright("Pause Items", items),
        *keys("Variable Menu Help Text", "CONTEXTHELP_PAUSEMENU_INSTRUCTIONS"),
        menu("Variable Menu Menu", items)])


# ---- Options


def amount(name, sound):
    return {"kind": 0, "bar": f"Item {name} Bar", "knob": f"Item {name} Slider", "maximum": 255, "step": 15,
            "sound": sound}


def switch(name):
    return {"kind": 1, "picture": f"Item {name} Switch", "onPicture": "switch_on", "offPicture": "switch_off",
            "onLabel": f"Item {name} On", "offLabel": f"Item {name} Off",
            "chosenColour": NIGHT + [127], "otherColour": NIGHT + [60]}


def drawn_switch(name, y, is_on):
    strong, faint = NIGHT + [128], NIGHT + [60]
    return [picture(f"Item {name} Switch", "switch_on" if is_on else "switch_off", 96, y, 68, 34),
            text(f"Item {name} Off", 54, y, 70, 34, "OPTION_OFF", RIGHT, colour=faint if is_on else strong),
            text(f"Item {name} On", 138, y, 70, 34, "OPTION_ON", LEFT, colour=strong if is_on else faint)]


def game_options():
    sound, speech, rumble, subtitles = 96, 54, 12, -30  # how high they stand
    changing = (("Sound", sound, amount("Sound", "ge_sfx_adjust.wav")),
                ("Speech", speech, amount("Speech", "ge_speech_adjust.wav")),
                ("Rumble", rumble, switch("Rumble")),
                ("Subtitles", subtitles, switch("Subtitles")))
    items = [choice(f"Item {name}", -225, y, 200, "OPTION_" + name.upper(), LEFT, entityClass={"Option Menu Item": how})
             for name, y, how in changing]
    items += [choice(f"Item {name}", 0, y, 200, "OPTION_" + name.upper(), entityClass="Option Menu Item")
              for name, y in (("Accept", -82), ("Cancel", -118))]
    return overlays("Options Set", [
        shade(), patch("Options Card", "card", 0, -8, 520, 290, 22), heading("Options Heading", "MENU_OPTIONS", 150),
        bright("Option Items", items), *slider("Item Sound", sound, 20), *slider("Item Speech", speech, 60),
        *drawn_switch("Rumble", rumble, True), *drawn_switch("Subtitles", subtitles, False),
        *keys("Options Help", "HELP_OPTIONS"), group("Options Items", [item["name"] for item in items])])


# ---- After a task, and before the wardrobe

CONFETTI = numbered("Results Confetti", 21)
PAPERS = [128, 48, 92], [128, 106, 36], [44, 112, 120]


def confetti():
    """The city stands still behind the card, so paper flutters over it, past her face. It is in the air already."""
    falls = []
    for i, name in enumerate(CONFETTI):
        x, lasts = round(505 * (0.618 * i % 1)) - 310, 4 + 0.4 * (i % 5)
        x += 115 * (x > 85)
        falls += [
            {"vaAlterPosition": {"node": name, "from": [x, 260], "to": [x + 20 * (-1) ** i, -260], "time": lasts,
                                 "elapsed": round(lasts * (0.732 * i % 1), 2), "cycle": "repeat"}},
            {"vaAlterOrientation": {"node": name, "from": 0, "to": 360, "time": 2 + 0.3 * (i % 4), "cycle": "repeat"}},
            {"vaAlterScale": {"node": name, "from": [1, 1], "to": [0.1, 1], "time": 0.4 + 0.07 * (i % 3),
                              "elapsed": 0.05 * (i % 7), "cycle": "there and back"}}]
    return Node(keyword="condition", name="Confetti Falls", completion="once", actions=falls)


def results():
    """Beside the girl, so that what is new about her stays in view. What the magazine prints stands on a card of its
    own, since it prints few tasks."""
    beside = -196
    magazine = text("Results Heading Text", 0, 47, 190, 66, "RESULTS_HEADING", colour=PINK, wrap=True, pivotY=0,
                    scale=0.85)
    pieces = [picture(name, "tile", 0, 260, 17, 12, colour=PAPERS[i % 3]) for i, name in enumerate(CONFETTI)]
    return overlays("Results Set", [
        *pieces, patch("Results Card", "card", beside, 42, 214, 176, 22),
        heading("Results Title", "RESULTS_TITLE", 126, 236, beside),
        text("Results Task Name", beside, 88, 190, 66, colour=NIGHT, wrap=True, alignY=CENTRE, pivotY=0),
        picture("Results Money", "icon_money", beside - 38, -8, 52),
        text("Results Total Score", beside + 6, -8, 100, 44, None, LEFT, LARGE, NIGHT),
        patch("Results Heading", "card", beside, -116, 214, 128, 22, [magazine]),
        text("Results Check Magazine", beside, -122, 190, 50, "RESULTS_MAGAZINE", colour=NIGHT, wrap=True, pivotY=0,
             scale=0.75),
        help_line("Results Help", "HELP_GO")])


SPARKS = numbered("Wardrobe Spark", 12)


def sparkles():
    """Whoever is to be dressed stands still, too, so it sparkles around them."""
    shines = [{"vaAlterScale": {"node": name, "from": [0, 0], "to": [1, 1], "time": 0.6 + 0.1 * (i % 4),
                                "elapsed": 0.2 * (i % 7), "curve": "ease in out", "cycle": "there and back"}}
              for i, name in enumerate(SPARKS)]
    return Node(keyword="condition", name="Wardrobe Sparkles", completion="once", actions=shines)


def wardrobe():
    """Beside the girl, so that she stays in view."""
    sparks = [picture(name, "spark", round(370 * (0.618 * i % 1)) - 70, round(330 * (0.732 * i % 1)) - 150, 30)
              for i, name in enumerate(SPARKS)]
    rows = [text(f"Wardrobe Row {i + 1}", -4, 52 - 40 * i, 168, 36, colour=NIGHT) for i in range(5)]
    card = [patch("Wardrobe Menu Background", "card", 0, -28, 206, 264, 22),
            heading("Wardrobe Heading", "WARDROBE", 112, 216),
            patch("Wardrobe Selection Highlight", "choice", -4, 12, 176, 42, 19), *rows,
            patch("Wardrobe Scroll Bar", "choice", 90, 72, 12, 120, 6, pivotY=0)]
    return overlays("Wardrobe Set", [
        *sparks, holder("Wardrobe Card", card, -205), help_line("Wardrobe Help", "HELP_MENU"),
        group("Wardrobe Menu Menu", [row["name"] for row in rows])])


def write():
    world("PauseMenu", "What opens over the game: one sector for each menu, hidden until it is wanted.", {
        "World": whose_menu(), "Message": [message()], "Simple Option": [question()], "Variable Menu": [pause()],
        "Options": [game_options()], "Save": [save_game(), moves("Save Spinner", SPIN)],
        "Results": [results(), confetti(), moves("Results Money", SWAY | {"from": -12, "to": 12, "time": 0.7})],
        "Wardrobe Menu": [
            wardrobe(), sparkles(), has_menu("Second Dresses", 2, SECOND_DRESSES),
            has_menu("First Dresses", 1, {"none": [SECOND_DRESSES]})]})
