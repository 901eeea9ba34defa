"""On skates and on ice. They roll: her feet may slide."""
import math

import numpy as np

from files import CHANGE
from Girls.moves import BALANCE, CHEERS, IDLE, ON_HIP
from modelling import enabling
from poses import STAND, bump, ease, face, feet, hang, mirrored, pose, reach, turned
from transitions import back_to, held, jump, look, through

ROLL = pose(
    STAND | feet((3.6, 2.6, 6), (3.8, -2.8, 10)),
    hips=(0, -3.2, -0.5), spine=(6, 0, 0), chest=(3, 0, 0), neck=(-3, 0, 0), head=(-5, 0, 0),
    arm_l=hang(14, 22, 34, 10), arm_r=hang(8, 24, 30, 10), knees=[3],
)
# Both skates across, low, and leaning away from where she was going; she still looks there.
STOPS = turned(
    pose(
        ROLL | feet((6.5, 1.5, 4), (6.5, -1.5, 4)), hips=(3.5, -9.5, 0), pelvis=(8, 0, -13), spine=(8, -14, 5),
        chest=(4, -20, 5), neck=(-4, -14, 2), head=(-4, -22, 2), arm_l=hang(10, 78, 16, 8), arm_r=hang(16, 84, 12, 8),
        knees=[5], face=face(-0.03, 0.7, 0, 0.5, 0.7),
    ), 66,
)


def rolling(p, way, sway, low=0.0, wings=4.0):
    """To and fro under her, with her weight on one leg and then on the other. `wings`: how far her arms are out."""

    def movement(part):
        wave, late = (math.sin(2 * math.pi * part - shift) for shift in (0, 0.8))
        q = held(p, 0.6)(part)
        moved = {f"foot_{a}": q[f"foot_{a}"] + (0, x * way * wave, 0, 0, 0) for a, x in (("l", 1), ("r", -1))}
        return q | moved | {
            "hips": q["hips"] + (sway * late, -low * (1 + wave * wave), 0),
            "pelvis": q["pelvis"] + (0, 4 * late, (0.8 + 0.9 * sway) * late),
            "spine": q["spine"] + (0, -2 * late, -1.6 * sway * late),
            "chest": q["chest"] + (0, 1.6 * sway * late, 0), "head": q["head"] + (0, sway * wave, -0.8 * sway * late),
            "arm_l": hang(14 + wings * late, 26 + wings * (2 - late), 34 - wings, 10, trails=wings * wave),
            "arm_r": hang(8 - wings * late, 26 + wings * (2 + late), 30 - wings, 10, trails=-wings * wave),
            "wind": 2 * sway,
        }

    return movement


def pushing(part):
    """Leans over one leg and glides on it, while the other one pushes off to the side and comes back behind her. She
    leans from the hips: a bent chest would fold what is printed on it. It begins just before a push: so her first step
    carries her off."""
    part, stands = part + 0.2, []
    for shift in (0, 0.5):
        p = (part + shift) % 1
        off, home = ease((p - 0.28) / 0.28), ease((p - 0.6) / 0.3)
        out = off * (1 - home)
        ahead = 5 - 3 * ease(p / 0.28) - 17 * off + 20 * ease((p - 0.66) / 0.34)
        stands.append((1.8 + 17 * out, ahead, 4 + 34 * out, 30 * bump((p - 0.5) / 0.44), 7.5 * bump((p - 0.53) / 0.46)))
    over, ahead = math.cos(2 * math.pi * (part - 0.2)), math.sin(2 * math.pi * (part - 0.02))  # on her left leg
    low = 0.5 - 0.5 * math.cos(4 * math.pi * (part - 0.2))
    arms = {
        f"arm_{a}": hang(8 - 46 * x * ahead, 36 + 10 * x * ahead, 42 - 32 * x * ahead, 10)
        for a, x in (("l", 1), ("r", -1))
    }
    return pose(
        ROLL | feet(*stands),
        hips=(5 * over, -7.5 - 5 * low, -6), pelvis=(28, 9 * over, -3 * over), spine=(6, -5 * ahead, -3 * over),
        chest=(0, -9 * ahead, -2 * over), neck=(-14, 5 * ahead - 4 * over, 3 * over),
        head=(-16, 6 * ahead - 5 * over, 3 * over), **arms,
    ) | {"wind": 10}


def trembling(p, strength=0.5):
    """The brake scrapes."""

    def movement(part):
        shake = strength * np.array((math.sin(16 * math.pi * part), math.sin(20 * math.pi * part + 1), 0))
        q = held(p, 0.7, blink=2)(part)
        return q | {"hips": q["hips"] + 0.4 * shake, "chest": q["chest"] + (shake[1], 0, shake[0])}

    return movement


BUMPED = pose(
    ROLL | feet((5.0, 6.5, 8, -14), (5.0, 1.5, 8)),
    hips=(0, -5, -6), pelvis=(-8, 0, 0), spine=(-9, 0, 0), chest=(-10, 0, 0), neck=(10, 0, 0), head=(8, 0, 0),
    arm_l=hang(64, 40, 30), arm_r=hang(78, 30, 20), face=face(-0.08, 1.6, 6, -0.2, 2.2),
)
WOBBLES = pose(
    BUMPED | feet((7, -3, 14), (6, 3, 4)),
    hips=(0, -8, 2), pelvis=(10, 0, 0), spine=(12, 0, -8), chest=(8, 0, -6), neck=(-12, 0, 4), head=(-8, 0, 4),
    arm_l=hang(-40, 60, 10), arm_r=hang(20, 110, 10),
)
SHY = look(ROLL, 6, 8, 9, arm_r=reach((11, 81, -4), (1, 0.2, 0), (-0.9, 0.3, 0.2), (0, -1, 0), on="head"),
           face=face(0.3, 0.5, 12, 0.7))


def changing(start, end):
    """Crouches, jumps with her knees up, and lands on what she changed to."""
    tucked = pose(CHEERS | feet((4.4, 0, 6, 20, 5), (4.4, -1, 6, 20, 5)), hips=(0, -4, 0), arm_l=BALANCE, arm_r=BALANCE)
    low = pose(start, hips=(0, -9, 0), spine=(12, 0, 0), chest=(8, 0, 0), head=(-6, 0, 0), arm_l=hang(-34, 16, 20),
               arm_r=hang(-34, 16, 20))
    landed = pose(end, hips=(0, -9, 0), spine=(10, 0, 0), arm_l=hang(40, 50, 20), arm_r=hang(40, 50, 20))
    return jump(through((0, start), (0.2, low), (0.5, tucked), (0.78, landed), (1, end)), 0.25, 0.75, 11)


# On one leg, the other one behind and aside, where it is seen from behind, too; and backwards, after half a turn.
SPIRAL = pose(
    ROLL | feet((1.0, 1, 4), (31, -16, 40, 60, 19)),
    hips=(1.4, -1, 2), pelvis=(22, 0, 0), spine=(-2, 0, 0), chest=(-6, 0, 0), neck=(-6, 0, 0), head=(-6, 0, 0),
    arm_l=hang(18, 84, 4), arm_r=hang(18, 84, 4), face=face(0.1, 0.6, 0, 0.6, 0.6),
)
SPEEDS = pushing(0.78) | feet((3, 3, 6), (4, -4, 10))
BACKWARDS = turned(pose(ROLL | feet((3.4, -5, 6), (3.4, 5, 6)), hips=(0, -5, 0), arm_l=BALANCE, arm_r=BALANCE), 180)


ROLLS = look(ROLL | feet((3.6, 5.5, 4), (3.8, -4, 10)), 8, 24, 4)
LOOKS_AT_SKATE = look(ROLL | feet((3.6, -3, 4), (3.8, 5, 10, -16)), 26, -8, 0, arm_r=ON_HIP)
NEARLY_SITS = look(BUMPED, hips=(0, -10, -5), pelvis=(-6, 0, 0), spine=(-14, 0, 0), arm_l=hang(50, 50, 10),
                   arm_r=hang(50, 50, 10))
SPINS_OFF = through(
    (0, ROLL),
    (0.18, BUMPED),
    (0.36, turned(WOBBLES, -120)),
    (0.54, turned(mirrored(WOBBLES), -240)),
    (0.76, turned(SHY, -360)),
    (1, turned(ROLL, -360)),
)
SKATE_MOVEMENTS = {
    "seg_skate_still_breathe": (rolling(ROLL, 1.2, 0.8), 180, True),
    "seg_skate_still_idle1": (back_to(ROLL, (0.3, ROLLS), (0.65, LOOKS_AT_SKATE), breaths=2), 240, True),
    "seg_skate_fwd_breathe": (rolling(pose(ROLL, hips=(0, -5, 0), spine=(9, 0, 0)), 5.4, 6.4, 1.3, 17), 130, True),
    "seg_skate_fast_speedup": (pushing, 66, True),
    "seg_skate_fwd_slowdown": (trembling(STOPS), 60, True),
    "seg_skate_collision": (
        back_to(ROLL, (0.18, BUMPED), (0.4, WOBBLES), (0.6, mirrored(WOBBLES)), (0.8, SHY)), 130, False,
    ),
    "seg_skate_collision_b": (back_to(ROLL, (0.2, BUMPED), (0.45, NEARLY_SITS), (0.7, SHY)), 120, False),
    "seg_skate_collision_c": (SPINS_OFF, 130, False),
    "seg_skate_skates_on": (changing(IDLE, ROLL), 48, False),
    "seg_skate_skates_off": (changing(ROLL, IDLE), 48, False),
}
CHANGED = 24  # the frame in which there are others on her feet
SCRIPTS = {
    "seg_skate_skates_on": (CHANGED, CHANGE),
    "seg_skate_skates_off": (CHANGED, CHANGE),
    "seg_skate_fast_speedup": (2, enabling("She Skates")),
    "seg_jog1": (2, enabling("She Runs")),
    "seg_iceskate_fwd_1leg": (85, enabling("Trick Is Done")),
    "seg_iceskate_bkwd": (85, enabling("Trick Is Done")),
}

GOES_BACKWARDS = through(
    (0, SPEEDS),
    (0.22, BACKWARDS),
    (0.45, look(BACKWARDS, 0, 40)),
    (0.7, look(BACKWARDS, 0, 20, hips=(0, -7, 0))),
    (1, turned(SPEEDS, 360)),
)
ICE_MOVEMENTS = {
    "seg_iceskate_fwd_1leg": (back_to(SPEEDS, (0.25, SPIRAL), (0.75, look(SPIRAL, -4, 6))), 170, False),
    "seg_iceskate_bkwd": (GOES_BACKWARDS, 180, False),
}
