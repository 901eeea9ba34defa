"""Plays movements once, lets hair and skirt swing behind, and keeps only the keys that are needed."""
import math

import numpy as np

from poses import ease, joints, quaternion, turn, unit
from skeleton import JOINTS, SIDES, at, below

# How far turns may be off. Feet would slide; cloth and hair hide much.
FINE = {"leg": 0.002, "knee": 0.002, "ankle": 0.002, "root": 0.002, "motion": 0.0005, "skirt": 0.007, "hair": 0.007}
ON_GROUND = 0.35


def record(movement, frames, loops):
    """For each frame the turns of joints, how far some are moved, and how large some are."""
    told = [movement(frame / max(frames, 1)) for frame in range(frames + 1)]
    poses = [joints(p) for p in told]
    swing(poses, loops, [p.get("wind", 0) for p in told])
    return poses


def swing(poses, loops, winds):
    """Hair hangs down whatever the head does, comes late, and blows back so many degrees; so does a skirt, and it opens
    when she turns or drops."""
    heads, ways = [], []
    for turns, moves, _ in poses:
        whole = turns.get("motion", np.eye(3)) @ turns["j_root"]
        ways.append((math.atan2(whole[0, 2], whole[2, 2]), *moves["j_root"][1::-1], math.asin(whole[1, 0])))
        heads.append(whole @ turns["j_spine"] @ turns["j_chest"] @ turns["j_neck"] @ turns["j_head"])
    hair, speed, open_, was, behind, spread = np.zeros(2), np.zeros(2), 0.0, None, 0.0, 0.0
    aslant, swings, blown = 0.0, 0.0, 0.0  # the skirt, to her left and back
    for lap in range(3 if loops else 1):
        for i, (turns, _, sizes) in enumerate(poses):
            if i == 0 and lap > 0:
                continue  # as the last one
            head, (way, height, aside, tilted) = heads[i], ways[i]
            left = math.atan2(head[0, 2], head[2, 2])
            was = was or (left, way, height, aside)
            spun, turned, sunk, swayed = (
                ((a - b + math.pi) % (2 * math.pi)) - math.pi for a, b in zip((left, way, height, aside), was)
            )
            was = (left, way, height, aside)
            rest = np.degrees((0.55 * math.asin(head[1, 2]), -0.55 * math.asin(head[1, 0])))
            pull = rest + (winds[i] - 110 * sunk, 420 * spun - 30 * swayed) - hair
            speed = 0.88 * speed + 0.035 * pull
            hair = hair + speed
            open_ += 0.12 * (min(280 * abs(turned), 26) + max(-15 * sunk, 0) - open_)
            up, blows = arms_up(turns), winds[i] > 0
            behind += 0.2 * (max(up, 0.8 * blows) - behind)  # out of the way of arms
            spread += 0.2 * (up * (not blows) - spread)  # so that it is seen beside a coat
            turns["j_hair"] = turn(soft(hair[0], 32 if hair[0] > 0 else 9) + 20 * behind, 0, soft(hair[1], 19))
            sizes["j_hair"] = 1 - behind * np.array((0.45, 0, 0)) + spread * np.array((0.8, 0, -0.45))
            swings = 0.9 * swings + 0.03 * (-0.7 * math.degrees(tilted) - 9 * swayed - aslant)
            aslant = min(max(aslant + swings, -9), 9)
            blown += 0.15 * (0.8 * winds[i] - blown)
            if lap == 0:
                turns["skirt"] = {joint: turns[joint] for joint in turns if joint.startswith("j_skirt")}
            for joint, hanging in turns["skirt"].items():
                lifted = min(blown, 0) - open_ if "front" in joint else max(blown, 0) + open_
                turns[joint] = turn(0, 0, aslant) @ hanging @ turn(lifted)
    for turns, *_ in poses:
        del turns["skirt"]
    if loops:
        last = poses[-1][0]
        poses[0][0].update({joint: last[joint] for joint in last if joint.startswith(("j_skirt", "j_hair"))})


def arms_up(turns):
    """At 1 both shoulders are where hair hangs beside the neck: it falls behind them. One alone does nearly as much."""
    ways = [turns[f"j_arm_{side}"] @ unit(at(f"j_elbow_{side}") - at(f"j_arm_{side}")) for side, _ in SIDES]
    low, high = sorted(ease((way[1] + 0.1) / 0.7) for way in ways)
    return max(low, 0.8 * high)


def soft(value, most):
    """Comes to its end slowly."""
    return most * math.tanh(value / most)


def place(turns, moves, joint, point):
    """Where a point of the upright figure is."""
    point = np.array(point, float)
    while joint:
        point = at(joint) + turns.get(joint, np.eye(3)) @ (point - at(joint)) + moves.get(joint, (0, 0, 0))
        joint = JOINTS[joint].parent
    return point


def footsteps(poses):
    """The frames in which a foot comes to the ground, and its joint."""
    steps = []
    for side, x in SIDES:
        soles = [
            min(place(*pose[:2], f"j_ankle_{side}", (4.1 * x, 0, z))[1] for z in (-3, 3.6)) for pose in poses
        ]  # heel and ball
        up = max(soles[0], soles[-1]) > ON_GROUND
        for frame, height in enumerate(soles):
            if up and height < ON_GROUND:
                steps.append((frame, f"j_ankle_{side}"))
            up = height > ON_GROUND + 0.25 or up and height >= ON_GROUND
    return sorted(steps)


def thinned(rows, most):
    """The frames that must stay for all others to lie between them."""
    keep, open_ = {0, len(rows) - 1}, [(0, len(rows) - 1)]
    while open_:
        a, b = open_.pop()
        if b - a < 2:
            continue
        part = np.linspace(0, 1, b - a + 1)[:, None]
        off = np.abs(rows[a : b + 1] - (rows[a] + part * (rows[b] - rows[a]))).max(1)
        worst = a + int(off.argmax())
        if off.max() > most:
            keep.add(worst)
            open_ += [(a, worst), (worst, b)]
    return sorted(keep)


def tracks(poses, joints=JOINTS):
    """For each joint that moves: its name, what of it, the frames and the values."""
    for kind, path in enumerate(("rotation", "translation", "scale")):
        for joint in below("motion", joints):
            if not any(joint in pose[kind] for pose in poses):
                continue
            if path == "rotation":
                rows = np.array([quaternion(pose[0].get(joint, np.eye(3))) for pose in poses])
                for i in range(1, len(rows)):  # the short way round
                    rows[i] *= 1 if rows[i - 1] @ rows[i] >= 0 else -1
                most = next((fine for part, fine in FINE.items() if part in joint), 0.004)
            elif path == "translation":
                parent, place = joints[joint]
                here = np.subtract(place, joints[parent].place if parent else 0)
                rows = np.array([pose[1].get(joint, (0, 0, 0)) for pose in poses]) + here
                most = 0.04
            else:
                rows, most = np.array([pose[2][joint] for pose in poses]), 0.01
                if (rows == 1).all():
                    continue
            keep = thinned(rows, most)
            yield joint, path, keep, rows[keep]
