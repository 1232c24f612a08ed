"""Quantums: thin, their plates float beside them."""

from armour import boots, colour, hand, suit
from figure import Figure, block
from shape import Shape


def quantums():
    f = Figure("quantums", colour(0.5, 0.47, 0.96), "12121c")
    suit(f, broad=0.68, limbs=0.66, waist=0.62, hips=0.95)
    hand(f)
    boots(f, None, 0.82)
    # Thin; its plates float beside it, a finger's breadth apart, but for those of the forearms.
    f.put(block([(1.16, 0.1, 0.13), (1.3, 0.2, 0.19), (1.42, 0.17, 0.17), (1.46, 0.1, 0.12)], 0.3, 1, 0.01), "chest")
    f.pair(
        lambda: block(
            [
                (1.24, 0.035, 0.13, 0.275, 0),
                (1.3, 0.05, 0.2, 0.29, 0),
                (1.56, 0.05, 0.22, 0.305, 0),
                (1.67, 0.03, 0.08, 0.295, -0.03),
            ],
            0.25,
            1,
            0.01,
        ),
        "shoulder",  # a raised arm leaves them where they are
    )
    f.pair(
        lambda: block(
            [
                (0.9, 0.03, 0.07, 0.24, 0),
                (0.94, 0.04, 0.11, 0.248, 0),
                (1.1, 0.04, 0.12, 0.252, 0),
                (1.15, 0.025, 0.05, 0.25, 0),
            ],
            0.25,
            1,
            0.008,
        ),
        "forearm",
    )
    f.pair(
        lambda: block(
            [
                (0.58, 0.03, 0.08, 0.163, 0),
                (0.64, 0.042, 0.15, 0.174, 0),
                (0.84, 0.042, 0.15, 0.184, 0),
                (0.9, 0.025, 0.06, 0.182, 0),
            ],
            0.25,
            1,
            0.008,
        ),
        "thigh",
    )
    f.pair(
        lambda: block(
            [
                (0.14, 0.05, 0.03, 0.1, 0.062),
                (0.2, 0.09, 0.04, 0.1, 0.066),
                (0.4, 0.1, 0.04, 0.1, 0.072),
                (0.5, 0.04, 0.03, 0.1, 0.074),
            ],
            0.25,
            1,
            0.008,
        ),
        "shin",
    )
    f.put(
        block([(0.84, 0.06, 0.03, 0, 0.125), (0.9, 0.13, 0.04, 0, 0.13), (1.02, 0.15, 0.04, 0, 0.125)], 0.25, 1, 0.008),
        "pelvis",
        f.deep,
    )
    f.put(
        block([(1.55, 0.09, 0.11), (1.62, 0.14, 0.165), (1.74, 0.15, 0.18), (1.8, 0.1, 0.12)], 0.35, 2, 0.01),
        "head",
        f.deep,
    )
    f.pair(
        lambda: block(
            [
                (1.6, 0.022, 0.09, 0.118, 0),
                (1.64, 0.028, 0.15, 0.125, 0),
                (1.82, 0.028, 0.16, 0.135, -0.01),
                (1.9, 0.016, 0.06, 0.135, -0.04),
            ],
            0.25,
            1,
            0.006,
        ),
        lambda s: (lambda p: [("head", 1.0)]),
    )
    f.put(
        block(
            [(1.86, 0.06, 0.06, 0, -0.02), (1.9, 0.1, 0.1, 0, -0.02), (1.96, 0.035, 0.035, 0, -0.02)], 0.25, 1, 0.006
        ),
        "head",
        f.light,
    )
    f.glow(Shape().box((-0.058, 1.705, 0.07), (0.02, 1.728, 0.096)), "head")
    f.glow(Shape().box((-0.02, 1.662, 0.07), (0.058, 1.685, 0.096)), "head")
    f.pair(
        lambda: Shape().box((0.262, 1.32, -0.07), (0.268, 1.54, -0.05)),
        "shoulder",
        lambda spot: f.visor,
        "glow",
        near=True,
    )
    return f
