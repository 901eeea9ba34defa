"""The stage, where two players choose what they do. The first one has the pink ring, the second one the blue one."""
from girls import GIRLS
from nodes import *
from two import SECOND_DRESSES, plays, remembers, unseen_turns

RINGS = {1: "Backstage Halo", 2: "CopyOfBackstage Halo"}
ROW = 26480  # along x, the row of the girls; whoever is chosen steps out of it
PLACES = 585, 515, 445, 375  # along z


def stage_menu(name, menu_name, title, keys):
    """Left of the girls. Until the game shows it, it doesn't hear the pads either."""
    x, top, row = -174, 66, 44
    items = [choice(f"{menu_name} {i + 1}", x, top - row * i, 250, key) for i, key in enumerate(keys)]
    return overlays(name, [
        patch(f"{menu_name} Card", "card", x, top - row // 2 * (len(keys) - 1), 262, row * len(keys) + 26, 20),
        heading(f"{menu_name} Heading", title, top + 52, 296, x), bright(f"{menu_name} Items", items),
        help_line(f"{menu_name} Help", "GAME_STAGE_HELP", 640), menu(menu_name, items, enabled=False)])


def box(name, x, z, width, depth):
    return Node(keyword="trigger_box", name=name, placement={"position": [x, 100, z]},
                minimum=[-width / 2, 0, -depth / 2], maximum=[width / 2, 300, depth / 2])


def ring_in(player, place):
    return {"vfInTriggerZone": {"node": RINGS[player], "trigger": place}}


def who_plays_whom():
    """Her ring lies over the girl."""
    for i, (girl, z) in enumerate(zip(GIRLS, PLACES)):
        name = f"{girl.name} Box"
        yield box(name, ROW - 60, z, 220, 70)
        for player in (1, 2):
            yield from remembers(f"{girl.name} Of {player}", plays(player, i), ring_in(player, name))


def waited_for():
    """While they choose their girls, nobody is named until one of them is sure."""
    def is_missing(player):
        return {"all": [seen("Stage Choice"), ring_in(3 - player, "Sure Box"),
                        {"none": [ring_in(player, "Sure Box")]}]}

    second_dresses = {"any": [{"all": [plays(2, i), {"IsCurrentlyPlayedCharacter": {"girl": girl.name}}]}
                              for i, girl in enumerate(GIRLS)]}
    first_dresses = {"all": [seen("MP Customisation"), {"none": [SECOND_DRESSES]}]}
    return [
        box("Sure Box", ROW - 110, sum(PLACES) / 4, 200, 300),
        *remembers("Second Dresser", SECOND_DRESSES, second_dresses),
        *unseen_turns(
            {"any": [seen("Multiplayer Screen"), seen("MP Character"), first_dresses, is_missing(1)]},
            {"any": [{"all": [seen("MP Customisation"), SECOND_DRESSES]}, is_missing(2)]})]


def write():
    screens = [
        overlays("Stage Choice", [
            heading("Choice Heading", "CHOOSE_GIRL", 180, 360), help_line("Choice Help", "GAME_STAGE_HELP")]),
        stage_menu("Multiplayer Screen", "Multiplayer Menu", "GAME_WHAT", ("GAME_PAIRS", "GAME_CARDS", "GAME_DRESS")),
        stage_menu("MP Character", "MP Character Menu", "GAME_WHO", ("GAME_PLAYER1", "GAME_PLAYER2")),
        stage_menu("MP Customisation", "MP Customisation Menu", "GAME_DRESS",
                   ("GAME_WARDROBE", "GAME_FACEPAINT", "GAME_HAIR"))]
    for screen in screens:
        screen.update(visible=False, enabled=False)
    part("stage", "What two players choose on the stage.", [*screens, *who_plays_whom(), *waited_for()])
