"""Selenites: narrow and tall, in a mantle."""

from math import cos, pi, sin, tau

from armour import belt, boots, colour, hand, limbs, suit
from figure import Figure, block, tube
from shape import Shape


def mantle(p):
    """Hangs from the shoulders; the legs take its hem along."""
    high = min(1, max(0, (p[1] - 0.7) / 0.6))
    low = min(1, max(0, (1 - p[1]) / 0.5)) * 0.6 * (1 - high)
    left = min(1, max(0, 0.5 + p[0] / 0.3))
    return [("chest", high), ("pelvis", 1 - high - low), ("thigh_l", low * left), ("thigh_r", low * (1 - left))]


def selenites():
    f = Figure("selenites", colour(0.78, 0.86, 1.0, 1.0), "1a1d26")
    suit(f, broad=0.78, limbs=0.8, waist=0.8, thighs=0.8)
    hand(f)
    boots(f, None, 0.88)
    limbs(f, 0.78, corner=0.48)
    # Narrow and tall; a mantle falls from the shoulders to below the knees.
    f.put(
        block(
            [(1.1, 0.19, 0.17), (1.24, 0.25, 0.21), (1.37, 0.28, 0.22), (1.45, 0.22, 0.18), (1.5, 0.13, 0.14)],
            0.48,
            3,
            0.01,
        ),
        "chest",
    )
    belt(f, 0.84, f.armour)
    rows = []
    for y, wide, deep, thick in (
        (1.5, 0.12, 0.12, 0.03),
        (1.45, 0.19, 0.13, 0.03),
        (1.37, 0.175, 0.15, 0.022),
        (1.25, 0.16, 0.165, 0.022),
        (1.12, 0.162, 0.18, 0.02),
        (1.0, 0.165, 0.195, 0.018),
        (0.86, 0.175, 0.205, 0.017),
        (0.72, 0.185, 0.21, 0.016),
        (0.58, 0.192, 0.215, 0.014),
        (0.46, 0.197, 0.22, 0.012),
    ):
        # It stays between the elbows. The collar lies on it, so its folds begin below the collar.
        angles = [pi + (i / 12) * pi for i in range(13)]
        fold = 0.2 * min(1, max(0, (1.45 - y) / 0.7))
        outer = [(wide * cos(a), y, deep * sin(a) * (1 + fold * (i % 2))) for i, a in enumerate(angles)]
        inner = [((wide - thick) * cos(a), y, (deep - thick) * sin(a)) for a in reversed(angles)]
        rows.append(outer + inner)
    f.put(Shape().loft(rows), mantle, f.light, smooth=45)
    # Balls over the shoulders hide the open end of a raised arm.
    f.pair(lambda: Shape().ball((0.195, 1.412, 0), (0.074, 0.084, 0.078), detail=1), "upper_arm", smooth=70)
    f.put(
        tube(
            [(1.55, 0.09, 0.1, 0, 0), (1.5, 0.165, 0.15, 0, 0), (1.475, 0.165, 0.15, 0, 0), (1.46, 0.12, 0.1, 0, 0)],
            24,
        ),
        "chest",
        f.deep,
    )
    # The head is long, like an egg with a moon in front.
    f.put(
        tube(
            [
                (2.03, 0.014, 0.02, 0, -0.045),
                (2.0, 0.046, 0.058, 0, -0.04),
                (1.92, 0.08, 0.1, 0, -0.025),
                (1.8, 0.1, 0.122, 0, -0.008),
                (1.69, 0.098, 0.116, 0, 0.004),
                (1.59, 0.07, 0.084, 0, 0.012),
                (1.54, 0.045, 0.055, 0, 0.01),
            ],
            16,
        ),
        "head",
        smooth=60,
    )
    face = Shape().loft(
        [
            [
                (0.062 * cos(tau * i / 14), 1.69 + 0.085 * sin(tau * i / 14), z - 0.02 * abs(cos(tau * i / 14)))
                for i in range(14)
            ]
            for z in (0.1, 0.126)
        ]
    )
    f.glow(face, "head")
    crescent = [(0.082 * cos(a), 1.72 + 0.105 * sin(a)) for a in [0.1 + 2.94 * i / 10 for i in range(11)]] + [
        (0.066 * cos(a), 1.7 + 0.09 * sin(a)) for a in [3.04 - 2.94 * i / 10 for i in range(11)]
    ]
    f.put(Shape().plate(crescent, 0.09, 0.132), "head", f.deep, near=True)
    return f
