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
from Photos.game import play, studio

FRAMES = 240  # until Sandro has fallen
POSES, ICE, PET = "m_character_g_pose_animations_gc", "m_character_g_icesk8_animations", "pet_moves"
COOL, SWEET, MODEL, GLAMOROUS = (f"seg_posebasic_{b}_{b}_{b}_01" for b in ("x", "crc", "sqr", "tri"))
# For winter, as Parts/hub/winter_clothes has them.
COATS = {"Mirel": (103,), "Tavi": (104,), "Quila": (105,), "Elowa": (106,)}
GALA = {"Mirel": (243, 80), "Tavi": (240, 80), "Quila": (231,), "Elowa": (244, 423)}  # and what they wear in the hall

# Where the camera stands, also above the ground, and how it is turned.
STREET, PATH, FOUNTAIN = ((2000, 150, 0), -90), ((0, -1800, 0), 180), ((0, -1100, 0), 0)
RINK, STAGE = ((0, -3300, 0), 180), ((26090, 485, 30), -90)
# Behind the girls on the stage: who, what they do, and how far to the right.
FIRST_ROW = (("designer", "seg_wave1", -205), ("granny", "seg_clap", -96), ("child", "seg_wave1", 4),
             ("host", "seg_clap", 104), ("photographer", "seg_clap", 210))
SECOND_ROW = (("lorcan", -265), ("busker", -150), ("grocer", -38), ("policewoman", 42), ("skater", 158), ("rival", 270))

# By season and place: the camera, and who is there: what they do, how far ahead, how far to the right, how far turned
# away.
MEMORIES = {
    1: {
        "street": (*STREET, ("Mirel", COOL, 300, -10, 0), ("host", "seg_wave1", 360, -110, -20),
                   ("child", "seg_surprised1", 330, 90, 30)),
        "park": (*PATH, ("Mirel", SWEET, 300, 0, 0), ("designer", "seg_surprised1", 370, -105, -50),
                 ("rival", "seg_talk1", 380, 110, 60)),
        "square": (*FOUNTAIN, ("Mirel", "seg_surprised1", 290, -50, 20), ("beagle", "seg_greet", 200, 22, 0),
                   ("granny", "seg_wave1", 350, 110, 20)),
    },
    2: {
        "street": (*STREET, ("Quila", MODEL, 320, 40, 10), ("photographer", "seg_talk1", 290, -100, -60),
                   ("host", "seg_talk1", 420, 130, 20)),
        "park": (
            *PATH, ("Elowa", "seg_surprised1", 310, -70, -10),
            ("tabby", "seg_greet", 180, -12, 0), ("calico", "seg_breathe", 195, 28, 20),
            ("siamese", "seg_greet", 185, 66, 0),
        ),
        "square": (*FOUNTAIN, ("Tavi", GLAMOROUS, 300, 0, 0), ("policewoman", "seg_surprised1", 350, -110, -40),
                   ("grocer", "seg_wave1", 360, 110, 20)),
    },
    3: {
        "street": (*STREET, ("Elowa", COOL, 300, 20, 0), ("designer", "seg_wave1", 350, -90, -20),
                   ("lorcan", "seg_surprised1", 360, 120, 40)),
        "park": (*RINK, ("Tavi", "seg_iceskate_fwd_1leg", 330, -20, 30), ("skater", "seg_getup_front", 300, 110, 0),
                 ("Quila", "seg_surprised1", 400, -120, -20)),
        "square": (
            *STAGE, ("Mirel", COOL, 320, -120, 0), ("Tavi", GLAMOROUS, 310, -40, 0), ("Quila", MODEL, 320, 45, 0),
            ("Elowa", SWEET, 310, 125, 0),
            *((who, does, 390, right, right / 8) for who, does, right in FIRST_ROW),
            *((who, "seg_clap", 455, right, right / 8) for who, right in SECOND_ROW),
        ),
    },
}


def moves_of(does):
    """The file that has what they do."""
    if "pose" in does:
        return POSES
    if "iceskate" in does:
        return ICE
    return PET if does in ("seg_greet", "seg_breathe") else "figure_moves"


def figure(who, does, at, facing):
    acts = {"moves": moves_of(does), "does": does, "at": at, "facing": facing}
    for number, girl in enumerate(GIRLS):
        if girl.name == who:
            return {"use": "credits/girl", "name": who, "number": number, "body": girl.body, "size": girl.size} | acts
    return {"use": "credits/friend", "who": who, "size": SIZES.get(who, 1)} | acts


def dress(season, hall, who):
    """What she puts on for winter."""
    parts = (GALA if hall else COATS).get(who, ()) if season == 3 else ()
    return [{"keyword": "condition", "actions": [{"Give Character Part": {"character": who, "part": part}}]}
            for part in parts]


def scene(season, city, at, facing, people):
    """The nodes of a world, with the light of that season's city."""
    x, y, floor = at
    placement = {"position": [x, floor + 105, y], "facing": facing}
    yield from re.findall(r"- (\{keyword: dynamic_light.*)", city)
    yield flow({"keyword": "camera", "name": "Camera", "near": 15, "far": 40000, "placement": placement})
    for part in ("hub/lights", "city/distance", "city/plaza", "city/street", "city/park", "city/hall"):
        yield flow({"use": part})
    for who, does, ahead, right, turned in people:
        x, _, z = place(at, facing, ahead, right)
        yield from map(flow, dress(season, floor > 0, who))
        yield flow(figure(who, does, [x, floor, z], facing + turned))


def photograph(season):
    """By place: the picture, as large as the screen."""
    city = (DISC / f"Worlds/hub_s{season}.yaml").read_text()
    atmosphere = re.search(r"atmosphere: (.*)", city)[1]
    begin = f"lights: 4\nunitScale: 100\nsectors:\n  - name: World\n    atmosphere: {atmosphere}\n    nodes:\n"
    photos = {}
    with studio("memories", f"hub_s{season}", "pets") as (world, _), tempfile.TemporaryDirectory() as folder:
        for name, (at, facing, *people) in MEMORIES[season].items():
            world.write_text(begin + "".join(f"      - {node}\n" for node in scene(season, city, at, facing, people)))
            play(world.stem, f"frames {FRAMES}\nshot photo\n", Path(folder), "mode=CGameMode_CommonWorld")
            photos[name] = Image.open(Path(folder) / "photo.png").convert("RGB")
    return photos


if __name__ == "__main__":
    for season in MEMORIES:
        for name, picture in photograph(season).items():
            picture.save(Path(sys.argv[1]) / f"{season}_{name}.png")
