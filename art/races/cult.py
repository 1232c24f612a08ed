"""The Cult: a robe to the knee, a pointed hood, a ring of light."""

from math import atan2, cos, sin, tau

from armour import boots, colour, hand, hood, in_hood, mantle, pleats, ridge, sleeves, suit
from figure import Figure, chain, skirt, tube
from paint import times
from shape import Shape

EYES = 1.685
HOOD = (
    (-0.18, 0.008, 0.01, 1.97, 0),
    (-0.13, 0.075, 0.13, 1.74, 0.13),
    (-0.06, 0.128, 0.155, 1.68, 0.13),
    (0.04, 0.142, 0.165, 1.665, 0.1),
    (0.12, 0.132, 0.165, 1.665, 0.08),
    (0.175, 0.112, 0.155, 1.668, 0.07),
    (0.181, 0.1, 0.143, 1.668, 0.066),
    (0.16, 0.095, 0.135, 1.668, 0.05),
    (0.05, 0.1, 0.13, 1.67, 0.02),
    (0.0, 0.055, 0.09, 1.67, 0),
)


PINK = colour(1.0, 0.56, 0.66)


def cult():
    f = Figure("cult", PINK, "1c1218")
    suit(f, broad=0.86, limbs=0.86, waist=0.86)
    hand(f)
    boots(f, f.deep, 0.9)
    f.pair(  # breeches of the same cloth: a leg that parts the robe looks like a fold of it
        lambda: tube(
            [
                (0.88, 0.076, 0.088, 0.102, 0),
                (0.6, 0.062, 0.07, 0.1, 0),
                (0.53, 0.06, 0.067, 0.1, 0.002),  # here and below as the suit, which stays inside when a knee bends
                (0.48, 0.06, 0.067, 0.1, 0),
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
        row = []
        for i in range(40):
            a = tau * i / 40
            out = pleats(a, y, 0.15)
            # Flat in front: a knee that comes up lifts no more of it than it must.
            row.append((wide * out * cos(a), y, deep * out * sin(a) * (0.76 if y < 0.9 and i < 20 else 1)))
        rows.append(row)
    cloth = lambda spot: times(f.armour(spot), 0.6 + 0.5 * ridge(atan2(spot.at[2], spot.at[0]), spot.at[1]))
    f.put(Shape().loft(rows), skirt, cloth, smooth=62)
    f.put(
        mantle([0] * 28, wide=0.86, long=0.62),
        "chest",
        lambda spot: (0, 0, 0) if spot.at[1] > 1.525 else f.armour(spot),  # it closes the hood from below
        smooth=62,
    )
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
                (1.43, 0.074, 0.08, 0.206, 0),
                (1.25, 0.075, 0.08, 0.215, 0),
                (1.13, 0.072, 0.078, 0.215, 0),
            ],
            12,
        ),
        "upper_arm",
        smooth=60,
    )
    f.pair(lambda: Shape().ball((0.215, 1.14, 0), (0.073, 0.073, 0.079), detail=1), "forearm", smooth=70)  # elbows
    sleeves(
        f,
        [
            (1.15, 0.07, 0.076, 0.215, 0),
            (1.06, 0.087, 0.096, 0.22, -0.002),
            (0.99, 0.082, 0.09, 0.219, -0.002),
            (0.956, 0.056, 0.063, 0.214, 0),
            (0.953, 0.064, 0.071, 0.214, 0),
            (0.915, 0.06, 0.067, 0.214, 0),
        ],
        deep=0.04,
        smooth=62,
        folds=0.1,
        cuff=0.039,
    )
    f.put(hood(HOOD), "head", lambda spot: (0, 0, 0) if in_hood(spot, EYES) else f.armour(spot), smooth=55)
    f.put(Shape().ball((0, 1.67, 0.045), (0.07, 0.115, 0.06), detail=1), "head", f.suit, "suit", smooth=70)
    for sign in (-1, 1):
        f.glow(Shape().ball((sign * 0.032, EYES, 0.103), (0.018, 0.012, 0.012), detail=1), "head")
    return f


def ring():
    """A body of its own: it fades where the camera comes close."""
    f, halo = Figure("ring", PINK), Shape()
    rows = [
        [(r * cos(tau * i / 28), 1.74 + r * sin(tau * i / 28), z) for i in range(28)]
        for r, z in ((0.27, -0.155), (0.295, -0.155), (0.295, -0.175), (0.27, -0.175))
    ]
    halo.loft(rows + rows[:1], caps=False)
    f.glow(halo, "head")
    return f
