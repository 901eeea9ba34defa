"""Places behind doors: what builds them, and how far to the right of the city they lie, where nobody sees them from it."""
from typing import Callable, NamedTuple

from boutique import boutique
from hall import hall
from office import office
from places import PLACES
from room import room
from studio import studio
from tent import tent


class Indoors(NamedTuple):
    make: Callable
    far: int | None  # none: a world of its own shows it
    bright: float = 1.25  # how much light comes from everywhere


INDOORS = {
    "room": Indoors(room, 20000),
    "studio": Indoors(studio, 23000, 0.8),
    "hall": Indoors(hall, 26000, 0.7),
    "tent": Indoors(tent, 29000, 0.9),
    "office": Indoors(office, 32000, 0.8),
    "boutique": Indoors(boutique, None),
}

MAKERS = PLACES | {name: place.make for name, place in INDOORS.items()}  # of all that the city is made of
