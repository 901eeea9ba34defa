"""From power-on to the menu, over the movie MU."""
from card import card_at_power_on, load_game
from nodes import *

GIRLS = (("Mirel", "mi"), ("Tavi", "ta"), ("Quila", "qu"), ("Elowa", "el"))


def language():
    rows = [("English", 12), ("French", -36)]
    return [overlays("Language Screen", [
        picture("Language Sky", "backdrop", 0, 0, 640, 480), patch("Language Card", "card", 0, -12, 300, 150, 22),
        picture("Language Logo", "logo", 0, 130, 440, 110),
        patch("Selector", "choice", 0, 12, 250, 46, 20),
        *[text(name, 0, y, 240, 36, "LANGUAGE_" + name.upper(), scale=LARGE, colour=NIGHT) for name, y in rows],
        *help_line("Language Help", "LANGUAGE_HELP")])]


def warning():
    return [overlays("Warning Screen", [
        fill("Warning Night", [14, 9, 26]),
        heading("Warning Heading", "WARNING_TITLE", 160, 300),
        text("Warning Text", 0, 8, 520, 210, "WARNING_TEXT", wrap=True, alignY=1, lineSpacing=6),
        patch("FlashingBar", "choice", 0, -160, 380, 46, 20, [text("Warning Go", 0, 0, 360, 36, "WARNING_GO", colour=NIGHT)])])]


def logos():
    """Eight seconds while the rest of the game comes in: who it is about. One girl after another hops in."""
    rows, hops = [], []
    for i, (name, code) in enumerate(GIRLS):
        photo, begin = "Logo Photo " + name, 0.5 + 1.6 * i
        rows.append(patch(photo, "tile", -213 + 142 * i, -26, 134, 162, 14, [
            picture("Logo Portrait " + name, "loading_" + code, 0, 14, 116), text("Logo Name " + name, 0, -61, 124, 30, "CHARACTER_" + name.upper(), colour=PINK)]))
        hop = lambda start, end, time, delay: {"vaAlterScale": {"node": photo, "from": [start] * 2, "to": [end] * 2, "time": time, "delay": delay}}
        hops.append(Node(keyword="condition", name=photo + " Hops", completion="once", actions=[
            hop(0, 0, 0, 0), hop(0, 1.15, 0.25, begin), hop(1.15, 1, 0.15, begin + 0.25)]))
        hops.append(moves(photo, SWAY | {"from": -2, "to": 2, "elapsed": 0.6 * i}))
    return [overlays("Logo Screen", [
        picture("Logo Sky", "backdrop", 0, 0, 640, 480), picture("Logo", "logo", 0, 136, 440, 110), *rows,
        picture("Logo Star", "spinner", 0, -144, 44), *help_line("Logo Help", "LOADING")]), *hops, moves("Logo Star", SPIN)]


def start():
    return [overlays("Start Screen", [
        picture("Start Logo", "logo", 0, 130, 500, 125), picture("Start Band", "band", 0, -176, 420, 46),
        *bright("Start Items", [text("Start Item", 0, -176, 400, 40, "START_GAME", scale=LARGE, colour=[128, 128, 128, 64])]),
        group("Start Menu", ["Start Item"], entityClass="Menu")])]


def main_menu():
    items = ["NEW", "LOAD", "TWO", "OPTIONS"]
    rows = [choice(f"MainMenu {key.title()}", 145, 36 - 48 * i, 220, "MENU_" + key)
            for i, key in enumerate(items)]
    for row in rows:
        row["colour"] = [127, 0, 68, 64]  # which the game gives to what can be chosen again
    rows[2].update(shadow=True, shadowOffset=1.5, shadowColour=[60, 40, 75])  # it is white as long as it is disabled
    return [overlays("MainMenu Screen", [
        picture("MainMenu Logo", "logo", 0, 148, 440, 110), patch("MainMenu Card", "card", 145, -36, 260, 216, 22),
        *bright("MainMenu Items", rows),
        *help_line("MainMenu Help", "HELP_MENU"),
        group("MainMenu Menu", [row["name"] for row in rows], entityClass="Menu")])]


def options():
    rows = [("Sound", 92), ("Speech", 46), ("Rumble", 0), ("Subtitles", -46), ("Accept", -100)]
    items = [choice(f"Option {name}", -225, y, 180, "OPTION_" + name.upper(), align=LEFT) for name, y in rows[:4]]
    items.append(choice("Option Accept", 0, -100, 180, "OPTION_ACCEPT"))
    states = []
    for name, y in rows[2:4]:
        on = name == "Rumble"
        for state, x, colour in (("Off", 54, PINK + [64] if on else RED + [128]), ("On", 138, RED + [128] if on else PINK + [64])):
            states.append(text(f"Option {name} {state}", x, y, 70, 36, "OPTION_" + state.upper(), align=RIGHT if state == "Off" else LEFT, colour=colour, shadow=(0, [43, 27, 77])))
    return [overlays("Option Screen", [
        sky("Option"), patch("Option Card", "card", 0, 0, 520, 290, 22), heading("Option Heading", "MENU_OPTIONS", 150),
        *bright("Option Items", items), *slider("Option Sound", 92, 20), *slider("Option Speech", 46, 60), *states,
        *help_line("Option Help", "HELP_OPTIONS"),
        group("Option Menu", [item["name"] for item in items], entityClass="Menu")])]


# ---- Screens that no menu leads to: ./play startscreen=4, 7 and 9


def attract():
    girls = [picture(f"Attract {code}", "loading_" + code, -225 + 150 * i, -40, 134, 138) for i, (_, code) in enumerate(GIRLS)]
    return [overlays("Attract Screen", [sky("Attract"), *girls, picture("Attract Logo", "logo", 0, 130, 500, 125), *help_line("Attract Help", "START_GAME")])]


def seasons():
    rows = [choice(f"Season {i + 1}", 145, 20 - 48 * i, 220, f"SEASON_{i + 1}") for i in range(3)]
    return [overlays("Season Screen", [
        picture("Season Logo", "logo", 0, 148, 440, 110), patch("Season Card", "card", 145, -28, 260, 170, 22),
        *bright("Season Items", rows),
        *help_line("Season Help", "HELP_MENU"), group("Season Menu", [row["name"] for row in rows], entityClass="Menu")])]


def two_players():
    """The pictures grow when a player is sure; the selectors stand where they are."""
    selector = lambda i, colour: patch(f"Player{i} Selector", "ring", -210, 10, 106 + 12 * i, 110 + 12 * i, 16, colour=colour)
    return [overlays("Character Select Screen", [
        heading("Character Select Header", "CHOOSE_GIRL", 180, 360), selector(2, [70, 127, 120]), selector(1, [127, 100, 110]),
        *[picture(f"{name} Icon", "loading_" + code, -210 + 140 * i, 10, 96, 100) for i, (name, code) in enumerate(GIRLS)],
        *help_line("Character Select Instructons", "HELP_MENU"),
        heading("Confirm Exit Title", "CHOOSE_SURE", 180, 360), *help_line("Confirm Exit Options", "HELP_SURE")])]


def write():
    world("LanguageSelectWorld", "The first question on PAL consoles: which language.", {"World": language()})
    world("GC Warning", "The warning before everything else; the bar flashes once it may be closed.", {"World": warning()})
    world("Logos", "What stands there for eight seconds while the game comes in.", {"World": logos()})
    screens = [screen() for screen in (card_at_power_on, start, main_menu, options, load_game, attract, seasons, two_players)]
    for screen in screens:
        screen[0].update(visible=False, enabled=False)
    world("FrontEnd", "The screens before the game, over the movie MU. The game shows them one at a time.",
          {"World": [overlays("Video Fade Overlay Set", []), *sum(screens, [])]})
