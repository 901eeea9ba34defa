"""The cinema, from the last row: a bright screen between curtains, and the seats before it."""
import math

from Indoors.boutique import DEPTH, GOLD, WIDTH
from shapes import dark, light, mix

RED, PLUM = "#c8375a", "#4a2a5e"


def movies(s):
    s.area = (-WIDTH / 2, 0, WIDTH / 2, DEPTH)
    left, right = -WIDTH / 2, WIDTH / 2
    with s.at(part="ground"):
        s.floor(left, 0, right, DEPTH, PLUM, "planks", step=110)
    with s.at(part="walls"):
        with s.at(0, DEPTH):
            s.wall(left, 0, right, 330, PLUM, None)
            s.wall(-176, 74, 176, 262, ["#ffd9c0", "#ffe9c8", "#cfe4ff", "#e6d8ff"], None, y=-2, glow=0.8)
    with s.at(part="things"):
        for x, step in ((-270, 13), (270, -13)):
            curtain(s, x, step)
        pelmet(s)
        for row, (y, z) in enumerate(((330, 0), (262, 14))):
            for i in range(8):
                with s.at(-224 + 62 * i + 12 * row, y, z):
                    seat(s)
    s.lamp(0, DEPTH - 60, 170, (1.0, 0.9, 0.84), 1.1, 460)
    for x in (-230, 230):
        s.lamp(x, DEPTH - 110, 270, (1.0, 0.72, 0.5), 0.7, 260)


def curtain(s, x, step):
    """Drawn aside, in folds that are as old as the first film."""
    for i in range(10):
        a, b = x + step * i, x + step * (i + 1)
        ya, yb = (DEPTH - 16 - 12 * (k % 2) for k in (i, i + 1))
        corners = [(a, ya, 0), (b, yb, 0), (b, yb, 300), (a, ya, 300)]
        s.face(corners if step > 0 else corners[::-1], RED if i % 2 else light(RED, 0.2))


def pelmet(s):
    count = 11
    for i in range(count):
        a, b = (-WIDTH / 2 + WIDTH * (i + k) / count for k in (0, 1))
        edge = [(a + (b - a) * k / 6, DEPTH - 38, 262 - 22 * math.sin(math.pi * k / 6)) for k in range(7)]
        for (x0, y, z0), (x1, _, z1) in zip(edge, edge[1:]):
            colour = light(RED, 0.1) if i % 2 else dark(RED, 0.15)
            s.face([(x0, y, z0), (x1, y, z1), (x1, y, 300), (x0, y, 300)], colour)
            s.face([(x0, y - 1, z0 - 4), (x1, y - 1, z1 - 4), (x1, y - 1, z1), (x0, y - 1, z0)], GOLD)


def seat(s):
    """From behind."""
    s.box(-25, -5, 0, 25, 5, 62, RED, sides="flr")
    top = [(25 * math.cos(math.pi * i / 6), 62 + 13 * math.sin(math.pi * i / 6)) for i in range(7)]
    for p, q in zip(top, top[1:]):
        s.face([(0, -5, 62), (p[0], -5, p[1]), (q[0], -5, q[1])], light(RED, 0.15))
        s.face([(p[0], -5, p[1]), (p[0], 5, p[1]), (q[0], 5, q[1]), (q[0], -5, q[1])], mix(RED, "#ffffff", 0.3))
    s.wall(-18, 12, 18, 54, dark(RED, 0.25), None, y=-5.5)
