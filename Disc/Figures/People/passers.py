"""Who is about in the city without a name. All grown-ups have one height and one head, and move alike; so do the
children."""
import math

from fields import ball, both, rod, strand, union
from Girls import hair
from Girls.moves import LAP, OPEN
from People import parts
from People.cast import CHILD, STRAIGHT, buttons, front, knitted, stripes, two_lines
from People.parts import coat, hands, on_head, shoes, short_hair, style, thing, trousers
from poses import STAND, bump, face, feet, hang, pose, reach
from solids import box
from transitions import back_to, look

UPRIGHT = dict(fingers=(-0.3, 0.9, 0.3), thumb=(-0.6, 0, -0.8))  # the hand behind a book
ROUND = dict(fingers=(-0.5, 0, 0.9), thumb=(0, 1, 0))  # about a cup or a bag
BOOK = union(0.1, box((-4.6, 2.5, 1.6), (6.4, 5.0, 0.35), 0.2))
PAGES = union(0.1, box((-4.6, 2.5, 0.8), (5.8, 4.5, 0.5), 0.2))
CUP = union(0.2, rod((0.4, -1.6, 3.2), (0.4, 1.8, 3.2), 1.6, 2.1))
CRUMBS = box((0.4, -1.2, 3.4), (2.6, 3.6, 1.9), 0.6)
SHOPPING = union(0.2, box((0, -10.5, 0), (2.2, 5.4, 4.6), 0.4), both(rod((1.0, -6, 2.4), (0.4, 0, 0.4), 0.4)))
CONE = rod((0.2, -1.8, 3.0), (0.2, 2.6, 3.0), 0.5, 1.8)

# ---- How they pass the time. Benches and chairs are as high for all.

SEAT = pose(
    STAND | feet((3.6, 17, 8, 24, 1.5), (3.8, 13, 10, 32, 1.5)),  # on their toes: thighs lie on the board, not in it
    hips=(0, -9.5, -1), pelvis=(-5, 0, 0), spine=(3, 0, 0), chest=(2, 0, 0), arm_l=LAP, arm_r=LAP, knees=[2], seat=[1],
)
HOLDS_BOOK = reach((5.4, 55, 13.5), (1, -0.7, -0.2), **UPRIGHT)
READS = pose(
    SEAT, chest=(5, 0, 0), neck=(8, 0, 0), head=(14, 0, 2), face=face(0.25, 0.3, 0, 0.3),
    arm_l=HOLDS_BOOK, arm_r=HOLDS_BOOK,
)
WITH_CUP = reach((5.5, 60, 13), (1, -0.6, -0.2), (-0.5, 0, 0.9), (0, 1, 0))
SIPS = reach((2.4, 74.5, 14.4), (1, -0.4, 0), (-0.5, 0, 0.9), (0, 1, 0), on="head")
AT_TABLE = pose(SEAT, spine=(6, 0, 0), arm_r=WITH_CUP, face=face(0.08, 0.5, 0, 0.5))
LAUGHS = dict(head=(-8, 0, 6), chest=(-4, 0, 0), face=face(0.75, 0.8, 0, 0.7, 1.5))
IN_BAG = reach((0.6, 55, 12), (1, -0.2, 0), (-0.4, -0.7, 0.5), (0, 0.4, 0.9))
THROWS = reach((15, 52, 21), (1, -0.2, 0), (0.2, -0.2, 1), (-0.9, 0.2, 0))
FEEDS = pose(
    STAND | feet((4.6, 0.6, 14), (4.6, -0.8, 14)), spine=(7, 0, 0), chest=(5, 0, 0), head=(16, -4, 0),
    face=face(0.2, 0.5, 0, 0.5),
    arm_l=reach((3.4, 53, 12), (1, -0.6, -0.2), (-0.5, 0, 0.9), (0, 1, 0)), arm_r=hang(14, 12, 40, 20),
)
BROOM = union(0.2, rod((0, 16, 2.4), (0, -46, 2.4), 0.7), box((0, -49, 2.4), (7.5, 3.2, 1.6), 0.6))
WITH_BROOM = STAND | feet((4.8, 1, 12), (4.8, -1, 12))
SWEEPS = [
    dict(
        arm_r=reach((4, 62 - 2 * side, 12), (1, -0.4, -0.3), (0, -0.4, 1), (0.34 * side, 1, -0.34)),
        arm_l=reach((3.5 + 2 * side, 51, 16), (1, -0.6, 0), (-0.6, 0, 0.8), (0, 1, 0)),
        spine=(8, -9 * side, 0), chest=(6, -7 * side, 0), head=(12, 6 * side, 0), hips=(1.2 * side, -0.6, 0),
    ) for side in (-1, 1)
]
DANCES = [
    dict(
        arm_r=reach((5, 64, 12), (1, -0.4, -0.3), (0, 0, 1), (0.1 * side, 1, 0)), arm_l=hang(6, 62 + 20 * side, 30),
        hips=(3.4 * side, -1.4, 0), pelvis=(0, 14 * side, -7 * side), chest=(-5, 6 * side, 6 * side),
        head=(-6, 0, 9 * side), face=face(0.9, 0.8, 0, 0.7, 0.6),
    ) for side in (-1, 1)
]
LICKS = reach((1.8, 70, 13.6), (1, -0.5, 0), (-0.5, 0, 0.9), (0, 1, 0), on="head")
ON_RIM = pose(
    STAND | feet((3.4, 17, 4), (3.4, 17, 4)), hips=(0, -20.5, 0), pelvis=(-4, 0, 0), spine=(6, 0, 0), seat=[1],
    arm_l=reach((10, 44, 2), (1, 0.2, -0.6), (0.2, -0.5, 0.8), (-1, 0, 0), on="hips"),
    arm_r=reach((5, 62, 12), (1, -0.5, 0), (-0.5, 0, 0.9), (0, 1, 0)), face=face(0, 0.8, 0, 0.6),
)


FREEZES = pose(
    ON_RIM | feet((3.4, 26, 4, -30, 12), (3.4, 26, 4, -30, 12)), spine=(-4, 0, 0), chest=(-4, 0, 0), neck=(8, 0, 0),
    head=(-4, 0, 0), face=face(1, -1, -14, -1.4, 1.6),
    arm_l=reach((8, 85, 9), (1, -0.2, 0), (-0.5, 0.8, 0), (0, 0, -1), on="head"),
)


def licking(part):
    """Both feet swing, and now and then one licks."""
    licks = back_to(
        ON_RIM, (0.2, look(ON_RIM, 6, 0, 4, arm_r=LICKS)), (0.36, look(ON_RIM, 4, 0, -4, arm_r=LICKS)),
        (0.62, look(ON_RIM, -6, 34, 4)), breaths=3,
    )(part)
    swing = [math.sin(12 * math.pi * part + shift) for shift in (0, 2.2)]
    return licks | {f"foot_{side}": ON_RIM[f"foot_{side}"] + (0, 3 * way, 0, 10 * way, 3)
                    for side, way in zip("lr", swing)}


def too_cold(part):
    """The ice cream goes to his head."""
    p = back_to(
        ON_RIM, (0.16, look(ON_RIM, 6, 0, 4, arm_r=LICKS)), (0.3, FREEZES), (0.72, FREEZES),
        (0.84, look(ON_RIM, -4, 20, 4)),
    )(part)
    shivers = 5 * bump((part - 0.25) / 0.55) * math.sin(2 * math.pi * 26 * part)
    return p | {"head": p["head"] + (0, 1.6 * shivers, 0), "chest": p["chest"] + (0, 0, 0.4 * shivers)}


# ---- What they do when somebody speaks to them

BEFORE_FACE = reach((5.4, 76.5, 17), (1, -0.5, -0.2), **UPRIGHT)
BEFORE_MOUTH = reach((5.4, 68, 17), (1, -0.6, -0.2), **UPRIGHT)
HIDES = pose(SEAT, spine=(8, 0, 0), chest=(4, 0, 0), head=(8, 0, 0), arm_l=BEFORE_FACE, arm_r=BEFORE_FACE,
             face=face(0, 1.2, 8, -0.3, 0.4))
PEEPS = pose(HIDES, spine=(0, 0, 0), head=(-6, 0, 0), arm_l=BEFORE_MOUTH, arm_r=BEFORE_MOUTH, face=face(-0.08, 1.6, 4))
CHEERS = pose(AT_TABLE, spine=(-2, 0, 0), chest=(-4, 0, 8), arm_r=reach((13, 84, 13), (1, -0.6, -0.2), **ROUND),
              face=face(0.3, 1.0, 0, 0.7, 1.4))
EMPTIES = pose(AT_TABLE, spine=(-6, 0, 0), chest=(-8, 0, 0), neck=(-8, 0, 0), head=(-20, 0, 0), arm_r=SIPS,
               face=face(1))
TOO_HOT = pose(AT_TABLE, chest=(-8, 0, 0), head=(-10, 0, 0), face=face(-0.08, 1.6, 10, -1, 2.4),
               arm_r=reach((14, 60, 17), (1, -0.6, -0.2), **ROUND))
COUGHS = [pose(TOO_HOT, spine=(way, 0, 0), chest=(12, 0, 0), head=(way, 0, 0), face=face(1, -0.6, 10, -0.6, 2.0),
               arm_l=reach((3, 62, 9), (1, -0.7, 0), (-0.8, 0.4, -0.3), (0, 0.8, 0.5))) for way in (18, 8)]
BLIND = pose(FEEDS, spine=(0, 0, 0), chest=(0, 0, 0), head=(2, 0, 0), cap=[27], face=face(0, 0.2, 0, -0.6, 1.8),
             arm_l=reach((9, 64, 21), (1, -0.5, 0), (0, 0.4, 1)), arm_r=reach((9, 64, 21), (1, -0.5, 0), (0, 0.4, 1)))
AT_CAP = reach((6, 89, 14), (1, -0.4, 0.2), (-0.3, 0.9, -0.2), (-0.8, 0, -0.4), on="head")
LIFTS = pose(FEEDS, spine=(0, 0, 0), chest=(-3, 0, 0), head=(-8, 0, 0), arm_r=AT_CAP,
             face=face(-0.05, 1.4, 4, 0.6, 0.8))
CAUGHT = pose(WITH_BROOM, **SWEEPS[0] | dict(spine=(0, 0, 0), chest=(-4, 0, 0), head=(-4, 34, 0)),
              face=face(-0.08, 1.6, 6, -0.3, 0.6))
WHISTLES = face(0.1, 0.8, 0, -0.9, 1.0)
KNEES = [[reach((5, high, 15), (1, -0.2, -0.6), (0, -0.2, 1), (-1, 0, 0.1), on="hips") for high in pair]
         for pair in ((50.5, 60), (60, 50.5))]
DRUMS = [pose(SEAT, spine=(10, 0, 0), head=(10, 0, 12 * side), arm_l=left, arm_r=right, face=face(1, 0.8, 0, 0.6, 0.9))
         for side, (left, right) in zip((1, -1), KNEES)]
ROARS = [pose(SEAT, spine=(way, 0, 0), chest=(way, 0, 0), head=(way, 10, -6), face=face(1, 0.9, 0, 0.8, 2.2),
              arm_r=KNEES[way > 0][1]) for way in (-7, 9)]
ANSWERS = {
    "seg_hides": (
        back_to(READS, (0.14, HIDES), (0.44, HIDES), (0.58, PEEPS), (0.74, PEEPS), (0.84, HIDES)), 210, False,
    ),
    "seg_toasts": (back_to(AT_TABLE, (0.2, CHEERS), (0.4, CHEERS), (0.58, EMPTIES), (0.8, EMPTIES)), 180, False),
    "seg_splutters": (
        back_to(AT_TABLE, (0.16, pose(AT_TABLE, arm_r=SIPS)), (0.3, TOO_HOT), (0.42, COUGHS[0]), (0.5, COUGHS[1]),
                (0.58, COUGHS[0]), (0.66, COUGHS[1]), (0.84, TOO_HOT)), 200, False,
    ),
    "seg_cap_slips": (
        back_to(FEEDS, (0.14, BLIND), (0.32, look(BLIND, 0, 50, 0)), (0.52, look(BLIND, 0, -50, 0)),
                (0.66, pose(BLIND, arm_r=AT_CAP)), (0.76, LIFTS), (0.88, LIFTS)), 230, False,
    ),
    "seg_caught": (
        back_to(pose(WITH_BROOM, **SWEEPS[0]), (0.1, CAUGHT), (0.34, CAUGHT),
                *((0.4 + 0.05 * i, pose(WITH_BROOM, **SWEEPS[i % 2], face=WHISTLES)) for i in range(11))), 240, False,
    ),
    "seg_drums": (back_to(SEAT, *((0.06 * (i + 1), DRUMS[i % 2]) for i in range(15))), 170, False),
    "seg_laughs": (back_to(SEAT, *((0.11 * (i + 1), ROARS[i % 2]) for i in range(8))), 180, False),
}


def notices(p):
    """Looks up at who passes, smiles and nods."""
    up = pose(p, neck=(-3, 0, 0), head=(-9, 0, 5), face=face(0, 1.0, 0, 0.7, 0.5))
    return back_to(p, (0.2, up), (0.34, look(up, 14)), (0.46, up), (0.76, look(up, 0, 0, -10)))


# Each time one of these is over, another one of its name begins, whatever its number.
ASLEEP = pose(READS, chest=(10, 0, 0), neck=(14, 0, 0), head=(20, 0, 12), face=face(1, 0, 2, 0.1, 0.6),
              **dict.fromkeys(("arm_l", "arm_r"), reach((5.4, 50.5, 12.5), (1, -0.5, -0.2), **UPRIGHT)))
WAKES = pose(READS, spine=(-2, 0, 0), chest=(-5, 0, 0), neck=(0, 0, 0), head=(-6, 0, 0), face=face(-0.08, 1.6, 0, 0, 1))
GRIPPED = pose(READS | feet((3.4, 14, 4, 26), (3.4, 14, 4, 26)), spine=(12, 0, 0), chest=(9, 0, 0), head=(6, 0, 0),
               face=face(-0.08, 1.4, 8, -0.3, 1.2))
GASPS = pose(GRIPPED, spine=(-3, 0, 0), chest=(-6, 0, 0), head=(8, 0, 0), face=face(-0.08, 1.7, 10, -0.6, 2.2),
             arm_r=reach((2.4, 71, 14), (1, -0.6, 0), (-0.6, 0.7, 0), (0, 0.3, -0.9), on="head"))
BLOWS = look(AT_TABLE, 8, 0, 0, arm_r=reach((2.4, 70, 17.5), (1, -0.4, 0), (-0.5, 0, 0.9), (0, 1, 0), on="head"),
             face=face(0.4, 0.7, 4, -1.0, 0.7))
GREETS = [look(AT_TABLE, -6, 42, 6 * way, spine=(0, 8, 0), face=face(0.1, 1, 0, 0.7, 1),
               arm_l=reach((20 + 3 * way, 82, 8), (1, -0.6, -0.3), (0.2 + way / 3, 1, 0), (-1, 0, 0)))
          for way in (-1, 1)]
OFFERS = pose(FEEDS, hips=(0, -9, -2), spine=(16, -4, 0), chest=(8, 0, 0), head=(12, -6, 4), knees=[6],
              arm_r=reach((9, 40, 25), (1, -0.2, 0), (0, 0, 1), (0.9, 0.2, 0)), face=face(0.1, 0.9, 0, 0.7, 0.5))
TICKLED = pose(OFFERS, head=(-4, 4, -8), face=face(1, 0.9, 0, 0.8, 1.8))
OTHERWISE = {
    "seg_sit_read2": (
        back_to(READS, (0.16, look(READS, 6, 0, 4, face=face(0.6, 0.2, 0, 0.2))), (0.3, ASLEEP), (0.62, ASLEEP),
                (0.65, WAKES), (0.74, look(WAKES, 0, 46, 0)), (0.86, look(READS, 2, 8, 0)), breaths=3), 440, True,
    ),
    "seg_sit_read3": (
        back_to(READS, (0.16, GRIPPED), (0.42, look(GRIPPED, 3, 8, 4)), (0.48, GASPS), (0.7, look(GASPS, 2, -8, 4)),
                (0.86, READS), breaths=3), 380, True,
    ),
    "seg_sit_tea2": (
        back_to(AT_TABLE, (0.14, BLOWS), (0.2, look(BLOWS, -3, 0, 0)), (0.26, BLOWS),
                (0.38, pose(AT_TABLE, arm_r=SIPS)), (0.54, look(AT_TABLE, -4, 40, 0)),
                *((0.6 + 0.045 * i, GREETS[i % 2]) for i in range(5)),
                (0.9, look(AT_TABLE, 0, 10, 4)), breaths=3), 460, True,
    ),
    "seg_feed2": (
        back_to(FEEDS, (0.12, pose(FEEDS, arm_r=IN_BAG)), (0.28, OFFERS), (0.5, look(OFFERS, 3, 6, 4)), (0.56, TICKLED),
                (0.72, look(TICKLED, 4, 6, 8)), (0.88, look(FEEDS, -8, 10, 4)), breaths=3), 430, True,
    ),
}
GROWN_UPS = ANSWERS | OTHERWISE | {
    "seg_sit_read": (
        back_to(
            READS, (0.3, look(READS, 2, 10, 0)), (0.5, look(READS, 0, -6, 0)),
            (0.72, look(READS, -24, 18, 4, face=face(0, 0.9, 0, 0.5))), breaths=3,
        ), 420, True,
    ),
    "seg_sit_tea": (
        back_to(
            AT_TABLE, (0.16, look(AT_TABLE, -2, 0, 0, arm_r=SIPS, face=face(0.5, 0.3, 0, 0.1))),
            (0.4, look(AT_TABLE, 0, 8, 6, arm_l=OPEN, face=face(0, 0.8, 0, 0.4, 1.2))),
            (0.5, look(AT_TABLE, 5, -6, -4, arm_l=OPEN)),
            (0.75, pose(AT_TABLE, **LAUGHS)), breaths=3,
        ), 430, True,
    ),
    "seg_sit_chat": (
        back_to(
            pose(SEAT, head=(0, -24, 0), chest=(2, -8, 0)),
            (0.2, look(SEAT, 0, -38, 5, arm_r=OPEN, face=face(0, 0.8, 0, 0.4, 1.2))),
            (0.4, look(SEAT, 6, -34, -4, arm_r=OPEN, arm_l=OPEN, face=face(0.1, 0.4, 0, 0.6, 0.8))),
            (0.66, pose(SEAT, **LAUGHS | dict(head=(-6, -20, 6)))), (0.84, look(SEAT, 4, 20, 0)), breaths=3,
        ), 400, True,
    ),
    "seg_sit_listen": (
        back_to(
            pose(SEAT, head=(0, 22, 0), chest=(2, 8, 0)),
            (0.2, look(SEAT, 6, 36, 4)), (0.42, look(SEAT, -4, 40, -6, arm_l=OPEN, face=face(0, 1.0, 0, 0.4, 1.3))),
            (0.64, pose(SEAT, **LAUGHS | dict(head=(-6, 20, -6)))), (0.86, look(SEAT, 8, -14, 0)), breaths=3,
        ), 400, True,
    ),
    "seg_sweep": (  # and, when nobody looks, dances with the broom
        back_to(
            pose(WITH_BROOM, **SWEEPS[0]), *((0.06 * i, pose(WITH_BROOM, **SWEEPS[i % 2])) for i in range(1, 9)),
            *((0.5 + 0.055 * i, pose(WITH_BROOM, **DANCES[i % 2])) for i in range(8)), breaths=4,
        ), 760, True,
    ),
    "seg_dances": (  # to the hall's music
        back_to(pose(WITH_BROOM, **DANCES[0]), *((i / 4, pose(WITH_BROOM, **DANCES[i % 2])) for i in (1, 2, 3))),
        116, True,
    ),
    "seg_feed": (
        back_to(
            FEEDS, (0.16, pose(FEEDS, arm_r=IN_BAG)), (0.26, pose(FEEDS, arm_r=THROWS, spine=(11, 6, 0))),
            (0.42, look(FEEDS, 0, 16, 4)), (0.56, pose(FEEDS, arm_r=IN_BAG)),
            (0.66, pose(FEEDS, arm_r=THROWS, spine=(11, -8, 0))),
            (0.84, look(FEEDS, -20, -18, 0, face=face(0, 0.9, 0, 0.6))), breaths=3,
        ), 440, True,
    ),
}

GROWN_UPS |= {f"{name}_up": (notices(GROWN_UPS[name][0](0)), 130, False) for name in (
    "seg_sit_read", "seg_sit_tea", "seg_sit_chat", "seg_sit_listen", "seg_sweep", "seg_feed")}

POINTS = reach((13, 62, 18), (1, -0.4, 0), (0, 0.2, 1), (-0.6, 0.8, 0))  # at what a window shows
STROLLS = dict(
    stance=dict(
        **feet((3.6, 0, 10), (5.0, 1.0, 18)), hips=(1.4, -0.2, 0), pelvis=(0, 3, 3), spine=(0, -1, -3), head=(-2, 0, 3),
        arm_l=hang(2, 12, 20, 10), arm_r=hang(4, 12, 18, 12), face=face(0.05, 0.4, 0, 0.4),
    ),
    gesture=[
        dict(at=0.25, arm_r=POINTS, look=(4, -12, 4), face=face(0, 0.9, 0, 0.6, 0.8)), dict(at=0.5, look=(10, 14, -6)),
        dict(at=0.75, look=(-4, 22, 0)),
    ],
    talks=[dict(arm_r=OPEN, look=(-2, 6, 6)), dict(look=(2, -6, -6))],
    arms=("arm_l",), reach=10.8, sway=2.2, swing=16, pace=66,
)
PLAYS = CHILD["manner"] | dict(
    gags=(), raised=0,
    stance=CHILD["manner"]["stance"] | dict(arm_r=reach((8, 62, 12), (1, -0.5, 0), (-0.5, 0, 0.9), (0, 1, 0))),
    others={"seg_sit_lick": (licking, 420, True), "seg_sit_lick_up": (notices(licking(0)), 130, False),
            "seg_too_cold": (too_cold, 200, False)},
)


def grown_up(looks, build, hair, clothes, lashes=True, **more):
    return dict(size=(1.14, 1.03), looks=looks, shape=(build, 0.96, 0.96, 1.02, 0.9), lashes=lashes,
                hair=hair, clothes=clothes) | more


def child(looks, hair, clothes, **more):
    return dict(size=CHILD["size"], looks=looks, shape=CHILD["shape"], hair=hair, clothes=clothes) | more


SLIM = ((46, 0.96, 0), (54, 0.88, 0), (64, 0.98, 0))
ROUND_BELLY = ((30, 1.08, 0), (45, 1.3, 1.0), (53, 1.36, 1.8), (62, 1.2, 0.6))
STRONG = ((46, 1.02, 0), (55, 1.04, 0), (64, 1.16, 0))

PASSERS = dict(
    reader=grown_up(
        """skin #7a4a32, blush #b8504a, lips #a8404a, hair #2a1c22, shine #6a4650, iris #4a3020, top #ffc84a,
        accent #fff4e0, bottom #2f8f8a, shoe #d8485a, book #c83a6a, page #fffaf0""",
        SLIM,
        [
            style(
                union(1.6, hair.cap(2.4, 72), *(ball((9.6 * math.cos(a), 90 + 5 * math.sin(a), -4), (5.4,) * 3)
                                                for a in (0, 0.8, 1.6, 2.4, 3.14)),
                      both(ball((10.6, 82, -3), (4.2, 5.6, 5.4))), ball((0, 82, -10), (8, 8, 5))),
            ),
            parts.band(90.5, "shoe", 3.2),
        ],
        [
            coat(43, "top", 240, loose=0.2, sleeve=0.9, wide=3.0), parts.bare_arms(0.9, 150),
            coat(16, "bottom", 130, loose=0.2, flare=1.4, sleeve=0.1, wide=0.5, high=50) | dict(under=None),
            parts.plain(parts.body.bare_legs(), "skin", 70), shoes(triangles=110),
            thing(BOOK, "book", 20, "l", **UPRIGHT, reach=16), thing(PAGES, "page", 20, "l", **UPRIGHT, reach=16),
        ],
        manner=STROLLS | dict(others=GROWN_UPS),
    ),
    feeder=grown_up(
        """skin #f0c8a8, blush #ec8a7a, lips #c8807a, hair #f4f0f4, shine #ffffff, iris #5a7aa8, top #7a9a6a,
        accent #fff0d8, bottom #8a6a54, shoe #5a3a30, hat #a8785a, bag #e8c898""",
        ROUND_BELLY,
        [
            style(parts.under_hat(short_hair(thick=1.4, nape=75, sides=83)), 320), parts.ears(),
            parts.moustache(5.4, 1.4), parts.nose(1.4),
            parts.cap(1),
        ],
        [
            coat(41, front("top", ("accent", buttons)), 270, loose=0.6, sleeve=2.0, wide=3.4),
            hands(110), parts.bow(66.4, "shoe"),
            trousers(triangles=210), shoes(triangles=110), thing(CRUMBS, "bag", 40, "l", **ROUND, reach=12),
        ],
        lashes=False,
    ),
    neighbour=grown_up(
        """skin #fad4bc, blush #f08a8a, lips #d04a5a, hair #c8482a, shine #f0905a, iris #3a8a5a, top #5ab8a0,
        accent #fff4e4, bottom #5f4f86, shoe #3a6a7a, cup #fff8ee""",
        SLIM,
        [
            style(
                short_hair((-8.6, 84.0, 2.2), (2.0, 86.6, 2.4), (8.6, 82.8, 2.4), thick=2.0, nape=70),
                low=(-18, 62, -18),
            ),
        ],
        [
            coat(40, stripes("top", "accent", 1.1), 270, loose=0.5, flare=1.0, sleeve=2.0, wide=3.0), hands(110),
            trousers(triangles=210), shoes(triangles=110), thing(CUP, "cup", 50, "r", **ROUND, reach=10),
        ],
    ),
    guest=grown_up(
        """skin #c08a60, blush #c8685a, lips #a8605a, hair #2c2430, shine #6a5a78, iris #5a4028, top #fff4e8,
        accent #4a7ac0, bottom #3a4a70, shoe #a85a3a, cup #fff8ee""",
        STRONG,
        [
            style(short_hair((-8.4, 85.0, 2.3), (-3.0, 88.0, 2.5), (3.0, 88.6, 2.6), (8.4, 85.8, 2.2),
                             thick=1.8, nape=75, sides=83)),
            parts.ears(), parts.beard(0.5, 0.8, 110), parts.nose(1.2),
        ],
        [
            coat(44, front("top", ("accent", two_lines)), 260, loose=0.4, sleeve=0.95, wide=3.4),
            parts.bare_arms(0.95, 150),
            trousers(triangles=210), shoes(triangles=110), thing(CUP, "cup", 50, "r", **ROUND, reach=10),
        ],
        lashes=False,
    ),
    shopper=grown_up(
        """skin #e8b48c, blush #e87a7a, lips #c83a5a, hair #4a2a3a, shine #9a6a7a, iris #6a4a2a, top #e86a8a,
        accent #fff0e0, bottom #5a3a7a, shoe #8a2a4a, hat #fff0e0, bag #4ab0c0""",
        SLIM,
        [
            style(parts.under_hat(union(0.8, short_hair((-8.0, 84.0, 2.2), (8.0, 84.0, 2.2), thick=1.8, nape=70),
                                        ball((0, 74.5, -11.0), (4.6, 4.6, 3.8)))), 420,
                  low=(-18, 64, -18)),
            *parts.hat(20, 7, 9.8, 0.1, ribbon="top"),
        ],
        [
            coat(22, front("top", ("accent", buttons)), 330, loose=0.2, flare=2.8, sleeve=0.9, wide=2.9, neck=5.2),
            parts.bare_arms(0.9, 150), parts.belt(50.5, "bottom", 1.9, 100),
            parts.plain(parts.body.bare_legs(), "skin", 70),
            shoes(triangles=110), thing(SHOPPING, "bag", 70, "l", **STRAIGHT, reach=20),
        ],
    ),
    student=grown_up(
        """skin #ffdcc4, blush #f48a7a, lips #d8707a, hair #f2d27a, shine #fff4c0, iris #4a9ac0, top #58b06a,
        accent #fff6e0, bottom #4a6ab0, shoe #d8403a, phones #e8483c""",
        SLIM,
        [
            style(
                union(0.6, short_hair((-8.6, 85.0, 2.4), (-3.2, 88.6, 2.9), (3.0, 89.6, 3.1), (8.6, 86.4, 2.5),
                                      thick=1.8, nape=77, sides=81),
                      *(hair.feather(way, 72.5 + i % 2, -2.4, 2.3) for i, way in enumerate((128, 162, 198, 232)))),
            ),
            parts.ears(), on_head(both(ball((12.2, 80.5, 0.4), (1.8, 3.6, 3.4))), "phones", 130),
            parts.made("phones", parts.cord([(12.7 * math.sin(a / 6), 84.8 + 12.7 * math.cos(a / 6), 0)
                                             for a in range(-10, 11)], 0.7, (0, 0, 1))),
        ],
        [
            coat(42, front("top", ("accent", knitted)), 280, loose=1.0, sleeve=2.0, wide=3.5, neck=5.2), hands(110),
            trousers(triangles=210), shoes(triangles=110),
        ],
        lashes=False,
    ),
    dancer=grown_up(
        """skin #8a5638, blush #c0584a, lips #b04a58, hair #30202c, shine #7a5068, iris #5a3a24, top #a06ad8,
        accent #ffd04a, bottom #fff0e4, shoe #a06ad8""",
        SLIM,
        [
            style(
                union(0.8, short_hair((-7.6, 86.0, 2.2), (7.6, 86.0, 2.2), thick=1.5, nape=73),
                      ball((0, 99, -5), (5.6, 5.0, 5.6)),
                      strand([(0, 99, -9, 3.4), (0, 90, -17, 3.6), (0, 76, -17, 3.0), (0, 64, -14, 1.0)], 0.8)),
                      720, low=(-17, 58, -24),
            ),
            parts.band(91.4, "accent", 4.0, 0.9),
        ],
        [
            coat(44, stripes("top", "accent", 0.5), 250, loose=0.1, sleeve=0.9, wide=2.9), parts.bare_arms(0.9, 150),
            trousers(triangles=210), shoes(triangles=110),
        ],
    ),
    sweeper=grown_up(
        """skin #e0a47c, blush #e0705a, lips #b8685a, hair #5a4a58, shine #9a8aa0, iris #4a6a8a, top #4a7ab8,
        accent #ffd04a, bottom #3a5a8e, shoe #4a3a44, hat #ffd04a, broom #c98a4a""",
        ROUND_BELLY,
        [
            style(parts.under_hat(short_hair(thick=1.4, nape=75, sides=83)), 320), parts.ears(),
            parts.moustache(6.2, 1.5), parts.nose(1.5), parts.cap(-1),
        ],
        [
            coat(41, "accent", 240, loose=0.5, sleeve=0.95, wide=3.5), parts.bare_arms(0.95, 150),
            parts.apron(40, 60, "top", 1.3, 6.0, 100),
            trousers(triangles=210), shoes(triangles=110),
            thing(BROOM, "broom", 60, "r", fingers=(0, 0, 1), thumb=(0, 1, 0), reach=56),
        ],
        lashes=False,
    ),
    boy=child(
        """skin #a86a48, blush #d0604a, lips #a8584a, hair #2a1a20, shine #6a4a50, iris #4a3020, top #4ab0e0,
        accent #ffe04a, bottom #e87a3a, shoe #3a62b0, cone #e8a85a, ice #ffb8d0""",
        [
            style(short_hair((-8.0, 87.0, 2.2), (-2.6, 89.4, 2.4), (3.2, 89.4, 2.4), (8.4, 87.0, 2.2),
                             thick=1.7, nape=77, sides=84), 560),
            parts.ears(),
        ],
        [
            coat(42, stripes("top", "accent", 0.8), 260, loose=1.0, sleeve=0.95, wide=3.6),
            parts.bare_arms(0.95, 150), *parts.shorts(),
            shoes(triangles=110), thing(CONE, "cone", 40, "r", **ROUND, reach=12),
            thing(ball((0.2, 4.2, 3.0), (2.6, 2.6, 2.6)), "ice", 40, "r", **ROUND, reach=12),
        ],
        lashes=False, manner=PLAYS,
    ),
    lass=child(
        """skin #fbd0b0, blush #f88a80, lips #e87a78, hair #f4cc6a, shine #fff0b0, iris #5a8ac8, top #ff8ab0,
        accent #fff4f0, bottom #8a6ad0, shoe #e0457b, cone #e8a85a, ice #b8f0d8""",
        [
            style(
                union(0.5, short_hair((-7.6, 86.0, 2.0), (-2.4, 87.4, 2.0), (3.4, 87.4, 2.0),
                                      (8.2, 86.0, 2.0), thick=1.6, nape=72),
                      both(strand([(10.5, 84, -5, 2.2), (14.5, 80, -4, 3.0), (14.0, 70, -1, 2.6), (13.0, 62, 1, 1.0)],
                                  0.8))),
                low=(-20, 56, -16), high=(20, 100, 14),
            ),
            on_head(both(ball((11.6, 84.4, -5), (2.2, 1.8, 2.2))), "shoe", 90),
        ],
        [
            coat(28, front("top", ("accent", knitted)), 300, loose=0.6, flare=3.6, sleeve=0.9, wide=3.4),
            parts.bare_arms(0.9, 150),
            parts.plain(parts.body.bare_legs(), "accent", 70), shoes(triangles=110),
            thing(CONE, "cone", 40, "r", **ROUND, reach=12),
            thing(ball((0.2, 4.2, 3.0), (2.6, 2.6, 2.6)), "ice", 40, "r", **ROUND, reach=12),
        ],
    ),
)
