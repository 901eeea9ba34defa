"""What rooms have in common: walls, floor and ceiling, windows, and the door. The camera that follows a girl goes
through them: then the wall isn't seen, and the room goes on where it stood.
"""
import math
from typing import NamedTuple

from Pictures import RAY, TOWERS
from shapes import edges, light

BEYOND = 320  # farther than a camera gets behind a wall


class Look(NamedTuple):
    """Stripes above a panel of wood."""

    wall: str
    stripe: str  # every second one
    panel: str
    trim: str
    floor: str
    ceiling: str = "#fff3ea"
    height: float = 330
    rail: float = 110  # where the panel ends
    piece: tuple = (130, 220)  # so small that light can change from one to the next
    texture: str | None = None


class Window(NamedTuple):
    """In a wall, from its left end."""

    left: float
    right: float
    curtains: str
    low: float = 110
    high: float = 290


def shell(s, width, depth, look, windows=()):
    """The front wall, in which the door is, goes through the origin. Windows are in the left one."""
    left, right = -width / 2, width / 2
    s.area = (left, 0, right, depth)
    with s.at(part="ground"):  # goes on behind the walls, and so does the light on it
        s.floor(left - BEYOND, -BEYOND, right + BEYOND, depth + BEYOND, look.floor, "planks", step=450)
    s.solid(left, 0, -50, right, depth, 0, "wood")
    with s.at(part="walls"):
        for x0, x1 in pieces(left, right, 3 * look.piece[0]):
            for y0, y1 in pieces(0, depth, 3 * look.piece[0]):
                corners = [(x0, y1), (x1, y1), (x1, y0), (x0, y0)]
                s.face([(*corner, look.height) for corner in corners], look.ceiling)
        for x, y, turned, length, openings in (
            (left, depth, 0, width, ()),
            (left, 0, 90, depth, windows),
            (right, depth, -90, depth, ()),
            (right, 0, 180, width, ()),
        ):
            with s.at(x, y, turned=turned):
                with s.wall_like("wall", x=length / 2):
                    wall(s, length, look, openings)
                beyond(s, length, look)
                for w in openings:
                    sunshine(s, w)
    for x0, y0, x1, y1 in (
        (left - 30, -30, right + 30, 0),
        (left - 30, depth, right + 30, depth + 30),
        (left - 30, 0, left + (28 if windows else 0), depth),  # with the curtains
        (right, 0, right + 30, depth),
    ):
        s.solid(x0, y0, 0, x1, y1, look.height, "wood")


def beyond(s, length, look):
    """What a camera that went through a wall sees there: the room is so much deeper, and nowhere ends."""
    left, right, far, high = -BEYOND, length + BEYOND, BEYOND, look.height
    with s.wall_like("beyond", x=length / 2):
        for a, b in pieces(left, right, 3 * look.piece[0]):
            s.face([(a, far, high), (b, far, high), (b, 0, high), (a, 0, high)], look.ceiling)
        for x, y, turned, long in ((left, far, 0, right - left), (0, 0, 90, far), (length, far, -90, far)):
            with s.at(x, y, turned=turned):
                wall(s, long, look)


def wall(s, length, look, windows=()):
    """Seen from within, from its left end on. It goes a little into the next ones, or dots of light shone between."""
    edges = [-1, *(edge for window in windows for edge in (window.left, window.right)), length + 1]
    spans = [(a, b, look.rail, look.height) for a, b in zip(edges[::2], edges[1::2])]
    for w in windows:
        spans += [(w.left, w.right, w.high, look.height)]
        if w.low > look.rail:
            spans += [(w.left, w.right, look.rail, w.low)]
    for a, b, low, high in spans:
        for i, (x0, x1) in enumerate(pieces(a, b, look.piece[0])):
            for z0, z1 in pieces(low, high, look.piece[1]):
                s.wall(x0, z0, x1, z1, look.wall if i % 2 else look.stripe, look.texture)
    for x0, x1 in pieces(-1, length + 1, look.piece[0]):
        s.wall(x0, 0, x1, look.rail, look.panel, None)
    rail, top = look.rail, look.height
    # Without a side above, which would be seen from behind the wall.
    s.moulding(0, length, [(5, 0), (5, 16)], look.trim, ends=False)
    s.moulding(0, length, [(0, rail - 6), (7, rail - 2), (7, rail + 8)], look.trim, ends=False)
    s.moulding(0, length, [(0, top - 22), (16, top - 4), (16, top)], look.trim, ends=False)
    for w in windows:
        window(s, w, look.trim)
    if windows:
        roofs(s, length)


def pieces(a, b, size):
    count = max(1, round((b - a) / size))
    return [(a + (b - a) * i / count, a + (b - a) * (i + 1) / count) for i in range(count)]


def roofs(s, length):
    """The city, as it is seen through all windows of a wall. Below its towers lies haze."""
    y, low, high, (_, top, _, bottom) = 1000, -100, 480, TOWERS
    across = (length + 2 * y) / (high - low) / 4
    with s.at(part="pane"):
        for z0, z1, field in ((low, high, (0, top, across, bottom)), (-500, low + 1, (0.11, bottom, 0.11, bottom))):
            s.wall(-y, z0, length + y, z1, "#ffffff", "towers", field, y=y, glow=1)


def sunshine(s, w):
    """Falls through a window and onto the floor. Its rays would lie over all that a camera beside them sees."""
    near, far = (120, 30), (390, 90)  # how far it gets, from the lower and the upper edge
    corners = [(y + b, -a, 2) for (a, b), y in ((near, w.left), (far, w.left), (far, w.right), (near, w.right))]
    with s.at(part="sun"):
        s.face(corners, "#fff0c4", "sunshine", (0, 0, 1, 1), glow=1)
    with s.wall_like("sun", -250):
        for x in (w.left + 30, w.right - 30):
            sheet = [(x + near[1], -near[0], 2), (x + far[1], -far[0], 2), (x, 0, w.high), (x, 0, w.low)]
            for order in ((0, 1, 2, 3), (1, 0, 3, 2)):  # it is seen from both sides
                s.face([sheet[i] for i in order], "#fff0c4", "cloud", RAY, glow=1)


def window(s, w, trim):
    """Between curtains."""
    a, b, low, high = w.left, w.right, w.low, w.high
    middle = (a + b) / 2
    bar = low + (high - low) * 0.64
    for x0, x1, z0, z1 in (
        (a, a + 9, low, high),
        (b - 9, b, low, high),
        (middle - 5, middle + 5, low, high),
        (a, b, high - 8, high + 2),
        (a, b, bar - 4, bar + 4),
    ):
        s.box(x0, -4, z0, x1, 22, z1, trim, sides="flrtu")
    s.box(a - 16, -13, low - 6, b + 16, 22, low + 4, trim, sides="flrt")
    for x0, step in ((a - 30, 15), (b + 30, -15)):
        for i in range(4):
            folds = sorted((x0 + step * k, -14 - 7 * ((k + (step < 0)) % 2)) for k in (i, i + 1))
            (p, y0), (q, y1) = folds
            s.face([(p, y0, 30), (q, y1, 30), (q, y1, high + 16), (p, y0, high + 16)], w.curtains)
    s.box(a - 50, -18, high + 14, b + 50, -10, high + 22, "#ffd97a", sides="flrtu")


def door(s, trim, colour, mat="#ff8fb0"):
    """Out into the city, in the middle of the front wall. A star lets some light in."""
    with s.at(turned=180), s.wall_like("door"):
        s.soft(-68, -10, 0, 68, 0, 238, trim, 4, sides="flrt")
        s.soft(-54, -14, 0, 54, -8, 224, colour, 3, sides="flrt")
        for z0, z1 in ((16, 96), (108, 208)):
            s.soft(-42, -16, z0, 42, -12, z1, light(colour, 0.25), 3, sides="flrtu")
        star(s, 0, 160, 26, y=-17)
        s.ball((44, -19, 104), (6, 5, 6), "#ffd34f", 5, 8)
        s.solid(-68, -16, 0, 68, 0, 238, "wood")  # or her knees would go through it
    with s.at(turned=180), s.alone("mat"):
        s.box(-80, -70, 0, 80, -14, 3, mat, sides="flrt")
    s.spot("door", 0, 40)


def star(s, x, z, radius, colour="#ffe27a", y=0.0, glow=0.9):
    """On a wall."""
    for p, q in star_edges(radius):
        s.face([(x, y, z), (x + q[0], y, z + q[1]), (x + p[0], y, z + p[1])], colour, glow=glow)


def floor_star(s, x, y, radius, colour, z):
    for p, q in star_edges(radius):
        s.face([(x, y, z), (x + q[0], y + q[1], z), (x + p[0], y + p[1], z)], colour)


def star_edges(radius):
    tips = []
    for i in range(10):
        angle, r = math.pi * i / 5, radius * (0.43 if i % 2 else 1)
        tips.append((math.sin(angle) * r, math.cos(angle) * r))
    return edges(tips)
