#!/usr/bin/python3
"""Writes Parts/hub/scout_paths.yaml: wherever a girl can stand outdoors, for the scout who leads the arrow. People keep
further away from things (City/paths.py).
"""
import math
import sys
from pathlib import Path

import numpy as np

DISC = Path(__file__).resolve().parent
sys.path[:0] = [str(DISC), str(DISC / "City")]

from parts import build
from paths import HEAD, LARGE_COVER, STEP, cover, distance
from places import PLACES

SCENES = [build(place) for place in PLACES]
REACH = np.array([scene.area for scene in SCENES])
SHIFT = 12, -27  # nobody is ever put on an edge of an area, where no way begins
(LEFT, LOW), (RIGHT, HIGH) = REACH[:, :2].min(0) + SHIFT, REACH[:, 2:].max(0) + SHIFT
CELL = 25
NEAR, CLEAR, COST = 8, 65, 2.5  # she can come so near to walls; the arrow keeps farther off where there is room
LONGEST = 300  # ways are searched from side to side of the areas: across long ones the arrow would point astray
POND = -10  # no road lies so low
ABOVE = 1000  # where no person walks
ARCADE, AMONG_COLUMNS = (1475, -425, -125), 2  # from there eastwards, and from wall to street, where the arrow leads


def without(cells, areas):
    cells = cells.copy()
    for a, b, c, d in areas:
        cells[b:d, a:c] = False
    return cells


def cut(low, high, start):
    count = math.ceil((high - low) * CELL / LONGEST)
    marks = [start + (low + (high - low) * i // count) * CELL for i in range(count + 1)]
    return list(zip(marks, marks[1:]))


x, z = np.meshgrid(np.arange(LEFT, RIGHT, CELL) + CELL / 2, np.arange(LOW, HIGH, CELL) + CELL / 2)
ground, room = np.zeros(x.shape, bool), distance(LARGE_COVER, x, z)
for corners, _ in [box for scene in SCENES for box in scene.boxes]:
    low, high = (most(corner[2] for corner in corners) for most in (min, max))
    apart = distance([corner[:2] for corner in corners[4:]], x, z)
    if high > STEP and low < HEAD:
        room = np.minimum(room, apart)
    elif POND < high <= STEP:
        ground |= apart < 0

wide = cover(ground & (room >= CLEAR))
rest = without(ground & (room >= NEAR), wide)
narrow = cover(rest)
narrow += [(int(a), int(b), int(a) + 1, int(b) + 1) for b, a in np.argwhere(without(rest, narrow))]
areas = [
    [a, b, c, d, ABOVE, cost * (AMONG_COLUMNS if a > ARCADE[0] and b > ARCADE[1] and d < ARCADE[2] else 1)]
    for found, cost in ((wide, 1), (narrow, COST))
    for left, low, right, high in found
    for a, c in cut(left, right, LEFT)
    for b, d in cut(low, high, LOW)
]
(DISC / "Parts/hub/scout_paths.yaml").write_text(
    f"# Written by Disc/ways.py.\n{{keyword: navmesh, name: Scout Paths, areas: {areas}}}\n"
)
