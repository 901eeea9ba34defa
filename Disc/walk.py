#!/usr/bin/env python3
"""Builds the yard of the world "walk", where walking is tried out: pavement, a wall, a kerb and an ice rink. Writes
Packages/walk/yard.glb. The girl begins in the middle and looks along +z, which is the game's -z.
"""
from pathlib import Path

from plaza import SIZES, Plaza, write

SIZES["ice"] = 300


def box(yard, texture, x, z, width, depth, height):
    up = (0, height, 0)
    yard.face(texture, (x + width, 0, z), (-width, 0, 0), up)
    yard.face(texture, (x, 0, z), (0, 0, depth), up)
    yard.face(texture, (x, 0, z + depth), (width, 0, 0), up)
    yard.face(texture, (x + width, 0, z + depth), (0, 0, -depth), up)
    yard.ground("pavement", x, z + depth, width, depth, height)


yard = Plaza()
yard.ground("grass", -2000, 2000, 4000, 3500)
yard.ground("pavement", -300, 1000, 900, 1400, 1)
yard.ground("ice", -1300, 1000, 1000, 1400, 1)
box(yard, "bricks", -600, 1000, 1200, 40, 160)
box(yard, "bricks", 360, -100, 240, 240, 12)
for x, z, size in ((900, 600, 380), (1100, -200, 320), (-560, 1300, 420), (-1500, 500, 360)):
    yard.tree(x, z, size)
target = Path(__file__).parent / "Packages/walk"
target.mkdir(exist_ok=True)
write(yard, target / "yard.glb")
