"""What is worth saving for: a suit for space, a mermaid's scales, a strawberry, and things to eat on her head."""
import math

import numpy as np

from fields import array, ball, both, common, grown, half, rod, strand, tower, union, without
from Girls import feet
from Girls.body import ARM, BODY, ELBOW, arms, hands, piece
from Girls.bottoms import JOINTS as LEG_JOINTS
from Girls.bottoms import apart, skirt_of, trouser_legs, under_skirt
from Girls.costumes import fine, straps
from Girls.extras import BRIM, hat
from Girls.head import SKULL
from Girls.tops import NECKLINE, on_arm, shirt, sleeves, top
from patterns import heart, painted, places, star
from solids import disc

DARK, RED, GOLD, GREEN, BLUE = (43, 27, 77), (232, 56, 76), (255, 200, 58), (92, 184, 122), (79, 160, 232)


# ---- For space


def space_suit():
    """Padded, with a panel of buttons that do nothing yet."""
    collar = common(0.6, tower([(64, 7.2, 6.2, -0.3), (67, 6.6, 5.8, -0.4), (70, 6.2, 5.6, -0.5)]),
                    half((0, 1, 0), (0, 69.2, 0)), half((0, -1, 0), (0, 66.2, 0)))
    tanks = both(rod((3.0, 52, -5.2), (3.0, 62.5, -4.9), 2.4))  # flat enough for a coat
    shape = union(0.3, union(1.8, shirt(1.2, 0.5, 45, 67.6), sleeves(3.8, 3.7, 3.3, 1.93)), collar, tanks)

    def paint(p, c):
        x, y, z, _ = places(p)
        front, arm = z > 0, on_arm(p)
        panel = (np.abs(x) < 4.4) & (np.abs(y - 57.6) < 3.2) & front
        lamps = [(front & (np.hypot(x - at, y - 58.8) < 0.95), colour) for at, colour in
                 ((-2.7, RED), (0, GOLD), (2.7, GREEN))]
        screen = (np.abs(x) < 3.4) & (np.abs(y - 55.8) < 0.7) & front
        rings = (np.abs(arm - 0.5) < 0.07) | (np.abs(arm - 1.4) < 0.07) | (np.abs(y - 49.4) < 0.9) & (np.abs(x) < 11)
        caps = (tanks(p) < 0.2) & (np.abs(y - 57.5) > 4.2)
        return painted(c["main"], (rings | caps, c["trim"]), ((collar(p) < 0.2) | (arm > 1.78), c["third"]),
                       (panel, c["third"]), (screen, c["white"]), *lamps)

    return top(shape, paint, hands(), 720, 44, 23)


def space_legs():
    def paint(p, c):
        x, y, z, _ = places(p)
        rings = (np.abs(y - 24.5) < 1.0) | (np.abs(y - 36) < 0.8) & (np.abs(x) > 1)
        pad = (np.hypot(np.abs(x) - 4.2, (y - 19.5) / 1.25) < 2.0) & (z > 0)
        return painted(c["main"], (rings, c["trim"]), (pad | (y < 7.0), c["third"]))

    return [piece(apart(trouser_legs(5.0, 4.0, 3.9, 4.4, 0.9)), 560, paint, LEG_JOINTS, (-11, 3, -8), (11, 50, 9),
                  under=BODY)]


def space_helmet():
    """With its golden visor pushed up, discs over the ears, and an aerial."""
    dome = common(0.6, union(3, grown(SKULL, 3.0), ball((0, 91, -2), (12.6, 9.4, 12.2))), BRIM)
    visor = common(0.4, union(2, grown(SKULL, 3.9), ball((0, 91, -1.6), (13.6, 9.6, 13.2))),
                   half((0, 1, -0.35), (0, 95.6, 6)), half((0, -1, 0.25), (0, 87.4, 0)), half((0, 0, -1), (0, 0, 0.6)))
    ears = both(disc((13.4, 86.6, -1), 4.4, 1.5, (1, 0, 0)))
    aerial = union(0.2, rod((8.6, 96, -3), (11.6, 104, -4), 0.5), ball((11.8, 104.6, -4), (1.6, 1.6, 1.6)))

    def paint(p, c):
        x, y, z, _ = places(p)
        glass = (visor(p) < 0.2) & (z > 1.4)
        shine = glass & (np.abs(x + 0.9 * (y - 91) + 3) < 1.0)
        tip = np.linalg.norm(p - (11.8, 104.6, -4), axis=-1) < 1.9
        stripe = (np.abs(x) < 1.7) & (z < 1.4)
        return painted(c["main"], (stripe | tip | (np.abs(x) > 14.3), c["trim"]), (glass, GOLD),
                       (shine, (255, 244, 200)))

    pieces = hat(union(0.3, dome, visor, ears, aerial), paint, 620, (-18, 80, -17), (18, 107, 18))
    return fine([piece_ | {"symmetric": False} for piece_ in pieces])


def moon_boots():
    """Fat ones, which leave fat prints."""
    rolls = lambda p: shaft_of(p) - 0.4 * np.abs(np.sin(p[..., 1] * math.pi / 3.3))
    shaft_of = feet.shaft(14, 3.2, 3.5)
    shape = union(0.2, union(1.4, grown(feet.FOOT, 0.6), rolls), feet.sole(2.6, 0.7))

    def paint(p, c):
        x, y, z, _ = places(p)
        badge = star(z + 0.6, y - 9.0, 1.9) & (np.abs(x) > 5)
        return painted(c["main"], (np.abs(np.mod(y, 3.3) - 1.65) > 1.35, c["third"]), (badge | (y > 12.6), c["trim"]),
                       (y < 2.7, c["third"]), (np.abs(y - 1.3) < 0.4, c["trim"]))

    return [feet.shoe(feet.pair(shape, 14.4), paint, 420, 16), feet.sock(13.4, 16.6, 0.5, "white", 40)]


# ---- From the sea


def scales(a, y, gap):
    """Where their edges are, row over row."""
    row = np.floor(y / gap)
    aside = np.mod(a + gap / 2 * np.mod(row, 2), gap) - gap / 2
    return np.abs(np.hypot(aside, np.mod(y, gap) - gap) - gap * 0.56) < gap * 0.1


def shimmer(c, part):
    part = np.clip(part, 0, 1)[..., None]
    return np.array(c["main"]) * (1 - part) + np.array(c["third"]) * part


def mermaid():
    """Scales that change their colour, and a starfish on the shoulder."""
    holes = (ball((0, 71, 3.4), (4.6, 7.4, 6.5)), ball((0, 71, -4), (4.4, 7.5, 5)),
             both(ball((10.6, 66.5, 0), (4.6, 5.8, 8))))
    fish = ball((4.6, 64.4, 5.2), (2.3, 2.3, 1.2))

    def paint(p, c):
        x, y, z, a = places(p)
        edge = (np.min([hole(p) for hole in holes], 0) < 0.8) | (np.abs(y - 50.4) < 0.8)
        starfish = star(x - 4.6, y - 64.4, 2.5) & (z > 2)
        return painted(shimmer(c, (66 - y) / 60), (scales(a, y, 2.9), np.array(c["main"]) * 0.72), (edge, c["trim"]),
                       (starfish, (255, 138, 92)))

    shape = union(0.3, without(0.3, shirt(0, 0, 48.6), *holes), fish)
    return [piece_ | {"symmetric": False} if piece_["colour"] != "skin" else piece_
            for piece_ in top(shape, paint, arms(58), 480, 48)]


def mermaid_skirt():
    """Close, down to a fin that turns out over her shoes."""
    rings = [(50.5, 6.7, 5.4, 0, 0.9), (47, 8.3, 6.9, 0, 1), (38, 11.0, 9.4, 0, 1), (26, 12.4, 10.8, 0, 1),
             (18, 12.8, 11.2, 0.01, 1), (13, 15.0, 13.4, 0.03, 1), (8.5, 18.6, 17.0, 0.05, 1),
             (8.5, 17.8, 16.2, 0.05, 0.6), (13, 13.8, 12.2, 0.02, 0.5), (22, 11.4, 9.8, 0, 0.4)]

    def paint(p, c):
        x, y, z, a = places(p)
        fin = y < 17.4 + 1.6 * np.cos(a * 0.9)
        rays = np.abs(np.sin(a * 1.5)) < 0.22
        pale = np.array(c["third"]) * 0.5 + np.array(c["white"]) * 0.5
        return painted(shimmer(c, (66 - y) / 60), (scales(a * 1.5, y, 3.6), np.array(c["main"]) * 0.72), (fin, pale),
                       (fin & rays, c["third"]), (y < 9.6, c["trim"]))

    return [*under_skirt(16), skirt_of(rings, paint)]


# ---- From the garden


def seeds(a, y, gap=4.0):
    row = np.floor(y / gap)
    aside = np.mod(a + gap / 2 * np.mod(row, 2), gap) - gap / 2
    return np.hypot(aside * 1.7, np.mod(y, gap) - gap / 2) < 0.95


def leaves(a, count):
    """How far their tips reach down, from 0 to 1, all round."""
    return 1 - np.abs(np.mod(a / (2 * math.pi * 7) * count + 0.5, 1) - 0.5) * 2


def strawberry():
    """With puffed sleeves, and leaves for a collar."""
    puff = both(ball(ARM + (ELBOW - ARM) * 0.3 + (0.5, 0, 0), (4.0, 3.6, 3.9)))
    cloth = union(0.8, shirt(0, 0, 48.6), sleeves(3.0, 3.2, 3, 0.4), puff)
    shape = without(0.3, cloth, NECKLINE)

    def paint(p, c):
        x, y, z, a = places(p)
        collar = (y > 66.2 - 5.4 * leaves(a, 9)) & (np.abs(x) < 8.4)
        belt = y < 50.6
        return painted(c["main"], (seeds(a, y) & (np.abs(x) < 7.0), c["third"]),
                       (collar | belt | (on_arm(p) > 0.46), c["trim"]))

    return top(shape, paint, arms(61), 560, 48)


def strawberry_skirt():
    """Round like the berry, below its leaves."""
    rings = [(50.5, 6.7, 5.4, 0, 0.9), (47.6, 10.2, 8.8, 0, 1), (43, 14.4, 12.8, 0.015, 1), (37, 16.6, 15.0, 0.02, 1),
             (31, 15.8, 14.2, 0.025, 1), (27.4, 13.4, 11.8, 0.03, 1), (27.6, 12.4, 10.8, 0.03, 0.5),
             (40, 9.6, 8.0, 0, 0.4)]

    def paint(p, c):
        _, y, _, a = places(p)
        green = y > 47.4 - 7.5 * leaves(a, 8)
        return painted(c["main"], (seeds(a * 1.7, y, 4.6), c["third"]), (green, c["trim"]), (y < 28.4, c["trim"]))

    return [*under_skirt(), skirt_of(rings, paint)]


def berry_hat():
    """The same berry, upside down, with its stalk."""
    dome = common(0.6, union(3, grown(SKULL, 2.7), ball((0, 91.6, -2), (13.0, 9.6, 12.6))), BRIM)
    stalk = strand([(0, 99.6, -2, 1.5), (0.5, 103.0, -2.2, 1.2), (2.4, 105.4, -2.4, 1.1)], 0.5)

    def paint(p, c):
        x, y, z, _ = places(p)
        a = 7 * np.arctan2(x, z + 2)
        green = (y > 99.4 - 6.4 * leaves(a, 7)) | (stalk(p) < 0.2)
        return painted(c["main"], (seeds(a * 1.5, y, 4.4), c["third"]), (green, c["trim"]))

    return fine(hat(union(0.3, dome, stalk), paint, 460, high=(17, 108, 17)))


def snail():
    """It rides on her back, and looks over her shoulder."""
    shell = common(1.2, ball((-0.6, 58.6, -10.8), (9.8, 9.8, 5.6)), half((0, 0, 1), (0, 0, -6.6)))
    neck = strand([(6.0, 50.6, -9.4, 2.7), (11.0, 55.0, -10.0, 2.6), (14.0, 62.0, -9.6, 2.4), (15.0, 68.0, -8.0, 2.9)],
                  0.8)
    stalks = union(0.2, rod((14.0, 69, -7.6), (12.8, 75.0, -6.6), 0.75),
                   rod((16.2, 69, -7.6), (18.0, 74.6, -6.6), 0.75))
    eyes = union(0.1, *(ball(at, (1.6, 1.6, 1.6)) for at in ((12.7, 75.6, -6.5), (18.2, 75.2, -6.5))))

    def paint(p, c):
        x, y, z, _ = places(p)
        u, v = x + 0.6, y - 58.6
        spiral = np.mod(np.hypot(u, v) / 3.3 - np.arctan2(v, u) / (2 * math.pi), 1) < 0.3
        body = np.minimum(neck(p), stalks(p)) < 0.25
        look = np.min([np.linalg.norm(p - at, axis=-1) for at in ((12.9, 75.7, -5.2), (18.1, 75.3, -5.2))], 0) < 1.0
        smile = (np.abs(y - 67.2 - 0.12 * (x - 15) ** 2) < 0.4) & (np.abs(x - 15) < 1.9) & (z > -7)
        return painted(c["main"], (spiral, c["trim"]), (body, c["third"]), (eyes(p) < 0.2, c["white"]),
                       (look | body & smile, DARK))

    shape, joints = union(0.2, shell, neck, stalks, eyes), ("j_chest",)
    return [piece(shape, 620, paint, joints, (-12, 46, -18), (21, 79, -3), 0.45, views=2, large=2, symmetric=False),
            piece(straps(), 300, "third", ("j_chest", "j_spine"), (-11, 48, -9), (11, 73, 10), 0.4, under=BODY)]


# ---- Hats


def pancakes():
    """Three on a plate, with butter. The syrup runs. They lie so far back that her eyes are seen from above, too."""
    dome = common(0.6, grown(SKULL, 2.4), BRIM)
    moved = array(0, 1.8, -2.0)
    plate = ball((0, 86.6, -0.8), (16.6, 1.5, 15.8))
    cakes = [ball((x, 89.2 + 3.9 * i, z), (15.2 - 0.7 * i, 2.35, 14.8 - 0.7 * i))
             for i, (x, z) in enumerate(((0, -0.6), (0.9, -1.6), (-0.6, -0.8)))]
    butter = common(0.5, ball((0.6, 100.6, -0.4), (4.6, 2.2, 4.6)), lambda p: np.abs(p[..., 0] - 0.6) - 2.8,
                    lambda p: np.abs(p[..., 2] + 0.4) - 2.8)

    def paint(p, c):
        p = p - moved
        x, y, z, _ = places(p)
        away, way = np.hypot(x, z + 1), np.arctan2(x, z + 1)
        side = np.min([np.abs(y - 89.2 - 3.9 * i) for i in range(3)], 0) < 0.75
        runs = 98.6 - 11.0 * np.maximum(np.sin(5 * way + 0.6), 0) ** 2 * (0.6 + 0.4 * np.sin(3 * way))
        syrup = (y > runs) & (away > 9) | (y > 98.2) & (away < 12.5 + 1.2 * np.sin(5 * way + 0.6))
        return painted(c["main"], (side & (away > 11), c["trim"]), (syrup, (138, 62, 24)),
                       (butter(p) < 0.2, c["third"]), (y < 87.3, c["white"]),
                       ((y < 87.3) & (np.abs(away - 15.0) < 0.6), BLUE))

    food = union(0.25, plate, *cakes, butter)
    pieces = hat(union(0.25, dome, lambda p: food(p - moved)), paint, 680, (-20, 80, -20), (20, 106, 19))
    return fine([piece_ | {"symmetric": False} for piece_ in pieces])


def captain():
    """Turned up on three sides, with a heart that has seen much, and a feather."""
    dome = common(0.6, union(2, grown(SKULL, 2.7), ball((0, 91, -1.4), (11.6, 7.8, 11.4))), BRIM)

    def brim(p):
        x, y, z = np.moveaxis(p, -1, 0)
        away, way = np.hypot(x, z + 1), np.arctan2(x, z + 1)
        high = y - 0.12 * z
        out = 14.6 - 2.4 * np.cos(3 * way) + 0.22 * (high - 88)
        rim = 95.4 + 1.6 * np.cos(3 * way)
        wall = np.maximum.reduce([np.abs(away - out) - 0.65, high - rim, 86.4 - high])
        floor = np.maximum(np.abs(high - 87.0) - 0.65, away - out)
        return np.minimum(wall, floor)

    feather = strand([(11.6, 90, -1, 1.2), (14.6, 98, -2.4, 2.3), (14.4, 105, -6.4, 2.1), (10.4, 109.6, -11, 0.5)], 0.9)

    def paint(p, c):
        x, y, z, _ = places(p)
        away, way, high = np.hypot(x, z + 1), np.arctan2(x, z + 1), y - 0.12 * z
        edge = (high > 94.2 + 1.6 * np.cos(3 * way)) & (away > 11.5)
        front = z > 8
        face = heart(x, high - 91.0, 3.2) & front
        eyes = (np.hypot(np.abs(x) - 1.2, high - 91.6) < 0.75) & front
        return painted(c["main"], (edge, c["trim"]), (face, c["white"]), (eyes, c["main"]),
                       (feather(p) < 0.3, c["third"]))

    pieces = hat(union(0.3, dome, brim, feather), paint, 700, (-21, 80, -22), (21, 113, 19))
    return fine([piece_ | {"symmetric": False} for piece_ in pieces])


# ---- Below


def rainbow_skirt():
    """It ends in a cloud."""
    rings = [(49.5, 6.6, 5.2, 0, 0.9), (46.5, 9.2, 7.8, 0, 1), (41, 13.0, 11.4, 0.015, 1), (35, 15.8, 14.2, 0.025, 1),
             (31, 17.0, 15.4, 0.03, 1), (29.6, 18.6, 17.0, 0.07, 1), (27.6, 18.9, 17.3, 0.09, 1),
             (26.4, 17.4, 15.8, 0.08, 0.85), (28.4, 15.6, 14.0, 0.03, 0.55), (41, 9.6, 8, 0, 0.4)]
    bands = ((47.6, (255, 111, 146)), (44.4, (255, 154, 92)), (41.4, (255, 214, 92)), (38.4, (120, 208, 140)),
             (35.4, (98, 184, 240)), (32.6, (160, 138, 240)))

    def paint(p, c):
        _, y, _, a = places(p)
        cloud = y < 30.6 + 0.9 * np.abs(np.sin(a * 1.1))
        return painted(c["main"], *((y < high, colour) for high, colour in bands), (cloud, c["white"]))

    return [*under_skirt(), skirt_of(rings, paint)]


SKIRTS = mermaid_skirt, strawberry_skirt, rainbow_skirt
