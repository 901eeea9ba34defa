"""The joints of all girls, and which of them carry a point. A girl looks along +z, y is up; she is 100 units high."""
from typing import NamedTuple

import numpy as np

from fields import smooth

ROUND = (0, 82, -6.1)  # lids and brows turn about it along the face
SHUT = 17.5  # degrees that a lid goes down

class Joint(NamedTuple):
    parent: str | None
    place: tuple


JOINTS = {
    "motion": Joint(None, (0, 0, 0)),
    "j_root": Joint("motion", (0, 48, 0)),
    "j_spine": Joint("j_root", (0, 53, 0)),
    "j_chest": Joint("j_spine", (0, 59, 0)),
    "j_neck": Joint("j_chest", (0, 68.5, -0.6)),
    "j_head": Joint("j_neck", (0, 72.5, 0)),
    "j_hair": Joint("j_head", (0, 84, -9)),
    "j_head_brow": Joint("j_head", ROUND),
    "j_head_eyelid": Joint("j_head", ROUND),
    "j_head_mouth_cheeks": Joint("j_head", (0, 76, 9)),
    "j_head_mouth_jaw": Joint("j_head", (0, 78, 2)),
    "j_head_mouth_lower": Joint("j_head_mouth_jaw", (0, 75, 10)),
}
for side, x in (("l", 1), ("r", -1)):
    JOINTS |= {
        f"j_head_eyelid_{side}": Joint("j_head_eyelid", ROUND),
        f"j_head_eyebrow_{side}": Joint("j_head_brow", (4.4 * x, 87, 9)),
        f"j_arm_{side}": Joint("j_chest", (6.4 * x, 65.3, -0.4)),
        f"j_elbow_{side}": Joint(f"j_arm_{side}", (13 * x, 56, -0.6)),
        f"j_hand_{side}": Joint(f"j_elbow_{side}", (19 * x, 47.5, 0)),
        f"j_leg_{side}": Joint("j_root", (3.9 * x, 46, 0)),
        f"j_knee_{side}": Joint(f"j_leg_{side}", (4.0 * x, 25, 0.2)),
        f"j_ankle_{side}": Joint(f"j_knee_{side}", (4.1 * x, 4.5, -0.8)),
        f"j_leg_{side}4_balloffoot": Joint(f"j_ankle_{side}", (4.3 * x, 1.3, 3.6)),
        f"j_skirt_front_{side}": Joint("j_root", (3.9 * x, 46, 0)),
        f"j_skirt_back_{side}": Joint("j_root", (3.9 * x, 46, 0)),
    }

GROUND = {"ground": Joint("motion", (0, 0, 0))}  # on which a figure stands; only shadows have it


def below(joint, joints=JOINTS):
    """The joint and all that hang on it, each before its neighbours: so they lie in the actor."""
    return [joint] + [name for other in joints if joints[other].parent == joint for name in below(other, joints)]


NAMES = below("motion")
SIDES = (("l", 1), ("r", -1))


def at(joint):
    return np.array(JOINTS[joint].place, float)


# What each joint carries: from where to where, how thick it is, and on which side.
REACH = {
    "j_root": ((0, 43, 0), (0, 50, 0), 7, 0),
    "j_spine": ((0, 53, 0), (0, 56, 0), 6, 0),
    "j_chest": ((0, 60, 0), (0, 66, 0), 6, 0),
    "j_neck": ((0, 69, -0.4), (0, 71.5, 0), 2.6, 0),
    "j_head": ((0, 75, 0), (0, 90, 0), 8, 0),
}
for side, x in SIDES:
    REACH |= {
        f"j_arm_{side}": (at(f"j_arm_{side}"), at(f"j_elbow_{side}"), 2.6, x),
        f"j_elbow_{side}": (at(f"j_elbow_{side}"), at(f"j_hand_{side}"), 2.3, x),
        f"j_hand_{side}": (at(f"j_hand_{side}"), at(f"j_hand_{side}") + (4.4 * x, -6, 1), 2, x),
        f"j_leg_{side}": (at(f"j_leg_{side}") - (0, 2, 0), at(f"j_knee_{side}"), 4, x),
        f"j_knee_{side}": (at(f"j_knee_{side}"), at(f"j_ankle_{side}"), 3, x),
        f"j_ankle_{side}": (at(f"j_ankle_{side}") - (0, 1, 0), at(f"j_leg_{side}4_balloffoot"), 2.2, x),
        f"j_leg_{side}4_balloffoot": (
            at(f"j_leg_{side}4_balloffoot"), at(f"j_leg_{side}4_balloffoot") + (0, 0, 4), 2, x,
        ),
    }


def hang(points, *joints, reach=REACH):
    """The nearest joints carry a point. Those that end in "*" are there on both sides."""
    names = [
        name for joint in joints for name in ([joint[:-1] + "l", joint[:-1] + "r"] if joint[-1] == "*" else [joint])
    ]
    if len(names) == 1:
        return [{names[0]: 1}] * len(points)
    far = []
    for name in names:
        a, b, thick, side = reach[name]
        a, b = np.array(a, float), np.array(b, float)
        part = np.clip((points - a) @ (b - a) / ((b - a) @ (b - a)), 0, 1)
        away = np.linalg.norm(points - a - part[:, None] * (b - a), axis=1) / thick
        far.append(5 * away**2 - np.log(smooth(points[:, 0] * side, -1.2, 1.2) + 1e-9 if side else 1))
    far = np.stack(far, 1)
    return strongest(names, np.exp(far.min(1, keepdims=True) - far))


def strongest(names, weights):
    """The three that count most, for each point."""
    order = np.argsort(-weights, axis=1)[:, :3]
    kept = np.take_along_axis(weights, order, 1)
    kept = np.where(kept < 0.02 * kept[:, :1], 0, kept)
    kept = kept / kept.sum(1, keepdims=True)
    return [{names[i]: w for i, w in zip(row, parts) if w > 0} for row, parts in zip(order, kept)]


def hang_shaft(points):
    """Shoes that reach over the ankle: there they bend slowly."""
    foot = hang(points, "j_ankle_*", "j_leg_l4_balloffoot", "j_leg_r4_balloffoot")
    shin = smooth(points[:, 1], 3.6, 10)
    return [
        {joint: weight * (1 - part) for joint, weight in joints.items()}
        | ({f"j_knee_{'l' if x > 0 else 'r'}": part} if part > 0 else {})
        for joints, part, x in zip(foot, shin, points[:, 0])
    ]


def hang_hair(points):
    """What hangs down swings, less beside the face."""
    x, y, z = points.T
    loose = smooth(-y, -80, -68) * (0.9 - 0.6 * smooth(z, -3, 4)) + 0.9 * smooth(-z, 10.5, 15) * smooth(-y, -97, -88)
    loose = np.clip(loose, 0, 0.9)
    return strongest(["j_head", "j_hair"], np.stack([1 - loose, loose], 1))


def hang_skirt(points):
    """The front goes up with the legs, the back down to them: four panels that run into each other."""
    x, y, z = points.T
    left, front = smooth(x, -4, 4), smooth(z, -4, 4)
    low = smooth(-y, -49.5, -42.5) * front + smooth(-y, -43, -36) * (1 - front)
    names = ["j_root", "j_skirt_front_l", "j_skirt_front_r", "j_skirt_back_l", "j_skirt_back_r"]
    panels = [
        1 - low,
        low * left * front,
        low * (1 - left) * front,
        low * left * (1 - front),
        low * (1 - left) * (1 - front),
    ]
    return strongest(names, np.stack(panels, 1))
