"""What is seen while somebody poses: on the left the rows that are asked for, on the right the time. The girl stands
between them."""
from nodes import *

PAGES = {}
ROWS = [[f"Pose {row + 1} Button {i + 1}" for i in range(3)] for row in range(3)]
PRESSED, GLOWS, POINTS = ([f"Pose {what} {i + 1}" for i in range(3)] for what in ("Pressed", "Glow", "Row Points"))

# By what the game knows them as.
NODES = dict(frame="Pose Card", timeBars=["Pose Time 1", "Pose Time 2"], timeMarker="Pose Clock", timeFlash="Pose Time Flash", rowButtons=ROWS, pressedButtons=PRESSED,
             poseName="Pose Name", hint="Pose Hint", pressedGlows=GLOWS, rowPoints=POINTS, moneyFrame="Pose Money Frame", money="Pose Money", points="Pose Points")


FLOES = [(-12, 62), (14, 0), (-12, -62)]
CARD = 32  # its upper edge: below the faces of those who stand aside, and above what is said at the lower edge


def holder(name, x, y, children=()):
    return make("textureoverlay", name, x, y, children, width=0, height=0, visible=False)


def card(name, x, y, plates, pressed, texture="card", size=(146, 48), tints=(WHITE,) * 3, decor=(), lower=0):
    """What the rows of a show lie on: a plate for each, at its place on the card; and where the pressed buttons stand."""
    rows = []
    for i, (place, tint) in enumerate(zip(plates, tints)):
        label = f"{name} Row {i + 1}"
        plate = patch(label + " Plate", texture, 0, 0, *size, 14) if texture == "card" else texture and picture(label + " Plate", texture, 0, -lower, *size, colour=None if tint == WHITE else tint)
        rows.append(holder(label, *place, [plate]))
    return [holder(name, x, y, [*decor, *rows]), holder(name + " Pressed", *pressed)]


def answer(name, texture, colour, *places):
    """What lights up with each button that is pressed: places and sizes."""
    lights = [picture(f"{name} Light {i + 1}", texture, x, y, size, colour=colour) for i, (x, y, size) in enumerate(places)]
    return holder(name + " Answer", 0, 0, lights)


def cards():
    column = [(0, -41 - 46 * row) for row in range(3)]
    title = [patch("Pose Card Title", "card", 0, 0, 146, 38, 14), text("Pose Card Heading", 0, 0, 130, 26, "POSES_BONUS", colour=PINK)]
    side = (-236, 40)
    return [
        *card("Pose Card", -230, CARD, column, (-230, CARD + 45), decor=title),
        *card("Concert Card", 0, -118, [(x, 0) for x in (0, -182, 182)], side, "stave", (176, 58)),
        *card("Class Card", 0, -122, [(x, 0) for x in (-160, 0, 160)], side, "mat", (152, 52), ([64, 122, 110], [128, 100, 60], [120, 76, 104])),
        *card("Ice Card", -222, 70, FLOES, (-222, -62), "floe", (150, 64)),
        *card("Trick Card", -196, 76, [(-10, 46 - 44 * row) for row in range(3)], (-222, -62), "mat", (134, 42), ([112, 100, 127],) * 3, decor=[picture("Trick Thought", "thought", 0, 0, 224, 182, priority=79)]),
        *card("Jury Card", 0, -104, [(x, 0) for x in (-190, 0, 190)], side, "paddle", (150, 116), lower=21),
        *card("Show Card", -236, 40, [(0, -60 * row) for row in range(3)], (-236, 100), "film", (144, 60)),
        holder("Party Card Pressed", 0, -116),  # between the two who pose
        answer("Concert Card", "glow", [128, 60, 100], (-246, 66, 240), (-246, -30, 200), (246, 66, 240), (246, -30, 200)),  # loudspeakers
        answer("Ice Card", "spark", None, (-90, 60, 34), (86, 90, 44), (104, -30, 30), (-110, -60, 44), (60, -96, 26)),
        answer("Jury Card", "glow", [128, 118, 80], (0, -20, 420)),
        answer("Show Card", "glow", None, (-210, -70, 90), (-290, -10, 130), (190, -90, 110), (250, -20, 90), (140, -20, 60)),  # flashes from the seats
    ]


def motions():
    """Mats breathe, floes swim, a thought floats, and the jury's arms get tired."""
    slow = {"cycle": "there and back", "curve": "ease in out"}
    for row in (1, 2, 3):
        yield moves(f"Class Card Row {row}", {"from": [0.95, 0.95], "to": [1.05, 1.05], "time": 1.74} | slow, "Scale")
        x, y = FLOES[row - 1]
        yield moves(f"Ice Card Row {row}", {"from": [x - 4, y], "to": [x + 4, y], "time": 1.9, "elapsed": 0.6 * row} | slow, "Position")
        yield moves(f"Jury Card Row {row}", {"from": -4, "to": 4, "time": 1.3, "elapsed": 0.4 * row} | slow)
    yield moves("Trick Card", {"from": [-196, 73], "to": [-196, 79], "time": 1.5} | slow, "Position")


def panel():
    button = lambda name, x, y, size: picture(name, "t_buttons01", x, y, size, priority=82)
    bars = [fill(f"Pose Time {i + 1}", colour, 290, 100 * (1 - i), 16, 100, pivotY=0, priority=82) for i, colour in enumerate((NIGHT, PINK))]
    bars[0].children = [patch("Pose Time Frame", "well", 0, -100, 26, 212, 12, priority=81)]
    copied = [f"Pose Copy Glow {i + 1}" for i in range(3)]
    shown = overlays("Pose Set", [
        *cards(), *[button(name, 0, 0, 38) for names in ROWS for name in names],
        *[text(name, 0, 0, 120, 34, None, None, CENTRE, LARGE, GOLD, (1.5, NIGHT), priority=84) for name in POINTS],
        *bars, patch("Pose Time Flash", "ring", 290, 0, 34, 220, 14, priority=84), picture("Pose Clock", "icon_clock", 290, 100, 30, priority=85),
        *[picture(name, "glow", 0, 0, 64, priority=81) for name in copied],
        *[picture(name, "glow", 0, 0, 76, priority=81) for name in GLOWS], *[button(name, 0, 0, 44) for name in PRESSED],
        *help_line("Pose Name", None), *help_line("Pose Hint", "POSES_HINT"),
        counter("Pose Money", "icon_money", 217, 188, 116, "Pose Money Frame"), text("Pose Money", 264, 188, 76, 34, None, None, RIGHT),
        text("Pose Points", 170, 100, 120, 44, None, None, CENTRE, LARGE, GOLD, (1.5, NIGHT), priority=84)], visible=True)
    return [shown, *motions(),
            make("group", "Posing Point Manager", capacity=64, entityClass={"Posing Point Manager": {"display": NODES, "copyGlows": copied}}),
            make("group", "Pet Posing Point Manager", capacity=8, entityClass={"Pet Posing Point Manager": {"display": {"radius": 140} | NODES}})]


def party():
    """Who poses, and how it ended."""
    pose = text("Party Posing Pose Name", -60, 190, 400, 44, None, None, CENTRE, LARGE, WHITE, (1.5, [130, 30, 80]), priority=82)
    pose.children = [picture("Party Posing Band", "band", 0, 0, 420, 46, priority=81)]
    result = text("Party Posing Results", 0, 130, 600, 60, None, None, CENTRE, LARGE, GOLD, (2, NIGHT), priority=84)
    result.children = [picture("Party Result Band", "band", 0, 0, 620, 52, priority=83)]
    return [overlays("Party Posing Overlay", [pose, result], visible=False)]


def photos():
    """A shoot is seen through a frame."""
    return [overlays("Perfect Pose Overlay Set", [patch("Perfect Pose Frame", "ring", 0, 0, 628, 468, 26, priority=70)], visible=False)]


def write():
    part("hub/poses", "What is seen while a girl or her pet poses. Places for it are members of the two groups.", panel())
    part("hub/party", "What is seen while girls pose at a party.", party())
    part("hub/photo_frame", "What is seen while a photographer asks for poses.", photos())
    photo = picture("Booth Photo", "tile", 0, 28, 420, 278, priority=83)  # in the format of an album
    photo.children = [patch("Booth Photo Frame", "tile", 0, -17, 448, 340, 14, priority=82),
                      text("Booth Photo Praise", 0, -163, 410, 30, None, None, CENTRE, colour=PINK, priority=84)]
    part("hub/booth_choice", "What can be done with a photo from the booth.", [overlays("Booth Choice", [photo, *help_line("Booth Choice Text", "BOOTH_CHOICE")], visible=False)])
