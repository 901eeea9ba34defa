#!/usr/bin/env python3
"""Builds the yard of the world "walk", where walking is tried out: pavement, a wall, a kerb and an ice rink. Writes
Packages/walk/yard.glb and what is solid of it. The girl begins in the middle and looks along +z, the game's -z.
"""
from pathlib import Path

from modelling import File, cross, unit, write_solid

# How much one picture covers, and what it feels like.
PICTURES = {"grass": (160, "grass"), "pavement": (120, "concrete"), "bricks": (160, "stone"), "ice": (300, "ice"),
            "tree": (None, "")}
TARGET = Path(__file__).parent / "Packages/walk"


class Yard:
    def __init__(self):
        self.faces = {name: [] for name in PICTURES}
        self.solid = {}

    def face(self, picture, corner, right, up):
        """A rectangle, seen from the side on which "right" lies to the right of "up"."""
        corners = [tuple(c + a * r + b * t for c, r, t in zip(corner, right, up))
                   for a, b in ((0, 0), (1, 0), (1, 1), (0, 1))]
        size, surface = PICTURES[picture]
        u, v = (sum(part * part for part in way) ** 0.5 / size if size else 1 for way in (right, up))
        self.faces[picture].append((corners, unit(cross(right, up)), ((0, v), (u, v), (u, 0), (0, 0))))
        if surface:
            self.solid.setdefault(surface, []).extend(corners[i] for i in (0, 1, 2, 0, 2, 3))

    def ground(self, picture, x, z, width, depth, height=0.0):
        self.face(picture, (x, height, z), (width, 0, 0), (0, 0, -depth))

    def box(self, picture, x, z, width, depth, height):
        up = (0, height, 0)
        self.face(picture, (x + width, 0, z), (-width, 0, 0), up)
        self.face(picture, (x, 0, z), (0, 0, depth), up)
        self.face(picture, (x, 0, z + depth), (width, 0, 0), up)
        self.face(picture, (x + width, 0, z + depth), (0, 0, -depth), up)
        self.ground("pavement", x, z + depth, width, depth, height)

    def tree(self, x, z, size):
        for right in (size, -size):
            self.face("tree", (x - right / 2, 0, z), (right, 0, 0), (0, size, 0))

    def write(self):
        file, primitives, names = File(), [], [name for name, faces in self.faces.items() if faces]
        for material, name in enumerate(names):
            faces = self.faces[name]
            first = range(0, 4 * len(faces), 4)
            primitives.append({
                "material": material,
                "indices": file.add([i + k for i in first for k in (0, 1, 2, 0, 2, 3)], "SCALAR", "H"),
                "attributes": {
                    "POSITION": file.add([p for corners, _, _ in faces for p in corners], "VEC3", with_range=True),
                    "NORMAL": file.add([normal for _, normal, _ in faces for _ in range(4)], "VEC3"),
                    "TEXCOORD_0": file.add([place for _, _, places in faces for place in places], "VEC2")}})
        looks = [{"name": name, "alphaMode": "MASK" if name == "tree" else "OPAQUE",
                  "pbrMetallicRoughness": {"baseColorTexture": {"index": index}}} for index, name in enumerate(names)]
        file.write(TARGET / "yard.glb", {
            "scene": 0, "scenes": [{"nodes": [0]}], "nodes": [{"name": "yard", "mesh": 0}],
            "meshes": [{"name": "yard", "primitives": primitives}], "materials": looks,
            "textures": [{"source": index, "sampler": int(name == "tree")} for index, name in enumerate(names)],
            "samplers": [{}, {"wrapS": 33071, "wrapT": 33071}],  # a tree is not repeated
            "images": [{"name": name} for name in names]})
        write_solid(TARGET / "yard_solid.collision.glb", self.solid)


def main():
    yard = Yard()
    yard.ground("grass", -2000, 2000, 4000, 3500)
    yard.ground("pavement", -300, 1000, 900, 1400, 1)
    yard.ground("ice", -1300, 1000, 1000, 1400, 1)
    yard.box("bricks", -600, 1000, 1200, 40, 160)
    yard.box("bricks", 360, -100, 240, 240, 12)
    for x, z, size in ((900, 600, 380), (1100, -200, 320), (-560, 1300, 420), (-1500, 500, 360)):
        yard.tree(x, z, size)
    yard.write()


if __name__ == "__main__":
    main()
