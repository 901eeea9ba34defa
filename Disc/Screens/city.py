"""The display over the city."""
from nodes import *

ROWS = 188, 148, 108  # from the top
NUMBERS = 276  # where they end
OVER_PHOTO = ["none", "none", 91]  # over the one that was just taken
PEOPLE = ("Odile", "Nils", "Bastian", "Pip", "Vesna", "Grusha", "Mabel", "Corinna", "Ida", "Sandro", "Lorcan", "Harun",
          "Uptown Ysolde", "Mirel", "Tavi", "Quila", "Elowa")
WAYS = {
    **{name: "WAY_TO_" + name.split()[-1].upper() for name in PEOPLE}, "Lesson Offer": "WAY_TO_LESSON",
    "Sports Shop": "WAY_TO_SKATES", "Pet Shop": "WAY_TO_PET", "Season End": "WAY_TO_SEASON",
    "Rematch Offer": "WAY_TO_REMATCH", "Last Diary": "WAY_TO_DIARY",
    **dict.fromkeys(("Studio Way Out", "Hall Way Out", "Ring Way Out", "HQ 2 Return Teleport"),
                    "WAY_OUT")}


def possessions():
    """Money, hearts, and treats for the pet."""
    money, hearts, treats = ROWS
    # What the button tells it: of the two words only that is left which it would obey now (hub/pet.yaml).
    call = [patch("Pet Background", "capsule", -33, 0, 192, 36, 18, priority=70),
            picture("Pet Button", "button_l", -106, 0, 28),
            *(text(f"Pet {word} Word", -55, 0, 74, 34, f"PET_{word.upper()}", scale=0.9) for word in ("Sit", "Come"))]
    return overlays("InGame Overlay Set", [
        counter("Money", "icon_money", 229, money, 116),
        text("Sparklez Count Overlay", NUMBERS, money, 76, 34, align=RIGHT),
        counter("Token", "icon_token", 239, hearts, 96, "Token Background Overlay"),
        text("Token Count Overlay", NUMBERS, hearts, 56, 34, align=RIGHT),
        picture("Pet Overlay", "icon_pet", 224, treats, 38, None, call, visible=False),
        text("Pet Treat Count Overlay", NUMBERS, treats, 34, 34, align=RIGHT, visible=False)])


def task_name(name, words, **fields):
    y = ROWS[0] + 8  # above the photo that was just taken
    return overlays(name, [
        patch(f"{words} Panel", "capsule", -44, y, 316, 36, 18),
        text(words, -44, y, 272, 34, scale=0.9, colour=GOLD, **fields)], priorities=OVER_PHOTO)


def way_names():
    """Whom or what the arrow leads to while she has no task: the panel, and one of the texts."""
    y = ROWS[0] + 8  # where the name of a task stands
    names = [text(f"{to} Is Next", -44, y, 272, 34, key, scale=0.9, visible=False) for to, key in WAYS.items()]
    panel = patch("Next Panel", "capsule", -44, y, 316, 36, 18, visible=False)
    return [overlays("Way Name Set", [panel, *names]), group("Way Names", ["Next Panel", *(n["name"] for n in names)])]


def task_status():
    """How much time is left, what has been done of how much, and whom it is about. What of it a task shows is visible.
    Faces are in the middle, and so is who runs ahead: all stands above them."""
    top = ROWS[1]
    slash = text("Task Status Slash", -6, 0, 12, 34, "SLASH")  # it comes and goes with the total
    return overlays("Task Overlay Set", [make("containeroverlay", "Task Container", visible=False, children=[
        counter("Timer", "icon_clock", -152, top, 100, "Timer Background Overlay"),
        text("Timer Time Overlay", -112, top, 60, 34, align=RIGHT),
        counter("Race", "icon_flag", 128, top, 112, "Race Status Background Overlay"),
        counter("Status", "icon_paper", 134, top, 100, "Task Status Background Overlay"),
        text("Task Status Count Overlay", 140, top, 30, 34, align=RIGHT),
        text("Task Status Total Overlay", 152, top, 30, 34, align=LEFT, children=[slash]),
        counter("Target", "icon_target", -9, top, 172, "Task Target Background Overlay"),
        text("Task Target Overlay", 7, top, 136, 34, scale=0.68)])], priorities=OVER_PHOTO)


def count(what, icon):
    """Beside the hearts: what is looked for is in the middle."""
    y = ROWS[1]
    slash = text(f"{what} Slash", -6, 0, 12, 34, "SLASH")
    return overlays(f"{what} Count Set", [
        counter(f"{what}s", icon, 134, y, 100),
        text(f"{what} Count", 146, y, 30, 34, align=RIGHT),
        text(f"{what} Total", 158, y, 30, 34, align=LEFT, children=[slash])], priorities=OVER_PHOTO)


def phone_button():
    """Below the sign for news of the phone."""
    frame = patch("Phone Button Panel", "capsule", 0, 0, 132, 36, 18, priority=70)
    words = text("Phone Button", -216, 112, 112, 34, "CONTEXTHELP_PHONE", scale=0.9, children=[frame])
    return overlays("Phone Button Set", [words])


def talk_help():
    return overlays("Talk Help Set", [help_line("Talk Help", "TALK_HELP")])


def countdown():
    return overlays("Call Overlay Set", [
        text("Call Overlay", 0, 90, 480, 80, scale=2.4, shadow=(3, SHADOW))], priorities=OVER_PHOTO)


def meter():
    """How near she is to whom she follows."""
    y = ROWS[1]
    words = dict(colour=NIGHT, scale=0.65)
    return overlays("Stealth Meter Overlay Set", [
        picture("Stealth Meter Background", "meter", -44, y, 216, 36),
        picture("Stealth Meter Indicator", "knob", -44, y, 30, priority=82),
        picture("Stealth Meter Plus", "icon_awake", -170, y, 34),
        picture("Stealth Meter Minus", "icon_away", 82, y, 34),
        text("Stealth Meter Near", -118, y, 46, 30, "SURVEILLANCE_NEAR", **words),
        text("Stealth Meter Far", 30, y, 46, 30, "SURVEILLANCE_FAR", **words)], priorities=OVER_PHOTO)


def race_places():
    """Below the card of a reward, whose money alone doesn't tell."""
    return [overlays(f"{place} In Race", [
        patch(f"{place} In Race Panel", "capsule", -196, -92, 190, 56, 24, priority=81),
        picture(f"{place} In Race Rosette", f"PetCertificateRosette{colour}", -256, -92, 56, priority=82),
        text(f"{place} In Race Text", -172, -92, 124, 40, f"RACE_{place.upper()}", scale=LARGE, priority=82)])
        for place, colour in (("First", "Gold"), ("Second", "Silver"))]


def noises():
    """How often somebody who sleeps was disturbed."""
    y = ROWS[2]
    eyes = [picture(f"HQ 2 Raid Velmora Overlay 0{i + 1}", "icon_awake", -70 + 44 * i, y, 38) for i in range(3)]
    return overlays("HQ 2 Raid Overlay Set", [counter("Sleep", "icon_asleep", -48, y, 194), *eyes])


def viewfinder():
    """What a photo shows lies within the frame, whose colour the game changes. Her purse may still be seen above the
    zoom, and lies over the frame."""
    middle = picture("Viewfinder Middle", "spark", 0, 0, 18)
    zoom = [patch("Zoom Panel", "capsule", -36, 0, 96, 36, 18, priority=70),
            picture("Zoom Button", "button_y", -64, 0, 26)]
    return overlays("Viewfinder Set", [
        patch("Viewfinder", "viewfinder", 0, 0, 560, 411, 30, [middle], visible=False),
        text("Zoom Label", 250, ROWS[2] - 40, 50, 34, align=RIGHT, children=zoom, visible=False)],
        visible=True, priorities=["none", "none", 79])


def write():
    hidden_part("hud", "The display over the city, hidden until the game shows it.",
                [possessions(), task_name("Task Status Overlay Set", "Current Task Name"), task_status(),
                 phone_button(), talk_help(), countdown(), meter(), *way_names()])
    hidden_part("hub/title_of", "The name of a task that goes on after another one: the game only shows new ones.",
                [task_name("Title Of Task $task", "Name Of Task $task", table="taskinfo", key="$title")])
    hidden_part("hub/photo_count", "How many photos of a list are taken (sights_wanted.yaml).",
                [count("Photo", "icon_camera")])
    hidden_part("hub/balloon_count", "How many balloons her pet has (tasks/runaway.yaml).",
                [count("Balloon", "icon_balloon")])
    hidden_part("hub/race_places", "Who was first (race_place.yaml).", race_places())
    hidden_part("hub/noises", "While a girl steals past somebody who sleeps.", [noises()])
    hidden_part("viewfinder", "What the player sees of a camera that takes photos.", [viewfinder()])
