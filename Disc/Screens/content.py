"""Vesna's magazine, and what can be bought for coins and money."""
from nodes import *

# By season: a page shows what a girl did for a task, once she has done it.
TASKS = {"": (9, 28, 6), "_2": (32, 62, 84), "_3": (27, 61, 98)}


def page(picture, task=None, photo=None):
    row = {"picture": picture}
    if task:
        row |= {"needsTask": True, "task": task, "pictureBefore": "page_soon"}
    return {"Magazine DT Header": row | (photo or {})}


def magazine(season):
    with_photo, *others = TASKS[season]
    photo = {"hasPhoto": True, "photoWidth": 0.78, "photoX": 0.5, "photoY": 0.55}
    pages = [page("page_city"), page("page_clothes"), page("page_photo", with_photo, photo), page("page_park", others[0]), page("page_square", others[1]), page("page_girl")]
    return [Node(keyword="camera", name="Camera", near=50, far=1000, placement={"position": [0, -58, -130], "rotation": [0.191, 0, 0, 0.982]}),
            Node(keyword="dynamic_light", name="Lamp", kind="directional", colour=[70, 66, 60]),
            Node(keyword="simulation_object", name="Magazine", entityClass="Magazine", channelCount=2, animData="book", meshes=[{"name": "book"}]),
            Node(keyword="datatable", name="Magazine Info", rows=pages),
            overlays("Magazine Prompts", help_line("Magazine Help", "MAGAZINE_HELP", -200), visible=True)]


PAGES = {}


def write():
    for season in TASKS:
        world("Magazine" + season, "The season's magazine.", {"World": magazine(season)}, head=["lights: 1"])
