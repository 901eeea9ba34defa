"""Shop windows: behind the glass stands what the shop sells."""
import math

from Pictures import PORTRAITS, RAY
from shapes import dark, edges, light, mix
from wares import PORCELAIN, ware, within

SILL, TOP, DEEP = 46, 238, 66
GOLD, CREAM, STEP = "#ffd27a", "#fff6ea", 12
SKATE = 448  # triangles: all of them, for with fewer its wheels are torn


def window(s, shop, x0, x1, last=False):
    """It may be the last one of its house."""
    first = len(s.faces)
    with s.at(x0, 0, SILL):
        wide, high = x1 - x0, TOP - SILL
        wall, floor, show = SHOWS[shop]
        room(s, wide, high, wall, floor)
        show(s, wide, last)
        within(s, first)
        for x in (wide * 0.25, wide * 0.75):
            s.lamp(x, -30, high - 10, (1.0, 0.86, 0.66), 1.3, 330)
        for x, across in ((wide * 0.08, 22), (wide * 0.8, 12)):  # the sky in the glass
            corners = [(x, -5, 4), (x + across, -5, 4), (x + across + 40, -5, high), (x + 40, -5, high)]
            s.face(corners, "#fff4ec", "cloud", RAY, glow=1)


def room(s, wide, high, wall, floor):
    """Brightest in its middle, with a step along its back."""
    bright, dim, middle = mix(wall, CREAM, 0.45), dark(wall, 0.12), wide / 2
    for x0, x1, a, b in ((0, middle, dim, bright), (middle, wide, bright, dim)):
        s.wall(x0, 0, x1, high, [a, b, b, a], None, y=DEEP, glow=0.5)
    for x, turn in ((0, 1), (wide, -1)):
        side = [(x, -3, 0), (x, DEEP, 0), (x, DEEP, high), (x, -3, high)]
        s.face(side[::turn], dim, glow=0.35)
    s.floor(0, -6, wide, DEEP, floor, z=0.5)
    s.face([(0, DEEP, high), (wide, DEEP, high), (wide, -3, high), (0, -3, high)], CREAM, glow=0.7)
    s.box(0, 40, 0, wide, DEEP, STEP, light(floor), sides="ft", top=light(floor, 0.5))


def drapes(s, wide, high, colour):
    """Gathered to both sides."""
    for side in (0, 1):
        for i in range(4):
            a, b = (wide * side + (1 - 2 * side) * 9 * k for k in (i, i + 1))
            near, far = 30 + 7 * (i % 2), 30 + 7 * ((i + 1) % 2)
            corners = [(a, near, 0), (b, far, 0), (b, far, high), (a, near, high)]
            s.face(corners[:: 1 - 2 * side], [dark(colour, 0.2), dark(colour, 0.2), colour, colour], glow=0.3)


def stars(s, wide, high, colour=GOLD):
    """Hang on threads."""
    for i, part in enumerate((0.17, 0.34, 0.66, 0.83)):
        x, z, r = wide * part, high - (26, 44, 38, 24)[i], (8, 6, 7, 9)[i]
        s.box(x - 0.4, 47, z, x + 0.4, 48, high, CREAM, sides="f")
        rim = []
        for k in range(10):
            far, turn = (r, r * 0.45)[k % 2], math.pi * k / 5
            rim.append((x + far * math.sin(turn), 46, z + far * math.cos(turn)))
        for a, b in edges(rim):
            s.face([(x, 44, z), b, a], colour, glow=0.6)


# ---- What stands there


def plinth(s, radius, height, colour):
    rim = radius + 1.5
    s.lathe([(radius, 0), (radius, height - 2), (rim, height - 2), (rim, height), (0, height)], colour, 10, glow=0.25)


def egg(s):
    """A head without a face, on its neck."""
    s.ball((0, 1, 117), (13, 13, 14.5), PORCELAIN, 5, 8, glow=0.3)
    s.lathe([(4.4, 94), (4.4, 106)], PORCELAIN, 6, glow=0.3)


def doll(s, *parts, hat=None):
    for name, triangles in parts:
        ware(s, name, triangles)
    egg(s)
    if hat:
        ware(s, hat, 110)


def dresses(s, wide, _):
    high = TOP - SILL
    drapes(s, wide, high, "#f08aa8")
    stars(s, wide, high)
    sailor = ((("sailor", 240), ("kilt", 200), ("boots", 90)), "beret")
    moonlight = ((("party_dress", 240), ("party_skirt", 190), ("ballerinas", 80)), None)
    roses = ((("rose_dress", 190), ("rose_skirt", 170), ("shoes_red", 80)), "sunhat")
    for i, (parts, hat) in enumerate((sailor, moonlight, roses)):
        with s.at(wide * (0.2 + 0.3 * i), (22, 50, 22)[i], (0.5, STEP, 0.5)[i], turned=(16, 0, -16)[i], scale=1.1):
            doll(s, *parts, hat=hat)
    for x, name, count in ((0.35, "ballerinas", 80), (0.65, "boots", 90)):
        with s.at(wide * x, 14, 0.5):
            plinth(s, 15, 16, GOLD)
            with s.at(z=16, turned=25, scale=1.25):
                ware(s, name, count)


def shirts(s, wide, last):
    """On stands, without legs."""
    stars(s, wide, TOP - SILL, "#ff8fb4")
    for i, name in enumerate(("tee_rock", "tee_star") if last else ("tee_rainbow", "tee_cat")):
        with s.at(wide * (0.28 + 0.44 * i), 30, 0.5, turned=12 - 24 * i, scale=1.35):
            with s.at(z=-14):
                doll(s, (name, 260), hat="cap" if last == bool(i) else None)
            s.lathe([(14, 0), (12, 3), (1.6, 5), (1.6, 48)], GOLD, 8, glow=0.2)


def heads(s, wide, _):
    drapes(s, wide, TOP - SILL, "#b48be8")
    styles = ("hair_mermaid", "hair_buns", "hair_curls_fire")
    for i, name in enumerate(styles):
        with s.at(wide * (0.2 + 0.3 * i), (22, 48, 22)[i]):
            plinth(s, 17, (44, 76, 44)[i], ("#ffd27a", "#ff9fc0", "#7fd0c4")[i])
            with s.at(z=(44, 76, 44)[i] - 94 * 1.35, turned=(14, 0, -14)[i], scale=1.35):
                egg(s)
                ware(s, name, 330)


def skates(s, wide, _):
    stars(s, wide, TOP - SILL, "#ffffff")
    with s.at(wide / 2, 48, STEP, scale=1.1):
        doll(s, ("tee_star", 240), ("shorts", 150), ("skates_gold", SKATE), hat="cap")
    for x, y, high, name in (
        (0.12, 30, 60, "skates_pink"),
        (0.3, 20, 34, "skates_sea"),
        (0.7, 20, 34, "skates_pink"),
        (0.88, 30, 60, "skates_sea"),
    ):
        with s.at(wide * x, y, 0.5):
            plinth(s, 26, high, "#7f9fe8")
            with s.at(z=high, turned=30 if x < 0.5 else -30, scale=2.1):
                ware(s, name, SKATE)


def skate_shelves(s, wide, high):
    """Behind a counter."""
    first = len(s.faces)
    room(s, wide, high, "#8fd0e8", "#8fa8d0")
    s.box(6, 34, high / 2, wide - 6, DEEP, high / 2 + 4, GOLD, sides="ftu", top=light(GOLD))
    names = ("skates_pink", "skates_sea", "skates_gold")
    for row, z in enumerate((STEP, high / 2 + 4)):
        for i in range(5):
            with s.at(wide * (i + 0.5) / 5, 50, z, turned=24 - 12 * i, scale=1.7):
                ware(s, names[(i + row) % 3], SKATE)
    within(s, first)
    s.lamp(wide / 2, -30, high - 6, (1.0, 0.86, 0.66), 1.2, 300)


def pets(s, wide, _):
    stars(s, wide, TOP - SILL, "#ff9f5a")
    for x, y, high, name, turned, cushion in (
        (0.2, 34, 12, "husky", 38, "#ff8fa8"),
        (0.5, 30, 46, "calico", -20, "#ffd27a"),
        (0.8, 34, 12, "beagle", -38, "#8f9fe8"),
    ):
        with s.at(wide * x, y, 0.5):
            s.lathe([(28, 0), (31, high / 2), (27, high), (0, high + 1)], cushion, 12, glow=0.25)
            with s.at(z=high, turned=turned, scale=0.95):
                ware(s, name, 420)


def cake(s, dough, icing, topping):
    s.lathe([(6, 0), (16, 1), (3, 3), (3, 12), (24, 14), (24, 16), (0, 16)], CREAM, 9, glow=0.3)
    colours = [dough, icing, icing, icing, light(icing)]
    s.lathe([(20, 16), (20, 30), (21.5, 30), (21.5, 37), (16, 40), (0, 40)], colours, 9, glow=0.25)
    for i in range(4):
        a = math.pi * (i + 0.5) / 2
        s.ball((13 * math.cos(a), 13 * math.sin(a), 41), (4.2, 4.2, 4.2), topping, 3, 4, glow=0.3)


def bone(s, colour):
    """Lies on its side."""
    s.box(-12, -4, 0, 12, 4, 8, colour, sides="flrbt", glow=0.2)
    for x in (-13, 13):
        for z in (1, 9):
            s.ball((x, 0, z), (6, 5, 5), colour, 3, 5, glow=0.2)


def fish(s, colour):
    s.ball((-3, 0, 8), (15, 5, 9), colour, 4, 8, glow=0.2)
    for side in (-1, 1):
        s.face([(9, -1, 8), (23, -1, 8 - 9 * side), (23, -1, 8)][::-side], dark(colour, 0.1), glow=0.3)
    s.ball((-11, -4.5, 10), (1.8, 1.2, 1.8), "#3a2458", 2, 5)


def treats(s, wide, _):
    """For paws, mostly."""
    s.box(8, 30, 92, wide - 8, DEEP, 97, GOLD, sides="ftu", top=light(GOLD))
    count = max(3, round(wide / 80))
    looks = (("#d98f5a", "#ffb3c9", "#e0304c"), ("#8f5a44", "#fff3e2", "#ff9f45"), ("#f0c070", "#a8dcc8", "#ff6f9c"))
    for i in range(count):
        x = wide * (i + 0.5) / count
        with s.at(x, 26 + 10 * (i % 2), 0.5, scale=1.3):
            cake(s, *looks[i % 3])
        with s.at(x, 44, 97, turned=10 - 20 * (i % 2), scale=1.1):
            (bone if i % 2 else fish)(s, ("#e8714a", "#d9924c")[i % 2])


def machines(s, wide, _):
    """Their screens shine."""
    stars(s, wide, TOP - SILL, "#7ff4ff")
    count = max(2, round(wide / 90))
    looks = (("#ff4f9a", "#6ff6ff"), ("#2fc6d6", "#ff7ac0"), ("#ffb02e", "#7dff8a"), ("#8f5bff", "#ffd84a"))
    for i in range(count):
        colour, spark = looks[i % 4]
        with s.at(wide * (i + 0.5) / count, 38, 0.5, turned=9 - 18 * (i % 2)):
            s.box(-30, -12, 0, 30, 20, 158, colour, sides="flr", glow=0.35, top=light(colour))
            s.box(-30, -30, 66, 30, -12, 74, dark(colour, 0.3), sides="flrtu", top=light(colour, 0.6))
            s.wall(-24, 82, 24, 128, "#17123a", None, y=-13, glow=0.3)
            s.wall(-24, 136, 24, 152, CREAM, None, y=-13, glow=1)
            for x, z, size in ((-16, 112, 9), (-5, 104, 9), (6, 112, 9), (-4, 90, 12), (14, 94, 6)):
                s.wall(x, z, x + size, z + size, spark if size < 12 else "#fff27a", None, y=-14, glow=1)
            for x, button in ((-16, spark), (4, "#ffffff"), (16, spark)):
                s.ball((x, -21, 76), (4, 4, 3), button, 3, 6, glow=0.6)


def photos(s, wide, _):
    """On a line, behind a camera that looks out."""
    s.box(0, 45, 150, wide, 46, 151, CREAM, sides="f")
    for i, portrait in enumerate(PORTRAITS):
        x, size = wide * (i + 0.5) / 4, min(58, wide / 4 - 8)
        z = 146 - size - 6 * (i % 2)
        s.wall(x - size / 2 - 3, z - 9, x + size / 2 + 3, z + size + 3, "#ffffff", None, y=44, glow=0.6)
        s.wall(x - size / 2, z, x + size / 2, z + size, "#ffffff", "murals", portrait, y=43, glow=0.7)
        s.box(x - 2, 41, z + size, x + 2, 44, z + size + 10, GOLD, sides="f")
    with s.at(wide / 2, 20, 0.5):
        for x, y in ((-20, -8), (20, -8), (0, 18)):
            s.face([(x - 2, y, 0), (x + 2, y, 0), (2, 0, 54), (-2, 0, 54)], "#5a4a78", glow=0.3)
        s.box(-20, -8, 54, 20, 10, 82, "#3c3358", sides="flrtb", glow=0.2, top="#6a5a98")
        s.box(-8, -6, 82, 8, 6, 89, "#5a4a78", sides="flrt")
        for radius, y, colour in ((12, -9, "#cfd8f0"), (9, -12, "#8fc4ee"), (4, -13, "#2b2140")):
            turns = [math.pi * k / 6 for k in range(12)]
            s.face([(radius * math.sin(t), y, 67 - radius * math.cos(t)) for t in turns], colour, glow=0.4)


SHOWS = {  # colours of the wall and the floor, and what stands there
    "clothes": ("#7fb8c4", "#b88a9c", dresses),
    "shirts": ("#f6b86a", "#b88a9c", shirts),
    "hair": ("#e9a8c8", "#9a80c0", heads),
    "rink": ("#8fd0e8", "#8fa8d0", skates),
    "arcade": ("#5a3f9e", "#4a3a80", machines),
    "photo": ("#a8cdf0", "#b88a9c", photos),
    "cafe": ("#ffc890", "#b07a60", treats),
    "pets": ("#8fd0b4", "#c89a70", pets),
}
