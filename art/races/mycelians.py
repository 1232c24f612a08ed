"""Mycelians: gills for a skirt, and two hats to choose from."""

from math import cos, pi, sin, tau

from armour import boots, colour, hand, limbs, suit
from figure import Figure, block, skirt, tube
from shape import Shape


def mycelians_colours():
    return Figure("mycelians", colour(0.98, 0.9, 0.32))


def mycelians():
    f = Figure("mycelians", colour(0.98, 0.9, 0.32))
    suit(f, broad=0.86, limbs=0.84, waist=0.9)
    hand(f)
    boots(f, None, 0.95)
    limbs(f, 0.84, corner=0.48, thighs=False)
    # Gills hang down as a skirt. The hat is a model of its own: a beret or a tricorne.
    for i in range(18):
        a = tau * (i + 0.5) / 18
        out = (cos(a), sin(a))
        gill = Shape().loft(
            [
                [
                    (out[0] * r - out[1] * s * w, y, out[1] * r + out[0] * s * w)
                    for r, s in ((r0, -1), (r1, -1), (r1, 1), (r0, 1))
                ]
                for y, r0, r1, w in (
                    (1.04, 0.1, 0.155, 0.016),
                    (0.9, 0.12, 0.245, 0.02),
                    (0.72, 0.2, 0.315, 0.015),
                    (0.69, 0.24, 0.31, 0.008),
                )
            ]
        )
        f.put(gill.bevel(0.004), skirt, f.armour if i % 2 else f.light, smooth=25)
    f.put(
        tube(
            [
                (1.08, 0.14, 0.115, 0, 0),
                (1.05, 0.172, 0.145, 0, 0),
                (1.0, 0.175, 0.148, 0, 0),
                (0.98, 0.15, 0.13, 0, 0),
            ],
            18,
        ),
        "pelvis",
        f.deep,
    )
    f.put(
        block(
            [(1.14, 0.19, 0.16), (1.22, 0.25, 0.21), (1.36, 0.3, 0.24), (1.44, 0.25, 0.2), (1.47, 0.15, 0.15)],
            0.48,
            3,
            0.01,
        ),
        "chest",
    )
    f.pair(lambda: Shape().ball((0.225, 1.42, 0), (0.075, 0.08, 0.08), detail=1), "upper_arm", smooth=60)
    for x, y, r in ((0.05, 1.35, 0.026), (-0.06, 1.3, 0.02), (0.0, 1.24, 0.017)):
        f.put(Shape().ball((x, y, 0.115), (r, r, 0.02), detail=1), "chest", f.light, smooth=60, near=True)
    f.put(
        tube(
            [
                (1.79, 0.07, 0.08, 0, 0),
                (1.74, 0.094, 0.106, 0, 0),
                (1.66, 0.1, 0.112, 0, 0),
                (1.58, 0.086, 0.095, 0, 0.004),
                (1.53, 0.06, 0.065, 0, 0),
            ],
            14,
        ),
        "head",
        f.deep,
        smooth=60,
    )
    for sign in (-1, 1):
        f.glow(Shape().ball((sign * 0.042, 1.672, 0.098), (0.026, 0.034, 0.02), detail=1), "head")
    return f


def beret():
    f = mycelians_colours()
    cap = [(0.1, 1.76), (0.24, 1.775), (0.285, 1.81), (0.275, 1.85), (0.2, 1.905), (0.09, 1.935), (0.02, 1.94)]
    shape = Shape().lathe(cap, 20).push(lambda p: (p.x + 0.14 * (p.y - 1.76), p.y + 0.1 * p.x, p.z * 0.95 - 0.02))
    f.put(shape, "head", smooth=60)
    for x, y, z, r in (
        (0.02, 1.93, 0.07, 0.045),
        (0.17, 1.9, 0.0, 0.036),
        (-0.13, 1.86, 0.07, 0.032),
        (0.07, 1.92, -0.13, 0.038),
    ):
        f.put(Shape().ball((x, y, z), (r, r * 0.5, r), detail=1), "head", f.light, smooth=60)
    for i in range(20):
        a = tau * i / 20
        f.put(
            Shape().loft(
                [
                    [
                        (
                            cos(a) * r - sin(a) * s * 0.004,
                            y + 0.1 * cos(a) * r,
                            sin(a) * r * 0.95 + cos(a) * s * 0.004 - 0.02,
                        )
                        for r, s in ((0.1, -1), (0.25, -1), (0.25, 1), (0.1, 1))
                    ]
                    for y in (1.748, 1.775)
                ]
            ),
            "head",
            f.deep,
            near=True,
        )
    return f


def tricorne():
    f = mycelians_colours()
    crown = [(0.105, 1.765), (0.125, 1.79), (0.12, 1.87), (0.08, 1.92), (0.02, 1.93)]
    f.put(Shape().lathe(crown, 18), "head", smooth=60)
    rows = []
    for k, (out, up) in enumerate(((0.1, 0.0), (0.2, 0.012), (0.285, 0.03), (0.295, 0.05), (0.2, 0.04), (0.105, 0.03))):
        row = []
        for i in range(24):
            a = tau * i / 24 + pi / 2
            corner = 0.5 + 0.5 * cos(3 * (a - pi / 2))  # three corners, one ahead
            fold = (1 - corner) * (1 if k in (2, 3) else 0.3 if k in (1, 4) else 0)
            r = out * (1 - 0.45 * fold)
            row.append((r * cos(a), 1.765 + up + 0.13 * fold, r * sin(a)))
        rows.append(row)
    f.put(Shape().loft(rows + rows[:1], caps=False), "head", smooth=45)
    f.put(Shape().lathe([(0.122, 1.79), (0.13, 1.795), (0.13, 1.82), (0.122, 1.825)], 18), "head", f.deep)
    return f
