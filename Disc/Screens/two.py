"""Whom two players wait for: her name stands at the top of the screen in her colour, always at the same place.

Each world has the nodes "Turn 1" and "Turn 2", and shows the one of whoever's buttons count. Worlds don't know of each
other, so what all of them need is kept by tasks that nobody takes on: who plays whom, and who dresses up.
"""
from girls import GIRLS
from nodes import *

COLOURS = {1: [116, 24, 68], 2: [18, 66, 116]}
SIGN, AWAY = 220, 300  # how high it stands, and where nothing is seen
PLAYS = {1: 118, 2: 122}  # the task of the first girl; those of the others follow
SECOND_DRESSES = {"IsTaskActive": {"task": 126}}
SILENCE = 10  # seconds


def plays(player, girl):
    return {"IsTaskActive": {"task": PLAYS[player] + girl}}


TWO_PLAY = {"any": [plays(2, girl) for girl in range(len(GIRLS))]}


def remembers(name, kept, when):
    """The task is active as long as this holds."""
    task = kept["IsTaskActive"]
    return as_long_as(name, when, kept, [{"ActivateTask": task}], [{"CompleteTask": task}])


def turn(player):
    return seen(f"Turn {player}")


def turns(first, second, line=HELP + 34):
    """When they wait for the first player, and when for the second one. The line about controllers comes where it hides
    nothing."""
    return [use("two/sign", line=line), *seen_while(["Turn 1"], first), *seen_while(["Turn 2"], second)]


def unseen_turns(first, second, **more):
    marks = [Node(keyword="refpoint", name=f"Turn {player}", visible=False) for player in (1, 2)]
    return [*marks, *turns(first, second, **more)]


def dresser():
    """Of two players who dress up in turn. One player alone never sees it."""
    return unseen_turns({"all": [TWO_PLAY, {"none": [SECOND_DRESSES]}]}, {"all": [TWO_PLAY, SECOND_DRESSES]})


# ---- The sign


def pad(player):
    inputs = [{"input": key} for key in ("A", "B", "X", "Y", "L", "R", "start", "stick x", "stick y")]
    inputs += [{"input": f"dpad {key}", "negativeInput": f"dpad {other}"}
               for key, other in (("right", "left"), ("down", "up"))]
    return Node(keyword="controller", name=f"Pad {player}", port=player - 1,
                channels=[{"name": "Any", "bindings": inputs}, {"name": "Start", "bindings": [{"input": "start"}]}])


def comes(node, height, when):
    """From outside the screen, and leaves again."""
    return [Node(keyword="condition", name=f"{node} {name}", conditions=[{f"{edge} all": [when]}],
                 actions=[{"vaAlterToPosition": {"node": node, "value": [0, y]}}])
            for name, edge, y in (("Comes", "begins", height), ("Goes", "ends", AWAY))]


def sign(player):
    """Whoever presses in vain sees it nod."""
    name = f"Sign {player}"
    names = [text(f"{name} {girl.name}", 0, 0, 180, 32, f"TURN_{girl.name.upper()}", visible=False) for girl in GIRLS]
    ground = patch(f"{name} Ground", "tile", 0, 0, 200, 32, 12, colour=COLOURS[player])
    nods = Node(keyword="condition", name=f"{name} Nods",
                conditions=[turn(player), {"vfInputEdge": {"node": f"Pad {3 - player}"}}],
                actions=[{"vaAlterToScale": {"node": name, "value": [size] * 2, "time": 0.12, "delay": delay}}
                         for size, delay in ((1.3, 0), (1, 0.15))])
    right = [node for i, label in enumerate(names) for node in seen_while([label["name"]], plays(player, i))]
    return holder(name, [ground, *names], 0, AWAY), [*right, *comes(name, SIGN, turn(player)), nods]


def controller_line():
    """No condition knows whether a controller is plugged in. But once whoever is waited for has pressed nothing for a
    while, it is good to know what may be wrong."""
    name = "Controller Line"
    label = text("Controller Text", 0, 0, 320, 30, "TURN_CONTROLLER", scale=0.8)
    presses = [{"all": [turn(i), {"vfTestInputChannel": {"node": f"Pad {i}", "comparison": "unequal"}}]}
               for i in (1, 2)]
    goes_on = Node(keyword="condition", name="Somebody Plays",
                   conditions=[{"any": [*presses, {"none": [turn(1), turn(2)]}]}],
                   actions=[{"vaSetNodeTimer": {"node": name}}])
    return (patch(name, "capsule", 0, AWAY, 350, 30, 15, [label], timerRuns=True),
            [goes_on, *comes(name, "$line", {"vfTestNodeTimer": {"node": name, "value": SILENCE}})])


def write():
    shown, moves = zip(sign(1), sign(2), controller_line())
    part("two/sign", "Which of two players is waited for.", [
        overlays("Sign Set", shown, priorities=["none", "none", 97]), pad(1), pad(2),
        *(node for nodes in moves for node in nodes)])
