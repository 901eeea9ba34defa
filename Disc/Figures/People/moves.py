"""How people of the city move: as the girls do, each in a manner of their own."""
import math

from Girls.gaits import WALKING, settled, walking
from Girls.moves import FACES, FISTS, OPEN, SIT, SO_BIG, turning
from Girls.skating import pushing
from People.gags import GAGS
from People.waits import waiting
from poses import STAND, bump, ease, face, feet, hang, letting_hang, mixed_arms, pose, reach, turned
from transitions import attends, back_to, held, telling, through, towards
from transitions import look as turn_head
from words import words_of

WALK = dict(narrow=3.2, lift=4.2, kick=20, sway=2.2, lean=2, swing=38, elbow=15, bend=0.35, turn=14, roll=2.6, tilt=1.6,
            ahead=-0.05, out=13, flare=2, trails=12, onward=1.2, supple=1.8, start=0.5) | WALKING | {"reach": 11.5}
JOG = dict(ground=0.38, reach=10.5, narrow=2.8, heel=4, toe=40, lift=8, kick=44, lean=12, swing=36, elbow=74, sway=1.2,
           turn=9, roll=1.6, out=24, inwards=10, flare=6, trails=12, onward=2, wind=8, supple=2.2, start=0.5)

# Beside hats and hair.
HELLO = [reach((22 + x, 78 - abs(x) / 3, 9), (1, -0.6, -0.3), (0.2 + x / 9, 1, 0), (-1, 0, 0)) for x in (-3, 3)]
CLAP = [reach((x, 55, 17), (1, -0.8, -0.2), (-0.2, 0.7, 0.7), (0, 0.6, -0.7)) for x in (1.2, 6.5)]
ON_KNEES = reach((5, 50.2, 15.5), (1, -0.2, -0.6), (0, -0.2, 1), (-1, 0, 0.1), on="hips")


def stooping(p, down):
    """The head stays up."""
    shares = {"spine": 0.4, "chest": 0.6, "neck": -0.3, "head": -0.5}
    return p | {part: p[part] + (share * down, 0, 0) for part, share in shares.items()}


def on_stick(ahead=0.0, lift=0.0):
    """The right hand, on a stick that stands beside her or goes with her left foot."""
    return reach((14.7, 38.9 + lift, 8 + ahead), (1, -0.3, -0.8), (0, 0, 1), (0, 1, 0), on="ground")


def with_stick(movement):
    def result(part):
        p = movement(part)
        return p | {"arm_r": on_stick(*p["foot_l"][[1, 4]])}

    return result


def standing(stance, stoop=0.0, stick=False, **_):
    """How somebody of that manner stands, before he stoops and after it."""
    upright = pose(STAND | feet((4.2, -0.4, 12), (4.6, 0.8, 12)), **stance)
    return upright, stooping(upright, stoop) | ({"arm_r": on_stick()} if stick else {})


def on_other_leg(p):
    """Her weight, or his, is where it wasn't."""
    side = -1 if p["hips"][0] > 0 else 1
    swapped = {part: p[part] * (1, -1, -1) for part in ("pelvis", "spine", "chest", "head")}
    feet_ = {"foot_l": p["foot_r"] * (-1, 1, -1, 1, 1), "foot_r": p["foot_l"] * (-1, 1, -1, 1, 1)}
    return p | swapped | feet_ | {
        "hips": p["hips"] * (-1, 1, 1) + (1.6 * side, 0, 0), "pelvis": swapped["pelvis"] + (0, 0, 2.4 * side),
        "spine": swapped["spine"] - (0, 0, 2.4 * side),
    }


def one_step(a, b, goes, speed, waits=0.0):
    """Sets out or comes to a stand: one foot steps, the other one stays where it is, and the body gains or loses its
    speed between them. `speed`: in a frame; `waits`: for that part of the time only the weight moves. Tells the frames,
    too."""
    stays = "foot_r" if goes == "foot_l" else "foot_l"
    far, starts = a[stays][:2] - b[stays][:2], "motion" in b

    def movement(part):
        p, way = towards(a, b, part), max(part - waits, 0) / (1 - waits)
        gone = far * (ease(way), way * way if starts else 2 * way - way * way)
        on = ease((way - 0.06) / 0.84)
        foot = a[goes] + (b[goes] - a[goes]) * on + (0, 0, 0, 14 * bump(way / 0.6), 3 * bump(on))
        foot[:2] = a[goes][:2] + (b[goes][:2] + far - a[goes][:2]) * on - gone
        other = a[stays] + (b[stays] - a[stays]) * ease(way)
        other[:2] = a[stays][:2] - gone
        return p | {goes: foot, stays: other, "motion": (*gone, 0)}

    return movement, round(2 * far[1] / speed / (1 - waits))


def carrying(movement, arm):
    def result(part):
        p = movement(part)
        return p | {arm: letting_hang(p[arm])}

    return result


def speaking(movement):
    """The voice moves the mouth, so lips are nearly shut else."""

    def result(part):
        p = movement(part)
        shut = p["face"] * (1, 1, 1, 1, 1, 0.3)
        return p | {"face": shut + face(0, 0.5 * bump(part), 0, 0.1)}

    return result


def strumming(strokes, chords):
    """Plays whatever he says: four strokes to a bar, the first one hard, and with each bar another chord."""

    def plays(movement, frames):
        bars = round(frames / 80)

        def result(part):
            bar, way = divmod(part * bars, 1)
            stroke, down = divmod(4 * way, 1)
            hard = (1, 0.5, 0.8, 0.6)[int(stroke)]
            chord = [chords[int(bar + i) % bars % len(chords)] for i in (0, 1)]
            return movement(part) | {"arm_r": mixed_arms(*strokes, hard * bump(down)),
                                     "arm_l": mixed_arms(*chord, ease((way - 0.88) / 0.12))}

        return result

    return plays


# ---- On a skateboard: his left side goes ahead, and he looks there

RIDER_STANCE, ON_BOARD = 9.5, 4.6
RIDES = turned(
    pose(
        STAND | feet(*[(RIDER_STANCE, 0, 0, 0, ON_BOARD)] * 2),
        hips=(0, ON_BOARD - 8, -1), pelvis=(4, 20, 0), spine=(8, 16, 0), chest=(6, 14, 0),
        neck=(-6, 14, 0), head=(-8, 16, 0), face=face(0.05, 0.6, 0, 0.7, 0.5),
    ), -90,
)


def riding(part):
    """Rocks over the stones, with his arms out."""
    wave, late = (math.sin(2 * math.pi * part - shift) for shift in (0, 0.9))
    return RIDES | {
        "hips": RIDES["hips"] + (0, -1.6 * (1 + wave) + 0.3 * math.sin(12 * math.pi * part), 0),
        "spine": RIDES["spine"] + (3 * wave, 0, 4 * late),
        "arm_l": hang(10 + 10 * late, 58 + 12 * wave, 26, 8), "arm_r": hang(4 - 8 * late, 62 - 12 * wave, 30, 8),
    }


def on_wheels(look, high=3.2, speed=105):
    """Skates as the girls do. `high`: the wheels; `speed`: on the whole way of it."""

    def movement(part):
        p = pushing(part)
        lifted = {name: p[name] + (0, 0, 0, 0, high) for name in ("foot_l", "foot_r")}
        return p | lifted | {"hips": p["hips"] + (0, high, 0), "face": look, "motion": (0, speed * part, 0)}

    return movement


# ---- On a sofa: lying on the back, along the z axis

LYING = pose(
    STAND | feet((4.0, 47, 10, -74, 3.5), (5.5, 43, 16, -70, 4.5)), hips=(0, -37, -4), pelvis=(-84, 0, 0),
    spine=(9, 0, 0), chest=(8, 0, 0), neck=(16, 0, 0), head=(10, 20, 0),
    arm_l=reach((3.5, 53, 9.5), (1, -0.3, 0.2), (-1, 0.1, 0), (0, 1, 0)), arm_r=hang(4, 24, 24, 10),
    face=face(1, 0.3, 2, 0.25, 0.3),
)


def mixed(a, b, way):
    return {name: mixed_arms(a[name], b[name], way) if callable(a[name]) else a[name] + (b[name] - a[name]) * way
            for name in a}


def asleep(*changes, breaths=1):
    """Breathes deeply; changes are those of the pose on the way, each with the part of the time at which it is
    reached."""
    stations = [(0, LYING), *((at, pose(LYING, **parts)) for at, parts in changes), (1, LYING)]

    def movement(part):
        for (start, a), (end, b) in zip(stations, stations[1:]):
            if part <= end:
                break
        p = mixed(a, b, ease((part - start) / (end - start)))
        wave = math.sin(2 * math.pi * breaths * part)
        return p | {"chest": p["chest"] - (3.2 * wave, 0, 0), "face": p["face"] + face(0, 0, 0, 0, 0.8 * max(wave, 0))}

    return movement


def in_sleep():
    """Two calm ones, and two of somebody who is disturbed."""
    wipes = reach((4, 80, 13), (1, -0.3, 0.2), (-0.8, 0.5, 0), (0, 0.4, -0.9), on="head")
    waves = reach((12, 78, 14), (1, -0.4, 0), (0.1, 1, 0.2), (-1, 0, 0))
    return {
        "seg_velmora_sleepbreathe1": (asleep(), 170, True),
        "seg_velmora_sleepidle1": (asleep((0.4, dict(head=(4, -26, 0), arm_l=wipes)), (0.6, dict(head=(4, -26, 0))),
                                          breaths=2), 300, False),
        "seg_velmora_sleepdisturb1": (
            asleep((0.25, dict(head=(14, 30, 4), chest=(16, 0, 6), arm_r=waves, face=face(0.7, 1.2, 8, -0.4, 1.2))),
                   (0.6, dict(head=(10, -30, 0), arm_r=waves))), 190, False,
        ),
        "seg_velmora_sleepdisturb2": (
            asleep((0.3, dict(spine=(16, 0, 0), head=(18, -30, 0), arm_l=waves, face=face(0.6, 1.0, -6, -0.3, 0.9))),
                   (0.7, dict(spine=(12, 0, 0), head=(10, 26, 0)))), 210, False,
        ),
    }


def changed(p, at=0, look=(), **parts):
    """The pose with what a gesture tells."""
    return turn_head(p, *look, **parts)


def resting(who, idle, arm, hanging, gesture, hello, pace, waits):
    """What they do while they stand. Who is to turn to a girl first ends it, so it is short. `arm`: is free; `hanging`:
    arms that hold nothing."""

    def greets():
        """After a turn or a walk they play this once, so it is what a girl sees who comes near: a dip, and a wave."""
        dips = changed(idle, look=(7, 0, 3), hips=idle["hips"] - (0, 1.8, 0), face=face(0, 1.2, 2, 0.6, 0.4))
        waves = [changed(idle, look=(-6, 0, 6 + way), hips=idle["hips"] + (0, 0.5, 0), face=face(0.1, 1.1, 0, 0.8, 1.2),
                         **{arm: hand}) for way, hand in zip((3, -2), hello)]
        return through((0, idle), (0.24, idle), (0.3, dips), (0.38, waves[0]), (0.44, waves[1]), (0.5, waves[0]),
                       (0.56, waves[1]), (0.7, idle), (1, idle), breaths=2)

    rests = [(change["at"], changed(idle, **change)) for change in gesture]
    other = on_other_leg(idle)
    looks = [turn_head(other, *way) for way in ((2, 30, 4), (4, -26, -5))]
    breath = 66 + 3 * (pace % 9)  # not all in one beat
    over = -math.copysign(1.1, idle["hips"][0])  # to the leg that had less weight
    return {
        "seg_breathe": (attends(idle, 1.2, hanging), 2 * breath, True),
        "seg_greets": (greets(), 186, True),
        "seg_rest1": (attends(idle, over, hanging, False), breath, True),  # some turns of it come one after the other
        "seg_rest1_idle": (back_to(idle, *rests), 120, True),
        "seg_breathe1torest2": (through((0, idle), (1, other)), 56, False),
        "seg_rest1_to_rest2": (through((0, idle), (1, other)), 56, False),
        "seg_rest2": (attends(other, -over, hanging, False), breath + 5, True),
        "seg_rest2_idle": (back_to(other, (0.3, looks[0]), (0.7, looks[1])), 120, True),
        **(waiting(who, arm, idle, other) if waits else {}),
        "seg_rest2_to_rest1": (through((0, other), (1, idle)), 56, False),
        "seg_rest2_to_breathe1": (through((0, other), (1, idle)), 32, False),
    }


def going(idle, own, stoop, stick, pace, gait):
    """How they turn, walk and run, with `own` face and arms; and how they sit."""

    def mannered(movement):
        return lambda part: stooping(movement(part), stoop) | own

    height = lambda part: -2.2 - 1.7 * math.cos(4 * math.pi * (part - 0.16))
    walks = mannered(walking(**gait, height=settled(**gait, weight=0.16)))
    walks = with_stick(walks) if stick else walks
    speed = 2 * gait["reach"] / gait["ground"] / pace
    return {
        "seg_walk_start": (*one_step(idle, walks(0), "foot_r", speed, 0.55), False),
        "seg_walk": (walks, pace, True),
        "seg_walk_end": (*one_step(walks(0), idle, "foot_l", speed), False),
        "seg_jog": (mannered(walking(**JOG, height=height)), int(pace * 0.68), True),
        "seg_turnleft": (turning(90, 2, idle), 38, False),
        "seg_turnright": (turning(-90, 2, idle), 38, False),
        "seg_turn180left": (turning(180, 3, idle), 56, False),
        "seg_turn180right": (turning(-180, 3, idle), 56, False),
        "seg_sit_idle": (mannered(held(pose(SIT, arm_l=ON_KNEES, arm_r=ON_KNEES), 0.7, 0.42)), 170, True),
    }


def talking(who, idle, arm, hanging, talks, raised, gags, asks, cheers, sighs, plays):
    """How they speak, with the arms that are free. Who plays stops only to ask something."""
    free = hanging or [arm]

    def higher(movement):
        up = {"hips": (0, raised, 0), "foot_l": (0, 0, 0, 0, raised), "foot_r": (0, 0, 0, 0, raised)}

        def result(part):
            p = movement(part)
            return p | {name: p[name] + by for name, by in up.items()}

        return result

    def says(*changes, **hands):
        """With these arms, or those that changes tell."""
        return higher(speaking(telling(idle, *(changed(idle, **hands | change) for change in changes))))

    asks, cheers, sighs = (told or dict.fromkeys(free, usual)
                           for told, usual in ((asks, OPEN), (cheers, FISTS), (sighs, hang(8, 10, 10))))
    both_hands = (dict(arm_l=SO_BIG, arm_r=SO_BIG, look=(-3, -4, 6)),) if len(free) == 2 else ()
    more = words_of(who, idle, ["arm_r", "arm_l"] if len(free) == 2 else [arm])
    bent, high = {"hips": idle["hips"] - (0, 2.6, 0)}, {"hips": idle["hips"] + (0, 0.6, 0)}
    spoken = {
        "seg_talk1": (says(*talks, *both_hands), 200 + 40 * len(both_hands), True),
        "seg_talk2": (says(dict(look=(7, 4, 9), **asks), talks[-1], dict(look=(-3, -8, -6), **sighs)), 230, True),
        "seg_asks1": (says(dict(look=(5, 6, 12), face=face(-0.05, 1.4, 4, 0.1)), dict(look=(-3, -4, -9)), **asks),
                     190, True),
        "seg_cheers1": (says(*(dict(look=((5, 0, 7), (-4, 0, -7))[i % 2], face=face(0.6 * (i % 2), 1.0, 0, 0.7))
                              | (high if i % 2 else bent) for i in range(5)), **cheers), 150, True),
        "seg_sighs1": (says(dict(look=(16, 8, 4), hips=idle["hips"] - (0, 1.2, 0), face=face(0.25, 0.7, 20, -2.2)),
                           dict(look=(12, -12, -4), face=face(0.2, 0.7, 22, -2.0)), **sighs), 220, True),
        **{f"seg_{name}": (says(*words), 200 + 10 * i, True) for i, (name, words) in enumerate(more.items())},
        **{f"seg_{name}": (higher(speaking(GAGS[name][0](idle, arm))), GAGS[name][1], True) for name in gags},
    }
    return {name: (plays(movement, frames) if plays and "asks" not in name else movement, frames, loops)
            for name, (movement, frames, loops) in spoken.items()}


def movements(who, stance, gesture, talks, arms=(), stoop=0.0, pace=60, others=None, stick=False, gags=(),
              raised=0.0, waits=True, hello=HELLO, asks=None, cheers=None, sighs=None, plays=None,
              bag=None, **gait):
    """`stance` changes the upright pose; `gesture` and `talks` change it for a while; `arms` don't swing, since they
    hold something, and a stick goes along; who `waits` passes the time as others do, too; `hello` is where the other
    hand goes to and fro in greeting; `others` are added, `gags` by their names; who is `raised` stands so high above
    the ground in talks, where nobody sees it: else the text would cover a child's face. Who `asks`, `cheers` or `sighs`
    does so with these arms; who `plays` something goes on with it while he talks; a `bag` hangs from that arm. The gait
    is told as in gaits.gait."""
    upright, idle = standing(stance, stoop, stick)
    arm = next(name for change in talks for name in sorted(change, reverse=True) if name.startswith("arm"))  # is free
    hanging = [name for name in ("arm_l", "arm_r") if name not in arms]
    own = {part: upright[part] for part in ("face", *arms)}
    faces = {f"seg_static_{name}": (lambda part, look=look: pose(face=look), 0, False) for name, look in FACES.items()}
    claps = [changed(idle, arm_l=hand, arm_r=hand, look=(2, 0, 5 * side)) for side in (1, -1) for hand in CLAP * 2]
    claps = back_to(idle, *((0.1 + 0.1 * i, clap) for i, clap in enumerate(claps))), 150, True
    made = (
        resting(who, idle, arm, hanging, gesture, hello, pace, waits)
        | going(idle, own, stoop, stick, pace, WALK | gait)
        | talking(who, idle, arm, hanging, talks, raised, gags, asks, cheers, sighs, plays) | faces
        | ({} if arms else {"seg_claps": claps}) | (others or {})
    )
    return {name: (carrying(movement, bag), *more) for name, (movement, *more) in made.items()} if bag else made
