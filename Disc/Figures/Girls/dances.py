"""On the hall's dance floor, to its music."""
import math

from Girls.moves import BALANCE, CLAP, IDLE
from Girls.tempers import ON_HIP
from poses import face, feet, mirrored, pose, reach, turned
from transitions import back_to, jump, look, through

BEAT = 29  # frames
GLAD, SINGS = face(0.05, 0.9, 0, 0.7, 0.9), face(0.6, 1.0, 0, 0.7, 1.8)
WIDE = IDLE | feet((7, 0, 14), (7, 0, 14))

# Up to the lamp and down to her other hip.
UP = look(WIDE, -8, -10, -6, hips=(-4, -1, 0), pelvis=(0, 6, -6), arm_l=ON_HIP, face=SINGS,
          arm_r=reach((24, 90, 6), (0.4, -1, -0.2), (0.5, 1, 0), (-0.8, 0, -0.4)))
DOWN = look(WIDE, 10, 16, 6, hips=(4, -5, 0), pelvis=(0, -6, 6), arm_l=ON_HIP, face=GLAD,
            arm_r=reach((-8, 50, 15), (1, -0.2, -0.2), (-0.6, -0.7, 0.3), (0, 0.6, 0.8)))
# Both arms to one side, and her hips to the other.
SWING = look(WIDE, 0, 14, 8, hips=(-5, -3, 0), pelvis=(0, -8, -8), face=GLAD,
             arm_l=reach((24, 54, 6), (0.6, 0.6, -0.6), (0.9, -0.3, 0.2)),
             arm_r=reach((-12, 56, 14), (1, 0, 0), (-0.9, 0, 0.3)))
ARMS_UP = look(WIDE, -10, 0, 0, hips=(0, -1, 0), face=SINGS,
               **dict.fromkeys(("arm_l", "arm_r"), reach((22, 88, 8), (1, 0, -0.3))))
# A knee up, and her fists go round each other.
KNEE = look(IDLE | feet((3, 0, 8), (5, 10, 12, 30, 16)), 4, -8, -8, hips=(3, 0, 0), face=SINGS, arm_l=CLAP,
            arm_r=reach((4, 70, 16), (1, -0.4, 0), (-0.8, 0.3, 0.3)))
SPREAD = pose(IDLE, arm_l=BALANCE, arm_r=BALANCE, face=GLAD)


# To the side and together again, with a clap.
STEP = turned(look(IDLE | feet((3.4, 0, 8), (3.8, -1, 20, 34)), 2, 10, 9, hips=(2.8, -1, 0), face=GLAD,
                   arm_l=reach((22, 60, 8), (0.8, -0.6, -0.4), (0.8, 0.5, 0.3)),
                   arm_r=reach((5, 62, 13), (1, -0.5, 0), (-0.8, 0.4, 0.3))), 0, 8)
CLAPS = turned(look(IDLE | feet((3.6, 0, 8), (3.6, 0, 8)), -6, 12, 10, hips=(2, 0, 0), face=SINGS,
                    arm_l=reach((15, 71, 11), (1, -0.6, 0), (-0.1, 1, 0.2), (0, 0.2, -0.9)),
                    arm_r=reach((-12.5, 71, 12), (0.4, -1, 0.2), (0.1, 1, 0.2), (0, 0.2, -0.9))), 0, 8)
# Down with a twist, and her arms are a wave.
TWIST = look(WIDE, 8, -20, -8, hips=(-3, -9, 0), pelvis=(6, 26, 0), chest=(0, -16, 0), knees=[10], face=GLAD,
             arm_l=reach((17, 56, 12), (1, -0.3, -0.4), (0.3, 0.5, 0.8)),
             arm_r=reach((17, 64, 4), (1, -0.3, -0.4), (0.6, 0.8, 0)))


def on_beats(*poses):
    """Each is there early in its beat, so that it is seen."""
    return [((i + part) / 8, p) for i, p in enumerate(poses) for part in (0.55, 0.85)]


def to_music(movement):
    """The beat goes through all of her: knees first, then hips, chest and head; heels come up by turns."""

    def result(part):
        p, (low, chest, head) = movement(part), (math.cos(16 * math.pi * part - late) for late in (0, 0.9, 1.7))
        side = math.cos(8 * math.pi * part)
        heels = {f"foot_{a}": p[f"foot_{a}"] + (0, 0, 0, max(14 * x * side, 0) * (p[f"foot_{a}"][4] < 1), 0)
                 for a, x in (("l", -1), ("r", 1))}
        return p | heels | {
            "hips": p["hips"] + (1.7 * side, -1.7 * (1 + low), 0), "pelvis": p["pelvis"] + (0, 0, 4 * side),
            "spine": p["spine"] + (2 * low, 0, -3.5 * side), "chest": p["chest"] + (3.5 * chest, 4 * side, 0),
            "head": p["head"] + (4.5 * head, 0, -4 * side),
        }

    return result


POINTS = back_to(WIDE, *on_beats(UP, DOWN, UP, TWIST, mirrored(UP), mirrored(DOWN), mirrored(UP)))
STEPS = back_to(WIDE, *on_beats(STEP, CLAPS, mirrored(STEP), mirrored(CLAPS), SWING, mirrored(SWING), ARMS_UP))
SPINS = jump(through(
    (0, IDLE), *on_beats(KNEE, mirrored(KNEE), KNEE, mirrored(KNEE)),
    *((0.6 + 0.07 * i, turned(SPREAD, 120 * i)) for i in (1, 2)), (0.82, turned(UP, 360)), (0.9, turned(UP, 360)),
    (1, turned(IDLE, 360)),
), 0.63, 0.76, 5)
DANCES = {f"seg_dance{i + 1}": (to_music(dance), 8 * BEAT, True) for i, dance in enumerate((POINTS, STEPS, SPINS))}
