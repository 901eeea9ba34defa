"""Who watches a show."""
import math
import random

from Indoors.furniture import CREAM, STEEL, tube
from shapes import dark, light, mix

SKINS = ("#f6d3ba", "#dca47e", "#a8683f", "#ffe0cc", "#7f4c34")
HAIR = ("#5a3526", "#c4542c", "#2f1d2e", "#f2c14e", "#8b5fd0", "#d94f9a")
HAIRCUTS = (  # balls around the head: the first covers it
    (((0, 4, 85), (17, 15.5, 16.5)), ((0, 6, 104), (8, 8, 7))),  # a bun
    (((0, 4, 85), (17, 15.5, 16.5)), ((-19, 6, 78), (6, 6, 10)), ((19, 6, 78), (6, 6, 10))),  # bunches
    (((0, 4, 85), (17.5, 15.5, 16.5)), ((0, 9, 68), (16, 8, 19))),  # long
    (((0, 5, 87), (21, 17, 19)),),  # curls
    (((0, 4, 85), (16.5, 15, 16.5)),),  # short
)
SHIRTS = ("#e0457b", "#2fa79b", "#ffb02e", "#6f62c9", "#5cb8e8", "#ff8a5c", "#7fc46a")


def fan(s, x, y, number, z=0.0, turned=0.0, fades=False, near=False):
    """Looks towards -y. Those of even and odd numbers hop in turn. Where a girl walks among them each fades by himself.
    Whoever is seen from near by has rounder limbs.
    """
    limb, torso = (8, 12) if near else (7, 10)
    chance = random.Random(number)
    skin, hair, shirt = chance.choice(SKINS), chance.choice(HAIR), chance.choice(SHIRTS)
    trim = chance.choice([CREAM, light(shirt, 0.6), dark(shirt, 0.45)])
    trousers = chance.choice(["#5878b8", STEEL, dark(shirt, 0.35)])
    stripe, collar = chance.choice([(trim, shirt), (shirt, trim), (trim, trim)])
    turned += chance.uniform(-14, 14)
    part = ("fans", "others")[number % 2]
    with s.at(x, y, z, turned, chance.uniform(0.92, 1.06)), s.alone(part) if fades else s.at(part=part):
        body = [(14, -8), (12.5, 22), (14, 33), (16, 49), (6.5, 58), (5, 67)]
        s.lathe(body, [trousers, stripe, shirt, collar, skin], torso, squash=0.62)
        legs(s, trousers, trim, limb + 1)
        head(s, skin, hair, chance.choice(HAIRCUTS), near)
        face(s)
        arms(s, shirt, skin, limb, cheers=chance.random() < 0.45)


def legs(s, trousers, shoes, corners):
    for x in (-8, 8):
        knee, ankle = (x * 1.15, -31, 5), (x * 1.15, -33, -15)
        tube(s, (x, -2, 5), knee, 6.8, 6, trousers, corners)
        tube(s, ankle, (knee[0], knee[1], 10), 4.4, 6, trousers, corners, cap=trousers)
        tube(s, (ankle[0], -29, -18), (ankle[0], -43, -19), 5, 4, shoes, corners, cap=shoes)


def head(s, skin, hair, cut, near):
    rows, corners = (8, 14) if near else (6, 10)
    skull, blush = ((0, -2, 80), (15.5, 14, 16)), mix(skin, "#f0506e", 0.4)

    def cheeks(point):
        x, y, z = point
        return blush if y < -8 and 73 < z < 77 and abs(x) > 5 else skin

    s.ball(*skull, cheeks, rows, corners, seed=0.5, hider=cut[0])
    s.ball(*cut[0], hair, rows - 1, corners, seed=0.5, hider=skull)
    for tuft in cut[1:]:
        s.ball(*tuft, hair, rows - 2, corners - 2, hider=cut[0])


def face(s):
    """Eyes and a smile."""

    def on_skin(colour, *places, lift=0.7):
        points = []
        for x, z in places:
            depth = 14 * math.sqrt(1 - (x / 15.5) ** 2 - ((z - 80) / 16) ** 2)
            points.append((x, -2 - lift - depth, z))
        s.face(points, colour)

    for x in (-5.8, 5.8):
        turns = [math.pi * i / 3 for i in range(6)]
        on_skin("#3a2350", *((x + 2.7 * math.sin(t), 79 - 4 * math.cos(t)) for t in turns))
        on_skin("#ffffff", (x - 0.4, 80), (x + 1.5, 80), (x + 0.6, 82.2), lift=1.1)
    on_skin("#b8304f", (0, 72), (-4.8, 73.4), (-2.8, 69.2), (2.8, 69.2), (4.8, 73.4))


def arms(s, shirt, skin, corners, cheers):
    """Up in the air, or clapping."""
    arm = ((26, -3, 62), (22, -7, 85), (21, -8, 97)) if cheers else ((22, -6, 32), (8, -20, 42), (4.5, -25, 53))
    for side in (-1, 1):
        neck, shoulder, elbow, wrist, tip = ((side * x, y, z) for x, y, z in ((6, 0, 55), (15.5, 0, 48), *arm))
        tube(s, shoulder, neck, 5.4, 0, shirt, corners)
        tube(s, shoulder, elbow, 5.4, 4.6, shirt, corners)
        tube(s, elbow, wrist, 3.6, 3, skin, corners)
        s.ball(elbow, (4.6, 4.6, 4.6), shirt, 4, corners)
        s.ball([(a + b) / 2 for a, b in zip(wrist, tip)], (4.4, 4.4, 6.4), skin, 4, corners)
