"""Before the mirror: brushes on the left, colours on the right, and the girl between them."""
from nodes import *
from palettes import PALETTES

STAMPS = ("heart", "star", "spark", "flower", "butterfly", "moon")
BRUSHES = {"lips": (50, 1), "eyes": (75, 2), "cheeks": (100, 0), "powder": (255, 0)}  # region, and how she holds still
SIZES = dict(leftButton="Smaller", rightButton="Larger")
PLACE = {"lips": 116, "eyes": 59, "cheeks": 2, "powder": -55, "sponge": -112}
PUT_DOWN = dict(setsWipe=True, wipe=False, setsBrush=True)


def button(name, texture, x, y, kind="MakeupButton", width=52, height=None, children=(), priority=82, **settings):
    if kind not in ("MakeupButtonBrush", "MakeupButtonDecal"):
        settings["setsOnce"] = False  # a stamp stays in her hand while she looks for its colour
    return picture(name, texture, x, y, width, height, children, priority=priority, entityClass={kind: settings})


def tool(name, texture, brush, x, y, group, undo, wipes=False, **settings):
    """A brush of which one at a time is in her hand."""
    return button(name, f"tool_{texture}", x, y, "MakeupButtonBrush", brush=brush, outline="brush_outline", undoGroup=undo, normal=f"tool_{texture}", chosen=f"tool_{texture}_chosen",
                  brushes=group, pointer="pointer_brush", hotSpotX=0.06, hotSpotY=0.95, **PUT_DOWN, **SIZES, **settings)


def sponge(name, y, undo, x=-240):
    return button(name, "tool_sponge", x, y, "MakeupButtonWipe", wipeBrush="brush_eyes", undoGroup=undo, setsWipe=True, wipe=True, breathe=4, off="tool_sponge", on="tool_sponge_chosen", outline="brush_outline")


def makeup_panel():
    rows = [tool(f"Makeup {name.title()}", name, {"powder": "brush_cheeks"}.get(name, f"brush_{name}"), -240, PLACE[name], "Makeup Brushes", 10 + i, region=region, breathe=pose, **(dict(airbrush=True) if name == "powder" else {}))
            for i, (name, (region, pose)) in enumerate(BRUSHES.items())]
    return make("textureoverlay", "Makeup Panel", children=[*rows, sponge("Makeup Sponge", PLACE["sponge"], 14)], width=0, height=0)


def paint_panel():
    """Stamps take the colour that is chosen."""
    picks = [button(f"Stamp {name.title()}", f"pick_{name}", -267 + 54 * (i % 2), 117 - 54 * (i // 2), "MakeupButtonDecal", 50, region=255, breathe=0, setsBrush=True, brush=f"stamp_{name}", once=True, undoGroup=20 + i, brushes="Paint Brushes",
                    locked=f"pick_{name}_locked", unlocked=f"pick_{name}_sale", bought=f"pick_{name}", decal=i) for i, name in enumerate(STAMPS)]
    picks += [button(f"Whole {name.title()}", f"pick_{name}", x, -45, width=50, wholeFace=f"whole_{name}", undoGroup=28 + i) for i, (name, x) in enumerate((("cat", -267), ("wings", -213)))]
    return make("textureoverlay", "Paint Panel", children=[*picks, tool("Free Brush", "paint", "brush_paint", -267, -103, "Paint Brushes", 30, region=255, breathe=0), sponge("Paint Sponge", -103, 31, -213)], width=0, height=0, visible=False)


def compact(i):
    x, y = 220 + 48 * (i % 2), 114 - 112 * (i // 2)
    return button(f"Palette {i + 1}", f"palette_{i}", x, y, "MakeupButtonColourWheel", 44, 106, undoGroup=1)


def colours():
    """The slider stands as high as the game moves its knob."""
    chosen = make("textureoverlay", "Compacts", children=[*[compact(i) for i in range(4)], *help_line("Makeup Help", "MAKEUP_HELP", -210, 620, scale=0.85)], width=0, height=0)
    size = [patch("Size Well", "well", 183, -86, 20, 192, 10), button("Size", "t_interface01_buttonempty01", 183, -86, width=36, height=192, sizeSlider=0, undoGroup=2), picture("Size Knob", "knob", 183, -87, 30, priority=83),
            button("Smaller", "t_interface01_buttonempty01", 169, -400, width=1, sizeSlider=1, undoGroup=2), button("Larger", "t_interface01_buttonempty01", 169, -400, width=1, sizeSlider=0, undoGroup=2)]
    more = [button("All Palettes", "choice", 250, -74, width=92, height=38, showsWheel=True, undoGroup=1, children=[text("All Palettes Text", 0, 0, 88, 30, "MAKEUP_MORE", colour=NIGHT, scale=0.8, priority=83)]),
            button("Mirror Left", "tool_mirror", 226, -118, width=44, mirror=0, undoGroup=40), button("Mirror Right", "tool_mirror_back", 274, -118, width=44, mirror=1, undoGroup=41),
            button("Reset", "tool_again", 226, -166, width=44, resets=True, undoGroup=42), button("Wipe All", "tool_clean", 274, -166, width=44, wipesAll=True, undoGroup=43)]
    return [patch("Colour Card", "card", 224, -8, 158, 376, 22), chosen, patch("Paint Frame", "tile", 173, 138, 40, 60, 12), picture("Paint Colour", "paint_colour", 173, 138, 32, 52), *size, *more]


def wheel():
    """All palettes: up to four lie beside her."""
    places = [(-96 + 64 * (i % 4) + 32 * (i // 4), 52 - 122 * (i // 4)) for i in range(len(PALETTES))]
    rows = [button(f"Choose Palette {i + 1}", f"palette_{i}", *places[i], width=44, height=106, colourSet=f"Shades {i + 1}", worksOnWheel=True, undoGroup=1, priority=93) for i in range(len(PALETTES))]
    marks = [picture(f"Mark {i + 1}", "palette_mark", 0, 0, 52, 116, priority=94) for i in range(4)]
    return make("textureoverlay", "Palettes", children=[in_front(node, 92) for node in (patch("Palettes Card", "card", 0, -20, 310, 330, 24), heading("Palettes", "MAKEUP_CHOOSE", 140, 290), text("Palette Name", -50, -142, 200, 30, scale=0.9, colour=PINK))]
                + [*help_line("Palettes Help", "MAKEUP_PALETTES_HELP", -210, 620)] + rows + marks + [button("Palettes Done", "choice", 92, -156, width=90, height=40, worksOnWheel=True, hidesWheel=True, undoGroup=1, priority=93, children=[text("Palettes Done Text", 0, 0, 86, 30, "MAKEUP_DONE", colour=NIGHT, scale=0.9, priority=94)])],
                width=0, height=0, visible=False)


def screen():
    numbered = lambda name, count=4: [f"{name} {i + 1}" for i in range(count)]
    all_buttons = [f"Makeup {name.title()}" for name in PLACE] + [f"Stamp {name.title()}" for name in STAMPS] + ["Whole Cat", "Whole Wings", "Free Brush", "Paint Sponge", "Change Panel", "Finish", *numbered("Palette"), "Size", "All Palettes",
                   "Mirror Left", "Mirror Right", "Reset", "Wipe All", *numbered("Choose Palette", len(PALETTES)), "Palettes Done"]
    label = [text("Change Panel Text", -8, 0, 96, 30, "MAKEUP", colour=NIGHT, scale=0.67, priority=83), text("Change Panel More", 45, 1, 20, 30, "MAKEUP_OTHER", colour=PINK, scale=0.9, priority=83)]
    nodes = [patch("Tool Card", "card", -240, -1, 122, 366, 22), button("Change Panel", "choice", -240, 160, width=112, height=34, changesFacePaint=True, showsStamps=True, undoGroup=3, children=label), makeup_panel(), paint_panel(),
             button("Finish", "choice", -240, -166, width=104, height=38, finishes=True, undoGroup=4, children=[text("Finish Text", 0, 0, 100, 30, "MAKEUP_DONE", colour=NIGHT, scale=0.9, priority=83)]),
             *colours(), wheel()]
    zone = lambda name, x, width: picture(name, "pointer_hand", x, -4, width, 384, visible=False, entityClass={"OverlayZone": {"hotSpotX": 0.2, "hotSpotY": 0.14}})
    nodes.append(make("textureoverlay", "Zones", children=[zone("Left Zone", -240, 126), zone("Right Zone", 226, 162)], width=0, height=0))
    over = lambda name, size: picture(name, "brush_outline", 0, 0, size, priority=95, visible=False)
    settings = dict(face="Face", colour="Paint Colour", makeupButtons="Makeup Panel", facePaintButtons="Paint Panel", makeupButton="Makeup Lips", facePaintButton="Free Brush", zones="Zones", stamp="Stamp Preview", stampBadge="Stamp Badge",
                    compactButtons="Compacts", wheel="Palettes", wipePicture="pointer_sponge", paletteName="Palette Name", size="Size Knob", outline="Brush Outline", compacts=numbered("Palette")[:3], fourthCompact="Palette 4",
                    markers=numbered("Mark")[:3], fourthMarker="Mark 4", buttonManager="Makeup Buttons", hotSpotX=0.2, hotSpotY=0.14, speed=6)
    nodes += [over("Stamp Preview", 188), over("Stamp Badge", 90), over("Brush Outline", 188),
              picture("Pointer", "pointer_hand", 0, -30, 44, priority=96, entityClass={"MakeupPointer": settings})]
    brushes = [f"Makeup {name.title()}" for name in BRUSHES]
    return [overlays("Makeup Set", nodes), group("Makeup Buttons", all_buttons, entityClass="Button Manager"), group("Makeup Brushes", brushes), group("Paint Brushes", ["Free Brush"])]


GIRLS = (("mirel", 1, 0), ("tavi", 0.93, 8), ("quila", 1.05, -6.5), ("elowa", 0.99, 1))  # her size, and how far she is lifted


def shades():
    numbers = lambda colour: [int(colour[i:i + 2], 16) for i in (1, 3, 5)] + [255]
    return [make("refpoint", f"Shades {i + 1}", entityClass={"Makeup Colour Set": {"colours": [numbers(c) for c in colours], "forSale": f"palette_{i}_sale", "locked": "palette_locked", "look": f"palette_{i}", "number": i}}) for i, colours in enumerate(PALETTES)]


def write():
    masks = {f"mask{i + 1}": "t_makeup_mask" for i in range(4)} | {"showMask": "t_makeup_mask", "laterShowMask": "t_makeup_mask"}
    room = """
- {keyword: dynamic_light, name: Lamp, kind: 1, colour: [96, 88, 76], placement: {rotation: [-0.2, 0.94, -0.25, 0.1]}}
- {keyword: refpoint, name: Cameras, entityClass: Camera Manager}
- {keyword: camera, name: Mirror, near: 15, far: 4000, fieldOfView: 0.52, entityClass: Static Camera, placement: {position: [0, 111, 135], rotation: [0, 1, 0, 0]}}
- {use: hub/lights}
- {use: shops/room}
- {keyword: condition, name: Anywhere, completion: once, actions: [vaShowNode: {node: room_wardrobe_1, show: no}]}"""  # the studio has a mirror, too
    girls = "\n".join(f"- {{use: makeup_girl, number: {i}, body: {name}_body, size: {size}, y: {lift}}}" for i, (name, size, lift) in enumerate(GIRLS))
    face = make("refpoint", "Face", entityClass={"MakeupFace": masks})
    world("FacePaint", "A girl before her mirror, who is made up.", {"World": [room + "\n" + girls, *shades(), face, *(node for node in screen() if node)]}, ["lights: 4"])
