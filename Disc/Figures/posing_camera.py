"""The camera that goes around whoever poses: up and down before her until she strikes a pose, and then nearer, to the
side that its buttons tell.

/usr/bin/python3 Disc/Figures/posing_camera.py
"""
import sys
from pathlib import Path

import numpy as np

DISC = Path(__file__).resolve().parents[1]
sys.path[:0] = [str(DISC / "Figures"), str(DISC)]

from Girls.camera_poses import all_shows
from scenes import write_camera

SEEN = 70
SIDES = {"x": (-30, 78), "crc": (28, 108), "sqr": (-14, 40), "tri": (38, 60)}  # degrees to her left, height of the eye


def view(distance, left, height, seen=SEEN):
    """She stands in the middle and looks along z."""
    left = np.radians(left)
    return (distance * np.sin(left), height, distance * np.cos(left)), (0, seen, 0)


BEFORE = view(240, 0, 80)


def go_around(name, frames):
    """There, slowly past her, and back."""
    buttons = [part for part in name.split("_") if part in SIDES]
    (left, height), (further, other) = SIDES[buttons[0]], SIDES[buttons[-1]]
    there = view(225, left, height)
    past = view(205, left * 0.4 + further * 0.6, (height + other) / 2)
    return [(40, BEFORE, there), (frames - 80, there, past), (40, past, BEFORE)]


if __name__ == "__main__":
    movements = {name: go_around(name, frames) for name, (_, frames, _) in all_shows().items()}
    sways = [(180, view(240, -7, 76), view(240, 7, 84)), (180, view(240, 7, 84), view(240, -7, 76))]
    target = DISC / "Packages/figures/m_animated_camera.glb"
    write_camera(target, {"seg_posecam_idle": sways} | movements, steps=False)
