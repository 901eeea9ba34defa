"""Where people can walk: rectangles that keep a step away from everything that stands about."""
import math

import numpy as np

from shapes import edges

CELL, ROOM = 45, 28  # how fine they are, and how far people stay away
STEP, HEAD = 16, 150  # what is lower is stepped over, what is higher walked under
LARGE_COVER = (1795, -228), (1865, -228), (1865, -70), (1795, -70)  # stands there once a season may end
BEHIND_COVER = (1795, -425), (1865, -425), *LARGE_COVER[2:]  # nobody would be seen there


def distance(corners, x, y):
    """Of points from the polygon; below 0 they lie in it."""
    near, within = np.full(x.shape, np.inf), np.ones(x.shape, bool)
    area = sum(a[0] * b[1] - b[0] * a[1] for a, b in edges(corners))
    for a, b in edges(corners):
        dx, dy = b[0] - a[0], b[1] - a[1]
        length = dx * dx + dy * dy or 1
        part = np.clip(((x - a[0]) * dx + (y - a[1]) * dy) / length, 0, 1)
        near = np.minimum(near, np.hypot(x - a[0] - part * dx, y - a[1] - part * dy))
        within &= (dx * (y - a[1]) - dy * (x - a[0])) * math.copysign(1, area) >= 0
    return np.where(within, -near, near)


def areas(scene, crossings, beside):
    """(x0, y0, x1, y1) of each. Roads, which lie lower, are left out but for their crossings (x0, x1), and so is ice.
    Beside it stands what belongs to other places.
    """
    x0, y0, x1, y1 = scene.area
    columns, rows = int((x1 - x0) / CELL), int((y1 - y0) / CELL)
    x, y = np.meshgrid(x0 + (np.arange(columns) + 0.5) * CELL, y0 + (np.arange(rows) + 0.5) * CELL)
    ground, free = np.zeros(x.shape, bool), distance(BEHIND_COVER, x, y) >= ROOM
    crossing = np.any([(x > a) & (x < b) for a, b in crossings], axis=0)
    for corners, surface in [*scene.boxes, *beside]:
        low, high = min(c[2] for c in corners), max(c[2] for c in corners)
        outline = [c[:2] for c in corners[4:]]
        if high > STEP or surface == "ice":
            free &= (distance(outline, x, y) >= ROOM) | (low >= HEAD)
        elif (corners, surface) in scene.boxes:
            ground |= (distance(outline, x, y) < 0) & ((high > -3) | crossing)
    free &= ground
    for outline in scene.ways:
        free |= distance([point[:2] for point in outline], x, y) < 0
    return [(x0 + a * CELL, y0 + b * CELL, x0 + c * CELL, y0 + d * CELL) for a, b, c, d in cover(free)]


def cover(cells):
    """Rectangles over all cells that are set, the largest first."""
    cells, found = cells.copy(), []
    while cells.any():
        best, heights = (0, None), np.zeros(cells.shape[1], int)
        for row, line in enumerate(cells):
            heights = np.where(line, heights + 1, 0)
            for column in np.flatnonzero(heights):
                lowest = heights[column]
                for end in range(column, len(heights)):
                    lowest = min(lowest, heights[end])
                    if lowest == 0:
                        break
                    size = lowest * (end - column + 1)
                    if size > best[0]:
                        best = size, (column, row - lowest + 1, end + 1, row + 1)
        size, (a, b, c, d) = best
        if size < 3:  # corners where nobody needs to go
            break
        cells[b:d, a:c] = False
        found.append((int(a), int(b), int(c), int(d)))
    return found
