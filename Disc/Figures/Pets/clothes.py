"""What pets wear. It fits the largest trunk."""
from typing import Callable, NamedTuple

import numpy as np

from fields import ball, both, common, grown, half, rod, settle, union
from Girls.body import piece
from Pets.bodies import BELLY, NECK, RUFF, TRUNK, legs
from Pets.skeleton import LEG_JOINTS, hang_pet
from solids import ring

BODY, COAT, SHIRT, COLLAR, HAT, TREAT = range(6)
EVERYDAY, SEASIDE, GARDEN = range(3)


def as_fur(points, fur=union(1.4, TRUNK, NECK, legs())):
    """Carried like the fur below it, which else comes through when a pet sits down."""
    return hang_pet("j_root", "j_chest", "j_neck", *LEG_JOINTS)(settle(fur, points, 6))


def pet_tee():
    trunk = grown(union(3.0, TRUNK, BELLY, NECK, RUFF), 1.7)
    cut = common(0.3, trunk, half((0, 0, -1), (0, 0, -8)), half((0, 1, 0.5), (0, 28.6, 9.5)))
    sleeves = both(common(0.3, rod((5.6, 21, 7.6), (6.0, 12, 7.2), 5.2, 4.6), half((0, -1, 0), (0, 13.4, 0))))
    field = union(1.2, cut, sleeves)

    def paint(p, looks):
        x, y, z = np.moveaxis(p, -1, 0)
        trim = (y < 14.6) & (np.abs(x) > 3) & (z > 2) | (z < -6.6) | (y + 0.5 * z > 32.2)
        stripe = np.sin(1.2 * y) > 0.2
        return np.where((trim | stripe)[..., None], looks["accent"], looks["top"])

    return [piece(field, 420, paint, as_fur, (-14, 9, -10), (14, 35, 22), 0.5, under=TRUNK)]


def pet_collar():
    heart = union(0.3, both(ball((1.0, 26.5, 18.7), (1.5, 1.4, 0.8))), rod((0, 26.0, 18.7), (0, 24.4, 18.7), 1.1, 0.4))
    return [
        piece(ring((0, 30.4, 10), 8.4, 1.3, (0, 0.9, 0.44)), 150, "top", as_fur, (-11, 23, -1), (11, 38, 21), 0.4),
        piece(heart, 60, "accent", as_fur, (-4, 22, 16), (4, 30, 21), 0.3),
    ]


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
    Garment(50, "pet_collar", COLLAR, 80, EVERYDAY, pet_collar, "#ff5f8f", "#ffe36a"),
    Garment(51, "pet_collar_sky", COLLAR, 60, SEASIDE, pet_collar, "#3f6fd8", "#fff3dc"),
    Garment(52, "pet_collar_leaf", COLLAR, 100, GARDEN, pet_collar, "#58a84a", "#ff8a3c"),
    Garment(60, "pet_party_hat", HAT, 120, EVERYDAY, pet_party_hat, "#ff5f8f", "#ffe36a"),
    Garment(61, "pet_sailor_hat", HAT, 80, SEASIDE, pet_sailor_hat, "#fff6ea", "#3f6fd8"),
    Garment(62, "pet_straw_hat", HAT, 160, GARDEN, pet_straw_hat, "#f2cf7a", "#ff6a5a"),
]
