"""People of the city, each one model: the girls' heads and clothes with other shapes, hair and things to carry. Those
who dress for winter have another one there. ./make person [NAME]...
"""
import sys
from pathlib import Path

import numpy as np

DISC = Path(__file__).resolve().parents[2]
sys.path[:0] = [str(DISC / "Figures"), str(DISC)]

from Girls import head
from People.cast import PEOPLE as KNOWN
from fields import array, curve, smooth
from files import by_joints, write, write_formats, write_moves
from Girls.looks import complete, numbers
from Girls.make import draw, face_pieces, shape
from workers import make_all
from People.moves import movements
from People.passers import PASSERS
from People.winter import WARM, wrapped_up
from pictures import bake, save
from record import record
from skeleton import JOINTS, NAMES, Joint

WINTER = DISC / "Packages/hub_s3"
PEOPLE = KNOWN | PASSERS
if twice := KNOWN.keys() & PASSERS.keys():
    sys.exit(f"cast.py and passers.py both have {', '.join(twice)}")
EYES = [head.on_face(x * head.EYE[0], head.EYE[1]) for x in (1, -1)]


def shaped(size, legs, build, head_size, jaw, long, eyes):
    """Moves points of a girl to where they are in this person. The build tells for some heights how much wider the
    trunk is and how far it comes forward; what follows is about the head."""
    heights, wide, ahead = array(*zip(*((0, 1, 0), *build, (100, 1, 0))))

    def warp(points):
        p = np.array(points, float)
        for centre in EYES:
            near = smooth(-np.linalg.norm(p - centre, axis=-1), -7, -3.5)[..., None]
            p = centre + (p - centre) * (1 - (1 - eyes) * near)
        x, y, z = np.moveaxis(p, -1, 0)
        on_head = smooth(y, 69, 74)
        more = (curve(y, heights, wide) - 1) * (1 - on_head)
        trunk = smooth(-np.abs(x), -13, -8)  # arms only move aside
        low = smooth(-y, -83, -75)
        x = x + np.sign(x) * np.minimum(np.abs(x), 7) * more + x * (jaw - 1) * low * on_head
        z = z + trunk * (z * more * 1.1 + curve(y, heights, ahead) * (1 - on_head))
        x, z = (v * (1 + (head_size - 1) * on_head) for v in (x, z))
        y = y + on_head * ((y - 73) * (head_size * long - 1) - 1.6) - (1 - legs) * np.minimum(y, 46)
        return np.stack([x, y, z], -1) * size

    return warp


def bent(piece, warp, size):
    """Normals follow the points. What is held in a hand keeps its shape."""
    points, hand = piece.points, next(iter(piece.joints[0]))
    if hand.startswith("j_hand") and all(bones == {hand: 1} for bones in piece.joints):
        place = np.array(JOINTS[hand].place, float)
        return piece._replace(points=warp(place) + (points - place) * size)
    steps = np.stack([warp(points + step) - warp(points - step) for step in np.eye(3) * 0.05], -1) / 0.1
    normals = np.linalg.solve(np.swapaxes(steps, 1, 2), piece.normals[..., None])[..., 0]
    return piece._replace(points=warp(points), normals=normals / np.linalg.norm(normals, axis=1, keepdims=True))


def build(person):
    """How a girl's points move to where they are in this person, his joints, and what records his movements."""
    size, legs = person["size"]
    warp = shaped(size, legs, *person["shape"])
    joints = {name: Joint(parent, tuple(warp(np.array(place, float)))) for name, (parent, place) in JOINTS.items()}

    def sized(*movement):
        poses = record(*movement)
        return [
            (turns, {joint: np.multiply(way, size * legs) for joint, way in moves.items()}, *more)
            for turns, moves, *more in poses
        ]

    return warp, joints, sized


def write_figure(folder, name, person, same_hair=False, file=None):
    """Its model, and pictures of clothes and hair, unless that is painted already."""
    looks = complete(dict(colour.split() for colour in person["looks"].split(",")) | {"white": "#fffaf4"})
    looks["main"] = looks["hair"]
    warp, joints, _ = build(person)
    *_, eye_size = person["shape"]
    face, eyes = face_pieces(person.get("lashes", True), 0.72 - 0.8 * (1 - eye_size))
    groups = {f"t_{name}_head": face, f"t_{name}_eye": eyes}
    colours = {
        key: numbers(colour) for key, colour in looks.items() if isinstance(colour, str) and colour.startswith("#")
    }
    for part, pieces in ((f"t_{name}_hair", person["hair"]), (f"t_{name}", person["clothes"])):
        groups[part] = [shape(piece, number) for number, piece in enumerate(pieces)]
        if not (same_hair and pieces is person["hair"]):
            save(folder / f"{part}.png", bake(pieces, colours))
    groups = {part: [by_joints(bent(piece, warp, person["size"][0]), NAMES) for piece in pieces]
              for part, pieces in groups.items()}
    write(folder / f"{file or name}.glb", None, groups, joints)
    print(name, sum(len(piece.corners) for group in groups.values() for piece in group), "triangles", flush=True)
    return looks


def make(folder, name):
    person = PEOPLE[name]
    looks = write_figure(folder, name, person)
    if "riding" in person:  # in the same colours
        write_figure(folder, name, person | {"clothes": person["riding"]}, same_hair=True, file=f"{name}_riding")
    if name in WARM:
        write_figure(WINTER, name, wrapped_up(name, person), same_hair="hair" not in WARM[name])
    drawing = head.draw_face(looks, looks["skin"]).replace("</svg>", person.get("face", "") + "</svg>")
    draw(folder / f"t_{name}_head.png", drawing, 128)
    draw(folder / f"t_{name}_eye.png", head.draw_eye(looks), 64)
    if "manner" in person:
        _, joints, sized = build(person)
        write_moves(folder / f"{name}_moves.glb", movements(name, **person["manner"]), {}, joints, sized)


if __name__ == "__main__":
    package = DISC / "Packages/people"
    failed = make_all(__file__, package, make, PEOPLE)
    write_formats(package)
    sys.exit(failed)
