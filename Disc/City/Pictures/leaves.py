"""Bunches of leaves, of twigs and of blossoms, with nothing around them: four to a sheet. Grey, as all that its faces
colour.
"""
import math
import random

from Pictures.patterns import grey
from Pictures.svg import circle, group, line, path

SIDE = 128


def bunch(chance, count, rim, shape):
    """The outermost lie at the bottom and look outwards; light falls from above."""
    parts = []
    for i in range(count):
        part = 1 - i / count  # from the rim to the middle
        angle, far = 2.4 * i + chance.uniform(-0.4, 0.4), rim * part**0.55 * chance.uniform(0.84, 1.06)
        x, y = far * math.cos(angle), far * math.sin(angle)
        level = 204 - 30 * part - 0.7 * y + chance.uniform(-30, 30)
        turn = math.degrees(angle) + chance.uniform(-1, 1) * (40 + 140 * (1 - part))
        parts.append(group(f"{SIDE / 2 + x:.1f}", f"{SIDE / 2 + y:.1f}", shape(chance, turn, min(max(level, 90), 232))))
    return "".join(parts)


def leaf(chance, turn, level):
    """With a lighter half."""
    long, wide = chance.uniform(15, 19), chance.uniform(9, 11.5)

    def bow(out, way=1):
        return f"{-0.5 * way * long:.1f} {out:.1f} {0.4 * way * long:.1f} {out:.1f}"

    outline = f"M{-long:.1f} 0 C{bow(-wide)} {long:.1f} 0 C{bow(wide, -1)} {-long:.1f} 0z"
    whole = path(grey(level - 26), outline)
    lit = path(grey(level + 22), f"M{-long:.1f} 0 C{bow(-wide)} {long:.1f} 0 Q0 2 {-long:.1f} 0z")
    shade = path(grey(70), outline, 'transform="scale(1.08)" opacity=".55"')
    below, drawn = (f'<g transform="rotate({turn:.0f})">{shapes}</g>' for shapes in (shade, whole + lit))
    return group(0, 2.5, below) + drawn


def twig(chance, turn, level):
    """Small leaves, as hedges have them."""
    return f'<g transform="scale(0.62)">{leaf(chance, turn, level)}</g>'


def blossom(chance, turn, level):
    size, shade = chance.uniform(7, 9), grey(min(255, level + 22))
    places = ((size * math.cos(a), size * math.sin(a)) for a in (1.2566 * i + turn for i in range(5)))
    petals = "".join(circle(f"{x:.1f}", f"{y:.1f}", f"{0.72 * size:.1f}", shade) for x, y in places)
    return petals + circle(0, 0, f"{0.36 * size:.1f}", grey(level - 50))


def sheet(count, rim, shape):
    chance = random.Random(8)
    bunches = (group(SIDE * (i % 2), SIDE * (i // 2), bunch(chance, count, rim, shape)) for i in range(4))
    return f'<g transform="scale(0.5)">{"".join(bunches)}</g>'


def snowy(drawn):
    """The same in winter, in its own colours: dark, with snow on whatever can carry some."""
    chance, snow = random.Random(5), []
    for i in range(4):
        for k in range(13):
            part = (k + 0.5) / 13  # from the top down, ever less of it
            reach = 40 * math.sin(math.pi * (0.18 + 0.55 * part))
            x, y = SIDE / 2 + chance.uniform(-1, 1) * reach, 22 + 66 * part
            wide = chance.uniform(13, 20) * (1.15 - 0.6 * part)
            for dy, colour in ((0.2, "#8fb0d8"), (0, "#f6faff")):
                pillow = f"M-1 {dy + 0.2} q0.4 -1 1 -0.8 t1 0.8 q-0.5 0.25 -1 0.06 t-1 -0.06z"
                shape = path(colour, pillow, f'transform="scale({wide:.1f})"')
                snow.append(group(f"{SIDE * (i % 2) + x:.1f}", f"{SIDE * (i // 2) + y:.1f}", shape))
    cold = "0.36 0 0 0 0  0 0.66 0 0 0  0 0 0.64 0 0  0 0 0 1 0"
    tint = f'<filter id="cold" color-interpolation-filters="sRGB"><feColorMatrix values="{cold}"/></filter>'
    return f'{tint}<g filter="url(#cold)">{drawn}</g><g transform="scale(0.5)">{"".join(snow)}</g>'


def draw_sprigs():
    return sheet(46, 43, leaf)


def draw_twigs():
    return sheet(100, 49, twig)


def draw_blossoms():
    return sheet(52, 46, blossom)


def draw_bark():
    """Ridges that run up, with knots."""
    chance, parts = random.Random(2), [f'<rect width="64" height="64" fill="{grey(205)}"/>']
    for _ in range(34):
        x, y, long = chance.uniform(0, 64), chance.uniform(0, 64), chance.uniform(14, 34)
        shade, width = grey(chance.choice((150, 172, 228, 246))), chance.uniform(1, 3)
        for dx in (-64, 0, 64):
            for dy in (-64, 0, 64):
                way = f"M{x + dx:.1f} {y + dy:.1f} q{2.5:.1f} {long / 2:.1f} 0 {long:.1f}"
                parts.append(line(shade, f"{width:.1f}", way, 'stroke-linecap="round" opacity=".7"'))
    return "".join(parts)
