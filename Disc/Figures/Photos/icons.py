#!/usr/bin/python3
"""Photographs pets and all that they and girls can wear for the menus, in the game itself: icons.py [NAME]... writes
i_NAME.png. Needs python3-numpy, python3-pil and librsvg2-bin.
"""
import math
import subprocess
import sys
import tempfile
from io import BytesIO
from pathlib import Path
from typing import NamedTuple

import numpy as np
from PIL import Image

DISC = Path(__file__).resolve().parents[2]
sys.path[:0] = [str(DISC / "Figures"), str(DISC)]

from files import write_formats
from Girls import wardrobe
from Girls.looks import GIRLS
from Girls.wardrobe import HAIR, HIDDEN, LEGS, TORSO, WARDROBE
from modelling import read_model, write_model
from Pets.breeds import BREEDS
from Pets.clothes import CLOTHES, SEASIDE
from Photos.game import cut_out, play_on_grounds, studio
from Screens.nodes import flow

PET = "pet"
SIZE, MARGIN = 64, 3  # pets are twice as large: they have a certificate
WIDE = 7 / 6  # the console's pixels
TALL = 1.5  # so much higher than wide shops show what is worn on legs


class View(NamedTuple):
    """Of the camera. Small things are seen from near."""

    height: float  # at which it looks
    above: float  # degrees that it looks down
    far: float = 420
    aside: float = 0
    turned: float = 22  # degrees that the part turns to its left


VIEWS = {
    wardrobe.HAT: View(130, 22), HAIR: View(112, 4), wardrobe.GLASSES: View(115, 5), wardrobe.NECKLACE: View(92, 10),
    wardrobe.JACKET: View(84, 4), TORSO: View(80, 4), LEGS: View(40, 4), wardrobe.FEET: View(14, 24),
    wardrobe.SKATES: View(14, 20), wardrobe.LEFT_WRIST: View(64, 20, 70, 28),
    wardrobe.RIGHT_WRIST: View(64, 52, 70, -28),
    PET: View(40, 10),
}

# Seen from where they have something.
TURNED = {"backpack": 202, "dino": 70, "pet_bee": 125, "pet_dino": 125, "pet_cape": 60}

# What belongs to it: a head in hair, the lower half of a dress, a pet in a tee.
NAMES = {part.number: part.name for parts in WARDROBE.values() for part in parts}
WITH = {part.name: f"{part.girl}_head" if part.girl else "wooden_head" for part in WARDROBE[HAIR]}
WITH |= {part.name: NAMES[part.brings] for part in WARDROBE[TORSO] if part.brings}
WITH |= {"pet_tee": "labrador", "pet_tee_sea": "labrador"}

# Somebody asks for clothes with these.
LABEL = 20
LABELS = {
    part.name: label
    for line, label in ((wardrobe.STAGE, "stage"), (wardrobe.SUMMER, "summer"), (wardrobe.GALA, "gala"))
    for slot, parts in WARDROBE.items() if slot != HAIR
    for part in parts if line in (part.line, *part.lines)
}
LABELS |= {garment.name: "summer" for garment in CLOTHES if garment.line == SEASIDE}

# What players design themselves is white, and would be taken for nothing.
OWN, PRINT = {part.name for part in WARDROBE[TORSO] if part.shirt is not None}, 28


def props(number, name, slot):
    """The part and what belongs to it, each a kilometre from the last one."""
    half = math.radians(TURNED.get(name, VIEWS[slot].turned)) / 2
    rotation = [0, round(math.sin(half), 4), 0, round(math.cos(half), 4)]
    placement = {"position": [1000 * number, 0, 0], "rotation": rotation}
    for part in filter(None, (name, WITH.get(name))):
        model = {"channelCount": 1, "meshes": [{"name": part}]}
        yield {"keyword": "prop", "name": f"{part} {number}", "placement": placement} | model


def eye(number, name, slot):
    """From where the camera looks at it."""
    height, above, far, aside, _ = VIEWS[slot]
    height, above = height - 20 * (slot == TORSO and name in WITH), math.radians(above)
    placement = {
        "position": [1000 * number + aside, round(height + far * math.sin(above)), round(-far * math.cos(above))],
        "rotation": [round(-math.sin(above / 2), 4), 0, 0, round(math.cos(above / 2), 4)],
    }
    return {"keyword": "refpoint", "name": f"Eye {number}", "placement": placement}


def tour(names):
    """A world in which the camera goes from one part to the next."""
    nodes, goes = [], []
    for i, (name, slot) in enumerate(names.items()):
        nodes += [*props(i, name, slot), eye(i, name, slot)]
        goes.append({"vaPlaceNode": {"node": "Camera", "place": f"Eye {i}", "delay": f"{10 * i} frames"}})
    begin = """lights: 3
sectors:
  - name: World
    atmosphere: {ambientColour: [106, 96, 106], clearColour: {ground}}
    nodes:
      - {keyword: camera, name: Camera, fieldOfView: 0.55, near: 10, far: 2000, placement: {position: [0, 70, -400]}}
      - keyword: dynamic_light
        name: Sun
        kind: directional
        colour: [104, 100, 66]
        placement: {rotation: [-0.1692, -0.2643, 0, 0.9495]}
      - {keyword: controller, name: Pad, channels: [{name: Go, bindings: [{input: 0xe9}]}]}
      - keyword: condition
        name: Tour
        conditions: [begins vfInputEdge: {node: Pad, channel: 0}]
        actions:
"""
    rows = [f"          - {flow(each)}\n" for each in goes] + [f"      - {flow(each)}\n" for each in nodes]
    return begin + "".join(rows)


def home(slot):
    return DISC / "Packages" / ("pets" if slot == PET else "figures")


def carve_head(package):
    """For hair that is nobody's own."""
    content, data = read_model(home(HAIR) / "mirel_head.glb")
    content["images"] = [{"name": "t_wood", "uri": "t_wood.png"} for _ in content["images"]]
    write_model(package / "wooden_head.glb", content, data)
    Image.new("RGB", (8, 8), "#e8c090").save(package / "t_wood.png")


def link_files(package, names):
    """The models and pictures of the parts, and those of heads for what is hair."""
    models = [(part, home(slot)) for name, slot in names.items() for part in (name, WITH.get(name))
              if part not in (None, "wooden_head")]
    files = [file for name, folder in models for file in (folder / f"{name}.glb", *folder.glob(f"t_{name}*.png"))]
    heads = [file for girl in GIRLS for file in (f"{girl}_head.glb", f"t_{girl}_face.png", f"t_{girl}_eye.png")]
    files += [home(HAIR) / file for file in (*heads, "t_print.png")]
    for file in set(files):
        (package / file.name).symlink_to(file)


def add_drawing(icon, drawing, width, tall=1, corner=(0, 0)):
    drawn = subprocess.run(["rsvg-convert", DISC / "Drawings" / f"{drawing}.svg"], capture_output=True, check=True)
    small = Image.open(BytesIO(drawn.stdout)).resize((width, round(width / tall)), Image.LANCZOS)
    icon.alpha_composite(small, corner)


def make_icon(name, slot, picture):
    """Without the skin in the key colour. A tall picture is pressed into the same square, and what is short stands at its
    lower edge, where shops put their marks."""
    tall = TALL if slot == LEGS else 1
    pixels = np.array(picture)
    r, g, b, _ = np.moveaxis(pixels.astype(float), -1, 0)
    pixels[(g < 0.18 * r) & (b > 0.6 * r) & (r > 30), 3] = 0
    picture = Image.fromarray(pixels, "RGBA")
    left, top, right, bottom = Image.fromarray(((pixels[..., 3] > 76) * 255).astype(np.uint8)).getbbox()
    if slot == TORSO:
        bottom = min(bottom, top + round(1.35 * WIDE * (right - left)))  # trousers below would make it tiny
    width, height = (right - left) * WIDE, bottom - top
    side = 2 * SIZE if name in BREEDS else SIZE
    scale = (side - 2 * MARGIN) / max(width, height / tall)
    size = max(1, round(width * scale)), max(1, round(height * scale / tall))
    small = picture.crop((left, top, right, bottom)).resize(size, Image.LANCZOS)
    icon = Image.new("RGBA", (side, side))
    above = side - MARGIN - small.height if slot == LEGS else (side - small.height) // 2
    icon.paste(small, ((side - small.width) // 2, above))
    if name in LABELS:  # in the corner that no mark of a menu needs
        add_drawing(icon, f"label_{LABELS[name]}", LABEL, tall, (0, max(0, above - LABEL // 2)))
    if name in OWN:
        add_drawing(icon, "own_print", PRINT, corner=((SIZE - PRINT) // 2, (SIZE - PRINT) // 2))
    icon.save(home(slot) / f"i_{name}.png")


def main(only):
    names = {part.name: slot for slot, parts in WARDROBE.items() for part in parts if part.state != HIDDEN}
    names |= {name: PET for name in (*BREEDS, *(garment.name for garment in CLOTHES))}
    names = {name: slot for name, slot in names.items() if not only or name in only}
    if not names:  # heads and movements have none
        return
    script = "frames 20\npress A\nframes 1\n" + "frames 9\n".join(f"shot {name}\n" for name in names) + "quit\n"
    with studio("studio") as (world, package), tempfile.TemporaryDirectory() as folder:
        carve_head(package)
        link_files(package, names)
        play_on_grounds(world, tour(names), script, Path(folder))
        for name, slot in names.items():
            make_icon(name, slot, cut_out(name, Path(folder)))
    for package in {home(slot) for slot in names.values()}:
        write_formats(package)


if __name__ == "__main__":
    main(sys.argv[1:])
