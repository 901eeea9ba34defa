"""What stands in more than one place indoors."""
import math

from Pictures import POSTERS, RAY
from shapes import at_wall, edges, light, thing, unit

STEEL, CREAM, GOLD = "#4a4074", "#fffaf0", "#ffcf66"


def tube(s, a, b, start, end, colour, corners=6, glow=0.0, cap=None):
    """From one point to another, so thick at both. Its far end may be closed in another colour."""
    d = unit([q - p for p, q in zip(a, b)])
    side = unit((d[1], -d[0], 0)) if abs(d[2]) < 0.99 else (1, 0, 0)
    up = (side[1] * d[2] - side[2] * d[1], side[2] * d[0] - side[0] * d[2], side[0] * d[1] - side[1] * d[0])

    def ring(centre, radius):
        turns = [2 * math.pi * i / corners for i in range(corners + 1)]
        ways = [[math.cos(t) * p + math.sin(t) * q for p, q in zip(side, up)] for t in turns]
        return ways, [tuple(c + radius * w for c, w in zip(centre, way)) for way in ways]

    ways, near = ring(a, start)
    _, far = ring(b, end)
    for i in range(corners):
        if end == 0:
            s.face([near[i + 1], near[i], b], colour, normals=[ways[i + 1], ways[i], ways[i]], glow=glow)
        else:
            normals = [ways[i + 1], ways[i], ways[i], ways[i + 1]]
            s.face([near[i + 1], near[i], far[i], far[i + 1]], colour, normals=normals, glow=glow)
        if cap:
            s.face([far[i + 1], far[i], b], cap, glow=1 if glow else 0.0)


def stand(s, height):
    """Three legs and a pole."""
    reach = 44
    for i in range(3):
        angle = 2 * math.pi * (i + 0.25) / 3
        tube(s, (reach * math.cos(angle), reach * math.sin(angle), 0), (0, 0, 46), 2.2, 2.2, STEEL, 4)
    tube(s, (0, 0, 30), (0, 0, height), 3, 2.2, STEEL, 5)
    s.solid(-reach * 0.6, -reach * 0.6, 0, reach * 0.6, reach * 0.6, height, "metal")


@thing
def softbox(s):
    """Shines towards -y, a little down."""
    height, wide, high = 250, 66, 48
    stand(s, height - 20)
    front = [
        (-wide, -40, height - high),
        (wide, -40, height - high),
        (wide, -62, height + high),
        (-wide, -62, height + high),
    ]
    back = [(x * 0.25, -4, height + (z - height) * 0.25) for x, _, z in front]
    for i in range(4):
        j = (i + 1) % 4
        s.face([front[j], front[i], back[i], back[j]], STEEL)
        s.face([front[i], front[j], back[j], back[i]], CREAM, glow=0.8)
    s.face(back[::-1], STEEL)
    s.face([(x * 0.94, y - 1, height + (z - height) * 0.94) for x, y, z in front], "#fffdf2", glow=1)
    s.lamp(0, -110, height - 20, (1.0, 0.94, 0.86), 1.5, 620)


@thing
def umbrella(s):
    """Throws a lamp's light back, towards -y."""
    height = 240
    stand(s, height)
    rim = [
        (62 * math.cos(math.pi * i / 5), -34 - 8 * math.sin(math.pi * i / 5), height + 62 * math.sin(math.pi * i / 5))
        for i in range(10)
    ]
    for a, b in edges(rim):
        s.face([a, b, (0, 0, height)], "#fffdf2", glow=0.9)
        s.face([b, a, (0, 3, height)], "#8f7fe0")
    tube(s, (0, 0, height), (0, -56, height), 2, 2, STEEL, 4)
    tube(s, (0, -50, height), (0, -30, height), 9, 12, STEEL, 6)
    s.lamp(0, -90, height, (1.0, 0.94, 0.86), 0.9, 420)


def pendant(s, x, y, ceiling):
    top = ceiling - 70
    tube(s, (x, y, top), (x, y, ceiling), 1.2, 1.2, STEEL, 3)
    with s.at(x, y, top - 26):
        s.lathe([(34, 0), (20, 20), (6, 28)], "#ff8a7a", 9)
        s.lathe([(0, 3), (31, 3)], "#fff6d0", 9, glow=1)  # seen from below
    s.lamp(x, y, top - 40, (1.0, 0.88, 0.72), 0.75, 520)


def poster(s, name, x, z, height=120, frame=GOLD, y=0.0):
    """Framed, on a wall."""
    half = height / 3
    s.box(x - half - 5, y - 5, z - 5, x + half + 5, y, z + height + 5, frame, sides="flrtu")
    s.wall(x - half, z, x + half, z + height, "#ffffff", "posters", POSTERS[name], y=y - 6, glow=0.25)


def garland(s, x, step, count, z, bow, sag, y=-8):
    """Lights on a string along a wall, which hangs through between every so many of them."""
    for i in range(count):
        place = (x + step * i, y, z - sag * math.sin(math.pi * (i % bow) / bow))
        s.ball(place, (6, 6, 8), ("#ffe9a0", "#ffb0c8", "#a8f0e8")[i % 3], 2, 5, glow=1)


@thing
def balloons(s, x, y, high, colours=("#ff5f94", "#ffd34f", "#8f6fe0", "#4fc9b8", "#ff9552")):
    with s.at(x, y):
        s.lathe([(14, 0), (10, 12), (0, 14)], GOLD, 6)
        for i, colour in enumerate(colours):
            angle = 2 * math.pi * i / len(colours)
            dx, dy, z = 32 * math.cos(angle), 24 * math.sin(angle), high + 28 * (i % 3)
            s.ball((dx, dy, z), (26, 26, 32), colour, 5, 8)
            tube(s, (0, 0, 10), (dx, dy, z - 31), 0.9, 0.9, CREAM, 3)


def rug(s, x, y, *rings):
    """Rings from within: how wide each ends, and its colour."""
    with s.at(x, y):
        inner = 0
        for radius, colour in rings:
            s.lathe([(radius, 1.5), (inner, 1.5)], colour, 40)
            inner = radius
        half = 0.9 * inner
        s.solid(-half, -half, 0, half, half, 1.5, "carpet")


def cushion(s, x, y, z, half, colour, turned=0):
    """It leans against something, a button in its middle."""
    steps = 6

    def corner(i, j, side):
        u, v = 2 * i / steps - 1, 2 * j / steps - 1
        thick = 0.42 * half * math.sqrt((1 - u**4) * (1 - v**4)) * (1 - 0.3 * math.exp(-9 * (u * u + v * v)))
        wide, high = half * u * (0.86 + 0.14 * v * v), half * v * (0.86 + 0.14 * u * u)
        return (wide, side * thick + 0.3 * high, high), unit((u**3, side * 0.7, v**3))

    with s.at(x, y, z + half, turned):
        for side in (-1, 1):
            for i in range(steps):
                for j in range(steps):
                    around = [corner(a, b, side) for a, b in ((i, j), (i + 1, j), (i + 1, j + 1), (i, j + 1))][::-side]
                    s.face([point for point, _ in around], colour, normals=[normal for _, normal in around])
        s.ball((0, -0.3 * half, 0), (3, 2, 3), light(colour, 0.5), 3, 8)


@at_wall
def dresser(s, colour="#ff9fb4"):
    """A table with a mirror between bulbs, and a stool before it."""
    s.box(-74, -52, 66, 74, 0, 74, CREAM, sides="flrtu")
    for x in (-70, 44):
        s.box(x, -48, 0, x + 26, 0, 66, colour, sides="flr")
        for z in (8, 36):
            s.wall(x + 3, z, x + 23, z + 23, light(colour, 0.35), None, y=-49)
    s.box(-56, -8, 84, 56, 0, 198, GOLD, sides="flrtu")
    s.wall(-48, 92, 48, 190, ["#f9dcd2", "#d9ecf6", "#b9d6f0", "#f3e6f6"], None, y=-9, glow=0.7)
    for x, w in ((-26, 12), (-8, 6)):
        s.face([(x, -10, 108), (x + w, -10, 108), (x + w + 26, -10, 176), (x + 26, -10, 176)], CREAM, glow=0.8)
    for i in range(4):
        for x in (-56, 56):
            s.ball((x, -12, 98 + 29 * i), (7, 7, 7), "#fff3c4", 3, 6, glow=1)
    for i, (shade, height) in enumerate((("#e0457b", 16), ("#5cc9b8", 22), ("#ffb02e", 13), ("#8f6fe0", 19))):
        with s.at((-60, -48, 38, 54)[i], -26, 74):
            s.lathe([(5.5, 0), (5.5, height), (2.5, height + 3), (0, height + 5)], shade, 6)
    stool(s, 0, -86, colour)
    s.lamp(0, -70, 150, (1, 0.88, 0.74), 0.7, 260)
    s.solid(-74, -52, 0, 74, 0, 90, "wood")


def stool(s, x, y, colour, height=46):
    with s.at(x, y):
        s.lathe(
            [(20, 0), (4, 5), (4, height - 10), (22, height - 8), (24, height - 2), (20, height), (0, height + 1)],
            [STEEL, STEEL, STEEL, colour, colour, light(colour)],
            8,
        )
        s.solid(-18, -18, 0, 18, 18, height, "carpet")


def spotlight(s, x, y, z, aim, colour):
    """Hangs at a point and shines at another one. Its ray gets lost above all heads, so that none pales behind it."""
    place = (x, y, z)
    way = unit([b - a for a, b in zip(place, aim)])

    def point(far):
        return tuple(p + far * w for p, w in zip(place, way))

    tube(s, point(-22), point(16), 9, 15, STEEL, 7, cap="#fffbe0", glow=0.2)
    tube(s, place, (x, y, z + 26), 2, 2, STEEL, 3)
    long = math.dist(place, aim)
    with s.at(part="rays"):
        near, far = point(18), point(long * 0.42)
        side = unit((way[1], -way[0], 0))
        for turn in (0, 60, 120):
            up = (side[1] * way[2], -side[0] * way[2], side[0] * way[1] - side[1] * way[0])
            across = [math.cos(math.radians(turn)) * p + math.sin(math.radians(turn)) * q for p, q in zip(side, up)]
            a, b = (
                [tuple(c + k * r * w for c, w in zip(centre, across)) for k in (-1, 1)]
                for centre, r in ((near, 14), (far, long * 0.16))
            )
            s.face([b[0], b[1], a[1], a[0]], colour, "cloud", RAY, glow=1)
            s.face([b[1], b[0], a[0], a[1]], colour, "cloud", RAY, glow=1)
    s.lamp(*point(long * 0.55), [int(colour[i : i + 2], 16) / 255 for i in (1, 3, 5)], 1.3, long * 0.85)
