"""The map that hangs on boards in the city, as large as the screen. What it says lies over it, in the player's language
(Screens/city_map.py). Streets are wider than they are, so that their names have room."""
from Drawings.icons import ICONS
from Drawings.shapes import *

WIDTH, HEIGHT = 512, 448  # as the screen is drawn
# Doors and carts: the name of each, its icon, where that stands on a screen of 640 x 480, and how far below it the name
# is.
DOORS = (
    ("MAP_SHIRTS", "top", 96, 44, 34),
    ("CITY_CAFE", "honey", 186, 44, 34),
    ("SHOPNAME_HOME", "heart", 248, 44, 34),
    ("CITY_SKATES", "skate", 352, 68, 24),
    ("CITY_STUDIO", "camera", 40, 92, 22),
    ("CITY_ARCADE", "pairs", 40, 150, 22),
    ("CITY_CART", "note", 286, 176, 22),
    ("CITY_POSTERS", "poster", 98, 158, 22),
    ("CITY_BOOTH", "pose", 404, 86, 37),
    ("CITY_HAIR", "hair", 452, 86, 51),
    ("MAP_CLOTHES", "dress", 500, 86, 37),
    ("MAP_TREATS", "bone", 547, 86, 51),
    ("MAP_PETS", "paw", 593, 86, 37),
    ("CITY_GATE", "padlock", 594, 146, 21),
    ("GALLERY", "sun", 410, 194, 24),
    ("CINEMA", "film", 470, 194, 38),
    ("CITY_OFFICE", "card", 530, 194, 24),
    ("CITY_HALL", "crown", 588, 194, 38),
    ("CITY_TENT", "paw", 340, 290, 32),
    ("CITY_SKATES", "skate", 262, 300, 22),
)
HOUSES = "#f2a9b4", "#ffe0a0", "#a9dcc6", "#cdb8ec", "#f7b79c", "#a8cdf0", "#c79ac4"
PAVING, KERB, GRASS, WATER = "#f6e4d2", "#dba9a6", "#b4dc95", "#8fd6ee"


def row(x, y, widths, height, first=0):
    """Houses side by side, with a roof each."""
    for i, width in enumerate(widths):
        yield box(x, y, width, height, 3, HOUSES[(first + i) % len(HOUSES)], 2)
        yield path(f"M{x} {y + 9}h{width}", "none", 2, NIGHT, opacity=0.35)
        x += width


def tree(x, y, size=1.0, colour="#6fb86a"):
    crown = ball(0, -4, 10, colour, 2), ball(-3, -7, 3, WHITE, 0, opacity=0.4)
    return group([box(-2, 2, 4, 10, 1, "#8d5f52", 1.6), *crown], transform=f"translate({x} {y}) scale({size})")


def duck(x, y, size=1.0, turned=1):
    return group([path("M-9 0q2 8 10 7 9-1 9-9-4 3-8 1Q2-9-4-9t-6 6l-5 2z", GOLD, 1.8), ball(-5, -5, 1.1, NIGHT, 0)],
                 transform=f"translate({x} {y}) scale({size * turned} {size})")


def lamp(x, y):
    return group([path("M0 12V-4", "none", 2.6), ball(0, -8, 4.6, GOLD, 2)], transform=f"translate({x} {y})")


def square():
    yield box(64, 70, 260, 152, 2, PAVING, 2)
    yield ball(193, 142, 58, "none", 7, KERB, ry=38, opacity=0.5)
    yield from row(40, 14, (90, 32, 48, 56, 58), 56)
    yield from row(16, 70, (48,), 152, 5)
    yield path("M16 126h48M16 184h48", "none", 2)
    yield from row(324, 14, (56,), 104, 5)
    yield from row(324, 176, (56,), 46, 4)
    yield ball(193, 140, 27, WHITE, 2, ry=17)
    yield ball(193, 139, 21, WATER, 1.6, ry=12)
    yield path("M193 138v-22m0 2q-11 0-12 14m12-14q11 0 12 14", "none", 3, "#4fb4e0")
    yield lamp(84, 104)
    for x, y in ((266, 102), (76, 140)):
        yield tree(x, y, 0.9, "#ee9bb8")


def street():
    yield box(324, 118, 294, 58, 2, PAVING, 0)
    yield path("M380 118H618M380 176H618", "none", 2)
    yield from row(380, 60, (48, 48, 48, 47, 47), 58, 3)
    yield from row(380, 176, (60, 60, 60, 58), 32, 1)
    yield path("M612 106h16v88h-16z", "#cdb8ec", 2)
    yield ball(620, 146, 6, CREAM, 1.8)
    yield path("M620 146v-4m0 4l3 1", "none", 1.6)


def park():
    yield path("M0 222h400v24H0z", "#8d84a4", 0)
    yield path("M6 234H170M218 234H396", "none", 2, CREAM, stroke_dasharray="12 10")
    for x in range(176, 212, 8):
        yield box(x, 224, 4.5, 20, 0, WHITE, 0)
    yield box(16, 246, 374, 220, 10, GRASS, 2)
    yield path("M182 246h22v40h110v12H204v42h70v110H92V340h90z", PAVING, 0)
    yield box(100, 348, 166, 78, 20, "#eefaff", 2.4)
    yield path("M118 404q30-34 62-12t66-22M138 368q24 20 50 6", "none", 2, "#a9d8ee")
    yield ball(78, 294, 42, WATER, 2.2, ry=24)
    yield path("M72 266h13v56H72z", "#e0555f", 2)
    yield path("M72 275h13M72 285h13M72 295h13M72 305h13M72 314h13", "none", 1.2)
    yield duck(52, 290, 0.8)
    yield duck(103, 300, 0.8, -1)
    for x, y, size in ((34, 262, 1), (140, 268, 0.9), (160, 318, 1), (44, 384, 1.1), (76, 424, 1), (232, 266, 0.8),
                       (372, 264, 1), (364, 350, 1.1), (306, 352, 0.8), (310, 432, 0.9), (366, 430, 1)):
        yield tree(x, y, size)
    yield path("M310 302l28-34 28 34q-28 10-56 0z", "#ff8fa8", 2.2)
    yield path("M338 268l-10 38M338 268l10 38", "none", 4, WHITE)
    yield path("M338 268v-9l9 4-9 4", GOLD, 1.8)
    yield box(240, 292, 44, 26, 3, "#a9dcc6", 2)


def corner():
    """Where no city is: a rose of winds, with somebody in its middle."""
    yield box(410, 262, 204, 172, 14, "url(#paper)", 2.6)
    yield group([path("M0-40L9-9 40 0 9 9 0 40-9 9-40 0-9-9z", "#ffd0da", 2.2), path("M0-40L9-9H-9z", CORAL, 2.2),
                 ball(0, 0, 17, PAPER, 2.2), duck(1, 1, 1.2)], transform="translate(512 342)")


def city_map():
    shapes = [box(0, 0, 640, 480, 0, "#cbe6b0", 0)]
    for x, y, size in ((386, 30, 1.1), (420, 44, 0.9), (470, 28, 1.2), (520, 40, 1), (566, 28, 1.1), (606, 42, 1),
                       (16, 40, 1), (626, 80, 0.9)):
        shapes.append(tree(x, y, size, "#8cc47c"))
    shapes += [*park(), *square(), *street(), *corner()]
    for _, icon, x, y, _ in DOORS:
        shapes += [ball(x, y, 13.5, PAPER, 2), at(ICONS[icon], x - 9.5, y - 9.5, 19)]
    yield "city_map", [at(shapes, 0, 0, 64 * WIDTH / 640, 64 * HEIGHT / 480)], WIDTH, HEIGHT
    pin = path("M32 61Q10 36 10 24a22 21 0 0 1 44 0q0 12-22 37z", "#ff0088", 4)
    yield "city_here", [pin, small(HEART, WHITE, 18.5, 10, 0.42)]
