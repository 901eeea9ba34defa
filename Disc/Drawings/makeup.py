"""What lies before the mirror: brushes, stamps and palettes."""
from Drawings.icons import ICONS
from Drawings.shapes import *
from Screens.palettes import PALETTES

TOOLS = {
    "lips": ICONS["lipstick"],
    "eyes": [
        path("M5 34Q32 4 59 34z", "#b08cf0"), path("M7 35Q32 18 57 35 32 60 7 35z", WHITE), ball(32, 37, 10, TEAL),
        ball(32, 37, 4, NIGHT, 0), ball(36, 33, 2.6, WHITE, 0),
    ],
    "cheeks": [
        path("M36 32L52 6l7 5-16 25z", GOLD), path("M38 30l9 7-6 9q-9 14-26 12-4-14 8-23z", "#ff9fb2"),
        path("M18 55q4-12 13-17", "none", 2.6, WHITE),
    ],
    "powder": [
        ball(32, 40, 26, PLUM, ry=17), ball(32, 36, 22, SKIN, ry=12), ball(32, 28, 15, PAPER, ry=12),
        path("M22 20q10-10 20 0", "none", 5, CORAL),
    ],
    "sponge": [
        box(7, 18, 50, 32, 12, "#8fd9d0"), ball(20, 30, 3.6, TEAL, 0), ball(34, 26, 2.6, TEAL, 0),
        ball(45, 34, 4, TEAL, 0), ball(28, 40, 3, TEAL, 0), ball(48, 12, 5, WHITE, 2.6), ball(57, 9, 3.4, WHITE, 2.4),
    ],
    "paint": [
        path("M34 34L54 8l5 4-19 28z", GOLD), path("M35 32l8 7q-2 14-15 16-11 2-18-4 11-1 12-9 3-10 13-10z", "#58c8c0"),
    ],
    "mirror": [
        path("M30 4a28 28 0 0 0 0 56z", CORAL), path("M34 4a28 28 0 0 1 0 56z", WHITE),
        path("M14 26H38V16L56 32 38 48V38H14z", GOLD, 3),
    ],
    "mirror_back": [
        path("M30 4a28 28 0 0 0 0 56z", WHITE), path("M34 4a28 28 0 0 1 0 56z", "#9a7cf0"),
        path("M50 26H26V16L8 32 26 48V38H50z", GOLD, 3),
    ],
    "again": [
        line("M14 20q10-13 25-8 15 6 13 22-3 15-19 16-13 0-18-11", GOLD, 4.6, 10), path("M6 10l4 18 16-7z", GOLD),
    ],
    "clean": [
        box(12, 22, 40, 36, 6, "#8fd9d0"), path("M32 6q-7 9-7 14h14q0-5-7-14z", WHITE),
        path("M20 34h24M20 44h24", "none", 4, WHITE),
    ],
}
CHOSEN = "lips", "eyes", "cheeks", "powder", "sponge", "paint"  # what stays in her hand


def tools():
    for name, shapes in TOOLS.items():
        yield "tool_" + name, on_tile(shapes)
        if name in CHOSEN:
            yield f"tool_{name}_chosen", on_tile(shapes, tile=box(3, 3, 58, 58, 13, GOLD, 5, "#f08a5d"))


def pointers():
    """Their tips are where the hand has its own, so nothing jumps when one takes the place of another."""
    brush = [path("M20 40L52 6q8-2 6 6L26 46z", PLUM), path("M16 42l8-8 8 8-8 8z", GOLD, 2.8),
             path("M4 61q1-14 13-19l7 7Q18 61 4 61z", "#ff9fb2", 2.8)]
    yield "pointer_brush", [group(brush, transform="matrix(0.82 0 0 -0.82 9.5 59)")]
    yield "pointer_sponge", [at(TOOLS["sponge"], 10, 8, 48)]
    yield "pointer_hand", [HAND]


# ---- What goes on her face is white: it takes the colour of the paint


ON_FACE = 92  # texels: as large as 72 degrees on the picture of a face (Girls/head.py)


def on_face(shapes):
    return [at(shapes, 0, 0, ON_FACE)], ON_FACE, ON_FACE


def brushes():
    """How soft each is: where it begins to fade, and how much it covers."""
    for name, edge, strength in (("lips", 0.72, 0.84), ("eyes", 0.3, 0.85), ("cheeks", 0, 0.62), ("paint", 0.72, 0.92)):
        soft = gradient("soft", (edge, WHITE, strength), (1, WHITE, 0), kind="radialGradient")
        yield "brush_" + name, *on_face([soft, ball(32, 32, 32, "url(#soft)", 0)])
    yield "brush_outline", [ball(64, 64, 58, "none", 5), ball(64, 64, 58, "none", 2.4, WHITE)], 128, 128


STAMPS = {
    "heart": HEART,
    "star": STAR,
    "spark": SPARK,
    "flower": "".join(f"M{x - 11} {y}a11 11 0 1 0 22 0a11 11 0 1 0-22 0z" for x, y in PETALS),
    "butterfly": BUTTERFLY,
    "moon": MOON,
}


def stamps():
    """And how they lie there when she has them, when they are for sale, and when they aren't yet."""
    for name, form in STAMPS.items():
        yield "stamp_" + name, *on_face([path(form, WHITE, 0)])
        for state, ground, colour, sign in (
            ("", WHITE, CORAL, []),
            ("_sale", CREAM, LILAC, [at(ICONS["money"], 38, 38, 24)]),
            ("_locked", "#d9cfe6", LILAC, [at(ICONS["padlock"], 36, 36, 27)]),
        ):
            tile = box(2, 2, 60, 60, 13, ground, 2.5, "#d9b7dd")
            yield f"pick_{name}{state}", [*on_tile([path(form, colour, 0)], 42, tile), *sign]


# ---- Whole faces, in degrees from the tip of the nose


def cat():
    muzzle = "M-30 14Q-26 40 0 40t30-26Q18 6 0 10-18 6-30 14zM-15 13Q0 18 15 13 10 26 0 26t-15-13z"
    shapes = [path(muzzle, WHITE, 0, fill_rule="evenodd", fill_opacity=0.85), path("M0 8v8", "none", 1.7),
              path("M-7-1Q0-6 7-1 5 7 0 9-5 7-7-1z", "#ff7fa8", 0)]
    for side in (-1, 1):
        for i in range(3):
            whisker = f"M{17 * side} {14 + 3 * i}Q{32 * side} {8 + 6 * i} {45 * side} {4 + 10 * i}"
            shapes.append(path(whisker, "none", 1.7))
        stripes = f"M{12 * side}-38l{5 * side}-12M{21 * side}-40l{5 * side}-12M{3 * side}-38l{2 * side}-12"
        shapes.append(path(stripes, "none", 3, "#e8862c"))
    return shapes


def wings():
    shapes = []
    for side in (-1, 1):
        wing = (f"M{4 * side}-10Q{14 * side}-52 {46 * side}-44 {62 * side}-30 {44 * side}-8 "
                f"{52 * side} 6 {36 * side} 12 {18 * side} 14 {4 * side}-10z")
        shapes += [path(wing, "#b08cf0", 0, fill_opacity=0.8), path(wing, "none", 2, "#5a3f9c"),
                   ball(43 * side, -34, 3.4, "#ffe27a", 0), ball(40 * side, 2, 2.6, "#ffe27a", 0)]
    return shapes


def whole_faces():
    for name, shapes in (("cat", cat()), ("wings", wings())):
        yield "whole_" + name, [group(shapes, transform="translate(64 56.5) scale(1.3 1.25)")], 128, 128
        face = group(shapes, transform="translate(64 64) scale(0.896)")
        yield "pick_" + name, [TILE, ball(32, 33, 23, SKIN, 0), cut([face], 7, 8, 50, "8 8 112 112")]


# ---- Colours


def palettes():
    rim = box(5, 5, 54, 118, 11, "none", 5)
    clip = element("clipPath", {"id": "rim"}, box(6, 6, 52, 116, 9, WHITE, 0))
    for number, shades in enumerate(PALETTES):
        pans = [box(6, 6 + 29 * i, 52, 29, 0, shade, 0) for i, shade in enumerate(shades)]
        edges = path("M6 35h52M6 64h52M6 93h52", "none", 2, WHITE)
        yield f"palette_{number}", [clip, group(pans, clip_path="url(#rim)"), edges, rim], 64, 128
        faint = group(pans, clip_path="url(#rim)", opacity=0.45)
        yield f"palette_{number}_sale", [clip, faint, rim, at(ICONS["money"], 12, 44, 40)], 64, 128
    yield "palette_locked", [box(5, 5, 54, 118, 11, "#e3d3ea", 5), at(ICONS["padlock"], 12, 44, 40)], 64, 128
    yield "palette_mark", [box(3, 3, 58, 122, 14, "none", 6, YELLOW)], 64, 128
    yield "paint_colour", [box(4, 4, 56, 56, 14, WHITE, 0)]
