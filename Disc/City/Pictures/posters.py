"""What hangs on walls indoors: posters, and the rows of an audience that are too far off to be built."""
import random

from Pictures.svg import ROUND, circle, ellipse, face, group, head, line, path, rect, sheet, text

NIGHT, GOLD, RED, SKIN = "#2b1b4d", "#ffe3a8", "#d6003c", "#f3d3bd"
CAT, EYE, PENCIL = "#f0a35a", "#2b2140", "#6a5a80"


def star(x, y, size, colour):
    way = "M0 -10 L2.6 -3.4 9.5 -3.1 4.2 1.3 5.9 8.1 0 4.3 -5.9 8.1 -4.2 1.3 -9.5 -3.1 -2.6 -3.4z"
    return path(colour, way, f'transform="translate({x} {y}) scale({size / 10})"')


def shoulders(colour, y):
    return path(colour, f"M8 96 q0 {y - 92} 24 {y - 92} t24 {92 - y}z")


def title(word, y, size, ink, spacing):
    return text(32, y, word, size, ink, spacing)


def gala():
    """A dress between two spotlights."""
    return [
        path("#ffd98a", "M6 0 L16 84 H48 L20 0z M58 0 L48 84 H16 L44 0z", 'opacity=".28"'),
        ellipse(32, 84, 24, 6, GOLD, 'opacity=".8"'),
        path("#ff6f91", "M32 36 l-5 3 2 14 -11 30 h28 l-11 -30 2 -14z"),
        line(SKIN, 2.4, "M27 40 l-9 15 M37 40 l9 -8"),
        circle(32, 30, 5, SKIN),
        path("#5a3526", "M26.6 31 q-.6 -7.6 5.4 -7.6 t5.4 7.6 q-2 -4 -5.4 -4 t-5.4 4z"),
        title("GALA", 18, 17, GOLD, 2),
        star(12, 42, 4, GOLD),
        star(53, 52, 3, GOLD),
        star(50, 26, 3, "#ff9fc0"),
    ]


def brisa():
    """The star, in rays."""
    rays = []
    for x, y, u, v in (
        (1, 0, 0.92, 0.38),
        (0.7, 0.7, 0.38, 0.92),
        (0, 1, -0.38, 0.92),
        (-0.7, 0.7, -0.92, 0.38),
        (-1, 0, -0.92, -0.38),
        (-0.7, -0.7, -0.38, -0.92),
        (0, -1, 0.38, -0.92),
        (0.7, -0.7, 0.92, -0.38),
    ):
        ray = f"M32 44 L{32 + 90 * x} {44 + 90 * y} L{32 + 90 * u} {44 + 90 * v}z"
        rays.append(path(GOLD, ray, 'opacity=".35"'))
    glasses = "M20 41 h10 v5 q-5 4 -10 0z M34 41 h10 v5 q-5 4 -10 0z M29 42 h6"
    return [
        *rays,
        shoulders(NIGHT, 66),
        head(32, 44, 13, "#f0c3a0", "#fff0c4", 1.15),
        path(NIGHT, glasses, f'stroke="{NIGHT}"'),
        path(RED, "M28 51 q4 3 8 0z"),
        star(32, 84, 7, "#ffd34f"),
    ]


def cover():
    """Of a magazine."""
    return [
        shoulders("#ff6f91", 72),
        head(32, 48, 14, "#a8683f", "#2f1d2e"),
        face(32, 48, 14, "#ff5f7a"),
        title("Zizzi", 20, 19, "#d6336c", 0.5),
        rect(4, 62, 15, 2.4, NIGHT),
        rect(4, 67, 11, 2.4, NIGHT),
        rect(47, 80, 13, 9, "#ffffff"),
        rect(49, 82, 9, 5, NIGHT),
    ]


def sketch():
    """Of a dress, with its colours."""
    figure = (
        "M30 21 v5 M24 27 q6 4 12 0 l-2 17 -8 0z M26 44 q-12 18 -14 36 M34 44 q12 18 14 36"
        " M12 80 q18 8 36 0 M24 28 l-7 18 M36 28 l9 12"
    )
    return [
        circle(30, 16, 5, "none", f'stroke="{PENCIL}" stroke-width="1.3"'),
        line(PENCIL, 1.3, figure, ROUND),
        path("#8f7fe0", "M26 45 q-11 18 -13 34 q18 7 34 0 q-2 -16 -13 -34z", 'opacity=".55"'),
        path("#ff9fc0", "M24 27 q6 4 12 0 l-2 17 h-8z", 'opacity=".7"'),
        rect(48, 8, 9, 9, "#8f7fe0"),
        rect(48, 19, 9, 9, "#ff9fc0"),
        rect(48, 30, 9, 9, "#ffd34f"),
    ]


def girl():
    return [
        shoulders("#2fa79b", 68),
        head(32, 42, 15, "#ffd9c0", "#c4542c", 1.3),
        face(32, 42, 15),
        star(46, 32, 5, "#ffe27a"),
    ]


def cat():
    """With the rosette of a winner."""
    return [
        ellipse(32, 84, 21, 24, CAT),
        circle(32, 48, 17, CAT),
        path(CAT, "M16 44 l1 -24 l14 12z M48 44 l-1 -24 l-14 12z"),
        path("#ffd0c0", "M19 38 l1 -11 l7 6z M45 38 l-1 -11 l-7 6z"),
        ellipse(32, 56, 9, 7, "#fff0dc"),
        circle(25, 46, 2.7, EYE),
        circle(39, 46, 2.7, EYE),
        path("#e8718d", "M29 52 h6 l-3 3.4z"),
        line("#8a4a32", 1, "M28 58 q4 3 4 -1 q0 4 4 1"),
        path("#d6336c", "M26 76 l-5 18 7 -4 4 6 4 -6 7 4 -5 -18z"),
        circle(32, 76, 9, "#ffd34f"),
        circle(32, 76, 6, "#fff3c4"),
        title("1", 79.4, 9, "#d6336c", 0),
    ]


def sea():
    """A boat before the sun."""
    glitter = []
    for i, width in enumerate((26, 34, 18, 24, 10, 14)):
        glitter.append(rect(32 - width / 2, 55 + 6 * i, width, 2.6, GOLD, 'opacity=".75"'))
    return [
        circle(32, 50, 15, "#fff3c4"),
        rect(0, 52, 64, 44, "#6a78c8"),
        *glitter,
        path("#7a4f94", "M0 56 q14 -12 26 0z M44 56 q10 -9 20 -2 v2z"),
        path("#fffaf0", "M44 74 h15 l-3 6 h-9z M51 73 v-16 l8 15z"),
    ]


def plan():
    """Notes on a board, with a thread from one to the next."""
    notes = []
    for x, y, turned, colour in (
        (6, 8, -5, "#ffe27a"),
        (38, 6, 6, "#ff9fc0"),
        (8, 70, 4, "#a8f0e8"),
        (40, 72, -6, "#ffffff"),
        (24, 26, 3, "#ffffff"),
    ):
        words = rect(x + 2, y + 4, 12, 1.6, PENCIL) + rect(x + 2, y + 8, 9, 1.6, PENCIL)
        note = rect(x, y, 17, 15, colour) + words + circle(x + 8, y + 1, 1.7, RED)
        notes.append(f'<g transform="rotate({turned} {x} {y})">{note}</g>')
    return [
        line(RED, 1.2, "M14 16 L46 14 L32 34 L16 78 M32 34 L48 80"),
        *notes,
        rect(16, 46, 32, 20, "#fffaf0"),
        line("#2fa79b", 2.2, "M20 62 l7 -7 5 3 11 -9"),
    ]


def draw_posters():
    frame = rect(1, 1, 62, 94, "none", 'stroke="#fff8ec" stroke-width="2"')
    shows = (
        (gala, NIGHT, "#8d3a86"),
        (brisa, "#ffb37a", "#c8578f"),
        (cover, "#8fe0d4", "#fff6e4"),
        (sketch, "#fffaf0", "#f6e6d0"),
        (girl, "#ff9f8a", "#ffd9a8"),
        (cat, "#bda4e6", "#ffe3f3"),
        (sea, "#f58f98", "#ffcf9a"),
        (plan, "#c98a58", "#a86a44"),
    )
    fields = sheet(shows, 4, 64, 96, frame) + group(0, 192, draw_crowd())
    return f'<g transform="scale(2)">{fields}</g>'  # one stands before them


def draw_crowd():
    """Rows of heads in the dark, which go on at both ends."""
    chance, parts = random.Random(8), [rect(0, 0, 256, 64, NIGHT)]
    for row, (y, size, shade) in enumerate(((20, 7.5, 0.62), (36, 8.5, 0.4), (54, 9.5, 0.12))):
        for i in range(11):
            x = (i + 0.5 * (row % 2)) * 256 / 11 + chance.uniform(-3, 3)
            somebody = spectator(chance, x, y, size)
            parts += [group(dx, 0, somebody) for dx in (-256, 0, 256)]
        parts.append(rect(0, 0, 256, 64, NIGHT, f'opacity="{shade}"'))
    clip = f'<clipPath id="crowd">{rect(0, 0, 256, 64, "#fff")}</clipPath>'
    return f'{clip}<g clip-path="url(#crowd)">{"".join(parts)}</g>'


def spectator(chance, x, y, size):
    """Some hold their arms up."""
    skin = chance.choice((SKIN, "#d9a27c", "#a8683f", "#ffe0cc"))
    hair = chance.choice(("#5a3526", "#c4542c", "#2f1d2e", "#f2c14e", "#8b5fd0"))
    shirt = chance.choice(("#e0457b", "#2fa79b", "#ffb02e", "#6f62c9", "#5cb8e8"))
    bow = f"q0 {-2.4 * size} {1.5 * size} {-2.4 * size} t{1.5 * size} {2.4 * size}z"
    body = path(shirt, f"M{x - 1.5 * size} {y + 3.4 * size} {bow}")
    if chance.random() < 0.35:
        left, right = (
            f"M{x + side * 1.1 * size} {y + 1.6 * size} l{side * 0.7 * size} {-2.8 * size}" for side in (-1, 1)
        )
        body += line(skin, 0.5 * size, f"{left} {right}", ROUND)
    return body + head(x, y, size * 0.8, skin, hair, 0.75)
