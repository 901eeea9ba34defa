"""Places behind doors: what builds them, and how far to the right of the city they lie, where nobody sees them from it."""
from typing import Callable, NamedTuple

from boutique import boutique
from places import PLACES
from room import room


class Indoors(NamedTuple):
    make: Callable
    far: int | None  # none: a world of its own shows it


INDOORS = {
    "room": Indoors(room, 20000),
    "boutique": Indoors(boutique, None),
}

MAKERS = PLACES | {name: place.make for name, place in INDOORS.items()}  # of all that the city is made of
