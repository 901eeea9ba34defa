"""Hats, glasses, and what is worn round neck and wrists. Below a hat lies the flat form of the hair."""
import math

import numpy as np

from fields import array, ball, both, common, grown, half, rod, strand, union
from Girls.body import HAND, WAY, piece
from Girls.head import EYE, SKULL, on_face
from Girls.tops import shirt
from patterns import checks, painted, places, stripes
from solids import disc
from solids import ring as hoop

BRIM = half((0, -1, 0.25), (0, 86.2, 0))  # all above a plane that sinks to the neck


def hat(shape, paint, triangles=420, low=(-17, 81, -19), high=(17, 104, 21)):
    return [piece(shape, triangles, paint, ("j_head",), low, high, 0.5)]


def beanie():
    dome = common(0.6, union(3, grown(SKULL, 2.6), ball((0, 92, -4), (9.5, 7.6, 9.5))), half((0, -1, 0.25), (0, 87, 0)))
    rim = common(0.9, grown(SKULL, 3.9), half((0, -1, 0.25), (0, 85.6, 0)), half((0, 1, -0.25), (0, 89.8, 0)))
    pompom = ball((0, 101.6, -5.0), (3.6, 3.4, 3.6))

    def paint(p, c):
        x, y, z, _ = places(p)
        ribs = (0.9 + 0.1 * np.sin(24 * np.arctan2(x, z)))[..., None]
        white = (y - 0.25 * z > 99.4) | (np.abs(y - 0.25 * z - 92.6) < 0.8)
        return painted(np.array(c["main"]) * ribs, (white, c["trim"]))

    return hat(union(0.2, dome, rim, pompom), paint)


def cap():
    """With a visor, and a badge before the front."""
    dome = common(0.5, union(2, grown(SKULL, 2.9), ball((0, 90.5, -1), (11.2, 7.6, 11.4))), BRIM)
    flat = half((0, 1, 0.2), (0, 89.4, 9))
    visor = common(
        0.3, ball((0, 86.5, 8.4), (10.4, 7.5, 12.0)), flat, half((0, -1, -0.2), (0, 87.9, 9)),
        half((0, 0, -1), (0, 0, 5)),
    )
    button = ball((0, 98.2, -1), (1.7, 1.1, 1.7))

    def paint(p, c):
        x, y, z, _ = places(p)
        panels = np.abs(np.mod(np.arctan2(x, z + 1) / (math.pi / 3) + 0.5, 1) - 0.5) < 0.035
        return painted(c["main"], (panels & (y > 89.5), c["deep"]))

    front = piece(visor, 90, "trim", ("j_head",), (-12, 83, 3), (12, 92, 22), 0.35)
    top = piece(button, 40, "trim", ("j_head",), (-3, 96, -4), (3, 101, 2), 0.3)
    # Sewn on: painted there, its edge would have steps.
    disc = common(0.1, grown(dome, 0.3), rod((0, 92.8, 4), (0, 92.8, 30), 2.8))
    badge = piece(disc, 80, "third", ("j_head",), (-4, 88.5, 5), (4, 97, 18), 0.22)
    return hat(dome, paint, 300) + [front, top, badge]


def earmuffs():
    """Two balls of wool on a band."""
    slab = lambda p: np.abs(p[..., 2] + 1.6) - 1.1
    band = common(0.3, grown(SKULL, 4.5), slab, half((0, -1, 0), (0, 83, 0)))
    wool = lambda p: 0.28 * np.sin(2.6 * p[..., 1]) * np.sin(2.6 * p[..., 2])
    muff = both(ball((13.6, 82.0, -1.0), (3.7, 5.2, 5.2)))
    paint = lambda p, c: painted(c["main"], ((muff(p) > 0.5), c["trim"]))
    shape = union(0.2, band, lambda p: muff(p) + wool(p))
    return [piece(shape, 300, paint, ("j_head",), (-18, 75, -8), (18, 102, 7), 0.5, under=SKULL)]


def sunhat():
    """Of straw, with a broad wavy brim and a ribbon."""
    dome = common(0.6, union(2, grown(SKULL, 2.7), ball((0, 90, -1.5), (11.2, 8.2, 11.2))), BRIM)

    def brim(p):
        x, y, z = np.moveaxis(p, -1, 0)
        away, way = np.hypot(x, z + 1), np.arctan2(x, z)
        height = (
            87.2
            + 0.25 * z
            - 0.014 * np.maximum(away - 11, 0) ** 2 * 1.6
            + 0.5 * np.sin(5 * way) * np.clip((away - 12) / 7, 0, 1)
        )
        return np.maximum(np.abs(y - height) - 0.55, away - 19.2)

    def paint(p, c):
        x, y, z, a = places(p)
        straw = (0.93 + 0.07 * np.sin(3.2 * np.hypot(x, z)) * np.sin(16 * np.arctan2(x, z)))[..., None]
        ribbon = (np.abs(y - 0.25 * z - 89.9) < 1.5) & (np.hypot(x, z + 1) < 15)
        return painted(np.array(c["main"]) * straw, (ribbon, c["trim"]), (np.hypot(x, z + 1) > 18.2, c["third"]))

    return hat(union(0.4, dome, brim), paint, 520, (-21, 80, -22), (21, 101, 20))


def beret():
    """Soft, and pulled down to one side."""
    lean = math.radians(13)
    down = np.array(((math.cos(lean), math.sin(lean), 0), (-math.sin(lean), math.cos(lean), 0), (0, 0, 1)))
    lying = lambda p: (p - (2.6, 92.0, -2.4)) @ down
    cloth = lambda p: ball((0, 0, 0), (14.8, 4.9, 14.0))(lying(p))
    dome = common(0.6, grown(SKULL, 2.3), BRIM)
    top = array(2.6, 92.0, -2.4) + down @ (0, 4.6, 0)
    stalk = rod(top, top + down @ (0.4, 2.2, 0), 0.75, 0.6)

    def paint(p, c):
        x, y, z = np.moveaxis(lying(p), -1, 0)
        one, two = checks(x, z, 3.4)
        band = p[..., 1] - 0.25 * p[..., 2] < 88.0
        return painted(c["main"], (one, c["third"]), (two, c["deep"]), (band | (y > 4.9), c["trim"]))

    return hat(union(0.3, union(1.6, cloth, dome), stalk), paint)


BEFORE = 3.4  # where bands lie, and what stands on them


def headband():
    """From ear to ear; it leans forward, so that buns have room behind it."""
    across = array(0, -0.33, 1) / math.hypot(0.33, 1)
    slab = lambda p: np.abs((p - (0, 92, BEFORE)) @ across) - 1.0
    into_hair = lambda p: SKULL(p) - 2.1 + 0.28 * np.maximum(88 - p[..., 1], 0)  # at its ends
    return common(0.3, into_hair, slab, half((0, -1, 0), (0, 81, 0)))


def cat_ears():
    ears = both(strand([(5.6, 93.6, BEFORE, 3.0), (7.2, 98.0, BEFORE, 2.1), (8.3, 102.4, BEFORE, 0.5)], 0.4))

    def paint(p, c):
        x, y, z, _ = places(p)
        inner = np.abs(np.abs(x) - 5.7 - 0.3 * (y - 94)) < 0.42 * (101.5 - y) * 0.55
        return painted(c["main"], (inner & (y > 95.6) & (z > BEFORE + 0.4), c["trim"]))

    return [piece(union(0.3, headband(), ears), 360, paint, ("j_head",), (-15, 80, -14), (15, 104, 13), 0.45,
                  under=SKULL)]


def unicorn():
    """A horn of gold between two flowers, and its ears."""
    horn = rod((0, 93, BEFORE), (0, 108.6, BEFORE + 3.4), 2.3, 0.3)
    buds = both(ball((3.0, 96.4, BEFORE + 1.4), (1.9, 1.7, 1.9)))
    ears = both(strand([(7.0, 92.6, BEFORE, 2.3), (8.4, 96.4, BEFORE, 2.0), (9.4, 100.0, BEFORE, 0.5)], 0.4))

    def paint(p, c):
        x, y, z, _ = places(p)
        groove = np.mod(0.62 * y + np.arctan2(x, z - BEFORE - 0.22 * (y - 93)) / (2 * math.pi), 1) < 0.3
        is_horn = horn(p) < 0.25
        inner = (np.abs(np.abs(x) - 7.0 - 0.3 * (y - 93)) < 0.9) & (y > 94.6) & (z > BEFORE + 0.4)
        return painted(c["main"], (inner | (buds(p) < 0.25), c["trim"]), (is_horn, c["third"]),
                       (is_horn & groove, np.array(c["third"]) * 0.8))

    return [piece(union(0.2, headband(), ears, horn, buds), 560, paint, ("j_head",), (-15, 80, -14), (15, 110, 13), 0.4,
                  under=SKULL)]


def antlers():
    """With a bell at each root."""
    beam = strand([(6.2, 93.4, BEFORE, 1.7), (8.6, 98.6, BEFORE, 1.5), (12.0, 103.0, BEFORE, 1.2),
                   (12.2, 108.4, BEFORE, 0.5)], 0.5)
    tips = union(0.4, strand([(8.4, 98.4, BEFORE, 1.3), (6.6, 104.2, BEFORE, 0.5)], 0.4),
                 strand([(11.0, 102.0, BEFORE, 1.2), (16.2, 104.4, BEFORE, 0.5)], 0.4))
    bells = both(ball((6.6, 94.6, BEFORE + 2.4), (1.8, 1.8, 1.7)))
    band = headband()

    def paint(p, c):
        return painted(c["main"], (band(p) < 0.15, c["trim"]), (bells(p) < 0.2, c["third"]))

    shape = union(0.2, band, both(union(0.4, beam, tips)), bells)
    return [piece(shape, 560, paint, ("j_head",), (-19, 80, -14), (19, 110, 13), 0.4, under=SKULL)]


def wreath(away=2.2):
    """Flowers in three colours, all round the head, and on the thickest locks."""
    count = 13
    angles = 2 * math.pi * np.arange(count) / count
    ways = np.stack([np.sin(angles), 0 * angles, np.cos(angles)], -1)
    middle, far = array(0, 92, -0.8), np.linspace(4, 18, 141)
    points = []
    for way in ways:
        ray = middle + far[:, None] * (way + (0, 0.25 * way[2], 0))
        points.append(ray[np.argmax(SKULL(ray) > away)])
    points = np.array(points)

    def paint(p, c):
        away = np.linalg.norm(p[..., None, :] - points, axis=-1)
        nearest, near = away.argmin(-1), away.min(-1)
        out = np.einsum("...i,...i", p - points[nearest], ways[nearest])
        heart = np.sqrt(np.maximum(near**2 - out**2, 0)) < 1.05
        colours = [(nearest % 3 == i, c[name]) for i, name in enumerate(("main", "trim", "third"))]
        return painted(c["main"], *colours, (heart & (out > 0.3), c["white"]))

    shape = union(0.25, *(ball(point, (2.75, 2.6, 2.75)) for point in points))
    return [piece(shape, 560, paint, ("j_head",), (-17, 82, -17), (17, 98, 17), 0.45, symmetric=False, under=SKULL)]


def crown():
    """Small and golden, on top of the head."""
    middle, radius = array(0, 0, -1.6), 6.6

    def field(p):
        q = p - middle
        away, way = np.hypot(q[..., 0], q[..., 2]), np.arctan2(q[..., 0], q[..., 2])
        tips = np.abs(np.mod(way / (2 * math.pi) * 7 + 0.5, 1) - 0.5) * 2  # 0 at the points
        lean = radius + 0.14 * (q[..., 1] - 94)
        return np.maximum.reduce([np.abs(away - lean) - 0.55, q[..., 1] - (101.4 - 4.4 * tips), 92.2 - q[..., 1]])

    def paint(p, c):
        _, y, _, _ = places(p)
        q = p - middle
        gems = np.mod(np.arctan2(q[..., 0], q[..., 2]) / (2 * math.pi) * 7 + 0.5, 1) - 0.5
        gem = np.hypot(gems * 6.0, y - 97.0) < 0.8
        return painted(c["main"], (gem, c["trim"]), (np.abs(y - 94.9) < 0.45, c["third"]))

    return [piece(field, 420, paint, ("j_head",), (-10, 91, -12), (10, 103, 9), 0.35, symmetric=False)]


# ---- Glasses and necklaces


def ring(middle, aside, up, radii, thick):
    """Lies in the plane of two directions."""
    aside, up = array(*aside), array(*up)
    out = np.cross(aside, up)

    def field(p):
        q = p - middle
        u, v, w = q @ aside / radii[0], q @ up / radii[1], q @ out
        away = np.hypot(u, v)
        return np.hypot((away - 1) * min(radii), w) - thick

    return field


def glasses():
    """Large round ones."""
    eye = on_face(EYE[0], EYE[1], 1.6)
    lens = ring(eye, (0.955, 0, -0.297), (0, 1, 0), (4.5, 4.3), 0.42)
    side = rod(eye + (4.2, 0.8, -1.4), (11.6, 84.0, -1.0), 0.4)
    bridge = rod((0, 83.6, eye[2] + 1.1), eye + (-4.1, 0.4, 1.1), 0.42)
    return [piece(both(union(0.2, lens, side, bridge)), 420, "main", ("j_head",), (-13, 77, -3), (13, 90, 15), 0.26)]


def lenses(outline):
    """Flat ones before her eyes, as an outline tells it aside and up: below 0 it is inside."""
    eye = on_face(EYE[0], EYE[1], 2.0)
    aside, out = array(0.955, 0, -0.297), array(0.297, 0, 0.955)

    def flat(p):
        q = np.stack([np.abs(p[..., 0]), p[..., 1], p[..., 2]], -1) - eye
        return outline(q @ aside, q[..., 1]), q @ out

    lens = lambda p: np.maximum(flat(p)[0], np.abs(flat(p)[1]) - 0.5)
    side = rod(eye + (3.8, 1.2, -1.2), (11.8, 84.0, -1.0), 0.45)
    bridge = rod((0, 83.4, eye[2] + 1.0), eye + (-3.6, 0.3, 1.0), 0.5)

    def paint(p, c):
        inside = flat(p)[0] < -0.75
        shine = np.abs(flat(p)[0] + 1.7) < 0.35
        return painted(c["main"], (inside, c["trim"]), (inside & shine & (p[..., 1] > eye[1] + 1), c["third"]))

    return [piece(union(0.15, lens, both(side), both(bridge)), 420, paint, ("j_head",),
                  (-13, 76, -3), (13, 91, 15), 0.26)]


def cat_eyes():
    """Dark glasses that sweep up."""
    return lenses(lambda u, v: (np.hypot(u / 5.0, (v - 0.16 * u - 0.05 * np.maximum(u, 0) ** 1.6) / 3.5) - 1) * 3.5)


def hearts():
    def outline(u, v):
        u = np.abs(u)
        tip = np.clip(((u - 1.5) * -1.5 + (v - 0.6) * -4.4) / (1.5**2 + 4.4**2), 0, 1)
        return np.minimum(np.hypot(u - 2.1, v - 1.2) - 2.5,
                          np.hypot(u - 1.5 + 1.5 * tip, v - 0.6 + 4.4 * tip) - 2.4 + 2.0 * tip)

    return lenses(outline)


def scarf():
    """Thick and striped, with one end before her."""
    turn = [(0.2, 66.2, 6.0, 2.0), (4.8, 67.8, 3.0, 2.1), (6.0, 69.4, -1.2, 2.1),
            (4.0, 70.8, -4.4, 2.0), (0, 71.2, -5.4, 2.0)]  # above the hood of a coat
    end = strand([(2.0, 66.0, 6.6, 1.8), (3.2, 61.0, 7.6, 2.0), (3.6, 54.6, 7.7, 2.1)], 0.6)
    end = common(0.4, end, half((0, -1, 0), (0, 53.6, 0)))

    def paint(p, c):
        x, y, z, a = places(p)
        falls = (y < 64.6) & (z > 4)
        rows = np.where(falls, stripes(y - 53.6, 2.1), stripes(a * 1.2 + 50, 2.6))
        return painted(c["main"], (rows, c["trim"]), (falls & (y < 55.4), c["third"]))

    return [piece(union(0.4, both(strand(turn, 0.8)), end), 480, paint, ("j_chest", "j_neck"), (-10, 52, -10),
                  (10, 73, 12), 0.4, symmetric=False)]


# ---- Round the wrists, below all sleeves


def wrist(out):
    """So far down from her left hand's joint."""
    return HAND + WAY * out


def bangles():
    """Three, in three colours."""
    hoops = [hoop(wrist(0.1 + 1.15 * i), 1.9, 0.5, WAY) for i in range(3)]
    return [piece(field, 90, colour, ("j_hand_l",), (15, 40, -4), (24, 51, 5), 0.2, symmetric=False)
            for field, colour in zip(hoops, ("main", "trim", "third"))]


def watch():
    """A large round one, on her right."""
    out = array(-WAY[1], WAY[0], 0) / math.hypot(WAY[0], WAY[1])
    other = lambda field: lambda p: field(p * (-1, 1, 1))
    band = other(hoop(wrist(0.9), 1.85, 0.45, WAY))
    case = other(disc(wrist(0.9) + out * 2.0, 1.9, 0.45, out))
    dial = other(disc(wrist(0.9) + out * 2.4, 1.35, 0.3, out))
    return [piece(field, triangles, colour, ("j_hand_r",), (-25, 40, -4), (-15, 51, 5), 0.2, symmetric=False)
            for field, triangles, colour in ((band, 90, "trim"), (case, 80, "main"), (dial, 40, "third"))]


def necklace():
    """Beads, and a heart before the top. In front they lie on the thickest cloth that is closed there, and above the edge
    of a gown."""
    count, beads, out = 15, [], np.linspace(0, 8, 161)[:, None] * (0, 0, 1)
    for i in range(count):
        a = 2 * math.pi * (i + 0.5) / count
        down = (1 + math.cos(a)) / 2
        place = array(5.9 * math.sin(a) * (1 - 0.12 * down), 67.4 - 3.4 * down, -0.9 + 4.4 * math.cos(a) + 2.6 * down)
        if down > 0.6:
            place = (place + out)[np.argmax(shirt(0.9)(place + out) > 0.2)]
        beads.append(ball(place, (0.95,) * 3))
    heart = union(0.4, both(ball((0.85, 62.3, 7.6), (1.25, 1.2, 0.8))), rod((0, 61.8, 7.6), (0, 60.2, 7.6), 0.9, 0.3))
    return [
        piece(union(0.1, *beads), 300, "main", ("j_chest",), (-8, 60, -7), (8, 70, 10), 0.3),
        piece(heart, 60, "trim", ("j_chest",), (-3, 58, 5), (3, 64.5, 10), 0.25),
    ]
