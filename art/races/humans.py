"""Humans: soldiers in straight lines."""

from armour import belt, boots, colour, hand, limbs, suit, visor_band
from figure import Figure, block


def humans():
    f = Figure("humans", colour(0.42, 0.88, 0.42))
    suit(f)
    hand(f)
    boots(f)
    limbs(f, corner=0.22)
    belt(f)
    # A soldier: straight lines, a helmet with a brim, a square pack that shows over the shoulders.
    f.put(
        block(
            [
                (1.17, 0.25, 0.2),
                (1.22, 0.31, 0.25),
                (1.36, 0.37, 0.27, 0, 0.004),
                (1.43, 0.33, 0.24),
                (1.455, 0.24, 0.2),
            ],
            0.2,
            1,
            0.012,
        ),
        "chest",
    )
    f.put(
        block(
            [(1.25, 0.13, 0.02, 0, 0.135), (1.33, 0.17, 0.024, 0, 0.14), (1.36, 0.15, 0.02, 0, 0.138)], 0.2, 1, 0.004
        ),
        "chest",
        f.light,
        near=True,
    )
    f.pair(
        lambda: block(
            [
                (1.33, 0.13, 0.15, 0.235, 0),
                (1.36, 0.155, 0.175, 0.24, 0),
                (1.46, 0.155, 0.175, 0.238, 0),
                (1.5, 0.1, 0.13, 0.222, 0),
            ],
            0.16,
            1,
            0.012,
        ),
        "upper_arm",
    )
    f.put(
        block(
            [
                (1.12, 0.3, 0.1, 0, -0.17),
                (1.14, 0.33, 0.13, 0, -0.178),
                (1.5, 0.33, 0.13, 0, -0.178),
                (1.53, 0.29, 0.1, 0, -0.17),
            ],
            0.14,
            1,
            0.012,
        ),
        "chest",
        f.deep,
    )
    f.put(block([(1.55, 0.36, 0.09, 0, -0.17), (1.635, 0.36, 0.09, 0, -0.17)], 0.45, 3, 0.01), "chest", f.steel)
    f.put(
        block(
            [
                (1.55, 0.14, 0.17, 0, 0.01),
                (1.6, 0.18, 0.215, 0, 0.008),
                (1.69, 0.205, 0.245, 0, 0),
                (1.74, 0.2, 0.24, 0, -0.002),
            ],
            0.4,
            2,
            0.006,
        ),
        "head",
        f.suit,
        "suit",
    )
    f.put(
        block(
            [
                (1.715, 0.235, 0.275, 0, -0.006),
                (1.74, 0.245, 0.29, 0, -0.006),
                (1.79, 0.22, 0.26, 0, -0.008),
                (1.835, 0.12, 0.15, 0, -0.01),
            ],
            0.4,
            3,
            0.006,
        ),
        "head",
    )
    f.put(block([(1.716, 0.24, 0.08, 0, 0.142), (1.738, 0.2, 0.06, 0, 0.135)], 0.3, 2, 0.004), "head")
    f.glow(visor_band(1.672, 0.108, 0.137, 0.05), "head")
    return f
