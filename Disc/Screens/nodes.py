"""What screens are made of, and how they are written down.

A screen is a row of nodes with the names that the game looks for. Places count from the middle of the screen, which is
640 x 480 large.
"""
from pathlib import Path

DISC = Path(__file__).resolve().parent.parent
LARGE, TEXT, CHOICE = 1.3, 1, 0.85
WHITE, GOLD, NIGHT, PINK, RED = [128, 128, 128], [128, 114, 84], [22, 14, 39], [128, 0, 69], [128, 0, 0]
BERRY = [88, 12, 60]
SHADOW = [43, 27, 77]
SHADE = [84, 68, 92]  # of girls and people, where no light falls
LEFT, CENTRE, RIGHT = "left", "centre", "right"
SPIN = {"from": 0, "to": -72, "time": 1.5, "cycle": "repeat", "curve": "ease in out"}
SWAY = {"from": -1.5, "to": 1.5, "time": 2.5, "cycle": "there and back", "curve": "ease in out"}
EMPTY = "t_interface01_buttonempty01"  # a picture that shows nothing, for places that can be hit


# ---- Nodes


class Node(dict):
    """Its fields, in the order in which they are written, and its children."""

    def __init__(self, children=(), **fields):
        super().__init__(**fields)
        self.children = list(children)


def make(keyword, name, x=0, y=0, children=(), **fields):
    node = Node(children, keyword=keyword, name=name)
    if x or y:
        node["placement"] = {"position": [x, y]}
    return add_fields(node, fields)


def add_fields(node, fields):
    """What is hidden hides its children, too."""
    node.update({key: value for key, value in fields.items() if value is not None})
    if fields.get("visible") is False:
        hide(node.children)
    return node


def use(part, **settings):
    """Puts in a part of Disc/Parts."""
    return Node(use=part, **settings)


def hide(nodes):
    for node in nodes:
        node["visible"] = False
        hide(node.children)


def numbered(name, count):
    return [f"{name} {i + 1}" for i in range(count)]


def moves(node, how):
    """Turns as long as its world is there, also while it is hidden."""
    turn = {"vaAlterOrientation": {"node": node} | how}
    return Node(keyword="condition", name=f"{node} Moves", completion="once", actions=[turn])


def seen(node):
    return {"vfNodeVisible": {"node": node}}


def as_long_as(name, when, has_begun, begins, ends):
    """Also when it holds from the start."""
    return [Node(keyword="condition", name=f"{name} Begins", conditions=[when, {"none": [has_begun]}], actions=begins),
            Node(keyword="condition", name=f"{name} Ends", conditions=[has_begun, {"none": [when]}], actions=ends)]


def seen_while(nodes, when):
    """Of several, the first tells whether they are seen."""
    begins, ends = ([{"vaShowNode": {"node": node, "show": show}} for node in nodes] for show in (True, False))
    return as_long_as(nodes[0], when, seen(nodes[0]), begins, ends)


def overlays(name, children, **fields):
    return make("overlayset", name, 0, 0, children, **fields)


def holder(name, children, x=0, y=0, **fields):
    """Not seen itself, it shows, hides and moves all that is below it."""
    return make("textureoverlay", name, x, y, children, width=0, height=0, **fields)


def group(name, members, **fields):
    """Below its set, which is shown and hidden, switched on and off with all that it holds."""
    return make("group", name, capacity=len(members), members=members, **fields)


def menu(name, items, **fields):
    """Lets one of the items be chosen. It is much larger; if it breathed, it would look switched off half of the time."""
    return group(name, [item["name"] for item in items], entityClass={"Menu": {"pulseTime": 0, "chosenScale": 1.4}},
                 **fields)


def table(name, kind, rows, **more):
    return Node(keyword="datatable", name=name, rowClass=kind, rows=rows, **more)


def hand_box(name, x, y, width, height):
    """Tells whether the pointer is there."""
    return Node(keyword="trigger_box", name=name, placement={"position": [x, y, 0]},
                minimum=[-width / 2, -height / 2, -50], maximum=[width / 2, height / 2, 50])


def grow(buttons, tip=(0, 0)):
    """What lies below the fingertip, which is so far from the pointer's place, is larger. Buttons can share a place."""
    places = {}
    for node in buttons:
        if node["width"] > 1:
            name = node["name"]
            around = [f"{name} Card", f"{name} Hanger"] if name.startswith("Slot") else []
            place = *node["placement"]["position"], node["width"], node["height"]
            places.setdefault(place, []).extend([name, *around])
    for (x, y, width, height), names in places.items():
        box = f"{names[0]} Box"
        yield hand_box(box, x - tip[0], y - tip[1], width, height)
        size = round(1 + 10 / width, 2)
        for when, scale in ("", size), ("ends ", 1):  # the hand may be there from the start
            yield Node(keyword="condition", name=f"{box} {'Is Left' if when else 'Has Hand'}",
                       conditions=[{f"{when}vfInTriggerZone": {"node": "Pointer", "trigger": box}}],
                       actions=[{"vaAlterToScale": {"node": name, "value": [scale] * 2, "time": 0.1}}
                                for name in names])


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
    """A picture that stretches between its corners."""
    fraction = 0.5 if texture in ("capsule", "well") else 0.35  # half circles at the ends
    return make("textureboxoverlay", name, x, y, children, width=width, height=height, texture=texture, border=border,
                borderFraction=fraction, **fields)


def sky(name):
    return picture(name + " Sky", "backdrop", 0, 0, 640, 480)


def view(place):
    """In place of a sky: a wall that was built for it."""
    placement = {"position": [0, 138, 300], "rotation": [0, 1, 0, 0]}
    camera = Node(keyword="camera", name="Camera", near=15, far=4000, fieldOfView=0.75, placement=placement)
    return [camera, use(f"shops/{place}")]


def lit_room():
    """What each room has in which somebody is seen."""
    return [Node(keyword="refpoint", name="Cameras", entityClass="Camera Manager"), use("hub/lights")]


def shade(dark=70):
    """Darkens what a menu opens over."""
    return fill("Shade", [14, 9, 26, dark])


# ---- Texts


def text(name, x, y, width, height=30, key=None, align=CENTRE, scale=TEXT, colour=None, shadow=None, children=(),
         **more):
    """It stands at its left edge, middle or right edge, as it is aligned, and grows from there."""
    node = make("stringoverlay", name, x, y, children, width=width, height=height,
                pivotX={LEFT: 0, RIGHT: 1}.get(align), font="text", alignX=None if align == LEFT else align,
                alignY=None if more.get("wrap") else CENTRE, scale=None if scale == TEXT else scale, colour=colour,
                key=key)
    if shadow:
        node.update(shadow=True, shadowOffset=shadow[0], shadowColour=shadow[1])
    return add_fields(node, more)


def choice(name, x, y, width, key=None, align=CENTRE, **fields):
    """The game shows what can be chosen half transparent, so a shadow right behind it keeps it legible."""
    return text(name, x, y, width, 36, key, align, CHOICE, BERRY + [64], (0, BERRY), **fields)


def bright(name, items):
    """What can be chosen is drawn half transparent, and the chosen item sinks to a quarter: below this it is twice as
    opaque, so that it stays legible."""
    return holder(name, items, colour=[127, 127, 127, 254])


def heading(name, key, y, width=250, x=0):
    label = text(name + " Text", 0, 5, width - 50, 36, key, scale=LARGE, shadow=(1.5, [130, 30, 80]))
    return patch(name, "ribbon", x, y, width, 50, 18, [label])


HELP = -222  # where it stands what the buttons do: as low as can be, for the arrow lies at the girl's feet


def help_line(name, key, width=560, y=HELP, x=0, **fields):
    """The band lies below its text and goes with it."""
    band = picture(name + " Band", "band", 0, 0, width, 36, priority=81)
    return text(name, x, y, width - 80, 34, key, children=[band], priority=82, **fields)


# ---- What several screens have


def not_yours(port, key, inputs):
    """Somebody presses, but the game listens to the other pad: for a while a line says so, in place of the help."""
    name, away = f"Not Pad {port + 1}", HELP - 60
    line = holder(f"{name} Line", [fill(f"{name} Ground", [25, 16, 44], width=640, height=36),
                                   text(f"{name} Text", 0, 0, 600, 34, key, scale=0.9)], 0, away)
    moves = [{"vaAlterToPosition": {"node": line["name"], "value": [0, place], "delay": delay}}
             for place, delay in ((HELP, 0), (away, 4))]
    return [
        overlays(f"{name} Set", [line], priorities=["none", "none", 97]),
        Node(keyword="controller", name=name, port=port,
             channels=[{"name": "Press", "bindings": [{"input": button} for button in inputs]}]),
        Node(keyword="condition", name=f"{name} Is Pressed", actions=moves,
             conditions=[{"begins vfTestInputChannel": {"node": name, "channel": 0, "value": 0.5}}])]


def counter(name, icon, x, y, width, back=None):
    """The number on it is a text of its own."""
    sign = picture(name + " Picture", icon, -width / 2 + 18, 0, 34)
    return patch(back or name + " Background", "capsule", x, y, width, 36, 18, [sign])


def slider(name, y, value):
    """The value is how far its knob stands from the middle."""
    return [patch(f"{name} Bar", "well", 96, y, 232, 22, 11), picture(f"{name} Slider", "knob", 96 + value, y, 34)]


# ---- Writing them down


def flow(value):
    """YAML on one line. In quotes stands what would be read as yes or no."""
    if isinstance(value, bool):
        return "yes" if value else "no"
    if isinstance(value, float):
        return f"{value:g}"
    if isinstance(value, dict):
        return "{" + ", ".join(f"{key}: {flow(item)}" for key, item in value.items()) + "}"
    if isinstance(value, (list, tuple)):
        return "[" + ", ".join(map(flow, value)) + "]"
    return f'"{value}"' if value in ("Yes", "No", "On", "Off") else str(value)


def lines(nodes, indent=""):
    """One for each node, and one for each field of those that have children."""
    for node in nodes:
        if not node.children:
            yield f"{indent}- {flow(node)}"
            continue
        mark = "- "
        for key, value in node.items():
            yield f"{indent}{mark}{key}: {flow(value)}"
            mark = "  "
        yield f"{indent}  children:"
        yield from lines(node.children, indent + "    ")


def write_file(file, comment, rows):
    path = DISC / f"{file}.yaml"
    path.parent.mkdir(exist_ok=True)
    path.write_text("\n".join([f"# {comment}", "# Written by Disc/Screens/make.py.", *rows]) + "\n")


def part(name, comment, nodes):
    """Disc/Parts/NAME.yaml."""
    write_file(f"Parts/{name}", comment, lines(nodes))


def hidden_part(name, comment, nodes):
    """What isn't said to be seen waits until the game shows it."""
    for node in nodes:
        node.setdefault("visible", False)
    part(name, comment, nodes)


def world(name, comment, sectors, lights=0, ambient=None, hidden=(), parts=()):
    """Disc/Worlds/NAME.yaml: the nodes of each sector. Those that are hidden wait until the game shows them."""
    rows = [f"lights: {lights}"] if lights else []
    rows.append("sectors:")
    for sector, nodes in sectors.items():
        rows.append(f"  - name: {sector}")
        if ambient:
            rows.append(f"    atmosphere: {{ambientColour: {ambient}}}")
        if sector in hidden:
            rows += ["    active: no", "    shown: no"]
        rows += ["    nodes:", *lines(nodes, "      ")]
    write_file(f"Worlds/{name}", comment, rows + [f"  - {{use: {part}}}" for part in parts])
