"""Plays a world of the disc by script, to take pictures in it; and cuts out what is photographed."""
import re
import shutil
import signal
import subprocess
import sys
from contextlib import contextmanager
from pathlib import Path

import numpy as np
from PIL import Image

HOUSE = Path(__file__).resolve().parents[3]
OUTDOORS = "plaza", "street", "park"  # what photographs can show behind people
GROUNDS = {"dark": 40, "bright": 215}  # what differs between them is not the sitter


@contextmanager
def studio(name, *packages):
    """A world, with what is in these packages and in one of its own. Both are gone afterwards, however that ends: the
    next build would fail over half of them."""
    world, package = HOUSE / f"Disc/Worlds/{name}.yaml", HOUSE / f"Disc/Packages/{name}"
    signal.signal(signal.SIGTERM, lambda *_: sys.exit("stopped"))
    shutil.rmtree(package, ignore_errors=True)
    try:
        package.mkdir()
        (package / "package.yaml").write_text(f"with: [{', '.join(packages)}]\n" if packages else "")
        yield world, package
    finally:
        shutil.rmtree(package, ignore_errors=True)
        world.unlink(missing_ok=True)


def play(world, script, folder, *options):
    """The pictures go into the folder. Without a world the options tell what is played."""
    folder.mkdir(exist_ok=True)
    (folder / "script.txt").write_text(script)
    command = [HOUSE / "play", "--headless", "--script", folder / "script.txt", "--out", folder, *options]
    done = subprocess.run(command + ([f"w={world}"] if world else []), capture_output=True, text=True)
    if done.returncode:
        sys.exit(done.stdout[-3000:] + done.stderr[-3000:])


def city(season):
    """The nodes of all that is outdoors, also of what that season lays on the ground."""
    lamps = [f"{place}_lamps" for place in OUTDOORS if season > 1]  # else they aren't lit
    for part in ("distance", *OUTDOORS, *lamps):
        yield f"{{use: city/{part}}}"
    yield from re.findall("- (.*)", (HOUSE / f"Disc/Parts/city/ground_s{season}.yaml").read_text())


def thumb(right, up):
    """Nils's, before the lens."""
    offset = {"position": [right, up, 30], "rotation": [0, 0, 0.3, 0.954]}
    return {"keyword": "prop", "name": "Thumb", "lit": False, "meshes": [{"name": "thumb"}],
            "placement": {"scale": [0.5, 0.5, 0.5]},
            "attachment": {"node": "Camera", "scale": False, "offset": offset}}


def play_on_grounds(world, text, script, folder):
    """The text of the world tells with {ground} where its colour stands."""
    for ground, grey in GROUNDS.items():
        world.write_text(text.replace("{ground}", f"[{grey}, {grey}, {grey}]"))
        play(world.stem, script, folder / ground)


def cut_out(name, folder):
    """The picture of that name without the ground."""
    dark, bright = (np.asarray(Image.open(folder / ground / f"{name}.png").convert("RGB"), float) for ground in GROUNDS)
    alpha = 1 - np.clip((bright - dark).mean(-1) / (GROUNDS["bright"] - GROUNDS["dark"]), 0, 1)
    colour = np.clip((dark - GROUNDS["dark"] * (1 - alpha[..., None])) / np.maximum(alpha[..., None], 0.05), 0, 255)
    return Image.fromarray(np.dstack([colour, alpha * 255]).astype(np.uint8), "RGBA")


def photograph(sitter, moves, movement, frame, camera, angle, world, folder, facing=0):
    """A figure alone, without the ground, in that frame of its movement."""
    text = f"""lights: 3
sectors:
  - name: World
    atmosphere: {{ambientColour: [96, 92, 100], clearColour: {{ground}}}}
    nodes:
      - {{keyword: camera, name: Camera, fieldOfView: {angle}, near: 10, far: 2000, placement: {{position: {camera}}}}}
      - keyword: dynamic_light
        name: Sun
        kind: directional
        colour: [110, 100, 84]
        placement: {{rotation: [0.36, 0.22, 0, 0.9]}}
      - keyword: prop
        name: Sitter
        channelCount: 2
        animData: {moves}
        startAnimation: {movement}
        meshes: [{{name: {sitter}}}]
        placement: {{facing: {facing}}}
"""
    play_on_grounds(world, text, f"frames {frame}\nshot {sitter}\nquit\n", folder)
    return cut_out(sitter, folder)
