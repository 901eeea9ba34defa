"""What people do beside a joke, so that it is seen, too: talks name these behind a line. Each begins and ends as they
stand, and has one hand free for it."""
from poses import bump, face, feet, hang, pose, reach
from transitions import back_to, in_air, look

ON_LIPS = reach((2.2, 69, 13), (1, -0.8, 0), (-0.1, 1, -0.1), (0, 0, -1), on="head")
HALT = reach((13, 62, 18), (1, -0.8, 0), (0, 1, 0.15), (-1, 0, 0))
AT_EYE = reach((5.2, 78, 12.6), (1, -0.4, 0), (-0.8, 0.5, 0), (0, 0.4, -0.9), on="head")
BEHIND_HEAD = reach((8.5, 84, -7), (0.9, 0.5, 0.2), (-0.9, 0.3, -0.2), (0, 0, 1), on="head")
SHADES = reach((9, 87, 9), (1, 0.1, 0.2), (-0.9, 0.2, 0.2), (0, -0.5, 0.8), on="head")
FAR_UP = reach((18, 80, 3), (1, -0.3, -0.3), (0.5, 0.9, 0), (-0.8, 0.4, 0))
FAR_DOWN = reach((21, 52, 8), (1, -0.2, -0.3), (0.8, -0.4, 0.3), (0, 0.6, 0.8))
PAW = reach((6, 60, 13), (1, -0.9, 0), (0, -0.9, 0.5), (-1, 0, 0))


def lower(p, by, **more):
    return pose(p, hips=p["hips"] - (0, by, 0), **more)


def hushes(p, arm):
    """A finger on the lips, and nobody may be near."""
    sides = [look(p, 2, way, way / 6, face=face(0, 1.2, 0, -0.2), **{arm: ON_LIPS}) for way in (36, -36)]
    near = look(p, -4, 0, 6, spine=p["spine"] + (10, 0, 0), face=face(0.2, 1.4, 4, 0.1, 0.3), **{arm: ON_LIPS})
    return back_to(p, (0.12, sides[0]), (0.24, sides[0]), (0.34, sides[1]), (0.46, sides[1]), (0.58, near),
                   (0.86, near))


def falls(p, arm):
    """As a leaf does: to and fro, and out of the picture. Then somebody looks whether it was seen."""
    out = hang(6, 84, 10)
    sinks = [pose(p, hips=p["hips"] + (5 * side, -down, 0), spine=(0, 0, 9 * side), chest=(0, 0, 7 * side),
                  head=(4, 0, -14 * side), knees=[9], face=face(1, 1, 0, 0.6, 0.4), **{arm: out})
             for side, down in ((1, 2), (-1, 9), (1, 18))]
    floor = lower(p, 35, spine=(44, 0, 0), chest=(34, 0, 0), neck=(10, 0, 0), head=(10, 0, 0), knees=[12])
    peeps = lower(p, 22, spine=(14, 0, 0), head=(-22, 0, 8), knees=[12], face=face(-0.08, 1.5, 0, 0.9, 1.6))
    return back_to(p, (0.1, sinks[0]), (0.2, sinks[1]), (0.3, sinks[2]), (0.38, floor), (0.62, floor), (0.72, peeps),
                   (0.9, peeps))


def stops(p, arm):
    """The hand of somebody who has stopped whole buses."""
    halt = look(p, -4, 0, 0, chest=(-6, 0, 0), face=face(-0.05, -0.9, -14, -2.0, 1.0), **{arm: HALT})
    leans = pose(halt, spine=p["spine"] + (8, 0, 0), face=face(0.35, -0.6, -10, -1.6))
    return back_to(p, (0.07, look(p, 5, 0, 0)), (0.13, halt), (0.5, halt), (0.62, leans), (0.86, leans))


def weeps(p, arm):
    """Nobody is to see it. Then nothing was."""
    dabs = [look(p, 14, 32 + way, -6, face=face(1, 1, 20, -2.4, 0.3), **{arm: AT_EYE}) for way in (0, 5)]
    proud = look(p, -16, -14, 0, chest=(-8, 0, 0), face=face(1, 0.9, 0, -1.2))
    return back_to(p, *((0.12 + 0.09 * i, dabs[i % 2]) for i in range(5)), (0.62, proud), (0.88, proud))


def models(p, arm):
    """An elbow that wants to be seen, from both sides."""
    ways = [look(p, -10, 24 * side, 9 * side, chest=(-6, 16 * side, 6 * side), hips=p["hips"] + (3.4 * side, 0, 0),
                 face=face(0.45, 0.9, 0, 0.3, 0.2), **{arm: BEHIND_HEAD}) for side in (1, -1)]
    return back_to(p, (0.14, ways[0]), (0.42, ways[0]), (0.54, ways[1]), (0.84, ways[1]))


def looks_up(p, arm):
    """What went up comes down, and always on the same head."""
    up = look(p, -42, 0, 0, chest=(-8, 0, 0), face=face(-0.06, 1.5, 4, 0, 1.2), **{arm: SHADES})
    hit = lower(p, 5, head=(22, 0, 0), neck=(8, 0, 0), chest=(8, 0, 0), face=face(1, -1, 0, -2.4, 0.6), knees=[4])
    blank = look(p, 0, 0, 0, face=face(0.4, 0.2, 0, -1.6))
    return back_to(p, (0.12, up), (0.4, up), (0.44, hit), (0.54, hit), (0.64, blank), (0.9, blank))


def obeys(p, arm):
    """Somebody else was told to sit."""
    sits = lower(p, 26, spine=(10, 0, 0), head=(-26, 0, 0), knees=[10], face=face(-0.05, 1.3, 4, 1.0, 1.4),
                 **{arm: PAW})
    begs = [look(sits, -4, 0, tilt) for tilt in (12, -12)]
    notices = look(sits, 10, -24, 0, face=face(0.1, 1.5, 0, -1.4, 0.4))
    proud = look(p, -14, 12, 0, chest=(-8, 0, 0), face=face(0.9, 0.9, 0, -1.0))
    return back_to(p, (0.08, sits), (0.2, begs[0]), (0.3, begs[1]), (0.4, begs[0]), (0.48, notices), (0.62, notices),
                   (0.74, proud), (0.92, proud))


def shows_size(p, arm):
    """From the ground up to there."""
    low = look(p, 16, 10, 4, face=face(0.2, 0.6, 0, 0.3), **{arm: FAR_DOWN})
    high = look(p, -18, 10, 8, hips=p["hips"] + (0, 0.8, 0), face=face(0, 1.4, 0, 0.9, 1.8), **{arm: FAR_UP})
    return back_to(p, (0.16, low), (0.26, low), (0.46, high), (0.82, high))


def hops(p, arm):
    """Three times, each higher than the last."""
    stands = pose(p | feet((4.2, 0, 12), (4.2, 0, 12)), face=face(0.1, 1.2, 0, 0.9, 1.8))
    crouches = lower(stands, 6, spine=(12, 0, 0), knees=[5])
    moves = back_to(p, (0.08, crouches), (0.16, stands), (0.34, crouches), (0.42, stands), (0.6, crouches),
                    (0.68, stands), (0.88, lower(stands, 3)))

    def movement(part):
        height = sum(high * bump((part - at) / 0.18) for at, high in ((0.13, 5), (0.39, 9), (0.65, 14)))
        return in_air(moves(part), height) if height > 0.05 else moves(part)

    return movement


GAGS = {"hushes": (hushes, 240), "falls": (falls, 200), "stops": (stops, 170), "weeps": (weeps, 230),
        "models": (models, 220), "looks_up": (looks_up, 230), "shows_size": (shows_size, 170), "hops": (hops, 150),
        "obeys": (obeys, 300)}
