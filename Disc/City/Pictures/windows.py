"""Windows and doors, and what is before those of shops that are closed."""
import math
import random

from Pictures.svg import ROUND, circle, ellipse, fade, group, head, line, path, rect

FRAME, IRON, INK, NIGHT = "#fff8ec", "#4a3a66", "#3a2458", "#2b2140"
LIT = fade("lit", "#ffcf7d", "#fff0b8")
GLASS = {  # of windows behind which there is light, or is none: what they mirror
    "summer": (("#a8d4f6", "#e6f4fc", "#fff6e0"), ("#5a94cc", "#a4cdf0", "#eef6fa")),
    "autumn": (("#ffc06c", "#ffd88c", "#fff0b8"), ("#6a5ca0", "#c07cac", "#ffb080")),
    "winter": (("#ffcf7d", "#ffe09a", "#fff0b8"), ("#2c3874", "#4c5498", "#8c80bc")),
}
BLOSSOMS = {  # of boxes below windows: colour, how many, how large
    "summer": (
        ("#3f8f5a", 40, 4),
        ("#62ad5c", 26, 3.4),
        ("#ff6f9c", 30, 2.3),
        ("#ffd65c", 18, 2.1),
        ("#ffffff", 16, 2.1),
    ),
    # Heather and asters.
    "autumn": (
        ("#6f8a48", 40, 4),
        ("#a8a04a", 24, 3.4),
        ("#e8782c", 28, 2.6),
        ("#a8468c", 24, 2.4),
        ("#ffc23c", 14, 2.1),
    ),
    # Twigs of fir below snow, with lights.
    "winter": (("#2f6f5c", 46, 4), ("#3f8468", 30, 3.2), ("#f4f8ff", 34, 3), ("#ffd65c", 9, 1.9), ("#ff6f7c", 7, 1.9)),
}


def pane(width, height, glass, inside="", bars=(1, 2)):
    """Glass with bars, in a frame that throws a shadow on it."""
    parts = [
        rect(0, 0, width, height, FRAME),
        rect(5, 5, width - 10, height - 10, f"url(#{glass})"),
        inside,
        rect(5, 5, width - 10, 5, "#4a2c5c", 'opacity=".35"'),
        rect(5, 5, 4, height - 10, "#4a2c5c", 'opacity=".22"'),
    ]
    for i in range(1, bars[0] + 1):
        parts.append(rect(width * i / (bars[0] + 1) - 1.7, 5, 3.4, height - 10, FRAME))
    for i in range(1, bars[1]):
        parts.append(rect(5, height * i / bars[1] - 8, width - 10, 3.4, FRAME))
    return "".join(parts)


def curtains(width, height, colour):
    half, parts = width / 2, []
    for side in (-1, 1):
        edge = half + side * (half - 5)
        swing = f"q{side * 3} {height * 0.45} {side * 14} {height * 0.62}"
        parts.append(path(colour, f"M{edge} 6 h{-side * 20} {swing} v{height * 0.3} h{side * 6}z"))
        parts.append(line("#fff", 2, f"M{half + side * (half - 10)} 6 v{height - 14}", 'opacity=".35"'))
    return "".join(parts)


def plant():
    leaves = circle(32, 66, 11, "#3f8f5a") + circle(23, 71, 7, "#3f8f5a") + circle(42, 71, 7, "#3f8f5a")
    return (
        path("#c8563f", "M24 88 v-12 h16 v12z") + leaves + circle(28, 62, 3, "#ff7fa8") + circle(37, 67, 3, "#ff7fa8")
    )


def shutters():
    parts = []
    for x in (0, 49):
        parts.append(rect(x, 2, 15, 92, "#3f9c94"))
        parts += [rect(x + 2, 6 + 6 * i, 11, 2.4, "#2c7773") for i in range(14)]
    return "".join(parts)


def glass(x, y, width, height):
    """One sees light and shelves within, and the sky on it."""
    shelves = "".join(rect(x, y + height * k, width, 1.2, "#c98a58", 'opacity=".7"') for k in (0.42, 0.72))
    goods = (0.42, 4, "#e0457b"), (0.42, 6, "#4fc9b8"), (0.42, 3, "#ffc93c"), (0.72, 5, "#8f6fe0"), (0.72, 3, "#ff9f6a")
    things = "".join(
        rect(x + 2 + 5 * (i % 3), y + height * k - high, 3.4, high, colour, 'opacity=".6"')
        for i, (k, high, colour) in enumerate(goods)
    )
    gleam = f"M{x + width * 0.2} {y} h{width * 0.35} L{x} {y + height * 0.5} v{-height * 0.22}z"
    low = f"M{x + width} {y + height * 0.42} v{height * 0.14} L{x + width * 0.5} {y + height} h{-width * 0.2}z"
    return (
        rect(x - 0.8, y - 0.8, width + 1.6, height + 1.6, "#4a2c5c", 'opacity=".55"')
        + rect(x, y, width, height, "url(#lit)") + shelves + things
        + path("#fff", gleam, 'opacity=".5"') + path("#fff", low, 'opacity=".3"')
        + rect(x, y, width, 2, "#4a2c5c", 'opacity=".3"')
    )  # fmt: skip


def panel(x, y, width, height, colour, dark):
    """Of wood, pressed in."""
    return (
        rect(x, y, width, height, dark) + rect(x + 1.2, y + 1.6, width - 2, height - 2.4, colour)
        + rect(x + 3, y + 3.4, width - 6, height - 6.4, "#fff", 'opacity=".13"')
    )  # fmt: skip


def door():
    """Of a home: with a knocker, a slot for letters and a wreath."""
    parts = [rect(0, 0, 64, 128, FRAME), glass(6, 6, 24, 28), glass(34, 6, 24, 28), rect(6, 40, 52, 88, "#2f8f8a")]
    parts += [panel(x, y, 19, high, "#359c96", "#1d6a6c") for x in (11, 34) for y, high in ((48, 36), (94, 28))]
    for i in range(12):
        x, y = 32 + 9 * math.cos(math.pi * i / 6), 64 + 9 * math.sin(math.pi * i / 6)
        parts.append(circle(f"{x:.1f}", f"{y:.1f}", 3, ("#5aa850", "#7cc05c")[i % 2]))
        parts.append(circle(f"{x:.1f}", f"{y:.1f}", 1.2, ("#ff6f9c", "#fff3d0", "#ffc93c")[i % 3]))
    parts += [rect(23, 87, 18, 4, "#ffd97a"), rect(24.5, 88.4, 15, 1.2, "#8a5a2c"), rect(6, 122, 52, 6, "#ffd97a")]
    return "".join(parts) + circle(54, 84, 2.6, "#b8803c") + circle(53.6, 83.4, 2, "#ffe9a0")


def double_door():
    """Of a shop. A heart tells that it is open."""
    parts = [rect(0, 0, 64, 128, "#5a3a78")]
    for x in (4, 33):
        parts += [rect(x, 5, 27, 120, "#c23f6c"), rect(x, 5, 26, 119, "#e2608c")]
        parts += [glass(x + 4, 11, 19, 68), panel(x + 4, 85, 19, 28, "#d84f7c", "#a83460")]
        parts.append(rect(x + 1, 117, 25, 6, "#ffd97a"))
    for x in (26.4, 34.4):
        parts += [rect(x, 66, 3.2, 22, "#b8803c", 'rx="1.6"'), rect(x, 66, 2, 21, "#ffe9a0", 'rx="1"')]
    parts.append(line("#8a5a48", 0.8, "M13 24 L17.5 18 L22 24"))
    parts.append(rect(9.5, 24, 16, 15, "#fffaf0", 'rx="2" stroke="#e0457b" stroke-width="1.2"'))
    return "".join(parts) + path("#e0457b", "M17.5 36 q-8 -5 -5 -9 q3 -2.4 5 1 q2 -3.4 5 -1 q3 4 -5 9z")


def draw_doors():
    return LIT + f'<g transform="scale(2)">{double_door()}{group(64, 0, door())}</g>'


def arched():
    parts = [
        path(FRAME, "M0 128 V32 A32 32 0 0 1 64 32 V128z"),
        path("url(#lit)", "M6 122 V33 A26 26 0 0 1 58 33 V122z"),
        path("#8a5a78", "M6 48 V33 A26 26 0 0 1 58 33 V48 A26 26 0 0 0 6 48z", 'opacity=".4"'),
        rect(30, 6, 4, 118, FRAME),
        rect(6, 44, 52, 4, FRAME),
        rect(6, 84, 52, 4, FRAME),
    ]
    return "".join(parts)


def draw_railing():
    parts = [rect(0, 0, 128, 5, IRON), rect(0, 27, 128, 5, IRON)]
    for i in range(8):
        parts.append(rect(16 * i + 1, 4, 3, 26, IRON))
        parts.append(circle(16 * i + 10.5, 16, 5, "none", f'stroke="{IRON}" stroke-width="2.6"'))
    return "".join(parts)


def round_window():
    glass = circle(16, 16, 16, FRAME) + circle(16, 16, 12, "url(#lit)")
    return glass + rect(14.6, 3, 2.8, 26, FRAME) + rect(3, 14.6, 26, 2.8, FRAME)


def flower_box(season):
    chance, parts = random.Random(4), [rect(3, 14, 90, 7, "#3f8f5a"), rect(0, 20, 96, 12, "#b5654a")]
    for colour, count, size in BLOSSOMS[season]:
        for _ in range(count):
            x, y = chance.uniform(4, 92), chance.uniform(6, 20)
            parts.append(circle(x, y, size * chance.uniform(0.9, 1.3), colour))
    return "".join(parts)


def draw_windows(season):
    fields = (
        group(0, 0, pane(64, 96, "lit", curtains(64, 96, "#f08fa0"))),
        group(64, 0, pane(64, 96, "dusk")),
        group(128, 0, pane(64, 96, "lit", plant())),
        group(192, 0, pane(64, 96, "lit"), shutters()),
        group(128, 96, pane(64, 128, "lit", curtains(64, 128, "#c9a4e8"), bars=(1, 3))),
        group(192, 96, arched()),
        group(128, 224, round_window()),
        group(160, 224, flower_box(season)),
    )
    glasses = "".join(
        f'<linearGradient id="{name}" x2=".4" y2="1"><stop stop-color="{high}"/>'
        f'<stop offset=".55" stop-color="{middle}"/><stop offset="1" stop-color="{low}"/></linearGradient>'
        for name, (high, middle, low) in zip(("lit", "dusk"), GLASS[season])
    )
    return f'{glasses}<g transform="scale(2)">{"".join(fields)}</g>'


# ---- Closed


def draw_closed():
    """A door behind its shutter, on which a cat sleeps."""
    parts = [rect(0, 0, 64, 128, "#5a3a78")]
    for y in range(6, 126, 8):
        parts += [rect(5, y, 54, 6, "#a896d8"), rect(5, y + 5, 54, 2.4, "#7563ae")]
    parts += [
        rect(7, 28, 50, 54, "#fff3d6", 'rx="7" stroke="#5a3a78" stroke-width="2.4"'),
        line("#5a3a78", 1.6, "M14 28 L32 14 L50 28"),
        ellipse(33, 70, 15, 8.5, "#ff9f5a"),
        line("#ff9f5a", 4, "M47 72 q6 -9 -3 -13", ROUND),
        path("#ffb070", "M14 66 l-1 -11 l7 5 h5 l7 -5 l-1 11 q-8 11 -17 0z"),
        line("#5a3526", 1.3, "M17 66 q2.2 2 4.4 0 M25 66 q2.2 2 4.4 0"),
        circle(23.2, 69, 1.2, "#e8718d"),
    ]
    for x, y, size in ((33, 51, 5), (40, 43, 7), (48, 33, 9)):  # a Z for each breath
        parts.append(line("#7048c8", size / 4, f"M{x} {y} h{size} l{-size} {size} h{size}"))
    return "".join(parts)


def asleep(x, y, wide=5):
    """Closed eyes and a mouth."""
    eyes = f"M{x - 2 * wide} {y} q{wide / 2} 3 {wide} 0 M{x + wide} {y} q{wide / 2} 3 {wide} 0"
    return line(INK, 2, f"{eyes} M{x - 2.4} {y + 6} q2.4 2.4 4.8 0", ROUND)


def sleeping_flower():
    stalk = rect(62, 70, 4, 40, "#3f9c6a")
    leaves = path("#5cc98a", "M64 108 q-4 -20 -26 -18 q4 18 26 18 q4 -20 26 -18 q-4 18 -26 18z")
    petals = "".join(ellipse(64, 36, 9, 15, "#ff8fb4", f'transform="rotate({45 * i} 64 56)"') for i in range(8))
    return stalk + leaves + petals + circle(64, 56, 15, "#ffd97a") + asleep(64, 54)


def sleeping_head():
    """In curlers."""
    parts = [path("#5cc9b8", "M40 112 q2 -22 24 -22 q22 0 24 22z")]
    for i in range(7):
        angle = 0.1 + 0.49 * i
        x, y = 64 + 27 * math.cos(angle), 60 - 27 * math.sin(angle)
        parts += [circle(x, y, 9, "#ffb43a"), circle(x, y, 4, "#ff6f9c")]
    parts += [circle(64, 66, 23, "#ffdcc4"), circle(50, 74, 3.6, "#ffab9c"), circle(78, 74, 3.6, "#ffab9c")]
    return "".join(parts) + asleep(64, 66, 6)


def sleeping_dog():
    parts = [
        line("#c98a58", 7, "M84 92 q22 2 18 -18", ROUND),
        ellipse(70, 92, 30, 18, "#d99a66"),
        circle(48, 80, 19, "#d99a66"),
        ellipse(45, 88, 10, 8, "#fff3e2"),
        path("#8a5434", "M33 66 q-13 4 -9 26 q11 1 13 -14z M62 66 q13 4 9 26 q-11 1 -13 -14z"),
        ellipse(45, 84, 3.6, 2.6, NIGHT),
        line(INK, 2, "M36 77 q3 3 6 0 M50 77 q3 3 6 0", ROUND),
    ]
    return "".join(parts)


def night():
    """Behind who sleeps: a window with the moon and stars."""
    parts = [rect(5, 5, 118, 118, "#5648a0", 'rx="26"')]
    parts.append(path("#ffe9a0", "M102 20 a14 14 0 1 0 8 22 a12 12 0 0 1 -8 -22z"))
    for x, y, r in ((22, 30, 5), (34, 16, 3.4), (16, 62, 3.2), (112, 66, 4), (78, 13, 3), (106, 100, 3)):
        a, b = r * 0.3, r * 0.7
        parts.append(path("#fff3c4", f"M{x} {y - r} l{a} {b} {b} {a} {-b} {a} {-a} {b} {-a} {-b} {-b} {-a} {b} {-a}z"))
    return "".join(parts)


def draw_murals():
    """What sleeps behind a shutter, painted on its slats."""
    slat = 128 / 15
    slats = "".join(rect(0, slat * i, 128, slat, "#7563ae") + rect(0, slat * i, 128, 5.6, "#a896d8") for i in range(15))
    gaps = "".join(rect(0, slat * i + 5.4, 128, 2.6, "#2a1a58", 'opacity=".3"') for i in range(15))
    fields = []
    for i, sleeper in enumerate((sleeping_flower(), sleeping_head(), sleeping_dog())):
        fields.append(group(128 * (i % 2), 128 * (i // 2), slats, night(), sleeper, gaps))
    return "".join(fields) + group(128, 128, draw_portraits())


def draw_portraits():
    """Four photos from one strip: a smile, a wink, a tongue and a kiss."""

    def eyes(*places):
        return "".join(circle(x, 33, 2.6, NIGHT) for x in places)

    def shut(*places):
        return "".join(line(NIGHT, 1.8, f"M{x} 34 q3 -4 6 0") for x in places)

    smile = path("#d6336c", "M26 41 q6 7 12 0z")
    tongue = line(NIGHT, 1.6, "M26 40 h12") + path("#ff6f91", "M29 40.6 h7 v4 a3.5 3.5 0 0 1 -7 0z")
    heart = path("#ff4f7a", "M50 20 q-5 -7 -8 -1 q-1 4 8 9 q9 -5 8 -9 q-3 -6 -8 1z")
    girls = (
        ("#ffc93c", "#ffdcc4", "#7a4a2c", 0.98, eyes(26, 38) + smile),
        ("#6fd3c4", "#ffe3cc", "#f2c14e", 0.9, eyes(26) + shut(35) + smile),
        ("#ff8fb4", "#a8683f", "#3a2430", 0.9, eyes(26, 38) + tongue),
        ("#9d84ec", "#ffdcc4", "#d9602c", 0.98, shut(23, 35) + circle(32, 42, 3, "#d6003c") + heart),
    )
    photos = []
    for i, (ground, skin, hair, long, face) in enumerate(girls):
        shoulders = ellipse(32, 64, 20, 11, ground, 'stroke="#fff" stroke-width="3"')
        girl = rect(0, 0, 64, 64, ground) + shoulders + head(32, 34, 16, skin, hair, long) + face
        photo = f'<svg x="4" y="4" width="56" height="56" viewBox="4 4 56 56">{girl}</svg>'
        photos.append(group(64 * (i % 2), 64 * (i // 2), rect(0, 0, 64, 64, "#ffffff"), photo))
    return "".join(photos)
