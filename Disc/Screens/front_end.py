"""From power-on to the menu, over the movie MU."""
from card import card_at_power_on, load_game
from girls import GIRLS
from nodes import *


def language():
    rows = ("English", 12), ("French", -36)
    return overlays("Language Screen", [
        sky("Language"),
        patch("Language Card", "card", 0, -12, 300, 150, 22),
        picture("Language Logo", "logo", 0, 130, 440, 110),
        patch("Selector", "choice", 0, 12, 250, 46, 20),
        *[text(name, 0, y, 240, 36, "LANGUAGE_" + name.upper(), scale=LARGE, colour=NIGHT) for name, y in rows],
        help_line("Language Help", "LANGUAGE_HELP")])


def first_chooses():
    return not_yours(1, "FIRST_CHOOSES", ("A", "start"))


def warning():
    """The flashing bar is dark: below it the button shines and fades. What to press stands before both, as soon as that
    is heard."""
    night = [14, 9, 26]
    heard = Node(keyword="condition", name="Warning Is Read", completion="once",
                 actions=[{"vaShowNode": {"node": "Warning Go", "delay": 2}}])
    return [*first_chooses(), overlays("Warning Screen", [
        fill("Warning Night", night),
        heading("Warning Heading", "WARNING_TITLE", 160, 300),
        text("Warning Text", 0, 8, 520, 210, "WARNING_TEXT", wrap=True, alignY=1, lineSpacing=6),
        patch("Warning Button", "ribbon", 0, -164, 380, 50, 18),
        fill("FlashingBar", night, 0, -160, 400, 60),
        text("Warning Go", 0, -159, 360, 36, "WARNING_GO", shadow=(1.5, [130, 30, 80]), visible=False)]), heard]


def hops(photo, begin):
    """It isn't seen until it begins to grow, for a moment beyond its size."""
    def grow(start, end, time, delay):
        return {"vaAlterScale": {"node": photo, "from": [start] * 2, "to": [end] * 2, "time": time, "delay": delay}}

    actions = [grow(0, 0, 0, 0), grow(0, 1.15, 0.25, begin), grow(1.15, 1, 0.15, begin + 0.25)]
    return Node(keyword="condition", name=photo + " Hops", completion="once", actions=actions)


def logos():
    """Eight seconds while the rest of the game comes in: who it is about. One girl after another hops in."""
    photos, movements = [], []
    for i, (name, code, _) in enumerate(GIRLS):
        photo = "Logo Photo " + name
        photos.append(patch(photo, "tile", -213 + 142 * i, -26, 134, 162, 14, [
            picture("Logo Portrait " + name, "loading_" + code, 0, 14, 116),
            text("Logo Name " + name, 0, -61, 124, 30, "CHARACTER_" + name.upper(), colour=PINK)]))
        movements += [hops(photo, 0.5 + 1.6 * i), moves(photo, SWAY | {"from": -2, "to": 2, "elapsed": 0.6 * i})]
    screen = overlays("Logo Screen", [
        sky("Logo"), picture("Logo", "logo", 0, 136, 440, 110), *photos,
        picture("Logo Star", "spinner", 0, -144, 44), help_line("Logo Help", "LOADING")])
    return [screen, *movements, moves("Logo Star", SPIN)]


def start():
    item = text("Start Item", 0, -206, 400, 40, "START_GAME", scale=LARGE, colour=WHITE + [64])
    return overlays("Start Screen", [
        picture("Start Logo", "logo", 0, 130, 500, 125), picture("Start Band", "band", 0, -206, 420, 46),
        bright("Start Items", [item]), menu("Start Menu", [item])])


def main_menu():
    rows = [choice(f"MainMenu {key.title()}", 145, 36 - 48 * i, 220, "MENU_" + key)
            for i, key in enumerate(("NEW", "LOAD", "TWO", "OPTIONS"))]
    for row in rows:
        # The game gives this colour to what can be chosen again. What can't is white, so all need a shadow.
        row.update(colour=[127, 0, 68, 64], shadowOffset=1.5, shadowColour=[60, 40, 75])
    rows[2].children.append(text("MainMenu Two Need", 0, -19, 220, 20, "MENU_TWO_NEED", scale=0.6,
                                 shadow=(1, [60, 40, 75])))
    rows[2]["placement"]["position"][1] += 5
    # White letters need a darker ground, and all rows have one, or that would seem to be the chosen row.
    grounds = [patch(f"{row['name']} Ground", "tile", 145, 36 - 48 * i, 236, 44, 14) for i, row in enumerate(rows)]
    grounds[2]["colour"] = [104, 98, 100]
    return overlays("MainMenu Screen", [
        picture("MainMenu Logo", "logo", 0, 148, 440, 110),
        patch("MainMenu Card", "card", 145, -36, 260, 216, 22), *grounds,
        bright("MainMenu Items", rows), help_line("MainMenu Help", "HELP_MENU"),
        menu("MainMenu Menu", rows)])


def switch(name, y, is_on):
    """Its two states, of which the one that is valid stands out."""
    valid, other = RED + [128], PINK + [64]
    return [text(f"Option {name} Off", 54, y, 70, 36, "OPTION_OFF", RIGHT, TEXT, other if is_on else valid, (0, SHADOW)),
            text(f"Option {name} On", 138, y, 70, 36, "OPTION_ON", LEFT, TEXT, valid if is_on else other, (0, SHADOW))]


def options():
    rows = {"Sound": 92, "Speech": 46, "Rumble": 0, "Subtitles": -46}
    items = [choice(f"Option {name}", -225, y, 180, "OPTION_" + name.upper(), LEFT) for name, y in rows.items()]
    items.append(choice("Option Accept", 0, -100, 180, "OPTION_ACCEPT"))
    return overlays("Option Screen", [
        sky("Option"), patch("Option Card", "card", 0, 0, 520, 290, 22),
        heading("Option Heading", "MENU_OPTIONS", 150),
        bright("Option Items", items),
        *slider("Option Sound", rows["Sound"], 20), *slider("Option Speech", rows["Speech"], 60),
        *switch("Rumble", rows["Rumble"], True), *switch("Subtitles", rows["Subtitles"], False),
        help_line("Option Help", "HELP_OPTIONS"),
        menu("Option Menu", items)])


# ---- Screens that no menu leads to: ./play startscreen=4, 7 and 9


def attract():
    girls = [picture(f"Attract {girl.code}", "loading_" + girl.code, -225 + 150 * i, -40, 134, 138)
             for i, girl in enumerate(GIRLS)]
    return overlays("Attract Screen", [
        sky("Attract"), *girls, picture("Attract Logo", "logo", 0, 130, 500, 125),
        help_line("Attract Help", "START_GAME")])


def seasons():
    rows = [choice(f"Season {i + 1}", 145, 20 - 48 * i, 220, f"SEASON_{i + 1}") for i in range(3)]
    return overlays("Season Screen", [
        picture("Season Logo", "logo", 0, 148, 440, 110), patch("Season Card", "card", 145, -28, 260, 170, 22),
        bright("Season Items", rows), help_line("Season Help", "HELP_MENU"),
        menu("Season Menu", rows)])


def two_players():
    """The pictures grow when a player is sure; the selectors stand where they are."""
    icons = [picture(f"{girl.name} Icon", "loading_" + girl.code, -210 + 140 * i, 10, 96, 100)
             for i, girl in enumerate(GIRLS)]
    return overlays("Character Select Screen", [
        heading("Character Select Header", "CHOOSE_GIRL", 180, 360),
        patch("Player2 Selector", "ring", -210, 10, 130, 134, 16, colour=[70, 127, 120]),
        patch("Player1 Selector", "ring", -210, 10, 118, 122, 16, colour=[127, 100, 110]),
        *icons, help_line("Character Select Instructons", "HELP_MENU"),
        heading("Confirm Exit Title", "CHOOSE_SURE", 180, 360), help_line("Confirm Exit Options", "HELP_SURE")])


def movie_comes():
    """The movie comes up out of the dark. Until then the sky of the options stays. After a game it is there at once."""
    seen, gone = [127, 127, 127, 127], [127, 127, 127, 0]
    covers = {"vaAlterToColour": {"node": "Movie Sky", "value": seen}}
    fades = {"vaAlterColour": {"node": "Movie Sky", "from": seen, "to": gone, "time": 0.5, "delay": 0.5}}
    shown, comes = {"vfNodeVisible": {"node": "Movie Sky"}}, {"node": "Movie Comes"}
    return [overlays("Video Fade Overlay Set", [sky("Movie")]),
            Node(keyword="condition", name="Movie Comes", completion="once", conditions=[shown], actions=[covers, fades]),
            Node(keyword="condition", name="Movie Is Gone", conditions=[{"ends vfNodeVisible": {"node": "Movie Sky"}}],
                 actions=[covers, {"vaResetCondition": comes}, {"vaEnableNode": comes}])]


def write():
    world("LanguageSelectWorld", "The first question on PAL consoles: which language.", {"World": [language()]})
    world("GC Warning", "The warning before everything else; the bar flashes once it may be closed.",
          {"World": warning()})
    world("Logos", "What stands there for eight seconds while the game comes in.", {"World": logos()})
    screens = [card_at_power_on(), start(), main_menu(), options(), load_game(), attract(), seasons(), two_players()]
    for screen in screens:
        screen.update(visible=False, enabled=False)
    world("FrontEnd", "The screens before the game, over the movie MU. The game shows them one at a time.",
          {"World": [*movie_comes(), *screens, *first_chooses(),
                     moves("Boot Spinner", SPIN), moves("LoadSave Spinner", SPIN)]})
