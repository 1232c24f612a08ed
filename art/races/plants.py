"""Plants: leaves, and two flowers to choose from for a face."""

from math import cos, pi, sin, tau

from armour import boots, colour, hand, limbs, suit
from figure import Figure, block, skirt, tube
from paint import cast, rgb
from shape import Shape


def plants_colours():
    return Figure("plants", colour(0.98, 0.36, 0.8))


def plants():
    f = Figure("plants", colour(0.98, 0.36, 0.8), "14201a", "3f6b38")
    green = cast(rgb("4f8a44"), edge=1.4, cloud=0.2, scale=5, foot=1)
    suit(f, broad=0.8, limbs=0.78, waist=0.74, thighs=0.8)
    hand(f)
    boots(f, green, 0.9)
    limbs(f, 0.78, corner=0.48)
    f.put(
        block(
            [(1.1, 0.15, 0.14), (1.22, 0.23, 0.2), (1.35, 0.28, 0.22), (1.43, 0.22, 0.18), (1.47, 0.13, 0.14)],
            0.48,
            3,
            0.01,
        ),
        "chest",
    )

    def leaf(root, out, length, wide, rise, drop):
        """From a point along a direction (x, z), up by `rise`, its tip down by `drop`."""
        side = (-out[1], out[0])
        rows = []
        for t, w in ((0, 0.3), (0.3, 0.9), (0.6, 1.0), (0.85, 0.55), (1, 0.04)):
            y = root[1] + rise * sin(t * pi * 0.75) - drop * t * t
            x, z = root[0] + out[0] * length * t, root[2] + out[1] * length * t
            rows.append(
                [
                    (x - side[0] * wide * w, y + 0.02 * w, z - side[1] * wide * w),
                    (x, y - 0.008, z),
                    (x + side[0] * wide * w, y + 0.02 * w, z + side[1] * wide * w),
                    (x, y + 0.008, z),
                ]
            )
        return Shape().loft(rows)

    for i in range(9):  # a collar of leaves, and a short skirt
        a = tau * (i + 0.5) / 9
        f.put(
            leaf((0.07 * cos(a), 1.47, 0.06 * sin(a)), (cos(a), sin(a)), 0.33, 0.07, 0.09, 0.16),
            "chest",
            green,
            smooth=30,
        )
    for i in range(8):
        a = tau * (i + 0.5) / 8
        f.put(
            leaf((0.11 * cos(a), 1.02, 0.09 * sin(a)), (cos(a), sin(a)), 0.15, 0.065, 0.02, 0.3),
            skirt,
            green,
            smooth=30,
        )
    f.put(
        tube(
            [
                (1.8, 0.05, 0.06, 0, -0.02),
                (1.75, 0.082, 0.09, 0, -0.02),
                (1.66, 0.09, 0.095, 0, -0.015),
                (1.57, 0.066, 0.072, 0, -0.01),
                (1.52, 0.045, 0.05, 0, -0.01),
            ],
            12,
        ),
        "head",
        green,
        smooth=60,
    )
    return f


def blossom():
    f = plants_colours()
    for layer, (count, length, wide, z, tilt) in enumerate(
        ((8, 0.26, 0.085, 0.045, 0.02), (8, 0.17, 0.062, 0.075, 0.05))
    ):
        for i in range(count):
            a = tau * (i + 0.5 * layer) / count + pi / 2
            out, side = (cos(a), sin(a)), (-sin(a), cos(a))
            rows = []
            for t, w in ((0.12, 0.45), (0.45, 0.95), (0.75, 1.0), (0.93, 0.6), (1.0, 0.15)):
                at = (out[0] * length * t, 1.685 + out[1] * length * t, z + tilt * t - 0.05 * t * t)
                rows.append(
                    [
                        (at[0] - side[0] * wide * w, at[1] - side[1] * wide * w, at[2] + 0.012),
                        (at[0], at[1], at[2] - 0.01),
                        (at[0] + side[0] * wide * w, at[1] + side[1] * wide * w, at[2] + 0.012),
                        (at[0], at[1], at[2] + 0.006),
                    ]
                )
            f.put(Shape().loft(rows), "head", f.armour if layer == 0 else f.light, smooth=30)
    f.glow(Shape().ball((0, 1.685, 0.085), (0.058, 0.058, 0.032), detail=2), "head")
    return f


def succulent():
    f = plants_colours()
    green = cast(rgb("5f9a6a"), edge=1.4, cloud=0.2, scale=5, foot=1)
    for layer, (count, length, wide, z) in enumerate(
        ((9, 0.24, 0.06, 0.02), (8, 0.18, 0.05, 0.06), (6, 0.115, 0.036, 0.09))
    ):
        for i in range(count):
            a = tau * (i + 0.5 * layer) / count + pi / 2
            at = lambda t, up: (cos(a) * length * t, 1.685 + sin(a) * length * t, z + up)
            f.put(
                Shape().tube(
                    [at(0.15, 0), at(0.5, 0.012), at(0.8, 0.03), at(1, 0.06)],
                    [wide * 0.6, wide, wide * 0.75, 0.004],
                    sides=6,
                    flat=0.42,
                    up=(0, 0, 1),
                ),
                "head",
                green if layer < 2 else f.armour,
                smooth=40,
            )
    f.glow(Shape().ball((0, 1.685, 0.105), (0.036, 0.036, 0.026), detail=1), "head")
    return f
