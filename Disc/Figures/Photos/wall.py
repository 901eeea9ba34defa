#!/usr/bin/python3
"""Photographs the sights that Nils wants for his wall: Packages/things/t_photo_wall.png, which things.py hangs up.
Needs python3-pil.
"""
import math
import re
import sys
import tempfile
from pathlib import Path

from PIL import Image

DISC = Path(__file__).resolve().parents[2]
sys.path[:0] = [str(DISC / "Figures"), str(DISC)]

from Photos.game import city, play, studio, thumb
from Screens.nodes import flow

# In the order of his lists: from where, what the camera looks at, and how wide it sees.
SIGHTS = {
    "column": ((-960, 105, -60), (-960, 165, -420), 0.75),
    "clock": ((2850, 105, 85), (4330, 560, 250), 0.6),
    "bridge": ((-440, 105, -2060), (-1120, 130, -2400), 0.8),
    "fountain": ((0, 105, -560), (0, 150, 0), 0.8),
    "kiosk": ((720, 105, -2180), (720, 130, -2660), 0.8),
    "cart": ((330, 105, -350), (780, 120, -330), 0.8),
    "arch": ((470, 105, 250), (1400, 400, 250), 0.8),
    "tent": ((700, 105, -2260), (1400, 230, -2260), 0.9),
    "odile": ((150, 104, -900), (150, 106, -790), 0.6),
}
SIZE = 256  # of all nine
WITH_THUMB = "kiosk"  # it hangs in the middle


def looks(eye, target):
    """A placement that looks at a point."""
    right, up, ahead = (b - a for a, b in zip(eye, target))
    turn, rise = math.atan2(-right, ahead) / 2, math.atan2(up, math.hypot(right, ahead)) / 2
    rotation = (math.sin(rise) * math.cos(turn), math.cos(rise) * math.sin(turn),
                math.sin(rise) * math.sin(turn), math.cos(rise) * math.cos(turn))
    return {"position": list(eye), "rotation": [round(part, 4) for part in rotation]}


def world_of(name, eye, target, angle):
    atmosphere = re.search(r"atmosphere: (.*)", (DISC / "Worlds/hub_s1.yaml").read_text())[1]
    camera = {"keyword": "camera", "name": "Camera", "fieldOfView": angle, "near": 10, "far": 40000}
    odile = {"use": "credits/friend", "who": "granny", "size": 1, "moves": "granny_moves", "does": "seg_breathe",
             "at": [150, 0, -790], "facing": 0}
    rows = (flow(camera | {"placement": looks(eye, target)}), "{use: hub/lights}", flow(odile), *city(1),
            *[flow(thumb(-9, -8))] * (name == WITH_THUMB))
    return (f"lights: 4\nunitScale: 100\nsectors:\n  - name: World\n    atmosphere: {atmosphere}\n    nodes:\n"
            + "".join(f"      - {row}\n" for row in rows))


def put(sheet, number, photo):
    """Its middle, into one of nine squares."""
    side = sheet.width / 3
    left, top = round(number % 3 * side), round(number // 3 * side)
    size = round((number % 3 + 1) * side) - left, round((number // 3 + 1) * side) - top
    sheet.paste(photo.crop((80, 0, 560, 480)).resize(size, Image.LANCZOS), (left, top))


def main():
    wall = Image.new("RGB", (SIZE, SIZE))
    with studio("wall", "hub_s1") as (world, _), tempfile.TemporaryDirectory() as folder:
        for number, (name, sight) in enumerate(SIGHTS.items()):
            world.write_text(world_of(name, *sight))
            play(world.stem, "frames 60\nshot photo\n", Path(folder), "mode=CGameMode_CommonWorld")
            photo = Image.open(Path(folder) / "photo.png").convert("RGB").resize((640, 480), Image.LANCZOS)
            put(wall, number, photo)
    wall.save(DISC / "Packages/things/t_photo_wall.png")


if __name__ == "__main__":
    main()
