"""Reptilians: a head far ahead, a crest, a tail."""

from math import cos, sin

from armour import belt, boots, colour, hand, limbs, suit
from figure import Figure, block, chain, skirt, tube
from shape import Shape


def reptilians():
    f = Figure("reptilians", colour(0.42, 0.68, 1.0))
    suit(f, broad=0.96, waist=0.88, thighs=0.84)
    hand(f)
    limbs(f, 0.95, corner=0.45)
    boots(f, f.armour, 1.15)
    belt(f, 0.94)
    f.put(
        block(
            [
                (1.14, 0.2, 0.17),
                (1.22, 0.28, 0.24, 0, 0.01),
                (1.36, 0.36, 0.27, 0, 0.012),
                (1.44, 0.3, 0.23, 0, 0),
                (1.475, 0.18, 0.16),
            ],
            0.48,
            3,
            0.01,
        ),
        "chest",
    )
    for i in range(4):
        f.put(
            block(
                [
                    (1.16 + 0.07 * i, 0.13 + 0.02 * i, 0.03, 0, 0.1 + 0.014 * i),
                    (1.215 + 0.07 * i, 0.15 + 0.02 * i, 0.03, 0, 0.118 + 0.012 * i),
                ],
                0.4,
                1,
                0.006,
            ),
            "chest",
            f.light,
            near=True,
        )
    # Fins on the shoulders, and the head far ahead.
    f.pair(
        lambda: block(
            [
                (1.34, 0.1, 0.12, 0.235, 0),
                (1.4, 0.14, 0.16, 0.24, 0),
                (1.47, 0.12, 0.14, 0.232, 0),
                (1.5, 0.06, 0.08, 0.215, 0),
            ],
            0.48,
            2,
            0.008,
        ),
        "upper_arm",
    )
    f.pair(
        lambda: Shape().tube(
            [(0.25, 1.43, -0.02), (0.33, 1.52, -0.07), (0.36, 1.64, -0.13)], [0.05, 0.036, 0.004], sides=6, flat=0.45
        ),
        "upper_arm",
        f.light,
        smooth=30,
    )
    f.pair(
        lambda: Shape().tube(
            [(0.25, 1.08, -0.03), (0.31, 1.12, -0.08), (0.35, 1.2, -0.13)], [0.036, 0.026, 0.003], sides=6, flat=0.45
        ),
        "forearm",
        f.light,
        smooth=30,
    )
    f.put(
        tube(
            [
                (1.66, 0.07, 0.075, 0, 0.0),
                (1.58, 0.07, 0.078, 0, -0.004),
                (1.5, 0.085, 0.085, 0, -0.012),
                (1.45, 0.12, 0.1, 0, -0.01),
            ],
            12,
        ),
        chain(("head", 1.6), ("neck", 1.5), ("chest", 0)),
        f.deep,
        smooth=60,
    )
    skull = Shape().loft(
        [
            [
                (x * w, y + dy * h, z)
                for x, dy in ((-1, -0.3), (-0.75, 0.7), (0, 1), (0.75, 0.7), (1, -0.3), (0.5, -1), (-0.5, -1))
            ]
            for z, y, w, h in (
                (-0.12, 1.67, 0.055, 0.05),
                (-0.07, 1.68, 0.1, 0.1),
                (0.04, 1.69, 0.112, 0.105),
                (0.13, 1.665, 0.088, 0.075),
                (0.23, 1.63, 0.06, 0.048),
                (0.275, 1.62, 0.036, 0.03),
            )
        ]
    )
    f.put(skull.bevel(0.01, sharp=25), "head", smooth=35)
    f.put(
        Shape()
        .loft(
            [
                [(x * w, y + dy * h, z) for x, dy in ((-1, 1), (1, 1), (0.8, -1), (-0.8, -1))]
                for z, y, w, h in ((-0.02, 1.6, 0.07, 0.03), (0.12, 1.585, 0.062, 0.024), (0.24, 1.585, 0.038, 0.015))
            ]
        )
        .bevel(0.006),
        "head",
        f.deep,
    )
    for i in range(6):  # a crest from the brow down the neck
        a = 0.25 + 0.42 * i
        root = (0, 1.69 + 0.1 * cos(a), -0.11 * sin(a) + 0.02)
        tip = (0, 1.69 + (0.32 - 0.03 * i) * cos(a), -(0.3 - 0.02 * i) * sin(a) - 0.02)
        f.put(
            Shape().tube(
                [root, [(p + q) / 2 for p, q in zip(root, tip)], tip],
                [0.05, 0.036, 0.004],
                sides=6,
                flat=0.4,
                up=(1, 0, 0),
            ),
            "head" if i < 4 else "neck",
            f.light,
            smooth=30,
        )
    for sign in (-1, 1):
        f.glow(
            Shape()
            .box((min(sign * 0.06, sign * 0.1), 1.695, 0.07), (max(sign * 0.06, sign * 0.1), 1.72, 0.128))
            .turned("z", -14 * sign, (sign * 0.08, 1.7, 0)),
            "head",
        )
    # It curls round the left leg and swings with it, so that it lies down with him.
    tail = [
        (0, 0.95, -0.09),
        (0.02, 0.84, -0.19),
        (0.08, 0.7, -0.25),
        (0.19, 0.57, -0.26),
        (0.33, 0.48, -0.2),
        (0.46, 0.46, -0.1),
    ]
    f.put(Shape().tube(tail, [0.085, 0.082, 0.07, 0.052, 0.034, 0.006], sides=9), skirt, smooth=50)
    return f
