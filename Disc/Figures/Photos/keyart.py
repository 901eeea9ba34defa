#!/usr/bin/python3
"""Photographs the girls in their city, in the game itself: all of them for the title, where they move (Videos/MU.yaml),
and each alone for the loading screens (Packages/loading). Needs python3-pil.
"""
import math
import sys
import tempfile
from pathlib import Path

from PIL import Image

DISC = Path(__file__).resolve().parents[2]
sys.path[:0] = [str(DISC / "Figures"), str(DISC)]

from Girls.looks import BUILDS
from Photos.game import city, play, studio
from Screens.nodes import flow

# What each does, where she stands and how she is turned. In the title it goes forth and back, again and again.
TITLE = {
    "mirel": ("seg_wave1", 80, -764, 190),
    "tavi": ("seg_rest2", 30, -730, 186),
    "quila": ("seg_posebreathe", -8, -770, 178),
    "elowa": ("seg_rest1", -46, -746, 172),
}
TITLE_FRAME, TITLE_SIZE, TITLE_PART = 16, (598, 448), (20, 130, 320, 440)  # only there something moves
STEPS, STEP, ROUNDS = 17, 0.1, 10  # seconds; as long as the music
# Lights: their colours and rotations.
TITLE_LIGHTS = ([90, 76, 56], [-0.2784, -0.3341, 0, 0.9005]), ([90, 60, 80], [-0.3544, 0.8269, 0, 0.4365])
# What she does, the frame in which it looks best, where she stands, and how she is turned.
PORTRAITS = {
    "mirel": ("seg_clothescustom1", 200, -300, 192),
    "tavi": ("seg_clothescustom1", 200, 200, 168),
    "quila": ("seg_clothescustom1", 200, -150, 170),
    "elowa": ("seg_clothescustom1", 200, 420, 192),
}
PORTRAIT_PART, PORTRAIT_SIZE = 373, (256, 256)  # so wide is the part of the picture that the loading screens show
PORTRAIT_LIGHTS = ([64, 54, 42], [-0.545, 0.7494, 0, 0.376]), ([96, 62, 78], [-0.1884, -0.5025, 0, 0.8438])


def girl(name, movement, x, z, turned):
    half, size = math.radians(turned) / 2, BUILDS[name]["height"]
    placement = {"position": [x, 0, z], "rotation": [0, math.sin(half), 0, math.cos(half)], "scale": [size] * 3}
    does = {"channelCount": 2, "animData": "figure_moves", "startAnimation": movement}
    return {"keyword": "prop", "name": name, "meshes": [{"name": name}], "placement": placement} | does


def light(number, colour, rotation):
    look = {"keyword": "dynamic_light", "name": f"Light {number}", "kind": "directional", "colour": colour}
    return look | {"placement": {"rotation": rotation}}


def photograph(frame, camera, lights, girls, more=0):
    """In that frame, and some more, each a step later."""
    nodes = [*(light(i, *each) for i, each in enumerate(lights)), *girls]
    rows = "".join(f"      - {node}\n" for node in (*city(1), *map(flow, nodes)))
    text = f"""lights: 4
sectors:
  - name: World
    atmosphere: {{ambientColour: [98, 87, 102], clearColour: [230, 150, 160]}}
    nodes:
      - {flow({"keyword": "camera", "name": "Camera", "near": 10, "far": 40000} | camera)}
{rows}"""
    with studio("keyart", "hub_s1", "girls", "figures") as (world, _), tempfile.TemporaryDirectory() as folder:
        world.write_text(text)
        every = round(60 * STEP)
        script = f"frames {frame}\nfilm photo {every} {more + 1}\nframes {every * (more + 1)}\nquit\n"
        play(world.stem, script, Path(folder))
        return [Image.open(Path(folder) / f"photo{i + 1}.png").convert("RGB") for i in range(more + 1)]


def take_title():
    placement = {"position": [-62, 52, -345], "rotation": [0, 0.998, 0.066, 0]}
    camera = {"fieldOfView": 0.9, "placement": placement}
    girls = [girl(name, *pose) for name, pose in TITLE.items()]
    first, *others = (photo.resize(TITLE_SIZE, Image.LANCZOS)
                      for photo in photograph(TITLE_FRAME, camera, TITLE_LIGHTS, girls, STEPS))
    first.save(DISC / "Videos/city/key.png")
    for i, picture in enumerate(others, 1):
        picture.crop(TITLE_PART).save(DISC / f"Videos/city/key{i}.png")
    write_title()


def write_title():
    """Each photo comes over the one before it, and goes again on the way back."""
    left, top, right, bottom = TITLE_PART
    place = [(left + right - TITLE_SIZE[0]) / 2, (TITLE_SIZE[1] - top - bottom) / 2]
    turn = STEPS * STEP
    layers = ["{picture: city/key.png}"]
    for i in range(1, STEPS + 1):
        keys = ((2 * turn * n + second, seen) for n in range(ROUNDS)
                for second, seen in (((i - 1) * STEP, 0), (i * STEP, 1), (2 * turn - i * STEP, 1),
                                     (2 * turn - (i - 1) * STEP, 0)))
        fade = ", ".join(f"{second:.3g}: {seen}" for second, seen in dict(keys).items())
        layers.append(f"{{picture: city/key{i}.png, move: {place}, fade: {{{fade}}}}}")
    stars = ", ".join(f"{turn * n:.3g}: {(0.8, 0.3)[n % 2]}" for n in range(2 * ROUNDS + 1))
    layers.append(f"{{picture: city/stars.png, fade: {{{stars}}}}}")
    (DISC / "Videos/MU.yaml").write_text(f"""\
# Behind the menus, over and over: the girls stand on the left, the menu on the right.
# Written by Disc/Figures/Photos/keyart.py.
seconds: {2 * turn * ROUNDS:.3g}
sound: ../Packages/music/track01.stream.wav
loudness: 0.3
layers:
""" + "".join(f"  - {layer}\n" for layer in layers))


def take_portrait(name, movement, frame, x, turned):
    placement = {"position": [x, 116 * BUILDS[name]["height"], -560], "rotation": [0, 1, 0, 0]}
    camera = {"fieldOfView": 0.36, "placement": placement}
    picture, = photograph(frame, camera, PORTRAIT_LIGHTS, [girl(name, movement, x, -780, turned)])
    left = (picture.width - PORTRAIT_PART) // 2
    picture = picture.crop((left, 0, left + PORTRAIT_PART, picture.height)).resize(PORTRAIT_SIZE, Image.LANCZOS)
    picture.save(DISC / f"Packages/loading/loading_{name[:2]}.png")


if __name__ == "__main__":
    take_title()
    for name, pose in PORTRAITS.items():
        take_portrait(name, *pose)
