#!/usr/bin/python3
"""Photographs what Odile's journal of the autumn has: Packages/things/t_journal.png, which things.py puts into a book.
Needs python3-pil.
"""
import sys
from pathlib import Path

from PIL import Image, ImageFilter

DISC = Path(__file__).resolve().parents[2]
sys.path[:0] = [str(DISC / "Figures"), str(DISC)]

from Photos.memories import FOUNTAIN, PATH, RINK, STREET, photograph
from Photos.wall import put

# In three columns, as memories.py tells them. Sandro never stands still; whoever lacks a photo has one of the fog.
SCENES = {
    "fountain": (FOUNTAIN, 60),
    "bridge": (((-440, -2060, 105), 116), 60),
    "rink": (RINK, 60),
    "bastian": (STREET, 60, ("busker", "seg_cheers1", 180, 0, 0)),
    "nils": (PATH, 60, ("photographer", "seg_surprised1", 170, 0, 0)),
    "sandro": (FOUNTAIN, 60, ("skater", "seg_breathe1", 170, 52, 70)),
}
SIZE = 256  # of the sheet


def main():
    sheet = Image.new("RGB", (SIZE, SIZE), "#eef0f4")
    for number, (name, photo) in enumerate(photograph(2, SCENES).items()):
        if name == "sandro":
            photo = photo.filter(ImageFilter.BoxBlur(9))
        put(sheet, number, photo)
    sheet.save(DISC / "Packages/things/t_journal.png")


if __name__ == "__main__":
    main()
