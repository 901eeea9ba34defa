"""A tent where pets show what they can do: from within, and as it stands on the lawn."""
import math

from Indoors.audience import fan
from Indoors.furniture import CREAM, GOLD, STEEL, poster, spotlight, tube
from Indoors.walls import BEYOND, star
from shapes import circle, edges, light, thing
from things import pennants

RADIUS, RING, EAVES, TOP = 560, 250, 250, 640
STRIPES = ("#ff8592", "#fff3e2")
RAINBOW = ("#ff5f94", "#ffd34f", "#4fc9b8", "#8f6fe0", "#ff9552")
SIDES = 24


def on_circle(radius, part, z=0.0):
    """A part of 0 lies towards who comes in."""
    angle = 2 * math.pi * part - math.pi / 2
    return radius * math.cos(angle), radius * math.sin(angle), z


def band(a, b, r0, z0, r1, z1):
    """Corners of what goes along the circle, from one part to another, and from one height and radius to others."""
    return [on_circle(r0, a, z0), on_circle(r0, b, z0), on_circle(r1, b, z1), on_circle(r1, a, z1)]


def sector(a, b, near, far, z=0.0):
    """Corners of what lies flat between two parts of the circle."""
    return [on_circle(near, a, z), on_circle(far, a, z), on_circle(far, b, z), on_circle(near, b, z)]


def end(part, near, far, height):
    """Corners of a wall that leads outwards."""
    return [on_circle(near, part), on_circle(far, part), on_circle(far, part, height), on_circle(near, part, height)]


def tent(s):
    s.area = (-RADIUS, 0, RADIUS, 2 * RADIUS)
    with s.at(0, RADIUS):
        ground(s)
        with s.at(part="walls"):
            canvas(s)
        with s.at(part="beyond"):
            beyond(s)
        with s.at(part="things"):
            way_out(s)
            ring(s)
            prizes(s)
            masts(s)
        benches(s)
        for i, colour in enumerate(("#ffe9b8", "#ffd0e2", "#c8e8ff")):
            x, y, _ = on_circle(330, 0.5 + 0.22 * (i - 1))
            with s.at(part="things"):
                spotlight(s, x, y, 400, (0, 0, 0), colour)
        for part in (0.08, 0.36, 0.64, 0.92):
            s.lamp(*on_circle(360, part, 300), (1.0, 0.86, 0.7), 1.1, 620)


def ground(s):
    with s.at(part="ground"):
        for i in range(SIDES):
            a, b = i / SIDES, (i + 1) / SIDES
            s.face([(0, 0, 0), on_circle(RING, a), on_circle(RING, b)], "#f6d29c", "plaster")
            s.face(sector(a, b, RING, RADIUS), "#a4c878", "grass")
    s.solid(-RADIUS, -RADIUS, -50, RADIUS, RADIUS, 0, "grass")
    for i in range(SIDES):
        with s.at(turned=360 * (i + 0.5) / SIDES):
            s.solid(-80, -RADIUS - 24, 0, 80, -RADIUS + 8, EAVES, "carpet")
    for x in (-RADIUS, 0.72 * RADIUS):  # nobody gets into the corners outside
        for y in (-RADIUS, 0.72 * RADIUS):
            s.solid(x, y, 0, x + 0.28 * RADIUS, y + 0.28 * RADIUS, EAVES, "carpet")


def canvas(s):
    """Stripes up to the top, and flags where the roof begins."""
    rows = [(RADIUS, 0), (RADIUS, 125), (RADIUS, EAVES), (400, 336), (215, 452), (30, TOP)]
    for i in range(SIDES):
        a, b = i / SIDES, (i + 1) / SIDES
        for (r0, z0), (r1, z1) in zip(rows, rows[1:]):
            if z1 <= EAVES and i in (0, SIDES - 1):
                continue  # the way out
            s.face(band(b, a, r0, z0, r1, z1), STRIPES[i % 2])
        left, right = (on_circle(RADIUS - 5, part, EAVES + 6) for part in (a, b))
        tip = on_circle(RADIUS - 6, (a + b) / 2, EAVES - 34)
        s.face([left, tip, right], RAINBOW[i % 5], glow=0.2)
        s.ball(on_circle(RADIUS - 12, a, EAVES - 2), (6, 6, 8), "#fff0b0", 2, 5, glow=1)


def beyond(s):
    """The tent is so much wider for a camera that went through its canvas."""
    far = RADIUS + BEYOND
    for i in range(SIDES):
        a, b = i / SIDES, (i + 1) / SIDES
        s.face(sector(a, b, RADIUS, far), "#a4c878", "grass")
        s.face(band(b, a, far, 0, far, EAVES), STRIPES[i % 2])
        s.face(sector(a, b, RADIUS, far, EAVES)[::-1], STRIPES[i % 2])


def way_out(s):
    """The evening between two flaps."""
    with s.at(0, -RADIUS, turned=180):
        with s.at(part="pane"):
            s.wall(-330, 70, 330, EAVES + 60, ["#ffcf9a", "#ffcf9a", "#c98fb8", "#c98fb8"], None, y=60, glow=1)
            s.face(
                [(-150, -24, 0.5), (150, -24, 0.5), (330, 60, 78), (-330, 60, 78)],
                ["#9cc274", "#9cc274", "#c4c88a", "#c4c88a"],
                glow=1,
            )
            for i, (x, z) in enumerate(
                ((-290, 120), (-200, 96), (-112, 112), (-40, 92), (34, 104), (112, 90), (200, 118), (290, 100))
            ):  # flat, so that the camera looks through them from behind
                turns = [math.pi * k / 5 for k in range(6)]
                bush = [(x + 52 * math.cos(t), 56 - i % 2, 66 + (z - 52) * math.sin(t)) for t in turns]
                s.face(bush, ("#5f9a74", "#78ad78")[i % 2], glow=1)
        for side in (-1, 1):
            for i in range(4):
                low, high = ([(side * (156 - w * k), -16 - 5 * (k % 2)) for k in (i, i + 1)] for w in (16, 34))
                flap = [(*low[0], 0), (*low[1], 0), (*high[1], EAVES), (*high[0], EAVES)]
                s.face(flap[::-side], STRIPES[i % 2])
            s.wall(side * 104 - 16, 94, side * 104 + 16, 106, GOLD, None, y=-46)
        s.box(-60, -90, 0, 60, 0, 2, "#e0457b", sides="flrt")
    s.spot("door", 0, -RADIUS + 60)


def ring(s):
    """Its rim is open in front and at the far end."""
    count = 20
    for i in range(count):
        if i in (0, 10):
            continue
        a, b = (i - 0.5) / count, (i + 0.5) / count
        colour = (RAINBOW[i % 5], CREAM)[i % 2]
        inner, outer = RING - 14, RING + 14
        s.face(band(a, b, outer, 0, outer, 24), colour)
        s.face(band(b, a, inner, 0, inner, 24), colour)
        s.face(band(a, b, outer, 24, inner, 24), light(colour))
        if i in (1, 11):  # beside the openings
            s.face(end(a, inner, outer, 24), colour)
        if i in (9, 19):
            s.face(end(b, inner, outer, 24)[::-1], colour)
        with s.at(turned=360 * i / count):
            s.solid(-40, -outer, 0, 40, -inner, 14, "wood")  # she steps over it
    for part, height, colour in ((0.4, 36, "#8f6fe0"), (0.5, 58, "#ff5f94"), (0.6, 36, "#4fc9b8")):
        x, y, _ = on_circle(170, part)
        with s.at(x, y):
            s.lathe(
                [(38, 0), (32, height - 6), (36, height - 6), (36, height), (0, height)],
                [colour, GOLD, GOLD, CREAM],
                12,
            )
            for i in range(4):
                with s.at(turned=90 * i + 45):
                    star(s, 0, height * 0.45, height * 0.24, GOLD, y=-35.5, glow=0.3)
            s.solid(-28, -28, 0, 28, 28, height, "wood")
    x, y, _ = on_circle(178, 0.27)
    with s.at(x, y, turned=-60):  # a hoop to jump through
        for i, (p, q) in enumerate(edges([(x, 0, 78 + z) for x, z in circle(44, 16)])):
            tube(s, p, q, 5, 5, RAINBOW[i % 5], 5, glow=0.2)
        tube(s, (0, 0, 0), (0, 0, 32), 4, 4, CREAM, 5)
        s.box(-30, -12, 0, 30, 12, 5, GOLD, sides="flrbt")
        s.solid(-44, -8, 0, 44, 8, 120, "wood")
    s.spot("ring", 0, 0, facing=180)
    s.spot("guest", 90, -RING - 70)


def prizes(s):
    """Steps for the first three, a cup, and the judges' table."""
    x, y, _ = on_circle(430, 0.5)
    with s.at(x, y):
        for dx, height, colour in ((0, 62, GOLD), (-76, 42, "#c8c4dc"), (76, 30, "#e0986a")):
            s.box(dx - 38, -34, 0, dx + 38, 34, height, colour, sides="flrbt", top=light(colour))
            star(s, dx, height * 0.5, height * 0.3, CREAM, y=-34.6, glow=0.4)
            s.solid(dx - 38, -34, 0, dx + 38, 34, height, "wood")
        with s.at(0, 0, 62):
            s.lathe(
                [(15, 0), (12, 8), (4, 12), (4, 24), (18, 38), (22, 62), (18, 62), (4, 42)],
                [STEEL, GOLD, GOLD, GOLD, "#ffe27a", "#ffe27a", "#d99a2a"],
                10,
                glow=0.15,
            )
            for side in (-1, 1):
                tube(s, (20 * side, 0, 56), (30 * side, 0, 48), 2.6, 2.6, GOLD, 4)
                tube(s, (30 * side, 0, 48), (15 * side, 0, 36), 2.6, 2.6, GOLD, 4)
        s.solid(-8, -8, 62, 8, 8, 103, "wood")  # so that whoever wins can sit in the cup
        for dx, name in ((-92, "cat"), (92, "girl")):
            tube(s, (dx, 70, 0), (dx, 70, 120), 3, 3, STEEL, 5)
            poster(s, name, dx, 96, 120, y=66)
    x, y, _ = on_circle(400, 0.2)
    with s.at(x, y, turned=72 + 180):  # towards the ring
        s.box(-120, -28, 0, 120, 28, 72, "#8f6fe0", sides="flrb")
        s.box(-126, -34, 72, 126, 34, 80, CREAM, sides="flrbt")
        for i in range(3):
            s.wall(-100 + 70 * i, 20, -40 + 70 * i, 60, GOLD, None, y=-28.6)
            fan(s, -70 + 70 * i, 56, 60 + i, 50, fades=True)  # above their cards
            s.face(
                [(-88 + 70 * i, -10, 80), (-52 + 70 * i, -10, 80), (-52 + 70 * i, 2, 116), (-88 + 70 * i, 2, 116)],
                CREAM,
            )
            star(s, -70 + 70 * i, 98, 13, RAINBOW[i], y=-9)
        s.solid(-126, -34, 0, 126, 80, 80, "wood")


def benches(s):
    """On three sides, for those who watch."""
    number = 100
    for first, last in ((0.28, 0.42), (0.58, 0.94)):
        count = round((last - first) * 44)
        for row, (radius, height) in enumerate(((410, 26), (486, 54))):
            for i in range(count):
                a, b = (first + (last - first) * k / count for k in (i, i + 1))
                near, far = radius - 26, radius + 26
                with s.at(part="things"):
                    s.face(band(b, a, near, 0, near, height), "#c8577f")
                    s.face(sector(a, b, near, far, height), "#ff9fb4")
                    if i == 0:
                        s.face(end(a, near, far, height), "#c8577f")
                    if i == count - 1:
                        s.face(end(b, near, far, height)[::-1], "#c8577f")
                if (i + row) % 2 == 0:
                    x, y, _ = on_circle(radius, (a + b) / 2)
                    fan(s, x, y, number, height, 360 * (a + b) / 2 + 180, fades=True)
                    number += 1
        for i in range(6):
            with s.at(turned=360 * (first + (last - first) * (i + 0.5) / 6)):
                half = math.pi * 430 * (last - first) / 6
                s.solid(-half, -520, 0, half, -384, 100, "wood")


@thing
def mast(s, x, y):
    for i in range(8):
        tube(s, (x, y, 48 * i), (x, y, 48 * i + 48), 8, 8, ("#8f6fe0", GOLD)[i % 2], 6)
    s.solid(x - 9, y - 9, 0, x + 9, y + 9, 380, "wood")


def masts(s):
    for part in (0.125, 0.375, 0.625, 0.875):
        mast(s, *on_circle(RING + 26, part)[:2])
    for i in range(8):
        pennants(s, (0, 0, 560), on_circle(RADIUS - 30, (i + 0.5) / 8, EAVES + 26), 6, lights=False, sag=50)
    s.ball((0, 0, 566), (16, 16, 16), GOLD, 4, 7, glow=0.5)


def big_top(s):
    """The tent from outside: not as large as it is within. One goes in from -y."""
    radius, eaves, top, sides = 235, 185, 440, 16
    rows = [(radius, 0), (radius, eaves - 8), (radius + 16, eaves - 8), (170, eaves + 62), (86, eaves + 140), (10, top)]
    for i in range(sides):
        a, b = (i - 0.5) / sides, (i + 0.5) / sides
        colour = STRIPES[i % 2]
        for (r0, z0), (r1, z1) in zip(rows, rows[1:]):
            if (i, z0) != (0, 0):
                s.face(band(a, b, r0, z0, r1, z1), colour)
        rim = radius + 17
        s.face(
            [on_circle(rim, a, eaves - 7), on_circle(rim, i / sides, eaves - 40), on_circle(rim, b, eaves - 7)],
            RAINBOW[i % 5],
            glow=0.15,
        )
        s.ball(on_circle(rim, a, eaves - 10), (6, 6, 8), "#fff0b0", 2, 5, glow=1)
        with s.at(turned=360 * i / sides):  # as high as what keeps cameras out, also from below the flags
            s.solid(-50, -rim, 0, 50, 0, 200, "carpet")
    s.keep_cameras_off(0, 0, 0, 0, 275)
    tube(s, (0, 0, top - 10), (0, 0, top + 96), 4, 3, GOLD, 5)
    for side in (1, -1):
        s.face([(0, 0, top + 92), (0, 0, top + 48), (82, 18, top + 66)][::side], "#e0457b", glow=0.2)
    s.ball((0, 0, top + 98), (9, 9, 9), GOLD, 3, 6)
    with s.at(0, -radius + 6):
        s.wall(-46, 0, 46, eaves, ["#ffd98a", "#ffd98a", "#8c3460", "#8c3460"], None, y=8, glow=0.8)
        for side in (-1, 1):
            flap = [(side * 50, -4, 0), (side * 34, -14, 0), (side * 4, -6, eaves - 6), (side * 50, -4, eaves - 6)]
            s.face(flap[::-side], STRIPES[1])
        star(s, 0, 232, 34, y=-8, glow=0.8)
        s.box(-44, -96, 0, 44, 0, 2, "#e0457b", sides="flrt")
        porch(s)
    s.lamp(0, -radius - 80, 150, (1.0, 0.8, 0.5), 1.2, 460)
    with s.at(150, -radius + 13, turned=22):
        board(s)
    s.spot("door_tent", 0, -radius - 50, facing=180)


@thing
def porch(s):
    """Flags on two posts before the tent's door."""
    for side in (-1, 1):
        tube(s, (side * 74, -84, 0), (side * 74, -84, 178), 5, 5, GOLD, 6)
        s.ball((side * 74, -84, 186), (10, 10, 10), "#fff0b0", 3, 6, glow=1)
        s.solid(side * 74 - 6, -90, 0, side * 74 + 6, -78, 178, "wood")
    s.keep_cameras_off(-84, -80, 84, 0, 15)
    for i in range(6):
        x0, x1 = -84 + 28 * i, -56 + 28 * i
        s.face([(x0, -92, 162), (x1, -92, 162), (x1, -6, 200), (x0, -6, 200)], RAINBOW[i % 5] if i % 2 else CREAM)
        s.face([(x0, -92, 162), (x0 + 14, -93, 140), (x1, -92, 162)], RAINBOW[i % 5] if i % 2 else CREAM)


@thing
def board(s):
    for x in (-36, 36):
        tube(s, (x, 4, 0), (x, 4, 150), 3, 3, STEEL, 4)
    poster(s, "cat", 0, 56, 112)
    s.box(-43, 0, 51, 43, 3, 173, "#a86a44", "planks", sides="lrb")
    s.solid(-42, -6, 0, 42, 10, 170, "wood")
