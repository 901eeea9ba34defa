"""The screen of a shop: on the right what it has, below the money, and what is asked and told.

Each kind has records of its own: Shop, PetShop, whose pets tell about themselves, and PetTreatShop, where packs of
treats are all that there is.
"""
from nodes import *

LEFT_TILE, TILE = 62, 72  # the corner of a tile is its place, so that tall ones grow downwards
# How high tiles begin, and names and prices stand: above the tiles, for the keeper's captions cover what is low. Pets
# tell more about themselves, and need the room below.
TOP_TILE, NAME = {"Shop": 78, "PetTreatShop": 78, "PetShop": 140}, {"Shop": 112, "PetTreatShop": 112, "PetShop": -122}
CORNER = {"pivotX": 0, "pivotY": 0}
COUNTER, MORE = "Shop Items Available", "Shop More"
CARD = 172, 2, 258, 360


def record(kind, part, **nodes):
    """What the game knows a node as, and the names of those that it uses."""
    name = f"{kind} Interface {part}"
    return {name: nodes} if nodes else name


# ---- What there is


def tile(kind):
    """The game copies it for all that it shows."""
    signs = [picture(f"Shop Icon {what}", icon, 36, -36, 28, **CORNER, priority=82, visible=False,
                     entityClass=record(kind, f"{what} Icon"))
             for what, icon in (("Bought", "icon_tick"), ("Locked", "icon_padlock"))]
    return picture("Shop Icon", "t_iconnoitem", LEFT_TILE, TOP_TILE[kind], 64, 64, signs, **CORNER,
                   entityClass=record(kind, "Icon"))


def tiles(kind, preview):
    return [tile(kind),
            patch("Shop Highlight", "ring", LEFT_TILE + TILE, TOP_TILE[kind], 64, 64, 14, **CORNER, priority=83),
            picture("Shop Column Mark", EMPTY, LEFT_TILE + TILE, TOP_TILE[kind], 64, **CORNER, visible=False),
            picture(MORE, "more", 166, TOP_TILE[kind] - 197, 216, 46, priority=83, visible=False),
            picture("Shop Preview", preview, 172, 90, 110)]


def types():
    """The list of what can be worn. The game shows three at a time, above what the keeper says."""
    pinkish, x, y, step = [127, 75, 95], 172, 94, 78
    return [picture("Shop Types Above", "arrow_up", x - 92, y + 50, 24, colour=pinkish),  # beside the counter
            picture("Shop Types Below", "arrow_down", x, y - 2 * step - 46, 24, colour=pinkish),
            patch("Shop Type Highlight", "choice", x, y, 232, 70, 26),
            *[text(name, x, y - step * i, 222, 60, colour=NIGHT, scale=1.1)
              for i, name in enumerate(numbered("Shop Type", 3))]]


def pet_texts():
    """They stand where names and prices would, also while it is asked whether this is the one."""
    return [in_front(node, 91) for node in (
        text("Shop Pet Text 1", 172, -95, 236, 28, colour=PINK, visible=False),
        text("Shop Pet Text 2", 172, -130, 236, 44, scale=0.7, colour=NIGHT, visible=False, wrap=True),
        text("Shop Pet Text 3", 172, -159, 236, 22, scale=0.7, colour=NIGHT, visible=False))]


# ---- What is asked and told


def info_bar(kind):
    name, price = "Shop Item Name", "Shop Item Price"
    texts = [text(name, 0, 10, 226, 34, colour=NIGHT), text(price, 0, -16, 226, 34, colour=PINK)]
    return holder("Shop Info Bar", texts, 172, 12, entityClass=record(kind, "Info Bar", name=name, price=price))


def chosen(name, x, y, width, height):
    """The answer has its A at the upper right corner, so its picture is larger."""
    return patch(name, "answer", x + 5, y + 5, width + 10, height + 10, 26)


def buy_bar(kind):
    """What is said meanwhile stands below the answers."""
    label, yes, no, low = "Shop Buy Label", "Shop Buy Yes", "Shop Buy No", -72 - NAME[kind]
    return holder("Shop Buy Bar", [
        text(label, 0, low + 54, 232, 130, scale=0.88, colour=PINK, wrap=True, pivotY=0),
        chosen(yes, -58, low, 104, 40), chosen(no, 58, low, 104, 40),
        text("Shop Buy Yes Text", -58, low, 100, 34, "YES", colour=NIGHT),
        text("Shop Buy No Text", 58, low, 100, 34, "NO", colour=NIGHT)],
        172, NAME[kind], entityClass=record(kind, "Buy Bar", text=label, yesHighlight=yes, noHighlight=no))


def message(kind):
    """All stands on cream, also its only answer when there is nothing to choose. It covers the card, and never who tries
    things on. Below it no other help counts."""
    side, low, words = 59, -54, {"colour": NIGHT, "scale": 0.85}
    names = {"text": "Shop Message Text", "yesHighlight": "Shop Message Yes", "noHighlight": "Shop Message No",
             "button": "Shop Message Button"}
    return in_front(picture("Shop Message", "card_shop", *CARD, [
        patch("Shop Message Yes Card", "card", -side, low, 112, 46, 20),
        patch("Shop Message No Card", "card", side, low, 112, 46, 20),
        text("Shop Message Text", 0, 130, 228, 140, wrap=True, pivotY=0, alignY=1, **words),
        chosen("Shop Message Yes", -side, low, 104, 42), chosen("Shop Message No", side, low, 104, 42),
        text("Shop Message Button", 0, low, 100, 36, **words),
        text("Shop Message Yes Text", -side, low, 100, 36, "YES", **words),
        text("Shop Message No Text", side, low, 100, 36, "NO", **words)],
        visible=False, colour=[128, 128, 128, 255], entityClass=record(kind, "Message", **names)))


# ---- The three kinds


def what_all_have(kind):
    return [info_bar(kind), buy_bar(kind), counter("Sparklez", "icon_money", 243, 204, 116, "Sparklez"),
            text("Shop Balance", 290, 204, 76, 34, align=RIGHT),
            help_line("Shop Help", "CONTEXTHELP_SHOPLIST", width=600)]


NODES = {"typeIcon": "Shop Type Icon", "balance": "Shop Balance", "buyBar": "Shop Buy Bar", "infoBar": "Shop Info Bar",
         "firstIcon": "Shop Icon", "secondIcon": "Shop Column Mark", "preview": "Shop Preview",
         "highlight": "Shop Highlight", "help": "Shop Help", "message": "Shop Message"}
CLOTHES_NODES = NODES | {
    "lineIcon": "Shop Line Icon", "available": COUNTER, "typeHighlight": "Shop Type Highlight",
    "moreAbove": "Shop Types Above", "moreBelow": "Shop Types Below", "types": numbered("Shop Type", 3)}


def clothes(kind, card):
    return [card, picture("Shop Line Icon", "type_top", 114, 160, 34),
            picture("Shop Type Icon", "type_hat", 74, 160, 34),
            text(COUNTER, 288, 160, 150, 30, None, RIGHT, TEXT, NIGHT),
            *tiles(kind, "type_top"), *types(), *what_all_have(kind)]


def rule(name, when, actions):
    return Node(keyword="condition", name=name, conditions=[{f"{when[0]} vfNodeVisible": {"node": when[1]}}],
                actions=actions)


def counted():
    """How much there is stands beside the kinds alone: what has a padlock doesn't count, but is seen with the rest."""
    return [rule(f"{COUNTER} {name}", (edge, "Shop Type Highlight"),
                 [{"vaAlterToPosition": {"node": COUNTER, "value": [288, y]}}])
            for name, edge, y in (("Comes", "begins", 160), ("Goes", "ends", 400))]


def screen(nodes, kind, names):
    """The game itself lets its help stand when it only tells something. The next row is half covered: it is seen that
    there is more."""
    return [overlays("Shop Set", nodes), make("group", "Shop", entityClass={f"{kind} Interface": names}),
            rule("Help Rests", ("begins", "Shop Message"),
                 [{"vaShowNode": {"node": node, "show": False}} for node in ("Shop Help", "Shop Help Band")]),
            *seen_while([MORE], seen("Shop Icon"))]


def at_home(shop):
    """What she owns needs no counting there, and no ticks, which would look as if she wore it all. The answer that is
    chosen at first says what it does, and below them stands how she keeps what she tries on."""
    shown, interface, *rules = shop
    shown.children = [node for node in shown.children if node["name"] != COUNTER]
    child = lambda parent, name: next(node for node in parent.children if node["name"] == name)
    bar = child(shown, "Shop Buy Bar")
    answer = child(bar, "Shop Buy No Text")
    answer.update(key="PUT_BACK", scale=0.75)
    low = answer["placement"]["position"][1] - 56
    bar.children.append(text("Shop Keep Text", 0, low, 226, 60, "KEEP_IT", scale=0.85, colour=NIGHT, wrap=True))
    icon = child(shown, "Shop Icon")
    icon.children = [sign for sign in icon.children if sign["name"] != "Shop Icon Bought"]
    (kind, names), = interface["entityClass"].items()
    interface["entityClass"] = {kind: {key: name for key, name in names.items() if name != COUNTER}}
    return [shown, interface, *[rule for rule in rules if COUNTER not in rule["name"]]]


def girls_shop():
    shown = clothes("Shop", patch("Shop Card", "card", *CARD, 22))
    return [*screen([*shown, message("Shop")], "Shop", CLOTHES_NODES), *counted()]


def pets_shop():
    shown = clothes("PetShop", patch("Shop Card", "card", *CARD, 22))
    texts = pet_texts()
    names = CLOTHES_NODES | {"choosePet": ["Shop Pet Heading"], "breedTexts": [node["name"] for node in texts]}
    return [*screen([*shown, message("PetShop"), heading("Shop Pet Heading", "CHOOSE_PET", 212, 286, 160), *texts],
                    "PetShop", names), *counted()]


def treats_shop():
    """Nothing is tried on that B could put back: while she is asked, another line says what the buttons do."""
    kind, pack = "PetTreatShop", "i_treats_few"
    asked = help_line("Buying Help", "LANGUAGE_HELP", width=600, visible=False)
    lines = [rule(f"Buying {edge.title()}", (edge, "Shop Buy Bar"),
                  [{"vaShowNode": {"node": "Buying Help", "show": edge == "begins"}},
                   {"vaShowNode": {"node": "Shop Help", "show": edge == "ends"}}])
             for edge in ("begins", "ends")]
    return [*lines,
            *screen([patch("Shop Card", "card", *CARD, 22), picture("Shop Type Icon", pack, 74, 160, 34),
                     *tiles(kind, pack), *what_all_have(kind), asked, message(kind)], kind, NODES)]
