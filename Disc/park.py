#!/usr/bin/env python3
"""Lays out the park and writes it to Packages/city: as an actor, park.glb, and as a set, park_grid.set.glb."""
import math
import random
from pathlib import Path

from modelling import File, Mesh, add, clamp, materials, shade

SIZE = 900  # from the middle to the edge
WOOD, IRON, STONE = "#a8703f", "#3c5a58", "#d8cfc0"


def ground(textures):
    """A lawn with two paths that cross at the fountain."""
    half, broad = SIZE, 90
    grass, path = textures["grass"], textures["pavement"]
    for low, high in ((-half, -broad), (broad, half)):
        for left, right in ((-half, -broad), (broad, half)):
            grass.quad([(left, 0, high), (right, 0, high), (right, 0, low), (left, 0, low)], "#ffffff", (7, 7))
    path.quad([(-half, 0, broad), (half, 0, broad), (half, 0, -broad), (-half, 0, -broad)], "#ffffff", (20, 2))
    for low, high in ((-half, -broad), (broad, half)):
        path.quad([(-broad, 0, high), (broad, 0, high), (broad, 0, low), (-broad, 0, low)], "#ffffff", (2, 9))


def leaves(colour):
    """Light from above, and shade within."""
    return lambda point: shade(colour, 0.72 + 0.4 * clamp((point[1] - 90) / 170))


def tree(mesh, x, z, chance):
    height = chance.uniform(0.85, 1.2)
    colour = chance.choice(("#6fbf5a", "#58ad62", "#8cc653", "#f2a0b8"))
    mesh.tube([((x, -4, z), 13, {}), ((x, 30, z), 9, {}), ((x + 4, 110 * height, z), 7, {})], "#8a5f42")
    for dx, dy, dz, radius in ((0, 165, 0, 58), (36, 134, 14, 42), (-30, 138, 20, 42), (-4, 132, -34, 42)):
        def bumps(direction):
            a, b, c = direction
            return 1 + 0.05 * math.sin(7 * a + x) * math.sin(6 * b) * math.sin(7 * c + z)

        place, size = (x + dx, dy * height, z + dz), (radius, radius * 0.88, radius)
        mesh.ball(place, size, "", leaves(colour), bumps, rows=6, corners=10)


def bench(mesh, x, z, along_x):
    """Looks at the path."""
    def part(centre, size, colour):
        cx, cy, cz = centre
        face = -1 if (z if along_x else x) > 0 else 1
        place, extent = ((cx, cy, cz * face), size) if along_x else ((cz * face, cy, cx), size[::-1])
        mesh.box(add((x, 0, z), place), extent, colour)

    for side in (-48, 48):
        part((side, 16, 0), (6, 32, 30), IRON)
        part((side, 48, -15), (5, 36, 4), IRON)
    for row in range(3):
        part((0, 33, -10 + 11 * row), (120, 3, 9), WOOD)
    for row in range(2):
        part((0, 47 + 14 * row, -12), (120, 10, 3), WOOD)


def lamp(mesh, x, z):
    mesh.tube([((x, 0, z), 8, {}), ((x, 12, z), 4, {}), ((x, 200, z), 3, {})], IRON)
    mesh.ball((x, 214, z), (15, 17, 15), "", "#fff3c4", rows=7, corners=10)
    mesh.ball((x, 229, z), (10, 4, 10), "", IRON, rows=4, corners=10)


def fountain(mesh):
    def ring(y, radius):
        return ((0, y, 0), (radius, 0, 0), (0, 0, radius), {})

    mesh.rings([ring(0, 82), ring(26, 82), ring(30, 78), ring(30, 70), ring(12, 68)], STONE, 20)
    mesh.rings([ring(22, 69), ring(22.1, 30)], "#7fd4e8", 20)
    column = ring(10, 16), ring(30, 9), ring(66, 7), ring(74, 14), ring(82, 40), ring(88, 42), ring(86, 36)
    mesh.rings(column, STONE, 16)
    mesh.rings([ring(86.5, 37), ring(87, 8)], "#9be2f0", 16)
    mesh.ball((0, 96, 0), (9, 16, 9), "", "#d9f6fb", rows=6, corners=10)


def flowers(mesh, x, z, chance):
    mesh.ball((x, 0, z), (62, 9, 26), "", "#6f5240", rows=5, corners=14)
    for _ in range(16):
        angle, way = chance.uniform(0, 2 * math.pi), math.sqrt(chance.random())
        place = (x + 50 * way * math.cos(angle), 16 + 6 * chance.random(), z + 18 * way * math.sin(angle))
        mesh.ball(add(place, (0, -8, 0)), (5, 7, 5), "", "#5fa850", rows=3, corners=5)
        colour = chance.choice(("#ff7fa5", "#ffd24a", "#ffffff", "#b58cff"))
        mesh.ball(place, (5.5, 4.5, 5.5), "", colour, rows=4, corners=6)


def main():
    chance = random.Random(7)
    things, textures = Mesh(), {name: Mesh(name) for name in ("grass", "pavement")}
    ground(textures)
    fountain(things)
    for x in (-1, 1):
        for z in (-1, 1):
            lamp(things, 130 * x, 130 * z)
            flowers(things, 260 * x, 135 * z, chance)
            bench(things, 400 * x, 125 * z, True)
            bench(things, 125 * x, 400 * z, False)
            for far, near in ((270, 380), (560, 260), (250, 700), (580, 560), (800, 780)):
                tree(things, (far + chance.uniform(-40, 40)) * x, (near + chance.uniform(-40, 40)) * z, chance)
    file = File()
    parts = [file.add_mesh(mesh, 1, material) for material, mesh in enumerate((things, *textures.values()))]
    for name in ("park.glb", "park_grid.set.glb"):
        file.write(Path(__file__).parent / "Packages" / "city" / name, {
            "scene": 0, "scenes": [{"nodes": [0]}], "nodes": [{"name": "park", "mesh": 0}],
            "meshes": [{"primitives": parts}],
        } | materials(list(textures), repeat=True))


if __name__ == "__main__":
    main()
