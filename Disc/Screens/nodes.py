"""What screens are made of, and how they are written down.

A screen is a row of nodes with the names that the game looks for.
"""
from pathlib import Path

DISC = Path(__file__).resolve().parent.parent
LARGE, TEXT = 1.3, 1
WHITE, GOLD, NIGHT, PINK, RED = [128, 128, 128], [128, 114, 84], [22, 14, 39], [128, 0, 69], [128, 0, 0]
BERRY = [88, 12, 60]
LEFT, CENTRE, RIGHT = "left", "centre", "right"
SPIN = {"from": 0, "to": -72, "time": 1.5, "cycle": "repeat", "curve": "ease in out"}
SWAY = {"from": -1.5, "to": 1.5, "time": 2.5, "cycle": "there and back", "curve": "ease in out"}


# ---- Nodes


class Node(dict):
    """Its fields, in the order in which they are written, and its children."""

    def __init__(self, *fields, children=(), **more):
        super().__init__(*fields, **more)
        self.children = [child for child in children if child]


def make(keyword, name, x=0, y=0, children=(), **fields):
    node = Node(keyword=keyword, name=name, children=children)
    if x or y:
        node["placement"] = {"position": [x, y]}
    node.update({key: value for key, value in fields.items() if value is not None})
    if fields.get("visible") is False:
        hide(node.children)
    return node


def hide(nodes):
    for node in nodes:
        node["visible"] = False
        hide(node.children)


def moves(node, how, what="Orientation"):
    """As long as its world is there, also while it is hidden."""
    return Node(keyword="condition", name=f"{node} Moves", completion="once", actions=[{"vaAlter" + what: {"node": node} | how}])


def overlays(name, children, **fields):
    return make("overlayset", name, 0, 0, children, **fields)


def group(name, members, **fields):
    """Below its set, which is shown and hidden, switched on and off with all that it holds."""
    return make("group", name, capacity=len(members), members=members, **fields)


def in_front(node, priority=90):
    node["priority"] = priority
    for child in node.children:
        in_front(child, priority)
    return node


# ---- Pictures


def picture(name, texture, x, y, width, height=None, children=(), **fields):
    return make("textureoverlay", name, x, y, children, texture=texture, width=width, height=height or width, **fields)


def fill(name, colour, x=0, y=0, width=640, height=480, **fields):
    return make("textureoverlay", name, x, y, width=width, height=height, colour=colour, **fields)


def patch(name, texture, x, y, width, height, border=20, children=(), **fields):
    fraction = 0.5 if texture in ("capsule", "well") else 0.35  # half circles at the ends
    return make("textureboxoverlay", name, x, y, children, width=width, height=height, texture=texture, border=border,
                borderFraction=fraction, **fields)


def sky(name):
    return picture(name + " Sky", "backdrop", 0, 0, 640, 480)


def view(place):
    """In place of a sky: a wall that was built for it."""
    camera = "{keyword: camera, name: Camera, near: 15, far: 4000, fieldOfView: 0.75, placement: {position: [0, 138, 300], rotation: [0, 1, 0, 0]}}"
    return f"\n- {camera}\n- {{use: shops/{place}}}"


def shade(dark=70):
    """Darkens what a menu opens over."""
    return fill("Shade", [14, 9, 26, dark])


# ---- Texts


def text(name, x, y, width, height=30, key=None, align=CENTRE, scale=TEXT, colour=None, shadow=None, **fields):
    """It stands at its left edge, middle or right edge, as it is aligned, and grows from there."""
    node = make("stringoverlay", name, x, y, width=width, height=height, pivotX={LEFT: 0, RIGHT: 1}.get(align), font="text",
                alignX=None if align == LEFT else align, alignY=None if fields.get("wrap") else CENTRE, scale=None if scale == 1 else scale, colour=colour, key=key)
    if shadow:
        node.update(shadow=True, shadowOffset=shadow[0], shadowColour=shadow[1])
    node.update(fields)
    return node


def choice(name, x, y, width, key=None, align=CENTRE, **fields):
    """The game shows what can be chosen half transparent, so a shadow right behind it keeps it legible."""
    return text(name, x, y, width, 36, key, align, TEXT, BERRY + [64], (0, BERRY), **fields)


def bright(name, items):
    """What can be chosen is drawn half transparent, and the chosen item sinks to a quarter: below this it is twice as
    opaque, so that it stays legible."""
    return [make("textureoverlay", name, children=items, width=0, height=0, colour=[127, 127, 127, 254])]


def heading(name, key, y, width=250, x=0, **fields):
    label = text(name + " Text", 0, 5, width - 50, 36, key, scale=LARGE, shadow=(1.5, [130, 30, 80]))
    return patch(name, "ribbon", x, y, width, 50, 18, [label], **fields)


def help_line(name, key, y=-202, width=560, **fields):
    """The band lies below its text and goes with it."""
    line = text(name, 0, y, width - 80, 34, key, priority=82, **fields)
    line.children = [picture(name + " Band", "band", 0, 0, width, 36, priority=81)]
    return [line]


# ---- What several screens have


def counter(name, icon, x, y, width, back=None):
    return patch(back or name + " Background", "capsule", x, y, width, 36, 18, [picture(name + " Picture", icon, -width / 2 + 18, 0, 34)])


def slider(name, y, value):
    """The value is how far its knob stands from the middle."""
    return [patch(f"{name} Bar", "well", 96, y, 232, 22, 11), picture(f"{name} Slider", "knob", 96 + value, y, 34)]


# ---- Writing them down


def flow(value):
    if isinstance(value, bool):
        return "yes" if value else "no"
    if isinstance(value, float):
        return f"{value:g}"
    if isinstance(value, dict):
        return "{" + ", ".join(f"{key}: {flow(item)}" for key, item in value.items()) + "}"
    if isinstance(value, (list, tuple)):
        return "[" + ", ".join(map(flow, value)) + "]"
    return f'"{value}"' if value in ("Yes", "No", "On", "Off") else str(value)


def lines(node, indent=""):
    fields = {key: value for key, value in node.items() if value is not None}
    if not node.children:
        yield f"{indent}- {flow(fields)}"
        return
    mark = "- "
    for key, value in fields.items():
        yield f"{indent}{mark}{key}: {flow(value)}"
        mark = "  "
    yield f"{indent}  children:"
    for child in node.children:
        yield from lines(child, indent + "    ")


def write_file(file, comment, rows):
    path = DISC / f"{file}.yaml"
    path.parent.mkdir(exist_ok=True)
    path.write_text("\n".join([f"# {comment}", "# Written by Disc/Screens/make.py.", *rows]) + "\n")


def part(name, comment, nodes):
    """Disc/Parts/NAME.yaml. It is hidden until the game shows it."""
    for node in nodes:
        node.setdefault("visible", False)
    write_file(f"Parts/{name}", comment, [line for node in nodes for line in lines(node)])


def world(name, comment, sectors, head=(), parts=()):
    """Disc/Worlds/NAME.yaml. A sector's nodes may also be written already, as text."""
    rows = [*head, "sectors:"]
    for sector, nodes in sectors.items():
        rows += [f"  - name: {sector}"] + (["    active: no", "    shown: no"] if sector.startswith("Load Sector") else []) + ["    nodes:"]
        for node in nodes:
            rows += lines(node, "      ") if isinstance(node, Node) else ["      " + line for line in node.strip().splitlines()]
    write_file(f"Worlds/{name}", comment, rows + [f"  - {{use: {part}}}" for part in parts])
