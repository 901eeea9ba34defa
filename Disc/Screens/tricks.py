"""What is seen while somebody poses: on the left the rows that are asked for, on the right the time. The girl stands
between them."""
from nodes import *

PAGES = {}


def tricks():
    button = lambda name, x, y, size: picture(name, "t_buttons01", x, y, size, priority=82)
    rows = [[f"Trick {row + 1} Button {i + 1}" for i in range(3)] for row in range(3)]
    places = [[(-272 + 42 * i, 42 - 46 * row) for i in range(3)] for row in range(3)]
    pressed, glows, points = ([f"Trick {what} {i + 1}" for i in range(3)] for what in ("Pressed", "Glow", "Row Points"))
    bars = [fill(f"Trick Time {i + 1}", colour, 290, 100 * (1 - i), 16, 100, pivotY=0, priority=82) for i, colour in enumerate((NIGHT, PINK))]
    bars[0].children = [patch("Trick Time Frame", "well", 0, -100, 26, 212, 12, priority=81)]
    shown = overlays("Trick Set", [
        patch("Trick Frame", "card", -230, 0, 146, 150, 20), *[button(name, *place, 38) for names, at in zip(rows, places) for name, place in zip(names, at)],
        *[text(name, -230, 42 - 46 * row, 120, 34, None, None, CENTRE, LARGE, GOLD, (1.5, NIGHT), priority=84) for row, name in enumerate(points)],
        *bars, picture("Trick Clock", "icon_clock", 290, 100, 30, priority=83),
        *[picture(name, "glow", 0, -96, 84, priority=81) for name in glows], *[button(name, 0, -96, 50) for name in pressed],
        text("Trick Name", 0, -142, 400, 44, None, None, CENTRE, LARGE, WHITE, (1.5, [130, 30, 80])), *help_line("Trick Hint", "TRICKS_HINT"),
        counter("Trick Money", "icon_money", 217, 188, 116, "Trick Money Frame"), text("Trick Money", 264, 188, 76, 34, None, None, RIGHT),
        text("Trick Points", 0, 60, 120, 44, None, None, CENTRE, LARGE, GOLD, (1.5, NIGHT), priority=84)], visible=True)
    nodes = dict(frame="Trick Frame", timeBars=[bar["name"] for bar in bars], timeMarker="Trick Clock", rowButtons=rows, pressedButtons=pressed,
                 poseName="Trick Name", hint="Trick Hint", pressedGlows=glows, rowPoints=points, moneyFrame="Trick Money Frame", money="Trick Money", points="Trick Points")
    return [shown, make("group", "Pet Posing Point Manager", capacity=8, entityClass={"Pet Posing Point Manager": {"display": nodes}})]


def write():
    part("hub/tricks", "What is seen while the pet shows its tricks. Places for them are its members.", tricks())
