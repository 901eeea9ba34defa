"""What all worlds share: prompts, the name of a place, and the loading screens."""
from front_end import GIRLS
from nodes import *


def prompts():
    shown = [text("Context Help", 0, -202, 460, 34), text("Subtitle", 0, -177, 570, 56, wrap=True, pivotY=1, alignY=2, shadow=(1.5, [20, 10, 40]))]
    shown[0]["entityClass"] = {"ContextHelpOverlay": {"location": "Location Label", "locationFrame": "Location Band"}}
    shown[0].children = [picture("Context Help Band", "band", 0, 0, 560, 38, priority=70)]
    shown[1].children = [picture("Subtitle Band", "band", 0, -2, 800, 66, priority=70, pivotY=1)]
    shown += [patch("Location Band", "capsule", -44, 148, 316, 36, 18), text("Location Label", -44, 148, 300, 34, scale=1.1, colour=GOLD)]
    hide(shown)
    return [overlays("Help Set", shown)]


def loading(name, code):
    return [overlays(f"Loading {name}", [
        picture(f"Sky {name}", "backdrop", 0, 0, 640, 480), patch(f"Photo {name}", "tile", -120, 14, 296, 350, 16, [
            picture(f"Portrait {name}", "loading_" + code, 0, 21, 268, 276), text(f"Name {name}", 0, -146, 250, 40, "CHARACTER_" + name.upper(), scale=LARGE, colour=PINK)]),
        patch(f"Tip Panel {name}", "panel", 160, 10, 230, 210, 20),
        text(f"Tip {name}", 160, 10, 200, 180, "LOADING", wrap=True, alignY=1, lineSpacing=3, entityClass="LoadingTipOverlay"),
        picture(f"Star {name}", "spinner", 160, -140, 60)]),
        moves(f"Photo {name}", SWAY), moves(f"Star {name}", SPIN)]


def write():
    world("common", "What all other worlds share: prompts, the name of a place, the loading screens, and what girls can wear.",
          {"World": prompts()} | {f"Load Sector Generic {code}": loading(name, code) for name, code in GIRLS},
          parts=["wardrobe", "voices", "goods", "tasks", "rumble"])
