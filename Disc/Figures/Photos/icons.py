#!/usr/bin/python3
"""Photographs pets and all that they and girls can wear for the menus, in the game itself: icons.py [NAME]... writes i_NAME.png.
Needs python3-numpy and python3-pil.
"""
import math
import shutil
import sys
import tempfile
from pathlib import Path

import numpy as np
from PIL import Image

DISC = Path(__file__).resolve().parents[2]
sys.path[:0] = [str(DISC / "Figures"), str(DISC)]

from files import write_formats  # noqa: E402
from Girls.looks import GIRLS  # noqa: E402
from Girls.wardrobe import (  # noqa: E402
    FEET,
    GLASSES,
    HAIR,
    HAT,
    JACKET,
    LEFT_WRIST,
    LEGS,
    NECKLACE,
    RIGHT_WRIST,
    SKATES,
    TORSO,
    WARDROBE,
)
from Pets.breeds import BREEDS  # noqa: E402
from Pets.clothes import CLOTHES, SHIRT  # noqa: E402
from Photos.game import play  # noqa: E402

PACKAGES, STUDIO = DISC / "Packages", DISC / "Packages/studio"
PET = "pet"
SIZE, MARGIN = 64, 3  # pets are twice as large: they have a certificate
GROUNDS = {"dark": "[40, 40, 40]", "bright": "[215, 215, 215]"}  # what differs between them is not the part
WIDE = 7 / 6  # the console's pixels
TURNED = "[0, 0.19, 0, 0.982]"
FAR = 420
TALL = 1.5  # so much higher than wide shops show what is worn on legs

# At what height the camera looks, from how many degrees above, and for small things from how near and how far aside.
VIEWS = {HAT: (130, 22), HAIR: (112, 4), GLASSES: (115, 5), NECKLACE: (92, 10), JACKET: (84, 4), TORSO: (80, 4), LEGS: (40, 4),
         FEET: (14, 24), SKATES: (14, 20), LEFT_WRIST: (64, 20, 70, 28), RIGHT_WRIST: (64, 20, 70, -28), PET: (40, 10)}  # fmt: skip

# What belongs to it: a head in hair, the lower half of a dress, a pet in a shirt.
NAMES = {part.number: part.name for parts in WARDROBE.values() for part in parts}
WITH = {part.name: f"{part.girl or 'mirel'}_head" for part in WARDROBE[HAIR]}
WITH |= {part.name: NAMES[part.brings] for part in WARDROBE[TORSO] if part.brings}
WITH |= {garment.name: "labrador" for garment in CLOTHES if garment.slot == SHIRT}


def film(names, ground):
    """The camera goes from one to the next."""
    nodes, script = [], []
    for i, (name, slot) in enumerate(names.items()):
        height, above, far, aside = (*VIEWS[slot], FAR, 0)[:4]
        height -= 20 * (slot == TORSO and name in WITH)
        above = math.radians(above)
        for part in filter(None, (name, WITH.get(name))):
            nodes.append(
                f"      - {{keyword: prop, name: {part} {i}, channelCount: 1, meshes: [{{name: {part}}}], "
                f"placement: {{position: [{i * 1000}, 0, 0], rotation: {TURNED}}}}}\n"
            )
        nodes.append(
            f"      - {{keyword: refpoint, name: Eye {i}, placement: {{"
            f"position: [{i * 1000 + aside}, {height + far * math.sin(above):.0f}, {-far * math.cos(above):.0f}], "
            f"rotation: [{-math.sin(above / 2):.4f}, 0, 0, {math.cos(above / 2):.4f}]}}}}\n"
        )
        script.append(f"          - vaPlaceNode: {{node: Camera, place: Eye {i}, delay: {i * 10} frames}}\n")
    world = f"""lights: 3
sectors:
  - name: World
    atmosphere: {{ambientColour: [96, 92, 100], clearColour: {ground}}}
    nodes:
      - {{keyword: camera, name: Camera, fieldOfView: 0.55, near: 10, far: 2000, placement: {{position: [0, 70, -400]}}}}
      - {{keyword: dynamic_light, name: Sun, kind: 1, colour: [92, 84, 70], placement: {{rotation: [0.36, 0.22, 0, 0.9]}}}}
      - {{keyword: controller, name: Pad, channels: [{{name: Go, bindings: [{{input: 0xe9}}]}}]}}
      - keyword: condition
        name: Tour
        conditions: [begins vfInputEdge: {{node: Pad, channel: 0}}]
        actions:
"""
    (DISC / "Worlds/studio.yaml").write_text(world + "".join(script) + "".join(nodes))


def photograph(names, folder):
    script = "frames 20\npress A\nframes 1\n" + "frames 9\n".join(f"shot {name}\n" for name in names) + "quit\n"
    for ground, colour in GROUNDS.items():
        film(names, colour)
        play("studio", script, folder / ground)


def matte(name, folder):
    """Without the ground."""
    dark, bright = (np.asarray(Image.open(folder / ground / f"{name}.png").convert("RGB"), float) for ground in GROUNDS)
    alpha = 1 - np.clip((bright - dark).mean(-1) / 175, 0, 1)
    colour = np.clip((dark - 40 * (1 - alpha[..., None])) / np.maximum(alpha[..., None], 0.05), 0, 255)
    return Image.fromarray(np.dstack([colour, alpha * 255]).astype(np.uint8), "RGBA")


def home(slot):
    return PACKAGES / ("pets" if slot == PET else "figures")


def cut_out(name, slot, folder):
    """Without the skin in the key colour. A tall picture is pressed into the same square."""
    tall = TALL if slot == LEGS else 1
    pixels = np.array(matte(name, folder))
    r, g, b, _ = np.moveaxis(pixels.astype(float), -1, 0)
    pixels[(g < 0.18 * r) & (b > 0.6 * r) & (r > 30), 3] = 0
    picture = Image.fromarray(pixels, "RGBA")
    left, top, right, bottom = Image.fromarray(((pixels[..., 3] > 76) * 255).astype(np.uint8)).getbbox()
    width, height = (right - left) * WIDE, bottom - top
    side = 2 * SIZE if name in BREEDS else SIZE
    scale = (side - 2 * MARGIN) / max(width, height / tall)
    small = picture.crop((left, top, right, bottom)).resize((max(1, round(width * scale)), max(1, round(height * scale / tall))), Image.LANCZOS)
    icon = Image.new("RGBA", (side, side))
    icon.paste(small, ((side - small.width) // 2, (side - small.height) // 2))
    icon.save(home(slot) / f"i_{name}.png")


def main(only):
    names = {part.name: slot for slot, parts in WARDROBE.items() for part in parts if part.title}
    names |= {name: PET for name in (*BREEDS, *(garment.name for garment in CLOTHES))}
    names = {name: slot for name, slot in names.items() if not only or name in only}
    if not names:  # heads and movements have none
        return
    shutil.rmtree(STUDIO, ignore_errors=True)
    STUDIO.mkdir()
    models = [(name, home(slot)) for name, slot in names.items()] + [(WITH[name], home(slot)) for name, slot in names.items() if name in WITH]
    files = [file for name, folder in models for file in (folder / f"{name}.glb", *folder.glob(f"t_{name}*.png"))]
    files += [home(TORSO) / "t_print.png"]
    files += [home(HAIR) / file for girl in GIRLS for file in (f"{girl}_head.glb", f"t_{girl}_face.png", f"t_{girl}_eye.png")]
    for file in set(files):
        (STUDIO / file.name).symlink_to(file)
    try:
        with tempfile.TemporaryDirectory() as folder:
            photograph(names, Path(folder))
            for name, slot in names.items():
                cut_out(name, slot, Path(folder))
        for package in {home(slot) for slot in names.values()}:
            write_formats(package)
    finally:
        shutil.rmtree(STUDIO)
        (DISC / "Worlds/studio.yaml").unlink(missing_ok=True)


if __name__ == "__main__":
    main(sys.argv[1:])
