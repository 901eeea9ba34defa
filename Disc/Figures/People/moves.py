"""How people of the city move: as the girls do, each in a manner of their own."""
import math

from Girls.gaits import WALKING, settled, walking
from Girls.moves import FACES, SIT, turning
from poses import STAND, bump, face, feet, pose, reach
from transitions import back_to, held
from transitions import look as turn_head

WALK = dict(narrow=3.2, lift=2.6, kick=16, sway=1.2, lean=2, swing=20, elbow=12) | WALKING | {"reach": 11.5}
JOG = dict(ground=0.38, reach=10.5, narrow=2.8, heel=4, toe=40, lift=7, kick=36, lean=10, swing=28, elbow=74, sway=0.7)

ON_KNEES = reach((5, 50.2, 15.5), (1, -0.2, -0.6), (0, -0.2, 1), (-1, 0, 0.1), on="hips")


def stooping(p, down):
    """The head stays up."""
    shares = {"spine": 0.4, "chest": 0.6, "neck": -0.3, "head": -0.5}
    return p | {part: p[part] + (share * down, 0, 0) for part, share in shares.items()}


def standing(stance, stoop=0.0, **_):
    """How somebody of that manner stands, before he stoops and after it."""
    upright = pose(STAND | feet((4.2, -0.4, 12), (4.6, 0.8, 12)), **stance)
    return upright, stooping(upright, stoop)


def speaking(movement):
    def result(part):
        p, open_ = movement(part), abs(math.sin(9 * math.pi * part)) * bump(part) ** 0.3
        return p | {"face": p["face"] + face(0, 0.5 * bump(part), 0, 0.1, 1.5 * open_)}

    return result


def movements(stance, gesture, talks, arms=(), stoop=0.0, pace=60, **gait):
    """`stance` changes the upright pose; `gesture` and `talks` change it for a while; `arms` don't swing, since they
    hold something; the gait is told as in moves.gait."""
    upright, idle = standing(stance, stoop)
    own = {part: upright[part] for part in ("face", *arms)}
    walk = WALK | gait

    def changed(at=0, look=(), **parts):
        return turn_head(idle, *look, **parts)

    def mannered(movement):
        return lambda part: stooping(movement(part), stoop) | own

    rests = [(change["at"], changed(**change)) for change in gesture]
    says = [((i + 1) / (len(talks) + 0.6), changed(**change)) for i, change in enumerate(talks)]
    height = lambda part: -2.2 - 1.7 * math.cos(4 * math.pi * (part - 0.16))
    return {
        "seg_breathe": (held(idle), 190, True),
        "seg_rest1": (held(idle, 0.8, 0.35), 150, True),
        "seg_rest1_idle": (back_to(idle, *rests, breaths=2), 240, True),
        "seg_walk": (mannered(walking(**walk, height=settled(**walk))), pace, True),
        "seg_jog": (mannered(walking(**JOG, height=height)), int(pace * 0.68), True),
        "seg_talk": (speaking(back_to(idle, *says, breaths=2)), 200, True),
        "seg_turnleft": (mannered(turning(90, 2)), 46, False),
        "seg_turnright": (mannered(turning(-90, 2)), 46, False),
        "seg_turn180left": (mannered(turning(180, 3)), 68, False),
        "seg_turn180right": (mannered(turning(-180, 3)), 68, False),
        "seg_sit_idle": (mannered(held(pose(SIT, arm_l=ON_KNEES, arm_r=ON_KNEES), 0.7, 0.42)), 170, True),
    } | {f"seg_static_{name}": (lambda part, look=look: pose(face=look), 0, False) for name, look in FACES.items()}
