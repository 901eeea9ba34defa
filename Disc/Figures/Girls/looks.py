"""The four girls: the colours of their faces, their builds, and what they wear at first."""
KEY = "#ef00ef"  # stands for the skin of whoever wears a part

GIRLS = {
    "mirel": {
        "skin": "#fcbea3",
        "blush": "#f0707a",
        "lips": "#e06e7c",
        "hair": "#6e3b26",
        "shine": "#c98050",
        "iris": "#9a5a24",
    },
    "tavi": {
        "skin": "#f7d6bd",
        "blush": "#f58a8a",
        "lips": "#e4868a",
        "hair": "#f2c055",
        "shine": "#ffe272",
        "iris": "#2f8fd0",
    },
    "quila": {
        "skin": "#895236",
        "blush": "#c0504a",
        "lips": "#a64a52",
        "hair": "#2e2030",
        "shine": "#6a4a72",
        "iris": "#6a3a1c",
    },
    "elowa": {
        "skin": "#e59767",
        "blush": "#d8584a",
        "lips": "#cc6a68",
        "hair": "#b8401f",
        "shine": "#ff9a50",
        "iris": "#3a9a58",
        "freckles": True,
    },
}

# Her height, how much longer her neck is, and how wide what her joints carry.
BUILDS = {
    "mirel": {"height": 1.0, "neck": -1.6, "head": 1.08, "wide": 1.0},
    "tavi": {"height": 0.93, "neck": -2.2, "head": 1.16, "wide": 1.04},
    "quila": {"height": 1.05, "neck": -1.6, "head": 1.04, "wide": 1.0},
    "elowa": {"height": 0.99, "neck": -1.6, "head": 1.1, "wide": 0.94},
}

WEARS = {
    "mirel": "hair_long tee_star skirt_plum shoes_pink",
    "tavi": "hair_buns hoodie_sea shorts_blue shoes_orange",
    "quila": "hair_curls tee_sun trousers_sea shoes_red",
    "elowa": "hair_tail hoodie_plum trousers_night shoes_mint",
}


def numbers(colour):
    return [int(colour[i : i + 2], 16) for i in (1, 3, 5)]


def mixed(a, b, part):
    return "#%02x%02x%02x" % tuple(round(i + (j - i) * part) for i, j in zip(numbers(a), numbers(b)))


def complete(looks):
    """Adds the colours that follow from others."""
    looks |= {
        "shadow": mixed(looks["skin"], "#7a2030", 0.5),
        "shade": mixed(looks["skin"], "#c06080", 0.3),
        "lip_dark": mixed(looks["lips"], "#50102a", 0.3),
        "lash": mixed(looks["hair"], "#180818", 0.85),
        "brow": mixed(looks["hair"], "#301018", 0.3),
    }
    looks["iris"] = (looks["iris"], mixed(looks["iris"], "#180818", 0.6), mixed(looks["iris"], "#fff0c0", 0.45))
    return looks


for looks in GIRLS.values():
    complete(looks)
