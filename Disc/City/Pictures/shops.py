"""What shops show: a picture for each kind, which also hangs on walls and signs, and their names."""
import random

from Pictures.svg import circle, ellipse, face, group, head, path, paw, rect, sheet, text

NIGHT, WOOD = "#2b2140", "#9a5f44"


def clothes():
    parts = []
    for x, colour, wide in (
        (18, "#e0457b", 8),
        (42, "#3aa6a0", 4),
        (66, "#8b5fd0", 9),
        (90, "#ff9f45", 5),
        (112, "#3f6fd0", 8),
    ):
        dress = f"M{x} 14 l-6 3 l3 15 l-{wide} 22 h{2 * wide + 6} l-{wide} -22 l3 -15z"
        parts += [path(colour, dress), circle(x, 9, 4, "#f3d3bd"), rect(x - 1, 52, 2, 9, "#7a5a70")]
    return parts


def hair():
    parts = []
    for x, skin, colour, long in (
        (18, "#ffd9c0", "#c4542c", 1.2),
        (48, "#a8683f", "#3a2430", 0.9),
        (78, "#f3d3bd", "#f2c14e", 1.2),
        (108, "#d9a27c", "#d94f9a", 0.8),
    ):
        parts += [head(x, 30, 10, skin, colour, long), face(x, 30, 10), rect(x - 6, 50, 12, 12, "#7048c8")]
    return parts


def cat(x, colour):
    return [
        ellipse(x, 50, 13, 11, colour),
        circle(x, 32, 9, colour),
        path(colour, f"M{x - 9} 30 l1 -13 l7 6z M{x + 9} 30 l-1 -13 l-7 6z"),
        circle(x - 3.5, 31, 1.6, NIGHT),
        circle(x + 3.5, 31, 1.6, NIGHT),
        circle(x, 35, 1.3, "#e8718d"),
    ]


def pets():
    dog = [
        ellipse(64, 51, 13, 11, "#c98a58"),
        circle(64, 33, 10, "#c98a58"),
        ellipse(64, 38, 5.5, 4.5, "#fff3e2"),
        path("#8a5434", "M55 25 q-7 2 -6 15 q6 2 8 -6z M73 25 q7 2 6 15 q-6 2 -8 -6z"),  # hanging ears
        circle(60, 31, 1.7, NIGHT),
        circle(68, 31, 1.7, NIGHT),
        ellipse(64, 36, 2, 1.5, NIGHT),
        path("#f5788a", "M62 40 h4 v3 a2 2 0 0 1 -4 0z"),
    ]
    return [*cat(24, "#f0a35a"), *dog, *cat(104, "#fffaf0")]


def bone(x, y, size, colour):
    ends = [circle(x + a * size, y + b * 0.3 * size, 0.36 * size, colour) for a in (-1, 1) for b in (-1, 1)]
    return [rect(x - size, y - 0.28 * size, 2 * size, 0.56 * size, colour), *ends]


def fish(x, y, colour):
    tail = path(colour, f"M{x + 3} {y} l8 -6 v12z")
    return [tail, ellipse(x - 1, y, 8, 5.5, colour), circle(x - 5, y - 1, 1.2, NIGHT)]


def cafe():
    """For paws, mostly."""
    parts = [rect(0, 48, 128, 16, WOOD), rect(0, 12, 128, 3, WOOD)]
    parts += [rect(x, 4, 7, 8, "#ffffff") for x in range(8, 120, 14)]
    for x, dough in ((8, "#d98f5a"), (34, "#f3a0b8"), (60, "#8f5a44"), (86, "#f5cf6a")):
        parts += [rect(x, 34, 18, 14, dough), rect(x, 31, 18, 5, "#fff6ea")]
    parts += [*bone(17, 25, 8, "#c97a3c"), *bone(69, 25, 8, "#c97a3c")]
    parts += [*fish(43, 25, "#e8714a"), *fish(95, 25, "#e8714a")]
    return parts + [paw(x, 56, 5, "#ffe9c4") for x in range(17, 100, 26)]


def arcade():
    parts = []
    for x, colour, spark in (
        (6, "#ff4f9a", "#6ff6ff"),
        (36, "#2fc6d6", "#ff7ac0"),
        (66, "#ffb02e", "#7dff8a"),
        (96, "#8f5bff", "#ffd84a"),
    ):
        parts += [
            path(colour, f"M{x} 62 V16 q0 -6 6 -6 h14 q6 0 6 6 V62z"),
            rect(x + 4, 18, 18, 15, "#17123a"),
            rect(x + 7, 21, 5, 5, spark),
            rect(x + 14, 26, 4, 4, "#fff27a"),
            rect(x + 3, 37, 20, 4, "#ffffff", 'opacity=".7"'),
            circle(x + 9, 45, 2.4, spark),
        ]
    return parts


def photo():
    """Prints above a camera."""
    parts = []
    for x, colour, turned in ((8, "#f08ba8", -6), (38, "#6fc3b0", 4), (68, "#f3b85c", -3), (96, "#9d84dc", 6)):
        print_ = rect(x, 8, 24, 28, "#ffffff") + rect(x + 3, 11, 18, 17, colour) + circle(x + 12, 22, 5, "#ffe1c9")
        parts.append(f'<g transform="rotate({turned} {x + 12} 22)">{print_}</g>')
    return [*parts, rect(46, 44, 36, 18, "#3c3358"), circle(64, 53, 8, "#8fc4ee"), circle(64, 53, 4, NIGHT)]


def rink():
    parts = []
    for x, colour in ((10, "#ffffff"), (50, "#ff8fb4"), (90, "#7b6fd6")):
        parts.append(path(colour, f"M{x} 18 h12 v16 q10 2 14 8 v6 h-26z"))
        parts.append(rect(x - 1, 47, 28, 4, "#7d8fa8"))
        for wheel in (x + 5, x + 21):
            parts += [circle(wheel, 54, 4.4, "#ff8a3a"), circle(wheel, 54, 1.6, "#fff8ec")]
    return parts


def flowers():
    chance, parts = random.Random(2), []
    for x, colour in ((16, "#ff6f9c"), (48, "#ffc93c"), (80, "#9a6fe0"), (112, "#ff8a5c")):
        parts.append(path("#c8734f", f"M{x - 8} 44 h16 l-3 18 h-10z"))
        for shade in ("#4f9a4a", "#5fb058", "#4f9a4a", colour, colour, colour, "#fff"):
            parts.append(circle(x + chance.uniform(-11, 11), chance.uniform(18, 42), 5, shade))
    return parts


def draw_shops():
    pane = path("#fff", "M14 3 L34 3 L8 61 L3 61 V28z M44 3 h8 L26 61 h-8z", 'opacity=".12"')
    frame = rect(1, 1, 126, 62, "none", 'stroke="#fff8ec" stroke-width="3"') + pane
    shows = (
        (clothes, "#ffd9a8", "#fff1cf"),
        (hair, "#e6c6ff", "#fff0fb"),
        (pets, "#bfeede", "#f4ffe9"),
        (cafe, "#ffcb85", "#ffeec2"),
        (arcade, "#2a1c66", "#6b2f9e"),
        (photo, "#cfe8ff", "#fff8e6"),
        (rink, "#a9dcff", "#f2fbff"),
        (flowers, "#ffe0ec", "#fffbe6"),
    )
    return f'<g transform="scale(2)">{sheet(shows, 2, 128, 64, frame)}</g>'  # one stands right before them


def draw_signs(words):
    """Each word, its ground and its ink, between two stars or paws."""
    rows = []
    for i, (shop, (word, ground, ink)) in enumerate(words.items()):
        rim = rect(3, 3, 250, 26, "none", f'stroke="{ink}" stroke-width="1.6" rx="5" opacity=".8"')
        if shop in ("cafe", "treats"):
            ends = [paw(x, 16, 7, ink) for x in (22, 234)]
        else:
            ends = [path(ink, f"M{x} 9 l2 5 5 2 -5 2 -2 5 -2 -5 -5 -2 5 -2z") for x in (22, 234)]
        rows.append(group(0, 32 * i, rect(0, 0, 256, 32, ground), rim, text(128, 24.5, word, 26, ink, 5), *ends))
    return "".join(rows)
