"""The 36 poses for the camera. Their names tell the buttons: cross is cool, circle is sweet, square is a model's and
triangle is glamorous. Each has three poses; mixed ones stand like the first button and hold themselves like the second.
"""
from Girls.moves import AT_CHEEK, BALANCE, CHEERS, IDLE, ON_HIP, OPEN, READY
from poses import STAND, face, feet, hang, mirrored, pose, reach, turned
from transitions import jump, through

UP = reach((20, 84, 4), (1, 0, -0.4), (0.5, 1, 0.1), (-1, 0.5, 0))
BEHIND_HEAD = reach((10, 77, -6), (1, 0.5, -0.1), (-0.9, 0.3, -0.2), (0, -1, 0))
IN_HAIR = reach((13, 77.5, 1), (1, 0.1, 0.1), (-0.3, 0.9, -0.3), (-0.6, 0, 0.8))
SKIRT = reach((14.5, 48, 3), (1, 0, -0.6), (0.5, -0.8, 0.2), (-0.3, 0, 1), on="hips")
KISS = reach((2.5, 68.5, 12.5), (0.9, -0.7, 0), (-0.5, 0.85, -0.1), (0.8, 0.4, -0.3), on="head")
SMILE, LAUGH = face(0.08, 0.6, 0, 0.6, 0.3), face(0.45, 0.8, 0, 0.7, 1.5)
FOLDED = (
    reach((-3.5, 60, 9.4), (1, -0.8, 0), (-1, 0.2, 0), (0, 1, 0.2)),
    reach((-4.5, 56.8, 7.6), (1, -0.8, 0), (-1, 0.1, 0), (0, 1, 0.2)),
)
SALUTE = reach((11.5, 84, 7.5), (1, 0.1, 0.2), (-0.7, 0.6, 0), (0.2, 0, -1), on="head")
HELLO = reach((19.5, 78.5, 6), (1, -0.6, -0.2), (0.1, 1, 0), (-1, 0, 0))
WOUND = reach((9.5, 57, 8), (1, -0.3, -0.6), (-0.3, 0.6, 0.6), (-0.6, 0.3, 0.2))
COOL, WINK = face(0.3, 0.25, -4, 0.25), face(0, 0.6, 0, 0.6, 0.6, -1)


BELOW = ("foot_l", "foot_r", "hips", "pelvis", "knees")


def stance(*stands, hips, pelvis=(0, 0, 0), knees=4, away=0):
    """How she stands, perhaps turned away."""
    stands = pose(STAND | feet(*stands), hips=hips, pelvis=pelvis, knees=[knees])
    return {part: turned(stands, away)[part] for part in BELOW}


def bearing(left, right, look, spine=(0, 0, 0), chest=(0, 0, 0), head=(0, 0, 0)):
    """How she holds herself above the hips."""
    up = pose(
        arm_l=left, arm_r=right, face=look, spine=spine, chest=chest, neck=[i * 0.35 for i in head],
        head=[i * 0.65 for i in head],
    )
    return {part: up[part] for part in ("arm_l", "arm_r", "face", "spine", "chest", "neck", "head")}


# For each button three ways to stand, the boldest last, and three ways to hold herself.
STANCES = {
    "x": (
        stance((3.4, -0.6, 12), (8.6, 4.4, 30, -14), hips=(4.2, 0, 0), pelvis=(0, 6, 9)),
        stance((9.0, 0, 20), (9.0, 0, 20), hips=(0, 0, 0)),
        stance((3.4, -1, 10), (-2.2, 5.5, -10, 34), hips=(2.8, 0, -0.6), pelvis=(0, 6, 5), knees=0),
    ),
    "crc": (
        stance((4.6, 0, -20), (4.6, 0, -20), hips=(0, -2.6, 0), knees=-12),
        stance((3.4, 0, 6), (4.4, -13, 10, 64, 10), hips=(2.4, 0, 1), pelvis=(0, -4, 4)),
        stance((3.4, 0, 8), (3.2, 8, -6, 30, 15), hips=(2.2, 0, -1), pelvis=(0, 6, -4), knees=-4),
    ),
    "sqr": (
        stance((2.6, -4.5, 26), (1.6, 7.5, 4), hips=(1.4, 0, -2.2), pelvis=(0, -12, 5)),
        stance((12.5, 1, 40), (9.5, -1, 12), hips=(6.5, -7.5, 0), pelvis=(0, 8, -3), knees=8),
        stance((3.2, 2.5, 0), (3.6, -7.5, 16, 30), hips=(1.4, 0, 1), away=62),
    ),
    "tri": (
        stance((6.6, 4.6, 26, 16), (3.2, -1.6, 10), hips=(-3.4, 0, -0.4), pelvis=(0, -8, -7)),
        stance((0.5, -7.5, 20, 34), (3.8, 3, 10), hips=(-1.6, -5.5, -0.6), pelvis=(6, 0, -2), knees=8),
        stance((3.2, 0, 10), (6.8, 3, 20, 16), hips=(3.0, 0, 0), pelvis=(0, 0, 6), away=128),
    ),
}
BEARINGS = {
    "x": (
        bearing(ON_HIP, SALUTE, SMILE, (0, -3, -8), (-3, -4, -5), (-2, -4, 10)),
        bearing(ON_HIP, ON_HIP, COOL, (-3, 0, 0), (-4, 14, 0), (-4, -20, -5)),
        bearing(*FOLDED, COOL, (-2, 0, -4), (-3, -8, -2), (2, 10, 10)),
    ),
    "crc": (
        bearing(AT_CHEEK, AT_CHEEK, SMILE, (2, 0, 0), (2, 0, 0), (2, 0, 11)),
        bearing(HELLO, hang(-16, 34, 8), LAUGH, (0, 0, -4), (-3, 0, -3), (-2, 0, 9)),
        bearing(UP, UP, LAUGH, (-2, 0, 3), (-5, 0, 3), (-5, 0, -5)),
    ),
    "sqr": (
        bearing(ON_HIP, BEHIND_HEAD, COOL, (0, 4, -4), (-4, 6, -6), (-2, -4, 7)),
        bearing(ON_HIP, UP, COOL, (0, 0, 8), (-3, 0, 7), (-4, -16, -3)),
        bearing(hang(-16, 18, 14), ON_HIP, COOL, (-3, 0, 0), (-5, 0, 0), (0, 0, 5)),
    ),
    "tri": (
        bearing(OPEN, KISS, WINK, (0, 2, 5), (0, 6, 4), (2, 4, -8)),
        bearing(SKIRT, SKIRT, SMILE, (6, 0, 0), (5, 0, 0), (6, 0, 9)),
        bearing(IN_HAIR, ON_HIP, SMILE, (-3, 0, 0), (-5, 0, 0), (-4, 0, -6)),
    ),
}


def shape(stand, hold):
    """Whoever stands turned away looks back over her shoulder, as far as a neck goes."""
    p = IDLE | stand | hold
    if p["pelvis"][1] > 30:
        for part, share in (("spine", 0.14), ("chest", 0.17), ("neck", 0.2), ("head", 0.34)):
            p[part] = p[part] - (0, share * p["pelvis"][1], 0)
    return p


def basic(button, number):
    return shape(STANCES[button][number], BEARINGS[button][number])


# How she gets there: into her knees and a little the other way, out of that with a spring, a bit too far, and then she
# stands. While she is looked at she isn't a statue: twice she moves to the beat.


def gathers(p, low=5.5):
    back = {part: p[part] * (0, -0.4, -0.5) for part in ("pelvis", "spine", "chest")}
    return pose(
        IDLE | back, hips=p["hips"] * (-0.5, 0, 0.3) - (0, low, 0), spine=back["spine"] + (9, 0, 0),
        chest=back["chest"] + (7, 0, 0), neck=(-4, 0, 0), head=p["head"] * (0, -0.3, -0.7) + (-2, 0, 0), knees=[5],
        arm_l=WOUND, arm_r=WOUND, face=face(0.25, 0.2, -4, 0.6),
    )


def beyond(p):
    further = {part: p[part] * 1.3 for part in ("spine", "chest", "neck", "head")}
    return p | further | {"hips": p["hips"] * (1.15, 1, 1) + (0, 1, 0), "chest": further["chest"] - (3, 0, 0)}


def on_beat(p, side):
    """Her hip and her head go out to one side."""
    return p | {
        "hips": p["hips"] + (1.6 * side, -1.3, 0), "pelvis": p["pelvis"] + (0, 0, 3.5 * side),
        "spine": p["spine"] - (0, 0, 3 * side), "chest": p["chest"] + (2, 3 * side, -2 * side),
        "head": p["head"] + (-2, -4 * side, 7 * side), "face": p["face"] + face(0, 0.3, 0, 0.2, 0.3),
    }


def breathe(p):
    """The same pose after a while, a little further."""
    further = {
        "chest": p["chest"] * 1.15 - (1, 0, 0),
        "head": p["head"] + (-1, 0, 1.5),
        "hips": p["hips"] * (1.08, 1, 1),
    }
    return p | further


def springs(frame, p):
    """Is there in that frame, and stands 10 later."""
    return [(frame - 13, gathers(p)), (frame, beyond(p)), (frame + 10, p)]


def poses_for(frame, end, p):
    """Until then."""
    side = -1 if p["hips"][0] > 0 else 1
    beats = on_beat(p, side), p, p, on_beat(p, -side), p, breathe(p)
    return [(frame + (end - frame) * (i + 1) / len(beats), q) for i, q in enumerate(beats)]


def timed(frames, *stations):
    """From standing to standing, by way of poses: each with the frame in which it is reached."""
    return through((0, IDLE), *((frame / frames, p) for frame, p in stations), (1, IDLE)), frames


def struck(p):
    """Into a pose, some beats in it, and out again."""
    return timed(170, *springs(26, p), *poses_for(36, 142, p))


def two(first, second):
    return timed(190, *springs(24, first), (58, breathe(first)), *springs(82, second), *poses_for(92, 162, second))


# ---- What comes before the boldest poses


def spins(p):
    wound = pose(
        IDLE, hips=(0, -3, 0), spine=(0, -14, 0), chest=(0, -16, 0), arm_l=hang(40, 20, 40), arm_r=hang(-20, 40, 20)
    )
    spread = pose(IDLE, arm_l=BALANCE, arm_r=BALANCE)
    quarters = [(20 + 14 * i, turned(spread, 90 * i)) for i in (1, 2, 3)]
    end = [(frame, turned(q, 360)) for frame, q in ((88, beyond(p)), (98, p), *poses_for(98, 178, p), (210, IDLE))]
    return through(*((frame / 210, q) for frame, q in [(0, IDLE), (20, wound), *quarters, *end])), 210


def hops(p):
    high = pose(CHEERS | feet((5, 0, 10), (5, 0, 10)))
    landed = pose(READY, arm_l=OPEN, arm_r=OPEN)
    movement, frames = timed(210, (26, READY), (44, high), (60, landed), (82, beyond(p)), (92, p),
                             *poses_for(92, 178, p))
    return jump(movement, 28 / frames, 52 / frames, 9), frames


def strides(p):
    """To the camera, and back."""
    step = IDLE | STANCES["sqr"][0] | BEARINGS["x"][0]
    first, second, ahead = turned(step, 0, 0, 9), turned(mirrored(step), 0, 0, 18), turned(p, 0, 0, 18)
    return timed(210, (26, first), (50, second), (74, beyond(ahead)), (84, ahead), *poses_for(84, 158, ahead),
                 (184, first))


def sways(p):
    one = IDLE | STANCES["tri"][0] | BEARINGS["tri"][1]
    return timed(210, (24, one), (42, mirrored(one)), (60, one), (82, beyond(p)), (92, p), *poses_for(92, 178, p))


FLOURISHES = {"x": spins, "crc": hops, "sqr": strides, "tri": sways}


def all_shows():
    """By the buttons, and by the numbers that some names have."""
    shows = {}
    for a, flourish in FLOURISHES.items():
        for number in range(3):
            end = "05" if (a, number) == ("crc", 1) else "01"
            shows[f"basic_{'_'.join([a] * (number + 1))}_{end}"] = struck(basic(a, number))
        for b in FLOURISHES:
            if a == b:
                continue
            middle = shape(STANCES[a][1], BEARINGS[b][1]) if b != "tri" else shape(STANCES[a][0], BEARINGS[b][0])
            last = shape(STANCES[a][2], BEARINGS[b][1 if (a, b) == ("tri", "crc") else 2])
            shows[f"mid_{a}_{b}" + "_01" * (a in ("crc", "sqr"))] = two(basic(a, 0), mirrored(middle))
            shows[f"adv_{a}_{a}_{b}" + "_01" * ((a, b) != ("crc", "sqr"))] = flourish(last)
    quick = 0.8  # buttons count only when she has finished
    return {"seg_pose" + name: (movement, round(quick * frames), False) for name, (movement, frames) in shows.items()}
