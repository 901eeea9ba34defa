"""What pets wear. It fits the largest trunk."""
from typing import Callable, NamedTuple

import numpy as np

from fields import ball, both, common, grown, half, rod, settle, union, without
from Girls.body import piece
from patterns import dots, heart, star, stripes, zigzag
from patterns import painted as layers
from Pets.bodies import BELLY, NECK, RUFF, TRUNK, legs
from Pets.skeleton import LEG_JOINTS, hang_pet
from solids import ring

BODY, COAT, SHIRT, COLLAR, HAT, TREAT = range(6)
EVERYDAY, SEASIDE, GARDEN = range(3)


# What hangs round the neck is tilted like this. Shirts end below it, lower in front, where they rise when a pet sits.
ROUND_NECK = (0, 0.9, 0.44)
NECKLINE = (0, 0.88, 0.48), (0, 28.9, 9.2)


def as_fur(points, fur=union(1.4, TRUNK, NECK, legs())):
    """Carried like the fur below it, which else comes through when a pet sits down."""
    return hang_pet("j_root", "j_chest", "j_neck", *LEG_JOINTS)(settle(fur, points, 6))


def shirt(areas):
    """Two colours; the second one also lies along its edges."""
    trunk = grown(union(3.0, TRUNK, BELLY, NECK, RUFF), 1.7)
    cut = common(0.3, trunk, half((0, 0, -1), (0, 0, -8)), half(*NECKLINE))
    sleeves = both(common(0.3, rod((5.6, 21, 7.6), (6.0, 12, 7.2), 5.2, 4.6), half((0, -1, 0), (0, 13.4, 0))))
    field = union(1.2, cut, sleeves)

    def paint(p, looks):
        x, y, z = np.moveaxis(p, -1, 0)
        trim = (y < 14.6) | (z < -6.6) | ((p - NECKLINE[1]) @ NECKLINE[0] > -1.2)
        return np.where((trim | areas(x, y, z))[..., None], looks["accent"], looks["top"])

    return [piece(field, 420, paint, as_fur, (-14, 9, -10), (14, 35, 22), 0.5, under=TRUNK)]


def pet_tee():
    return shirt(lambda x, y, z: np.sin(1.2 * y) > 0.2)


def pet_sweater():
    return shirt(lambda x, y, z: zigzag(z + 30, np.mod(y, 6.4) - 3.2, 3.4, 2.2) & (np.abs(x) > 2) |
                 zigzag(x + 30, np.mod(y, 6.4) - 3.2, 3.4, 2.2) & (z > 9))


def suit(more, colours, low=-11.5, triangles=480, wide=14):
    """A warm one, with whatever grows on its back; its colours are layers over the first."""
    trunk = grown(union(3.0, TRUNK, BELLY, NECK, RUFF), 1.8)
    cut = common(0.3, trunk, half((0, 0, -1), (0, 0, low)), half(*NECKLINE))
    sleeves = both(common(0.3, rod((5.6, 21, 7.6), (6.0, 11, 7.2), 5.2, 4.7), half((0, -1, 0), (0, 12.4, 0))))

    def paint(p, looks):
        on_top = more(p) < 0.2
        return layers(looks["top"], *colours(*np.moveaxis(p, -1, 0), on_top, looks))

    shape = union(0.2, union(1.2, cut, sleeves), more)
    return [piece(shape, triangles, paint, as_fur, (-wide, 9, -15), (wide, 49, 22), 0.5, under=TRUNK)]


def pet_bee():
    wings = both(ball((8.0, 38.6, -1.5), (7.2, 7.4, 1.2)))
    stripes = lambda z: np.sin(0.78 * z + 1) > 0
    return suit(wings, lambda x, y, z, wing, looks: [(stripes(z), looks["accent"]), (wing, (255, 250, 240))])


def pet_dino():
    rows = (-8.5, 37), (-2.5, 39), (3, 39)
    spikes = union(0.2, *(rod((0, 30, z), (0, high, z - 2.5), 2.6, 0.4) for z, high in rows))

    def colours(x, y, z, spike, looks):
        spots = dots(z + 30, y, 5.4, 1.1) & (np.abs(x) > 4)
        belly = (np.hypot(x / 5.2, (y - 23.5) / 9.5) < 1) & (z > 9)
        return [(spots, np.array(looks["top"]) * 0.72), (belly & (np.mod(y, 3.4) > 0.7), (255, 240, 184)),
                (spike, looks["accent"])]

    return suit(spikes, colours)


def pet_ladybird():
    """Its wing cases are round, and have spots."""
    shell = common(0.8, ball((0, 27.5, -1.5), (12.6, 14.2, 13.0)), half((0, -1, 0), (0, 26.5, 0)))

    def colours(x, y, z, shell, looks):
        side = np.abs(x)
        spots = [np.hypot((side - at) * 1.1, z - along) < size for at, along, size in
                 ((4.6, 4.6, 2.3), (7.4, -3.0, 2.5), (3.8, -8.6, 2.0))]
        dark = np.any(spots, 0) | (side < 0.55) | (z > 8.4)
        return [(shell, looks["accent"]), (shell & dark, looks["top"])]

    return suit(shell, colours, triangles=520)


def pet_dragon():
    """Small wings, and spikes along its back. It means well."""
    notches = (ball(at, (3.4, 4.0, 6)) for at in ((8.4, 28.6, -1), (15.6, 30.2, -1)))
    wings = both(union(0.3, without(0.2, ball((10.4, 36.6, -1), (8.8, 8.4, 1.5)), *notches),
                       rod((4.6, 32, 0), (13.8, 46.0, -1), 1.3, 0.5)))
    spikes = union(0.2, *(rod((0, 30, z), (0, high, z - 2.5), 2.2, 0.4) for z, high in ((-8.5, 37), (-2.5, 39.5))))
    more = union(0.2, wings, spikes)

    def colours(x, y, z, on_top, looks):
        belly = (np.hypot(x / 5.2, (y - 23.5) / 9.5) < 1) & (z > 9)
        scales = dots(z + 30, y, 3.6, 0.9) & (np.abs(x) > 4)
        return [(scales, np.array(looks["top"]) * 0.75), (belly & (np.mod(y, 3.4) > 0.7), (255, 226, 150)),
                (on_top, looks["accent"])]

    return suit(more, colours, triangles=620, wide=20)


def pet_cape():
    """It lies over the back and stands off behind."""
    back = union(2, grown(TRUNK, 3.0), rod((0, 27, -6), (0, 27, -18), 8, 10))
    over = common(0.4, back, half((0, -1, 0), (0, 21.5, 0)), half((0, 0, -1), (0, 0, -18)), half((0, 0, 1), (0, 0, 5)))
    knot = ring((0, 27.8, 8.7), 9.3, 1.4, ROUND_NECK)

    def paint(p, looks):
        x, y, z = np.moveaxis(p, -1, 0)
        on_sides, on_top = star(z + 7, y - 28.5, 4.6) & (np.abs(x) > 5), star(x, z + 7, 4.6) & (y > 32)
        sign = on_sides | on_top | star(x, y - 31, 4.0) & (z < -15)
        return layers(looks["top"], ((y < 23.4) | sign, looks["accent"]))

    return [piece(union(0.4, over, knot), 420, paint, as_fur, (-15, 19, -20), (15, 42, 21), 0.5, under=TRUNK)]


def pet_bow_tie():
    loops = both(union(0.4, ball((3.6, 27.0, 19.4), (3.4, 2.7, 1.3)), ball((1.2, 27.0, 19.6), (1.4, 1.5, 1.2))))
    knot = ball((0, 27.0, 20.0), (1.5, 1.7, 1.4))
    spots = lambda p, looks: layers(looks["top"], (dots(p[..., 0] + 30, p[..., 1], 2.2, 0.55), looks["accent"]))
    band = ring((0, 30.4, 10), 8.4, 1.0, ROUND_NECK)
    return [piece(band, 130, "accent", as_fur, (-11, 23, -1), (11, 38, 21), 0.4),
            piece(loops, 150, spots, as_fur, (-8, 22, 16), (8, 31, 23), 0.35, views=2),
            piece(knot, 40, "accent", as_fur, (-3, 24, 17), (3, 30, 23), 0.35)]


def pet_collar():
    heart = union(0.3, both(ball((1.0, 26.5, 18.7), (1.5, 1.4, 0.8))), rod((0, 26.0, 18.7), (0, 24.4, 18.7), 1.1, 0.4))
    return [
        piece(ring((0, 30.4, 10), 8.4, 1.3, ROUND_NECK), 150, "top", as_fur, (-11, 23, -1), (11, 38, 21), 0.4),
        piece(heart, 60, "accent", as_fur, (-4, 22, 16), (4, 30, 21), 0.3),
    ]


def pet_scarf():
    """Thick and striped, and one end falls before the chest."""
    turn = ring((0, 30.6, 10), 9.0, 2.3, ROUND_NECK)
    end = union(0.5, rod((2.6, 26.6, 19.4), (4.2, 20.5, 20.2), 2.0), rod((4.2, 20.5, 20.2), (4.6, 15.6, 19.6), 2.1))

    def paint(p, looks):
        x, y, z = np.moveaxis(p, -1, 0)
        rows = np.where((y < 25.4) & (z > 15), stripes(y, 2.4), stripes(9 * np.arctan2(x, z - 10) + 90, 3))
        return layers(looks["top"], (rows, looks["accent"]))

    return [piece(union(0.6, turn, end), 360, paint, as_fur, (-13, 11, -4), (13, 40, 25), 0.5, symmetric=False)]


def pet_flowers():
    """They hang round the neck."""
    places = [i * np.pi / 6 for i in range(12)]
    way = lambda a: (10.0 * np.sin(a), 30.4 - 4.2 * np.cos(a), 9.8 + 9.2 * np.cos(a))
    blossoms = union(0.2, *(ball(way(a), (2.7, 2.5, 2.7)) for a in places))

    def paint(p, looks):
        x, y, z = np.moveaxis(p, -1, 0)
        number = np.round(np.arctan2(x / 10.0, (z - 9.8) / 9.2) / (np.pi / 6))
        kind = np.mod(number, 3)
        return layers(looks["top"], (kind == 1, looks["accent"]), (kind == 2, (255, 250, 240)))

    return [piece(blossoms, 600, paint, as_fur, (-13, 21, -3), (13, 39, 23), 0.4)]


# Hats sit between the ears, and are high enough to look out of a poodle's curls.
CROWN = 55  # how high the head is


def pet_hat(shape, paint, triangles, wide=11):
    return [piece(shape, triangles, paint, hang_pet("j_head"), (-wide, 50, 12 - wide), (wide, 80, 12 + wide), 0.4)]


def painted(areas):
    """One colour, and the other one in some areas."""
    return lambda p, looks: np.where(areas(*np.moveaxis(p, -1, 0))[..., None], looks["accent"], looks["top"])


def pet_party_hat():
    cone = common(0.3, rod((0, CROWN, 12), (0, CROWN + 18, 12), 6.6, 0.7), half((0, -1, 0), (0, CROWN - 2.5, 0)))
    pompom = ball((0, CROWN + 19, 12), (2.4, 2.4, 2.4))
    stripes = lambda x, y, z: (np.sin(0.9 * y + 2 * np.arctan2(x, z - 12)) > 0.3) | (y > CROWN + 16.9)
    return pet_hat(union(0.1, cone, pompom), painted(stripes), 150)


def pet_sailor_hat():
    band = common(0.3, rod((0, CROWN - 3, 12), (0, CROWN + 9, 12), 6.6), half((0, 1, 0), (0, CROWN + 6, 0)))
    top = ball((0, CROWN + 7.5, 12), (9.6, 3.6, 9.6))
    button = ball((0, CROWN + 11.4, 12), (1.6, 1.0, 1.6))
    blue = lambda x, y, z: (np.abs(y - CROWN - 2.6) < 1.7) | (y > CROWN + 11)
    return pet_hat(union(0.4, band, top, button), painted(blue), 190)


def pet_straw_hat():
    dome = common(0.4, ball((0, CROWN + 1, 12), (7.4, 10.5, 7.4)), half((0, -1, 0), (0, CROWN - 1, 0)))

    def brim(p):
        x, y, z = np.moveaxis(p, -1, 0)
        away, way = np.hypot(x, z - 12), np.arctan2(x, z - 12)
        waves = 0.4 * np.sin(5 * way) * np.clip((away - 8) / 4, 0, 1)
        height = CROWN + 0.4 - 0.02 * np.maximum(away - 7, 0) ** 2 + waves
        return np.maximum(np.abs(y - height) - 0.5, away - 13)

    ribbon = lambda x, y, z: (np.abs(y - CROWN - 2.6) < 1.5) & (np.hypot(x, z - 12) < 8.5)
    return pet_hat(union(0.4, dome, brim), painted(ribbon), 240, 14)


def pet_beanie():
    dome = common(0.4, ball((0, CROWN + 1, 12), (7.8, 10.0, 7.8)), half((0, -1, 0), (0, CROWN - 1, 0)))
    rim = ring((0, CROWN + 0.6, 12), 7.4, 1.5, (0, 1, 0))
    pompom = ball((0, CROWN + 12.6, 12), (3.0, 2.9, 3.0))
    white = lambda x, y, z: (y > CROWN + 10.4) | (np.abs(y - CROWN - 5.4) < 1)
    return pet_hat(union(0.3, dome, rim, pompom), painted(white), 300)


def pet_frog_hat():
    """As the girls have it."""
    dome = common(0.4, ball((0, CROWN + 2, 12), (8.4, 8.6, 8.0)), half((0, -1, 0), (0, CROWN - 1, 0)))
    eyes = both(ball((4.6, CROWN + 10, 14.4), (3.2, 3.2, 3.0)))

    def paint(p, looks):
        x, y, z = np.moveaxis(p, -1, 0)
        side, high, front = np.abs(x), y - CROWN - 1.4, z > 14.5
        smile = (np.abs(high - 1.9 - 0.04 * x * x) < 0.42) & (side < 5)
        return layers(looks["top"], (front & smile, (52, 110, 52)),
                      (front & (np.hypot(side - 6, high - 3.6) < 1.2), looks["accent"]),
                      (front & (np.hypot(side - 4.6, high - 8.8) < 2.3), (255, 250, 240)),
                      (front & (np.hypot(side - 4.4, high - 8.7) < 1.2), (43, 27, 77)))

    return pet_hat(union(0.4, dome, eyes), paint, 380)


def pet_unicorn():
    horn = rod((0, CROWN - 3, 13), (0, CROWN + 14, 15.5), 2.6, 0.3)
    buds = union(0.1, *(ball((3.6 * np.sin(a), CROWN - 0.4, 13 + 3.6 * np.cos(a)), (2.1, 1.9, 2.1))
                        for a in np.arange(6) * np.pi / 3))
    groove = lambda x, y, z: np.mod(0.5 * y + np.arctan2(x, z - 13 - 0.15 * (y - CROWN)) / (2 * np.pi), 1) < 0.3

    def paint(p, looks):
        is_bud = buds(p) < 0.2
        return layers(looks["top"], (groove(*np.moveaxis(p, -1, 0)), np.array(looks["top"]) * 0.8),
                      (is_bud, looks["accent"]))

    return pet_hat(union(0.1, horn, buds), paint, 340)


def pet_crown():
    def field(p):
        away, way = np.hypot(p[..., 0], p[..., 2] - 12), np.arctan2(p[..., 0], p[..., 2] - 12)
        tips = np.abs(np.mod(way / (2 * np.pi) * 6 + 0.5, 1) - 0.5) * 2
        return np.maximum.reduce([np.abs(away - 6.6) - 0.7, p[..., 1] - CROWN - 9 + 5 * tips, CROWN - 2 - p[..., 1]])

    gems = lambda x, y, z: dots(6.6 * np.arctan2(x, z - 12) + 60, y - CROWN + 3.2, 6.9, 1.0) | (np.abs(y - CROWN) < 0.5)
    return pet_hat(field, painted(gems), 300)


def pet_wizard_hat():
    cone = rod((0, CROWN, 12), (0, CROWN + 13, 11), 7.0, 2.8)
    tip = rod((0, CROWN + 13, 11), (3.4, CROWN + 19, 9.4), 2.8, 0.6)
    brim = lambda p: np.maximum(np.abs(p[..., 1] - CROWN - 0.4) - 0.6, np.hypot(p[..., 0], p[..., 2] - 12) - 11.6)
    above = half((0, -1, 0), (0, CROWN - 0.4, 0))

    def stars(x, y, z):
        on_cone = star(np.mod(6 * np.arctan2(x, z - 12), 7) - 3.5, np.mod(y - CROWN, 7) - 4.4, 1.9) & (y > CROWN + 2)
        return on_cone | (np.hypot(x, z - 12) > 10.6)

    return pet_hat(union(0.4, common(0.3, union(1.5, cone, tip), above), brim), painted(stars), 300, 13)


def pet_pancakes():
    """Two on a plate, with butter, as the girls have them."""
    cakes = [ball((x, CROWN + 2.6 + 3.0 * i, 12), (9.4 - 0.6 * i, 1.9, 9.4 - 0.6 * i)) for i, x in enumerate((0, 0.6))]
    plate, butter = ball((0, CROWN + 0.4, 12), (11.0, 1.0, 11.0)), ball((0.4, CROWN + 8.0, 12.2), (2.4, 1.3, 2.4))

    def paint(p, looks):
        x, y, z = np.moveaxis(p, -1, 0)
        away, way = np.hypot(x, z - 12), np.arctan2(x, z - 12)
        syrup = (y > CROWN + 7.0 - 5.5 * np.maximum(np.sin(4 * way), 0) ** 2) & (away < 9.6)
        return layers(looks["top"], (syrup, (138, 62, 24)), (butter(p) < 0.2, looks["accent"]),
                      (y < CROWN + 1.0, (255, 250, 240)))

    return pet_hat(union(0.2, plate, *cakes, butter), paint, 340, 12)


def pet_captain():
    """Turned up on three sides."""
    dome = common(0.4, ball((0, CROWN + 1, 12), (7.2, 7.6, 7.2)), half((0, -1, 0), (0, CROWN - 1, 0)))

    def brim(p):
        x, y, z = np.moveaxis(p, -1, 0)
        away, way, high = np.hypot(x, z - 12), np.arctan2(x, z - 12), y - CROWN
        out = 9.2 - 1.5 * np.cos(3 * way) + 0.2 * high
        wall = np.maximum.reduce([np.abs(away - out) - 0.6, high - 6.6 - np.cos(3 * way), -0.8 - high])
        return np.minimum(wall, np.maximum(np.abs(high + 0.2) - 0.6, away - out))

    def paint(p, looks):
        x, y, z = np.moveaxis(p, -1, 0)
        away, way, high = np.hypot(x, z - 12), np.arctan2(x, z - 12), y - CROWN
        edge, front = (high > 5.7 + np.cos(3 * way)) & (away > 7.7), z > 17
        return layers(looks["top"], (edge, looks["accent"]), (front & heart(x, high - 3.1, 2.3), (255, 250, 240)),
                      (front & (np.hypot(np.abs(x) - 0.85, high - 3.5) < 0.5), looks["top"]))

    return pet_hat(union(0.3, dome, brim), paint, 440, 13)


class Garment(NamedTuple):
    number: int
    name: str
    slot: int
    price: int
    line: int
    shape: Callable
    colour: str
    accent: str


CLOTHES = [
    Garment(40, "pet_tee", SHIRT, 180, EVERYDAY, pet_tee, "#ff5f8f", "#ffe36a"),
    Garment(41, "pet_tee_sea", SHIRT, 140, SEASIDE, pet_tee, "#25b8b0", "#fff6ea"),
    Garment(42, "pet_bee", SHIRT, 240, GARDEN, pet_bee, "#ffc83a", "#3a2c4a"),
    Garment(43, "pet_dino", SHIRT, 260, EVERYDAY, pet_dino, "#5cc07a", "#ffb03a"),
    Garment(44, "pet_cape", SHIRT, 220, EVERYDAY, pet_cape, "#e83a5c", "#ffd24a"),
    Garment(45, "pet_sweater", SHIRT, 200, EVERYDAY, pet_sweater, "#c83a6a", "#ffe9f0"),
    Garment(46, "pet_ladybird", SHIRT, 320, GARDEN, pet_ladybird, "#3a2c4a", "#ee3a50"),
    Garment(47, "pet_dragon", SHIRT, 480, EVERYDAY, pet_dragon, "#8a6ae8", "#ffb03a"),
    Garment(50, "pet_collar", COLLAR, 80, EVERYDAY, pet_collar, "#ff5f8f", "#ffe36a"),
    Garment(51, "pet_collar_sky", COLLAR, 60, SEASIDE, pet_collar, "#3f6fd8", "#fff3dc"),
    Garment(52, "pet_collar_leaf", COLLAR, 100, GARDEN, pet_collar, "#58a84a", "#ff8a3c"),
    Garment(53, "pet_bow_tie", COLLAR, 120, EVERYDAY, pet_bow_tie, "#7a5ad8", "#ffe36a"),
    Garment(54, "pet_scarf", COLLAR, 140, EVERYDAY, pet_scarf, "#e8485c", "#fff3e6"),
    Garment(55, "pet_flowers", COLLAR, 120, GARDEN, pet_flowers, "#ff7fa8", "#ffc43a"),
    Garment(60, "pet_party_hat", HAT, 120, EVERYDAY, pet_party_hat, "#ff5f8f", "#ffe36a"),
    Garment(61, "pet_sailor_hat", HAT, 80, SEASIDE, pet_sailor_hat, "#fff6ea", "#3f6fd8"),
    Garment(62, "pet_straw_hat", HAT, 160, GARDEN, pet_straw_hat, "#f2cf7a", "#ff6a5a"),
    Garment(63, "pet_crown", HAT, 320, EVERYDAY, pet_crown, "#ffc83a", "#ff4a7c"),
    Garment(64, "pet_wizard_hat", HAT, 180, EVERYDAY, pet_wizard_hat, "#5a4ac0", "#ffe27a"),
    Garment(65, "pet_beanie", HAT, 140, EVERYDAY, pet_beanie, "#ff6f9c", "#fff3e6"),
    Garment(66, "pet_frog_hat", HAT, 200, EVERYDAY, pet_frog_hat, "#6cc860", "#ff9ab0"),
    Garment(67, "pet_unicorn", HAT, 240, GARDEN, pet_unicorn, "#ffd24a", "#ff8fc8"),
    Garment(68, "pet_pancakes", HAT, 180, EVERYDAY, pet_pancakes, "#e8a04a", "#ffe45c"),
    Garment(69, "pet_captain", HAT, 260, SEASIDE, pet_captain, "#34305c", "#ffd24a"),
]
