"""Tells worlds of each place, in these files of Disc/Parts/city:

PLACE.yaml         all that stands there, and marked places as nodes PLACE_NAME
PLACE_corner.yaml  what of it the next place sees, and PLACE_inner.yaml the rest
PLACE_paths.yaml   where people can walk
PLACE_solid.yaml   what they bump into. Its shapes are in the package: PLACE_solid.collision.glb, the ground and walls,
                   PLACE_things_solid.collision.glb, which cameras pass through, PLACE_round_solid.collision.glb, past
                   which girls slip, too, PLACE_overhead.collision.glb, which only cameras meet, and
                   PLACE_kerbs.collision.glb, which only pets meet
PLACE_lamps.yaml   the glow of its lamps, for cities where it is dark
"""
import math
import sys
from collections import Counter
from pathlib import Path

import numpy as np
from Indoors import INDOORS
from modelling import write_solid
from paths import STEP, areas
from places import CORNERS, CROSSINGS, PLACES
from shapes import SHIN, Scene, circle, edges, game, hull, unit

MAKERS = PLACES | {name: place.make for name, place in INDOORS.items()}  # of all that the city is made of
DISC = Path(__file__).resolve().parents[1]
PACKAGE, PARTS = DISC / "Packages/hub_s1", DISC / "Parts/city"
HOPS = {"fans": 0.62, "others": 0.74}  # parts that hop, and the seconds that they take
CAMERAS, BODIES = 32, 8  # the groups of what cameras ask with, and of all that moves about
KERBS = 65536  # the group of what only pets meet: all others exclude it
SEASONED = {"plaza": "Square Room", "street": "Street Room", "park": "Park"}  # rooms where leaves and snow lie
# Nearer to the lens one would be a beam across it, or stand before the girl. The lens is 145 above the ground.
# Benches and tables are there as long as those who sit at them (hub/lens.yaml).
SLENDER = dict.fromkeys(
    (
        "lamppost",
        "eastarchpost",
        "tree",
        "weeds",
        "northcypress",
        "pillar",
        "southfrontshaft",
        "mast",
        "partyballoons",
        "plant",
        "planter",
        "sunshade",
    ),
    290,
) | {
    "loudspeaker": 290,
    "camera": 310,
    "cart": 250,
    "mapboard": 320,
    "column": 235,
    "cabinet": 330,
    "desk": 360,
    "fans": 270,
    "others": 270,
    "bench": 190,
    "chair": 190,
    "porch": 200,
    "table": 230,
}
# Behind who tries something on: where the middle of its door is.
SHOWN = {"room": (-230, 440)} | {name: (0, 230) for name, place in INDOORS.items() if place.far is None}


def package_of(place):
    """Shops, which aren't seen from the city, have a package of their own."""
    return DISC / "Packages" / place if place in INDOORS and INDOORS[place].far is None else PACKAGE


def models_of(place):
    return sorted(path.stem for path in package_of(place).glob(f"{place}_*.glb") if "." not in path.stem)


def build(place):
    """All that stands there."""
    scene = Scene()
    scene.is_indoors = place in INDOORS
    MAKERS[place](scene)
    if not scene.area:
        sys.exit(f"{place} doesn't say how far it reaches: s.area = (x0, y0, x1, y1)")
    return scene


def write_rows(path, rows):
    path.write_text("".join(["# Written by Disc/City/parts.py.\n", *rows]))


def rotation(yaw):
    """Degrees to the left."""
    half = math.radians(yaw) / 2
    return f"[0, {math.sin(half):.4f}, 0, {math.cos(half):.4f}]"


def shown_at(name, x, z):
    """Turned round. Behind a small game, whose camera stands elsewhere and sees more to all sides, a room lies farther
    off and is larger.
    """
    if not name.startswith(("arcade_", "kitchen_")):
        return f"position: [{x}, 0, {z}], facing: 180"
    wide, deep, eye, height = 2.5, 1.4, -457, 138
    position = f"[{wide * -x:g}, {-wide * height:g}, {eye + deep * (300 - z):.0f}]"
    return f"position: {position}, scale: [{wide}, {wide}, {deep}]"


def model(name, far=0, thing=None, shown=None):
    """The ground has its light in a picture; all else has it in its colours. A thing stands in a place of its own. What
    is only shown has its middle there.
    """
    x, y, near, *reach = thing or (0, 0, 0)
    near = 0 if shown else near
    members = ["keyword: prop", f"name: {name}", "lit: no"]
    mesh = name
    if name.endswith("_ground"):
        # Its light reaches a little before it, and would darken the edges of what stands there already.
        members += ["lightMapped: yes", "priorities: [none, -2, -1]"]
        mesh += ".lmp"
    else:
        fog = ", fog: 0" if name.startswith("distance") else ""  # it has the colours of the haze already
        members.append(f"renderStates: {{PropRenderStateBlock: {{cullMode: 1, lighting: 0{fog}}}}}")
    if name.split("_")[1] in HOPS:
        # Else it would be looked up in the first mesh.
        members += ["channelCount: 1", f"animData: {name}", "startAnimation: seg_hop"]
    if reach:
        low, high = (f"[{x:.0f}, {z:.0f}, {y:.0f}]" for x, y, z in reach)
        members.append(f"fixedBounds: yes, boundsMinimum: {low}, boundsMaximum: {high}")
    close, away = (mesh, "nothing") if "_beyond_" in name else ("nothing", mesh)
    seen = f"{{name: {close}}}, {{name: {away}, distance: {near}}}" if near else f"{{name: {mesh}}}"
    members.append(f"meshes: [{seen}]")
    if shown:
        members.append(f"placement: {{{shown_at(name, shown[0] - x, shown[1] - y)}}}")
    elif far or thing:
        members.append(f"placement: {{position: [{far + x}, 0, {y}]}}")
    if name.startswith("distance"):
        # It comes last, since most of it is hidden. From the rooms, which lie beyond it, it isn't seen.
        members += ["farDistance: 15000", "priorities: [none, 60]"]
    if "_chalk_" in name:
        members.append("priorities: [none, none, 0]")  # under the arrow at her feet
    return f"- {{{', '.join(members)}}}\n"


def with_foot(box):
    """A girl stops for what is right before her shins. There things stand back a little: only who runs straight at them
    stops, others slide along. Past posts everybody does. It is too low for pets to get in below.
    """
    high, back, broad = 16, 8, 66
    corners, surface = box
    low = corners[:4]
    if low[0][2] > 0 or min(z for _, _, z in corners[4:]) < 2 * high:
        return [box]
    raised = [(x, y, z + high) for x, y, z in low] + corners[4:], surface
    sides = [math.dist(a, b) for a, b in edges(low)]
    if max(sides) < broad:
        return [raised]
    back = min(back, 0.45 * min(sides))
    ahead = [unit((b[0] - a[0], b[1] - a[1])) for a, b in edges(low)]
    back = math.copysign(back, ahead[0][0] * ahead[1][1] - ahead[0][1] * ahead[1][0])
    foot = []
    for (x, y, z), (a, b), (c, d) in zip(low, ahead[-1:] + ahead, ahead):
        far = back / (1 + a * c + b * d)
        foot.append((x - (b + d) * far, y + (a + c) * far, z))
    return [raised, (foot + [(x, y, z + high) for x, y, z in foot], surface)]


def write_collision(name, boxes):
    surfaces, sides = {}, []
    for corners, surface in (part for box in boxes for part in with_foot(box)):
        faces = [(4, 5, 6, 7), (0, 1, 5, 4), (1, 2, 6, 5), (2, 3, 7, 6), (3, 0, 4, 7)]
        if corners[0][2] > 0:  # else nobody gets below it
            faces.append((0, 3, 2, 1))
        sides += [([game(corners[i]) for i in face], surface) for face in faces]
    joints = Counter(frozenset(side) for side, _ in sides)
    for side, surface in sides:
        if joints[frozenset(side)] == 1:  # where two boxes join, nobody bumps into anything
            surfaces.setdefault(surface, []).extend(side[i] for i in (0, 1, 2, 0, 2, 3))
    write_solid(PACKAGE / f"{name}.collision.glb", surfaces)


def write_kerbs(name, scene):
    """Pets are lower than a girl's shins, where things have no foot or one that stands back, and their heads are far
    ahead of their bodies. So they keep this step away. Who was pushed in comes out again. A girl feels over it for walls,
    also when she stands in the road, which lies lower.
    """
    step, high = 22, 9
    outlines, last = [*scene.kerbs], None
    for corners, surface in scene.boxes:
        low, top = corners[0][2], corners[4][2]
        if top <= STEP or not 0 <= low <= SHIN or surface == "ice":  # one can walk on it
            continue
        if (corners[0], top) != last:  # else it is one more piece of the same thing
            outlines.append([])
        outlines[-1] += [(x + a, y + b) for x, y, _ in corners[:4] for a, b in circle(step, 8, 0.5)]
        last = corners[0], top
    sides = []
    for outline in outlines:
        corners = outline if len(outline[0]) == 3 else [(x, y, 0) for x, y in hull(outline)]
        for (x0, y0, z0), (x1, y1, z1) in edges(corners):
            side = (x0, y0, z0), (x1, y1, z1), (x1, y1, z1 + high), (x0, y0, z0 + high)
            sides += [game(side[i]) for i in (0, 1, 2, 0, 2, 3)]
    write_solid(PACKAGE / f"{name}.collision.glb", {"concrete one-sided": sides})


def stops_cameras(box, place):
    """The ground does, and what hides her for longer than a moment: the broader, the lower. Rooms are open to them."""
    corners, _ = box
    if place in INDOORS:
        return False
    height, width = max(z for _, _, z in corners), math.dist(corners[0], corners[2])
    return height <= STEP or (width >= 45 and height >= (160 if width < 120 else 120))


def things_of(place, scene):
    """Where each stands, how near to the lens it isn't drawn, and how far it reaches when it is far from its place."""
    things = {}
    for name, (x, y, _) in scene.things.items():
        things[f"{place}_{name}"] = x, y, SLENDER.get(name.split("_")[0], 0)
        if name in scene.at_walls:
            corners = np.concatenate([face.points for face in scene.faces if face.part == name]) - (x, y, 0)
            things[f"{place}_{name}"] = x, y, scene.at_walls[name], corners.min(0), corners.max(0)
    return things


def write_models(place, scene, far=0):
    """And marked places."""
    names, things = models_of(place), things_of(place, scene)
    corner = [model(name, far, things.get(name)) for name in names if name.startswith(CORNERS)]
    inner = [model(name, far, things.get(name)) for name in names if not name.startswith(CORNERS)]
    for name, (x, y, z), facing in scene.spots:
        where = f"position: [{x + far:.0f}, {z:.0f}, {y:.0f}], rotation: {rotation(facing + 180)}"
        inner.append(f"- {{keyword: refpoint, name: {place}_{name}, placement: {{{where}}}}}\n")
    if corner:
        write_rows(PARTS / f"{place}_inner.yaml", inner)
        write_rows(PARTS / f"{place}_corner.yaml", corner)
        inner = [f"- {{use: city/{place}_inner}}\n", f"- {{use: city/{place}_corner}}\n"]
    write_rows(PARTS / f"{place}.yaml", inner)


def write_shown(place, scene):
    """As the room behind who tries something on. Its windows and their light are never in the picture."""
    things = things_of(place, scene)
    names = [name for name in models_of(place) if name.split("_")[1] not in ("pane", "sun", "beyond")]
    rows = [model(name, 0, things.get(name), SHOWN[place]) for name in names]
    write_rows(PARTS.parent / f"shops/{place}.yaml", rows)


def write_paths(place, scene, far, beside):
    """What stands at the end of the next place is in the way here, too."""
    free = areas(scene, CROSSINGS, [box for other in beside for box in other.boxes])
    rows = ", ".join(f"[{a + far:.0f}, {b:.0f}, {c + far:.0f}, {d:.0f}, 0]" for a, b, c, d in free)
    write_rows(PARTS / f"{place}_paths.yaml", [f"- {{keyword: navmesh, name: {place}_paths, areas: [{rows}]}}\n"])


def write_solids(place, scene, far):
    firm = [box for box in scene.boxes if stops_cameras(box, place) and box not in scene.hollow]
    loose = [box for box in scene.boxes if box not in firm]
    round_ones = [box for box in loose if place in PLACES and box[0][0][2] > 0]  # past which she slips
    loose = [box for box in loose if box not in round_ones]
    where = f", placement: {{position: [{far}, 0, 0]}}" if far else ""
    rows = []
    for name, boxes, groups in (
        (f"{place}_solid", firm, ""),
        (f"{place}_things_solid", loose, f", excludedGroups: {CAMERAS}"),
        (f"{place}_round_solid", round_ones, f", excludedGroups: {CAMERAS}"),
        (f"{place}_overhead", scene.overhead, f", excludedGroups: {BODIES}"),
    ):
        if boxes:
            write_collision(name, boxes)
            body = f"collisionMesh: {name}, body: {{SimBodyMesh: {{moving: no}}}}{groups}{where}"
            rows.append(f"- {{keyword: simulation_object, name: {name}, lit: no, {body}}}\n")
    if place in PLACES:
        write_kerbs(f"{place}_kerbs", scene)
        body = f"collisionMesh: {place}_kerbs, body: {{SimBodyMesh: {{moving: no}}}}"
        groups = f"collisionGroups: {KERBS}, excludedGroups: {CAMERAS}"
        rows.append(f"- {{keyword: simulation_object, name: {place}_kerbs, lit: no, {body}, {groups}}}\n")
    write_rows(PARTS / f"{place}_solid.yaml", rows)


def write_lamps(place, scene, far):
    rows = [
        f"- {{use: hub/lamp, name: {place}_lamp_{i}, at: [{x + far:.0f}, {z:.0f}, {y:.0f}]}}\n"
        for i, (x, y, z) in enumerate(scene.lanterns, 1)
    ]
    write_rows(PARTS / f"{place}_lamps.yaml", rows)


def write_part(place, scene, beside):
    if place in SHOWN:
        write_shown(place, scene)
    far = INDOORS[place].far if place in INDOORS else 0
    if far is None:
        return
    write_models(place, scene, far)
    write_paths(place, scene, far, beside)
    write_solids(place, scene, far)
    if scene.lanterns:
        write_lamps(place, scene, far)


def write_season_part(package, things):
    rows = []
    for place, room in SEASONED.items():
        names = sorted(path.stem for path in package.glob(f"season_{place}_*.glb"))
        if names:
            rows += [f"{room}:\n", *(f"  {model(name, thing=things.get(name))}" for name in names)]
    write_rows(PARTS / f"ground_{package.name[-2:]}.yaml", rows)
