"""Shops: three columns of tiles; the corner of a tile is its place, so that tall ones grow downwards."""
from nodes import *

PINKISH = [127, 75, 95]


def shop(kind="Shop"):
    """The kind is that of its records: Shop, PetShop or PetTreatShop."""
    left, top, step = 40, 140, 72
    record = lambda part, **nodes: {f"{kind} Interface{part}": nodes} if nodes else f"{kind} Interface{part}"
    packs, pets = kind == "PetTreatShop", kind == "PetShop"
    out = [patch("Shop Card", "card", 150, 2 if pets else 6, 258, 360 if pets else 352, 22),
           None if packs else picture("Shop Line Icon", "type_top", 92, 160, 34), picture("Shop Type Icon", "i_treats_few" if packs else "type_hat", 52, 160, 34),
           None if packs else text("Shop Items Available", 266, 160, 150, 30, None, RIGHT, TEXT, NIGHT)]
    out.append(picture("Shop Icon", "t_iconnoitem", left, top, 64, 64, [
        picture(f"Shop Icon {what}", icon, 36, -36, 28, pivotX=0, pivotY=0, priority=82, visible=False, entityClass=record(f" {what} Icon"))
        for what, icon in (("Bought", "icon_tick"), ("Locked", "icon_padlock"))], pivotX=0, pivotY=0, entityClass=record(" Icon")))
    out += [patch("Shop Highlight", "ring", left + step, top, 64, 64, 14, pivotX=0, pivotY=0, priority=83),
            picture("Shop Column Mark", "t_interface01_buttonempty01", left + step, top, 64, pivotX=0, pivotY=0, visible=False),
            picture("Shop Preview", "i_treats_few" if packs else "type_top", 150, 90, 110)]
    if not packs:
        out += [picture("Shop Types Above", "arrow_up", 262, 108, 20, colour=PINKISH), picture("Shop Types Below", "arrow_down", 262, -44, 20, colour=PINKISH),
                patch("Shop Type Highlight", "choice", 141, 108, 218, 50, 22), *[text(f"Shop Type {i + 1}", 141, 108 - 76 * i, 200, 44, colour=NIGHT, scale=0.9) for i in range(3)]]
    out += [make("textureoverlay", "Shop Info Bar", 150, 12, [
                text("Shop Item Name", 0, 10, 226, 34, None, CENTRE, TEXT, NIGHT), text("Shop Item Price", 0, -16, 226, 34, None, CENTRE, TEXT, PINK)],
                 width=0, height=0, entityClass=record(" Info Bar", name="Shop Item Name", price="Shop Item Price")),
            # What is said meanwhile stands below the answers.
            make("textureboxoverlay", "Shop Buy Bar", 150, -122, [
                text("Shop Buy Label", 0, 104, 232, 130, None, CENTRE, 0.88, PINK, wrap=True, pivotY=0),
                patch("Shop Buy Yes", "choice", -58, 50, 104, 40, 18), patch("Shop Buy No", "choice", 58, 50, 104, 40, 18),
                text("Shop Buy Yes Text", -58, 50, 100, 34, "YES", colour=NIGHT), text("Shop Buy No Text", 58, 50, 100, 34, "NO", colour=NIGHT)],
                 width=0, height=0, border=0, entityClass=record(" Buy Bar", text="Shop Buy Label", yesHighlight="Shop Buy Yes", noHighlight="Shop Buy No")),
            counter("Sparklez", "icon_money", 221, 204, 116, "Sparklez"), text("Shop Balance", 268, 204, 76, 34, None, RIGHT),
            *help_line("Shop Help", "CONTEXTHELP_SHOPLIST", width=600)]
    # It never hides an animal, nor what that tells about itself. All stands on cream, also the only answer of a message.
    x, y, width, height, answer, scale = (150, 37, 252, 230, 112, 0.85) if pets else (0, 10, 480, 190, 188, 1)
    top, answers, aside = height // 2 - 21, 35 - height // 2, answer // 2 + (3 if pets else 8)
    out.append(in_front(patch("Shop Message", "card", x, y, width, height, 22, [
        *[patch(f"Shop Message {name} Card", "card", at, answers, answer, 46, 20) for name, at in (("Yes", -aside), ("No", aside))],
        text("Shop Message Text", 0, top, width - (24 if pets else 60), height - 90, wrap=True, pivotY=0, alignY=1, colour=NIGHT, scale=scale), patch("Shop Message Yes", "choice", -aside, answers, answer - 8, 42, 19), patch("Shop Message No", "choice", aside, answers, answer - 8, 42, 19),
        text("Shop Message Button", 0, answers, answer - 12, 36, colour=NIGHT, scale=scale), *[text(f"Shop Message {name} Text", at, answers, answer - 12, 36, name.upper(), colour=NIGHT, scale=scale) for name, at in (("Yes", -aside), ("No", aside))]],
        visible=False, colour=[128, 128, 128, 255], entityClass=record(" Message", text="Shop Message Text", yesHighlight="Shop Message Yes", noHighlight="Shop Message No", button="Shop Message Button"))))
    nodes = dict(lineIcon="Shop Line Icon", typeIcon="Shop Type Icon", balance="Shop Balance", available="Shop Items Available", buyBar="Shop Buy Bar", infoBar="Shop Info Bar",
                 firstIcon="Shop Icon", secondIcon="Shop Column Mark", preview="Shop Preview", highlight="Shop Highlight", typeHighlight="Shop Type Highlight", moreAbove="Shop Types Above",
                 moreBelow="Shop Types Below", types=[f"Shop Type {i + 1}" for i in range(3)], help="Shop Help", message="Shop Message")
    if pets:
        # What a pet tells about itself stands where names and prices would.
        texts = [in_front(text(f"Shop Pet Text {i + 1}", 150, (-95, -130, -159)[i], 236, (28, 44, 22)[i], None, CENTRE, (TEXT, 0.7, 0.7)[i], (PINK, NIGHT, NIGHT)[i], visible=False, wrap=i == 1 or None), 81) for i in range(3)]
        out += [heading("Shop Pet Heading", "CHOOSE_PET", 190, 286, 160), *texts]
        nodes |= dict(choosePet=["Shop Pet Heading"], breedTexts=[node["name"] for node in texts])
    if packs:
        nodes = {role: name for role, name in nodes.items() if role not in ("lineIcon", "available", "typeHighlight", "moreAbove", "moreBelow", "types")}
    return [overlays("Shop Set", [node for node in out if node]), make("group", "Shop", entityClass=record("", **nodes))]


# ---- Their worlds: a room with who tries things on, and the camera that looks there

LAMP = """
- {keyword: dynamic_light, name: Lamp, kind: 1, colour: [96, 88, 76], placement: {rotation: [-0.2, 0.94, -0.25, 0.1]}}
- {keyword: refpoint, name: Cameras, entityClass: Camera Manager}"""
GIRLS = """
- {keyword: camera, name: Mirror, near: 15, far: 4000, entityClass: {Accessory Camera: {target: Shop Girl, shop: Shop}}, placement: {position: [0, 92, 300], rotation: [0, 1, 0, 0]}}
- {use: hub/lights}
- {use: shops/room}
- {use: shops/girl, number: 0, body: mirel_body, size: 1}
- {use: shops/girl, number: 1, body: tavi_body, size: 0.93}
- {use: shops/girl, number: 2, body: quila_body, size: 1.05}
- {use: shops/girl, number: 3, body: elowa_body, size: 0.99}"""
PET = """
- {keyword: camera, name: Cushion, near: 15, far: 4000, entityClass: {Pet Accessory Camera: {target: Shop Pet, shop: Shop}}, placement: {position: [0, 50, 225], rotation: [0, 1, 0, 0]}}
- {use: shops/room}
- {keyword: simulation_object, name: Shop Pet, entityClass: Pet Shop Character, physics: none, usesLayers: yes, stepped: yes, channelCount: 8, animData: pet_moves, meshes: [{name: pet_frame}], placement: {rotation: [0, 1, 0, 0]}}"""
COUNTER = """
- {keyword: camera, name: Counter, near: 15, far: 4000, fieldOfView: 0.7, entityClass: {Pet Treat Shop Camera: {target: Shop Pet}}, placement: {position: [-34, 36, 265], rotation: [0, 1, 0, 0]}}
- {use: shops/menagerie}
""" + PET.splitlines()[-1].replace("[0, 1, 0, 0]", "[0, 0.985, 0, 0.174]")


def shop_world(name, comment, room, kind="Shop"):
    world(name, comment, {"World": [LAMP + room, *shop(kind)]}, ["lights: 4"])


def keeper(who, moves, shop, x=98, z=-130):
    return f"\n- {{use: shops/keeper, who: {who}, moves: {moves}_moves, at: [{x}, 0, {z}]}}\n- {{use: shops/{shop}_says}}"


def write():
    shop_world("pet_dressing_room", "Where pets are chosen, and try on what they wear.", PET, "PetShop")
    seller = lambda *at: "\n- {use: hub/lights}" + keeper("petkeeper", "grocer", "menagerie", *at)
    shop_world("pet_boutique", "The same in a shop.", PET.replace("shops/room", "shops/menagerie") + seller(50, -150), "PetShop")
    shop_world("treats", "Where treats are sold: her pet can hardly wait.", COUNTER + seller(64, -128), "PetTreatShop")
    shop_world("dressing_room", "A girl before her wardrobe, on the left.", GIRLS)
    for name, who, moves, comment in (
        ("boutique", "tailor", "oriel", "Where girls buy clothes."), ("salon", "stylist", "designer", "Where girls buy new hair."), ("sports", "trainer", "policewoman", "Where girls buy skates, and what goes with them."),
    ):
        shop_world(name, comment, GIRLS.replace("shops/room", f"shops/{name}") + keeper(who, moves, name))
