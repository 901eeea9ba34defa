#!/usr/bin/python3
"""Puts the four girls together from what they wear at first, each as one model in Packages/girls, for worlds that have
no table of parts; and their shadow. Needs python3-numpy.
"""
import struct
import sys
import zlib
from pathlib import Path

import numpy as np

DISC = Path(__file__).resolve().parents[2]
sys.path[:0] = [str(DISC / "Figures"), str(DISC)]
from files import build, write_formats, write_limbs
from Girls.looks import GIRLS, KEY, WEARS, numbers
from modelling import read_model, write_model
from pictures import save
from skeleton import GROUND, JOINTS, NAMES, REACH, SIDES, at

FIGURES = DISC / "Packages/figures"
GIRLS_PACKAGE = FIGURES.parent / "girls"


def join(parts):
    """All have the same joints, some of them only the first."""
    whole = {"scene": 0, "meshes": [{"name": "girl", "primitives": []}], "samplers": [{"wrapS": 33071, "wrapT": 33071}]}
    whole |= {name: [] for name in ("bufferViews", "accessors", "materials", "textures", "images")}
    numbers_, joints = b"", []
    for content, data in parts:
        first = {name: len(whole[name]) for name in ("bufferViews", "accessors", "materials", "textures", "images")}
        for view in content["bufferViews"]:
            whole["bufferViews"].append(view | {"byteOffset": view.get("byteOffset", 0) + len(numbers_)})
        for accessor in content["accessors"]:
            whole["accessors"].append(accessor | {"bufferView": accessor["bufferView"] + first["bufferViews"]})
        for material in content["materials"]:
            picture = material["pbrMetallicRoughness"].get("baseColorTexture")
            if picture:
                picture["index"] += first["textures"]
            whole["materials"].append(material)
        whole["textures"] += [{"source": texture["source"] + first["images"], "sampler": 0}
                              for texture in content["textures"]]
        whole["images"] += content["images"]
        for primitive in content["meshes"][0]["primitives"]:
            shifted = {name: number + first["accessors"] for name, number in primitive["attributes"].items()}
            primitive |= {"attributes": shifted, "indices": primitive["indices"] + first["accessors"]}
            primitive["material"] += first["materials"]
            whole["meshes"][0]["primitives"].append(primitive)
        skin = content["skins"][0]
        if len(skin["joints"]) > len(joints):
            joints, unmoved = skin["joints"], skin["inverseBindMatrices"] + first["accessors"]
        numbers_ += data + bytes(-len(data) % 4)
    whole["skins"] = [{"joints": joints, "inverseBindMatrices": unmoved}]
    return whole, numbers_, len(joints) + 1


def tint(source, target, skin):
    """Her skin in place of the key colour."""
    image = source.read_bytes()
    width, height = struct.unpack_from(">II", image, 16)
    start = image.index(b"IDAT")
    rows = zlib.decompress(image[start + 4 : start + 4 + struct.unpack_from(">I", image, start - 4)[0]])
    picture = np.frombuffer(rows, np.uint8).reshape(height, 1 + width * 3)[:, 1:].reshape(height, width, 3).copy()
    picture[(picture == numbers(KEY)).all(-1)] = numbers(skin)
    save(target, picture)


def make(girl):
    parts = []
    for part in WEARS[girl].split():
        content, data = read_model(FIGURES / f"{part}.glb")
        content["images"][0] = {"name": f"t_{girl}_{part}", "uri": f"t_{girl}_{part}.png"}
        tint(FIGURES / f"t_{part}.png", GIRLS_PACKAGE / f"t_{girl}_{part}.png", GIRLS[girl]["skin"])
        parts.append((content, data))
    content, data, count = join([read_model(FIGURES / f"{girl}_head.glb"), *parts])
    nodes = build(girl, NAMES[:count])
    content |= {"scenes": [{"nodes": [0, count]}], "nodes": nodes + [{"name": girl, "mesh": 0, "skin": 0}]}
    content |= {"asset": {"version": "2.0"}, "buffers": [{"byteLength": len(data)}]}
    write_model(GIRLS_PACKAGE / f"{girl}.glb", content, data)


def make_shadow(path, hips):
    """Takes anybody's pose. The ground within it is dark: below her, round each foot that
    is down, and wherever else she touches it."""
    limbs = {
        "ground": ((0, -1, 0), (0, 1, 0), 13),
        "j_root": ((0, 43, 0), (0, 50, 0), hips), "j_chest": ((0, 56, 0), (0, 66, 0), 7),
        "j_head": ((0, 81, -1), (0, 87, -1), 13.5)
    }
    thick = {"arm": 3, "elbow": 2.6, "leg": 4.2, "knee": 3.4}
    limbs |= {joint: (*REACH[joint][:2], thick[joint[2:-2]]) for joint in REACH if joint[2:-2] in thick}
    for side, _ in SIDES:
        heel, ball = at(f"j_ankle_{side}"), at(f"j_leg_{side}4_balloffoot")
        limbs[f"j_ankle_{side}"] = ((heel[0], 1, heel[2] - 2), (ball[0], 0.6, ball[2] + 2), 7.5)
    write_limbs(path, limbs, JOINTS | GROUND)


def main():
    make_shadow(FIGURES / "girl_shadow.glb", 10)
    make_shadow(FIGURES.parent / "people/person_shadow.glb", 8)
    for girl in GIRLS:
        make(girl)
        for picture in ("face", "eye"):
            link = GIRLS_PACKAGE / f"t_{girl}_{picture}.png"
            link.unlink(missing_ok=True)
            link.symlink_to(f"../figures/{link.name}")
    write_formats(GIRLS_PACKAGE)


if __name__ == "__main__":
    main()
