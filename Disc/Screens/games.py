"""What the small games share: who plays, what is told, the menu, and the world around the board."""
from girls import GIRLS
from nodes import *
from two import turns

FACES = [f"face_{girl.name.lower()}" for girl in GIRLS]
VOICES = [f"{girl.name} Plays" for girl in GIRLS]
CONFETTI = numbered("Confetti", 5)
FOOD = "fish", "carrot", "cheese", "egg", "milk", "bone", "honey"
MENU = ["Menu Again", "Menu Back", "Menu Menu"]

# By what the games know them as.
MESSAGE_NODES = {"messageFrame": "Message Frame", "message": "Message", "continuePrompt": "Message Prompt",
                 "menuFrame": "Menu Frame"}
QUESTION_NODES = {"pauseTexts": ["Question", "Answers"]}


def player_bars():
    """Above the board: who plays and what she has, or how one player stands."""
    bars = []
    for player, side, face in (("Player 1", -1, FACES[0]), ("Player 2", 1, FACES[1])):
        x, y = 143 * side, 178
        bars += [patch(f"{player} Panel", "capsule", x, y, 250, 42, 20),
                 text(f"{player} Text", x, y, 200, 34),
                 text(f"{player} Pairs", x - 100 * side, y, 50, 34, colour=GOLD),
                 picture(f"{player} Portrait", face, x + 102 * side, y, 38, priority=83)]
    return bars


def rings():
    """A ring of her colour, as on the stage, lies round the panel of whose buttons the game waits for."""
    return [patch(name, f"ring_{colour}", 143 * side, 178, 266, 58, 22, priority=83, visible=False)
            for name, side, colour in (("Turn 1", -1, "pink"), ("Turn 2", 1, "blue"))]


def changing(shown, when):
    """With the band behind it, if it has one."""
    hide([shown])
    return shown, seen_while([node["name"] for node in (shown, *shown.children)], when)


def menu_help():
    return changing(help_line("Menu Help", "LANGUAGE_HELP", 640), seen(MENU[0]))


def message():
    return [in_front(node, 90) for node in (
        patch("Message Frame", "panel", 0, 10, 440, 150, 20, colour=[128, 128, 128, 255]),
        text("Message", 0, 24, 390, 90, wrap=True, alignY=1),
        text("Message Prompt", 0, -44, 300, 32, "GAME_ON"))]


def message_below():
    """Where the help stands otherwise, so that nothing lies over what it is about."""
    return [in_front(node, 90) for node in (
        picture("Message Frame", "band", 0, HELP, 640, 36),
        text("Message", -80, HELP, 420, 34),
        text("Message Prompt", 290, HELP, 160, 34, "GAME_ON", RIGHT))]


def pause_menu():
    """What is chosen grows by 1.7."""
    return [in_front(node, 92) for node in (
        patch("Menu Frame", "card", 0, 0, 350, 180, 22),
        text("Menu Again", 0, 46, 300, 40, "GAME_AGAIN", scale=0.78, colour=NIGHT),
        text("Menu Back", 0, 0, 300, 40, "GAME_BACK", scale=0.78, colour=NIGHT),
        text("Menu Menu", 0, -46, 300, 40, "GAME_MENU", scale=0.78, colour=NIGHT),
        text("Question", 0, 26, 300, 60, "GAME_LEAVE", wrap=True, alignY=1, colour=NIGHT),
        text("Answers", 0, -46, 300, 36, "GAME_ANSWERS", colour=PINK))]


def sparkle(name, x, y):
    return use("games/sparkle", name=name, x=x, y=y)


def confetti():
    flying = (-285, "spinner"), (-250, "icon_token"), (285, "spinner"), (250, "icon_token"), (268, "spark")
    return [use("games/confetti", name=name, x=x, y=-200, texture=texture)
            for name, (x, texture) in zip(CONFETTI, flying)]


def rule(key, *when):
    """It stands where words are shown that are said, so it gives way to them."""
    words = text("Rule", 0, 0, 560, 30, key, scale=0.85)
    lines = {"node": "Rule Set"}
    band = overlays("Rule Set", [picture("Rule Band", "band", 0, -162, 560, 28, [words])])
    band["visible"] = False  # until it is said to be back
    return [
        band,
        Node(keyword="condition", name="Rule Gives Way", conditions=["IsVoicePlaying", {"vfNodeVisible": lines}],
             actions=[{"vaShowNode": lines | {"show": False}}]),
        Node(keyword="condition", name="Rule Is Back",
             conditions=["not IsVoicePlaying", {"not vfNodeVisible": lines}, *when], actions=[{"vaShowNode": lines}])]


def game_world(file, comment, room, name, board, effects, told=()):
    """Seen from its camera a unit is one of the screen, so that stars fly where the cards lie. What is told lies over
    them."""
    camera = Node(keyword="camera", name="Camera", near=10, far=2000, entityClass="Static Camera",
                  placement={"position": [0, 0, -457]})
    told = [*(told or message()), *pause_menu()]
    world(file, comment, {"World": [
        Node(keyword="refpoint", name="Cameras", entityClass="Camera Manager"), camera, use("games/voices"),
        use(f"shops/{room}"), *effects, *confetti(),
        overlays(name, board), overlays(name + " Told", told, priorities=["none", "none", 95])]})
