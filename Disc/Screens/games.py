"""Small games: pairs, the treat maker and the card game, each a world of its own."""
from nodes import *

GIRLS = (("mirel", "mi"), ("tavi", "ta"), ("quila", "qu"), ("elowa", "el"))
FACES = [f"face_{name}" for name, _ in GIRLS]
ITEMS = ["hat", "glasses", "necklace", "top", "jacket", "dress", "shoe", "skate", "gift"]
FOOD = ["fish", "carrot", "cheese", "egg", "milk", "bone", "honey"]
PEOPLE = ["odile", "corinna", "bastian", "sandro", "ida", "pip", "mirel", "tavi", "quila"]
TREATS = [*FOOD, "paw", "gift"]
CONFETTI = [f"Confetti {i + 1}" for i in range(5)]
VOICES = [f"{name.title()} Plays" for name, _ in GIRLS]


# ---- What all of them have

def message(x=0, y=10):
    return [in_front(node, 90) for node in (
        patch("Message Frame", "panel", x, y, 440, 150, 20, colour=[128, 128, 128, 255]),
        text("Message", x, y + 14, 390, 90, wrap=True, alignY=1),
        text("Message Prompt", x, y - 54, 300, 32, "GAME_ON"))]


def menu():
    """What is chosen grows by 1.7."""
    small = dict(scale=0.78, colour=NIGHT)
    return [in_front(node, 92) for node in (
        patch("Menu Frame", "card", 0, 0, 350, 180, 22),
        *[text(f"Menu {key.title()}", 0, 46 - 46 * i, 300, 40, "GAME_" + key, **small) for i, key in enumerate(("AGAIN", "BACK", "MENU"))],
        text("Question", 0, 26, 300, 60, "GAME_LEAVE", wrap=True, alignY=1, colour=NIGHT),
        text("Answers", 0, -46, 300, 36, "GAME_ANSWERS", colour=PINK))]


def player_bars():
    """Above the board: who plays and what she has, or how one player stands."""
    out = []
    for i, side in enumerate((-1, 1)):
        x = 143 * side
        out += [patch(f"Player {i + 1} Panel", "capsule", x, 178, 250, 42, 20), text(f"Player {i + 1} Text", x, 178, 200, 34),
                text(f"Player {i + 1} Pairs", x - 100 * side, 178, 50, 34, colour=GOLD),
                picture(f"Player {i + 1} Portrait", FACES[i], x + 102 * side, 178, 38, priority=83)]
    return out


def nodes_of_menus():
    return dict(messageFrame="Message Frame", message="Message", continuePrompt="Message Prompt", menuFrame="Menu Frame")


def screen(name, board, told):
    """What is told lies over the stars that fly off the board."""
    return [overlays(name, board), overlays(name + " Told", told, priorities=["none", "none", 95])]


# ---- Pairs

def card_place(i):
    return -185 + 74 * (i % 6), 84 - 80 * (i // 6)


def pairs():
    out = [patch("Background Panel 1", "panel", 0, 4, 476, 262, 20), *player_bars()]
    for i in range(18):
        x, y = card_place(i)
        out.append(picture(f"Card {i + 1}", "card_back", x, y, 68, priority=81))
    for i in range(18):
        x, y = card_place(i)
        out.append(picture(f"Owner {i + 1}", FACES[0], x + 23, y - 23, 28, priority=84))
    x, y = card_place(8)
    record = dict(pointers=[f"ring_{code}" for _, code in GIRLS], pictures=[["card_back"] * 3, *[[f"item_{item}", f"face_{who}", f"item_{treat}"] for item, who, treat in zip(ITEMS, PEOPLE, TREATS)]], portraits=FACES,
                  cards=[f"Card {i + 1}" for i in range(18)], owners=[f"Owner {i + 1}" for i in range(18)],
                  info1="Player 1 Text", pairs1="Player 1 Pairs", info2="Player 2 Text", pairs2="Player 2 Pairs", portrait1="Player 1 Portrait", portrait2="Player 2 Portrait",
                  **nodes_of_menus(), menuItems=["Menu Again", "Menu Back", "Menu Menu"], pauseTexts=["Question", "Answers"], voiceLists=VOICES,
                  pairEffects=[f"Pair {i + 1}" for i in range(18)], winEffects=CONFETTI)
    out += [picture("Pointer", "ring_mi", x, y, 82, priority=86, entityClass={"PairsMGPointer": record}),
            *help_line("Exit String", "GAME_PAIRS_HELP")]
    return screen("Pairs Set", out, [*message(), *menu()])


# ---- The treat maker. The game lays the ingredients out.

def treats():
    spots = [(-24, -56), (12, -136), (-100, -56), (-64, -136), (-176, -56), (-140, -136), (-216, -136)]
    out = [patch("Background 1", "panel", -102, 6, 314, 282, 20), patch("Background 2", "panel", 170, 6, 216, 282, 20), heading("Recipe Heading", "GAME_RECIPE", 146, 240, -102)]
    for i in range(3):
        out += [patch(f"Guess BG {i + 1}", "tile", -172 + 70 * i, 90, 62, 62, 13), picture(f"Guess {i + 1}", "food_" + FOOD[i], -172 + 70 * i, 90, 48)]
    ready = patch("Go String", "choice", 0, 0, 130, 40, 18, [text("Go Text", 0, 0, 120, 36, "GAME_GO", colour=NIGHT)], visible=False)
    choices = [patch("Go", "capsule", -102, 0, 130, 40, 20, [text("Go Later", 0, 0, 120, 36, "GAME_GO", colour=[80, 72, 100]), ready])]
    for i, (x, y) in enumerate(spots):
        choices += [patch(f"Selection BG {i + 1}", "tile", x, y, 66, 66, 14, [picture(f"Selection {i + 1}", "food_" + FOOD[i], 0, 0, 50, priority=81)]),
                    picture(f"Selection Mark {i + 1}", "t_interface01_buttonempty01", x, y, 70, priority=82)]
    for row in range(7):
        y = 122 - 40 * row
        hidden = False if row == 6 else None
        out += [picture(f"Try {row + 1} {i + 1}", "food_" + FOOD[(row + 2 * i) % 7], 86 + 35 * i, y, 37, visible=hidden) for i in range(3)]
        out += [picture(f"Try {row + 1} Score", f"paws_{row % 4}", 225, y, 96, 32, visible=hidden)]
    out += [picture("Earlier Tries", "arrow_up", 82, -116, 22), picture("Later Tries", "arrow_down", 258, -116, 22),
            make("textureoverlay", "Scroll Mark", 170, -116, [text("Scroll Text", 0, 0, 150, 30, "GAME_TRIES", scale=0.85)], width=0, height=0),
            patch("Turns Panel", "capsule", -143, 188, 250, 38, 19), text("Turns", -143, 188, 230, 34),
            patch("Record Panel", "capsule", 143, 188, 250, 38, 19), text("Record", 143, 188, 230, 34),
            picture("Rule Band", "band", 0, -162, 560, 28, [text("Rule", 0, 0, 560, 30, "GAME_PAWS", scale=0.85)]), *help_line("Play Field", None)]
    out[-1]["key"] = "PETTREATMAKERMG_CONTEXT_ADD"
    told = [*message(), in_front(text("Result", 0, -8, 400, 34, colour=GOLD), 91),
            *menu()]
    one = lambda rows: [[name] for name in rows]
    record = dict(ingredients=one("food_" + food for food in FOOD), ingredientFrames=[f"Selection BG {i + 1}" for i in range(7)], guess=[f"Guess {i + 1}" for i in range(3)], goButton="Go",
                  scores=one(f"paws_{i}" for i in range(4)), **nodes_of_menus(), menuItems=["Menu Again", "Menu Back", "Menu Menu"], pauseTexts=["Question", "Answers"],
                  playField="Play Field", result="Result", moreAbove="Earlier Tries", moreBelow="Later Tries", emptyCells=["food_none"], smallIngredients=one("food_" + food for food in FOOD),
                  cells=[[f"Try {row + 1} {i + 1}" for i in range(3)] for row in range(7)], rowScores=[f"Try {row + 1} Score" for row in range(7)],
                  markers=[f"Selection Mark {i + 1}" for i in range(7)], chosenMarkers=["food_chosen"], otherMarkers=["t_interface01_buttonempty01"], turns="Turns", record="Record", scrollMark="Scroll Mark",
                  goPointers=["ring_go"], ingredientPointers=["ring_qu"], voiceLists=VOICES, goEffect="Oven", winEffects=CONFETTI)
    choices.append(picture("Pointer", "ring_qu", *spots[2], 82, priority=86, entityClass={"PetTreatMakerMGPointer": record}))
    out.append(make("textureoverlay", "Choices", 0, 38, choices, width=0, height=0))  # above what she says
    return screen("Kitchen Set", out, told)


# ---- The card game: whoever it is about has three numbers. None beats another in all of them, else few games would end.

NUMBERS = ("STYLE", "SPEED", "WIT")
CARDS = {"odile": (48, 12, 95), "corinna": (96, 55, 31), "bastian": (22, 55, 84), "sandro": (57, 97, 15), "ida": (34, 73, 66), "pip": (65, 88, 31)}


def cards():
    out = [*player_bars()]
    for i, side in enumerate((-1, 1)):
        x, left = 143 * side, 143 * side - 66
        out += [patch(f"Panel {i + 1}", "panel", x, -12, 250, 306, 20),
                picture(f"Card {i + 1}", "card_back", x, 78, 104, priority=81),
                patch(f"Stats {i + 1}", "capsule", x, -66, 234, 132, 20)]
        for row in range(6):
            y = -26 - 40 * row
            hidden = None if row < 3 else False
            out += [text(f"Name {i + 1} {row + 1}", left, y, 120, 34, None, LEFT, priority=82, visible=hidden),
                    text(f"Value {i + 1} {row + 1}", x + 104, y, 70, 34, None, RIGHT, priority=82, visible=hidden)]
        out += [picture(f"Deck {i + 1} {j + 1}", "card_back", x + (94 - 9 * j) * side, 108 - 5 * j, 34, priority=81 + j) for j in range(3)]
    out += [picture(f"Table {j + 1}", "card_back", -6 + 6 * j, -148 + 4 * j, 40, priority=84 + j) for j in range(3)]
    out += [text("Table Count", 0, -148, 40, 34, colour=GOLD, priority=88), *help_line("Choose Prompt", "GAME_CARDS_HELP")]
    two = lambda name: [[f"{name} {i + 1} {row + 1}" for row in range(6)] for i in range(2)]
    record = dict(**nodes_of_menus(), menuItem1="Menu Again", menuItem2="Menu Back", menuItem3="Menu Menu", pauseTexts=["Question", "Answers"], names=two("Name"), values=two("Value"),
                  cards=["Card 1", "Card 2"], counts=["Player 1 Pairs", "Player 2 Pairs", "Table Count"], choosePrompt="Choose Prompt",
                  playerNames=["Player 1 Text", "Player 2 Text"], playerPortraits=["Player 1 Portrait", "Player 2 Portrait"], drawnPile=[f"Table {j + 1}" for j in range(3)],
                  piles=[[f"Deck {i + 1} {j + 1}" for j in range(3)] for i in range(2)], portraits=FACES, winEffects=[[f"Joy {i + 1}"] for i in range(2)],
                  cardFrames=[["Stats 1", "Stats 2"]], pointer="arrow_right", wonPointer="icon_tick", lostPointer="arrow_right", voiceLists=VOICES)
    out.append(picture("Pointer", "arrow_right", -251, -21, 30, priority=86, entityClass={"CardStatsMGPointer": record}))
    return screen("Cards Set", out, [*message(), *menu()])


def card_table():
    rows = ", ".join(f"{{values: {list(numbers)}, picture: face_{who}}}" for who, numbers in CARDS.items())
    return [f"- {{keyword: refpoint, name: Settings 01, entityClass: {{Card Stats Settings: {{names: [{', '.join('GAME_' + number for number in NUMBERS)}], count: {len(NUMBERS)}, cardBack: card_back}}}}}}",
            f"- {{keyword: datatable, name: DataTable 01, rowClass: Card Stats MG DT Header, rows: [{rows}]}}"]


# ---- The stage, where two players choose what they do

def stage_menu(name, menu_name, title, keys):
    """Above the girls."""
    top = 128
    rows = [choice(f"{menu_name} {i + 1}", 0, top - 36 * i, 300, key) for i, key in enumerate(keys)]
    return overlays(name, [patch(f"{menu_name} Card", "card", 0, top - 18 * (len(keys) - 1), 330, 36 * len(keys) + 26, 20), heading(f"{menu_name} Heading", title, top + 42, 340),
                           *bright(f"{menu_name} Items", rows), *help_line(f"{menu_name} Help", "HELP_MENU"), group(menu_name, [row["name"] for row in rows], entityClass="Menu")])


def stage():
    screens = [overlays("Stage Choice", [heading("Choice Heading", "CHOOSE_GIRL", 176, 360), *help_line("Choice Help", "GAME_STAGE_HELP")]),
               stage_menu("Multiplayer Screen", "Multiplayer Menu", "GAME_WHAT", ("GAME_PAIRS", "GAME_CARDS", "GAME_DRESS")),
               stage_menu("MP Character", "MP Character Menu", "GAME_WHO", ("GAME_PLAYER1", "GAME_PLAYER2")),
               stage_menu("MP Customisation", "MP Customisation Menu", "GAME_DRESS", ("GAME_WARDROBE", "GAME_FACEPAINT", "GAME_HAIR"))]
    for screen in screens:
        screen.update(visible=False, enabled=False)
    return screens


# ---- Their worlds. Seen from there a unit is one of the screen, so that stars fly where the cards lie.

CAMERA = """
- {keyword: refpoint, name: Cameras, entityClass: Camera Manager}
- {keyword: camera, name: Camera, near: 10, far: 2000, entityClass: Static Camera, placement: {position: [0, 0, -457]}}
- {use: games/voices}"""


def sparkle(name, x, y):
    return f"- {{use: games/sparkle, name: {name}, x: {x:g}, y: {y:g}}}"


def confetti():
    return [f"- {{use: games/confetti, name: Confetti {i + 1}, x: {x}, y: -200, texture: {texture}}}"
            for i, (x, texture) in enumerate(((-285, "spinner"), (-250, "icon_token"), (285, "spinner"), (250, "icon_token"), (268, "spark")))]


def write():
    found = [sparkle(f"Pair {i + 1}", *card_place(i)) for i in range(18)]
    for name, room, comment, screen, effects in (
            ("Pairs", "arcade", "Eighteen cards in the arcade.", pairs(), found), ("treatmaker", "kitchen", "A recipe is guessed in the café's kitchen.", treats(), [sparkle("Oven", -102, 38)]),
            ("cardstats", "arcade", "Two players compare their cards.", cards(), [sparkle(f"Joy {i + 1}", 143 * side, 78) for i, side in enumerate((-1, 1))] + card_table())):
        world(name, comment, {"World": [CAMERA, f"- {{use: shops/{room}}}", *effects, *confetti(), *screen]})
    part("stage", "What two players choose on the stage.", stage())
