"""What repeats on surfaces: grey, since each face gives it its colour. And what shines in the sky and in glass."""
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


def draw_paving():
    """Stones of three tints, lit at their upper left edge and worn in places."""
    chance, parts = random.Random(5), [rect(0, 0, 128, 128, "#c3afb2")]
    tints = ((255, 247, 238), (250, 232, 226), (236, 226, 240), (255, 240, 220))
    for row in range(4):
        x = (0, -22, -9, -31)[row]
        for width in (38, 50, 40):
            tint, level = chance.choice(tints), chance.uniform(0.87, 1)
            colour = "#%02x%02x%02x" % tuple(int(i * level) for i in tint)
            for shift in (0, 128):
                left, top = x + shift + 1.1, row * 32 + 1.1
                edge = f"M{left + 1.6} {top + 26} V{top + 4} q0 -2.6 2.6 -2.6 H{left + width - 7}"
                parts.append(rect(left, top, width - 2.2, 29.8, "#9a8490", 'rx="4" opacity=".5"'))
                parts.append(rect(left, top, width - 3.4, 28.4, colour, 'rx="4"'))
                parts.append(line("#fff", 1.5, edge, 'opacity=".6"'))
            x += width

    def worn(c):
        return ellipse(0, 0, c.uniform(1, 6), c.uniform(1, 3), c.choice(("#fff", "#a08a9c")), 'opacity=".14"')

    return "".join(parts) + scattered(128, 26, 3, worn)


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
    def blade(c):
        turn, shade = turned(c, -24, 24), grey(c.choice((205, 216, 240, 252)))
        return path(shade, "M-1.4 4 L0 -5 L1.4 4z", turn)

    return rect(0, 0, 64, 64, grey(228)) + scattered(64, 150, 12, blade)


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


def draw_cloud():
    """And below it a round glow and a ray of light."""

    def white(offset, opacity):
        return f'<stop offset="{offset}" stop-color="#fff" stop-opacity="{opacity}"/>'

    parts = [
        f'<radialGradient id="glow">{white(0, 0.9)}{white(0.35, 0.42)}{white(1, 0)}</radialGradient>',
        f'<linearGradient id="ray" x2="0" y2="1">{white(0, 0.62)}{white(1, 0)}</linearGradient>',
        f'<radialGradient id="cloud">{white(0.1, 0.95)}{white(1, 0)}</radialGradient>',
        circle(32, 96, 31, "url(#glow)"),
    ]
    parts += [rect(67 + 5 * i, 64, 58 - 10 * i, 64, "url(#ray)", 'opacity=".24"') for i in range(6)]
    for x, y, r in ((30, 42, 28), (50, 32, 28), (72, 28, 30), (92, 40, 30), (62, 40, 46), (24, 46, 20), (106, 46, 20)):
        parts.append(ellipse(x, y, r, r * 0.45, "url(#cloud)"))
    return "".join(parts)
