#!/usr/bin/env python3
"""Makes what the world "playground" is built of: ground, wall and slope, a crate, a door and a ball."""

import math
from pathlib import Path

from modelling import File

PACKAGE = Path(__file__).resolve().parent / "Packages" / "playground"


def box(low, high, colour):
    """Triangles as rows of (point, colour); each side as bright as it would be in the sun."""
    rows = []
    for axis, light in ((0, 0.7), (1, 1.0), (2, 0.85)):
        u, v = (axis + 1) % 3, (axis + 2) % 3
        for end, order in ((high, (0, 1, 2, 0, 2, 3)), (low, (0, 2, 1, 0, 3, 2))):
            corners = []
            for a, b in ((low, low), (high, low), (high, high), (low, high)):
                point = [0.0] * 3
                point[axis], point[u], point[v] = end[axis], a[u], b[v]
                corners.append(point)
            rows += [(corners[i], [c * light for c in colour]) for i in order]
    return rows


def ground(size, tile):
    """Squares in two colours, so that one sees how things move on it."""
    rows = []
    for x in range(-size, size, tile):
        for z in range(-size, size, tile):
            colour = (0.45, 0.62, 0.45) if (x + z) // tile % 2 else (0.52, 0.7, 0.5)
            a, b, c, d = ([x, 0.0, z], [x, 0.0, z + tile], [x + tile, 0.0, z + tile], [x + tile, 0.0, z])
            rows += [(point, colour) for point in (a, b, c, a, c, d)]
    return rows


def ball(radius):
    """In eight stripes."""
    def point(row, column):
        up, around = math.pi * row / 10, math.pi * column / 8
        return [radius * math.sin(up) * math.cos(around), radius * math.cos(up), radius * math.sin(up) * math.sin(around)]

    rows = []
    for row in range(10):
        for column in range(16):
            colour = (0.95, 0.35, 0.45) if column // 2 % 2 else (1.0, 0.95, 0.85)
            a, b, c, d = point(row, column), point(row, column + 1), point(row + 1, column + 1), point(row + 1, column)
            rows += [(corner, colour) for corner in (a, b, c, a, c, d)]
    return rows


def write(name, rows, parts=()):
    """A model; parts are nodes of their own: their names, places and rows."""
    file = File()

    def add(rows):
        colours = [[*(round(65535 * c) for c in colour), 65535] for _, colour in rows]
        attributes = {
            "POSITION": file.add([p for p, _ in rows], "VEC3", with_range=True),
            "COLOR_0": file.add(colours, "VEC4", "H", normalised=True),
        }
        indices = file.add(list(range(len(rows))), "SCALAR", "H")
        return {"primitives": [{"attributes": attributes, "indices": indices, "material": 0}]}

    nodes = [{"name": name, "mesh": 0}]
    if parts:
        nodes[0]["children"] = list(range(1, len(parts) + 1))
    nodes += [{"name": part, "mesh": i + 1, "translation": place} for i, (part, place, _) in enumerate(parts)]
    file.write(PACKAGE / f"{name}.glb", {
        "scene": 0, "scenes": [{"nodes": [0]}], "nodes": nodes,
        "meshes": [add(rows), *(add(rows) for _, _, rows in parts)],
        "materials": [{"name": "colours"}],
    })


PACKAGE.mkdir(exist_ok=True)
write("pg_ground", ground(800, 100))
write("pg_wall", box((-300, 0, -15), (300, 200, 15), (0.85, 0.6, 0.5)))
write("pg_slope", box((-100, -10, -200), (100, 10, 200), (0.6, 0.6, 0.85)))
write("pg_crate", box((-30, -30, -30), (30, 30, 30), (0.8, 0.6, 0.35)))
write("pg_door", box((-60, -90, -5), (60, 90, 5), (0.5, 0.35, 0.7)))
write("pg_ball", ball(35))
write("pg_water", box((-150, 0, -150), (150, 40, 150), (0.45, 0.75, 0.9)))
write("pg_car", box((-20, -8, -40), (20, 8, 40), (0.95, 0.45, 0.3)) + box((-16, 8, -10), (16, 26, 30), (1.0, 0.85, 0.5)),
      [(f"wheel_{name}", [x, -8, z], ball(14)) for name, x, z in
       (("fl", -30, -28), ("fr", 30, -28), ("rl", -30, 28), ("rr", 30, 28))])
