"""Coats of dogs and cats: a colour for all, and others for some areas. An area is told by a field: it is painted
below 0.
"""
import numpy as np

from fields import ball, both, half, smooth
from Girls.looks import numbers


def at(area):
    """An area told by x, y and z."""
    return lambda p: area(*np.moveaxis(p, -1, 0))


def spots(size, points=np.random.default_rng(7).uniform((-20, 0, -28), (20, 64, 34), (260, 3))):
    return lambda p: np.min(np.stack([np.linalg.norm(p - point, axis=-1) for point in points]), 0) - size


def stripes(x, y, z):
    """Across the back, the legs and the tail, and from the forehead."""
    head = y - 0.4 * z > 29.5
    rays, rings = np.arctan2(x, np.abs(y - 40) + 2) * 11 + 1.57, 0.62 * z + 0.35 * np.abs(y - 18.5) + 0.4
    bare = np.where(head, 48 - y, np.where(z > -17, 11 - y, -1))
    return np.maximum(2.4 * (0.35 - np.sin(np.where(head, rays, rings))), bare)


def patches(x, y, z):
    """Large ones, on one side more than on the other."""
    return 4 * (np.sin(0.21 * x + 0.23 * z + 1.2) + np.sin(0.19 * y - 0.14 * z + 0.1 * x) - 0.35)


def curls(p, away=spots(0)):
    """Rings of wool, not on the face."""
    face = 9 - np.linalg.norm(p - (0, 42, 25), axis=-1)
    return np.maximum(1.35 - 1.6 * np.abs(np.sin(1.2 * away(p))), face)


AREAS = {
    "socks": half((0, 1, 0), (0, 7, 0)),
    "stockings": half((0, 1, 0), (0, 11.5, 0)),
    "belly": at(lambda x, y, z: np.maximum(y - 16.5 + 0.1 * z, z - 30)),
    "chest": ball((0, 21.5, 16), (6.5, 12, 8)),
    "saddle": at(lambda x, y, z: np.max((19.5 - y + 0.012 * z**2, z - 6, y - 32, -z - 18), 0)),
    "tip": at(lambda x, y, z: np.maximum(38.5 - y, z + 14)),
    "tail": at(lambda x, y, z: np.maximum(23.5 - y, z + 16.5)),
    "muzzle": ball((0, 37.5, 25), (7.2, 6.4, 8)),
    "mask": ball((0, 39.5, 26), (7.6, 7.6, 9)),
    "blaze": at(lambda x, y, z: np.maximum(np.abs(x) - 1.2 - 0.12 * np.abs(y - 44.5), 14 - z)),
    "cheeks": both(ball((6.5, 40, 20), (7.5, 8.2, 9))),
    "brows": both(ball((4.8, 50.9, 22), (2.2, 1.6, 4))),
    "ears": at(lambda x, y, z: np.maximum(np.where(y > 54, -1, 10.8 - np.abs(x)), 37.5 - y - 9 * (np.abs(x) > 11.5))),
    "pointed_ears": at(lambda x, y, z: np.maximum(4.5 - np.abs(x), 53.2 - y)),
    "inner_ears": at(
        lambda x, y, z: np.max(
            (53.7 - y, 13.2 - z, np.abs(np.abs(x) - 8.6 - 0.3 * (y - 52.5)) - 2.8 + 0.26 * (y - 52.5)), 0
        )
    ),
    "eye_patch": ball((6.5, 45.5, 22), (6.6, 7.6, 8)),
    "stripes": at(stripes),
    "patches": at(patches),
    "other_patches": at(lambda x, y, z: patches(z + 9, 9 - y, x + 9)),
    "spots": spots(1.9),
    "curls": curls,
}


def coat(layers):
    def paint(p, looks):
        colour = np.broadcast_to(looks["fur"], p.shape)
        for layer, areas in layers.items():
            for area in areas.split():
                part = smooth(-AREAS[area](p), -0.5, 0.5)[..., None]
                colour = colour + (np.array(numbers(layer)) - colour) * part
        return colour

    return paint
