"""Who it is all about."""
from typing import NamedTuple


class Girl(NamedTuple):
    name: str
    code: str  # in the names of her pictures
    size: float

    @property
    def body(self):
        return f"{self.name.lower()}_body"


GIRLS = Girl("Mirel", "mi", 1), Girl("Tavi", "ta", 0.93), Girl("Quila", "qu", 1.05), Girl("Elowa", "el", 0.99)
