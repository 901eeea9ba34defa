#!/usr/bin/env python3
"""Builds what the world "yard" is made of: two walled places with a pillar in each, what people bump into there, and a
bird."""
from pathlib import Path

from blocks import block, write_blocks
from modelling import write_solid

PACKAGE = Path(__file__).resolve().parent / "Packages" / "yard"
SIZE, HEIGHT = 700, 260  # from the middle to the walls, and theirs
GARDEN = 3000  # how far to the right the second place lies


def place(x, ground, wall, surface):
    s, h = SIZE, HEIGHT
    return [
        ((x - s, -40, -s), (x + s, 0, s), ground, surface),
        ((x - s - 40, 0, -s), (x - s, h, s), wall, "concrete"),
        ((x + s, 0, -s), (x + s + 40, h, s), wall, "concrete"),
        ((x - s, 0, s), (x + s, h, s + 40), wall, "concrete"),
        ((x - s, 0, -s - 40), (x + s, h, -s), wall, "concrete"),
        ((x + 200, 0, 120), (x + 280, 200, 200), (0.8, 0.35, 0.5), "wood"),
    ]


def write_yard():
    yard = place(0, (0.55, 0.5, 0.62), (0.85, 0.6, 0.5), "concrete")
    garden = place(GARDEN, (0.3, 0.6, 0.3), (0.5, 0.6, 0.85), "grass")
    seen, solid = [], {}
    for low, high, colour, surface in yard + garden:
        rows = block(low, high, colour)
        seen += rows
        solid.setdefault(surface, []).extend(point for point, _ in rows)
    write_blocks(PACKAGE / "yard.glb", seen)
    write_solid(PACKAGE / "yard_solid.collision.glb", solid)


def write_bird():
    """Both sides of each wing can be seen."""
    rows, dark, bright = [], (0.25, 0.3, 0.45), (0.9, 0.9, 0.95)
    for side in (1, -1):
        wing = [(0.0, 4.0, -5.0), (0.0, 4.0, 5.0), (16.0 * side, 9.0, 3.0)]
        body = [(0.0, 5.0, -10.0), (0.0, 3.0, 12.0), (4.0 * side, 2.0, 0.0)]
        for corners, colour in ((wing, dark), (body, bright)):
            rows += [(point, colour) for point in corners + corners[::-1]]
    write_blocks(PACKAGE / "bird.glb", rows)


if __name__ == "__main__":
    write_yard()
    write_bird()
