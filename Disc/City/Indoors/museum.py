"""The gallery's best wall: frames of gold, lamps above them, and a rope that nobody may step over."""
import math

from Indoors.boutique import DEPTH, GOLD, TRIM, backdrop
from Indoors.furniture import tube
from Indoors.walls import Look
from shapes import dark, mix

SAGE = "#9fb8d8"
LOOK = Look(SAGE, mix(SAGE, "#ffffff", 0.14), "#fff4ea", TRIM, "#d9b48c", rail=70, piece=(42, 82))


def museum(s):
    backdrop(s, LOOK)
    with s.at(part="things"):
        for x, z, wide, high, paint in (
            (-206, 150, 42, 56, moon), (-206, 252, 36, 24, hills), (-96, 236, 52, 30, sea), (96, 236, 52, 30, hills),
            (206, 150, 42, 56, cat), (206, 252, 36, 24, sea),
        ):  # fmt: skip
            with s.at(x, DEPTH - 4, z):
                frame(s, wide, high)
                paint(s, wide, high)
        for x in range(-210, 220, 84):
            with s.at(x, 330):
                s.lathe([(13, 0), (11, 4), (2.6, 7), (2.6, 70), (6, 74), (0, 80)], GOLD, 8)
            if x < 200:
                sag = [(x + 14 * i, 330, 66 - 18 * math.sin(math.pi * i / 6)) for i in range(7)]
                for p, q in zip(sag, sag[1:]):
                    tube(s, p, q, 2.8, 2.8, "#c8375a", 5)
    for x in (-200, 0, 200):
        s.lamp(x, DEPTH - 80, 260, (1.0, 0.9, 0.76), 0.9, 320)


def frame(s, wide, high):
    s.box(-wide - 8, -9, -high - 8, wide + 8, 0, high + 8, GOLD, sides="flrtu")
    s.box(-wide - 3, -11, -high - 3, wide + 3, -9, high + 3, dark(GOLD, 0.2), sides="f")
    tube(s, (0, -4, high + 16), (0, -22, high + 22), 1.4, 1.4, GOLD, 4)
    s.box(-16, -28, high + 18, 16, -20, high + 24, GOLD, sides="flrtu")


def ground(s, wide, high, low, top):
    s.wall(-wide, -high, wide, high, [low, low, top, top], None, y=-12, glow=0.2)


def round_(s, x, z, radius, colour, squash=1.0, whole=True):
    """Or only its upper half."""
    turns = [math.pi * i / 8 for i in range(17 if whole else 9)]
    edge = [(x + radius * math.cos(turn), -12.5, z + radius * squash * math.sin(turn)) for turn in turns]
    for p, q in zip(edge, edge[1:]):
        s.face([(x, -12.5, z), p, q], colour, glow=0.2)


def moon(s, wide, high):
    ground(s, wide, high, "#7a4f9a", "#2f2a66")
    round_(s, 4, 18, 20, "#ffe9a0")
    s.face([(-wide, -13, -high), (wide, -13, -high), (wide, -13, -20), (-wide, -13, -34)], "#4a3a7e", glow=0.2)


def hills(s, wide, high):
    ground(s, wide, high, "#ffe0a8", "#8fd0f0")
    round_(s, -wide * 0.4, -high, wide * 0.58, "#58a86a", 1.4 * high / wide, False)
    round_(s, wide * 0.45, -high, wide * 0.52, "#7fc46a", high / wide, False)


def sea(s, wide, high):
    ground(s, wide, high, "#ffb98a", "#f7e0b0")
    s.wall(-wide, -high, wide, -high * 0.1, "#3f8fc0", None, y=-12.6, glow=0.2)
    s.face([(-8, -13, -high * 0.1), (14, -13, -high * 0.1), (0, -13, high * 0.6)], TRIM, glow=0.3)


def cat(s, wide, high):
    """It has been asked to look cheerful. This is as far as it went."""
    ground(s, wide, high, "#ffd0da", "#ffe9c8")
    round_(s, 0, -high + 24, 26, "#ff9552")
    round_(s, 0, 8, 21, "#ff9552")
    for x in (-1, 1):
        s.face([(x * 19 - 7, -13, 16), (x * 19 + 7, -13, 16), (x * 17, -13, 38)], "#ff9552", glow=0.2)
        round_(s, x * 8, 11, 3.6, "#3a2350")
    s.face([(-3, -13.5, 4), (0, -13.5, 0), (3, -13.5, 4)], "#d0485c", glow=0.2)
