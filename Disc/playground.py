#!/usr/bin/env python3
"""Makes what the world "playground" is built of: ground, wall and slope, a crate, a door and a ball."""

import math
from pathlib import Path

from blocks import block, write_blocks

PACKAGE = Path(__file__).resolve().parent / "Packages" / "playground"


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
        wide = radius * math.sin(up)
        return [wide * math.cos(around), radius * math.cos(up), wide * math.sin(around)]

    rows = []
    for row in range(10):
        for column in range(16):
            colour = (0.95, 0.35, 0.45) if column // 2 % 2 else (1.0, 0.95, 0.85)
            a, b, c, d = point(row, column), point(row, column + 1), point(row + 1, column + 1), point(row + 1, column)
            rows += [(corner, colour) for corner in (a, b, c, a, c, d)]
    return rows


def wheel(name, x, z):
    return f"wheel_{name}", [x, -8, z], ball(14)


if __name__ == "__main__":
    for name, rows in (
        ("ground", ground(800, 100)),
        ("wall", block((-300, 0, -15), (300, 200, 15), (0.85, 0.6, 0.5))),
        ("slope", block((-100, -10, -200), (100, 10, 200), (0.6, 0.6, 0.85))),
        ("crate", block((-30, -30, -30), (30, 30, 30), (0.8, 0.6, 0.35))),
        ("door", block((-60, -90, -5), (60, 90, 5), (0.5, 0.35, 0.7))),
        ("ball", ball(35)),
        ("water", block((-150, 0, -150), (150, 40, 150), (0.45, 0.75, 0.9))),
    ):
        write_blocks(PACKAGE / f"pg_{name}.glb", rows)
    car = block((-20, -8, -40), (20, 8, 40), (0.95, 0.45, 0.3)) + block((-16, 8, -10), (16, 26, 30), (1.0, 0.85, 0.5))
    wheels = [wheel("fl", -30, -28), wheel("fr", 30, -28), wheel("rl", -30, 28), wheel("rr", 30, 28)]
    write_blocks(PACKAGE / "pg_car.glb", car, wheels)
