"""Dogs and cats on one four-legged skeleton, and what they wear: ./make pet [NAME]...

A body has one picture for its coat and one for its head; those of another breed fit
on it too.
"""
import functools
import math
import sys
from pathlib import Path

import numpy as np

DISC = Path(__file__).resolve().parents[2]
sys.path[:0] = [str(DISC / "Figures"), str(DISC)]

from fields import array, ball, both, gradient, rod, smooth, strand, union
from files import Surface, by_joints, write, write_formats, write_limbs, write_moves
from Girls.body import piece, strips
from Girls.looks import mixed, numbers
from Girls.make import draw, shape
from modelling import enabling
from Pets.bodies import BODIES, NECK, ROUND_TAILS, TRUNK, legs
from Pets.breeds import BREEDS, CATS
from Pets.clothes import CLOTHES
from Pets.coats import coat
from Pets.moves import MOVES, play
from Pets.skeleton import EYE, EYEBALL, JOINTS, LEG_JOINTS, NAMES, OPEN, REACH, SHUT, hang_pet
from pictures import bake, place_on, save, swatch
from skeleton import GROUND, Joint
from workers import make_all

# ---- The head's small parts


def on(field, *places):
    """Places on its front, each told by x and y, with how far out."""
    points = array(*((x, y, 36) for x, y in places)).reshape(-1, 3)
    for _ in range(60):
        points[:, 2] -= np.maximum(field(points), 0) * 0.7
    return points


def mouth(head):
    """A line from the nose, and both halves of a smile."""
    line = on(head, (0, 39.5), (0, 36.9), (1.9, 35.5), (4.0, 35.7), (5.6, 37.3))
    path = [(*p, 0.36) for p in line]
    return both(union(0.1, *(rod(a[:3], b[:3], a[3]) for a, b in zip(path, path[1:]))))


def eye(x):
    """The part of a ball that looks out, with a picture of its own."""
    way = array(x * 0.13, 0.02, 1) / np.linalg.norm((0.13, 0.02, 1))
    aside = np.cross((0, 1, 0), way) / np.linalg.norm(np.cross((0, 1, 0), way))
    ring = [(r * math.cos(a), r * math.sin(a)) for r in (0.5, 1) for a in np.arange(10) * math.pi / 5]
    u, v = np.array([(0, 0), *ring]).T
    corners = [(0, 1 + s, 1 + (s + 1) % 10) for s in range(10)]
    for s in range(10):
        corners += [(1 + s, 11 + s, 11 + (s + 1) % 10), (1 + s, 11 + (s + 1) % 10, 1 + (s + 1) % 10)]
    picture, (u, v) = np.stack([0.5 + 0.49 * x * u, 0.5 - 0.49 * v], -1), (0.72 * u, 0.72 * v)
    ways = np.stack([u, v, np.sqrt(1 - u * u - v * v)], -1) @ np.stack([aside, np.cross(way, aside), way])
    points = array(EYE[0] * x, *EYE[1:]) + ways * EYEBALL
    return Surface(points, np.array(corners), ways, np.ones(21), picture, [{"j_head": 1}] * 21)


LIFT = math.radians(3)  # how far the outer ends of the lids are up: below 0 they look sad, and soon above it cross


def lid(head, x, heights, colour=None):
    """Part of a ball round the eye: it hides in the head above it, and comes down when the eye shuts. Without a colour
    it is painted like the brow, where its outer end is seen."""
    side, centre = "l" if x > 0 else "r", array(EYE[0] * x, *EYE[1:])

    def ways(raised):
        across, up = (a.flatten() for a in np.meshgrid(np.radians(np.linspace(-62, 62, 5)), np.radians(raised)))
        ways = np.stack([np.sin(across), np.cos(across) * np.sin(up), np.cos(across) * np.cos(up)], -1)
        return ways @ array((c := math.cos(LIFT), x * (s := math.sin(LIFT)), 0), (-x * s, c, 0), (0, 0, 1))

    open_, shut = (ways(np.array(heights) - turned) for turned in (0, OPEN + SHUT))
    above, below = centre + open_ * EYEBALL, centre + shut * EYEBALL
    face = place_on(above, np.zeros(len(above), int), *FACE, 2)
    c, s = math.cos(math.radians(OPEN + SHUT)), math.sin(math.radians(OPEN + SHUT))
    return Surface(
        centre + open_ * (EYEBALL + 0.65),
        strips(len(heights), 5),
        # As light as the face, once it is there.
        gradient(head, below, 0.25)[0] @ array((1, 0, 0), (0, c, -s), (0, s, c)),
        np.ones(len(open_)),
        face if colour is None else np.tile(swatch(colour), (len(open_), 1)),
        [{f"j_lid_{side}": 1}] * len(open_),
    )


def draw_eye(colour, cat):
    deep, light = mixed(colour, "#140a12", 0.6), mixed(colour, "#fff2c8", 0.45)
    return f"""<svg xmlns="http://www.w3.org/2000/svg" viewBox="-102 -102 204 204">
      <defs><linearGradient id="i" x1="0" x2="0" y1="0" y2="1"><stop offset=".2" stop-color="{deep}"/>
        <stop offset=".6" stop-color="{colour}"/><stop offset="1" stop-color="{light}"/></linearGradient></defs>
      <rect x="-102" y="-102" width="204" height="204" fill="#2a1c24"/>
      <circle r="90" fill="#fff"/><circle cx="-3" cy="3" r="86" fill="{deep}"/>
      <circle cx="-3" cy="5" r="79" fill="url(#i)"/>
      <ellipse cx="-4" cy="0" rx="{38 if cat else 48}" ry="{60 if cat else 54}" fill="#120a10"/>
      <circle cx="22" cy="-34" r="25" fill="#fff"/><circle cx="-34" cy="36" r="13" fill="#fff" fill-opacity=".9"/>
    </svg>"""


# ---- What is below all of it

# Where the shop's camera looks.
SEEN = {"shoulders": Joint("j_chest", (0, 23.5, 4)), "neck": Joint("j_neck", (0, 30, 10)),
        "ears": Joint("j_head", (0, 46, 13)), "j_spine_4_head": Joint("j_head", (0, 46, 13))}
# Movements need a model, which hides in the body. The ground within the other one is dark. Its tail is a mere point: it
# would darken the ground behind a pet that sits.
TAIL = {joint: JOINTS[joint].place for joint in REACH if "tail" in joint}
SHADE = REACH | {joint: (place, np.add(place, (0, 0.1, 0)), 0.05) for joint, place in TAIL.items()}
SHADE |= {"ground": ((0, -7, 0), (0, 7, 0), 17)}
SKELETONS = {
    "pet_frame": ({"j_root": ((0, 21.5, -7), (0, 21.5, -5), 2)}, JOINTS | SEEN | GROUND),
    "pet_shadow": (SHADE, JOINTS | GROUND),
    "animal_shadow": (SHADE, JOINTS | GROUND),  # only the player's pet moves its own ground
}

# ---- Its body


def tube(stations, joints, sides=6):
    """Through places with a radius each; it ends in a point."""
    places, radii = np.array(stations)[:, :3], np.array(stations)[:, 3]
    along = np.gradient(places, axis=0)
    along /= np.linalg.norm(along, axis=1, keepdims=True)
    up = np.cross(along, (1, 0, 0))
    round_ = (np.arange(sides) + 0.5) * 2 * math.pi / sides
    ways = np.cos(round_)[:, None] * (1, 0, 0) + np.sin(round_)[:, None] * up[:, None]
    tip = np.tile(places[-1] + along[-1] * radii[-1], (1, sides, 1))
    points = np.concatenate([places[:, None] + ways * radii[:, None, None], tip]).reshape(-1, 3)
    normals = np.concatenate([ways, ways[-1:]]).reshape(-1, 3)
    normals = normals * np.where(normals[:, 2:] > 0, (1, 1, 0.25), 1)  # from the front the head hides it in the picture
    return points, strips(len(stations) + 1, sides, True), normals, np.ones(len(points)), joints(points)


LOW, HIGH = (-12, -0.5, -31), (12, 58, 21)  # what the picture of a coat shows
FACE = (-20, 28, -3), (20, 68, 34)  # and that of a head


def body(name):
    """The shapes of a body are the same for all its breeds: those of its coat, and those of its head."""
    head, ears, more, tail, thick = BODIES[name]
    trunk = union(1.4, *(field for field in (TRUNK, NECK, legs(thick), more) if field))
    tail_joints = ("j_tail_1",) if tail in ROUND_TAILS else ("j_tail_1", "j_tail_2", "j_tail_3")
    joints = hang_pet("j_root", "j_chest", "j_neck", *tail_joints, *LEG_JOINTS)

    def on_head(points):
        """Ears swing."""
        loose = smooth(-ears(points), -1.6, 0.6) * smooth(-head(points), -2.5, -0.3)
        sides = np.where(points[:, 0] > 0, "j_ear_l", "j_ear_r")
        return [{"j_head": 1 - part, side: part} if part > 0.02 else {"j_head": 1} for part, side in zip(loose, sides)]

    on_jaw = lambda points: [{"j_jaw": 1}] * len(points)
    nose, chin = on(head, (0, 40.9), (0, 38.5))
    lip = ball(chin - (0, 3.2, 3.4), (3.4, 1.5, 4.4))
    tongue = ball(chin - (0, 2.2, 2.8), (2.3, 0.8, 4.4))
    whole = union(0.5, trunk, strand(tail, 1.5))  # as the picture shows it
    return [
        piece(trunk, 700, coat({}), joints, LOW, HIGH, 0.6, cavity=0.2, even=2, whole=whole),
        {"made": lambda: tube(tail, joints), "colour": coat({}), "low": LOW, "high": HIGH},
    ], [
        piece(union(0.7, head, ears), 620, coat({}), on_head, *FACE, 0.6, cavity=0.2, views=2),
        piece(ball(nose - (0, 0, 0.2), (2.5, 1.8, 1.7)), 20, "nose", hang_pet("j_head"), nose - 4, nose + 4, 0.3),
        piece(mouth(head), 40, "line", hang_pet("j_head"), (-9, 32, 10), (9, 43, 34), 0.25),
        piece(lip, 16, "chin", on_jaw, chin - 9, chin + 4, 0.4),
        piece(tongue, 14, "tongue", on_jaw, chin - 9, chin + 4, 0.3),
    ]


# ---- Files


def looks_of(breed):
    _, _, nose, fur, layers = breed
    chin = next((colour for colour, areas in layers.items() if "muzzle" in areas or "mask" in areas), fur)
    colours = {
        "fur": fur,
        "nose": nose,
        "line": mixed(fur, "#3a1820" if sum(numbers(fur)) > 210 else "#c9bbd2", 0.75),  # also where an eye is shut
        "chin": chin,
        "tongue": "#f5788a",
    }
    return {name: numbers(colour) for name, colour in colours.items()}


def make_garment(folder, garment):
    name, pieces = garment.name, garment.shape()
    looks = {"top": numbers(garment.colour), "accent": numbers(garment.accent)}
    write(folder / f"{name}.glb", None, {f"t_{name}": [shape(p, i, (TRUNK,)) for i, p in enumerate(pieces)]}, JOINTS)
    save(folder / f"t_{name}.png", bake(pieces, looks))


@functools.cache
def shaped(name):
    pieces = body(name)
    shapes = [[by_joints(shape(p, i, ()), NAMES) for i, p in enumerate(group)] for group in pieces]
    shapes[1] += [lid(BODIES[name][0], x, *edge) for x in (1, -1)
                  for edge in (((OPEN - 6, OPEN + 14), 2), ((OPEN + 14, 99, 132, 165),))]
    return pieces, shapes


def make_breed(folder, name):
    breed = BREEDS[name]
    pieces, shapes = shaped(breed.body)
    trunk = pieces[0][0] | {"field": pieces[0][0]["whole"]}
    for picture, group in ((f"t_{name}", [trunk]), (f"t_{name}_head", pieces[1])):
        painted = [p | {"colour": coat(breed.layers)} if callable(p["colour"]) else p for p in group]
        save(folder / f"{picture}.png", bake(painted, looks_of(breed)))
    draw(folder / f"t_{name}_iris.png", draw_eye(breed.eyes, name in CATS), 64)
    groups = {f"t_{name}": shapes[0], f"t_{name}_head": shapes[1], f"t_{name}_iris": [eye(1), eye(-1)]}
    write(folder / f"{name}.glb", None, groups, JOINTS)
    print(name, sum(len(piece.corners) for group in groups.values() for piece in group), "triangles", flush=True)


GARMENTS = {garment.name: garment for garment in CLOTHES}


def make(folder, name):
    if name in GARMENTS:
        make_garment(folder, GARMENTS[name])
    elif name in BREEDS:
        make_breed(folder, name)
    elif name in SKELETONS:
        write_limbs(folder / f"{name}.glb", *SKELETONS[name])
    else:
        movements = {segment: (*movement, False) for segment, movement in MOVES[name].items()}
        events = {"seg_stroked": (2, enabling("Animal Is Stroked")), "seg_greet": (2, enabling("Treat Is Given"))}
        write_moves(folder / f"{name}.glb", movements, events, JOINTS | GROUND, play)


if __name__ == "__main__":
    package = DISC / "Packages/pets"
    failed = make_all(__file__, package, make, [*SKELETONS, *MOVES, *GARMENTS, *BREEDS])
    write_formats(package)
    sys.exit(failed)
