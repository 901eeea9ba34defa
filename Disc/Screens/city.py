"""The display over the city."""
from nodes import *

OVER_PHOTO = ["none", "none", 91]  # over the one that was just taken


def hud():
    total = text("Task Status Total Overlay", -20, 148, 30, 34, None, LEFT)
    total.children = [text("Task Status Slash", -6, 0, 12, 34, "SLASH")]  # it comes and goes with what it stands before
    tasks = [
        counter("Timer", "icon_clock", -152, 148, 100, "Timer Background Overlay"), text("Timer Time Overlay", -112, 148, 60, 34, None, RIGHT),
        counter("Race", "icon_flag", -44, 148, 100, "Race Status Background Overlay")]
    count = text("Task Status Count Overlay", -32, 148, 30, 34, None, RIGHT)
    tasks += [counter("Status", "icon_paper", -44, 148, 100, "Task Status Background Overlay"), count, total,
              counter("Target", "icon_target", 88, 148, 148, "Task Target Background Overlay"), text("Task Target Overlay", 98, 148, 108, 34)]
    return [
        overlays("InGame Overlay Set", [
            counter("Money", "icon_money", 229, 188, 116), text("Sparklez Count Overlay", 276, 188, 76, 34, None, RIGHT),
            counter("Token", "icon_token", 239, 148, 96, "Token Background Overlay"), text("Token Count Overlay", 276, 148, 56, 34, None, RIGHT),
            picture("Pet Overlay", "icon_pet", 224, 108, 38, None, [
                patch("Pet Background", "capsule", -5, 0, 136, 36, 18, priority=70), picture("Pet Button", "button_l", -46, 0, 28)], visible=False),
            text("Pet Treat Count Overlay", 276, 108, 34, 34, None, RIGHT, visible=False)]),
        overlays("Task Status Overlay Set", [
            patch("Task Name Panel", "capsule", -44, 188, 316, 36, 18), text("Current Task Name", -44, 188, 272, 34, scale=0.9, colour=GOLD)], priorities=OVER_PHOTO),
        overlays("Task Overlay Set", [make("containeroverlay", "Task Container", children=tasks)], priorities=OVER_PHOTO),
        overlays("Call Overlay Set", [text("Call Overlay", 0, 90, 480, 80, scale=2.4, shadow=(3, [43, 27, 77]))], priorities=OVER_PHOTO),
        *meter()]


def meter():
    """How near she is to whom she follows."""
    ends = [text(f"Stealth Meter {key.capitalize()}", x, 148, 46, 30, f"SURVEILLANCE_{key}", colour=NIGHT, scale=0.65) for key, x in (("NEAR", -118), ("FAR", 30))]
    return [overlays("Stealth Meter Overlay Set", [
        picture("Stealth Meter Background", "meter", -44, 148, 216, 36), picture("Stealth Meter Indicator", "knob", -44, 148, 30, priority=82),
        picture("Stealth Meter Plus", "icon_awake", -170, 148, 34), picture("Stealth Meter Minus", "icon_away", 82, 148, 34), *ends], priorities=OVER_PHOTO)]


def noises():
    """How often somebody who sleeps was disturbed."""
    eyes = [picture(f"HQ 2 Raid Velmora Overlay 0{i + 1}", "icon_awake", -84 + 44 * i, 148, 38) for i in range(3)]
    return [overlays("HQ 2 Raid Overlay Set", [counter("Sleep", "icon_asleep", -62, 148, 194), *eyes])]


def viewfinder():
    """What a photo shows lies within the frame, whose colour the game changes."""
    zoom = text("Zoom Label", 250, 194, 50, 34, None, RIGHT, visible=False)
    zoom.children = [patch("Zoom Panel", "capsule", -36, 0, 96, 36, 18, priority=70, visible=False), picture("Zoom Button", "button_y", -64, 0, 26, visible=False)]
    return [overlays("Viewfinder Set", [
        patch("Viewfinder", "viewfinder", 0, 0, 560, 411, 30, [picture("Viewfinder Middle", "spark", 0, 0, 18)], visible=False), zoom], visible=True)]


def write():
    part("hud", "The display over the city, hidden until the game shows it.", hud())
    part("hub/noises", "While a girl steals past somebody who sleeps.", noises())
    part("viewfinder", "What the player sees of a camera that takes photos.", viewfinder())
