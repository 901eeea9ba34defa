"""All parts that girls wear: their numbers, names, slots, colours and prices. tables.py tells the game of them; their
titles in all languages are in Packages/figures/parttexts.*.
"""
from functools import cache
from typing import Callable, NamedTuple

from Girls import bottoms, costumes, extras, fancy, feet, gifts, hair, tops
from Girls.looks import GIRLS, KEY, mixed, numbers

HAT, HAIR, HEAD, GLASSES, EARRINGS, NECKLACE, JACKET, TORSO, LEFT_WRIST, RIGHT_WRIST, LEGS, FEET, SKATES = range(13)
LINES = {0: "ALL", 1: "SPORT", 2: "PARTY", 3: "WINTER", 4: "SUMMER", 5: "CITY", 7: "STAGE", 11: "AUTUMN", 22: "GALA"}
ALL, SPORT, PARTY, WINTER, SUMMER, CITY, STAGE, AUTUMN, GALA = LINES  # the last two come with later seasons
# Each part is of the first line, too, so that the wardrobe shows all together. Whoever likes lines doesn't count it.
LOCKED, FOR_SALE, OWNED = "locked", "for sale", "owned"
HIDDEN = "hidden"  # no menu has it: it comes with something else, or with a task


@cache  # so that all colours of it are made at once
def style(name):
    return lambda under_hat=False: hair.style(name, under_hat)


@cache
def flattened(hairstyle):
    return lambda: hairstyle(under_hat=True)


class Part(NamedTuple):
    number: int
    name: str
    shape: Callable
    colours: str  # main, trim, third
    price: int
    line: int
    lines: tuple = ()  # further ones that it belongs to
    state: str = FOR_SALE
    brings: int | None = None  # what is worn on her legs with it
    instead: int | None = None  # the shoe below trousers that cover it
    covers: bool = False  # such trousers; what is closed in front, and a scarf that lies over it
    flat: int | None = None  # hair under a hat
    shirt: int | None = None  # its cut, when players design it: there are four, whose numbers follow each other
    girl: str = ""  # who has this hair in the colour of her own; the others have one like it


WARDROBE = {
    TORSO: [
        Part(222, "tee_star", tops.tee, "#ff6f9c #fff3e6", 160, CITY, state=OWNED),
        Part(389, "tee_sun", tops.tee, "#ffb92e #ff5a3c", 160, CITY, state=OWNED),
        Part(232, "tee_rainbow", tops.tee_rainbow, "#fff6ea #ff6f9c #3f9fe8", 200, CITY),
        Part(233, "tee_cat", tops.tee_cat, "#3a3f78 #ffe0b0 #ff6f9c", 220, CITY, state=OWNED),
        Part(234, "tee_rock", tops.tee, "#2e2640 #ffe45c", 240, PARTY, lines=[STAGE]),
        Part(224, "tank", tops.tank, "#fff6ea #3f6fd8 #ff5a5a", 180, SUMMER),
        Part(237, "tank_lemon", tops.tank, "#fff6c8 #ffc43a #58b86a", 180, SUMMER),
        Part(228, "knotted", tops.knotted, "#f0566a #fffaf0 #ffe9e4", 260, SUMMER),
        Part(229, "sailor", tops.sailor, "#fffaf4 #e83a4a #2f4a9c", 480, CITY),
        Part(225, "blouse", tops.blouse, "#fff0f4 #e8487c #f59ab8", 420, CITY),
        Part(242, "blouse_acorn", tops.blouse, "#f8e0b0 #a8562c #e0904c", 440, AUTUMN, state=LOCKED),
        Part(244, "blouse_ice", tops.blouse, "#f4fbff #4f9fe0 #a8d8ff", 320,
             GALA, lines=[PARTY], state=LOCKED),
        Part(384, "hoodie_sea", tops.hoodie, "#25b8b0 #ffe45c", 240, CITY, lines=[SPORT], state=OWNED),
        Part(223, "hoodie_plum", tops.hoodie, "#8a78f0 #d6f56a", 240, CITY, lines=[SPORT], state=OWNED),
        Part(227, "sweater", tops.sweater, "#3f8f8a #fff3dc #f27a54", 520, WINTER),
        Part(236, "sweater_berry", tops.sweater, "#c83a6a #ffe9f0 #ffb35c", 520, WINTER),
        Part(241, "sweater_maple", tops.sweater, "#e8862c #fff3dc #b8402c", 520, AUTUMN, state=LOCKED),
        Part(226, "varsity", tops.varsity, "#d83a52 #fff3dc #fbe3b4", 560, SPORT, lines=[STAGE]),
        Part(238, "varsity_night", tops.varsity, "#3a3f8f #ffd24a #e8e0ff",
             560, SPORT, lines=[STAGE]),
        Part(235, "dungarees", tops.dungarees, "#4f7fc8 #ffe27a #ff8fa8", 780, CITY, brings=432),
        Part(230, "sundress", tops.sundress, "#58c8d8 #fffaf0 #ffc43a", 720, SUMMER, brings=430),
        Part(239, "rose_dress", tops.sundress, "#ff9ab8 #fffaf0 #e8485c", 900, SUMMER, brings=433),
        Part(249, "strawberry", fancy.strawberry, "#ee3a50 #6cc05a #ffe9a0", 1100, SUMMER, lines=[PARTY], brings=439),
        Part(231, "party_dress", tops.party_dress, "#6a4ac0 #ff8fc8 #ffe27a", 4200, PARTY,
             lines=[GALA], brings=431, state=LOCKED),
        Part(240, "ruby_dress", tops.party_dress, "#d8304c #6a2060 #ffe9a8", 1800,
             PARTY, lines=[GALA], brings=434),
        Part(243, "gala_dress", tops.party_dress, "#dfe4ff #a890ff #ffe27a", 720, GALA,
             lines=[PARTY], brings=425, state=LOCKED),
        Part(246, "gown", costumes.gown, "#5a3fb8 #ff8fc8 #fff0a8", 1400, PARTY, lines=[GALA], brings=436),
        Part(248, "mermaid", fancy.mermaid, "#2fc0b8 #ffd878 #8a6ae8", 2000, PARTY, lines=[SUMMER, STAGE], brings=438),
        Part(245, "dino", costumes.dino, "#5cc07a #ffb03a #fff0b8", 980, PARTY, brings=435),
        Part(247, "space_suit", fancy.space_suit, "#f6f4fa #ff8a3c #5a7ad8", 2400, PARTY, lines=[STAGE], brings=437),
        Part(43, "show_top", tops.blouse, "#fff6ea #d8489c #ffc43a", 0, SUMMER, lines=[AUTUMN, GALA], state=HIDDEN),
        Part(19, "shirt_tee", tops.shirt_tee, "#ffffff", 0, CITY, state=OWNED, shirt=0),
        Part(1089, "shirt_tank", tops.shirt_tank, "#ffffff", 0, CITY, state=OWNED, shirt=1),
        Part(1093, "shirt_long", tops.shirt_long, "#ffffff", 0, CITY, state=OWNED, shirt=2),
    ],
    LEGS: [
        Part(391, "skirt_plum", bottoms.tiers, "#ffb0c8 #c8589a #7a3f9c", 180, CITY, state=OWNED),
        Part(409, "tiers", bottoms.tiers, "#ffc04a #ff7f5c #e0507c", 540, SUMMER),
        Part(420, "tiers_sea", bottoms.tiers, "#a8ecd8 #4fc0c0 #2f7fb0", 540, SUMMER),
        Part(408, "kilt", bottoms.kilt, "#d8404c #ffe9c8 #5a1c3c", 440, WINTER),
        Part(418, "kilt_forest", bottoms.kilt, "#2f8f6a #fff0c8 #1f4a5c", 440, WINTER),
        Part(421, "kilt_maple", bottoms.kilt, "#c8502c #ffe0a0 #6a2c1c", 480, AUTUMN, state=LOCKED),
        Part(417, "tutu", bottoms.tutu, "#ffb0cc #ff6f9c #ffd8e6", 560, PARTY, lines=[STAGE]),
        Part(423, "tutu_snow", bottoms.tutu, "#f4fbff #8fc0ff #d8ecff", 360,
             GALA, lines=[PARTY], state=LOCKED),
        Part(424, "rainbow_skirt", fancy.rainbow_skirt, "#ff8fc0", 760, PARTY, lines=[SUMMER, STAGE]),
        Part(393, "shorts_blue", bottoms.shorts, "#4a7ad0 #fff3e6 #a8d0ff", 180, CITY, state=OWNED),
        Part(405, "shorts", bottoms.shorts, "#4f7fc8 #ffe0a0 #a8c8f0", 220, SUMMER),
        Part(419, "shorts_coral", bottoms.shorts, "#ff7f6a #fff3e6 #ffb8a0", 220, SUMMER),
        Part(392, "trousers_sea", bottoms.flares, "#2f8f9c #fff6ea #ffb92e",
             200, CITY, state=OWNED, covers=True),
        Part(407, "flares", bottoms.flares, "#5a78c8 #fff6ea #ffb92e", 480, CITY, covers=True),
        Part(415, "jeans", bottoms.jeans, "#4a74b8 #ffe0a0 #ff7f9c", 420, CITY, state=OWNED, covers=True),
        Part(422, "jeans_chestnut", bottoms.jeans, "#8a5434 #ffe0a0 #e8862c", 440,
             AUTUMN, covers=True, state=LOCKED),
        Part(416, "joggers", bottoms.joggers, "#3a3f5c #fff3e6 #ff6f9c", 240, SPORT, covers=True),
        Part(394, "trousers_night", bottoms.moon_leggings, "#3a3f78 #ffe27a #d6f56a",
             200, CITY, lines=[SPORT], state=OWNED),
        Part(406, "leggings", bottoms.leggings, "#35305c #ffe27a #ff6f9c",
             240, SPORT, lines=[STAGE]),
        Part(430, "sundress_skirt", bottoms.sundress_skirt, "#58c8d8 #fffaf0 #ffc43a", 0, SUMMER, state=HIDDEN),
        Part(431, "party_skirt", bottoms.party_skirt, "#6a4ac0 #ff8fc8 #ffe27a", 0, PARTY, state=HIDDEN),
        Part(432, "dungarees_legs", bottoms.dungarees_legs, "#4f7fc8 #ffe27a #a8c8f0", 0, CITY, covers=True,
             state=HIDDEN),
        Part(436, "gown_skirt", bottoms.gown_skirt, "#5a3fb8 #ff8fc8 #fff0a8", 0, PARTY, state=HIDDEN),
        Part(435, "dino_legs", costumes.dino_legs, "#5cc07a #ffb03a #fff0b8", 0, PARTY, covers=True, state=HIDDEN),
        Part(433, "rose_skirt", bottoms.sundress_skirt, "#ff9ab8 #fffaf0 #e8485c", 0, SUMMER, state=HIDDEN),
        Part(434, "ruby_skirt", bottoms.party_skirt, "#d8304c #6a2060 #ffe9a8", 0, PARTY, state=HIDDEN),
        Part(129, "show_skirt", bottoms.kilt, "#d8489c #fff6ea #8a2c6c", 0, SUMMER, lines=[AUTUMN, GALA], state=HIDDEN),
        Part(425, "gala_skirt", bottoms.party_skirt, "#dfe4ff #a890ff #ffe27a", 0, GALA, state=HIDDEN),
        Part(437, "space_legs", fancy.space_legs, "#f6f4fa #ff8a3c #5a7ad8", 0, PARTY, covers=True, state=HIDDEN),
        Part(438, "mermaid_skirt", fancy.mermaid_skirt, "#2fc0b8 #ffd878 #8a6ae8", 0, PARTY, state=HIDDEN),
        Part(439, "strawberry_skirt", fancy.strawberry_skirt, "#ee3a50 #6cc05a #ffe9a0", 0, SUMMER, state=HIDDEN),
    ],
    FEET: [
        Part(399, "shoes_red", feet.shoes, "#ff5a3c", 160, CITY, state=OWNED),
        Part(395, "shoes_mint", feet.shoes, "#58c89a", 160, CITY, state=OWNED),
        Part(404, "shoes_pink", feet.hightops, "#ff6f9c #ffd24a #7a5ad8", 160, CITY, state=OWNED),
        Part(396, "shoes_orange", feet.hightops, "#ff8a3c #fff3e6 #58b0f0", 160, CITY, state=OWNED),
        Part(410, "hightops", feet.hightops, "#7a5ad8 #ffd24a #ff6f9c", 440, SPORT),
        Part(443, "hightops_sky", feet.hightops, "#58b0f0 #fff3e6 #ffd24a",
             440, SPORT, lines=[STAGE]),
        Part(447, "hightops_pumpkin", feet.hightops, "#ff8a2c #fff3e6 #6a9a3c",
             440, AUTUMN, state=LOCKED),
        Part(413, "ballerinas", feet.ballerinas, "#f0506c #fff0e0", 240, PARTY),
        Part(444, "ballerinas_night", feet.ballerinas, "#3a3f78 #ffe27a", 240, PARTY),
        Part(448, "ballerinas_silver", feet.ballerinas, "#dfe4ff #ffe27a", 400,
             GALA, lines=[PARTY], state=LOCKED),
        Part(414, "platforms", feet.platforms, "#ff7fa8 #fff0c8 #7fd8c0", 420, SUMMER),
        Part(449, "platforms_ice", feet.platforms, "#a8d8ff #f4fbff #a890ff", 660,
             GALA, lines=[PARTY], state=LOCKED),
        Part(411, "boots", feet.boots, "#9c5a34 #fbe6c8 #ffc43a", 560, WINTER, instead=412),
        Part(445, "boots_maple", feet.boots, "#b8502c #fbe6c8 #ffc43a", 560,
             AUTUMN, instead=446, state=LOCKED),
        Part(440, "wellies", feet.wellies, "#ffc83a #ff7a3c #fff6ea", 260,
             WINTER, lines=[AUTUMN], instead=441),
        Part(454, "moon_boots", fancy.moon_boots, "#e8e6f4 #ff8a3c #5a7ad8", 520, PARTY, lines=[WINTER, STAGE],
             instead=455),
        Part(450, "long_socks", costumes.long_socks, "#ff6f9c #ffe45c #4fc0e0", 220, CITY, instead=451),
        Part(452, "bee_socks", costumes.long_socks, "#3a2c4a #ffc83a #3a2c4a", 220, SPORT, lines=[STAGE], instead=453),
        Part(442, "bunnies", feet.bunnies, "#fff3f0 #e8a8b8 #ff8fa8", 220, PARTY),
        Part(412, "boots_low", feet.boots_low, "#9c5a34 #fbe6c8 #ffc43a", 0, WINTER, state=HIDDEN),
        Part(441, "wellies_low", feet.boots_low, "#ffc83a #ff7a3c #fff6ea", 0, WINTER, state=HIDDEN),
        Part(451, "long_socks_low", feet.shoes, "#ff6f9c", 0, CITY, state=HIDDEN),
        Part(453, "bee_socks_low", feet.shoes, "#3a2c4a", 0, SPORT, state=HIDDEN),
        Part(135, "show_boots", feet.boots, "#fff6ea #ffe0f0 #ffc43a", 0, SUMMER, lines=[AUTUMN, GALA], state=HIDDEN),
        Part(446, "boots_maple_low", feet.boots_low, "#b8502c #fbe6c8 #ffc43a", 0, AUTUMN, state=HIDDEN),
        Part(1101, "ice_skates", feet.ice_skates, "#f4fbff #a8c4dc", 0, WINTER, state=HIDDEN),  # on ice
        Part(455, "moon_boots_low", feet.boots_low, "#e8e6f4 #ff8a3c #5a7ad8", 0, PARTY, state=HIDDEN),
    ],
    SKATES: [
        Part(1104, "skates_pink", feet.skates, "#ff6f9c #fff3e6", 600, SPORT),
        Part(1102, "skates_sea", feet.skates, "#25b8b0 #ffe45c", 1200, SPORT),
        # At the kiosk only, whose prompt names the price.
        Part(1107, "skates_comet", feet.comet_skates, "#3a3f9f #ffe45c #ffb03a", 1600, PARTY),
        Part(1103, "skates_gold", feet.skates, "#ffc83a #7a3f9c", 3200, SPORT),
        Part(1191, "skates_night", feet.skates, "#3a3f8f #ffe45c", 6400, SPORT, state=LOCKED),
    ],
    HAIR: [
        Part(512, "hair_long", style("long_waves"), "#ff6f9c", 0, CITY, state=OWNED, girl="mirel"),
        Part(529, "hair_buns", style("buns"), "#ffe45c", 0, CITY, state=OWNED, girl="tavi"),
        Part(522, "hair_curls", style("curls"), "#ff5a3c", 0, CITY, state=OWNED, girl="quila"),
        Part(527, "hair_tail", style("ponytail"), "#d6f56a", 0, CITY, state=OWNED, girl="elowa"),
        Part(530, "hair_braids", style("braids"), "#ff8fb0", 240, CITY, girl="mirel"),
        Part(531, "hair_bob", style("bob"), "#ffffff", 420, CITY, girl="quila"),
        Part(532, "hair_pixie", style("pixie"), "#e87aa8 #ffffff #ffd0e0", 480, SPORT),
        Part(533, "hair_pigtails", style("pigtails"), "#58c8d8", 440, SUMMER, girl="tavi"),
        Part(534, "hair_side_braid", style("side_braid"), "#ffc43a", 520, WINTER, girl="elowa"),
        Part(535, "hair_bow", style("bow"), "#f0506c", 540, PARTY, girl="quila"),
        Part(536, "hair_top_knot", style("top_knot"), "#6a5ac8 #ffe27a #b8b0ff", 540, PARTY),
        Part(537, "hair_mermaid", style("long_waves"), "#3f9fc0 #ffe27a #a8f0e0", 560, SUMMER),
        Part(538, "hair_bob_rose", style("bob"), "#ff8fb8 #ffffff #ffd8e8", 520, PARTY),
        Part(539, "hair_curls_fire", style("curls"), "#c8502a #58c8d8 #ffa860", 560, CITY),
        Part(1097, "hair_show", style("top_knot"), "#5a3a6a #ffe27a #a87ac0", 0, PARTY, state=HIDDEN, flat=1105),
        Part(1099, "hair_gala", style("bow"), "#3f5a9c #ffe27a #8fb0f0", 0, PARTY, state=HIDDEN, flat=1106),
        Part(540, "hair_tail_night", style("ponytail"), "#2c2438 #ff6f9c #7a6a98", 480, SPORT),
        Part(541, "hair_rainbow", style("rainbow"), "#ff9ab8 #ffe27a #ffffff", 900, PARTY, lines=[STAGE]),
        Part(504, "hair_candyfloss", style("buns"), "#ff9ad0 #8fe0f0 #ffd8f0",
             600, PARTY, state=LOCKED),
    ],
    HAT: [
        Part(23, "frog", costumes.frog, "#6cc860 #ff9ab0", 240, CITY, state=OWNED),
        Part(38, "dino_hood", costumes.dino_hood, "#5cc07a #ffb03a #fff0b8", 260, PARTY),
        Part(33, "pancakes", fancy.pancakes, "#e8a04a #fff0cc #ffe45c", 360, CITY),
        Part(34, "captain", fancy.captain, "#34305c #ffd24a #ff6f9c", 460, PARTY, lines=[STAGE]),
        Part(24, "wizard", costumes.wizard, "#5a4ac0 #ffe27a #ff7fb8", 380, PARTY, lines=[AUTUMN]),
        Part(32, "berry_hat", fancy.berry_hat, "#ee3a50 #6cc05a #ffe9a0", 280, SUMMER),
        Part(31, "space_helmet", fancy.space_helmet, "#f6f4fa #ff8a3c #5a7ad8", 620, PARTY, lines=[STAGE]),
        Part(35, "pumpkin", costumes.pumpkin, "#ff9a2c #5ca048", 300, AUTUMN, state=LOCKED),
        Part(36, "toadstool", costumes.toadstool, "#e8384c #ffe9c8", 280, AUTUMN, state=LOCKED),
        Part(39, "unicorn", extras.unicorn, "#f4ecff #ff8fc8 #ffd24a", 320, PARTY, lines=[STAGE]),
        Part(14, "cat_ears", extras.cat_ears, "#2e2640 #ff9ab8", 200, PARTY, lines=[STAGE]),
        Part(845, "cat_ears_white", extras.cat_ears, "#fff6f0 #ff9ab8", 440, PARTY, state=LOCKED),
        Part(37, "antlers", extras.antlers, "#a8683c #d8304c #ffd24a", 280, GALA, lines=[WINTER], state=LOCKED),
        Part(16, "crown", extras.crown, "#ffc83a #ff4a7c #fff0a8", 1600, PARTY),
        Part(15, "wreath", extras.wreath, "#ff7fa8 #ffc43a #8a78f0", 260, SUMMER),
        Part(846, "wreath_blue", extras.wreath, "#6aa8f0 #fff3a8 #a890ff",
             440, PARTY, state=LOCKED),
        Part(13, "beret", extras.beret, "#c83a50 #4a1c30 #f09a7a", 220, CITY, lines=[AUTUMN]),
        Part(12, "sunhat", extras.sunhat, "#f4d48a #e8487c #c89a50", 240, SUMMER),
        Part(11, "cap", extras.cap, "#3f6fd8 #ff7a3c #fff3dc", 180, SPORT),
        Part(843, "cap_gold", extras.cap, "#ffc83a #fffaf4 #ffe9a8", 440, SPORT, state=LOCKED),
        Part(10, "beanie", extras.beanie, "#ff6f9c #fff3e6", 160, WINTER),
        Part(17, "beanie_sky", extras.beanie, "#4fa0e0 #fffaf4", 160, WINTER),
        Part(18, "earmuffs", extras.earmuffs, "#ff8fb8 #7a68e0", 180, WINTER),
        # From here on what tasks bring (hub/gift.yaml).
        Part(25, "police_cap", gifts.police_cap, "#34468a #ffd24a", 0, CITY, state=LOCKED),
        Part(26, "headphones", extras.earmuffs, "#ffc83a #4a2f7d", 0, CITY, state=LOCKED),
        Part(27, "dumpling", gifts.dumpling, "#fff0d4 #e8c48c", 0, PARTY, state=LOCKED),
        Part(28, "cat_ears_tabby", extras.cat_ears, "#e8863c #fff0dc", 0, CITY, state=LOCKED),
        Part(29, "headband_duck", gifts.sweatband, "#ffd83a #fffaf0 #ff8a2c", 0, SPORT, state=LOCKED),
        Part(30, "headband_brisa", gifts.sweatband, "#25b8b0 #fffaf0 #ff5a8c", 0, SPORT, state=LOCKED),
    ],
    GLASSES: [
        Part(60, "glasses", extras.glasses, "#7a2fb0", 140, CITY),
        Part(61, "cat_eyes", extras.cat_eyes, "#e8304c #2e2640 #8a7ab0", 180, SUMMER),
        Part(62, "hearts", extras.hearts, "#ff4a7c #ff9ab8 #fff0f4", 200, PARTY, lines=[STAGE]),
        Part(844, "hearts_gold", extras.hearts, "#ffc83a #5a3a1c #fff0a8", 440, PARTY, state=LOCKED),
        Part(63, "disguise", gifts.disguise, "#3a3040 #ff9a7a #e8702c", 0, CITY, state=LOCKED),
        Part(64, "moons", gifts.moons, "#ffd04a #3a2f5c #c8a8ff", 0, PARTY, state=LOCKED),
    ],
    NECKLACE: [
        Part(80, "necklace", extras.necklace, "#fff0d8 #ff4a7c", 120, PARTY, lines=[GALA]),
        Part(849, "necklace_gold", extras.necklace, "#ffe9a8 #ffb020", 440, PARTY, state=LOCKED),
        Part(83, "old_camera", gifts.camera, "#8a5434 #a8e0ff #dfe4ee", 0, CITY, covers=True, state=LOCKED),
        Part(81, "scarf", extras.scarf, "#e8485c #fff3e6 #ffc43a", 220, WINTER, lines=[AUTUMN], covers=True),
        Part(82, "scarf_sky", extras.scarf, "#4fa0e0 #fffaf4 #ffd24a", 220, WINTER, covers=True),
    ],
    JACKET: [
        Part(100, "vest", tops.vest, "#5a88cc #ffe0a0 #ff6f9c", 540, CITY),
        Part(101, "vest_glam", tops.vest, "#8a4ac8 #ff9ad0 #ffe27a", 1200, PARTY, lines=[STAGE]),
        Part(847, "vest_gold", tops.vest, "#f4b83a #fffaf4 #ffe9a8", 3400, PARTY, state=LOCKED),
        Part(102, "gilet", tops.gilet, "#ff9a5c #fff3e6 #5a4a78", 660, WINTER, lines=[AUTUMN], covers=True),
        # Each girl gets one when it snows, and wears it over whatever she has on, at the gala, too.
        Part(103, "coat_rose", tops.coat, "#f0648a #fff6ee #7a4ab0", 780, WINTER, lines=[GALA, PARTY], covers=True),
        Part(104, "coat_sea", tops.coat, "#2fa8a8 #fff6ee #ffc43a", 780, WINTER, lines=[GALA, PARTY], covers=True),
        Part(105, "coat_honey", tops.coat, "#f5a62e #fff6ee #d8485c", 780, WINTER, lines=[GALA, PARTY], covers=True),
        Part(106, "coat_plum", tops.coat, "#7a68e0 #fff6ee #ff8fb8", 780, WINTER, lines=[GALA, PARTY], covers=True),
        Part(110, "cape", costumes.cape, "#e83a5c #ffd24a", 640, PARTY, lines=[STAGE]),
        Part(107, "wings", costumes.wings, "#ff7fb8 #ffe27a #ffc8e0", 860, PARTY, lines=[STAGE]),
        Part(108, "wings_sky", costumes.wings, "#4f9fe8 #ffe27a #b8e4ff", 860, SUMMER),
        Part(109, "backpack", costumes.backpack, "#ffb45c #ff7f9c #7a5ad8", 420, CITY),
        Part(111, "snail", fancy.snail, "#ff9a6a #ffe0a8 #a8d86a", 680, CITY),
    ],
    LEFT_WRIST: [
        Part(120, "bangles", extras.bangles, "#ff6f9c #ffd24a #4fc0c0", 100, SUMMER),
        Part(130, "bangles_gold", extras.bangles, "#ffc83a #ffe9a8 #f09a3a",
             440, PARTY, state=LOCKED),
        Part(121, "bangles_night", extras.bangles, "#3a3f8f #a890ff #dfe4ff",
             440, PARTY, state=LOCKED),
    ],
    RIGHT_WRIST: [
        Part(140, "watch", extras.watch, "#ffc83a #58b0f0 #fffaf4", 180, SPORT),
        Part(848, "watch_gold", extras.watch, "#fff0a8 #ffc83a #fffaf4", 440, PARTY, state=LOCKED),
    ],
}


def in_own_colours(parts):
    """Hair of nobody's own colour stays as it is. The rest comes in that of each girl, for her alone."""
    number = 900
    for part in parts:
        for girl, looks in GIRLS.items() if part.girl else ():
            own = part._replace(girl=girl, colours=f"{looks['hair']} {part.colours} {looks['shine']}")
            if girl != part.girl:
                own, number = own._replace(number=number, name=f"{part.name}_{girl}"), number + 1
            yield own
        if not part.girl:
            yield part


WARDROBE[HAIR] = list(in_own_colours(WARDROBE[HAIR]))


def colours(part):
    """Nobody has the key colour as skin: it stands for the skin of whoever wears the part."""
    main, trim, third = (part.colours.split() + ["#fffaf4"] * 2)[:3]
    look = {"skin": KEY, "main": main, "trim": trim, "third": third, "shine": third, "white": "#fffaf4"}
    return {name: numbers(colour) for name, colour in (look | {"deep": mixed(main, "#301050", 0.3)}).items()}


def shapes():
    """Each shape with the parts that have it, and the same hair under a hat."""
    result = {}
    for slot, parts_ in WARDROBE.items():
        for part in parts_:
            result.setdefault(part.shape, []).append(part)
            if slot == HAIR:
                name, flat = part.name + "_hat", flattened(part.shape)
                under_hat = part._replace(name=name, shape=flat)
                result.setdefault(flat, []).append(under_hat)
    return result
