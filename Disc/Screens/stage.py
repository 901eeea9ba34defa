"""The stage, where two players choose what they do. The first one has the pink ring, the second one the blue one."""
from nodes import *


def stage_menu(name, menu_name, title, keys, help_key="GAME_PINK_HELP"):
    """Left of the girls."""
    x, top, row = -174, 66, 44
    items = [choice(f"{menu_name} {i + 1}", x, top - row * i, 250, key) for i, key in enumerate(keys)]
    return overlays(name, [
        patch(f"{menu_name} Card", "card", x, top - row // 2 * (len(keys) - 1), 262, row * len(keys) + 26, 20),
        heading(f"{menu_name} Heading", title, top + 52, 296, x), bright(f"{menu_name} Items", items),
        help_line(f"{menu_name} Help", help_key, 640), menu(menu_name, items)])


def write():
    screens = [
        overlays("Stage Choice", [
            heading("Choice Heading", "CHOOSE_GIRL", 195, 360), help_line("Choice Help", "GAME_STAGE_HELP")]),
        stage_menu("Multiplayer Screen", "Multiplayer Menu", "GAME_WHAT", ("GAME_PAIRS", "GAME_CARDS", "GAME_DRESS")),
        stage_menu("MP Character", "MP Character Menu", "GAME_WHO", ("GAME_PLAYER1", "GAME_PLAYER2")),
        stage_menu("MP Customisation", "MP Customisation Menu", "GAME_DRESS",
                   ("GAME_WARDROBE", "GAME_FACEPAINT", "GAME_HAIR"), "GAME_DRESS_HELP")]
    for screen in screens:
        screen.update(visible=False, enabled=False)
    chooses = {"any": [{"vfNodeVisible": {"node": name}} for name in ("Multiplayer Screen", "MP Character")]}
    part("stage", "What two players choose on the stage.",
         [*screens, *not_yours(1, "GAME_PINK_CHOOSES", chooses), *who_paused()])
