"""What people do while nothing happens. Each begins and ends as they stand, needs one free hand at most, and is over in
two seconds: until then they don't turn to who comes near.
"""
import random

from People.gags import BEHIND_HEAD, ON_LIPS, SHADES
from poses import face, feet, pose, reach
from transitions import in_frames, look, on_leg

AT_WATCH = reach((3, 60, 16), (1, -0.4, 0), (-0.9, 0.2, 0.1), (0, 0.5, 0.8))
ON_SHOULDER = reach((-4.5, 66, 9), (1, -0.3, 0.3), (-0.8, 0.3, -0.4), (0, 0.9, -0.2))
OFF_SHOULDER = reach((-7, 60, 15), (1, -0.3, 0.3), (-0.6, -0.3, 0.7), (0, 0.9, -0.2))
UP = reach((12, 92, 0), (1, 0, -0.2), (0.1, 1, -0.1), (-1, 0, 0))


def turns(p, way, down=0.0, tilt=0.0, **more):
    """Looks there with the shoulders, too: that is seen from afar."""
    q = look(p, down, 0.7 * way, tilt, **more)
    return q | {"spine": q["spine"] + (0, 0.15 * way, 0), "chest": q["chest"] + (0, 0.2 * way, 0)}


def lifted(p, side, height, pitch, ahead=0.0):
    return p | {f"foot_{side}": p[f"foot_{side}"] + (0, ahead, 0, pitch, height)}


def sees_the_time(p, arm):
    """It is later than it was."""
    reads = look(p, 18, 0, 5, face=face(0.2, 0.5, 0, 0), **{arm: AT_WATCH})
    sighs = look(p, -6, 6, -6, hips=p["hips"] + (0, 0.5, 0), face=face(0.6, 1.1, 14, -0.8, 0.6))
    return (28, reads), (18, reads), (26, turns(p, 52, -2)), (20, sighs), (28, p)


def yawns(p, arm):
    wide = look(p, -14, 4, 8, chest=(-9, 0, 0), hips=p["hips"] + (0, 0.8, 0), face=face(1, 1.2, 10, -0.4, 2.6),
                **{arm: ON_LIPS})
    return (38, wide), (30, pose(wide, head=(-16, 4, 12))), (14, look(p, 8, 0, 0, face=face(0.7, 0.2, 0, 0.2))), (
        10, look(p, 4, 14, 4, face=face(0, 1, 0, 0.2))), (28, p)


def stretches(p, arm):
    side = 1 if arm == "arm_l" else -1
    up = look(p | feet((4.6, 0, 10, 18), (4.6, 0, 10, 18)), -8, 0, 0, hips=(0, 1, 0), chest=(-8, 0, -12 * side),
              face=face(1, 0.6, 4, 0.4, 0.8), **{arm: UP})
    return (36, up), (24, pose(up, spine=(0, 0, -7 * side))), (
        30, look(p, 10, 0, 0, hips=p["hips"] - (0, 1.6, 0))), (28, p)


def sneezes(p, arm):
    """And nobody has heard it."""
    draws = look(p, -12, 0, 0, chest=(-9, 0, 0), face=face(0.7, 1.4, 12, -0.6, 1.6))
    out = look(p, 26, 0, 0, spine=p["spine"] + (14, 0, 0), chest=(12, 0, 0), hips=p["hips"] - (0, 2.5, 1),
               face=face(1, -0.8, 0, -0.6, 0.6), **{arm: ON_LIPS})
    return (24, draws), (10, look(p, -4, 0, 0, face=face(0.5, 1, 8, -0.4, 0.8))), (12, draws), (8, out), (14, out), (
        24, turns(p, 44, 4, face=face(-0.05, 1.4, 4, 0.2))), (28, p)


def hums(p, arm):
    """A tune that won't go away."""
    steps = []
    for i in range(5):
        side = 1 - i % 2 * 2
        sings = face(0.4 * (i > 2), 0.7, 0, 0.6, 0.5)
        q = on_leg(look(p, 4 - 6 * (i % 2), 5 * side, 9 * side, face=sings), side, 1.7)
        steps.append((19, lifted(q, "r" if side > 0 else "l", 0, 18)))
    return *steps, (25, p)


def taps(p, arm):
    """With the toes, and looks where somebody ought to come from."""
    side = "r" if p["hips"][0] > 0 else "l"
    down, up = turns(p, 40, 0, 4), lifted(turns(p, 40, 0, 4), side, 0, -20)
    return (32, down), *((8, up if i % 2 else down) for i in range(7)), (30, p)


def rocks(p, arm):
    """From heels to toes."""
    ways = [pose(p | feet((4.2, 0, 12, tip), (4.4, 0, 12, tip)), hips=(0, 0.5 * (tip > 0), way), pelvis=(0, 0, 0),
                 chest=p["chest"] - (way, 0, 0), head=p["head"] - (1.2 * way, 0, 0))
            for tip, way in ((22, 2.4), (-14, -2.2))]
    return *((23, ways[i % 2]) for i in range(4)), (28, p)


def follows_a_bird(p, arm):
    """It comes from one side, is nearly overhead, and goes."""
    sees = [turns(p, way, down, tilt, face=face(-0.04, 1.3, 0, 0.4, 0.9)) for way, down, tilt in
            ((50, -10, 4), (0, -30, 4), (-50, -12, -4))]
    return (28, sees[0]), (28, sees[1] | {arm: SHADES}), (34, sees[2]), (30, p)


def scratches(p, arm):
    there = look(p, 10, -8, 8, face=face(0.2, 0.9, 8, -0.2, 0.2), **{arm: BEHIND_HEAD})
    return (30, there), *((9, pose(there, head=there["head"] + (0, 0, 5 * (i % 2)))) for i in range(4)), (
        24, turns(p, 30, -6)), (30, p)


def dusts_off(p, arm):
    """There was a crumb on that shoulder."""
    side = 1 if arm == "arm_r" else -1
    sees = look(p, 14, 30 * side, 0, face=face(0.25, 0.2, -4, -0.2), **{arm: ON_SHOULDER})
    off = pose(sees, **{arm: OFF_SHOULDER})
    return (30, sees), (9, off), (12, sees), (9, off), (
        30, look(p, -6, 0, -5, chest=(-6, 0, 0), face=face(0.2, 0.8, 0, 0.7))), (30, p)


def nods_off(p, arm):
    """Standing, and wakes up from it."""
    sinks = look(p, 26, 0, 8, spine=p["spine"] + (6, 0, 0), hips=p["hips"] - (0, 2, 0), face=face(1, 0, 4, 0, 0.5))
    wakes = look(p, -10, 0, 0, chest=(-7, 0, 0), hips=p["hips"] + (0, 0.8, 0), face=face(-0.08, 1.6, 0, 0, 1))
    return (60, sinks), (8, wakes), (20, wakes), (32, p)


def kicks(p, arm):
    """A small stone, and looks how far it went."""
    side = "r" if p["hips"][0] > 0 else "l"
    low = look(p, 22, 0, 4)
    return (18, low), (16, lifted(low, side, 3, 30, -8)), (8, lifted(low, side, 3, -14, 11)), (
        16, lifted(look(p, 8, 0, 4), side, 2.4, -10, 10)), (32, look(p, 2, 8, 4, face=face(0, 1.1, 0, 0.5))), (30, p)


WAITS = {wait.__name__: wait for wait in (
    sees_the_time, follows_a_bird, hums, yawns, taps, dusts_off, rocks, sneezes, scratches, kicks, stretches, nods_off)}


def waiting(who, arm, *poses):
    """Some of them, others for each name. The game takes any movement whose name differs by a number alone."""
    chosen = random.Random(who).sample(list(WAITS), 2 * len(poses))
    return {f"seg_rest{i % 2 + 1}_idle{i // 2 + 2}": (*in_frames(poses[i % 2], *WAITS[name](poses[i % 2], arm)), False)
            for i, name in enumerate(chosen)}
