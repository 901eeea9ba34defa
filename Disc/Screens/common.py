"""What all worlds share: prompts, the name of a place, and the loading screens."""
from girls import GIRLS
from nodes import *

LINES = HELP + 19  # where what is said stands


def prompts():
    """What the buttons do, what is said, and where one is."""
    help_band = picture("Context Help Band", "band", 0, 0, 560, 35, priority=70)
    names = {"ContextHelpOverlay": {"location": "Location Label", "locationFrame": "Location Band"}}
    subtitle_band = picture("Subtitle Band", "caption", 0, -2, 640, 60, priority=70, pivotY=1)
    shown = [
        text("Context Help", 0, HELP, 460, 34, children=[help_band], entityClass=names),
        text("Subtitle", 0, LINES, 570, 52, scale=0.92, shadow=(1.5, [20, 10, 40]), children=[subtitle_band],
             wrap=True, pivotY=1, alignY=2),
        patch("Location Band", "capsule", -180, -78, 230, 34, 17),  # beside her, above the arrow
        text("Location Label", -180, -78, 220, 34, scale=0.9, colour=GOLD)]
    hide(shown)
    return overlays("Help Set", shown)


def cut_short():
    """Whoever talks in passing is silent as soon as the player presses A: the same press then begins a talk, since this
    world has its turn before the city."""
    hint_camera, answer_view = 8, 4
    is_seen = {"any": [{"IsActiveCameraOfType": {"kind": kind}} for kind in (hint_camera, answer_view)]}
    walks = ["not IsConversationPlaying", is_seen, "not IsPDAActive", "not IsScreenFadeActive"]
    return Node(keyword="condition", name="Remark Is Cut", actions=["StopVoice"],
                conditions=["begins IsCharacterPrimaryButtonPressed", "IsVoicePlaying", *walks])


def lines_above():
    """While she takes photos, lines stand above whom she wants in the picture, and right above the photo that was just
    taken: shoes must be seen. Over the phone they would hide its keys."""
    photo_camera = 7
    return [Node(keyword="condition", name=f"Lines Are {name}",
                 conditions=[{f"{when} any": [{"IsActiveCameraOfType": {"kind": photo_camera}}, "IsPDAActive"]}],
                 actions=[{"vaAlterToPosition": {"node": "Subtitle", "value": [0, y]}}])
            for name, when, y in (("Above", "begins", 182), ("Below", "ends", LINES))]


def loading(girl):
    """Her photo, and beside it a tip."""
    name = girl.name
    photo = [picture(f"Portrait {name}", "loading_" + girl.code, 0, 21, 268, 276),
             text(f"Name {name}", 0, -146, 250, 40, "CHARACTER_" + name.upper(), scale=LARGE, colour=PINK)]
    screen = overlays(f"Loading {name}", [
        picture(f"Sky {name}", "backdrop", 0, 0, 640, 480),
        patch(f"Photo {name}", "tile", -120, 14, 296, 350, 16, photo),
        patch(f"Tip Panel {name}", "panel", 160, 10, 230, 210, 20),
        text(f"Tip {name}", 160, 10, 200, 180, "LOADING", wrap=True, alignY=1, lineSpacing=3,
             entityClass="LoadingTipOverlay"),
        picture(f"Star {name}", "spinner", 160, -140, 60)])
    return [screen, moves(f"Photo {name}", SWAY), moves(f"Star {name}", SPIN)]


def write():
    screens = {f"Load Sector Generic {girl.code}": loading(girl) for girl in GIRLS}
    comment = "What all other worlds share: prompts, the name of a place, the loading screens, and what girls can wear."
    world("common", comment, {"World": [prompts(), cut_short(), *lines_above()]} | screens, hidden=screens,
          parts=["wardrobe", "voices", "goods", "tasks", "rumble"])
