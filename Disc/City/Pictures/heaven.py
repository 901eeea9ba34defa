"""Clouds, and the towers behind the roofs, in the light of each season."""
import math
import random

from Pictures.svg import circle, path, rect

LIGHTS = {  # of towers: the sunny side, the other one, windows, and the haze at their feet
    "summer": ("#d6dcf0", "#94aad8", "#f6faff", "#e0e9f4"),
    "autumn": ("#f0b08c", "#a87aa8", "#ffe2a0", "#f8c8a4"),
    "winter": ("#6a74b8", "#464c94", "#ffdc8c", "#8f8cc8"),
}


def mixed(a, b, part):
    a, b = (tuple(int(colour[i : i + 2], 16) for i in (1, 3, 5)) for colour in (a, b))
    return "#" + "".join(f"{round(i + (j - i) * part):02x}" for i, j in zip(a, b))


def cumulus(chance, width, height):
    """Flat below, and heaped up in the middle. Light comes from the upper left."""
    parts = []
    for row in range(6):
        count = 5 + 3 * row
        for i in range(count):
            x = (i + chance.uniform(0.2, 0.8)) / count
            top = math.sin(math.pi * x) ** 0.8 * (0.78 + 0.22 * math.sin(9 * x))
            y = height * (1 - 0.16 - 0.62 * top * (1 - row / 6))
            size = height * (0.2 - 0.017 * row) * (0.4 + 0.6 * math.sin(math.pi * x)) * chance.uniform(0.8, 1.25)
            parts.append(circle(f"{width * (0.1 + 0.8 * x):.1f}", f"{y:.1f}", f"{size:.1f}", "url(#puff)"))
    return "".join(parts)


def draw_cloud():
    """And below it a round glow and a ray of light."""

    def white(offset, opacity):
        return f'<stop offset="{offset}" stop-color="#fff" stop-opacity="{opacity}"/>'

    puff = (
        '<radialGradient id="puff" cx=".36" cy=".3" r=".72"><stop stop-color="#fff"/>'
        '<stop offset=".45" stop-color="#fbf6fa"/><stop offset=".8" stop-color="#ccd0e6"/>'
        '<stop offset="1" stop-color="#bfc6e2" stop-opacity="0"/></radialGradient>'
    )
    parts = [
        puff,
        cumulus(random.Random(11), 256, 128),
        f'<radialGradient id="glow">{white(0, 0.9)}{white(0.35, 0.42)}{white(1, 0)}</radialGradient>',
        f'<linearGradient id="ray" x2="0" y2="1">{white(0, 0.62)}{white(1, 0)}</linearGradient>',
        circle(64, 192, 62, "url(#glow)"),
    ]
    parts += [rect(134 + 10 * i, 128, 116 - 20 * i, 128, "url(#ray)", 'opacity=".24"') for i in range(6)]
    return "".join(parts)


def draw_sunshine():
    """As it lies on the floor behind a window: with the shadows of its bars."""
    blur = '<filter id="soft"><feGaussianBlur stdDeviation="1.1"/></filter>'
    panes = "".join(rect(x, y, 25, high, "#fff") for x in (5, 34) for y, high in ((5, 32), (41, 18)))
    return f'{blur}<g filter="url(#soft)" opacity=".55">{panes}</g>'


def tower(chance, x, width, height, colours, pale):
    """Two sides of it, its windows, and what it ends in. The further below, the more haze."""
    lit, shade, window, haze = colours
    lit, shade, window = (mixed(colour, haze, pale) for colour in (lit, shade, window))
    ground = 128
    top, edge, end, middle = ground - height, x + width * 0.42, x + width, x + width / 2
    parts, fills = [], []
    for colour in (lit, shade):
        name, way = f"t{x}_{height}_{len(fills)}", f'x2="0" y1="{ground - 100}" y2="{ground}"'
        stops = f'<stop stop-color="{colour}"/><stop offset="1" stop-color="{mixed(colour, haze, 0.85)}"/>'
        parts.append(f'<linearGradient id="{name}" gradientUnits="userSpaceOnUse" {way}>{stops}</linearGradient>')
        fills.append(f"url(#{name})")
    kind = chance.choice(
        ("flat", "steps", "gable", "spire", "dome", "steps") if height + 1.8 * width < 122 else ("flat", "steps")
    )
    if kind == "steps":
        for inset, rise in ((0.14, 8), (0.3, 15)):
            parts.append(rect(x + inset * width, top - rise, (0.42 - inset) * width, rise + 1, fills[0]))
            parts.append(rect(edge, top - rise, (0.58 - inset) * width, rise + 1, fills[1]))
    if kind in ("gable", "spire"):
        rise = 0.6 * width if kind == "gable" else 1.7 * width
        inset = 0 if kind == "gable" else 0.22 * width
        parts.append(path(fills[0], f"M{x + inset} {top + 0.5} L{middle} {top - rise} L{edge} {top + 0.5}z"))
        parts.append(path(fills[1], f"M{edge} {top + 0.5} L{middle} {top - rise} L{end - inset} {top + 0.5}z"))
    if kind == "dome":
        high, bow = top - width / 2, f"A{width / 2 - 2} {width / 2} 0 0 1"
        parts.append(path(fills[0], f"M{x + 2} {top + 0.5} {bow} {middle} {high} L{edge} {top + 0.5}z"))
        parts.append(path(fills[1], f"M{edge} {top + 0.5} L{middle} {high} {bow} {end - 2} {top + 0.5}z"))
        parts.append(rect(middle - 0.7, high - 7, 1.4, 8, fills[1]))
    parts += [rect(x, top, edge - x, height + 2, fills[0]), rect(edge, top, end - edge, height + 2, fills[1])]
    for row in range(int(min(height, 74) / 6.5) - 1):
        for column in range(int(width / 5)):
            if chance.random() < 0.5:
                left = x + 2.4 + column * (width - 3) / int(width / 5)
                strong = f'opacity="{(0.9 if left > edge else 0.55) * (1 - row / 13):.2f}"'
                parts.append(rect(f"{left:.1f}", f"{top + 5 + 6.5 * row:.1f}", 2, 3.2, window, strong))
    return "".join(parts)


def draw_towers(season):
    """A row that goes on where it begins: pale ones stand behind the near ones."""
    parts, chance, side = [], random.Random(21), 512
    for pale, low, high in ((0.62, 58, 92), (0.0, 20, 62)):
        x, row = 0, []
        while x < side - 12:
            width = min(chance.uniform(17, 34), side - x)
            row.append((x, width, chance.uniform(low, high) * (1.15 if width < 22 else 0.95)))
            x += width * chance.choice((0.8, 0.95, 1, 1.3))
        for x, width, height in sorted(row, key=lambda one: -one[2]):  # the lower ones stand before them
            parts.append(tower(chance, round(x), round(width), round(height), LIGHTS[season], pale))
    return "".join(parts)
