"""Before mirrors. In a shop she hardly waits between one look at herself and the next."""
from Girls.moves import (
    BALANCE, DOWN_AT_SELF, FACES, IDLE, MOVEMENTS, ON_HIP, PULLS, PULLS_OUT, REST, look, makes_up,
)
from poses import face, pose, turned
from transitions import back_to, held, through

KEPT = "seg_turnleft", "seg_turnright", *(f"seg_clothescustom{i}" for i in (1, 2, 3, 4))
SWISHES = [look(IDLE, 8, 10 * side, 6 * side, pelvis=(0, 30 * side, 0), spine=(0, -6 * side, 0), arm_l=PULLS_OUT,
                arm_r=PULLS_OUT, hips=(0, -1, 0), face=face(0.1, 0.9, 0, 0.7, 0.8)) for side in (1, -1)]
SHOP_MOVEMENTS = {name: MOVEMENTS[name] for name in KEPT} | {
    "seg_breathe1": (held(IDLE), 80, False),
    "seg_breathe1_to_rest1": (through((0, IDLE), (1, REST)), 40, False),
    "seg_rest1": (held(REST), 70, False),
    "seg_rest1_to_breathe1": (through((0, REST), (1, IDLE)), 40, False),
    "seg_is_glad": (held(pose(IDLE, face=FACES["emotion_happy"])), 150, False),
    "seg_is_sorry": (held(pose(IDLE, face=FACES["emotion_sad"])), 150, True),
    # Is it long enough? And how does it swing?
    "seg_clothescustom1": (back_to(REST, (0.16, pose(DOWN_AT_SELF, arm_l=PULLS, arm_r=PULLS)),
                                   (0.32, look(DOWN_AT_SELF, 0, 14, 6, arm_l=PULLS_OUT, arm_r=PULLS)),
                                   *((0.42 + 0.085 * i, SWISHES[i % 2]) for i in range(5)),
                                   (0.88, look(IDLE, -2, 0, 7, arm_l=ON_HIP, arm_r=ON_HIP)), breaths=2), 250, False),
    # From both sides. Nobody who looks at hats wants to see her back meanwhile: L and R show that.
    "seg_clothescustom3": (back_to(REST, (0.24, look(turned(IDLE, 48), -2, -40, 5, arm_l=ON_HIP, arm_r=BALANCE)),
                                   (0.44, look(turned(IDLE, 44), 0, -38, -3, arm_l=ON_HIP, arm_r=BALANCE)),
                                   (0.7, look(turned(IDLE, -48), -2, 40, -5, arm_l=BALANCE, arm_r=ON_HIP)),
                                   (0.86, look(turned(IDLE, -44), 0, 38, 3, arm_l=BALANCE, arm_r=ON_HIP)), breaths=2),
                           230, False),
}

# Her lips are shut: paint would miss them where teeth show.
MAKEUP_MOVEMENTS = {name: MOVEMENTS[name] for name in MOVEMENTS if name.startswith(("seg_makeup_", "seg_static_"))} | {
    "seg_makeup_lipsbreathe": (makes_up(brows=0.3, corners=-0.4), 180, True),
}
