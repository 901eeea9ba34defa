"""What is seen while somebody poses: on the right the rows that are asked for, below the money, and on the left the buttons
that were pressed. The girl stands between them."""
from nodes import *

ROWS = [[f"Pose {row + 1} Button {i + 1}" for i in range(3)] for row in range(3)]
PRESSED, GLOWS, POINTS = ([f"Pose {what} {i + 1}" for i in range(3)] for what in ("Pressed", "Glow", "Row Points"))

# By what the game knows them as.
NODES = dict(frame="Pose Panel", timeBars=["Pose Time 1", "Pose Time 2"], timeMarker="Pose Clock", timeFlash="Pose Time Flash", rowButtons=ROWS, pressedButtons=PRESSED,
             poseName="Pose Name", hint="Pose Hint", pressedGlows=GLOWS, rowPoints=POINTS, moneyFrame="Pose Money Frame", money="Pose Money", points="Pose Points")
# Pets have their time upright.
PET_NODES = NODES | dict(timeBars=["Trick Time 1", "Trick Time 2"], timeMarker="Trick Clock", timeFlash="Trick Time Flash")

RIGHT_EDGE, FIRST_ROW, ROW = 186, 36, 42  # of the rows, below what the city counts and the faces of others
PRESSED_AT = -190  # above the pose's name, beside her face


def girls_time():
    """What has passed grows from the left."""
    bars = [fill(f"Pose Time {i + 1}", colour, x, 200, 90, 16, pivotX=i, priority=82) for i, (colour, x) in enumerate(((NIGHT, -280), (PINK, -100)))]
    bars[0].children = [patch("Pose Time Frame", "well", 90, 0, 192, 26, 12, priority=81)]
    return [*bars, patch("Pose Time Flash", "ring", -190, 200, 200, 34, 14, priority=84), picture("Pose Clock", "icon_clock", -288, 200, 30, priority=85)]


def pets_time():
    bars = [fill(f"Trick Time {i + 1}", colour, -290, 100 * (1 - i), 16, 100, pivotY=0, priority=82) for i, colour in enumerate((NIGHT, PINK))]
    bars[0].children = [patch("Trick Time Frame", "well", 0, -100, 26, 212, 12, priority=81)]
    return [*bars, patch("Trick Time Flash", "ring", -290, 0, 34, 220, 14, priority=84), picture("Trick Clock", "icon_clock", -290, 100, 30, priority=85)]


def pose_name():
    """Beside her face."""
    name = text("Pose Name", -190, 130, 230, 34, priority=82)
    name.children = [picture("Pose Name Band", "band", 0, 0, 260, 36, priority=81)]
    return name


def panel():
    button = lambda name, x, y, size: picture(name, "t_buttons01", x, y, size, priority=82)
    rows = [button(name, RIGHT_EDGE + 42 * i, FIRST_ROW - ROW * row, 38) for row, names in enumerate(ROWS) for i, name in enumerate(names)]
    copied = [f"Pose Copy Glow {i + 1}" for i in range(3)]
    shown = overlays("Pose Set", [
        make("textureoverlay", "Pose Panel", width=0, height=0), *girls_time(), *pets_time(),
        *[picture(name, "glow", RIGHT_EDGE + 42 * i, FIRST_ROW, 64, priority=81) for i, name in enumerate(copied)], *rows,
        *[text(name, RIGHT_EDGE + 42, FIRST_ROW - ROW * row, 120, 34, None, CENTRE, LARGE, GOLD, (1.5, NIGHT), priority=84) for row, name in enumerate(POINTS)],
        *[picture(name, "glow", PRESSED_AT + 44 * (i - 1), 170, 76, priority=81) for i, name in enumerate(GLOWS)],
        *[button(name, PRESSED_AT + 44 * (i - 1), 170, 44) for i, name in enumerate(PRESSED)],
        pose_name(), *help_line("Pose Hint", "POSES_HINT"),
        counter("Pose Money", "icon_money", 217, 188, 116, "Pose Money Frame"), text("Pose Money", 264, 188, 76, 34, None, RIGHT),
        text("Pose Points", 228, -86, 120, 44, None, CENTRE, LARGE, GOLD, (1.5, NIGHT), priority=84)], visible=True)
    return [shown, make("group", "Posing Point Manager", capacity=64, entityClass={"Posing Point Manager": {"display": NODES, "copyGlows": copied}}),
            make("group", "Pet Posing Point Manager", capacity=8, entityClass={"Pet Posing Point Manager": {"display": {"radius": 140} | PET_NODES}})]


def party():
    """Who poses, and how it ended."""
    pose = text("Party Posing Pose Name", 0, -150, 400, 44, None, CENTRE, LARGE, WHITE, (1.5, [130, 30, 80]), priority=82)
    pose.children = [picture("Party Posing Band", "band", 0, 0, 420, 46, priority=81)]
    result = text("Party Posing Results", 0, -96, 600, 60, None, CENTRE, LARGE, GOLD, (2, NIGHT), priority=84)
    result.children = [picture("Party Result Band", "band", 0, 0, 620, 52, priority=83)]
    return [overlays("Party Posing Overlay", [pose, result], visible=False)]


def photos():
    """A shoot is seen through a frame."""
    return [overlays("Perfect Pose Overlay Set", [patch("Perfect Pose Frame", "ring", 0, 0, 628, 468, 26, priority=70)], visible=False)]


def write():
    part("hub/poses", "What is seen while a girl or her pet poses. Places for it are members of the two groups.", panel())
    part("hub/party", "What is seen while girls pose at a party.", party())
    part("hub/photo_frame", "What is seen while a photographer asks for poses.", photos())
    part("hub/booth_choice", "What can be done with a photo from the booth.", [overlays("Booth Choice", help_line("Booth Choice Text", "BOOTH_CHOICE"), visible=False)])
