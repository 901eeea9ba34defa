"""What grows on the lawns in summer, and what the trees let fall on everything in autumn. Nobody bumps into it."""
import math
import random

import numpy as np

from Pictures import CHALK, FALLEN, TUFTS
from foliage import bunches
from paths import STEP, distance
from shapes import Scene, circle, edges
from snow import noise

LEAVES = ("#f0b53a", "#e8862e", "#d4552c", "#b8452e", "#f4d06a", "#c98a3a")
CHALKED = {  # which picture, where, and from where one looks at it
    "plaza": [(0, 560, 960, 180), (1, 720, 620, 200), (2, -420, 800, -20), (3, -600, -820, 8)],
    "street": [(2, 2130, 250, -90), (1, 2700, 180, -70), (0, 3650, 300, -90)],
    "park": [(3, -40, -1680, 10), (1, 40, -2480, 0), (0, 700, -2262, 90)],
}
HEAPS = {  # raked together
    "plaza": [(-690, 900)],
    "street": [],
    "park": [(-620, -1660), (640, -1740), (1320, -2600), (-330, -2620)],
}


def free(scene, points):
    """Those on which nothing stands."""
    x, y = np.reshape(points, (-1, 2)).T
    away = np.full(x.shape, np.inf)
    for corners, _ in scene.boxes:
        if max(c[2] for c in corners) > STEP or min(c[2] for c in corners) < -60:  # or water
            away = np.minimum(away, distance([c[:2] for c in corners[4:]], x, y))
    return [point for point, far in zip(points, away) if far > 8]


def leaf(s, chance, x, y, z=0.0):
    size, bent = chance.uniform(9, 13), chance.uniform(0.2, 1)  # lower than the arrow on the ground
    with s.at(x, y, z + chance.uniform(0.5, 1.5), turned=chance.uniform(0, 360)):
        corners = [(-size, -size, 0), (size, -size, bent), (size, size, 0.3), (-size, size, bent)]
        s.face(corners, chance.choice(LEAVES), "fallen", chance.choice(FALLEN), normals=[(0, 0, 1)] * 4)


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
                heap = (x + dx, y + dy, -2), (r, r, r * 0.5)
                bunches(s, [heap], 34, lambda _: chance.choice(LEAVES), "sprigs", i, share=1.6, lowest=0)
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


def tuft(s, chance, x, y, kind):
    """From each side one sees some of it."""
    size, turned = chance.uniform(0.8, 1.25), chance.uniform(0, 120)
    for i in range(3):
        with s.at(x, y, turned=turned + 120 * i, scale=size):
            corners = [(-19, -3, -1), (19, -3, -1), (19, -6, 18), (-19, -6, 18)]
            s.face(corners, "#ffffff", "tufts", TUFTS[kind], normals=[(0, 0, 1)] * 4, glow=0.2)


def meadow(s, chance, scene):
    """Tufts and flowers, in groups."""
    x0, y0, x1, y1 = scene.area
    points = []
    for face in scene.faces:
        if face.part == "ground" and face.texture == "grass":
            corners = np.array(face.points)[:, :2]
            a, b, c, d = corners[0], corners[1], corners[2], corners[-1]
            size = abs(np.cross(b - a, d - a)) if len(corners) == 4 else 0
            for _ in range(int(size / 4600)):
                u, v = chance.random(), chance.random()
                points.append(tuple((a * (1 - u) + b * u) * (1 - v) + (d * (1 - u) + c * u) * v))
    points = [p for p in points if x0 + 60 < p[0] < x1 - 60 and noise(*p, 150, 1) > 0.45 * chance.random() - 0.1]
    with s.at(part="meadow"):
        for x, y in free(scene, points):
            kind = 1 + int(3 + 2.9 * noise(x, y, 260, 2)) % 3
            tuft(s, chance, x, y, kind if chance.random() < 0.45 else 0)


def summer(place, scene):
    """Beside what it grows between the stones, where no broom gets, and children have drawn on them."""
    s, chance = Scene(), random.Random(place)
    s.area = scene.area
    meadow(s, chance, scene)
    for name, (x, y, _) in scene.things.items():
        if place != "park" and name.startswith(("tree", "lamppost")):
            with s.alone("weeds"):  # they aren't drawn where what they grow beside isn't
                for a, b in circle(19, 5 if name.startswith("tree") else 2, chance.random()):
                    tuft(s, chance, x + a, y + b, chance.choice((0, 0, 1, 3)))
    with s.at(part="chalk"):
        for number, x, y, turned in CHALKED[place]:
            with s.at(x, y, 0.8, turned=turned):
                corners = [(-80, -80, 0), (80, -80, 0), (80, 80, 0), (-80, 80, 0)]
                s.face(corners, "#ffffff", "chalk", CHALK[number], glow=0.5)
    return s
