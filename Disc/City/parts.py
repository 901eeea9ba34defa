#!/usr/bin/python3
"""Writes each place as a part for worlds, Disc/Parts/city/PLACE.yaml: all that stands there, and marked places as nodes
PLACE_NAME. Where the next place sees some of it, that is PLACE_corner.yaml, and the rest PLACE_inner.yaml. PLACE_paths.yaml
tells where people can walk, PLACE_solid.yaml what they bump into, whose shapes are in the package:
PLACE_solid.collision.glb, the ground and walls, and PLACE_things_solid.collision.glb, which cameras pass through.
PLACE_lamps.yaml is the glow of its lamps, for cities where it is dark. make.py does this too; alone it is
quick (python3-numpy).
"""
import functools
import math
import sys
from collections import Counter
from pathlib import Path

HERE = Path(__file__).resolve().parent
sys.path[:0] = [str(HERE), str(HERE.parent)]

from Indoors import INDOORS  # noqa: E402
from modelling import File  # noqa: E402
from paths import STEP, areas  # noqa: E402
from places import CORNERS, CROSSINGS, PLACES  # noqa: E402
from shapes import Scene, game  # noqa: E402

MAKERS = PLACES | {name: place.make for name, place in INDOORS.items()}  # of all that the city is made of
PACKAGE, PARTS = HERE.parent / "Packages/hub_s1", HERE.parent / "Parts/city"
HOPS = {"fans": 0.62, "others": 0.74}  # parts that hop, and the seconds that they take
CAMERAS = 32  # the group of what cameras ask with
# Behind who tries something on: where the middle of its door is.
SHOWN = {"room": (-230, 440)} | {name: (0, 230) for name, place in INDOORS.items() if place.far is None}


def package_of(place):
    """Shops, which aren't seen from the city, have a package of their own."""
    return PACKAGE.parent / place if place in INDOORS and INDOORS[place].far is None else PACKAGE


def rotation(yaw):
    """Degrees to the left."""
    half = math.radians(yaw) / 2
    return f"[0, {math.sin(half):.4f}, 0, {math.cos(half):.4f}]"


def seen_at(name, x, z):
    """Behind a small game, whose camera stands elsewhere and sees more to all sides, a room lies farther off and is larger."""
    if name.split("_")[0] not in ("arcade", "kitchen"):
        return f"position: [{x}, 0, {z}], facing: 180"
    wide, deep, eye, height = 2.5, 1.4, -457, 138
    return f"position: [{wide * -x:g}, {-wide * height:g}, {eye + deep * (300 - z):.0f}], scale: [{wide}, {wide}, {deep}]"


def model(name, far, thing=None, shown=None):
    """The ground has its light in a picture; all else has it in its colours. A thing stands in a place of its own. Where
    a place is only shown, it is turned round.
    """
    clear = ", fog: 0" if name.startswith("distance") else ""  # it has the colours of the evening already
    look = (
        "lightMapped: yes, priorities: [none, 1]"  # last of all that throws no shadow: most of it is hidden
        if name.endswith("_ground")
        else f"renderStates: {{PropRenderStateBlock: {{cullMode: 1, lighting: 0{clear}}}}}"
    )
    mesh = name + ".lmp" if name.endswith("_ground") else name
    x, y, _ = thing or (0, 0, 0)
    place = f", placement: {{position: [{far + x}, 0, {y}]}}" if far or thing else ""
    if name.split("_")[1] in HOPS:
        look += ", channelCount: 1, startAnimation: seg_hop"
    if name.startswith("distance"):
        # It comes last, since most of it is hidden. From the rooms, which lie beyond it, it isn't seen.
        place = ", farDistance: 15000, priorities: [none, 60]"
    if "_lying_" in name:
        place += ", priorities: [none, 2]"  # after the ground, whose light would else darken its edge
    if shown:
        place = f", placement: {{{seen_at(name, shown[0] - x, shown[1] - y)}}}"
    return f"- {{keyword: prop, name: {name}, lit: no, {look}, meshes: [{{name: {mesh}}}]{place}}}\n"


def write_collision(name, boxes):
    """Its materials are named after surfaces."""
    file, surfaces, sides = File(), {}, []
    for corners, surface in boxes:
        faces = [(4, 5, 6, 7), (0, 1, 5, 4), (1, 2, 6, 5), (2, 3, 7, 6), (3, 0, 4, 7)]
        if corners[0][2] > 0:  # else nobody gets below it
            faces.append((0, 3, 2, 1))
        sides += [([game(corners[i]) for i in face], surface) for face in faces]
    joints = Counter(frozenset(side) for side, _ in sides)
    for side, surface in sides:
        if joints[frozenset(side)] == 1:  # where two boxes join, nobody bumps into anything
            surfaces.setdefault(surface, []).extend(side[i] for i in (0, 1, 2, 0, 2, 3))
    primitives = [
        {
            "attributes": {"POSITION": file.add(rows, "VEC3", with_range=True)},
            "indices": file.add(list(range(len(rows))), "SCALAR", "H"),
            "material": i,
        }
        for i, rows in enumerate(surfaces.values())
    ]
    file.write(
        PACKAGE / f"{name}.collision.glb",
        {
            "scene": 0,
            "scenes": [{"nodes": [0]}],
            "nodes": [{"name": name, "mesh": 0}],
            "meshes": [{"primitives": primitives}],
            "materials": [{"name": surface} for surface in surfaces],
        },
    )


def stops_cameras(box):
    """The ground does, and what hides her for longer than a moment: the broader, the lower."""
    corners, _ = box
    height, width = max(z for _, _, z in corners), math.dist(corners[0], corners[2])
    return height <= STEP or (width >= 45 and height >= (160 if width < 120 else 120))


@functools.cache
def standing(place):
    scene = Scene()
    PLACES[place](scene)
    return scene.boxes


def write_part(place, scene=None):
    far = INDOORS[place].far if place in INDOORS else 0
    names = sorted(path.stem for path in package_of(place).glob(f"{place}_*.glb") if "." not in path.stem)
    things = {f"{place}_{name}": where for name, where in scene.things.items()} if scene else {}
    if place in SHOWN:
        text = ["# Written by Disc/City/parts.py.\n"]  # its windows are never in the picture
        text += [model(name, 0, things.get(name), SHOWN[place]) for name in names if name != f"{place}_pane"]
        (PARTS.parent / f"shops/{place}.yaml").write_text("".join(text))
    if far is None:
        return
    corner = [name for name in names if name.startswith(CORNERS)]
    head = ["# Written by Disc/City/parts.py.\n"]
    text = head + [model(name, far, things.get(name)) for name in names if name not in corner]
    if scene:
        for name, (x, y, z), facing in scene.spots:
            where = f"position: [{x + far:.0f}, {z:.0f}, {y:.0f}], rotation: {rotation(facing + 180)}"
            text += [f"- {{keyword: refpoint, name: {place}_{name}, placement: {{{where}}}}}\n"]
        # What stands at the end of the next place is in the way here, too.
        beside = [thing for other in PLACES if place in PLACES and other != place for thing in standing(other)]
        free = areas(scene, CROSSINGS, beside)
        rows = [f"[{a + far:.0f}, {b:.0f}, {c + far:.0f}, {d:.0f}, 0]" for a, b, c, d in free]
        paths = f"# Written by Disc/City/parts.py.\n- {{keyword: navmesh, name: {place}_paths, areas: [{', '.join(rows)}]}}\n"
        (PARTS / f"{place}_paths.yaml").write_text(paths)
        where = f", placement: {{position: [{far}, 0, 0]}}" if far else ""
        solids = ["# Written by Disc/City/parts.py.\n"]
        firm = [box for box in scene.boxes if stops_cameras(box)]
        for name, boxes, groups in (
            (f"{place}_solid", firm, ""),
            (f"{place}_things_solid", [box for box in scene.boxes if box not in firm], f", excludedGroups: {CAMERAS}"),
        ):
            if boxes:
                write_collision(name, boxes)
                body = f"collisionMesh: {name}, body: {{SimBodyMesh: {{moving: no}}}}{groups}{where}"
                solids += [f"- {{keyword: simulation_object, name: {name}, lit: no, {body}}}\n"]
        (PARTS / f"{place}_solid.yaml").write_text("".join(solids))
    if scene and scene.lanterns:
        lamps = [
            f"- {{use: hub/lamp, name: {place}_lamp_{i}, at: [{x + far:.0f}, {z:.0f}, {y:.0f}]}}\n"
            for i, (x, y, z) in enumerate(scene.lanterns, 1)
        ]
        (PARTS / f"{place}_lamps.yaml").write_text("".join(head + lamps))
    if corner:
        (PARTS / f"{place}_inner.yaml").write_text("".join(text))
        (PARTS / f"{place}_corner.yaml").write_text("".join(head + [model(name, far, things.get(name)) for name in corner]))
        text = head + [f"- {{use: city/{place}_inner}}\n", f"- {{use: city/{place}_corner}}\n"]
    (PARTS / f"{place}.yaml").write_text("".join(text))


def write_season_part(package, things):
    text = ["# Written by Disc/City/parts.py.\n"]
    for place, room in (("plaza", "Square Room"), ("street", "Street Room"), ("park", "Park")):
        names = sorted(path.stem for path in package.glob(f"season_{place}_*.glb"))
        text += [f"{room}:\n", *(f"  {model(name, 0, things.get(name))}" for name in names)] if names else []
    (PARTS / f"ground_{package.name[-2:]}.yaml").write_text("".join(text))


def main():
    for place, make in MAKERS.items():
        scene = Scene()
        make(scene)
        write_part(place, scene)
    write_part("distance")


if __name__ == "__main__":
    main()
