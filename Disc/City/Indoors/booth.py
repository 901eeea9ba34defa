"""A photo booth: a curtain with stars, a frame of bulbs, and a camera that looks back."""
import math

from Indoors.furniture import CREAM, GOLD, balloons, garland, tube
from Indoors.walls import Look, floor_star, shell, star
from shapes import mix

WIDTH, DEPTH = 460, 440
VIOLET, ROSE = "#6d5bd0", "#ff8fb8"
LOOK = Look("#ffd0de", "#ffc0d4", "#8f7fe0", CREAM, "#e6b98f", "#fff3ea", 300, 70, (92, 77))


def booth(s):
    shell(s, WIDTH, DEPTH, LOOK)
    with s.at(part="things"):
        with s.at(0, DEPTH - 26):
            curtain(s, WIDTH - 40, 262)
        floor_star(s, 0, DEPTH - 100, 46, GOLD, 1.5)
        with s.at(0, 8, turned=180):
            camera(s)
        balloons(s, -WIDTH / 2 + 56, DEPTH - 64, 210)
        garland(s, -WIDTH / 2 + 18, 25, 18, 282, 6, 18, DEPTH - 42)
    s.lamp(0, 150, 230, (1.0, 0.9, 0.84), 1.3, 620)


def curtain(s, width, height):
    """In folds, violet and rose, with stars between them."""
    folds = 28
    for i in range(folds):
        a, b = (width * (k / folds - 0.5) for k in (i, i + 1))
        near, far = -7.0 * (i % 2), -7.0 * ((i + 1) % 2)
        colour = (VIOLET, mix(VIOLET, ROSE, 0.28))[i % 2]
        corners = [(a, near, 4), (b, far, 4), (b, far, height), (a, near, height)]
        s.face(corners, [mix(colour, "#2b1b4d", 0.25)] * 2 + [colour] * 2)
    for i in range(5):
        for k in range(3):
            x = width * ((i + 0.5 * (k % 2) + 0.4) / 5.4 - 0.5)
            star(s, x, 66 + 74 * k, 13 if (i + k) % 2 else 9, y=-9.0, glow=0.5)
    tube(s, (-width / 2 - 8, -4, height + 4), (width / 2 + 8, -4, height + 4), 4, 4, GOLD, 6)


def camera(s):
    """In the front wall: a lens between bulbs, and a slit for the photos."""
    s.wall(-70, 60, 70, 190, VIOLET, None, y=-3)
    s.wall(-60, 70, 60, 180, "#3c3358", None, y=-4)
    tube(s, (0, -4, 126), (0, -22, 126), 25, 22, "#2b2140", 12, cap="#8fc4ee")
    for i in range(10):
        angle = 2 * math.pi * i / 10
        s.ball((84 * math.cos(angle), -6, 126 + 84 * math.sin(angle)), (6, 5, 6), "#fff0b8", 2, 6, glow=1)
    s.box(-30, -10, 40, 30, 0, 52, CREAM, sides="flrtu")
