#!/usr/bin/env python3
"""Builds the plaza of the demo world from flat faces and writes Packages/demo/plaza.glb. Run it after a change.

All numbers are units of the game: a girl is 134 high. Textures are those of the package "city".
"""
from pathlib import Path

from modelling import File, cross, unit

# How much ground or wall one picture covers.
SIZES = {"grass": 160, "pavement": 120, "road": 300, "facade": 400, "bricks": 160, "water": 200, "tree": None}


class Plaza:
    def __init__(self):
        self.faces = {name: [] for name in SIZES}

    def face(self, texture, corner, right, up):
        """A rectangle, seen from the side on which "right" lies to the right of "up"."""
        self.faces[texture].append((corner, right, up))

    def ground(self, texture, x, z, width, depth, height=0.0):
        self.face(texture, (x, height, z), (width, 0, 0), (0, 0, -depth))

    def house(self, x, z, width, height, depth, texture):
        """Stands on its front left corner, with the front towards +z."""
        up = (0, height, 0)
        self.face(texture, (x, 0, z), (width, 0, 0), up)
        self.face("bricks", (x + width, 0, z), (0, 0, -depth), up)
        self.face("bricks", (x, 0, z - depth), (0, 0, depth), up)
        self.ground("pavement", x, z, width, depth, height)

    def tree(self, x, z, size):
        for right in (size, -size):
            self.face("tree", (x - right / 2, 0, z), (right, 0, 0), (0, size, 0))


def length(v):
    return sum(part * part for part in v) ** 0.5


def write(plaza, path):
    file, primitives, names = File(), [], [name for name, faces in plaza.faces.items() if faces]
    for material, name in enumerate(names):
        positions, normals, places, indices = [], [], [], []
        for corner, right, up in plaza.faces[name]:
            size = SIZES[name]
            u, v = (length(right) / size, length(up) / size) if size else (1, 1)
            first = len(positions)
            for a, b in ((0, 0), (1, 0), (1, 1), (0, 1)):
                positions.append(tuple(c + a * r + b * t for c, r, t in zip(corner, right, up)))
                normals.append(unit(cross(right, up)))
                places.append((a * u, (1 - b) * v))
            indices += [first, first + 1, first + 2, first, first + 2, first + 3]
        primitives.append({"material": material, "indices": file.add(indices, "SCALAR", "H"), "attributes": {
            "POSITION": file.add(positions, "VEC3", with_range=True), "NORMAL": file.add(normals, "VEC3"),
            "TEXCOORD_0": file.add(places, "VEC2")}})
    file.write(path, {
        "scene": 0,
        "scenes": [{"nodes": [0]}],
        "nodes": [{"name": "plaza", "mesh": 0}],
        "meshes": [{"name": "plaza", "primitives": primitives}],
        "materials": [{"name": name, "alphaMode": "MASK" if name == "tree" else "OPAQUE", "pbrMetallicRoughness": {
            "baseColorTexture": {"index": index}}} for index, name in enumerate(names)],
        "textures": [{"source": index, "sampler": int(name == "tree")} for index, name in enumerate(names)],
        "samplers": [{}, {"wrapS": 33071, "wrapT": 33071}],  # a tree is not repeated
        "images": [{"name": name} for name in names],
    })


def build():
    plaza = Plaza()
    plaza.ground("grass", -2000, 900, 4000, 1500)
    plaza.ground("pavement", -480, 420, 960, 840, 1)
    plaza.ground("water", 620, 300, 400, 400, 1)
    plaza.ground("road", -2000, -600, 4000, 300)
    plaza.ground("pavement", -2000, -900, 4000, 500)
    for index, (width, height) in enumerate([(400, 800), (600, 400), (400, 1200), (800, 800), (400, 400), (600, 1200)]):
        x = -1700 + sum([400, 600, 400, 800, 400, 600][:index]) + 30 * index
        plaza.house(x, -1100, width, height, 500, "facade")
    for x, z, size in ((-620, 200, 340), (-760, -260, 420), (560, -300, 380), (-560, -420, 300), (1180, -100, 460)):
        plaza.tree(x, z, size)
    return plaza


if __name__ == "__main__":
    target = Path(__file__).parent / "Packages" / "demo"
    target.mkdir(parents=True, exist_ok=True)
    write(build(), target / "plaza.glb")
