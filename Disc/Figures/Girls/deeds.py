"""What girls do now and then, with animals, things and people."""
from Girls.gaits import JOG, JOG_FRAMES
from Girls.moves import BALANCE, CHEERS, FISTS, IDLE, OPEN, READY, STARTLED, STROKES
from poses import STAND, ease, face, feet, hang, pose, reach, turned
from transitions import back_to, held, in_air, jump, look, on_leg, through, towards

LAUGHS = face(1, 0.7, 0, 0.7, 1.6)

# ---- Into a heap of leaves: two steps of run-up, a jump, and she sits in it

IN_LEAVES = pose(
    STAND | feet((6.5, 41, 16, -60, 1), (6.0, 40, 14, -56, 2)),
    hips=(0, -41, -6), pelvis=(-12, 0, 0), spine=(8, 0, 0), chest=(4, 0, 0), neck=(-2, 0, 0), head=(-4, 0, 0),
    arm_l=hang(12, 58, 30), arm_r=hang(12, 58, 30), knees=[8], seat=[1], face=LAUGHS,
)
THROWS = pose(
    IN_LEAVES, chest=(-6, 0, 0), head=(-12, 0, 0), arm_l=reach((14, 86, 4), (1, 0, -0.3)),
    arm_r=reach((14, 86, 4), (1, 0, -0.3)), face=face(0.1, 1.0, 0, 0.7, 2.0),
)
SCOOPS = pose(
    IN_LEAVES, spine=(18, 0, 0), chest=(10, 0, 0), head=(4, 0, 0), arm_l=reach((8, 46, 17), (1, 0, -0.5)),
    arm_r=reach((8, 46, 17), (1, 0, -0.5)),
)
FLIES = pose(
    CHEERS | feet((5, 9, 6, -10), (5, -7, 6, 40)), hips=(0, 0, 0), spine=(-4, 0, 0), face=face(-0.08, 1.3, 0, 0.6, 2.2)
)
SHAKES = [look(IN_LEAVES, 6, way, way / 3) for way in (20, -20)]
RUN, FLIGHT, ALL = 26, 24, 420  # frames
PLAYS = through(
    (0, IN_LEAVES), (0.1, SCOOPS), (0.16, THROWS), (0.26, IN_LEAVES), (0.32, SHAKES[0]), (0.38, SHAKES[1]),
    (0.46, IN_LEAVES), (0.56, SCOOPS), (0.62, THROWS), (0.74, IN_LEAVES), (1, IN_LEAVES), breaths=4,
)


def jumps_in(part):
    frame, far, near = part * ALL, -122, -44
    if frame < RUN:
        p = towards(JOG(frame / JOG_FRAMES % 1), FLIES, max(frame - RUN + 9, 0) / 9)
        return turned(p | {"motion": (0, 0, 0), "face": FLIES["face"]}, 0, z=far + (near - far) * frame / RUN)
    way = (frame - RUN) / FLIGHT
    if way < 1:
        # Feet first: she sits down only where the leaves hide her skirt.
        flies, down = turned(FLIES, 0, z=near * (1 - way)), ease(max(way - 0.55, 0) / 0.45)
        p = towards(flies, IN_LEAVES, down)
        p |= {foot: flies[foot] + (IN_LEAVES[foot] - flies[foot]) * down**0.6 for foot in ("foot_l", "foot_r")}
        return in_air(p, 26 * 4 * way * (1 - way))
    return PLAYS((frame - RUN - FLIGHT) / (ALL - RUN - FLIGHT))


# ---- A paper for somebody, and what was in a present

GIVES = look(
    IDLE, 2, 0, 4, hips=(0.5, -0.6, 1.6), spine=(5, 0, 0), face=face(0, 0.7, 0, 0.6, 0.6),
    arm_r=reach((6, 61, 21), (1, -0.7, -0.2), (0, 0.1, 1)),
)
HOLDS_UP = pose(
    CHEERS, chest=(-3, 0, 0), head=(4, 0, 0),
    **dict.fromkeys(("arm_l", "arm_r"), reach((11, 66, 20), (1, -0.8, 0), (0, 0.6, 0.8), (-0.6, 0.6, 0))),
    face=face(-0.08, 1.3, 0, 0.6, 1.6),
)

# ---- Something is done, and she is glad: each task ends with another one of these

SHOUTS = face(-0.05, 1.1, 0, 0.7, 2.0)
FIST_UP = look(IDLE | feet((4.4, 0, 8, 20), (4.6, 0, 10, 20)), -8, -8, 10, hips=(-1.5, 1, 0), chest=(-4, 0, 10),
               arm_l=hang(-8, 16, 30), arm_r=reach((27, 92, 8), (0.4, -1, -0.2), (0.3, 1, 0), (-0.8, 0, -0.4)),
               face=SHOUTS)
FIST_DOWN = pose(READY, hips=(0, -8, 0), spine=(12, 0, -4), head=(-14, 0, 0), arm_l=hang(-30, 24, 70),
                 arm_r=reach((17, 60, 15), (0.9, -0.6, -0.6), (-0.1, 1, 0.2), (-0.9, 0, 0)),
                 face=face(0.9, -0.2, 0, 0.8, 1.6))
TA_DA = look(IDLE | feet((5, 0, 10), (4, 6, 20)), -5, 0, 8, hips=(1, -1, 0), face=SHOUTS, **dict.fromkeys(
    ("arm_l", "arm_r"), reach((24, 78, 8), (0.6, -0.8, -0.4), (0.9, 0.5, 0.2), (-0.3, 0.8, 0))))
DANCES = [
    look(on_leg(IDLE, side, 3.2), -4, 0, 8 * side, pelvis=(0, 8 * side, 6 * side), face=SHOUTS, **{
        f"arm_{up}": reach((21, 86, 10), (1, 0, -0.3), (0.3, 1, 0), (-0.9, 0, -0.3)), f"arm_{down}": FISTS})
    for side, up, down in ((1, "l", "r"), (-1, "r", "l"))
]
ARMS_UP = pose(CHEERS, face=SHOUTS, **dict.fromkeys(("arm_l", "arm_r"), reach((22, 87, 9), (1, 0, -0.3))))
HURRAHS = [
    jump(jump(back_to(IDLE, (0.12, READY), (0.26, ARMS_UP), (0.42, READY), (0.56, ARMS_UP), (0.8, ARMS_UP)),
              0.15, 0.33, 11), 0.45, 0.63, 9),
    back_to(IDLE, (0.18, FIST_UP), (0.34, FIST_DOWN), (0.72, FIST_DOWN)),
    through((0, IDLE), (0.12, look(IDLE, 3, -20, hips=(0, -2, 0), arm_l=hang(30, 30, 30), arm_r=hang(-14, 30, 30))),
            *((0.12 + 0.11 * i, turned(pose(IDLE, arm_l=BALANCE, arm_r=OPEN), 120 * i)) for i in (1, 2)),
            (0.5, turned(TA_DA, 360)), (0.8, turned(TA_DA, 360)), (1, turned(IDLE, 360))),
    back_to(IDLE, *((0.16 * (i + 1), DANCES[i % 2]) for i in range(5))),
]

# ---- Who isn't to be seen stands quite still, as something else

NOT_ME = face(-0.08, 1.2, 0, -0.3, 0.1)
LAMP = pose(
    STAND | feet((2.6, 0, 4), (2.6, 0, 4)), head=(-4, 0, 0),
    **dict.fromkeys(("arm_l", "arm_r"), reach((27, 78, 0), (0.2, 1, 0), (0.2, -1, 0), (0, 0, 1))), face=NOT_ME,
)
TREE = pose(
    STAND | feet((1.6, 0, 4), (3.4, 2, 40, 30, 17)), hips=(2.6, 0, 0), pelvis=(0, 0, 3),
    chest=(0, 0, -7), head=(0, 0, 9),
    arm_l=reach((22, 84, 0), (0.6, -1, 0), (0.5, 1, 0)), arm_r=reach((23, 72, 0), (0.4, 1, 0), (1, -0.3, 0)),
    face=NOT_ME,
)
DUMMY = pose(
    STAND | feet((4, 5, 14), (4, -3, 20)), pelvis=(0, -14, 0), chest=(0, 10, -4), head=(-4, 22, -6),
    arm_l=reach((13, 50, 1), (1, 0.3, -0.5), (1, 0.2, 0.4), (0, 1, 0)),
    arm_r=reach((26, 72, 4), (0.2, -1, 0), (0.6, 0.8, 0.1), (-0.6, 0.6, 0)), face=face(-0.08, 0.6, 0, 1.0, 1.0),
)


def trembles(p):
    return held(p, 0.35, blink=0.8)


DEEDS = {
    "seg_stroke": (STROKES, 150, False),
    "seg_leaves": (jumps_in, ALL, False),
    "seg_gives": (back_to(IDLE, (0.25, GIVES), (0.6, GIVES)), 100, False),
    "seg_holds_up": (back_to(IDLE, (0.2, STARTLED), (0.45, HOLDS_UP), (0.8, HOLDS_UP)), 150, False),
    **{f"seg_hurrah{i + 1}": (movement, 120, False) for i, movement in enumerate(HURRAHS)},
    "seg_statue1": (trembles(LAMP), 180, True),
    "seg_statue2": (trembles(TREE), 180, True),
    "seg_statue3": (trembles(DUMMY), 180, True),
}
