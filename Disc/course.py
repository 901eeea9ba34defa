#!/usr/bin/env python3
"""Makes the course on which figures and bodies are tried out. A path leads along z, over a kerb and a hill to a wall;
beside it stairs lead down into a pit. A platform goes to and fro and carries what stands on it."""

import math
from pathlib import Path

from modelling import File, Mesh, materials, write_solid

FOLDER = Path(__file__).parent / "Packages" / "course"

SLOPE = math.tan(math.radians(25))
HILL = 400 * SLOPE

# Height at each place along z, and what lies between it and the next.
PATH = [
    (-300, 0, "concrete"), (300, 0, "concrete"), (300, 5, "stone"), (700, 5, "concrete"), (700, 0, "grass"),
    (1000, 0, "grass"), (1400, HILL, "wood"), (1700, HILL, "grass"), (2100, 0, "sand"), (2500, 0, "concrete"),
    (2500, 250, "")]
STEPS = [(40 * step, 160 - 20 * (step + side), "stone") for step in range(8) for side in (0, 1)]
STAIRS = [(-300, 300, "concrete"), (-300, 160, "stone"), *STEPS, (700, 0, "concrete"), (700, 300, "")]


def strips(surfaces, profile, left, right):
    for (z, y, surface), (next_z, next_y, _) in zip(profile, profile[1:]):
        a, b, c, d = (left, y, -z), (right, y, -z), (right, next_y, -next_z), (left, next_y, -next_z)
        surfaces.setdefault(surface, []).extend((a, b, c, a, c, d))


def side(surfaces, x, start, end, height):
    a, b, c, d = (x, 0, -start), (x, 0, -end), (x, height, -end), (x, height, -start)
    surfaces.setdefault("concrete", []).extend((a, b, c, a, c, d))


def write_course():
    surfaces = {}
    strips(surfaces, PATH, -300, 300)
    strips(surfaces, STAIRS, 320, 920)
    side(surfaces, 320, -300, 700, 300)
    side(surfaces, 920, -300, 700, 300)
    write_solid(FOLDER / "course.collision.glb", surfaces)


def write_platform():
    """What is seen of it rides; its body follows."""
    board = Mesh()
    board.box((0, 0, 0), (160, 16, 160), "#d08a4e")
    content = {"scene": 0, "scenes": [{"nodes": [0]}], "nodes": [{"name": "platform", "mesh": 0}]}

    file = File()
    body = {"meshes": [{"primitives": [file.add_mesh(board, 1, 0)]}], "materials": [{"name": "wood"}]}
    file.write(FOLDER / "platform_body.collision.glb", content | body)

    file = File()
    seen = {"meshes": [{"primitives": [file.add_mesh(board, 1, 0)]}]} | materials([])
    clock = file.add([0, 4, 5, 9, 10], "SCALAR", with_range=True)
    ride = file.add([(0, 0, 0), (0, 0, -600), (0, 0, -600), (0, 0, 0), (0, 0, 0)], "VEC3")
    seen["animations"] = [{"name": "ride", "samplers": [{"input": clock, "output": ride}],
                           "channels": [{"sampler": 0, "target": {"node": 0, "path": "translation"}}]}]
    file.write(FOLDER / "platform.glb", content | seen)


if __name__ == "__main__":
    write_course()
    write_platform()
