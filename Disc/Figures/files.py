"""Parts of figures and their movements as files."""
from typing import NamedTuple

import numpy as np

from Girls.looks import BUILDS
from modelling import File, Mesh, linear_light, materials, script
from record import footsteps, record, tracks
from skeleton import JOINTS, NAMES, below

SCALE = 1.4
FINEST = 2**13  # steps of a key's numbers: so their ends are zeros, and files half as large when they are packed

# What the game calls joints that have shorter names here.
CALLED = {"j_chest": "j_spine_2_mid", "j_neck": "j_spine_3_neck", "j_head": "j_spine_4_head"}
CALLED |= {f"j_hand_{side}": f"j_arm_{side}4_wrist" for side in "lr"}

CHANGE = script("ChangeSkates", 0)


class Surface(NamedTuple):
    """What is drawn of a piece. All but the corners has a row for each point."""

    points: np.ndarray
    corners: np.ndarray  # three numbers of points for each triangle
    normals: np.ndarray
    light: np.ndarray
    places: np.ndarray  # on the picture
    joints: list  # those that carry it, with their weights


def by_joints(piece, joints):
    """The console draws more at once when triangles with the same joints follow each other."""
    order = list(joints)
    first = np.array([order.index(max(bones, key=bones.get)) for bones in piece.joints])
    return piece._replace(corners=piece.corners[np.argsort(first[piece.corners].min(1), kind="stable")])


def build(girl, names=NAMES, joints=JOINTS):
    """Where the joints of a girl are, and how large."""
    nodes, wishes = [], BUILDS.get(girl, {})
    for joint in names:
        parent, place = joints[joint]
        here = np.array(place, float) - (np.array(joints[parent].place, float) if parent else 0)
        if joint == "j_neck":
            here[1] += wishes.get("neck", 0)
        node = {"name": CALLED.get(joint, joint), "translation": [float(i) * SCALE for i in here]}
        # A joint doesn't take its parent's scale.
        wide = wishes.get("wide", 1)
        if joint.startswith(("j_head", "j_hair")):
            node["scale"] = [wishes.get("head", 1)] * 3
        elif joint.startswith(("j_root", "j_spine", "j_chest", "j_leg", "j_knee", "j_skirt")):
            node["scale"] = [wide, 1, wide]
        nodes.append(node)
    for index, joint in enumerate(names):
        if joints[joint].parent:
            nodes[names.index(joints[joint].parent)].setdefault("children", []).append(index)
    return nodes


def write_limbs(path, limbs, joints=JOINTS):
    """All joints, and a limb at some of them: round from one place to another, so thick."""
    names = below("motion", joints)
    file, nodes, meshes = File(), build(None, names, joints), []
    for joint, (start, end, radius, *_) in limbs.items():
        mesh, here = Mesh(), np.array(joints[joint].place)
        corners = max(6, round(1.5 * radius))
        mesh.tube([(tuple(place - here), radius, {joint: 1}) for place in (start, end)], "#000000", corners)
        nodes[names.index(joint)]["mesh"] = len(meshes)
        meshes.append({"primitives": [file.add_mesh(mesh, SCALE, 0)]})
    file.write(path, {"scene": 0, "scenes": [{"nodes": [0]}], "nodes": nodes, "meshes": meshes} | materials([]))


def primitive(file, pieces, material, bones_of_part):
    """All pieces with the same picture."""
    points, normals, light, places = (
        np.concatenate([getattr(piece, what) for piece in pieces]) for what in ("points", "normals", "light", "places")
    )
    firsts = np.cumsum([0, *(len(piece.points) for piece in pieces)])
    corners = np.concatenate([np.asarray(piece.corners) + first for piece, first in zip(pieces, firsts)])
    bones = [sorted(joints.items(), key=lambda item: -item[1])[:3] for piece in pieces for joints in piece.joints]
    bones = [row + [(bones_of_part[0], 0)] * (4 - len(row)) for row in bones]
    level = linear_light(np.clip(light, 0, 1)[:, None] ** (0.6, 1.0, 0.85))  # shadows are warm
    attributes = {
        "POSITION": file.add([tuple(map(float, p * SCALE)) for p in points], "VEC3", with_range=True),
        "NORMAL": file.add([tuple(map(float, n)) for n in normals], "VEC3"),
        "COLOR_0": file.add([(*(int(v * 65535) for v in row), 65535) for row in level], "VEC4", "H", normalised=True),
        "TEXCOORD_0": file.add([tuple(map(float, p)) for p in places], "VEC2"),
        "JOINTS_0": file.add([[bones_of_part.index(joint) for joint, _ in row] for row in bones], "VEC4", "B"),
        "WEIGHTS_0": file.add([[float(w) / sum(float(v) for _, v in row) for _, w in row] for row in bones], "VEC4"),
    }
    return {
        "attributes": attributes,
        "indices": file.add([int(i) for i in corners.flatten()], "SCALAR", "H"),
        "material": material,
    }


def write(path, girl, groups, joints=JOINTS):
    """A part: groups of pieces by the name of their picture. It has the girl's joints up to the last that it needs,
    since the game copies her pose one by one."""
    used = {joint for pieces in groups.values() for piece in pieces for bones in piece.joints for joint in bones}
    names = below("motion", joints)
    names = names[: 1 + max(names.index(joint) for joint in used)]
    file, bones = File(), names[1:]
    unmoved = [
        (1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, *(-SCALE * float(i) for i in joints[joint].place), 1) for joint in bones
    ]
    primitives = [primitive(file, pieces, 1 + number, bones) for number, pieces in enumerate(groups.values())]
    file.write(
        path,
        {
            "scene": 0,
            "scenes": [{"nodes": [0, len(names)]}],
            "nodes": build(girl, names, joints) + [{"name": path.stem, "mesh": 0, "skin": 0}],
            "skins": [{"joints": list(range(1, len(names))), "inverseBindMatrices": file.add(unmoved, "MAT4")}],
            "meshes": [{"name": path.stem, "primitives": primitives}],
        }
        | materials(list(groups)),
    )


def write_moves(path, movements, scripts, joints=JOINTS, record=record):
    """What happens in a frame is told in an animation's extras. Scripts: the frame and the text, by movement."""
    file, animations, names = File(), [], below("motion", joints)
    for name, (movement, frames, loops) in movements.items():
        poses = record(movement, frames, loops)
        samplers, channels = [], []
        for joint, path_, keys, rows in tracks(poses, joints):
            times = file.add([frame / 60 for frame in keys], "SCALAR", with_range=True)
            values = np.round(rows * (SCALE if path_ == "translation" else 1) * FINEST) / FINEST
            values = file.add([tuple(map(float, row)) for row in values], f"VEC{len(rows[0])}")
            channels.append({"sampler": len(samplers), "target": {"node": names.index(joint), "path": path_}})
            samplers.append({"input": times, "output": values})
        steps = footsteps(poses) if "j_ankle_l" in joints else ()
        volume = 255 if joints is JOINTS else 127  # a girl is heard among the others
        step = script("PlayFootstep", "0x7cf54c05", volume)
        events = [{"frame": frame, "joint": joint, "script": step} for frame, joint in steps]
        if name in scripts:
            frame, more = scripts[name]
            events.append({"frame": frame, "joint": "motion", "script": more})
        more = {"extras": {"events": events}} if events else {}
        animations.append({"name": name, "samplers": samplers, "channels": channels} | more)
    nodes = build(None, names, joints)
    file.write(path, {"scene": 0, "scenes": [{"nodes": [0]}], "nodes": nodes, "animations": animations})


def write_formats(package):
    """How the pictures of parts are packed; what the file says of anything else stays."""
    formats = {"face": "rgba8, levels: 3", "eye": "rgb5a3, levels: 3", "spot": "rgba8", "mask": "ci8-rgb565"}
    formats |= {"iris": "ci8-rgb5a3, levels: 3", "head": "ci8-rgb5a3", "hair": "ci8-rgb5a3"}
    file = package / "package.yaml"
    others = file.read_text().splitlines(True) if file.exists() else []
    lines = [line for line in others if not line.startswith(("i_", "t_"))]
    for path in sorted(package.glob("[it]_*.png")):
        fine = path.stem.startswith("i_") or "_hair_" in path.stem
        kind = "ci8-rgb5a3" if fine else formats.get(path.stem.split("_")[-1], "ci4-rgb5a3")
        lines.append(f"{path.name}: {{format: {kind}}}\n")
    file.write_text("".join(lines))
