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


def waited_for():
    """The winner goes on, whoever found the last pair, and then the first player has the menu. Her face goes along."""
    two, menu, won = seen("Player 1 Pairs"), seen(MENU[0]), seen("All Found")
    owned = {"any": [{"begins vfNodeVisible": {"node": owner}} for owner in numbered("Owner", CARDS)]}
    counts = [Node(keyword="condition", name="First Player Finds", conditions=[owned, seen("Player 1 Portrait")],
                   actions=[{"vaIncrementNodeCounter": {"node": "Turn 1"}}]),
              Node(keyword="refpoint", name="All Found", visible=False),
              Node(keyword="condition", name="All Are Found",
                   conditions=[{"begins vfNodeEnabled": {"node": CONFETTI[0]}}],
                   actions=[{"vaShowNode": {"node": "All Found"}}]),
              Node(keyword="condition", name="All Is Forgotten", conditions=[menu],
                   actions=[{"vaSetNodeCounter": {"node": "Turn 1"}},
                            {"vaShowNode": {"node": "All Found", "show": False}}])]
    faces = [Node(keyword="condition", name=f"Face {i} Goes On",
                  conditions=[{"any": [won, menu]}, seen(f"Turn {i}"), {"none": [seen(f"Player {i} Portrait")]}],
                  actions=[{"vaShowNode": {"node": f"Player {j} Portrait", "show": i == j}} for j in (1, 2)])
             for i in (1, 2)]
    many = {"vfTestNodeCounter": {"node": "Turn 1", "value": CARDS // 2, "comparison": "more"}}
    plays = [{"all": [seen(f"Player {i} Portrait"), {"none": [won]}]} for i in (1, 2)]
    first = {"any": [menu, plays[0], {"all": [won, many]}]}
    second = {"any": [plays[1], {"all": [won, {"none": [many]}]}]}
    return [*counts, *faces, *turns({"all": [two, first]}, {"all": [two, second, {"none": [menu]}]})]


def write():
    deal_help, deal_shows = deal()
    end_help, end_shows = menu_help()
    pointer = picture("Pointer", "ring_gold", *place(8), 82, priority=86, entityClass={"PairsMGPointer": settings()})
    board = [patch("Background Panel 1", "panel", 0, 4, 476, 262, 20), *player_bars(), deal_help, *cards(), *owners(),
             pointer, help_line("Exit String", "GAME_PAIRS_HELP"), end_help, *rings()]
    found = [sparkle(f"Pair {i + 1}", *place(i)) for i in range(CARDS)]
    # Of two who play only pairs are counted, and the result needs no rule.
    alone = {"none": [seen("Player 1 Pairs"), seen("All Found")]}
    # Once all pairs are found, nobody turns anything over.
    over = Node(keyword="condition", name="Help Is Over",
                conditions=[seen("Exit String"), {"vfNodeEnabled": {"node": CONFETTI[0]}}],
                actions=[{"vaShowNode": {"node": node, "show": False}} for node in ("Exit String", "Exit String Band")])
    game_world("Pairs", "Eighteen cards in the arcade.", "arcade", "Pairs Set", board,
               [*found, *deal_shows, *end_shows, over, *waited_for(), *rule("PAIRS_RULE", alone)])
