"""The hairdresser's from within: a mirror between bulbs, bottles, the basin, and the chair where her neighbour sits."""
import math

from Indoors.boutique import DEPTH, GOLD, TRIM, showroom
from Indoors.furniture import STEEL, tube
from Indoors.walls import Look
from shapes import circle, dark, edges, light, mix

MINT, CORAL = "#8fdcc8", "#ff7f76"
LOOK = Look(MINT, mix(MINT, "#ffffff", 0.3), "#fff4ea", TRIM, "#d9b48c", rail=84, piece=(42, 82))
BOTTLES = ("#ff7fa8", "#ffc43a", "#8a78f0", "#4fb8c8", "#fffaf0", "#ff9552", "#58b87a")


def salon(s):
    showroom(s, LOOK, (60, TRIM), (66, CORAL), (100, "#ffd9c8"), (108, CORAL))
    with s.at(part="things"):
        with s.at(-116, DEPTH - 4):
            mirror(s)
        for z in (176, 222):
            with s.at(36, DEPTH - 4, z):
                shelf(s, z)
        with s.at(150, DEPTH - 4):
            dryer(s)
        with s.at(24, DEPTH - 4):
            basin(s)
        with s.at(-112, 300, turned=-14):
            chair(s)


def disc(s, radius, colours, y, glow=0.0):
    """On a wall; its colour goes from the lower to the upper one."""

    def shade(z):
        return mix(*colours, 0.5 + z / radius / 2)

    for (z0, x0), (z1, x1) in edges(circle(radius, 20)):
        s.face([(0, y, 0), (x1, y, z1), (x0, y, z0)], [shade(0), shade(z1), shade(z0)], glow=glow)


def mirror(s):
    """Round, above a table with combs and pots."""
    with s.at(z=196):
        disc(s, 66, (GOLD, GOLD), -4)
        disc(s, 57, ("#f9dcd2", "#b9d6f0"), -6, 0.75)
        for x, w in ((-30, 13), (-11, 6)):
            s.face([(x, -7, -34), (x + w, -7, -34), (x + w + 26, -7, 34), (x + 26, -7, 34)], TRIM, glow=0.85)
        for i in range(12):
            turn = 2 * math.pi * i / 12
            s.ball((74 * math.sin(turn), -6, 74 * math.cos(turn)), (6, 6, 6), "#fff3c4", 3, 6, glow=1)
    s.box(-92, -40, 100, 92, 0, 108, TRIM, sides="flrtu")
    for x in (-88, 70):
        s.box(x, -36, 0, x + 18, 0, 100, CORAL, sides="flr")
    for i, x in enumerate(range(-78, 80, 18)):
        with s.at(x, -20, 108):
            bottle(s, i)


def bottle(s, i):
    colour, high = BOTTLES[i % len(BOTTLES)], 13 + 5 * (i * 2 % 4)
    s.lathe([(5.5, 0), (5.5, high), (2.2, high + 4), (2.2, high + 8), (0, high + 8)], [colour, colour, GOLD, GOLD], 6)


def shelf(s, seed):
    s.box(-54, -22, -5, 54, 0, 0, GOLD, sides="flrtu")
    for i in range(6):
        with s.at(-44 + 17.5 * i, -11):
            bottle(s, i * 3 + seed)


def basin(s):
    """Where hair is washed, below the shelves: a bowl on a foot, with a tap."""
    with s.at(0, -44):
        bowl = [(13, 0), (9, 60), (40, 84), (42, 90), (35, 90), (14, 76), (0, 76)]
        s.lathe(bowl, [TRIM] * 4 + ["#d6ecf0", "#bfe2ea"], 12)
    tube(s, (0, -8, 88), (0, -12, 118), 2.6, 2.6, STEEL, 5)
    tube(s, (0, -12, 118), (0, -34, 112), 2.6, 2.2, STEEL, 5)


def dryer(s):
    """A hood on a stand."""
    tube(s, (0, -30, 0), (0, -30, 168), 3, 3, STEEL, 5)
    with s.at(0, -44, 150):
        s.lathe([(30, 0), (31, 18), (22, 38), (0, 46)], CORAL, 10)


def chair(s):
    """It turns, and goes up and down. Nobody has ever been told how high is right."""
    s.lathe([(30, 0), (28, 5), (6, 8), (6, 34), (0, 34)], [STEEL, light(STEEL), STEEL, STEEL], 12)
    s.box(-27, -26, 34, 27, 22, 47, CORAL, sides="flrbt", top=light(CORAL))
    s.box(-25, 14, 47, 25, 24, 96, CORAL, sides="flrbt", top=light(CORAL))
    s.wall(-19, 54, 19, 88, light(CORAL, 0.3), None, y=13)
    for x in (-33, 27):
        s.box(x, -22, 56, x + 6, 18, 62, GOLD, sides="flrbtu")
        s.box(x + 1, 10, 40, x + 5, 16, 56, dark(CORAL), sides="flrb")
