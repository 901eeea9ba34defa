"""What one hand does while somebody tells something. The other one may hold a tray."""
import random

from Girls.moves import COUNTING, ON_HEART
from Girls.tempers import ON_HIP
from poses import face, hang, reach

AT_TEMPLE = reach((18.5, 77, 10), (1, -0.6, 0), (-0.2, 1, 0), (-0.7, 0, 0.7), on="head")  # before long hair

# Where the hand is; how far the head is down, turned to it and tilted to it; and how far they lean forward.
WORDS = {
    "it is yours": (reach((12, 54, 18), (1, -0.6, 0), (0.2, 0.1, 1), (1, 0.4, 0)), 5, 8, 8, 9),
    "over there": (reach((25, 62, 7), (0.7, -0.8, -0.4), (0.9, 0.2, 0.3), (-0.2, 0.8, 0.5)), -5, 36, 6, -5),
    "so tall": (reach((22, 83, 5), (1, -0.5, -0.3), (0.9, 0.1, 0.3), (0.1, 0.2, 0.9)), -14, 20, -6, -5),
    "so small": (reach((19, 43, 11), (1, 0, -0.5), (0.7, 0.1, 0.6), (-0.6, 0, 0.7)), 17, 20, 9, 7),
    "you, of all people": (reach((9, 59, 19), (1, -0.6, 0), (0, 0.2, 1), (0, 1, 0)), 5, -4, -5, 10),
    "who, me?": (ON_HEART, -5, -14, -11, -8),
    "first of all": (COUNTING, 8, 10, 5, 5),
    "what can one do?": (reach((23, 58, 5), (0.7, -1, -0.5), (0.8, 0.2, 0.5), (0.4, 0.3, -0.9)), -5, -16, -13, -7),
    "let me think": (AT_TEMPLE, 8, -18, 9, 0),
    "that is that": (ON_HIP, -6, -22, -8, -6),
    "not so fast": (reach((18, 66, 15), (1, -0.7, 0), (0.2, 1, 0.1), (-1, 0, 0)), -3, 6, -7, -7),
    "oh, that": (reach((24, 52, 3), (1, -0.2, -0.5), (0.8, -0.5, 0.1), (-0.3, 0.4, 0.8)), 8, -26, -6, 4),
    "nobody knows": (hang(-24, 12, 24), 4, 26, 8, 8),
    "up there": (reach((17, 87, 9), (1, -0.2, -0.2), (0.4, 0.9, 0.2), (-0.9, 0.4, 0)), -18, 22, 6, -6),
    "upon my word": (reach((17, 75, 9), (1, -0.8, -0.2), (0, 1, 0), (-1, 0, 0)), -6, -8, 6, -4),
    "do you hear it?": (reach((18.5, 75, 8), (1, -0.6, 0), (0, 1, 0), (-0.4, 0, 0.9), on="head"), 2, 20, -15, 3),
    "delicious": (reach((16, 70, 17), (1, -0.7, 0), (0.2, 0.8, 0.5), (-0.5, 0.6, 0.4)), -8, -6, -12, -6),
}
# Who asks, is glad or sighs uses only some of them, and means it.
MOODS = {
    "asks": (("it is yours", "over there", "you, of all people", "what can one do?", "let me think", "do you hear it?"),
             face(-0.05, 1.4, 4, 0.1)),
    "cheers": (("over there", "so tall", "up there", "not so fast", "who, me?", "delicious"), face(0.1, 1.1, 0, 0.7)),
    "sighs": (("so small", "what can one do?", "let me think", "oh, that", "nobody knows"), face(0.25, 0.7, 20, -2.0)),
}


def words_of(who, idle, hands, talk=3, **moods):
    """Changes of that pose for each of some movements: others for each name, and numbered from there on. With two free
    hands they take turns."""

    def change(number, word, down=0, **more):
        hand, head, towards, tilt, lean = WORDS[word]
        arm = hands[number % len(hands)]
        side = 1 if arm == "arm_l" else -1
        return more | {arm: hand, "look": (head + down, towards * side, tilt * side),
                       "spine": idle["spine"] + (lean, 0, 0)}

    chance = random.Random(who)
    told = chance.sample(list(WORDS), 6)
    said = {f"talk{talk + i}": [change(i + n, word) for n, word in enumerate(told[i::2])] for i in (0, 1)}
    for mood, (words, look) in MOODS.items():
        chosen = enumerate(chance.sample(words, 3))
        said[f"{mood}{moods.get(mood, 2)}"] = [change(n, word, 8 * (mood == "sighs"), face=look) for n, word in chosen]
    return said
