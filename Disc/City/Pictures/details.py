"""What makes a city lived in: flowers, washing on a line, and chalk on the ground."""
import math
import random

from Pictures.svg import ROUND, circle, ellipse, group, line, path, rect

GREENS = ("#3f8f4a", "#5aa850", "#7cc05c", "#2f7a4c")
PLANTED = {  # how they blossom, and in what colours
    "summer": (
        ("tulip", "#ff5f7c"),
        ("daisy", "#ffffff"),
        ("tulip", "#ffc93c"),
        ("ball", "#b07fe8"),
        ("daisy", "#ffb3d0"),
    ),
    "autumn": (
        ("daisy", "#c05aa8"),
        ("ball", "#e8782c"),
        ("daisy", "#ffb43c"),
        ("ball", "#a8468c"),
        ("daisy", "#fff0d0"),
    ),
    "winter": (
        ("berry", "#e8405c"),
        ("snow", "#f4f8ff"),
        ("berry", "#ffd65c"),
        ("snow", "#ffffff"),
        ("snow", "#dfeaff"),
    ),
}


def blossom(kind, colour, size):
    if kind == "tulip":
        larger = f'transform="scale({size})"'
        cup = path(colour, "M-1 -1 q.5 .7 1 0 q.5 .7 1 0 q0 2 -1 2 t-1 -2z", larger)
        return cup + path("#fff", "M-.7 -.4 q0 1 .5 1z", f'{larger} opacity=".4"')
    if kind == "daisy":
        ways = (2 * math.pi * i / 7 for i in range(7))
        petals = "".join(
            circle(f"{size * math.cos(a):.1f}", f"{size * math.sin(a):.1f}", 0.55 * size, colour) for a in ways
        )
        return petals + circle(0, 0, 0.55 * size, "#ffc93c")
    if kind == "ball":
        spots = ((0, 0), (-0.6, 0.5), (0.6, 0.5), (0, -0.7), (0, 1.1))
        dots = "".join(circle(x * size, y * size, 0.6 * size, colour) for x, y in spots)
        return dots + circle(-0.2 * size, -0.6 * size, 0.3 * size, "#fff", 'opacity=".45"')
    if kind == "berry":
        return circle(0, 0, 0.7 * size, colour) + circle(-0.2 * size, -0.2 * size, 0.2 * size, "#fff")
    return ellipse(0, 0, 1.7 * size, 0.9 * size, "#b4cce8") + ellipse(0, -1, 1.7 * size, 0.8 * size, colour)


def plant(chance, x, ground, high, flower):
    """A stalk with its leaves, which comes in again at the other side."""
    lean, shade = chance.uniform(-3, 3), chance.choice(GREENS)
    way = f"M0 0 q0 {-high / 2:.1f} {lean:.1f} {-high:.1f}"
    leaves = ""
    for side, low, most in ((-1, 0.5, 0.8), (1, 0.4, 0.75)):
        out, up = 5 * side + lean, high * chance.uniform(low, most)
        blade = f"q{9 * side} {-high / 4:.1f} {out:.1f} {-up:.1f} q{-5 * side} {high / 5:.1f} {-out:.1f} {up:.1f}z"
        leaves += path(chance.choice(GREENS), "M0 0 " + blade)
    top = group(f"{lean:.1f}", f"{-high:.1f}", blossom(*flower, round(chance.uniform(3.2, 4.6), 1))) if flower else ""
    drawn = line(shade, 1.6, way, ROUND) + leaves + top
    return "".join(group(f"{x + shift:.1f}", ground, drawn) for shift in (-256, 0, 256))


def draw_flowers(season):
    """A row that goes on where it begins."""
    chance, parts = random.Random(6), []
    for high in (46, 36, 26, 16):  # the tall ones stand behind
        for i in range(20):
            x = 12.8 * (i + chance.uniform(0, 0.9))
            flower = PLANTED[season][int(x / 19) % 5] if chance.random() < 0.8 else None
            parts.append(plant(chance, x, 64, high + chance.uniform(-4, 4), flower))
    return "".join(parts)


def draw_tufts():
    """Grass by itself, and with three kinds of flowers."""
    chance, parts = random.Random(4), []
    for i, flower in enumerate((None, ("daisy", "#ffffff"), ("ball", "#ff8fb8"), ("tulip", "#ffd84a"))):
        for k in range(15):
            x, high = 64 * i + 32 + (k - 7) * 2.6, chance.uniform(12, 26) * (1.2 - abs(k - 7) / 12)
            bend = (k - 7) * 1.3 + chance.uniform(-2, 2)
            colour = chance.choice(("#5a9a3c", "#7cb84a", "#98cc5c", "#b4dc70"))
            blade = f"q{bend / 4:.1f} {-0.6 * high:.1f} {bend + 1.6:.1f} {-high:.1f}"
            back = f"q{-bend / 2:.1f} {high / 2:.1f} 1.6 {high:.1f}z"
            parts.append(path(colour, f"M{x - 1.6:.1f} 32 {blade} {back}"))
        for x, y in ((18, 12), (32, 7), (45, 13), (26, 19), (40, 21)) if flower else ():
            parts.append(group(64 * i + x, y, blossom(*flower, 3)))
    return "".join(parts)


def draw_washing():
    """Six things, with their pegs."""
    shirt = "M9 5 L2 14 L8 20 L11 17 V42 H31 V17 L34 20 L40 14 L33 5 Q21 11 9 5z"
    dress = "M13 4 V18 L4 50 Q21 55 38 50 L29 18 V4 Q21 12 13 4z"
    trousers = "M10 4 H32 L36 50 H24 L21 20 L18 50 H6z"
    sock = "M0 0 H9 V22 L18 30 Q19 36 12 36 L2 28 Q0 26 0 22z"
    stripes = "".join(rect(0, y, 42, 3, "#ff6f8f") for y in range(12, 44, 7))
    dots = "".join(circle(x, y, 2, "#fff") for x in range(6, 40, 8) for y in range(14 + x % 3 * 3, 54, 9))

    def printed(name, colour, way, pattern):
        cut = f'<clipPath id="{name}">{path("#000", way)}</clipPath>'
        return f'{path(colour, way)}{cut}<g clip-path="url(#{name})">{pattern}</g>'

    things = (
        printed("shirt", "#fff8ec", shirt, stripes),
        printed("dress", "#8f6fe0", dress, dots),
        group(2, 4, path("#ffc93c", sock)) + group(23, 4, path("#4fc9b8", sock)),
        path("#5a8fd8", trousers) + line("#fff8ec", 1.4, "M11 8 H31 M21 8 V18"),
        rect(3, 4, 36, 44, "#ff9f6a") + "".join(rect(3, y, 36, 4, "#fff0d8") for y in (9, 37)),
        rect(4, 4, 34, 34, "#fff8ec") + path("#ff5f94", "M21 31 q-14 -9 -9 -16 q6 -5 9 2 q3 -7 9 -2 q5 7 -9 16z"),
    )  # fmt: skip
    pegs = rect(10, 1, 2.6, 7, "#c98a58") + rect(30, 1, 2.6, 7, "#c98a58")
    return "".join(group(42.6 * i, 0, thing, pegs) for i, thing in enumerate(things))


def draw_chalk():
    """By children: hopscotch, a sun, a cat and a fish."""
    white, rose, yellow, blue = "#fffaf0", "#ff9fc0", "#ffe27a", "#9fdcff"
    boxes = "".join(f"M{x} {y} h40 v-24 h-40z" for x, y in ((44, 122), (44, 98), (24, 74), (64, 74), (44, 50)))
    numbers = (
        "M64 116 v-13 M58 80 q12 -5 6 5 l-6 7 h12 M40 56 h8 l-5 5 q9 2 0 8 M80 56 l-4 8 h10 M83 60 v10"
        " M70 32 h-9 v6 q11 -2 6 7 h-6"
    )
    whiskers = "M50 62 v5 M78 62 v5 M58 78 q6 6 6 0 q0 6 6 0 M30 74 l-18 -4 M30 82 l-18 4 M98 74 l18 -4 M98 82 l18 4"
    ways = [(math.cos(math.pi * i / 6), math.sin(math.pi * i / 6)) for i in range(12)]
    rays = "".join(f"M{64 + 34 * a:.0f} {64 + 34 * b:.0f} l{20 * a:.0f} {20 * b:.0f}" for a, b in ways)
    fields = (
        line(white, 4, boxes + "M44 26 a20 20 0 0 1 40 0") + line(rose, 4, numbers),
        line(yellow, 5, f"M90 64 a26 26 0 1 0 -52 0 a26 26 0 1 0 52 0 {rays}")
        + line(rose, 4, "M54 58 v3 M74 58 v3 M52 70 q12 12 24 0"),
        line(blue, 4.5, "M34 66 L32 30 L50 44 H78 L96 30 L94 66 q0 32 -30 32 t-30 -32z") + line(white, 4, whiskers),
        line(rose, 4.5, "M20 64 q34 -40 72 0 q-38 40 -72 0z M90 64 L114 44 V84z")
        + line(blue, 4, "M40 60 v4 M56 50 q8 14 0 28 M68 52 q8 12 0 24")
        + line(white, 4, "M104 30 a6 6 0 1 0 .1 0 M116 14 a4 4 0 1 0 .1 0"),
    )
    rough = (
        '<filter id="rough" x="-.1" y="-.1" width="1.2" height="1.2">'
        '<feTurbulence baseFrequency=".35" numOctaves="2" result="grain"/>'
        '<feDisplacementMap in="SourceGraphic" in2="grain" scale="5"/></filter>'
    )
    drawn = "".join(group(128 * (i % 2), 128 * (i // 2), f"<g {ROUND}>{field}</g>") for i, field in enumerate(fields))
    return f'{rough}<g filter="url(#rough)" opacity=".88">{drawn}</g>'


def draw_fallen():
    """What lies below trees in autumn: four kinds of leaves, with their ribs."""
    maple = "M0 -14 L4 -7 L11 -10 L9 -3 L15 1 L8 4 L9 10 L2 7 L0 15 L-2 7 L-9 10 L-8 4 L-15 1 L-9 -3 L-11 -10 L-4 -7z"
    oak = (
        "M0 -15 q6 1 4 6 q6 0 4 6 q6 2 2 7 q2 5 -5 5 L1 15 h-2 l-4 -6 q-7 0 -5 -5 q-4 -5 2 -7 q-2 -6 4 -6 q-2 -5 4 -6z"
    )
    beech = "M0 -15 C10 -9 11 4 1 11 V15 H-1 V11 C-11 4 -10 -9 0 -15z"
    birch = "M0 -15 L9 2 Q9 9 1 9 V15 H-1 V9 Q-9 9 -9 2z"
    ribs = "M0 -11 V12 M0 -3 L6 -7 M0 -3 L-6 -7 M0 4 L6 -1 M0 4 L-6 -1"
    parts = []
    for i, way in enumerate((maple, oak, beech, birch)):
        parts.append(group(16 + 32 * (i % 2), 16 + 32 * (i // 2), path("#f4f4f4", way), line("#a8a8a8", 1.1, ribs)))
    return "".join(parts)
