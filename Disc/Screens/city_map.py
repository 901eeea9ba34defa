"""The map on the boards of the city. Each board has its own, which tells where it stands."""
import sys

from nodes import *

sys.path.append(str(DISC))
from Drawings.city_map import DOORS  # noqa: E402

SMALL = 0.56
# Their keys, their middles on a screen of 640 x 480, and how wide they may be.
PLACES = (("SHOPNAME_MALL", 162, 206, 180), ("SHOPNAME_STREET", 491, 154, 200), ("SHOPNAME_PARK", 331, 390, 116),
          ("SHOPNAME_RINK", 183, 388, 160))
JOKES = (("CITY_DUCKS", 78, 333, 120), ("CITY_LAMP", 124, 102, 70), ("CITY_SCALE", 512, 404, 196))
# Of Fountain Square, Button Street and Lantern Park: where each stands, and how far to the left it is told.
BOARDS = {"": (300, 130, 0), "_2": (356, 154, -6), "_3": (220, 270, 40)}


def on_map(name, x, y, width, key, **fields):
    return text(name, x - 320, 240 - y, width, 40, key, colour=NIGHT, wrap=True, alignY=1, **fields)


def says():
    """Names of places, of doors, and what else somebody wrote there."""
    yield heading("Map Heading", "MAP_CITY", 240 - 272, 200, 512 - 320)
    for key, x, y, width in PLACES:
        yield on_map(f"Map {key}", x, y, width, key, scale=0.72)
    for i, (key, _, x, y, below) in enumerate(DOORS):
        yield on_map(f"Map Door {i + 1}", min(x, 582), y + below, 100, key, scale=SMALL)  # left of the gate
    for key, x, y, width in JOKES:
        yield on_map(f"Map {key}", x, y, width, key, scale=SMALL)


def here(x, y, left):
    """The pin's tip is where the board stands."""
    x, y = x - 320, 240 - y
    return [picture("You Are Here", "city_here", x, y, 40, pivotY=1),
            patch("Here Back", "capsule", x - left, y - 14, 124, 26, 13),
            text("Here Text", x - left, y - 14, 120, 24, "CITY_HERE", scale=0.68, colour=GOLD)]


def held(button, when=""):
    return {f"{when}vfTestInputChannel": {"node": "Map Buttons", "channel": "AB".index(button), "value": 0.5}}


def buttons():
    """A is still held when the map opens. It closes the map once it was let go, and B does so at any time. The city says
    so below the map, and where the arrow leads (hub/map_help.yaml)."""
    was_let_go = "vfNodeEnabled: {node: Let Go}"
    return [
        Node(keyword="controller", name="Map Buttons",
             channels=[{"name": button, "bindings": [{"input": button}]} for button in "AB"]),
        Node(keyword="node", name="Let Go", enabled=False),
        Node(keyword="condition", name="Button Is Let Go", conditions=[held("A", "ends ")],
             actions=[{"vaEnableNode": {"node": "Let Go"}}]),
        Node(keyword="condition", name="Map Closes",
             conditions=[{"any": [held("B", "begins "), {"all": [was_let_go, held("A", "begins ")]}]}],
             actions=[{"OverrideContextHelp": {"help": '""'}}, "vaCloseWorld"])]


def city_map(board):
    return [overlays("City Map", [picture("Map Picture", "city_map", 0, 0, 640, 480), *says(), *here(*board)],
                     visible=True), *buttons()]


def write():
    for number, board in BOARDS.items():
        world("CityMap" + number, "The map on a board of the city.", {"World": city_map(board)})
