#!/usr/bin/env python3
"""Takes Drawings/title.svg apart into the layers of the movie "city", with rsvg-convert (librsvg2-bin). Its girls are
photographed by Figures/Photos/portraits.py."""
import re
import subprocess
from pathlib import Path

DISC = Path(__file__).resolve().parent

# What the shapes of a layer have in common.
LAYERS = {
    "sky": r"url\(#sky\)",
    "stars": '^<circle.*fill="#fff"',
    "sun": "^<circle.*#ffe3a8",
    "far": "#8d4a86",
    "near": "#5a3273|^<path",
    "windows": "#ffd98a",
    "title": "Four in the City",
    "names": "MIREL",
}

if __name__ == "__main__":
    drawing = (DISC / "Drawings/title.svg").read_text()
    head, body = re.match(r"(<svg.*?</defs>)(.*)</svg>", drawing, re.DOTALL).groups()
    shapes = re.findall(r"<g .*?</g>|<text.*?</text>|<[a-z]+ [^>]*/>", body, re.DOTALL)
    for name, kind in LAYERS.items():
        layer = "\n".join(shape for shape in shapes if re.search(kind, shape, re.DOTALL))
        command = ["rsvg-convert", "-o", DISC / f"Videos/city/{name}.png"]
        subprocess.run(command, input=f"{head}{layer}</svg>".encode(), check=True)
