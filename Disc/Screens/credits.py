"""The credits: names that rise, and beside them the city, which waves goodbye."""
import math

from girls import GIRLS
from nodes import *

LINE, SPEED = 28, 38  # how far the lines are apart, and how far they rise in a second

# In the order in which they are named: where the camera stands on the square, how it is turned, and who waves to it,
# from left to right.
SHOTS = {
    "Fountain": ((90, -1180), 0, GIRLS),
    "Cart": ((300, -560), -60, ("granny", "photographer", "busker")),
    "Shops": ((540, 260), 30, ("grocer", "host", "policewoman")),
    "Corner": ((-660, 330), -20, ("child", "skater", "rival")),
    "Gate": ((-800, -700), 180, ("designer", "harun", "lorcan")),
    "Arch": ((800, 300), -90, ("brisa", "oriel", "ysolde")),
}


def place(at, facing, ahead, right):
    turn = math.radians(facing)
    x = at[0] - math.sin(turn) * ahead + math.cos(turn) * right
    z = at[1] + math.cos(turn) * ahead + math.sin(turn) * right
    return [round(x), 0, round(z)]


def shot(name, at, facing, who):
    """Its camera, and who stands before it."""
    placement = {"position": [at[0], 105, at[1]], "facing": facing}
    yield Node(keyword="camera", name=f"{name} Camera", near=15, far=40000, placement=placement)
    left, apart = (-208, 61) if who is GIRLS else (-192, 76)  # the names stand on the right
    for i, person in enumerate(who):
        stands = {"at": place(at, facing, 350 - 25 * (i % 2), left + apart * i), "facing": facing}
        if who is GIRLS:
            yield use("credits/girl", name=person.name, number=i, body=person.body, size=person.size,
                      moves="figure_moves", does="seg_breathe1", **stands)
        else:
            yield use("credits/friend", who=person, size=1, moves=f"{person}_moves", does="seg_breathe", **stands)


def cuts():
    """Each when the first of its names is well in view; at the end the girls are there again."""
    title, first = 2, 2  # seconds; lines before the first name
    actions = []
    for name, (_, _, who) in [*SHOTS.items(), ("Fountain", SHOTS["Fountain"])]:
        delay = title + (100 + LINE * first) / SPEED if actions else 0
        actions.append({"vaSetActiveCamera": {"camera": f"{name} Camera", "delay": delay}})
        first += 3 * len(who)
    return actions


def waves():
    everybody = [(person.name, "seg_wave1") if who is GIRLS else (f"Waving {person}", "seg_greets")
                 for _, _, who in SHOTS.values() for person in who]
    return [{"vaPlayAnim": {"node": name, "animation": wave, "loop": True, "delay": 0.7 * i % 2}}
            for i, (name, wave) in enumerate(everybody)]


def write():
    people = [node for name, (at, facing, who) in SHOTS.items() for node in shot(name, at, facing, who)]
    goodbye = Node(keyword="condition", name="Goodbye", completion="once", conditions=["not IsScreenFadeActive"],
                   actions=[*cuts(), *waves()])
    part("credits/people", "Who waves in the credits, and the cameras that show them one after another.",
         [*people, goodbye])
