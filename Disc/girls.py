#!/usr/bin/env python3
"""Models the four girls and their movements, and writes Packages/girls/NAME.glb for each.

Run it after a change; the results are kept beside the other sources. A girl looks along +z, y is up, and she is about 140
units high. Every shape is a row of rings, each of which hangs on one to three joints.
"""
import json
import math
import struct
from pathlib import Path

SCALE = 1.4  # all numbers below count for a figure that is 100 units high

GIRLS = {
    "mirel": {"skin": "#e8b48f", "dress": "#ff6f91", "hair": "#3a1f1a", "style": "long"},
    "tavi": {"skin": "#f6d2b8", "dress": "#4fd1c5", "hair": "#f4c95d", "style": "buns"},
    "quila": {"skin": "#8a5a3c", "dress": "#ffd166", "hair": "#1d1a2b", "style": "cloud"},
    "elowa": {"skin": "#f2c6a5", "dress": "#9f8cff", "hair": "#b5482e", "style": "tail"},
}
EYES, MOUTH, SHOES = "#2b1a2e", "#b3365b", "#fff4e6"

# Each joint with its parent and its place.
JOINTS = {
    "motion": (None, (0, 0, 0)),
    "j_root": ("motion", (0, 44, 0)),
    "j_spine": ("j_root", (0, 50, 0)),
    "j_chest": ("j_spine", (0, 58, 0)),
    "j_neck": ("j_chest", (0, 69, 0)),
    "j_head": ("j_neck", (0, 73, 0)),
    "j_hair": ("j_head", (0, 88, -9)),
}
for side, x in (("l", 1), ("r", -1)):
    JOINTS |= {
        f"j_arm_{side}": ("j_chest", (8 * x, 63, 0)),
        f"j_elbow_{side}": (f"j_arm_{side}", (14.5 * x, 54, 0)),
        f"j_hand_{side}": (f"j_elbow_{side}", (20.5 * x, 46, 0)),
        f"j_leg_{side}": ("j_root", (4.5 * x, 42, 0)),
        f"j_knee_{side}": (f"j_leg_{side}", (4.5 * x, 22.5, 0)),
        f"j_ankle_{side}": (f"j_knee_{side}", (4.5 * x, 3.5, 0)),
    }
NAMES = list(JOINTS)
BONES = NAMES[1:]  # what the skin hangs on


# ---- Vectors and quaternions


def add(a, b):
    return tuple(i + j for i, j in zip(a, b))


def sub(a, b):
    return tuple(i - j for i, j in zip(a, b))


def times(a, factor):
    return tuple(i * factor for i in a)


def cross(a, b):
    return (a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0])


def dot(a, b):
    return sum(i * j for i, j in zip(a, b))


def unit(a):
    length = math.sqrt(dot(a, a))
    return times(a, 1 / length) if length else (0, 1, 0)


def turn(x=0, y=0, z=0):
    """Degrees about each axis, first about x, then y, then z."""
    result = (0, 0, 0, 1)
    for axis, angle in enumerate((x, y, z)):
        half = math.radians(angle) / 2
        other = [0, 0, 0, math.cos(half)]
        other[axis] = math.sin(half)
        (ax, ay, az, aw), (bx, by, bz, bw) = other, result
        result = (aw * bx + ax * bw + ay * bz - az * by, aw * by - ax * bz + ay * bw + az * bx,
                  aw * bz + ax * by - ay * bx + az * bw, aw * bw - ax * bx - ay * by - az * bz)
    return result


# ---- Shapes


def angles(corners=12):
    return [2 * math.pi * corner / corners for corner in range(corners)]


class Mesh:
    def __init__(self):
        self.positions, self.colours, self.bones, self.triangles = [], [], [], []

    def skin(self, rings, colour):
        """Stretches a skin over rings of points, each point with the joints it hangs on and their weights."""
        first, corners = len(self.positions), len(rings[0])
        for point, joints in (place for ring in rings for place in ring):
            self.positions.append(point)
            self.colours.append(colour)
            self.bones.append(joints)
        triangles = []
        for a in range(first, first + (len(rings) - 1) * corners):
            b = a + 1 if (a - first) % corners < corners - 1 else a + 1 - corners
            triangles += [(a, b, a + corners), (b, b + corners, a + corners)]
        volume = sum(dot(self.positions[a], cross(self.positions[b], self.positions[c])) for a, b, c in triangles)
        self.triangles += triangles if volume > 0 else [(a, c, b) for a, b, c in triangles]

    def rings(self, rings, colour):
        """Each ring: centre, two half axes, and its joints or what tells them for a point. The ends are closed."""
        nothing = (0, 0, 0)
        ends = (rings[0][0], nothing, nothing, rings[0][3]), (rings[-1][0], nothing, nothing, rings[-1][3])
        skin = []
        for centre, across, along, joints in (ends[0], *rings, ends[1]):
            points = [add(centre, add(times(across, math.cos(angle)), times(along, math.sin(angle)))) for angle in angles()]
            skin.append([(point, joints(point) if callable(joints) else joints) for point in points])
        self.skin(skin, colour)

    def ball(self, centre, radii, joint, colour, shape=lambda direction: 1, rows=9, corners=12):
        """The shape makes the ball thicker or thinner in a direction."""
        skin = []
        for row in range(rows + 1):
            height = math.pi * row / rows
            directions = [(math.sin(height) * math.cos(angle), math.cos(height), math.sin(height) * math.sin(angle))
                          for angle in angles(corners)]
            skin.append([(add(centre, tuple(d * r * shape(direction) for d, r in zip(direction, radii))), {joint: 1})
                         for direction in directions])
        self.skin(skin, colour)

    def tube(self, stations, colour):
        """Round along its stations, each a point with a radius and its joints, and with round ends."""
        rings, last = [], len(stations) - 1
        for i, (point, radius, joints) in enumerate(stations):
            direction = unit(sub(stations[min(i + 1, last)][0], stations[max(i - 1, 0)][0]))
            across = unit(cross(direction, (0, 0, 1)))
            along = cross(direction, across)
            profile = {0: ((-0.95, 0.3), (-0.6, 0.8), (0, 1)), last: ((0, 1), (0.6, 0.8), (0.95, 0.3))}
            for shift, width in profile.get(i, ((0, 1),)):
                rings.append((add(point, times(direction, shift * radius)), times(across, radius * width),
                              times(along, radius * width), joints))
        self.rings(rings, colour)

    def normals(self):
        """Smooth ones: points in one place share what lies around them."""
        sums = {}
        for triangle in self.triangles:
            a, b, c = (self.positions[corner] for corner in triangle)
            normal = cross(sub(b, a), sub(c, a))
            for point in (a, b, c):
                sums[key(point)] = add(sums.get(key(point), (0, 0, 0)), normal)
        return [unit(sums.get(key(point), (0, 1, 0))) for point in self.positions]


def key(point):
    return tuple(round(i, 3) for i in point)


# ---- A girl


def mix(a, b, part):
    return {a: 1 - part, b: part} if 0 < part < 1 else {b if part else a: 1}


def on_face(x, y, out=0.0):
    """A point on the front of the head, or so far before it."""
    return (x, y, math.sqrt(11.5**2 - x * x - (y - 83) ** 2) + out)


def dress_joints(point):
    """The skirt swings with the legs, the more the lower."""
    x, y, _ = point
    if y > 50:
        return mix("j_spine", "j_chest", min((y - 50) / 8, 1))
    low = min(max((46 - y) / 18, 0), 1) * 0.85
    left = min(max(0.5 + x / 12, 0), 1)
    weights = {"j_root": 1 - low, "j_leg_l": low * left, "j_leg_r": low * (1 - left)}
    return {joint: weight for joint, weight in weights.items() if weight > 0}


def add_hair(mesh, style, colour):
    def cap(direction):
        """Lies on the head above and behind the hairline, and inside it elsewhere."""
        x, y, z = direction
        over_line = y * 0.8 - z * 0.75 + 0.12 + 0.25 * x
        return 1 + 0.14 * min(max(over_line * 6, -0.6), 1)

    mesh.ball((0, 83, 0), (11.5, 11.5, 11.5), "j_head", colour, cap, rows=13, corners=22)
    if style == "cloud":
        mesh.ball((0, 88, -3), (17.5, 17, 15), "j_hair", colour, lambda d: 1 - 0.45 * max(d[2] - 0.35, 0) * (d[1] < 0.3))
    elif style == "long":
        mesh.rings([((0, 92, -5), (9, 0, 0), (0, 0, 7), {"j_head": 1}), ((0, 84, -6), (13, 0, 0), (0, 0, 8), {"j_head": 1}),
                    ((0, 74, -7), (13.5, 0, 0), (0, 0, 6), mix("j_head", "j_hair", 0.5)),
                    ((0, 64, -8.5), (14, 0, 0), (0, 0, 4.5), {"j_hair": 1}),
                    ((0, 57, -9), (13, 0, 0), (0, 0, 2.5), {"j_hair": 1})], colour)
    elif style == "buns":
        for x in (-13, 13):
            mesh.ball((x, 95, -1), (6.5, 6.5, 6.5), "j_head", colour)
    elif style == "tail":
        mesh.tube([((3, 95, -9), 3, {"j_head": 1}), ((10, 94, -15), 5.5, mix("j_head", "j_hair", 0.5)),
                   ((16, 84, -17), 6, {"j_hair": 1}), ((18, 72, -16), 4.5, {"j_hair": 1}),
                   ((17, 62, -14), 2, {"j_hair": 1})], colour)


def model(looks):
    mesh = Mesh()
    skin, dress = looks["skin"], looks["dress"]
    mesh.rings([((0, y, 0), (width, 0, 0), (0, 0, depth), dress_joints) for y, width, depth in
                ((21, 16.5, 12.5), (19, 18, 14), (24, 16.6, 12.6), (31, 14.4, 10.6), (38, 12.4, 9), (45, 10.4, 7.6),
                 (51, 9.2, 6.8), (57, 9.2, 6.6), (62, 9, 6), (65.5, 7.4, 4.6), (67, 4.5, 3.5))], dress)
    mesh.tube([((0, 63, 0), 3.2, {"j_chest": 1}), ((0, 70, 0), 3, {"j_neck": 1}), ((0, 76, 0), 3, {"j_head": 1})], skin)
    mesh.ball((0, 83, 0), (11.5, 11.5, 11.5), "j_head", skin, rows=12)
    add_hair(mesh, looks["style"], looks["hair"])

    for side, x in (("l", 1), ("r", -1)):
        arm, elbow, hand = (JOINTS[f"j_{part}_{side}"][1] for part in ("arm", "elbow", "hand"))
        mesh.tube([(arm, 2.9, {f"j_arm_{side}": 1}), (times(add(arm, elbow), 0.5), 2.6, {f"j_arm_{side}": 1}),
                   (elbow, 2.4, mix(f"j_arm_{side}", f"j_elbow_{side}", 0.5)), (hand, 2.2, {f"j_elbow_{side}": 1})], skin)
        mesh.ball(add(hand, (0.8 * x, -1, 0)), (2.9, 3.2, 2.7), f"j_hand_{side}", skin, rows=5, corners=8)
        mesh.ball(add(arm, (-0.4 * x, -0.4, 0)), (4, 3.6, 3.8), f"j_arm_{side}", dress, rows=5, corners=10)

        leg, knee, ankle = (JOINTS[f"j_{part}_{side}"][1] for part in ("leg", "knee", "ankle"))
        mesh.tube([(leg, 2.9, {f"j_leg_{side}": 1}), (add(knee, (0, 4, 0)), 2.8, {f"j_leg_{side}": 1}),
                   (knee, 2.7, mix(f"j_leg_{side}", f"j_knee_{side}", 0.5)), (add(knee, (0, -4, 0)), 2.6, {f"j_knee_{side}": 1}),
                   (ankle, 2.3, {f"j_knee_{side}": 1})], skin)
        mesh.ball(add(ankle, (0, -1, 1.6)), (3.2, 2.6, 5), f"j_ankle_{side}", SHOES, rows=5, corners=10)

        mesh.ball(on_face(4 * x, 82, -0.1), (1.6, 2.1, 0.8), "j_head", EYES, rows=5, corners=8)
    smile = [(x, 75.2 + 0.16 * x * x) for x in (-3.4, -1.8, 0, 1.8, 3.4)]
    mesh.tube([(on_face(x, y), 0.7, {"j_head": 1}) for x, y in smile], MOUTH)
    return mesh


# ---- Movements. Each tells for a part of its time, from 0 to 1, how the joints are turned and where the root is.


def leg(side, hip, foot, pitch):
    """Turns hip and knee so that the ankle comes to a place before (z) and below (y) the hip."""
    thigh, shin = 19.5, 19
    y, z = foot[0] - hip, foot[1]
    length = min(math.hypot(y, z), thigh + shin - 0.05)
    lean = math.degrees(math.atan2(z, -y))
    at_hip = math.degrees(math.acos((thigh**2 + length**2 - shin**2) / (2 * thigh * length)))
    at_knee = 180 - math.degrees(math.acos((thigh**2 + shin**2 - length**2) / (2 * thigh * shin)))
    up = -(lean + at_hip)
    return {f"j_leg_{side}": turn(up), f"j_knee_{side}": turn(at_knee), f"j_ankle_{side}": turn(pitch - up - at_knee)}


def stride(part, reach, ground, lift):
    """Height, place and pitch of an ankle: on the ground it goes back with it, then it swings forward."""
    part %= 1
    if part < ground:
        way = part / ground
        heel = max(way - 0.6, 0) / 0.4  # lifts before the toes do
        return (3.5 + 3.5 * heel**2, reach * (1 - 2 * way)), 30 * heel**2 - 12 * max(1 - way * 6, 0)
    way = (part - ground) / (1 - ground)
    smooth = way * way * (3 - 2 * way)
    return ((3.5 + 3.5 * (1 - way) ** 2 + lift * math.sin(math.pi * way), reach * (2 * smooth - 1)),
            30 * (1 - way) ** 2 - 12 * way**2 + 25 * math.sin(math.pi * way))


def gait(part, reach, ground, lift, bounce, low, lean, swing, elbow):
    wave = math.sin(2 * math.pi * part)
    beat = math.cos(4 * math.pi * part)
    hip = 42 - low - bounce * beat
    pose = {}
    for side, shift in (("l", 0), ("r", 0.5)):
        (y, z), pitch = stride(part + shift, reach, ground, lift)
        pose |= leg(side, hip, (y, z), pitch)
    pose["j_spine"] = turn(lean, -5 * math.cos(2 * math.pi * part))
    pose["j_chest"] = turn(lean / 2, -5 * math.cos(2 * math.pi * part), 2 * wave)
    pose["j_neck"] = turn(-lean, 6 * math.cos(2 * math.pi * part))
    pose["j_head"] = turn(-lean / 2, 4 * math.cos(2 * math.pi * part), -2 * wave)
    pose["j_hair"] = turn(6 * beat - lean)
    for side, x in (("l", 1), ("r", -1)):
        forward = -x * math.cos(2 * math.pi * part)
        pose[f"j_arm_{side}"] = turn(-swing * forward, 0, -14 * x)
        pose[f"j_elbow_{side}"] = turn(-elbow - 0.3 * swing * (forward + 1), 0, 0)
    return pose, (0, -low - bounce * beat, 0)


def walk(part):
    return gait(part, reach=16, ground=0.6, lift=5, bounce=0.9, low=2.6, lean=2, swing=24, elbow=12)


def jog(part):
    return gait(part, reach=16, ground=0.38, lift=9, bounce=-2.2, low=2.4, lean=7, swing=38, elbow=75)


def breathe(part):
    wave = math.sin(2 * math.pi * part)
    slow = math.sin(2 * math.pi * part + 0.8)
    pose = {"j_spine": turn(0.8 * wave), "j_chest": turn(-2 * wave), "j_neck": turn(1.2 * wave, 3 * slow),
            "j_head": turn(0.8 * slow, 4 * slow, 1.5 * slow), "j_hair": turn(1.5 * slow)}
    for side, x in (("l", 1), ("r", -1)):
        pose |= leg(side, 42 - 0.5 - 0.25 * wave, (3.5, 0), 0)
        pose[f"j_arm_{side}"] = turn(2 * slow, 0, (-12 + 2.5 * wave) * x)
        pose[f"j_elbow_{side}"] = turn(-10 - 2 * slow, 0, 0)
    return pose, (0, -0.5 - 0.25 * wave, 0)


# Name: the movement, its frames (60 a second), how many lie between two keys, and how far it goes.
MOVEMENTS = {
    "seg_breathe1": (breathe, 150, 10, 0),
    "seg_walk1": (walk, 54, 3, 2 * 16 / 0.6),
    "seg_jog1": (jog, 36, 2, 2 * 16 / 0.38),
}


# ---- The file


class File:
    """glTF 2.0, with everything in one binary file."""

    def __init__(self):
        self.data, self.views, self.accessors = bytearray(), [], []

    def add(self, rows, kind, code="f", normalised=False, with_range=False):
        width = {"SCALAR": 1, "VEC2": 2, "VEC3": 3, "VEC4": 4, "MAT4": 16}[kind]
        self.data += bytes(-len(self.data) % 4)
        start = len(self.data)
        for row in rows:
            self.data += struct.pack(f"<{width}{code}", *(row if width > 1 else (row,)))
        self.views.append({"buffer": 0, "byteOffset": start, "byteLength": len(self.data) - start})
        accessor = {"bufferView": len(self.views) - 1, "componentType": {"f": 5126, "B": 5121, "H": 5123}[code],
                    "count": len(rows), "type": kind}
        if normalised:
            accessor["normalized"] = True
        if with_range:
            columns = list(zip(*rows)) if width > 1 else [rows]
            accessor |= {"min": [min(column) for column in columns], "max": [max(column) for column in columns]}
        self.accessors.append(accessor)
        return len(self.accessors) - 1

    def write(self, path, content):
        content |= {"asset": {"version": "2.0"}, "buffers": [{"byteLength": len(self.data)}],
                    "bufferViews": self.views, "accessors": self.accessors}
        text = json.dumps(content, separators=(",", ":")).encode()
        text += b" " * (-len(text) % 4)
        data = self.data + bytes(-len(self.data) % 4)
        path.write_bytes(struct.pack("<4sII", b"glTF", 2, 28 + len(text) + len(data)) +
                         struct.pack("<I4s", len(text), b"JSON") + text + struct.pack("<I4s", len(data), b"BIN\0") + data)


def place(joint):
    """From its parent."""
    parent, position = JOINTS[joint]
    return times(sub(position, JOINTS[parent][1]) if parent else position, SCALE)


def colour(text):
    """The format counts light, not what the eye makes of it."""
    parts = [int(text[i:i + 2], 16) / 255 for i in (1, 3, 5)]
    light = [part / 12.92 if part <= 0.04045 else ((part + 0.055) / 1.055) ** 2.4 for part in parts]
    return [round(part * 65535) for part in light] + [65535]


def write_skin(file, mesh):
    def strongest(joints):
        found = sorted(joints.items(), key=lambda item: -item[1])[:3]
        return found + [(BONES[0], 0)] * (4 - len(found))

    bones = [strongest(joints) for joints in mesh.bones]
    total = [sum(weight for _, weight in bone) for bone in bones]
    attributes = {
        "POSITION": file.add([times(point, SCALE) for point in mesh.positions], "VEC3", with_range=True),
        "NORMAL": file.add(mesh.normals(), "VEC3"),
        "COLOR_0": file.add([colour(text) for text in mesh.colours], "VEC4", "H", normalised=True),
        "JOINTS_0": file.add([[BONES.index(joint) for joint, _ in bone] for bone in bones], "VEC4", "B"),
        "WEIGHTS_0": file.add([[weight / sum_ for _, weight in bone] for bone, sum_ in zip(bones, total)], "VEC4"),
    }
    indices = file.add([corner for triangle in mesh.triangles for corner in triangle], "SCALAR", "H")
    return {"attributes": attributes, "indices": indices, "material": 0}


def write_movement(file, name, movement, frames, step, way):
    times_ = [frame / 60 for frame in range(0, frames + 1, step)]
    poses = [movement(frame / frames) for frame in range(0, frames + 1, step)]
    clock = file.add(times_, "SCALAR", with_range=True)
    samplers, channels = [], []

    def track(joint, path, rows, kind):
        channels.append({"sampler": len(samplers), "target": {"node": NAMES.index(joint), "path": path}})
        samplers.append({"input": clock, "output": file.add(rows, kind)})

    track("motion", "translation", [(0, 0, way * SCALE * time / times_[-1]) for time in times_], "VEC3")
    track("j_root", "translation", [add(place("j_root"), times(move, SCALE)) for _, move in poses], "VEC3")
    for joint in sorted(set().union(*(pose for pose, _ in poses))):
        track(joint, "rotation", [pose.get(joint, (0, 0, 0, 1)) for pose, _ in poses], "VEC4")
    return {"name": name, "samplers": samplers, "channels": channels}


def write_girl(name, looks, folder):
    file = File()
    nodes = [{"name": joint, "translation": place(joint)} for joint in NAMES]
    for index, joint in enumerate(NAMES):
        parent = JOINTS[joint][0]
        if parent:
            nodes[NAMES.index(parent)].setdefault("children", []).append(index)
    unmoved = [(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, *times(JOINTS[joint][1], -SCALE), 1) for joint in BONES]
    file.write(folder / f"{name}.glb", {
        "scene": 0,
        "scenes": [{"nodes": [0, len(nodes)]}],
        "nodes": nodes + [{"name": name, "mesh": 0, "skin": 0}],
        "skins": [{"joints": list(range(1, len(NAMES))), "inverseBindMatrices": file.add(unmoved, "MAT4")}],
        "materials": [{"name": "colours", "pbrMetallicRoughness": {"metallicFactor": 0}}],
        "meshes": [{"name": name, "primitives": [write_skin(file, model(looks))]}],
        "animations": [write_movement(file, segment, *movement) for segment, movement in MOVEMENTS.items()],
    })


if __name__ == "__main__":
    target = Path(__file__).parent / "Packages" / "girls"
    target.mkdir(parents=True, exist_ok=True)
    for girl, looks_ in GIRLS.items():
        write_girl(girl, looks_, target)
