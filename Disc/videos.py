#!/usr/bin/env python3
# Takes Drawings/title.svg apart into the layers of the movie "city", and draws what falls from its sky between the seasons;
# Figures/Photos/portraits.py photographs the girls.
# Needs rsvg-convert (librsvg2-bin).
import pathlib
import random
import re
import subprocess

HERE = pathlib.Path(__file__).parent
SVG = (HERE / "Drawings/title.svg").read_text()
HEAD, BODY = re.match(r"(<svg.*?</defs>)(.*)</svg>", SVG, re.S).groups()
SHAPES = re.findall(r"<g .*?</g>|<text.*?</text>|<[a-z]+ [^>]*/>", BODY, re.S)


def layer(name, wanted):
    shapes = "\n".join(shape for shape in SHAPES if wanted(shape))
    subprocess.run(["rsvg-convert", "-o", HERE / f"Videos/city/{name}.png"], input=f"{HEAD}{shapes}</svg>".encode(), check=True)


layer("sky", lambda s: "url(#sky)" in s)
layer("stars", lambda s: s.startswith("<circle") and 'fill="#fff"' in s)
layer("sun", lambda s: s.startswith("<circle") and "#ffe3a8" in s)
layer("far", lambda s: "#8d4a86" in s)
layer("near", lambda s: "#5a3273" in s or s.startswith("<path"))
layer("windows", lambda s: "#ffd98a" in s)
layer("title", lambda s: "Four in the City" in s)
layer("names", lambda s: "MIREL" in s)

# ---- Leaves and snow, which the movies "autumn" and "winter" let sink

LEAF = "M0 -11 C7 -7 8 3 0 11 C-8 3 -7 -7 0 -11 Z M0 11 L0 16"
WIDE, HIGH = 598, 896


def falling(name, count, shape):
    chance = random.Random(name)
    shapes = "\n".join(
        f'<g transform="translate({chance.uniform(0, WIDE):.0f} {chance.uniform(16, HIGH - 16):.0f}) rotate({chance.uniform(0, 360):.0f}) '
        f'scale({chance.uniform(0.7, 1.5):.2f})">{shape(chance)}</g>'
        for _ in range(count)
    )
    head = f'<svg xmlns="http://www.w3.org/2000/svg" width="{WIDE}" height="{HIGH}">'
    subprocess.run(["rsvg-convert", "-o", HERE / f"Videos/seasons/{name}.png"], input=f"{head}{shapes}</svg>".encode(), check=True)


falling("leaves", 46, lambda chance: f'<path d="{LEAF}" fill="{chance.choice(("#f08a2c", "#e2552a", "#ffc23c"))}" stroke="#a8431c" stroke-width="1.2"/>')
falling("snow", 150, lambda chance: f'<circle r="{chance.uniform(2, 4.4):.1f}" fill="#fff" fill-opacity="{chance.uniform(0.75, 1):.2f}"/>')
falling("flake", 1, lambda chance: '<circle r="5" fill="#fff"/>')
