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
from People.cast import PEOPLE
from Pets.breeds import SIZES
from Photos.game import city, play, studio, thumb
from skeleton import JOINTS

SIZE = (640, 480)  # of a picture, as the screen shows it
POSES, ICE = "m_character_g_pose_animations_gc", "m_character_g_icesk8_animations"
COOL, SWEET, MODEL, GLAMOROUS = (f"seg_posebasic_{b}_{b}_{b}_01" for b in ("x", "crc", "sqr", "tri"))
OWN = ("seg_breathe", "seg_greets")  # each does it in a way of their own
PETS = ("beagle", "tabby", "calico", "siamese")

# By season: what they put on for the cover. For winter that is what Parts/hub/winter_clothes has.
CLOTHES = {3: {"Mirel": (103,), "Tavi": (104,), "Quila": (105,), "Elowa": (106,)}}

# Where the camera stands, also above the ground, and how it is turned.
STREET, PATH, FOUNTAIN = ((2000, 150, 80), -90), ((0, -1800, 80), 180), ((0, -1100, 80), 0)
RINK, STAGE, STAGE_FLOOR = ((0, -3300, 80), 180), ((26030, 485, 130), -90), 30
# Upon the stage: who, what they do, and how far to the right.
FIRST_ROW = (("designer", "seg_wave1", -140), ("granny", "seg_clap", -72), ("child", "seg_greets", -8),
             ("host", "seg_clap", 56), ("photographer", "seg_surprised1", 126))
SECOND_ROW = (("lorcan", -176), ("busker", -108), ("grocer", -42), ("policewoman", 25), ("skater", 92), ("rival", 164))
FOUR = (("Mirel", "seg_wave1", 215, -50, 0), ("Tavi", "seg_breathe1", 238, -18, 0), ("Quila", "seg_breathe1", 238, 18, 0),
        ("Elowa", SWEET, 215, 50, 0))

# By season and place: the camera, the frame in which all look best, and who is there: what they do, how far ahead, how
# far to the right, how far turned away, and how far above the ground. Things do nothing. The first three are shown in
# the last film, as what she saw herself: so no girl is in them, and they are true whoever is played. "cover" has all
# four, "behind" is what they stand before on the last page, "instead" is printed where she has taken no photo.
MEMORIES = {
    1: {
        "street": (STREET, 60, ("host", "seg_wave1", 270, -45, 0), ("child", "seg_breathe", 330, 60, 0, 45)),  # it is a strong balloon
        "park": (PATH, 60, ("designer", "seg_surprised1", 280, -55, 0), ("rival", SWEET, 290, 55, 0)),
        "square": (FOUNTAIN, 115, ("granny", "seg_greets", 270, -45, 0), ("duck", "", 271, -53, 10, 122),
                   ("duck", "", 250, 5, 20), ("duck", "", 275, 48, -10), ("duck", "", 260, 92, -20)),
        "pets": (PATH, 190, ("rival", "seg_clap", 290, -80, 0), ("beagle", "seg_breathe1", 265, -22, 0),
                 ("calico", "seg_breathe1", 275, 32, 0), ("siamese", "seg_breathe1", 265, 84, 0)),
        "cover": (PATH, 60, *FOUR),
        "behind": (FOUNTAIN, 60),
        "instead": (FOUNTAIN, 60, ("photographer", "seg_wave1", 270, 0, 0)),
    },
    2: {
        "street": (STREET, 190, ("season_pumpkins_middle_00", "", 290, 60, 0),
                   ("photographer", "seg_surprised1", 280, -50, 0)),
        "park": (PATH, 190, ("granny", "seg_clap", 290, -80, 0), ("tabby", "seg_breathe1", 265, -22, 0),
                 ("calico", "seg_breathe1", 275, 32, 0), ("siamese", "seg_breathe1", 265, 84, 0)),
        "square": (FOUNTAIN, 105, ("policewoman", "seg_greets", 270, -75, 0), ("busker", "seg_wave1", 300, 5, 0),
                   ("grocer", "seg_clap", 280, 80, 0)),
        "scarves": (PATH, 60, ("designer", "seg_wave1", 270, 0, 0)),
        "cover": (PATH, 60, *FOUR),
        "behind": (FOUNTAIN, 60),
        "instead": (STREET, 105, ("policewoman", "seg_greets", 260, 0, 0), ("thumb", "", 0, 0, 0)),
    },
    3: {
        "street": (STREET, 230, ("skater", "seg_getup_back", 270, 55, 0), ("lorcan", "seg_surprised1", 290, -60, 0)),
        "park": (RINK, 60, ("skater", "seg_getup_back", 270, 45, 0), ("child", "seg_greets", 280, -80, 0),
                 ("brisa", "seg_surprised1", 320, -15, 0)),
        "square": (
            STAGE, 60, *((who, does, 400, right, right / 8) for who, does, right in FIRST_ROW),
            *((who, "seg_clap", 465, right, right / 8, 18) for who, right in SECOND_ROW),
        ),
        "chase": (STREET, 60, ("photographer", "seg_wave1", 290, 55, 0), ("paper", "", 320, -45, 20, 95)),
        "cover": (PATH, 60, *FOUR),
        "behind": (FOUNTAIN, 60),
        "instead": (STAGE, 60, ("lorcan", "seg_surprised1", 300, -40, 0), ("designer", "seg_clap", 300, 50, 0)),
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
    if who == "thumb":
        return thumb(-15, -13)
    if not does:
        placement = {"position": at, "facing": facing}
        return {"keyword": "prop", "name": who, "lit": False, "meshes": [{"name": who}], "placement": placement}
    moves = moves_of(who, does)
    if who in PEOPLE and moves != f"{who}_moves":  # of a girl, whose hips are lower than theirs, or higher
        size, legs = PEOPLE[who]["size"]
        at = [at[0], at[1] + (size * legs - 1) * JOINTS["j_root"].place[1], at[2]]
    acts = {"moves": moves, "does": does, "at": at, "facing": facing}
    for number, girl in enumerate(GIRLS):
        if girl.name == who:
            return {"use": "credits/girl", "name": who, "number": number, "body": girl.body, "size": girl.size} | acts
    return {"use": "credits/friend", "who": who, "size": SIZES.get(who, 1)} | acts


def dress(who, parts):
    return [{"keyword": "condition", "actions": [{"Give Character Part": {"character": who, "part": part}}]}
            for part in parts]


def scene(season, camera, people):
    """The nodes of a world, with what that season lays on the ground."""
    (x, y, height), facing = camera
    placement = {"position": [x, height, y], "facing": facing}
    yield flow({"keyword": "camera", "name": "Camera", "fieldOfView": 0.85, "near": 15, "far": 40000,
                "placement": placement})
    yield from ("{use: hub/lights}", "{use: city/hall}", *city(season))
    floor = STAGE_FLOOR if camera == STAGE else 0
    for who, does, ahead, right, turned, *up in people:
        x, _, z = place(camera[0], facing, ahead, right)
        yield from map(flow, dress(who, CLOTHES.get(season, {}).get(who, ())))
        yield flow(figure(who, does, [x, floor + sum(up), z], facing + turned))


def photograph(season, scenes=None):
    """By name: the picture, of this season's memories or of other scenes that are told likewise."""
    atmosphere = re.search(r"atmosphere: (.*)", (DISC / f"Worlds/hub_s{season}.yaml").read_text())[1]
    begin = f"lights: 4\nunitScale: 100\nsectors:\n  - name: World\n    atmosphere: {atmosphere}\n    nodes:\n"
    photos = {}
    with studio("memories", f"hub_s{season}", "pets") as (world, _), tempfile.TemporaryDirectory() as folder:
        for name, (camera, frame, *people) in (scenes or MEMORIES[season]).items():
            world.write_text(begin + "".join(f"      - {node}\n" for node in scene(season, camera, people)))
            play(world.stem, f"frames {frame}\nshot photo\n", Path(folder), "mode=CGameMode_CommonWorld")
            photos[name] = Image.open(Path(folder) / "photo.png").convert("RGB").resize(SIZE, Image.LANCZOS)
    return photos


if __name__ == "__main__":
    for season in MEMORIES:
        for name, picture in photograph(season).items():
            picture.save(Path(sys.argv[1]) / f"{season}_{name}.png")
