"""The stage, where two players choose what they do."""
from nodes import *


def stage_menu(name, menu_name, title, keys):
    """Above the girls."""
    top, row = 128, 36
    items = [choice(f"{menu_name} {i + 1}", 0, top - row * i, 300, key) for i, key in enumerate(keys)]
    return overlays(name, [
        patch(f"{menu_name} Card", "card", 0, top - row // 2 * (len(keys) - 1), 330, row * len(keys) + 26, 20),
        heading(f"{menu_name} Heading", title, top + 42, 340), bright(f"{menu_name} Items", items),
        help_line(f"{menu_name} Help", "HELP_MENU"), menu(menu_name, items)])


def write():
    screens = [
        overlays("Stage Choice", [
            heading("Choice Heading", "CHOOSE_GIRL", 176, 360), help_line("Choice Help", "GAME_STAGE_HELP")]),
        stage_menu("Multiplayer Screen", "Multiplayer Menu", "GAME_WHAT", ("GAME_PAIRS", "GAME_CARDS", "GAME_DRESS")),
        stage_menu("MP Character", "MP Character Menu", "GAME_WHO", ("GAME_PLAYER1", "GAME_PLAYER2")),
        stage_menu("MP Customisation", "MP Customisation Menu", "GAME_DRESS",
                   ("GAME_WARDROBE", "GAME_FACEPAINT", "GAME_HAIR"))]
    for screen in screens:
        screen.update(visible=False, enabled=False)
    part("stage", "What two players choose on the stage.", screens)
