"""Keeps hands and forearms out of hair, cheeks and wide skirts, whatever she does with them: her arms move away at the
shoulder, as far as it takes.
"""
from functools import cache

import numpy as np

from fields import grown, smooth, tower, union, without
from Girls import hair, head
from Girls.body import ELBOW, HAND, WAY
from poses import spin
from record import record
from skeleton import JOINTS, NAMES, SIDES, at

# Places on her left arm, and how thick it is there.
FOREARM = [ELBOW + (HAND - ELBOW) * part for part in (0.35, 0.7)]
PLACES = np.array([*FOREARM, *(HAND + WAY * far for far in (0, 2.2, 4.2, 5.6))])
THICK = np.array((1.7, 1.5, 1.4, 1.4, 1.0, 0.7))
HEM, WAIST = 22.5, 49.5
SKIRT = tower([(HEM, 15.6, 14.0, -0.4), (31, 15.2, 13.6, -0.4), (38, 14.6, 13.0, -0.4), (43, 12.6, 11.0, -0.4),
               (47, 9.2, 7.8, -0.4), (WAIST, 6.6, 5.3, -0.4)])
PANELS = ["j_root", "j_skirt_front_l", "j_skirt_front_r", "j_skirt_back_l", "j_skirt_back_r"]


@cache
def on_head(girl):
    """Her head and her hair. What is for all of them keeps off the longest; a hand may well lie in curls."""
    styles = {"mirel": ["long_waves"], "tavi": ["buns"], "quila": ["curls"], "elowa": ["ponytail"]}
    styles = styles.get(girl, ["long_waves", "curls"])
    shapes = {name: without(0.8, hair.STYLES[name]()[0], hair.EYES) for name in styles}
    if "curls" in shapes:
        shapes["curls"] = grown(shapes["curls"], -2.5)
    return union(0.5, head.SKULL, *shapes.values())


def frames_of(poses):
    """For each joint how it stands in all frames: its turn, and what is added to places of the upright figure."""
    frames = {}
    for joint in NAMES:
        turns, moves = (np.stack([np.asarray(pose[kind].get(joint, rest), float) for pose in poses])
                        for kind, rest in ((0, np.eye(3)), (1, (0, 0, 0))))
        ways = at(joint) - turns @ at(joint) + moves
        if parent := JOINTS[joint].parent:
            whole, way = frames[parent]
            turns, ways = whole @ turns, np.einsum("fij,fj->fi", whole, ways) + way
        frames[joint] = turns, ways
    return frames


def upright(frame, points):
    turns, ways = frame
    return np.einsum("fji,fnj->fni", turns, points - ways[:, None])


def on_skirt(frames, points):
    """Which places of the skirt hang there. Its panels turn with her legs."""
    rest = upright(frames["j_root"], points)
    turns, ways = (np.stack([frames[joint][i] for joint in PANELS], 1) for i in (0, 1))
    for _ in range(2):
        left, front = smooth(rest[..., 0], -4, 4), smooth(rest[..., 2], -4, 4)
        low = smooth(-rest[..., 1], -48, -38)
        parts = np.stack([1 - low, low * left * front, low * (1 - left) * front, low * left * (1 - front),
                          low * (1 - left) * (1 - front)], -1)
        whole, way = np.einsum("fnp,fpij->fnij", parts, turns), np.einsum("fnp,fpi->fni", parts, ways)
        rest = np.linalg.solve(whole, (points - way)[..., None])[..., 0]
    return rest


def depth(field, points, thick):
    """How deep they are in it, and the way out."""
    inside = np.maximum(thick - field(points), 0)
    slope = np.stack([field(points + step) - field(points - step) for step in np.eye(3) * 0.3], -1)
    return inside[..., None] * slope / np.maximum(np.linalg.norm(slope, axis=-1, keepdims=True), 1e-6)


def ways_out(poses, frames, side, x, outside):
    """How her arm would have to turn about the shoulder in each frame: as what is deepest in asks for."""
    elbow, hand = frames[f"j_elbow_{side}"], frames[f"j_hand_{side}"]
    points = np.concatenate([np.einsum("fij,nj->fni", turns, places * (x, 1, 1)) + way[:, None]
                             for (turns, way), places in ((elbow, PLACES[:2]), (hand, PLACES[2:]))], 1)
    out = np.einsum("fij,fnj->fni", frames["j_head"][0], depth(outside, upright(frames["j_head"], points), THICK))
    seat = np.array([1 - sizes["j_skirt_front_l"][0] for *_, sizes in poses]) / 0.42  # there the skirt lies flat
    rest = on_skirt(frames, points)
    beside = smooth(rest[..., 1], HEM - 1, HEM + 2) * smooth(-rest[..., 1], 1 - WAIST, 4 - WAIST) * (1 - seat)[:, None]
    out += beside[..., None] * np.einsum("fij,fnj->fni", frames["j_root"][0], depth(SKIRT, rest, THICK))
    shoulder = points - (at(f"j_arm_{side}") @ np.swapaxes(frames["j_chest"][0], 1, 2) + frames["j_chest"][1])[:, None]
    turns = np.cross(shoulder, out) / np.sum(shoulder**2, -1, keepdims=True)
    counts = np.linalg.norm(out, axis=-1, keepdims=True) ** 2 + 1e-9
    return np.einsum("fji,fj->fi", frames["j_chest"][0], (counts * turns).sum(1) / counts.sum(1))


def evened(rows, loops, width=4):
    """Over some frames before and after."""
    bell = np.exp(-0.5 * (np.arange(-3 * width, 3 * width + 1) / width) ** 2)
    ends = 3 * width
    rows, after, how = (rows[:-1], ends + 1, "wrap") if loops else (rows, ends, "edge")
    padded = np.pad(rows, ((ends, after), (0, 0)), how)
    return np.stack([np.convolve(column, bell / bell.sum(), "valid") for column in padded.T], 1)


def recording(girl):
    """Records movements as record.record does, with her hands clear of all that."""

    def result(movement, frames, loops):
        poses = record(movement, frames, loops)
        for _ in range(4 if frames else 0):
            stands = frames_of(poses)
            for side, x in SIDES:
                ways = evened(ways_out(poses, stands, side, x, on_head(girl)), loops)
                for (turns, *_), way in zip(poses, ways):
                    turns[f"j_arm_{side}"] = spin(way, np.degrees(np.linalg.norm(way))) @ turns[f"j_arm_{side}"]
        return poses

    return result
