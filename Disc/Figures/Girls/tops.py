"""What is worn above, with the arms in it. Paints are told "main", "trim" and "third" colours."""
import numpy as np

from fields import ball, both, common, gradient, half, rod, strand, tower, union, without
from Girls.body import ARM, BODY, ELBOW, HAND, WAY, arms, hands, piece
from patterns import checks, dots, flowers, heart, painted, places, star, stripes, zigzag
from skeleton import REACH, hang

NECKLINE = ball((0, 70.6, 2.6), (5.0, 5.6, 5.6))


def shirt(loose=0.0, hem=0.0, low=45.8, high=69.0):
    """The body of a top, so much wider than a tee, and its hem too."""
    rows = [
        (43, 8.6, 6.9, -0.4),
        (46, 8.3, 6.7, -0.4),
        (51, 6.8, 5.4, 0),
        (55, 6.4, 5.2, 0.3),
        (59, 6.8, 5.5, 0.6),
        (62.5, 7.0, 5.5, 0.5),
        (66, 6.4, 4.6, -0.1),
        (69, 4.4, 3.9, -0.5),
        (72, 3, 3, -0.6),
    ]
    wide = lambda y: loose * min((72 - y) / 6, 1) + hem * max(51 - y, 0) / 5
    return common(
        0.5, tower([(y, w + wide(y), d + wide(y), z) for y, w, d, z in rows]), half((0, -1, 0), (0, low, 0)),
        half((0, 1, 0), (0, high, 0)),
    )


def sleeves(shoulder, elbow, hand, until):
    """So thick in three places, and so long: 1 reaches the elbow, 2 the hand."""
    a, b = (ARM, ELBOW) if until < 1 else (ELBOW, HAND)
    cloth = union(1.0, rod(ARM, ELBOW, shoulder, elbow), rod(ELBOW, HAND, elbow, hand))
    return both(common(0.3, cloth, half(b - a, a + (b - a) * (until % 1 or 1))))


def on_arm(p):
    """How far down the arm, as sleeves are long; below 0 on the body."""
    p = np.stack([np.abs(p[..., 0]), p[..., 1], p[..., 2]], -1)
    upper, lower = ((p - a) @ (b - a) / np.sum((b - a) ** 2) for a, b in ((ARM, ELBOW), (ELBOW, HAND)))
    return np.where(p[..., 0] > 8, np.where(lower > 0, 1 + lower, upper), -1)


JOINTS = ("j_root", "j_spine", "j_chest", "j_arm_*")


def top(shape, paint, skin, triangles=520, low=45, wide=14):
    joints = JOINTS + ("j_elbow_*",) * (wide > 14)
    size = (-wide, low - 1, -10), (wide, 72, 9)
    return [piece(shape, triangles, paint, joints, *size, 0.4, views=2, under=BODY, large=2), skin]


def tee_with(picture):
    """Its picture tells how points of the cloth are painted."""

    def paint(p, c):
        edge = (p[..., 1] < 47.2) | (NECKLINE(p) < 1.0) | (on_arm(p) > 0.5)
        return painted(c["main"], *picture(p, c), (edge, c["trim"]))

    return top(without(0.3, union(1.8, shirt(), sleeves(3.1, 3.4, 3, 0.62)), NECKLINE), paint, arms())


def tee():
    return tee_with(lambda p, c: [(star(p[..., 0], p[..., 1] - 57, 4) & (p[..., 2] > 0), c["trim"])])


def tee_rainbow():
    """Three broad bands across the chest."""
    band = lambda p, y: np.abs(p[..., 1] - y) < 1.35
    return tee_with(lambda p, c: [(band(p, 60.2), c["trim"]), (band(p, 57.5), c["third"]), (band(p, 54.8), c["white"])])


def tee_cat():
    """A cat looks at whoever looks at her."""

    def picture(p, c):
        x, y, z, _ = places(p)
        x, y, front = np.abs(x), y - 56.6, z > 0
        face = np.hypot(x / 1.15, y) < 3.5
        ears = (np.abs(x - 2.7) < 0.62 * (5.6 - y)) & (y > 1) & (y < 5.6)
        eyes = np.hypot(x - 1.5, (y - 0.4) * 0.8) < 0.62
        nose = (x < 0.6) & (np.abs(y + 0.9) < 0.35)
        return [((face | ears) & front, c["trim"]), (eyes & front, c["deep"]), (nose & front, c["third"])]

    return tee_with(picture)


# ---- Shirts that players design: the cloth takes their colour, and the print lies on the chest


def print_on(cloth, steps=8):
    """A picture of its own, a little before the cloth: points, triangles, normals and places."""
    across, down = np.meshgrid(np.linspace(0, 1, steps + 1), np.linspace(0, 1, steps + 1))
    side = 13.4
    points = np.stack([side * (across - 0.5), 63.2 - side * down, np.full(across.shape, 2.0)], -1).reshape(-1, 3)
    far = np.full(len(points), 12.0)
    for _ in range(20):
        middle = (points[:, 2] + far) / 2
        inside = cloth(np.column_stack([points[:, :2], middle])) < 0
        points[:, 2], far = np.where(inside, middle, points[:, 2]), np.where(inside, far, middle)
    normals = gradient(cloth, points, 0.4)[0]
    corners = []
    for row in range(steps):
        for a in range(row * (steps + 1), row * (steps + 1) + steps):
            b = a + steps + 1
            corners += [(a, b, b + 1), (a, b + 1, a + 1)]
    before = 0.4  # at the waist the cloth's few triangles stand out by nearly as much
    return points + normals * before, np.array(corners), normals, np.stack([across, down], -1).reshape(-1, 2)


def designed(cloth, skin, **more):
    plain = lambda p, c: painted(c["main"], (p[..., 1] < -99, c["main"]))
    return [*top(cloth, plain, skin, **more), {"print": lambda: print_on(cloth), "joints": JOINTS}]


def shirt_tee():
    return designed(without(0.3, union(1.8, shirt(), sleeves(3.1, 3.4, 3, 0.62)), NECKLINE), arms())


def shirt_tank():
    holes = (NECKLINE, ball((0, 71, -4), (3.9, 5.5, 5)), both(ball((10.6, 66.5, 0), (4.4, 5.6, 8))))
    return designed(without(0.3, shirt(-0.05, 0.2), *holes), arms(60))


def shirt_long():
    return designed(without(0.3, union(1.8, shirt(0.3, 0.2), sleeves(3.2, 2.9, 2.7, 1.93)), NECKLINE), hands(), wide=23)


def hoodie():
    ring = ((1.2, 65.2, 4.2, 1.0), (4.6, 67.6, 0.6, 1.7), (3.6, 67.3, -4.4, 2.3), (0, 65.6, -5.6, 2.9))
    hood = both(strand(ring, 1.0))
    hole = ball((0, 70.6, 0.8), (4.3, 4.9, 4.5))  # for the neck
    shape = union(0.6, union(1.8, shirt(0.7, 0.2, 45.4, 67.5), sleeves(3.2, 2.9, 2.7, 1.93)), hood)

    def paint(p, c):
        x, y, z, _ = places(p)
        string = (np.abs(np.abs(x) - 1.7) < 0.5) & (y > 60) & (y < 65) & (z > 0)
        pocket = lambda by: (np.abs(x) < 4.6 - by - 0.25 * (y - 48)) & (y > 48 + by) & (y < 53.5 - by) & (z > 0)
        edge = (y < 47.3) & (np.abs(x) < 10) | (on_arm(p) > 1.78) | pocket(0) & ~pocket(0.45)
        band = (np.abs(y - 57.2) < 1.3) & (np.abs(x) < 7.5)  # not where the sleeve pulls it along
        return painted(c["main"], (edge | (hole(p) < 0.3), c["deep"]), (string | band, c["trim"]))

    return top(without(0.3, shape, hole), paint, hands(), 640, 44, 23)


def tank():
    """Striped, with straps."""
    holes = (
        ball((0, 71.5, 2.8), (3.9, 9.0, 7)), ball((0, 71, -4), (3.9, 5.5, 5)),
        both(ball((10.6, 66.5, 0), (4.4, 5.6, 8))),
    )
    shape = without(0.3, shirt(-0.15, 0.2), *holes)

    def paint(p, c):
        _, y, *_ = places(p)
        edge = np.min([hole(p) for hole in holes], 0) < 0.7
        return painted(c["main"], (stripes(y - 45, 1.9), c["trim"]), (edge | (y < 47), c["third"]))

    return top(shape, paint, arms(60), 400)


def blouse():
    """Dotted, with puffed sleeves, a round collar and a wide hem."""
    puff = both(ball(ARM + (ELBOW - ARM) * 0.36 + (0.6, 0.3, 0), (4.3, 4.0, 4.2)))
    cuff = both(rod(ARM + (ELBOW - ARM) * 0.66, ARM + (ELBOW - ARM) * 0.76, 2.9, 2.9))
    collar = both(union(0.5, ball((2.9, 66.2, 4.0), (2.9, 1.9, 1.9)), ball((4.9, 67.8, 0), (1.7, 1.3, 3.4))))
    shape = union(0.2, union(0.9, shirt(0.1, 1.6, 44.2, 67.8), sleeves(3.0, 3.2, 3, 0.4), puff), cuff, collar)

    def paint(p, c):
        x, y, z, a = places(p)
        edge = (collar(p) < 0.15) | (on_arm(p) > 0.62)
        buttons = (np.abs(x) < 0.55) & (np.mod(y, 3.4) < 1.1) & (z > 0) & (y < 63)
        return painted(c["main"], (dots(a, y, 3.0, 0.75), c["third"]), (edge | buttons, c["trim"]))

    return top(shape, paint, arms(), 640, 43)


def varsity():
    """A jacket with a heart, and sleeves of another colour."""
    collar = both(
        strand(((0.6, 65.6, 5.4, 1.0), (4.3, 67.8, 1.2, 1.2), (3.2, 68.2, -3.6, 1.2), (0, 67.8, -4.8, 1.2)), 0.6)
    )
    shape = union(0.4, union(1.2, shirt(0.7, -0.5, 45.0, 67.6), sleeves(3.4, 3.0, 2.6, 1.95)), collar)

    def paint(p, c):
        x, y, z, _ = places(p)
        ribs = (y < 48.4) & (np.abs(x) < 10) | (on_arm(p) > 1.7) | (collar(p) < 0.2)
        lines = (np.abs(y - 46.8) < 0.5) & ribs | (np.abs(on_arm(p) - 1.84) < 0.05)
        front = (np.abs(x) < 0.3) & (z > 0) | (np.hypot(x - 1.2, np.mod(y, 3.6) - 1.8) < 0.55) & (z > 0)
        badge = heart(x - 4.2, y - 59.5, 1.9) & (z > 0) | heart(x, y - 58, 4) & (z < 0)
        sleeve = (on_arm(p) > 0) | (np.abs(x) > 13.8 - 0.1 * y) & (y > 57)  # from where a waistcoat ends
        return painted(c["main"], (sleeve, c["third"]), (ribs, c["deep"]), (lines | front | badge, c["trim"]))

    return top(shape, paint, hands(), 660, 44, 23)


def sweater():
    """Thick, with a high collar and zigzags."""
    collar = common(
        0.8, tower([(64, 6.4, 5.4, -0.3), (67, 4.9, 4.6, -0.4), (69, 4.2, 4.2, -0.5), (72, 4.4, 4.4, -0.5)]),
        half((0, 1, 0), (0, 70.6, 0)), half((0, -1, 0), (0, 66, 0)),
    )
    shape = union(0.4, union(1.8, shirt(1.1, 0.1, 44.4, 68), sleeves(3.5, 3.5, 3.2, 1.9)), collar)

    def paint(p, c):
        x, y, _, a = places(p)
        chest = np.abs(x) < 7.5  # a raised sleeve would pull it along
        rows = chest & (zigzag(a, y - 60, 2.6, 1.83) | zigzag(a, y - 51.5, 2.6, 1.83))
        ring = (np.abs(on_arm(p) - 1.5) < 0.07) & (np.abs(x) > 12)
        edge = (y < 46.6) & (np.abs(x) < 11) | (on_arm(p) > 1.72) | (collar(p) < 0.2)
        band = chest & (np.abs(y - 55.7) < 1.3)
        return painted(c["main"], (band, c["third"]), (rows | ring, c["trim"]), (edge, c["deep"]))

    return top(shape, paint, hands(), 660, 43, 23)


def knotted():
    """Checked, and tied above the waist."""
    shape = without(
        0.3, union(1.6, shirt(0.5, 0, 52.8), sleeves(3.3, 3.7, 3.4, 0.7)), ball((0, 70.6, 3.6), (3.2, 9.5, 6.0))
    )
    ends = both(union(0.4, rod((0.4, 53.6, 6.2), (3.0, 50.2, 7.0), 1.2, 1.5)))
    knot = union(0.3, ball((0, 54.0, 6.4), (1.7, 1.5, 1.3)), ends)

    def paint(p, c):
        _, y, _, a = places(p)
        one, two = checks(a, y, 1.6)
        return painted(c["third"], (one, c["main"]), (two, c["deep"]), (on_arm(p) > 0.58, c["trim"]))

    return top(union(0.3, shape, knot), paint, arms(48.2), 560, 48)


def sailor():
    """A broad collar that hangs down behind, and a bow."""
    lapels = both(strand(((0.9, 60.6, 6.0, 0.9), (3.6, 65.2, 4.4, 1.5), (5.0, 68.0, -0.4, 1.5)), 0.6))
    back = common(0.5, shirt(0.9), ball((0, 64.6, -4.9), (7.2, 6.4, 4.0)), half((0, -1, 0), (0, 59.4, 0)))
    collar = union(0.8, lapels, back)
    bow = union(
        0.2, both(union(0.5, ball((2.6, 60.2, 7.0), (2.3, 1.7, 1.0)), rod((0.6, 59, 6.9), (2.0, 55.4, 7.0), 0.7, 1.1))),
        ball((0, 60.0, 7.3), (1.0, 1.0, 1.0)),
    )
    cloth = union(1.6, shirt(0.1, 0.7), sleeves(3.1, 4.0, 3.6, 0.6))
    shape = union(0.15, without(0.3, cloth, ball((0, 69.5, 4.0), (3.4, 8.0, 5.0))), collar, bow)

    def paint(p, c):
        _, y, z, _ = places(p)
        line = (np.abs(collar(p) + 0.0) < 0.3) & (z < -3) & (np.abs(y - 60.9) < 0.45) | (np.abs(y - 47.4) < 0.5)
        return painted(
            c["main"],
            (on_arm(p) > 0.44, c["third"]),
            (collar(p) < 0.2, c["third"]),
            (line, c["main"]),
            (bow(p) < 0.2, c["trim"]),
        )

    return top(shape, paint, arms(), 660)


def sundress():
    """The upper half of a dress with flowers: bottoms.py has the lower one."""
    holes = (
        ball((0, 71, 3.4), (4.4, 8.0, 6.5)), ball((0, 71, -4), (4.4, 7.5, 5)),
        both(ball((10.6, 66.5, 0), (4.6, 5.8, 8))),
    )

    def paint(p, c):
        _, y, _, a = places(p)
        petals, middles = flowers(a, y, 4.4, 1.5)
        return painted(c["main"], (petals, c["trim"]), (middles, c["third"]), (np.abs(y - 50.3) < 0.9, c["third"]))

    return top(without(0.3, shirt(-0.1, 0, 48.6), *holes), paint, arms(58), 380, 48)


def party_dress():
    """With puffed sleeves and a large bow behind, flat enough for a coat."""
    puff = both(ball(ARM + (ELBOW - ARM) * 0.3 + (0.5, 0, 0), (4.0, 3.6, 3.9)))
    bow = union(
        0.2,
        both(union(0.4, ball((3.1, 51.6, -5.4), (3.1, 2.8, 1.2)), rod((0.8, 50, -5.8), (2.6, 46.6, -6.8), 0.9, 1.3))),
        ball((0, 51.2, -6.2), (1.3, 1.5, 1.1)),
    )
    shape = union(
        0.2,
        without(
            0.3, union(0.8, shirt(-0.1, 0, 48.6), sleeves(3.0, 3.2, 3, 0.4), puff),
            ball((0, 70.6, 3.2), (4.6, 7.0, 6.0)),
        ),
        bow,
    )

    def paint(p, c):
        x, y, z, a = places(p)
        band = np.abs(y - 50.6) < 1.3
        return painted(
            c["main"],
            (dots(a, y, 2.4, 0.4), c["third"]),
            (on_arm(p) > 0.48, c["trim"]),
            (band | (bow(p) < 0.2), c["trim"]),
        )

    return top(shape, paint, arms(61), 640, 42)


def dungarees():
    """A striped shirt, and the bib and the straps of what bottoms.py has below."""
    shape = without(0.3, union(1.8, shirt(0.1, 0, 48.4), sleeves(3.1, 3.4, 3, 0.62)), NECKLINE)

    def paint(p, c):
        x, y, z, _ = places(p)
        x = np.abs(x)
        bib = (z > 0) & (x < 4.7) & (y < 61.5) | (z < 0) & (x < 5.2 - 0.5 * (y - 51)) & (y < 59)
        strap = (np.abs(x - 3.7 + 0.16 * (y - 61) * (z < 0)) < 0.95) & (y > 57)
        heart_ = heart(p[..., 0], y - 57, 2.0) & (z > 0)
        button = (np.hypot(x - 3.6, y - 60.2) < 0.75) & (z > 0)
        seam = (z > 0) & (x < 4.7) & (np.abs(y - 60.9) < 0.3)
        cloth = (bib | strap) & (on_arm(p) < 0)
        return painted(c["third"], (stripes(y - 45, 1.6), c["white"]), (cloth, c["main"]),
                       (heart_ | button | seam, c["trim"]))

    return top(shape, paint, arms(), 560, 48)


# ---- Over other tops


def open_vest(loose, low, gap):
    """Wide enough for every top, with holes for the arms; so far open in front."""
    shoulders = both(rod(ARM - (1.6, 0, 0), ARM + (0.6, -0.6, 0), 4.3))
    neck, opening = ball((0, 71.5, 1.6), (5.4, 7.4, 7.2)), lambda p: np.maximum(np.abs(p[..., 0]) - gap, 2 - p[..., 2])
    body = common(0.4, union(1.0, shirt(loose, 0, low, 68.6), shoulders), both(half((1, -0.12, 0), (9.3, 65, 0))))
    return without(0.35, body, neck, opening)


def vest():
    """Of denim, with a star on the back."""
    shape = open_vest(2.3, 50.4, 2.2)

    def paint(p, c):
        x, y, z, _ = places(p)
        x = np.abs(x)
        seam = (np.abs(x - 2.9) < 0.28) & (z > 0) | (np.abs(y - 51.9) < 0.28) | (np.abs(y - 62.6) < 0.3) & (x < 7.6)
        pocket = (np.abs(x - 5.2) < 1.7) & (y > 58.4) & (y < 61.8) & (z > 0)
        badge = star(p[..., 0], y - 57, 3.6) & (z < 0) | (np.hypot(p[..., 0] - 5.0, y - 60.2) < 1.0) & (z > 0)
        return painted(c["main"], (pocket, c["deep"]), (seam, c["trim"]), (badge, c["third"]))

    return [piece(shape, 420, paint, ("j_spine", "j_chest", "j_arm_*"), (-14, 49, -11),
                  (14, 72, 11), 0.4, views=2, under=BODY)]


def gilet():
    """Padded, for cold days."""
    rolls = lambda p: open_vest(3.3, 47.6, 0.5)(p) - 0.35 * np.abs(np.sin((p[..., 1] - 47.6) * np.pi / 3.9))
    collar = both(strand(((1.2, 66.4, 5.6, 1.2), (5.0, 68.4, 1.2, 1.5), (3.8, 69.0, -4.0, 1.6), (0, 68.8, -5.6, 1.6)),
                         0.8))
    shape = union(0.4, rolls, collar)

    def paint(p, c):
        x, y, z, _ = places(p)
        seam = np.abs(np.mod(y - 47.6 + 1.95, 3.9) - 1.95) < 0.42
        zip_ = (np.abs(x) < 0.9) & (z > 0)
        return painted(c["main"], (seam, c["deep"]), (zip_, c["third"]), (collar(p) < 0.25, c["trim"]))

    return [piece(shape, 520, paint, ("j_root", "j_spine", "j_chest", "j_arm_*"), (-14, 46, -12),
                  (14, 73, 12), 0.4, views=2, under=BODY)]


def coat():
    """For snow, with fur at its edges, a hood and mittens. It is open, so that any top below it shows its picture."""
    wrist = ELBOW + (HAND - ELBOW) * 0.93
    puff = ball(ARM + (ELBOW - ARM) * 0.34 + (0.7, 0.4, 0), (5.6, 5.4, 5.5))
    elbow = ball(ELBOW, (4.9, 4.9, 4.9))  # sleeves below it show there when the arm bends
    arm = union(0.8, rod(ARM - (3.0, -0.8, 0), ARM, 4.9), rod(ARM, ELBOW, 4.8, 4.5),
                rod(ELBOW, wrist, 4.6, 3.9), puff, elbow)
    hood = both(strand(((1.0, 66.0, 6.0, 1.3), (5.4, 68.6, 1.6, 1.9), (4.4, 68.8, -4.6, 2.5), (0, 67.0, -7.4, 3.2)),
                       1.0))
    cuff = both(rod(wrist - (WAY * 1.2), wrist, 4.4, 4.2))
    gap = lambda p, more=0: np.maximum(np.abs(p[..., 0]) - 4.6 - more - 0.05 * (66 - p[..., 1]), 2 - p[..., 2])
    open_ = lambda shape: without(0.35, shape, gap)
    cloth = union(1.4, open_(shirt(3.3, 0.5, 45.6, 68.4)), both(common(0.3, arm, half(HAND - ELBOW, wrist))))
    # It falls over wide skirts, and reaches to the sleeves: if it were one with them, they would pull it along.
    rim, low, high = shirt(3.3, 1.5, 40), half((0, -1, 0), (0, 43.2, 0)), half((0, 1, 0), (0, 47.4, 0))
    hem = open_(common(0.7, lambda p: np.abs(rim(p)) - 0.9, high, low))

    def paint(p, c):
        x, y, z, _ = places(p)
        front = (z > 0) & (np.abs(x) < 9.5)
        fur = (gap(p, 1.5) < 0) & (y < 68)
        button = (np.hypot(np.abs(x) - 7.4, np.mod(y - 59, 3.4) - 1.7) < 0.8) & front & (y > 59) & (y < 65.8)
        # Two pale cuffs behind her back would look like something else.
        return painted(c["main"], (button, c["third"]), (fur | (hood(p) < 0.25), c["trim"]))

    thumb = rod(HAND + WAY * 2.4 + (0, 0, 1.0), HAND + WAY * 4.2 + (-0.8, 0, 2.8), 1.2, 0.95)
    mitten = both(union(0.4, rod(HAND + WAY * 0.6, HAND + WAY * 5.4, 1.9, 1.9), thumb))
    # Sleeves have no inner side where they run into the coat, and arms behind her back would look out there.
    lining = both(union(0.4, rod(ARM + (ELBOW - ARM) * 0.2, ELBOW, 4.1), rod(ELBOW, wrist, 4.1, 3.3)))
    sides = common(0.4, shirt(2.0, 0.5, 46.5, 63), both(half((-1, 0, 0), (6.4, 0, 0))))
    trunk = lambda points: hang(points, "j_root", "j_spine", "j_chest", "j_arm_*", "j_elbow_*")
    # Joints that reach only as far as her arms would draw a sleeve out to a rag where it bends.
    wide = {name: (start, end, 4.6, side) for name, (start, end, _, side) in REACH.items()}
    sleeve = lambda points: hang(points, "j_arm_*", "j_elbow_*", reach=wide)

    def joints(points):
        bends = (both(arm)(points) < 0.5) & (on_arm(points) > 0.6)
        return [low if is_low else high for is_low, low, high in zip(bends, sleeve(points), trunk(points))]

    return [
        piece(union(0.3, cloth, union(0.1, hood, cuff)), 600, paint, joints, (-25, 42, -13), (25, 73, 13),
              0.45, views=2, under=BODY, large=2),
        piece(hem, 240, "trim", JOINTS[:3], (-18, 42, -16), (18, 48, 16), 0.45, under=BODY),
        piece(mitten, 90, "third", ("j_hand_*",), (-28, 34, -5), (28, 53, 7), 0.4, under=BODY),
        piece(lining, 150, "main", ("j_arm_*", "j_elbow_*"), (-24, 44, -7), (24, 70, 7), 0.4),
        piece(sides, 90, "main", JOINTS[:3], (-16, 45, -10), (16, 66, 10), 0.4),
    ]
