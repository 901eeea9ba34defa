"""Before the mirror: brushes on the left, colours on the right, and the girl between them. What Odile speaks of lies
above her words."""
from girls import GIRLS
from nodes import *
from palettes import PALETTES
from two import dresser

# Where a brush lies, its shape, the part of the face that it paints, and how she holds still for it.
BRUSHES = {
    "lips": (154, "brush_lips", 50, 1),
    "eyes": (104, "brush_eyes", 75, 2),
    "cheeks": (54, "brush_cheeks", 100, 0),
    "powder": (4, "brush_cheeks", 255, 0),
}
SPONGE = -46  # where it lies below them
STAMPS = "heart", "star", "spark", "flower", "butterfly", "moon"
LIFTED = 0, 8, -6.5, 1  # each girl, so that her face is in the mirror

HOT_SPOT = {"hotSpotX": 0.2, "hotSpotY": 0.14}  # of the hand that points, and of brush and sponge


def button(name, texture, x, y, settings, width=48, height=None, children=(), priority=82, kind="MakeupButton"):
    if kind not in ("MakeupButtonBrush", "MakeupButtonDecal"):
        settings = settings | {"setsOnce": False}  # a stamp stays in her hand while she looks for its colour
    return picture(name, texture, x, y, width, height, children, priority=priority, entityClass={kind: settings})


def label(name, key, width, scale, priority=83):
    return text(name + " Text", 0, 0, width, 30, key, colour=NIGHT, scale=scale, priority=priority)


# ---- On the left: what she holds. Undo groups are the numbers of what can be taken back together


def tool(name, texture, brush, x, y, brushes, undo, **settings):
    """Of all these one at a time is in her hand."""
    return button(name, f"tool_{texture}", x, y, {
        "brush": brush, "outline": "brush_outline", "undoGroup": undo, "normal": f"tool_{texture}",
        "chosen": f"tool_{texture}_chosen", "brushes": brushes, "pointer": "pointer_brush", **HOT_SPOT,
        "setsWipe": True, "wipe": False, "setsBrush": True, "leftButton": "Smaller", "rightButton": "Larger",
        **settings}, kind="MakeupButtonBrush")


def sponge(name, x, y, brushes, undo):
    """One of the brushes, so that these aren't in her hand with it."""
    return tool(name, "sponge", "brush_eyes", x, y, brushes, undo, region=-1, wipe=True, wipeBrush="brush_eyes",
                breathe=4)


def makeup_panel():
    brushes = []
    for i, (name, (y, shape, region, pose)) in enumerate(BRUSHES.items()):
        more = {"airbrush": True} if name == "powder" else {}
        brushes.append(tool(f"Makeup {name.title()}", name, shape, -240, y, "Makeup Brushes", 10 + i,
                            region=region, breathe=pose, **more))
    return holder("Makeup Panel", [*brushes, sponge("Makeup Sponge", -240, SPONGE, "Makeup Brushes", 14)])


def stamp(i, name):
    """It takes the colour that is chosen."""
    return button(f"Stamp {name.title()}", f"pick_{name}", -267 + 54 * (i % 2), 154 - 50 * (i // 2), {
        "region": 255, "breathe": 0, "setsBrush": True, "brush": f"stamp_{name}", "once": True, "undoGroup": 20 + i,
        "brushes": "Paint Brushes", "locked": f"pick_{name}_locked", "unlocked": f"pick_{name}_sale",
        "bought": f"pick_{name}", "decal": i}, kind="MakeupButtonDecal")


HAND = {"region": 255, "breathe": 0, "setsBrush": True, "setsWipe": True, "wipe": False, "brushes": "Paint Brushes",
        "pointer": "pointer_hand", **HOT_SPOT}


def empty_hand():
    """What the game takes after each stamp: with a brush, one more press would leave a blot beside it."""
    return button("Empty Hand", EMPTY, -240, -400, HAND, 1, kind="MakeupButtonBrush")


def whole_face(name, x, undo):
    """It empties her hand, too: who takes a brush anew can take back what she paints on it, and keeps the rest."""
    return button(f"Whole {name.title()}", f"pick_{name}", x, 4, HAND | {
        "wholeFace": f"whole_{name}", "undoGroup": undo, "setsOnce": False}, kind="MakeupButtonBrush")


def paint_panel():
    left, right = -267, -213
    return holder("Paint Panel", [
        *[stamp(i, name) for i, name in enumerate(STAMPS)],
        whole_face("cat", left, 28), whole_face("wings", right, 29),
        tool("Free Brush", "paint", "brush_paint", left, -46, "Paint Brushes", 30, region=255, breathe=0),
        empty_hand(),
        sponge("Paint Sponge", right, -46, "Paint Brushes", 31),
        patch("Stamps For Sale Card", "card", -240, -139, 122, 32, 14),
        text("Stamps For Sale", -240, -139, 114, 26, "MAKEUP_SALE", colour=NIGHT, scale=0.6, priority=83)], visible=False)


def tools():
    change = [text("Change Panel Text", -8, 0, 96, 30, "MAKEUP", colour=NIGHT, scale=0.67, priority=83),
              text("Change Panel More", 45, 1, 20, 30, "MAKEUP_OTHER", colour=PINK, scale=0.9, priority=83)]
    return [
        patch("Tool Card", "card", -240, 50, 122, 336, 22),
        button("Change Panel", "choice", -240, 197, {"changesFacePaint": True, "showsStamps": True, "undoGroup": 3},
               112, 34, change),
        makeup_panel(), paint_panel(),
        button("Finish", "choice", -240, -92, {"finishes": True, "undoGroup": 4}, 104, 38,
               [label("Finish", "MAKEUP_DONE", 100, 0.9)])]


# ---- On the right: colours, the size of the brush, and what changes all of the face


def compacts():
    """The four palettes beside her."""
    palettes = [button(name, f"palette_{i}", 220 + 48 * (i % 2), 153 - 110 * (i // 2), {"undoGroup": 1}, 44, 106,
                       kind="MakeupButtonColourWheel") for i, name in enumerate(numbered("Palette", 4))]
    return holder("Compacts", [*palettes, help_line("Makeup Help", "MAKEUP_HELP", 620, scale=0.85)])


def brush_size():
    """The slider stands as high as the game moves its knob. L and R press two buttons that aren't seen."""
    return [patch("Size Well", "well", 183, -86, 20, 192, 10),
            button("Size", EMPTY, 183, -86, {"sizeSlider": 0, "undoGroup": 2}, 36, 192),
            picture("Size Knob", "knob", 183, -87, 30, priority=83),
            button("Smaller", EMPTY, 169, -400, {"sizeSlider": 1, "undoGroup": 2}, 1),
            button("Larger", EMPTY, 169, -400, {"sizeSlider": 0, "undoGroup": 2}, 1)]


def colours():
    return [
        patch("Colour Card", "card", 224, 15, 158, 406, 22), compacts(),
        patch("Paint Frame", "tile", 173, 174, 40, 60, 12), picture("Paint Colour", "paint_colour", 173, 174, 32, 52),
        *brush_size(),
        button("All Palettes", "choice", 250, -36, {
            "showsWheel": True, "leftButton": "Palettes Done", "rightButton": "Palettes Done", "undoGroup": 1}, 92, 38,
               [label("All Palettes", "MAKEUP_MORE", 88, 0.8)]),
        button("Mirror Left", "tool_mirror", 226, -84, {"mirror": 0, "undoGroup": 40}, 44),
        button("Mirror Right", "tool_mirror_back", 274, -84, {"mirror": 1, "undoGroup": 41}, 44),
        button("Reset", "tool_again", 226, -134, {"resets": True, "undoGroup": 42}, 44),
        button("Wipe All", "tool_clean", 274, -134, {"wipesAll": True, "undoGroup": 43}, 44)]


def all_palettes():
    """Up to four of them lie beside her. What can't be pressed meanwhile is dark. L and R close them, too."""
    palettes = []
    for i in range(len(PALETTES)):
        column, row = i % 4, i // 4
        palettes.append(button(
            f"Choose Palette {i + 1}", f"palette_{i}", -96 + 64 * column + 32 * row, 112 - 114 * row,
            {"colourSet": f"Shades {i + 1}", "worksOnWheel": True, "undoGroup": 1}, 44, 106, priority=93))
    done = button("Palettes Done", "choice", 92, -92, {
        "worksOnWheel": True, "hidesWheel": True, "leftButton": "Smaller", "rightButton": "Larger", "undoGroup": 1},
                  90, 40, [label("Palettes Done", "MAKEUP_DONE", 86, 0.9, 94)], 93)
    told = in_front(help_line("Palettes Help", "MAKEUP_PALETTES_HELP", 620), 93)
    told.children[0]["priority"] = 92
    return holder("Palettes", [
        in_front(shade(), 91), in_front(patch("Palettes Card", "card", 0, 42, 310, 326, 24), 92),
        in_front(heading("Palettes", "MAKEUP_CHOOSE", 198, 290), 92),
        in_front(text("Palette Name", -50, -80, 200, 30, scale=0.9, colour=PINK), 92),
        told, *palettes,
        *[picture(name, "palette_mark", 0, 0, 52, 116, priority=94) for name in numbered("Mark", 4)], done],
        visible=False)


# ---- The hand


def zones():
    """Where the hand points; between them it holds the brush."""
    return holder("Zones", [
        picture(name, "pointer_hand", x, 15, width, 406, visible=False, entityClass={"OverlayZone": HOT_SPOT})
        for name, x, width in (("Left Zone", -240, 126), ("Right Zone", 226, 162))])


def pointer():
    """And what shows on her face where its paint would go."""
    settings = {
        "face": "Face", "colour": "Paint Colour", "makeupButtons": "Makeup Panel", "facePaintButtons": "Paint Panel",
        "makeupButton": "Makeup Lips", "facePaintButton": "Empty Hand", "zones": "Zones", "stamp": "Stamp Preview",
        "stampBadge": "Stamp Badge", "compactButtons": "Compacts", "wheel": "Palettes",
        "wipePicture": "pointer_sponge", "paletteName": "Palette Name", "size": "Size Knob",
        "outline": "Brush Outline", "compacts": numbered("Palette", 3), "fourthCompact": "Palette 4",
        "markers": numbered("Mark", 3), "fourthMarker": "Mark 4", "buttonManager": "Makeup Buttons", **HOT_SPOT,
        "speed": 6}
    shown = [picture(name, "brush_outline", 0, 0, size, priority=95, visible=False)
             for name, size in (("Stamp Preview", 188), ("Stamp Badge", 90), ("Brush Outline", 188))]
    chooses = picture("Palette Hand", "pointer_hand", 0, 0, 44, priority=96, visible=False)
    hand = picture("Pointer", "pointer_hand", 19, -48, 44, children=[chooses], priority=96,
                   entityClass={"MakeupPointer": settings})
    return [*shown, hand]


def chooses():
    """Among all palettes she would still hold the brush, and the game shows its ring."""
    def shows(name, when, hand):
        ring = [127, 127, 127, 0 if hand else 127]
        return Node(keyword="condition", name=name, conditions=[{f"{when} vfNodeVisible": {"node": "Palettes"}}],
                    actions=[{"vaShowNode": {"node": "Palette Hand", "show": hand}},
                             {"vaShowNode": {"node": "Pointer", "show": not hand}},
                             {"vaAlterToColour": {"node": "Brush Outline", "value": ring}}])

    return [shows("Palettes Are Seen", "begins", True), shows("Palettes Are Gone", "ends", False)]


def grows(nodes):
    """All that the hand presses, but what has a place for each colour or size. Among all palettes it is a brush."""
    for node in nodes:
        kind = node.get("entityClass", {})
        if "MakeupButton" in str(kind) and "ColourWheel" not in str(kind) and node["name"] != "Size":
            yield node
        yield from grows(node.children)


def groups():
    brushes = [*(f"Makeup {name.title()}" for name in BRUSHES), "Makeup Sponge"]
    buttons = [
        *brushes, *[f"Stamp {name.title()}" for name in STAMPS], "Whole Cat", "Whole Wings",
        "Free Brush", "Paint Sponge", "Change Panel", "Finish", *numbered("Palette", 4), "Size", "All Palettes",
        "Mirror Left", "Mirror Right", "Reset", "Wipe All", *numbered("Choose Palette", len(PALETTES)), "Palettes Done"]
    return [group("Makeup Buttons", buttons, entityClass="Button Manager"), group("Makeup Brushes", brushes),
            group("Paint Brushes", ["Free Brush", "Paint Sponge"])]


# ---- What is behind the screen


def room():
    """It can be at home or in the studio, so no wardrobe is seen."""
    mirror = Node(keyword="camera", name="Mirror", near=15, far=4000, fieldOfView=0.52, entityClass="Static Camera",
                  placement={"position": [0, 111, 135], "rotation": [0, 1, 0, 0]})
    no_wardrobe = Node(keyword="condition", name="Anywhere", completion="once",
                       actions=[{"vaShowNode": {"node": "room_wardrobe_1", "show": False}}])
    girls = [use("makeup_girl", number=i, body=girl.body, size=girl.size, y=lift)
             for i, (girl, lift) in enumerate(zip(GIRLS, LIFTED))]
    return [*lit_room(), mirror, use("shops/room"), no_wardrobe, *lesson(), *reading(), *nose(), *reminder(), *girls]


LESSON = {"IsTaskActive": {"task": 112}}
PRESSES = {"begins vfInputEdge": {"node": "Done Button"}}
SAY_HOW_IT_ENDS = {"PlayVoice": {"line": "EDITORS_405", "priority": 4}}


def lesson():
    """Done opens when all was tried. Who presses it before hears that: eight frames later, when it is clear that the
    press neither ended the lesson nor made it say something else."""
    quiet = Node(keyword="condition", name="City Is Quiet", completion="once",  # its words would lie over the buttons
                 conditions=[{"not IsTaskActive": {"task": 112}}], actions=["StopVoice"])
    bindings = {"Done": [{"input": "A"}],
                "Across": [{"input": "stick x"}, {"input": "dpad right", "negativeInput": "dpad left"}],
                "Along": [{"input": "stick y"}, {"input": "dpad down", "negativeInput": "dpad up"}]}
    press = Node(keyword="controller", name="Done Button",
                 channels=[{"name": name, "bindings": inputs} for name, inputs in bindings.items()])
    waits = Node(keyword="condition", name="Wants To Be Done",
                 conditions=[LESSON, "not IsVoicePlaying", PRESSES,
                             {"vfInTriggerZone": {"node": "Pointer", "trigger": "Done Box"}}],
                 actions=[{"vaResetCondition": {"node": "Is Not Done"}},
                          {"vaEnableNode": {"node": "Is Not Done", "delay": "8 frames"}},
                          {"vaEnableNode": {"node": "Is Not Done", "enable": False, "delay": "12 frames"}}])
    explains = Node(keyword="condition", name="Is Not Done", enabled=False, completion="once",
                    conditions=["not IsVoicePlaying", "not IsScreenFadeActive"], actions=[SAY_HOW_IT_ENDS])
    return [quiet, hand_box("Done Box", -225, -111, 120, 80), press, waits, explains]


def reading():
    """Buttons wait until Odile is silent. A closes what she says, but not what the same press has made her say. So that
    the first press counts, the hand closes it, too: once it is where she sends it, or moves on after two seconds."""
    silence = ["StopVoice", {"vaSetNodeTimer": {"node": "Odile Is Read"}}]  # her next words may begin at once
    cut = Node(keyword="condition", name="Odile Is Cut", enabled=False, actions=silence,
               conditions=[PRESSES, "IsVoicePlaying"])
    speaks = [Node(keyword="condition", name=f"Odile Is {name}", conditions=[condition],
                   actions=[{"vaEnableNode": {"node": "Odile Is Cut", **settings}}, silence[1]])
              for name, condition, settings in (("Heard", "begins IsVoicePlaying", {"delay": "10 frames"}),
                                                ("Silent", "ends IsVoicePlaying", {"enable": False}))]
    moves = [{"vfTestInputChannel": {"node": "Done Button", "channel": channel, "comparison": side, "value": value}}
             for channel in (1, 2) for side, value in (("more", 0.3), ("less", -0.3))]
    boxes = [hand_box(f"Brush {i + 1} Box", -226, y - 18, 60, 46)
             for i, y in enumerate([*(y for y, *_ in BRUSHES.values()), SPONGE])]
    boxes.append(hand_box("Colours Box", 264, -55, 90, 50))
    arrives = [{"begins vfInTriggerZone": {"node": "Pointer", "trigger": box}}
               for box in ("Done Box", *(box["name"] for box in boxes))]
    read = Node(keyword="condition", name="Odile Is Read", timerRuns=True, actions=silence, conditions=[
        {"any": [*arrives, {"all": [{"vfTestNodeTimer": {"node": "Odile Is Read", "value": 2}}, {"any": moves}]}]},
        "IsVoicePlaying"])  # last: the hand may arrive in silence, and that mustn't count later
    return [cut, *speaks, *boxes, read]


def nose():
    """Each girl's squeaks, whatever comes near it. The hand lies beside its tip."""
    squeaks = Node(keyword="condition", name="Nose Squeaks",
                   conditions=[PRESSES, {"vfInTriggerZone": {"node": "Pointer", "trigger": "Nose Box"}},
                               {"not vfNodeVisible": {"node": "Palettes"}}, "not IsVoicePlaying"],
                   actions=[{"vaPlaySound2D": {"sound": "me_nose.wav"}}])
    return [hand_box("Nose Box", 14, -6, 24, 24), squeaks]


def reminder():
    """Who paints on through Odile's last words hears again how the lesson ends."""
    speaks = Node(keyword="condition", name="Odile Speaks", conditions=["IsVoicePlaying"],
                  actions=[{"vaSetNodeTimer": {"node": "Odile Reminds"}}])
    reminds = Node(keyword="condition", name="Odile Reminds", timerRuns=True,
                   conditions=[LESSON, {"vfTestNodeTimer": {"node": "Odile Reminds", "value": 15}}],
                   actions=[SAY_HOW_IT_ENDS])
    return [speaks, reminds]


def shades():
    sets = []
    for i, colours in enumerate(PALETTES):
        settings = {"colours": [[*bytes.fromhex(colour[1:]), 255] for colour in colours],
                    "forSale": f"palette_{i}_sale", "locked": "palette_locked", "look": f"palette_{i}", "number": i}
        sets.append(make("refpoint", f"Shades {i + 1}", entityClass={"Makeup Colour Set": settings}))
    return sets


def face():
    masks = "mask1", "mask2", "mask3", "mask4", "showMask", "laterShowMask"
    return make("prop", "Face", entityClass={"MakeupFace": {mask: "t_makeup_mask" for mask in masks}})


def write():
    screen = overlays("Makeup Set", [*tools(), *colours(), all_palettes(), zones(), *pointer()])
    tip = 44 * (HOT_SPOT["hotSpotX"] - 0.5), 44 * (0.5 - HOT_SPOT["hotSpotY"])
    growing = grow(grows([*tools(), *colours()]), tip)
    bulbs = [112, 98, 106]  # they shine from all sides
    world("FacePaint", "A girl before her mirror, who is made up.",
          {"World": [*room(), *shades(), face(), screen, *groups(), *growing, *chooses(), *dresser()]}, lights=4, ambient=bulbs)
