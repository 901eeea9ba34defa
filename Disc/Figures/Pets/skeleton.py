"""The joints of all dogs and cats. A pet looks along +z, y is up; its back is 30 units high."""
import numpy as np

from skeleton import SIDES, Joint, below, hang

EYE = (6.0, 44.7, 18.3)  # the middle of her left eyeball; little of it looks out of the head
SHUT = 49  # degrees below it, while the eye is shut
OPEN = 58  # degrees above its middle: where the lid ends while the eye is open
EYEBALL = 6.25

JOINTS = {
    "motion": Joint(None, (0, 0, 0)),
    "j_root": Joint("motion", (0, 21.5, -9)),
    "j_chest": Joint("j_root", (0, 23.5, -1)),
    "j_neck": Joint("j_chest", (0, 26.5, 8)),
    "j_head": Joint("j_neck", (0, 35, 12)),
    "j_jaw": Joint("j_head", (0, 37.5, 17)),
    "j_tail_1": Joint("j_root", (0, 25.5, -16)),
    "j_tail_2": Joint("j_tail_1", (0, 31.5, -20.5)),
    "j_tail_3": Joint("j_tail_2", (0, 39.5, -22.5)),
}
for side, x in SIDES:
    JOINTS |= {
        f"j_lid_{side}": Joint("j_head", (EYE[0] * x, *EYE[1:])),
        f"j_ear_{side}": Joint("j_head", (8 * x, 52, 12.5)),
        f"j_front_{side}": Joint("j_chest", (5.4 * x, 20.5, 7.6)),
        f"j_elbow_{side}": Joint(f"j_front_{side}", (5.8 * x, 12.2, 6.4)),
        f"j_paw_{side}": Joint(f"j_elbow_{side}", (5.8 * x, 4.2, 8.2)),
        f"j_back_{side}": Joint("j_root", (5.2 * x, 19.5, -10.4)),
        f"j_knee_{side}": Joint(f"j_back_{side}", (6.0 * x, 12.4, -7.2)),
        f"j_hock_{side}": Joint(f"j_knee_{side}", (6.0 * x, 4.8, -12.2)),
    }
NAMES = below("motion", JOINTS)
LEG_JOINTS = [f"j_{part}_*" for part in ("front", "elbow", "paw", "back", "knee", "hock")]


def at(joint):
    return np.array(JOINTS[joint].place, float)


# What each joint carries: from where to where, how thick it is, and on which side.
REACH = {
    "j_root": ((0, 21.5, -12), (0, 21.5, -7), 9, 0),
    "j_chest": ((0, 22.5, 2), (0, 22.5, 9), 9, 0),
    "j_neck": ((0, 28.5, 9), (0, 32.5, 11.5), 5, 0),
    "j_head": ((0, 40.5, 13), (0, 46.5, 14), 9, 0),
    "j_tail_1": (at("j_tail_1"), at("j_tail_2"), 3, 0),
    "j_tail_2": (at("j_tail_2"), at("j_tail_3"), 3, 0),
    "j_tail_3": (at("j_tail_3"), (0, 51.5, -18), 3, 0),
}
for side, x in SIDES:
    for upper, lower, end, way in (("front", "elbow", "paw", 2.4), ("back", "knee", "hock", 2.6)):
        a, b, c = (at(f"j_{part}_{side}") for part in (upper, lower, end))
        REACH |= {
            f"j_{upper}_{side}": (a - (0, 2, 0), b, 4.2, x),
            f"j_{lower}_{side}": (b, c, 3, x),
            f"j_{end}_{side}": (c - (0, 1.5, 0), c - (0, 1.5, -way), 3, x),
        }


def hang_pet(*joints):
    """What the nearest of these joints carry."""
    return lambda points: hang(points, *joints, reach=REACH)
