"""Places behind doors: what builds them, and how far to the right of the city they lie, where nobody sees them."""
from typing import Callable, NamedTuple

from Indoors.arcade import arcade
from Indoors.atelier import atelier
from Indoors.booth import booth
from Indoors.boutique import boutique
from Indoors.gatehouse import gatehouse
from Indoors.hall import hall
from Indoors.kitchen import kitchen
from Indoors.menagerie import menagerie
from Indoors.movies import movies
from Indoors.museum import museum
from Indoors.office import office
from Indoors.room import room
from Indoors.salon import salon
from Indoors.sports import sports
from Indoors.studio import studio
from Indoors.tent import tent


class Indoors(NamedTuple):
    make: Callable
    far: int | None  # none: a world of its own shows it
    bright: float = 1.25  # how much light comes from everywhere


INDOORS = {
    "booth": Indoors(booth, 17000, 0.95),
    "room": Indoors(room, 20000),
    "studio": Indoors(studio, 23000, 0.8),
    "hall": Indoors(hall, 26000, 0.7),
    "tent": Indoors(tent, 29000, 0.9),
    "office": Indoors(office, 32000, 0.8),
    "boutique": Indoors(boutique, None),
    "salon": Indoors(salon, None),
    "sports": Indoors(sports, None),
    "atelier": Indoors(atelier, None),
    "menagerie": Indoors(menagerie, None),
    "movies": Indoors(movies, None, 0.8),
    "museum": Indoors(museum, None),
    "arcade": Indoors(arcade, None, 0.7),
    "kitchen": Indoors(kitchen, None),
    "gatehouse": Indoors(gatehouse, None, 0.8),
}
