"""What girls do now and then, with animals, things and people."""
from Girls.dances import DANCES as ON_FLOOR
from Girls.gaits import JOG, JOG_FRAMES
from Girls.moves import BALANCE, BESIDE_IT, CHEERS, FISTS, IDLE, READY, STARTLED, STROKES
from poses import STAND, ease, face, feet, hang, pose, reach, turned
from transitions import back_to, held, in_air, jump, look, on_leg, through, towards

LAUGHS = face(1, 0.7, 0, 0.7, 1.6)

# ---- Into a heap of leaves: two steps of run-up, a jump, and she is in it up to her hips. Her legs are in the ground,
# for nobody sees them, and so her skirt hangs down.

IN_LEAVES = pose(
    STAND | feet((4.3, -6, 8, 0, -26), (4.3, -6, 8, 0, -26)),
    hips=(0, -26, -6), pelvis=(-4, 0, 0), spine=(4, 0, 0), chest=(2, 0, 0), neck=(-2, 0, 0), head=(-4, 0, 0),
    arm_l=hang(12, 58, 30), arm_r=hang(12, 58, 30), face=LAUGHS,
)
INHALES = pose(
    IN_LEAVES, spine=(-4, 0, 0), chest=(-10, 0, 0), neck=(-6, 0, 0), head=(-16, 0, 4),
    face=face(0.6, 1.4, 12, -0.6, 1.8), **dict.fromkeys(("arm_l", "arm_r"), hang(20, 50, 70)),
)
SNEEZES = pose(
    IN_LEAVES, spine=(16, 0, 0), chest=(18, 0, 0), neck=(6, 0, 0), head=(14, 0, 0), face=face(1, -0.8, 0, -0.4, 2.0),
    **dict.fromkeys(("arm_l", "arm_r"), hang(-30, 46, 10)),
)
WHERE_ARE_THEY = pose(IN_LEAVES, chest=(-4, 0, 0), head=(-14, 12, 6), face=face(-0.08, 1.5, 4, -0.2, 1.6))
FLIES = pose(
    CHEERS | feet((5, 9, 6, -10), (5, -7, 6, 40)), hips=(0, 0, 0), spine=(-4, 0, 0), face=face(-0.08, 1.3, 0, 0.6, 2.2)
)
SHAKES = [look(IN_LEAVES, 6, way, way / 3) for way in (20, -20)]
RUN, FLIGHT, ALL = 26, 24, 420  # frames
PLAYS = through(  # a leaf is at her nose, and then no leaf is
    (0, IN_LEAVES), (0.07, IN_LEAVES), (0.1, INHALES), (0.115, pose(INHALES, chest=(-4, 0, 0), head=(-6, 0, 2))),
    (0.145, INHALES), (0.165, SNEEZES), (0.2, SNEEZES), (0.25, WHERE_ARE_THEY),
    (0.36, look(WHERE_ARE_THEY, 0, -26, -8)), (0.44, IN_LEAVES), (0.5, SHAKES[0]), (0.56, SHAKES[1]),
    (0.64, IN_LEAVES), (1, IN_LEAVES), breaths=4,
)


def jumps_in(part):
    frame, far, near = part * ALL, -122, -44
    if frame < RUN:
        p = towards(JOG(frame / JOG_FRAMES % 1), FLIES, max(frame - RUN + 9, 0) / 9)
        return turned(p | {"motion": (0, 0, 0), "face": FLIES["face"]}, 0, z=far + (near - far) * frame / RUN)
    way = (frame - RUN) / FLIGHT
    if way < 1:
        down = ease(max(way - 0.55, 0) / 0.45)
        return in_air(towards(turned(FLIES, 0, z=near * (1 - way)), IN_LEAVES, down), 26 * 4 * way * (1 - way))
    return PLAYS((frame - RUN - FLIGHT) / (ALL - RUN - FLIGHT))


# ---- A paper for somebody, and what was in a present

GIVES = look(
    IDLE, 4, 0, 8, hips=(0.5, -2.2, 2.4), spine=(10, 0, 0), chest=(4, 8, 0), face=face(0, 0.9, 0, 0.7, 0.6),
    arm_r=reach((7, 64, 22), (1, -0.7, -0.2), (0, 0.1, 1)),
)
TAKES_OUT = look(IDLE, 12, -16, -6, hips=(2.6, -0.8, -1), chest=(0, -12, 0), face=face(0.3, 0.4, 0, 0.5),
                 arm_r=reach((13, 52, -3), (1, 0.3, -0.6), (-0.4, -0.8, 0.2), on="hips"))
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
UP = reach((22, 87, 9), (1, 0, -0.3))
ARMS_UP = pose(CHEERS, face=SHOUTS, arm_l=UP, arm_r=UP)
HURRAHS = [
    jump(jump(back_to(IDLE, (0.12, READY), (0.26, ARMS_UP), (0.42, READY), (0.56, ARMS_UP), (0.8, ARMS_UP)),
              0.15, 0.33, 11), 0.45, 0.63, 9),
    back_to(IDLE, (0.1, FIST_DOWN), (0.22, FIST_UP), (0.36, FIST_UP), (0.46, FIST_DOWN), (0.74, FIST_DOWN)),
    back_to(IDLE, (0.12, look(IDLE, 3, -20, hips=(0, -2, 0), arm_l=hang(30, 30, 30), arm_r=hang(-14, 30, 30))),
            (0.3, TA_DA), (0.54, look(TA_DA, 4, 8, -12, hips=(-2, -1.6, 0))), (0.8, TA_DA)),
    back_to(IDLE, *((0.16 * (i + 1), DANCES[i % 2]) for i in range(5))),
]

# The picture beside her reward is taken a quarter of a second after these begin: she is there at once, and stays. It
# ends right beside her left arm.
WIDE = reach((33, 76, 7), (0.3, -1, -0.2), (1, 0.5, 0), (-0.4, 0.8, 0))
WON = [
    look(ARMS_UP | feet((5, 0, 10), (4, 6, 20)), -2, 0, 6),
    look(TA_DA, 0, 4, 6, arm_l=UP),
    look(on_leg(IDLE | feet((3, 0, 8), (5, -9, 14, 46, 14)), 1, 2.4), -4, 0, -8, arm_l=UP, arm_r=WIDE, face=SHOUTS),
    look(ARMS_UP | feet((4.4, 0, 8, 20), (4.6, 0, 10, 20)), -2, 0, -5, hips=(0, 1, 0)),  # on tiptoe
]

# ---- Over what children have chalked: on one foot, on both, and the sky is reached

ONE_FOOT = pose(CHEERS | feet((0.8, 0, 4), (3.4, -7, 8, 46, 13)), hips=(2.4, -2, 0), spine=(5, 0, 2), head=(8, 0, 4),
                arm_l=BALANCE, arm_r=hang(-6, 66, 14), face=face(0, 1.0, 0, 0.6, 0.8))
BOTH_FEET = pose(READY | feet((7.5, 0, 12), (7.5, 0, 12)), head=(2, 0, 0), arm_l=hang(24, 40, 60),
                 arm_r=hang(24, 40, 60), face=face(0, 0.9, 0, 0.8, 1.6))
HOPS = [IDLE, ONE_FOOT, BOTH_FEET, ONE_FOOT, BOTH_FEET, ONE_FOOT, BOTH_FEET]
HOP, HOPPED, SCOTCH = 20, 132, 300  # frames, and how far she gets
REACHES = through((0, BOTH_FEET), (0.1, READY), (0.2, ARMS_UP), (0.7, ARMS_UP), (1, IDLE))


def hops_over(part):
    number, way = divmod(part * SCOTCH / HOP, 1)
    if number + 1 >= len(HOPS):
        reaches = REACHES((part * SCOTCH / HOP - len(HOPS) + 1) / (SCOTCH / HOP - len(HOPS) + 1))
        return reaches | {"motion": (0, HOPPED, 0)}
    flies = min(max((way - 0.25) / 0.75, 0), 1)  # she stands a moment
    p = towards(HOPS[int(number)], HOPS[int(number) + 1], ease(flies))
    p = in_air(p, 40 * flies * (1 - flies)) if 0 < flies < 1 else p
    return p | {"motion": (0, HOPPED * (number + ease(flies)) / (len(HOPS) - 1), 0)}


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

# ---- A treat for her pet, which sits 43 before her, out of her hand. That stays where it is, and tickles its chin.


def under_chin(up, ahead, **more):
    hand = reach((9, 21 + up, 17 + ahead), (1, -0.4, -0.3), (-0.1, 0.1, 1), (1, 0.3, 0), "ground")
    return pose(BESIDE_IT, arm_r=hand, head=(-2, -4, 2), **more)


OFFERS = under_chin(0, 0)
TICKLES = [under_chin(up, ahead, face=face(0.25, 0.5, 4, 0.9, 0.5)) for up, ahead in ((2.5, 3), (0.5, 1))]
FEEDS = back_to(
    IDLE, (0.15, under_chin(4, -3)), (0.19, OFFERS), (0.37, OFFERS), (0.41, TICKLES[0]),
    *((0.445 + 0.035 * i, TICKLES[(i + 1) % 2]) for i in range(11)), (0.86, OFFERS),
)


def trembles(p):
    return held(p, 0.35, blink=0.8)


DEEDS = {
    **ON_FLOOR,
    # What she says meanwhile takes up to 240 frames: whoever is done sooner would kneel down once more.
    "seg_stroke": (lambda part: STROKES(min(part * 240 / 180, 1)), 240, False),  # as long as the animal's, and stands
    "seg_feed": (FEEDS, 240, False),
    "seg_leaves": (jumps_in, ALL, False),
    "seg_hopscotch": (hops_over, SCOTCH, False),
    "seg_gives": (back_to(IDLE, (0.16, TAKES_OUT), (0.36, GIVES), (0.72, look(GIVES, 6, 0, -10))), 100, False),
    "seg_holds_up": (back_to(IDLE, (0.2, STARTLED), (0.45, HOLDS_UP), (0.8, HOLDS_UP)), 150, False),
    **{f"seg_hurrah{i + 1}": (movement, 120, False) for i, movement in enumerate(HURRAHS)},
    **{f"seg_won{i + 1}": (held(p), 180, True) for i, p in enumerate(WON)},
    "seg_statue1": (trembles(LAMP), 180, True),
    "seg_statue2": (trembles(TREE), 180, True),
    "seg_statue3": (trembles(DUMMY), 180, True),
}
