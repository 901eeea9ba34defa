"""What is seen around the city: a sky for each season with its sun or moon, clouds, and towers behind the roofs."""
import math
import random
from dataclasses import dataclass

from Pictures import CLOUD, GLOW, TOWERS
from shapes import circle, edges, mix

RADIUS = 14000


@dataclass
class Sky:
    colours: tuple  # from the horizon up to above
    sun: tuple  # its direction, how high it stands, its colour and that of the sky around it
    clouds: tuple  # their colours above and below
    land: tuple  # beyond the city: far off, near, and its lawns
    stars: int = 0


HEIGHTS = (-0.06, 0.0, 0.06, 0.14, 0.26, 0.42, 0.66, 1.0)
SKIES = {
    "hub_s1": Sky(  # a summer's morning
        ("#fbeedd", "#fdeed6", "#e6ecec", "#c2e0f4", "#93c8f2", "#64a9ea", "#4188da", "#2f6cc4"),
        (227, 0.36, "#fffbe4", "#fff0c0"),
        ("#ffffff", "#c4d2ee"),
        ("#d4dfe4", "#b9cfa8", "#9dbb74"),
    ),
    "hub_s2": Sky(  # an afternoon in autumn, when the sun is low
        ("#ffd49a", "#ffcb8c", "#ffb482", "#f89a86", "#d98aa8", "#a07cc0", "#6f70b8", "#4c5aa4"),
        (200, 0.2, "#fff6cf", "#ffe6a0"),
        ("#ffe4c8", "#d88fa8"),
        ("#f2b39a", "#d9a878", "#b09a54"),
    ),
    "hub_s3": Sky(  # a winter's evening
        ("#c9a4d8", "#bf9ad8", "#9c88d4", "#7672c4", "#545cae", "#3a4894", "#283878", "#1e2c62"),
        (150, 0.3, "#fffdf0", "#b8b4f0"),
        ("#b4b0e8", "#6468b4"),
        ("#c4b8e4", "#d4d4f0", "#e4e8f8"),
        stars=70,
    ),
}


def dome(s, look):
    sun, up_there, disc, around = look.sun
    sun, count = math.radians(sun), 24
    for (low, c0), (high, c1) in zip(zip(HEIGHTS, look.colours), list(zip(HEIGHTS, look.colours))[1:]):
        for i in range(count):
            corners, colours = [], []
            for k, up, c in ((i + 1, low, c0), (i, low, c0), (i, high, c1), (i + 1, high, c1)):
                angle, flat = 2 * math.pi * k / count, math.sqrt(max(0, 1 - up * up))
                corners.append((RADIUS * flat * math.cos(angle), RADIUS * flat * math.sin(angle), RADIUS * up))
                near = max(0, math.cos(angle - sun)) ** 3 * max(0, 1 - 1.9 * abs(up - up_there / 2))
                colours.append(mix(c, around, 0.75 * near))
            s.face(corners, colours, glow=1)
    with s.at(turned=math.degrees(sun) - 90):
        y, z = RADIUS * 0.84 * math.sqrt(1 - up_there**2), RADIUS * 0.84 * up_there
        for a, b in edges([(u, y, z + v) for u, v in circle(560, 20)]):
            s.face([(0, y, z), a, b], disc, glow=1)
        s.wall(-3600, z - 3600, 3600, z + 3600, around, "cloud", GLOW, y=y - 100, glow=1)


def clouds(s, look):
    chance, (left, high, right, low) = random.Random(3), CLOUD
    above, below = look.clouds
    for i in range(15):
        up = (0.15, 0.33, 0.21)[i % 3] + chance.uniform(-0.02, 0.03)
        size = chance.uniform(1500, 2400) * (0.5 + 1.6 * up)
        with s.at(turned=24 * i + chance.uniform(-7, 7)):
            y, z = RADIUS * 0.9 * math.sqrt(1 - up * up), RADIUS * 0.9 * up
            field = (left, high, right, low) if i % 2 else (right, high, left, low)
            top, colours = z + size * chance.uniform(0.4, 0.62), [below, below, above, above]
            s.wall(-size, z - size * 0.3, size, top, colours, "cloud", field, y=y, glow=1)


def stars(s, count):
    chance = random.Random(9)
    for _ in range(count):
        up, size = chance.uniform(0.12, 0.7), chance.uniform(16, 42)
        with s.at(turned=chance.uniform(0, 360)):
            y, z = RADIUS * 0.95 * math.sqrt(1 - up * up), RADIUS * 0.95 * up
            s.face([(-size, y, z), (0, y, z - size), (size, y, z), (0, y, z + size)], "#fffbe6", glow=1)


def towers(s, radius, high, times):
    """A ring of them."""
    count, (_, top, _, bottom) = 24, TOWERS
    for i, (a, b) in enumerate(edges(circle(radius, count))):
        left, right = ((i + k) * times / count for k in (1, 0))  # one looks at them from within
        points = [(*b, -160), (*a, -160), (*a, high), (*b, high)]
        s.face(points, "#ffffff", "towers", (left, top, right, bottom), glow=1)


def distance(s, look):
    """Around everything."""
    with s.at(0, -900, -60, part="sky"):
        dome(s, look)
        clouds(s, look)
        stars(s, look.stars)
    with s.at(0, -900, 0, part="far"):
        towers(s, 8000, 2000, 6)
    with s.at(0, -900, 0, part="land"):
        far, near, lawn = look.land
        s.lathe([(9100, -75), (6000, -74), (3600, -73)], [far, near], 20, glow=1)
        # Below the city itself nobody would see any ground.
        for x0, y0, x1, y1 in (
            (-3600, -3600, -1800, 3600),
            (-1800, -600, -1450, 3600),
            (-1450, 2200, 1450, 3600),
            (1450, 1800, 3600, 3600),
            (1450, -600, 1800, 550),
            (1800, -3600, 3600, 550),
        ):
            s.face([(x0, y0, -76), (x1, y0, -76), (x1, y1, -76), (x0, y1, -76)], lawn, glow=1)
