"""Where T-shirts are printed: a plain wall for the shirt, with piles of shirts above it and pots of paint below."""
import math

from Indoors.boutique import DEPTH, GOLD, TRIM, backdrop
from Indoors.furniture import tube
from Indoors.walls import Look
from shapes import dark, light, mix

ROSE, PINK = "#f6bcd0", "#e0557f"
LOOK = Look(ROSE, mix(ROSE, "#ffffff", 0.22), "#fff4ea", TRIM, "#e8bd94", rail=70, piece=(42, 82))
CLOTH = ("#ff7fa8", "#ffc43a", "#8a78f0", "#4fb8c8", "#fffaf0", "#ff9552", "#58b87a")


def atelier(s):
    backdrop(s, LOOK)
    with s.at(part="things"):
        for x in (-150, 150):
            for z in (196, 236):
                with s.at(x, DEPTH - 4, z):
                    pile(s, z)
        with s.at(0, DEPTH - 4):
            table(s)
    for x in (-170, 0, 170):
        s.lamp(x, DEPTH - 90, 240, (1.0, 0.88, 0.74), 0.9, 360)


def pile(s, seed):
    """A shelf of folded shirts."""
    s.box(-78, -34, -6, 78, 0, 0, GOLD, sides="flrtu")
    for i in range(3):
        for k in range(2 + (i + seed // 40) % 3):
            colour = CLOTH[(3 * i + k + seed) % len(CLOTH)]
            x = -50 + 50 * i
            s.box(x - 20, -30, 7 * k, x + 20, -4, 7 * k + 6, colour, sides="flrt", top=light(colour))


def table(s):
    """With pots and brushes."""
    s.box(-230, -62, 50, 230, 0, 58, TRIM, sides="flrtu")
    s.wall(-230, 0, 230, 50, PINK, None, y=-50)
    for x in range(-210, 220, 60):
        s.wall(x, 6, x + 46, 44, light(PINK, 0.3), None, y=-51)
    for i, x in enumerate(range(-206, 210, 34)):
        colour = CLOTH[i * 2 % len(CLOTH)]
        with s.at(x, -34, 58):
            s.lathe([(11, 0), (11, 17), (9.5, 17), (0, 16)], [TRIM, TRIM, colour], 9)
            s.lathe([(11.4, 5), (11.4, 12)], colour, 9)
            if i % 3 == 0:
                for turn in (0.6, 2.4):
                    lean = (9 * math.cos(turn), 4, 44)
                    tube(s, (0, 0, 10), lean, 1.4, 1.4, dark(GOLD, 0.2), 4)
                    s.ball(lean, (2.6, 2.6, 5), colour, 3, 5)
