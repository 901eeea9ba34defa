"""A photographer's studio: a wide backdrop between lamps, a moon to sit on, and a corner to get ready in."""
import math

from Indoors.boutique import rail
from Indoors.furniture import CREAM, GOLD, STEEL, balloons, dresser, pendant, poster, softbox, tube, umbrella
from Indoors.walls import Look, Window, door, floor_star, shell, star
from shapes import at_wall, dark, mix, thing

WIDTH, DEPTH = 1180, 940
MODELS = (-200, 0, 200)  # each alone in the camera's picture
CORAL, TEAL = "#ff8a7a", "#3fb8ac"
LOOK = Look("#ffdcc4", "#ffdcc4", "#45b5aa", CREAM, "#e6bd95", "#fffaf4", 400, 70, (98, 82), "bricks")


def studio(s):
    left, right = -WIDTH / 2, WIDTH / 2
    shell(s, WIDTH, DEPTH, LOOK, [Window(a, a + 180, "#fff0dc", 90, 340) for a in (130, 390, 650)])
    door(s, CREAM, CORAL, "#ffd34f")
    with s.at(part="things"):
        with s.at(0, DEPTH - 40), s.wall_like("backdrop"):
            backdrop(s, 700, 330, 330)
        for x, turned in ((-430, -40), (430, 40)):
            with s.at(x, 590, turned=turned):
                softbox(s)
        with s.at(0, 330):
            camera(s)
        with s.at(right - 190, 300, turned=-90):
            s.lathe([(128, 0), (128, 10), (118, 14), (0, 14)], ["#6f62c9", "#ffd34f", "#8f7fe0"], 20)
            s.solid(-100, -100, 0, 100, 100, 14, "carpet")
            with s.alone("moon"):
                moon(s)
            s.hide_from_behind(["moon_1"], y=10, far=400)
        with s.at(right - 4, 620, turned=-90):
            gallery(s)
        with s.at(left + 60, 90, turned=150):
            umbrella(s)
        with s.at(left + 230, 4, turned=180):
            dresser(s, TEAL)
        with s.at(right - 150, 4, turned=180):
            rail(s)
            s.hide_from_behind(["rail_1"], y=-150, far=1200)  # nor from beside it, where a dress would fill the picture
        with s.at(0, 4, turned=180), s.wall_like("pictures"):  # on both sides of the door
            poster(s, "cover", -146, 142, 132)
            poster(s, "star", 140, 142, 132, CREAM)
            poster(s, "sea", 240, 142, 110)
        rolls(s, right - 60, DEPTH - 50)
        with s.at(right - 60, DEPTH - 50, turned=-45):
            s.hide_from_behind(["rolls_1"], y=-80)
        balloons(s, -470, DEPTH - 80, 250)
        for x in (-290, 0, 290):
            s.box(x - 13, 0, LOOK.height - 24, x + 13, DEPTH, LOOK.height, "#d99f73", "planks", sides="lru")
            for y in (230, 560):
                pendant(s, x, y, LOOK.height)
    for x in MODELS:
        s.spot("model", x, DEPTH - 190, facing=180 - math.degrees(math.atan2(x, DEPTH - 552)))  # into the camera
    s.spot("friend", -430, 330, facing=-90)
    s.spot("camera", 0, 362, 118)
    s.spot("shoot", 0, 250)
    s.spot("moon", right - 250, 300, 14, facing=90)


def backdrop(s, width, height, reach):
    """Paper from a roll high up. It comes forward without an edge."""
    bend, steps = 52, 6  # behind the shadows of the models
    line = [(0, height, 0), (0, height * 0.62, 0), (0, bend, 0)]  # how far forward, how high, how much it looks up
    for i in range(1, steps + 1):
        turn = math.pi / 2 * i / steps
        line.append((bend * (1 - math.cos(turn)), bend * (1 - math.sin(turn)), turn))
    line += [(bend + (reach - bend) * i / 3, 0, math.pi / 2) for i in (1, 2, 3)]
    columns = 8
    for (y0, z0, t0), (y1, z1, t1) in zip(line, line[1:]):
        for i in range(columns):
            a, b = (width * (k / columns - 0.5) for k in (i, i + 1))
            corners = [(a, -y1, z1 + 1.6), (b, -y1, z1 + 1.6), (b, -y0, z0 + 1.6), (a, -y0, z0 + 1.6)]
            normals = [(0, -math.cos(t), math.sin(t)) for t in (t1, t1, t0, t0)]
            colours = [mix("#ff8f80", "#ffd8b4", 1 - (z / height) ** 0.8) for z in (z1, z1, z0, z0)]
            s.face(corners, colours, normals=normals)
            if z0 > 0:  # it has a back, too
                s.face([(x, y + 2, z) for x, y, z in corners[::-1]], CREAM)
    tube(s, (-width / 2 - 30, 4, height + 8), (width / 2 + 30, 4, height + 8), 13, 13, "#ffb59a", 8, cap="#c98a58")
    for x in (-width / 2 - 22, width / 2 + 22):
        tube(s, (x, 6, 0), (x, 6, height + 22), 4, 4, STEEL, 5)
    for x, colour in zip(MODELS, ("#8f7fe0", "#e8468a", "#2fa79b")):
        floor_star(s, x, -150, 38, "#6a4bc4", 2.2)
        floor_star(s, x, -150, 30, colour, 2.6)
    s.solid(-width / 2, -reach, 0, width / 2, 0, 1.6, "carpet")
    s.solid(-width / 2 - 26, -44, 0, width / 2 + 26, 40, height, "wood")  # nobody squeezes in behind it


@thing
def camera(s):
    """On three legs, towards the backdrop."""
    for i in range(3):
        angle = 2 * math.pi * (i + 0.75) / 3
        tube(s, (42 * math.cos(angle), 42 * math.sin(angle), 0), (0, 0, 96), 2.6, 3.4, "#c98a58", 5)
    s.box(-19, -13, 104, 19, 13, 132, "#3c3358", top="#5a4f80")
    s.box(-7, -9, 132, 7, 9, 142, "#5a4f80", sides="flrbt")
    s.box(-9, -14, 109, 9, -13, 125, "#8ff0ff", sides="f", glow=1)
    tube(s, (0, 0, 96), (0, 0, 105), 8, 8, STEEL, 6)
    tube(s, (0, 13, 118), (0, 30, 118), 11, 12, "#2b2140", 9, cap="#8fc4ee")
    s.ball((12, 0, 136), (4, 4, 4), "#ff5f6f", 2, 5, glow=1)
    s.post(26, 140, "metal")


def moon(s):
    """A golden moon on ropes before a night sky: a smaller set, with a stage before it."""
    s.solid(-150, 48, 0, 150, 165, 330, "wood")
    for i in range(8):  # the sky, half round it
        a, b = (math.radians(12 + 156 * k / 8) for k in (i, i + 1))
        p, q = (150 * math.cos(a), 30 + 130 * math.sin(a)), (150 * math.cos(b), 30 + 130 * math.sin(b))
        for z0, z1, c0, c1 in (
            (0, 110, "#c8578f", "#8d4a9a"),
            (110, 220, "#8d4a9a", "#4a3a94"),
            (220, 330, "#4a3a94", "#33297c"),
        ):
            s.face([(*q, z0), (*p, z0), (*p, z1), (*q, z1)], [c0, c0, c1, c1], glow=0.3)
            s.face([(*p, z0), (*q, z0), (*q, z1), (*p, z1)], "#5a4f80")
    crescent(s, 0, 62, 150, 92)
    for x in (-70, 70):
        tube(s, (x, 60, 205), (x * 0.9, 60, LOOK.height), 1.2, 1.2, CREAM, 3)
    for i, (x, z, r) in enumerate(
        ((-104, 250, 13), (-40, 284, 9), (62, 268, 12), (110, 214, 8), (-96, 168, 8), (24, 236, 7), (100, 290, 7))
    ):
        star(s, x, z, r, y=104 - abs(x) * 0.35)
    s.lamp(0, -60, 260, (1.0, 0.86, 0.66), 1.1, 420)


def crescent(s, x, y, z, radius):
    """Open above: between two circles, thickest below."""
    steps, shift = 16, radius * 0.42
    rows = []
    for i in range(steps + 1):
        t = math.radians(-219.7 + 259.4 * i / steps)
        inner = -math.pi / 2 + (t + math.pi / 2) * 0.816  # both meet at the tips
        p = (x + radius * math.cos(t), z + radius * math.sin(t))
        q = (x + radius * 0.8 * math.cos(inner), z + shift + radius * 0.8 * math.sin(inner))
        rows.append((p, p if i in (0, steps) else q))
    for (p0, q0), (p1, q1) in zip(rows, rows[1:]):
        near, far = ([(u, y + side, v) for u, v in (p0, p1, q1, q0)] for side in (-12, 12))
        s.face(near, "#ffd34f", glow=0.45)
        s.face(far[::-1], "#ffd34f", glow=0.45)
        s.face([far[0], far[1], near[1], near[0]], "#ffb83a", glow=0.35)
        s.face([near[3], near[2], far[2], far[3]], "#ffb83a", glow=0.35)


@at_wall
def gallery(s):
    """What was taken here."""
    for i, (name, x, z, height) in enumerate(
        (("girl", -196, 180, 132), ("cover", -86, 168, 156), ("gala", 36, 186, 126), ("sea", 136, 172, 108))
    ):
        poster(s, name, x, z, height, (CREAM, GOLD, CREAM, GOLD)[i])


@thing
def rolls(s, x, y):
    """Other backdrops lean in a corner."""
    for i, (colour, dx) in enumerate(
        (("#8fd6cb", 0), ("#ffd34f", -26), ("#b8a8f4", -52), ("#ff9fc0", -14), ("#ffffff", -40))
    ):
        base = (x + dx, y - 40 * (i > 2), 0)
        tube(
            s, base, (x + dx * 0.8 + 14, y + 28 - 30 * (i > 2), 300 - 18 * i), 11, 11, colour, 8, cap=dark(colour, 0.25)
        )
    s.solid(x - 70, y - 60, 0, x + 40, y + 40, 280, "wood")
