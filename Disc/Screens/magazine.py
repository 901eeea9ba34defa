"""Vesna's magazine: a page shows what a girl did for a task, once she has done it. What the pages say lies over them,
in the player's language, and is hidden while they turn."""
from girls import GIRLS
from nodes import *

# By season.
TASKS = {"": (9, 19, 106), "_2": (17, 77, 32), "_3": (27, 98, 54)}
# Those that can be done again don't stay done, so their pages are always there, with or without her photo.
REPEATED = (32,)
# What is printed of those for whom nobody takes a photo.
OWN = {19: "page_dress", 106: "page_pets", 77: "page_park", 98: "page_paper"}
# What is wanted there until then: an icon each.
WANTED = {9: "camera", 19: "dress", 106: "paw", 17: "people", 77: "fish", 27: "gem", 98: "paper", 54: "crown"}
# Where the pages have room for a headline and for what it is about, from the middle of the screen.
MIDDLE, HEADLINE, BELOW = (-124, 122), 139, -108


def task_page(task):
    page = {"picture": OWN.get(task, "page_photo"), "task": task}
    if task not in REPEATED:
        page |= {"needsTask": True, "pictureBefore": f"wanted_{WANTED[task]}"}
    if task in OWN:
        return page
    return page | {"hasPhoto": True, "photoWidth": 0.8, "photoX": 0.5, "photoY": 0.5}


def says(name, side, key):
    x = MIDDLE[side]
    page = overlays(name, [
        text(f"{name} Headline", x, HEADLINE, 208, 54, f"{key}_TITLE", scale=0.8, wrap=True, alignY=1, colour=NIGHT),
        text(f"{name} Text", x * 1.13, BELOW, 268, 70, f"{key}_TEXT", scale=0.64, wrap=True, alignY=1, colour=NIGHT),
    ])
    page["visible"] = False  # its texts come with it
    return page


def texts(season):
    """What each page says, and when that is seen."""
    sets, conditions = [], []
    friends = [f"Printed {girl.name}" for girl in GIRLS]

    def add(name, number, key, *when, also=()):
        sets.append(says(name, number % 2, key))
        is_open = [{"vfNodeEnabled": {"node": "Lies Open"}},
                   {"vfTestNodeCounter": {"node": "Lies Open", "value": number // 2}}]
        conditions.append(Node(keyword="condition", name=f"{name} Is Read", conditions=[*is_open, *when],
                               actions=[{"vaShowNode": {"node": node}} for node in (name, *also)]))

    # What the gate wants to hear stands in its bubble on the first page.
    code = text("Gate Code", -111, -43, 130, 40, f"MAGAZINE{season}_CODE", colour=BERRY)
    for number, task in enumerate((None, None, *TASKS[season], None)):
        stays = task and task not in REPEATED
        done = [{"IsTaskComplete": {"task": task}}] if stays else []
        add(f"Page {number}", number, f"MAGAZINE{season}_{number}", *done, also=friends if number == 5 else ())
        if stays:
            add(f"Free Page {number}", number, f"MAGAZINE_WANTS_{task}", {"not IsTaskComplete": {"task": task}})
    sets[0].children.append(code)
    hidden = [{"vaShowNode": {"node": node, "show": False}} for node in (*(page["name"] for page in sets), *friends)]
    turning = Node(keyword="condition", name="Pages Turn", conditions=[{"not vfNodeEnabled": {"node": "Lies Open"}}],
                   actions=hidden)
    return [*sets, *conditions, turning]


def turns():
    """The book's movements enable these nodes (Figures/book.py). The first one counts to the pages that are open."""
    nodes = [Node(keyword="node", name="Lies Open", enabled=False)]
    for name, step in (("Goes On", 1), ("Goes Back", -1), ("Is Shut", 0)):
        nodes.append(Node(keyword="node", name=name, enabled=False))
        nodes.append(Node(keyword="condition", name=f"Book {name}", conditions=[{"vfNodeEnabled": {"node": name}}],
                          actions=[{"vaEnableNode": {"node": name, "enable": False}},
                                   {"vaEnableNode": {"node": "Lies Open", "enable": False}},
                                   {"vaIncrementNodeCounter": {"node": "Lies Open", "amount": step}}]))
    return nodes


def printed(name, size, places, shown):
    """All four, as they are dressed. "shown" makes a girl's entries of her place."""
    moves = "seg_breathe1", "seg_posebreathe", "seg_breathe2", "seg_breathe1"
    for number, (girl, does, place) in enumerate(zip(GIRLS, moves, places)):
        wide = round(size * girl.size, 3)
        yield use("magazine/girl", name=f"{name} {girl.name}", number=number, body=girl.body, does=does,
                  **shown({"position": place, "scale": [wide, wide, 0.01]}))


def friends():
    """On the last page."""
    places = [(15.5 + 15.7 * i, -25, -2.5) for i in range(4)]
    return printed("Printed", 0.35, places, lambda place: {"placement": place, "visible": False})


def cover():
    """On the cover, which carries them as it turns, before rays that hide the picture there."""
    def on(place):
        return {"placement": {"facing": 1},
                "attachment": {"node": "Magazine", "part": "cover", "offset": place | {"rotation": [0, 1, 0, 0]}}}

    rays = {"position": [-39, -65, 3.4], "scale": [0.62, 0.62, 1]}
    yield Node(keyword="prop", name="Cover Rays", lit=False, meshes=[{"name": "cover_rays"}], **on(rays))
    yield from printed("Cover", 0.5, [(-12 - 17 * i, -48, 5) for i in range(4)], on)


def magazine(season):
    pages = [{"picture": "page_city"}, {"picture": "page_clothes"},
             *[task_page(task) for task in TASKS[season]], {"picture": "page_girl"}]
    return [
        Node(keyword="camera", name="Camera", near=50, far=1000,
             placement={"position": [0, -56, -119], "rotation": [0.191, 0, 0, 0.982]}),
        Node(keyword="dynamic_light", name="Lamp", kind="directional", colour=[70, 66, 60]),
        Node(keyword="simulation_object", name="Magazine", entityClass="Magazine", channelCount=2, animData="book",
             meshes=[{"name": "book"}]),
        table("Magazine Info", "Magazine DT Header", pages),
        *friends(), *cover(), *turns(), *texts(season),
        overlays("Magazine Prompts", [help_line("Magazine Help", "MAGAZINE_HELP")], visible=True)]


def write():
    for season in TASKS:
        world("Magazine" + season, "The season's magazine.", {"World": magazine(season)}, lights=1)
