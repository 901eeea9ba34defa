"""The people of the city: how each looks, is built, dresses and carries themselves.

"size" tells that of all and that of the legs; "shape" is for shaped in make.py, "manner" for movements in moves.py.
Places of hands are those of the upright figure.
"""
import numpy as np

from fields import ball, both, common, half, rod, strand, union
from Girls import body
from Girls.body import piece
from Girls.moves import COUNTING, ON_HEART, ON_HIP, OPEN, OVER_THERE, SO_BIG
from Girls.tempers import THROWS_HAIR, UP as HANDS_UP
from People import parts
from People.gags import BEHIND_HEAD
from People.moves import HELLO, RIDER_STANCE, in_sleep, on_wheels, riding, strumming
from People.parts import coat, hands, on_head, shoes, short_hair, style, thing, trousers
from poses import face, feet, hang, reach
from skeleton import JOINTS
from solids import box, disc, ring

WRINKLES = """<g fill="none" stroke="#9a5a50" stroke-opacity=".35" stroke-width="1.2" stroke-linecap="round">
    <path d="M-20 11 Q-17 17 -19 22 M20 11 Q17 17 19 22 M-41 -16 l5 2 M-41 -11 l5 0 M41 -16 l-5 2 M41 -11 l-5 0"/>
    </g>"""
STRAIGHT = dict(fingers=(0, -1, 0), thumb=(0, 0, 1))  # the hand of an arm that hangs down
UP = dict(fingers=(0, 0, 1), thumb=(0, 1, 0))  # as round a stick
# Greetings: at the brim and off it, and a kiss that flies.
SALUTES = [reach((8.5, 88, 10), (1, 0, -0.2), (-0.7, 0.4, 0.1), (0, -0.4, 0.9), on="head"),
           reach((18, 84, 15), (1, -0.1, 0), (-0.1, 0.9, 0.4), (-0.3, -0.4, 0.9))]
KISSES = [reach((2.4, 68.5, 13.5), (1, -0.7, 0), (-0.5, 0.85, -0.1), (0.8, 0.4, -0.3), on="head"),
          reach((17, 70, 18), (1, -0.6, 0), (0.3, 0.5, 0.8), (-0.4, 0.8, 0))]


def stripes(colour, other, width=1.5):
    return lambda p, looks: np.where((np.sin(p[..., 1] * width) > 0)[..., None], looks[colour], looks[other])


def front(colour, *areas):
    """A garment with areas of other colours on its front: (colour, test of x and y)."""

    def paint(p, looks):
        x, y, z = np.moveaxis(p, -1, 0)
        result = np.broadcast_to(looks[colour], p.shape)
        for other, test in areas:
            result = np.where(((z > 0) & test(x, y))[..., None], looks[other], result)
        return result

    return paint


def zero(x, y):
    x, y = np.abs(x), np.abs(y - 57)
    return (y < 4) & (np.abs(x - 2.4) < 0.9) | (x < 2.4) & (np.abs(y - 3.3) < 0.8)


def knitted(x, y):
    return (np.abs(x) < 1.0) | (np.hypot(np.abs(x) - 2.4, (y % 5.5) - 2.7) < 0.7)


def lapels(x, y):
    return np.abs(x) < 0.42 * (y - 57.5)


def buttons(x, y):
    return (np.abs(x) < 0.7) & (np.abs(np.abs(y - 52) - 2) < 0.7)


def two_lines(x, y):
    return np.abs(np.abs(x - 0.25 * (y - 45)) - 2) < 0.9


def tie(x, y):
    return (np.abs(x) < 1.3 - 0.25 * (y > 65)) & (y > 52)


def badge(x, y):
    return np.hypot(x - 4.4, y - 61) < 1.2


GROCER = dict(
    size=(1.08, 0.92),
    looks="""skin #f2b594, blush #ee7a6a, lips #c8786a, hair #8a5a3a, shine #b98458, iris #5a7a3a, top #8fd0c0,
        accent #e8483c, apron #3f7f58, bottom #7a5a48, shoe #5a3a30""",
    shape=(((30, 1.12, 0), (44, 1.5, 1.5), (52, 1.75, 3.2), (60, 1.45, 1.4), (67, 1.25, 0)), 0.98, 1.12, 0.97, 0.78),
    lashes=False,
    hair=[
        style(parts.wreath(), 460), parts.bald(),
        parts.moustache(6.4, 1.6), parts.ears(), parts.nose(1.5),
    ],
    clothes=[
        coat(43.5, stripes("top", "white"), 330, sleeve=0.75, wide=3.4), parts.bare_arms(), parts.apron(27, 61),
        parts.belt(50, "apron", 2.5), parts.bow(66.4), trousers(), shoes(),
    ],
    manner=dict(
        gags=("hushes",),
        stance=dict(
            chest=(-4, 0, 0), arm_l=hang(4, 22, 30, 30), arm_r=hang(4, 22, 30, 30), face=face(0.05, 0.4, 0, 0.4),
        ),
        gesture=[
            dict(
                at=0.3, arm_l=reach((4, 52, 17), (1, -0.5, 0), (-1, 0, 0.2), (0, 1, 0)),
                arm_r=reach((4, 54, 17), (1, -0.5, 0), (-1, 0, 0.2), (0, 1, 0)), look=(6, 0, 4),
            ),
            dict(
                at=0.6, arm_l=reach((5, 56, 17), (1, -0.5, 0), (-1, 0, 0.2), (0, 1, 0)),
                arm_r=reach((5, 50, 17), (1, -0.5, 0), (-1, 0, 0.2), (0, 1, 0)), chest=(-9, 0, 0), look=(-6, 0, -4),
            ),
        ],
        cheers=dict.fromkeys(("arm_l", "arm_r"), reach((5, 52, 17), (1, -0.5, 0), (-1, 0, 0.2), (0, 1, 0))),
        talks=[dict(arm_l=OPEN, arm_r=OPEN, look=(-2, 8, 4)), dict(arm_r=OPEN, look=(4, -8, -4))],
        reach=9.5, sway=2.6, swing=20, lean=-2,
    ),
)

# It hangs from his fingers, with the wheels outside.
BOARD = union(
    0.4, box((0.4, -8.0, 0), (0.7, 4.2, 13.0), 0.6),
    *(box((0.4, -8.0, 13.0 * s), (0.7, 3.4, 3.0), 0.6) for s in (-1, 1)),
)
WHEELS = union(0.1, *(ball((2.5, -8.0 + 2.6 * a, 8.6 * b), (1.5, 1.7, 1.7)) for a in (-1, 1) for b in (-1, 1)))
SKATER = dict(
    size=(1.0, 0.97),
    looks="""skin #d99a70, blush #d8685a, lips #b8685c, hair #3a2a28, shine #6a4c48, iris #4a8a5a, top #ffd23a,
        accent #3a3a6a, bottom #4a6a9a, shoe #f05a4a, hat #e8413c, board #3ac0b0, wheel #fff2dc""",
    shape=(((46, 1.1, 0), (60, 1.08, 0)), 1.06, 0.96, 1.0, 0.95), lashes=False,
    hair=[
        style(
            parts.under_hat(
                short_hair((-8.4, 82.4, 2.0), (-2.4, 84.4, 2.1), (3.6, 83.2, 2.1), (9.0, 82.0, 1.9), nape=72),
            ),
            420, low=(-17, 66, -16),
        ),
        parts.cap(-1),
    ],
    clothes=[
        coat(38, front("top", ("accent", zero)), 330, loose=1.7, sleeve=0.98, wide=4.0, neck=5.4),
        *parts.shorts(), parts.bare_arms(0.98), shoes(triangles=160),
        thing(BOARD, "board", 120, "l", **STRAIGHT, reach=19), thing(WHEELS, "wheel", 110, "l", **STRAIGHT, reach=19),
    ],
    manner=dict(
        gags=("falls",),
        stance=dict(
            **feet((4.2, 0, 14), (7.0, 2.0, 24)), hips=(1.8, -0.6, 0), pelvis=(0, 4, 3.5), spine=(4, -2, -3),
            head=(-4, -3, 5), arm_l=hang(0, 24, 22, 6), arm_r=hang(2, 12, 20), face=face(0.12, 0.3, 0, 0.4),
        ),
        gesture=[
            dict(
                at=0.3, arm_r=reach((11, 88, 4), (1, 0, -0.3), (-0.8, 0.3, -0.3), (0, 0, -1), on="head"),
                look=(4, -10, 6),
            ),
            dict(at=0.6, look=(-4, 28, -4)),
        ],
        asks=dict(arm_r=BEHIND_HEAD), cheers=dict(arm_r=HANDS_UP),
        talks=[
            dict(arm_r=reach((18, 66, 6), (0.8, -1, -0.3), (0.5, 0.8, 0.2), (-0.6, 0.6, 0.4)), look=(2, -6, 8)),
            # Nearer to him it would point at who looks.
            dict(
                arm_r=reach((25, 63, 1), (0.7, -0.9, -0.4), (0.9, 0.3, 0.1), (0.2, 0.5, 0.9)),
                arm_l=reach((16, 62, 10), (0.6, -0.8, -0.6), (0, -1, 0), (-1, 0, 0)), look=(-4, 8, -6),  # its wheels
            ),
        ],
        arms=("arm_l",), reach=12, sway=2.4, swing=32, lean=3, stoop=6,
        others={"seg_ride": (riding, 110, True)},
    ),
)
# In a race he stands on his board: it goes with his left foot.
DECK = JOINTS["j_ankle_l"].place[0] - RIDER_STANCE
UNDER_FOOT = dict(joints=("j_ankle_l",), low=(DECK - 19, -6, -7), high=(DECK + 19, 4, 9), symmetric=False)
SKATER["riding"] = SKATER["clothes"][:-2] + [
    piece(
        union(0.4, box((DECK, -0.9, 1), (14.0, 0.7, 4.4), 0.6),
              *(box((DECK + 15.5 * s, 0, 1), (2.6, 0.7, 3.6), 0.6) for s in (-1, 1))),
        120, "board", **UNDER_FOOT,
    ),
    piece(union(0.1, *(ball((DECK + 9.5 * a, -3, 1 + 3.2 * b), (1.7, 1.7, 1.5)) for a in (-1, 1) for b in (-1, 1))),
          110, "wheel", **UNDER_FOOT),
]

STICK = union(
    0.3, rod((0, 3.0, 2.2), (0, -40.5, 2.2), 0.75),
    strand([(0, 3, 2.2, 0.9), (0, 5.6, 0.8, 0.9), (0, 5.6, -2.0, 0.9), (0, 3.8, -3.2, 0.8)], 0.3),
)
BAG = union(0.4, box((0, -9.0, 0), (1.9, 3.9, 5.0), 1.5), ring((0, -4.5, 0), 3.4, 0.5, (1, 0, 0)))
GRANNY = dict(
    size=(0.96, 1.0),
    looks="""skin #f6cdb4, blush #f0909a, lips #d0707c, hair #dcd6e2, shine #ffffff, iris #6a8ac0, top #b88ad0,
        accent #fff0d8, bottom #6a5a8e, shoe #5a3a48, frame #a8507a, stick #8a5a38, bag #d0606a""",
    shape=(((20, 1.1, 0), (44, 1.28, 0.8), (54, 1.3, 1.6), (62, 1.18, 1.0), (67, 1.0, -0.6)), 1.04, 1.08, 0.92, 0.82),
    face=WRINKLES,
    hair=[
        style(
            union(
                0.5, short_hair((-7.6, 87.0, 2.2), (7.6, 87.0, 2.2), thick=2.0, nape=74),
                parts.twisted(0, 95.5, -3.0, 3.6, 5.6),
            ),
        ),
        parts.glasses(3.5, ears=9.4), parts.nose(1.15),
    ],
    clothes=[
        coat(40, front("top", ("accent", knitted)), 300, loose=1.5, sleeve=2.0, wide=3.1, neck=4.4),
        coat(13, "bottom", 150, loose=0.2, flare=1.1, sleeve=0.1, wide=0.5, high=50) | dict(under=None),
        parts.neckline(), hands(130), parts.plain(body.bare_legs(), "accent", 70), shoes(triangles=130),
        thing(STICK, "stick", 110, "r", **UP, reach=44), thing(BAG, "bag", 130, "l", **STRAIGHT, reach=15),
    ],
    manner=dict(
        gags=("shows_size",),
        stance=dict(
            hips=(-0.8, -1.6, 0), head=(-3, 0, 3), arm_l=hang(12, 14, 62, 20),
            arm_r=reach((15.5, 40.5, 8), (1, -0.3, -0.8), (0, 0, 1), (0, 1, 0), on="hips"),
            face=face(0.14, 0.4, 4, 0.5),
        ),
        gesture=[dict(at=0.3, look=(-2, 26, 6)), dict(at=0.65, look=(6, -18, -8))],
        cheers=dict(arm_r=reach((19, 58, 14), (1, -0.6, -0.3), (0.3, 0.5, 0.8), (0, 0.8, -0.5), on="ground")),
        talks=[
            dict(arm_l=OPEN, look=(-2, 6, 8)),
            dict(arm_l=reach((2, 57, 15), (1, -0.6, 0), (-0.6, 0, 0.8), (0, 1, 0)), look=(5, -6, -6)),
            dict(
                arm_r=reach((18, 53, 15), (1, -0.6, -0.3), (0.3, 0.5, 0.8), (0, 0.8, -0.5), on="ground"),
                look=(-3, -4, 8),
            ),
        ],
        arms=("arm_r", "arm_l"), bag="arm_l", stick=True, stoop=38, pace=84, reach=6.6, ground=0.66, lift=1.6, kick=4,
        toe=26, heel=8, sway=1.8, swing=6, elbow=30, turn=8,
    ),
)
CAMERA = box((4.6, 0.6, 2.5), (5.4, 3.0, 2.2), 0.7)
PLATE = union(0.3, box((4.6, 3.9, 2.5), (5.3, 0.7, 2.1), 0.4), box((4.6, 5.2, 2.5), (1.9, 1.1, 1.7), 0.4),
              rod((8.2, 4, 2.5), (8.2, 5.4, 2.5), 0.9))
LENS = common(0.2, rod((4.6, 0.6, 3), (4.6, 0.6, 12), 2.5, 2.5), half((0, 0, 1), (0, 0, 9.0)))
RIM = union(0.1, ring((4.6, 0.6, 9.0), 2.4, 0.5, (0, 0, 1)), ring((4.6, 0.6, 5.4), 2.7, 0.4, (0, 0, 1)))
GLASS = ball((4.6, 0.6, 8.8), (2.1, 2.1, 0.7))
HOLD = dict(fingers=(-0.4, 0.3, 0.9), thumb=(-0.9, 0.2, -0.4))
AT_CAMERA = dict(
    arm_r=reach((6.4, 54.5, 9.5), (1, -0.5, -0.2), (-0.4, 0.3, 0.9), (-0.9, 0.2, -0.4)),
    arm_l=reach((3.0, 51.0, 14.5), (1, -0.7, 0), (-0.7, 0.3, 0.5), (-0.2, 0.3, -0.9)),
)
SHOOTS = dict(
    arm_r=reach((9.4, 81.5, 10.5), (1, -0.8, -0.2), (-0.4, 0.3, 0.9), (-0.9, 0.2, -0.4)),
    arm_l=reach((1.0, 77.0, 17), (0.8, -1, 0), (-0.7, 0.3, 0.5), (-0.2, 0.3, -0.9)), face=face(0, 0.2, wink=0.9),
)
PHOTOGRAPHER = dict(
    size=(1.18, 1.06),
    looks="""skin #6e4630, blush #a84a40, lips #8a4a44, hair #241c26, shine #5a4a60, iris #5a3a20, top #fff4e4,
        accent #3a5a9a, bottom #8a7a5a, shoe #4a3a34, hat #c83a48, vest #b09a5c, camera #4a4456, lens #2e2a38,
        plate #d8dce8, rim #f0c050, glass #7ac8f0, bag #8a5a38""",
    shape=(((46, 0.94, 0), (56, 0.94, 0), (64, 1.12, 0)), 0.94, 0.94, 1.07, 0.85),
    lashes=False,
    hair=[
        style(parts.under_hat(short_hair(thick=1.2, nape=76, sides=84)), 380, low=(-17, 66, -16)),
        parts.ears(),
        parts.beret(), parts.beard(-1.2, 0.6), parts.nose(1.2),
    ],
    clothes=[
        coat(43, stripes("top", "accent", 1.9), 260, sleeve=2.0, wide=2.7),
        coat(42, "vest", 230, loose=1.3, sleeve=0.1, wide=3.7, neck=7.4),
        parts.neckline(), hands(140), trousers(triangles=250), shoes(triangles=130),
        *(
            thing(field, colour, triangles, "r", **HOLD, reach=17, step=0.35)
            for field, colour, triangles in ((CAMERA, "camera", 70), (PLATE, "plate", 110), (LENS, "lens", 60),
                                             (RIM, "rim", 150), (GLASS, "glass", 40))
        ),
        parts.strap("bag"),
        piece(box((-10.4, 42, 0), (2.0, 4.4, 5.4), 1.2), 80, "bag", ("j_root",), (-17, 34, -12),
              (-6, 52, 10), 0.6, symmetric=False),
    ],
    manner=dict(
        gags=("hushes",),
        stance=dict(spine=(2, 0, 0), head=(4, 0, 0), **AT_CAMERA, face=face(0, 0.4, 0, 0.3)),
        gesture=[
            SHOOTS | dict(at=0.25, look=(2, 6, 0), hips=(0, -4, 1)),
            SHOOTS | dict(at=0.5, look=(-2, -10, 4), hips=(0, -6, 1)),
        ],
        asks=dict(arm_l=COUNTING), cheers=dict(arm_l=HELLO[0]),
        talks=[
            dict(arm_l=OPEN, look=(8, 8, 4)),
            dict(arm_l=reach((9, 66, 12), (1, -0.7, 0), (0.2, 0.8, 0.5), (-0.5, 0.8, 0)), look=(10, -6, -6)),
        ],
        arms=("arm_r", "arm_l"), reach=12.5, pace=64, stoop=6, sway=0.8, turn=9,
    ),
)

TRAY = dict(fingers=(0.3, 0, 1), thumb=(1, 0, -0.3))
ON_TRAY = reach((15.5, 69, 8), (0.6, -1, 0.1), (0.3, 0, 1), (1, 0, -0.3))
HOST = dict(
    size=(1.1, 1.0),
    looks="""skin #a8683f, blush #d0604a, lips #c0384a, hair #3a2026, shine #7a4a50, iris #6a4420, top #fff4e6,
        accent #ffb43a, bottom #3c5468, shoe #a83a48, hat #f0663a, apron #c8384e, tray #dfe4ee, cup #fffaf2,
        cake #f2a24a""",
    shape=(((30, 1.12, 0), (44, 1.34, 0), (54, 1.14, 0.6), (61, 1.26, 1.6), (67, 1.05, 0)), 1.0, 1.05, 0.98, 0.95),
    hair=[
        style(
            union(
                0.5, parts.under_hat(short_hair(thick=1.3, nape=75)),
                union(
                    0.8,
                    *(
                        ball(
                            (4.6 * np.cos(a), 99.0 + 1.6 * np.sin(3 * a), -2 + 4.6 * np.sin(a)),
                            (4.2,) * 3,
                        ) for a in np.arange(6) * np.pi / 3
                    ),
                    ball((0, 101, -2), (5, 5, 5)),
                ),
            ),
            560,
        ),
        on_head(
            union(
                0.8,
                common(
                    0.5, parts.grown(parts.SKULL, 2.6), half((0, -1, 0.35), (0, 88.2, 0)),
                    half((0, 1, 0), (0, 99.5, 0)),
                ),
                both(ball((2.6, 94.4, 8.2), (3.2, 2.2, 2.0))),
            ),
            "hat", 360,
        ),
        parts.made("accent", *(parts.hoop((11.2 * x, 74.4, 0.6), 2.3, 0.5, (0.4 * x, 0, 1)) for x in (1, -1))),
    ],
    clothes=[
        coat(43, "top", 250, sleeve=0.98, wide=3.4, neck=5.2), parts.bare_arms(0.98),
        parts.apron(16, 53, wide=8.6, triangles=130), parts.belt(50.5, "accent", 1.6, 70), trousers(triangles=240),
        shoes(triangles=120),
        thing(disc((0.5, 1.8, 3), 9.5, 0.6), "tray", 70, "l", **TRAY, reach=18),
        thing(
            union(0.2, rod((3.5, 3, 1), (3.5, 6.2, 1), 1.7, 2.3), ring((6.2, 4.8, 1), 1.0, 0.4)),
            "cup", 70, "l", **TRAY, reach=12,
        ),
        thing(ball((-3, 3.4, 5), (2.6, 1.9, 2.6)), "cake", 30, "l", **TRAY, reach=12),
    ],
    manner=dict(
        stance=dict(
            **feet((4.0, 0, 10), (5.6, 1.4, 20)), hips=(2.0, -0.4, 0), pelvis=(0, 4, 4.5), spine=(0, -2, -4),
            chest=(-2, -2, -2), head=(-2, 0, 4), arm_l=ON_TRAY, arm_r=ON_HIP, face=face(0.08, 0.5, 0, 0.6),
        ),
        gesture=[dict(at=0.35, arm_r=OPEN, look=(4, -14, -6)), dict(at=0.65, look=(-4, 16, 8))],
        asks=dict(arm_r=ON_HEART), cheers=dict(arm_r=OVER_THERE),
        talks=[
            dict(arm_r=OPEN, look=(-2, -6, 6)),
            dict(arm_r=reach((2, 60, 10), (1, -0.7, 0), (-0.8, 0.4, -0.3), (0, 0.8, 0.5)), look=(2, 6, -6)),
        ],
        arms=("arm_l",), reach=10.5, sway=2.4,
    ),
)

RIVAL = dict(
    size=(1.17, 1.08),
    looks="""skin #f3d8c8, blush #e8a0a0, lips #a8203c, hair #26222e, shine #6a6a8a, iris #7a8aa0, top #3a3f5c,
        accent #e8e4ee, bottom #2e3148, shoe #a8203c, folder #a8203c""",
    shape=(((46, 0.92, 0), (54, 0.84, 0), (60, 1.0, 0), (65, 1.12, 0)), 0.9, 0.86, 1.08, 0.86),
    hair=[
        style(
            common(
                0.5, short_hair((-8.6, 84.6, 2.2), (2.0, 86.4, 2.4), (8.6, 82.4, 2.4), thick=2.2, nape=69),
                half((0, -1, -0.32), (0, 73.6, 0)),
            ),
            low=(-18, 66, -16),
        ),
    ],
    clothes=[
        coat(
            39.5, front("top", ("accent", lapels), ("shoe", buttons)), 330, loose=0.2, flare=1.6, sleeve=2.0,
            wide=2.9, neck=4.0, shoulders=2.6,
        ),
        hands(140), trousers(triangles=250), shoes(triangles=130),
        piece(
            both(rod((4.1, 2.6, -2.8), (4.1, 0.5, -3.0), 0.9, 0.5)), 40, "shoe", ("j_ankle_*",), (-6, -1, -5),
            (6, 5, 0), 0.35,
        ),
        thing(box((0.4, -6.5, 0), (0.7, 6.0, 8.0), 0.4), "folder", 40, "l", **STRAIGHT, reach=17),
    ],
    manner=dict(
        gags=("weeps", "models", "obeys"),
        stance=dict(
            **feet((3.4, 0, 8), (6.2, 1.6, 22)), hips=(1.8, 0, 0), pelvis=(0, 6, 3.4), spine=(-2, -3, -3),
            chest=(-5, -3, -2), head=(-6, 2, -3), arm_l=hang(6, 20, 34, 30), arm_r=ON_HIP,
            face=face(0.3, -0.6, -20, -1.0),
        ),
        gesture=[
            dict(
                at=0.3, arm_r=reach((1, 58, 12), (1, -0.6, 0), (-0.9, 0.1, 0.2), (0, 1, 0)),
                arm_l=reach((2, 54, 12), (1, -0.6, 0), (-0.9, 0.1, 0.2), (0, 1, 0)), look=(-6, 10, 0),
            ),
            dict(at=0.7, look=(-4, -24, 0), face=face(0.35, 0.9, -12, -0.4)),
        ],
        asks=dict(arm_r=COUNTING), cheers=dict(arm_r=OVER_THERE), sighs=dict(arm_r=ON_HEART),
        talks=[
            dict(arm_r=reach((9, 66, 16), (1, -0.4, 0), (-0.2, 0.2, 1), (-0.6, 0.8, 0)), look=(22, -4, 0)),
            dict(arm_r=OPEN, arm_l=OPEN, look=(15, 6, 0)),
        ],
        arms=("arm_l",), bag="arm_l", reach=12.6, narrow=1.4, lean=-2, swing=24, heel=22, pace=54, sway=1.6,
    ),
)

DESIGNER = dict(
    size=(1.15, 1.06),
    looks="""skin #eab48e, blush #ee8a7a, lips #d0485c, hair #f26a9a, shine #ffc0d8, iris #3a9aa0, top #35b0b8,
        accent #ffe04a, bottom #4a3a6a, shoe #ffe04a, hat #4a3a6a, frame #fff4e0""",
    shape=(((44, 0.88, 0), (54, 0.82, 0), (64, 0.95, 0)), 0.9, 0.9, 1.08, 0.9),
    hair=[
        style(
            parts.under_hat(
                union(
                    0.8, short_hair((-8.0, 80.0, 2.4), (8.6, 84.0, 2.0), thick=1.6, nape=74),
                    rod((-9.6, 86, 2), (-12.5, 71, 4), 3.0, 1.2),
                ),
            ),
            420, low=(-18, 64, -16),
        ),
        *parts.hat(23, 8, 9.4, -0.08), parts.glasses(3.6, 0.6),
    ],
    clothes=[
        coat(25, front("top", ("accent", two_lines)), 400, loose=0.2, flare=4.6, sleeve=2.0, wide=3.0, neck=4.4),
        hands(130), trousers(triangles=220), shoes(triangles=120), parts.scarf("accent", 120),
    ],
    manner=dict(
        hello=KISSES,
        gags=("models",),
        stance=dict(
            **feet((3.6, 0.6, 26), (3.8, -0.8, 30)), hips=(0, 0, 0), pelvis=(0, 0, 2), chest=(-6, 0, 4),
            head=(-3, 0, -9), arm_l=reach((15, 67, 9), (0.8, -1, 0), (0.5, 0.8, 0.3), (-0.6, 0.4, -0.5)),
            arm_r=hang(-10, 30, 16), face=face(0.1, 0.9, 0, 0.5),
        ),
        gesture=[
            dict(
                at=0.3, arm_l=reach((9, 80, 16), (1, -0.6, 0), (-0.2, 1, 0), (-1, 0, 0)),
                arm_r=reach((9, 74, 16), (1, -0.6, 0), (0, 0.2, 1), (0, 1, 0)), look=(2, 10, 8),
            ),
            dict(
                at=0.6, arm_l=reach((8, 78, 17), (1, -0.6, 0), (-0.2, 1, 0), (-1, 0, 0)),
                arm_r=reach((8, 72, 17), (1, -0.6, 0), (0, 0.2, 1), (0, 1, 0)), look=(-4, -10, -12),
            ),
        ],
        asks=dict(arm_r=ON_HEART), cheers=dict(arm_l=SO_BIG, arm_r=SO_BIG), sighs=dict(arm_r=BEHIND_HEAD),
        talks=[
            dict(arm_r=OPEN, arm_l=OPEN, look=(8, 8, 8)),
            dict(arm_r=reach((14, 80, 8), (1, -0.2, 0), (0.6, 0.8, 0), (0, 0, -1)), look=(8, -12, -8)),
        ],
        arms=("arm_l",), reach=12.5, narrow=1.6, sway=2.2, turn=16, swing=34, lean=-3,
    ),
)

POLICEWOMAN = dict(
    size=(1.12, 1.0),
    looks="""skin #c98a62, blush #d8705a, lips #b85858, hair #4a2e24, shine #8a5c44, iris #4a6a3a, top #8fc0ee,
        accent #ffd24a, bottom #2c3a6a, shoe #26222e, hat #2c3a6a, visor #26222e, belt #2a2630""",
    shape=(((30, 1.08, 0), (44, 1.2, 0), (54, 1.12, 0), (63, 1.2, 0.3)), 0.96, 1.0, 1.0, 0.92),
    hair=[
        style(
            union(
                0.4, parts.under_hat(short_hair((-8.0, 84.0, 1.8), (8.0, 84.0, 1.8), thick=1.3, nape=76)),
                ball((0, 80, -12.2), (4.4, 4.2, 3.8)),
            ),
            460,
        ),
        parts.nose(1.0),
        parts.made(
            "hat", parts.spun([(0.01, 99.2), (9, 99.4), (14, 98.6), (15.2, 97.2), (15, 96.4), (12.8, 92.6),
                               (12.8, 92.6), (12.4, 88.2)]), joint=parts.SLIPS[0],
        ),
        on_head(common(0.3, ball((0, 88.6, 10.0), (9.4, 1.5, 7.6)), half((0, 0, -1), (0, 0, 7))), "visor", 130,
                joints=parts.SLIPS),
        on_head(ball((0, 93.6, 13.0), (1.8, 2.0, 0.9)), "accent", 60, joints=parts.SLIPS),
    ],
    clothes=[
        coat(
            44, front("top", ("bottom", tie), ("accent", badge)), 300, sleeve=0.8, wide=3.2, neck=4.2, shoulders=0.6,
        ),
        parts.bare_arms(0.8), parts.belt(47.5, "belt", 1.2),
        piece(
            union(0.1, both(box((9.2, 45.2, -3.4), (1.7, 2.9, 2.4), 0.8))), 70, "belt", ("j_root",), (-14, 40, -9),
            (14, 51, 6), 0.45,
        ),
        trousers(triangles=260), shoes(triangles=150),
    ],
    manner=dict(
        hello=SALUTES,
        gags=("stops", "looks_up"),
        stance=dict(
            **feet((6.4, 0, 16), (6.4, 0, 16)), hips=(0, -0.8, 0), chest=(-4, 0, 0), head=(-1, 0, 0), arm_l=ON_HIP,
            arm_r=ON_HIP, face=face(0.06, 0.1, -5, 0.25),
        ),
        gesture=[
            dict(
                at=0.3, arm_r=reach((8.0, 88, 9), (1, 0, -0.2), (-0.6, 0.5, 0.1), (0, -0.4, 0.9), on="head"),
                look=(0, 0, 0), face=face(0, 0.6, 0, 0.5),
            ),
            dict(at=0.6, look=(0, 28, 0)), dict(at=0.8, look=(0, -24, 0)),
        ],
        talks=[
            dict(arm_r=reach((9, 64, 17), (1, -0.5, 0), (0, 0.9, 0.4), (-1, 0, 0)), look=(2, 0, 0)),
            dict(arm_l=OPEN, look=(2, 8, 4)),
        ],
        reach=11.5, narrow=4.4, lean=0, swing=28, elbow=20, sway=1.4, toe=34,
    ),
)

BALLOON = dict(fingers=(0, 0, 1), thumb=(0, 1, 0))
IN_HAND = reach((17, 60, 3), (1, -0.8, -0.3), (0, 0, 1), (0, 1, 0))
CHILD = dict(
    size=(0.66, 0.8),
    looks="""skin #fbcfae, blush #f88a80, lips #e87a78, hair #e8883a, shine #ffc060, iris #4a90c8, top #fff4e0,
        accent #ff6a8a, bottom #5a8ad0, shoe #ffb03a, balloon #ff4a5a, string #fff8f0""",
    shape=(((30, 1.2, 0), (46, 1.36, 0.8), (55, 1.34, 1.0), (64, 1.12, 0)), 1.42, 1.04, 0.94, 1.0),
    freckles=True,
    hair=[
        style(
            union(
                0.4,
                short_hair(
                    (-7.6, 86.4, 2.0), (-2.4, 87.4, 1.9), (3.4, 87.4, 1.9), (8.2, 86.0, 2.0), thick=1.4, nape=75,
                ),
                both(
                    strand([(9.6, 90, -3, 2.0), (14.5, 93, -4, 3.6), (17.6, 86, -4, 3.0), (18.6, 80, -3, 0.6)], 0.8),
                ),
            ),
            low=(-23, 66, -16), high=(23, 100, 14),
        ),
        on_head(both(ball((11.4, 91.2, -3.4), (1.8, 2.2, 2.2))), "accent", 110),
    ],
    clothes=[
        coat(46, stripes("top", "accent", 1.6), 280, sleeve=0.9, wide=3.4, neck=4.8),
        parts.bare_arms(0.9), trousers(triangles=290), parts.apron(42, 60.5, "bottom", 0.9, 5.2, 90),
        parts.belt(47, "bottom", 1.6, 70), shoes(triangles=140),
        thing(ball((0, 68, 3), (10.5, 12.5, 10.5)), "balloon", 130, "r", **BALLOON, reach=82, step=1.0),
        thing(rod((0, -2, 2.6), (0, 56, 2.8), 0.5), "string", 24, "r", **BALLOON, reach=60, step=0.4),
    ],
    manner=dict(
        gags=("hops",), raised=30,
        stance=dict(
            **feet((3.4, 0.4, -10), (3.8, -0.6, -8)), hips=(0, -0.8, 0), pelvis=(3, 0, 0), chest=(-5, 0, 0),
            head=(-7, 0, 5), arm_r=IN_HAND, arm_l=hang(4, 20, 20), face=face(-0.03, 0.9, 0, 0.6, 0.5),
        ),
        gesture=[
            dict(at=0.3, look=(-20, -14, 6), face=face(0, 1.4, 0, 0.5, 1.4)),
            dict(at=0.6, look=(-14, 10, -8), arm_l=reach((9, 80, 10), (1, -0.5, 0), (0, 1, 0), (-1, 0, 0))),
        ],
        cheers=dict(arm_l=HANDS_UP),
        talks=[
            dict(arm_l=OPEN, look=(-10, 8, 8)),
            dict(arm_l=reach((10, 70, 14), (1, -0.5, 0), (0, 0.7, 0.7), (-1, 0, 0)), look=(-12, -6, -8)),
        ],
        arms=("arm_r",), pace=42, reach=9.5, lift=5.0, kick=26, sway=2.4, swing=44, turn=16,
    ),
)

GUITAR = union(
    0.6,
    common(
        0.3, union(1.4, ball((-2, 47, 12), (7.6, 7.2, 9)), ball((5.4, 50.4, 12), (5.8, 5.4, 9))),
        half((0, 0, 1), (0, 0, 13.4)), half((0, 0, -1), (0, 0, 10.2)),
    ),
    box((17, 55.6, 12.6), (0.1, 0.1, 0.1)),
)
NECK = union(0.4, rod((8, 51.6, 12.7), (25, 59.4, 12.2), 1.55), box((27, 60.3, 12.6), (2.9, 2.2, 1.1), 0.5))
STRINGS = union(0.02, *(rod((-5.6 - a, 45.4 + 2.2 * a, 14.3), (25.4 - a, 59.6 + 2.2 * a, 14.0), 0.25)
                        for a in (-0.3, 0, 0.3)))
PLAYS = dict(
    arm_l=reach((20.5, 55.0, 12.0), (1, -1, -0.3), (-0.3, 0.6, 0.7), (-0.5, 0.6, -0.6)),
    arm_r=reach((7.6, 53.2, 19.5), (1, 0.9, 0.2), (-0.8, -0.6, -0.3), (0, 0.4, 0.8)),  # over its rim
)
STRUMS = dict(arm_r=reach((7.2, 48.4, 19.5), (1, 0.9, 0.2), (-0.8, -0.6, -0.3), (0, 0.4, 0.8)))
CHORDS = PLAYS["arm_l"], reach((16.5, 53.2, 12.6), (1, -1, -0.3), (-0.3, 0.6, 0.7), (-0.5, 0.6, -0.6))
BUSKER = dict(
    size=(1.13, 1.0),
    looks="""skin #dfa27c, blush #d8785c, lips #b06858, hair #c0602a, shine #f0a050, iris #4a7a9a, top #6a8a4a,
        accent #f0c04a, bottom #4f5a78, shoe #7a4a30, hat #8a5a3a, guitar #e8a04a, neck #6a3a26, hole #4a2418,
        string #fff0d0""",
    shape=(((44, 1.05, 0), (54, 1.08, 0.4), (64, 1.16, 0)), 0.96, 1.0, 1.04, 0.82),
    lashes=False,
    hair=[
        style(
            parts.under_hat(short_hair((-8.4, 82.0, 2.0), (8.4, 82.0, 2.0), thick=1.8, nape=67)),
            420, low=(-17, 62, -17),
        ),
        parts.moustache(4.6, 1.1), parts.beard(3.4), parts.nose(1.4), *parts.hat(16, 7.5, 8.8, -0.06),
        on_head(strand([(9.5, 91, -4, 0.7), (12.5, 98, -6, 1.5), (12.5, 105, -9, 0.4)], 0.3), "accent", 90),
    ],
    clothes=[
        coat(33, stripes("top", "accent", 0.55), 300, loose=1.0, flare=2.0, sleeve=2.0, wide=3.2),
        hands(140), trousers(triangles=230), shoes(triangles=130),
        parts.strap("neck"),  # holds it while he waves
        piece(GUITAR, 130, "guitar", ("j_chest",), (-12, 38, 8), (13, 58, 16), 0.6, symmetric=False),
        piece(NECK, 70, "neck", ("j_chest",), (5, 48, 9), (31, 64, 17), 0.45, symmetric=False),
        piece(
            ball((1.5, 48.8, 13.4), (2.3, 2.3, 0.5)), 30, "hole", ("j_chest",), (-2, 45, 12), (5, 53, 15), 0.35,
            symmetric=False,
        ),
        piece(STRINGS, 72, "string", ("j_chest",), (-8, 43, 13), (28, 62, 15.5), 0.14, symmetric=False),
    ],
    manner=dict(
        hello=SALUTES,
        stance=dict(
            **feet((5.0, 1.4, 16), (5.0, -1.0, 16)), hips=(0.6, -0.8, 0), head=(8, 10, 6), **PLAYS,
            face=face(-0.08, 1, 3, 0.9, 0.5),
        ),
        gesture=[
            (STRUMS if i % 2 else PLAYS) | dict(
                at=0.14 * i, look=(-4 if i % 4 < 2 else 5, 4, 8 if i % 4 < 2 else -6),
                face=face(0.8 if 1 < i < 6 else 0.1, 0.7, 0, 0.5, 1.2 * (i % 2)),
            ) for i in range(1, 7)
        ],
        talks=[dict(look=(6, -10, 4)), dict(arm_r=OPEN, look=(6, 6, -6))],
        plays=strumming((PLAYS["arm_r"], STRUMS["arm_r"]), CHORDS),
        arms=("arm_l", "arm_r"), waits=False, reach=10.0, sway=2.0,  # his music would go on without him
    ),
)

FUR = union(
    0.8, *(ball((7.4 * np.cos(a), 66.2 + 1.4 * np.sin(a), 0.6 + 6.4 * np.sin(a)), (3.4, 2.8, 3.4))
           for a in np.arange(9) * np.pi / 4.5),
)
BRISA = dict(
    size=(1.17, 1.07),
    looks="""skin #f4c6a6, blush #f07a8a, lips #d81f5c, hair #f6dc8c, shine #fff6cc, iris #8a4ac8, top #c42a80,
        accent #ffd04a, bottom #4a2a78, shoe #ffd04a, frame #2b1b4d, fur #fff4ee, belt #ffd04a""",
    shape=(((44, 0.98, 0), (54, 0.82, 0), (61, 1.06, 0.8), (66, 0.98, 0)), 0.92, 0.86, 1.06, 0.92),
    hair=[
        style(
            union(
                0.8, short_hair((-8.8, 83.6, 2.2), (1.0, 86.4, 2.6), (8.8, 82.0, 2.6), thick=2.4, nape=68),
                parts.twisted(0, 95, -4, 6.4, 13, 3, 3.6),
            ),
            800, low=(-19, 62, -18), high=(19, 113, 15),
        ),
    ],
    clothes=[
        coat(
            24, front("top", ("accent", buttons)), 400, loose=0.3, flare=3.6, sleeve=2.0, wide=3.0, neck=5.2,
            shoulders=1.6,
        ),
        piece(FUR, 260, "fur", ("j_chest",), (-13, 60, -10), (13, 72, 12), 0.6),
        parts.belt(50.5, "belt", 2.9, 130), hands(140), trousers(triangles=230), shoes(triangles=130),
        piece(
            both(rod((4.1, 2.6, -2.8), (4.1, 0.5, -3.0), 0.9, 0.5)), 40, "shoe", ("j_ankle_*",), (-6, -1, -5),
            (6, 5, 0), 0.35,
        ),
    ],
    manner=dict(
        hello=KISSES,
        stance=dict(
            **feet((3.2, 0, 10), (6.0, 2.0, 24)), hips=(2.2, 0, 0), pelvis=(0, 6, 4.4), spine=(-2, -3, -4),
            chest=(-5, -3, -2), head=(-7, 2, 5), arm_l=ON_HIP,
            arm_r=reach((15, 70, 7), (1, -0.8, 0), (0.4, 0.3, 0.9), (-0.4, 0.9, 0)), face=face(0.2, 0.2, 4, 0.35),
        ),
        gesture=[
            dict(at=0.3, arm_r=reach((12, 90, 2), (1, 0.2, -0.2), (-0.4, 0.8, -0.3), (-0.6, 0, 0.8), on="head"),
                 look=(-4, -16, 8)),
            dict(at=0.65, look=(-8, 22, -6)),
        ],
        asks=dict(arm_r=ON_HEART), cheers=dict(arm_r=HANDS_UP), sighs=dict(arm_r=THROWS_HAIR),
        talks=[
            dict(arm_r=OPEN, look=(10, 8, 8)),
            dict(arm_r=reach((8, 68, 14), (1, -0.6, 0), (0.1, 0.8, 0.6), (-0.5, 0.8, 0)), look=(10, -12, -6)),
        ],
        arms=("arm_l",), reach=12.0, narrow=1.6, sway=3.2, turn=17, swing=34, lean=-3,
        others=in_sleep() | {"seg_jog": (on_wheels(face(0.1, 0.6, 0, 0.6)), 66, True)},
    ),
)
# In a race she has wheels in place of heels.
BRISA["riding"] = BRISA["clothes"][:-1] + [
    piece(
        both(union(0.2, rod((4.1, 0.2, -3.6), (4.1, 0.2, 5.6), 0.9),
                   *(ball((4.1, -1.7, 1 + 4.1 * end), (1.3, 1.7, 1.7)) for end in (-1, 1)))),
        170, "shoe", ("j_ankle_*",), (-6, -4, -7), (6, 2, 9), 0.3,
    ),
]

MAP = union(0.2, rod((0, 1.0, -13), (0, 1.0, 15), 1.7), box((1.9, -1.2, 1), (0.25, 2.4, 11), 0.2))
PACK = union(1.2, box((0, 57, -7.9), (6.4, 7.4, 3.4), 2.4), rod((-6.4, 66.6, -7.4), (6.4, 66.6, -7.4), 2.5))
HARUN = dict(
    size=(1.04, 0.96),
    looks="""skin #a8704a, blush #c8584a, lips #a05a50, hair #f0ece8, shine #ffffff, iris #5a4a2a, top #f0b03a,
        accent #d8483c, bottom #4a5a8a, shoe #7a4a30, hat #2f8f8a, frame #4a3a30, pack #d8483c, map #fff0cc""",
    shape=(((30, 1.12, 0), (44, 1.36, 0.8), (53, 1.46, 2.2), (61, 1.3, 1.0), (67, 1.1, 0)), 1.06, 1.1, 0.96, 0.84),
    lashes=False,
    hair=[
        style(parts.under_hat(short_hair(thick=1.5, nape=75, sides=83)), 380, low=(-17, 66, -16)),
        parts.ears(), parts.beard(5.0), parts.moustache(5.2, 1.5), parts.nose(1.4), parts.glasses(3.2, 0.5),
        *parts.hat(17, 7, 10.0, 0.05),
    ],
    clothes=[
        coat(38, front("top", ("accent", knitted)), 300, loose=1.2, sleeve=2.0, wide=3.5, neck=4.6), hands(140),
        trousers(triangles=240), shoes(triangles=130), parts.scarf("accent", 120),
        piece(PACK, 200, "pack", ("j_chest",), (-13, 46, -18), (13, 72, -4), 0.6, under=None),
        thing(MAP, "map", 120, "l", **STRAIGHT, reach=18),
    ],
    manner=dict(
        hello=SALUTES,
        stance=dict(
            **feet((4.8, 0, 16), (5.2, 1.0, 20)), hips=(0.6, -0.8, 0), chest=(-2, 0, 0), head=(-4, 0, 4),
            arm_l=hang(14, 16, 40, 24), arm_r=hang(6, 20, 26, 24), face=face(0.1, 0.8, 0, 0.6),
        ),
        gesture=[
            dict(
                at=0.3, arm_r=reach((9, 88, 12), (1, -0.2, 0), (-0.8, 0.3, 0.2), (0, -0.4, 0.9), on="head"),
                look=(-8, 24, 0),
            ),
            dict(at=0.65, look=(-12, -22, 4), arm_r=OPEN),
        ],
        asks=dict(arm_r=BEHIND_HEAD), cheers=dict(arm_r=SO_BIG),
        talks=[
            dict(arm_r=OPEN, look=(-6, 8, 6)),
            dict(arm_r=reach((12, 66, 16), (1, -0.6, 0), (0, 0.3, 1), (0, 1, 0)), arm_l=OPEN, look=(-2, -8, -4)),
        ],
        arms=("arm_l",), bag="arm_l", reach=9.8, sway=2.6, swing=24, lean=4, stoop=6,
    ),
)

# Who meets Brisa in secret: he has put on his best bow for it.
ORIEL = dict(
    size=(1.14, 1.05),
    looks="""skin #c68a62, blush #d8685a, lips #b05a50, hair #2c2f5c, shine #6f7fc8, iris #3f8a7a, top #2f9088,
        accent #ffd04a, bottom #33305a, shoe #6a3a34""",
    shape=(((46, 0.98, 0), (56, 0.98, 0), (64, 1.1, 0)), 0.98, 0.94, 1.05, 0.92), lashes=False,
    hair=[
        style(
            short_hair(
                (-8.6, 84.6, 2.4), (-3.4, 88.4, 2.7), (2.6, 89.0, 2.9), (8.2, 86.2, 2.4), thick=2.0, nape=73,
            ),
        ),
        parts.nose(1.1),
    ],
    clothes=[
        coat(31, front("top", ("accent", buttons)), 380, loose=0.3, flare=1.8, sleeve=2.0, wide=3.0, neck=4.4),
        parts.bow(66.6), hands(140), trousers(triangles=240), shoes(triangles=130),
    ],
    manner=HARUN["manner"] | dict(
        stance=dict(
            **feet((3.6, 0, 8), (5.0, 1.2, 20)), hips=(1.2, -0.2, 0), chest=(-3, 0, 0), head=(3, -4, 5),
            arm_l=hang(4, 22, 22, 24), arm_r=hang(10, 18, 40, 24), face=face(0.12, 0.9, 4, 0.6),
        ),
        bag=None, sway=1.8, stoop=2,
    ),
)

CHAIN = union(0.3, *(ball((6.8 * np.cos(a), 61.5 + 4.4 * np.sin(a), 7.4 - 0.05 * (6.8 * np.cos(a)) ** 2),
                          (1.0, 1.0, 0.7)) for a in np.arange(7) * np.pi / 6 + np.pi))
# Collects what shines, and wears it.
LORCAN = dict(
    size=(1.0, 0.9),
    looks="""skin #f0c09a, blush #f08a6a, lips #c07060, hair #3a3040, shine #8a80a8, iris #b08a2a, top #5a3a8e,
        accent #ffd04a, bottom #3a2f5c, shoe #ffd04a, hat #4a2f7d, frame #ffd04a, chain #ffe07a""",
    shape=(((30, 1.14, 0), (44, 1.44, 1.0), (53, 1.56, 2.6), (61, 1.36, 1.2), (67, 1.12, 0)), 1.08, 1.12, 0.95, 0.84),
    lashes=False,
    hair=[
        style(parts.under_hat(short_hair(thick=1.5, nape=74, sides=83)), 380, low=(-17, 66, -16)),
        parts.ears(), parts.moustache(6.0, 0.9), parts.nose(1.6), parts.glasses(3.6, 0.55),
        *parts.hat(14, 13, 10.0, 0.0),
    ],
    clothes=[
        coat(34, front("top", ("accent", lapels)), 340, loose=0.8, flare=1.6, sleeve=2.0, wide=3.5, neck=4.8),
        piece(CHAIN, 120, "chain", ("j_chest",), (-9, 55, 6), (9, 64, 13), 0.4, under=None), hands(140),
        trousers(triangles=240), shoes(triangles=130),
    ],
    manner=GROCER["manner"],
)

# Lives where the houses are tallest, and wants to know everything.
YSOLDE = dict(
    size=(1.16, 1.08),
    looks="""skin #e8b490, blush #e07a80, lips #a82a5a, hair #c8cbe0, shine #ffffff, iris #5a6ac0, top #e8e4f4,
        accent #8a4ac8, bottom #5a4a8e, shoe #8a4ac8, hat #8a4ac8, frame #2b1b4d""",
    shape=(((44, 0.96, 0), (54, 0.88, 0), (61, 1.04, 0.6), (66, 0.98, 0)), 0.94, 0.9, 1.05, 0.88),
    hair=[
        style(
            parts.under_hat(
                union(0.8, short_hair((-8.0, 83.6, 2.2), (8.0, 83.6, 2.2), thick=1.8, nape=70),
                      ball((0, 76, -11.5), (5.4, 5.0, 4.4))),
            ),
            480, low=(-18, 64, -18),
        ),
        parts.glasses(3.9), parts.nose(1.0), *parts.hat(21, 6.5, 9.6, 0.12, ribbon="top"),
    ],
    clothes=[
        coat(16, front("top", ("accent", two_lines)), 400, loose=0.2, flare=3.0, sleeve=2.0, wide=2.9, neck=4.4),
        parts.belt(50.5, "accent", 2.0, 110), hands(140), trousers(triangles=220), shoes(triangles=130),
        parts.scarf("accent", 120),
    ],
    manner=DESIGNER["manner"],
)

BOOT = union(0.6, rod((0, 1.5, -1.0), (0, 8.0, -1.0), 2.5, 2.9), ball((0, 0.8, 3.0), (2.5, 2.0, 4.6)))
BLADE = union(0.2, rod((0, -2.6, -4.0), (0, -2.6, 7.0), 0.6),
              *(rod((0, -2.4, z), (0, 0.2, z), 0.7) for z in (-2.0, 4.0)))
# Built as the skater, and moves as he does.
KEEPER = dict(
    size=SKATER["size"], shape=SKATER["shape"],
    looks="""skin #f0c0a0, blush #f07a7a, lips #d8586a, hair #d8703a, shine #f8b070, iris #3a9a9a, top #fff0dc,
        accent #3a9ad0, apron #e8486c, bottom #4a5a90, shoe #6a4a3a, hat #3a9ad0, muff #ffe070, boot #fffaf4,
        blade #a8bcd0""",
    hair=[
        style(
            parts.under_hat(
                short_hair((-8.6, 82.6, 2.1), (-2.4, 83.8, 2.1), (4.0, 83.0, 2.1), (9.2, 82.0, 1.9), nape=68),
            ),
            460, low=(-17, 60, -17),
        ),
        *parts.woolly(),
    ],
    clothes=[
        coat(38, front("top", ("accent", knitted)), 300, loose=1.4, sleeve=2.0, wide=3.6, neck=5.0), hands(140),
        parts.apron(27, 58, out=3.4), trousers(triangles=230), shoes(triangles=130), parts.scarf("accent", 110),
        thing(BOOT, "boot", 120, "l", **STRAIGHT, reach=16), thing(BLADE, "blade", 60, "l", **STRAIGHT, reach=16),
    ],
)

# Who sells in the shops. Each is built as somebody else of the city, and moves as they do.
TAPE = union(0.2, ring((0, 68.4, -0.4), 4.7, 0.75, (0, 1, 0.25)), both(rod((3.6, 67, 5.0), (3.9, 49, 8.2), 0.95, 0.95)))
TAILOR = dict(
    size=ORIEL["size"], shape=ORIEL["shape"], lashes=False, face=WRINKLES,
    looks="""skin #efc0a0, blush #ee8a7a, lips #b8685c, hair #d4d6e4, shine #ffffff, iris #6a4a9a, top #7a3f8e,
        accent #fff4e6, tape #ffd04a, bottom #3a3458, shoe #2a2438, frame #e0a83a""",
    hair=[
        style(short_hair((-8.8, 86.0, 2.0), (8.4, 86.4, 2.2), thick=1.7, nape=74, sides=83)),
        parts.moustache(6.2, 1.0), parts.nose(1.4), parts.ears(), parts.glasses(3.2, 0.5),
    ],
    clothes=[
        coat(42, front("top", ("accent", lapels), ("tape", buttons)), 340, loose=0.4, sleeve=2.0, wide=3.0, neck=4.4),
        parts.bow(66.4, "accent"), hands(140), trousers(triangles=240), shoes(triangles=130),
        piece(TAPE, 150, "tape", ("j_chest",), (-9, 46, -8), (9, 74, 12), 0.4),
    ],
)

COMB = union(0.15, box((0, 7.5, 0), (0.5, 5.5, 0.9), 0.3),
             *(box((0, 3.2 + 1.5 * i, 1.9), (0.35, 0.4, 1.5), 0.15) for i in range(7)))
STYLIST = dict(
    size=DESIGNER["size"], shape=DESIGNER["shape"],
    looks="""skin #b87850, blush #d8605a, lips #e8486c, hair #ff86b8, shine #ffe0ee, iris #3a8a9a, top #fff4e6,
        accent #3ab0a8, apron #3ab0a8, bottom #4a3a6a, shoe #ff7f76, comb #ffd04a""",
    hair=[
        style(
            union(
                0.8, short_hair((-8.4, 82.0, 2.3), (-2.0, 86.0, 2.5), (8.4, 83.0, 2.3), thick=2.0, nape=71),
                parts.twisted(0, 94, -2.0, 7.4, 25, 4, 4.2),
            ),
            900, high=(17, 126, 14),
        ),
        on_head(box((7.6, 107.0, 4.6), (3.6, 0.9, 1.0), 0.4), "comb", 40, high=(24, 126, 24)),
    ],
    clothes=[
        coat(30, front("top", ("accent", two_lines)), 340, loose=0.3, flare=2.6, sleeve=0.9, wide=3.0, neck=4.6),
        parts.bare_arms(0.9), parts.apron(30, 57, out=3.0), trousers(triangles=220), shoes(triangles=120),
        thing(COMB, "comb", 110, "l", fingers=(0.5, 0.8, 0.3), thumb=(-0.6, 0.4, -0.5), reach=17, step=0.4),
    ],
)

WHISTLE = union(0.25, ball((0, 55.4, 10.2), (1.5, 1.3, 1.5)), rod((0, 56, 10.2), (2.2, 56.2, 10.4), 0.8))
TRAINER = dict(
    size=POLICEWOMAN["size"], shape=POLICEWOMAN["shape"], lashes=False,
    looks="""skin #8a5438, blush #b0503e, lips #7a3a34, hair #2a2024, shine #6a5058, iris #7a5a2a, top #ff8a3a,
        accent #fff4e6, bottom #2f6fb4, shoe #fff4e6, band #2f6fb4, whistle #ffe07a""",
    hair=[
        style(
            short_hair((-8.4, 88.0, 2.2), (-2.6, 90.4, 2.4), (3.6, 90.0, 2.4), (8.8, 88.0, 2.2),
                       thick=1.7, nape=76, sides=84),
        ),
        parts.band(89.0, "band", 2.6, 1.5), parts.nose(1.2), parts.ears(),
    ],
    clothes=[
        coat(41, front("top", ("accent", zero)), 320, loose=0.8, sleeve=2.0, wide=3.3, neck=4.4), hands(140),
        piece(WHISTLE, 60, "whistle", ("j_chest",), (-5, 51, 5), (6, 60, 14), 0.3, symmetric=False),
        trousers(triangles=260), shoes(triangles=150),
    ],
)

# A bird lives on his hat, and thinks that it is his.
BIRD = union(0.4, ball((6.5, 102.5, 3.0), (2.8, 2.6, 3.4)), ball((6.5, 105.6, 5.2), (2.0, 2.0, 2.0)),
             rod((6.5, 102, 0), (6.5, 103, -5.0), 1.2, 0.5))
KEEPS_PETS = dict(
    size=GROCER["size"], shape=GROCER["shape"], lashes=False,
    looks="""skin #f0b890, blush #ee7a6a, lips #c8786a, hair #c8602a, shine #f0a060, iris #3a7a5a, top #ffd98a,
        accent #ff8a5a, apron #4a8ac8, bottom #6a5a8a, shoe #5a3a30, hat #e8c078, bird #4fc0d8""",
    hair=[
        style(parts.under_hat(short_hair(thick=1.6, nape=74, sides=83)), 380, low=(-17, 66, -16)),
        parts.beard(2.0, 1.1), parts.moustache(5.0, 1.3), parts.ears(), parts.nose(1.5),
        *parts.hat(17, 8, 10.0, 0.04), on_head(BIRD, "bird", 200, high=(24, 116, 24), step=0.45),
    ],
    clothes=[
        coat(43.5, stripes("top", "white"), 330, sleeve=0.75, wide=3.4), parts.bare_arms(), parts.apron(27, 61),
        trousers(), shoes(),
    ],
)

PEOPLE = dict(
    grocer=GROCER, skater=SKATER, granny=GRANNY, photographer=PHOTOGRAPHER, host=HOST, rival=RIVAL, designer=DESIGNER,
    policewoman=POLICEWOMAN, child=CHILD, busker=BUSKER,
    brisa=BRISA, harun=HARUN, keeper=KEEPER, oriel=ORIEL, lorcan=LORCAN, ysolde=YSOLDE, tailor=TAILOR,
    stylist=STYLIST, trainer=TRAINER, petkeeper=KEEPS_PETS,
)
