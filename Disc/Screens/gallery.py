"""Every screen over the plaza: RIGHT and LEFT turn the pages of ./play w=look. Each page is a part of its own."""
from nodes import *

STAGE = """
- {keyword: camera, name: Camera, placement: {position: [0, 92, -1250]}}
- {use: city/distance}
- {use: city/plaza}
- {use: demo/girl, girl: Mirel, x: -150}
- {use: demo/girl, girl: Tavi, x: -50}
- {use: demo/girl, girl: Quila, x: 50}
- {use: demo/girl, girl: Elowa, x: 150}
- {keyword: dynamic_light, name: Sun, kind: directional, colour: [127, 120, 100], placement: {rotation: [0.3, 0.2, 0, 0.93]}}
- {keyword: controller, name: Pad, channels: [{name: Sideways, bindings: [{input: 0xe3}, {input: 0xe0, negativeInput: 0xdf}]}]}
- {keyword: node, name: Page}"""


def turns(name, comparison, edge, amount):
    pushed = {"node": "Pad", "channel": 0, "comparison": comparison, "value": edge}
    actions = [{"vaIncrementNodeCounter": {"node": "Page", "amount": amount}}, {"vaPlaySound2D": {"sound": "ge_menu_move.wav", "volume": 25}}]
    return Node(keyword="condition", name=name, conditions=[{"begins vfTestInputChannel": pushed}], actions=actions)


def rename(node, page):
    """Names get that of their page, since other pages have them, too."""
    node["name"] = f"{page} {node['name']}"
    for call in [*node.get("conditions", []), *node.get("actions", [])]:
        for settings in call.values():
            settings["node"] = f"{page} {settings['node']}"
    for child in node.children:
        rename(child, page)


def write_page(page, build):
    with for_gallery():
        nodes = [node for node in build() if node]
    for node in nodes:
        rename(node, page)
    sets = [node for node in nodes if node["keyword"] == "overlayset"]
    for node in sets:
        node["visible"] = "$shown"
    for moment, show in (("begins", True), ("ends", False)):
        nodes.append(Node(keyword="condition", name=f"{page} {moment}", conditions=[{f"{moment} vfTestNodeCounter": {"node": "Page", "value": "$number"}}],
                          actions=[{"vaShowNode": {"node": node["name"], "show": show}} for node in sets]))
    write_file(f"Parts/look/{page}", "A page of ./play w=look.", [line for node in nodes for line in lines(node)])


def write_gallery(pages):
    for old in (DISC / "Parts/look").glob("*.yaml"):
        old.unlink()
    for page, build in pages.items():
        write_page(page, build)
    uses = [f"- {{use: look/{page}, number: {i}, shown: {'no' if i else 'yes'}}}" for i, page in enumerate(pages)]
    turning = [turns("Next", "more", 0.5, 1), turns("Last", "less", -0.5, -1)]
    world("look", "Every screen of the interface over the plaza: RIGHT and LEFT turn the pages.", {"World": [STAGE, *turning, *uses]}, ["lights: 4"])
