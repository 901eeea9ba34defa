"""What girls do while they talk, by the mood of what is said. Which one of these goes with a line is settled by
Tools/Worlds/TalkSource.cpp.
"""
from Girls.moves import (
    APART, CLAP, COUNTS, EXPLAINS, FISTS, IDLE, ON_HEART, OPEN, POINTS_AT_HERSELF, SHOWS, SHRUGS, TELLS_ALL,
)
from Girls.tempers import MEASURES, ON_HIP, in_her_way
from People.gags import HALT
from poses import face, feet, hang, reach
from transitions import back_to, look, telling
from words import AT_TEMPLE, words_of

ASKS = [
    look(IDLE, 2, 8, 13, spine=(5, 0, -3), arm_l=OPEN, face=face(-0.05, 1.4, 4, 0.1, 0.6)),
    look(IDLE, -4, 2, -10, arm_l=OPEN, arm_r=OPEN, hips=(-1.2, -0.4, 0.6), face=face(-0.05, 1.1, 6, 0.2, 0.4)),
]
GLAD_TALK = [
    look(IDLE, 6, 0, -4, hips=(0, -3.4, 0), pelvis=(0, 0, 0), spine=(4, 0, 0), arm_l=FISTS, arm_r=FISTS,
         face=face(0.8, 0.8, 0, 0.7, 1.2)),
    look(IDLE | feet((4.4, 0, 8, 26), (4.8, 0.6, 12, 26)), -6, 0, 5, hips=(0, 1.6, 0), pelvis=(0, 0, 0),
         arm_l=FISTS, arm_r=FISTS, face=face(-0.05, 1.1, 0, 0.7, 1.8)),
]
SIGHS = [
    look(IDLE, 18, 4, 6, spine=(7, 0, -3), chest=(6, 0, 0), hips=(2.2, -1.2, 0), arm_l=hang(10, 10, 10),
         arm_r=hang(10, 10, 10), face=face(0.45, 0.4, 20, -1.2)),
    look(IDLE, 10, -12, -5, spine=(5, 0, -3), hips=(2.2, -1.0, 0), arm_r=ON_HEART, arm_l=hang(8, 10, 10),
         face=face(0.3, 0.6, 22, -1.0, 0.4)),
]
BESIDE_MOUTH = reach((12.5, 71.5, 10), (1, -0.7, 0), (0, 0.9, 0.3), (0, 0.2, -1), on="head")
WHISPERS = look(IDLE, 6, -10, -7, spine=(12, 0, 0), hips=(1, -1, 1.6), arm_r=BESIDE_MOUTH,
                face=face(0.1, 0.9, 0, 0.4, 0.4))
LISTENERS = [look(IDLE, 2, way, way / 6, arm_r=BESIDE_MOUTH, face=face(0.2, 0.3, 0, 0)) for way in (34, -34)]
ARMS_CROSSED = look(
    IDLE, -2, 4, 6, hips=(2.6, 0, -1), face=face(0.2, 0.2, -6, 0.2),
    arm_l=reach((-3.5, 58.5, 9), (1, -0.6, 0), (-0.9, 0.3, 0), (0, 0.9, -0.3)),
    arm_r=reach((-3.5, 56, 10), (1, -0.6, 0), (-0.9, 0.2, 0), (0, 0.9, -0.3)),
)
WAGS = [look(IDLE, 4, 6 * way, 5 * way, arm_l=ON_HIP, face=face(0.15, 0.9, -4, 0.3, 0.5),
             arm_r=reach((18 + 3 * way, 71, 10), (1, -0.8, -0.3), (0.35 * way, 1, 0.1), (-1, 0, 0))) for way in (1, -1)]
SALUTES = look(IDLE | feet((2.6, 0, 10), (2.6, 0, 10)), -4, 0, 0, hips=(0, 0, 0), pelvis=(0, 0, 0), spine=(0, 0, 0),
               chest=(-5, 0, 0), arm_l=hang(0, 5, 4), face=face(-0.03, 0.8, 0, 0.5, 0.3),
               arm_r=reach((9.5, 86.5, 8), (1, -0.1, 0), (-0.9, 0.4, 0.2), (0, -0.5, 0.8), on="head"))
WONDERS = [look(IDLE, 4, 10, 10 + way, arm_r=AT_TEMPLE, hips=(-1.5, 0, 0), face=face(0.05, 1.1, 8, -0.3, 0.4))
           for way in (0, 5)]
ON_KNEES = reach((6, 43, 8), (1, 0, -0.5), (-0.2, -0.9, 0.3), (-0.8, 0.2, 0.6), on="hips")
LEANS_IN = [
    look(IDLE | feet((5, 0, 10), (5, 0, 10)), -34, 0, way, hips=(0, -5, -4), pelvis=(20, 0, 0), spine=(12, 0, 0),
         knees=[4], arm_l=ON_KNEES, arm_r=ON_KNEES, face=face(-0.06, 1.4, 2, 0.2, 0.7)) for way in (12, -12)
]
CANT_LOOK = [look(IDLE, down, way, way / 4, spine=(6, 0, 0), arm_r=HALT, face=face(1, 0.2, 14, -1, 0.3))
             for down, way in ((10, 30), (16, 22))]
KICKS = [look(IDLE | feet((3.4, 0, 8), (4, way, 10, 14, 2)), 22, 6, 5, spine=(6, 0, 0), hips=(3.2, 0, 0),
              chest=(6, 0, 0), arm_l=hang(-14, 8, 16), arm_r=hang(-14, 8, 16), face=face(0.35, 0.5, 20, -1.1))
         for way in (-5, 9)]
ON_BELLY = reach((2.5, 50, 12), (1, -0.3, -0.4), (-0.9, 0, 0.2), (0, 0.9, 0.3), on="hips")
LAUGHS = [look(IDLE, down, 6, 5, spine=(bent, 0, 0), hips=(0, low, 0), arm_r=ON_BELLY, arm_l=hang(14, 14, 30),
               face=face(1, 0.9, 0, 0.8, 1.8)) for down, bent, low in ((-16, -4, 0), (-4, 8, -1.6))]
CLAPPING = [look(IDLE, -3, 5 * way, 6 * way, hips=(1.5 * way, 0.3 * way, 0.4), arm_l=arm, arm_r=arm,
                 face=face(0.5, 1.0, 0, 0.7, 1.4)) for way, arm in ((1, APART), (-1, CLAP))]


def talks(girl):
    own, slow = in_her_way(girl), MEASURES[girl][0]
    idle = own(IDLE)

    def tells(frames, *gestures):
        return telling(idle, *map(own, gestures)), round(frames * slow), True

    def goes_on(frames, count, *gestures):
        """To and fro between them."""
        stations = ((own(gestures[i % 2]), (i + 1) / (count + 1)) for i in range(count))
        return back_to(idle, *((at, p) for p, at in stations)), round(frames * slow), True

    laughs = [((i + 1) * 0.06, own(LAUGHS[i % 2])) for i in range(6)]
    more = words_of(girl, IDLE, ["arm_r", "arm_l"], talk=6, asks=4, cheers=3, sighs=4)
    return {
        "seg_talk1": tells(260, COUNTS, TELLS_ALL, EXPLAINS, POINTS_AT_HERSELF),
        "seg_talk2": tells(240, POINTS_AT_HERSELF, SHOWS, SHRUGS),
        "seg_talk3": tells(250, WHISPERS, LISTENERS[0], LISTENERS[1], WHISPERS),
        "seg_talk4": tells(250, WAGS[0], WAGS[1], ARMS_CROSSED, ARMS_CROSSED),
        "seg_talk5": tells(240, SALUTES, TELLS_ALL, SHOWS),
        "seg_asks1": tells(210, ASKS[1], ASKS[0], ASKS[1]),
        "seg_asks2": tells(210, *WONDERS, SHRUGS),
        "seg_asks3": tells(210, *LEANS_IN, look(IDLE, 4, 8, 12, arm_r=ON_HIP)),
        "seg_cheers1": goes_on(150, 6, *GLAD_TALK),
        "seg_cheers2": goes_on(150, 9, *CLAPPING),
        # After a good joke: then she says something. The world never sees her listen.
        "seg_laughs": (back_to(idle, *laughs, (0.52, own(SHOWS)), (0.78, own(look(SHOWS, 4, 10, 4)))), 300, True),
        "seg_sighs1": tells(240, SIGHS[0], SIGHS[1], look(SIGHS[1], 4, 16, 8)),
        "seg_sighs2": tells(220, *CANT_LOOK, SHRUGS),
        "seg_sighs3": goes_on(220, 5, *KICKS),
        **{f"seg_{name}": tells(220 + 10 * i, *(look(IDLE, *word.pop("look"), **word) for word in words))
           for i, (name, words) in enumerate(more.items())},
    }
