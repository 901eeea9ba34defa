"""How girls stand, talk, sit and try things on; and their faces."""
import math

from Girls.gaits import SNEAK, SNEAK_FRAMES
from Girls.tempers import (
    MEASURES, MIREL as IDLE, MIREL_RESTS as REST, MIREL_SHIFTS as OTHER_LEG, ON_HIP, WAITS, alone, in_her_way,
)
from poses import STAND, bump, ease, face, feet, hang, pose, reach, turned
from transitions import back_to, fidgets, held, in_frames, jump, look, through

# ---- Arms

AT_CHEEK = reach((9.2, 69.5, 8.5), (0.7, -1, 0), (-0.1, 1, -0.1), (0, 0, -1), on="head")
AT_CHIN = reach((3.6, 67.5, 9.5), (0.8, -1, 0), (-0.5, 0.8, 0.1), (0.2, 0, -1), on="head")
OPEN = reach((15, 58, 10), (0.6, -0.8, -0.6), (0.5, 0.1, 0.8), (1, 0.2, -0.4))
LAP = reach((3.5, 47.5, 13), (1, -0.2, -0.6), (-0.7, -0.2, 0.6), (0.3, 0.5, 0.8), on="hips")
BALANCE = hang(12, 62, 18, 8)

# ---- Standing about

REST_2 = pose(
    IDLE | feet((6.5, 3.0, 20), (3.6, -0.8, 8)),
    hips=(-2.8, 0, 0), pelvis=(0, -5, -5), spine=(1, 3, 4), chest=(0, 3, 3), head=(1, 4, -5),
    arm_l=reach((1.5, 58.0, 8.6), (1, -0.8, 0), (-1, 0.1, 0), (0, 1, 0.2)),
    arm_r=reach((-0.5, 55.6, 7.4), (1, -0.8, 0), (-1, 0.1, 0), (0, 1, 0.2)),
)


def hair_behind_ear(p):
    up = look(p, 6, 12, -8, arm_r=reach((12, 76, 3), (1, -0.7, 0), (-0.3, 0.9, -0.3), (-0.6, 0, 0.8), on="head"))
    return (0.3, up), (
        0.55,
        look(up, -4, -10, 6, arm_r=reach((11.5, 72, -1), (1, -0.6, 0), (-0.2, 0.8, -0.6), (-0.6, 0, 0.8), on="head")),
    )


def turning(angle, steps, p=IDLE):
    """On the spot, with small steps; the head goes first."""
    ways = [turned(p, angle * i / steps) for i in range(steps + 1)]
    stepping = through(*((i / steps, p) for i, p in enumerate(ways)))

    def movement(part):
        ahead = math.copysign(26, angle) * bump(part**0.7)
        whole = angle * ease(part)
        return turned(look(stepping(part), 3 * bump(part), ahead), -whole) | {"motion": (0, 0, whole)}

    return movement


SO_BIG = reach((19, 66, 9), (0.8, -0.8, -0.4), (0.6, 0.5, 0.6), (-0.2, 0.9, -0.3))
OVER_THERE = reach((20, 70, 10), (0.8, -0.8, -0.4), (0.8, 0.5, 0.4), (-0.4, 0.8, 0))
EXPLAINS = look(IDLE, 4, 6, 4, arm_l=OPEN, hips=(0.4, -0.4, 0.8))
TELLS_ALL = look(IDLE, -3, -4, 6, arm_l=SO_BIG, arm_r=SO_BIG, chest=(-5, 0, 0), face=face(0, 0.9, 0, 0.5, 0.8))
SHOWS = look(IDLE, 0, -26, -4, arm_r=OVER_THERE, chest=(0, -8, 0), face=face(0, 0.6, 0, 0.4, 0.4))
COUNTING = reach((7, 61, 13), (1, -0.7, 0), (-0.3, 0.5, 0.8), (-0.5, 0.8, 0))
COUNTS = look(IDLE, 8, -6, -4, arm_l=OPEN, arm_r=COUNTING)
SHRUGS = look(IDLE, -3, 3, 9, arm_l=OPEN, arm_r=OPEN, chest=(-3, 0, 0), face=face(0, 1.2, 4, 0.1))
ON_HEART = reach((1.5, 60, 9), (1, -0.7, 0), (-0.8, 0.4, -0.3), (0, 0.8, 0.5))
POINTS_AT_HERSELF = look(IDLE, 5, 8, 6, arm_r=ON_HEART)
# To a song: from one leg to the other, with four claps.
CLAP, APART = (reach((x, 62, 12), (1, -0.8, -0.2), (-0.2, 0.8, 0.5), (0, 0.4, -0.8)) for x in (1.2, 6))
SWAYS = [
    look(IDLE, 2, 4 * side, 4 * side, hips=(2.4 * side, -0.3, 0.4), arm_l=arm, arm_r=arm,
         face=face(0, 0.7, 0, 0.4, 0.6))
    for side, arm in ((0.6, APART), (1, CLAP), (0.6, APART), (-0.3, CLAP), (-1, APART),
                      (-1, CLAP), (-0.4, APART), (0.4, CLAP))
]
FISTS = reach((8.5, 66, 9), (1, -0.6, -0.2), (-0.2, 0.9, 0.3), (-0.9, 0, -0.3))
STARTLED = pose(
    IDLE | feet((4.6, -2.5, 4), (5.2, -1.0, 8)),
    hips=(0, -2.5, -2.5), spine=(-5, 0, 0), chest=(-6, 0, 0), neck=(4, 0, 0), head=(2, 0, 0),
    arm_l=reach((8.5, 66, 11), (1, -0.6, -0.3), (0.3, 1, 0), (-1, 0, 0.2)),
    arm_r=reach((10, 63, 11), (1, -0.6, -0.3), (0.3, 1, 0), (-1, 0, 0.2)), face=face(-0.08, 1.6, 3, -0.2, 2.2),
)
CHEERS = pose(
    IDLE | feet((4.6, 0, 8), (4.6, 0, 8)), hips=(0, 0, 0), pelvis=(0, 0, 0), chest=(-6, 0, 0), head=(-4, 0, 0),
    arm_l=reach((20, 84, 4), (1, 0, -0.3)), arm_r=reach((20, 84, 4), (1, 0, -0.3)), face=face(0.5, 0.8, 0, 0.6, 1.4),
)
READY = pose(CHEERS, hips=(0, -6, 0), spine=(8, 0, 0), chest=(7, 0, 0), head=(-10, 0, 0), arm_l=hang(-26, 14, 30),
             arm_r=hang(-26, 14, 30), face=face(0, 0.2, 0, 0.4))


# ---- Sitting on a bench 24 high

SIT = pose(
    STAND | feet((3.2, 20, 4), (3.4, 17, 4)),
    hips=(0, -20.5, 0), pelvis=(-4, 0, 0), spine=(4, 0, 0), chest=(2, 0, 0), neck=(0, 4, 0), head=(2, 4, 2),
    arm_l=LAP, arm_r=LAP, knees=[-2], seat=[1],
)
SIT_2 = pose(SIT, spine=(10, 0, 0), chest=(6, -3, -3), head=(-2, 4, -7), arm_r=AT_CHEEK)


def dangling(p):
    """One foot swings."""

    def movement(part):
        foot = p["foot_r"] + (0, 3 + 2.2 * math.sin(4 * math.pi * part), 0, 12 * math.sin(4 * math.pi * part - 1), 3.2)
        return held(p | {"foot_r": foot})(part)

    return movement


# ---- Trying things on

DOWN_AT_SELF = look(IDLE, 26, 4, 0, spine=(5, 0, 0), face=face(0.15, 0.3, 0, 0.3))
PULLS = reach((7.5, 47, 8), (1, 0, -0.6), (-0.3, -0.9, 0.2), (-0.8, 0.2, 0.6), on="hips")
PULLS_OUT = reach((11, 49, 10), (1, 0, -0.6), (-0.3, -0.9, 0.2), (-0.8, 0.2, 0.6), on="hips")


def goes_round(idle, rest, cheers):
    """Once."""
    return through(
        (0, rest), (0.14, look(idle, 4, 20, 0, arm_l=hang(-10, 30, 30), arm_r=hang(30, 30, 40), hips=(0, -2, 0))),
        *((0.14 + 0.13 * i, look(turned(idle, 90 * i), 0, 24, 0, arm_l=BALANCE, arm_r=BALANCE)) for i in (1, 2, 3)),
        (0.7, turned(pose(cheers, arm_l=ON_HIP, arm_r=OPEN), 360)), (1, turned(rest, 360)), breaths=2,
    )


CUSTOM = {
    1: back_to(  # is it long enough?
        REST,
        (0.2, DOWN_AT_SELF | {"arm_l": PULLS, "arm_r": PULLS}),
        (0.4, look(DOWN_AT_SELF, 0, 14, 6, arm_l=PULLS_OUT, arm_r=PULLS, pelvis=(0, -12, 0))),
        (0.6, look(DOWN_AT_SELF, 0, -14, -6, arm_l=PULLS, arm_r=PULLS_OUT, pelvis=(0, 12, 0))),
        (0.8, look(IDLE, -2, 0, 7, arm_l=ON_HIP, arm_r=ON_HIP, face=face(0.1, 0.6, 0, 0.6, 0.5))),
        breaths=2,
    ),
    2: back_to(  # and the shoes? She looks over her shoulder
        REST,
        (0.25, look(IDLE | feet((4.0, 0, 4), (3.8, -12, 4, 62, 9)), 16, -42, 0, arm_l=BALANCE, arm_r=hang(-18, 16, 20),
                    hips=(3.2, 0, 1), chest=(4, -14, -6))),
        (0.45, look(IDLE | feet((4.0, 0, 4), (3.8, -13, 4, 74, 11)), 18, -44, 0, arm_l=BALANCE, arm_r=hang(-22, 16, 20),
                    hips=(3.4, 0, 1), chest=(4, -16, -7))),
        (0.72, look(IDLE | feet((4.0, 0, 4), (6.5, 6, 12, -28)), 24, -8, 0, hips=(2.6, 0, -1), arm_l=ON_HIP)),
        breaths=2,
    ),
    3: goes_round(IDLE, REST, CHEERS),
    4: jump(back_to(  # she must have it
        REST, (0.2, look(IDLE, 0, 0, 0, arm_l=AT_CHIN, arm_r=AT_CHIN, face=face(-0.08, 1.3, 0, 0.4, 1.4))),
        (0.36, pose(READY, arm_l=AT_CHIN, arm_r=AT_CHIN)), (0.56, pose(CHEERS, arm_l=AT_CHIN, arm_r=AT_CHIN)),
        (0.78, look(IDLE, 6, 0, 9, arm_l=AT_CHEEK, arm_r=AT_CHEEK, face=face(1, 0.6, 0, 0.6, 0.4))), breaths=2,
    ), 0.4, 0.54, 5),
}

# ---- Getting up from where she has fallen

ON_BACK = pose(
    STAND | feet((4.5, 17, 12, -78), (4.5, 16, 14, -74)),
    hips=(0, -41.5, -24), pelvis=(-88, 0, 0), spine=(-2, 0, 0), neck=(-6, 0, 0), head=(4, 6, 0),
    arm_l=hang(4, 28, 18), arm_r=hang(0, 34, 24), face=face(0.7, 0.3, 10, -0.3), seat=[1],
)
SITS_UP = pose(
    STAND | feet((4.5, 11, 10, -16), (4.8, 7, 10, -8)),
    hips=(0, -41, -21), pelvis=(-22, 0, 0), spine=(18, 0, 0), chest=(12, 0, 0), neck=(6, 0, 0), head=(4, -8, -5),
    arm_l=hang(-38, 20, 12), arm_r=reach((9, 74, 6), (1, -0.5, 0), (-0.4, 0.9, -0.2), (-0.5, 0, 0.8), on="head"),
    knees=[4], face=face(0.5, 0.5, 14, -0.4, 0.3), seat=[1],
)
SQUATS = pose(
    STAND | feet((4.6, 3, 10, 6), (4.6, 0, 10, 14)),
    hips=(0, -28, -6), pelvis=(34, 0, 0), spine=(14, 0, 0), chest=(8, 0, 0), neck=(-14, 0, 0), head=(-16, 0, 0),
    arm_l=hang(52, 10, 22), arm_r=hang(46, 10, 26), knees=[6], face=face(0, 0.2, 6, -0.1), seat=[1],
)
ON_FRONT = pose(
    STAND | feet((4.0, -44, 6, 74), (4.2, -43, 6, 72)),
    hips=(0, -42, -3), pelvis=(88, 0, 0), neck=(-6, 26, 0), head=(-8, 34, 0),
    arm_l=hang(120, 24, 60), arm_r=hang(110, 26, 70), face=face(0.7, 0.3, 10, -0.3),
)
ON_ALL_FOURS = pose(
    STAND | feet((4.6, -31, 4, 80), (4.8, -32, 4, 80)),
    hips=(0, -22, -11), pelvis=(72, 0, 0), spine=(4, 0, 0), neck=(-12, 0, 0), head=(-14, 0, 0),
    arm_l=hang(78, 4, 6, 0), arm_r=hang(78, 4, 6, 0), knees=[2], face=face(0.4, 0.4, 12, -0.4, 0.2),
)
KNEELS = pose(
    STAND | feet((5.0, 5, 8), (4.6, -19, 4, 70)),
    hips=(0, -23, -5), pelvis=(14, 0, 0), spine=(12, 0, 0), chest=(6, 0, 0), neck=(-4, 0, 0), head=(-4, 0, 0),
    arm_l=reach((7, 42, 20), (1, 0, -0.3), (-0.3, -0.6, 0.7), (-0.6, 0.4, 0.4), on="hips"), arm_r=hang(10, 14, 20),
    face=face(0.1, 0.4, 10, -0.2),
)

# ---- Stroking an animal that stands 31 before her, with its face to her right: between its ears, and behind them

BESIDE_IT = pose(
    KNEELS, hips=(0, -23, 0), pelvis=(14, 0, 0), spine=(12, 0, 0), chest=(6, 0, 0), neck=(-4, 0, 0), head=(-6, -12, 4),
    face=face(0.25, 0.5, 4, 0.7, 0.3),
)


def hand_on(x, y, **more):
    return pose(BESIDE_IT, arm_r=reach((x, y, 27), (1, -0.1, -0.3), (-0.2, -0.3, 1), (-1, 0, 0), "ground"), **more)


ON_HEAD, BEHIND_EARS = hand_on(12, 36.5, head=(-6, -20, 8)), hand_on(5, 33.5, head=(-4, -14, 2))
OFF_IT = hand_on(10, 41, head=(-8, -14, 8))
STROKES = through(
    (0, IDLE), (0.18, OFF_IT), (0.26, ON_HEAD), (0.36, BEHIND_EARS), (0.45, ON_HEAD), (0.54, BEHIND_EARS),
    (0.63, ON_HEAD), (0.72, BEHIND_EARS), (0.78, OFF_IT), (1, IDLE),
)

SHAKES_HEAD = [look(IDLE, 8, way, way / 4, face=face(0.6, 0.3, 8, 0.1)) for way in (14, -14)]
# ---- Faces

FACES = {
    "blink": face(1, corners=0.2),
    "emotion_sad": face(0.28, 0.5, 26, -2.0),
    "emotion_happy": face(0.1, 0.6, 0, 0.6, 0.9),
    "emotion_surprised": face(-0.08, 1.5, 0, -0.2, 2.0),
    "emotion_fear": face(-0.08, 0.9, 27, -2.0, 1.2),
    "emotion_disgust": face(0.45, -0.7, -10, -2.0, 0.3),
    "emotion_anger": face(0.22, -0.9, -18, -1.6),
    "emotion_questioning": face(0, 1.1, 7, -0.2, 0, -0.25),
    "emotion_embarassed": face(0.42, 0.4, 12, 0.6),
    # Of these the game shows three fifths.
    "phenome_m": face(0, 0, 0, 0.2, -0.4),
    "phenome_u": face(0, 0, 0, -1.0, 1.8),
    "phenome_o": face(0, 0.1, 0, -0.9, 3.0),
    "phenome_a": face(0, 0.1, 0, 0.4, 3.8),
    "phenome_e": face(0, 0, 0, 0.6, 1.2),
    "phenome_f": face(0, 0, 0, 0.3, 0.5),
}
MADE_UP = pose(STAND, head=(-2, 0, 0), arm_l=hang(4, 6), arm_r=hang(4, 6))


# ---- What she does with all that


def turns_head(p, *ways, **more):
    """Looks down, to her left and with her left side up, one after the other, and back."""
    step = 1 / (len(ways) + 1)
    return back_to(p, *(((i + 1) * step, look(p, *way)) for i, way in enumerate(ways)), breaths=2, **more)


def makes_up(**look_):
    return held(pose(MADE_UP, face=face(**look_)), 0.2, 2)


PLEASED = face(0.1, 0.6, 0, 0.6, 0.6)
LEFT, RIGHT = turning(90, 2), turning(-90, 2)

# Each waves in her own way.
WAVING = {
    "mirel": [reach((20 + x, 81 - abs(x) / 3, 6), (1, -0.6, -0.3), (x / 9, 1, 0), (-1, 0, 0)) for x in (-3, 3.5)],
    "tavi": [reach((20 + x, 90 - abs(x) / 2, 6), (1, -0.4, -0.3), (x / 9, 1, 0), (-1, 0, 0)) for x in (-8, 7)],
    "quila": [reach((18, 72, 11), (1, -1, -0.3), (x, 1, 0.1), (-1, 0, 0)) for x in (-0.5, 0.7)],
    "elowa": [reach((16 + x, 77, 9), (1, -0.8, -0.3), (x / 6, 1, 0.1), (-1, 0, 0)) for x in (-2, 2.5)],
}


def in_city(girl):
    """Each movement, its frames (60 a second), and whether it goes on from its end to its start. She can't walk while
    girls are swapped: that takes less than a second."""
    own, slow = in_her_way(girl), MEASURES[girl][0]
    (idle, rest, *_), startled, cheers, ready = WAITS[girl], own(STARTLED), own(CHEERS), own(READY)
    hello = [look(idle, -2, -4, 5, arm_r=arm, face=face(0, 0.7, 0, 0.6, 0.7)) for arm in WAVING[girl]]
    shakes = [(0.9, own(SHAKES_HEAD[0])), (0.95, own(SHAKES_HEAD[1])), (1, idle)]
    sways = [own(p) for p in (*SWAYS, SWAYS[0])]
    your_turn = [look(idle, 0, 14, 6, arm_l=OPEN, face=PLEASED), look(idle, -2, 10, -5, arm_l=OPEN)]
    spread = pose(idle, arm_l=BALANCE, arm_r=BALANCE)
    return {
        "seg_sneak1": (SNEAK, SNEAK_FRAMES, True),
        "seg_clap": (through(*((i / 8, p) for i, p in enumerate(sways)), breaths=2), 128, True),
        "seg_wave1": (back_to(idle, *((0.24 + 0.12 * i, hello[(i + 1) % 2]) for i in range(5))), round(130 * slow),
                      False),
        "seg_surprised1": (jump(back_to(idle, (0.26, startled), (0.6, look(startled, 0, 6, 4))), 0.08, 0.2, 2.5),
                           round(110 * slow), False),
        "seg_getup_back": (through((0, ON_BACK), (0.36, SITS_UP), (0.62, SQUATS), (0.84, idle), *shakes), 190, False),
        "seg_getup_front": (through((0, ON_FRONT), (0.34, ON_ALL_FOURS), (0.6, KNEELS), (0.84, idle), *shakes), 190,
                            False),
        "seg_charswap_a1": (back_to(idle, (0.3, your_turn[0]), (0.6, your_turn[1])), 54, False),
        "seg_charswap_b1": (jump(back_to(idle, (0.26, ready), (0.5, cheers), (0.72, pose(ready, arm_r=ON_HIP))),
                                 0.3, 0.54, 6), 58, False),
        "seg_charswap_b2": (through(
            (0, idle), (0.2, look(idle, 3, -20, hips=(0, -2, 0), arm_l=hang(30, 30, 30), arm_r=hang(-14, 30, 30))),
            (0.4, turned(spread, 120)), (0.56, turned(spread, 240)),
            (0.76, turned(look(rest, -3, 0, 5, face=PLEASED), 360)), (1, turned(idle, 360)),
        ), 58, False),
        "seg_sit_idle": (held(SIT, 0.7, 0.42), 170, True),
        "seg_clothescustom3": (goes_round(idle, rest, cheers), 190, False),
        **{f"seg_static_{name}": (lambda part, look=look: pose(face=look), 0, False) for name, look in FACES.items()},
    }


MOVEMENTS = in_city("mirel") | alone("mirel") | {
    "seg_breathe1": (*fidgets(IDLE, -1, 38), True),  # on screens she doesn't turn away
    "seg_rest1": (*in_frames(REST, (54, look(REST, 1, 12, 3)), (50, OTHER_LEG), (90, look(OTHER_LEG, 2, -14, -3)),
                             (56, REST), (60, REST)), True),  # in shops she keeps her face to the mirror
    "seg_breathe2": (turns_head(IDLE, (-3, 34, 4), (0, 30, 2), (4, -30, -5)), 280, True),
    "seg_turnleft": (LEFT, 44, False),
    "seg_turnright": (RIGHT, 44, False),
    "seg_turn180left": (turning(180, 3), 66, False),
    "seg_turn180right": (turning(-180, 3), 66, False),
    "seg_turn_left": (LEFT, 44, False),
    "seg_turn_right": (RIGHT, 44, False),
    "seg_rest1_idle": (back_to(REST, *hair_behind_ear(REST), breaths=2), 230, True),
    "seg_breathe1torest2": (through((0, IDLE), (1, REST_2)), 54, False),
    "seg_rest1_to_rest2": (through((0, REST), (1, REST_2)), 60, False),
    "seg_rest2": (held(REST_2), 170, True),
    "seg_rest2_idle": (turns_head(REST_2, (0, 30, 4), (6, -24, -8)), 230, True),
    "seg_rest2_to_rest1": (through((0, REST_2), (1, REST)), 60, False),
    "seg_rest2_to_breathe1": (through((0, REST_2), (1, IDLE)), 54, False),
    "seg_sit_idle2": (dangling(SIT_2), 190, True),
    "seg_clothescustom1": (CUSTOM[1], 250, False),
    "seg_clothescustom2": (CUSTOM[2], 240, False),
    "seg_clothescustom4": (CUSTOM[4], 180, False),
    "seg_makeup_neutralbreathe": (held(MADE_UP, 0.3), 180, True),
    "seg_makeup_lipsbreathe": (makes_up(brows=0.3, corners=-0.3, jaw=0.6), 180, True),
    "seg_makeup_eyelbreathe": (makes_up(brows=0.3, corners=0.1, wink=1), 180, True),
    "seg_makeup_eyerbreathe": (makes_up(brows=0.3, corners=0.1, wink=-1), 180, True),
    "seg_makeup_wipeoff": (makes_up(shut=1, brows=-0.3, slant=6, corners=-0.2), 120, True),
}
