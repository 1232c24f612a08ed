"""Geodes: boulders that walk."""

from math import cos, sin, tau

from armour import boots, colour, hand, suit, visor_band
from figure import Figure
from shape import Shape


def shard(root, tip, wide, sides=5, shift=0.3):
    """A crystal with a slanting point."""
    root, tip = [tuple(p) for p in (root, tip)]
    neck = tuple(a + (b - a) * 0.72 for a, b in zip(root, tip))
    return Shape().tube([root, neck, tip], [wide * 0.75, wide, wide * 0.06], sides=sides)


def geodes():
    f = Figure("geodes", colour(1.0, 0.66, 0.24))
    suit(f, broad=1.15, limbs=1.2, waist=1.2, thighs=0.74)
    hand(f)
    facets = dict(smooth=12)

    # A boulder that walks: broad facets, shards on the shoulders.
    def cut(levels, sides=7, start=0.2, squash=0.7):
        shape = Shape()
        rows = []
        for k, (y, wide, deep, x, z) in enumerate(levels):
            rows.append(
                [
                    (
                        x + wide * cos(start + 0.24 * k + tau * i / sides),
                        y,
                        z + deep * sin(start + 0.24 * k + tau * i / sides),
                    )
                    for i in range(sides)
                ]
            )
        return shape.loft(rows).bevel(0.009, sharp=15)

    f.put(
        cut(
            [
                (1.08, 0.17, 0.13, 0, 0),
                (1.2, 0.24, 0.18, 0, 0.01),
                (1.38, 0.28, 0.2, 0, 0),
                (1.5, 0.17, 0.13, 0, -0.01),
            ],
            9,
        ),
        "chest",
        **facets
    )
    f.put(
        cut([(0.84, 0.13, 0.11, 0, 0), (0.92, 0.21, 0.16, 0, 0), (1.02, 0.2, 0.15, 0, 0), (1.07, 0.15, 0.12, 0, 0)], 8),
        "pelvis",
        f.deep,
        **facets
    )
    f.pair(
        lambda: cut(
            [
                (1.26, 0.07, 0.08, 0.265, 0),
                (1.36, 0.125, 0.125, 0.28, 0),
                (1.47, 0.115, 0.12, 0.275, 0),
                (1.55, 0.05, 0.05, 0.25, 0),
            ],
            6,
        ),
        "upper_arm",
        **facets
    )
    for root, tip, wide in (
        ((0.24, 1.45, 0), (0.3, 1.82, -0.02), 0.05),
        ((0.3, 1.42, 0.03), (0.42, 1.7, 0.04), 0.042),
        ((0.25, 1.44, -0.07), (0.33, 1.68, -0.15), 0.04),
    ):
        f.pair(lambda: shard(root, tip, wide), "upper_arm", f.light, **facets)
    f.pair(
        lambda: cut(
            [
                (0.9, 0.05, 0.055, 0.22, 0),
                (0.95, 0.082, 0.085, 0.224, 0),
                (1.06, 0.09, 0.09, 0.228, 0),
                (1.12, 0.05, 0.055, 0.222, 0),
            ],
            6,
        ),
        "forearm",
        **facets
    )
    f.pair(
        lambda: cut(
            [
                (0.55, 0.084, 0.086, 0.11, 0.004),
                (0.68, 0.118, 0.12, 0.127, 0.006),
                (0.8, 0.124, 0.124, 0.134, 0),
                (0.87, 0.108, 0.108, 0.124, 0),
            ],
            6,
        ),
        "thigh",
        **facets
    )
    f.pair(
        lambda: cut(
            [
                (0.1, 0.075, 0.08, 0.115, 0),
                (0.2, 0.1, 0.105, 0.12, 0),
                (0.36, 0.11, 0.11, 0.122, 0),
                (0.47, 0.088, 0.09, 0.11, 0.004),
            ],
            6,
        ),
        "shin",
        **facets
    )
    boots(f, f.deep, 1.35)
    f.put(
        cut(
            [
                (1.52, 0.08, 0.085, 0, 0.01),
                (1.6, 0.115, 0.125, 0, 0.01),
                (1.72, 0.12, 0.125, 0, 0),
                (1.81, 0.06, 0.065, 0, -0.01),
            ],
            7,
            start=0.12,
        ),
        "head",
        **facets
    )
    f.put(shard((0.02, 1.76, -0.02), (0.05, 1.93, -0.05), 0.045), "head", f.light, **facets)
    f.put(shard((-0.05, 1.75, -0.01), (-0.11, 1.88, -0.03), 0.034), "head", f.light, **facets)
    f.glow(visor_band(1.672, 0.108, 0.128, 0.038, 0.012), "head")
    f.glow(shard((0, 1.28, 0.17), (0, 1.4, 0.205), 0.032, 6), "chest")
    return f
