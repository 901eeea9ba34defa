"""Where posters and T-shirts are designed: pictures on the left, colours on the right, and the design between them."""
from nodes import *

STICKERS = (("heart", "star", "crown", "paw", "balloon"), ("butterfly", "flower", "moon", "bolt", "cherry"),
            ("snowman", "snowflake", "mitten", "carrot", "turnip"), ("note", "icecream", "cat", "rainbow", "sun"))  # a row for each page
PICTURES = ("hills", "rays", "stripes", "dots", "snow", "leaves")
INKS = {"fine": 0.05, "middle": 0.1, "broad": 0.18}  # parts of the picture
CUTS = ("tee", "tank", "long")
COLOURS = 4  # in a row and in a column of their picture


def button(name, texture, x, y, kind="PosterButton", width=50, height=None, children=(), priority=82, **settings):
    """Settings that are called like one of these have a line behind their names."""
    settings = {key.rstrip("_"): value for key, value in settings.items()}
    return picture(name, texture, x, y, width, height, children, priority=priority, entityClass={kind: settings} if settings else kind)


def labelled(name, key, x, y, kind, width=112, priority=82, **settings):
    label = text(name + " Text", 0, 0, width - 8, 30, key, colour=NIGHT, scale=0.85, priority=priority + 1)
    return button(name, "choice", x, y, kind, width, 38, [label], priority, **settings)


def panel(name, children, **more):
    """Shows and hides all that is below it."""
    return make("textureoverlay", name, children=children, width=0, height=0, **more)


def colours(name, y, height, **settings):
    """A paint box: each pan shows its part of the picture, without its edges."""
    pans = []
    for i in range(COLOURS ** 2):
        column, row = i % COLOURS, i // COLOURS
        pan = button(f"{name} {i + 1}", "colours", -240 + 28 * (column - 1.5), y + height * (1.5 - row), "PosterButtonChooseColour", 22, height - 6,
                     [patch(f"{name} {i + 1} Pan", "pan", 0, 0, 26, height - 2, 8, priority=83)], **settings)
        edges = [(place + edge) / COLOURS for place in (column, row) for edge in (0.1, 0.9)]
        pans.append(Node({**pan, **dict(zip(("leftU", "rightU", "topV", "bottomV"), edges))}, children=pan.children))
    return pans


def tools(size, *more):
    """Two columns: on top what leads to each page, then the page, then hand and bin. Stickers go into layers 2 to 30, whatever brush she holds has the last one; the picture below all is layer 0."""
    spot = lambda i: (-267 + 54 * (i % 2), 150 - 54 * (i // 2))
    sticker = lambda i, name: button(f"Decal {name.title()}", "pick_" + name, *spot(4 + i), "PosterButtonAddDecal", picture="decal_" + name, width_=size, height_=size, firstLayer=2, lastLayer=30)
    ink = lambda i, name, look, width, children=(), erases=False: button(name, "pick_" + look, *spot(4 + i), "PosterButtonAddDecal", 50, None, children, picture="ink_dot", width_=width, height_=width, stamps=True, erases=erases, firstLayer=31, lastLayer=31)
    # As large as the brush makes them.
    dots = lambda name, size: [picture(name + " Dot", "ink_dot", 0, 0, size, priority=84, colour=[108, 91, 110])]
    rows = [panel(f"Stickers {page + 1}", [sticker(i, name) for i, name in enumerate(names)]) for page, names in enumerate(STICKERS)]
    pages = {  # by the number of their tab, of which the hints know
        1: ("Stickers", [*rows, button("More Stickers", "tab_more", *spot(9), "PosterButtonTabScroll", pages=[row["name"] for row in rows])]),
        2: ("Pictures", [button(f"Base {name.title()}", "pick_" + name, *spot(4 + i), "PosterButtonSetBaseImage", layer=0, picture="base_" + name) for i, name in enumerate(PICTURES)]),
        3: ("Paint", [*[ink(i, f"Ink {name.title()}", "ink", width, dots(f"Ink {name.title()}", 10 + 11 * i)) for i, (name, width) in enumerate(INKS.items())], ink(3, "Rubber", "rubber", 0.18, erases=True), *colours("Ink Colour", -80, 21, forStamps=True)]),
        **dict(more)}
    out = [patch("Tool Card", "card", -240, 3, 124, 362, 22)]
    for i, (number, (name, children)) in enumerate(pages.items()):
        others = [other + " Panel" for other, _ in pages.values() if other != name]
        first = dict(isFirst=True) if number == 1 else {}
        linked = dict(linkedTab="First Stickers") if number == 1 else {}
        out += [button(name + " Tab", "tab_" + name.lower(), *spot(i), "PosterButtonTab", shown=name + " Panel", hidden=others, kind_=number, **first, **linked),
                panel(name + " Panel", [patch(name + " Ring", "ring", *spot(i), 60, 60, 14, priority=84), *children])]
    # It is never seen: who comes back to the stickers begins with the first page.
    out.append(button("First Stickers", "t_interface01_buttonempty01", 0, -500, "PosterButtonTab", 1, shown="Stickers 1", hidden=[f"Stickers {page + 1}" for page in range(1, len(STICKERS))], kind_=1))
    if len(pages) < 4:
        out.append(button("One Layer", "pick_eye", *spot(3), "PosterToggleForeground"))  # only what was laid down last is seen
    return [*out, button("Hand", "pick_hand", -267, -147, "PosterButtonHand"), button("Bin", "pick_bin", -213, -147, "PosterButtonBin")]


def pointer(buttons, canvas):
    settings = dict(generator="Design", carried="Carried", canvas=canvas, plain="hand_points", grab="hand_holds", decal="hand_holds", noRoom="hand_full", buttonManager="Design Buttons", hotSpotX=0.2, hotSpotY=0.14, speed=6)
    return [picture("Carried", "decal_heart", 0, 0, 28, priority=97, visible=False), picture("Pointer", "hand_points", -267, 42, 42, priority=96, entityClass={"PosterPointer": settings})]


def finish(nodes, settings):
    buttons = []

    def collect(node):
        kind = node.get("entityClass")
        name = next(iter(kind)) if isinstance(kind, dict) else kind
        if str(name).startswith(("PosterButton", "PosterToggle")):
            buttons.append(node["name"])
        for child in node.children:
            collect(child)

    for node in nodes:
        collect(node)
    shown = [*nodes, *pointer(buttons, "Canvas")]
    return [view("atelier"), make("refpoint", "Design", entityClass={"Poster Generator": settings}), overlays("Design Set", shown), group("Design Buttons", buttons, entityClass="Button Manager")]


def paper():
    return button("Ink Paper", "t_interface01_buttonempty01", 0, -500, "PosterEditLayer", 1, picture="ink_paper")


def canvas(name, x, y, size):
    return picture(name, "ink_paper", x, y, size, priority=81, blendMode=0, entityClass={"PosterOverlay": {"generator": "Design"}})


def shirt():
    cloth = (0, ("Cloth", colours("Cloth Colour", -26, 44)))
    edit = [*tools(0.66, cloth), patch("Cut Card", "card", 236, 22, 136, 108, 22),
            *[button(f"Cut {name.title()}", "pick_" + name, 196 + 40 * i, 46, "PosterButtonChangeStyle", 38, style=i) for i, name in enumerate(CUTS)],
            labelled("Ready", "MAKEUP_DONE", 236, -4, "PosterButtonTShirtFinished", editButtons="Edit Panel", finishedButtons="Slot Panel")]
    slots = [canvas("Print", 0, 2, 128), panel("Hangers", [*help_line("Hang Help", "DESIGN_HANG", -204, 600), heading("Slots", "DESIGN_WHERE", 206, 340), *sum((hanger(i, *place) for i, place in enumerate(((-240, 106), (-240, -46), (240, 106), (240, -46)))), [])]),
             labelled("Back", "DESIGN_BACK", -236, -158, "PosterButtonTab", shown="Edit Panel", hidden=["Slot Panel"], linkedTab="Stickers Tab", kind_=1, canBeHit=False)]
    nodes = [picture("Hanger", "hanger", 0, 156, 330, 165), picture("Shirt", "cut_tee", 0, 0, 330),
             panel("Edit Panel", [patch("Print Frame", "ring", 0, 2, 138, 138, 14, priority=80, colour=[127, 127, 127, 60]), canvas("Canvas", 0, 2, 128), *edit, *help_line("Design Help", "DESIGN_HELP", -204, 600)]),
             labelled("Leave", "DESIGN_LEAVE", 236, -158, "PosterButtonExitWithoutSaving"), paper(), panel("Slot Panel", slots, visible=False)]
    return finish(nodes, dict(style="Shirt", background=[255, 255, 255, 255], styles=["cut_" + name for name in CUTS]))


def hanger(i, x, y):
    """One of four: the game hangs a shirt on it, if there is one, and colours it."""
    name, print, size = f"Slot {i + 1}", f"shirt_print_{i + 1}", 112
    return [patch(name + " Card", "tile", x, y, 132, 150, 16, priority=81), picture(name + " Hanger", "hanger", x, y + 44, size, size / 2, priority=82),
            button(name, "t_interface01_buttonempty01", x, y - 9, "PosterButtonTShirt", size, priority=83, girl=i, picture=print, canBeHit=False),
            picture(name + " Print", print, x, y - 8, size * 0.39, priority=84)]


def poster():
    edit = [*tools(0.28), labelled("Ready", "DESIGN_PRINT", 236, 20, "PosterButtonBurnImage"),
            labelled("Leave", "DESIGN_LEAVE", 236, -34, "PosterButtonExitWithoutSaving"), *help_line("Design Help", "DESIGN_HELP", -204, 600)]
    nodes = [patch("Poster Frame", "panel", 0, 14, 330, 330, 18), canvas("Canvas", 0, 14, 300), panel("Tools", edit), paper()]
    return finish(nodes, dict(background=[255, 255, 255, 255]))


def write():
    world("tshirt1", "Where T-shirts are designed.", {"World": shirt()})
    world("poster", "Where posters are designed.", {"World": poster()})
