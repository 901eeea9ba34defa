"""The card game: two players compare a number of those who are on their cards."""
from games import *

# None beats another in all of them, else few games would end.
NUMBERS = "STYLE", "SPEED", "WIT"
PEOPLE = {
    "odile": (74, 12, 95),
    "corinna": (60, 31, 61),
    "bastian": (34, 47, 45),
    "sandro": (96, 97, 15),
    "ida": (48, 62, 29),
    "pip": (22, 76, 75),
}
ROWS = 6  # as many numbers as a card could have


def card(player, side):
    """On its side of the table: the card on top, its numbers and the pile below it."""
    x = 143 * side
    shown = [patch(f"Panel {player}", "panel", x, -12, 250, 306, 20),
             picture(f"Card {player}", "card_back", x, 78, 104, priority=81),
             patch(f"Stats {player}", "capsule", x, -66, 234, 132, 20)]
    for row in range(ROWS):
        y, more = -26 - 40 * row, {} if row < len(NUMBERS) else {"visible": False}
        shown += [text(f"Name {player} {row + 1}", x - 66, y, 120, 34, None, LEFT, priority=82, **more),
                  text(f"Value {player} {row + 1}", x + 104, y, 70, 34, None, RIGHT, priority=82, **more)]
    for i in range(3):
        place = x + (94 - 9 * i) * side, 108 - 5 * i
        shown.append(picture(f"Deck {player} {i + 1}", "card_back", *place, 34, priority=81 + i))
    return shown


def drawn_cards():
    """They lie on the table until somebody wins them."""
    return [*[picture(f"Table {i + 1}", "card_back", -6 + 6 * i, -148 + 4 * i, 40, priority=84 + i) for i in range(3)],
            text("Table Count", 0, -148, 40, 34, colour=GOLD, priority=88)]


def settings():
    return {
        **MESSAGE_NODES, **{f"menuItem{i + 1}": item for i, item in enumerate(MENU)}, **QUESTION_NODES,
        "names": [numbered("Name 1", ROWS), numbered("Name 2", ROWS)],
        "values": [numbered("Value 1", ROWS), numbered("Value 2", ROWS)],
        "cards": ["Card 1", "Card 2"], "counts": ["Player 1 Pairs", "Player 2 Pairs", "Table Count"],
        "choosePrompt": "Choose Prompt", "playerNames": ["Player 1 Text", "Player 2 Text"],
        "playerPortraits": ["Player 1 Portrait", "Player 2 Portrait"], "drawnPile": numbered("Table", 3),
        "piles": [numbered("Deck 1", 3), numbered("Deck 2", 3)], "portraits": FACES,
        "winEffects": [["Joy 1"], ["Joy 2"]], "cardFrames": [["Stats 1", "Stats 2"]], "pointer": "arrow_right",
        "wonPointer": "icon_tick", "lostPointer": "arrow_right", "voiceLists": VOICES}


def people():
    names = ["GAME_" + number for number in NUMBERS]
    kinds = {"Card Stats Settings": {"names": names, "count": len(names), "cardBack": "card_back"}}
    rows = [{"values": numbers, "picture": f"face_{who}"} for who, numbers in PEOPLE.items()]
    return [Node(keyword="refpoint", name="Settings 01", entityClass=kinds),
            table("DataTable 01", "Card Stats MG DT Header", rows)]


# The game's prompt is there from the choice until the round is over, and both cards are open once a number is chosen.
COMPARES = {"all": [seen("Choose Prompt"), seen("Stats 1"), seen("Stats 2"), {"none": [seen("Question")]}]}


def waited_for():
    """Whoever has her card open alone chooses, and goes on after the round; in the end the first player does."""
    won = {"any": [{"none": [seen(f"Player {i} Pairs")]} for i in (1, 2)]}
    joy = {"any": [{"vfNodeEnabled": {"node": f"Joy {i}"}} for i in (1, 2)]}  # until whoever won a card goes on
    ends = {"any": [seen(MENU[0]), {"all": [won, {"none": [joy]}]}]}
    second = Node(keyword="refpoint", name="Second Chooses", visible=False)
    chooses = [Node(keyword="condition", name=f"Player {i} Chooses",
                    conditions=[seen(f"Stats {i}"), {"none": [seen(f"Stats {3 - i}")]}],
                    actions=[{"vaShowNode": {"node": second["name"], "show": i == 2}}]) for i in (1, 2)]
    rain = [Node(keyword="condition", name=f"Confetti {what}", conditions=[{f"{when} any": won["any"]}],
                 actions=[{f"vaSwitch{what}Effect": {"effect": name}} for name in CONFETTI])
            for what, when in (("On", "begins"), ("Off", "ends"))]
    return [second, *chooses, *rain,
            *turns({"any": [ends, {"none": [COMPARES, seen(second["name"])]}]},
                   {"all": [seen(second["name"]), {"none": [ends, COMPARES]}]})]


def changes():
    """The game shows no count when it is 0."""
    chooses = {"all": [seen("Choose Prompt"), {"none": [COMPARES]}]}
    return [
        menu_help(),
        changing(help_line("Choose Help", "GAME_CARDS_HELP", 640), chooses),
        changing(help_line("Compare Help", "GAME_COMPARE_HELP", 640), COMPARES),
        *(changing(text(f"No Cards {i}", 43 * side, 178, 50, 34, "GAME_NO_CARDS", colour=GOLD),
                   {"none": [seen(f"Player {i} Pairs")]}) for i, side in ((1, -1), (2, 1)))]


def write():
    pointer = picture("Pointer", "arrow_right", -251, -21, 30, priority=86,
                      entityClass={"CardStatsMGPointer": settings()})
    shown, shows = zip(*changes())
    board = [*player_bars(), *rings(), *card(1, -1), *card(2, 1), *drawn_cards(), holder("Choose Prompt", []), *shown,
             pointer]
    game_world("cardstats", "Two players compare their cards.", "arcade", "Cards Set", board,
               [sparkle("Joy 1", -143, 78), sparkle("Joy 2", 143, 78), *people(), *waited_for(),
                *(node for nodes in shows for node in nodes)], message_below())
