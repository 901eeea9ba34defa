"""Shapes for figures and things of the disc, and the file that they are kept in. Every shape is a row of rings, each
point of which hangs on one to three joints.

A colour is "#rrggbb", or a function that tells it for a point.
"""
import json
import math
import struct

import numpy as np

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


def clamp(value, low=0, high=1):
    return min(max(value, low), high)


def name_hash(name):
    """As the game knows names."""
    crc = 0
    for letter in name.lower().encode():
        crc ^= letter << 24
        for _ in range(8):
            crc = (crc << 1 ^ (0x04C11DB7 if crc >> 31 else 0)) & 0xFFFFFFFF
    return crc


def script(action, kind, *parameters):
    """What a movement does in one of its frames, as the game reads it: version 1, one action, at once and once, and its
    parameters, whose kind is the checksum in its Info."""
    words = " ".join(map(str, (kind, *parameters)))
    return f"1 1 {name_hash(action):#x} 0 0 0 0 1 0 0 0 {1 + len(parameters)} {words}"


def enabling(node):
    """The script by which a movement enables a node of the world."""
    return script("vaEnableNode", "0x597147b2", f"{name_hash(node):#x}", 1)


def shade(colour, factor):
    """Darker, or lighter above 1."""
    return "#" + "".join(f"{round(clamp(int(colour[i:i + 2], 16) * factor, 0, 255)):02x}" for i in (1, 3, 5))


# ---- Shapes


def angles(corners):
    return [2 * math.pi * corner / corners for corner in range(corners)]


class Mesh:
    """What is drawn with one texture, or without any."""

    def __init__(self, texture=None):
        self.texture = texture
        self.positions, self.colours, self.bones, self.coordinates, self.triangles = [], [], [], [], []
        self.surfaces = []  # one number for each point: only within one surface the light goes on smoothly

    def skin(self, rings, colour, coordinates=lambda point: (0, 0)):
        """Stretches a skin over rings of points, each point with the joints it hangs on and their weights."""
        first, corners = len(self.positions), len(rings[0])
        self.surfaces += [first] * len(rings) * corners
        for point, joints in (place for ring in rings for place in ring):
            self.positions.append(point)
            self.colours.append(colour(point) if callable(colour) else colour)
            self.bones.append(joints)
            self.coordinates.append(coordinates(point))
        triangles = []
        for a in range(first, first + (len(rings) - 1) * corners):
            b = a + 1 if (a - first) % corners < corners - 1 else a + 1 - corners
            triangles += [(a, b, a + corners), (b, b + corners, a + corners)]
        places = self.positions
        triangles = [(a, b, c) for a, b, c in triangles if len({key(places[a]), key(places[b]), key(places[c])}) == 3]
        volume = sum(dot(places[a], cross(places[b], places[c])) for a, b, c in triangles)
        self.triangles += triangles if volume > 0 else [(a, c, b) for a, b, c in triangles]

    def rings(self, rings, colour, corners=12, wave=lambda angle, ring: 1):
        """Each ring: centre, two half axes, and its joints or what tells them for a point. The ends are closed."""
        nothing = (0, 0, 0)
        ends = (rings[0][0], nothing, nothing, rings[0][3]), (rings[-1][0], nothing, nothing, rings[-1][3])
        skin = []
        for number, (centre, across, along, joints) in enumerate((ends[0], *rings, ends[1])):
            points = [add(centre, times(add(times(across, math.cos(angle)), times(along, math.sin(angle))),
                                        wave(angle, number))) for angle in angles(corners)]
            skin.append([(point, joints(point) if callable(joints) else joints) for point in points])
        self.skin(skin, colour)

    def ball(self, centre, radii, joint, colour, shape=lambda direction: 1, rows=9, corners=12, coordinates=None):
        """The shape makes the ball thicker or thinner in a direction."""
        skin = []
        for row in range(rows + 1):
            height = math.pi * row / rows
            directions = [(math.sin(height) * math.cos(angle), math.cos(height), math.sin(height) * math.sin(angle))
                          for angle in angles(corners)]
            skin.append([(add(centre, tuple(d * r * shape(direction) for d, r in zip(direction, radii))), {joint: 1})
                         for direction in directions])
        self.skin(skin, colour, coordinates or (lambda point: (0, 0)))

    def tube(self, stations, colour, corners=8):
        """Round along its stations, each a point with a radius and its joints, and with round ends."""
        rings, last = [], len(stations) - 1
        for i, (point, radius, joints) in enumerate(stations):
            direction = unit(sub(stations[min(i + 1, last)][0], stations[max(i - 1, 0)][0]))
            across = unit(cross(direction, (0, 0, 1)))
            along = cross(direction, across)
            profile = {0: ((-0.5, 0.6), (0, 1)), last: ((0, 1), (0.5, 0.6))}
            for shift, width in profile.get(i, ((0, 1),)):
                rings.append((add(point, times(direction, shift * radius)), times(across, radius * width),
                              times(along, radius * width), joints))
        self.rings(rings, colour, corners)

    def quad(self, corners, colour, repeats=(1, 1)):
        """Its corners go round against the clock. The texture lies on it so many times."""
        first = len(self.positions)
        self.positions += corners
        self.colours += [colour] * 4
        self.bones += [{}] * 4
        self.coordinates += [(0, repeats[1]), (repeats[0], repeats[1]), (repeats[0], 0), (0, 0)]
        self.surfaces += [first] * 4
        self.triangles += [(first, first + 1, first + 2), (first, first + 2, first + 3)]

    def box(self, centre, size, colour):
        for axis in range(3):
            for side in (-1, 1):
                corners = []
                for u, v in ((-1, -1), (side, -side), (1, 1), (-side, side)):
                    corner = [0, 0, 0]
                    corner[axis], corner[(axis + 1) % 3], corner[(axis + 2) % 3] = side, u, v
                    corners.append(tuple(c + s * part / 2 for c, s, part in zip(centre, size, corner)))
                self.quad(corners, colour)

    def normals(self):
        """Points in one place of a surface share what lies around them."""
        sums, places = {}, [(surface, *key(point)) for surface, point in zip(self.surfaces, self.positions)]
        for triangle in self.triangles:
            a, b, c = (self.positions[corner] for corner in triangle)
            normal = cross(sub(b, a), sub(c, a))
            for corner in triangle:
                sums[places[corner]] = add(sums.get(places[corner], (0, 0, 0)), normal)
        return [unit(sums.get(place, (0, 1, 0))) for place in places]


def key(point):
    return tuple(round(i, 3) for i in point)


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

    def add_mesh(self, mesh, scale, material, joints=None):
        """One part of a glTF mesh. Without joints it hangs on its node."""
        attributes = {
            "POSITION": self.add([times(point, scale) for point in mesh.positions], "VEC3", with_range=True),
            "NORMAL": self.add(mesh.normals(), "VEC3"),
            "COLOR_0": self.add([light(colour) for colour in mesh.colours], "VEC4", "H", normalised=True),
        }
        if mesh.texture:
            attributes["TEXCOORD_0"] = self.add(mesh.coordinates, "VEC2")
        if joints:
            bones = [sorted(bone.items(), key=lambda item: -item[1])[:3] for bone in mesh.bones]
            bones = [bone + [(joints[0], 0)] * (4 - len(bone)) for bone in bones]
            weights = [[weight / sum(w for _, w in bone) for _, weight in bone] for bone in bones]
            attributes |= {
                "JOINTS_0": self.add([[joints.index(joint) for joint, _ in bone] for bone in bones], "VEC4", "B"),
                "WEIGHTS_0": self.add(weights, "VEC4"),
            }
        indices = self.add([corner for triangle in mesh.triangles for corner in triangle], "SCALAR", "H")
        return {"attributes": attributes, "indices": indices, "material": material}

    def write(self, path, content):
        content |= {"asset": {"version": "2.0"}, "buffers": [{"byteLength": len(self.data)}],
                    "bufferViews": self.views, "accessors": self.accessors}
        write_model(path, content, self.data)


def write_solid(path, surfaces):
    """What somebody can bump into: triangles by the name of their surface, each as a row of points."""
    file = File()
    parts = [{"attributes": {"POSITION": file.add(points, "VEC3", with_range=True)},
              "indices": file.add(range(len(points)), "SCALAR", "H"), "material": index}
             for index, points in enumerate(surfaces.values())]
    file.write(path, {
        "scene": 0, "scenes": [{"nodes": [0]}], "nodes": [{"name": path.name.split(".")[0], "mesh": 0}],
        "meshes": [{"primitives": parts}], "materials": [{"name": surface} for surface in surfaces]})


def write_model(path, content, data):
    text = json.dumps(content, separators=(",", ":")).encode()
    text += b" " * (-len(text) % 4)
    data = data + bytes(-len(data) % 4)
    path.write_bytes(struct.pack("<4sII", b"glTF", 2, 28 + len(text) + len(data)) +
                     struct.pack("<I4s", len(text), b"JSON") + text + struct.pack("<I4s", len(data), b"BIN\0") + data)


def read_model(path):
    """What a model's file tells about it, and its numbers."""
    file = path.read_bytes()
    size, = struct.unpack_from("<I", file, 12)
    return json.loads(file[20:20 + size]), file[28 + size:]


def linear_light(seen):
    """The format counts light, not what the eye makes of it."""
    return np.where(seen <= 0.04045, seen / 12.92, ((seen + 0.055) / 1.055) ** 2.4)


def light(colour):
    parts = linear_light(np.array([int(colour[i:i + 2], 16) for i in (1, 3, 5)]) / 255)
    return [round(part * 65535) for part in parts] + [65535]


def materials(textures, repeat=False):
    """The first one is for vertex colours alone, the others are for the textures, whose edges go on or that repeat."""
    plain = {"name": "colours", "pbrMetallicRoughness": {"metallicFactor": 0}}
    textured = [{"name": name, "pbrMetallicRoughness": {"metallicFactor": 0, "baseColorTexture": {"index": index}}}
                for index, name in enumerate(textures)]
    clamped, repeated = 33071, 10497
    return {"materials": [plain, *textured]} | ({
        "textures": [{"source": index, "sampler": 0} for index in range(len(textures))],
        "samplers": [{"wrapS": repeated, "wrapT": repeated} if repeat else {"wrapS": clamped, "wrapT": clamped}],
        "images": [{"name": name, "uri": name + ".png"} for name in textures],
    } if textures else {})
