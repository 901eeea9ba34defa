"""What people of the city wear, carry and have on their heads, beside the girls' own pieces. Each part may only have
one painted piece; all others have one colour.
"""
import numpy as np

from fields import array, ball, both, common, grown, half, rod, tower, union, without
from Girls import body, bottoms, feet, hair
from Girls.body import ARM, BODY, ELBOW, HAND, KNEE, LEG, TRUNK, WAY, piece
from Girls.head import SKULL
from poses import axes
from skeleton import hang, hang_hair, hang_skirt
from solids import disc, ring

HEAD, CHEST, LEGS = ("j_head",), ("j_root", "j_spine", "j_chest"), ("j_root", "j_leg_*", "j_knee_*")
SLEEVES = ("j_root", "j_spine", "j_chest", "j_arm_*", "j_elbow_*")


def plain(of, colour, triangles):
    """A girl's piece in one colour and with fewer triangles."""
    return of | {"colour": colour, "triangles": triangles}


def on_head(field, colour, triangles, low=(-24, 70, -24), high=(24, 118, 24), step=0.6, **more):
    return piece(field, triangles, colour, HEAD, low, high, step, **more)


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
    return piece(
        in_hand(side, fingers, thumb)(field),
        triangles,
        colour,
        (f"j_hand_{side}",),
        low,
        high,
        step,
        symmetric=False,
        **more,
    )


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
        (66, 6.5 + shoulders, 4.6),
        (69, 4.5 + shoulders / 2, 3.9),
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
    return piece(field, triangles, colour, flowing, (-26, hem - 2, -16), (26, 72, 16), 0.55, under=BODY)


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
    field = common(0.3, union(1.0, leg, seat), half((0, -1, 0), (0, 21.5, 0)))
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


def style(field, triangles=380, low=(-17, 66, -20), high=(17, 108, 14)):
    """Painted with strands, as the girls' hair is."""
    field = without(0.8, field, hair.EYES)
    return piece(
        field,
        triangles,
        hair.paint,
        hang_hair,
        low,
        high,
        0.55,
        cavity=0.3,
        symmetric=False,
        shadow=0.5,
        under=SKULL,
        even=3,
    )


def short_hair(*locks, thick=1.5, nape=76.0, sides=60.0):
    """The sides end above the ears, or cover them."""
    field = union(1.2, hair.cap(thick, nape), *(hair.fringe(-3.0, locks) if locks else ()))
    return common(0.6, field, union(0.5, half((0, -1, 0), (0, sides, 0)), half((0, 0, 1), (0, 0, -2.5))))


def under_hat(field):
    """Flat above."""
    return common(0.5, field, union(0.5, grown(SKULL, 1.2), half((0, 1, -0.25), (0, 84.2, 0))))


def moustache(wide=4.6, thick=1.2):
    y, z = 77.6, 10.6
    return on_head(
        both(rod((0.6, y, z), (wide, y - 0.9, z - 1.4), thick, 0.45)), "hair", 50, (-8, 73, 4), (8, 81, 14), 0.35
    )


def beard(length=3.0, thick=1.0, triangles=130):
    chin = union(1.5, grown(SKULL, thick), ball((0, 73.5 - length, 6.0), (5.0, length + 2.5, 4.4)))
    field = common(0.8, chin, half((0, 1, -0.12), (0, 78.4, 9)), half((0, 0, -1), (0, 0, -1)))
    field = without(0.5, field, ball((0, 77.4, 12.5), (5.6, 4.4, 7)))
    return on_head(field, "hair", triangles, (-14, 60, -3), (14, 82, 16), 0.5, under=SKULL)


def nose(size=1.0, long=1.0):
    return on_head(
        ball((0, 79.6, 10.0), (1.5 * size, 1.35 * size * long, 1.9 * size)), "skin", 40, (-4, 75, 5), (4, 84, 15), 0.35
    )


def ears():
    return on_head(both(ball((10.9, 80.5, 0.8), (1.4, 2.7, 2.0))), "skin", 50, (-13, 76, -4), (13, 85, 4), 0.45)


def glasses(radius=3.4, thick=0.42, colour="frame"):
    rims = both(
        union(
            0.2,
            ring((4.4, 83.2, 11.2), radius, thick, (0.25, 0, 1)),
            rod((4.4 + radius, 83.8, 10.2), (10.6, 83, 0), thick),
        )
    )
    return on_head(
        union(0.2, rims, rod((-1.3, 83.6, 12.0), (1.3, 83.6, 12.0), thick)),
        colour,
        240,
        (-13, 77, -2),
        (13, 90, 15),
        0.35,
    )


def hat(brim, height, wide=10.6, tilt=0.08, colour="hat", triangles=190):
    """A brim and a crown."""
    crown = common(
        1.0,
        tower(
            [(84, 12.0, 12.0, -0.5), (90, 11.6, 11.6, -1), (90 + height, wide, wide, -1), (94 + height, wide, wide, -1)]
        ),
        half((0, 1, 0), (0, 90 + height, 0)),
        half((0, -1, 0), (0, 88.6, 0)),
    )
    return on_head(
        union(0.8, crown, disc((0, 89.6, -0.6), brim, 0.55, (0, 1, tilt))),
        colour,
        triangles,
        (-brim - 2, 84, -brim - 3),
        (brim + 2, 94 + height, brim + 2),
        0.7,
    )


def band(height, colour="accent", out=0.5, thick=1.3, triangles=60):
    return on_head(
        ring((0, height, -0.9), 11.4 + out, thick, (0, 1, 0)),
        colour,
        triangles,
        (-15, height - 3, -16),
        (15, height + 3, 14),
        0.6,
    )


def cap(visor, colour="hat"):
    """Its visor looks ahead (1) or back (-1)."""
    dome = common(0.5, grown(SKULL, 2.4), half((0, -1, 0.12 * visor), (0, 87.6, 0)))
    shade = common(0.3, ball((0, 87.4, 10.5 * visor), (8.6, 1.5, 8.4)), half((0, -1, 0), (0, 86.6, 0)))
    return on_head(union(0.5, dome, shade), colour, 200, (-15, 84, -22), (15, 100, 22), 0.6)


def woolly(hat="hat", muff="muff", out=2.6):
    """With a rim and a bobble."""
    dome = common(0.6, grown(SKULL, out), half((0, -1, 0.1), (0, 87.2, 0)))
    bobble = ball((0, 97.6 + out, -1.6), (3.6, 3.4, 3.6))
    return [on_head(dome, hat, 150), band(88.6, "white", out - 1.6, 1.7), on_head(bobble, muff, 60)]
