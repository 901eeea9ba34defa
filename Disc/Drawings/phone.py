"""What the phone shows, and its covers."""
from Drawings.icons import ICONS
from Drawings.interface import ARROW, buttons
from Drawings.shapes import *

# Each page with its colour and its place among the icons: a column and a row.
PAGES = (
    ("envelope", "#ff9fb2", 1, 0),
    ("people", "#8fd9d0", 1, 1),
    ("list", "#ffd08a", 2, 0),
    ("camera", "#c5b3f2", 2, 1),
    ("gear", "#a9d3f5", 3, 0),
    ("gift", "#ffb38f", 3, 1),
    ("note", "#ff9fb2", 2, 2),
    ("pin", "#8fd9d0", 1, 2),
    ("house", "#ffd08a", 3, 2),
)


def screen():
    sky = gradient("sky", (0, "#fff3dd"), (0.55, "#ffd3d2"), (1, "#e5c4f2"), x1=0, y1=0, x2=0.3, y2=1)
    return [sky, box(0, 0, 128, 128, 0, "url(#sky)", 0), ball(20, 112, 34, WHITE, 0, fill_opacity=0.2),
            ball(112, 30, 26, WHITE, 0, fill_opacity=0.25), box(0, 0, 128, 17, 0, WHITE, 0, fill_opacity=0.35)]


def hearts_and_sparks():
    shapes = [box(0, 0, 128, 128, 0, "url(#pink)", 0)]
    for column in range(5):
        for row in range(4):
            form, opacity = (SPARK, 0.34) if (column + row) % 2 else (HEART, 0.2)
            place = 32 * column + 16 * (row % 2), 8 + 32 * row
            shapes.append(group([at([path(form, WHITE, 0)], *place, 16)], opacity=opacity))
    return shapes


def night():
    """Windows, some of which are lit."""
    windows = [box(16 * x + 4, 16 * y + 4, 8, 9, 1.5, GOLD if (5 * x + 3 * y) % 7 < 3 else "#5c4a8f", 0)
               for x in range(8) for y in range(8)]
    return [box(0, 0, 128, 128, 0, "url(#night)", 0), *windows]


def citrus():
    """Slices of oranges and lemons."""
    shapes = [box(0, 0, 128, 128, 0, "#7fd0a0", 0)]
    for x in range(4):
        for y in range(4):
            rind, flesh = ("#ffb03b", "#ffd27a") if (x + y) % 2 else ("#ffe14d", "#fff2a0")
            cut = path("M32 11v42M14 21.5l36 21M14 42.5l36-21", "none", 3, "#fff8e0")
            shapes.append(at([ball(32, 32, 27, rind, 0), ball(32, 32, 21, flesh, 0), cut], 32 * x, 32 * y, 32))
    return shapes


def page_icons():
    """Four columns of 0.25, rows that begin at 0, 0.33 and 0.66: an icon is shown square, so it stands tall here."""
    shapes = [at(ICONS["signal"], 6, 8, 50, 66), at(ICONS["battery"], 6, 92, 50, 66)]
    for icon, colour, column, row in PAGES:
        button = [box(2, 2, 60, 60, 16, colour, 2.6), at(ICONS[icon], 11, 11, 42)]
        shapes.append(at(button, 64 * column + 0.5, 84.5 * row + 0.5, 63, 83))
    return shapes


def call(sign):
    """A phone, and what it is about."""
    return [box(5, 3, 34, 58, 8, "url(#pink)", 3.6), box(11, 10, 22, 30, 3, "#fff3dd", 2.6),
            path("M15 48h14M15 54h14", "none", 3, WHITE), at(ICONS[sign], 24, 22, 39)]


def texts():
    """One that is new, one that was read, and one with an answer."""
    opened = [path("M6 27L32 8l26 19v27H6z", PAPER), path("M8 29l24 16 24-16")]
    answer = [path("M18 8h28q12 0 12 12v10q0 12-12 12H34L20 56l2-14h-4Q6 42 6 30V20Q6 8 18 8z", "#8fd9d0"),
              path("M20 25h22M33 16l10 9-10 9", "none", 4.5)]
    # High up: on the home page it stands beside the battery, with the friends' icon below its corner.
    yield "Mail_UnRead_Icon_PDA", [at(ICONS["envelope"], -4, -10, 54), ball(47, 10, 8, "#ff2f6d", 3)]
    yield "mail_read_icon_PDA", opened
    yield "message_status_PDA", [*opened, at(answer, 64, 0, 64)], 128, 64


def gate_gifts():
    """One of everything, which the gate gives for its last word."""
    for name in ("money", "poster", "note", "heart"):
        yield f"gift_{name}", ICONS[name]
    yield "gift_ringtone", call("bubble")
    yield "gift_cover", [box(16, 3, 32, 58, 8, "url(#dusk)", 3.6), small(STAR, GOLD, 22, 22, 0.33)]


def phone():
    yield "t_phone_screenbase", screen(), 128, 128
    yield "t_fascia_generic10", hearts_and_sparks(), 128, 128
    yield "t_fascia_night", night(), 128, 128
    yield "t_fascia_citrus", citrus(), 128, 128
    yield "t_pda_icon_group", page_icons(), 256, 256
    yield "T_HUD_PhoneRing_Icon", call("envelope")
    yield "T_HUD_PhoneTask_Icon", call("list")
    yield from texts()
    yield "up_arrow_pda", [at([ARROW], 0, 0, 32)], 32, 32
    yield "Right_Arrow_PDA", [at([turned([ARROW], 90)], 0, 0, 32)], 32, 32
    yield "music_icon", [at(ICONS["note"], 0, 0, 32)], 32, 32
    yield "T_Interface01_SelectionBar", [box(2, 2, 124, 28, 14, "url(#gold)", 2.5, "#f08a5d")], 128, 32
    yield "T_Interface01_padlock", [at(ICONS["padlock"], 0, 0, 32)], 32, 32
    yield "T_Horoscope_Tick", [at(ICONS["tick"], 0, 0, 32)], 32, 32
    # The game shows it upside down.
    yield "pda_style", [group([at(ICONS["money"], 0, 0, 32)], transform="matrix(1 0 0 -1 0 32)")], 32, 32
    # It is seen half as wide again, and says how photos are taken.
    button = next(shapes for name, shapes, *_ in buttons() if name == "button_x")
    how = [group([at(ICONS["camera"], 20, 12, 40)], opacity=0.4), at(button, 2, 20, 24)]
    yield "PDA_EmptyPic", [box(2, 2, 60, 60, 6, PAPER, 3, "#d9b7dd"), group(how, transform="matrix(0.667 0 0 1 11 0)")]
    fade = gradient("fade", (0, WHITE), (1, WHITE, 0.8), **DOWN)
    yield "textfade", [fade, box(0, 0, 32, 32, 0, "url(#fade)", 0)], 32, 32
    yield "pda_setting_images", [at(ICONS["note"], 4, 4, 56), at(ICONS["heart"], 68, 4, 56)], 128, 64
