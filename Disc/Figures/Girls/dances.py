"""On the hall's dance floor, to its music."""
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


def on_beats(*poses):
    return [((i + 0.7) / 8, p) for i, p in enumerate(poses)]


POINTS = back_to(WIDE, *on_beats(UP, DOWN, UP, DOWN, mirrored(UP), mirrored(DOWN), mirrored(UP)))
SWINGS = back_to(WIDE, *on_beats(SWING, mirrored(SWING), SWING, ARMS_UP, mirrored(SWING), SWING, ARMS_UP))
SPINS = jump(through(
    (0, IDLE), *on_beats(KNEE, mirrored(KNEE), KNEE, mirrored(KNEE)),
    *((0.6 + 0.07 * i, turned(SPREAD, 120 * i)) for i in (1, 2)), (0.83, turned(UP, 360)), (1, turned(IDLE, 360)),
), 0.63, 0.76, 5)
DANCES = {f"seg_dance{i + 1}": (dance, 8 * BEAT, True) for i, dance in enumerate((POINTS, SWINGS, SPINS))}
