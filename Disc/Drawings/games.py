"""The small games: cards, recipes and who plays."""
from Drawings.icons import FOOD, ICONS
from Drawings.shapes import *


def paw(is_right):
    return ICONS["paw"] if is_right else [group(ICONS["paw"], opacity=0.3).replace(APRICOT, LILAC)]


def games():
    yield "card_back", [box(2, 2, 60, 60, 13, "url(#night)", 2.5, "#ff9db0"), box(8, 8, 48, 48, 9, "none", 1.8, LILAC),
                        at([path(STAR, GOLD, 3.6)], 15, 14, 34)]
    for item in (*FOOD, "paw", "gift"):
        yield "item_" + item, on_tile(ICONS[item])
    for name, colour in ("gold", YELLOW), ("pink", "#ff5a98"), ("blue", "#3f9fee"):
        yield "ring_" + name, frame(colour)
    for food in FOOD:
        yield "food_" + food, ICONS[food]
    yield "food_none", [ball(32, 32, 9, LILAC, 0, fill_opacity=0.4)]
    yield "food_chosen", [box(4, 4, 56, 56, 14, "none", 5, GREEN), at(ICONS["tick"], 38, 0, 26)]
    yield "ring_go", frame(YELLOW, 150, 24), 160, 64
    for right in range(4):
        yield f"paws_{right}", [at(paw(i < right), 32 * i + 2, 2, 28.16) for i in range(3)], 96, 32
