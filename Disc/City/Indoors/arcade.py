"""The arcade, behind a game: machines that blink at each other, below a row of lights."""
from Indoors.boutique import DEPTH, GOLD, WIDTH
from Indoors.furniture import STEEL, stool, tube
from Indoors.walls import star
from shapes import dark, light, mix

NIGHT, VIOLET = "#2c2266", "#5a3fa8"
NEON = ("#ff5fa8", "#4fe0e8", "#ffe04a", "#8fff9a", "#ff9a4a")


def arcade(s):
    left, right = -WIDTH / 2, WIDTH / 2
    s.area = (left, 0, right, DEPTH)
    with s.at(part="ground"):
        s.floor(left, 0, right, DEPTH, "#4a3a8a", "planks", step=110)
    with s.at(0, DEPTH, part="walls"):
        for i in range(12):
            a, b = (left + WIDTH * (i + k) / 12 for k in (0, 1))
            s.wall(a, 0, b, 330, NIGHT if i % 2 else mix(NIGHT, VIOLET, 0.3), None, glow=0.25)
    with s.at(part="things"):
        for i, x in enumerate((-190, -134, 134, 190)):
            with s.at(x, DEPTH - 70 - 26 * (i in (0, 3))):
                machine(s, NEON[i], NEON[(i + 2) % 5])
        for i in range(17):
            s.ball((-200 + 25 * i, DEPTH - 8, 262 - 10 * (i % 2)), (6, 5, 6), NEON[i % 5], 3, 6, glow=1)
        for x, radius, colour in ((-92, 15, NEON[0]), (-46, 10, NEON[1]), (46, 10, NEON[3]), (92, 15, NEON[2])):
            star(s, x, 232, radius, colour, y=DEPTH - 5, glow=1)
        for i, z in enumerate((206, 284)):
            tube(s, (-230, DEPTH - 6, z), (230, DEPTH - 6, z), 2.2, 2.2, NEON[i], 5, glow=1)
        for i, x in enumerate((-78, -26, 26, 78)):
            stool(s, x, 330, NEON[i], 52)
    for x, colour in ((-190, (1.0, 0.5, 0.8)), (190, (0.5, 0.9, 1.0)), (0, (0.8, 0.7, 1.0))):
        s.lamp(x, DEPTH - 130, 190, colour, 1.0, 360)


def machine(s, colour, picture):
    """Nobody has ever reached its second level."""
    s.box(-26, -22, 0, 26, 22, 96, dark(colour, 0.45), sides="flr")
    s.box(-26, -26, 92, 26, 22, 100, GOLD, sides="flrt")
    for x in (-12, 4, 14):
        s.ball((x, -14, 102), (3.6, 3.6, 3), NEON[int(x) % 5], 3, 6, glow=0.8)
    s.box(-26, -4, 100, 26, 22, 176, dark(colour, 0.45), sides="flr")
    s.wall(-21, 106, 21, 148, "#1b1440", None, y=-5, glow=1)
    for i in range(9):
        x, z = -15 + 13 * (i % 3), 112 + 12 * (i // 3)
        s.wall(x, z, x + 6, z + 6, picture if i % 2 else light(colour), None, y=-6, glow=1)
    s.box(-28, -12, 152, 28, 22, 180, colour, sides="flrtu", glow=0.9)
    star(s, 0, 166, 9, "#fff6d0", y=-13, glow=1)
    s.wall(-18, 30, 18, 66, STEEL, None, y=-23)
    for x in (-9, 9):  # for coins
        s.wall(x - 5, 42, x + 5, 60, light(colour), None, y=-24, glow=1)
        s.wall(x - 1, 45, x + 1, 57, "#1b1440", None, y=-25, glow=1)
