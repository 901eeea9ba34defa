"""What opens over the game while it waits: the pause menu's world, a sector for each menu."""
from card import save_game
from nodes import *


def message():
    """Below the face of the girl, who may hold up what it is about."""
    return [overlays("Message Set", [
        shade(30), patch("Message Panel", "panel", 0, -74, 480, 190), text("Message String Overlay", 0, 0, 420, 110, wrap=True, pivotY=0, lineSpacing=2),
        patch("Message Button", "choice", 0, -134, 190, 42, 19, [text("Message Ok", 0, 0, 180, 36, "OKBUTTON", colour=NIGHT)])])]


def question():
    """Below the face of who asks, or of whom it is asked about."""
    button = lambda name, x: patch("Question " + name, "choice", x, -120, 180, 42, 19, [text("Question " + name + " Text", 0, 0, 170, 36, "QUESTION_" + name.upper(), colour=NIGHT)])
    return [overlays("Question Set", [
        shade(30), patch("Question Panel", "panel", 0, -60, 480, 190),
        text("Simple Option Message", 0, 14, 420, 100, wrap=True, pivotY=0, alignY=1, lineSpacing=2), button("Yes", -102), button("No", 102)])]


def keys(name, key):
    """It hides what stands there on the screen that the menu opened over."""
    return [fill(name + " Ground", [25, 16, 44], 0, -202, 640, 36), *help_line(name, key)]


def pause():
    count = 7
    top = 36 * (count - 1) / 2 - 30
    return [overlays("Pause Set", [
        shade(), patch("Variable Menu Background", "card", 0, -30, 480, 36 * (count - 1) + 64, 22), heading("Variable Menu Paused", "PAUSED", 118, 260),
        *bright("Pause Items", [choice(f"Pause Item {i + 1}", 0, round(top - 36 * i), 290) for i in range(count)]),
        *keys("Variable Menu Help Text", "CONTEXTHELP_PAUSEMENU_INSTRUCTIONS"),
        group("Variable Menu Menu", [f"Pause Item {i + 1}" for i in range(count)], entityClass="Menu")])]


def game_options():
    rows = [("Sound", 96), ("Speech", 54), ("Rumble", 12), ("Subtitles", -30), ("Accept", -82), ("Cancel", -118)]
    amount = lambda name, sound: {"kind": 0, "bar": f"Item {name} Bar", "knob": f"Item {name} Slider", "maximum": 255, "step": 15, "sound": sound}
    switch = lambda name: {"kind": 1, "picture": f"Item {name} Switch", "onPicture": "switch_on", "offPicture": "switch_off", "onLabel": f"Item {name} On", "offLabel": f"Item {name} Off",
                           "chosenColour": NIGHT + [127], "otherColour": NIGHT + [60]}
    settings = {"Sound": amount("Sound", "ge_sfx_adjust.wav"), "Speech": amount("Speech", "ge_speech_adjust.wav"), "Rumble": switch("Rumble"), "Subtitles": switch("Subtitles")}
    out = [shade(), patch("Options Card", "card", 0, -8, 520, 290, 22), heading("Options Heading", "MENU_OPTIONS", 150)]
    labels = []
    for name, y in rows:
        middle = name in ("Accept", "Cancel")
        labels.append(choice(f"Item {name}", 0 if middle else -225, y, 200, "OPTION_" + name.upper(), align=CENTRE if middle else LEFT,
                          entityClass={"Option Menu Item": settings[name]} if name in settings else "Option Menu Item"))
    out += bright("Option Items", labels)
    out += slider("Item Sound", 96, 20) + slider("Item Speech", 54, 60)
    for name, y, on in (("Rumble", 12, True), ("Subtitles", -30, False)):
        out += [picture(f"Item {name} Switch", "switch_on" if on else "switch_off", 96, y, 68, 34),
                text(f"Item {name} Off", 54, y, 70, 34, "OPTION_OFF", align=RIGHT, colour=NIGHT + [60 if on else 128]), text(f"Item {name} On", 138, y, 70, 34, "OPTION_ON", align=LEFT, colour=NIGHT + [128 if on else 60])]
    return [overlays("Options Set", out + keys("Options Help", "HELP_OPTIONS") + [group("Options Items", [f"Item {name}" for name, _ in rows])])]


def results():
    """Below the girl's face."""
    return [overlays("Results Set", [
        shade(30), patch("Results Card", "card", 0, -58, 480, 146, 22), heading("Results Title", "RESULTS_TITLE", 22, 370),
        text("Results Task Name", 0, -20, 410, 34, colour=NIGHT),
        picture("Results Money", "icon_money", -38, -62, 52), text("Results Total Score", 6, -62, 150, 44, None, LEFT, LARGE, NIGHT),
        # A card of its own, since few tasks are in the magazine.
        patch("Results Heading", "card", 0, 178, 460, 92, 22, [text("Results Heading Text", 0, 18, 400, 34, "RESULTS_HEADING", colour=PINK)]),
        text("Results Check Magazine", 0, 162, 410, 34, "RESULTS_MAGAZINE", colour=NIGHT),
        *help_line("Results Help", "HELP_GO")])]


def wardrobe():
    """Beside the girl, so that she stays in view."""
    rows = [f"Wardrobe Row {i + 1}" for i in range(5)]
    card = [patch("Wardrobe Menu Background", "card", 0, 0, 206, 264, 22), heading("Wardrobe Heading", "WARDROBE", 140, 216),
            patch("Wardrobe Selection Highlight", "choice", -4, 40, 176, 42, 19),
            *[text(row, -4, 80 - 40 * i, 168, 36, colour=NIGHT) for i, row in enumerate(rows)],
            patch("Wardrobe Scroll Bar", "choice", 90, 100, 12, 120, 6, pivotY=0)]
    return [overlays("Wardrobe Set", [
        make("textureoverlay", "Wardrobe Card", -180, children=card, width=0, height=0), *help_line("Wardrobe Help", "HELP_MENU"),
        group("Wardrobe Menu Menu", rows)])]


def write():
    world("PauseMenu", "What opens over the game: one sector for each menu, hidden until it is wanted.", {
        "World": [], "Message": message(), "Simple Option": question(), "Variable Menu": pause(), "Options": game_options(),
        "Save": save_game() + [moves("Save Spinner", SPIN)], "Results": results(), "Wardrobe Menu": wardrobe()})
