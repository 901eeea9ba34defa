"""What is worn below, with what is seen of the legs in it."""
import math

import numpy as np

from fields import both, common, grown, half, rod, smooth, tower, union, without
from Girls.body import ANKLE, BODY, KNEE, LEG, LEGS, TRUNK, around, bare_legs, piece, strips
from patterns import checks, dots, flower, flowers, heart, painted, places, star
from skeleton import hang_skirt

JOINTS = ("j_root", "j_spine", "j_leg_*", "j_knee_*")


def trouser_legs(hip, knee, ankle, low, seat=0.2, high=49):
    """So thick in three places, and down to a height."""
    shape = both(union(1.0, rod(LEG + (0, -4, 0), KNEE, hip, knee), rod(KNEE, ANKLE + (0, 1, 0), knee - 0.1, ankle)))
    top = common(0.5, grown(TRUNK, seat), half((0, 1, 0), (0, high - 0.5, 0)))
    return common(0.4, union(1.6, shape, top), half((0, -1, 0), (0, low, 0)), half((0, 1, 0), (0, high, 0)))


def apart(legs):
    """Wide ones, or else cloth hangs between her steps."""
    return without(0.3, legs, lambda p: np.maximum(np.abs(p[..., 0]) - 0.6, p[..., 1] - 36))


def trousers():
    def paint(p, c):
        _, y, *_ = places(p)
        return painted(c["main"], ((y < 5.6) | (y > 47.2), c["trim"]))

    return [piece(trouser_legs(4.6, 3.15, 3.7, 3.4), 560, paint, JOINTS, (-11, 2, -8), (11, 50, 8), under=BODY)]


def jeans():
    """With patches, pockets and a light hem."""

    def paint(p, c):
        x, y, z, _ = places(p)
        patch = (np.abs(x - 4.2) < 1.9) & (np.abs(y - 25.5) < 2.2) & (z > 0)
        badge = heart(x + 4.2, y - 33, 1.8) & (z > 0)
        pocket = (np.abs(np.abs(x) - 4.2) < 2.3) & (y > 39.4) & (y < 44.2) & (z < 0)
        seam = (np.abs((np.abs(x) - 4) / (2.9 + 0.045 * y) - 0.8) < 0.07) | (np.abs(x) < 0.3) & (y > 41) & (z > 0)
        return painted(c["main"], (pocket, c["deep"]), (patch | badge, c["third"]),
                       (seam | (y < 6.0) | (y > 47.4), c["trim"]))

    return [piece(trouser_legs(4.6, 3.2, 3.6, 3.4), 560, paint, JOINTS, (-11, 2, -8), (11, 50, 8), views=2, under=BODY)]


def joggers():
    """Wide, with stripes down the sides and tight ends."""
    ends = both(common(0.3, rod(KNEE, ANKLE + (0, 1, 0), 3.0, 2.5), half((0, 1, 0), (0, 9.0, 0)),
                       half((0, -1, 0), (0, 6.6, 0))))
    shape = union(0.3, apart(trouser_legs(4.9, 3.9, 3.4, 8.4, 0.4)), ends)

    def paint(p, c):
        x, y, z, _ = places(p)
        out = (np.abs(x) - 4) / (3.1 + 0.045 * y)  # 1 at the outside of a leg
        stripe = (out > 0.62) & (out < 0.88)
        string = (np.abs(np.abs(x) - 0.9) < 0.35) & (y > 43.5) & (y < 47.2) & (z > 0)
        return painted(c["main"], (stripe | string, c["trim"]), ((y < 8.7) | (y > 47.2), c["third"]))

    bare = common(0.1, LEGS, half((0, 1, 0), (0, 7.4, 0)), half((0, -1, 0), (0, 5.6, 0)))
    ankles = piece(bare, 40, "skin", ("j_knee_*",), (-9, 4, -6), (9, 9, 6), 0.35)
    return [piece(shape, 560, paint, JOINTS, (-11, 5, -8), (11, 50, 8), views=2, under=BODY), ankles]


def dungarees_legs():
    """Up over the waist, so that it is one with the bib."""
    waist = common(
        0.3, tower([(43, 8.1, 6.6, -0.4), (47, 8.2, 6.6, -0.4), (50, 7.6, 6.1, -0.1), (54, 6.9, 5.7, 0.2)]),
        half((0, 1, 0), (0, 51.6, 0)), half((0, -1, 0), (0, 45, 0)),
    )
    shape = union(0.8, trouser_legs(4.8, 3.5, 3.8, 6.4), waist)

    def paint(p, c):
        x, y, z, _ = places(p)
        pocket = (np.abs(np.abs(x) - 4.4) < 2.2) & (y > 39.4) & (y < 44.0) & (z < 0)
        button = np.hypot(z - 0.2, np.mod(y, 2.6) - 1.3) < 0.6
        return painted(
            c["main"], (pocket, c["deep"]), (button & (np.abs(x) > 6) & (y > 45), c["trim"]), (y < 8.6, c["third"])
        )

    ankles = bare_legs(9.5, 60)
    return [piece(shape, 580, paint, JOINTS, (-11, 5, -8), (11, 53, 8), under=BODY), ankles]


def shorts():
    """Turned up, with pockets."""
    cuffs = both(common(0.3, rod(LEG, KNEE, 5.4, 5.4), half((0, -1, 0), (0, 32.2, 0)), half((0, 1, 0), (0, 35.2, 0))))
    gap = both(half((1, 0.24, 0), (0, 39.5, 0)))  # or else it is a skirt
    shape = without(0.2, union(0.2, trouser_legs(4.9, 4.9, 4.9, 32.4, 0.35), cuffs), gap)

    def paint(p, c):
        x, y, z, _ = places(p)
        pocket = lambda by: (np.abs(np.abs(x) - 4.2) < 2.4 - by) & (y > 39.2 + by) & (y < 44.5 - by) & (z < 0)
        seam = (
            pocket(0) & ~pocket(0.45) | (np.abs(x) < 0.3) & (y > 40) & (z > 0)
            | (np.abs(np.abs(x) - y / 2 + 17.5) < 0.35) & (y > 43) & (z > 0)
        )
        return painted(c["main"], (cuffs(p) < 0.15, c["third"]), (seam | (y > 47.4), c["trim"]))

    return [piece(shape, 330, paint, JOINTS, (-11, 31, -8), (11, 50, 8), under=BODY), bare_legs(33.6)]


def leggings(sign=lambda a, b: star(a, b, 1.7)):
    """Close, with stars, and a short skirt of another colour over them."""
    shape = trouser_legs(4.25, 2.75, 1.85, 7.5, 0.15)

    def paint(p, c):
        x, y, z, _ = places(p)
        round_leg = 3.2 * np.arctan2(np.abs(x) - 4, z) + 2.5 * np.floor(y / 5)
        signs = sign(np.mod(round_leg, 5) - 2.5, np.mod(y, 5) - 2.5)
        return painted(c["main"], (signs | (y < 8.9), c["trim"]))

    rings = [(49, 6.7, 5.3, 0, 0.85), (46, 8.0, 6.5, 0, 1), (42, 9.7, 8.2, 0.02, 1), (37.6, 11.2, 9.8, 0.04, 1),
             (37.6, 10.6, 9.2, 0.04, 0.55), (43, 8.6, 7.0, 0, 0.4)]
    bare = common(0.1, LEGS, half((0, 1, 0), (0, 8.2, 0)), half((0, -1, 0), (0, 5.6, 0)))
    ankles = piece(bare, 40, "skin", ("j_knee_*",), (-9, 4, -6), (9, 9, 6), 0.35)
    return [piece(shape, 480, paint, JOINTS, (-11, 5, -8), (11, 50, 8), under=BODY), skirt_of(rings, "third"), ankles]


def moon_leggings():
    """The same with moons: stars would look as if they were for the stage."""
    return leggings(lambda a, b: (np.hypot(a, b) < 1.7) & (np.hypot(a - 0.9, b - 0.4) > 1.35))


def flares():
    """Wide below, with a flower on one leg."""
    bells = both(rod(KNEE + (0, -4, 0), ANKLE + (0.4, -0.5, 0.8), 2.9, 5.6))
    between = common(0.2, half((1, 0, 0), (0.6, 0, 0)), half((-1, 0, 0), (-0.6, 0, 0)), half((0, 1, 0), (0, 30, 0)))
    shape = common(0.4, union(1.2, trouser_legs(4.5, 2.9, 3.0, 2.0), bells), half((0, -1, 0), (0, 2.0, 0)))
    shape = without(0.3, shape, between)  # or else a sheet hangs between her feet

    def paint(p, c):
        x, y, z, _ = places(p)
        petals, middle = flower(x - 4.6, y - 12.5, 3.4)
        hem = (y < 4.4) | (y > 47.3)
        return painted(c["main"], (petals & (z > 0) | hem, c["trim"]), (middle & (z > 0), c["third"]))

    return [piece(shape, 600, paint, JOINTS, (-12, 1, -8), (12, 50, 10), under=BODY)]


# ---- Skirts


def skirt_of(rings, colour):
    """Rings from the waist to the hem, and up again inside: height, half width, half depth, folds, light."""
    points, light, count = [], [], 28
    for y, wide, deep, wave, bright in rings:
        for s in range(count):
            fold, a = 1 + wave * (1 if s % 2 else -1), 2 * math.pi * s / count
            points.append((wide * fold * math.cos(a), y, deep * fold * math.sin(a) - 0.4))
            light.append(bright * (1 if s % 2 or not wave else 0.82))
    points, corners = np.array(points), strips(len(rings), count, True)
    sheet = points, corners, around(points, corners), np.array(light), hang_skirt(points)
    hem = min(range(len(rings)), key=lambda i: rings[i][0])
    outside = rings[hem::-1]
    field = tower([(y, wide, deep, -0.4) for y, wide, deep, *_ in outside])
    low = outside[0][0]
    wide = max(17, *(ring[1] for ring in rings))  # what lies outside of the picture has no colour
    size = {"low": (-wide, low, 1 - wide), "high": (wide, 51, wide - 1)}
    painted_so = {"field": field, "large": 2} | size if callable(colour) else {}
    return {"made": lambda: sheet, "colour": colour} | painted_so


def under_skirt(high=35.5):
    """Legs, and short trousers."""
    pants = common(
        0.3, union(1.2, grown(TRUNK, 0.25), grown(LEGS, 0.45)), half((0, -1, 0), (0, 34.0, 0)),
        half((0, 1, 0), (0, 44, 0)),
    )
    return [bare_legs(high), piece(pants, 80, "deep", ("j_root", "j_leg_*"), (-9, 32, -8), (9, 47, 7))]


PLEATS = [(49, 6.6, 5.2, 0, 0.85), (46, 7.9, 6.3, 0, 1), (41.5, 10.0, 8.3, 0.035, 1), (36.5, 12.0, 10.2, 0.055, 1),
          (31, 13.8, 12.0, 0.065, 1), (31.0, 13.3, 11.5, 0.065, 0.55), (41, 8.6, 6.9, 0, 0.4)]


def kilt():
    """Checked, with a white hem."""

    def paint(p, c):
        _, y, _, a = places(p)
        one, two = checks(a, y, 2.2)
        thin = np.mod(a + 1.1, 4.4) < 0.5
        return painted(c["main"], (one, c["deep"]), (two, c["third"]), (thin | (y < 32.2), c["trim"]))

    return [*under_skirt(), skirt_of(PLEATS, paint)]


def tiers():
    """Long, in three steps of another colour each."""
    rings = [(49, 6.6, 5.2, 0, 0.85), (45.5, 8.2, 6.6, 0, 1), (39.6, 10.8, 9.2, 0.03, 1), (39.2, 9.8, 8.2, 0, 0.7),
             (31.4, 13.2, 11.6, 0.035, 1), (31.0, 12.7, 11.1, 0, 0.7), (22.5, 15.6, 14.0, 0.04, 1),
             (22.5, 15.0, 13.4, 0.04, 0.55), (34, 9.4, 7.8, 0, 0.4)]

    def paint(p, c):
        _, y, _, a = places(p)
        lace = (np.abs(y - 23.2) < 0.8) | (np.abs(y - 32.2) < 0.7) | (np.abs(y - 40.4) < 0.7)
        return painted(c["main"], (y < 39.4, c["trim"]), (y < 31.2, c["third"]), (lace, c["white"]))

    return [*under_skirt(28), skirt_of(rings, paint)]


def sundress_skirt():
    rings = [(51, 6.7, 5.4, 0, 0.9), (47, 8.2, 6.9, 0, 1), (41, 11.2, 9.6, 0.03, 1), (35, 13.8, 12.2, 0.045, 1),
             (28.5, 16.0, 14.4, 0.055, 1), (28.5, 15.4, 13.8, 0.055, 0.55), (40, 8.8, 7.2, 0, 0.4)]

    def paint(p, c):
        _, y, _, a = places(p)
        petals, middles = flowers(a * 1.4, y, 5.6, 2.0)
        return painted(c["main"], (petals, c["trim"]), (middles | (y < 29.8), c["third"]))

    return [*under_skirt(33), skirt_of(rings, paint)]


def party_skirt():
    """Like a bell, with a second one below."""
    rings = [(50.5, 6.6, 5.3, 0, 0.9), (47.5, 9.6, 8.2, 0, 1), (43, 13.4, 11.8, 0.03, 1), (38, 15.4, 13.8, 0.04, 1),
             (35, 15.6, 14.0, 0.05, 1), (34.8, 14.6, 13.0, 0.05, 0.75), (31, 16.2, 14.6, 0.07, 1),
             (31, 15.4, 13.8, 0.07, 0.55), (42, 10.6, 9, 0, 0.4)]

    def paint(p, c):
        _, y, _, a = places(p)
        return painted(
            c["main"],
            (dots(a * 1.6, y, 2.8, 0.5), c["third"]),
            (y < 34.9, c["trim"]),
            (np.abs(y - 35.5) < 0.6, c["third"]),
        )

    return [*under_skirt(), skirt_of(rings, paint)]


def tutu():
    """Three clouds of tulle, paler towards their ruffled edges."""
    rings = [(49.5, 6.6, 5.2, 0, 0.9), (47.2, 9.6, 8.2, 0.03, 1), (43.6, 12.6, 11.2, 0.07, 1),
             (41.4, 13.6, 12.2, 0.11, 1),
             (41.2, 12.2, 10.8, 0.06, 0.8), (37.6, 15.0, 13.6, 0.11, 1), (36.6, 15.3, 13.9, 0.15, 1),
             (36.4, 13.8, 12.4, 0.08, 0.78), (33.0, 15.9, 14.5, 0.14, 1), (32.0, 16.1, 14.7, 0.19, 1),
             (32.0, 14.8, 13.4, 0.15, 0.6), (42.5, 9.0, 7.4, 0, 0.4)]
    edges = (41.3, 36.5, 32.0)

    def paint(p, c):
        _, y, _, a = places(p)
        above = np.min([np.where(y > edge - 0.1, y - edge, 9) for edge in edges], 0)  # the edge of its own layer
        tulle = lambda thin: np.array(c["main"]) * (1 - thin) + np.array(c["white"]) * thin
        glitter = dots(a * 2, y * 1.3, 3.4, 0.42)
        return painted(
            c["main"],
            (above < 3.6, tulle(0.3)),
            (above < 2.2, tulle(0.6)),
            ((above < 1.0) | glitter, c["white"]),
            (y > 47.6, c["trim"]),
        )

    return [*under_skirt(), skirt_of(rings, paint)]


def gown_skirt():
    """Down to her ankles, from one colour into another, with stars."""
    rings = [(50.5, 6.6, 5.3, 0, 0.9), (47, 8.4, 7.0, 0, 1), (38, 11.6, 10.0, 0.02, 1), (24, 14.4, 12.8, 0.035, 1),
             (9.5, 16.4, 15.0, 0.05, 1), (9.5, 15.8, 14.4, 0.05, 0.55), (30, 11.0, 9.6, 0, 0.4)]

    def paint(p, c):
        _, y, _, a = places(p)
        down = smooth(-y, -44, -14)[..., None]
        cloth = np.array(c["main"]) * (1 - down) + np.array(c["trim"]) * down
        stars = star(np.mod(a * 1.5, 8) - 4, np.mod(y + 3 * np.floor(a * 1.5 / 8), 9) - 4.5, 1.9) & (y < 40)
        return painted(cloth, (stars | dots(a * 1.5, y, 4.1, 0.4) | (y < 10.8), c["third"]))

    return [*under_skirt(16), skirt_of(rings, paint)]


SKIRTS = (kilt, tiers, sundress_skirt, party_skirt, tutu, gown_skirt)
