#!/usr/bin/python3
"""The pages of Vesna's magazine, one for each season, with the photographs of memories.py, which the last film shows, too
(Videos/seasons). Names after the script make only these pages. Needs python3-pil and rsvg-convert (librsvg2-bin).
"""
import base64
import io
import subprocess
import sys
from pathlib import Path

from PIL import Image

DISC = Path(__file__).resolve().parents[2]
sys.path[:0] = [str(DISC / "Figures"), str(DISC)]

from Drawings.icons import ICONS  # noqa: E402
from Drawings.shapes import GRADIENTS, HEART, SPARK, at, box, small, word  # noqa: E402
from Photos.memories import photograph  # noqa: E402

# A page is as wide as 384 and as high as 512; its texture is square.
SIZE, COLOURS = 256, 192
MIDDLE = (0.1, 0.34, 0.9, 0.92)  # of a photograph, where its people stand
SEASONS = {"": ("sun", "#ff8fa8", "#fff3da", "mi"), "_2": ("leaf", "#f0924a", "#fff0d4", "qu"), "_3": ("snow", "#7fb2ee", "#eef4ff", "ta")}
CODES = {"": "SPARKS", "_2": "CHIMES", "_3": "FRIEND"}  # that the gate wants to hear (Screens/codes.py)


def photo(picture, x, y, wide, high, tilt=0, part=(0.14, 0.12, 0.82, 0.82)):
    """Printed on the page, with a white edge."""
    picture = picture.crop([round(a * b) for a, b in zip(part, picture.size * 2)])
    fit = min(picture.width / wide, picture.height / high)
    left, top = (picture.width - wide * fit) / 2, (picture.height - high * fit) / 2
    picture = picture.crop([round(i) for i in (left, top, left + wide * fit, top + high * fit)]).resize((wide, high), Image.LANCZOS)
    file = io.BytesIO()
    picture.save(file, "PNG")
    data = base64.b64encode(file.getvalue()).decode()
    return (f'<g transform="rotate({tilt} {x + wide / 2} {y + high / 2})">{box(x - 7, y - 7, wide + 14, high + 14, 3, "#fff", 1.5, "#d8c8d0")}'
            f'<image x="{x}" y="{y}" width="{wide}" height="{high}" href="data:image/png;base64,{data}"/></g>')


def title(icon, colour):
    return box(18, 14, 348, 54, 14, colour, 0) + at(ICONS[icon], 28, 17, 48)


def lines(x, y, wide, count, colour="#cdbcc6"):
    """Too small to read, in every language."""
    ends = (1, 0.94, 0.98, 0.9, 1, 0.96)
    return "".join(box(x, y + 19 * i, wide * (0.55 if i == count - 1 else ends[i % 6]), 8, 4, colour, 0) for i in range(count))


def friends():
    """All four are this season's stars."""
    shapes = ""
    for i, (code, name) in enumerate((("mi", "MIREL"), ("ta", "TAVI"), ("qu", "QUILA"), ("el", "ELOWA"))):
        x, y = 34 + 168 * (i % 2), 86 + 208 * (i // 2)
        portrait = Image.open(DISC / f"Packages/loading/loading_{code}.png").convert("RGB")
        shapes += photo(portrait, x, y, 148, 150, (-2, 2, 1, -2)[i], (0, 0, 1, 1)) + word(x + 62, y + 190, 34, name, "#7a3f6c")
    return shapes


def printed(name, icon, colour, picture, below):
    """What a girl did, when nobody took a photo for it: an icon, or a memory."""
    shown = at(ICONS[picture], 72, 80, 240) if isinstance(picture, str) else photo(picture, 40, 88, 304, 210, -2, MIDDLE)
    return {name: title(icon, colour) + shown + lines(40, 326, 304, 4) + "".join(at(ICONS[each], 38 + 84 * i, 410, 70) for i, each in enumerate(below))}


OWN = {
    "": lambda colour, photos: printed("page_dress", "bag", colour, "dress", ("sun", "hat", "shoe", "glasses")) | printed("page_square", "paw", colour, photos["square"], ("paw", "bone", "heart", "gift")),
    "_2": lambda colour, photos: printed("page_park", "paw", colour, photos["park"], ("paw", "fish", "milk", "heart")) | printed("page_square", "crown", colour, photos["square"], ("note", "leaf", "flag", "star")),
    "_3": lambda colour, photos: printed("page_paper", "flag", colour, "paper", ("skate", "snow", "clock", "star")) | printed("page_square", "crown", colour, photos["square"], ("crown", "gem", "note", "star")),
}  # fmt: skip


def pages(season, photos):
    icon, colour, paper, girl = SEASONS[season]
    portrait = Image.open(DISC / f"Packages/loading/loading_{girl}.png").convert("RGB")
    icons = lambda names, y: "".join(at(ICONS[name], 30 + 84 * (i % 4), y + 98 * (i // 4), 74) for i, name in enumerate(names))
    return {
        "t_magazine_cover": photo(portrait, 0, 0, 384, 512, 0, (0, 0, 1, 1)) + box(0, 0, 384, 104, 0, colour, 0) + word(150, 82, 88, "VESNA") + at(ICONS[icon], 272, 400, 90),
        "page_city": title(icon, colour) + photo(photos["street"], 40, 84, 304, 190, -2, MIDDLE) + lines(40, 300, 304, 4) + at(ICONS["door"], 38, 392, 84) + box(128, 388, 216, 96, 30, "#fff", 4, colour) + word(212, 450, 42, CODES[season], colour),
        "page_girl": title("heart", colour) + friends(),
        "page_photo": title("camera", colour) + box(58, 80, 268, 250, 3, "#fff", 1.5, "#d8c8d0") + lines(40, 350, 210, 7) + at(ICONS["star"], 266, 356, 84),
        "page_clothes": title("dress", colour) + icons(["hat", "glasses", "necklace", "top", "dress", "trousers", "shoe", "bag"], 80) + photo(portrait if season == "_2" else photos["park"], 40, 296, 304, 180, 2, MIDDLE),
        **OWN[season](colour, photos),
    }  # fmt: skip


def shared():
    """What all magazines have: who was not there yet, the last page, and what lies where a photo is missing."""
    heart = lambda x, y, size, colour: small(HEART, colour, x, y, size)
    return {
        "page_soon": title("clock", "#b49cc8") + box(58, 80, 268, 250, 10, "#efe4ee", 0) + word(192, 262, 170, "?", "#c9b6d8") + lines(40, 350, 304, 7, "#dccfdc"),
        "T_Mag_Advert": box(0, 0, 384, 512, 0, "url(#dusk)", 0) + "".join(small(SPARK, "#ffe3a8", x, y, 0.8) for x, y in ((20, 30), (300, 70), (40, 380), (310, 420))) + at(ICONS["milk"], 92, 110, 200) + at(ICONS["honey"], 196, 220, 110) + heart(150, 380, 1.4, "#fff"),
        "testphoto": box(0, 0, 384, 512, 0, "#cfc3dd", 0) + at(ICONS["camera"], 92, 156, 200),
        **{f"t_glimzbook0{i}": "" for i in range(1, 5)},
    }  # fmt: skip


def draw(file, shapes, paper):
    size = 16 if not shapes else SIZE
    svg = (f'<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 384 512" preserveAspectRatio="none" width="{size}" height="{size}">{GRADIENTS}'
           f'{box(0, 0, 384, 512, 0, paper, 0)}{shapes}</svg>')  # fmt: skip
    png = subprocess.run(["rsvg-convert", "--unlimited"], input=svg.encode(), capture_output=True, check=True).stdout
    Image.open(io.BytesIO(png)).convert("RGB").quantize(COLOURS).save(file, optimize=True)


def lay_out(picture, number, season):
    """For the film: a print, thrown onto a table."""
    picture = picture.crop((0, 80, 512, 448)).resize((420, 302), Image.LANCZOS)
    paper = Image.new("RGBA", (444, 344), "#fffaf2")
    paper.paste(picture, (12, 12))
    paper = paper.rotate((-4, 3, -2, 5, -3, 2)[number % 6], Image.BICUBIC, expand=True)
    paper.quantize(COLOURS, Image.Quantize.FASTOCTREE).save(DISC / f"Videos/seasons/{season}_{number % 3}.png", optimize=True)


def write_table():
    boards = "".join(box(-4, y, 606, 130, 0, colour, 4, "#8a5230") for y, colour in ((-8, "#c48457"), (104, "#bd7c50"), (216, "#c78a5d"), (328, "#bb7a4e")))
    svg = f'<svg xmlns="http://www.w3.org/2000/svg" width="598" height="448">{boards}</svg>'
    (DISC / "Videos/seasons/table.png").write_bytes(subprocess.run(["rsvg-convert"], input=svg.encode(), capture_output=True, check=True).stdout)


def exhibit(squares):
    """The gallery and the cinema show pictures of the films."""
    show = lambda picture, size, file: picture.convert("RGB").resize(size, Image.LANCZOS).quantize(COLOURS).save(DISC / "Packages" / file, optimize=True)
    films = [Image.open(DISC / "Videos/city/key.png"), *squares]
    for number, film in enumerate(films):  # they fill the screen
        film.convert("RGB").resize((640, 480), Image.LANCZOS).save(DISC / f"Packages/Gallery/art_{number}.png", optimize=True)
    show(films[0], (128, 96), "Cinema/film_city.png")
    show(films[3], (128, 96), "Cinema/film_seasons.png")
    logo, back = Image.open(DISC / "Videos/glimz/logo_glimz.png").convert("RGBA"), Image.new("RGBA", (160, 120), "#ffe3ea")
    logo = logo.crop(logo.getbbox())
    back.alpha_composite(logo, ((160 - logo.width) // 2, (120 - logo.height) // 2))
    show(back, (128, 96), "Cinema/film_glimz.png")


def main():
    wanted = sys.argv[1:]
    first, squares = DISC / "Packages/Magazine", []
    for name, shapes in shared().items():
        draw(first / f"{name}.png", shapes, "#f1e7d6")
    for number, (season, (_, _, paper, _)) in enumerate(SEASONS.items(), 1):
        folder, photos = DISC / f"Packages/Magazine{season}", photograph(number)
        squares.append(photos["square"])
        folder.mkdir(exist_ok=True)
        if not wanted:
            for index, picture in enumerate(photos.values()):
                lay_out(picture, 3 * (number - 1) + index, number)
        for name, shapes in pages(season, photos).items():
            if not wanted or name in wanted:
                draw(folder / f"{name}.png", shapes, paper)
        for name in [*(f"{name}.png" for name in shared()), "book.glb"]:
            if season and not (folder / name).is_symlink():
                (folder / name).symlink_to(f"../Magazine/{name}")
        pictures = sorted(file.name for file in folder.glob("*.png"))
        (folder / "package.yaml").write_text("".join(f"{name}: {{format: compressed}}\n" for name in pictures))
    write_table()
    exhibit(squares)


if __name__ == "__main__":
    main()
