"""The clothes shop from within: who tries things on stands on the rug, a plain wall behind her."""
from Indoors.walls import Look, star, wall
from shapes import at_wall, dark, light, mix
from wares import ware

WIDTH, DEPTH = 660, 420
TRIM, GOLD = "#fffaf0", "#ffcf66"
LOOK = Look("#cdbcf2", mix("#cdbcf2", "#ffffff", 0.16), "#fff4ea", TRIM, "#e8bd94", rail=84, piece=(42, 82))
MIDDLE = 230  # of the rug


def backdrop(s, look):
    """The floor and one wall: all that is seen behind a page."""
    s.area = (-WIDTH / 2, 0, WIDTH / 2, DEPTH)
    with s.at(part="ground"):
        s.floor(-WIDTH / 2, 0, WIDTH / 2, DEPTH, look.floor, "planks", step=110)
    with s.at(-WIDTH / 2, DEPTH, part="walls"):
        wall(s, WIDTH, look)


def showroom(s, look, *rug):
    """Three walls, as who tries things on sees them behind her, and her rug: its rings from within."""
    backdrop(s, look)
    left, right = -WIDTH / 2, WIDTH / 2
    with s.at(part="walls"):
        for x, y, turned in ((left, 0, 90), (right, DEPTH, -90)):
            with s.at(x, y, turned=turned):
                wall(s, DEPTH, look)
        corners = [(left, DEPTH), (right, DEPTH), (right, 0), (left, 0)]
        s.face([(*corner, look.height) for corner in corners], look.ceiling)
    with s.at(0, MIDDLE, part="things"):
        for (r0, _), (r1, colour) in zip(((0, ""), *rug), rug):
            s.lathe([(r1, 1.5), (r0, 1.5)], colour, 24)
    for x, y in ((-150, DEPTH - 60), (20, DEPTH - 60), (150, DEPTH - 60)):
        s.lamp(x, y, 250, (1.0, 0.86, 0.7), 0.8, 320)
    s.lamp(0, 120, 300, (1.0, 0.88, 0.74), 1.2, 620)


def boutique(s):
    showroom(s, LOOK, (62, "#fff3e2"), (70, GOLD), (104, "#f7a8c0"), (112, "#fff3e2"))
    with s.at(part="things"):
        with s.at(-142, DEPTH - 4):
            rail(s)
        with s.at(-8, DEPTH - 4):
            mirror(s)
        with s.at(112, DEPTH - 4):
            curtain(s)


def mirror(s):
    """From the floor to above her head, with a star on top."""
    s.box(-38, -8, 20, 38, 0, 236, GOLD, sides="flrtu")
    s.wall(-31, 28, 31, 228, ["#f9dcd2", "#d9ecf6", "#c6def4", "#f3e6f6"], None, y=-9, glow=0.7)
    for x, w in ((-24, 12), (-6, 5)):
        s.face([(x, -10, 60), (x + w, -10, 60), (x + w + 24, -10, 206), (x + 24, -10, 206)], TRIM, glow=0.8)
    star(s, 0, 258, 16, y=-5)


@at_wall
def rail(s):
    """Clothes on hangers that face the room, and boxes with shoes below them."""
    for x in (-92, 92):
        s.box(x - 2, -26, 0, x + 2, -22, 208, GOLD, sides="flr")
        s.ball((x, -24, 210), (5, 5, 5), GOLD, 3, 6)
    s.box(-92, -27, 200, 92, -23, 204, GOLD, sides="ftu")
    clothes = "rose_dress rose_skirt", "tee_cat", "party_dress party_skirt", "sailor", "tee_rainbow"
    for i, parts in enumerate(clothes):
        with s.at(-70 + 35 * i, -26):
            hung(s, *parts.split(), turned=58)
    for i, (x, width, height, colour) in enumerate(
        (
            (-66, 44, 18, "#ff9fb4"),
            (-62, 38, 34, "#fff3e2"),
            (-8, 46, 20, "#8fd6cb"),
            (48, 42, 18, "#ffd98a"),
            (50, 36, 34, "#b8a8f4"),
        )
    ):
        low = 18 if height > 30 else 0
        s.box(x - width / 2, -44, low, x + width / 2, -14, height, colour, sides="flrt", top=light(colour))
        s.box(x - 3, -45, low, x + 3, -13, height + 0.5, dark(colour, 0.2), sides="ft")
    s.solid(-94, -46, 0, 94, 0, 205, "carpet")


def hung(s, *parts, turned=0):
    """On a hanger."""
    s.box(-0.8, -0.8, 188, 0.8, 0.8, 201, "#8a5a48", sides="flr")
    with s.at(z=92, turned=turned):
        s.box(-9, -0.8, 95, 9, 0.8, 97, "#8a5a48", sides="fbt")
        for name in parts:
            ware(s, name, 190, worn=False)


def curtain(s):
    """Before the place where one changes."""
    count, wide = 12, 132
    for i in range(count):
        a, b = (-wide / 2 + wide * (i + k) / count for k in (0, 1))
        ya, yb = (-16 - 9 * ((i + k) % 2) for k in (0, 1))
        s.face([(a, ya, 4), (b, yb, 4), (b, yb, 236), (a, ya, 236)], "#e0557f" if i % 2 else "#f0789c")
    s.box(-wide / 2 - 12, -24, 236, wide / 2 + 12, -18, 242, GOLD, sides="flrtu")
    for x in (-wide / 2 - 14, wide / 2 + 14):
        s.ball((x, -21, 239), (7, 7, 7), GOLD, 3, 6)
    star(s, 0, 272, 20, y=-5)
