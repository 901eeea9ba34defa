"""Shops: a room with who tries things on, the camera that looks there, who sells, and the screen."""
from girls import GIRLS
from nodes import *
from shop_screen import at_home, girls_shop, pets_shop, treats_shop
from two import dresser


def camera(name, kind, settings, position, **more):
    return Node(keyword="camera", name=name, near=15, far=4000, **more, entityClass={kind: settings},
                placement={"position": position, "rotation": [0, 1, 0, 0]})


def girls_room(room):
    """She stands on the left, and turns to the front for each piece. The camera goes by a place above her, not by her
    joints: it looks so far below them for skirts and shoes that her head would be cut off."""
    aim = Node(keyword="prop", name="Aim", visible=False, meshes=[{"name": f"{room}_ground.lmp"}],
               placement={"position": [0, 112, 0]})
    mirror = camera("Mirror", "Accessory Camera", {"target": "Aim", "shop": "Shop"}, [0, 74, 284], fieldOfView=1.8)
    girls = [use("shops/girl", number=i, body=girl.body, size=girl.size) for i, girl in enumerate(GIRLS)]
    front = Node(keyword="refpoint", name="Front", placement={"rotation": [0, 1, 0, 0]})
    next_piece = Node(keyword="condition", name="Shows Next Piece",
                      conditions=[{"begins vfNodeVisible": {"node": "Shop Preview"}}],
                      actions=[{"vaAttachNode": {"node": "Shop Girl", "parent": "Front", "scale": False}},
                               {"vaDetachNode": {"node": "Shop Girl", "delay": "2 frames"}}])
    return [aim, mirror, use(f"shops/{room}"), *girls, front, next_piece, use("shops/glad")]


def pet(rotation):
    return Node(keyword="simulation_object", name="Shop Pet", entityClass="Pet Shop Character", physics="none",
                usesLayers=True, stepped=True, channelCount=8, animData="pet_moves", meshes=[{"name": "pet_frame"}],
                placement={"rotation": rotation})


def pets_room(room):
    cushion = camera("Cushion", "Pet Accessory Camera", {"target": "Shop Pet", "shop": "Shop"}, [0, 50, 225])
    hearts = use("shops/kept", high=50, texture="little_heart", many=9, size=8)
    return [cushion, use(f"shops/{room}"), pet([0, 1, 0, 0]), hearts]


def treats_counter():
    counter = camera("Counter", "Pet Treat Shop Camera", {"target": "Shop Pet"}, [-34, 36, 265], fieldOfView=0.7)
    return [counter, use("shops/menagerie"), pet([0, 0.985, 0, 0.174])]


def keeper(who, moves, shop, x=62, y=0, z=-130):
    """Beside whoever tries things on, and whole also from near."""
    return [use("shops/keeper", who=who, moves=f"{moves}_moves", at=[x, y, z]), use(f"shops/{shop}_says")]


def pet_keeper(x, y=0):
    return keeper("petkeeper", "grocer", "menagerie", x, y, -128)


def shown(who, camera, eye, wide):
    return use("shops/shown", who=who, camera=camera, eye=eye, wide=wide)


def shop(name, comment, room, screen):
    world(name, comment, {"World": [*lit_room(), *room, *screen]}, lights=4, ambient=SHADE)


def write():
    shop("pet_dressing_room", "Where pets are chosen, and try on what they wear.", pets_room("room"),
         at_home(pets_shop()))
    shop("pet_boutique", "The same in a shop.",
         [*pets_room("menagerie"), *pet_keeper(37, -36), use("shops/first_pet"),
          shown("Shop Pet", "Cushion", [26, 34, 225], 0.72)],
         pets_shop())
    shop("treats", "Where treats are sold: her pet can hardly wait.", [*treats_counter(), *pet_keeper(64)],
         treats_shop())
    # Whoever dresses behind a stage has the same wall behind her, without the wardrobe of her room.
    away = Node(keyword="condition", name="Is Away", completion="once",
                conditions=[{"not IsCharacterInRoom": {"room": "Home Room"}}],
                actions=[{"vaShowNode": {"node": "room_wardrobe_1", "show": False}}])
    shop("dressing_room", "A girl before her wardrobe, on the left.", [*girls_room("room"), away, *dresser()],
         at_home(girls_shop()))
    for name, who, moves, comment in (
        ("boutique", "tailor", "oriel", "Where girls buy clothes."),
        ("salon", "stylist", "designer", "Where girls buy new hair."),
        ("sports", "trainer", "policewoman", "Where girls buy skates, and what goes with them."),
    ):
        whole = [] if name == "salon" else [shown("Shop Girl", "Mirror", [26, 60, 284], 0.92)]  # hair: from near
        shop(name, comment, [*girls_room(name), *keeper(who, moves, name), *whole], girls_shop())
