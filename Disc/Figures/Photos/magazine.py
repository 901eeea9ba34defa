#!/usr/bin/python3
"""The pages of Vesna's magazine, one for each season, with the photographs of memories.py, which the last film shows,
too (Videos/seasons). Names after the script make only these pages. Needs python3-pil and rsvg-convert (librsvg2-bin).
"""
import base64
import io
import subprocess
import sys
from pathlib import Path
from typing import NamedTuple

from PIL import Image

DISC = Path(__file__).resolve().parents[2]
sys.path[:0] = [str(DISC / "Figures"), str(DISC)]

from Drawings.icons import ICONS
from Drawings.shapes import GRADIENTS, HEART, SPARK, at, box, small, word
from Photos.memories import photograph

# A page is as wide as 384 and as high as 512; its texture is square.
SIZE, COLOURS = 256, 192
MIDDLE = (0, 0.065, 1, 0.885)  # of a photograph, with the hats of its people
LOWER = (0, 0.14, 1, 0.96)  # for whoever lies on the ground


class Season(NamedTuple):
    icon: str
    colour: str
    paper: str
    wanted: str  # what its free pages ask for (Screens/magazine.py)


SEASONS = {  # by what their folders end in
    "": Season("sun", "#ff8fa8", "#fff3da", "camera dress paw"),
    "_2": Season("leaf", "#f0924a", "#fff0d4", "people fish"),
    "_3": Season("snow", "#7fb2ee", "#eef4ff", "gem paper crown"),
}


# ---- What pages are made of


def frame(x, y, wide, high):
    """Where a photograph lies, or will."""
    return box(x, y, wide, high, 3, "#fff", 1.5, "#d8c8d0")


def photo(picture, x, y, wide, high, tilt=0, part=(0.14, 0.12, 0.82, 0.82)):
    """Printed on the page, with a white edge."""
    picture = picture.crop([round(a * b) for a, b in zip(part, picture.size * 2)])
    fit = min(picture.width / wide, picture.height / high)
    left, top = (picture.width - wide * fit) / 2, (picture.height - high * fit) / 2
    picture = picture.crop([round(i) for i in (left, top, left + wide * fit, top + high * fit)])
    file = io.BytesIO()
    picture.resize((wide, high), Image.LANCZOS).save(file, "PNG")
    data = base64.b64encode(file.getvalue()).decode()
    image = f'<image x="{x}" y="{y}" width="{wide}" height="{high}" href="data:image/png;base64,{data}"/>'
    edge = frame(x - 7, y - 7, wide + 14, high + 14)
    return f'<g transform="rotate({tilt} {x + wide / 2} {y + high / 2})">{edge}{image}</g>'


def title(colour):
    """The game writes the headline on it, and what the page says below 400, in the player's language."""
    return box(18, 14, 348, 92, 14, colour, 0)


def icons(names, x, y, size):
    """Four in a row."""
    return "".join(at(ICONS[name], x + 84 * (i % 4), y + 98 * (i // 4), size) for i, name in enumerate(names.split()))


# ---- Pages


def deed(colour, picture, below):
    """What a girl did, when nobody took a photo for it: an icon, or a memory."""
    drawn = isinstance(picture, str)
    shown = at(ICONS[picture], 92, 112, 200) if drawn else photo(picture, 40, 124, 304, 186, -2, MIDDLE)
    return title(colour) + shown + icons(below, 38, 328, 58)


def deeds(season, colour, photos):
    """The pages that only this season has."""
    if season == "":
        return {
            "page_dress": deed(colour, "dress", "sun hat shoe glasses"),
            "page_pets": deed(colour, photos["pets"], "paw bone heart gift"),
        }
    if season == "_2":
        return {"page_park": deed(colour, photos["park"], "paw fish milk heart")}
    return {"page_paper": deed(colour, photos["chase"], "skate snow clock star")}


def cover(icon, colour, picture):
    name = box(0, 0, 384, 104, 0, colour, 0) + word(142, 78, 78, "VESNA")
    return photo(picture, 0, 104, 384, 408, 0, (0.14, 0, 0.86, 1)) + name + at(ICONS[icon], 296, 18, 68)


def wanted_page(icon):
    """It waits for a photo: room for one, and of what."""
    corners = "".join(box(x, y, 40, 26, 0, "#fff", 0) for x in (50, 294) for y in (118, 364))
    shown = f'<g opacity="0.6">{at(ICONS[icon], 112, 170, 160)}</g>'
    return title("#b49cc8") + box(58, 124, 268, 260, 10, "#e6d8ea", 0) + corners + shown + word(282, 190, 80, "?", "#9a7fb0")


def city_page(colour, street, part):
    """The game writes what the gate wants to hear beside it."""
    speaks = at(ICONS["door"], 46, 322, 68) + box(128, 322, 216, 68, 26, "#fff", 4, colour)
    return title(colour) + photo(street, 40, 124, 304, 182, -2, part) + speaks


def clothes_page(colour, picture):
    return title(colour) + photo(picture, 40, 124, 304, 186, 2, MIDDLE) + icons("hat dress glasses shoe", 38, 328, 58)


def pages(season, photos):
    icon, colour, _, wanted = SEASONS[season]
    return {
        "t_magazine_cover": cover(icon, colour, photos["cover"]),
        "page_city": city_page(colour, photos["street"], LOWER if season == "_3" else MIDDLE),
        "page_girl": title(colour) + photo(photos["behind"], 27, 121, 330, 270),  # the four stand before it (Screens/magazine.py)
        "page_photo": title(colour) + frame(26, 127, 332, 258),
        "page_clothes": clothes_page(colour, photos["scarves" if season == "_2" else "park"]),
    } | {f"wanted_{icon}": wanted_page(icon) for icon in wanted.split()} | deeds(season, colour, photos)


def shared():
    """What all magazines have."""
    sparks = "".join(small(SPARK, "#ffe3a8", x, y, 0.8) for x, y in ((20, 30), (300, 70), (40, 380), (310, 420)))
    advert = at(ICONS["milk"], 92, 110, 200) + at(ICONS["honey"], 196, 220, 110) + small(HEART, "#fff", 150, 380, 1.4)
    return {
        "T_Mag_Advert": box(0, 0, 384, 512, 0, "url(#dusk)", 0) + sparks + advert,
        **{f"t_glimzbook0{i}": "" for i in range(1, 5)},
    }


def rasterised(svg):
    """As a PNG file."""
    command = ["rsvg-convert", "--unlimited"]
    return subprocess.run(command, input=svg.encode(), capture_output=True, check=True).stdout


def draw(file, shapes, paper):
    size = SIZE if shapes else 16
    svg = (f'<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 384 512" preserveAspectRatio="none" width="{size}" '
           f'height="{size}">{GRADIENTS}{box(0, 0, 384, 512, 0, paper, 0)}{shapes}</svg>')
    Image.open(io.BytesIO(rasterised(svg))).convert("RGB").quantize(COLOURS).save(file, optimize=True)


# ---- For the films, and those who show them


def lay_out(picture, number, season):
    """A print, thrown onto a table."""
    picture = picture.crop((0, 20, 640, 480)).resize((420, 302), Image.LANCZOS)
    paper = Image.new("RGBA", (444, 344), "#fffaf2")
    paper.paste(picture, (12, 12))
    paper = paper.rotate((-4, 3, -2, 5, -3, 2)[number % 6], Image.BICUBIC, expand=True)
    file = DISC / f"Videos/seasons/{season}_{number % 3}.png"
    paper.quantize(COLOURS, Image.Quantize.FASTOCTREE).save(file, optimize=True)


def write_table():
    planks = (-8, "#c48457"), (104, "#bd7c50"), (216, "#c78a5d"), (328, "#bb7a4e")
    boards = "".join(box(-4, y, 606, 130, 0, colour, 4, "#8a5230") for y, colour in planks)
    svg = f'<svg xmlns="http://www.w3.org/2000/svg" width="598" height="448">{boards}</svg>'
    (DISC / "Videos/seasons/table.png").write_bytes(rasterised(svg))


def show_film(name, picture):
    """In the cinema's list."""
    small_one = picture.convert("RGB").resize((128, 96), Image.LANCZOS).quantize(COLOURS)
    small_one.save(DISC / f"Packages/Cinema/film_{name}.png", optimize=True)


def exhibit(squares):
    """The gallery and the cinema show pictures of the films."""
    films = [Image.open(DISC / "Videos/city/key.png"), *squares]
    for number, film in enumerate(films):  # they fill the screen
        picture = film.convert("RGB").resize((640, 480), Image.LANCZOS)
        picture.save(DISC / f"Packages/Gallery/art_{number}.png", optimize=True)
    show_film("city", films[0])
    show_film("seasons", films[3])
    logo = Image.open(DISC / "Videos/glimz/logo_glimz.png").convert("RGBA")
    logo, back = logo.crop(logo.getbbox()), Image.new("RGBA", (160, 120), "#ffe3ea")
    back.alpha_composite(logo, ((160 - logo.width) // 2, (120 - logo.height) // 2))
    show_film("glimz", back)


def print_season(season, number, photos, wanted):
    folder = DISC / f"Packages/Magazine{season}"
    folder.mkdir(exist_ok=True)
    for name, shapes in pages(season, photos).items():
        if not wanted or name in wanted:
            draw(folder / f"{name}.png", shapes, SEASONS[season].paper)
    instead = photos["instead"].crop((28, 0, 612, 445)).resize((SIZE, SIZE), Image.LANCZOS)  # of a photo that she has not taken
    instead.quantize(COLOURS).save(folder / "testphoto.png", optimize=True)
    for name in [*(f"{name}.png" for name in shared()), "book.glb"]:
        if season and not (folder / name).exists():
            (folder / name).symlink_to(f"../Magazine/{name}")
    pictures = sorted(file.name for file in folder.glob("*.png"))
    rows = "".join(f"{name}: {{format: compressed}}\n" for name in pictures)
    (folder / "package.yaml").write_text(f"with: [girls]\n{rows}")
    if not wanted:
        for index, picture in enumerate([photos[name] for name in ("street", "park", "square")]):
            lay_out(picture, 3 * (number - 1) + index, number)


def main(wanted):
    for name, shapes in shared().items():
        if wanted and name not in wanted:
            continue
        draw(DISC / f"Packages/Magazine/{name}.png", shapes, "#f1e7d6")
    squares = []
    for number, season in enumerate(SEASONS, 1):
        photos = photograph(number)
        squares.append(photos["square"])
        print_season(season, number, photos, wanted)
    if not wanted:
        write_table()
        exhibit(squares)


if __name__ == "__main__":
    main(sys.argv[1:])
