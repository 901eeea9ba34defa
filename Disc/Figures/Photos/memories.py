#!/usr/bin/python3
"""What the girls did in each season, as photographs: Vesna's magazine prints them, and the last film shows them.

memories.py FOLDER takes them all, to look at.
"""
import re
import shutil
import sys
import tempfile
from pathlib import Path

from PIL import Image

DISC = Path(__file__).resolve().parents[2]
sys.path[:0] = [str(DISC / "Figures"), str(DISC / "Screens")]
from credits import GIRLS, place  # noqa: E402
from Pets.breeds import SIZES  # noqa: E402
from Photos.game import play  # noqa: E402

FRAMES = 240  # until Sandro has fallen
WORLD, PACKAGE = DISC / "Worlds/memories.yaml", DISC / "Packages/memories"
POSES, ICE, PET = "m_character_g_pose_animations_gc", "m_character_g_icesk8_animations", "pet_moves"
COATS = {"Mirel": (103,), "Tavi": (104,), "Quila": (105,), "Elowa": (106,)}  # for winter, as Parts/hub/winter_clothes has them
GALA = {"Mirel": (243, 80), "Tavi": (240, 80), "Quila": (231,), "Elowa": (244, 423)}  # and what they wear in the hall
BODIES = {name: (number, body, size) for name, number, body, size in GIRLS}

# By season and place: where the camera stands, also above the ground, how it is turned, and who is there: what they do, how far
# ahead, how far to the right, how far turned away.
STREET, PATH, FOUNTAIN, RINK, STAGE = ((2000, 150, 0), -90), ((0, -1800, 0), 180), ((0, -1100, 0), 0), ((0, -3300, 0), 180), ((26090, 485, 30), -90)
MEMORIES = {
    1: {
        "street": (*STREET, ("Mirel", "seg_posebasic_x_x_x_01", 300, -10, 0), ("host", "seg_wave1", 360, -110, -20), ("child", "seg_surprised1", 330, 90, 30)),
        "park": (*PATH, ("Mirel", "seg_posebasic_crc_crc_crc_01", 300, 0, 0), ("designer", "seg_surprised1", 370, -105, -50), ("rival", "seg_talk1", 380, 110, 60)),
        "square": (*FOUNTAIN, ("Mirel", "seg_surprised1", 290, -50, 20), ("beagle", "seg_greet", 200, 22, 0), ("granny", "seg_wave1", 350, 110, 20)),
    },
    2: {
        "street": (*STREET, ("Quila", "seg_posebasic_sqr_sqr_sqr_01", 320, 40, 10), ("photographer", "seg_talk1", 290, -100, -60), ("host", "seg_talk1", 420, 130, 20)),
        "park": (*PATH, ("Elowa", "seg_surprised1", 310, -70, -10), ("tabby", "seg_greet", 180, -12, 0), ("calico", "seg_breathe", 195, 28, 20), ("siamese", "seg_greet", 185, 66, 0)),
        "square": (*FOUNTAIN, ("Tavi", "seg_posebasic_tri_tri_tri_01", 300, 0, 0), ("policewoman", "seg_surprised1", 350, -110, -40), ("grocer", "seg_wave1", 360, 110, 20)),
    },
    3: {
        "street": (*STREET, ("Elowa", "seg_posebasic_x_x_x_01", 300, 20, 0), ("designer", "seg_wave1", 350, -90, -20), ("lorcan", "seg_surprised1", 360, 120, 40)),
        "park": (*RINK, ("Tavi", "seg_iceskate_fwd_1leg", 330, -20, 30), ("skater", "seg_getup_front", 300, 110, 0), ("Quila", "seg_surprised1", 400, -120, -20)),
        "square": (
            *STAGE, ("Mirel", "seg_posebasic_x_x_x_01", 320, -120, 0), ("Tavi", "seg_posebasic_tri_tri_tri_01", 310, -40, 0), ("Quila", "seg_posebasic_sqr_sqr_sqr_01", 320, 45, 0), ("Elowa", "seg_posebasic_crc_crc_crc_01", 310, 125, 0),
            *((who, does, 390, right, right / 8) for who, does, right in (("designer", "seg_wave1", -205), ("granny", "seg_clap", -96), ("child", "seg_wave1", 4), ("host", "seg_clap", 104), ("photographer", "seg_clap", 210))),
            *((who, "seg_clap", 455, right, right / 8) for who, right in (("lorcan", -265), ("busker", -150), ("grocer", -38), ("policewoman", 42), ("skater", 158), ("rival", 270))),
        ),
    },
}


def figure(who, does, at, facing):
    moves = POSES if "pose" in does else ICE if "iceskate" in does else PET if does in ("seg_greet", "seg_breathe") else "figure_moves"
    if who in BODIES:
        number, body, size = BODIES[who]
        return f"{{use: credits/girl, name: {who}, number: {number}, body: {body}, size: {size}, moves: {moves}, does: {does}, at: {at}, facing: {facing}}}"
    return f"{{use: credits/friend, who: {who}, size: {SIZES.get(who, 1)}, moves: {moves}, does: {does}, at: {at}, facing: {facing}}}"


def stand(at, facing, ahead, right):
    x, _, z = place(at, facing, ahead, right)
    return [x, at[2], z]


def photograph(season):
    """By place: the picture, as large as the screen."""
    city = (DISC / f"Worlds/hub_s{season}.yaml").read_text()
    light = re.findall(r"- \{keyword: dynamic_light.*", city)
    worn = lambda at, who: {} if season < 3 or who not in COATS else (GALA if at[2] else COATS)[who]
    photos = {}
    PACKAGE.mkdir(exist_ok=True)
    (PACKAGE / "package.yaml").write_text(f"with: [hub_s{season}, pets]\n")
    for name, (at, facing, *people) in MEMORIES[season].items():
        nodes = [*light, f"- {{keyword: camera, name: Camera, near: 15, far: 40000, placement: {{position: [{at[0]}, {at[2] + 105}, {at[1]}], facing: {facing}}}}}",
                 *(f"- {{use: {part}}}" for part in ("hub/lights", "city/distance", "city/plaza", "city/street", "city/park", "city/hall")),
                 *(f"- {{keyword: condition, actions: [Give Character Part: {{character: {who}, part: {part}}}]}}" for who, *_ in people for part in worn(at, who)),
                 *("- " + figure(who, does, stand(at, facing, ahead, right), facing + turn) for who, does, ahead, right, turn in people)]  # fmt: skip
        rows = ["lights: 4", "unitScale: 100", "sectors:", "  - name: World",
                "    atmosphere: " + re.search(r"atmosphere: (.*)", city)[1], "    nodes:", *("      " + node for node in nodes)]  # fmt: skip
        try:
            WORLD.write_text("\n".join(rows) + "\n")
            with tempfile.TemporaryDirectory() as folder:
                play(WORLD.stem, f"frames {FRAMES}\nshot photo\n", Path(folder), "mode=CGameMode_CommonWorld")
                photos[name] = Image.open(Path(folder) / "photo.png").convert("RGB")
        finally:
            WORLD.unlink()
    shutil.rmtree(PACKAGE)
    return photos


if __name__ == "__main__":
    for season in MEMORIES:
        for name, picture in photograph(season).items():
            picture.save(Path(sys.argv[1]) / f"{season}_{name}.png")
