"""Brisa's office, where everything is about Brisa: a desk, a safe, and a sofa on which she sleeps when nobody looks."""
import math

from Indoors.furniture import CREAM, GOLD, STEEL, poster, tube
from Indoors.room import plant
from Indoors.walls import Look, Window, door, shell, star
from shapes import SHIN, at_wall, circle, dark, edges, light, thing

WIDTH, DEPTH = 940, 780
PLUM, NIGHT = "#a63a7c", "#2b1b4d"
LOOK = Look("#35a79f", "#44b8ae", "#6a3768", GOLD, "#b57a74", "#f9ead9", 350, 96, (94, 85))


def office(s):
    left, right = -WIDTH / 2, WIDTH / 2
    shell(s, WIDTH, DEPTH, LOOK, [Window(a, a + 230, PLUM, 96, 300) for a in (120, 420)])
    door(s, GOLD, PLUM, "#ffd34f")
    with s.at(part="things"):
        with s.at(20, 300, turned=-12):
            zebra(s)
        with s.at(-60, 590):
            desk(s)
        with s.at(-60, DEPTH - 4):
            portrait(s)
        with s.at(right - 8, 540, turned=-90):
            sofa(s)
        with s.at(right - 90, DEPTH - 62):
            tickets(s)
        with s.at(left + 74, DEPTH - 74, turned=45):
            safe(s)
        with s.at(right - 4, 230, turned=-90):
            trophies(s)
        with s.at(left + 103, 4, turned=180):  # nobody gets behind it
            cabinet(s)
        for x, y in ((250, 58), (170, DEPTH - 54)):
            with s.at(x, y):
                plant(s)
                s.post(30, 60, "wood")
        with s.at(20, 300, LOOK.height):
            chandelier(s)
    s.spot("chair", -60, 660, facing=180)
    s.lamp(20, 300, 270, (1.0, 0.86, 0.68), 1.2, 760)
    s.lamp(200, 600, 260, (1.0, 0.78, 0.74), 0.8, 460)


def zebra(s):
    """A rug with four legs."""
    rows = []
    for i in range(15):
        t = i / 14
        half = 62 + 20 * math.sin(math.pi * t) + (46 if i in (3, 11) else 20 if i in (2, 4, 10, 12) else 0)
        rows.append((-190 + 380 * t, half * (0.5 if i in (0, 14) else 1)))
    for (x0, h0), (x1, h1) in zip(rows, rows[1:]):
        s.face([(x0, -h0, 1.5), (x1, -h1, 1.5), (x1, h1, 1.5), (x0, h0, 1.5)], CREAM)
        for side in (-1, 1):  # stripes from both edges, which end before the middle
            tip = (x0 + 22, side * (12 if side > 0 else 4), 2.2)
            s.face([(x0 + 3, side * h0 * 0.96, 2.2), tip, (x0 + 17, side * (h0 + h1) * 0.48, 2.2)][::side], NIGHT)
    s.solid(-170, -70, 0, 170, 70, 1.5, "carpet")


@thing
def desk(s):
    """Its back towards the wall: whoever sits there sees the door."""
    s.box(-150, -52, 8, 150, 0, 78, PLUM, sides="flrb")
    for x in (-100, 0, 100):
        s.wall(x - 42, 18, x + 42, 68, light(PLUM, 0.2), None, y=-53)
    star(s, 0, 43, 20, GOLD, y=-54.5, glow=0.4)
    s.box(-162, -62, 78, 162, 30, 87, CREAM, sides="flrbtu")
    s.box(-162, -63, 80, 162, -62, 84, GOLD, sides="f")
    s.box(22, -24, 87, 86, -20, 130, STEEL, sides="flrbt")
    s.wall(82, 91, 26, 126, "#8ff0ff", None, y=-19.5, glow=1)
    s.box(22, -20, 87, 86, 22, 90, "#5a4f80", sides="flrbt")
    for i in range(5):  # papers
        with s.at(-100, -14, 87 + 2.4 * i, turned=9 * (i % 3) - 8):
            s.box(-26, -18, 0, 26, 18, 2.2, (CREAM, "#ffe27a", "#ffd0e2")[i % 3], sides="flrbt")
    with s.at(-140, -30, 87):
        s.lathe([(13, 0), (3, 5), (3, 40)], GOLD, 8)
        s.lathe([(27, 34), (14, 62), (0, 62)], "#ffb0c8", 9, glow=0.7)
    s.lamp(-140, -70, 150, (1.0, 0.8, 0.66), 0.8, 260)
    tube(s, (112, -34, 87), (112, -34, 108), 7, 8, "#5cc9b8", 8)
    for dx, colour in ((-3, "#ff5f94"), (2, GOLD), (5, "#8f6fe0")):
        tube(s, (112, -34, 100), (112 + 2 * dx, -36, 128), 1.3, 1.3, colour, 4)
    with s.at(0, 70):  # a chair like a throne
        s.lathe([(30, 0), (5, 8), (5, 40)], STEEL, 6)
        s.box(-32, -30, 40, 32, 30, 54, "#ff7fa8", sides="flrbt", top="#ff9fc0")
        s.box(-34, 22, 54, 34, 34, 150, "#ff7fa8", sides="flrbt")
        s.box(-38, 20, 150, 38, 36, 158, GOLD, sides="flrbtu")
        star(s, 0, 112, 18, GOLD, y=21, glow=0.4)
        for x in (-38, 32):
            s.box(x, -24, 54, x + 6, 24, 76, GOLD, sides="flrbt")
    # Who comes straight from the door is led round it.
    s.block([(0, 30), (-162, 30), (-162, -44), (0, -94), (162, -44), (162, 30)], SHIN, 87, "wood")
    s.solid(-38, 30, 0, 38, 106, 150, "carpet")


@at_wall
def portrait(s):
    """Between two lamps, larger than life."""
    poster(s, "star", 0, 128, 192)
    s.box(-76, -9, 116, 76, 0, 124, GOLD, sides="flrtu")
    for x in (-112, 112):
        tube(s, (x, 0, 216), (x, -22, 216), 3, 3, GOLD, 5)
        with s.at(x, -22, 216):
            s.lathe([(6, 0), (15, 24)], "#fff0b8", 8, glow=1)
        s.lamp(x, -60, 240, (1.0, 0.84, 0.62), 0.7, 300)


@at_wall
def sofa(s):
    """Long enough to lie on, with a blanket."""
    cloth = "#d6457f"
    s.box(-140, -100, 12, 140, 0, 44, cloth, sides="flrt")
    for i in range(4):
        a, b = -136 + 68 * i, -70 + 68 * i
        s.box(
            a,
            -30,
            44,
            b,
            -4,
            112 + 7 * (i in (1, 2)),
            light(cloth, 0.08 * (i % 2)),
            sides="flrt",
            top=light(cloth, 0.3),
        )
        s.ball(((a + b) / 2, -31, 82), (4, 3, 4), GOLD, 2, 5)
    s.box(-136, -102, 44, 136, -30, 56, light(cloth, 0.14), sides="flrt", top=light(cloth, 0.2))
    for x in (-152, 152):
        tube(s, (x, -4, 58), (x, -106, 58), 19, 19, dark(cloth, 0.1), 10, cap=GOLD)
        s.box(x - 14, -104, 8, x + 14, 0, 70, dark(cloth, 0.14), sides="flrbt", top=light(cloth, 0.2))
    s.ball((-112, -64, 68), (22, 30, 14), CREAM, 5, 9)
    for i in range(5):
        a, b = 40 + 16 * i, 56 + 16 * i
        s.face([(a, -104, 30), (b, -104, 30), (b, -103, 57.5), (a, -103, 57.5)], ("#5cc9b8", CREAM)[i % 2])
        s.face([(a, -103, 57.5), (b, -103, 57.5), (b, -32, 57.5), (a, -32, 57.5)], ("#5cc9b8", CREAM)[i % 2])
    s.solid(-172, -106, 0, 172, 0, 58, "carpet")
    s.spot("sofa", 0, -66, 57, facing=90)


def tickets(s):
    """On a small table beside the sofa."""
    s.lathe([(24, 0), (5, 6), (5, 50), (34, 52), (34, 57), (0, 57)], [GOLD, GOLD, GOLD, CREAM, CREAM], 10)
    for i, turned in enumerate((-24, 4, 30)):
        with s.at(2 * i, -3 * i, 57.5 + 1.2 * i, turned=turned):
            s.box(
                -16,
                -8,
                0,
                16,
                8,
                1.4,
                ("#ffd34f", "#ff8fb0", "#ffd34f")[i],
                sides="flrbt",
                top=("#ffe27a", "#ffb0c8", "#ffe27a")[i],
            )
    s.lamp(0, -10, 110, (1.0, 0.85, 0.5), 0.6, 150)
    s.solid(-34, -34, 0, 34, 34, 57, "wood")
    s.spot("tickets", -60, -40)


@at_wall
def safe(s):
    body = "#4f4a86"
    s.box(-62, -50, 0, 62, 50, 136, body, sides="flrb", top=light(body, 0.25))
    s.box(-54, -55, 10, 54, -50, 126, light(body, 0.16), sides="flrtu")
    for (x0, z0), (x1, z1) in edges(circle(24, 12)):
        s.face([(0, -57, 70), (x0, -56, 70 + z0), (x1, -56, 70 + z1)], GOLD)
    for i in range(3):
        angle = math.pi * i / 3 + 0.3
        x, z = 34 * math.cos(angle), 34 * math.sin(angle)
        tube(s, (-x, -63, 70 - z), (x, -63, 70 + z), 3, 3, CREAM, 5)
    s.ball((0, -64, 70), (8, 5, 8), "#e0457b", 3, 7)
    s.box(-34, -57, 104, 34, -55, 116, NIGHT, sides="f")
    for i in range(4):
        s.box(-28 + 15 * i, -58, 106, -18 + 15 * i, -57, 114, "#7dff8a", sides="f", glow=1)
    for i, x in enumerate((-30, 4, 34)):  # what doesn't go in any more
        with s.at(x, 0, 136):
            s.box(-14, -22, 0, 14, 22, 9, GOLD, sides="flrbt", top="#ffe27a")
    s.solid(-62, -56, 0, 62, 50, 136, "metal")


@at_wall
def trophies(s):
    for z in (120, 190):
        s.box(-130, -34, z, 130, 0, z + 7, GOLD, sides="flrtu")
        for i in range(5):
            size = (1, 0.75, 1.15, 0.7, 0.95)[(i + z // 60) % 5]
            with s.at(-104 + 52 * i, -17, z + 7, scale=size):
                s.lathe(
                    [(11, 0), (4, 6), (4, 14), (13, 24), (15, 42), (0, 38)],
                    [STEEL, "#ffd34f", "#ffd34f", "#ffe27a", "#c98a2a"],
                    7,
                    glow=0.12,
                )
    for x, name in ((-188, "cover"), (188, "gala")):
        poster(s, name, x, 130, 132, CREAM)
    s.lamp(0, -80, 250, (1.0, 0.86, 0.7), 0.6, 260)


@thing
def cabinet(s):
    """Files, and above them a plan with threads."""
    for i, colour in enumerate(("#8f7fe0", "#ff9f6a", "#8f7fe0")):
        x = -102 + 68 * i
        s.box(x, -52, 0, x + 64, 0, 108, colour, sides="flrbt", top=light(colour))
        for z in (6, 40, 74):
            s.wall(x + 5, z, x + 59, z + 30, light(colour, 0.28), None, y=-53)
            s.box(x + 22, -57, z + 16, x + 42, -53, z + 20, GOLD, sides="ftu")
    poster(s, "plan", 0, 140, 150, "#8a5a48")
    with s.at(-70, -26, 108):
        s.ball((0, 0, 24), (19, 19, 19), "#5cb8e8", 6, 10)
        s.lathe([(12, 0), (3, 5)], GOLD, 7)
    s.solid(-102, -52, 0, 98, 0, 108, "metal")


def chandelier(s):
    tube(s, (0, 0, -46), (0, 0, 0), 2, 2, GOLD, 4)
    s.lathe([(52, -52), (58, -46), (52, -40)], GOLD, 14)
    for i in range(7):
        with s.at(turned=360 * i / 7):
            tube(s, (0, 0, -34), (54, 0, -46), 1.6, 1.6, GOLD, 3)
            s.ball((55, 0, -58), (8, 8, 11), "#fff3c4", 3, 6, glow=1)
