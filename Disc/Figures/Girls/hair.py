"""Hairstyles. Each covers the head from all sides, and has a form that lies flat where a hat sits."""
import math
from functools import partial

import numpy as np

from fields import array, ball, both, common, grown, half, rod, smooth, strand, union, without
from Girls.body import around, piece, strips
from Girls.head import SKULL
from skeleton import hang_hair

FACE = ball((0, 78.5, 11.0), (8.9, 11.6, 9.5))  # stays free
EYES = ball((0, 78.6, 13.0), (13.0, 8.4, 8.8))  # are seen from the side too
THROAT = ball((0, 73.0, 8.0), (13.5, 8.6, 8.2))


def cap(thick=1.3, nape=74):
    return without(1.0, common(0.8, grown(SKULL, thick), half((0, -1, -0.35), (0, nape, -8))), FACE, THROAT)


def fringe(parting, locks):
    """Broad locks from the parting: how far aside each ends, how low, and how thick it is."""
    shapes = []
    for x, end, thick in locks:
        z = lambda x, y: math.sqrt(max(11.2**2 - x * x - (y - 84.5) ** 2, 1)) - 0.8
        middle = parting + (x - parting) * 0.55
        shapes.append(
            strand(
                [
                    (parting, 93.4, 1.5, 1.7),
                    (middle, 92.6, z(middle, 92.6) + 0.2, thick),
                    (x * 0.95, (92.6 + end) / 2 + 0.8, z(x * 0.95, (92.6 + end) / 2 + 0.8) + 0.4, thick * 0.92),
                    (x, end, z(x, end), 0.5),
                ],
                0.8,
            )
        )
    return shapes


def hanging(x, z, *rest):
    """A lock over the round of the head, and on through more places."""
    return both(
        strand(
            [(x * 0.2, 94.2, z * 0.2 - 0.3, 1.7), (x * 0.72, 91.4, z * 0.72 - 0.2, 2.6), (x, 86, z, 3.2), *rest], 2.4
        )
    )


def long_waves():
    locks = []
    for x, z, end, wave in ((10.0, 2.4, 61, 1.0), (9.9, -3.4, 55.5, -0.9), (5.6, -8.2, 60, 0.9), (0, -9.8, 53, 0)):
        locks.append(
            hanging(
                x,
                z,
                (x * 1.07 + 0.5 * wave, 78, z - 0.2, 3.6),
                (x * 1.08 - 0.8 * wave, 70, z - 0.7, 3.6),
                (x * 1.04 + 0.8 * wave, end + 5, z - 0.9, 2.9),
                (x * 0.92 - 0.6 * wave, end - 1.5, z - 0.2, 0.7),
            )
        )
    return (
        union(0.9, cap(1.5, 70), *fringe(-3.0, ((-8.2, 84.8, 2.1), (2.2, 88.4, 2.0), (8.4, 84.8, 2.2))), *locks),
        (-17, 52, -15),
        (17, 99, 13),
        [],
    )


def buns():
    locks = []
    for x, z, end in ((9.6, 2.0, 74.5), (9.8, -3.0, 72.6), (6.2, -7.4, 71.8), (0, -8.7, 71.5)):
        locks.append(hanging(x, z, (x * 1.1, 79.5, z * 1.07, 3.3), (x * 0.92, end, z * 0.92, 1.0)))
    bun = both(ball((8.3, 97.0, -1.0), (4.6, 4.5, 4.6)))
    ties = both(rod((5.6, 92.2, -0.8), (6.3, 93.6, -0.8), 3.9))
    hair = union(
        1.8,
        cap(1.4, 71.5),
        *fringe(0, ((-7.4, 85.4, 2.0), (-2.6, 87.8, 1.9), (2.6, 87.8, 1.9), (7.4, 85.4, 2.0))),
        *locks
    )
    return (
        union(0.2, hair, bun),
        (-15, 69, -14),
        (15, 103, 13),
        [piece(ties, 60, "trim", ("j_head",), (-12, 87, -6), (12, 98, 5), 0.4)],
    )


CLOUD, ROUND = array(0, 87.3, -3.2), array(13.2, 11.8, 10.8)
CURLS = []
for i in range(60):
    y_ = 1 - 2 * (i + 0.5) / 60
    CURLS.append(
        CLOUD
        + array(math.sqrt(1 - y_ * y_) * math.cos(2.4 * i), y_, math.sqrt(1 - y_ * y_) * math.sin(2.4 * i)) * ROUND
    )


def curls():
    """A cloud of round curls behind a band."""
    across, top = array(0, -0.45, 0.89), array(0, 92.6, 4.6)
    cloud = union(0.7, ball(CLOUD, ROUND + 1.6), *(ball(curl, (4.5, 4.3, 4.5)) for curl in CURLS))
    cloud = without(1.0, common(1.5, cloud, half(across, top - across * 1.2)), ball((0, 75.0, 8.0), (9.4, 9.5, 10)))
    return (
        union(0.3, cloud, cap(0.9, 76)),
        (-19, 71, -19),
        (19, 105, 12),
        [{"made": lambda: ribbon(top, across, 1.4, 2.7), "colour": "trim"}],
    )


def curls_below():
    """What looks out below a hat: a row of curls from ear to ear."""
    ways = np.radians(np.linspace(-104, 104, 11))
    row = [
        ball((12.4 * math.sin(a), 78.6 + 1.1 * (-1) ** i, -0.6 - 11.6 * math.cos(a)), (4.7, 4.5, 4.7))
        for i, a in enumerate(ways)
    ]
    return union(0.6, *row, cap(1.6, 75)), (-19, 71, -19), (19, 98, 13), []


def ribbon(top, across, half_width, out):
    """Over the head from ear to ear: it lies in the plane that goes through a point."""
    up = np.cross(across, (1, 0, 0))
    up, middle, points = up * np.sign(up[1]), top - up / np.linalg.norm(up) * 9, []
    for side, more in ((1, -1.0), (0.6, 0), (-0.6, 0), (-1, -1.0)):
        for angle in np.radians(np.linspace(-108, 108, 19)):
            way = math.sin(angle) * array(1, 0, 0) + math.cos(angle) * up / np.linalg.norm(up)
            ray = middle + across * side * half_width + np.linspace(3, 20, 120)[:, None] * way
            points.append(ray[np.argmax(SKULL(ray) > out + more)])
    points, corners = np.array(points), strips(4, 19)[:, ::-1]
    normals = around(points, corners)
    return points, corners, normals, np.ones(len(points)), [{"j_head": 1}] * len(points)


def ponytail(high=96):
    """Its tie so high behind the head."""
    back = max(high - 88, 0) / 4 + 12.6
    tail = [
        strand(
            [
                (x * 0.2, high - 2, -9.0, 2.2),
                (x * 0.3, high - 0.4, -11.6, 2.4),
                (x * 0.9, high + 0.6, -back, 3.4),
                (x * 1.1, high - 4.5, -back - 3.0, 4.1),
                (x * 1.1, high * 0.6 + 24.4, -back - 4.0, 4.0),
                (x * 0.9 + w, high * 0.4 + 34.6, -back - 2.4, 3.1),
                (x * 0.4 - w, high * 0.3 + 35.2 + e, -back + 1.0, 0.6),
            ],
            1.0,
        )
        for x, w, e in ((2.2, 0.5, 2), (-2.2, 0.5, 0))
    ]
    side = both(strand([(8.6, 90, 1.6, 2.0), (9.9, 84, 1.0, 2.2), (9.9, 78, 1.8, 1.7), (9.3, 73, 3.0, 0.4)], 1.0))
    tie = rod((0, high - 1.1, -10.4), (0, high - 0.3, -12.0), 4.0)
    return (
        union(1.0, cap(1.8, 74.5), *fringe(4.0, ((-8.4, 84.2, 2.2), (-2.4, 86.6, 2.2), (9.0, 87.2, 1.6))), side, *tail),
        (-15, 58, -24),
        (15, 101, 13),
        [piece(tie, 60, "trim", ("j_head",), (-5, high - 7, -16), (5, high + 4, -6), 0.4)],
    )


def braids():
    """Two, before the shoulders."""
    beads = [
        ball((10.7 + 0.25 * i - 0.05 * i * i, 76.5 - 2.8 * i, 3.2 + 0.35 * i), (2.3 - 0.1 * i, 2.0, 2.2 - 0.1 * i))
        for i in range(6)
    ]
    end = rod((10.7, 60.4, 5.2), (10.5, 57.0, 5.3), 1.5, 0.5)
    ties = both(ball((10.7, 61.0, 5.2), (2.0, 1.0, 2.0)))
    locks = fringe(-3.0, ((-8.0, 83.5, 1.8), (2.4, 87.0, 1.8), (8.2, 83.5, 1.8)))
    hair = union(1.0, cap(1.2, 73.0), *locks, both(rod((9.6, 84, 2.2), (10.5, 77, 3.0), 1.6, 2.0)))
    return (
        union(0.3, hair, both(union(0.5, *beads, end))),
        (-15, 55, -13),
        (15, 98, 13),
        [piece(ties, 56, "trim", hang_hair, (-14, 58, 2), (14, 64, 9), 0.3)],
    )


def bob():
    """Straight down to the chin, with a straight fringe."""
    bell = common(
        0.9, ball((0, 81.5, -1.6), (13.4, 15.5, 12.6)), half((0, -1, 0.12), (0, 73.2, 0)), half((0, 1, 0), (0, 90, 0))
    )
    straight = common(0.5, grown(SKULL, 1.9), half((0, -1, -0.1), (0, 88.6, 9)), half((0, 0, -1), (0, 0, 3)))
    hair = without(0.7, union(1.6, cap(2.0, 73), bell), ball((0, 77.6, 12.0), (8.9, 11.4, 11.4)), THROAT)
    return union(0.4, hair, straight), (-16, 70, -16), (16, 98, 14), []


def feather(way, end, out, thick=2.0):
    """A short lock from the crown, so many degrees from the front; its tip turns out."""
    x, z = math.sin(math.radians(way)), math.cos(math.radians(way))
    rows = ((3.0, 95.0, 1.7), (8.6, 92.2, thick), (11.4, (92 + end) / 2, thick), (11.6 + out, end, 0.4))
    return strand([(r * x, y, r * z - 1.6, wide) for r, y, wide in rows], 1.0)


def pixie(layered=True):
    """Short, with a broad fringe to one side. The tips of the upper layer stand off a little."""
    upper = [feather(way, 83, 1.0, 2.6) for way in range(68, 300, 46)] if layered else []
    lower = [feather(way, 72.5 + abs(way - 180) / 45, -1.2, 2.4) for way in range(88, 280, 46)]
    locks = fringe(6.0, ((-9.8, 80.6, 2.5), (-6.0, 83.6, 2.3), (-1.6, 86.4, 2.2), (3.0, 88.6, 1.9), (9.8, 82.4, 2.2)))
    return union(0.5, cap(1.4, 74), *lower, *upper, *locks), (-17, 68, -17), (17, 102, 14), []


def pigtails():
    """Low at both sides, in curls."""
    curls = [
        ball(
            (12.4 + 1.4 * math.sin(1.9 * i), 76.5 - 3.0 * i, -1.0 + 1.5 * math.cos(1.9 * i)),
            (3.5 - 0.28 * i, 2.6, 3.4 - 0.28 * i),
        )
        for i in range(6)
    ]
    ties = both(ball((10.9, 79.4, -1.4), (2.2, 1.9, 2.4)))
    locks = fringe(0, ((-8.0, 84.2, 2.1), (-3.0, 86.8, 1.9), (3.0, 86.8, 1.9), (8.0, 84.2, 2.1)))
    return (
        union(0.3, union(1.0, cap(1.7, 75), *locks), both(union(0.9, *curls))),
        (-19, 57, -14),
        (19, 98, 13),
        [piece(ties, 56, "trim", ("j_head",), (-14, 76, -5), (14, 83, 3), 0.35)],
    )


def side_braid():
    """One thick braid over her left shoulder."""
    way = lambda t: array(9.4 + 2.2 * math.sin(2.4 * t), 77.5 - 21 * t, -3.0 + 9.5 * math.sin(1.5 * t))
    beads = [ball(way(i / 6) + (0.7 * (-1) ** i, 0, 0), (3.1 - 0.22 * i, 2.5, 2.8 - 0.2 * i)) for i in range(7)]
    end, sweep = strand([(*way(1.02), 1.9), (*(way(1.2) + (0.3, 0, 0.4)), 0.5)]), strand(
        [(-8, 78, -7, 2.6), (0, 75, -9.6, 3.0), (8, 77, -5, 3.2)], 2
    )
    tie = ball(way(1.03), (2.1, 1.1, 2.1))
    locks = fringe(-4.0, ((-9.2, 82.4, 2.0), (1.5, 87.6, 2.1), (8.8, 83.4, 2.4)))
    return (
        union(0.4, union(1.2, cap(1.7, 74), *locks, sweep), union(0.5, *beads, end)),
        (-15, 50, -15),
        (17, 98, 14),
        [piece(tie, 50, "trim", hang_hair, (5, 52, 0), (16, 60, 12), 0.3)],
    )


def bow():
    """Shoulder-long with tips that turn out, and a large bow behind the crown."""
    locks = []
    for x, z in ((10.0, 2.4), (10.0, -3.2), (6.4, -7.8), (0, -9.4)):
        locks.append(
            hanging(x, z, (x * 1.03, 77, z, 3.2), (x * 1.04, 70.5, z * 1.05, 2.7), (x * 1.42, 67.0, z * 1.4 - 1, 0.7))
        )
    ribbon = union(
        0.3, both(union(0.6, ball((4.8, 98.4, -2.4), (4.4, 3.6, 1.7)), ball((2.0, 97.2, -2.4), (2.0, 1.8, 1.5)))),
        ball((0, 97.0, -2.4), (1.8, 1.9, 1.9)),
    )
    locks += fringe(2.6, ((-8.6, 84.4, 2.1), (-2.0, 88.0, 2.0), (8.8, 85.4, 2.1)))
    return (
        union(1.8, cap(1.6, 71), *locks),
        (-18, 64, -17),
        (18, 99, 13),
        [piece(ribbon, 130, "trim", ("j_head",), (-11, 92, -6), (11, 104, 2), 0.4)],
    )


def top_knot():
    """Combed up high, with short locks before the ears."""
    knot = union(
        0.8,
        *(
            ball((3.0 * math.cos(a), 99.6 + 0.6 * math.sin(2 * a), -3.5 + 3.0 * math.sin(a)), (3.3, 3.6, 3.3))
            for a in np.arange(5) * 1.2566
        )
    )
    tie = rod((0, 94.6, -3.2), (0, 96.2, -3.4), 4.4)
    side = both(strand([(9.0, 88, 3.4, 1.5), (10.0, 81, 4.2, 1.6), (9.7, 74.5, 5.2, 0.4)], 0.8))
    locks = fringe(0.5, ((-7.8, 88.6, 2.0), (7.8, 88.6, 2.0)))
    return (
        union(0.2, union(0.8, cap(1.3, 76), *locks, side), knot),
        (-14, 71, -14),
        (14, 105, 13),
        [piece(tie, 56, "trim", ("j_head",), (-6, 89, -9), (6, 101, 3), 0.4)],
    )


STYLES = {
    style.__name__: style
    for style in (long_waves, buns, curls, ponytail, braids, bob, pixie, pigtails, side_braid, bow, top_knot)
} | {"rainbow": long_waves}
UNDER_HAT = {"ponytail": partial(ponytail, 79), "curls": curls_below, "pixie": partial(pixie, layered=False)}


def flat(p):
    """What a hat leaves: below its brim hair swells gently."""
    return SKULL(p) - 1.3 - 0.3 * np.maximum(-half((0, 1, -0.25), (0, 85.4, 0))(p), 0) ** 2


def paint_short(p, looks, whirl=1):
    """No two strands are alike, and all may come from a whirl behind the top of the head."""
    x, y, z = np.moveaxis(p, -1, 0)
    high = whirl * smooth(y, 83, 95)
    round_ = np.arctan2(x - 1.5 * high, z + 1 + 5 * high) + 0.5 * high
    return paint(p, looks, round_ + 0.16 * np.sin(3 * round_ + 1) + 0.09 * np.sin(7 * round_), (0.3, 0.4, 0.3))


def paint(p, looks, round_=None, strong=(0.55, 0.3, 0.15)):
    """Strands of unlike tones, lighter towards the tips, and the rings of light that hair has: a bright one round the
    crown and a faint one lower down, both with a ragged edge."""
    x, y, z = np.moveaxis(p, -1, 0)
    round_ = np.arctan2(x, z + 1) if round_ is None else round_
    up = (y - 83) / np.sqrt(x * x + (y - 83) ** 2 + (z + 1) ** 2 + 1e-6)
    wave = round_ + 0.05 * np.sin(y * 0.28)
    broad, narrow, fine = strong
    strands = broad * np.sin(13 * wave) + narrow * np.sin(31 * wave + 1.3) + fine * np.sin(57 * wave + 0.4)
    tips = smooth(-y, -80, -58)
    tone = 0.95 + 0.13 * strands - 0.16 * smooth(y, 92, 98)
    colour = looks["main"] * tone[..., None]
    colour = colour + (looks["shine"] - colour) * (0.30 * tips)[..., None]
    ragged = 0.06 * strands + 0.045 * np.sin(71 * wave + 2 * np.sin(5 * round_))
    crown = smooth(0.2 + ragged - np.abs(up - 0.52), 0, 0.22) * smooth(y, 82, 87)
    low = smooth(3 + 40 * ragged - np.abs(y - 71.5 - 1.8 * np.sin(3 * round_)), 0, 5)
    light = np.clip(0.85 * crown + 0.2 * low, 0, 1)
    bright = np.minimum(looks["shine"] * 1.16 + 14, 255)
    return colour + (bright - colour) * light[..., None]


def paint_curls(p, looks):
    """Each curl shines a little at its upper side."""
    away = np.min([np.linalg.norm(p - curl - (0.6, 2.2, 0.8), axis=-1) for curl in CURLS], 0)
    light = smooth(-away, -4.2, -1.2) * smooth(p[..., 1], 76, 92)
    x, _, z = np.moveaxis(p, -1, 0)
    strands = np.sin(23 * np.arctan2(x, z + 1) + 1.1 * p[..., 1])
    colour = looks["main"] + (looks["shine"] - looks["main"]) * 0.22
    colour = colour * (1 + 0.1 * strands)[..., None]
    return colour + (np.minimum(looks["shine"] * 1.16 + 14, 255) - colour) * light[..., None]


RAINBOW = array((255, 122, 150), (255, 170, 110), (255, 222, 120), (130, 218, 160), (110, 184, 245), (176, 140, 245))


def paint_rainbow(p, looks):
    """Its colours follow each other from the top down."""
    x, y, z = np.moveaxis(p, -1, 0)
    place = (96 - y + 1.2 * np.sin(9 * np.arctan2(x, z + 1))) / 7.4
    main = np.stack([np.interp(place, range(len(RAINBOW)), part) for part in RAINBOW.T], -1)
    return paint(p, looks | {"main": main, "shine": main + (255 - main) * 0.55})


PAINTS = {"curls": paint_curls, "pixie": paint_short, "bob": partial(paint_short, whirl=0),
          "rainbow": paint_rainbow}  # of all others: paint


# Where locks come over the top of the head their ends would stand out before the sky.
SMOOTH = "long_waves", "rainbow", "buns", "ponytail", "braids", "pigtails", "side_braid", "bow"
CROWN = common(1.5, ball((0, 85.8, -0.9), (12.5, 10.5, 12.3)), half((0, -1, 0.3), (0, 88.4, 2)))


def style(name, under_hat=False):
    styles = STYLES | UNDER_HAT if under_hat else STYLES
    field, low, high, more = styles[name]()
    if name in SMOOTH and not under_hat:
        field = union(0.8, field, CROWN)
    field = without(0.8, field, EYES)
    if under_hat:
        field, high = common(0.5, field, flat), (high[0], 98, high[2])
        more = [other for other in more if "field" in other and other["high"][1] < 90]
    triangles = (850 if under_hat else 1300) - sum(other.get("triangles", 110) for other in more)
    hair = piece(field, triangles, PAINTS.get(name, paint), hang_hair, low, high, 0.5, symmetric=False,
                 under=SKULL, even=3, cavity=0.3, shadow=0.5, large=1 if under_hat else 2)
    return [hair, *more]
