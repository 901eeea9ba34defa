"""All parts of pets and their breeds: writes the world "petparts", and the links of its package. Needs python3-numpy;
the texts in all languages are in Packages/petparts/pettexts.*.
"""
import sys
from pathlib import Path

DISC = Path(__file__).resolve().parents[2]
sys.path[:0] = [str(DISC / "Figures"), str(DISC)]

from Girls.tables import table
from Girls.wardrobe import FOR_SALE
from Pets.breeds import BREEDS, CATS
from Pets.clothes import BODY, CLOTHES, COAT, SEASIDE, TREAT
from Screens.nodes import flow

TEXTS = "pettexts"
SLOTS = ("BODY", "COAT", "SHIRT", "COLLAR", "HAT", "TREAT")
LINES = ("EVERYDAY", "SEASIDE", "GARDEN")
CAT, DOG = range(2)
KINDS = [CAT if breed in CATS else DOG for breed in BREEDS]

# A breed's coat is its whole model, with ears and eyes of its own. All dogs have the same body, as have all cats: it is
# empty.
BODIES = {DOG: (0, "dog body"), CAT: (1, "cat body")}
FIRST_COAT = 10

# What rows of poses show: the buttons A, Y, X and B, and what shines behind them.
BUTTONS = {f"t_buttons{number:02}": f"interface/button_{letter}" for number, letter in enumerate("ayxb", 1)}
BUTTONS |= {name: "city/glow" for name in ("t_button01_02_glow", "t_button03_glow", "t_button04_glow")}
PACKS = [(32, "treats_few", 40), (33, "treats_some", 60), (34, "treats_many", 100)]  # for the shop with treats

# Who runs beside her is far from its own place, and is seen there with all it wears.
BOUNDS = {"fixedBounds": True, "boundsMinimum": [-170, 0, -170], "boundsMaximum": [170, 90, 170]}


def pictures(breed):
    return [f"t_{breed}", f"t_{breed}_head"]


def parts():
    """Each part's row, its class, what that wants, and its model."""
    for kind, (number, name) in BODIES.items():
        row = {"part": number, "node": name, "slot": BODY, "listed": False, "forOneKind": True, "kind": kind}
        yield row, "Body Pet Part", {}, None
    for number, breed in enumerate(BREEDS):
        row = {"part": FIRST_COAT + number, "node": f"{breed} coat", "slot": COAT, "clothingLines": [0]}
        row |= {"forOneBreed": True, "breed": number}
        row |= {"name": [TEXTS, breed.upper()], "iconSector": "World", "icon": f"i_{breed}"}
        yield row, "Skin Pet Part", {"coat": pictures(breed), "coatUnderShirt": pictures(breed)}, breed
    for garment in CLOTHES:
        name, row = garment.name, {"part": garment.number, "node": garment.name, "slot": garment.slot}
        row |= {"clothingLines": [garment.line], "price": garment.price, "state": FOR_SALE}
        yield row | {"name": [TEXTS, name.upper()], "iconSector": "World", "icon": f"i_{name}"}, "Pet Part", {}, name
    for number, name, price in PACKS:
        row = {"part": number, "slot": TREAT, "price": price, "state": FOR_SALE}
        yield row | {"name": [TEXTS, name.upper()], "iconSector": "World", "icon": f"i_{name}"}, None, {}, None


def write_world():
    tables = {"partTypes": "Part Types", "species": "Species", "breeds": "Breeds", "clothingLines": "Clothing Lines"}
    slots = [
        {"slot": slot, "removable": slot > COAT, "name": [TEXTS, f"SLOT_{name}"], "takeOff": [TEXTS, "TAKE_OFF"]}
        for slot, name in enumerate(SLOTS)
    ]
    breeds = [
        {"breed": number, "kind": KINDS[number], "gender": number % 2, "body": BODIES[KINDS[number]][0]}
        | {"coat": FIRST_COAT + number, "name": [TEXTS, breed.upper()]}
        | {"text2": [TEXTS, f"{breed.upper()}_IS"], "text3": [TEXTS, f"{breed.upper()}_LIKES"]}
        for number, breed in enumerate(BREEDS)
    ]
    all_parts = list(parts())
    text = ["# All that pets are made of and wear. Nothing of it is shown here. "]
    text += ["Written by Disc/Figures/Pets/tables.py.\n"]
    text += ["sectors:\n  - name: World\n    nodes:\n"]
    text += table("Pet Parts", "Pet Part DT Header", [row for row, *_ in all_parts],
                  entityClass={"Pet Part Manager": tables | {"texts": TEXTS, "textSector": "World"}})
    text += table("Part Types", "Pet Part Type DT Header", slots)
    text += table("Species", "Pet Species DT Header", [{"kind": kind, "poses": "pet_tricks"} for kind in (CAT, DOG)])
    text += table("Breeds", "Pet Breed DT Header", breeds)
    lines = [
        {"line": line, "name": [TEXTS, f"LINE_{name}"]} | ({"icon": "icon_sun"} if line == SEASIDE else {})
        for line, name in enumerate(LINES)
    ]
    text += table("Clothing Lines", "Pet Clothing Line DT Header", lines)
    for row, kind, wishes, model in all_parts:
        if not kind:
            continue
        node = {"keyword": "prop", "name": row["node"], "enabled": False, "visible": False} | BOUNDS
        node |= {"channelCount": 1, "meshes": [{"name": model}]} if model else {}
        node |= {"entityClass": {kind: wishes} if wishes else kind}
        text += [f"  - {{name: Part {row['node']}, streamedIn: no, nodes: [{flow(node)}]}}\n"]
    (DISC / "Worlds/petparts.yaml").write_text("".join(text))


def link_files():
    """What the world shows, from the package with all pets."""
    package = DISC / "Packages/petparts"
    package.mkdir(exist_ok=True)
    names = ["pet_frame.glb", "pet_shadow.glb", "pet_moves.glb", "pet_tricks.glb"]
    names += [f"{breed}.glb" for breed in BREEDS]
    names += [f"{picture}.png" for breed in BREEDS for picture in pictures(breed)]
    names += [f"t_{breed}_iris.png" for breed in BREEDS]
    names += [file for garment in CLOTHES for file in (f"{garment.name}.glb", f"t_{garment.name}.png")]
    names += [path.name for path in (DISC / "Packages/pets").glob("i_*.png")]
    for name in names:
        (package / name).unlink(missing_ok=True)
        (package / name).symlink_to(f"../pets/{name}")
    for name, picture in BUTTONS.items():
        (package / f"{name}.png").unlink(missing_ok=True)
        (package / f"{name}.png").symlink_to(f"../{picture}.png")
    formats = (DISC / "Packages/pets/package.yaml").read_text().splitlines(True)
    lines = [line for line in formats if line.split(":")[0] in names]
    lines += [f"{name}.png: {{format: ci8-rgb5a3}}\n" for name in BUTTONS]
    written = {line.split(":")[0] for line in lines}
    others = (package / "package.yaml").read_text().splitlines(True)  # that lie there, too
    lines += [line for line in others if line.split(":")[0] not in written]
    (package / "package.yaml").write_text("".join(lines))


if __name__ == "__main__":
    write_world()
    link_files()
