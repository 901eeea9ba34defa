"""What repeats on surfaces: grey, since each face gives it its colour."""
import random

from Pictures.svg import circle, ellipse, group, line, path, rect


def scattered(side, count, seed, shape):
    """What reaches over an edge comes in again on the other side."""
    chance, parts = random.Random(seed), []
    for _ in range(count):
        x, y = chance.uniform(0, side), chance.uniform(0, side)
        drawn = shape(chance)
        parts += [
            group(x + dx, y + dy, drawn)
            for dx in (-side, 0, side)
            for dy in (-side, 0, side)
            if -30 < x + dx < side + 30 and -30 < y + dy < side + 30
        ]
    return "".join(parts)


def grey(value):
    return f"#{int(value):02x}{int(value):02x}{int(value):02x}"


def turned(chance, low, high):
    return f'transform="rotate({chance.uniform(low, high):.0f})"'


def stone(chance, width, height, round_off):
    """One of three tints, lit at its upper left edge, worn and chipped."""
    tints = ((255, 247, 238), (250, 230, 222), (232, 224, 240), (255, 238, 214), (244, 222, 226))
    tint, level = chance.choice(tints), chance.uniform(0.84, 1)
    colour = "#%02x%02x%02x" % tuple(int(i * level) for i in tint)
    bow = round_off - 1.2
    edge = f"M1.2 {height - 3} V{round_off} q0 {-bow} {bow} {-bow} H{width - 4}"
    low = f"M3 {height - 1} H{width - round_off} q{bow} 0 {bow} {-bow} V3"
    parts = [
        rect(0, 0, width, height, colour, f'rx="{round_off}"'),
        line("#8a7488", 1.1, low, 'opacity=".45"'),
        line("#fff", 1.1, edge, 'opacity=".75"'),
    ]
    for _ in range(int(width * height / 90)):  # pores and veins
        pore = ellipse(0, 0, chance.uniform(0.4, 2.6), chance.uniform(0.3, 0.9), chance.choice(("#fff", "#8f7890")))
        x, y = chance.uniform(3, width - 4), chance.uniform(3, height - 4)
        parts.append(f'<g opacity=".22">{group(f"{x:.1f}", f"{y:.1f}", pore)}</g>')
    return "".join(parts)


def laid(width, height, rows, joint, round_off, seed, lengths):
    """Rows of stones, whose last one goes on at the beginning. In the joints lie sand and moss."""
    chance, parts, high = random.Random(seed), [rect(0, 0, width, height, "#9c8590")], height / rows
    for _ in range(round(width * height / 80)):
        x, y, size = chance.uniform(0, width), chance.uniform(0, height), chance.uniform(0.6, 1.8)
        parts.append(circle(f"{x:.1f}", f"{y:.1f}", size, chance.choice(("#8aa070", "#c4ac9c", "#83707f"))))
    for row in range(rows):
        x = -chance.uniform(4, 0.8 * lengths[0])
        count = round(width * len(lengths) / sum(lengths))
        own = [chance.uniform(0.8, 1.2) * lengths[i % len(lengths)] for i in range(count)]
        own = [size * width / sum(own) for size in own]
        for size in own:
            drawn = stone(chance, round(size - joint, 1), round(high - joint, 1), round_off)
            for shift in (0, width):
                parts.append(group(f"{x + shift + joint / 2:.1f}", f"{row * high + joint / 2:.1f}", drawn))
            x += size
    return "".join(parts)


def draw_paving():
    return f'<g transform="scale(2)">{laid(128, 128, 5, 1.7, 3, 5, (34, 27, 38))}</g>'


def draw_cobbles():
    """For rings and gutters: four rows."""
    return laid(128, 128, 4, 3.4, 7, 7, (30, 25, 28))


def draw_kerb():
    return laid(128, 32, 1, 2.4, 4, 3, (44, 38))


def draw_plaster():
    def patch(c):
        return ellipse(0, 0, c.uniform(4, 13), c.uniform(2, 6), c.choice(("#ffffff", "#d8d0dc")), 'opacity=".12"')

    return rect(0, 0, 64, 64, grey(253)) + scattered(64, 60, 1, patch)


def draw_ice():
    """Clouds below it, and what skates have cut: long bows, most of them faint."""

    def cloud(c):
        return ellipse(0, 0, c.uniform(8, 26), c.uniform(4, 12), c.choice(("#fff", "#a8a8a8")), 'opacity=".1"')

    def cut(c):
        bow = f"M{-c.uniform(10, 28):.1f} 0 Q0 {c.uniform(-12, 12):.1f} {c.uniform(10, 28):.1f} 0"
        turn, width, opacity = turned(c, 0, 360), c.uniform(0.5, 1.1), c.uniform(0.3, 0.9)
        return line("#fff", f"{width:.1f}", bow, f'{turn} opacity="{opacity:.2f}"')

    return rect(0, 0, 128, 128, grey(232)) + scattered(128, 40, 4, cloud) + scattered(128, 46, 6, cut)


def draw_bricks():
    parts = [rect(0, 0, 64, 64, grey(250))]
    for row in range(8):
        for column in range(-1, 4):
            level = random.Random(row * 7 + column % 4).uniform(206, 236)
            parts.append(rect(column * 16 + (8 if row % 2 else 0) + 0.5, row * 8 + 0.5, 15, 7, grey(level), 'rx="1"'))
    return "".join(parts)


def draw_leaves():
    def leaf(c):
        turn, shade = turned(c, 0, 360), grey(c.choice((150, 178, 205, 228, 250)))
        return path(shade, "M-8 0 Q0 -6 8 0 Q0 6 -8 0z", turn)

    return rect(0, 0, 128, 128, grey(186)) + scattered(128, 330, 6, leaf)


def draw_petals():
    def flower(c):
        shade, turn = grey(c.choice((200, 228, 242, 255))), turned(c, 0, 72)
        places = ((0, -3), (2.9, -0.9), (1.8, 2.4), (-1.8, 2.4), (-2.9, -0.9))
        return f'<g {turn}>{"".join(circle(x, y, 2.3, shade) for x, y in places)}</g>'

    return rect(0, 0, 64, 64, grey(190)) + scattered(64, 70, 21, flower)


def draw_grass():
    """Blades over lighter and darker patches, with clover in between."""

    def patch(c):
        return ellipse(0, 0, c.uniform(8, 22), c.uniform(6, 14), c.choice(("#fff", "#8c8c8c")), 'opacity=".09"')

    def blade(c):
        turn, shade, high = turned(c, -32, 32), grey(c.choice((172, 196, 222, 246, 255))), c.uniform(5, 9)
        return path(shade, f"M-1.3 3 L0 {-high:.1f} L1.3 3z", turn)

    def clover(c):
        shade = grey(c.choice((190, 236)))
        return "".join(circle(x, y, 1.7, shade) for x, y in ((0, -1.7), (-1.6, 0.9), (1.6, 0.9)))

    blades = scattered(128, 430, 12, blade) + scattered(128, 34, 13, clover)
    return rect(0, 0, 128, 128, grey(212)) + scattered(128, 26, 14, patch) + blades


def draw_tiles():
    """Each reaches over the row below it."""
    parts = []
    for row in range(-1, 5):
        for column in range(-1, 5):
            x, y = column * 16 + (8 if row % 2 else 0), row * 16
            level = random.Random(row % 4 * 9 + column % 4).uniform(216, 250)
            tile = path(grey(level), f"M{x + 0.7} {y} v12 q7.3 11 14.6 0 v-12z")
            parts.append(tile + line("#fff", 1, f"M{x + 2} {y + 12} q6 8 12 0", 'opacity=".5"'))
    return rect(0, 0, 64, 64, grey(176)) + "".join(reversed(parts))


def draw_planks():
    parts = []
    for row, (level, joint) in enumerate(((236, 12), (222, 44), (246, 28), (229, 60))):
        y = row * 16
        parts += [
            rect(0, y, 64, 16, grey(level)),
            rect(0, y, 64, 1.4, grey(170)),
            rect(joint, y, 1.2, 16, grey(178)),
            line(grey(206), 1, f"M0 {y + 6} q16 3 32 0 t32 0 M0 {y + 11} q16 -2 32 0 t32 0"),
        ]
    return "".join(parts)


def draw_water():
    def wave(c):
        way = f"M-12 0 q6 -{c.uniform(3, 6):.1f} 12 0 t12 0"
        return line("#fff", f"{c.uniform(1.4, 3.2):.1f}", way, 'opacity=".95"')

    return rect(0, 0, 64, 64, grey(190)) + scattered(64, 16, 9, wave)
