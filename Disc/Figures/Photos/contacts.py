#!/usr/bin/python3
"""Photographs the heads of all whom one can write to, for the phone: Packages/PDA/PDA_Char_Icons_*.png. Needs
python3-numpy and python3-pil.
"""
import sys
import tempfile
from pathlib import Path

from PIL import Image, ImageDraw

DISC = Path(__file__).resolve().parents[2]
sys.path[:0] = [str(DISC / "Figures"), str(DISC)]

from Girls.looks import GIRLS
from Photos.game import photograph, studio

SIZE, CORNER, EDGE, NIGHT = 64, 15, 2, "#2b1b4d"
# The phone knows by its numbers where somebody's picture stands: top left, top right, bottom left, bottom right. Who is
# alone there fills it. Hats and buns are cut off by so many pixels, or their faces would lie below the tile.
SETS = {
    "pda_char_icons": (("elowa", 48), ("quila", 60), ("tavi", 64), ("mirel", 6)),
    "PDA_Char_Icons_Girls": (("designer", 22), ("rival", 0), ("granny", 44), ("host", 40)),
    "PDA_Char_Icons_Boys": (("grocer", -4), ("busker", 42), ("photographer", 4), ("skater", 0)),
    "PDA_Char_Icons_Girls2": (("policewoman", 10), ("child", 150), ("ysolde", 30), ("brisa", 40)),
    "PDA_Char_Icons_Lorcan": (("lorcan", 30),),
}
TILES = ("#ffd08a", "#8fd9d0", "#ffb3c4", "#c5b3f2")


def face_of(name, world, folder):
    height = 80 if name == "child" else 110
    moves, frame = ("figure_moves", 60) if name in GIRLS else (f"{name}_moves", 20)  # when their eyes are open
    return photograph(name, moves, "seg_breathe", frame, [0, height, -420], 0.3, world, folder, facing=12)


def portrait(sitter, cut, ground):
    """Head and shoulders in a tile with round corners."""
    left, top, right, _ = sitter.getchannel("A").point(lambda a: 255 * (a > 60)).crop((130, 0, 382, 448)).getbbox()
    wide = 160
    middle = 130 + (left + right) // 2
    top += cut - 8
    head = sitter.crop((middle - wide // 2, top, middle + wide // 2, top + round(wide * 7 / 6)))
    big = SIZE * 4
    mask = Image.new("L", (big, big))
    ImageDraw.Draw(mask).rounded_rectangle((6, 6, big - 7, big - 7), CORNER * 4, 255)
    tile = Image.new("RGBA", (big, big), ground)
    tile.alpha_composite(head.resize((big, big), Image.LANCZOS))
    ImageDraw.Draw(tile).rounded_rectangle((6, 6, big - 7, big - 7), CORNER * 4, None, NIGHT, EDGE * 5)
    tile.putalpha(mask)
    return tile.resize((SIZE, SIZE), Image.LANCZOS)


def main():
    with studio("contacts", "girls", "people") as (world, _), tempfile.TemporaryDirectory() as folder:
        for name, sitters in SETS.items():
            picture = Image.new("RGBA", (2 * SIZE, 2 * SIZE) if len(sitters) > 1 else (SIZE, SIZE))
            for i, (who, cut) in enumerate(sitters):
                tile = portrait(face_of(who, world, Path(folder)), cut, TILES[i])
                picture.paste(tile, (i % 2 * SIZE, i // 2 * SIZE))
            picture.save(DISC / f"Packages/PDA/{name}.png")


if __name__ == "__main__":
    main()
