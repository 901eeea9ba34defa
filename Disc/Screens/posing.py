"""What is seen while somebody poses: the rows that are asked for on her one side, and on the other the buttons that were
pressed."""
from nodes import *

ROWS = [numbered(f"Pose {row + 1} Button", 3) for row in range(3)]
PRESSED, GLOWS, COPY_GLOWS = numbered("Pose Pressed", 3), numbered("Pose Glow", 3), numbered("Pose Copy Glow", 3)
POINTS = numbered("Pose Row Points", 3)

# By what the game knows them as. A place is offered about where its arrow hides. Pets have a time of their own,
# which stands upright.
NODES = {
    "radius": 90, "frame": "Pose Panel", "timeBars": ["Pose Time 1", "Pose Time 2"], "timeMarker": "Pose Clock",
    "timeFlash": "Pose Time Flash", "rowButtons": ROWS, "pressedButtons": PRESSED, "poseName": "Pose Name",
    "hint": "Pose Hint", "pressedGlows": GLOWS, "rowPoints": POINTS, "moneyFrame": "Pose Money Frame",
    "money": "Pose Money", "points": "Pose Points"}
PET_NODES = NODES | {
    "radius": 100,
    "timeBars": ["Trick Time 1", "Trick Time 2"], "timeMarker": "Trick Clock", "timeFlash": "Trick Time Flash"}


def girls_time():
    """What has passed grows from the left."""
    left, middle, right, y = -280, -190, -100, 200
    passed = fill("Pose Time 1", NIGHT, left, y, 90, 16, pivotX=0, priority=82)
    passed.children = [patch("Pose Time Frame", "well", middle - left, 0, 192, 26, 12, priority=81)]
    return [passed, fill("Pose Time 2", PINK, right, y, 90, 16, pivotX=1, priority=82),
            patch("Pose Time Flash", "ring", middle, y, 200, 34, 14, priority=84),
            picture("Pose Clock", "icon_clock", left - 8, y, 30, priority=85, children=[holder("Pose Turn", [])])]


def pets_time():
    """The same from the top, which lies below the name of the trick."""
    x, top = -290, 40
    passed = fill("Trick Time 1", NIGHT, x, top, 16, 100, pivotY=0, priority=82)
    passed.children = [patch("Trick Time Frame", "well", 0, -100, 26, 212, 12, priority=81)]
    return [passed, fill("Trick Time 2", PINK, x, top - 100, 16, 100, pivotY=0, priority=82),
            patch("Trick Time Flash", "ring", x, top - 100, 34, 220, 14, priority=84),
            picture("Trick Clock", "icon_clock", x, top, 30, priority=85)]


def points(name, x, y, width, height, **fields):
    return text(name, x, y, width, height, scale=LARGE, colour=GOLD, shadow=(1.5, NIGHT), priority=84, **fields)


def pose_points():
    """They fly to her money, and would read as its first digits. So they are seen left of where they are."""
    return points("Pose Points", 120, 170, 130, 44, align=LEFT, pivotX=1)


def rows():
    """Below what the city counts and the faces of others. Each has a card, else three of one button look like a single
    pose. The one that is being copied glows."""
    left, top, step = 116, -6, 42  # no face is so low
    glows = [picture(name, "glow", left + step * i, top, 64, priority=81) for i, name in enumerate(COPY_GLOWS)]
    buttons = [picture(name, "t_buttons01", left + step * i, top - step * row, 38, priority=82)
               for row, names in enumerate(ROWS) for i, name in enumerate(names)]
    for row in range(len(ROWS)):
        card = patch(f"Pose {row + 1} Card", "capsule", step, 0, 3 * step + 8, step - 2, 20, priority=80)
        if row > 0:  # a list of one needs no such words; with more they stand in the same place until it is done
            ground = patch(f"Pose {row + 1} Of All Card", "capsule", 0, 0, 230, 26, 13, priority=83)
            card.children = [text(f"Pose {row + 1} Of All", 0, step * (row - 3), 220, 40, "POSES_ALL", scale=0.66,
                                  children=[ground], priority=84)]
        buttons[row * len(ROWS[row])].children = [card]
    earned = [points(name, left + step, top - step * row, 120, 34) for row, name in enumerate(POINTS)]
    return [make("containeroverlay", "Pose Asked", children=[*glows, *buttons]), *earned]


def pressed():
    """Beside her face, above the pose's name. As long as that is there, no button counts. Where photos are taken, the
    last one covers this place, and all of it moves below (hint_rests.yaml)."""
    x, step = -190, 44
    places = [x - step, x, x + step]
    band = picture("Pose Name Band", "band", 0, -15, 260, 66, priority=81)
    waits = text("Pose Waits", 0, -32, 230, 28, "POSES_WAIT", colour=GOLD, priority=82)
    return [make("containeroverlay", "Pose Answer", children=[
        *[picture(name, "glow", place, 170, 76, priority=81) for place, name in zip(places, GLOWS)],
        *[picture(name, "t_buttons01", place, 170, step, priority=82) for place, name in zip(places, PRESSED)],
        text("Pose Name", x, 130, 230, 34, children=[band, waits], priority=82)])]


def hint():
    """It blinks while buttons count. Whoever looks at the rows sees that there."""
    ground = patch("Pose Now Card", "capsule", 0, 0, 200, 40, 20, priority=83)
    now = text("Pose Now", 158, 256, 176, 40, "POSES_NOW", colour=GOLD, children=[ground], priority=84)
    line = help_line("Pose Hint", "POSES_HINT", width=620)
    line.children.append(now)
    return line


def copied():
    """Below the button that is shown then (pose_copied.yaml)."""
    ground = patch("Copy Help Card", "capsule", 0, 0, 212, 94, 20, priority=81)
    words = text("Copy Help", 184, -80, 176, 94, "POSES_COPY", scale=0.85, wrap=True, alignY=CENTRE,
                 children=[ground], priority=82)
    return overlays("Copy Help Set", [words])


def panel():
    return overlays("Pose Set", [
        holder("Pose Panel", []), *girls_time(), *pets_time(), *rows(), *pressed(),
        hint(),
        counter("Pose Money", "icon_money", 229, 188, 116, "Pose Money Frame"),
        text("Pose Money", 276, 188, 76, 34, align=RIGHT), pose_points()], visible=True)


def managers():
    girls = {"display": NODES, "copyGlows": COPY_GLOWS}
    pets = {"display": PET_NODES}
    return [make("group", "Posing Point Manager", capacity=64, entityClass={"Posing Point Manager": girls}),
            make("group", "Pet Posing Point Manager", capacity=8, entityClass={"Pet Posing Point Manager": pets})]


def party():
    """Who poses, and how it ended."""
    pose_band = picture("Party Posing Band", "band", 0, 0, 360, 46, priority=81)
    result_band = picture("Party Result Band", "band", 0, 0, 620, 52, priority=83)
    return overlays("Party Posing Overlay", [
        text("Party Posing Pose Name", 0, 208, 400, 44, scale=LARGE, colour=WHITE, shadow=(1.5, [130, 30, 80]),
             children=[pose_band], priority=82),
        text("Party Posing Results", 0, -96, 600, 60, scale=LARGE, colour=GOLD, shadow=(2, NIGHT),
             children=[result_band], priority=84),
        help_line("Party Watch", "PARTY_WATCH")])


def photo_frame():
    frame = patch("Perfect Pose Frame", "ring", 0, 47, 628, 374, 26, priority=70)
    return overlays("Perfect Pose Overlay Set", [frame])


def write():
    hidden_part("hub/poses", "What is seen while a girl or her pet poses. Places for it are members of the two groups.",
                [panel(), copied(), *managers()])
    for name, comment, shown in (
        ("party", "What is seen while girls pose at a party.", party()),
        ("photo_frame", "What is seen while a photographer asks for poses.", photo_frame()),
        ("booth_choice", "What can be done with a photo from the booth.",
         overlays("Booth Choice", [help_line("Booth Choice Text", "BOOTH_CHOICE")])),
    ):
        hide([shown])
        part(f"hub/{name}", comment, [shown])
