#!/usr/bin/python3
"""Photographs the four girls for the movies, in the game itself: Videos/city/NAME.png. Needs python3-numpy and
python3-pil."""
import sys
import tempfile
from pathlib import Path

from PIL import Image

DISC = Path(__file__).resolve().parents[2]
sys.path[:0] = [str(DISC / "Figures"), str(DISC)]

from Girls.looks import BUILDS
from Photos.game import photograph, studio

MOVIE, FLOOR, SCALE = (512, 448), 410, 0.46
# What she does, the frame in which it looks best, and where she stands in the movie's picture.
POSES = {
    "mirel": ("seg_wave1", 40, 128),
    "tavi": ("seg_charswap_b1", 40, 214),
    "quila": ("seg_wave1", 60, 300),
    "elowa": ("seg_charswap_b2", 58, 386),
}


def figure_of(name, world, folder):
    movement, frame, _ = POSES[name]
    return photograph(name, "figure_moves", movement, frame, [0, 76, -680], 0.31, world, folder)


def place(name, girl):
    """Where she stands in the movie's picture."""
    left, top, right, bottom = girl.getchannel("A").point(lambda a: 255 * (a > 60)).getbbox()
    scale = SCALE * BUILDS[name]["height"]
    middle = girl.width / 2 - left  # she stands in the picture's middle
    small = girl.crop((left, top, right, bottom)).resize(
        (round((right - left) * scale), round((bottom - top) * scale)), Image.LANCZOS
    )
    picture = Image.new("RGBA", MOVIE)
    picture.paste(small, (round(POSES[name][2] - middle * scale), FLOOR - small.height))
    picture.save(DISC / f"Videos/city/{name}.png")


def main():
    with studio("portraits", "girls") as (world, _), tempfile.TemporaryDirectory() as folder:
        for name in POSES:
            place(name, figure_of(name, world, Path(folder)))


if __name__ == "__main__":
    main()
