"""Makes the parts that the girls are put together from, and their movements: ./make garment [NAME]...

What is written where is told at the end of this file. "head" and the files of movements are such names too.
"""
import io
import os
import subprocess
import sys
import time
from pathlib import Path

import numpy as np
from PIL import Image

DISC = Path(__file__).resolve().parents[2]
sys.path[:0] = [str(DISC / "Figures"), str(DISC)]

from fields import gradient, mesh, smooth
from files import Surface, write, write_formats, write_moves
from Girls import body, head
from Girls.camera_poses import all_shows
from Girls.clear import recording
from Girls.deeds import DEEDS
from Girls.looks import GIRLS
from Girls.moves import MOVEMENTS, in_city
from Girls.shopping import MAKEUP_MOVEMENTS, SHOP_MOVEMENTS
from Girls.skating import ICE_MOVEMENTS, SCRIPTS, SKATE_MOVEMENTS
from Girls.talks import talks
from Girls.tempers import WAITS, alone
from Girls.wardrobe import colours, shapes
from pictures import bake, place_on, save, swatch
from skeleton import hang, hang_hair
from workers import share_out, wanted

WHOLE = (body.BODY, head.SKULL)


def shadow(points, normals, fields):
    """Darker where other things are near."""
    dark = np.zeros(len(points))
    for far, weight in ((0.8, 0.25), (2.0, 0.4), (4.5, 0.45)):
        near = np.min([field(points + normals * far) for field in fields], 0)
        dark += weight * np.clip(1 - near / far, 0, 1)
    return 1 - 0.62 * np.clip(dark - 0.06, 0, 1)


# ---- Pieces of parts


def shape(piece, number, near=WHOLE):
    """A painted piece shows the surface from four sides on the part's picture, all others have one colour each."""
    if "print" in piece:
        points, corners, normals, places = piece["print"]()
        light = 1 - 0.8 * (1 - shadow(points, normals, near))
        return Surface(points, corners, normals, light, places, hang(points, *piece["joints"]))
    if "made" in piece:
        points, corners, normals, light, joints = piece["made"]()
    else:
        wishes = {key: piece[key] for key in ("symmetric", "under", "even", "closed") if key in piece}
        size = (piece[key] for key in ("low", "high", "triangles", "step"))
        points, corners, normals = mesh(piece["field"], *size, **wishes)
        if "light" in piece:
            normals = gradient(piece["light"], points, 0.25)[0]
        light = shadow(points, normals, (piece["field"], *near) if piece["colour"] != "skin" else near)
        light = 1 - piece.get("shadow", 0.8) * (1 - light)
        joints = piece["joints"](points) if callable(piece["joints"]) else hang(points, *piece["joints"])
    if not callable(piece["colour"]):
        return Surface(points, corners, normals, light, np.tile(swatch(number), (len(points), 1)), joints)
    # Points between two views are there twice.
    facing = normals[corners].sum(1)
    if piece.get("joints") is hang_hair:  # its locks face all ways: what counts is the whole
        whole, out = points[corners].mean(1) - (0, 0, -2), facing / np.linalg.norm(facing, axis=-1, keepdims=True)
        across = np.where(np.abs(whole[:, 2]) >= np.abs(whole[:, 0]), out[:, 2], out[:, 0])
        facing = np.where(np.abs(across)[:, None] < 0.35, out, whole)  # else it is seen on edge
    count = piece.get("views", 4)
    view = np.where(
        (count == 2) | (np.abs(facing[:, 2]) >= np.abs(facing[:, 0])),
        np.where(facing[:, 2] >= 0, 0, 1),
        np.where(facing[:, 0] >= 0, 2, 3),
    )
    pairs, index = np.unique(
        np.stack([corners, np.repeat(view[:, None], 3, 1)], -1).reshape(-1, 2), axis=0, return_inverse=True
    )
    which, seen = pairs.T
    places = place_on(points[which], seen, piece["low"], piece["high"], count)
    carried = [joints[i] for i in which]
    return Surface(points[which], index.reshape(-1, 3), normals[which], light[which], places, carried)


def face_pieces(lashes=True, shut=0.72, place=head.on_picture, before=0.42, tapers=False):
    """Those on the face, and those of the eyes. Lashes go so far down with a lid, and lie so far before the face; below
    them it is bare. Each place of the face has one on its picture."""

    def plain(part, texel, light=1):
        points, corners, normals, joints = part
        light = np.broadcast_to(light, len(points))
        return Surface(points, corners, normals, light, np.tile(texel, (len(points), 1)), joints)

    points, corners, normals, places, joints = head.shell(place)
    light = 0.72 + 0.28 * smooth(points[:, 1], 71, 77)
    pieces, eyes = [Surface(points, corners, normals, light, places, joints)], []
    for points, corners, normals, places, joints in (head.eye(1), head.eye(-1)):
        eyes.append(Surface(points, corners, normals, np.ones(len(points)), places, joints))
    points, corners, normals = mesh(head.NECK, (-4, 64, -5), (4, 76, 4), 36, 0.35)
    normals = gradient(body.NAPE, points, 0.25)[0]
    light = 0.62 + 0.38 * shadow(points, normals, WHOLE)
    joints = hang(points, "j_chest", "j_neck", "j_head")
    pieces.append(Surface(points, corners, normals, light, np.tile((0.5, 0.985), (len(points), 1)), joints))
    upper_teeth, light = head.teeth()
    pieces += [plain(head.inside(), head.IN_MOUTH), plain(upper_teeth, head.ON_TEETH, light)]
    for side, x in (("l", 1), ("r", -1)):
        joint = f"j_head_eyelid_{side}"
        upper, lower, lash = head.lid(x, lashes, tapers)
        for rows, follows in ((upper, (0, shut)), (lower, (shut, 1))):
            points, corners, normals, joints = head.sheet(rows, 0.3, joint, follows)
            # Shut it shows the picture as it is, so that a brush paints just where it is.
            parts = np.array([part.get(joint, 0) for part in joints])
            seen = head.seen_at(head.lowered(points, parts)) if rows is upper else (x * 7, 6)
            places = np.broadcast_to(place(*seen), (len(points), 2))
            pieces.append(Surface(points, corners, normals, np.ones(len(points)), places, joints))
        eyes.append(plain(head.sheet(lash, before, joint, (shut, shut)), head.LASHES))
        eyes.append(plain(head.sheet(head.brow(x), 0.7, f"j_head_eyebrow_{side}"), head.BROWS))
    return pieces, eyes


# ---- What is written


def make_parts(folder, shape_, parts):
    """One shape in all its colours."""
    start, pieces = time.time(), shape_()
    shaped = [shape(piece, number) for number, piece in enumerate(pieces)]
    prints = [surface for piece, surface in zip(pieces, shaped) if "print" in piece]
    cloth = [piece for piece in pieces if "print" not in piece]
    for part in parts:
        groups = {"t_" + part.name: shaped[: len(cloth)]} | ({"t_print": prints} if prints else {})
        write(folder / f"{part.name}.glb", None, groups)
        save(folder / f"t_{part.name}.png", bake(cloth, colours(part)))
    triangles = sum(len(piece.corners) for piece in shaped)
    print(*(part.name for part in parts), triangles, "triangles", round(time.time() - start, 1), "s", flush=True)


def make_heads(folder):
    for girl, looks in GIRLS.items():
        face, eyes = face_pieces(place=head.on_painted_picture, before=0.6, tapers=True)
        write(folder / f"{girl}_head.glb", girl, {f"t_{girl}_face": face, f"t_{girl}_eye": eyes})
        save(folder / f"t_{girl}_face.png", head.with_mouth(painted(head.draw_face(looks, looks["skin"]))))
        draw(folder / f"t_{girl}_eye.png", head.draw_eye(looks, 'cy="16" rx="40" ry="54"'), 64)
    save(folder / "t_makeup_mask.png", head.masked_mouth(painted(head.draw_mask(), 1)))
    print("head", sum(len(piece.corners) for piece in face + eyes), "triangles", flush=True)


def painted(svg, fine=4):
    """A girl's face, from its drawing in degrees."""
    png = subprocess.run(["rsvg-convert", "--width=1024", "--height=1024"], input=svg.encode(), capture_output=True,
                         check=True).stdout
    return head.painted_picture(np.array(Image.open(io.BytesIO(png)).convert("RGB"), float), fine)


def draw(path, svg, size):
    subprocess.run(
        ["rsvg-convert", f"--width={size}", f"--height={size}", "--output", path], input=svg.encode(), check=True
    )


# The game adds poses, ice and deeds to the other movements. Those of Mirel are for whoever has none of her own, too.
MOVES = {
    "figure_moves": MOVEMENTS | talks("mirel") | SKATE_MOVEMENTS,
    **{f"{girl}_moves": in_city(girl) | talks(girl) | SKATE_MOVEMENTS | alone(girl) for girl in WAITS},
    "m_character_g_pose_animations_gc": all_shows(),
    "m_character_g_icesk8_animations": ICE_MOVEMENTS,
    "deeds": DEEDS,
    "makeup_moves": MAKEUP_MOVEMENTS,
    "shop_moves": SHOP_MOVEMENTS,
}


def main(folder, only):
    folder.mkdir(parents=True, exist_ok=True)
    if not only:
        names, count = [parts[0].name for parts in shapes().values()], os.cpu_count() or 1
        failed = share_out(__file__, [["head"], *([name] for name in MOVES), *(names[i::count] for i in range(count))])
        write_formats(folder)
        sys.exit(failed)
    for name, movements in MOVES.items():
        if name in only:
            write_moves(folder / f"{name}.glb", movements, SCRIPTS, record=recording(name.split("_")[0]))
    for shape_, parts in shapes().items():
        if any(part.name in only for part in parts):
            make_parts(folder, shape_, parts)
    if "head" in only:
        make_heads(folder)
    write_formats(folder)


if __name__ == "__main__":
    names = [part.name for parts in shapes().values() for part in parts]
    main(DISC / "Packages/figures", wanted(["head", *MOVES, *names]))
