#!/usr/bin/python3
"""Writes each place as a part for worlds, Disc/Parts/city/PLACE.yaml: all that stands there, and marked places as nodes
PLACE_NAME. PLACE_paths.yaml tells where people can walk,
PLACE_solid.yaml what they bump into. make.py does this too; alone it is quick (python3-numpy).
"""
import math
import sys
from pathlib import Path

HERE = Path(__file__).resolve().parent
sys.path[:0] = [str(HERE), str(HERE.parent)]

from paths import areas  # noqa: E402
from places import CROSSINGS, PLACES  # noqa: E402
from room import room  # noqa: E402
from shapes import Scene  # noqa: E402

PACKAGE, PARTS = HERE.parent / "Packages/hub_s1", HERE.parent / "Parts/city"
FAR = {"room": 20000}  # so far to the right it lies that nobody sees it from the city


def rotation(yaw):
    """Degrees to the left."""
    half = math.radians(yaw) / 2
    return f"[0, {math.sin(half):.4f}, 0, {math.cos(half):.4f}]"


def model(name, far):
    """The ground has its light in a picture; all else has it in its colours."""
    look = "lightMapped: yes" if name.endswith("_ground") else "renderStates: {PropRenderStateBlock: {cullMode: 1, lighting: 0}}"
    mesh = name + ".lmp" if name.endswith("_ground") else name
    place = f", placement: {{position: [{far}, 0, 0]}}" if far else ""
    return f"- {{keyword: prop, name: {name}, lit: no, {look}, meshes: [{{name: {mesh}}}]{place}}}\n"


def write_part(place, scene=None):
    far = FAR.get(place, 0)
    files = PACKAGE.glob(f"{place}_*.glb")
    text = ["# Written by Disc/City/parts.py.\n"]
    text += [model(name, far) for name in sorted(path.stem for path in files if "." not in path.stem)]
    if scene:
        for name, (x, y, z), facing in scene.spots:
            where = f"position: [{x + far:.0f}, {z:.0f}, {y:.0f}], rotation: {rotation(facing + 180)}"
            text += [f"- {{keyword: refpoint, name: {place}_{name}, placement: {{{where}}}}}\n"]
        rows = [f"[{a + far:.0f}, {b:.0f}, {c + far:.0f}, {d:.0f}, 0]" for a, b, c, d in areas(scene, CROSSINGS)]
        paths = f"# Written by Disc/City/parts.py.\n- {{keyword: navmesh, name: {place}_paths, areas: [{', '.join(rows)}]}}\n"
        (PARTS / f"{place}_paths.yaml").write_text(paths)
        where = f", placement: {{position: [{far}, 0, 0]}}" if far else ""
        solid = f"collisionMesh: {place}_solid, body: {{SimBodyMesh: {{moving: no}}}}{where}"
        solids = f"# Written by Disc/City/parts.py.\n- {{keyword: simulation_object, name: {place}_solid, lit: no, {solid}}}\n"
        (PARTS / f"{place}_solid.yaml").write_text(solids)
    (PARTS / f"{place}.yaml").write_text("".join(text))


def main():
    for place, make in (PLACES | {"room": room}).items():
        scene = Scene()
        make(scene)
        write_part(place, scene)
    write_part("distance")


if __name__ == "__main__":
    main()
