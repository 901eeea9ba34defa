"""What changes her outline: wings, a cape, a bag on her back, a suit with a tail, and tall hats."""
import math

import numpy as np

from fields import ball, both, common, grown, half, rod, smooth, strand, union, without
from Girls import feet
from Girls.body import BODY, LEGS, arms, hands, piece
from Girls.bottoms import JOINTS as LEG_JOINTS
from Girls.bottoms import apart, trouser_legs
from Girls.extras import BRIM, hat
from Girls.head import SKULL
from Girls.tops import on_arm, shirt, sleeves, top
from patterns import dots, painted, places, star
from skeleton import hang, strongest

# ---- On her back


def wings():
    """A butterfly's: they stand out behind her arms and lean back."""
    c, s = math.cos(math.radians(24)), math.sin(math.radians(24))

    def flat(p):
        """Along the wing and up, and how far before it."""
        x, y, z = np.abs(p[..., 0]) - 1, p[..., 1], p[..., 2] + 7.4
        return x * c - z * s, y, x * s + z * c

    def lobe(u, v, at, radii, lean):
        u, v = u - at[0], v - at[1]
        u, v = u * math.cos(lean) + v * math.sin(lean), v * math.cos(lean) - u * math.sin(lean)
        return (np.hypot(u / radii[0], v / radii[1]) - 1) * min(radii)

    upper = lambda u, v: lobe(u, v, (12.4, 73.0), (16.4, 9.8), 0.72)
    lower = lambda u, v: lobe(u, v, (8.2, 52.6), (11.6, 7.4), -0.75)

    outline = lambda u, v: np.minimum(upper(u, v), lower(u, v))

    def field(p):
        u, v, w = flat(p)
        return np.maximum(outline(u, v), np.abs(w) - 0.6)

    def paint(p, c):
        u, v, _ = flat(p)
        deep = -outline(u, v)  # how far in from the edge
        pearls = (np.abs(deep - 1.1) < 0.55) & (np.mod(np.arctan2(v - 61, u - 4) * 11, 1) < 0.5)
        spots = (np.hypot(u - 18.5, v - 79) < 2.6) | (np.hypot(u - 12.8, v - 48) < 2.1)
        rays = (np.abs(np.sin(np.arctan2(v - 61, u) * 9)) < 0.16) & (np.hypot(u, v - 61) > 7)
        return painted(c["main"], (deep > 4.2, c["third"]), (rays, c["main"]), (spots, c["trim"]),
                       (deep < 2.1, c["deep"]), (pearls, c["white"]))

    body = rod((0, 52, -7.4), (0, 68, -7.4), 1.5, 1.9)
    return [piece(field, 460, paint, ("j_chest",), (-29, 39, -22), (29, 92, -2), 0.5, views=2, large=2),
            piece(body, 40, "deep", ("j_chest",), (-3, 49, -10), (3, 71, -5), 0.45)]


def straps():
    """Over both shoulders and back below the arms, close to every top."""
    over = shirt(2.0, 0.4, 50.6, 69.8)
    down = lambda p: np.abs(np.abs(p[..., 0]) - 4.8) - 1.15
    back = lambda p: np.maximum(np.abs(p[..., 1] - 51.8) - 1.0, 4.0 - np.abs(p[..., 0]))
    return common(0.3, over, lambda p: np.minimum(down(p), back(p)))


def backpack():
    """A cat that looks back."""
    bag = common(1.6, ball((0, 58.4, -11.2), (9.4, 10.2, 6.6)), half((0, 0, 1), (0, 0, -6.6)),
                 half((0, -1, 0), (0, 49.6, 0)))
    ears = both(strand([(4.6, 65.6, -11, 2.7), (6.0, 70.6, -11, 0.6)], 0.3))

    def paint(p, c):
        x, y, z, _ = places(p)
        side, face = np.abs(x), z < -8
        eyes = np.hypot(side - 3.3, (y - 60.6) * 0.85) < 1.2
        nose = (side < 0.95 - 0.6 * (57.9 - y)) & (y < 58.6) & (y > 57.0)
        mouth = np.abs(np.hypot(side - 1.2, y - 57.0) - 1.2) < 0.34
        cheeks = np.hypot(side - 5.6, (y - 57.4) * 1.2) < 1.3
        whiskers = (np.abs(y - 57.6 - 0.16 * (side - 5)) % 1.7 < 0.3) & (side > 7.0) & (np.abs(y - 57.8) < 2)
        inner = (np.abs(side - 5.2) < 0.3 * (70.4 - y)) & (y > 66.6)
        return painted(c["main"], (face & cheeks | inner & face, c["trim"]),
                       (face & (eyes | mouth & (y < 57) | whiskers), c["deep"]), (face & nose, c["trim"]))

    shape, joints = union(0.3, bag, ears), ("j_chest", "j_spine")
    return [piece(shape, 380, paint, joints, (-11, 47, -19), (11, 73, -5), 0.45, views=2, large=2),
            piece(straps(), 300, "third", joints, (-11, 48, -9), (11, 73, 10), 0.4, under=BODY)]


def cape():
    """With a large star. It hangs over skirts and swings with them."""

    def cloth(p):
        x, y, z = np.moveaxis(p, -1, 0)
        low = np.clip(67.5 - y, 0, 45)
        folds = 0.030 * low * np.sin(0.95 * x)
        behind = -6.6 - 0.35 * low - folds + 0.016 * x * x * (1 - low / 90)
        return np.maximum.reduce([np.abs(z - behind) * 0.85 - 0.55, np.abs(x) - 7.4 - 0.30 * low, y - 67.6, 25.4 - y])

    collar = both(strand([(1.0, 65.6, 6.6, 1.2), (5.2, 68.6, 2.4, 1.5), (5.2, 69.0, -3.2, 1.6), (2.6, 67.6, -6.4, 1.7),
                          (0, 67.2, -6.9, 1.7)], 0.8))
    clasp = ball((0, 65.2, 7.2), (1.9, 1.9, 1.2))

    def paint(p, c):
        x, y, z, _ = places(p)
        sign = star(x, y - 48, 7.0) & (z < -6)
        hem = (y < 27.4) | (np.abs(x) > 6.2 + 0.30 * (67.5 - y))
        return painted(c["main"], (hem | sign, c["trim"]), (collar(p) < 0.25, c["deep"]))

    def joints(points):
        _, y, _ = points.T
        low, left = smooth(-y, -52, -34), smooth(points[:, 0], -5, 5)
        middle = smooth(-y, -66, -50) * (1 - low)
        names = ["j_chest", "j_root", "j_skirt_back_l", "j_skirt_back_r"]
        return strongest(names, np.stack([1 - low - middle, middle + 0.45 * low, 0.55 * low * left,
                                          0.55 * low * (1 - left)], 1))

    return [piece(cloth, 420, paint, joints, (-22, 24, -26), (22, 69, 0), 0.5, views=2, large=2),
            piece(collar, 150, "deep", ("j_chest", "j_neck"), (-9, 62, -10), (9, 73, 10), 0.4, under=BODY),
            piece(clasp, 50, "trim", ("j_chest",), (-3, 62, 5), (3, 68, 10), 0.3)]


# ---- A dinosaur


def spikes(*places_, size=2.6):
    return union(0.2, *(rod((0, y, z), (0, y + up, z + back), size, 0.35) for y, z, up, back in places_))


def dino():
    """A soft suit with a light belly, and spikes down her back: dino_legs has the tail."""
    ring = ((1.2, 65.2, 4.2, 1.0), (4.6, 67.6, 0.6, 1.8), (3.8, 67.3, -4.4, 2.5), (0, 65.6, -5.6, 3.2))
    hood = both(strand(ring, 1.0))
    back = spikes((64.5, -7.4, 3.2, -4.6), (58.6, -5.2, 2.6, -5.4), (52.4, -5.6, 1.6, -5.6))
    cloth = union(1.8, shirt(0.9, 0.6, 45.0, 67.5), sleeves(3.5, 3.3, 3.0, 1.93))
    shape = union(0.2, union(0.6, cloth, hood), back)

    def paint(p, c):
        x, y, z, a = places(p)
        belly = (np.hypot(x / 5.0, (y - 53.0) / 9.6) < 1) & (z > 0)
        lines = belly & (np.mod(y, 3.2) < 0.6)
        spots = dots(a, y, 5.2, 1.05) & (z < 2) & (on_arm(p) < 0)
        return painted(c["main"], (spots | (on_arm(p) > 1.76), c["deep"]), (belly, c["third"]), (lines, c["main"]),
                       (back(p) < 0.15, c["trim"]))

    return top(shape, paint, hands(), 700, 44, 23)


def dino_legs():
    tail = strand([(0, 44.0, -4.4, 4.6), (0, 37.5, -11, 3.9), (0, 32.6, -17.5, 2.8), (0, 31.6, -23.5, 1.6),
                   (0, 34.2, -27.5, 0.5)], 1.6)
    back = spikes((45.6, -8.6, 2.8, -3.4), (40.0, -14.0, 3.4, -1.8), (35.0, -19.6, 3.2, -0.6), size=1.9)
    shape = union(0.3, union(1.6, apart(trouser_legs(5.0, 3.9, 3.9, 4.4, 0.9)), tail), back)

    def paint(p, c):
        x, y, z, _ = places(p)
        spots = dots(3.4 * np.arctan2(np.abs(x) - 4, z), y, 6.0, 1.1) & (y > 9)
        return painted(c["main"], (spots | (y < 7.0), c["deep"]), (back(p) < 0.15, c["trim"]))

    def joints(points):
        """The tail only goes with her hips, but for its end, which swings a little."""
        behind = smooth(-points[:, 2], 6.0, 9.0)
        swings = 0.3 * smooth(-points[:, 2], 12, 26)
        rest = hang(points, *LEG_JOINTS)
        result = []
        for own, part, swing in zip(rest, behind, swings):
            weights = {joint: weight * (1 - part) for joint, weight in own.items()}
            for joint, weight in (("j_root", part * (1 - swing)), ("j_skirt_back_l", part * swing / 2),
                                  ("j_skirt_back_r", part * swing / 2)):
                weights[joint] = weights.get(joint, 0) + weight
            result.append(strongest_of(weights))
        return result

    return [piece(shape, 720, paint, joints, (-11, 3, -30), (11, 50, 9), under=BODY)]


def strongest_of(weights):
    kept = dict(sorted(weights.items(), key=lambda item: -item[1])[:3])
    total = sum(kept.values())
    return {joint: weight / total for joint, weight in kept.items() if weight > 0.01 * total}


# ---- A gown, and socks


def gown():
    """With a heart-shaped neck, one broad strap and a sash: bottoms.py has its skirt."""
    neck = union(0.6, both(ball((3.0, 69.5, 4.0), (4.0, 6.6, 7.0))), ball((-5.4, 70, 0), (7.0, 7.0, 9.0)),
                 ball((0, 72, -4), (4.6, 7.2, 5)), both(ball((10.8, 66.5, 0), (4.4, 5.8, 8))))
    bow = both(union(0.4, ball((2.6, 50.8, 6.4), (2.8, 2.0, 1.2)), ball((0.5, 50.8, 6.8), (1.1, 1.2, 1.0))))
    shape = union(0.2, without(0.3, shirt(-0.1, 0, 48.6), neck), bow)

    def paint(p, c):
        x, y, z, a = places(p)
        sash = (np.abs(y - 50.6) < 1.5) | (bow(p) < 0.2)
        return painted(c["main"], (dots(a, y, 3.1, 0.4), c["third"]), (neck(p) < 0.9, c["third"]), (sash, c["trim"]))

    return top(shape, paint, arms(58), 460, 48)


def long_socks():
    """Striped, and over her knees."""
    leg = common(0.2, grown(LEGS, 0.55), half((0, 1, 0), (0, 28, 0)), half((0, -1, 0), (0, 4.6, 0)))

    def paint(p, c):
        rows = np.floor((p[..., 1] - 1) / 3.1) % 3
        return painted(c["main"], (rows == 1, c["trim"]), (rows == 2, c["third"]))

    return [feet.shoes()[0], piece(leg, 260, paint, ("j_root", "j_leg_*", "j_knee_*"), (-9, 3.5, -6), (9, 29, 6), 0.4)]


# ---- Hats


def fine(pieces):
    return [piece_ | {"large": 2} for piece_ in pieces]


def frog():
    """Its eyes stand up on top, and it smiles."""
    dome = common(0.6, union(3, grown(SKULL, 2.6), ball((0, 91, -3), (11.4, 7.6, 10.6))), BRIM)
    eyes = both(ball((6.6, 98.6, 2.2), (4.2, 4.2, 3.8)))

    def paint(p, c):
        x, y, z, _ = places(p)
        side = np.abs(x)
        white = (np.hypot(side - 6.6, y - 98.9) < 2.9) & (z > 3)
        pupil = (np.hypot(side - 6.3, y - 98.8) < 1.55) & (z > 3)
        shine = (np.hypot(x - 6.9 * np.sign(x) - 0.3, y - 99.6) < 0.6) & (z > 3)
        smile = (np.abs(y - 90.6 - 0.028 * x * x) < 0.42) & (side < 6.6) & (z > 3)
        cheeks = (np.hypot(side - 8.6, y - 92.6) < 1.4) & (z > 2)
        return painted(c["main"], (cheeks, c["trim"]), (smile, c["deep"]), (white, c["white"]),
                       (pupil, (43, 27, 77)), (shine, c["white"]))

    return fine(hat(union(0.4, dome, eyes), paint, 460, high=(17, 106, 17)))


def dino_hood():
    """For whoever wears the suit: it has teeth above her eyes, and spikes down to her neck."""
    dome = common(0.6, union(3, grown(SKULL, 2.6), ball((0, 91, -3), (11.4, 7.6, 10.6))), BRIM)
    eyes = both(ball((6.2, 95.4, 5.2), (2.7, 2.9, 2.5)))
    rows = (96.0, 3.5, 7.0, 0.5), (97.0, -3.5, 8.0, 2.0), (94.6, -10.0, 6.4, 4.6), (88.6, -13.4, 3.0, 6.0)
    back = union(0.2, *(rod((0, y, z), (0, y + up, z - behind), 2.7, 0.4) for y, z, up, behind in rows))

    def paint(p, c):
        x, y, z, a = places(p)
        side, front = np.abs(x), z > 3
        teeth = (y - 0.25 * z - 86.0 < 3.0 * np.abs(np.mod(a / 1.5, 2) - 1)) & (z > 0)
        spots = dots(a + 40, y, 6.4, 1.2) & (z < 1)
        white = (np.hypot(side - 6.2, y - 95.7) < 2.1) & (z > 5)
        pupil = (np.hypot(side - 5.9, y - 95.6) < 1.15) & (z > 5)
        nose = (np.hypot(side - 1.5, y - 92.4) < 0.55) & front
        return painted(c["main"], (spots | nose, c["deep"]), (teeth, c["white"]), (white, c["white"]),
                       (pupil, (43, 27, 77)), (back(p) < 0.2, c["trim"]))

    return fine(hat(union(0.3, dome, eyes, back), paint, 520, low=(-17, 81, -23), high=(17, 107, 17)))


def pumpkin():
    """It has ribs, a stalk, and a face that laughs above hers."""
    round_ = common(0.6, union(3, grown(SKULL, 2.6), ball((0, 91.4, -2.4), (12.8, 8.8, 12.4))), BRIM)
    ribs = lambda p: 0.7 * np.abs(np.sin(4.5 * np.arctan2(p[..., 0], p[..., 2] + 2.4)))
    dome = lambda p: round_(p) + 0.6 - ribs(p)
    stalk = strand([(0, 98.4, -2.6, 2.0), (0.4, 102.0, -2.8, 1.4), (2.2, 105.0, -3.0, 1.2)], 0.6)

    def paint(p, c):
        x, y, z, _ = places(p)
        side, front = np.abs(x), z > 2
        eyes = (np.abs(side - 4.4) < 0.62 * (97.2 - y)) & (y > 93.8)
        nose = (side < 0.6 * (93.6 - y)) & (y > 92.2)
        mouth = (np.abs(y - 89.4 - 0.034 * x * x) < 0.95) & (side < 7) & (np.abs(side - 2.6) > 0.7)
        return painted(c["main"], (ribs(p) < 0.16, c["deep"]), (front & (eyes | nose | mouth), (74, 36, 40)),
                       (stalk(p) < 0.2, c["trim"]))

    return fine(hat(union(0.3, dome, stalk), paint, 560, high=(17, 108, 17)))


def toadstool():
    """Broad, with white spots, and pale below."""
    low = half((0, -1, 0.25), (0, 88.2, 0))
    roof = common(1.2, ball((0, 88.0, -1), (17.4, 12.6, 17.4)), low)
    dome = common(0.6, grown(SKULL, 2.4), BRIM)
    spots = []
    for away, many, high, size in (0, 1, 100.4, 3.2), (9.4, 6, 97.6, 2.5), (14.6, 9, 92.8, 2.2):
        ways = away + np.arange(many) * 2 * math.pi / many
        spots += [(away * math.sin(way), high, away * math.cos(way) - 1, size) for way in ways]

    def paint(p, c):
        white = np.min([np.linalg.norm((p - spot[:3]) * (1, 0.8, 1), axis=-1) - spot[3] for spot in spots], 0) < 0
        return painted(c["main"], (white, c["white"]), (low(p) > -0.9, c["trim"]))

    return fine(hat(union(0.4, dome, roof), paint, 520, (-20, 80, -21), (20, 104, 19)))


def wizard():
    """Pointed and bent, with a broad brim and stars."""
    dome = common(0.6, grown(SKULL, 2.7), BRIM)
    cone = strand([(0, 91.5, -1.4, 11.0), (0, 99.0, -2.0, 7.4), (0.8, 106.0, -3.4, 4.6), (3.2, 111.6, -5.4, 2.6),
                   (7.6, 114.0, -7.0, 0.8)], 1.6)
    cone = common(0.4, cone, half((0, -1, 0.2), (0, 88.4, 0)))

    def brim(p):
        x, y, z = np.moveaxis(p, -1, 0)
        away, way = np.hypot(x, z + 1), np.arctan2(x, z)
        waves = 0.7 * np.sin(3 * way + 1) * smooth(away, 12, 18)
        height = 87.4 + 0.25 * z - 0.016 * np.maximum(away - 11, 0) ** 2 + waves
        return np.maximum(np.abs(y - height) - 0.55, away - 18.4)

    def paint(p, c):
        x, y, z, a = places(p)
        lean = y - 0.25 * z
        stars = star(np.mod(a * 1.1, 9) - 4.5, np.mod(y, 9) - 4.5, 2.5) & (lean > 94.5)
        ribbon = (np.abs(lean - 91.4) < 1.7) & (np.hypot(x, z + 1) < 14.5)
        return painted(c["main"], (stars | (np.hypot(x, z + 1) > 17.3), c["trim"]), (ribbon, c["third"]))

    return fine(hat(union(0.5, dome, cone, brim), paint, 620, (-20, 80, -21), (20, 117, 19)))
