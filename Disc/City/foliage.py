"""Leaves with real edges: cards that show a bunch of them, all around a darker core, and the limbs that carry them."""
import math
import random

from Pictures import BUNCHES, FLOWERS
from shapes import CORNERS, circle, edges, mix, unit

LEAFY = ("sprigs", "twigs", "blossoms")  # pictures of cards


def cross(a, b):
    return (a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0])


def card(s, centre, out, size, colour, texture, middle, chance, tilt=0.48):
    """A bunch of leaves that looks out, more or less: so some can be seen from each side at the edge of a crown. It
    takes light as a part of what lies around the middle.
    """
    looks = unit([i + tilt * chance.uniform(-1, 1) for i in out])
    aside = unit(cross((0, 0, 1) if abs(looks[2]) < 0.9 else (0, 1, 0), looks))
    up = cross(looks, aside)
    turn = chance.uniform(-0.4, 0.4)
    c, d = math.cos(turn) * size / 2, math.sin(turn) * size / 2
    aside, up = [i * c + j * d for i, j in zip(aside, up)], [j * c - i * d for i, j in zip(aside, up)]
    points = [[m + a * i + b * j for m, i, j in zip(centre, aside, up)] for a, b in CORNERS]
    away = [unit([a - b for a, b in zip(point, middle)]) for point in points]
    normals = [unit([0.3 * i + 0.7 * j for i, j in zip(looks, ways)]) for ways in away]
    colours = [colour(p) for p in points] if callable(colour) else colour
    s.face(points, colours, texture, chance.choice(BUNCHES), normals=normals, glow=0.12)


def bunches(s, balls, size, colour, texture, seed, middle=None, share=1.0, lowest=-0.75):
    """Cards all over these balls (centre, radii), but not where one lies within another."""
    chance = random.Random(seed)

    def is_hidden(point, own):
        return any(sum(((a - c) / r) ** 2 for a, c, r in zip(point, *ball)) < 0.8 for ball in balls if ball is not own)

    for ball in balls:
        centre, radii = ball
        r = sum(radii) / 3
        count = max(4, round(share * 4 * math.pi * r * r / size**2))
        turned = chance.uniform(0, 6)
        for i in range(count):
            z = 1 - 2 * (i + 0.5) / count
            flat, angle = math.sqrt(1 - z * z), 2.4 * i + turned
            out = (flat * math.cos(angle), flat * math.sin(angle), z)
            point = [c + 0.92 * r * i for c, r, i in zip(centre, radii, out)]
            if z > lowest and not is_hidden(point, ball):
                wide = size * chance.uniform(0.9, 1.25)
                card(s, point, out, wide, colour, texture, middle or centre, chance)


def limb(s, path, colour, corners=6, texture="bark"):
    """Round, along a path of (x, y, z, radius)."""
    rings = [[(x + r * a, y + r * b, z) for a, b in circle(1, corners)] for x, y, z, r in path]
    ways = [(a, b, 0) for a, b in circle(1, corners)]
    for low, high in zip(rings, rings[1:]):
        for (a, p), (b, q), (n, m) in zip(edges(low), edges(high), edges(ways)):
            s.face([a, p, q, b], colour, texture, normals=[n, m, m, n])


def ivy(s, x, low, high, seed, wide=70):
    """Climbs a wall that looks towards -y, ever thinner."""
    chance = random.Random(seed)
    count = round((high - low) / 13)
    for i in range(count):
        part = i / count
        z, out = low + (high - low) * part + 12, wide * (1 - 0.75 * part) / 2
        place = (x + 9 * math.sin(5 * part + seed) + chance.uniform(-out, out), -7 - 3 * chance.random(), z)
        colour = mix("#3f8a4c", "#a8d468", chance.random())
        card(s, place, (0, -1, 0.15), chance.uniform(36, 52), colour, "sprigs", (x, 90, z - 20), chance, tilt=0.2)


def flowers(s, x0, x1, z0, z1, y, lean=0.0, start=0.0):
    """A row of them, which looks towards -y."""
    _, high, _, low = FLOWERS
    field = (start, high, start + (x1 - x0) / (3.6 * (z1 - z0)), low)
    s.face([(x0, y, z0), (x1, y, z0), (x1, y + lean, z1), (x0, y + lean, z1)], "#ffffff", "flowers", field, glow=0.2)
