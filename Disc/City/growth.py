"""What grows on the lawns in summer, and what the trees let fall on everything in autumn. Nobody bumps into it."""
import math
import random

import numpy as np

from paths import STEP, distance
from shapes import Scene, circle, edges, mix
from snow import noise
from things import leafy

LEAVES = ("#f0b53a", "#e8862e", "#d4552c", "#b8452e", "#f4d06a", "#c98a3a")
PETALS = ("#fff6f0", "#ffd84a", "#ff8fb8", "#fff6f0", "#b890f0")
HEAPS = {  # raked together
    "plaza": [(-690, 900)],
    "street": [],
    "park": [(-620, -1660), (640, -1740), (1320, -2600), (-330, -2620)],
}


def free(scene, points):
    """Those on which nothing stands."""
    x, y = np.array(points, float).T
    away = np.full(x.shape, np.inf)
    for corners, _ in scene.boxes:
        if max(c[2] for c in corners) > STEP or min(c[2] for c in corners) < -60:  # or water
            away = np.minimum(away, distance([c[:2] for c in corners[4:]], x, y))
    return [point for point, far in zip(points, away) if far > 8]


def leaf(s, chance, x, y, z=0.0):
    long, wide, colour = chance.uniform(10, 15), chance.uniform(5, 8), chance.choice(LEAVES)
    with s.at(x, y, z + chance.uniform(0.8, 2), turned=chance.uniform(0, 360)):
        s.face([(-long, 0, 0), (0, -wide, 1.4), (long, 0, 0.3), (0, wide, 1.4)], colour, normals=[(0, 0, 1)] * 4)


def fallen(place, scene):
    """Most lie below the trees, others where the wind leaves them."""
    s, chance = Scene(), random.Random(place)
    s.area = x0, y0, x1, y1 = scene.area
    below = []
    for name, (x, y, _) in scene.things.items():
        if name.startswith("tree"):
            for _ in range(80):
                far, angle = 190 * math.sqrt(chance.random()), chance.uniform(0, 2 * math.pi)
                below.append((x + far * math.cos(angle), y + far * math.sin(angle)))
    blown = [(chance.uniform(x0, x1), chance.uniform(y0, y1)) for _ in range(2600)]
    blown = [p for p in blown if noise(*p, 130) > 0.1 + 0.3 * chance.random()]
    if place == "street":
        y0 = -150  # none below the arcade
    points = [(x, y) for x, y in free(scene, below + blown) if x0 < x < x1 and y0 < y < y1]
    with s.at(part="fallen"):
        for x, y in points:
            leaf(s, chance, x, y, -5 if place == "plaza" and -1430 < y < -1080 else 0)
        for x, y in HEAPS[place]:
            for i, (dx, dy, r) in enumerate(((0, 0, 62), (34, 18, 40), (-36, 12, 42))):
                s.ball((x + dx, y + dy, -2), (r, r, r * 0.5), ("#b8552c", "#f0b040"), 4, 10, "leaves", 0.12, i)
                leafy(s, (x + dx, y + dy, -2), (r, r, r * 0.5), 90, i, LEAVES)
            for _ in range(60):
                far, angle = chance.uniform(40, 120), chance.uniform(0, 2 * math.pi)
                leaf(s, chance, x + far * math.cos(angle), y + far * math.sin(angle))
    return s


def pumpkin(s, x, y, size, z=0.0, lean=0):
    with s.at(x, y, z, turned=lean, scale=size):
        for x, y in circle(11, 8):  # ribs
            s.ball((x, y, 15), (12, 12, 15), ("#d8581c", "#ffa838"), 6, 8, middle=(0, 0, 12))
        foot = [(x, y, 26) for x, y in circle(4.5, 5)]  # of its stalk
        top = [(x + 4, y, 38) for x, y in circle(2.6, 5)]
        for (a, b), (c, d) in zip(edges(foot), edges(top)):
            s.face([a, b, d, c], "#6f8a3c")
            s.face([c, d, (4, 0, 39)], "#a8b860")


def pumpkins(s):
    """A heap of them, as grocers have it before their doors."""
    s.area = (-60, -60, 60, 60)
    pumpkin(s, -27, 6, 1.15, lean=20)
    pumpkin(s, 24, 8, 1.0, lean=75)
    pumpkin(s, 0, -22, 0.8, lean=130)
    pumpkin(s, -2, 12, 0.7, 29, lean=200)
    pumpkin(s, 44, -18, 0.55, lean=300)


def meadow(place, scene):
    """Tufts and flowers, in groups."""
    s, chance = Scene(), random.Random(place)
    s.area = x0, y0, x1, y1 = scene.area
    points = []
    for face in scene.faces:
        if face.part == "ground" and face.texture == "grass":
            corners = np.array(face.points)[:, :2]
            a, b, c, d = corners[0], corners[1], corners[2], corners[-1]
            size = abs(np.cross(b - a, d - a)) if len(corners) == 4 else 0
            for _ in range(int(size / 5200)):
                u, v = chance.random(), chance.random()
                points.append(tuple((a * (1 - u) + b * u) * (1 - v) + (d * (1 - u) + c * u) * v))
    points = [p for p in points if x0 + 60 < p[0] < x1 - 60 and noise(*p, 150, 1) > 0.45 * chance.random() - 0.1]
    with s.at(part="meadow"):
        for x, y in free(scene, points):
            with s.at(x, y, turned=chance.uniform(0, 360), scale=chance.uniform(0.8, 1.3)):
                if chance.random() < 0.3:
                    colour = PETALS[int(3 + 2.9 * noise(x, y, 260, 2)) % 5]
                    for dx, dy, z in ((0, 0, 13), (13, 6, 9), (-4, 14, 10)):
                        s.ball((dx, dy, z), (6, 6, 4), (mix(colour, "#c890b0", 0.3), colour), 2, 5, glow=0.3)
                else:
                    for i in range(4):
                        a, lean = 1.6 * i, chance.uniform(4, 12)
                        c, d = math.cos(a), math.sin(a)
                        blade = [(4 * d, -4 * c, 0), (-4 * d, 4 * c, 0), (lean * c, lean * d, 19)]
                        for order in (1, -1):
                            s.face(blade[::order], "#a4cf74", normals=[(0, 0, 1)] * 3)
    return s
