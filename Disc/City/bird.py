#!/usr/bin/python3
"""Writes the dove of the city, Packages/hub_s1/dove.glb, with its movements "seg_fly" and "seg_peck"."""
import math
import sys
from pathlib import Path

HERE = Path(__file__).resolve().parent
sys.path[:0] = [str(HERE.parent)]
from modelling import File, Mesh, materials, turn  # noqa: E402

WHITE, GREY, BEAK, FEET = "#fffaf4", "#b9b4d8", "#ff9a5c", "#f0787c"


def ellipsoid(centre, radii, colour, rows=6, corners=8):
    mesh = Mesh()
    mesh.ball(centre, radii, "body", colour, rows=rows, corners=corners)
    return mesh


def wing(side):
    """Stretched out to one side; seen from above and below."""
    outline = [(0, 4.5), (7, 6), (15, 3.5), (19, -2), (13, -3.5), (6, -5), (0, -4.5)]
    mesh = Mesh()
    for up in (0.5, -0.5):
        for a, b in zip(outline[1:], outline[2:]):
            corners = [(0, up, 0), (side * a[0], up + a[0] * 0.05, a[1]), (side * b[0], up + b[0] * 0.05, b[1])]
            first = len(mesh.positions)
            mesh.positions += corners
            mesh.colours += [WHITE, WHITE if a[0] < 14 else GREY, GREY if b[0] > 10 else WHITE]
            mesh.bones += [{}] * 3
            mesh.coordinates += [(0, 0)] * 3
            mesh.surfaces += [first] * 3
            flip = (up > 0) == (side > 0)
            mesh.triangles.append((first, first + 1, first + 2) if flip else (first, first + 2, first + 1))
    return mesh


def animation(file, name, seconds, turns, sizes):
    """For each node its turns in equal steps of time; and how large some are."""
    samplers, channels = [], []
    for path, tracks, kind in (("rotation", turns, "VEC4"), ("scale", sizes, "VEC3")):
        for node, rows in tracks.items():
            times = file.add([i / (len(rows) - 1) * seconds for i in range(len(rows))], "SCALAR", with_range=True)
            values = file.add([turn(*row) if path == "rotation" else row for row in rows], kind)
            channels.append({"sampler": len(samplers), "target": {"node": node, "path": path}})
            samplers.append({"input": times, "output": values})
    return {"name": name, "samplers": samplers, "channels": channels}


def main():
    file = File()
    body, head = ellipsoid((0, 0, 0), (4.2, 4.2, 8), WHITE), ellipsoid((0, 0, 0), (2.7, 2.7, 3), WHITE, 5, 7)
    for x in (-1.5, 1.5):
        body.box((x, -5.5, 0.5), (0.7, 4, 0.7), FEET)
    body.box((0, 0.5, -9.5), (5, 0.8, 6), GREY)
    head.box((0, -0.4, 3.4), (0.9, 0.9, 2.2), BEAK)
    for x in (-2.3, 2.3):
        head.box((x, 0.6, 1.2), (0.6, 0.8, 0.8), "#3a2350")
    parts = {
        "body": (body, (0, 7.4, 0)),
        "head": (head, (0, 4.6, 6.2)),
        "wing_l": (wing(1), (2.6, 1.8, 1)),
        "wing_r": (wing(-1), (-2.6, 1.8, 1)),
    }
    nodes = [{"name": name, "mesh": i, "translation": place} for i, (name, (_, place)) in enumerate(parts.items())]
    nodes[0]["children"] = [1, 2, 3]
    meshes = [{"primitives": [file.add_mesh(mesh, 1, 0)]} for mesh, _ in parts.values()]
    # What moves: each node by its number, in the order of the parts.
    beat = [math.sin(2 * math.pi * i / 8) for i in range(9)]
    folded = {2: [(0, 82, -68)] * 2, 3: [(0, -82, 68)] * 2}  # along the body, close to it
    pecks = [0, 0, 5, 70, 40, 72, 10, 0, -15, 0, 0]
    nothing = (0, 0, 0)
    fly = {1: [nothing] * 2, 2: [(0, 0, 45 * b + 8) for b in beat], 3: [(0, 0, -45 * b - 8) for b in beat]}
    peck = {0: [(0.35 * p, 0, 0) for p in pecks], 1: [(p, 0, 0) for p in pecks]} | folded
    small = {2: [(0.62, 0.62, 0.62)] * 2, 3: [(0.62, 0.62, 0.62)] * 2}
    scene = {"scene": 0, "scenes": [{"nodes": [0]}], "nodes": nodes, "meshes": meshes}
    scene["animations"] = [animation(file, "seg_fly", 0.4, fly, {}), animation(file, "seg_peck", 2.4, peck, small)]
    file.write(HERE.parent / "Packages/hub_s1/dove.glb", scene | materials([]))


main()
