"""What shops sell, as it stands in their windows: the real clothes, hair and pets with fewer triangles, their pictures
side by side on one sheet. Only Blender can make them; who needs no more than the outline of a place does without them.
"""
import functools
import subprocess
from pathlib import Path

import numpy as np

try:
    import bpy
except ImportError:
    bpy = None

from modelling import read_model
from shapes import Face

PACKAGES = Path(__file__).resolve().parents[1] / "Packages"
UNDATED = ("-define", "png:exclude-chunks=date,time")  # a picture that is the same remains the same file
SKIN, PORCELAIN = "#ef00ef", "#ffe9dc"  # who wears it there is made of that

# The sheet: large pictures in three rows, then small ones. One place is white, for all that has one colour. Who adds a
# picture does so at the end: what is built already looks for the others where they are.
WIDTH, HEIGHT, LARGE, SMALL = 1024, 512, 128, 64
PATTERNED = (
    "party_dress party_skirt rose_dress rose_skirt sailor kilt tee_rainbow tee_cat "
    "tee_rock tee_star hair_buns hair_mermaid hair_bob_rose hair_curls_fire beagle beagle_head "
    "calico calico_head husky husky_head tee_sun hoodie_sea hoodie_plum"
).split()
OTHERS = (
    "shoes_red boots ballerinas hightops beret sunhat cap shorts "
    "skates_pink skates_sea skates_gold skates_comet beagle_iris calico_iris husky_iris white "
    "shoes_pink shoes_orange shoes_mint"
).split()
CELLS = {name: (i % 8 * LARGE, i // 8 * LARGE, LARGE) for i, name in enumerate(PATTERNED)}
CELLS |= {name: (i % 16 * SMALL, 3 * LARGE + i // 16 * SMALL, SMALL) for i, name in enumerate(OTHERS)}


def on_sheet(name, places):
    """A little within, where no neighbour shines in."""
    left, top, size = CELLS[name]
    return (np.array((left, top)) + 1 + np.clip(places, 0, 1) * (size - 2)) / (WIDTH, HEIGHT)


def home(name):
    return next(path for path in (PACKAGES / "figures", PACKAGES / "pets") if (path / name).exists()) / name


def draw(path):
    parts = []
    for name, (left, top, size) in CELLS.items():
        if name != "white":
            own = ["-fuzz", "22%", "-fill", PORCELAIN, "-opaque", SKIN, "-filter", "box", "-resize", f"{size}x{size}!"]
            parts += ["(", home(f"t_{name}.png"), *own, ")", "-geometry", f"+{left}+{top}", "-composite"]
    sheet = ["convert", "-size", f"{WIDTH}x{HEIGHT}", "xc:white", *parts, *UNDATED]
    subprocess.run([*sheet, f"png24:{path}"], check=True)


def is_skin(name, places):
    picture = bpy.data.images.load(str(home(f"t_{name}.png")), check_existing=True)
    wide, high = picture.size
    colours = np.array(picture.pixels[:]).reshape(high, wide, 4)
    x, y = (np.clip(places * (wide, high), 0, (wide - 1, high - 1)).astype(int)).T
    return (np.abs(colours[high - 1 - y, x, :3] - [int(SKIN[i : i + 2], 16) / 255 for i in (1, 3, 5)]) < 0.02).all(1)


def read(name, worn):
    """Points, triangles, and where their corners are on the sheet. What nobody wears has no skin."""
    content, data = read_model(home(f"{name}.glb"))

    def rows(number, kind, width):
        view = content["bufferViews"][content["accessors"][number]["bufferView"]]
        start = view["byteOffset"]
        return np.frombuffer(data[start : start + view["byteLength"]], kind).reshape(-1, width)

    points, places, corners, count = [], [], [], 0
    for part in content["meshes"][0]["primitives"]:
        picture = content["materials"][part["material"]]["name"].removeprefix("t_")
        points.append(rows(part["attributes"]["POSITION"], "<f4", 3))
        seen, own = rows(part["attributes"]["TEXCOORD_0"], "<f4", 2), rows(part["indices"], "<u2", 3).astype(int)
        places.append(on_sheet(picture, seen))
        corners.append((own if worn else own[~is_skin(picture, seen)[own[:, 0]]]) + count)
        count += len(points[-1])
    points, places, corners = map(np.concatenate, (points, places, corners))
    points, same = np.unique(points.round(3), axis=0, return_inverse=True)
    joined = same.ravel()[corners]
    whole = (np.diff(np.sort(joined, 1), axis=1) > 0).all(1)
    return points, joined[whole], places[corners[whole]]


@functools.cache
def model(name, triangles, worn):
    """Each triangle's points, normals and places on the sheet."""
    points, corners, places = read(name, worn)
    data = bpy.data.meshes.new(name)
    data.from_pydata(points.tolist(), [], corners.tolist())
    data.uv_layers.new().data.foreach_set("uv", places.ravel())
    body = bpy.data.objects.new(name, data)
    bpy.context.collection.objects.link(body)
    fewer = body.modifiers.new("fewer", "DECIMATE")
    fewer.ratio = triangles / len(corners)
    result = body.evaluated_get(bpy.context.evaluated_depsgraph_get()).to_mesh()
    result.calc_loop_triangles()

    def up(v):
        return (v[0], -v[2], v[1])

    found = [
        (
            [up(result.vertices[i].co) for i in part.vertices],
            [up(result.vertices[i].normal) for i in part.vertices],
            [tuple(result.uv_layers[0].data[i].uv) for i in part.loops],
        )
        for part in result.loop_triangles
    ]
    bpy.data.objects.remove(body)
    return found


def ware(s, name, triangles, worn=True):
    """It looks towards -y."""
    for points, normals, places in model(name, triangles, worn) if bpy else ():
        points, normals = [s.point(p) for p in points], [s.turn(n) for n in normals]
        s.faces.append(Face(points, normals, "#ffffff", "wares", places, 0.2, s.part))


def within(s, first):
    """What has one colour takes it from the sheet, too: no snow falls on that."""
    white = tuple(on_sheet("white", (0.5, 0.5)))
    for face in s.faces[first:]:
        if not face.texture:
            face.texture, face.places = "wares", [white] * len(face.points)
