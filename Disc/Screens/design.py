"""Where posters and T-shirts are designed: what goes onto them on the left, what ends it on the right, and the design
between them. All of it lies above what is said."""
from nodes import *

STICKERS = (  # a row for each page
    ("heart", "star", "crown", "paw", "balloon", "frog", "duck"),
    ("butterfly", "flower", "moon", "bolt", "cherry", "unicorn", "rocket"),
    ("snowman", "snowflake", "mitten", "carrot", "turnip", "sock", "dumpling"),
    ("note", "icecream", "cat", "rainbow", "sun", "dino", "strawberry"),
)
PICTURES = "hills", "rays", "stripes", "dots", "snow", "leaves"
INKS = {"fine": 0.05, "middle": 0.1, "broad": 0.18}  # parts of the picture
CUTS = "tee", "tank", "long"
COLOURS = 4  # in a row and in a column of their picture
FAR = -500  # out of sight


def button(name, texture, x, y, kind, settings=None, width=50, height=None, children=(), priority=82):
    return picture(name, texture, x, y, width, height, children, priority=priority,
                   entityClass={kind: settings} if settings else kind)


def labelled(name, key, x, y, kind, settings=None):
    label = text(name + " Text", 0, 0, 104, 30, key, colour=NIGHT, scale=0.85, priority=83)
    return button(name, "choice", x, y, kind, settings, 112, 38, [label])


# ---- The tools: two columns, on top what leads to each page, then the page; on the right hand and bin


def spot(i):
    return -267 + 54 * (i % 2), 189 - 52 * (i // 2)


FIRST = 4  # of the spots that a page has


def stickers(size):
    """They go into layers 2 to 30."""
    pages = []
    for page, names in enumerate(STICKERS):
        pages.append(holder(f"Stickers {page + 1}", [
            button(f"Decal {name.title()}", "pick_" + name, *spot(FIRST + i), "PosterButtonAddDecal",
                   {"picture": "decal_" + name, "width": size, "height": size, "firstLayer": 2, "lastLayer": 30})
            for i, name in enumerate(names)]))
    turn = {"pages": [page["name"] for page in pages]}
    return [*pages, button("More Stickers", "tab_more", *spot(11), "PosterButtonTabScroll", turn)]


def pictures():
    """The one that is chosen lies below all, in layer 0."""
    return [button(f"Base {name.title()}", "pick_" + name, *spot(FIRST + i), "PosterButtonSetBaseImage",
                   {"layer": 0, "picture": "base_" + name}) for i, name in enumerate(PICTURES)]


def brush(i, name, look, size, erases, children=()):
    """Whichever she holds has the last layer."""
    settings = {"picture": "ink_dot", "width": size, "height": size, "stamps": True, "erases": erases,
                "firstLayer": 31, "lastLayer": 31}
    return button(name, look, *spot(FIRST + i), "PosterButtonAddDecal", settings, children=children)


def paint():
    brushes = []
    for i, (name, size) in enumerate(INKS.items()):
        name = f"Ink {name.title()}"
        dot = picture(name + " Dot", "ink_dot", 0, 0, 10 + 11 * i, priority=84, colour=[108, 91, 110])
        brushes.append(brush(i, name, "pick_ink", size, False, [dot]))
    rubber = brush(len(INKS), "Rubber", "pick_rubber", 0.18, True)
    return [*brushes, rubber, *colours("Ink Colour", -52, 21, {"forStamps": True})]


def colours(name, y, height, settings=None):
    """A paint box without gaps: each pan shows its part of the picture, without its edges."""
    pans = []
    for i in range(COLOURS ** 2):
        column, row = i % COLOURS, i // COLOURS
        rim = patch(f"{name} {i + 1} Pan", "pan", 0, 0, 28, height, 8, priority=83)
        pan = button(f"{name} {i + 1}", "colours", -240 + 28 * (column - 1.5), y + height * (1.5 - row),
                     "PosterButtonChooseColour", settings, 28, height, [rim])
        pan.update(leftU=(column + 0.1) / COLOURS, rightU=(column + 0.9) / COLOURS,
                   topV=(row + 0.1) / COLOURS, bottomV=(row + 0.9) / COLOURS)
        pans.append(pan)
    return pans


def tools(pages):
    """Each page has the number of its tab, of which the hints know, its name and what is on it."""
    shown = [patch("Tool Card", "card", -240, 53, 124, 330, 22)]
    for i, (number, name, children) in enumerate(pages):
        others = [f"{other} Panel" for _, other, _ in pages if other != name]
        settings = {"shown": f"{name} Panel", "hidden": others, "kind": number}
        if name == "Stickers":
            settings |= {"isFirst": True, "linkedTab": "First Stickers"}
        ring = patch(name + " Ring", "ring", *spot(i), 60, 60, 14, priority=84)
        shown += [button(name + " Tab", "tab_" + name.lower(), *spot(i), "PosterButtonTab", settings),
                  holder(name + " Panel", [ring, *children])]
    # It is never seen: who comes back to the stickers begins with the first page.
    later = [f"Stickers {page + 1}" for page in range(1, len(STICKERS))]
    shown.append(button("First Stickers", EMPTY, 0, FAR, "PosterButtonTab",
                        {"shown": "Stickers 1", "hidden": later, "kind": 1}, 1))
    return shown


def hand_and_bin():
    return [patch("Hand Card", "card", 236, 172, 124, 68, 22),
            button("Hand", "pick_hand", 209, 172, "PosterButtonHand"),
            button("Bin", "pick_bin", 263, 172, "PosterButtonBin")]


def bin_help():
    """The game throws away only what the hand has brought, and what doesn't work says nothing."""
    is_there = {"all": [seen("Bin"), {"vfInTriggerZone": {"node": "Pointer", "trigger": "Bin Box"}}]}
    begins, ends = ([{"vaShowNode": {"node": f"{name} Help", "show": (name == "Bin") == there}}
                     for name in ("Bin", "Design")] for there in (True, False))
    return as_long_as("Bin Help", is_there, seen("Bin Help"), begins, ends)


# ---- What both have


def canvas(name, x, y, size):
    return picture(name, "ink_paper", x, y, size, priority=81, blendMode=0,
                   entityClass={"PosterOverlay": {"generator": "Design"}})


def paper():
    return button("Ink Paper", EMPTY, 0, FAR, "PosterEditLayer", {"picture": "ink_paper"}, 1)


def pointer():
    """And what it carries. The game presses with the middle of some hands and with the edge of others, and lays things
    down below the middle. So the hand is one unit large, where all these are one, and scaled."""
    settings = {"generator": "Design", "carried": "Carried", "canvas": "Canvas", "plain": "hand_points",
                "grab": "hand_holds", "decal": "hand_points", "noRoom": "hand_full", "buttonManager": "Design Buttons",
                "hotSpotX": 0.5, "hotSpotY": 0.5, "speed": 6}
    hand = picture("Pointer", "hand_points", -267, 85, 1, priority=96, entityClass={"PosterPointer": settings})
    hand["placement"]["scale"] = [64, 64, 1]
    return [picture("Carried", "decal_heart", 0, 0, 28, priority=97, visible=False, pivotX=0.3, pivotY=0.2), hand]


def buttons(nodes):
    """All among them and below them."""
    for node in nodes:
        kind = node.get("entityClass", "")
        if isinstance(kind, dict):
            kind, = kind
        if kind.startswith(("PosterButton", "PosterToggle")):
            yield node
        yield from buttons(node.children)


def screen(nodes, settings):
    return [*view("atelier"), make("refpoint", "Design", entityClass={"Poster Generator": settings}),
            overlays("Design Set", [*nodes, help_line("Bin Help", "DESIGN_BIN", 600, visible=False), *pointer()]),
            group("Design Buttons", [node["name"] for node in buttons(nodes)], entityClass="Button Manager"),
            *grow(buttons(nodes)), *bin_help()]


# ---- Shirts: first one is designed, then it gets a hanger


def cuts():
    return [patch("Cut Card", "card", 236, 62, 136, 108, 22),
            *[button(f"Cut {name.title()}", "pick_" + name, 196 + 40 * i, 86, "PosterButtonChangeStyle", {"style": i},
                     38) for i, name in enumerate(CUTS)],
            labelled("Ready", "MAKEUP_DONE", 236, 32, "PosterButtonTShirtFinished",
                     {"editButtons": "Edit Panel", "finishedButtons": "Slot Panel"})]


def hanger(i, x, y):
    """One of four: the game hangs a shirt on it, if there is one, and colours it. The last one comes up under the hand
    that has pressed "Ready"."""
    name, print, size = f"Slot {i + 1}", f"shirt_print_{i + 1}", 112
    return [patch(name + " Card", "tile", x, y, 132, 150, 16, priority=81),
            picture(name + " Hanger", "hanger", x, y + 46, size, size / 2, priority=82),
            button(name, EMPTY, x, y - 3, "PosterButtonTShirt", {"girl": i, "picture": print, "canBeHit": False}, size,
                   priority=83),
            picture(name + " Print", print, x, y - 2, size * 0.39, priority=84)]


def hangers():
    back = {"shown": "Edit Panel", "hidden": ["Slot Panel"], "linkedTab": "Stickers Tab", "kind": 1, "canBeHit": False}
    return holder("Slot Panel", [
        canvas("Print", 0, 2, 128),
        holder("Hangers", [
            help_line("Hang Help", "DESIGN_HANG", 600), heading("Slots", "DESIGN_WHERE", 206, 340),
            *hanger(0, -240, 157), *hanger(1, -240, 4), *hanger(2, 240, 157), *hanger(3, 240, 4)]),
        labelled("Back", "DESIGN_BACK", -236, -92, "PosterButtonTab", back)], visible=False)


def shirt():
    pages = [(1, "Stickers", stickers(0.66)), (2, "Pictures", pictures()), (3, "Paint", paint()),
             (0, "Cloth", colours("Cloth Colour", 2, 44))]
    edit = [patch("Print Frame", "ring", 0, 2, 138, 138, 14, priority=80, colour=[127, 127, 127, 60]),
            canvas("Canvas", 0, 2, 128), *tools(pages), *hand_and_bin(), *cuts(),
            help_line("Design Help", "DESIGN_HELP", 600)]
    nodes = [picture("Hanger", "hanger", 0, 156, 330, 165), picture("Shirt", "cut_tee", 0, 0, 330),
             holder("Edit Panel", edit), labelled("Leave", "DESIGN_LEAVE", 236, -92, "PosterButtonExitWithoutSaving"),
             paper(), hangers()]
    styles = ["cut_" + name for name in CUTS]
    sky_blue = [143, 208, 245, 255]  # the brush begins with white
    return screen(nodes, {"style": "Shirt", "background": sky_blue, "styles": styles})


def poster():
    pages = [(1, "Stickers", stickers(0.28)), (2, "Pictures", pictures()), (3, "Paint", paint())]
    last_only = button("One Layer", "pick_eye", *spot(3), "PosterToggleForeground")  # shows what was laid down last
    edit = [*tools(pages), last_only, *hand_and_bin(),
            labelled("Ready", "DESIGN_PRINT", 236, 32, "PosterButtonBurnImage"),
            labelled("Leave", "DESIGN_LEAVE", 236, -92, "PosterButtonExitWithoutSaving"),
            help_line("Design Help", "DESIGN_HELP", 600)]
    nodes = [patch("Poster Frame", "panel", 0, 14, 330, 330, 18), canvas("Canvas", 0, 14, 300), holder("Tools", edit),
             paper()]
    return screen(nodes, {"background": [255, 255, 255, 255]})


def write():
    world("tshirt1", "Where T-shirts are designed.", {"World": shirt()})
    world("poster", "Where posters are designed.", {"World": poster()})
