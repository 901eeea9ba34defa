"""What most screens are made of: panels, controls, the pad's buttons and signs."""
from Drawings.icons import ICONS
from Drawings.shapes import *

SIGNS = (
    "money", "token", "clock", "flag", "paper", "target", "padlock", "tick", "star", "sun", "leaf", "snow", "card",
    "asleep", "awake", "away", "camera", "balloon",
)


def backdrop():
    """The sky behind what has no world of its own."""
    lights = ((24, 30, 20, 0.06), (108, 20, 12, 0.1), (90, 70, 26, 0.07), (14, 96, 16, 0.09), (116, 112, 18, 0.1),
              (60, 44, 8, 0.12))
    shapes = [ball(x, y, r, "#fff", 0, opacity=opacity) for x, y, r, opacity in lights]
    yield "backdrop", [at([box(0, 0, 128, 128, 0, "url(#dusk)", 0), *shapes], 0, 0, 32)]


def card(width=64, height=64):
    return [box(2, 2, width - 4, height - 4, 16, "url(#paper)", 3),
            box(7, 7, width - 14, height - 14, 11, "none", 1.6, "#ff9db0")]


def panels():
    """They stretch, but for their corners (textureboxoverlay, borderFraction 0.35 of 64)."""
    gloss = path("M22 6h20q12 0 15 11-12-6-25-6T7 17Q10 6 22 6z", "#fff", 0, fill_opacity=0.6)
    yield "card", card()
    yield "capsule", [box(1.5, 1.5, 61, 61, 30.5, "url(#night)", 2.5, "url(#edge)", fill_opacity=0.88)]
    yield "choice", [box(2, 2, 60, 60, 22, "url(#gold)", 3, "#f08a5d"), gloss]
    yield "tile", [TILE]
    yield "ring", frame(YELLOW)
    yield "well", [box(2, 2, 60, 60, 30, "#e3cfe0", 3)]
    # What a photo will show lies within. It is white, since the game colours it.
    corners = "M4 17V8q0-4 4-4h9M47 4h9q4 0 4 4v9M60 47v9q0 4-4 4h-9M17 60H8q-4 0-4-4v-9"
    yield "viewfinder", [line(corners, WHITE, 3.4, 7)]
    yield "ribbon", [path("M2 20h18v42H2l8-21zM62 20H44v42h18l-8-21z", "#b93e73", 2.4),
                     box(10, 3, 44, 50, 5, "url(#pink)", 2.8)]


def band():
    """It fades at both ends, for a line of any length."""
    dark = gradient("dark", (0, NIGHT, 0), (0.18, NIGHT, 0.86), (0.82, NIGHT, 0.86), (1, NIGHT, 0))
    rim = gradient("rim", (0, APRICOT, 0), (0.5, APRICOT), (1, APRICOT, 0))
    return [dark, rim, box(0, 0, 128, 32, 0, "url(#dark)", 0), box(0, 0, 128, 1.6, 0, "url(#rim)", 0),
            box(0, 30.4, 128, 1.6, 0, "url(#rim)", 0)]


def caption():
    """Below what is said: darkest where a single line stands."""
    return [gradient("dark", (0, NIGHT, 0), (0.35, NIGHT, 0.72), (1, NIGHT, 0.88), **DOWN), box(0, 0, 32, 32, 0, "url(#dark)", 0)]


ARROW = path("M32 12L56 46q-24-9-48 0z", "url(#gold)", 4)


def controls():
    yield "knob", [ball(32, 32, 26, "url(#gold)", 4), small(HEART, CORAL, 14, 15, 0.56)]
    yield "arrow_up", [ARROW]
    yield "arrow_down", [turned([ARROW], 180)]
    yield "arrow_right", [turned([ARROW], 90)]
    yield "switch_on", [box(4, 8, 120, 48, 24, GREEN, 4), ball(96, 32, 25, "url(#paper)", 4),
                        path("M86 33l8 8 14-16", "none", 5, TEAL)], 128, 64
    yield "switch_off", [box(4, 8, 120, 48, 24, "#a99bbd", 4), ball(32, 32, 25, "url(#paper)", 4),
                         path("M24 24l16 16M40 24L24 40", "none", 5, "#8a7ba3")], 128, 64
    yield "band", band(), 128, 32
    yield "caption", caption(), 32, 32
    # How near she is to whom she follows: the middle half is right.
    yield "meter", [box(2, 2, 212, 32, 16, CORAL, 3.4), box(60, 4, 96, 28, 0, GREEN, 0),
                    path("M60 4v28M156 4v28", "none", 2.4)], 216, 36
    yield "spinner", [path(STAR, GOLD, 3.6)]
    yield "spark", [at([path(SPARK, WHITE, 0)], 0, 0, 32)], 32, 32
    yield "little_heart", [path(HEART, CORAL), path("M17 29q-1-8 6-9", "none", 4.4, WHITE)]


def buttons():
    """The pad's, as texts show them: {button_b}"""
    grey, edge = "#8d86a6", "#f3effc"
    yield "button_b", [ball(32, 32, 25, "#e8485f", 4, "#ffe3e6"), word(32, 44.5, 35, "B")]
    yield "button_x", [ball(32, 32, 26, "#3f86d8", 4, "#e0eeff"), word(32, 44.5, 35, "X")]
    yield "button_y", [ball(32, 32, 26, "#d98a1f", 4, "#fff0d6"), word(32, 44.5, 35, "Y")]
    yield "button_c", [ball(32, 32, 25, "#c9a400", 4, "#fff6cc"), word(31, 44, 34, "C")]
    yield "button_l", [path("M5 50V30Q5 12 24 12h29q6 0 6 6v32z", grey, 4, edge), word(33, 44, 33, "L")]
    yield "button_r", [path("M59 50V30q0-18-19-18H11q-6 0-6 6v32z", grey, 4, edge), word(31, 44, 33, "R")]
    yield "button_start", [box(4, 12, 120, 40, 20, grey, 4, edge), word(64, 42, 28, "START", letter_spacing=1)], 128, 64


def signs():
    for name in SIGNS:
        yield "icon_" + name, ICONS[name]


def tokens():
    """A heart for each girl, in nine squares of which the cinema shows hers."""
    hearts = (0, 0, CORAL), (2, 0, TEAL), (1, 0, APRICOT), (0, 1, LILAC)
    yield "tokens", [at([path(HEART, colour, 3.6), small(STAR, CREAM, 18, 18, 0.43)], 64 * x, 64 * y, 64)
                     for x, y, colour in hearts], 192, 192


# ---- Over doors, things and people, in the order of their numbers: colour says what kind of thing is there

MARKERS = {
    "enter_here": ("door", TEAL),
    "clothing_here": ("dress", LILAC),
    "buy_here": ("bag", LILAC),
    "race_here": ("flag", APRICOT),
    "talk_here": ("bubble", CORAL),
    "pose_here": ("pose", APRICOT),
    "poster_here": ("poster", APRICOT),
    "tshirt_here": ("top", LILAC),
    "mag_here": ("magazine", LILAC),
    "makeup_here": ("lipstick", LILAC),
    "stereo_here": ("film", LILAC),
    "hats_here": ("hat", LILAC),
    "hair_here": ("hair", LILAC),
    "shoes_here": ("shoe", LILAC),
    "sunglasses_here": ("glasses", LILAC),
    "jewels_here": ("gem", LILAC),
    "model_here": ("crown", APRICOT),
    "save": ("card", TEAL),
    "petrelated_here": ("paw", CORAL),
    "minigames_here": ("pairs", APRICOT),
}


def markers():
    pin = path("M32 61l-9-9Q5 47 5 28 5 3 32 3t27 25q0 19-18 24z", PAPER, 3.2)
    for name, (icon, colour) in MARKERS.items():
        yield "o_icon_" + name, [pin, ball(32, 28, 21.5, colour, 0), at(ICONS[icon], 14.5, 10.5, 35)]


# ---- Shops

SLOTS = (
    "hat", "hair", "face", "glasses", "earrings", "necklace", "jacket", "top", "bracelet", "watch", "trousers", "shoe",
    "skate",
)


def goods():
    for name in SLOTS:
        yield "type_" + name, ICONS[name]
    yield "t_interface01_buttonempty01", []
    # An item's picture holds its tile, so that both grow and hide together.
    yield "t_iconnoitem", on_tile(ICONS["none"], 36)
    for name in ("top", "jacket", "dress", "hat", "glasses", "shoe", "skate", "necklace"):
        yield "item_" + name, on_tile(ICONS[name], 48)
    yield "card_shop", card(258, 360), 258, 360  # what a shop asks doesn't stretch like other cards
    # The chosen answer has the button that gives it; like a panel it stretches, but for its corners.
    yield "answer", [box(2, 10, 52, 52, 12, "url(#gold)", 3, "#f08a5d"),
                     ball(52, 12, 9, "#2aa79b", 1.8, "#e6fffb"), word(52, 16.5, 13, "A")]
    # What the next row has is seen half: there is more below.
    cover = gradient("cover", (0, "#feeed6", 0), (0.7, "#feeed6"), **DOWN)
    yield "more", [cover, box(0, 0, 32, 32, 0, "url(#cover)", 0)], 32, 32


# ---- Pets

ROSETTES = {"Gold": "#ffc94a", "Silver": "#c9d3e6", "Bronze": "#d99160", "Red": "#e8485f", "Green": "#4fbf8b"}


def rosette(colour):
    """A badge with two ribbons, and round it eight folds."""
    round_it = (1, 0), (0.71, 0.71), (0, 1), (-0.71, 0.71), (-1, 0), (-0.71, -0.71), (0, -1), (0.71, -0.71)
    return [path("M23 36l-9 24 10-4 6 7 4-20zM41 36l9 24-10-4-6 7-4-20z", colour),
            *[ball(32 + 17 * x, 25 + 17 * y, 6.5, colour, 2.6) for x, y in round_it],
            ball(32, 25, 15, colour, 0), ball(32, 25, 12, PAPER, 2.4), small(STAR, colour, 21.5, 14, 0.33)]


def pet_signs():
    """For the pets' show: a rosette for each place, and Royale, who has won all the others."""
    for name, colour in ROSETTES.items():
        yield "PetCertificateRosette" + name, rosette(colour)
    yield "pet_champion", [
        TILE, path("M14 30L12 12l12 8h16l12-8-2 18q4 24-18 24T14 30z", "#f5a552"),
        path("M26 47q6 5 12 0-2 9-6 9t-6-9z", WHITE, 0), path("M24 12l2-8 6 5 6-5 2 8z", GOLD, 2.6),
        ball(24, 32, 3.4, "#3fa6ee", 2.2), ball(40, 32, 3.4, "#3fa6ee", 2.2),
        path("M29 39h6l-3 4zM32 43q-4 5-8 2M32 43q4 5 8 2", CORAL, 2.2),
        path("M19 26q5-4 9 0M36 26q5-4 9 0", "none", 2.4)]
