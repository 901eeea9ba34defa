"""Before a shop's mirror: she hardly waits between one look at herself and the next."""
from Girls.moves import IDLE, MOVEMENTS, REST
from transitions import held, through

KEPT = ("seg_turnleft", "seg_turnright", *(f"seg_clothescustom{i}" for i in (1, 2, 3, 4)),
        *(name for name in MOVEMENTS if name.startswith("seg_static_")))
SHOP_MOVEMENTS = {name: MOVEMENTS[name] for name in KEPT} | {
    "seg_breathe1": (held(IDLE), 80, False),
    "seg_breathe1_to_rest1": (through((0, IDLE), (1, REST)), 40, False),
    "seg_rest1": (held(REST), 70, False),
    "seg_rest1_to_breathe1": (through((0, REST), (1, IDLE)), 40, False),
}
