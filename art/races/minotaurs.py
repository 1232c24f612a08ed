"""Minotaurs: horns, a bull's neck, hooves."""

from math import cos, pi, sin

from armour import belt, colour, hand, suit
from figure import Figure, block, tube
from paint import cast, rgb
from shape import Shape


def minotaurs():
    f = Figure("minotaurs", colour(0.78, 0.6, 0.44), "1d1713", "8c6a3a")
    suit(f, broad=1.3, limbs=1.22, waist=1.08, thighs=0.8)
    hand(f)
    bronze = cast(rgb("a37a3e"), edge=1.6, cloud=0.2, scale=5, foot=1)
    bone_ = cast(rgb("d8ccb0"), edge=1.2, cloud=0.2, scale=5, foot=1)
    # All weight is above: a bull's neck, horns as wide as the shoulders, thin shins on hooves.
    f.put(
        block(
            [
                (1.1, 0.24, 0.2),
                (1.2, 0.34, 0.28, 0, 0.012),
                (1.36, 0.46, 0.34, 0, 0.012),
                (1.47, 0.4, 0.3, 0, -0.015),
                (1.56, 0.2, 0.2, 0, -0.03),
            ],
            0.46,
            3,
            0.012,
        ),
        "chest",
    )
    f.put(
        tube([(1.68, 0.08, 0.09, 0, 0.0), (1.58, 0.13, 0.13, 0, -0.025), (1.5, 0.18, 0.15, 0, -0.03)], 14),
        "neck",
        f.deep,
        smooth=60,
    )
    f.pair(
        lambda: block(
            [
                (1.28, 0.12, 0.14, 0.27, 0),
                (1.35, 0.18, 0.2, 0.29, 0),
                (1.48, 0.18, 0.2, 0.285, 0),
                (1.56, 0.09, 0.11, 0.25, 0),
            ],
            0.46,
            3,
            0.01,
        ),
        "upper_arm",
        bronze,
    )
    f.pair(
        lambda: block(
            [
                (0.9, 0.1, 0.11, 0.216, 0),
                (0.94, 0.13, 0.14, 0.22, 0),
                (1.06, 0.15, 0.155, 0.224, 0),
                (1.1, 0.12, 0.13, 0.222, 0),
            ],
            0.42,
            2,
            0.008,
        ),
        "forearm",
        bronze,
    )
    belt(f, 1.1, bronze)
    for i in range(7):  # strips of leather
        a = pi / 2 + (i - 3) * 0.36
        x, z = 0.17 * cos(a), 0.135 * sin(a)
        f.put(
            block([(0.72, 0.05, 0.016, x * 1.25, z * 1.25), (0.94, 0.056, 0.016, x, z)], 0.2, 1, 0.004),
            "pelvis",
            f.deep,
        )
    f.pair(
        lambda: block(
            [
                (0.56, 0.16, 0.178, 0.108, 0.005),
                (0.66, 0.2, 0.22, 0.128, 0),
                (0.82, 0.22, 0.23, 0.132, -0.004),
                (0.88, 0.206, 0.214, 0.124, -0.004),
            ],
            0.46,
            3,
            0.01,
        ),
        "thigh",
    )
    f.pair(
        lambda: tube(
            [
                (0.5, 0.075, 0.085, 0.1, 0),
                (0.4, 0.085, 0.095, 0.1, -0.01),
                (0.28, 0.067, 0.076, 0.1, -0.012),
                (0.16, 0.05, 0.055, 0.1, 0),
            ],
            12,
        ),
        "shin",
        smooth=60,
    )
    f.pair(
        lambda: Shape()
        .lathe([(0.1, 0.19), (0.092, 0.24), (0.076, 0.262)], 10, centre=(0.1, -0.004))
        .lathe([(0.072, 0.12), (0.1, 0.19)], 10, centre=(0.1, 0)),
        "shin",
        f.deep,
        smooth=40,
    )
    for gap in (-1, 1):  # cloven
        f.pair(
            lambda: Shape()
            .prism(
                [
                    (0.1 + gap * 0.006, -0.07),
                    (0.1 + gap * 0.058, -0.055),
                    (0.1 + gap * 0.068, 0.03),
                    (0.1 + gap * 0.05, 0.13),
                    (0.1 + gap * 0.02, 0.162),
                    (0.1 + gap * 0.006, 0.12),
                ],
                0,
                0.11,
                top=1.0,
            )
            .push(lambda p: (0.1 + (p.x - 0.1) * (1 - 2.2 * p.y), p.y, p.z * (1 - 3.5 * p.y)))
            .bevel(0.006, sharp=35),
            "foot",
            f.steel,
            smooth=35,
        )
    head_rows = [
        (-0.09, 1.73, 0.085, 0.08),
        (0.0, 1.735, 0.118, 0.105),
        (0.1, 1.7, 0.1, 0.095),
        (0.19, 1.645, 0.072, 0.068),
        (0.235, 1.625, 0.07, 0.058),
        (0.25, 1.62, 0.05, 0.04),
    ]
    f.put(
        Shape()
        .loft(
            [
                [
                    (x * w, y + dy * h, z)
                    for x, dy in ((-1, -0.2), (-0.8, 0.7), (0, 1), (0.8, 0.7), (1, -0.2), (0.6, -1), (-0.6, -1))
                ]
                for z, y, w, h in head_rows
            ]
        )
        .bevel(0.01, sharp=25),
        "head",
        smooth=38,
    )
    horn = [(0.08, 1.79, 0.0), (0.2, 1.815, -0.01), (0.31, 1.85, 0.01), (0.37, 1.94, 0.04), (0.37, 2.04, 0.075)]
    f.pair(
        lambda: Shape().tube(horn, [0.05, 0.046, 0.037, 0.023, 0.004], sides=9),
        lambda s: (lambda p: [("head", 1.0)]),
        bone_,
        smooth=55,
    )
    f.pair(
        lambda: Shape().tube(
            [(0.1, 1.74, -0.02), (0.19, 1.72, -0.03), (0.24, 1.69, -0.02)], [0.03, 0.036, 0.006], sides=6, flat=0.5
        ),
        lambda s: (lambda p: [("head", 1.0)]),
        f.deep,
        smooth=50,
    )
    for sign in (-1, 1):
        f.glow(Shape().ball((sign * 0.072, 1.735, 0.118), (0.018, 0.015, 0.022), detail=1), "head")
    f.put(
        Shape().tube(
            [(0.03 * cos(a), 1.575 + 0.03 * sin(a), 0.25) for a in [pi * 0.15 - i * pi * 1.3 / 8 for i in range(9)]],
            0.007,
            sides=5,
            up=(0, 0, 1),
        ),
        "head",
        bronze,
        smooth=60,
        near=True,
    )
    return f
