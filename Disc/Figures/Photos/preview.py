#!/usr/bin/python3
"""Shows girls in the game: preview.py OUT.png [GIRL:SEGMENT:DEGREES[:PART+PART]]... [frames=60,70] [camera=x,y,z] [fov=1.2]
[apart=62] [up=0] [goes=1]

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
from files import build, write_formats  # noqa: E402
from Girls.deeds import DEEDS  # noqa: E402
from Girls.looks import BUILDS, GIRLS, WEARS  # noqa: E402
from Girls.wardrobe import FEET, HAIR, HAT, LEGS, SKATES, TORSO, WARDROBE  # noqa: E402
from Girls.whole import tint  # noqa: E402
from modelling import File, Mesh, materials, read_model, write_model  # noqa: E402
from Pets.breeds import SIZES  # noqa: E402
from Photos.game import play  # noqa: E402
from skeleton import NAMES as JOINTS  # noqa: E402

FIGURES, FITTING = DISC / "Packages/figures", DISC / "Packages/fitting"
WORLD = DISC / "Worlds/fitting.yaml"
MOVES = {"seg_pose": "m_character_g_pose_animations_gc", "seg_iceskate": "m_character_g_icesk8_animations"} | dict.fromkeys(DEEDS, "deeds")
PARTS = {part.name: part for parts in WARDROBE.values() for part in parts}
SLOTS = {part.name: slot for slot, parts in WARDROBE.items() for part in parts}
NAMES = {part.number: part.name for part in PARTS.values()}


def dressed(girl, parts):
    """What she has on, by the rules of the part table."""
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


def fit(girl, part):
    """What the game does when she puts it on: her build, and her skin in place of the key colour."""
    name = f"{girl}_{part}"
    if part == "head":
        for file in [f"{name}.glb", f"t_{girl}_face.png", f"t_{girl}_eye.png"]:
            shutil.copy(FIGURES / file, FITTING)
        return

    def tailor(content):
        count = sum("mesh" not in node for node in content["nodes"])
        content["nodes"][:count] = build(girl, JOINTS[:count])
        content["images"][0]["name"] = "t_" + name

    rewrite(FIGURES / f"{part}.glb", FITTING / f"{name}.glb", tailor)
    tint(FIGURES / f"t_{part}.png", FITTING / f"t_{name}.png", GIRLS[girl]["skin"])


def film(moves, segments):
    """Only these, each without variants: all parts of a girl must play the same one."""

    def cut(content):
        content["animations"] = [each for each in content["animations"] if each["name"] in segments]
        for each in content["animations"]:
            each["name"] += "_shown"

    rewrite(FIGURES / f"{moves}.glb", FITTING / f"{moves}.glb", cut)


def bring(stage, name, segment):
    """Links a model, its pictures and its movements; tells what of them the world must know."""
    models = sorted(path for path in stage.parent.glob(f"*/{name}.glb") if not path.is_symlink())
    model = models[-1]  # people dressed for winter lack pictures that they share with themselves
    others = sorted(model.parent.glob("*_*s.glb"), key=lambda path: not path.stem.startswith(name + "_"))
    segments = {
        path: [animation["name"] for animation in read_model(path)[0].get("animations", [])] for path in (model, *others)
    }
    moves = next(path for path in segments if not segment or segment in segments[path])
    for path in {model, moves, *(model.parent / image["uri"] for image in read_model(model)[0].get("images", []))}:
        if not (stage / path.name).exists():
            (stage / path.name).symlink_to(f"../{path.parent.name}/{path.name}")
    data = f"animData: {moves.stem}, " if moves != model else ""
    return f"channelCount: 1, {data}startAnimation: {segment}, " if segment else ""


def write_spot(package):
    """A soft shadow to stand on."""
    mesh, size = Mesh("t_spot"), 26
    mesh.quad([(-size, 1.5, size), (size, 1.5, size), (size, 1.5, -size), (-size, 1.5, -size)], "#ffffff")
    file, look = File(), materials(["t_spot"])
    look["materials"][1]["alphaMode"] = "BLEND"
    file.write(
        package / "spot.glb",
        {
            "scene": 0,
            "scenes": [{"nodes": [0]}],
            "nodes": [{"name": "spot", "mesh": 0}],
            "meshes": [{"primitives": [file.add_mesh(mesh, 1, 1)]}],
        }
        | look,
    )
    drawing = """<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64"><defs><radialGradient id="g">
      <stop offset=".2" stop-color="#1a1030" stop-opacity=".6"/><stop offset="1" stop-color="#1a1030" stop-opacity="0"/></radialGradient></defs>
      <ellipse cx="32" cy="32" rx="31" ry="25" fill="url(#g)"/></svg>"""
    subprocess.run(
        ["rsvg-convert", "--width=64", "--output", package / "t_spot.png"], input=drawing.encode(), check=True
    )


def main(out, *arguments):
    options = dict(argument.split("=") for argument in arguments if "=" in argument)
    girls = [argument.split(":") for argument in arguments if "=" not in argument]
    girls = girls or [[girl, "seg_breathe1", "0"] for girl in GIRLS]
    frames = [int(frame) for frame in options.get("frames", "60").split(",")]
    camera = options.get("camera", "0,95,-330")
    apart = float(options.get("apart", 62))
    goes = "stepped: yes, " if "goes" in options else ""
    shutil.rmtree(FITTING, ignore_errors=True)
    FITTING.mkdir()
    nodes, fitted, played = [], set(), set()
    for number, (girl, segment, degrees, *wears) in enumerate(girls):
        size = BUILDS[girl]["height"] if girl in GIRLS else SIZES.get(girl, 1)
        half = math.radians(float(degrees)) / 2
        place = f"{{position: [{(number - (len(girls) - 1) / 2) * apart:.1f}, {options.get('up', 0)}, 0], rotation: [0, {math.sin(half):.4f}, 0, {math.cos(half):.4f}], scale: [{size}, {size}, {size}]}}"
        nodes.append(
            f"      - {{keyword: prop, name: Shadow {number}, lit: no, meshes: [{{name: spot}}], placement: {place}}}"
        )
        if girl not in GIRLS:  # any other model, and what it wears
            for part in [girl, *(wears[0].split("+") if wears else [])]:
                nodes.append(
                    f"      - {{keyword: prop, name: {part} {number}, {bring(FITTING, part, segment)}{goes if segment else ''}"
                    f"meshes: [{{name: {part}}}], placement: {place}}}"
                )
            continue
        moves = next((name for start, name in MOVES.items() if segment.startswith(start)), "figure_moves")
        played.add(moves)
        for part in dressed(girl, wears[0].split("+") if wears else []):
            if (girl, part) not in fitted:
                fit(girl, part)
                fitted.add((girl, part))
            nodes.append(
                f"      - {{keyword: prop, name: {girl} {part} {number}, channelCount: 1, animData: {moves}, startAnimation: {segment}_shown, {goes}"
                f"meshes: [{{name: {girl}_{part}}}], placement: {place}}}"
            )
    WORLD.write_text(
        f"""lights: 4
sectors:
  - name: World
    atmosphere: {{ambientColour: [84, 80, 92], clearColour: [130, 190, 240]}}
    nodes:
      - {{keyword: camera, name: Camera, fieldOfView: {options.get("fov", "0.75")}, near: 10, placement: {{position: [{camera}]}}}}
      - {{keyword: dynamic_light, name: Sun, kind: 1, colour: [92, 84, 70], placement: {{rotation: [0.36, 0.22, 0, 0.9]}}}}
      - {{keyword: dynamic_light, name: Fill, kind: 1, colour: [26, 30, 44], placement: {{rotation: [0.1, -0.6, 0, 0.79]}}}}
"""
        + "\n".join(nodes)
        + "\n"
    )
    write_spot(FITTING)
    for moves in played:
        film(moves, [segment for _, segment, *_ in girls])
    write_formats(FITTING)
    folder = Path(tempfile.mkdtemp())
    script, before = "", 0
    for frame in frames:
        script += f"frames {frame - before}\nshot f{frame}\n"
        before = frame + 1
    try:
        play("fitting", script, folder)
    finally:
        shutil.rmtree(FITTING)
        WORLD.unlink()
    subprocess.run(["convert", *(folder / f"f{frame}.png" for frame in frames), "+append", out], check=True)


if __name__ == "__main__":
    main(*sys.argv[1:])
