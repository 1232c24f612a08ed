"""Cybers: suits and a screen for a face; and their agents."""

from math import cos, pi, sin, tau

from armour import boots, colour, hand, suit, visor_band
from figure import Figure, block, skirt, tube
from paint import rgb
from shape import Shape


def coat(f, length, flare, paint, front=0.05):
    """Skirts of a coat, open in front, from the belt down to `length`."""
    rows = []
    top = 1.06
    for k in range(5):
        t = k / 4
        y = top + (length - top) * t
        wide, deep = 0.17 + flare * t, 0.135 + flare * 0.75 * t
        gap = front + 0.3 * t
        angles = [pi / 2 + gap + (tau - 2 * gap) * i / 18 for i in range(19)]
        outer = [(wide * cos(a), y, deep * sin(a)) for a in angles]
        inner = [((wide - 0.018) * cos(a), y, (deep - 0.018) * sin(a)) for a in reversed(angles)]
        rows.append(outer + inner)
    f.put(Shape().loft(rows), lambda p: skirt(p, 0.9, 0.9), paint, smooth=45)


def suited(f, cloth, lapel):
    """A suit with lapels and a tie."""
    suit(f, broad=1.0, limbs=0.94, waist=0.95, thighs=0.84)
    hand(f)
    boots(f, f.deep, 0.92)
    coat(f, 0.7, 0.09, cloth, 0.2)
    f.put(
        block(
            [(1.03, 0.33, 0.26), (1.16, 0.32, 0.25), (1.34, 0.4, 0.28), (1.44, 0.37, 0.24), (1.475, 0.2, 0.17)],
            0.4,
            2,
            0.008,
        ),
        "chest",
        cloth,
    )
    for sign in (-1, 1):
        out = [
            (sign * x, y)
            for x, y in ((0.01, 1.12), (0.075, 1.3), (0.12, 1.345), (0.095, 1.375), (0.075, 1.46), (0.045, 1.46))
        ]
        f.put(Shape().plate(out, 0.125, 0.147).bevel(0.004), "chest", lapel, smooth=20)
    f.put(Shape().plate([(-0.045, 1.46), (0.045, 1.46), (0.005, 1.13), (-0.005, 1.13)], 0.125, 0.14), "chest", f.light)
    f.put(
        Shape().plate(
            [(-0.02, 1.46), (0.02, 1.46), (0.012, 1.42), (0.022, 1.24), (0, 1.19), (-0.022, 1.24), (-0.012, 1.42)],
            0.13,
            0.152,
        ),
        "chest",
        f.suit,
        "suit",
        near=True,
    )
    f.pair(
        lambda: block(
            [
                (1.16, 0.11, 0.12, 0.215, 0),
                (1.34, 0.135, 0.15, 0.222, 0),
                (1.45, 0.14, 0.15, 0.22, 0),
                (1.49, 0.08, 0.1, 0.2, 0),
            ],
            0.4,
            2,
            0.008,
        ),
        "upper_arm",
        cloth,
    )
    f.pair(
        lambda: block(
            [
                (0.9, 0.085, 0.098, 0.214, 0),
                (1.02, 0.107, 0.114, 0.216, 0),
                (1.14, 0.108, 0.116, 0.214, 0),
                (1.175, 0.088, 0.094, 0.212, 0),  # round: a bent elbow shows its end
                (1.195, 0.045, 0.05, 0.212, 0),
            ],
            0.42,
            2,
            0,
        ),
        "forearm",
        cloth,
        smooth=60,
    )
    f.pair(
        lambda: block([(0.878, 0.078, 0.09, 0.213, 0), (0.905, 0.08, 0.092, 0.214, 0)], 0.42, 2, 0.004),
        "forearm",
        f.light,
        near=True,
    )
    f.pair(
        lambda: block(
            [(0.54, 0.14, 0.155, 0.104, 0), (0.7, 0.15, 0.165, 0.102, 0), (0.84, 0.15, 0.165, 0.102, 0)], 0.42, 2, 0.006
        ),
        "thigh",
        lapel,
    )
    f.pair(
        lambda: block(
            [(0.13, 0.12, 0.135, 0.102, 0), (0.3, 0.13, 0.145, 0.102, 0), (0.5, 0.135, 0.15, 0.102, 0)], 0.42, 2, 0.006
        ),
        "shin",
        lapel,
    )


def cybers():
    f = Figure("cybers", colour(0.2, 0.92, 0.78), "15191b")
    suited(f, f.armour, f.deep)
    # A flat screen for a face, wider than a head.
    f.put(
        block(
            [
                (1.56, 0.36, 0.07, 0, 0.03),
                (1.575, 0.39, 0.085, 0, 0.03),
                (1.81, 0.39, 0.085, 0, 0.03),
                (1.825, 0.36, 0.07, 0, 0.03),
            ],
            0.3,
            2,
            0.01,
        ),
        "head",
        f.deep,
    )
    f.put(block([(1.59, 0.2, 0.1, 0, -0.05), (1.78, 0.2, 0.1, 0, -0.05)], 0.2, 1, 0.012), "head", f.steel)
    for low, high, left, right in ((1.7, 1.745, -0.11, -0.05), (1.7, 1.745, 0.05, 0.11), (1.62, 1.635, -0.09, 0.09)):
        f.glow(Shape().box((left, low, 0.07), (right, high, 0.078)), "head")
    f.put(block([(1.585, 0.35, 0.008, 0, 0.071), (1.8, 0.35, 0.008, 0, 0.071)], 0.3, 1, 0), "head", f.suit, "suit")
    return f


def support():
    """Light grey, so that any tint shows."""
    f = Figure("support", rgb("b9bcc2"), "2a2c30")
    suited(f, f.armour, f.deep)
    f.put(
        tube(
            [
                (1.84, 0.03, 0.035, 0, 0),
                (1.82, 0.07, 0.085, 0, 0),
                (1.74, 0.1, 0.115, 0, 0),
                (1.64, 0.098, 0.112, 0, 0.004),
                (1.57, 0.074, 0.086, 0, 0.008),
                (1.535, 0.05, 0.058, 0, 0.006),
            ],
            16,
        ),
        "head",
        smooth=60,
    )
    f.glow(visor_band(1.69, 0.103, 0.119, 0.024), "head")
    return f
