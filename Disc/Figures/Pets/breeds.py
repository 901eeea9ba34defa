"""The breeds of dogs and cats. The game has 18: a new one takes the row of another."""
from typing import NamedTuple

WHITE, CREAM, BLACK = "#fffaf2", "#f6dfba", "#38303a"


class Breed(NamedTuple):
    body: str  # its shape
    eyes: str
    nose: str
    fur: str
    layers: dict  # other colours, with the areas that have them


BREEDS = {
    "beagle": Breed(
        "hound", "#7a4526", BLACK, "#e09a55",
        {"#4a3a3a": "saddle", WHITE: "muzzle blaze socks chest tip belly"},
    ),
    "labrador": Breed(
        "hound", "#5a3620", "#4a3430", "#f2cf93", {"#f9e6c2": "muzzle chest belly socks", "#dfae6c": "ears"},
    ),
    "dalmatian": Breed("hound", "#4a6f8f", BLACK, WHITE, {BLACK: "ears spots", WHITE: "muzzle"}),
    "corgi": Breed(
        "spitz", "#6a3c22", BLACK, "#ee9c4a",
        {WHITE: "muzzle blaze socks chest belly cheeks", "#ffc3b0": "inner_ears"},
    ),
    "husky": Breed(
        "spitz", "#3f9fe0", BLACK, "#67728c",
        {WHITE: "cheeks muzzle brows stockings chest belly tip", "#f5c8c4": "inner_ears"},
    ),
    "pug": Breed("pug", "#5a3420", BLACK, "#f0cd9c", {"#4d3f42": "muzzle ears", "#f9e2bd": "belly chest"}),
    "bulldog": Breed("pug", "#5a3a26", BLACK, WHITE, {"#b98058": "eye_patch saddle ears"}),
    "poodle": Breed("poodle", "#5a3224", "#4a3036", "#fbc9a4",
                    {"#fee2cc": "muzzle belly stockings", "#f0ad84": "curls"}),
    "terrier": Breed(
        "terrier", "#4a3020", BLACK, "#8d93a3", {WHITE: "muzzle brows stockings chest belly", "#6f7484": "ears"},
    ),
    "tabby": Breed(
        "short", "#6fbf4a", "#e88a84", "#f5a552",
        {"#d9742c": "stripes", WHITE: "muzzle chest socks belly", "#ffc0b0": "inner_ears"},
    ),
    "tuxedo": Breed(
        "short", "#e8c23a", "#e88a94", "#3b3646", {WHITE: "muzzle chest socks belly tip", "#d98a94": "inner_ears"},
    ),
    "calico": Breed(
        "short", "#7cc06a", "#e88a94", WHITE,
        {"#f09a48": "patches", "#4a3f4a": "other_patches", WHITE: "muzzle socks", "#ffc0b8": "inner_ears"},
    ),
    "british": Breed("short", "#f09a2a", "#6a6a80", "#8d9bb5",
                     {"#a3b0c8": "muzzle chest belly", "#c3a9b8": "inner_ears"}),
    "siamese": Breed(
        "slim", "#3fa6ee", "#4a3634", "#f7e6cc",
        {"#6a4c44": "mask pointed_ears stockings tail", "#9a7468": "inner_ears"},
    ),
    "panther": Breed("slim", "#f2cf30", "#2c2430", "#3a3444", {"#5a4c60": "inner_ears"}),
    "leopard": Breed(
        "slim", "#62b85a", "#b5605a", "#efbf74",
        {"#7a4a2a": "spots", CREAM: "muzzle chest belly", "#f7b8a0": "inner_ears"},
    ),
    "persian": Breed(
        "long", "#f0982c", "#e48a8a", "#fdf0dc",
        {"#f3d3a6": "pointed_ears tail", WHITE: "muzzle chest belly", "#ffc3b8": "inner_ears"},
    ),
    "forest": Breed(
        "long", "#7cc04a", "#b56058", "#a97e5c",
        {"#6a4838": "stripes", WHITE: "muzzle chest socks", "#e8b09c": "inner_ears"},
    ),
}
assert len(BREEDS) == 18, "the game has 18 breeds: a new one takes the row of another"

CATS = [name for name, breed in BREEDS.items() if breed.body in ("short", "slim", "long")]
SIZES = {name: 0.607 if name in CATS else 0.75 for name in BREEDS}  # in which the game shows them
