"""The pet shop from within: an aquarium, a bird in its cage, tins and cushions, and a tree for cats. All of it stands
low, where a pet sees it.
"""
import math

from Indoors.boutique import DEPTH, GOLD, TRIM, showroom
from Indoors.furniture import tube
from Indoors.walls import Look
from shapes import dark, light, mix

GREEN, SUN = "#a6d88a", "#ffc94a"
LOOK = Look(GREEN, mix(GREEN, "#ffffff", 0.28), "#fff4ea", TRIM, "#e2b88c", rail=60, piece=(42, 82))
TINS = ("#ff7fa8", "#4fb8c8", "#ff9552", "#8a78f0", "#fffaf0", "#58b87a")


def menagerie(s):
    showroom(s, LOOK, (44, TRIM), (50, SUN), (84, "#8fd6cb"), (92, TRIM))
    with s.at(part="things"):
        with s.at(-104, DEPTH - 4):
            aquarium(s)
        with s.at(30, DEPTH - 4):
            shelves(s)
        with s.at(-22, DEPTH - 40, 196):
            cage(s)
        with s.at(-150, 320):
            tree(s)
        with s.at(96, 330):
            cushion(s, "#ff8fb0")
        with s.at(-112, 296):
            cushion(s, "#8f7fe0")
        with s.at(-46, 338):
            counter(s)


def aquarium(s):
    """On a chest, with a castle and three fish that have seen everything."""
    s.box(-62, -50, 0, 62, 0, 52, "#3f9a8a", sides="flrt")
    for x in (-54, 4):
        s.wall(x, 8, x + 50, 44, light("#3f9a8a", 0.3), None, y=-51)
    s.wall(-58, 54, 58, 122, ["#2f8fc0", "#2f8fc0", "#8fe0f0", "#8fe0f0"], None, y=-46, glow=0.85)
    for x, z, size, colour in ((-30, 96, 9, "#ff8a3a"), (12, 80, 11, "#ffd34f"), (36, 102, 7, "#ff6f9a")):
        half, tail = size * 0.6, x + size * 1.7
        s.face([(x - size, -47, z), (x, -47, z - half), (x + size, -47, z), (x, -47, z + half)], colour, glow=0.8)
        s.face([(x + size * 0.8, -47, z), (tail, -47, z - half), (tail, -47, z + half)], colour, glow=0.8)
        s.wall(x - size * 0.55, z, x - size * 0.55 + 2, z + 2, "#2b1b4d", None, y=-47.5)
    s.box(-62, -50, 122, 62, 0, 128, GOLD, sides="flrtu")
    s.wall(-58, 54, 58, 62, "#ffe0a0", None, y=-47.5, glow=0.6)
    for i, x in enumerate((-50, -44, 46, 52)):
        s.wall(x, 62, x + 3, 84 + 7 * (i % 3), "#3fae6a", None, y=-47.5, glow=0.6)


def counter(s):
    """So low that who sells sits behind it, and looks animals in the face."""
    s.box(-46, -14, 0, 46, 0, 40, "#f79ab8", sides="flr")
    s.wall(-40, 6, 40, 34, TRIM, None, y=-15)
    s.soft(-50, -18, 40, 50, 2, 45, GOLD, 2, sides="flrtu")


def shelves(s):
    """Tins, in the order in which cats prefer them."""
    for row, z in enumerate((70, 108, 146)):
        s.box(-58, -30, z - 5, 150, 0, z, GOLD, sides="flrtu")
        for i in range(11):
            colour, high = TINS[(i * 2 + row) % len(TINS)], 16 + 5 * ((i + row) % 2)
            with s.at(-48 + 19 * i, -15, z):
                s.lathe([(7.5, 0), (7.5, high), (0, high)], [colour, light(colour)], 8)


def cage(s):
    """Its door is open. The bird stays for the food."""
    tube(s, (0, 0, 40), (0, 0, 130), 0.8, 0.8, GOLD, 3)
    s.lathe([(24, -4), (24, 0), (0, 0)], GOLD, 10)
    for i in range(10):
        turn = 2 * math.pi * i / 10
        x, y = 23 * math.cos(turn), 23 * math.sin(turn)
        tube(s, (x, y, 0), (x, y, 26), 0.8, 0.8, GOLD, 3)
        tube(s, (x, y, 26), (0, 0, 42), 0.8, 0.8, GOLD, 3)
    s.ball((0, 0, 12), (7, 8, 8), "#ffe04a", 4, 7)
    s.ball((0, -5, 21), (5, 5, 5), "#ffe04a", 4, 7)
    s.ball((0, -10.5, 20.5), (1.6, 2.6, 1.4), "#ff8a3a", 3, 5)


def tree(s):
    """For cats: poles to scratch, and boards to look down from."""
    for x, y, high in ((-16, 0, 132), (18, 8, 78)):
        tube(s, (x, y, 0), (x, y, high), 7, 7, "#d9b184", 7)
    for x, y, z, radius in ((0, 4, 4, 40), (18, 8, 80, 26), (-16, 0, 134, 28)):
        with s.at(x, y, z):
            s.lathe([(radius, -5), (radius + 2, 0), (0, 1)], ["#e0557f", "#f79ab8"], 12)
    tube(s, (34, 4, 74), (34, 4, 52), 0.6, 0.6, TRIM, 3)
    s.ball((34, 4, 48), (5, 5, 5), SUN, 4, 7)


def cushion(s, colour):
    hollow = dark(light(colour, 0.6), 0.08)
    s.lathe([(34, 0), (38, 8), (30, 15), (24, 9), (0, 8)], [colour, colour, light(colour), hollow], 12)
