#!/usr/bin/python3
"""Lists the texts that are too large for their overlays, in all languages: /usr/bin/python3 Disc/Screens/fits.py"""
import re
from functools import cache
from pathlib import Path

import yaml
from PIL import ImageFont

DISC = Path(__file__).resolve().parents[1]
FONT = ImageFont.truetype("/usr/share/fonts/truetype/quicksand/Quicksand-Bold.ttf", 24)
LINE = 29  # how wide a picture in a text is, too

# What the game puts into an overlay: the overlay, and the texts by their files and keys.
GIVEN = [
    ("Shop Item Name", "parttexts", ".*"),
    ("Shop Type 1", "parttexts", "SLOT_.*"),
    ("Shop Buy Label", "stringtable", "SHOPINTERFACE_(BUY|WEAR)THISITEM"),
    ("Context Help", "stringtable", "CONTEXTHELP_(?!SHOP).*"),
    ("Shop Help", "stringtable", "CONTEXTHELP_(SHOP|TAKEPET).*"),
    ("Shop Pet Text 2", "pettexts", ".*_IS"),
    ("Shop Pet Text 3", "pettexts", ".*_LIKES"),
    ("Pet Breed", "pettexts", ".*_IS"),
    ("Pet Gender", "pettexts", ".*_LIKES"),
    ("Makeup Help", "stringtable", "MAKEUP_(HELP|NEXT)_.*"),
    ("Design Help", "stringtable", "DESIGN_(CARRY|STICK|PAINT|RUB|BELOW)"),
    ("Cheat Name", "stringtable", "CHEAT_DENIED|CODE_(?!ALL_GIFTS).*"),
    ("Message", "stringtable", "PAIRSMG_PLAYER.*|CARDSTATSMG_PLAYER.*"),
    ("Pose Name", "stringtable", "[A-Z]+POSE.*"),
    ("Shop Message Text", "stringtable", "SHOPINTERFACE_CANTLEAVE.*"),
    ("Simple Option Message", "stringtable", "ACCEPT_TASK|CONFIRMPLAYERSWITCH|INGAMEOPTION_CONFIRMEXIT|QUIT_.*|.*YN"),
    ("Message String Overlay", "stringtable",
     "[A-Z]+_RULES|.*PRESENT(_.*)?|.*_ROLLERSKATES|.*SKATES(ALLOWED|_INSTRUCTIONS)|CANT_BUY_.*|INSTRUCTIONS_.*|PARTY_AGAIN"),
    ("Task Target Overlay", "stringtable", "TARGET_.*"),
    ("Subtitle", "subtitles", ".*"),
]


def overlays(node):
    """All below it that show text."""
    if isinstance(node, dict):
        if node.get("keyword") == "stringoverlay":
            yield node
        node = node.values()
    elif not isinstance(node, list):
        return
    for child in node:
        yield from overlays(child)


@cache
def advance(letter):
    return round(FONT.getlength(letter))


def width(text, scale):
    text = re.sub(r"\{(tint|end|slant|wave)[^}]*\}", "", text)
    plain, pictures = re.subn(r"\{[^}]*\}", "", text)
    return scale * (sum(map(advance, plain)) + pictures * LINE)


def widest(overlay, text):
    """Of its lines, or of its words when it wraps."""
    parts = text.split() if overlay.get("wrap") else [text]
    return max((width(part, overlay.get("scale", 1)) for part in parts), default=0)


def is_high(overlay, text):
    """When it wraps, it may take more lines than there is room for. The game breaks them a little sooner."""
    scale, lines = overlay.get("scale", 1), 0
    for paragraph in text.splitlines() if overlay.get("wrap") else ():
        line, lines = "", lines + 1
        for word in paragraph.split():
            line = f"{line} {word}".strip()
            if width(line, scale) > 0.97 * overlay["width"]:
                line, lines = word, lines + 1
    return lines > 1 and lines * scale * LINE > 1.05 * overlay["height"]


def main():
    sources = [*DISC.glob("Worlds/*.yaml"), *DISC.glob("Parts/**/*.yaml")]
    loader = getattr(yaml, "CSafeLoader", yaml.SafeLoader)
    found = [overlay for path in sources for overlay in overlays(yaml.load(path.read_text(), loader))]
    for language in ("uk", "d", "f"):
        texts = {}
        for path in DISC.glob(f"Packages/*/*.{language}*.text.yaml"):
            table = path.name.split(".")[0]
            texts |= {(table, str(key)): str(text) for key, text in yaml.load(path.read_text(), loader).items()}
        wide = set()
        for overlay in found:
            shown = [(table, key) for table, key in texts if key == overlay.get("key")]
            for name, table, keys in GIVEN:
                if overlay.get("name") == name:
                    shown += [(t, key) for t, key in texts if t == table and re.fullmatch(keys, key)]
            for text in shown:
                room = overlay.get("width", 0)
                needs = widest(overlay, texts[text])
                if needs > 1.05 * room or is_high(overlay, texts[text]):  # boxes have margins
                    wide.add((overlay.get("name"), text[1], round(needs), room, texts[text]))
        for line in sorted(wide):
            print(language, *line, sep=" | ")


if __name__ == "__main__":
    main()
