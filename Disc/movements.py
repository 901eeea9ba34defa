"""The joints of the girls and how they move.

A pose tells for some joints how they are turned, and for fewer how far they are moved from their place. A movement is a
function that tells the pose for a part of its time, from 0 to 1.
"""
import math

from modelling import clamp, turn

# Each joint with its parent and its place in a figure that is 100 units high.
HEAD = (0, 80.5, 0)
JOINTS = {
    "motion": (None, (0, 0, 0)),
    "j_root": ("motion", (0, 44, 0)),
    "j_spine": ("j_root", (0, 50, 0)),
    "j_chest": ("j_spine", (0, 58, 0)),
    "j_neck": ("j_chest", (0, 67.5, 0)),
    "j_head": ("j_neck", (0, 71.5, 0)),
    "j_hair": ("j_head", (0, 86, -9)),
    "j_head_mouth_cheeks": ("j_head", (0, 74, 11)),
    "j_head_mouth_jaw": ("j_head", (0, 76, 2)),
    "j_head_mouth_lower": ("j_head_mouth_jaw", (0, 73, 11)),
}
for side, x in (("l", 1), ("r", -1)):
    JOINTS |= {
        f"j_head_eyelid_{side}": ("j_head", HEAD),
        f"j_head_eyebrow_{side}": ("j_head", (4.6 * x, 85, 10.4)),
        f"j_arm_{side}": ("j_chest", (8 * x, 63, 0)),
        f"j_elbow_{side}": (f"j_arm_{side}", (14.5 * x, 54, 0)),
        f"j_hand_{side}": (f"j_elbow_{side}", (20.5 * x, 46, 0)),
        f"j_leg_{side}": ("j_root", (4.5 * x, 42, 0)),
        f"j_knee_{side}": (f"j_leg_{side}", (4.5 * x, 22.5, 0)),
        f"j_ankle_{side}": (f"j_knee_{side}", (4.5 * x, 3.5, 0)),
    }
SIDES = (("l", 1), ("r", -1))


class Pose:
    def __init__(self, turns=None, moves=None):
        self.turns, self.moves = turns or {}, moves or {}

    def __or__(self, other):
        """The other one's joints count."""
        return Pose(self.turns | other.turns, self.moves | other.moves)


def blend(a, b, part):
    """Between two poses, slowly at both ends."""
    part = clamp(part)
    part = part * part * (3 - 2 * part)
    turns, moves = {}, {}
    for joint in a.turns | b.turns:
        p, q = a.turns.get(joint, (0, 0, 0, 1)), b.turns.get(joint, (0, 0, 0, 1))
        sign = 1 if sum(i * j for i, j in zip(p, q)) >= 0 else -1
        mixed = [i * (1 - part) + j * sign * part for i, j in zip(p, q)]
        length = math.sqrt(sum(i * i for i in mixed))
        turns[joint] = tuple(i / length for i in mixed)
    for joint in a.moves | b.moves:
        p, q = a.moves.get(joint, (0, 0, 0)), b.moves.get(joint, (0, 0, 0))
        moves[joint] = tuple(i * (1 - part) + j * part for i, j in zip(p, q))
    return Pose(turns, moves)


def through(*stations):
    """Goes from pose to pose: each with the part of the time at which it is reached."""
    def movement(part):
        for (start, a), (end, b) in zip(stations, stations[1:]):
            if part <= end:
                return blend(a, b, (part - start) / (end - start))
        return stations[-1][1]
    return movement


# ---- Legs


def leg(side, hip, foot, pitch):
    """Turns hip and knee so that the ankle comes to a place before (z) and below (y) the hip."""
    thigh, shin = 19.5, 19
    y, z = foot[0] - hip, foot[1]
    length = min(math.hypot(y, z), thigh + shin - 0.05)
    lean = math.degrees(math.atan2(z, -y))
    at_hip = math.degrees(math.acos((thigh**2 + length**2 - shin**2) / (2 * thigh * length)))
    at_knee = 180 - math.degrees(math.acos((thigh**2 + shin**2 - length**2) / (2 * thigh * shin)))
    up = -(lean + at_hip)
    return {f"j_leg_{side}": turn(up), f"j_knee_{side}": turn(at_knee), f"j_ankle_{side}": turn(pitch - up - at_knee)}


def stride(part, reach, ground, lift):
    """Height, place and pitch of an ankle: on the ground it goes back with it, then it swings forward."""
    part %= 1
    if part < ground:
        way = part / ground
        heel = max(way - 0.6, 0) / 0.4  # lifts before the toes do
        return (3.5 + 3.5 * heel**2, reach * (1 - 2 * way)), 30 * heel**2 - 12 * max(1 - way * 6, 0)
    way = (part - ground) / (1 - ground)
    smooth = way * way * (3 - 2 * way)
    return ((3.5 + 3.5 * (1 - way) ** 2 + lift * math.sin(math.pi * way), reach * (2 * smooth - 1)),
            30 * (1 - way) ** 2 - 12 * way**2 + 25 * math.sin(math.pi * way))


def gait(part, reach, ground, lift, bounce, low, lean, swing, elbow):
    wave, beat = math.sin(2 * math.pi * part), math.cos(4 * math.pi * part)
    sway = math.cos(2 * math.pi * part)
    turns = {}
    for side, shift in (("l", 0), ("r", 0.5)):
        foot, pitch = stride(part + shift, reach, ground, lift)
        turns |= leg(side, 42 - low - bounce * beat, foot, pitch)
    turns |= {"j_spine": turn(lean, -5 * sway), "j_chest": turn(lean / 2, -5 * sway, 2 * wave),
              "j_neck": turn(-lean, 6 * sway), "j_head": turn(-lean / 2, 4 * sway, -2 * wave),
              "j_hair": turn(6 * beat - lean)}
    for side, x in SIDES:
        forward = -x * sway
        turns[f"j_arm_{side}"] = turn(-swing * forward, 0, -14 * x)
        turns[f"j_elbow_{side}"] = turn(-elbow - 0.3 * swing * (forward + 1))
    return Pose(turns, {"j_root": (0, -low - bounce * beat, 0)})


def going(way, **more):
    """One cycle of a gait that covers a way."""
    def movement(part):
        return gait(part, **more) | Pose(moves={"motion": (0, 0, way * part)})
    return movement


WALK = going(2 * 16 / 0.6, reach=16, ground=0.6, lift=5, bounce=0.9, low=2.6, lean=2, swing=24, elbow=12)
JOG = going(2 * 16 / 0.38, reach=16, ground=0.38, lift=9, bounce=-2.2, low=2.4, lean=7, swing=38, elbow=75)
SNEAK = going(2 * 11 / 0.62, reach=11, ground=0.62, lift=9, bounce=0.5, low=8, lean=16, swing=8, elbow=70)


# ---- Standing


def stand(low=0.5, spread=0.0, root_x=0.0):
    """Both feet on the ground, the hip so much lower and beside its place."""
    turns = {}
    for side, x in SIDES:
        lean = math.degrees(math.atan2(root_x - spread * x, 38))
        bent = leg(side, 42 - low, (3.5, 0), 0)
        turns |= bent | {f"j_leg_{side}": turn(math.degrees(2 * math.asin(bent[f"j_leg_{side}"][0])), 0, -lean),
                         f"j_ankle_{side}": bent[f"j_ankle_{side}"]}
    return Pose(turns, {"j_root": (root_x, -low, 0)})


def arms(left, right):
    """Each: how far it is turned forward, how far out, and how much the elbow is bent forward and inwards."""
    turns = {}
    for (side, x), (forward, out, bend, inwards) in zip(SIDES, (left, right)):
        turns[f"j_arm_{side}"] = turn(-forward, 0, out * x)
        turns[f"j_elbow_{side}"] = turn(-bend, 0, -inwards * x)
    return Pose(turns)


def look(down=0.0, aside=0.0, tilt=0.0):
    return Pose({"j_neck": turn(down / 2, aside / 2), "j_head": turn(down / 2, aside / 2, tilt)})


HANGING = (2, -12, 12, 0)
ON_HIP = (-8, 14, 20, 78)


def breathing(pose, blinks=True):
    """Any pose, and the chest goes up and down in it."""
    def movement(part):
        wave, slow = math.sin(2 * math.pi * part), math.sin(2 * math.pi * part + 0.8)
        alive = Pose({"j_spine": turn(0.8 * wave), "j_chest": turn(-2 * wave), "j_hair": turn(1.5 * slow)})
        if "j_head" not in pose.turns:
            alive |= Pose({"j_neck": turn(1.2 * wave, 3 * slow), "j_head": turn(0.8 * slow, 4 * slow, 1.5 * slow)})
        shut = blinks and 0.7 < part < 0.76
        return pose | alive | (FACES["blink"] if shut else Pose())
    return movement


# ---- Faces


def face(lids=0.0, brows=(0.0, 0.0), slant=0.0, corners=0.0, jaw=0.0):
    """Lids go down and brows up; slanted brows rise towards the middle; the corners of the mouth rise, the jaw opens."""
    turns, moves = {}, {"j_head_mouth_cheeks": (0, corners, 0), "j_head_mouth_lower": (0, -jaw, -0.25 * jaw)}
    for (side, x), brow in zip(SIDES, brows):
        turns |= {f"j_head_eyelid_{side}": turn(lids), f"j_head_eyebrow_{side}": turn(0, 0, -slant * x)}
        moves[f"j_head_eyebrow_{side}"] = (0, brow, -0.3 * abs(brow))
    return Pose(turns, moves)


FACES = {
    "blink": Pose({"j_head_eyelid_l": turn(27), "j_head_eyelid_r": turn(27)}),
    "emotion_sad": face(2, (0.2, 0.2), 22, -1.1),
    "emotion_happy": face(4, (0.7, 0.7), 0, 0.9, 0.9),
    "emotion_surprised": face(0, (1.7, 1.7), 0, -0.1, 2.4),
    "emotion_fear": face(0, (0.8, 0.8), 20, -0.7, 1.3),
    "emotion_disgust": face(9, (-0.7, 0.2), -8, -0.8, 0.3),
    "emotion_anger": face(6, (-1, -1), -18, -0.8),
    "emotion_questioning": face(3, (1.7, -0.3), 0, -0.2),
    "emotion_embarassed": face(10, (0.5, 0.5), 14, 0.7),
    "phenome_m": face(),
    "phenome_u": face(corners=-0.3, jaw=1.4),
    "phenome_o": face(corners=-0.5, jaw=2.7),
    "phenome_a": face(corners=0.2, jaw=4),
    "phenome_e": face(corners=0.7, jaw=2),
    "phenome_f": face(corners=0.3, jaw=0.8),
}

# ---- Gestures

IDLE = stand() | arms(HANGING, HANGING)
REST = stand(0.7, root_x=2) | arms(ON_HIP, HANGING) | look(0, 0, -4)
SIT = Pose({f"j_{part}_{side}": turn(angle) for side, _ in SIDES for part, angle in (("leg", -84), ("knee", 82))},
           {"j_root": (0, -17, 0)}) | arms((34, -16, 38, 8), (34, -16, 38, 8))
SKATE = stand(4, 1.5) | arms((12, 8, 30, 0), (12, 8, 30, 0)) | Pose({"j_spine": turn(9)})
BRAKING = SKATE | stand(7, 4) | arms((20, 44, 10, 0), (20, 44, 10, 0)) | Pose({"j_spine": turn(-4)})


def turning(angle, steps):
    """On the spot, with small steps; the whole girl turns by the angle, to her left above 0."""
    def movement(part):
        way = part * part * (3 - 2 * part)
        turns = {}
        for side, shift in (("l", 0), ("r", 0.5)):
            lift = 3.5 * max(math.sin(2 * math.pi * (part * steps + shift)), 0)
            turns |= leg(side, 40.8, (3.5 + lift, 0), lift * 3)
        ahead = math.sin(math.pi * part) * math.copysign(14, angle)
        return (IDLE | Pose(turns, {"j_root": (0, -1.2, 0)}) |
                Pose({"motion": turn(0, angle * way), "j_chest": turn(0, ahead / 2)}) | look(0, ahead))
    return movement


def gesture(pose, *stations):
    """From a pose and back to it. Each station: the part of the time, and what is different then."""
    return through((0, pose), *((part, pose | other) for part, other in stations), (1, pose))


def talk(first, second):
    """One hand, then the other one underlines what is said."""
    return gesture(IDLE, (0.18, arms(first, HANGING) | look(4, 6, 3)), (0.4, arms(first, HANGING) | look(-3, 2)),
                   (0.6, arms((20, -6, 50, 10), second) | look(5, -6, -3)), (0.8, arms(HANGING, second) | look(-2)))


def skating(push, low):
    """Glides, and pushes off to the left and to the right."""
    def movement(part):
        wave = math.sin(2 * math.pi * part)
        turns = {}
        for side, x in SIDES:
            out = max(wave * x, 0)
            turns |= leg(side, 42 - low, (3.5 + 4 * out * push, -7 * out * push), 10 * out * push)
            bent = turns[f"j_leg_{side}"]
            turns[f"j_leg_{side}"] = turn(math.degrees(2 * math.asin(bent[0])), 0, 16 * out * push * x)
        turns["j_spine"] = turn(8 + 8 * push, 6 * wave * push)
        swing = 30 * wave * push
        return (SKATE | look(-6) | arms((12 + swing, 6, 34, 0), (12 - swing, 6, 34, 0)) |
                Pose(turns, {"j_root": (2 * wave * push, -low, 0)}))
    return movement


FALLING = stand(9, 3) | arms((60, 60, 20, 0), (40, 80, 30, 0)) | Pose({"j_spine": turn(-14)}) | FACES["emotion_surprised"]
ARMS_UP = arms((0, 128, 10, -12), (0, 128, 10, -12))

# What a girl shows on the catwalk, by the button.
SHOWS = {
    "x": stand(0.8, root_x=2.5) | arms(ON_HIP, ON_HIP) | look(-3, 18, -5),
    "sqr": stand(1, 2, -2) | arms((10, 52, 0, 0), ON_HIP) | look(-2, 24),
    "tri": stand(0.6, root_x=-2) | arms((70, 6, 95, 22), (-10, 6, 10, 0)) | look(2, -10, 8) | FACES["emotion_happy"],
    "crc": stand(0.5, 4) | ARMS_UP | look(-8) | FACES["emotion_happy"],
}
# The names tell which buttons were pressed. Some have a number.
SHOW_NAMES = """basic_x_01 basic_x_x_01 basic_x_x_x_01 basic_sqr_01 basic_sqr_sqr_01 basic_sqr_sqr_sqr_01 basic_tri_01
    basic_tri_tri_01 basic_tri_tri_tri_01 basic_crc_01 basic_crc_crc_05 basic_crc_crc_crc_01 mid_x_tri mid_x_sqr mid_x_crc
    mid_tri_x mid_tri_sqr mid_tri_crc mid_sqr_x_01 mid_sqr_tri_01 mid_sqr_crc_01 mid_crc_x_01 mid_crc_tri_01 mid_crc_sqr_01
    adv_x_x_tri_01 adv_x_x_sqr_01 adv_x_x_crc_01 adv_tri_tri_x_01 adv_tri_tri_sqr_01 adv_tri_tri_crc_01 adv_sqr_sqr_x_01
    adv_sqr_sqr_tri_01 adv_sqr_sqr_crc_01 adv_crc_crc_x_01 adv_crc_crc_tri_01 adv_crc_crc_sqr""".split()


def show(name):
    """Each button's pose in turn; a second time it goes deeper."""
    buttons = [part for part in name.split("_") if part in SHOWS]
    stations = [(0, IDLE)]
    for number, button in enumerate(buttons, 1):
        again = number > 1 and buttons[number - 2] == button
        pose = SHOWS[button] | (Pose({"j_spine": turn(0, 14 * (-1) ** number), "j_chest": turn(-6)}) if again else Pose())
        stations += [((number - 0.55) / (len(buttons) + 0.5), pose), (number / (len(buttons) + 0.5), pose)]
    return through(*stations, (1, IDLE))


# ---- All of them: the movement, its frames (60 a second), and how many lie between two keys

MOVEMENTS = {
    "seg_breathe1": (breathing(IDLE), 150, 5),
    "seg_walk1": (WALK, 54, 3),
    "seg_jog1": (JOG, 36, 2),
}
WAVE, WAVE_BACK = arms((0, 118, 6, -10), HANGING), arms((0, 118, 6, 40), HANGING)
MORE_MOVEMENTS = {
    "seg_breathe2": (gesture(IDLE, (0.2, look(-2, 30)), (0.4, look(-2, 30)), (0.6, look(0, -28)), (0.8, look(0, -28))),
                     240, 12),
    "seg_sneak1": (SNEAK, 70, 5),
    "seg_turnleft": (turning(90, 1), 36, 4),
    "seg_turnright": (turning(-90, 1), 36, 4),
    "seg_turn180left": (turning(180, 2), 56, 4),
    "seg_turn180right": (turning(-180, 2), 56, 4),
    "seg_turn_left": (turning(90, 1), 36, 4),
    "seg_turn_right": (turning(-90, 1), 36, 4),
    "seg_talk1": (talk((30, 0, 70, 10), (34, 4, 62, 6)), 120, 8),
    "seg_talk2": (talk((16, 18, 86, 0), (20, 10, 90, 20)), 130, 10),
    "seg_wave1": (gesture(IDLE, (0.2, WAVE), (0.35, WAVE_BACK), (0.5, WAVE), (0.65, WAVE_BACK), (0.8, WAVE)), 100, 5),
    "seg_breathe1torest1": (through((0, IDLE), (1, REST)), 40, 5),
    "seg_breathe1_to_rest1": (through((0, IDLE), (1, REST)), 40, 5),
    "seg_rest1": (breathing(REST), 150, 5),
    "seg_rest1_idle": (gesture(REST, (0.3, look(6, 20, 6)), (0.7, look(4, -16, -8))), 200, 10),
    "seg_rest1_to_breathe1": (through((0, REST), (1, IDLE)), 40, 5),
    "seg_surprised1": (gesture(IDLE, (0.15, FALLING), (0.6, FALLING)), 70, 5),
    "seg_sit_idle": (breathing(SIT), 150, 5),
    "seg_sit_idle2": (breathing(SIT | arms((50, -10, 100, 30), (34, -16, 38, 8)) | look(8, 0, 6)), 150, 5),
    "seg_skate_still_breathe": (breathing(SKATE), 150, 10),
    "seg_skate_still_idle1": (gesture(SKATE, (0.3, look(10, 26)), (0.7, look(4, -24))), 200, 10),
    "seg_skate_fwd_breathe": (skating(0.35, 4.5), 100, 5),
    "seg_skate_fast_speedup": (skating(1, 7), 56, 4),
    "seg_skate_fwd_slowdown": (breathing(BRAKING, blinks=False), 60, 10),
    "seg_skate_collision": (gesture(SKATE, (0.25, FALLING), (0.6, FALLING)), 60, 5),
    "seg_skate_collision_b": (gesture(SKATE, (0.3, FALLING | look(0, 30, 12))), 50, 5),
    "seg_skate_collision_c": (gesture(SKATE, (0.2, FALLING | look(10, -30, -12))), 44, 4),
    "seg_skate_skates_on": (through((0, IDLE), (0.4, SIT), (0.7, SIT | look(40)), (1, SKATE)), 80, 5),
    "seg_skate_skates_off": (through((0, SKATE), (0.4, SIT), (0.7, SIT | look(40)), (1, IDLE)), 80, 5),
    "seg_posebreathe": (breathing(IDLE, blinks=False), 150, 10),
    **{"seg_pose" + name: (show(name), 75 + 35 * name.count("_"), 5) for name in SHOW_NAMES},
    **{"seg_static_" + name: (lambda part, pose=pose: pose, 0, 1) for name, pose in FACES.items()},
}
