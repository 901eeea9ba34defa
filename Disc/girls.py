#!/usr/bin/env python3
"""Models the four girls and writes Packages/girls/NAME.glb and NAME_face.png, and what else they can do besides walking
and breathing to Packages/girl_moves. Run it after a change; the results are kept beside the other sources.

It needs rsvg-convert. A girl looks along +z, y is up, and she is about 140 units high.
"""
import math
import subprocess
from pathlib import Path

from modelling import File, Mesh, add, clamp, materials, mix, shade, sub, times
from movements import HEAD, JOINTS, MORE_MOVEMENTS, MOVEMENTS, SIDES

SCALE = 1.4  # all numbers below count for a figure that is 100 units high

GIRLS = {
    "mirel": {"skin": "#eab592", "hair": "#4a2a20", "eyes": "#7a4a22", "lips": "#d64a72", "top": "#ff7fa5",
              "accent": "#fff2f5", "bottom": "#d93f78", "shoes": "#ff7fa5", "style": "long", "wears": "skirt"},
    "tavi": {"skin": "#f8d5bb", "hair": "#f6cf66", "eyes": "#2f8fc0", "lips": "#e8607a", "top": "#3fc9bd",
             "accent": "#ffffff", "bottom": "#4a6fb5", "shoes": "#ff8a4c", "style": "buns", "wears": "shorts"},
    "quila": {"skin": "#96603f", "hair": "#2a2032", "eyes": "#5a3420", "lips": "#b8405a", "top": "#ffc93c",
              "accent": "#ff7a3d", "bottom": "#7b4fa8", "shoes": "#ff7a3d", "style": "cloud", "wears": "leggings"},
    "elowa": {"skin": "#f5ccae", "hair": "#c4512f", "eyes": "#3f9a58", "lips": "#dc5a62", "top": "#9c86f5",
              "accent": "#e9e2ff", "bottom": "#5b49a8", "shoes": "#7ed0a0", "style": "tail", "wears": "dress"},
}

NAMES = list(JOINTS)
BONES = NAMES[1:]  # what the skin hangs on

# ---- The head

RADIUS = 12


def head_shape(direction):
    """Full cheeks above a small chin."""
    x, y, z = direction
    return 1 - 0.1 * clamp(-y - 0.35) - 0.14 * clamp(-y - 0.45) * abs(x) + 0.03 * clamp(z) * clamp(-y * 2)


def on_face_picture(point):
    """The picture of a face shows what lies up to 80 degrees from the tip of the nose; skin goes on beyond its edge."""
    x, y, z = (a / RADIUS for a in sub(point, HEAD))
    away = math.degrees(math.atan2(math.hypot(x, y), z)) / 80
    length = max(math.hypot(x, y), 1e-6)
    return (0.5 + 0.49 * min(away, 1) * x / length, 0.5 - 0.49 * min(away, 1) * y / length)


def paint_face(path, looks):
    """In degrees from the tip of the nose. Brows, lids and mouth are no paint: they move."""
    skin, iris, lash, lid = looks["skin"], looks["eyes"], shade(looks["hair"], 0.45), shade(looks["skin"], 0.6)
    eye = f'''<ellipse cy="1" rx="11.5" ry="12.5" fill="#ffffff"/>
      <ellipse cx="-1" cy="1.5" rx="8" ry="10.3" fill="{shade(iris, 0.55)}"/>
      <ellipse cx="-1" cy="3.5" rx="6.6" ry="7.8" fill="{iris}"/>
      <ellipse cx="-1" cy="6.5" rx="4.4" ry="4" fill="{shade(iris, 1.45)}"/>
      <ellipse cx="-1" cy="1.5" rx="3.6" ry="5" fill="#1c1020"/>
      <ellipse cx="2" cy="-3.6" rx="2.9" ry="3.3" fill="#ffffff"/>
      <circle cx="-4.2" cy="6.3" r="1.5" fill="#ffffff"/>
      <path d="M-12.5 1 C-11 -9 -5 -13.5 1 -13.2 C7 -13 12 -8.5 15.5 -7 C13 -4.5 12 -3.5 11.3 -1 C9 -8 4 -10.2 0 -10
               C-5 -10 -10 -6 -12.5 1Z" fill="{lash}"/>
      <path d="M-7 12.6 C-2 14.6 4 14 8.5 10.5" fill="none" stroke="{lid}" stroke-width="1.1"/>'''
    freckles = "".join(f'<circle cx="{x}" cy="{y}" r="1.1"/>' for side in (-1, 1)
                       for x, y in ((side * 19, 20), (side * 25, 17), (side * 24, 23), (side * 14, 17), (side * 30, 21)))
    drawing = f'''<svg xmlns="http://www.w3.org/2000/svg" viewBox="-81.6 -81.6 163.2 163.2">
      <defs><radialGradient id="blush"><stop offset="0" stop-color="{looks["lips"]}" stop-opacity="0.38"/>
        <stop offset="1" stop-color="{looks["lips"]}" stop-opacity="0"/></radialGradient></defs>
      <rect x="-82" y="-82" width="164" height="164" fill="{skin}"/>
      <ellipse cx="-31" cy="22" rx="13" ry="9" fill="url(#blush)"/>
      <ellipse cx="31" cy="22" rx="13" ry="9" fill="url(#blush)"/>
      <g transform="translate(23 2)">{eye}</g><g transform="translate(-23 2) scale(-1 1)">{eye}</g>
      <g fill="{shade(skin, 0.72)}">{freckles if looks["style"] == "tail" else ""}</g>
      <path d="M-3.5 19 Q0 22 3.5 19" fill="none" stroke="{shade(skin, 0.72)}" stroke-width="1.8" stroke-linecap="round"/>
    </svg>'''
    subprocess.run(["rsvg-convert", "--width=128", "--height=128", "--output", path], input=drawing.encode(), check=True)


def on_head(aside, up, out):
    """A place before the face: degrees from its middle, and how far from the skin."""
    aside, up = math.radians(aside), math.radians(up)
    direction = (math.sin(aside) * math.cos(up), math.sin(up), math.cos(aside) * math.cos(up))
    return add(HEAD, times(direction, RADIUS * head_shape(direction) + out))


def add_lid(mesh, looks, side, x):
    """Rests above the eye, with lashes at its edge."""
    rows = ((42, "skin"), (36, "skin"), (28, "skin"), (21, "skin"), (15, "skin"), (15, "lash"), (13.2, "lash"))
    colours = {"lash": shade(looks["hair"], 0.45), "skin": looks["skin"]}
    for part in ("lash", "skin"):
        mesh.sheet([[(on_head(23 * x + 3.9 * across, up - 0.42 * across * across, 0.28), {f"j_head_eyelid_{side}": 1})
                     for across in range(-4, 5)] for up, of in rows if of == part], colours[part])


def add_brow(mesh, looks, side, x):
    stations = [(on_head(x * aside, up, 0.25), radius, {f"j_head_eyebrow_{side}": 1})
                for aside, up, radius in ((10, 18.5, 0.35), (17, 22, 0.55), (26, 22.5, 0.5), (36, 18.5, 0.25))]
    mesh.tube(stations, shade(looks["hair"], 0.7), 6)


def add_mouth(mesh, looks):
    """Two lips, and the dark between them, which shows when the lower one goes down."""
    lips = looks["lips"]

    def row(height, out, lower):
        """The height counts at the middle; at the corners everything meets."""
        points = []
        for place in range(-5, 6):
            aside = place / 5
            corner = clamp((abs(aside) - 0.2) / 0.8)
            joints = mix("j_head_mouth_lower" if lower else "j_head", "j_head_mouth_cheeks", corner)
            up = -32 + 4.5 * aside * aside + height * (1 - aside * aside)
            points.append((on_head(15 * aside, up, out * (1 - 0.6 * aside * aside)), joints))
        return points

    mesh.sheet([row(0.4, 0.1, False), row(0.1, 0.1, True)], shade(lips, 0.35))
    mesh.sheet([row(4, 0.1, False), row(2.2, 0.6, False), row(0, 0.25, False)], shade(lips, 0.92))
    mesh.sheet([row(0, 0.25, True), row(-2.8, 0.75, True), row(-5.6, 0.1, True)], lips)


# ---- Hair


def shine(colour):
    """A lighter band where light falls on hair."""
    def colour_at(point):
        x, y, z = (a / RADIUS for a in sub(point, HEAD))
        return shade(colour, 1 + 0.45 * clamp(1 - abs(y - 0.72 + 0.1 * x) * 5) * clamp(z + 0.4))
    return colour_at


def add_hair(mesh, looks):
    style, colour, accent = looks["style"], looks["hair"], looks["accent"]

    def cap(direction):
        """Lies on the head above and behind the hairline, and inside it elsewhere. The fringe falls in locks."""
        x, y, z = direction
        parting = {"long": 0.3, "buns": -0.25, "tail": 0.4, "cloud": 0}[style]
        locks = 0.07 * math.cos(9 * math.atan2(x, max(z, 0.05))) if style != "cloud" else 0
        line = 0.57 - 0.38 * abs(x - parting) - 0.6 * clamp(-z + 0.15) + locks
        return 1 + 0.13 * clamp((y - line) * 7, -0.9, 1)

    def at(x, y, z):
        return add(HEAD, (x, y, z))

    mesh.ball(HEAD, (RADIUS,) * 3, "j_head", shine(colour), cap, rows=13, corners=24)
    if style == "cloud":
        def curls(direction):
            x, y, z = direction
            bumps = 0.03 * math.sin(11 * x + 2) * math.sin(12 * y) * math.sin(11 * z + 1)
            return 1 + bumps - 0.5 * clamp(z - 0.25) * clamp(1.2 - y)
        mesh.ball(at(0, 6.5, -4.5), (17.5, 16.5, 15), "j_hair", colour, curls, rows=12, corners=20)
        mesh.rings([(at(0, 6.6 + height, 0), (width, 0, 0), (0, 0.1 * width, width), {"j_head": 1})
                    for height, width in ((1.9, 10.6), (1.4, 12.1), (-1.4, 12.8), (-1.9, 11.8))], accent, corners=18)
    elif style == "long":
        mesh.rings([(at(0, 9, -4), (9, 0, 0), (0, 0, 8), {"j_head": 1}),
                    (at(0, 3, -4.6), (13.4, 0, 0), (0, 0, 8.6), {"j_head": 1}),
                    (at(0, -6, -5.5), (14, 0, 0), (0, 0, 7), mix("j_head", "j_hair", 0.4)),
                    (at(0, -15, -7.5), (13.2, 0, 0), (0, 0, 5.2), {"j_hair": 1}),
                    (at(0, -24, -8), (12.2, 0, 0), (0, 0, 4.2), {"j_hair": 1}),
                    (at(0, -29, -7.2), (9, 0, 0), (0, 0, 2.4), {"j_hair": 1})], shine(colour), 18,
                   lambda angle, ring: 1 + 0.05 * math.cos(6 * angle) * (ring > 2))
        for x in (-1, 1):  # a bow
            mesh.ball(at(9 + 2.7 * x, 10 - 1.2 * x, 6), (2.8, 2.1, 1.4), "j_head", accent, rows=5, corners=8)
        mesh.ball(at(9, 10, 6.8), (1.2, 1.2, 1.2), "j_head", looks["top"], rows=4, corners=6)
    elif style == "buns":
        for x in (-1, 1):
            mesh.ball(at(11 * x, 12, -2), (6.4, 6.2, 6.2), "j_head", shine(colour), rows=8, corners=12)
            mesh.ball(at(8 * x, 8.8, -1.6), (3.9, 3.9, 3.9), "j_head", looks["top"], rows=6, corners=10)
    elif style == "tail":
        mesh.tube([(at(0, 8, -10), 2.8, {"j_head": 1}), (at(0, 10, -14), 4.2, mix("j_head", "j_hair", 0.4)),
                   (at(0, 7, -18.5), 5.6, {"j_hair": 1}), (at(0, 0, -20.5), 6.2, {"j_hair": 1}),
                   (at(0, -8, -20), 5.6, {"j_hair": 1}), (at(0, -15, -18), 4.2, {"j_hair": 1}),
                   (at(0, -21, -15), 2.4, {"j_hair": 1}), (at(0, -25, -12), 0.8, {"j_hair": 1})], shine(colour), 12)
        mesh.ball(at(0, 8.6, -11.8), (3.7, 3.7, 2), "j_head", looks["shoes"], rows=5, corners=10)


# ---- Body and clothes


def skirt_joints(point):
    """The skirt swings with the legs, the more the lower."""
    x, y, _ = point
    if y > 50:
        return mix("j_spine", "j_chest", min((y - 50) / 8, 1))
    low = clamp((46 - y) / 18) * 0.8
    left = clamp(0.5 + x / 12)
    weights = {"j_root": 1 - low, "j_leg_l": low * left, "j_leg_r": low * (1 - left)}
    return {joint: weight for joint, weight in weights.items() if weight > 0}


def trunk_joints(point):
    y = point[1]
    return mix("j_root", "j_spine", clamp((y - 42) / 7)) if y < 50 else mix("j_spine", "j_chest", clamp((y - 50) / 8))


def add_skirt(mesh, colour, hem, length, width, pleats):
    """With a seam of another colour. Its inside is dark."""
    rings = [(46.5, 8.4, 6.4, 0), (43, 10.4, 8, 0), (length + 6, width * 0.88, width * 0.74, 0),
             (length, width, width * 0.84, 0)]

    def wave(angle, ring):
        return 1 + pleats * math.cos(8 * angle) * (ring > 2)

    mesh.lathe(rings, skirt_joints, colour, corners=24, wave=wave)
    y, wide, deep, _ = rings[-1]
    mesh.lathe([(y + 1.7, wide * 0.985, deep * 0.985, 0), (y + 1.5, wide * 1.02, deep * 1.02, 0),
                (y - 0.6, wide * 1.04, deep * 1.04, 0), (y - 0.6, wide * 0.94, deep * 0.94, 0)],
               skirt_joints, hem, corners=24, wave=lambda angle, ring: 1 + pleats * math.cos(8 * angle))


def add_trunk(mesh, looks):
    top, accent, skin = looks["top"], looks["accent"], looks["skin"]
    mesh.lathe([(43.5, 8.6, 6.6, 0), (47, 8, 6.1, 0), (51, 7.7, 5.9, 0), (56, 8.5, 6.7, 0.4), (60, 8.9, 6.6, 0.3),
                (63.5, 8.3, 5.4, 0), (66, 6, 4.3, 0), (67.2, 4.3, 3.7, 0)], trunk_joints, top, corners=18)
    if looks["wears"] in ("shorts", "leggings"):  # a stripe over the chest
        mesh.lathe([(59, 8.6, 6.5, 0.35), (58.8, 9.15, 7, 0.35), (55.6, 8.85, 7.05, 0.4), (55.4, 8.3, 6.5, 0.4)],
                   trunk_joints, accent, corners=18)
    else:
        mesh.lathe([(48.4, 7.7, 5.9, 0), (48.2, 8.5, 6.6, 0), (45.9, 8.9, 6.9, 0), (45.7, 8, 6.2, 0)], trunk_joints,
                   accent, corners=18)
    mesh.lathe([(66.3, 4, 3.4, 0), (67.9, 4.5, 4, 0), (66.6, 5.6, 4.7, 0)], {"j_chest": 1}, accent, corners=14)
    mesh.tube([((0, 64, 0), 3.1, {"j_chest": 1}), ((0, 68.5, 0), 2.8, {"j_neck": 1}), ((0, 74, 0), 3, {"j_head": 1})],
              shade(skin, 0.93))


def add_hips(mesh, colour):
    mesh.lathe([(47, 8.1, 6.2, 0), (43, 9.3, 7.2, 0), (39, 9.4, 7.4, -0.2), (36.5, 7.6, 6, 0)], {"j_root": 1}, colour,
               corners=16)


def add_arm(mesh, looks, side, x):
    arm, elbow, hand = (JOINTS[f"j_{part}_{side}"][1] for part in ("arm", "elbow", "hand"))
    long_sleeve = looks["wears"] == "leggings"
    middle = times(add(arm, elbow), 0.5)
    mesh.tube([(arm, 2.6, {f"j_arm_{side}": 1}), (middle, 2.3, {f"j_arm_{side}": 1}),
               (elbow, 2.1, mix(f"j_arm_{side}", f"j_elbow_{side}", 0.5)), (hand, 1.75, {f"j_elbow_{side}": 1})],
              looks["skin"])
    sleeve = [(add(arm, (-1.5 * x, 0.6, 0)), 3.2, mix("j_chest", f"j_arm_{side}", 0.5)),
              (add(arm, (0.9 * x, -1.3, 0)), 3.6, {f"j_arm_{side}": 1}), (middle, 3.2, {f"j_arm_{side}": 1})]
    if long_sleeve:
        sleeve += [(elbow, 2.9, mix(f"j_arm_{side}", f"j_elbow_{side}", 0.5)),
                   (add(times(elbow, 0.25), times(hand, 0.75)), 2.9, {f"j_elbow_{side}": 1})]
    mesh.tube(sleeve, looks["top"])
    mesh.ball(add(hand, (0.9 * x, -1.4, 0)), (1.9, 3.2, 2.3), f"j_hand_{side}", looks["skin"], rows=6, corners=10)
    mesh.ball(add(hand, (0.1 * x, -0.9, 2.1)), (0.9, 1.8, 0.95), f"j_hand_{side}", looks["skin"], rows=5, corners=6)


def add_leg(mesh, looks, side):
    leg, knee, ankle = (JOINTS[f"j_{part}_{side}"][1] for part in ("leg", "knee", "ankle"))
    thigh, shin = {f"j_leg_{side}": 1}, {f"j_knee_{side}": 1}
    bend = mix(f"j_leg_{side}", f"j_knee_{side}", 0.5)
    covered = looks["wears"] == "leggings"
    mesh.tube([(leg, 3.7, thigh), (add(knee, (0, 9, 0)), 3.4, thigh), (add(knee, (0, 3, 0)), 2.8, thigh), (knee, 2.6, bend),
               (add(knee, (0, -3.5, -0.3)), 2.7, shin), (add(knee, (0, -9, -0.4)), 2.6, shin), (ankle, 1.8, shin)],
              looks["bottom"] if covered else looks["skin"])
    if looks["wears"] == "shorts":
        mesh.tube([(add(leg, (0, y, 0)), radius, thigh) for y, radius in ((0.5, 4.5), (-6, 4.4), (-9, 4.5))],
                  looks["bottom"])
        mesh.tube([(add(leg, (0, -8, 0)), 4.6, thigh), (add(leg, (0, -9.5, 0)), 4.7, thigh)], shade(looks["bottom"], 1.35))
    if looks["wears"] != "dress" and not covered:
        top, wide = (12, 2.85) if looks["wears"] == "skirt" else (4.5, 2.4)
        mesh.tube([(add(ankle, (0, top, -0.3)), wide, shin), (add(ankle, (0, top / 2, -0.2)), 1.2 + wide / 2, shin),
                   (ankle, 2.1, shin)], "#ffffff")

    def shoe(point):
        return "#ffffff" if point[1] < 1.6 else looks["shoes"]

    mesh.ball(add(ankle, (0, -1.2, 1.9)), (3, 2.9, 5.2), f"j_ankle_{side}", shoe,
              lambda d: 1 - 0.3 * clamp(d[1]) * clamp(d[2] + 0.2), rows=8, corners=12)


def model(looks):
    """The body in its vertex colours, and the head with its picture."""
    mesh, head = Mesh(), Mesh(looks["face"])
    head.ball(HEAD, (RADIUS,) * 3, "j_head", "#ffffff", head_shape, rows=13, corners=18, coordinates=on_face_picture)
    for x in (-1, 1):
        mesh.ball(add(HEAD, (11.7 * x, -1.5, -0.5)), (1.5, 2.5, 1.8), "j_head", looks["skin"], rows=5, corners=8)
    mesh.ball(add(HEAD, (0, -2.6, 12)), (1.05, 0.85, 0.9), "j_head", looks["skin"], rows=5, corners=8)
    add_mouth(mesh, looks)
    for side, x in SIDES:
        add_lid(mesh, looks, side, x)
        add_brow(mesh, looks, side, x)
    add_hair(mesh, looks)
    add_trunk(mesh, looks)
    if looks["wears"] in ("skirt", "dress"):
        flares = looks["wears"] == "dress"
        add_skirt(mesh, looks["top"] if flares else looks["bottom"], looks["accent"], 24 if flares else 29,
                  14.5 if flares else 13.5, 0.015 if flares else 0.045)
    add_hips(mesh, looks["bottom"])
    for side, x in SIDES:
        add_arm(mesh, looks, side, x)
        add_leg(mesh, looks, side)
    return mesh, head


# ---- The file


def place(joint):
    """From its parent."""
    parent, position = JOINTS[joint]
    return times(sub(position, JOINTS[parent][1]) if parent else position, SCALE)


def write_movement(file, name, movement, frames, step):
    clock_times = range(0, frames + 1, step)
    poses = [movement(frame / max(frames, 1)) for frame in clock_times]
    clock = file.add([frame / 60 for frame in clock_times], "SCALAR", with_range=True)
    samplers, channels = [], []

    def track(joint, path, rows, kind):
        channels.append({"sampler": len(samplers), "target": {"node": NAMES.index(joint), "path": path}})
        samplers.append({"input": clock, "output": file.add(rows, kind)})

    for joint in NAMES:
        if any(joint in pose.moves for pose in poses):
            moves = [pose.moves.get(joint, (0, 0, 0)) for pose in poses]
            track(joint, "translation", [add(place(joint), times(move, SCALE)) for move in moves], "VEC3")
        if any(joint in pose.turns for pose in poses):
            track(joint, "rotation", [pose.turns.get(joint, (0, 0, 0, 1)) for pose in poses], "VEC4")
    return {"name": name, "samplers": samplers, "channels": channels}


def skeleton():
    nodes = [{"name": joint, "translation": place(joint)} for joint in NAMES]
    for index, joint in enumerate(NAMES):
        parent = JOINTS[joint][0]
        if parent:
            nodes[NAMES.index(parent)].setdefault("children", []).append(index)
    return nodes


def write_girl(name, looks, folder):
    looks = looks | {"face": name + "_face"}
    paint_face(folder / (looks["face"] + ".png"), looks)
    file = File()
    unmoved = [(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, *times(JOINTS[joint][1], -SCALE), 1) for joint in BONES]
    parts = [file.add_mesh(mesh, SCALE, material, BONES) for material, mesh in enumerate(model(looks))]
    file.write(folder / f"{name}.glb", {
        "scene": 0,
        "scenes": [{"nodes": [0, len(NAMES)]}],
        "nodes": skeleton() + [{"name": name, "mesh": 0, "skin": 0}],
        "skins": [{"joints": list(range(1, len(NAMES))), "inverseBindMatrices": file.add(unmoved, "MAT4")}],
        "meshes": [{"name": name, "primitives": parts}],
        "animations": [write_movement(file, segment, *movement) for segment, movement in MOVEMENTS.items()],
    } | materials([looks["face"]]))


def write_shadow(folder):
    """Takes any girl's pose. The ground is dark where it lies inside of these balls."""
    balls = {"j_root": ((0, -44, 0), (11.5, 5, 9)), "j_ankle_l": ((0, -3.5, 1.5), (4, 5, 6.5)),
             "j_ankle_r": ((0, -3.5, 1.5), (4, 5, 6.5))}
    file, nodes, meshes = File(), skeleton(), []
    for joint, (centre, radii) in balls.items():
        mesh = Mesh()
        mesh.ball(centre, radii, joint, "#000000", rows=8, corners=16)
        nodes[NAMES.index(joint)]["mesh"] = len(meshes)
        meshes.append({"primitives": [file.add_mesh(mesh, SCALE, 0)]})
    file.write(folder / "girl_shadow.glb", {"scene": 0, "scenes": [{"nodes": [0]}], "nodes": nodes, "meshes": meshes} |
               materials([]))


def write_more_movements(folder):
    """For all of them: an actor that has no body."""
    file = File()
    file.write(folder / "girl_moves.glb", {
        "scene": 0, "scenes": [{"nodes": [0]}], "nodes": skeleton(),
        "animations": [write_movement(file, name, *movement) for name, movement in (MOVEMENTS | MORE_MOVEMENTS).items()],
    })


if __name__ == "__main__":
    packages = Path(__file__).parent / "Packages"
    for package in ("girls", "girl_moves"):
        (packages / package).mkdir(parents=True, exist_ok=True)
    for girl, looks_ in GIRLS.items():
        write_girl(girl, looks_, packages / "girls")
    write_shadow(packages / "girls")
    write_more_movements(packages / "girl_moves")
