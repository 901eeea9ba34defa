"""Builds what the world "yard" is made of: two walled places with a pillar in each, what people bump into there, and a bird.

python3 Disc/yard.py
"""
from pathlib import Path

from modelling import File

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


BOXES = place(0, (0.55, 0.5, 0.62), (0.85, 0.6, 0.5), "concrete") + place(
    GARDEN, (0.3, 0.6, 0.3), (0.5, 0.6, 0.85), "grass"
)


def faces(low, high):
    """The four corners of each side, against the clock for who stands outside, and how bright it is."""
    for axis, light in ((0, 0.7), (1, 1.0), (2, 0.85)):
        u, v = (axis + 1) % 3, (axis + 2) % 3
        for end, order in ((high, (0, 1, 2, 3)), (low, (0, 3, 2, 1))):
            corners = []
            for a, b in ((low, low), (high, low), (high, high), (low, high)):
                point = [0.0] * 3
                point[axis], point[u], point[v] = end[axis], a[u], b[v]
                corners.append(tuple(map(float, point)))
            yield [corners[i] for i in order], light


def write(name, groups, with_colours):
    """Triangles by the name of their material: rows of (point, colour)."""
    file, primitives = File(), []
    for material, rows in enumerate(groups.values()):
        attributes = {"POSITION": file.add([p for p, _ in rows], "VEC3", with_range=True)}
        if with_colours:
            colours = [[*(int(65535 * c) for c in colour), 65535] for _, colour in rows]
            attributes["COLOR_0"] = file.add(colours, "VEC4", "H", normalised=True)
        indices = file.add(list(range(len(rows))), "SCALAR", "H")
        primitives.append({"attributes": attributes, "indices": indices, "material": material})
    file.write(
        PACKAGE / name,
        {
            "scene": 0,
            "scenes": [{"nodes": [0]}],
            "nodes": [{"name": name.split(".")[0], "mesh": 0}],
            "meshes": [{"primitives": primitives}],
            "materials": [{"name": material} for material in groups],
        },
    )


seen, solid = {"colours": []}, {}
for low, high, colour, surface in BOXES:
    for corners, light in faces(low, high):
        rows = [(corners[i], [c * light for c in colour]) for i in (0, 1, 2, 0, 2, 3)]
        seen["colours"] += rows
        solid.setdefault(surface, []).extend(rows)
write("yard.glb", seen, True)
write("yard_solid.collision.glb", solid, False)

# Both sides of each wing can be seen.
bird, dark, bright = [], (0.25, 0.3, 0.45), (0.9, 0.9, 0.95)
for side in (1, -1):
    wing = [(0.0, 4.0, -5.0), (0.0, 4.0, 5.0), (16.0 * side, 9.0, 3.0)]
    body = [(0.0, 5.0, -10.0), (0.0, 3.0, 12.0), (4.0 * side, 2.0, 0.0)]
    for corners, colour in ((wing, dark), (body, bright)):
        bird += [(p, colour) for p in corners + corners[::-1]]
write("bird.glb", {"colours": bird}, True)
