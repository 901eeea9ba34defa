"""What each girl is like: how she stands, walks and runs, and what she does when the player leaves her alone.

All cover ground alike. What the others do just as Mirel does stands in moves.py.
"""
from Girls.gaits import JOG_FRAMES, WALK_FRAMES, arrives, jogs, walks
from poses import STAND, face, feet, hang, mixed_arms, pose, reach
from transitions import attends, in_frames, look, through

ON_HIP = reach((10.6, 50.5, 1), (1, 0.2, -0.4), (-0.1, -0.4, 0.9), (0, 0.9, 0.4), on="hips")
# Before her, for she may have wings on her back.
FOLDED = reach((2.8, 48.5, 9.8), (1, 0.1, -0.4), (-0.8, -0.6, 0.2), (0.2, 0.3, 1), on="hips")
UP = reach((17, 85, 1), (1, 0, -0.3), (0.1, 1, -0.1), (-1, 0, 0))
IN_HAIR = reach((12, 76, 3), (1, -0.2, 0), (-0.3, 0.9, -0.3), (-0.6, 0, 0.8), on="head")
THROWS_HAIR = reach((19, 74, -6), (0.6, 0.2, -0.2), (0.8, 0.3, -0.5), (0, 0.8, 0.4))
WAVES = [reach((20 + x, 80 - abs(x) / 3, 6), (1, -0.6, -0.3), (x / 8, 1, 0), (-1, 0, 0)) for x in (-3.5, 4)]
COME_ON = [reach((14, 70 + 5 * y, 14 - 4 * y), (1, -0.5, -0.3), (0, y, 1), (-1, 0, 0)) for y in (-0.2, 1)]
AT_HEM = reach((12.5, 47.5, 5), (1, 0, -0.6), (0.1, -0.9, 0.3), (-0.8, 0.2, 0.6), on="hips")
SMILES = face(0.08, 0.5, 0, 0.7, 0.5)


def stretches(p, **more):
    """Up on her toes, leaning to one side and to the other, and a long breath out."""
    up = pose(p | feet((4.4, 0, 8, 24), (4.6, 0.4, 10, 24)), hips=(0, 1.5, 0), pelvis=(0, 0, 0), spine=(-4, 0, 0),
              chest=(-8, 0, 0), head=(-8, 0, 0), arm_l=UP, arm_r=UP, face=face(1, 0.6, 4, 0.2, 1.6), **more)
    low = look(p, 12, 0, 0, spine=(5, 0, 0), hips=(0, -1.6, 0), arm_l=hang(8, 12, 12), arm_r=hang(8, 12, 12),
               face=face(0.3, 0.2, 4, 0.5))
    smiles = up | {"face": face(0.1, 0.9, 4, 0.6, 0.4)}  # START may be pressed just then: nobody wants a sleeping girl
    return ((52, up), (22, smiles | {"chest": up["chest"] + (0, 0, 11), "hips": up["hips"] + (-1.6, 0, 0)}),
            (26, smiles | {"chest": up["chest"] - (0, 0, 11), "hips": up["hips"] + (1.6, 0, 0)}), (34, low))


def twists(p, count=4, angle=26, **more):
    """Turns to and fro, and her skirt and her hair come after her. Her face stays where it is."""
    ways = [look(p, 2, -1.1 * side, 5 * side / angle, pelvis=(0, 0.55 * side, 0), spine=(0, 0.4 * side, 0),
                 chest=(0, 0.5 * side, 0), **more) for side in (angle, -angle)]
    return tuple((26, ways[i % 2]) for i in range(count))


def turns_to(p, way, up=0.0, **more):
    """To her left at 1, to her right at -1, with her whole body: so her face is seen from behind, too."""
    turned = look(p, 0, 54 * way, up, **more)
    outer, inner = (34, 22) if way > 0 else (22, 34)
    return turned | {
        "pelvis": turned["pelvis"] + (0, 32 * way, 0), "spine": turned["spine"] + (0, 18 * way, 0),
        "foot_l": turned["foot_l"] + (0, 0, outer * way, 0, 0), "foot_r": turned["foot_r"] + (0, 0, inner * way, 0, 0),
    }


def at_heel(p):
    """Is there something on her shoe? She lifts it behind her and looks over her shoulder."""
    p = turns_to(p | feet((3.8, 0, 4), (4.4, -13, 8, 70, 11)), -0.6, hips=(3.4, -0.4, 1),
                 arm_l=hang(10, 66, 16, 8), arm_r=hang(-18, 28, 20))
    return p | {"head": p["head"] + (20, 0, 0)}


def looks_back(p, *arms, **more):
    """Over her left shoulder, to whoever is behind her and plays; that arm may wave. From before her it must look
    right, too: so it is a glance."""
    back = turns_to(p, 1, 8, face=SMILES, **more)
    return (38, back), *((15 if i else 26, pose(back, arm_l=arm)) for i, arm in enumerate(arms)), (24, back), (44, p)


def rocks(p, count=3, **more):
    """From her heels to her toes."""
    on = [pose(p | feet((4.2, 0, 10, tip), (4.2, 0, 10, tip)), hips=(0, 0, way), pelvis=(0, 0, 0), spine=(-way, 0, 0),
               chest=(-way, 0, 0), **more) for tip, way in ((26, 2.6), (-16, -2.4))]
    return tuple((30, on[i % 2]) for i in range(2 * count))


# ---- Mirel: at ease with herself

MIREL = pose(
    STAND | feet((3.4, -0.5, 10), (5.8, 2.0, 20)),
    hips=(2.5, 0, 0.2), pelvis=(0, 4, 5), spine=(0, -1, -4.4), chest=(0, -3, -3),
    head=(0, -2, 3), arm_l=ON_HIP, knees=[4],
)
MIREL_RESTS = pose(
    MIREL | feet((3.6, -0.6, 12), (7.0, 2.6, 22)),
    hips=(3.2, 0, 0), pelvis=(0, 5, 6.5), spine=(0, -2, -6), chest=(0, -4, -3), head=(0, -2, 5), knees=[5],
)
MIREL_SHIFTS = pose(
    MIREL_RESTS, hips=(-3.8, -0.3, 1.4), pelvis=(0, -4, -6.5), spine=(1, 2, 6), chest=(1, 4, 3.5), head=(1, 5, -5),
    arm_l=hang(10, 16, 22), arm_r=ON_HIP,
)

# ---- Tavi: never quite still

TAVI = pose(
    STAND | feet((5.6, 0.6, 12), (5.8, -0.4, 12)), hips=(1.0, -0.8, 0.6), pelvis=(0, 2, 2), spine=(3, 0, -2),
    chest=(-2, 0, 0), head=(-3, 0, 3), arm_l=hang(12, 22, 46, 24), arm_r=hang(6, 24, 38, 24),
    face=face(-0.03, 0.5, 0, 0.5, 0.5), knees=[4],
)
TAVI_RESTS = pose(TAVI, hips=(2.4, -0.6, 0.4), pelvis=(0, 4, 4), spine=(3, -1, -4), arm_r=ON_HIP)


def steps_on_the_spot(p, count=6):
    """As a runner does who waits for a light to change."""
    steps = []
    for i in range(count):
        on, up, x = ("l", "r", 1) if i % 2 else ("r", "l", -1)
        foot = p[f"foot_{up}"] + (0, 1, 0, 16, 8)
        steps.append((13, pose(p | {f"foot_{up}": foot}, hips=(2.2 * x, -0.6, 0), spine=(6, 0, 0), chest=(0, 8 * x, 0),
                               **{f"arm_{on}": hang(40, 16, 80, 26), f"arm_{up}": hang(-30, 18, 70, 26)})))
    return steps


# ---- Quila: somebody might take a picture

QUILA = pose(
    STAND | feet((2.8, -0.6, 8), (3.6, 5.0, 26)), hips=(2.9, 0, -0.2), pelvis=(0, 9, 6.5), spine=(-2, -4, -6),
    chest=(-4, -6, -3), head=(-5, 3, 5), arm_l=ON_HIP, arm_r=hang(-4, 15, 16), face=face(0.18, 0.4, 0, 0.4), knees=[2],
)
QUILA_RESTS = pose(QUILA, hips=(3.6, 0, -0.2), pelvis=(0, 11, 8), spine=(-2, -5, -7), head=(-5, 8, 7))
QUILA_SHIFTS = pose(
    QUILA | feet((6.4, 3.6, 26), (3.0, -0.8, 8)), hips=(-3.4, 0, 0), pelvis=(0, -9, -7), spine=(-2, 4, 6.5),
    chest=(-4, 6, 3), head=(-5, -6, -6), arm_l=hang(-2, 15, 16), arm_r=ON_HIP,
)
LOOKS_AT_NAILS = look(
    QUILA_RESTS, 12, -10, -3, face=face(0.3, 0.6, 0, 0.3),
    arm_r=reach((9, 64, 14), (1, -0.8, 0), (-0.2, 0.9, 0.3), (-0.3, 0, -1)),
)

# ---- Elowa: listens to birds

ELOWA = pose(
    STAND | feet((3.8, 0.4, 2), (4.0, -0.6, 4)), hips=(-1.6, 0, 0.6), pelvis=(0, -2, -3), spine=(0, 0, 2.6),
    chest=(-3, 2, 1), head=(-5, 3, -5), arm_l=FOLDED, arm_r=FOLDED, face=face(0.05, 0.7, 4, 0.4), knees=[1],
)
ELOWA_RESTS = pose(ELOWA | feet((5.4, 3.0, 10), (3.8, -0.6, 4)), hips=(-2.8, 0, 0.4), pelvis=(0, -4, -5),
                   spine=(0, 1, 4.6), head=(-4, 3, -8))
A_BIRD = [
    look(turns_to(ELOWA_RESTS, way), -20, 0, 4, face=face(-0.05, 1.2, 4, 0.5, 1.0)) for way in (0.8, 0.1, -0.8)
]
HUGS_HERSELF = look(
    ELOWA_RESTS, 4, -4, -10, face=face(1, 0.5, 4, 0.6),
    arm_l=reach((-3.5, 60.5, 8), (1, -0.4, 0.2), (-0.9, 0.4, 0), (0, 0.9, -0.3)),
    arm_r=reach((-3.5, 57.5, 9), (1, -0.4, 0.2), (-0.9, 0.4, 0), (0, 0.9, -0.3)),
)

# ---- Alone

# After a talk or a reward she is often seen from before her: so what turns her away stands by itself, and comes last.
WAITS = {
    "mirel": (MIREL, MIREL_RESTS, (
        *twists(pose(MIREL_RESTS, arm_l=AT_HEM, arm_r=AT_HEM, face=SMILES), 4, 26), (40, MIREL_RESTS),
        (50, MIREL_SHIFTS), (50, look(MIREL_SHIFTS, 2, -12, 6)), (50, MIREL_RESTS),
        (40, look(MIREL_RESTS, 4, -10, -8, arm_r=IN_HAIR)),
        (20, look(MIREL_RESTS, -6, 16, 8, arm_r=THROWS_HAIR, face=SMILES)), (50, MIREL_RESTS), *stretches(MIREL_RESTS),
        (50, MIREL_RESTS),
    ), (
        *looks_back(MIREL_RESTS, *WAVES, WAVES[0]), (46, turns_to(MIREL_RESTS, 0.7, 2)),
        (50, MIREL_RESTS), (44, at_heel(MIREL_RESTS)), (26, look(at_heel(MIREL_RESTS), 4, 4, 4)), (40, MIREL_RESTS),
        (50, MIREL_SHIFTS), (50, turns_to(MIREL_SHIFTS, -0.9, -4)), (30, turns_to(MIREL_SHIFTS, -0.8, 6)),
        (44, MIREL_SHIFTS), (50, MIREL_RESTS),
    )),
    "tavi": (TAVI, TAVI_RESTS, (
        *steps_on_the_spot(TAVI, 10), (30, TAVI), *rocks(TAVI), (30, TAVI_RESTS),
        (50, look(TAVI_RESTS, 8, 20, 10)), *twists(TAVI, 6, 32, arm_l=hang(20, 44, 20), arm_r=hang(20, 44, 20)),
        (34, TAVI_RESTS),
    ), (
        *looks_back(TAVI_RESTS, *COME_ON * 2), (34, turns_to(TAVI_RESTS, 0.8, 4)),
        (18, turns_to(TAVI_RESTS, 0.7, -2)), (40, turns_to(TAVI_RESTS, -1, -4)), (40, TAVI_RESTS),
    )),
    "quila": (QUILA, QUILA_RESTS, (
        (60, LOOKS_AT_NAILS), (60, look(LOOKS_AT_NAILS, 2, 4, 6)),
        (36, look(QUILA_RESTS, 4, -12, -8, arm_r=IN_HAIR)),
        (22, look(QUILA_RESTS, -8, 18, 8, arm_r=THROWS_HAIR, face=face(0.6, 0.6, 0, 0.6, 0.3))), (60, QUILA_RESTS),
        (56, QUILA_SHIFTS),
        (50, pose(QUILA_SHIFTS, arm_l=ON_HIP, head=(-6, 30, 6), face=face(0.3, 0.8, 0, 0.7, 0.3))),
        (70, pose(QUILA_SHIFTS, arm_l=ON_HIP, head=(-6, 34, 8))), (56, QUILA_RESTS),
    ), (
        *looks_back(QUILA_RESTS),
        (50, turns_to(QUILA_RESTS, -0.6, -4)), (50, QUILA_RESTS), (56, QUILA_SHIFTS),
        (60, turns_to(QUILA_SHIFTS, -0.8, -4)), (30, turns_to(QUILA_SHIFTS, -0.9, 4)), (60, QUILA_RESTS),
    )),
    "elowa": (ELOWA, ELOWA_RESTS, (
        *rocks(ELOWA, 2, head=(-4, 0, -6)), (50, ELOWA_RESTS), (60, HUGS_HERSELF),
        (44, look(HUGS_HERSELF, 0, 8, 14, face=SMILES)), (44, look(HUGS_HERSELF, face=SMILES)), (60, ELOWA_RESTS),
        (50, look(ELOWA_RESTS, 22, -16, -4)), (70, look(ELOWA_RESTS, 24, 10, 4)), (60, ELOWA_RESTS),
    ), (
        *looks_back(ELOWA_RESTS), (60, A_BIRD[0]), (34, A_BIRD[1]), (40, A_BIRD[2]), (60, A_BIRD[2]), (60, ELOWA_RESTS),
    )),
}
GAITS = {
    "mirel": (walks(), jogs()),
    "tavi": (walks(sway=1.6, swing=42, turn=10, roll=1.6, elbow=34, bend=0.5, out=16, chin=5, tilt=3, lift=5,
                   kick=24),
             jogs(kick=60, lean=16, swing=46, out=40, inwards=4, sway=2.4, roll=3)),
    "quila": (walks(sway=3.8, swing=24, turn=11, roll=3.8, narrow=1.4, out=15, chin=5, lean=-2),
              jogs(lean=8, swing=32, elbow=66, out=50, narrow=1.6, chin=4, tilt=4)),
    "elowa": (walks(sway=2.2, swing=20, turn=6, roll=2.0, out=13, chin=7, tilt=4),
              jogs(elbow=48, swing=38, out=60, chin=6)),
}


# What all of them do is told as Mirel does it. For each: how long it takes her beside that, and how far she goes.
MEASURES = {"mirel": (1, 1), "tavi": (0.84, 1.2), "quila": (1, 0.74), "elowa": (1.2, 0.9)}


def in_her_way(girl):
    """Makes poses that Mirel takes from where she stands into those that this girl takes from where she stands."""
    stance, (_, size) = WAITS[girl][0], MEASURES[girl]

    def own(p):
        result = dict(p)
        for part, like in MIREL.items():
            if callable(p[part]):
                result[part] = stance[part] if p[part] is like else mixed_arms(stance[part], p[part], min(size, 1))
            elif (p[part] == like).all():
                result[part] = stance[part]
            elif part in ("chest", "neck", "head"):
                result[part] = stance[part] + size * (p[part] - like)
            elif part in ("hips", "pelvis", "spine"):
                result[part] = stance[part] + size * (p[part] - stance[part])
        return result

    return own


def alone(girl):
    """How she breathes, goes to rest, rests and comes back from it, walks and runs."""
    (idle, rest, acts, turns), (walk, jog) = WAITS[girl], GAITS[girl]
    to_rest = through((0, idle), (1, rest))
    free = [arm for arm in ("arm_l", "arm_r") if idle[arm] not in (ON_HIP, FOLDED)]
    looks_round = in_frames(idle, (30, idle), (40, turns_to(idle, -0.35, -4)), (36, look(idle, 5, 4, 7)), (40, idle))
    return {
        "seg_breathe1": (*arrives(*looks_round), True),
        "seg_walk1": (lambda part: walk(part) | {"face": idle["face"]}, WALK_FRAMES, True),
        "seg_jog1": (lambda part: jog(part) | {"face": SMILES}, JOG_FRAMES, True),
        "seg_breathe1torest1": (to_rest, 50, False),
        "seg_breathe1_to_rest1": (to_rest, 50, False),
        "seg_rest1": (*in_frames(rest, *acts, *acts, *turns), True),
        "seg_rest1_idle1": (*in_frames(rest, *stretches(rest), (46, rest)), True),
        "seg_rest1_to_breathe1": (through((0, rest), (1, idle)), 50, False),
        "seg_posebreathe": (attends(idle, 3, free), 118 + 14 * [*WAITS].index(girl), True),  # not all in step
    }
