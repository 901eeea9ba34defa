"""The game's name, those of its makers, and the skies over the city."""
import math
import random

from Drawings.shapes import *

SKIES = {  # from the horizon up
    "summer": ("#fdeed6", "#e6ecec", "#c2e0f4", "#93c8f2", "#64a9ea", "#4188da"),
    "autumn": ("#ffcb8c", "#ffb482", "#f89a86", "#d98aa8", "#a07cc0", "#6f70b8"),
    "winter": ("#bf9ad8", "#9c88d4", "#7672c4", "#545cae", "#3a4894", "#283878"),
}


def skies():
    """They lie flat above the city: their middle is overhead, their edge all round is the horizon."""
    for name, colours in SKIES.items():
        stops = [(f"{1 - i * i * 0.028:.3f}", colour) for i, colour in enumerate(colours)]
        sky = gradient("sky", *reversed(stops), kind="radialGradient")
        yield f"sky_{name}", [sky, box(0, 0, 128, 128, 0, "url(#sky)", 0)], 128, 128
    yield "sky_clouds", clouds(), 256, 256


def clouds():
    chance = random.Random(8)
    shapes = [gradient("cloud", (0, "#fff", 0.7), (1, "#fff", 0), kind="radialGradient")]
    for i in range(34):
        angle, far = math.tau * i / 34 + chance.uniform(-0.1, 0.1), chance.uniform(50, 116)
        x, y = 128 + far * math.cos(angle), 128 + far * math.sin(angle)
        shapes += [ball(x + chance.uniform(-9, 9), y + chance.uniform(-9, 9), chance.uniform(5, 13), "url(#cloud)", 0,
                        ry=chance.uniform(4, 9)) for _ in range(4)]
    return shapes


# ---- Names


def spark(x, y, size):
    return at([path(SPARK, GOLD, 0)], x, y, size)


def title():
    name = "Four in the City"
    yield "logo", [
        word(256, 84, 66, name, NIGHT, stroke=NIGHT, stroke_width=17, stroke_linejoin="round"),
        word(256, 84, 66, name, "none", stroke="url(#edge)", stroke_width=9, stroke_linejoin="round"),
        word(256, 84, 66, name), spark(2, 6, 40), spark(474, 70, 34), spark(452, 4, 20)], 512, 128


MAKERS = {  # what stands before them, and the colour behind them
    "glimz": ("#ffe3ea", [
        at([path(HEART, CORAL, 3)], 98, 2, 60), word(128, 106, 54, "glimz", "#ff5c8a", letter_spacing=2),
        spark(146, 2, 22)]),
    "orrivale": ("#fff3dd", [
        ball(128, 40, 30, GOLD, 0), path("M92 56l18-20 12 12 12-18 30 26z", PLUM, 0), box(84, 55, 88, 5, 2.5, NIGHT, 0),
        word(128, 104, 34, "ORRIVALE", DUSK, letter_spacing=7)]),
    "varnok": ("#e4f6f3", [
        path("M84 8h24l20 38 20-38h24l-36 62h-16z", TEAL, 0), path("M108 8h40l-20 38z", GOLD, 0),
        word(128, 112, 38, "varnok", NIGHT, letter_spacing=4)]),
}


def maker(name):
    """Two layers of a movie."""
    colour, shapes = MAKERS[name]
    yield f"logo_{name}", shapes, 256, 128
    yield f"logo_{name}_back", [box(0, 0, 598, 448, 0, colour, 0)], 598, 448
