"""Shoes and skates. The foot stands as high in skates as in shoes: there is nothing of it inside."""
import numpy as np

from fields import ball, both, common, grown, half, rod, union, without
from Girls.body import ANKLE, KNEE, piece
from patterns import dots, painted, places, star
from skeleton import hang, hang_shaft

JOINTS = ("j_ankle_*", "j_leg_l4_balloffoot", "j_leg_r4_balloffoot")
FOOT = union(
    1.5, ball(ANKLE + (0.1, -2.2, -0.4), (2.35, 2.4, 2.6)), ball(ANKLE + (0.3, -2.9, 4.2), (2.5, 2.0, 3.4)),
    rod(ANKLE + (0, -1.5, 0), ANKLE + (0, 0.2, -0.1), 2.2, 2.25),
)


def sole(high=1.5, wide=0.0):
    low = union(
        1.8, ball(ANKLE + (0.1, -3.4, -0.5), (2.75 + wide, 3, 3.0 + wide)),
        ball(ANKLE + (0.3, -3.4, 4.2), (2.95 + wide, 3, 4.0 + wide)),
    )
    return common(0.35, low, half((0, 1, 0), (0, high, 0)))


def pair(shape, high=5.4):
    return both(common(0.3, shape, half((0, -1, 0), (0, 0, 0)), half((0, 1, 0), (0, high, 0))))


def shaft(to, below=1.9, above=2.5):
    return rod(ANKLE + (0, -1, 0), ANKLE + (0, to - 4.5, 0.1), below, above)


def sock(low=4.5, high=8.7, thick=0.3, colour="white", triangles=44):
    leg = grown(rod(ANKLE + (0, -1, 0), KNEE, 1.7, 2.6), thick)
    shape = both(common(0.2, leg, half((0, 1, 0), (0, high, 0)), half((0, -1, 0), (0, low, 0))))
    more = {"shadow": 0.1} if colour == "skin" else {}  # as the leg above it
    return piece(shape, triangles, colour, ("j_knee_*", "j_ankle_*"), (-8, low - 1, -5), (8, high + 1, 4), 0.35, **more)


def shoe(shape, paint, triangles=300, high=6):
    return piece(shape, triangles, paint, hang_shaft if high > 8 else JOINTS, (-9, -0.5, -5), (9, high, 9), 0.3)


def laces(p, low, high):
    x, y, z, _ = places(p)
    return (z > 1.0) & (z < 4.4) & (np.abs(np.abs(x) - 4.3) < 1.0) & (np.sin(z * 4.4) > -0.1) & (y > low) & (y < high)


def shoes():
    def paint(p, c):
        _, y, z, _ = places(p)
        return painted(c["main"], ((y < 1.62) | (z > 5.2) & (y < 3.4) | laces(p, 2.3, 9), c["white"]))

    return [shoe(pair(union(0.15, FOOT, sole())), paint), sock()]


def hightops():
    """Up over the ankle, with a star, on a thick striped sole."""

    def paint(p, c):
        x, y, z, _ = places(p)
        badge = star(z + 0.6, y - 5.6, 1.6) & (np.abs(x) > 4.4)
        edge = (y > 8.2) | laces(p, 3.2, 9) | (z > 5.4) & (y < 3.9)
        return painted(
            c["main"], (edge | badge, c["white"]), (y < 2.3, c["trim"]), (np.abs(y - 1.2) < 0.45, c["third"])
        )

    shape = union(0.15, union(1.0, FOOT, shaft(9, 2.1, 2.45)), sole(2.2, 0.25))
    return [shoe(pair(shape, 9), paint, 330, 10), sock(8.0, 11.5, 0.45, "third", 32)]


def boots():
    """Up to the calf, turned over above."""
    cuff = common(0.4, shaft(16, 3.4, 3.5), half((0, -1, 0), (0, 13, 0)), half((0, 1, 0), (0, 16, 0)))
    shape = union(0.2, union(1.2, FOOT, shaft(15.5, 2.3, 2.9)), sole(1.6), cuff)
    heel = common(0.3, ball(ANKLE + (0.1, -4, -0.9), (2.4, 3.2, 2.3)), half((0, 1, 0), (0, 1.7, 0)))

    def paint(p, c):
        x, y, z, _ = places(p)
        belt = (np.abs(y - 6.6) < 0.6) | (np.hypot(np.abs(x) - 6.2, y - 6.6) < 1.1)
        return painted(c["main"], (y < 1.7, c["deep"]), (y > 13.0, c["trim"]), (belt, c["third"]))

    return [shoe(pair(union(0.2, shape, heel), 16), paint, 420, 17)]


def boots_low():
    """The same below trousers: without what is above the ankle."""

    def paint(p, c):
        _, y, *_ = places(p)
        return painted(c["main"], (y < 1.7, c["deep"]))

    return [shoe(pair(union(0.15, FOOT, sole(1.6))), paint), sock(4.5, 8.7, 0.3, "main")]


def wellies():
    """For puddles: of rubber, with a thick sole and dots."""
    rim = common(0.3, shaft(14, 3.2, 3.3), half((0, -1, 0), (0, 12.2, 0)), half((0, 1, 0), (0, 13.6, 0)))
    shape = union(0.2, union(1.4, grown(FOOT, 0.25), shaft(13, 2.9, 3.0)), sole(1.9, 0.2), rim)

    def paint(p, c):
        x, y, z, _ = places(p)
        spots = dots(3.4 * np.arctan2(np.abs(x) - 4.2, z + 0.7), y, 3.5, 0.85)
        return painted(c["main"], (spots & (y > 2.4), c["third"]), ((y < 1.95) | (y > 12.2), c["trim"]))

    return [shoe(pair(shape, 13.6), paint, 380, 15), sock(12.6, 16.2, 0.5, "white", 40)]


def bunnies():
    """Slippers with faces and ears."""
    a = ANKLE
    soft = union(0.5, grown(FOOT, 0.55), sole(1.2, 0.5))
    ears = union(0.1, *(rod(a + (0.2 + x, -1.2, 3.3), a + (0.2 + 1.9 * x, 2.6, 2.9), 0.85, 0.7) for x in (-0.9, 0.9)))
    tail = ball(a + (0.1, -1.4, -2.9), (1.2, 1.2, 1.0))

    def paint(p, c):
        x, y, z, _ = places(p)
        x = np.abs(np.abs(x) - 4.4)
        eyes = (np.hypot(x - 1.25, y - 2.9) < 0.5) & (z > 3)
        nose = (x < 0.55) & (np.abs(y - 2.0) < 0.4) & (z > 4)
        inner = (x < 2.2) & (x > 0.6) & (y > 4.6) & (z > 2.4)
        return painted(c["main"], (inner, c["third"]), (nose, c["third"]), (eyes, c["deep"]), (y < 1.1, c["trim"]))

    shape = both(common(0.2, union(0.3, soft, ears, tail), half((0, -1, 0), (0, 0, 0)), half((0, 1, 0), (0, 7.8, 0))))
    return [shoe(shape, paint, 420, 8), sock(4.6, 9.4, 0.3, "trim")]


def ballerinas():
    """Open above, with a strap and a bow."""
    opening = ball(ANKLE + (0.2, 1.2, 2.0), (1.75, 3.2, 3.1))
    strap = common(0.1, grown(FOOT, 0.28), half((0, 0.6, -1), (0, 3.4, 1.4)), half((0, -0.6, 1), (0, 3.4, 0.3)))
    bow = union(
        0.1, ball(ANKLE + (0.95, -1.6, 5.4), (1.0, 0.8, 0.6)), ball(ANKLE + (-0.55, -1.6, 5.4), (1.0, 0.8, 0.6))
    )
    shape = union(0.1, without(0.25, common(0.2, FOOT, half((0, 1, 0), (0, 4.3, 0))), opening),
                  sole(1.3, 0.1), strap, bow)

    def paint(p, c):
        q = np.stack([np.abs(p[..., 0]), p[..., 1], p[..., 2]], -1)
        return painted(c["main"], ((p[..., 1] < 1.2) | (bow(q) < 0.15) | (strap(q) < 0.12), c["trim"]))

    foot = piece(pair(grown(FOOT, -0.35), 5.4), 90, "skin", JOINTS, (-9, 0, -5), (9, 6, 9), 0.35)
    return [shoe(pair(shape, 5.6), paint, 400), foot, sock(4.3, 8.7, -0.05, "skin")]


def platforms():
    """Sandals on a high sole in three colours."""
    straps = common(
        0.1,
        grown(FOOT, 0.25),
        union(
            0.1,
            *(
                common(0.1, half((0, 0.25, -1), (0, 2.5, z)), half((0, -0.25, 1), (0, 2.5, z + 1.7)))
                for z in (-1.2, 2.6, 5.4)
            )
        ),
    )

    def paint(p, c):
        _, y, *_ = places(p)
        return painted(c["main"], (y < 2.7, c["trim"]), (y < 1.8, c["third"]), (y < 0.9, c["main"]))

    foot = piece(
        pair(common(0.2, grown(FOOT, -0.1), half((0, -1, 0), (0, 2.3, 0)))),
        120,
        "skin",
        JOINTS,
        (-9, 0, -5),
        (9, 6, 9),
        0.35,
    )
    ankle = sock(4.5, 8.7, -0.05, "skin")
    return [shoe(pair(union(0.1, straps, sole(2.6, 0.3)), 5.4), paint, 330), foot, ankle]


# ---- Skates


def skate_boot():
    a = ANKLE
    boot = union(
        1.4, ball(a + (0.1, -0.2, -0.5), (2.5, 2.4, 2.9)), ball(a + (0.3, -0.4, 4.0), (2.6, 1.9, 3.7)),
        rod(a, a + (0, 6, 0.2), 2.3, 2.8),
    )
    boot = both(common(0.3, boot, half((0, -1, 0), (0, 2.9, 0)), half((0, 1, 0), a + (0, 6.4, 0))))

    def paint(p, c):
        x, y, z, _ = places(p)
        stripe = (np.abs(y - 0.6 * z - 4.6) < 0.8) & (z < 4.4)
        lace = (z > 1.6) & (np.abs(np.abs(x) - 4.2) < 0.8) & (np.sin(y * 4 - z * 3) > 0) & (y > 4)
        return painted(c["main"], ((y > 9.8) | stripe | lace, c["white"]))

    return piece(boot, 184, paint, hang_shaft, (-8, 2, -5), (8, 12, 9), 0.3)


def wheels(sides=8, big=1.45, thick=0.8):
    """Drums with few triangles: a mesh of a field would be all corners in so small a thing."""
    turns = np.arange(sides) * 2 * np.pi / sides
    rim = np.stack([0 * turns, np.sin(turns), np.cos(turns)], -1)
    ways = np.concatenate([rim + (x, 0, 0) for x in (-1, 1)])
    drum = [(a, b, b + sides, a, b + sides, a + sides) for a, b in ((i, (i + 1) % sides) for i in range(sides))]
    caps = [(0, i + 1, i, sides, sides + i, sides + i + 1) for i in range(1, sides - 1)]
    corners = np.array(drum + caps).reshape(-1, 3)
    middles = [(x * (ANKLE[0] + s * 1.75), big, z) for x in (-1, 1) for s in (-1, 1) for z in (-2.6, 4.8)]
    points = np.concatenate([middle + ways * (thick, big, big) for middle in middles])
    corners = np.concatenate([corners + i * len(ways) for i in range(len(middles))])
    normals = np.tile(ways / 2**0.5, (len(middles), 1))
    return points, corners, normals, np.ones(len(points)), hang(points, "j_ankle_*")


def skates():
    a = ANKLE
    plate = both(common(0.2, ball(a + (0.2, -1.7, 1.9), (2.2, 1.0, 6.2)), half((0, 1, 0), (0, 3.3, 0))))
    stopper = both(ball(a + (0.3, -2.6, 8.0), (1.1, 1.0, 1.1)))
    joints = ("j_ankle_*",)
    return [
        skate_boot(),
        piece(plate, 24, "white", joints, (-8, 1, -7), (8, 5, 10), 0.3),
        {"made": wheels, "colour": "trim"},
        piece(stopper, 16, "deep", joints, (-8, 0, 6), (8, 4, 11), 0.3),
    ]


def comet_skates():
    """With wings, which stand out from below long trousers."""
    a = ANKLE
    feathers = (
        rod(a + (2.4, 0.4 + 1.5 * i, 0.6), a + (6.4 + 0.8 * i, 2.0 + 3.6 * i, -6.2 - 1.6 * i), 1.25, 0.45)
        for i in range(3)
    )
    wings = both(union(0.15, *feathers))
    return [*skates(), piece(wings, 110, "third", ("j_ankle_*",), (-14, 1, -13), (14, 17, 3), 0.25)]


def ice_skates():
    """On a blade that turns up before the toes."""
    a = ANKLE
    flat = lambda field, thick: common(
        0.1, field, half((1, 0, 0), a + (0.2 + thick, 0, 0)), half((-1, 0, 0), a + (0.2 - thick, 0, 0))
    )
    edge = union(0.6, rod((0, 0.7, -4.6), (0, 0.7, 7.2), 0.75), rod((0, 0.7, 7.2), (0, 2.2, 9.0), 0.75, 0.5))
    stands = union(0.1, *(rod((0, 1.2, z), (0, 3.2, z), 1.2, 1.8) for z in (-2.4, 5.0)))
    blade = both(flat(lambda p: union(0.3, edge, stands)(p * (0, 1, 1)), 0.45))
    return [skate_boot(), piece(blade, 150, "trim", ("j_ankle_*",), (-6, -1, -7), (6, 5, 11), 0.22)]
