#!/usr/bin/python3
"""The game's tables of all that girls wear, as a part for the world "common": Disc/Parts/wardrobe.yaml. Needs
python3-numpy.
"""
import sys
from pathlib import Path

DISC = Path(__file__).resolve().parents[2]
sys.path[:0] = [str(DISC / "Figures"), str(DISC)]

from Girls import bottoms, fancy
from Girls.looks import GIRLS
from Girls.wardrobe import (ALL, AUTUMN, EARRINGS, FEET, GALA, GLASSES, HAIR, HAT, HEAD, HIDDEN, JACKET, LEFT_WRIST,
                            LEGS, LINES, NECKLACE, OWNED, RIGHT_WRIST, SKATES, STAGE, SUMMER, TORSO, WARDROBE)
from Screens.nodes import flow

TEXTS = "parttexts"
# Each has a line that no menu offers, so that she has a word about it (hub/dressed_as.yaml), carries things over it
# (hub/giving.yaml), or is told how to use it (shops/sports_says.yaml).
OWN_LINES = {"dino": 12, "dino_hood": 12, "frog": 13, "wizard": 14, "wings": 15, "wings_sky": 15, "unicorn": 16,
             "gown": 17, "hair_rainbow": 18, "cape": 19, "crown": 20, "bunnies": 21, "pumpkin": 23, "toadstool": 24,
             "antlers": 25, "hair_long": 26, "hair_long_tavi": 26, "hair_long_quila": 26, "hair_long_elowa": 26,
             "hair_mermaid": 26, "space_suit": 6, "mermaid": 8, "pancakes": 9, "captain": 10, "snail": 27,
             "strawberry": 28} | {part.name: 30 for part in WARDROBE[SKATES]}
UNDER_HAT = 100  # is added to a hairstyle's number, unless it tells another one
HEADS = 600  # their first number
SIGNS = {STAGE: "icon_star", SUMMER: "icon_sun", AUTUMN: "icon_leaf", GALA: "icon_snow"}  # of what is wanted there

# What a slot is called in texts, whether it may stay empty, and its picture in menus.
SLOTS = {
    HAT: ("HAT", True, "type_hat"),
    HAIR: ("HAIR", False, "type_hair"),
    HEAD: ("HEAD", False, "type_face"),
    GLASSES: ("GLASSES", True, "type_glasses"),
    EARRINGS: ("EARRINGS", True, "type_earrings"),
    NECKLACE: ("NECKLACE", True, "type_necklace"),
    JACKET: ("JACKET", True, "type_jacket"),
    TORSO: ("TORSO", False, "type_top"),
    LEFT_WRIST: ("BRACELET", True, "type_bracelet"),
    RIGHT_WRIST: ("WATCH", True, "type_watch"),
    LEGS: ("LEGS", False, "type_trousers"),
    FEET: ("FEET", False, "type_shoe"),
    SKATES: ("SKATES", False, "type_skate"),
}
CLASSES = {HEAD: "Head Character Part", TORSO: "Torso Character Part"}
SKIRTS = {part.name for part in WARDROBE[LEGS] if part.shape in bottoms.SKIRTS + fancy.SKIRTS}


def table(name, kind, rows, **more):
    """A node of a world, with a line for each row."""
    begin = flow({"keyword": "datatable", "name": name} | more | {"rowClass": kind}).removesuffix("}")
    return [f"      - {begin}, rows: [\n", *(f"          {flow(row)},\n" for row in rows), "        ]}\n"]


# ---- Rows


def row_of(part, slot):
    """What the game knows of a part; some of it only where it applies."""
    row = {"part": part.number, "node": part.name, "slot": slot, "clothingLines": [ALL, part.line, *part.lines]}
    if part.name in OWN_LINES:
        row["clothingLines"].append(OWN_LINES[part.name])
    if part.state != HIDDEN:
        text = part.name.removesuffix(f"_{part.girl}").upper()
        row |= {"price": part.price, "state": part.state, "listed": True}
        row |= {"name": [TEXTS, text], "iconSector": "Wardrobe", "icon": f"i_{part.name}"}
    else:
        row |= {"price": part.price, "state": OWNED, "listed": False}
    if part.brings:
        row |= {"bringsPart": True, "broughtPart": part.brings}
    if alternative := under_hat(part) if slot == HAIR else part.instead:
        row |= {"hasAlternative": True, "alternative": alternative}
    if part.covers:
        row |= {"changesOthers": True}
    if part.girl:
        row |= {"forOneGirl": True, "girl": list(GIRLS).index(part.girl)}
    return row


def under_hat(part):
    return part.flat or part.number + UNDER_HAT


def rows():
    """By the name of each part's model."""
    for girl, name in enumerate(GIRLS):
        row = {"part": HEADS + girl, "node": f"{name}_head", "slot": HEAD}
        yield f"{name}_head", row | {"listed": False, "forOneGirl": True, "girl": girl}
    for slot, parts in WARDROBE.items():
        for part in parts:
            name, row = part.name, row_of(part, slot)
            yield name, row
            if part.shirt is not None:
                for more in range(1, 4):
                    yield name, row | {"part": part.number + more, "node": f"{name}_{more}"}
            if slot == HAIR:
                yield name + "_hat", {"part": under_hat(part), "node": name + "_hat", "slot": HAIR, "listed": False}


def slot_rows():
    for slot, (name, removable, icon) in SLOTS.items():
        texts = {"name": [TEXTS, f"SLOT_{name}"]} | ({"takeOff": [TEXTS, f"NO_{name}"]} if removable else {})
        yield {"slot": slot, "removable": removable} | texts | {"iconSector": "Wardrobe", "icon": icon}


def line_rows():
    for line, name in LINES.items():
        yield {"line": line, "name": [TEXTS, f"LINE_{name}"]} | ({"icon": SIGNS[line]} if line in SIGNS else {})


# ---- Nodes


def designed():
    """Each of the shirts that players design, by its number: which of the four, and its cut."""
    shirts = [part for part in WARDROBE[TORSO] if part.shirt is not None]
    return {part.number + designer: (designer, part.shirt) for part in shirts for designer in range(4)}


def node_of(name, row, shirts):
    """What is worn, as a figure that the game takes apart."""
    picture = f"t_{name.removesuffix('_head')}_face" if row["slot"] == HEAD else f"t_{name}"
    settings = {"partTexture": picture}
    if row["slot"] == HAIR or name in SKIRTS:
        settings |= {"swings": True}
    if row["part"] in shirts:
        designer, cut = shirts[row["part"]]
        settings |= {"print": "t_print", "designer": designer, "shirtColour": [255] * 4, "printKind": cut}
    node = {"keyword": "prop", "name": row["node"], "enabled": False, "visible": False, "channelCount": 1}
    return node | {"meshes": [{"name": name}], "entityClass": {CLASSES.get(row["slot"], "Character Part"): settings}}


def write_tables():
    """A sector for each part, so that it can come and go alone."""
    manager = {"partTypes": "Part Types", "clothingLines": "Clothing Lines", "texts": TEXTS, "textSector": "Wardrobe"}
    parts, shirts = list(rows()), designed()
    text = ["# All that girls wear, for the sectors of a world. Written by Disc/Figures/Girls/tables.py.\n"]
    text += ["- name: Wardrobe\n  nodes:\n"]
    text += table("Character Parts", "Character Part DT Header", [row for _, row in parts],
                  entityClass={"Character Part Manager": manager})
    text += table("Part Types", "Character Part Type DT Header", slot_rows())
    text += table("Clothing Lines", "Clothing Line DT Header", line_rows())
    for name, row in parts:
        node = flow(node_of(name, row, shirts))
        text += [f"- {{name: Part {row['node']}, streamedIn: no, nodes: [{node}]}}\n"]
    (DISC / "Parts/wardrobe.yaml").write_text("".join(text))


if __name__ == "__main__":
    write_tables()
