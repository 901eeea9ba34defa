#!/usr/bin/python3
"""The magazine: a book on a table, whose pages the game puts where t_glimzbook01 to 04 are: left, on both sides of the
leaf that turns, and below it. Each season's package has a link to it, and a cover of its own.
"""
import math
import sys
from pathlib import Path

DISC = Path(__file__).resolve().parents[1]
sys.path[:0] = [str(DISC)]

from modelling import File, Mesh, clamp, enabling, materials, turn

WIDE, HIGH, THICK, STRIPS = 78.0, 104.0, 4.0, 8
FACES = [f"t_glimzbook0{i}" for i in range(1, 5)]
TEXTURES = [*FACES, "t_magazine_cover"]
PAPER = "#f1e7d6"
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
    """Of boards, with gaps between them."""
    mesh, low = Mesh(), -THICK - 1.2
    for i in range(-4, 4):
        board = [(-400, 70 * i, low), (400, 70 * i, low), (400, 70 * i + 69, low), (-400, 70 * i + 69, low)]
        mesh.quad(board, ("#b9774e", "#c08056", "#b47149")[i % 3])
    low = -THICK - 2
    mesh.quad([(-500, -400, low), (500, -400, low), (500, 400, low), (-500, 400, low)], "#7d4a30")
    return mesh


def ease(part):
    part = clamp(part)
    return part * part * (3 - 2 * part)


# ---- How it moves: where the book lies, how far the cover is closed, and how far each strip of the leaf has turned


def breathe(part):
    lift = 1 - math.cos(2 * math.pi * part)
    return 0, 0, [-1.5 * lift * i / STRIPS for i in range(STRIPS)]


def opened(part):
    left = 1 - ease(part)
    return -WIDE / 2 * left, 180 * left, [-5 * math.sin(math.pi * clamp(part * 1.4 - 0.4))] * STRIPS


def forward(part):
    return 0, 0, [-180 * ease(part * 1.45 - 0.45 * i / STRIPS) for i in range(STRIPS)]


def closed(part):
    """The leaf rises a little before the cover comes down on it."""
    place, cover, _ = opened(1 - part)
    return place, cover, [-40 * math.sin(math.pi * clamp(part * 2)) * (0.5 + 0.5 * i / STRIPS) for i in range(STRIPS)]


# Each enables a node as it begins, so that the screen knows which texts to show (Screens/magazine.py).
BEGINS = {
    "seg_book_breathe": "Lies Open",
    "seg_book_pageturnforward": "Goes On",
    "seg_book_pageturnback": "Goes Back",
    "seg_book_close": "Is Shut",
}

# Short, for there is nothing to read before a leaf lies still.
MOVEMENTS = {
    "seg_book_open": (40, opened),
    "seg_book_breathe": (180, breathe),
    "seg_book_pageturnforward": (30, forward),
    "seg_book_pageturnback": (30, lambda part: forward(1 - part)),
    "seg_book_close": (48, closed),
}


def tracks(poses, book, cover, leaf):
    """For each node that moves: what of it, and its values."""
    yield book, "translation", "VEC3", [(x, 0, 0) for x, _, _ in poses]
    yield cover, "rotation", "VEC4", [turn(0, angle) for _, angle, _ in poses]
    for i, strip in enumerate(leaf):  # each hangs on the one before it
        yield strip, "rotation", "VEC4", [turn(0, angles[i] - (angles[i - 1] if i else 0)) for _, _, angles in poses]


def animation(file, name, frames, movement, *nodes):
    clock = range(0, frames + 1, 2)
    times = file.add([frame / 60 for frame in clock], "SCALAR", with_range=True)
    samplers, channels = [], []
    for number, path, kind, rows in tracks([movement(frame / frames) for frame in clock], *nodes):
        channels.append({"sampler": len(samplers), "target": {"node": number, "path": path}})
        samplers.append({"input": times, "output": file.add(rows, kind)})
    result = {"name": name, "samplers": samplers, "channels": channels}
    if name not in BEGINS:
        return result
    event = {"frame": 1, "joint": "book", "script": enabling(BEGINS[name])}
    return result | {"extras": {"events": [event]}}


def main():
    file, meshes, nodes = File(), [], []

    def node(name, parts, parent=None, place=(0, 0, 0), rotation=(0, 0, 0, 1)):
        materials_ = [TEXTURES.index(part.texture) + 1 if part.texture else 0 for part in parts]
        primitives = [file.add_mesh(part, 1, material) for part, material in zip(parts, materials_)]
        meshes.append({"name": name, "primitives": primitives})
        nodes.append({"name": name, "mesh": len(meshes) - 1, "translation": place, "rotation": rotation})
        if parent is not None:
            nodes[parent].setdefault("children", []).append(len(nodes) - 1)
        return len(nodes) - 1

    root = node("table", [table()])
    book = node("book", [block(0, WIDE), face(FACES[3], 0, WIDE, 0)], root, (-WIDE / 2, 0, 0))
    outside = face("t_magazine_cover", -WIDE, 0, -THICK - 0.4, back=True)
    cover = node("cover", [block(-WIDE, 0), face(FACES[0], -WIDE, 0, 0), outside], book, (0, 0, 0.5), turn(0, 180))
    leaf, wide = [], WIDE / STRIPS
    for i in range(STRIPS):
        front = face(FACES[1], 0, wide, 0.06, (i / STRIPS, (i + 1) / STRIPS))
        back = face(FACES[2], 0, wide, -0.06, (1 - (i + 1) / STRIPS, 1 - i / STRIPS), back=True)
        parent, place = (leaf[-1], (wide, 0, 0)) if leaf else (book, (0, 0, ABOVE))
        leaf.append(node(f"leaf{i}", [front, back], parent, place))

    animations = [animation(file, name, *movement, book, cover, leaf) for name, movement in MOVEMENTS.items()]
    scene = {"scene": 0, "scenes": [{"nodes": [root]}], "nodes": nodes, "meshes": meshes, "animations": animations}
    file.write(DISC / "Packages/Magazine/book.glb", scene | materials(TEXTURES))


if __name__ == "__main__":
    main()
