"""Snow for the city's winter: it lies between the ways that people have trodden, in drifts against whatever stands
about, and hangs below awnings as ice. Nobody bumps into it; feet sink in.
"""
import math

import numpy as np

from paths import STEP, distance
from shapes import Scene, circle, edges, mix, unit

CELL = 46
SNOW, SHADE, ICE = "#f7faff", "#b4c4ea", "#dceeff"
THIN = "#cfc3d2"  # the stones below shine through


def ring(radius, half):
    return [(*a, *b, half) for a, b in edges(circle(radius, 20))]


# From where to where, and half their width. None lies where two places meet, for it would end in a straight line.
ARCH = (1450, -500, 1450, 900, 34)
WAYS = {
    "plaza": [
        *ring(470, 170), (-1230, 1020, 1290, 1020, 75), (-1260, 1020, -1260, -980, 60),
        (1270, 1020, 1270, 480, 60), (560, 150, 1450, 150, 170), (0, -560, 0, -1500, 120),
        (-1450, -1240, 1450, -1240, 60), (-1450, -1360, 1450, -1360, 40), (-420, 420, -1000, 1000, 60),
        (400, 420, 620, 1020, 70), (-560, -40, -1260, -170, 70), (480, -480, 1340, -900, 60),
        ARCH,
    ],
    "street": [
        (1450, 240, 4350, 240, 140), (1450, 590, 4250, 590, 40), ARCH,
        *((x, 240, x, 590, 50) for x in (1640, 2300, 2900, 3400, 4000)),
    ],
    "park": [
        (0, -1500, 0, -2900, 105), (0, -2260, 1250, -2260, 50), (0, -2030, -1120, -1940, 45),
        (-980, -2850, 980, -2850, 60), (-1120, -1940, -1120, -2000, 60), (-1120, -2800, -1120, -2850, 60),
        (100, -2560, 720, -2450, 60), (-1120, -2400, -1119, -2400, 375),  # the last one is the pond
    ],
}  # fmt: skip
DEEP = {"plaza": 4, "street": 4, "park": 4}
TRACKS = {  # of people who went where nobody else has
    "plaza": [(-640, -640, -1150, -960), (700, 700, 1180, 330), (-700, 760, -760, 300)],
    "street": [],
    "park": [
        (-180, -1640, -900, -1900),
        (200, -2080, 1100, -1700),
        (260, -2420, 1350, -2700),
        (-1300, -1650, -1700, -2600),
        (-200, -2700, -600, -2100),
    ],
}


def noise(x, y, size, seed=0.0):
    """From -1 to 1."""
    x, y = x / size + seed, y / size - 2 * seed
    across, along = np.sin(x + 1.7 * np.sin(0.7 * y)), np.sin(1.3 * y + 1.9 * np.sin(0.9 * x) + 2)
    return (across + along + np.sin(2.3 * x - 1.9 * y)) / 3


def smooth(part):
    part = np.clip(part, 0, 1)
    return part * part * (3 - 2 * part)


def nearest(x, y, way):
    a, b, c, d, _ = way
    part = np.clip(((x - a) * (c - a) + (y - b) * (d - b)) / ((c - a) ** 2 + (d - b) ** 2), 0, 1)
    return a + part * (c - a), b + part * (d - b)


def to_way(x, y, way):
    a, b = nearest(x, y, way)
    return np.hypot(x - a, y - b) - way[4]


def ways_of(place, scene):
    """With one from each door to the nearest other."""
    ways = list(WAYS[place])
    for name, (x, y, _), _ in scene.spots:
        if name.startswith("door"):
            way = min(WAYS[place], key=lambda way: to_way(x, y, way))
            ways.append((x, y + 1, *nearest(x, y, way), 60))
    return ways


def heights(place, scene, x, y):
    """Of the snow above the paving; below 0 there is none."""
    ways = ways_of(place, scene)
    near = 22  # where two ways meet, the snow between them has a round corner
    away = -near * np.log(np.sum([np.exp(-to_way(x, y, way) / near) for way in ways], axis=0)) + 22 * noise(x, y, 90)
    fresh = DEEP[place] * (1 + 0.35 * noise(x, y, 170, 3)) * smooth(away / 90)
    trodden = np.clip(away, -90, 0) / 5  # soon well below the paving, whose light would darken what hardly stands out
    drift, free = np.zeros(x.shape), np.ones(x.shape, bool)
    for corners, surface in scene.boxes:
        low, high, outline = min(c[2] for c in corners), max(c[2] for c in corners), [c[:2] for c in corners[4:]]
        if surface == "ice":
            free &= distance(outline, x, y) > 0
        elif high > STEP and low < 60:
            far = distance(outline, x, y)
            most = min(high / 8, 2)  # or it would hide the arrow below who walks there
            drift = np.maximum(drift, most * np.exp(-((np.maximum(far, 0) / 42) ** 2)))
            free &= far > -CELL * 1.5
    drift *= smooth(away / 50 + 0.4) * (1 + 0.4 * noise(x, y, 60, 5))
    if place == "plaza":  # the road lies lower
        fresh -= 5 * ((y > -1430) & (y < -1080))
    if place == "street":  # none below the arcade
        fresh -= 14 * smooth((-40 - y) / 90)
        free &= y > -190
    return np.where(free, fresh + drift + trodden - 0.7, np.nan)


def lie(s, place, scene):
    """In squares, and in quarters of them where it ends, or it would have corners there."""
    x0, y0, x1, y1 = scene.area
    columns, rows = 2 * round((x1 - x0) / CELL), 2 * round((y1 - y0) / CELL)
    x, y = np.meshgrid(np.linspace(x0, x1, columns + 1), np.linspace(y0, y1, rows + 1))
    z = heights(place, scene, x, y)
    whole = z[::2, ::2]
    for between, a, b in ((z[::2, 1::2], whole[:, :-1], whole[:, 1:]), (z[1::2, ::2], whole[:-1], whole[1:])):
        lies = np.minimum(a, b) > 0  # a whole square may join here
        between[lies] = ((a + b) / 2)[lies]
    flat = np.nan_to_num(z)
    down, aside = np.gradient(flat, (y1 - y0) / rows, (x1 - x0) / columns)

    def corner(i, j):
        return (x[j, i], y[j, i], z[j, i]), unit((-2.5 * aside[j, i], -2.5 * down[j, i], 1))

    def square(i, j, size):
        corners = [corner(*c) for c in ((i, j), (i + size, j), (i + size, j + size), (i, j + size))]
        deep = [p[2] for p, _ in corners]
        if size > 1 and not min(deep) > 0:
            for a, b in ((i, j), (i + 1, j), (i + 1, j + 1), (i, j + 1)):
                square(a, b, 1)
        elif not any(map(math.isnan, deep)) and max(deep) > 0:
            colours = [mix(THIN, SNOW, smooth(z / 4)) for z in deep]
            s.face([p for p, _ in corners], colours, "plaster", normals=[n for _, n in corners])

    for i in range(0, columns, 2):
        for j in range(0, rows, 2):
            square(i, j, 2)

    def height(px, py):
        i, j = (px - x0) / (x1 - x0) * columns, (py - y0) / (y1 - y0) * rows
        a, b = min(int(i), columns - 1), min(int(j), rows - 1)
        around = z[b : b + 2, a : a + 2]
        return -1 if np.isnan(around).any() else around.max()

    for track in TRACKS[place]:
        walk(s, height, *track)


def walk(s, height, x0, y0, x1, y1):
    """Footprints, a little winding."""
    length = math.dist((x0, y0), (x1, y1))
    turned = math.degrees(math.atan2(y1 - y0, x1 - x0))
    for i in range(int(length / 34)):
        with s.at(x0, y0, turned=turned):
            px, py, _ = s.point((34 * i, 30 * math.sin(i / 5) + (7 if i % 2 else -7), 0))
        z = height(px, py)
        if z > 2:
            with s.at(px, py, z + 0.8, turned=turned + 9 * math.cos(i / 5)):
                sole = [(-10, -3), (-3, -4), (9, -5), (12, 0), (9, 5), (-3, 4), (-10, 3)]
                for a, b in zip(sole[1:], sole[2:]):
                    s.face([(*sole[0], 0), (*a, 0), (*b, 0)], SHADE)


def icicles(s, scene):
    """Those of an awning have a model of their own, which stands where the awning does."""
    for number, (awning, a, b) in enumerate(scene.eaves):
        part = "hanging_" + awning
        s.things[part] = scene.things[awning]
        if awning in scene.at_walls:
            s.at_walls[part] = scene.at_walls[awning]
        count = int(math.dist(a, b) / 17)
        for i in range(count):
            long = 7 + 16 * abs(math.sin(2.1 * i + number)) ** 3
            x, y, z = (p + (q - p) * (i + 0.5 + 0.3 * math.sin(5 * i)) / count for p, q in zip(a, b))
            rim = [(x + 2.4 * math.cos(t), y + 2.4 * math.sin(t), z) for t in (0.3, 2.4, 4.5)]
            with s.at(part=part):
                for p, q in edges(rim):
                    s.face([q, p, (x, y, z - long)], ICE, glow=0.3)


def snowman(s):
    """With a bucket for a hat."""
    s.area = (-70, -50, 70, 50)
    for z, r in ((30, 38), (82, 27), (120, 19)):
        s.ball((0, 0, z), (r, r, r * 0.94), SNOW, 7, 12, "plaster")
    s.lathe([(21, 98), (24, 103), (19, 108)], "#e0457b", 12)
    end = [(-20, 105), (-25, 94), (-29, 80), (-28, 66)]  # of the scarf: it lies on his belly
    for (y, z), (v, w) in zip(end, end[1:]):
        front = [(8, y, z), (8, v, w), (17, v, w), (17, y, z)]
        sides = ([(x, y, z), (x, v, w), (x, v + 6, w), (x, y + 6, z)] for x in (8, 17))
        for quad in (front, *sides):
            s.face(quad, "#e0457b")
            s.face(quad[::-1], "#e0457b")
    s.lathe([(17, 132), (13, 160), (0, 160)], ["#3f7fc4", "#5a9ada"], 10)
    s.lathe([(19, 130), (19, 134)], "#2c5f9c", 10)
    for x, z in ((-7, 126), (7, 126)):
        s.ball((x, -17, z), (2.6, 2, 2.8), "#2b2140", 3, 6)
    for i in range(5):
        s.ball((4.5 * (i - 2), -18 + 0.3 * (i - 2) ** 2, 111 + 0.8 * (i - 2) ** 2), (1.5, 1.5, 1.5), "#2b2140", 2, 5)
    for z in (72, 86):
        s.ball((0, -27, z), (2.8, 2, 2.8), "#2b2140", 3, 6)
    tip = (2, -42, 117)
    rim = [(3.4 * math.cos(t), -17, 119 + 3.4 * math.sin(t)) for t in np.arange(6) * math.pi / 3]
    for a, b in edges(rim):
        s.face([a, b, tip], "#ff8a3a")
    for side in (-1, 1):
        for (x, z), (u, v), r in (((22, 88), (62, 112), 2.6), ((50, 105), (58, 124), 1.6)):  # twigs for arms
            thick = [(side * x, r * math.cos(2.1 * k), z + r * math.sin(2.1 * k)) for k in range(3)]
            for a, b in edges(thick):
                s.face([a, b, (side * u, 0, v)], "#6a4a3a")
                s.face([(side * u, 0, v), b, a], "#6a4a3a")


def snow(place, scene):
    s = Scene()
    s.area = scene.area
    with s.at(part="lying"):
        lie(s, place, scene)
    icicles(s, scene)
    return s
