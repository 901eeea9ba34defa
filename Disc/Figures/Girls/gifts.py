"""What tasks bring beside money. No shop sells it."""
import numpy as np

from fields import ball, both, common, grown, half, rod, strand, union
from Girls.body import piece
from Girls.extras import BRIM, hat, lenses, glasses
from Girls.head import SKULL
from patterns import painted, places
from solids import box


def police_cap():
    """Mabel's: flat above, with a visor and a badge."""
    def plate(p):
        x, y, z = np.moveaxis(p, -1, 0)
        return ball((0, 97.4, -0.6), (15.4, 3.0, 15.0))(np.stack([x, y - 0.16 * z, z], -1))

    dome = union(1.2, common(0.5, union(2, grown(SKULL, 2.9), ball((0, 90.5, -1), (11.6, 7.6, 11.6))), BRIM), plate)
    visor = common(0.3, ball((0, 86.5, 8.4), (10.4, 7.5, 10.4)), half((0, 1, 0.2), (0, 89.2, 9)),
                   half((0, -1, -0.2), (0, 87.7, 9)), half((0, 0, -1), (0, 0, 5)))
    badge = ball((0, 93.4, 12.2), (2.1, 2.3, 1.3))

    def paint(p, c):
        x, y, z, _ = places(p)
        low = y - 0.25 * z
        return painted(c["main"], (low < 89.4, c["deep"]), (np.abs(low - 89.6) < 0.45, c["trim"]))

    front = piece(visor, 90, "deep", ("j_head",), (-12, 83, 3), (12, 92, 21), 0.35)
    sign = piece(badge, 60, "trim", ("j_head",), (-4, 90, 8), (4, 97, 15), 0.25)
    return hat(dome, paint, 420, (-18, 81, -19), (18, 104, 21)) + [front, sign]


def sweatband():
    """Of towelling, for who is faster. It lies close on the hair, or it would look like a hoop from above."""
    band = common(0.5, grown(SKULL, 2.15), half((0, -1, 0.2), (0, 86.8, 0)), half((0, 1, -0.2), (0, 91.2, 0)))

    def paint(p, c):
        _, y, z, _ = places(p)
        middle = np.abs(y - 0.2 * z - 89.0)
        return painted(c["main"], (middle < 1.15, c["trim"]), (middle < 0.4, c["third"]))

    return [piece(band, 320, paint, ("j_head",), (-17, 80, -17), (17, 97, 17), 0.4, under=SKULL)]


def dumpling():
    """With its folds, and a knot on top."""
    def dough(p):
        x, y, z = np.moveaxis(p, -1, 0)
        folds = np.cos(11 * np.arctan2(x, z + 1)) * np.clip((y - 90) / 8, 0, 1)
        return ball((0, 91.6, -1), (15.2, 10.0, 15.0))(p) - 0.75 * folds

    knot = ball((0, 102.6, -1), (3.0, 2.6, 3.0))

    def paint(p, c):
        x, y, z, _ = places(p)
        deep = (np.cos(11 * np.arctan2(x, z + 1)) < -0.72) & (y > 93.5)
        return painted(c["main"], (deep & (y < 101), c["trim"]))

    return hat(union(0.9, common(0.8, dough, BRIM), knot), paint, 560, (-19, 81, -19), (19, 107, 18))


def disguise():
    """Glasses with a nose and a moustache: nobody knows her."""
    nose = union(1.0, ball((0, 79.6, 12.6), (2.3, 2.0, 2.6)), rod((0, 82.6, 10.6), (0, 80.2, 12.0), 1.2, 1.6))
    hair = both(strand([(0.6, 76.9, 11.8, 1.3), (3.2, 75.9, 11.2, 1.25), (6.0, 77.2, 9.0, 0.3)], 0.5))
    return glasses() + [piece(nose, 120, "trim", ("j_head",), (-4, 75, 7), (4, 86, 17), 0.3),
                        piece(hair, 130, "third", ("j_head",), (-8, 72, 5), (8, 80, 15), 0.3)]


def moons():
    """Lorcan's: nothing that shines gets past them."""
    return lenses(lambda u, v: np.hypot(u - 1.0, (v - 0.3) * 1.05) - 6.3)


def camera():
    """An old one, which hangs before her."""
    strap = both(strand([(2.6, 58.4, 8.0, 0.5), (4.8, 64.0, 6.2, 0.5), (5.7, 68.0, 1.6, 0.5), (4.6, 69.2, -3.6, 0.5),
                         (0, 69.0, -6.4, 0.5)], 0.3))
    body = union(0.2, box((0, 56.0, 9.4), (4.6, 2.9, 1.7), 0.7), box((0, 59.2, 9.4), (1.7, 0.9, 1.3), 0.3))
    lens, glass = rod((0, 55.9, 10.6), (0, 55.9, 12.3), 2.0), ball((0, 55.9, 13.9), (1.5, 1.5, 0.7))

    def paint(p, c):
        _, y, _, _ = places(p)
        return painted(c["main"], (y > 57.4, c["third"]))

    joints, low, high = ("j_chest",), (-7, 50, 5), (7, 62, 17)
    return [piece(strap, 260, "main", ("j_chest", "j_neck"), (-9, 55, -10), (9, 73, 12), 0.35),
            piece(body, 140, paint, joints, low, high, 0.3), piece(lens, 100, "deep", joints, low, high, 0.3),
            piece(glass, 50, "trim", joints, low, high, 0.25)]
