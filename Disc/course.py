#!/usr/bin/env python3
"""Makes the course on which figures and bodies are tried out. A path leads along z, over a kerb and a hill to a wall;
beside it stairs lead down into a pit. 100 units are a metre."""

import math
from pathlib import Path

from modelling import File

SLOPE = math.tan(math.radians(25))
HILL = 400 * SLOPE

# Height at each place along z, and what lies between it and the next.
PATH = [(-300, 0, "concrete"), (300, 0, "concrete"), (300, 5, "stone"), (700, 5, "concrete"), (700, 0, "grass"),
        (1000, 0, "grass"), (1400, HILL, "wood"), (1700, HILL, "grass"), (2100, 0, "sand"), (2500, 0, "concrete"),
        (2500, 250, "")]
STEPS = [(place + 40 * step, 160 - 20 * (step + side), "stone") for step in range(8) for place, side in ((0, 0), (0, 1))]
STAIRS = [(-300, 300, "concrete"), (-300, 160, "stone"), *STEPS, (700, 0, "concrete"), (700, 300, "")]


def strips(surfaces, profile, left, right):
    for (z, y, surface), (next_z, next_y, _) in zip(profile, profile[1:]):
        a, b, c, d = (left, y, -z), (right, y, -z), (right, next_y, -next_z), (left, next_y, -next_z)
        surfaces.setdefault(surface, []).extend((a, b, c, a, c, d))


def side(surfaces, x, start, end, height):
    a, b, c, d = (x, 0, -start), (x, 0, -end), (x, height, -end), (x, height, -start)
    surfaces.setdefault("concrete", []).extend((a, b, c, a, c, d))


def main():
    surfaces = {}
    strips(surfaces, PATH, -300, 300)
    strips(surfaces, STAIRS, 320, 920)
    side(surfaces, 320, -300, 700, 300)
    side(surfaces, 920, -300, 700, 300)
    file = File()
    parts = [{"attributes": {"POSITION": file.add(rows, "VEC3", with_range=True)},
              "indices": file.add(range(len(rows)), "SCALAR", "H"), "material": index}
             for index, rows in enumerate(surfaces.values())]
    file.write(Path(__file__).parent / "Packages" / "course" / "course.collision.glb", {
        "scene": 0, "scenes": [{"nodes": [0]}], "nodes": [{"name": "course", "mesh": 0}],
        "meshes": [{"primitives": parts}], "materials": [{"name": surface} for surface in surfaces],
    })


if __name__ == "__main__":
    main()
