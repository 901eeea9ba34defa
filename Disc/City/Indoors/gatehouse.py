"""Close before the gate at the end of Button Street: bars, a lock that listens, and two lamps that have heard it all."""
import math
import random

from Indoors.boutique import DEPTH, GOLD, WIDTH
from Indoors.furniture import tube
from Indoors.walls import star
from shapes import dark, light, mix

STONE, IRON, DUSK = "#7d68a8", "#2f2850", "#463a78"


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
                shade = mix(STONE, "#c9b6ea", chance.uniform(0, 0.28))
                s.wall(x + 1.5, 38 * row + 1.5, x + wide - 1.5, 38 * row + 36.5, shade, None)
                x += wide
        s.wall(left, 0, right, 342, dark(STONE, 0.4), None, y=1)
    with s.at(0, DEPTH, part="things"):
        arch = [(150 * math.cos(math.pi * i / 12), 150 + 110 * math.sin(math.pi * i / 12)) for i in range(13)]
        for (x0, z0), (x1, z1) in zip(arch, arch[1:]):
            s.face([(x1, -3, 0), (x0, -3, 0), (x0, -3, z0), (x1, -3, z1)], [DUSK, DUSK, "#c86a92", "#c86a92"], glow=0.5)
            outer = [(x * 1.14, z + 14 * (z > 151)) for x, z in ((x0, z0), (x1, z1))]
            s.face([(x0, -9, z0), (*outer[0][:1], -9, outer[0][1]), (*outer[1][:1], -9, outer[1][1]), (x1, -9, z1)], light(STONE, 0.45))
        for x in (-161, 161):
            s.box(x - 11, -9, 0, x + 11, 0, 150, light(STONE, 0.45), sides="flr")
        for x in range(-132, 133, 33):
            top = 150 + 110 * math.sqrt(1 - (x / 150) ** 2)
            tube(s, (x, -16, 0), (x, -16, top), 4, 4, IRON, 6)
        for z in (58, 196):
            s.box(-146, -22, z - 4, 146, -12, z + 4, IRON, sides="flrtu")
        s.box(-24, -30, 40, 24, -14, 92, GOLD, sides="flrtu")
        star(s, 0, 68, 13, IRON, y=-31, glow=0)
        for x in (-156, 156):
            tube(s, (x, 0, 272), (x, -30, 280), 2.4, 2.4, IRON, 5)
            s.ball((x, -30, 258), (11, 11, 15), "#ffe9a0", 5, 8, glow=1)
            s.lamp(x, -50, 250, (1.0, 0.8, 0.5), 1.3, 260)
    s.lamp(0, DEPTH - 150, 150, (0.8, 0.7, 1.0), 0.8, 420)
