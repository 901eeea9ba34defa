"""The sports shop from within: a wall of skates below a row of helmets, and a bench to try them on."""
from Indoors.boutique import DEPTH, showroom
from Indoors.furniture import CREAM, GOLD, STEEL
from Indoors.walls import Look, star
from shapes import dark, light, mix
from wares import ware

SKY, ORANGE = "#6fb4ee", "#ff8a3a"
LOOK = Look(SKY, mix(SKY, "#ffffff", 0.22), "#2f6fb4", CREAM, "#e6bd95", rail=84, piece=(42, 82))
BOOTS = ("#fffaf0", "#ff5f94", "#ffd34f", "#8f6fe0", "#4fc9b8", "#ff8a3a", "#3d4a8a")


def sports(s):
    showroom(s, LOOK, (58, CREAM), (66, SKY), (98, "#2f6fb4"), (106, ORANGE))
    with s.at(part="things"):
        for row, z in enumerate((112, 164)):
            with s.at(-40, DEPTH - 4, z):
                shelf(s, row)
        for i in range(9):
            with s.at(-188 + 46 * i, DEPTH - 22, 214):
                helmet(s, BOOTS[(2 * i + 1) % len(BOOTS)])
        s.box(-216, DEPTH - 44, 208, 216, DEPTH, 214, GOLD, sides="flrtu")
        star(s, 40, 268, 20, y=DEPTH - 6)
        with s.at(-116, 292, turned=-10):
            bench(s)


def shelf(s, row):
    s.box(-176, -34, -5, 176, 0, 0, CREAM, sides="flrtu")
    for i in range(8):
        with s.at(-154 + 44 * i, -18, turned=50, scale=1.5):
            ware(s, ("skates_pink", "skates_sea", "skates_gold")[(i + row) % 3], 230)


def helmet(s, colour):
    s.ball((0, 0, 8), (17, 15, 17), colour, 5, 9)
    s.box(-17, -16, 3, 17, 10, 7, dark(colour, 0.35), sides="flrt")
    star(s, 0, 13, 6, y=-16)


def bench(s):
    """With a pair that somebody has left there."""
    s.box(-50, -18, 40, 50, 18, 47, ORANGE, sides="flrbtu", top=light(ORANGE))
    for x in (-42, 36):
        s.box(x, -14, 0, x + 6, 14, 40, STEEL, sides="flrb")
    with s.at(-14, -2, 47, turned=20, scale=1.5):
        ware(s, "skates_pink", 230)
