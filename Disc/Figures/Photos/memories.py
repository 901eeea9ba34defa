#!/usr/bin/python3
"""What the girls did in each season, as photographs: Vesna's magazine prints them, and the last film shows them.

memories.py FOLDER takes them all, to look at.
"""
import re
import sys
import tempfile
from pathlib import Path

from PIL import Image

DISC = Path(__file__).resolve().parents[2]
sys.path[:0] = [str(DISC / "Figures"), str(DISC / "Screens"), str(DISC)]
from credits import GIRLS, place
from nodes import flow
from Pets.breeds import SIZES
from Photos.game import city, play, studio

SIZE = (640, 480)  # of a picture, as the screen shows it
POSES, ICE = "m_character_g_pose_animations_gc", "m_character_g_icesk8_animations"
COOL, SWEET, MODEL, GLAMOROUS = (f"seg_posebasic_{b}_{b}_{b}_01" for b in ("x", "crc", "sqr", "tri"))
OWN = ("seg_breathe", "seg_greets")  # each does it in a way of their own
PETS = ("beagle", "tabby", "calico", "siamese")

# By season and place: what they put on for it. For winter that is what Parts/hub/winter_clothes has.
COATS = {"Mirel": (103,), "Tavi": (104,), "Quila": (105,), "Elowa": (106,)}
CLOTHES = {
    (2, "street"): {"Quila": (35,)},
    (2, "square"): {"Tavi": (240, 80)},
    (3, "street"): COATS,
    (3, "park"): COATS,
    (3, "square"): {"Mirel": (243, 80), "Tavi": (240, 80), "Quila": (231,), "Elowa": (244, 423)},
}

# Where the camera stands, also above the ground, and how it is turned.
STREET, PATH, FOUNTAIN = ((2000, 150, 80), -90), ((0, -1800, 80), 180), ((0, -1100, 80), 0)
RINK, STAGE, STAGE_FLOOR = ((0, -3300, 80), 180), ((26030, 485, 130), -90), 30
# Behind the girls on the stage: who, what they do, and how far to the right.
FIRST_ROW = (("designer", "seg_wave1", -190), ("granny", "seg_clap", -80), ("child", "seg_breathe", 12),
             ("host", "seg_clap", 86), ("photographer", "seg_clap", 190))
SECOND_ROW = (("lorcan", -215), ("busker", -122), ("grocer", -56), ("policewoman", 42), ("skater", 126), ("rival", 214))

# By season and place: the camera, the frame in which all look best, and who is there: what they do, how far ahead, how
# far to the right, how far turned away, and how far above the ground. Things do nothing.
MEMORIES = {
    1: {
        "street": (STREET, 60, ("Mirel", "seg_wave1", 280, -10, 0), ("host", "seg_wave1", 340, -100, 0),
                   ("child", "seg_breathe", 370, 90, 0, 45)),  # it is a strong balloon
        "park": (PATH, 60, ("Mirel", SWEET, 280, 0, 0), ("designer", "seg_wave1", 340, -100, 0),
                 ("rival", SWEET, 360, 105, 0)),
        "square": (FOUNTAIN, 190, ("Mirel", "seg_surprised1", 280, -50, 0), ("beagle", "seg_breathe1", 250, 25, 0),
                   ("granny", "seg_clap", 340, 100, 0)),
    },
    2: {
        "street": (STREET, 190, ("Quila", MODEL, 280, -5, 0), ("season_pumpkins_middle_00", "", 300, 90, 0),
                   ("photographer", "seg_surprised1", 350, -100, 0)),
        "park": (
            PATH, 190, ("Elowa", "seg_surprised1", 290, -70, 0),
            ("tabby", "seg_breathe1", 250, -10, 0), ("calico", "seg_breathe1", 260, 35, 0),
            ("siamese", "seg_breathe1", 250, 80, 0),
        ),
        "square": (FOUNTAIN, 105, ("Tavi", GLAMOROUS, 280, 15, 0), ("policewoman", "seg_greets", 330, -85, 0),
                   ("grocer", "seg_clap", 340, 105, 0)),
    },
    3: {
        "street": (STREET, 230, ("Elowa", COOL, 280, -15, 0), ("skater", "seg_getup_back", 270, 75, 0),
                   ("lorcan", "seg_surprised1", 340, -100, 0)),
        "park": (RINK, 60, ("Tavi", "seg_iceskate_fwd_1leg", 290, -10, 30), ("skater", "seg_getup_back", 280, 85, 0),
                 ("Quila", "seg_surprised1", 340, -100, 0)),
        "square": (
            STAGE, 60, ("Mirel", COOL, 360, -106, 0), ("Tavi", GLAMOROUS, 350, -42, 0), ("Quila", MODEL, 360, 46, 0),
            ("Elowa", SWEET, 350, 108, 0),
            *((who, does, 440, right, right / 8) for who, does, right in FIRST_ROW),
            *((who, "seg_clap", 505, right, right / 8, 18) for who, right in SECOND_ROW),
        ),
    },
}


def moves_of(who, does):
    """The file that has what they do."""
    if "pose" in does:
        return POSES
    if "iceskate" in does:
        return ICE
    if who in PETS:
        return "pet_moves"
    return f"{who}_moves" if does in OWN else "figure_moves"


def figure(who, does, at, facing):
    if not does:
        placement = {"position": at, "facing": facing}
        return {"keyword": "prop", "name": who, "lit": False, "meshes": [{"name": who}], "placement": placement}
    acts = {"moves": moves_of(who, does), "does": does, "at": at, "facing": facing}
    for number, girl in enumerate(GIRLS):
        if girl.name == who:
            return {"use": "credits/girl", "name": who, "number": number, "body": girl.body, "size": girl.size} | acts
    return {"use": "credits/friend", "who": who, "size": SIZES.get(who, 1)} | acts


def dress(who, parts):
    return [{"keyword": "condition", "actions": [{"Give Character Part": {"character": who, "part": part}}]}
            for part in parts]


def scene(season, place_name, camera, people):
    """The nodes of a world, with what that season lays on the ground."""
    (x, y, height), facing = camera
    placement = {"position": [x, height, y], "facing": facing}
    yield flow({"keyword": "camera", "name": "Camera", "fieldOfView": 0.85, "near": 15, "far": 40000,
                "placement": placement})
    yield from ("{use: hub/lights}", "{use: city/hall}", *city(season))
    if season > 1:
        yield from (flow({"use": f"city/{lamps}_lamps"}) for lamps in ("plaza", "street", "park"))
    clothes, floor = CLOTHES.get((season, place_name), {}), STAGE_FLOOR if camera == STAGE else 0
    for who, does, ahead, right, turned, *up in people:
        x, _, z = place(camera[0], facing, ahead, right)
        yield from map(flow, dress(who, clothes.get(who, ())))
        yield flow(figure(who, does, [x, floor + sum(up), z], facing + turned))


def photograph(season):
    """By place: the picture."""
    atmosphere = re.search(r"atmosphere: (.*)", (DISC / f"Worlds/hub_s{season}.yaml").read_text())[1]
    begin = f"lights: 4\nunitScale: 100\nsectors:\n  - name: World\n    atmosphere: {atmosphere}\n    nodes:\n"
    photos = {}
    with studio("memories", f"hub_s{season}", "pets") as (world, _), tempfile.TemporaryDirectory() as folder:
        for name, (camera, frame, *people) in MEMORIES[season].items():
            world.write_text(begin + "".join(f"      - {node}\n" for node in scene(season, name, camera, people)))
            play(world.stem, f"frames {frame}\nshot photo\n", Path(folder), "mode=CGameMode_CommonWorld")
            photos[name] = Image.open(Path(folder) / "photo.png").convert("RGB").resize(SIZE, Image.LANCZOS)
    return photos


if __name__ == "__main__":
    for season in MEMORIES:
        for name, picture in photograph(season).items():
            picture.save(Path(sys.argv[1]) / f"{season}_{name}.png")
