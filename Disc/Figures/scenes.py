"""What figures and cameras do in scenes. Places are those of a scene's origin, in the game's units: who isn't turned
looks along +z, his left is +x.

/usr/bin/python3 Disc/Figures/scenes.py
"""
import sys
from pathlib import Path

import numpy as np

DISC = Path(__file__).resolve().parents[1]
sys.path[:0] = [str(DISC / "Figures"), str(DISC)]

from files import SCALE, write_moves
from Girls.gaits import WALK, WALK_FRAMES
from Girls.moves import COUNTS, EXPLAINS, IDLE, OPEN
from modelling import File, script
from People.cast import PEOPLE
from People.make import build
from People.moves import standing
from Pets import moves as pet_moves, skeleton as pet_skeleton
from poses import ease, face, quaternion, spin, unit
from record import record, thinned
from transitions import back_to, held, look, through, towards

# ---- Figures


def led(movement, *way):
    """Where it leads meanwhile: for parts of its time the place on the ground and how far to the left it is turned."""

    def result(part):
        return movement(part)

    result.way = np.array(way, float)
    return result


def with_way(record_):
    def result(movement, frames, loops):
        poses = record_(movement, frames, loops)
        for frame, (turns, moves, *_) in enumerate(poses):
            x, z, left = (np.interp(frame / frames, movement.way[:, 0], column) for column in movement.way[:, 1:].T)
            turns["motion"], moves["motion"] = spin("y", left), np.array((x, 0, z)) / SCALE
        return poses

    return result


def arrives(steps, end):
    """Walks so many double steps and comes to rest; tells the part of the time at which that begins."""
    walks, rests = steps * WALK_FRAMES, 30

    def movement(part):
        frame = part * (walks + rests)
        if frame < walks:
            return WALK(frame / WALK_FRAMES % 1)
        return towards(WALK(steps % 1), end, (frame - walks) / rests)

    return movement, int(walks + rests), walks / (walks + rests)


# ---- The camera


def write_camera(path, movements, steps=True):
    """Each has a name and shots, which follow each other. A shot: its frames, and from where to where it goes, as an
    eye and a point that it sees. With steps, the camera has come to the scene's next one with the last picture of a
    shot, which stands for two frames: it may have to wait there, and the time when it is asked to lies between two
    frames."""
    file, animations = File(), []
    for name, shots in movements.items():
        places, turns, events, keys, begin = [], [], [], [], 0
        for number, (frames, *ends) in enumerate(shots):
            rows, last = [], frames - 1 - steps
            for frame in range(frames):
                part = ease(min(frame / last, 1))
                eye, seen = (1 - part) * np.array(ends[0], float) + part * np.array(ends[-1], float)
                ahead = unit(seen - eye)
                left = unit(np.cross((0, 1, 0), ahead))
                rows.append((*eye, *(200 * quaternion(np.stack([left, np.cross(ahead, left), ahead], 1)))))
            rows = np.array(rows)
            for i in range(1, len(rows)):  # the short way round
                rows[i, 3:] *= 1 if rows[i - 1, 3:] @ rows[i, 3:] >= 0 else -1
            for key in thinned(rows, 0.2):
                keys.append(begin + key)
                places.append(tuple(map(float, rows[key, :3])))
                turns.append(tuple(float(value) / 200 for value in rows[key, 3:]))
            begin += frames
            next_step = script("CutsceneCameraTrigger", "0x3905fcd6", f"{number + 1:#x}")
            events.append({"frame": begin - 2, "joint": "camera_bone", "script": next_step})
        times = file.add([key / 60 for key in keys], "SCALAR", with_range=True)
        outputs = {"translation": file.add(places, "VEC3"), "rotation": file.add(turns, "VEC4")}
        animation = {
            "name": name,
            "samplers": [{"input": times, "output": values} for values in outputs.values()],
            "channels": [{"sampler": i, "target": {"node": 0, "path": part}} for i, part in enumerate(outputs)],
        }
        animations.append(animation | ({"extras": {"events": events}} if steps else {}))
    nodes = [{"name": "camera_bone"}]
    file.write(path, {"scene": 0, "scenes": [{"nodes": [0]}], "nodes": nodes, "animations": animations})


# ---- Odile's scarf runs away


def cat(folder):
    comes, frames, rests = arrives(2.5, IDLE)
    mirel = {
        "seg_cat_waits": (led(held(IDLE), (0, -400, -100, 60)), 60, False),
        "seg_cat_comes": (
            led(comes, (0, -262, -111, 66), (rests, -74, -32, 66), ((1 + rests) / 2, -65, -28, 67), (1, -62, -26, 67)),
            frames, False,
        ),
        "seg_cat_explains": (
            led(back_to(IDLE, (0.25, EXPLAINS), (0.5, COUNTS), (0.75, look(EXPLAINS, 10, 8, 4))), (0, -62, -26, 67)),
            170, False,
        ),
    }
    write_moves(folder / "cat_mirel.glb", mirel, {}, record=with_way(record))

    granny = PEOPLE["granny"]
    _, joints, sized = build(granny)
    _, stands = standing(**granny["manner"])
    startled = look(stands, -8, 26, 0, arm_l=OPEN, face=face(-0.08, 1.6, 6, -0.3, 2.0))
    follows = look(stands, 4, -34, 0, arm_l=OPEN, face=face(-0.08, 1.2, 10, -0.4, 1.0))
    odile = {
        "seg_cat_startled": (
            led(through((0, stands), (0.25, look(stands, 2, 20)), (0.45, startled), (0.8, follows), (1, follows)),
                (0, 0, 0, 180)), 130, False,
        ),
        "seg_cat_calls": (
            led(through((0, follows), (0.3, look(startled, 0, -20, 8)), (0.6, follows), (1, follows)), (0, 0, 0, 180)),
            150, False,
        ),
        "seg_cat_listens": (led(held(look(stands, 0, 30, -4)), (0, 0, 0, 215)), 190, True),
        "seg_cat_looks": (
            led(through((0, look(stands, 0, 10)), (0.5, look(stands, 2, 12, 4)), (0.7, look(stands, 26, 24)),
                        (1, look(stands, 26, 24))), (0, 0, 0, 235)), 170, False,
        ),
    }
    write_moves(folder / "cat_odile.glb", odile, {}, joints, with_way(sized))

    washes, frames = pet_moves.BASIC["seg_rest1_idle"]
    biscuit = {
        "seg_cat_runs": (led(lambda part: pet_moves.jog(part * 6 % 1), (0, -200, -70, 90), (1, 208, -60, 90)),
                         144, False),
        "seg_cat_washes": (led(washes, (0, 62, -112, 200)), frames, True),
    }
    write_moves(folder / "cat_biscuit.glb", biscuit, {}, pet_skeleton.JOINTS, with_way(pet_moves.play))

    write_camera(folder / "cat_camera.glb", {"seg_cat_camera": [
        (130, ((50, 96, -350), (-40, 62, 0)), ((10, 100, -270), (40, 66, 0))),
        (110, ((-10, 112, -142), (4, 100, 0)), ((-12, 112, -122), (4, 100, 0))),
        (130, ((-90, 92, -330), (-190, 72, -80)), ((40, 100, -250), (-30, 74, -20))),
        (150, ((-26, 112, 118), (-52, 98, -20)), ((-14, 110, 98), (-54, 100, -22))),
        (170, ((150, 92, -330), (0, 62, -30)), ((116, 34, -216), (50, 36, -100))),
    ]})


if __name__ == "__main__":
    target = DISC / "Packages/cat"
    target.mkdir(exist_ok=True)
    cat(target)
