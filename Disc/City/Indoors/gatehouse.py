"""Close before the gate at the end of Button Street: bars, a lock that listens, and two lamps that heard it all."""
import math
import random

from Indoors.boutique import DEPTH, GOLD, WIDTH
from Indoors.furniture import tube
from Indoors.walls import star
from shapes import circle, dark, light, mix, thing

STONE, IRON, DUSK = "#7d68a8", "#2f2850", "#6a4690"
HALF, FRONT = 150, -24  # of the arch, and of the wall, behind which the bars go up


def gatehouse(s):
    left, right = -WIDTH / 2, WIDTH / 2
    s.area = (left, 0, right, DEPTH)
    with s.at(part="ground"):
        s.floor(left, 0, right, DEPTH, dark(STONE, 0.3), step=110)
    with s.at(0, DEPTH, part="walls"):
        chance = random.Random(3)
        for row in range(9):
            x = left - 40 * (row % 2)
            while x < right:
                wide = chance.choice((52, 64, 78))
                colour = mix(STONE, "#c9b6ea", chance.uniform(0, 0.28))
                stone(s, x + 1.5, 38 * row + 1.5, x + wide - 1.5, 38 * row + 36.5, colour)
                x += wide
        stone(s, left, 0, right, 342, dark(STONE, 0.4), FRONT + 1)
    with s.at(0, DEPTH, part="things"):
        beyond(s)
        arch = [(HALF * math.cos(math.pi * i / 12), top(HALF * math.cos(math.pi * i / 12))) for i in range(13)]
        for (x0, z0), (x1, z1) in zip(arch, arch[1:]):
            y = FRONT - 4
            outer = [(x * 1.14, y, z + 14 * (z > 151)) for x, z in ((x0, z0), (x1, z1))]
            s.face([(x0, y, z0), *outer, (x1, y, z1)], light(STONE, 0.45))
        for x in (-161, 161):
            s.box(x - 11, FRONT - 4, 0, x + 11, 0, 150, light(STONE, 0.45), sides="flr")
        for x in (-156, 156):
            tube(s, (x, FRONT, 272), (x, -50, 280), 2.4, 2.4, IRON, 5)
            s.ball((x, -50, 258), (11, 11, 15), "#ffe9a0", 5, 8, glow=1)
            s.lamp(x, -70, 250, (1.0, 0.8, 0.5), 1.3, 260)
    with s.at(0, DEPTH):
        bars(s)
    s.lamp(0, DEPTH - 150, 150, (0.8, 0.7, 1.0), 0.8, 420)


def top(x):
    """How high the arch is there."""
    return 150 + 110 * math.sqrt(max(0, 1 - (x / HALF) ** 2))


def stone(s, x0, z0, x1, z1, colour, y=FRONT):
    """In strips, so that it ends at the arch."""
    cuts = sorted({x0, x1, *(x for x in range(-HALF, HALF + 1, 10) if x0 < x < x1)})
    for a, b in zip(cuts, cuts[1:]):
        low = max(z0, max(top(a), top(b)) + 2) if abs(a + b) < 2 * HALF else z0
        if low < z1:
            s.wall(a, low, b, z1, colour, None, y=y)


def beyond(s):
    """Light, as soon as nobody bars its way."""
    rays = 24
    for i in range(rays):
        a, b = (math.pi * (2 * (i + k) / rays) for k in (0, 1))
        near, far = ("#ffe9a0", "#f08fa8") if i % 2 else ("#ffd37a", DUSK)
        corners = [(r * math.cos(t), 30, 66 + r * math.sin(t)) for r, t in ((40, a), (260, a), (260, b), (40, b))]
        s.face(corners, [near, far, far, near], glow=0.8)
    s.face([(x, 29, 66 + z) for x, z in circle(41, 24)], "#fff6d0", glow=1)


@thing
def bars(s):
    """With a lock. They go up for whoever says the right word."""
    for x in range(-132, 133, 33):
        tube(s, (x, -8, 0), (x, -8, top(x)), 4, 4, IRON, 6)
    for z in (58, 196):
        s.box(-146, -13, z - 4, 146, -3, z + 4, IRON, sides="flrtu")
    s.box(-24, -20, 40, 24, -4, 92, GOLD, sides="flrtu")
    star(s, 0, 68, 13, IRON, y=-21, glow=0)
