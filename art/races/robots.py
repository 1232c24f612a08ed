"""Robots: a box on pistons, with one eye."""

from math import cos, sin, tau

from armour import colour, hand, suit
from figure import Figure, block, tube
from shape import Shape


def robots():
    f = Figure("robots", colour(1.0, 0.42, 0.36))
    f.glove = f.steel
    suit(f, broad=0.9, limbs=0.8, waist=0.66, thighs=0.9)
    hand(f)
    # A box on pistons: heavy hands and feet, thin joints, one eye.
    f.put(
        block(
            [(1.13, 0.34, 0.24), (1.17, 0.42, 0.3, 0, 0.004), (1.43, 0.46, 0.32, 0, 0.004), (1.5, 0.4, 0.27, 0, 0)],
            0.12,
            1,
            0.018,
        ),
        "chest",
    )
    f.put(block([(1.22, 0.24, 0.03, 0, 0.158), (1.36, 0.27, 0.03, 0, 0.16)], 0.15, 1, 0.008), "chest", f.deep)
    for i in range(3):
        f.put(
            block([(1.235 + 0.04 * i, 0.17, 0.02, 0, 0.172), (1.255 + 0.04 * i, 0.17, 0.02, 0, 0.172)], 0.2, 1, 0),
            "chest",
            f.steel,
            near=True,
        )
    f.put(block([(1.17, 0.3, 0.1, 0, -0.17), (1.42, 0.3, 0.1, 0, -0.17)], 0.15, 1, 0.014), "chest", f.steel)
    for x in (-0.075, 0.075):
        f.put(tube([(1.16, 0.024, 0.024, x, 0.03), (1.04, 0.024, 0.024, x, 0.03)], 8), "spine", f.steel)
        f.put(tube([(1.08, 0.034, 0.034, x, 0.03), (0.96, 0.034, 0.034, x, 0.03)], 8), "spine", f.steel)
    f.put(block([(0.86, 0.2, 0.18), (0.9, 0.34, 0.24), (1.0, 0.34, 0.24), (1.03, 0.28, 0.2)], 0.14, 1, 0.014), "pelvis")
    f.pair(
        lambda: block(
            [
                (1.31, 0.12, 0.15, 0.27, 0),
                (1.34, 0.16, 0.2, 0.278, 0),
                (1.5, 0.16, 0.2, 0.278, 0),
                (1.53, 0.12, 0.16, 0.27, 0),
            ],
            0.12,
            1,
            0.016,
        ),
        "upper_arm",
    )
    f.pair(
        lambda: block(
            [
                (0.925, 0.115, 0.115, 0.22, 0),
                (0.95, 0.138, 0.142, 0.225, 0),
                (1.08, 0.155, 0.16, 0.23, 0),
                (1.11, 0.12, 0.13, 0.225, 0),
            ],
            0.12,
            1,
            0.014,
        ),
        "forearm",
    )
    f.pair(
        lambda: block(
            [(0.6, 0.12, 0.13, 0.112, 0), (0.62, 0.14, 0.15, 0.114, 0), (0.8, 0.14, 0.15, 0.116, 0)], 0.14, 1, 0.012
        ),
        "thigh",
        f.steel,
    )
    f.pair(
        lambda: block(
            [
                (0.12, 0.17, 0.18, 0.115, 0),
                (0.16, 0.195, 0.205, 0.118, 0),
                (0.4, 0.165, 0.175, 0.112, 0),
                (0.44, 0.12, 0.13, 0.108, 0),
            ],
            0.12,
            1,
            0.014,
        ),
        "shin",
    )
    f.pair(
        lambda: block(
            [
                (0.0, 0.17, 0.235, 0.115, 0.045),
                (0.03, 0.19, 0.265, 0.118, 0.05),
                (0.09, 0.175, 0.2, 0.116, 0.02),
                (0.12, 0.13, 0.14, 0.112, 0),
            ],
            0.12,
            1,
            0.01,
        ),
        "foot",
        f.deep,
    )
    f.put(tube([(1.6, 0.07, 0.07, 0, 0), (1.49, 0.08, 0.08, 0, 0)], 10), "neck", f.steel)
    f.put(
        block(
            [(1.57, 0.17, 0.19), (1.59, 0.2, 0.22, 0, 0.004), (1.72, 0.2, 0.22, 0, 0.004), (1.76, 0.15, 0.16)],
            0.16,
            1,
            0.014,
        ),
        "head",
    )
    eye = Shape().loft(
        [[(0.058 * cos(tau * i / 14), 1.658 + 0.058 * sin(tau * i / 14), z) for i in range(14)] for z in (0.1, 0.135)]
    )
    f.put(eye.bevel(0.006, sharp=50), "head", f.steel)
    f.glow(
        Shape().loft(
            [
                [(0.04 * cos(tau * i / 14), 1.658 + 0.04 * sin(tau * i / 14), z) for i in range(14)]
                for z in (0.12, 0.142)
            ]
        ),
        "head",
    )
    f.put(tube([(1.9, 0.006, 0.006, 0.075, -0.05), (1.74, 0.01, 0.01, 0.075, -0.05)], 5), "head", f.steel, near=True)
    return f
