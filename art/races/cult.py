"""The Cult: a robe to the knee, a pointed hood, a ring of light."""

from math import cos, sin, tau

from armour import boots, colour, hand, suit
from figure import Figure, chain, skirt, tube
from shape import Shape


def cult():
    f = Figure("cult", colour(1.0, 0.56, 0.66), "1c1218")
    suit(f, broad=0.86, limbs=0.86, waist=0.86)
    hand(f)
    boots(f, f.deep, 0.9)
    f.pair(  # breeches of the same cloth: a leg that parts the robe looks like a fold of it
        lambda: tube(
            [
                (0.88, 0.076, 0.088, 0.102, 0),
                (0.6, 0.062, 0.07, 0.1, 0),
                (0.5, 0.058, 0.064, 0.1, 0),
                (0.42, 0.062, 0.07, 0.1, -0.006),
                (0.415, 0.045, 0.05, 0.1, -0.006),
            ],
            12,
        ),
        lambda s: chain(("thigh_" + s, 0.5), ("shin_" + s, 0), soft=0.05),
        smooth=50,
    )
    # A robe to the knee, wide sleeves, a pointed hood, a ring of light behind it.
    rows = []
    for y, wide, deep in (
        (1.5, 0.1, 0.1),
        (1.46, 0.18, 0.125),
        (1.36, 0.2, 0.155),
        (1.15, 0.175, 0.145),
        (1.02, 0.185, 0.155),
        (0.8, 0.25, 0.22),
        (0.6, 0.31, 0.275),
        (0.5, 0.33, 0.295),
        (0.49, 0.3, 0.27),
    ):
        rows.append(
            [
                (
                    wide * cos(tau * i / 24) * (1 + 0.05 * (i % 2) * (y < 1)),
                    y,
                    # Flat in front: a knee that comes up lifts no more of it than has to be.
                    deep * sin(tau * i / 24) * (1 + 0.05 * (i % 2) * (y < 1)) * (0.76 if y < 0.9 and i < 12 else 1),
                )
                for i in range(24)
            ]
        )
    f.put(Shape().loft(rows), skirt, smooth=50)
    f.put(
        tube(
            [(1.07, 0.17, 0.14, 0, 0), (1.05, 0.192, 0.162, 0, 0), (1.0, 0.196, 0.166, 0, 0), (0.98, 0.18, 0.15, 0, 0)],
            18,
        ),
        "pelvis",
        f.deep,
    )
    f.pair(
        lambda: tube(
            [
                (1.47, 0.04, 0.05, 0.2, 0),
                (1.43, 0.085, 0.09, 0.212, 0),
                (1.25, 0.075, 0.08, 0.215, 0),
                (1.13, 0.072, 0.078, 0.215, 0),
            ],
            12,
        ),
        "upper_arm",
        smooth=60,
    )
    f.pair(
        lambda: tube(
            [
                (1.15, 0.07, 0.076, 0.215, 0),
                (1.02, 0.088, 0.098, 0.226, -0.01),
                (0.93, 0.104, 0.12, 0.234, -0.016),
                (0.925, 0.075, 0.09, 0.23, -0.012),
            ],
            12,
        ),
        "forearm",
        smooth=50,
    )
    hood = [
        (2.02, 0.008, 0.01, 0, -0.12),
        (1.95, 0.05, 0.06, 0, -0.075),
        (1.86, 0.1, 0.115, 0, -0.03),
        (1.75, 0.138, 0.15, 0, 0),
        (1.62, 0.146, 0.155, 0, 0.01),
        (1.53, 0.14, 0.14, 0, 0),
        (1.46, 0.19, 0.14, 0, -0.01),
    ]
    f.put(tube(hood, 16), "head", smooth=55)
    opening = [(0.085 * cos(tau * i / 14), 1.67 + 0.115 * sin(tau * i / 14)) for i in range(14)]
    f.put(Shape().plate(opening, 0.1, 0.163), "head", f.suit, "suit", smooth=20)
    for sign in (-1, 1):
        f.glow(Shape().ball((sign * 0.034, 1.685, 0.16), (0.018, 0.012, 0.012), detail=1), "head")
    halo = Shape()
    rows = [
        [((r) * cos(tau * i / 28), 1.74 + r * sin(tau * i / 28), z) for i in range(28)]
        for r, z in ((0.27, -0.155), (0.295, -0.155), (0.295, -0.175), (0.27, -0.175))
    ]
    halo.loft(rows + rows[:1], caps=False)
    f.glow(halo, "head")
    return f
