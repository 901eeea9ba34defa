"""Vesna's magazine: a page shows what a girl did for a task, once she has done it."""
from nodes import *

# By season. Only tasks that are done once stay done.
TASKS = {"": (9, 19, 106), "_2": (17, 77, None), "_3": (27, 98, 54)}
# What is printed of those for whom nobody takes a photo.
OWN = {19: "page_dress", 106: "page_square", 77: "page_park", 98: "page_paper"}


def task_page(task):
    if not task:
        return {"picture": "page_square"}
    page = {"picture": OWN.get(task, "page_photo"), "needsTask": True, "task": task, "pictureBefore": "page_soon"}
    if task in OWN:
        return page
    return page | {"hasPhoto": True, "photoWidth": 0.66, "photoX": 0.5, "photoY": 0.6}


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
        overlays("Magazine Prompts", [help_line("Magazine Help", "MAGAZINE_HELP", -200)], visible=True)]


def write():
    for season in TASKS:
        world("Magazine" + season, "The season's magazine.", {"World": magazine(season)}, lights=1)
