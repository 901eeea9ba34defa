"""What people of the city wear when it snows: in place of the first of their clothes, so many, and beside the rest."""
from fields import both, common, half, union
from People import parts
from People.cast import badge, buttons, front, knitted, stripes, zero
from People.parts import coat, hands


def gloves():
    return hands(130) | {"colour": "glove"}


WARM = dict(
    grocer=dict(
        looks="scarf #e8483c, hat #e8483c, muff #fff4e6", first=2, hair=parts.woolly(),
        clothes=[coat(43.5, stripes("top", "white"), 330, sleeve=2.0, wide=3.4), hands(130)],
    ),
    skater=dict(
        looks="scarf #3ac0b0", first=1, without=(0, 1, 2),
        clothes=[
            coat(38, front("top", ("accent", zero)), 360, loose=1.7, sleeve=2.0, wide=3.8, neck=5.4), hands(130),
            parts.trousers(),
        ],
    ),
    granny=dict(looks="scarf #d0606a", first=0, clothes=[]),
    photographer=dict(looks="scarf #c83a48", first=0, clothes=[]),
    busker=dict(looks="scarf #c8503a", first=0, clothes=[]),
    host=dict(
        looks="scarf #ffb43a", first=2,
        clothes=[coat(43, front("top", ("apron", knitted)), 280, loose=0.4, sleeve=2.0, wide=3.4, neck=5.0),
                 hands(130)],
    ),
    rival=dict(looks="scarf #a8203c", first=0, clothes=[]),
    policewoman=dict(
        looks="scarf #8fc0ee, glove #26222e", first=2,
        clothes=[
            coat(36, front("bottom", ("accent", badge), ("accent", buttons)), 360, loose=0.6,
                 flare=1.6, sleeve=2.0, wide=3.4),
            gloves(),
        ],
    ),
    child=dict(
        looks="scarf #4fc0b8, hat #ff6a8a, muff #fff4e0, coat #ff6a8a, glove #4fc0b8",
        first=2, hair=parts.woolly(out=3.6),
        without=(1, 2),
        clothes=[
            coat(40, front("coat", ("white", buttons)), 330, loose=1.8, flare=1.0, sleeve=2.0, wide=3.7, neck=4.8),
            gloves(),
        ],
    ),
    reader=dict(
        looks="scarf #d8485a, glove #d8485a", first=2, without=(0, 1),
        clothes=[
            coat(30, front("top", ("accent", buttons)), 300, loose=0.6, flare=1.6, sleeve=2.0, wide=3.4), gloves(),
            parts.trousers(triangles=180),
        ],
    ),
    feeder=dict(looks="scarf #d8485a", first=0, clothes=[]),
    neighbour=dict(
        looks="scarf #f0a03a, hat #5ab8a0, muff #fff4e0, glove #f0a03a", first=2, hair=parts.woolly(),
        clothes=[coat(32, front("top", ("accent", buttons)), 300, loose=0.6, flare=1.6, sleeve=2.0, wide=3.4),
                 gloves()],
    ),
    guest=dict(
        looks="scarf #e8a83a", first=2,
        clothes=[coat(34, front("accent", ("top", buttons)), 300, loose=0.6, flare=1.0, sleeve=2.0, wide=3.7),
                 hands(110)],
    ),
    shopper=dict(
        looks="scarf #fff0e0, glove #5a3a7a", first=2, without=(1,),
        clothes=[
            coat(20, front("top", ("accent", buttons)), 330, loose=0.7, flare=2.6, sleeve=2.0, wide=3.3), gloves(),
            parts.plain(parts.body.bare_legs(), "bottom", 70),
        ],
    ),
    student=dict(looks="scarf #e8483c", first=0, clothes=[]),
    dancer=dict(
        looks="scarf #ffd04a, glove #ffd04a", first=2,
        clothes=[coat(34, front("top", ("accent", buttons)), 300, loose=0.6, flare=1.6, sleeve=2.0, wide=3.4),
                 gloves()],
    ),
    boy=dict(
        looks="scarf #e8483c, hat #4ab0e0, muff #ffe04a, glove #e8483c", first=4, hair=parts.woolly(),
        clothes=[coat(38, front("top", ("accent", buttons)), 300, loose=1.6, sleeve=2.0, wide=3.9), gloves(),
                 parts.trousers(triangles=180)],
    ),
    lass=dict(
        looks="scarf #8a6ad0, hat #ff8ab0, muff #fff4f0, glove #8a6ad0", first=2, hair=parts.woolly(),
        clothes=[coat(27, front("top", ("accent", buttons)), 320, loose=1.2, flare=3.4, sleeve=2.0, wide=3.7),
                 gloves()],
    ),
)


def under_wool(hair):
    """Only tails come out below it."""
    field = hair["field"]
    aside = common(0.3, field, both(half((-1, 0, 0), (13, 0, 0))))
    return hair | {"field": union(0.3, parts.under_hat(field), aside)}


def wrapped_up(name, person):
    """Whoever has no scarf gets one. "without" leaves out some of the rest."""
    warm = WARM[name]
    rest = [piece for i, piece in enumerate(person["clothes"][warm["first"] :]) if i not in warm.get("without", ())]
    hair = person["hair"]
    if "hair" in warm:
        hair = [under_wool(hair[0]), *hair[1:], *warm["hair"]]
    return person | dict(
        looks=f"{person['looks']}, {warm['looks']}", hair=hair,
        clothes=[*warm["clothes"], *rest, parts.scarf("scarf", 120)],
    )
