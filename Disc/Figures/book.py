#!/usr/bin/python3
"""The magazine: a book on a table, whose pages the game puts where t_glimzbook01 to 04 are: left, on both sides of the leaf that
turns, and below it. Each season's package has a link to it, and a cover of its own.
"""
import math
import sys
from pathlib import Path

DISC = Path(__file__).resolve().parents[1]
sys.path[:0] = [str(DISC)]

from modelling import File, Mesh, clamp, materials, turn  # noqa: E402

WIDE, HIGH, THICK, STRIPS = 78.0, 104.0, 4.0, 8
FACES = [f"t_glimzbook0{i}" for i in range(1, 5)]
TEXTURES = [*FACES, "t_magazine_cover"]
PAPER, SPINE = "#f1e7d6", "#7a2c5c"
ABOVE = 0.9  # the leaf: over the right page, and over the left one, once it has turned


def face(texture, left, right, z, part=(0, 1), back=False):
    """An upright picture, or a strip of it. From behind it is seen the other way round."""
    mesh = Mesh(texture)
    corners = [(left, -HIGH / 2, z), (right, -HIGH / 2, z), (right, HIGH / 2, z), (left, HIGH / 2, z)]
    if back:
        corners = [corners[i] for i in (1, 0, 3, 2)]
    mesh.quad(corners, "#ffffff")
    mesh.coordinates = [(part[0], 1), (part[1], 1), (part[1], 0), (part[0], 0)]
    return mesh


def block(left, right):
    mesh = Mesh()
    mesh.box(((left + right) / 2, 0, -THICK / 2 - 0.1), (right - left, HIGH, THICK), PAPER)
    return mesh


def table():
    mesh = Mesh()
    for i in range(-4, 4):
        mesh.quad([(x, y, -THICK - 1.2) for x, y in ((-400, 70 * i), (400, 70 * i), (400, 70 * i + 69), (-400, 70 * i + 69))], ("#b9774e", "#c08056", "#b47149")[i % 3])
    mesh.quad([(-500, -400, -THICK - 2), (500, -400, -THICK - 2), (500, 400, -THICK - 2), (-500, 400, -THICK - 2)], "#7d4a30")
    return mesh


def ease(part):
    part = clamp(part)
    return part * part * (3 - 2 * part)


# ---- How it moves: where the book lies, how far the cover is closed, and how far each strip of the leaf has turned


def breathe(part):
    lift = 1 - math.cos(2 * math.pi * part)
    return 0, 0, [-1.5 * lift * i / STRIPS for i in range(STRIPS)]


def opened(part):
    return -WIDE / 2 * (1 - ease(part)), 180 * (1 - ease(part)), [-5 * math.sin(math.pi * clamp(part * 1.4 - 0.4))] * STRIPS


def forward(part):
    return 0, 0, [-180 * ease(part * 1.45 - 0.45 * i / STRIPS) for i in range(STRIPS)]


def closed(part):
    """The leaf rises a little before the cover comes down on it."""
    place, cover, _ = opened(1 - part)
    return place, cover, [-40 * math.sin(math.pi * clamp(part * 2)) * (0.5 + 0.5 * i / STRIPS) for i in range(STRIPS)]


MOVEMENTS = {
    "seg_book_open": (60, opened),
    "seg_book_breathe": (180, breathe),
    "seg_book_pageturnforward": (48, forward),
    "seg_book_pageturnback": (48, lambda part: forward(1 - part)),
    "seg_book_close": (48, closed),
}


def main():
    file, meshes, nodes = File(), [], []

    def node(name, parts, parent=None, place=(0, 0, 0), rotation=(0, 0, 0, 1)):
        meshes.append({"name": name, "primitives": [file.add_mesh(part, 1, TEXTURES.index(part.texture) + 1 if part.texture else 0) for part in parts]})
        nodes.append({"name": name, "mesh": len(meshes) - 1, "translation": place, "rotation": rotation})
        if parent is not None:
            nodes[parent].setdefault("children", []).append(len(nodes) - 1)
        return len(nodes) - 1

    root = node("table", [table()])
    book = node("book", [block(0, WIDE), face(FACES[3], 0, WIDE, 0)], root, (-WIDE / 2, 0, 0))
    spine = Mesh()
    spine.box((-WIDE / 2, 0, -THICK / 2 - 0.1), (WIDE, HIGH, THICK), PAPER)
    cover = node("cover", [spine, face(FACES[0], -WIDE, 0, 0), face("t_magazine_cover", -WIDE, 0, -THICK - 0.4, back=True)], book, (0, 0, 0.5), turn(0, 180))
    leaf, wide = [], WIDE / STRIPS
    for i in range(STRIPS):
        parts = [face(FACES[1], 0, wide, 0.06, (i / STRIPS, (i + 1) / STRIPS)), face(FACES[2], 0, wide, -0.06, (1 - (i + 1) / STRIPS, 1 - i / STRIPS), back=True)]
        leaf.append(node(f"leaf{i}", parts, leaf[-1] if leaf else book, (wide, 0, 0) if leaf else (0, 0, ABOVE)))

    animations = []
    for name, (frames, movement) in MOVEMENTS.items():
        clock = range(0, frames + 1, 2)
        times = file.add([frame / 60 for frame in clock], "SCALAR", with_range=True)
        poses = [movement(frame / frames) for frame in clock]
        tracks = [(book, "translation", "VEC3", [(x, 0, 0) for x, _, _ in poses]), (cover, "rotation", "VEC4", [turn(0, angle) for _, angle, _ in poses])]
        for i, strip in enumerate(leaf):
            tracks.append((strip, "rotation", "VEC4", [turn(0, angles[i] - (angles[i - 1] if i else 0)) for _, _, angles in poses]))
        animations.append({
            "name": name,
            "samplers": [{"input": times, "output": file.add(rows, kind)} for _, _, kind, rows in tracks],
            "channels": [{"sampler": i, "target": {"node": track[0], "path": track[1]}} for i, track in enumerate(tracks)],
        })  # fmt: skip
    file.write(DISC / "Packages/Magazine/book.glb", {"scene": 0, "scenes": [{"nodes": [root]}], "nodes": nodes, "meshes": meshes, "animations": animations} | materials(TEXTURES))


if __name__ == "__main__":
    main()
