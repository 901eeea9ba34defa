"""Where treats are baked: pans on hooks, an oven, a full counter, and a clock that has stopped for the smell."""
from Indoors.boutique import DEPTH, GOLD, TRIM, backdrop
from Indoors.furniture import STEEL, tube
from Indoors.walls import Look
from shapes import circle, dark, edges, light, mix

LEMON, TEAL, CORAL = "#ffe7a0", "#3fb0a0", "#ff7f6a"
LOOK = Look(LEMON, mix(LEMON, "#ffffff", 0.35), "#fff4ea", TRIM, "#e2b88c", rail=78, piece=(42, 82))


def kitchen(s):
    backdrop(s, LOOK)
    with s.at(part="things"):
        tube(s, (-230, DEPTH - 14, 276), (230, DEPTH - 14, 276), 2, 2, GOLD, 5)
        for i in range(9):
            with s.at(-184 + 46 * i, DEPTH - 16, 276):
                pan(s, (STEEL, CORAL, TEAL)[i % 3], 13 + 4 * (i * 2 % 3))
        with s.at(-172, DEPTH - 4):
            oven(s)
        with s.at(172, DEPTH - 4):
            fridge(s)
        with s.at(0, 340):
            counter(s)
    for x in (-170, 0, 170):
        s.lamp(x, DEPTH - 90, 230, (1.0, 0.9, 0.74), 0.9, 360)


def pan(s, colour, radius):
    tube(s, (0, 0, 0), (0, -2, -20), 1.8, 2.4, dark(colour, 0.3), 4)
    for p, q in edges([(x, -4, -20 - radius + z) for x, z in circle(radius, 12)]):
        s.face([(0, -4, -20 - radius), p, q], light(colour, 0.2))
        s.face([p, (p[0], 4, p[2]), (q[0], 4, q[2]), q], dark(colour, 0.15))


def oven(s):
    """Something in it is nearly ready, and has been for a while."""
    s.box(-46, -54, 0, 46, 0, 118, CORAL, sides="flrt", top=TRIM)
    s.wall(-36, 22, 36, 80, STEEL, None, y=-55)
    s.wall(-30, 28, 30, 74, "#ffb84a", None, y=-56, glow=1)
    for x in (-16, 2, 18):
        s.wall(x - 6, 32, x + 6, 44, "#a8603a", None, y=-57, glow=0.5)
    s.box(-36, -62, 84, 36, -55, 89, GOLD, sides="flrtu")
    for x in (-30, -10, 10, 30):
        s.ball((x, -56, 103), (5, 4, 5), TRIM, 3, 7)


def fridge(s):
    s.box(-40, -50, 0, 40, 0, 214, TEAL, sides="flrt", top=light(TEAL))
    s.box(-41, -52, 136, 41, -49, 140, dark(TEAL, 0.3), sides="ft")
    for z in (104, 156):
        s.box(-32, -58, z, -26, -50, z + 24, GOLD, sides="flrtu")
    for x, z, colour in ((6, 176, "#ffe04a"), (20, 92, "#ff9fc0"), (2, 70, TRIM)):
        s.wall(x - 8, z - 10, x + 8, z + 10, colour, None, y=-51)


def counter(s):
    """Flour, eggs, and what became of them."""
    s.box(-220, -30, 0, 220, 30, 52, TEAL, sides="flr")
    s.box(-226, -36, 52, 226, 34, 60, "#d99f6a", sides="flrt", top="#eab888")
    for x, colour in ((-150, CORAL), (-52, TEAL), (128, "#8f7fe0")):
        with s.at(x, 0, 60):
            s.lathe([(12, 0), (24, 16), (26, 18), (20, 15), (0, 14)], [colour, colour, light(colour), TRIM], 12)
    for x in (-112, -100, -90):
        s.ball((x, -8, 66), (5, 5, 6.5), "#fff0dc", 4, 7)
    tube(s, (8, -12, 65), (66, -2, 65), 6, 6, "#d9a06a", 8, cap="#eab888")
    for a, b in (((8, -12, 65), (-4, -14, 65)), ((66, -2, 65), (78, 0, 65))):
        tube(s, a, b, 2.4, 2.4, CORAL, 5)
    for x, z in ((176, 60), (192, 60), (184, 70)):
        s.box(x - 9, -6, z, x + 9, 4, z + 8, "#c98a58", sides="flrt", top="#e0aa78")
