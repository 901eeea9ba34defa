"""What posters and shirts are designed with."""
import math

from Drawings.icons import ICONS
from Drawings.makeup import TOOLS
from Drawings.shapes import *

DECALS = {
    "heart": [path(HEART, CORAL, 4)],
    "star": [path(STAR, GOLD, 4)],
    "crown": ICONS["crown"],
    "paw": ICONS["paw"],
    "note": ICONS["note"],
    "butterfly": [
        path(BUTTERFLY, LILAC), path("M32 22v24", "none", 5),
    ],
    "flower": [
        *[ball(x, y, 10, "#ff9ab8", 3) for x, y in PETALS], ball(32, 32, 9, GOLD, 3),
    ],
    "moon": [path(MOON, GOLD, 4)],
    "bolt": [path("M38 4L12 36h15l-5 24 30-34H37l7-22z", "#58b0f0", 4)],
    "balloon": [
        path("M32 46q-5 6 0 10t-2 7", "none", 3), ball(32, 26, 18, CORAL, ry=21), path("M32 46l-5 6h10z", CORAL, 2.6),
        path("M22 22q1-8 8-10", "none", 3.4, WHITE),
    ],
    "icecream": [
        path("M18 32h28L32 61z", "#f0b06a"), path("M24 38l14 8M40 38l-14 8", "none", 2, "#b9743a"),
        ball(22, 25, 10, "#ff9ab8"), ball(42, 25, 10, "#bfeede"), ball(32, 16, 11, CREAM), ball(32, 6, 3.4, CORAL, 2.4),
    ],
    "cat": [
        path("M10 30L12 6l13 9h14l13-9 2 24q0 26-22 27Q10 56 10 30z", "#f0a35a"), ball(23, 32, 3.4, NIGHT, 0),
        ball(41, 32, 3.4, NIGHT, 0), path("M28 39h8l-4 5z", CORAL, 2),
        path("M32 44q-4 6-8 2M32 44q4 6 8 2M4 38l10 2M60 38l-10 2", "none", 2.4),
    ],
    "rainbow": [
        *[path(f"M{10 + i} 46A{22 - i} {22 - i} 0 0 1 {54 - i} 46", "none", width, colour) for i, width, colour in (
            (5.5, 23, NIGHT), (-2, 5.4, "#ff6f9c"), (3, 5.4, "#ffc13a"), (8, 5.4, "#58c86a"), (13, 5.4, "#58b0f0"))],
        *[ball(x, y, r, WHITE, 3) for x, y, r in ((8, 48, 7), (18, 49, 8), (46, 49, 8), (56, 48, 7))],
    ],
    "sun": [
        *[turned([path("M32 4l6 12H26z", "#ff9a4a", 2.6)], 45 * i) for i in range(8)],
        ball(32, 32, 15, GOLD), ball(26, 30, 2, NIGHT, 0), ball(38, 30, 2, NIGHT, 0),
        path("M26 36q6 6 12 0", "none", 2.4),
    ],
    "snowman": [
        ball(32, 45, 16, WHITE), ball(32, 21, 12, WHITE), path("M20 13h24M25 13V3h14v10z", NIGHT, 3),
        ball(28, 20, 1.8, NIGHT, 0), ball(36, 20, 1.8, NIGHT, 0), path("M32 23l11 3-11 2z", APRICOT, 1.6),
        ball(32, 40, 2, CORAL, 0), ball(32, 48, 2, CORAL, 0),
    ],
    "snowflake": [
        *[turned([path("M32 32V6M24 11l8 7 8-7M26 21l6 5 6-5", "none", width, colour)], 60 * i)
          for width, colour in ((8, NIGHT), (3.6, "#9fdcff")) for i in range(6)],
    ],
    "mitten": [
        path("M20 44V20q0-13 12-13t12 13v4q2-6 8-5 6 2 3 9l-9 16z", CORAL), path("M17 44h31v11H17z", WHITE),
        path("M28 20l4 5 4-5", "none", 3, WHITE),
    ],
    "carrot": [
        path("M38 20Q30 8 36 4q5 4 5 10 4-9 11-8 1 6-6 11 7-2 11 3-5 6-13 4z", "#5cb86a"),
        path("M8 58Q18 26 34 20q12 4 12 14Q38 48 8 58z", APRICOT), path("M24 34l6 6M18 45l5 4M34 27l5 5", "none", 2.6),
    ],
    "turnip": [
        path("M32 22Q22 12 26 4q8 3 7 12 3-10 12-10 1 9-9 16z", "#5cb86a"),
        path("M32 20q22-3 22 14 0 14-18 19l-4 9-4-9Q10 48 10 34q0-17 22-14z", WHITE),
        path("M11 34q0-17 21-14 22-3 21 14-21 7-42 0z", "#d77fd0", 2.4),
    ],
    "frog": [
        ball(18, 19, 10, "#6cc860"), ball(46, 19, 10, "#6cc860"),
        path("M5 41q0-20 27-20t27 20q0 16-27 16T5 41z", "#6cc860"), ball(18, 19, 7, "#6cc860", 0),
        ball(46, 19, 7, "#6cc860", 0), ball(18, 18, 6, WHITE, 2), ball(46, 18, 6, WHITE, 2), ball(20, 18, 3, NIGHT, 0),
        ball(44, 18, 3, NIGHT, 0), path("M17 40q15 11 30 0", "none", 3), ball(12, 42, 3.6, CORAL, 0),
        ball(52, 42, 3.6, CORAL, 0),
    ],
    "duck": [
        path("M14 38q6 4 16 2 6-2 12 0 8 0 16-9 6 28-20 29Q12 60 14 38z", YELLOW),
        path("M15 22L2 26q3 8 14 5z", APRICOT, 2.6), ball(25, 25, 14, YELLOW), path("M18 33h14l2 11H17z", YELLOW, 0),
        ball(21, 22, 2.8, NIGHT, 0), path("M31 46q10 7 17-4", "none", 3),
    ],
    "unicorn": [
        path("M32 1l6 22H26z", YELLOW, 3), path("M28 16l7-3M28 10l5-2", "none", 2, "#b9743a"),
        path("M14 32L11 11l14 11M50 32l3-21-14 11", WHITE), ball(32, 40, 19, WHITE, ry=21),
        path("M31 20Q10 18 8 40q-1 8 3 12 2-16 12-18 8-4 8-14z", "#ff9ad0", 3),
        path("M33 20q21-2 23 20 1 8-3 12-2-16-12-18-8-4-8-14z", LILAC, 3),
        path("M21 42q4 4 8 0M35 42q4 4 8 0", "none", 2.8), ball(32, 53, 8.4, "#ffd0e4", 2.6, ry=6),
        ball(29, 52, 1.4, NIGHT, 0), ball(35, 52, 1.4, NIGHT, 0),
    ],
    "dino": [
        path("M24 10l6-8 6 10 8-6 1 12 10-1-3 12 9 4-7 8z", APRICOT, 3),
        path("M4 22Q6 8 22 8q16 0 22 14 10 8 10 22 0 14-16 16H20q-4-10 6-16-2-8-8-8Q4 36 4 22z", "#5cc07a"),
        path("M24 58q-2-8 6-13 8 2 8 13z", CREAM, 0), ball(20, 17, 4.4, WHITE, 2), ball(19, 17, 2, NIGHT, 0),
        path("M6 26q9 4 18 0M28 38l-7 3", "none", 2.8), ball(42, 32, 2.6, "#3f9a5c", 0),
        ball(47, 42, 2.6, "#3f9a5c", 0),
    ],
    "rocket": [
        path("M24 42q-2 12 8 20 10-8 8-20z", YELLOW), path("M20 28L7 46l14-3M44 28l13 18-14-3", CORAL),
        path("M32 2q15 13 12 42H20Q17 15 32 2z", WHITE), path("M32 2q8 7 10.500 16h-21Q24 9 32 2z", CORAL),
        ball(32, 28, 5.6, "#8fd9f5", 3),
    ],
    "strawberry": [
        path("M32 61Q8 46 9 28q3-11 23-9 20-2 23 9 1 18-23 33z", "#f0405c"),
        path("M32 21q-10 6-18-1 7-8 16-6l2-9 2 9q9-2 16 6-8 7-18 1z", "#5cb86a", 3),
        *[ball(x, y, 1.9, CREAM, 0) for x, y in ((20, 30), (32, 31), (44, 30), (25, 40), (39, 40), (32, 49))],
    ],
    "dumpling": [
        path("M4 44q2-18 18-22 4-10 10-10t10 10q16 4 18 22-4 14-28 14T4 44z", CREAM),
        path("M24 24q4-5 8-5t8 5M32 12v7M18 30l4-8M46 30l-4-8", "none", 2.8), ball(23, 41, 2.6, NIGHT, 0),
        ball(41, 41, 2.6, NIGHT, 0), path("M28 45q4 4 8 0", "none", 2.8), ball(16, 46, 3, CORAL, 0),
        ball(48, 46, 3, CORAL, 0),
    ],
    "sock": [
        path("M24 3h24v28q0 6-6 12-10 17-24 17Q6 60 6 50q0-8 9-10 9-3 9-11z", TEAL), path("M24 3h24v9H24z", WHITE),
        path("M25 20h22M25 28h22", "none", 3.6, GOLD), path("M18 60Q6 60 6 50q0-5 4-8 10 6 8 18z", GOLD),
    ],
    "cherry": [
        path("M20 42Q24 18 46 8 42 26 46 44M46 8q12-2 14 8-10 4-14-8z", "none", 4, "#3f8f4a"), ball(19, 46, 12, CORAL),
        ball(46, 48, 12, CORAL),
    ],
}
COLOURS = (
    "#ffffff", "#ffe27a", "#ffb35c", "#ff6f9c",
    "#e8304c", "#b08cf0", "#58b0f0", "#25b8b0",
    "#3a3048", "#9a5a34", "#ff9ab8", "#ffc6d9",
    "#d6f56a", "#58c86a", "#2f4a9c", "#7a3f9c",
)


def decals():
    for name, shapes in DECALS.items():
        yield "decal_" + name, [at(shapes, 0, 0, 128)], 128, 128
        yield "pick_" + name, on_tile(shapes)


def inks():
    """What the player paints is laid on "ink_paper", and shirts keep theirs."""
    yield "ink_dot", [ball(32, 32, 30, WHITE, 0)]
    yield "pick_ink", [TILE]
    yield "pick_rubber", on_tile([
        path("M8 40L34 10q4-4 8 0l14 12q4 4 0 8L32 56H20L8 46q-2-3 0-6z", CORAL), path("M20 26l22 20", "none", 4)])
    yield "ink_paper", [], 128, 128
    for i in range(4):
        yield f"shirt_print_{i + 1}", []
    yield "colours", [box(16 * (i % 4), 16 * (i // 4), 16, 16, 0, colour, 0) for i, colour in enumerate(COLOURS)]
    # Stretches round a colour. Outside it looks like the card, so that colours reach each other, and A picks one anywhere.
    yield "pan", [path("M0 0h64v64H0zM21 6a15 15 0 0 0-15 15v22a15 15 0 0 0 15 15h22a15 15 0 0 0 15-15V21a15 15 0 0 0-15-15z",
                       "#fdeedb", 0, fill_rule="evenodd"), box(6, 6, 52, 52, 15, "none", 10)]


# ---- Pictures that lie below all


def ground(colour):
    return box(0, 0, 128, 128, 0, colour, 0)


def rays():
    shapes = [ground(CREAM)]
    for i in range(16):
        x, y = 100 * math.cos(i * math.pi / 8), 100 * math.sin(i * math.pi / 8)
        next_x, next_y = 100 * math.cos(i * math.pi / 8 + 0.196), 100 * math.sin(i * math.pi / 8 + 0.196)
        shapes.append(path(f"M64 64l{x:.1f} {y:.1f}L{64 + next_x:.1f} {64 + next_y:.1f}z", HONEY, 0))
    return shapes


def hills():
    return [ground("#8fd9f5"), ball(96, 30, 15, GOLD, 0),
            path("M0 84q34-34 70-6 30-22 58 0v50H0z", "#7fd08a", 0),
            path("M0 104q40-22 76-4 28-12 52 0v28H0z", TEAL, 0)]


def stripes():
    colours = "#ff9ab8", HONEY, "#7fd08a", "#8fb8f5"
    return [ground("#fff6ea"), *[box(0, 32 * i, 128, 16, 0, colour, 0) for i, colour in enumerate(colours)]]


def scattered(shift):
    """Sixteen places, of which every second row is shifted."""
    return [(16 + 32 * column + shift * (row % 2), 16 + 32 * row) for row in range(4) for column in range(4)]


def dots():
    return [ground("#d9c8f5"), *[ball(x, y, 8, "#fff6ea", 0) for x, y in scattered(16)]]


def snow():
    flakes = ((14, 16, 4), (40, 34, 3), (66, 12, 4), (94, 30, 3), (116, 12, 4), (22, 56, 3), (58, 54, 4), (112, 52, 3))
    firs = [path(f"M{x} {y}l13 22h-7l10 16h-32l10-16h-7z", "#3f8f7a", 0) for x, y in ((24, 58), (102, 62))]
    return [ground("#7f9fe8"), *[ball(x, y, r, WHITE, 0) for x, y, r in flakes],
            path("M0 88q34-26 70-4 30-18 58 0v46H0z", "#dcebff", 0), *firs,
            path("M0 106q40-18 76-4 28-10 52 0v28H0z", WHITE, 0)]


def leaves():
    shapes = [ground("#fff0c9")]
    for i, (x, y) in enumerate(scattered(12)):
        leaf = path("M0-13Q13 0 0 13-13 0 0-13z", ("#ff9a4a", "#e8604c", "#ffc13a")[i % 3], 0)
        stalk = path("M0-8v27", "none", 2, "#9a5a34")
        shapes.append(group([leaf, stalk], transform=f"translate({x} {y}) rotate({40 * i})"))
    return shapes


def grounds():
    for build in (rays, hills, stripes, dots, snow, leaves):
        yield f"base_{build.__name__}", build(), 128, 128
        yield f"pick_{build.__name__}", [TILE, cut(build(), 9, 9, 46, "0 0 128 128")]


# ---- Shirts

COLLAR = "M46 12q18 14 36 0l18 6"
CUTS = {
    "tee": COLLAR + "q6 2 9 8l13 26-18 10-6-9v62q0 3-3 3H33q-3 0-3-3V53l-6 9L6 52l13-26q3-6 9-8z",
    "tank": "M40 12q6 30 24 30t24-30h12q-2 30 10 42v64H18V54q12-12 10-42z",
    "long": COLLAR + "q6 2 9 10l13 72-17 4-7-42v53q0 3-3 3H33q-3 0-3-3V62l-7 42-17-4 13-72q3-8 9-10z",
}


def shirts():
    for name, outline in CUTS.items():
        yield "cut_" + name, [at([path(outline, WHITE, 2, "#c9b9d6")], 0, 0, 128)], 256, 256  # seen large
        yield "pick_" + name, [TILE, at([path(outline, LILAC, 6)], 9, 9, 23)]
    hanger = "M22 58L64 36L106 58zM64 58V36q0-7 8-10 8-4 8-11 0-9-10-9-9 0-10 8"
    yield "hanger", [line(hanger, HONEY, 4, 9)], 128, 64


# ---- Tools


def tabs():
    """What leads to a page of these stands on gold."""
    for name, shapes in (
        ("stickers", [at(DECALS["star"], 0, 0, 42), at(DECALS["heart"], 24, 24, 38)]),
        ("pictures", [cut(hills(), 6, 6, 52, "0 0 128 128"), box(6, 6, 52, 52, 4)]),
        ("paint", TOOLS["paint"]),
        ("cloth", ICONS["top"]),
        ("more", [path("M20 10l24 22-24 22z", CORAL)]),
    ):
        yield "tab_" + name, on_tile(shapes, tile=GOLDEN_TILE)


def hands():
    palm = "M18 58q-9-12-12-24 2-5 8 2l4 6V14q1-6 5-6t5 6V8q1-6 5-6t5 6v6q1-5 5-5t5 5v8q1-4 5-4t4 5v22q0 6-5 13z"
    fist = "M18 58q-8-10-8-22 0-8 8-8 0-7 7-7 3-4 8-1 5-3 8 1 7-1 7 6 7 1 6 9 0 14-8 22z"
    yield "pick_hand", on_tile([path(palm, SKIN)])
    yield "pick_eye", on_tile([path("M4 32q28-36 56 0-28 36-56 0z", WHITE), ball(32, 32, 10, TEAL)])
    yield "pick_bin", on_tile([
        path("M14 20h36l-4 38H18z", LILAC), path("M9 18h46M25 16V8h14v8", "none", 4.4), path("M26 28v20M38 28v20")])
    # The game presses with the middle of a hand.
    yield "hand_points", [at([HAND], 25, 29, 38)]
    yield "hand_holds", [at([path(fist, WHITE, 4), path("M24 28v8M33 26v9M42 28v8")], 11, 9, 42)]
    # After the bin was used it hangs over that, which stays in view: A does nothing until another tool is taken.
    yield "hand_full", [at([HAND], 25, 29, 38), at(ICONS["none"], 4, 38, 24)]
