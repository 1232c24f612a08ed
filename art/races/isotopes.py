"""Isotopes: a baggy suit against radiation, a round glass, tanks."""

from math import cos, sin, tau

from armour import boots, colour, hand, sleeves, suit
from figure import Figure, chain, tube
from shape import Shape


def isotopes():
    f = Figure("isotopes", colour(0.62, 1.0, 0.12), "1b1d14")
    # A suit against radiation: baggy, a wide hood with one round glass, tanks on the back.
    f.glove = f.steel
    suit(f, broad=1.0, limbs=1.0, waist=1.1)
    hand(f)
    boots(f, f.steel, 1.3, 0.24)
    f.put(
        tube(
            [
                (1.5, 0.12, 0.12, 0, 0),
                (1.45, 0.2, 0.155, 0, 0),
                (1.36, 0.235, 0.185, 0, 0.004),
                (1.2, 0.245, 0.195, 0, 0.006),
                (1.08, 0.25, 0.2, 0, 0.004),
                (0.98, 0.235, 0.19, 0, 0),
                (0.86, 0.17, 0.135, 0, 0),
                (0.79, 0.09, 0.085, 0, 0),
                (0.77, 0.03, 0.03, 0, 0),
            ],
            18,
        ),
        chain(("chest", 1.26), ("spine", 1.08), ("pelvis", 0), soft=0.05),
        smooth=60,
    )
    f.put(
        tube(
            [
                (1.1, 0.24, 0.19, 0, 0),
                (1.085, 0.262, 0.212, 0, 0.004),
                (1.035, 0.262, 0.212, 0, 0.004),
                (1.02, 0.24, 0.19, 0, 0),
            ],
            18,
        ),
        "spine",
        f.steel,
    )
    f.pair(
        lambda: tube(
            [
                (1.47, 0.05, 0.06, 0.21, 0),
                (1.43, 0.095, 0.1, 0.222, 0),
                (1.3, 0.098, 0.1, 0.228, 0),
                (1.14, 0.07, 0.075, 0.222, 0),
            ],
            12,
        ),
        "upper_arm",
        smooth=60,
    )
    sleeves(
        f,
        [
            (1.205, 0.03, 0.032, 0.22, 0),  # round: a bent elbow shows its end
            (1.185, 0.056, 0.06, 0.22, 0),
            (1.14, 0.073, 0.078, 0.222, 0),
            (1.06, 0.085, 0.088, 0.224, 0),
            (0.95, 0.08, 0.084, 0.222, 0),
            (0.915, 0.062, 0.068, 0.218, 0),
        ],
        deep=0.04,
        smooth=60,
    )
    f.pair(
        lambda: tube(
            [
                (0.93, 0.1, 0.115, 0.115, 0),
                (0.82, 0.118, 0.128, 0.126, 0),
                (0.66, 0.115, 0.122, 0.126, 0),
                (0.53, 0.088, 0.094, 0.118, 0),
            ],
            14,
        ),
        "thigh",
        smooth=60,
    )
    f.pair(
        lambda: tube(
            [
                (0.53, 0.088, 0.094, 0.118, 0),
                (0.42, 0.106, 0.11, 0.122, 0),
                (0.3, 0.108, 0.112, 0.122, 0),
                (0.22, 0.09, 0.095, 0.116, 0),
            ],
            14,
        ),
        "shin",
        smooth=60,
    )
    # Closes the trousers where a bent knee opens them.
    f.pair(lambda: Shape().ball((0.117, 0.505, 0), (0.085, 0.085, 0.09), detail=2), "shin", smooth=60)
    f.put(
        tube(
            [
                (1.88, 0.05, 0.055, 0, -0.01),
                (1.86, 0.11, 0.115, 0, -0.008),
                (1.79, 0.158, 0.16, 0, 0),
                (1.68, 0.176, 0.176, 0, 0.004),
                (1.57, 0.17, 0.165, 0, 0.004),
                (1.5, 0.19, 0.16, 0, 0),
                (1.46, 0.2, 0.15, 0, 0),
            ],
            18,
        ),
        "head",
        smooth=60,
    )
    disc = lambda r, z0, z1: Shape().loft(
        [[(r * cos(tau * i / 18), 1.685 + r * sin(tau * i / 18), z) for i in range(18)] for z in (z0, z1)]
    )
    f.put(disc(0.118, 0.12, 0.192).bevel(0.01, sharp=50), "head", f.steel)
    f.glow(disc(0.086, 0.17, 0.197), "head")
    for x in (-0.09, 0.09):  # tanks
        f.put(
            tube(
                [
                    (1.62, 0.02, 0.02, x, -0.235),
                    (1.59, 0.062, 0.062, x, -0.235),
                    (1.54, 0.075, 0.075, x, -0.235),
                    (1.16, 0.075, 0.075, x, -0.235),
                    (1.12, 0.055, 0.055, x, -0.235),
                ],
                12,
            ),
            "chest",
            f.steel,
            smooth=50,
        )
        f.put(tube([(1.45, 0.077, 0.077, x, -0.235), (1.4, 0.078, 0.078, x, -0.235)], 12), "chest", f.deep, near=True)
        f.put(
            Shape().tube(
                [(x, 1.6, -0.24), (x * 1.9, 1.66, -0.2), (x * 2.3, 1.58, -0.05), (x * 1.5, 1.55, 0.1)], 0.016, sides=6
            ),
            "chest",
            f.deep,
            smooth=60,
            near=True,
        )
    return f
