"""The hall: a catwalk leads from the stage through the audience. Behind the stage is the room where one gets ready, and
at the other end a floor to dance on.
"""
import math

from Indoors.audience import fan
from Indoors.boutique import rail
from Indoors.furniture import CREAM, GOLD, STEEL, balloons, dresser, garland, poster, rug, spotlight, stool, tube
from Indoors.walls import Look, door, floor_star, shell, star, wall
from Pictures import CROWD
from shapes import SHIN, at_wall, circle, dark, edges, mix, thing

LEFT, RIGHT, DEPTH = -1100, 1100, 880
STAGE, WINGS, END = 250, 620, -470  # where the stage begins, the wall behind it, and the end of the catwalk
MIDDLE, HALF, HIGH = 480, 92, 30  # of the catwalk
PASSAGE = (40, 160)  # from the hall to the room behind the stage
ROSE, BERRY = "#ffe3ee", "#e0457b"
LOOK = Look("#7a58ba", "#8664c8", "#4a3790", GOLD, "#b98aa8", "#3d2c78", 500, 90, (138, 137))


def hall(s):
    shell(s, RIGHT - LEFT, DEPTH, LOOK)
    with s.at(LEFT, MIDDLE, turned=-90):
        door(s, GOLD, BERRY, "#ff8fb0")
    with s.at(part="things"):
        stage(s)
        with s.at(WINGS, DEPTH, turned=-90):
            divider(s, DEPTH - PASSAGE[1], DEPTH - PASSAGE[0])
        with s.at(WINGS, MIDDLE, turned=-90):
            backcloth(s, 320)
        with s.at(-850, 700):
            dance_floor(s)
        with s.at(-850, 4, turned=180):
            bar(s)
        with s.at(-850, DEPTH - 4):
            party_wall(s)
        with s.at(0, 4, turned=180), s.wall_like("posters"):
            for i, name in enumerate(("girl", "gala", "cover", "sketch", "sea")):
                poster(s, name, 420 - 220 * i, 130, 186, (GOLD, CREAM)[i % 2])
            garland(s, -570, 36, 30, 392, 6, 26, y=-6)
        with s.at(0, DEPTH):  # so near to the wall that they leave it its light
            banners(s)
        rig(s)
    audience(s)
    with s.at(part="backstage"):
        with s.at(WINGS + 16, 0, turned=90):
            divider(s, *PASSAGE)
        backstage(s)
    for x0, y0, x1, y1 in ((WINGS, PASSAGE[1], WINGS + 16, DEPTH), (WINGS, 0, WINGS + 16, PASSAGE[0])):
        s.solid(x0, y0, 0, x1, y1, LOOK.height, "wood")
    marks(s)


def marks(s):
    """Whoever stands on the stage looks along the catwalk, towards -x."""
    for x in (170, -40, -250, -410):
        s.spot("catwalk", x, MIDDLE, HIGH, facing=90)
    for x, y in ((560, 0), (560, -80), (560, 80)):
        s.spot("wings", x, MIDDLE + y, HIGH, facing=90)
    s.spot("stage", 390, MIDDLE, HIGH, facing=90)
    s.spot("party", -900, 700, 2, facing=-90)
    middle = (WINGS + RIGHT) / 2
    for y, name in ((650, "girl"), (520, "chosen")):
        for i in range(4):
            s.spot(name, middle + 90 * (i - 1.5), y, facing=180)
    s.spot("backstage", WINGS - 60, sum(PASSAGE) / 2, facing=-90)


def stage(s):
    """As high as the catwalk. Steps lead up at the end of that, and at the side of the stage."""
    for x0, x1, y0, y1 in ((END, STAGE, MIDDLE - HALF, MIDDLE + HALF), (STAGE, WINGS, 170, 790)):
        s.floor(x0, y0, x1, y1, ROSE, z=HIGH, step=92)
        s.box(x0, y0, 0, x1, y1, HIGH, BERRY, sides="flrb")
        s.solid(x0, y0, 0, x1, y1, HIGH, "wood")
    # Over the seam, through which dark would shine.
    s.floor(STAGE - 4, MIDDLE - HALF, STAGE + 4, MIDDLE + HALF, ROSE, z=HIGH + 0.2)
    for x in range(END + 30, STAGE, 60):
        for y in (MIDDLE - HALF + 7, MIDDLE + HALF - 7):
            s.ball((x, y, HIGH + 1), (6, 6, 6), "#fff3c4", 2, 5, glow=1)
    s.floor(END + 40, MIDDLE - 3, STAGE, MIDDLE + 3, GOLD, z=HIGH + 0.6)
    with s.at(435, MIDDLE, HIGH + 0.6):
        s.lathe([(150, 0), (138, 0)], GOLD, 40)
        floor_star(s, 0, 0, 130, "#ff9fc0", 0)
    for x, y, turned, half in ((END, MIDDLE, -90, HALF), (435, 170, 0, 110)):
        with s.at(x, y, turned=turned):
            s.box(-half, -36, 0, half, 0, HIGH / 2, GOLD, sides="flrt", top="#ffe3a8")
            s.solid(-half, -64, 0, half, 0, HIGH, "wood", rise="+y")
    for y in (215, 745):
        with s.at(590, y, HIGH, turned=-90):
            loudspeaker(s)


def disc(s, r, colour):
    """Looks towards -y."""
    for a, b in edges([(x, 0, z) for x, z in circle(r, 12)]):
        s.face([(0, 0, 0), a, b], colour)


@thing
def loudspeaker(s):
    for i, z in enumerate((0, 92)):
        s.box(-38, -30, z, 38, 30, z + 88, "#3c3358", sides="flrbt", top="#5a4f80")
        for dz, r in ((32, 25), (72, 10)):
            for k, colour in enumerate(("#cfc4f4", ("#8f7fe0", "#ff8fb0")[i], "#2c2444")):
                with s.at(0, -30.4 - 0.4 * k, z + dz):
                    disc(s, r * (1, 0.84, 0.36)[k], colour)
    s.solid(-38, -30, 0, 38, 30, 180, "wood")


@at_wall
def divider(s, left, right):
    """A wall with a way through it, seen from one side, and while she is on that (hub/hall_walls.yaml)."""
    wall(s, left, LOOK)
    with s.at(right):
        wall(s, DEPTH - right, LOOK)
    s.wall(left, 240, right, LOOK.height, LOOK.wall, None)
    for x0, x1, z0, z1 in ((left - 12, left, 0, 252), (right, right + 12, 0, 252), (left, right, 240, 252)):
        s.box(x0, -10, z0, x1, 16, z1, GOLD, sides="flrtu")


@at_wall
def backcloth(s, half):
    """Curtains, and a gate of stars between them."""
    count = 26
    for i in range(count):
        a, b = (half * (2 * (i + k) / count - 1) for k in (0, 1))
        ya, yb = (-12 - 15 * ((i + k) % 2) for k in (0, 1))
        for z0, z1 in ((HIGH, 200), (200, 330), (330, 470))[2 * (abs(a + b) < 200) :]:
            s.face([(a, ya, z0), (b, yb, z0), (b, yb, z1), (a, ya, z1)], BERRY if i % 2 else "#f0688f")
    s.wall(-104, HIGH, 104, 330, ["#ffe3a8", "#ffe3a8", "#ff8fb0", "#ff8fb0"], None, y=-13, glow=0.85)
    arch = (
        [(-112, HIGH), (-112, 230)]
        + [(112 * -math.cos(math.pi * i / 8), 230 + 112 * math.sin(math.pi * i / 8)) for i in range(1, 8)]
        + [(112, 230), (112, HIGH)]
    )
    for (x0, z0), (x1, z1) in zip(arch, arch[1:]):
        tube(s, (x0, -22, z0), (x1, -22, z1), 13, 13, "#8f7fe0", 6)
        for t in (0.25, 0.75):
            s.ball((x0 + (x1 - x0) * t, -36, z0 + (z1 - z0) * t), (6, 5, 6), "#fff3c4", 2, 5, glow=1)
    star(s, 0, 190, 74, CREAM, y=-15, glow=1)
    star(s, 0, 392, 62, y=-30)
    for x, z, r in ((-190, 400, 26), (190, 400, 26), (-258, 340, 17), (258, 340, 17)):
        star(s, x, z, r, y=-30)
    for x in (-half, half - 3):  # closes them at the sides
        s.box(x, -30, HIGH, x + 3, 0, 470, "#8c2f5e", sides="lr")
    s.box(-half - 12, -34, 470, half + 12, 0, LOOK.height, "#8c2f5e", sides="flru")
    for i in range(16):
        a, b = (half * (2 * (i + k) / 16 - 1) for k in (0, 1))
        s.face([(a, -36, 478), ((a + b) / 2, -38, 436), (b, -36, 478)], GOLD)
    s.lamp(0, -120, 200, (1.0, 0.75, 0.7), 0.9, 420)


def audience(s):
    """On both sides of the catwalk. Those further back are a picture."""
    number = 0
    for row, (y, turned) in enumerate(((336, 180), (268, 180), (622, 0), (690, 0), (758, 0))):
        z = (0, 16, 0, 16, 32)[row]
        with s.at(part="things"):
            s.box(-440, y - 28, 0, 210, y + 28, z + 22, "#8c2f5e", sides="flrbt", top="#c8577f")
        for i in range(10):
            x = -408 + 65 * i + 14 * (row % 2)
            with s.at(x, y, z + 22, turned, part="things"):
                seat(s, GOLD if (i + row) % 2 else "#ff8fb0")
            fan(s, x, y, number, z + 22, turned, near=row in (0, 2))
            number += 1
    for y0, y1, low, high, top in ((240, 364, 240, 356, 100), (594, DEPTH, 602, DEPTH, 130)):
        s.solid(-440, low, 0, 202, high, top, "carpet")
        s.solid(-440, y0, HIGH + SHIN, 210, y1, top, "carpet")  # on the catwalk, too, nothing is right before her shins
    s.solid(210, 790, 0, WINGS, DEPTH, 130, "carpet")
    with s.at(part="things"):  # behind the last row she would hardly be seen
        rope(s, (-432, 796, 0), (-432, DEPTH - 10, 0))
        for x in (STAGE + 10, 420):
            rope(s, (x, 782, HIGH), (x + 160, 782, HIGH))
    with s.at(part="crowd"):
        s.wall(-470, 60, 240, 237, "#ffffff", "posters", CROWD, y=DEPTH - 12, glow=0.5)
        s.box(-482, DEPTH - 16, 237, 252, DEPTH, 247, GOLD, sides="flrtu")


def rope(s, start, end):
    """Between two golden posts."""
    for x, y, z in (start, end):
        with s.at(x, y, z):
            s.lathe([(13, 0), (4, 6), (3, 84), (6, 90), (0, 96)], GOLD, 6)
    places = [[p + (q - p) * i / 4 for p, q in zip(start, end)] for i in range(5)]
    places = [(x, y, z + 80 - 6 * i * (4 - i)) for i, (x, y, z) in enumerate(places)]
    for a, b in zip(places, places[1:]):
        tube(s, a, b, 4, 4, BERRY, 5)


def seat(s, colour):
    """Its back is behind who sits there."""
    s.box(-22, -20, 0, 22, 22, 5, colour, sides="flrt", top=mix(colour, CREAM, 0.3))
    s.box(-22, 20, 4, 22, 26, 44, colour, sides="flrbt")


def rig(s):
    """Lamps above the catwalk."""
    high = 430
    for y in (300, 660):
        for z in (high, high + 24):
            tube(s, (-480, y, z), (WINGS, y, z), 3, 3, STEEL, 4)
        for i in range(22):
            x = -480 + 50 * i
            tube(s, (x, y, high + 24 * (i % 2)), (x + 50, y, high + 24 * (1 - i % 2)), 1.6, 1.6, STEEL, 3)
    for i, (x, aim) in enumerate(((-400, -330), (-160, -130), (90, 60), (380, 430))):
        for y, colour in ((300, ("#ffd0e2", "#ffe9b8")[i % 2]), (660, ("#c8e8ff", "#ffd0e2")[i % 2])):
            spotlight(s, x, y, high - 30, (aim, MIDDLE, HIGH), colour)
    for x, y in ((-850, 440), (-560, 200), (100, 120), (-160, 440), (435, 400)):
        s.lamp(x, y, 420, (1.0, 0.84, 0.86), 1.0, 760)


def dance_floor(s):
    colours = ("#ff8fb0", "#ffd34f", "#8f7fe0", "#5cc9b8", "#ff9f6a")
    for i in range(6):
        for j in range(4):
            x, y = 66 * (i - 3), 66 * (j - 2)
            s.floor(x + 2, y + 2, x + 64, y + 64, colours[(2 * i + 3 * j) % 5], z=2.4, step=64)
    s.floor(-202, -136, 202, 136, "#4a3790", z=1.6)
    s.solid(-200, -134, 0, 200, 134, 2.4, "marble")
    tube(s, (0, 0, 400), (0, 0, LOOK.height), 1.5, 1.5, CREAM, 3)

    def sparkle(p):
        return ("#dfe8ff", "#ffb8dc", "#a8bcf8")[round(p[0] * 7 + p[1] * 3 + p[2]) % 3]

    s.ball((0, 0, 362), (44, 44, 44), sparkle, 7, 12, glow=0.75)
    s.lamp(0, 0, 250, (1.0, 0.8, 0.95), 0.9, 420)


@at_wall
def party_wall(s):
    """Beside the floor to dance on."""
    for x, name in ((-190, "gala"), (190, "star")):
        poster(s, name, x, 140, 168)
    star(s, 0, 240, 96, "#ff8fb0", y=-4, glow=1)
    star(s, 0, 240, 74, "#ffe3ee", y=-6, glow=1)
    garland(s, -238, 34, 15, 396, 7, 24)
    for x in (-228, 228):
        balloons(s, x, -40, 96, ("#ff5f94", "#ffd34f", "#4fc9b8"))


@at_wall
def banners(s):
    """Behind the audience, where the other wall has posters."""
    for i, colour in enumerate(("#ff8fb0", "#ffc95e", "#4fc9b8", "#ff8fb0", "#ffc95e")):
        x = -430 + 160 * i
        for a, b, low, deep in ((x - 46, x, 184, 150), (x, x + 46, 150, 184)):
            shade = dark(colour, 0.25)
            s.face([(a, -3, low), (b, -3, deep), (b, -3, 440), (a, -3, 440)], [shade, shade, colour, colour], glow=0.2)
        s.box(x - 54, -8, 438, x + 54, -2, 446, GOLD, sides="flrtu")
        star(s, x, 260, 34, CREAM, y=-5, glow=0.6)


@at_wall
def bar(s):
    """Lemonade and a cake."""
    s.box(-170, -120, 0, 170, -70, 92, "#8f7fe0", sides="flrb")
    s.box(-180, -128, 92, 180, -62, 100, CREAM, sides="flrbtu")
    for i in range(6):
        star(s, -140 + 56 * i, 50, 17, GOLD, y=-121.5, glow=0.4)
    for z in (130, 186):
        s.box(-150, -26, z, 150, 0, z + 6, GOLD, sides="flrtu")
        for i in range(9):
            with s.at(-130 + 32 * i, -13, z + 6):
                fruit = ("#ff6f9c", "#5cc9b8", "#ffc43a", "#8f6fe0", "#ff9552")[(i + z // 2) % 5]
                bottle = [(9, 0), (11, 6), (11, 20), (8, 25), (8, 30), (0, 30)]
                s.lathe(bottle, [fruit, fruit, fruit, CREAM, CREAM], 6, glow=0.3)
    with s.at(-96, -95, 100):
        for r, z, colour in ((34, 0, "#ff9fc0"), (24, 22, CREAM), (14, 42, "#ff9fc0")):
            s.lathe([(r, z), (r, z + 20), (0, z + 20)], [colour, CREAM], 10)
        s.ball((0, 0, 68), (6, 6, 6), "#e0233f", 3, 6)
    for i in range(5):
        with s.at(10 + 30 * i, -95 + 9 * (i % 2), 100):
            juice = ("#ff8fb0", "#ffb43a", "#8fd86a")[i % 3]
            s.lathe([(7, 0), (9, 22), (0, 22)], [juice, mix(juice, CREAM, 0.4)], 7, glow=0.3)
            s.lathe([(9, 22), (9.6, 27)], CREAM, 7)
            tube(s, (1, 0, 20), (7, 2, 42), 1.3, 1.3, ("#e0457b", "#3f7fc4")[i % 2], 4)
    for x in (-110, 0, 110):
        stool(s, x, -160, BERRY, 62)
    s.lamp(0, -100, 220, (1.0, 0.85, 0.7), 0.7, 300)
    s.solid(-180, -128, 0, 180, 0, 100, "wood")


def backstage(s):
    """Mirrors along the far wall, clothes and pictures on the right."""
    middle = (WINGS + 16 + RIGHT) / 2
    for i in (-1, 0, 1):
        with s.at(middle + 154 * i, DEPTH - 4):
            dresser(s, ("#ff9fb4", "#8fd6cb", "#b8a8f4")[i + 1])
    for y in (250, 470):
        with s.at(RIGHT - 6, y, turned=-90):
            rail(s)
    rug(s, middle, 470, (92, "#ff9fc0"), (132, CREAM), (168, "#8f7fe0"))
    with s.at(middle, 4, turned=180):
        for x, name in ((-80, "sea"), (80, "girl")):
            poster(s, name, x, 130, 168)
    with s.at(WINGS + 18, 520, turned=90), s.alone("pictures"):
        for i, name in enumerate(("gala", "sketch", "star", "cover")):
            poster(s, name, -180 + 120 * i, 150, 132, (GOLD, CREAM)[i % 2])
    for y in (180, 460, 720):
        s.lamp(middle, y, 420, (1.0, 0.88, 0.8), 1.15, 620)
