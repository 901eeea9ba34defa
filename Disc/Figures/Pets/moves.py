"""How dogs and cats move. A pose is a row of numbers, most of them degrees; a movement goes through some poses. The
legs follow the paws.
"""
import math

import numpy as np

from Pets.skeleton import JOINTS, NAMES, OPEN, SHUT, SIDES, at
from poses import axes, between, spin, turn, unit

# x to z: the hips. pitch to roll: how they are turned, and with them all but the paws. heading: the whole pet.
# bend to twist: the chest, against the hips. neck: forward. nod to tilt: the head, against the ground.
# air: at 1 the legs go with the body. Each paw ("f" is before, "b" behind): where it is, and how far its heel is
# raised.
PARTS = """x y z pitch yaw roll heading bend curl twist neck nod look tilt air tail wag ears jaw shut
    flx fly flz flp frx fry frz frp blx bly blz blp brx bry brz brp""".split()
STAND = np.zeros(len(PARTS))
HEADING, AIR = PARTS.index("heading"), PARTS.index("air")
MIDDLE = np.array((0, 22.5, -1.0))  # flips turn about it
TOES = np.array((0, -4.0, 3.6))  # from the joint of a paw
LEGS = {
    "f" + side: ([f"j_{part}_{side}" for part in ("front", "elbow", "paw")], (0.12 * x, 0, -1)) for side, x in SIDES
} | {"b" + side: ([f"j_{part}_{side}" for part in ("back", "knee", "hock")], (0.12 * x, 0, 1)) for side, x in SIDES}


def pose(*others, **changes):
    """The last other one, changed. A name of two letters is a paw: (x, y, z, heel)."""
    result = np.array(others[-1] if others else STAND)
    for name, value in changes.items():
        if name in LEGS:
            result[PARTS.index(name + "x") :][:4] = (*value, 0)[:4]
        else:
            result[PARTS.index(name)] = value
    return result


def fold(joints, hip, end, body, ahead):
    """How both bones of a leg are turned that begins and ends there; the joint between them points ahead."""
    upper, lower = (at(b) - at(a) for a, b in zip(joints, joints[1:]))
    a, b = np.linalg.norm(upper), np.linalg.norm(lower)
    length = min(max(np.linalg.norm(end - hip), abs(a - b) + 0.5), (a + b) * 0.998)
    way, ahead = unit(end - hip), body @ ahead
    bend = math.acos((a * a + length * length - b * b) / (2 * a * length))
    thigh = a * (way * math.cos(bend) + unit(ahead - way * (ahead @ way)) * math.sin(bend))
    bones = (thigh, upper), (way * length - thigh, lower)
    return [axes(-now, body[:, 0]) @ axes(-rest, (1, 0, 0)).T for now, rest in bones]


def posed(numbers):
    """Its turns and moves of joints."""
    p = dict(zip(PARTS, numbers))
    whole, air = spin("y", p["heading"]), min(max(p["air"], 0), 1)
    place, turned = {"motion": np.zeros(3)}, {"motion": np.eye(3)}

    def put(joint, matrix):
        parent = JOINTS[joint].parent
        place[joint] = place[parent] + turned[parent] @ (at(joint) - at(parent))
        turned[joint] = matrix

    hips = turn(p["pitch"], p["yaw"], p["roll"])
    root = at("j_root") + (p["x"], p["y"], p["z"]) + air * (np.eye(3) - hips) @ (MIDDLE - at("j_root"))
    place["j_root"], turned["j_root"] = whole @ root, whole @ hips
    put("j_chest", turned["j_root"] @ turn(p["bend"], p["curl"], p["twist"]))
    head = between(whole, turned["j_chest"], air) @ turn(p["nod"], p["look"], p["tilt"])
    put("j_neck", between(turned["j_chest"], head, 0.5) @ turn(p["neck"]))
    put("j_head", head)
    put("j_jaw", head @ turn(p["jaw"]))
    for joint, up, aside in (("j_tail_1", 1, 0.5), ("j_tail_2", 0.7, 0.8), ("j_tail_3", 0.7, 1)):
        put(joint, turned[JOINTS[joint].parent] @ turn(up * p["tail"], aside * p["wag"]))
    shut = min(max(2.5 * p["shut"] - 0.75, 0), 1)  # a lid stays half down only for a moment: that looks bored
    for side, x in SIDES:
        put(f"j_lid_{side}", head @ turn((OPEN + SHUT) * shut, 0, -10 * x * min(3 * shut, 1)))
        put(f"j_ear_{side}", head @ turn(0.4 * p["ears"], 0, p["ears"] * x))
    for paw, (joints, ahead) in LEGS.items():
        upper, lower, end = joints
        body, (*way, heel) = turned[JOINTS[upper].parent], (p[paw + part] for part in "xyzp")
        put(upper, body)
        over_toes = (TOES - spin("x", max(heel, 0)) @ TOES) * max(1 - way[1] / 6, 0)
        on_ground, with_body = whole @ (at(end) + way + over_toes), place[upper] + body @ (at(end) - at(upper) + way)
        turned[upper], at_middle = fold(joints, place[upper], on_ground * (1 - air) + with_body * air, body, ahead)
        put(lower, at_middle)
        put(end, between(whole, body, air) @ spin("x", heel))
    turns = {joint: turned[JOINTS[joint].parent].T @ turned[joint] for joint in NAMES[1:]}
    return turns, {"j_root": place["j_root"] - at("j_root")}


def play(movement, frames, _):
    """What record.record tells of a girl. The shadow comes back to its place after each run."""
    poses = (movement(frame / frames) for frame in range(frames + 1))
    return [(turns, {"ground": np.zeros(3)} | moves, {}) for turns, moves in poses]


# ---- Movements


def through(*stations, wag=0.0, beats=0, breath=0.8, shake=STAND, shakes=0):
    """Poses at their times from 0 to 1. The tail wags so far and so often; in the middle something else may shake."""
    times = np.array([time for time, _ in stations])
    values = np.stack([values for _, values in stations])
    steps = np.diff(values, axis=0) / np.diff(times)[:, None]
    slopes = np.zeros_like(values)  # it goes on evenly where it doesn't turn back
    same = steps[:-1] * steps[1:] > 0
    slopes[1:-1] = np.where(same, 2 * steps[:-1] * steps[1:] / np.where(same, steps[:-1] + steps[1:], 1), 0)

    def movement(part):
        i = min(max(np.searchsorted(times, part) - 1, 0), len(times) - 2)
        width = times[i + 1] - times[i]
        t = (part - times[i]) / width
        a, b, c, d = values[i], slopes[i] * width, values[i + 1], slopes[i + 1] * width
        now = a + t * (b + t * (3 * (c - a) - 2 * b - d + t * (2 * (a - c) + b + d)))
        # Where it turns about it steps.
        turns = (b + t * (2 * (3 * (c - a) - 2 * b - d) + 3 * t * (2 * (a - c) + b + d)))[HEADING] / width
        for paw, start in (("bl", 0), ("fl", 0.5), ("br", 0.5), ("fr", 0)):
            lifted = max(math.sin(2 * math.pi * (now[HEADING] / 50 + start)), 0)
            now[PARTS.index(paw + "y")] += 3 * min(abs(turns) / 400, 1) * lifted * (1 - min(now[AIR], 1))
        wave, slow = math.sin(2 * math.pi * beats * part), breath * math.sin(2 * math.pi * part)
        now = now + pose(wag=wag * wave, roll=0.03 * wag * wave, bend=slow, nod=-0.6 * slow, ears=slow)
        middle = min(max(5 * (part - 0.25), 0), 1) * min(max(5 * (0.78 - part), 0), 1)
        return posed(now + shake * middle * math.sin(2 * math.pi * shakes * part))

    return movement


def gait(part, reach, ground, lift, order, bounce, rock, nod, heel):
    """`order`: when each paw comes down; `ground`: for which part of the time it stays there."""
    circle, changes = 2 * math.pi * part, {}
    for paw, start in zip(("bl", "fl", "br", "fr"), order):
        p = (part - start) % 1
        if p < ground:
            way, high, raised = 1 - 2 * p / ground, 0, heel * max(p / ground - 0.6, 0) / 0.4
        else:
            s = (p - ground) / (1 - ground)
            way, high = -math.cos(math.pi * s), lift * math.sin(math.pi * s**0.85)
            raised = heel * (1 - s) ** 2 + 1.3 * heel * math.sin(math.pi * min(1.4 * s, 1))
        x = (-0.8 if paw[1] == "l" else 0.8) * (paw[0] == "f")
        changes[paw] = (x, high, way * reach, raised)
    wave, beat = math.sin(circle), math.cos(2 * circle + 0.4)
    return changes | {
        "y": -0.9 - bounce * beat,
        "roll": rock * wave,
        "yaw": -0.9 * rock * math.cos(circle),
        "curl": 1.3 * rock * math.cos(circle),
        "twist": -1.6 * rock * wave,
        "bend": 1.6 * bounce * math.cos(2 * circle - 0.9),
        "nod": nod * math.cos(2 * circle - 0.6),
        "tilt": -0.5 * rock * wave,
        "ears": 5 * bounce * math.cos(2 * circle - 1.6),
        "tail": -4 * bounce * math.cos(2 * circle - 1.2),
        "wag": 3.2 * rock * math.sin(circle - 0.5),
    }


def walk(part):
    turns, moves = posed(pose(**gait(part, 7.2, 0.6, 4.2, (0, 0.25, 0.5, 0.75), 1.0, 4.6, 4.0, 28)))
    return turns, moves | {"motion": (0, 0, 2 * 7.2 / 0.6 * part)}


def jog(part, heading=0):
    """In leaps: a girl who jogs is no slower than a dog that trots."""
    changes = gait(part, 10.5, 0.26, 6.0, (0, 0.5, 0.08, 0.58), 1.6, 1.2, 3.6, 44)
    rock = 5 * math.sin(2 * math.pi * (part - 0.1))
    mouth = 14 + 3 * math.sin(4 * math.pi * part)
    turns, moves = posed(pose(**changes | {"pitch": rock, "jaw": mouth, "heading": heading}))
    return turns, moves | {"motion": (0, 0, 2 * 10.5 / 0.26 * part)}


def stops(part, **more):
    """After the last leap."""
    end, way = part * part * (3 - 2 * part), 10.5 / 0.26 * (part - part * part / 2)
    leap = pose(**gait(0.25 * part, 10.5, 0.26, 6.0, (0, 0.5, 0.08, 0.58), 1.6, 1.2, 3.6, 44),
                pitch=5 * math.sin(-0.2 * math.pi))
    turns, moves = posed(leap * (1 - end) + STAND * end + pose(**more))
    return turns, moves | {"motion": (0, 0, way)}


# Its place follows the girl and stays behind her. It runs so far aside and ahead of that, at her heels, where she
# doesn't hide it. The farther, the more it sweeps round as its place turns. Its way leads past her, by so many degrees.
ASIDE, AHEAD, PAST = 36, 62, 22


def beside(posed, part, far):
    """Its figure and its shadow, by that part of the way from its place; and how far that has come."""
    turns, moves = posed
    way = part * np.array((ASIDE, 0, AHEAD))
    return turns, moves | {"j_root": moves["j_root"] + way, "ground": way, "motion": spin("y", PAST) @ (0, 0, far)}


def along(part):
    """Two rounds: it takes half a second until it is all there, and only then it may stop."""
    run = jog(2 * part, PAST)
    return beside(run, 1, run[1]["motion"][2])


def along_end(part):
    """It runs on and stops beside her, and its place comes there. First that falls back: if she runs on, so does it.
    Then it stands long enough for another run to take over."""
    wag = 18 * math.sin(6 * math.pi * part)
    part = min(part * (ALONG_END + STOPPED) / ALONG_END, 1)
    late = min(max((part - 0.4) / 0.6, 0), 1)
    comes = late * late * (3 - 2 * late)
    way = comes - 0.28 * math.sin(math.pi * min(part / 0.6, 1)) ** 2
    run = 2 * 10.5 / 0.26 * ALONG_END / 24 * (part - part * part / 2)
    turns, moves = beside(stops(part, wag=wag * comes, heading=PAST * (1 - comes)), 1 - way, run)
    # Ahead not all of the way, else it would run past her.
    return turns, moves | {"motion": moves["motion"] + (ASIDE * way, 0, 0.7 * AHEAD * way)}


ALONG_END, STOPPED = 28, 40


def turning(angle, steps):
    """On the spot, with small steps; the head goes first."""

    def movement(part):
        way, changes = part * part * (3 - 2 * part), {}
        ahead = math.sin(math.pi * part) * math.copysign(1, angle)
        for paw, start in zip(("bl", "fl", "br", "fr"), (0, 0.5, 0.5, 0)):
            s = (part * steps + start) % 1
            changes[paw] = (0, 3 * max(math.sin(2 * math.pi * s), 0) * math.sin(math.pi * part) ** 0.5, 0, 0)
        turns, moves = posed(pose(y=-0.8, curl=14 * ahead, look=26 * ahead, wag=-16 * ahead, **changes))
        return turns | {"motion": spin("y", angle * way)}, moves

    return movement


def whirl(angle, steps, base, lift=4.0, end=STAND):
    """Round and round, with quick steps."""

    def movement(part):
        way, inside = part * part * (3 - 2 * part), min(6 * part, 6 * (1 - part), 1)
        settles = max(1 - 6 * (1 - part), 0)
        now = base * inside + end * settles * settles * (3 - 2 * settles)
        now[PARTS.index("heading")] = angle * way
        now[PARTS.index("y")] += 0.8 * math.sin(4 * math.pi * part * steps) * inside
        for paw, start in (("bl", 0), ("fl", 0.5), ("br", 0.5), ("fr", 0)):
            high = max(math.sin(2 * math.pi * (part * steps + start)), 0)
            now[PARTS.index(paw + "y")] += lift * high * inside
        return posed(now)

    return movement


LISTENS = pose(x=0.9, roll=2, look=20, tilt=6, nod=-6, ears=12, curl=6, tail=8)
SNIFFS = pose(x=-0.9, roll=-2, y=-0.6, neck=14, look=-16, tilt=-6, nod=7, curl=-6, ears=-4)
SIT = pose(
    y=-10.2, z=-1.5, pitch=-33, bend=-9, tail=-42, nod=-3, bl=(1.6, 0, 8.5), br=(-1.6, 0, 8.5), fl=(-1.4, 0, -0.6),
    fr=(1.4, 0, -0.6),
)
TILTED = pose(SIT, tilt=9, look=8)
WASHING = pose(SIT, neck=22, nod=24, look=-16, tilt=-8, ears=8, fr=(3.6, 19, 9, 20))
LIE = pose(
    y=-12.6, bend=4, neck=48, nod=2, tail=-38, fl=(0, -0.9, 9.5), fr=(0, -0.9, 9.5), bl=(2.6, 0, 8), br=(-2.6, 0, 8),
)
CROUCH = pose(y=-5, pitch=4, nod=8, ears=-10, tail=-10)
BARK = pose(y=1, pitch=-7, nod=-16, jaw=32, ears=18, fl=(0, 2, 1), fr=(0, 2, 1))
BEG = pose(
    y=-10.4, z=-1, pitch=-62, bend=-8, nod=-8, tail=-26, bl=(1.5, 0, 7.5), br=(-1.5, 0, 7.5), fl=(-2.4, 17, 1, 55),
    fr=(2.4, 17, 1, 55),
)
UPRIGHT = pose(
    y=0.4, z=0, pitch=-76, bend=-4, nod=-6, tail=-30, bl=(0, 0, 2.5), br=(0, 0, 2.5), fl=(-1.4, 27, -2, 60),
    fr=(1.4, 27, -2, 60),
)
HANDSTAND = pose(
    heading=65, y=14.4, z=11.5, pitch=78, bend=-6, nod=-12, tail=30, bl=(0, 49, 13, 100), br=(0, 46, 7, 90),
)
ON_BACK = pose(
    y=-13.4, roll=180, air=1, neck=55, nod=92, jaw=14, tail=20, fl=(-1, 6, 1, 50), fr=(1, 6, 1, 50),
    bl=(1.5, 6, 3, 30), br=(-1.5, 6, 3, 30),
)
ON_SIDE = pose(ON_BACK, y=-13.6, roll=80, neck=20, nod=16, tilt=-14, jaw=0)
STRETCHED = pose(UPRIGHT, z=3, pitch=-68, nod=-14, fl=(-1.5, 37, 5, -60), fr=(1.5, 37, 5, -60))
LOOP = pose(pitch=-360)  # stands again after a flip


# It turns its side to whoever strokes it, and its face to the player, and pushes its head up into the hand.
SIDEWAYS = pose(heading=85, nod=-10, look=-20, tail=24)
ARCHED = pose(SIDEWAYS, y=0.8, bend=-6, nod=-18, neck=-8, look=8, tilt=-10, tail=46, ears=-8, jaw=12)
PUSHES = pose(ARCHED, y=1.6, neck=-12, nod=-24, tilt=-16, shut=1, ears=-20)
stroked = through(
    (0, STAND), (0.07, pose(heading=30, look=-40)), (0.16, SIDEWAYS), (0.26, ARCHED), (0.32, PUSHES),
    (0.42, pose(PUSHES, tilt=4, nod=-16)), (0.48, pose(ARCHED, tilt=4)), (0.54, PUSHES),
    (0.66, pose(PUSHES, tilt=4, nod=-16)), (0.76, ARCHED), (0.86, pose(SIDEWAYS, nod=-20, look=-50)),
    (0.94, pose(heading=30, look=-20)), (1, STAND), wag=8, beats=3, breath=0.8,
)

# The movement, and its frames (60 a second). Animals of the city have these.
BASIC = {
    "seg_breathe": (
        through(
            (0, STAND), (0.16, LISTENS), (0.36, pose(LISTENS, tilt=12, nod=-3)), (0.4, pose(LISTENS, tilt=12, shut=1)),
            (0.44, pose(LISTENS, tilt=10)), (0.62, SNIFFS), (0.76, pose(SNIFFS, nod=9, look=-6)), (1, STAND), wag=20,
            beats=7,
        ),
        200,
    ),
    "seg_walk": (walk, 32), "seg_jog": (jog, 19), "seg_jog_end": (stops, 18),
    "seg_breathe1torest1": (
        through((0, STAND), (0.4, pose(CROUCH, nod=2)), (0.85, pose(SIT, y=-10.8)), (1, SIT), breath=0), 44,
    ),
    "seg_rest1": (
        through(
            (0, SIT), (0.3, TILTED), (0.62, TILTED), (0.66, pose(TILTED, shut=1)), (0.7, TILTED), (1, SIT), wag=16,
            beats=5,
        ),
        200,
    ),
    "seg_rest1_idle": (
        through((0, SIT), (0.2, WASHING), (0.8, WASHING), (1, SIT), shake=pose(fr=(0, 3.5, -1), nod=5), shakes=7), 170,
    ),
    "seg_rest1_idle3": (  # naps, and is woken by an ear
        through(
            (0, SIT), (0.16, LIE), (0.3, pose(LIE, neck=68, nod=12, shut=1)), (0.6, pose(LIE, neck=68, nod=14, shut=1)),
            (0.63, pose(LIE, neck=60, nod=4, ears=24)), (0.76, pose(LIE, look=30, nod=-4, ears=16)), (0.9, SIT),
            (1, SIT), wag=6, beats=3,
        ),
        360,
    ),
    "seg_rest1_idle4": (
        through(
            (0, SIT), (0.2, pose(SIT, look=44, nod=-10, ears=16)),
            (0.42, pose(SIT, look=40, nod=-14, tilt=12, ears=16)), (0.6, pose(SIT, look=-40, nod=-6)),
            (0.8, pose(SIT, nod=-20, jaw=24, shut=1, ears=-12)), (1, SIT), wag=12, beats=5,
        ),
        260,
    ),
    "seg_rest1_to_breathe1": (through((0, SIT), (0.5, pose(CROUCH, nod=-6)), (1, STAND), breath=0), 40),
    "seg_cr_standidle": (
        through(
            (0, STAND), (0.2, pose(y=-2, neck=55, nod=26, look=16)), (0.45, pose(y=-2, neck=55, nod=28, look=-18)),
            (0.6, pose(nod=-12, look=-14, ears=14)), (0.8, pose(nod=-12, look=-14, ears=14)), (1, STAND), wag=14,
            beats=5,
        ),
        180,
    ),
    "seg_talk": (
        through(
            (0, STAND), (0.18, pose(CROUCH, nod=10)), (0.28, BARK), (0.42, pose(y=-2, nod=2, jaw=3)), (0.54, BARK),
            (0.7, pose(y=-1.5)), (1, STAND), wag=20, beats=5,
        ),
        72,
    ),
    "seg_stroked": (stroked, 180),
    "seg_turnleft": (turning(90, 2), 36), "seg_turnright": (turning(-90, 2), 36),
    "seg_turn180left": (turning(180, 3), 56), "seg_turn180right": (turning(-180, 3), 56),
}
GIVEN = pose(TILTED, fr=(-2.5, 14, 11, -20), jaw=12)
# The player's pet sits down by itself, and then lives in several ways. None lifts a paw: that would go through a shirt.
LOOKS_UP = pose(SIT, nod=-20, look=16, tilt=-7, jaw=15)  # at the girl, and pants
YAWNS = pose(SIT, nod=-22, neck=-6, tilt=5, jaw=30, shut=1, ears=-14)
BACK = pose(heading=148)  # its face to the player, who is behind her
SITS_BACK = pose(SIT, heading=148, nod=-14)
BOWS = pose(y=-3, z=-3, pitch=16, bend=6, nod=-20, tail=40, ears=10, fl=(1, 0, 7), fr=(-1, 0, 7))
HALF_ROUND = pose(SIT, heading=58)  # to the player
EATS = pose(HALF_ROUND, look=-26, neck=14, nod=10, jaw=26)  # out of her hand
BLISS = pose(HALF_ROUND, nod=-22, tilt=8, shut=1, ears=-14, jaw=6)
SNIFFS_AT = pose(y=-2, neck=55, nod=27)
SITS = {
    "seg_breathe1": BASIC["seg_breathe"],  # and when that is over, any of these
    "seg_breathe2": (
        through(
            (0, STAND), (0.09, BACK), (0.17, SITS_BACK), (0.3, pose(SITS_BACK, tilt=12, jaw=14)),
            (0.46, pose(SITS_BACK, tilt=-10, jaw=16)), (0.49, pose(SITS_BACK, tilt=-10, shut=1)),
            (0.52, pose(SITS_BACK, tilt=-10, jaw=12)), (0.74, pose(SITS_BACK, tilt=8, jaw=15)), (0.84, BACK),
            (0.94, STAND), (1, STAND), wag=24, beats=14,
        ),
        420,
    ),
    "seg_breathe3": (
        through(
            (0, STAND), (0.14, pose(SNIFFS_AT, heading=-45, look=10)), (0.3, pose(SNIFFS_AT, heading=-70, look=-14)),
            (0.46, pose(SNIFFS_AT, heading=30, look=12)), (0.58, pose(heading=40, nod=-16, tilt=10, ears=16)),
            (0.7, pose(heading=40, nod=-16, tilt=-10, ears=16)), (0.86, STAND), (1, STAND), wag=16, beats=9,
        ),
        330,
    ),
    "seg_breathe4": (
        through(
            (0, STAND), (0.14, BOWS), (0.34, pose(BOWS, jaw=20)), (0.42, STAND), (0.5, pose(BOWS, look=24, tilt=8)),
            (0.62, pose(BOWS, look=-24, tilt=-8, jaw=18)), (0.76, STAND), (1, STAND), wag=30, beats=12,
        ),
        230,
    ),
    "seg_rest1": BASIC["seg_breathe1torest1"],
    "seg_rest1_idle1": (
        through(
            (0, SIT), (0.14, LOOKS_UP), (0.5, pose(LOOKS_UP, tilt=9)), (0.54, pose(LOOKS_UP, tilt=9, shut=1)),
            (0.58, pose(LOOKS_UP, tilt=9)), (0.8, pose(LOOKS_UP, tilt=-4)), (1, SIT), wag=24, beats=8,
            shake=pose(jaw=6, bend=1.2), shakes=13,
        ),
        200,
    ),
    "seg_rest1_idle2": (
        through(
            (0, SIT), (0.13, pose(SIT, look=-32, nod=-8, ears=14)),
            (0.28, pose(SIT, look=-34, nod=-8, tilt=7, ears=14)),
            (0.42, pose(SIT, look=26, tilt=-12)), (0.52, pose(SIT, nod=6)), (0.62, YAWNS), (0.72, YAWNS),
            (0.8, pose(SIT, nod=12, jaw=6, ears=8)), (0.88, pose(SIT, nod=-4)), (1, SIT), wag=10, beats=4,
        ),
        250,
    ),
}
REPLACED = ("seg_breathe", "seg_breathe1torest1", "seg_rest1_idle")
OWN = {name: movement for name, movement in BASIC.items() if name not in REPLACED} | SITS | {
    "seg_greet": (  # a hand brings something, if only a tickle for its chin (Girls/deeds.py)
        through(
            (0, SIT), (0.14, pose(HALF_ROUND, nod=-18, look=-20, jaw=15)), (0.26, pose(HALF_ROUND, nod=-12, look=-24)),
            (0.33, EATS), (0.38, pose(EATS, jaw=2)),
            *((0.43 + 0.05 * i, pose(HALF_ROUND, nod=-6, jaw=13 * (i % 2), shut=1)) for i in range(4)), (0.66, BLISS),
            (0.78, pose(BLISS, tilt=-4)), (0.9, BLISS), (1, SIT), wag=20, beats=10,
        ),
        190,
    ),
    "seg_along": (along, 48), "seg_along_end": (along_end, ALONG_END + STOPPED),
}
TRICKS = {
    "seg_shakehand": (
        through(
            (0, SIT), (0.14, GIVEN), (0.75, GIVEN), (0.87, SIT), (1, SIT), wag=18, beats=9,  # it sits already
            shake=pose(fr=(0, 3.2, 0)), shakes=7,
        ),
        150,
    ),
    "seg_beg": (
        through(
            (0, SIT), (0.17, BEG), (0.78, pose(BEG, tilt=10)), (0.9, SIT), (1, SIT), wag=14, beats=7,
            shake=pose(fl=(0, 2.5, 0), fr=(0, 2.5, 0)), shakes=8,
        ),
        160,
    ),
    "seg_liedown": (
        through(
            (0, STAND), (0.14, CROUCH), (0.28, LIE), (0.5, pose(LIE, neck=66, nod=6, tilt=8, look=10)),
            (0.55, pose(LIE, neck=66, nod=6, tilt=8, look=10, shut=1)),
            (0.74, pose(LIE, neck=66, nod=6, tilt=8, look=10, shut=1)), (0.82, LIE), (1, SIT), wag=12, beats=7,
        ),
        190,
    ),
    "seg_Handstand": (
        through(
            (0, STAND), (0.16, CROUCH), (0.36, HANDSTAND), (0.76, HANDSTAND), (0.92, CROUCH), (1, SIT),
            shake=pose(bl=(0, 0, 3), br=(0, 0, -3), z=0.5), shakes=4,
        ),
        130,
    ),
    "seg_on_hind_legs": (
        through(
            (0, STAND), (0.14, CROUCH), (0.3, UPRIGHT), (0.78, pose(UPRIGHT, jaw=14)), (0.92, CROUCH), (1, STAND),
            wag=14, beats=6,
            shake=pose(bl=(0, 2, 0), br=(0, -1.2, 0), fl=(0, 3, 0), fr=(0, -3, 0), roll=3),
            shakes=7,
        ),
        150,
    ),
    "seg_spin": (whirl(360, 5, pose(UPRIGHT, nod=-10, jaw=12), end=SIT), 90),
    "seg_chasetail": (whirl(1080, 13, pose(y=-2, curl=46, look=84, nod=8, wag=26, yaw=16, ears=20, jaw=16)), 150),
    "seg_roll": (
        through(
            (0, STAND), (0.15, LIE), (0.27, ON_SIDE), (0.4, ON_BACK), (0.72, ON_BACK), (0.82, ON_SIDE), (0.9, LIE),
            (1, SIT), shake=pose(roll=16, curl=10, fl=(0, 3, 2), fr=(0, -3, -2)), shakes=6,
        ),
        190,
    ),
    "seg_rollover": (
        through(
            (0, STAND), (0.2, LIE), (0.34, ON_SIDE), (0.48, ON_BACK), (0.62, pose(ON_SIDE, roll=280, tilt=14)),
            (0.76, pose(LIE, roll=360)), (1, pose(SIT, roll=360)), breath=0,
        ),
        120,
    ),
    "seg_scratchpost": (
        through(
            (0, STAND), (0.14, CROUCH), (0.28, STRETCHED), (0.8, STRETCHED), (0.92, CROUCH), (1, SIT),
            shake=pose(fl=(0, 6, 0), fr=(0, -6, 0), roll=3), shakes=8,
        ),
        150,
    ),
    "seg_backflip": (
        through(
            (0, STAND), (0.24, pose(CROUCH, y=-8, nod=14)), (0.36, pose(y=7, pitch=-40, air=1, ears=20)),
            (
                0.52,
                pose(y=27, pitch=-190, air=1, fl=(0, 4, 0, 30), fr=(0, 4, 0, 30), bl=(0, 5, 4, 30), br=(0, 5, 4, 30)),
            ),
            (0.68, pose(y=8, pitch=-335, air=1)), (0.75, pose(LOOP, y=-6.5, nod=12, ears=-18)),
            (0.88, pose(LOOP, y=0.6, nod=-6, jaw=14)), (1, LOOP), breath=0,
        ),
        80,
    ),
}
MOVES = {"animal_moves": BASIC, "pet_moves": OWN, "pet_tricks": TRICKS}
