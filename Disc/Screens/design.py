"""Where posters and T-shirts are designed: pictures on the left, colours on the right, and the design between them."""
from nodes import *

DECALS = ("heart", "star", "crown", "paw", "note", "butterfly")
BASES = ("hills", "rays")
CUTS = ("tee", "tank", "long")


def button(name, texture, x, y, kind="PosterButton", width=50, height=None, children=(), priority=82, **settings):
    return picture(name, texture, x, y, width, height, children, priority=priority, entityClass={kind: settings} if settings else kind)


def labelled(name, key, x, y, kind, width=112, priority=82, **settings):
    label = text(name + " Text", 0, 0, width - 8, 30, key, colour=NIGHT, scale=0.85, priority=priority + 1)
    return button(name, "choice", x, y, kind, width, 38, [label], priority, **settings)


def tools(size):
    """What is laid onto it goes into layers 2 to 31; the picture below all is layer 0."""
    layers = dict(firstLayer=2, lastLayer=31)
    spot = lambda i: (-281 + 54 * (i % 2), 150 - 54 * (i // 2))
    rows = [button(f"Decal {name.title()}", "pick_" + name, *spot(i), "PosterButtonAddDecal", picture="decal_" + name, width_=size, height_=size, **layers) for i, name in enumerate(DECALS)]
    rows += [button(f"Base {name.title()}", "pick_" + name, *spot(6 + i), "PosterButtonSetBaseImage", layer=0, picture="base_" + name) for i, name in enumerate(BASES)]
    rows += [button(name, "pick_" + look, *spot(8 + i), "PosterButtonAddDecal", picture="ink_dot", width_=0.1, height_=0.1, stamps=True, erases=erases, **layers) for i, (name, look, erases) in enumerate((("Ink", "ink", False), ("Rubber", "rubber", True)))]
    rows += [button("Hand", "pick_hand", *spot(10), "PosterButtonHand"), button("Bin", "pick_bin", *spot(11), "PosterButtonBin")]
    for row in rows:
        settings = next(iter(row["entityClass"].values())) if isinstance(row["entityClass"], dict) else {}
        for key in ("width", "height"):
            if key + "_" in settings:
                settings[key] = settings.pop(key + "_")
    return [patch("Tool Card", "card", -254, 14, 124, 340, 22), *rows]


def colours(name, key, y, **settings):
    return [text(name + " Text", 248, y + 42, 120, 28, key, colour=PINK, scale=0.8, priority=83), button(name, "colours", 248, y, "PosterButtonChooseColour", 112, 56, **settings)]


def pointer(buttons, canvas):
    settings = dict(generator="Design", carried="Carried", canvas=canvas, plain="hand_open", grab="hand_holds", decal="hand_holds", noRoom="hand_full", buttonManager="Design Buttons", hotSpotX=0.5, hotSpotY=0.4, speed=4)
    return [picture("Carried", "decal_heart", 0, 0, 44, priority=95, visible=False), picture("Pointer", "hand_open", 0, -60, 42, priority=96, entityClass={"PosterPointer": settings})]


def finish(nodes, settings):
    buttons = []

    def collect(node):
        kind = node.get("entityClass")
        name = next(iter(kind)) if isinstance(kind, dict) else kind
        if str(name).startswith("PosterButton"):
            buttons.append(node["name"])
        for child in node.children:
            collect(child)

    for node in nodes:
        collect(node)
    shown = [*nodes, *pointer(buttons, "Canvas")]
    return [make("camera", "Camera"), make("refpoint", "Design", entityClass={"Poster Generator": settings}), overlays("Design Set", shown), group("Design Buttons", buttons, entityClass="Button Manager")]


def paper():
    return button("Ink Paper", "t_interface01_buttonempty01", 0, -500, "PosterEditLayer", 1, picture="ink_paper")


def canvas(x, y, size):
    return picture("Canvas", "ink_paper", x, y, size, priority=81, blendMode=0, entityClass={"PosterOverlay": {"generator": "Design"}})


def shirt():
    edit = [*tools(0.55), patch("Colour Card", "card", 248, 14, 136, 340, 22), *colours("Cloth Colour", "DESIGN_CLOTH", 108), *colours("Ink Colour", "DESIGN_INK", 14, forStamps=True),
            *[button(f"Cut {name.title()}", "pick_" + name, 208 + 40 * i, -50, "PosterButtonChangeStyle", 38, style=i) for i, name in enumerate(CUTS)],
            labelled("Ready", "MAKEUP_DONE", 248, -92, "PosterButtonTShirtFinished", editButtons="Edit Panel", finishedButtons="Slot Panel")]
    slots = [in_front(patch("Slot Card", "card", 0, -10, 400, 240, 24), 86), in_front(heading("Slots", "DESIGN_WHERE", 108, 340), 87)]
    slots += [patch(f"Slot {i + 1} Frame", "tile", -132 + 88 * i, -10, 84, 84, 14, priority=87) for i in range(4)]
    slots += [button(f"Slot {i + 1}", "t_print", -132 + 88 * i, -10, "PosterButtonTShirt", 68, priority=88, girl=i) for i in range(4)]
    panel = lambda name, children, **more: make("textureoverlay", name, children=children, width=0, height=0, **more)
    nodes = [sky("Design"), picture("Shirt", "cut_tee", 0, 10, 330), panel("Edit Panel", [canvas(0, 12, 128), *edit]), labelled("Leave", "DESIGN_LEAVE", 248, -132, "PosterButtonExitWithoutSaving"), *help_line("Design Help", "DESIGN_HELP", -204, 600), paper(),
             panel("Slot Panel", slots, visible=False)]
    return finish(nodes, dict(style="Shirt", background=[255, 111, 156, 255], styles=["cut_" + name for name in CUTS]))


def poster():
    nodes = [sky("Design"), patch("Poster Frame", "panel", 0, 14, 330, 330, 18), canvas(0, 14, 300), *tools(0.28), patch("Colour Card", "card", 248, 64, 136, 150, 22), *colours("Ink Colour", "DESIGN_INK", 54, forStamps=True),
             labelled("Ready", "DESIGN_PRINT", 248, -60, "PosterButtonBurnImage"), labelled("Leave", "DESIGN_LEAVE", 248, -108, "PosterButtonExitWithoutSaving"), *help_line("Design Help", "DESIGN_HELP", -204, 600), paper()]
    return finish(nodes, dict(background=[255, 255, 255, 255]))


PAGES = {}


def write():
    world("tshirt1", "Where T-shirts are designed.", {"World": shirt()}, ["packages: [design]"])
    world("poster", "Where posters are designed.", {"World": poster()}, ["packages: [design]"])
