"""The credits: names that rise, and beside them the city, which waves goodbye."""
import math

from nodes import *

LINE, SPEED = 28, 38  # how far the lines are apart, and how far they rise in a second

# In the order in which they are named: where the camera stands on the square, how it is turned, and who waves to it, from
# left to right.
GIRLS = ("Mirel", 0, "mirel_body", 1), ("Tavi", 1, "tavi_body", 0.93), ("Quila", 2, "quila_body", 1.05), ("Elowa", 3, "elowa_body", 0.99)
SHOTS = {
    "Fountain": ((90, -1180), 0, GIRLS),
    "Cart": ((300, -560), -60, ("granny", "photographer", "busker")),
    "Shops": ((540, 260), 30, ("grocer", "host", "policewoman")),
    "Corner": ((-480, 300), -20, ("child", "skater", "rival")),
    "Gate": ((-800, -700), 180, ("designer", "harun", "lorcan")),
    "Arch": ((800, 300), -90, ("brisa", "oriel", "ysolde")),
}


def place(at, facing, ahead, right):
    turn = math.radians(facing)
    return [round(at[0] - math.sin(turn) * ahead + math.cos(turn) * right), 0, round(at[1] + math.cos(turn) * ahead + math.sin(turn) * right)]


def shot(name, at, facing, who):
    left, apart = (-208, 61) if who is GIRLS else (-192, 76)  # the names stand on the right
    yield Node(keyword="camera", name=f"{name} Camera", near=15, far=40000, placement={"position": [at[0], 105, at[1]], "facing": facing})
    for i, person in enumerate(who):
        spot = place(at, facing, 350 - 25 * (i % 2), left + apart * i)
        if who is GIRLS:
            girl, number, body, size = person
            yield f"- {{use: credits/girl, name: {girl}, number: {number}, body: {body}, size: {size}, moves: figure_moves, does: seg_breathe1, at: {spot}, facing: {facing}}}"
        else:
            yield f"- {{use: credits/friend, who: {person}, size: 1, moves: figure_moves, does: seg_breathe1, at: {spot}, facing: {facing}}}"


def cuts():
    """Each when the first of its names is well in view; at the end the girls are there again."""
    title, first = 2, 2  # seconds; lines before the first name
    actions = []
    for name, (_, _, who) in SHOTS.items():
        actions.append({"vaSetActiveCamera": {"camera": f"{name} Camera", "delay": title + (100 + LINE * first) / SPEED if first > 2 else 0}})
        first += 3 * len(who)
    return [*actions, {"vaSetActiveCamera": {"camera": "Fountain Camera", "delay": title + (100 + LINE * first) / SPEED}}]


def write():
    people = [node for name, (at, facing, who) in SHOTS.items() for node in shot(name, at, facing, who)]
    everybody = [who[0] if isinstance(who, tuple) else f"Waving {who}" for _, _, group in SHOTS.values() for who in group]
    waves = [{"vaPlayAnim": {"node": name, "animation": "seg_wave1", "loop": True, "delay": 0.7 * i % 2}} for i, name in enumerate(everybody)]
    people.append(Node(keyword="condition", name="Goodbye", completion="once", conditions=["not IsScreenFadeActive"], actions=[*cuts(), *waves]))
    write_file("Parts/credits/people", "Who waves in the credits, and the cameras that show them one after another.",
               [line for node in people for line in ([node] if isinstance(node, str) else lines(node))])


if __name__ == "__main__":
    write()
