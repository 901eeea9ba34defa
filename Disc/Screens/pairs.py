"""Pairs: eighteen cards, of which two at a time are turned over."""
from games import *

CARDS = 18
# What is on them: each is a set of its own.
THINGS = "hat", "glasses", "necklace", "top", "jacket", "dress", "shoe", "skate", "gift"
PEOPLE = "odile", "corinna", "bastian", "sandro", "ida", "pip", "mirel", "tavi", "quila"
TREATS = *FOOD, "paw", "gift"


def place(i):
    return -185 + 74 * (i % 6), 84 - 80 * (i // 6)


def cards():
    return [picture(f"Card {i + 1}", "card_back", *place(i), 68, priority=81) for i in range(CARDS)]


def owners():
    """Whose a card is stands in its corner."""
    corners = [(x + 23, y - 23) for x, y in map(place, range(CARDS))]
    return [picture(f"Owner {i + 1}", FACES[0], x, y, 28, priority=84) for i, (x, y) in enumerate(corners)]


def settings():
    sides = [[f"item_{thing}", f"face_{who}", f"item_{treat}"] for thing, who, treat in zip(THINGS, PEOPLE, TREATS)]
    return {
        "pointers": ["ring_gold"] * len(GIRLS), "pictures": [["card_back"] * 3, *sides],
        "portraits": FACES, "cards": numbered("Card", CARDS), "owners": numbered("Owner", CARDS),
        "info1": "Player 1 Text", "pairs1": "Player 1 Pairs", "info2": "Player 2 Text", "pairs2": "Player 2 Pairs",
        "portrait1": "Player 1 Portrait", "portrait2": "Player 2 Portrait",
        **MESSAGE_NODES, "menuItems": MENU, **QUESTION_NODES, "voiceLists": VOICES,
        "pairEffects": numbered("Pair", CARDS), "winEffects": CONFETTI}


def deal():
    """Below the cards, until the last one lies there: A lays all of them down at once."""
    help_ = text("Deal Help", 0, place(CARDS - 1)[1], 440, 34, "PAIRS_DEAL", priority=80)
    last = {"node": f"Card {CARDS}"}
    shows = [Node(keyword="condition", name=f"Deal {name}", conditions=[{f"{when} vfNodeVisible": last}],
                  actions=[{"vaShowNode": {"node": "Deal Help", "show": when == "ends"}}])
             for name, when in (("Begins", "ends"), ("Is Over", "begins"))]
    return help_, shows


def write():
    deal_help, deal_shows = deal()
    pointer = picture("Pointer", "ring_gold", *place(8), 82, priority=86, entityClass={"PairsMGPointer": settings()})
    board = [patch("Background Panel 1", "panel", 0, 4, 476, 262, 20), *player_bars(), deal_help, *cards(), *owners(), pointer,
             help_line("Exit String", "GAME_PAIRS_HELP")]
    found = [sparkle(f"Pair {i + 1}", *place(i)) for i in range(CARDS)]
    alone = {"not vfNodeVisible": {"node": "Player 1 Pairs"}}  # of two who play only pairs are counted
    # The winner goes on, whoever found the last pair. A message says so.
    won = {"vfNodeEnabled": {"node": CONFETTI[0]}}
    rings, passes = turns(*({"all": [{"vfNodeVisible": {"node": f"Player {i} Portrait"}}, {"none": [won]}]}
                            for i in (1, 2)))
    passes.append(Node(keyword="condition", name="Turns Are Over",
                       conditions=[won, {"not vfNodeVisible": {"node": MENU[0]}}],
                       actions=[{"vaShowNode": {"node": ring["name"], "show": False}} for ring in rings]))
    game_world("Pairs", "Eighteen cards in the arcade.", "arcade", "Pairs Set", board + rings,
               [*found, *deal_shows, *passes, *rule("PAIRS_RULE", alone)])
