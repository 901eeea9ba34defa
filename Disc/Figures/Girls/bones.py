#!/usr/bin/python3
"""Makes what carries each girl's parts: her joints, and nothing to see. Specks inside her head, hands and feet tell the
game how large she is.
"""
import sys
from pathlib import Path

import numpy as np

DISC = Path(__file__).resolve().parents[2]
sys.path[:0] = [str(DISC / "Figures"), str(DISC)]

from files import Surface, write
from Girls.looks import GIRLS
from skeleton import NAMES

PLACES = [(0, 90, 0), (19, 46, 0.5), (-19, 46, 0.5), (4.2, 2.5, 2), (-4.2, 2.5, 2), (0, 46, 0)]
SPECK = np.array([(0, 0, 0), (0.02, 0, 0), (0, 0.02, 0)])

points = np.concatenate([place + SPECK for place in PLACES])
corners = np.arange(len(points)).reshape(-1, 3)
normals = np.tile((0.0, 1.0, 0.0), (len(points), 1))
hangs_on = [{"j_root": 1}] * (len(points) - 3) + [{NAMES[-1]: 1}] * 3  # the last joint brings all others
for girl in GIRLS:
    piece = Surface(points, corners, normals, np.ones(len(points)), np.zeros((len(points), 2)), hangs_on)
    write(DISC / f"Packages/figures/{girl}_body.glb", girl, {f"t_{girl}_eye": [piece]})
