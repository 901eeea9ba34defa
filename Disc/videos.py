#!/usr/bin/env python3
# Takes Drawings/title.svg apart into the layers of the movie "city"; Figures/Photos/portraits.py photographs the girls.
# Needs rsvg-convert (librsvg2-bin).
import pathlib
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
