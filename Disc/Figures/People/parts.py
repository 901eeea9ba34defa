"""What people of the city wear, carry and have on their heads, beside the girls' own pieces. Each part may only have
one painted piece; all others have one colour.
"""
import numpy as np

from fields import array, ball, both, common, grown, half, rod, smooth, strand, tower, union, without
from Girls import body, bottoms, feet, hair
from Girls.body import ARM, BODY, ELBOW, HAND, KNEE, LEG, TRUNK, WAY, around, piece, strips
from Girls.head import SECTORS, SKULL, joints_at, seen_at
from poses import axes
from skeleton import hang, hang_hair, hang_skirt
from solids import box, ring

HEAD, CHEST, LEGS = ("j_head",), ("j_root", "j_spine", "j_chest"), ("j_root", "j_leg_*", "j_knee_*")
SLIPS = ("j_head_eyelid",)  # over the eyes
SLEEVES = ("j_root", "j_spine", "j_chest", "j_arm_*", "j_elbow_*")


def plain(of, colour, triangles):
    """A girl's piece in one colour and with fewer triangles."""
    return of | {"colour": colour, "triangles": triangles}


def on_head(field, colour, triangles, low=(-24, 70, -24), high=(24, 118, 24), step=0.6, joints=HEAD, **more):
    return piece(field, triangles, colour, joints, low, high, step, **more)


def in_hand(side, fingers, thumb):
    """For things that are told from the wrist, as they are while fingers and thumb point there: brings them to where
    the hand is in the upright figure."""
    x = array(1 if side == "l" else -1, 1, 1)
    matrix = axes(array(*fingers) * x, array(*thumb) * x) @ axes(WAY * x, (0, 0, 1)).T
    return lambda field: lambda p: field((p - HAND * x) @ matrix.T)


def thing(field, colour, triangles, side, fingers, thumb, reach=16, step=0.5, **more):
    """Held in a hand; it reaches so far from it."""
    x = array(1 if side == "l" else -1, 1, 1)
    low, high = HAND * x - reach, HAND * x + reach
    held = in_hand(side, fingers, thumb)(field)
    return piece(held, triangles, colour, (f"j_hand_{side}",), low, high, step, symmetric=False, closed=True, **more)


# ---- Things with a round outline, from rows of points


def made(colour, *surfaces, joint="j_head"):
    def join():
        firsts = np.cumsum([0, *(len(points) for points, _ in surfaces)])
        points = np.concatenate([points for points, _ in surfaces])
        corners = np.concatenate([corners + first for (_, corners), first in zip(surfaces, firsts)])
        normals = around(points, corners)
        return points, corners, normals, 0.85 + 0.15 * normals[:, 1], [{joint: 1}] * len(points)

    return {"made": join, "colour": colour}


def spun(rows, shape=lambda x, y, z: (x, y, z), sectors=22):
    """Turned about the head's axis: (radius, height) from above to below. A row that is there twice is an edge."""
    angles = np.arange(sectors) * 2 * np.pi / sectors
    points = [(r * np.sin(a), y, r * np.cos(a)) for r, y in rows for a in angles]
    x, y, z = shape(*np.array(points).T)
    corners = strips(len(rows), sectors, closed=True)[:, ::-1]
    edges = [row for row in range(len(rows) - 1) if rows[row] == rows[row + 1]]
    return np.stack([x, y, z - 0.9], -1), corners[~np.isin(np.arange(len(corners)) // (2 * sectors), edges)]


def cord(way, thick, up=(0, 1, 0), closed=False, sides=5):
    """Follows a way; up is never along it."""
    way = np.array(way, float)
    along = np.roll(way, -1, 0) - np.roll(way, 1, 0) if closed else np.gradient(way, axis=0)
    aside = np.cross(along, up)
    aside /= np.linalg.norm(aside, axis=1, keepdims=True)
    over = np.cross(aside, along)
    over /= np.linalg.norm(over, axis=1, keepdims=True)
    angles = np.arange(sides) * 2 * np.pi / sides
    points = np.stack([way + thick * (np.cos(a) * aside + np.sin(a) * over) for a in angles], 1).reshape(-1, 3)
    if closed:
        points = np.concatenate([points, points[:sides]])
    return points, strips(len(points) // sides, sides, closed=True)[:, ::-1]


def hoop(centre, radius, thick, way, count=18):
    centre, way = array(*centre), array(*way) / np.linalg.norm(way)
    aside = np.cross((0, 1, 0), way)
    aside, angles = aside / np.linalg.norm(aside), np.arange(count) * 2 * np.pi / count
    circle = [centre + radius * (np.cos(a) * aside + np.sin(a) * np.cross(way, aside)) for a in angles]
    return cord(circle, thick, way, closed=True)


# ---- Clothes


def flowing(points):
    """Below the hips the legs move it."""
    skirt, top = hang_skirt(points), hang(points, *SLEEVES)
    low = (points[:, 1] < 49) & ((np.abs(points[:, 0]) < 11.5) | (points[:, 1] < 42))
    return [a if is_low else b for is_low, a, b in zip(low, skirt, top)]


def coat(hem, colour, triangles=420, loose=0.0, flare=0.0, sleeve=2.0, wide=3.0, neck=5.0, shoulders=0.0, high=69):
    """A top, or more. It widens by `flare` for each 10 units below the hips; sleeves end at the elbow (1) or the
    wrist (2)."""
    rings = [(43, 8.8, 7.3), (46, 8.7, 7.1), (51, 7.2, 5.8), (55, 6.6, 5.4), (59, 7.0, 5.6), (62.5, 7.1, 5.6)]
    rings = [(y, w + loose, d + loose) for y, w, d in rings] + [
        (66, 6.5 + shoulders + loose / 2, 4.6 + loose / 2),
        (69, 4.5 + shoulders / 2 + loose / 3, 3.9 + loose / 3),
        (72, 3, 3),
    ]
    if hem < 42:
        low = flare * (43 - hem) / 10
        rings.insert(0, (hem - 1, 8.4 + loose + low, 6.9 + loose + low))
    trunk = tower([(y, w, d, 0) for y, w, d in rings])
    cuff = ARM + (ELBOW - ARM) * sleeve if sleeve <= 1 else ELBOW + (HAND - ELBOW) * (sleeve - 1) * 0.94
    sleeves = [rod(ARM + (shoulders * 0.6, shoulders * 0.3, 0), ELBOW, wide, wide)] + (
        [rod(ELBOW, HAND, wide, wide * 0.92)] if sleeve > 1 else []
    )
    arms = both(common(0.3, union(1.0, *sleeves), half(HAND - ELBOW if sleeve > 1 else ELBOW - ARM, cuff)))
    field = common(0.5, union(1.6, trunk, arms), half((0, -1, 0), (0, hem, 0)), half((0, 1, 0), (0, high, 0)))
    field = without(0.3, field, ball((0, 70.6, 2.6), (neck, 5.8, 5.8)))
    return piece(field, triangles, colour, flowing, (-26, hem - 2, -16), (26, 72, 16), 0.55, under=BODY, large=2)


def hands(triangles=150):
    return plain(body.hands(), "skin", triangles)


def bare_arms(sleeve=0.75, triangles=190):
    """What short sleeves leave free, and the neckline."""
    below = both(half(ARM - ELBOW, ARM + (ELBOW - ARM) * (sleeve - 0.12)))
    field = union(0.1, common(0.1, body.ARMS, below), common(0.2, TRUNK, ball((0, 70.0, 1.0), (5.2, 5.6, 5.2))))
    joints = ("j_chest", "j_neck", "j_arm_*", "j_elbow_*", "j_hand_*")
    return piece(field, triangles, "skin", joints, (-27, 36, -7), (27, 72, 8), 0.45)


def neckline():
    """Below a wide collar."""
    field = common(0.2, TRUNK, ball((0, 70.0, 1.0), (5.6, 5.8, 5.6)))
    return piece(field, 60, "skin", ("j_chest", "j_neck"), (-8, 62, -7), (8, 72, 8), 0.45)


def trousers(colour="bottom", triangles=290):
    return plain(bottoms.trousers()[0], colour, triangles)


def shoes(colour="shoe", triangles=150):
    return plain(feet.shoes()[0], colour, triangles)


def shorts():
    """Wide ones, and the legs below them."""
    leg = both(rod(LEG - (0.4, 3, 0), KNEE - (0, 2, 0), 4.4, 5.6))
    seat = common(0.5, grown(TRUNK, 0.8), half((0, 1, 0), (0, 48, 0)))
    between = box((0, 22, 0), (0.5, 13, 12), 0.4)
    field = without(0.5, common(0.3, union(1.0, leg, seat), half((0, -1, 0), (0, 21.5, 0))), between)
    bare = common(0.2, body.LEGS, half((0, 1, 0), (0, 22.2, 0)), half((0, -1, 0), (0, 3.5, 0)))
    return [
        piece(field, 200, "bottom", LEGS, (-13, 20, -9), (13, 49, 9), 0.6, under=BODY),
        piece(bare, 110, "skin", LEGS, (-9, 2, -6), (9, 26, 6)),
    ]


def belt(height, colour="belt", out=0.9, triangles=90):
    around = common(
        0.2, grown(TRUNK, out), half((0, 1, 0), (0, height + 1.1, 0)), half((0, -1, 0), (0, height - 1.1, 0))
    )
    return piece(around, triangles, colour, CHEST, (-12, height - 3, -9), (12, height + 3, 9), 0.45)


def strap(colour, out=3.1, triangles=130):
    """From the left shoulder to the right hip."""
    line, way = array(-9.5, 47, 0), array(-0.8, 0.6, 0)
    around = common(0.2, grown(TRUNK, out), half(way, line + 0.9 * way), half(-way, line - 0.9 * way),
                    half((0, -1, 0), (0, 44, 0)))
    return piece(around, triangles, colour, CHEST, (-14, 42, -12), (12, 72, 12), 0.45, symmetric=False)


def apron(low, high, colour="apron", out=1.5, wide=7.2, triangles=150):
    """Before the belly and the legs."""
    front = tower(
        [
            (y, w + out, d + out, z)
            for y, w, d, z in ((low - 2, 9.5, 7.6, 0), (44, 8.3, 6.7, 0), (51, 7.0, 5.6, 0), (high + 2, 6.8, 5.5, 0.3))
        ]
    )
    cut = [
        half((0, -1, 0), (0, low, 0)),
        half((0, 1, 0), (0, high, 0)),
        half((0, 0, -1), (0, 0, 1.5)),
        both(half((1, 0.09, 0), (wide, 46, 0))),
    ]
    return piece(common(0.3, front, *cut), triangles, colour, flowing, (-12, low - 2, 0), (12, high + 2, 14), 0.55)


def bow(height, colour="accent"):
    field = union(
        0.2, both(rod((0.7, height, 5.0), (2.8, height, 4.6), 0.5, 1.3)), ball((0, height, 5.2), (0.8, 0.8, 0.7))
    )
    return piece(field, 60, colour, ("j_chest",), (-5, height - 3, 3), (5, height + 3, 9), 0.35)


def scarf(colour="accent", triangles=130):
    field = union(0.6, ring((0, 68.2, -0.4), 4.2, 1.9, (0, 1, 0.25)), rod((2.6, 66.5, 4.4), (3.6, 55, 6.6), 1.7, 1.5))
    return piece(field, triangles, colour, ("j_chest", "j_neck"), (-8, 51, -8), (8, 73, 10), 0.5, symmetric=False)


# ---- Heads


def style(field, triangles=640, low=(-17, 66, -20), high=(17, 108, 14)):
    """Painted with strands, as the girls' hair is."""
    field = without(0.8, field, hair.EYES)
    return piece(
        field, triangles, hair.paint_short, hang_hair, low, high, 0.5, cavity=0.4, symmetric=False, shadow=0.5,
        under=SKULL, even=2, large=2,
    )


def lock(way, end, thick):
    """From the crown down, so many degrees from the front; its tip turns in."""
    x, z = np.sin(np.radians(way)), np.cos(np.radians(way))
    rows = ((2.5, 93.8, 1.3), (6.2, 92.0, 0.9 * thick), (9.3, 88.2, thick), (10.3, 83.0, thick),
            (10.4, end + 4, thick), (9.4, end, 1.3))
    return strand([(r * x, y, r * z - 1.0, wide) for r, y, wide in rows], 0.8)


def short_hair(*locks, thick=1.5, nape=76.0, sides=None):
    """In locks that cover the ears; or above them from a height on, and thin towards neck and temples."""
    front = hair.fringe(-3.0, locks) if locks else ()
    if sides is None:
        falls = [lock(way, nape - 1.6 + i % 2, thick + 0.4) for i, way in enumerate(range(76, 300, 23))]
        return union(0.9, hair.cap(thick - 0.2, nape), *falls, *front)

    def cut(p):
        y, z = p[..., 1], p[..., 2]
        above = y - nape - (sides - nape) * smooth(z, -5, -1)
        return SKULL(p) - (thick + 0.5) * smooth(above, -1, 7) + 0.5

    return union(0.7, without(1.0, cut, hair.FACE, hair.THROAT), *front)


def twisted(x, y, z, wide, high, turns=2.0, thick=2.6):
    """Hair wound upwards on top of the head."""
    parts = np.linspace(0, 1, int(9 * turns))
    ways, radii = 2 * np.pi * turns * parts, wide * (1 - 0.75 * parts)
    winds = zip(x + radii * np.sin(ways), y + high * parts, z + radii * np.cos(ways), thick * (1 - 0.3 * parts))
    return union(0.5, rod((x, y, z), (x, y + high, z), wide, 0.25 * wide), strand(list(winds), 0.4))


def wreath():
    """What a bald head has left: from ear to ear, thin towards all edges."""

    def field(p):
        y, z = p[..., 1], p[..., 2]
        inside = np.minimum(np.minimum(y - 76 - 7.5 * smooth(z, -5, -1), 89 - 0.3 * z - y), 1.5 - z - 0.3 * (y - 84))
        return SKULL(p) - 2.9 * smooth(inside, -1, 5) + 0.5

    return field


def bald():
    """The face ends above the ears; this goes on."""
    top = common(0.2, grown(SKULL, 0.12), half((0, 0, 1), (0, 0, 5)), half((0, -1, 0), (0, 83, 0)))
    return on_head(top, "skin", 160, light=SKULL)


def under_hat(field):
    """Flat above."""
    return common(0.5, field, union(1.0, grown(SKULL, 1.2), half((0, 1, -0.1), (0, 86.4, 0))))


def moustache(wide=4.6, thick=1.2):
    """Its tips look up."""
    y, z = 77.7, 10.8
    shape = strand([(0.7, y, z, thick), (wide * 0.55, y - 0.9, z - 0.6, thick * 0.9), (wide, y - 0.2, z - 2.2, 0.3)],
                   0.6)
    return on_head(both(shape), "hair", 110, (-9, 73, 4), (9, 81, 14), 0.35)


def hang_beard(points):
    """It goes with the skin below, or the lower lip would sink behind it in speech."""
    aside, up = seen_at(points)
    sectors = np.degrees(np.arctan2(aside, -up)) % 360 * SECTORS / 360
    return [joints_at(away, sector, True) for away, sector in zip(np.hypot(aside, up), sectors)]


def beard(length=3.0, thick=1.0, triangles=260):
    """From ear to ear, thin towards the cheeks; before the chin it hangs in locks."""

    def cheeks(p):
        y, z = p[..., 1], p[..., 2]
        inside = np.minimum(78.4 + 5 * smooth(-z, -7, -2) - y, z - 1)
        return SKULL(p) - (thick + 0.5) * smooth(inside, -0.5, 2.5) + 0.5

    ends = ((x, 72.4 - length + 0.22 * x * x) for x in (-4.2, -2.1, 0, 2.1, 4.2))
    locks = (strand([(1.5 * x, 75, 7.0, 1.6), (x, 72.6, 7.6 + thick, 1.8), (0.6 * x, end, 7.4 + thick, 0.4)], 0.5)
             for x, end in ends)
    field = without(0.5, union(0.5, cheeks, *locks), ball((0, 77.4, 12.5), (5.6, 4.4, 7)))
    return on_head(field, "hair", triangles, (-14, 58, 0), (14, 86, 16), 0.45, hang_beard, under=SKULL)


def nose(size=1.0, long=1.0):
    return on_head(
        ball((0, 79.6, 10.0), (1.5 * size, 1.35 * size * long, 1.9 * size)), "skin", 90, (-4, 75, 5), (4, 84, 15), 0.3
    )


def ears():
    shell = without(0.6, ball((10.9, 80.5, 0.8), (1.4, 2.8, 2.1)), ball((12.7, 80.7, 1.4), (1.2, 1.7, 1.1)))
    return on_head(both(shell), "skin", 150, (-13, 76, -4), (13, 85, 4), 0.35)


def glasses(radius=3.4, thick=0.42, colour="frame", ears=10.9):
    """Their arms reach the ears, or go into the hair over them."""
    surfaces = []
    for x in (1, -1):
        surfaces += [
            hoop((4.4 * x, 83.2, 11.2), radius, thick, (0.25 * x, 0, 1)),
            cord([((4.2 + radius) * x, 83.8, 10.2), ((ears - 1.1) * x, 83.6, 6), (ears * x, 83, 0)], thick),
        ]
    return made(colour, *surfaces, cord([(-1.3, 83.6, 12.0), (0, 84, 12.3), (1.3, 83.6, 12.0)], thick))


def hat(brim, height, wide=10.6, tilt=0.08, colour="hat", ribbon="accent"):
    """Its brim rises at the sides; a ribbon lies round the crown. Below a height of 7 hair comes through."""

    def shape(x, y, z):
        return x, y - tilt * z + (x * x - z * z) / 300 * smooth(np.hypot(x, z), 11, 22), z

    top, side = 90 + height, lambda y: 11.9 + (wide - 11.9) * (y - 89.6) / height
    crown = [(0.01, top - 1.2), (wide * 0.7, top - 0.6), (wide - 0.8, top), (wide, top - 0.9), (side(90), 90)]
    rim = [(side(90), 90), (brim * 0.75 + 3, 89.9), (brim, 89.4), (brim, 88.8), (brim, 88.8), (11, 88.9)]
    sash = [(side(93) + 0.1, 93), (side(92.8) + 0.5, 92.8), (side(90.4) + 0.5, 90.4), (side(90) + 0.3, 90)]
    return [made(colour, spun(crown + rim, shape)), made(ribbon, spun(sash, shape))]


def beret():
    shape = lambda x, y, z: (x + 0.35 * (y - 89), y - 0.1 * x - 0.06 * z, z)
    stalk = cord([(3.6, 97.6, -1), (3.4, 99, -1), (2.8, 101, -1)], 0.6, (0, 0, 1))
    felt = [(0.01, 98.4), (5, 98.2), (10, 97), (13.6, 94.6), (14.2, 92.9), (13, 91),
            (11.8, 90.3), (11.8, 90.3), (11.9, 88)]
    return made("hat", spun(felt, shape), stalk)


def band(height, colour="accent", out=2.2, wide=1.3, sectors=24):
    """Lies round the head, so far from the skull."""
    rows, far = ((1.0, -0.8), (0.7, 0), (-0.7, 0), (-1.0, -0.8)), np.linspace(6, 20, 141)[:, None]
    points = []
    for up, more in rows:
        for a in np.arange(sectors) * 2 * np.pi / sectors:
            ray = array(0, height + wide * up, -0.9) + far * (np.sin(a), 0, np.cos(a))
            points.append(ray[np.argmax(SKULL(ray) > out + more)])
    return made(colour, (np.array(points), strips(len(rows), sectors, closed=True)[:, ::-1]))


def cap(visor, colour="hat"):
    """Its visor looks ahead (1) or back (-1)."""
    dome = common(0.5, grown(SKULL, 2.4), half((0, -1, 0.12 * visor), (0, 87.4, 0)))
    low, high = half((0, -1, 0.12), (0, 88.0, 9)), half((0, 1, -0.12), (0, 89.2, 9))
    shade = common(0.3, ball((0, 88, 8.4), (10.2, 9, 10.4)), low, high, half((0, 0, -1), (0, 0, 4)))
    shape = union(0.3, dome, lambda p: shade(p * (1, 1, visor)))
    return on_head(shape, colour, 380, (-15, 84, -22), (15, 100, 22), 0.45, SLIPS)


def woolly(hat="hat", muff="muff", out=2.6):
    """With a rim and a bobble."""
    dome = common(0.6, grown(SKULL, out), half((0, -1, 0.1), (0, 87.2, 0)))
    bobble = ball((0, 97.6 + out, -1.6), (3.6, 3.4, 3.6))
    return [on_head(dome, hat, 220), band(88.4, "white", out + 0.9, 2.4), on_head(bobble, muff, 110)]
