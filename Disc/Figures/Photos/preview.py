#!/usr/bin/python3
"""Shows girls in the game: preview.py OUT.png [GIRL:SEGMENT:DEGREES[:PART+PART]]... [frames=60,70] [camera=x,y,z]
[fov=1.2] [apart=62] [up=0] [goes=1]

It makes a world for them and plays it; the frames stand in a row. At 0 degrees a girl looks at the camera, at 90 to its
right. Parts are worn in place of what she wears at first. With goes she leaves her place when she walks.
A pet, a person or a thing can stand in a girl's place.
"""
import math
import shutil
import subprocess
import sys
import tempfile
from pathlib import Path

DISC = Path(__file__).resolve().parents[2]
sys.path[:0] = [str(DISC / "Figures"), str(DISC)]
from files import build
from Girls.looks import BUILDS, GIRLS, WEARS
from Girls.make import MOVES, draw
from Girls.wardrobe import FEET, HAIR, HAT, LEGS, SKATES, TORSO, WARDROBE
from Girls.whole import tint
from modelling import File, Mesh, materials, read_model, write_model
from Pets.breeds import SIZES
from Photos.game import play, studio
from Screens.nodes import flow
from skeleton import NAMES as JOINTS

FIGURES = DISC / "Packages/figures"
PARTS = {part.name: part for parts in WARDROBE.values() for part in parts}
SLOTS = {part.name: slot for slot, parts in WARDROBE.items() for part in parts}
NAMES = {part.number: part.name for part in PARTS.values()}


def find_movement(who, segment, files):
    """Which of the files has it; they tell the names of their movements."""
    for file, segments in files.items():
        if segment in segments:
            return file
    known = sorted({name for segments in files.values() for name in segments})
    sys.exit(f"{who} has no movement {segment}. There are: {' '.join(known)}")


# ---- Girls


def dressed(girl, parts):
    """What she has on, by the rules of the part table."""
    if unknown := [part for part in parts if part not in PARTS]:
        sys.exit(f"There is no part {', '.join(unknown)}")
    worn = {SLOTS[part]: part for part in [*WEARS[girl].split(), *parts]}
    if PARTS[worn[TORSO]].brings:
        worn[LEGS] = NAMES[PARTS[worn[TORSO]].brings]
    if PARTS[worn[LEGS]].covers and PARTS[worn[FEET]].instead:
        worn[FEET] = NAMES[PARTS[worn[FEET]].instead]
    if SKATES in worn:
        worn.pop(FEET)
    if HAT in worn:
        worn[HAIR] += "_hat"
    return ["head", *worn.values()]


def rewrite(source, target, change):
    """Copies a model with other content: what the change makes of it."""
    content, data = read_model(source)
    change(content)
    write_model(target, content, data)


def fit(girl, part, package):
    """What the game does when she puts it on: her build, and her skin in place of the key colour."""
    name = f"{girl}_{part}"
    if (package / f"{name}.glb").exists():
        return name
    if part == "head":
        for file in (f"{name}.glb", f"t_{girl}_face.png", f"t_{girl}_eye.png"):
            shutil.copy(FIGURES / file, package)
        return name

    def tailor(content):
        count = sum("mesh" not in node for node in content["nodes"])
        content["nodes"][:count] = build(girl, JOINTS[:count])
        skin, *others = content["images"]
        skin["name"] = "t_" + name
        for image in others:
            shutil.copy(FIGURES / image["uri"], package)

    rewrite(FIGURES / f"{part}.glb", package / f"{name}.glb", tailor)
    tint(FIGURES / f"t_{part}.png", package / f"t_{name}.png", GIRLS[girl]["skin"])
    return name


def film(file, segment, package):
    """Only this movement, without variants: all parts of a girl must play the same one."""

    def cut(content):
        content["animations"] = [each for each in content["animations"] if each["name"] == segment]

    name = f"{file}_{segment}"
    rewrite(FIGURES / f"{file}.glb", package / f"{name}.glb", cut)
    return name


def bring_girl(girl, segment, parts, package):
    """Puts her files there, and tells what each of her parts is in the world."""
    own = f"{girl}_moves"
    moves = film(find_movement(girl, segment, {own: MOVES[own]} | MOVES), segment, package)
    plays = {"channelCount": 1, "animData": moves, "startAnimation": segment}
    return [plays | {"meshes": [{"name": fit(girl, part, package)}]} for part in dressed(girl, parts)]


# ---- Whoever and whatever else there is


def bring_model(name, segment, package):
    """Links a model, its pictures and its movements, and tells what it is in the world."""
    models = sorted(path for path in package.parent.glob(f"*/{name}.glb") if not path.is_symlink())
    if not models:
        sys.exit(f"There is no model {name}")
    model = models[-1]  # people dressed for winter lack pictures that they share with themselves
    content, _ = read_model(model)
    files, does = {model, *(model.parent / image["uri"] for image in content.get("images", []))}, {}
    if segment:
        others = sorted(model.parent.glob("*_*s.glb"), key=lambda path: not path.stem.startswith(name + "_"))
        names = {path: [each["name"] for each in read_model(path)[0].get("animations", [])]
                 for path in (model, *others)}
        moves = find_movement(name, segment, names)
        files.add(moves)
        does = {"channelCount": 1, "startAnimation": segment} | ({"animData": moves.stem} if moves != model else {})
    for path in files:
        if not (package / path.name).exists():
            (package / path.name).symlink_to(path)
    return does | {"meshes": [{"name": name}]}


def write_spot(package):
    """A soft shadow to stand on."""
    mesh, size = Mesh("t_spot"), 26
    mesh.quad([(-size, 1.5, size), (size, 1.5, size), (size, 1.5, -size), (-size, 1.5, -size)], "#ffffff")
    file, look = File(), materials(["t_spot"])
    look["materials"][1]["alphaMode"] = "BLEND"
    meshes = [{"primitives": [file.add_mesh(mesh, 1, 1)]}]
    scene = {"scene": 0, "scenes": [{"nodes": [0]}], "nodes": [{"name": "spot", "mesh": 0}], "meshes": meshes}
    file.write(package / "spot.glb", scene | look)
    drawing = """<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64"><defs><radialGradient id="g">
      <stop offset=".2" stop-color="#1a1030" stop-opacity=".6"/><stop offset="1" stop-color="#1a1030" stop-opacity="0"/>
      </radialGradient></defs><ellipse cx="32" cy="32" rx="31" ry="25" fill="url(#g)"/></svg>"""
    draw(package / "t_spot.png", drawing, 64)


# ---- The world


def figure(number, place, request, stepped, package):
    """Its nodes: its shadow, and all that it is made of."""
    who, segment, degrees, *wears = request.split(":")
    parts = wears[0].split("+") if wears else []
    size = BUILDS[who]["height"] if who in GIRLS else SIZES.get(who, 1)
    half = math.radians(float(degrees)) / 2
    placement = {"position": place, "rotation": [0, math.sin(half), 0, math.cos(half)], "scale": [size] * 3}
    if who in GIRLS:
        models = bring_girl(who, segment, parts, package)
    else:
        models = [bring_model(name, segment, package) for name in (who, *parts)]
    nodes = [{"lit": False, "meshes": [{"name": "spot"}]}, *(model | {"stepped": stepped} for model in models)]
    return [
        {"keyword": "prop", "name": f"Figure {number} {i}"} | node | {"placement": placement}
        for i, node in enumerate(nodes)
    ]


def main(out, *arguments):
    options = dict(argument.split("=") for argument in arguments if "=" in argument)
    requests = [argument for argument in arguments if "=" not in argument]
    requests = requests or [f"{girl}:seg_breathe1:0" for girl in GIRLS]
    frames = [int(frame) for frame in options.get("frames", "60").split(",")]
    apart, up = float(options.get("apart", 62)), float(options.get("up", 0))
    with studio("fitting") as (world, package), tempfile.TemporaryDirectory() as folder:
        write_spot(package)
        nodes = []
        for number, request in enumerate(requests):
            place = [(number - (len(requests) - 1) / 2) * apart, up, 0]
            nodes += figure(number, place, request, "goes" in options, package)
        pictures = sorted(path.name for path in package.glob("*.png"))
        (package / "package.yaml").write_text("".join(f"{name}: {{format: rgba8, levels: 3}}\n" for name in pictures))
        world.write_text(f"""lights: 4
sectors:
  - name: World
    atmosphere: {{ambientColour: [84, 68, 92], clearColour: [130, 190, 240]}}
    nodes:
      - keyword: camera
        name: Camera
        fieldOfView: {options.get("fov", "0.75")}
        near: 10
        placement: {{position: [{options.get("camera", "0,95,-330")}]}}
      - keyword: dynamic_light
        name: Key
        kind: directional
        colour: [104, 100, 66]
        placement: {{rotation: [-0.1692, -0.2643, 0, 0.9495]}}
""" + "".join(f"      - {flow(node)}\n" for node in nodes))
        script, before = "", 0
        for frame in frames:
            script += f"frames {frame - before}\nshot f{frame}\n"
            before = frame + 1
        play(world.stem, script, Path(folder))
        subprocess.run(["convert", *(f"{folder}/f{frame}.png" for frame in frames), "+append", out], check=True)


if __name__ == "__main__":
    main(*sys.argv[1:])
