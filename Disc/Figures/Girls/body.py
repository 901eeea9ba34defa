"""The girls' body, and what is seen of it in clothes. Clothes are made of pieces: each tells its field, how many
triangles it may have, its colour, and the joints that carry it. A colour is one of the part's, or a function that
paints points.
"""
import numpy as np

from fields import ball, both, common, half, rod, tower, union
from Girls.head import NECK
from skeleton import at

# ---- The body

ARM, ELBOW, HAND = (at(f"j_{part}_l") for part in ("arm", "elbow", "hand"))
LEG, KNEE, ANKLE = (at(f"j_{part}_l") for part in ("leg", "knee", "ankle"))

TRUNK = common(
    0.5,
    tower(
        [
            (38, 5.8, 4.6, -0.5),
            (42, 7.1, 5.5, -0.6),
            (46, 7.4, 5.6, -0.6),
            (50, 6.2, 4.6, -0.2),
            (54, 5.3, 4.0, 0.1),
            (58, 5.8, 4.5, 0.5),
            (62, 6.4, 4.7, 0.5),
            (65.5, 5.9, 3.9, -0.1),
            (68, 3.9, 3.1, -0.6),
            (70.5, 2.1, 2.0, -0.7),
        ]
    ),
    half((0, 1, 0), (0, 70, 0)),
    half((0, -1, 0), (0, 40, 0)),
)
UPPER_ARM = rod(ARM, ELBOW, 2.35, 1.85)
FOREARM = rod(ELBOW, HAND, 1.85, 1.3)
WAY = (HAND - ELBOW) / np.linalg.norm(HAND - ELBOW)
PALM = HAND + WAY * 2.0
FINGERS = union(
    0.5, rod(PALM, PALM + WAY * 1.5, 1.25, 1.3),
    rod(PALM + WAY * 1.5 + (0, 0, 0.7), PALM + WAY * 4.6 + (-0.5, 0, 0.8), 0.85, 0.55),
    rod(PALM + WAY * 1.5 - (0, 0, 0.7), PALM + WAY * 4.4 + (-0.5, 0, -0.7), 0.85, 0.55),
    rod(PALM + (-0.3, 0, 1.0), PALM + WAY * 1.9 + (-0.9, 0, 2.3), 0.62, 0.5),
)
ARMS = both(union(0.8, UPPER_ARM, FOREARM, FINGERS))
LEGS = both(
    union(1.0, rod(LEG, KNEE, 4.0, 2.45), rod(KNEE, ANKLE, 2.3, 1.45), ball(KNEE + (0.2, -6.5, -0.7), (2.45, 5.5, 2.6)))
)
BODY = union(1.2, TRUNK, ARMS, LEGS)
NAPE = union(2.5, TRUNK, NECK)  # how light falls where the two meet


def piece(field, triangles, colour, joints, low, high, step=0.45, **more):
    """Within a box from low to high. It may tell more: `symmetric`, `under`, `even` and `closed` are those of
    fields.mesh; `light` is the field that tells how the light falls, and `shadow` how dark it gets near others. What is
    painted has a picture from so many `views` (2 or 4), `large` times as fine, and darker by `cavity` in its folds."""
    own = {"field": field, "triangles": triangles, "colour": colour, "joints": joints}
    return own | {"low": low, "high": high, "step": step} | more


def arms(low=63):
    """With what is seen of the trunk above a height."""
    shape = common(
        0.1, union(1.5, TRUNK, ARMS), union(0.1, half((0, -1, 0), (0, low, 0)), both(half((-1, 0, 0), (8.5, 0, 0))))
    )
    joints = ("j_spine",) * (low < 60) + ("j_chest", "j_neck", "j_arm_*", "j_elbow_*", "j_hand_*")
    return piece(shape, 400, "skin", joints, (-27, 36, -7), (27, 72, 8), 0.4, light=union(1.5, NAPE, ARMS))


def hands():
    """For long sleeves."""
    shape = common(0.1, ARMS, both(half(ELBOW - HAND, ELBOW + (HAND - ELBOW) * 0.8)))
    return piece(shape, 220, "skin", ("j_elbow_*", "j_hand_*"), (-27, 36, -4), (27, 52, 5), 0.35)


def bare_legs(high=35.5, triangles=220):
    """Up to a height, and down to the socks."""
    shape = common(0.2, LEGS, half((0, 1, 0), (0, high, 0)), half((0, -1, 0), (0, 5.6, 0)))
    return piece(shape, triangles, "skin", ("j_root", "j_leg_*", "j_knee_*"), (-9, 4, -6), (9, 43, 6))


# ---- Sheets


def strips(rows, count, closed=False):
    """Triangles between rows of points, seen from where the rows go down and the points to the left."""
    corners = []
    for row in range(rows - 1):
        for s in range(count if closed else count - 1):
            a, b, c, d = (r * count + i % count for r, i in ((row, s), (row, s + 1), (row + 1, s + 1), (row + 1, s)))
            corners += [(a, b, c), (a, c, d)]
    return np.array(corners)


def around(points, corners):
    """Normals from the triangles that meet in a point."""
    normals, (a, b, c) = np.zeros_like(points), (points[corners[:, i]] for i in range(3))
    for i in range(3):
        np.add.at(normals, corners[:, i], np.cross(b - a, c - a))
    return normals / np.maximum(np.linalg.norm(normals, axis=1, keepdims=True), 1e-9)
