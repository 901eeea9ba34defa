"""The few pictures of the city. Those that repeat are grey, since each face gives them its colour; sheets hold fields
in full colour: windows and doors, shop windows, signs.
"""
import subprocess

import wares
from Pictures import details, heaven, leaves, patterns
from Pictures.posters import draw_posters
from Pictures.shops import draw_shops, draw_signs
from Pictures.windows import draw_closed, draw_doors, draw_murals, draw_railing, draw_windows
from wares import UNDATED

SIDE = 256


def field(left, top, width, height):
    """Without the outermost pixels, where neighbours would shine in."""
    return ((left + 1) / SIDE, (top + 1) / SIDE, (left + width - 1) / SIDE, (top + height - 1) / SIDE)


# ---- Where things are on the sheets

WINDOWS = {name: field(64 * i, 0, 64, 96) for i, name in enumerate(("curtains", "dusk", "plant", "shutters"))}
WINDOWS |= {name: field(128 + 64 * i, 96, 64, 128) for i, name in enumerate(("french", "arched"))}
WINDOWS |= {"round": field(128, 224, 32, 32), "box": field(160, 224, 96, 32)}
DOORS = {"shop": field(0, 0, 128, 256), "home": field(128, 0, 128, 256)}
RAILING = (0, 0, 1, 1)
SHOPS = {
    name: field(128 * (i % 2), 64 * (i // 2), 128, 64)
    for i, name in enumerate(("clothes", "hair", "pets", "cafe", "arcade", "photo", "rink", "flowers"))
}
WORDS = {  # all of them invented
    "clothes": ("Veluzia", "#d6336c", "#fff3d6"),
    "hair": ("Lokkenda", "#7048c8", "#ffe3f3"),
    "pets": ("Fellomi", "#1f9e8f", "#fff6d8"),
    "cafe": ("Mokkarel", "#8a4a32", "#ffe9c4"),
    "arcade": ("BLIPODO", "#2b2167", "#7ff4ff"),
    "photo": ("Klikolet", "#2577c9", "#fffbe8"),
    "rink": ("Glissano", "#3a9fd6", "#ffffff"),
    "flowers": ("Blumirel", "#4f9a4a", "#fff0f6"),
}
SECONDS = {  # shops that sell what another one does, too, in its colours: a name means one shop
    name: (word, *WORDS[shop][1:])
    for name, word, shop in (
        ("prints", "Tupfino", "clothes"),
        ("treats", "Knabbolin", "cafe"),
        ("barber", "Stoppelin", "hair"),
        ("cactus", "Kaktolin", "flowers"),
        ("braids", "Strubbela", "hair"),
        ("paws", "Pfotelio", "pets"),
    )
}
POSTERS = {name: field(64 * i, 0, 64, 96) for i, name in enumerate(("gala", "star", "cover", "sketch"))}
POSTERS |= {name: field(64 * i, 96, 64, 96) for i, name in enumerate(("girl", "cat", "sea", "plan"))}
CROWD = field(0, 192, 256, 64)
SIGNS = {name: field(0, 32 * i, 256, 32) for i, name in enumerate(WORDS)}
SECOND_SIGNS = {name: field(0, 32 * i, 256, 32) for i, name in enumerate(SECONDS)}
CLOSED = (0, 0, 1, 1)
BLINDS = (8 / 64, 86 / 128, 56 / 64, 126 / 128)  # five slats below the cat
MURALS = {name: field(128 * (i % 2), 128 * (i // 2), 128, 128) for i, name in enumerate(("flowers", "hair", "pets"))}
PORTRAITS = [field(128 + 64 * i, 128 + 64 * j, 64, 64) for j in (0, 1) for i in (0, 1)]  # as the booth takes them
GOODS = {  # on the picture of a shop: where the first one begins, how wide they are, how many there are
    "clothes": (6, 24, 5),
    "hair": (3, 30, 4),
    "pets": (4, 40, 3),
    "cafe": (4, 26, 4),
    "arcade": (4, 30, 4),
    "photo": (5, 30, 4),
    "rink": (4, 40, 3),
    "flowers": (0, 32, 4),
}
BUNCHES = [field(128 * i, 128 * j, 128, 128) for j in (0, 1) for i in (0, 1)]
CLOUD, GLOW = (0.01, 0.01, 0.99, 0.49), (0.01, 0.51, 0.49, 0.99)
FLOWERS = (0, 0.04, 1, 0.99)  # they go on at the side
FALLEN = [(i / 2 + 0.01, j / 2 + 0.01, i / 2 + 0.49, j / 2 + 0.49) for j in (0, 1) for i in (0, 1)]
TUFTS = [((i + 0.02) / 4, 0.03, (i + 0.98) / 4, 0.99) for i in range(4)]
WASHING = [((i + 0.02) / 6, 0.02, (i + 0.98) / 6, 0.95) for i in range(6)]
CHALK = [field(128 * i, 128 * j, 128, 128) for j in (0, 1) for i in (0, 1)]
TOWERS = (0, 0.04, 1, 0.99)  # they go on at the side
RAY = (0.52, 0.51, 0.99, 0.99)  # it fades towards its lower edge and to both sides

# ---- The pictures

PICTURES = {  # what it shows, its size, how it is kept on the disc
    "windows": (draw_windows("summer"), 512, 512, "{format: rgb5a3, levels: 6}"),
    "doors": (draw_doors(), 256, 256, "{format: compressed, levels: 6}"),
    "railing": (draw_railing(), 128, 32, "{format: rgb5a3, levels: 4}"),
    "closed": (draw_closed(), 64, 128, "{format: compressed, levels: 4}"),
    "murals": (draw_murals(), 256, 256, "{format: compressed, levels: 5}"),
    "shops": (draw_shops(), 512, 512, "{format: ci8-rgb565, levels: 6}"),
    "signs": (draw_signs(WORDS), 256, 256, "{format: ci8-rgb565, levels: 2}"),
    "second_signs": (draw_signs(SECONDS), 256, 256, "{format: ci8-rgb565, levels: 2}"),
    "posters": (draw_posters(), 512, 512, "{format: ci8-rgb565, levels: 3}"),
    "paving": (patterns.draw_paving(), 256, 256, "{format: compressed, levels: 7}"),
    "cobbles": (patterns.draw_cobbles(), 128, 128, "{format: compressed, levels: 6}"),
    "kerb": (patterns.draw_kerb(), 128, 32, "{format: compressed, levels: 4}"),
    "plaster": (patterns.draw_plaster(), 64, 64, "{format: i8, levels: 5}"),
    "bricks": (patterns.draw_bricks(), 64, 64, "{format: i8, levels: 6}"),
    "leaves": (patterns.draw_leaves(), 128, 128, "{format: i8, levels: 6}"),
    "hedge": (patterns.draw_leaves(), 128, 128, "{format: i8, levels: 6}"),  # green in each season
    "sprigs": (leaves.draw_sprigs(), 128, 128, "{format: rgb5a3, levels: 4}"),
    "twigs": (leaves.draw_twigs(), 128, 128, "{format: rgb5a3, levels: 4}"),
    "blossoms": (leaves.draw_blossoms(), 128, 128, "{format: rgb5a3, levels: 4}"),
    "bark": (leaves.draw_bark(), 64, 64, "{format: i8, levels: 5}"),
    "petals": (patterns.draw_petals(), 64, 64, "{format: i8, levels: 6}"),
    "grass": (patterns.draw_grass(), 128, 128, "{format: i8, levels: 6}"),
    "tiles": (patterns.draw_tiles(), 64, 64, "{format: i8, levels: 6}"),
    "planks": (patterns.draw_planks(), 64, 64, "{format: i8, levels: 5}"),
    "water": (patterns.draw_water(), 64, 64, "{format: i8, levels: 4, frames: 8, times: [9, 9, 9, 9, 9, 9, 9, 9]}"),
    "ice": (patterns.draw_ice(), 128, 128, "{format: i8, levels: 6}"),
    "flowers": (details.draw_flowers("summer"), 256, 64, "{format: rgb5a3, levels: 4}"),
    "tufts": (details.draw_tufts(), 256, 32, "{format: rgb5a3, levels: 3}"),
    "fallen": (details.draw_fallen(), 64, 64, "{format: rgb5a3, levels: 3}"),
    "washing": (details.draw_washing(), 256, 64, "{format: rgb5a3, levels: 3}"),
    "chalk": (details.draw_chalk(), 256, 256, "{format: rgb5a3, levels: 4}"),
    "sunshine": (heaven.draw_sunshine(), 64, 64, "{format: rgba8}"),
    "cloud": (heaven.draw_cloud(), 256, 256, "{format: rgba8}"),
    "towers": (heaven.draw_towers("summer"), 512, 128, "{format: rgb5a3, levels: 3}"),
}
SHEETS = (
    "windows", "railing", "closed", "murals", "shops", "wares", "signs", "second_signs", "posters", "cloud", "sprigs",
    "twigs", "blossoms", "doors", "tufts", "fallen", "washing", "chalk", "sunshine",
)  # fmt: skip


def drift(path):
    """Side by side the picture as it moves on, up to where it began."""
    frames = 8
    size = int(subprocess.run(["identify", "-format", "%w", path], capture_output=True, check=True).stdout)
    steps = [part for i in range(frames) for part in ("(", "-clone", "0", "-roll", f"+0+{i * size // frames}", ")")]
    subprocess.run(["convert", path, *steps, "-delete", "0", "+append", *UNDATED, f"png24:{path}"], check=True)


def paint(content, width, height, path):
    svg = f'<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 {width} {height}">{content}</svg>'
    command = ["rsvg-convert", f"--width={width}", f"--height={height}", "--output", path]
    subprocess.run(command, input=svg.encode(), check=True)


def draw(folder):
    """Tells how each is kept on the disc, as rows for the package's settings."""
    settings = []
    for name, (content, width, height, kept) in PICTURES.items():
        path = folder / f"c_{name}.png"
        paint(content, width, height, path)
        if "frames" in kept:
            drift(path)
        settings.append(f"c_{name}.png: {kept}\n")
    wares.draw(folder / "c_wares.png")
    settings.append("c_wares.png: {format: compressed, levels: 5}\n")
    autumn, winter = folder.parent / "hub_s2", folder.parent / "hub_s3"
    for name in ("c_leaves.png", "c_hedge.png"):  # with softer shadows
        subprocess.run(["convert", folder / name, "+level", "35%,100%", *UNDATED, winter / name], check=True)
    (autumn / "c_blossoms.png").write_bytes((folder / "c_sprigs.png").read_bytes())  # when nothing blossoms
    for name, drawn in (("sprigs", "sprigs"), ("blossoms", "sprigs"), ("twigs", "twigs")):
        paint(leaves.snowy(PICTURES[drawn][0]), 128, 128, winter / f"c_{name}.png")
    for season, package in (("autumn", autumn), ("winter", winter)):
        paint(draw_windows(season), 512, 512, package / "c_windows.png")
        paint(details.draw_flowers(season), 256, 64, package / "c_flowers.png")
        paint(heaven.draw_towers(season), 512, 128, package / "c_towers.png")
    return settings
