"""What is seen while somebody poses: on the left the rows that are asked for, on the right the time. The girl stands
between them."""
from nodes import *

PAGES = {}
ROWS = [[f"Pose {row + 1} Button {i + 1}" for i in range(3)] for row in range(3)]
PRESSED, GLOWS, POINTS = ([f"Pose {what} {i + 1}" for i in range(3)] for what in ("Pressed", "Glow", "Row Points"))

# By what the game knows them as.
NODES = dict(frame="Pose Frame", timeBars=["Pose Time 1", "Pose Time 2"], timeMarker="Pose Clock", timeFlash="Pose Time Flash", rowButtons=ROWS, pressedButtons=PRESSED,
             poseName="Pose Name", hint="Pose Hint", pressedGlows=GLOWS, rowPoints=POINTS, moneyFrame="Pose Money Frame", money="Pose Money", points="Pose Points")


CARD = 32  # its upper edge: below the faces of those who stand aside, and above what is said at the lower edge


def panel():
    button = lambda name, x, y, size: picture(name, "t_buttons01", x, y, size, priority=82)
    places = [[(-272 + 42 * i, CARD - 61 - 46 * row) for i in range(3)] for row in range(3)]
    bars = [fill(f"Pose Time {i + 1}", colour, 290, 100 * (1 - i), 16, 100, pivotY=0, priority=82) for i, colour in enumerate((NIGHT, PINK))]
    bars[0].children = [patch("Pose Time Frame", "well", 0, -100, 26, 212, 12, priority=81)]
    copied = [f"Pose Copy Glow {i + 1}" for i in range(3)]
    shown = overlays("Pose Set", [
        patch("Pose Frame", "card", -230, CARD, 146, 178, 20, [text("Pose Bonus", 0, -17, 130, 26, "POSES_BONUS", colour=PINK)], pivotY=0), *[button(name, *place, 38) for names, at in zip(ROWS, places) for name, place in zip(names, at)],
        *[text(name, -230, CARD - 61 - 46 * row, 120, 34, None, None, CENTRE, LARGE, GOLD, (1.5, NIGHT), priority=84) for row, name in enumerate(POINTS)],
        *bars, patch("Pose Time Flash", "ring", 290, 0, 34, 220, 14, priority=84), picture("Pose Clock", "icon_clock", 290, 100, 30, priority=85),
        *[picture(name, "glow", *place, 64, priority=81) for name, place in zip(copied, places[0])],
        *[picture(name, "glow", -230, CARD + 29, 76, priority=81) for name in GLOWS], *[button(name, -230, CARD + 29, 44) for name in PRESSED],
        *help_line("Pose Name", None), *help_line("Pose Hint", "POSES_HINT"), *help_line("Trick Hint", "TRICKS_HINT"),
        counter("Pose Money", "icon_money", 217, 188, 116, "Pose Money Frame"), text("Pose Money", 264, 188, 76, 34, None, None, RIGHT),
        text("Pose Points", 170, 100, 120, 44, None, None, CENTRE, LARGE, GOLD, (1.5, NIGHT), priority=84)], visible=True)
    return [shown,
            make("group", "Posing Point Manager", capacity=16, entityClass={"Posing Point Manager": {"display": NODES, "copyGlows": copied}}),
            make("group", "Pet Posing Point Manager", capacity=8, entityClass={"Pet Posing Point Manager": {"display": NODES | {"hint": "Trick Hint"}}})]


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
