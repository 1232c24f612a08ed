"""What fighters of several races wear."""

from math import copysign, cos, pi, sin, tau

from clips import smooth
from figure import block, chain, mirror, tube
from paint import rgb, times
from shape import Shape


def colour(r, g, b, strength=0.72):
    """The colour of a name, as paint: a little deeper than on a screen."""
    linear = rgb("%02x%02x%02x" % tuple(round(255 * c) for c in (r, g, b)))
    return times(linear, strength)


def visor_band(y, wide, z, high=0.05, sag=0.0):
    """A bright band over the front of a head."""
    path = [(wide * sin(a), z * cos(a)) for a in (-1.05, -0.7, -0.35, 0, 0.35, 0.7, 1.05)]
    rows = [
        [(x, y + dy - sag * (1 - abs(x) / wide), pz + push) for x, pz in path]
        for dy, push in ((-high / 2, -0.012), (-high / 2, 0.006), (high / 2, 0.004), (high / 2, -0.012))
    ]
    shape = Shape()
    shape.loft(rows + rows[:1], caps=False, closed=False)
    return shape


# The paths of fingers and thumbs round the middle of a grip: out to the back of the hand, ahead, and up for thumbs.
CLOSED = [(0.036, -0.01), (0.0375, 0.016), (0.024, 0.034), (0.002, 0.0345), (-0.019, 0.024), (-0.029, 0.004)]
AT_TRIGGER = [(0.036, -0.008), (0.036, 0.024), (0.03, 0.042), (0.014, 0.05), (-0.002, 0.049), (-0.012, 0.044)]
OPEN = [(0.037, -0.008), (0.044, 0.022), (0.036, 0.046), (0.014, 0.056), (-0.008, 0.052), (-0.024, 0.038)]
ALONG = [
    (0.014, -0.05, 0.014),
    (-0.01, -0.036, 0.026),
    (-0.029, -0.012, 0.03),
    (-0.032, 0.014, 0.029),
    (-0.03, 0.03, 0.027),
]
ACROSS = [
    (0.016, -0.05, 0.016),
    (-0.004, -0.044, 0.03),
    (-0.026, -0.024, 0.036),
    (-0.036, 0.0, 0.036),
    (-0.038, 0.016, 0.034),
]


def hand(figure):
    """The right one closes round the grip of a weapon, its index finger at the trigger and its heel behind the grip.
    The left one is open enough to hold the right one, or a weapon from below."""
    def palm(heel):
        return block(
            [
                (0.897, 0.024, 0.03, 0.211, 0.0),  # round, however the wrist bends
                (0.89, 0.046, 0.056, 0.211, 0.0),
                (0.872, 0.054 + heel / 2, 0.076, 0.214 - heel / 4, -0.003),
                (0.84, 0.037 + heel, 0.09, 0.221 - heel / 2, -0.009),
                (0.818, 0.03, 0.092, 0.224, -0.011),
                (0.789, 0.025, 0.087, 0.224, -0.012),
            ],
            0.42,
            2,
            0,
        )

    def fingers(index, others):
        shape = Shape()
        for i, (z, thick) in enumerate(((0.019, 0.0112), (-0.0065, 0.0118), (-0.0295, 0.0114), (-0.0505, 0.0102))):
            # A grip leans back towards the little finger.
            path = [(0.19 + out, 0.802 - ahead - 0.25 * (z - 0.008), z) for out, ahead in (others if i else index)]
            shape.tube(path, [thick * k for k in (1.0, 1.12, 1.0, 1.05, 0.95, 0.7)], sides=7, up=(0, 0, 1))
        return shape

    def thumb(way):
        path = [(0.19 + out, 0.802 - ahead, z) for out, ahead, z in way]
        return Shape().tube(path, [0.018, 0.0175, 0.0145, 0.013, 0.009], sides=7, up=(0, 0, 1))

    def apart(spot):
        """Fingers are dark where they lie side by side."""
        return times(figure.glove(spot), 1.5 - 1.2 * min(1, abs(spot.normal[2]) * 1.1))

    def above(spot):
        """Thumbs stand out from the palm that they lie on."""
        return times(figure.glove(spot), 1.1 + 0.6 * spot.normal[2])

    # The cuff of the glove.
    band = [
        (0.902, 0.026, 0.032, 0.211, 0),
        (0.899, 0.032, 0.038, 0.211, 0),
        (0.884, 0.032, 0.039, 0.211, 0),
        (0.881, 0.026, 0.032, 0.211, 0),
    ]
    figure.pair(lambda: tube(band, 10), "forearm", figure.light, "suit", 60, near=True)
    for bone, heel, index, others, way in (
        ("hand_l", 0.0, OPEN, OPEN, ACROSS),
        ("hand_r", 0.026, AT_TRIGGER, CLOSED, ALONG),
    ):
        turned = mirror if bone == "hand_r" else lambda shape: shape
        figure.put(turned(palm(heel)), bone, figure.glove, "suit", 50)
        figure.put(turned(fingers(index, others)), bone, apart, "suit", 60, near=True)
        figure.put(turned(thumb(way)), bone, above, "suit", 60, near=True)
    # A thin pad on its back, in the colour of the glove: in the first-person view, a plate looks like another thumb.
    pad = [
        (0.868, 0.002, 0.016, 0.238, -0.006),
        (0.856, 0.007, 0.028, 0.238, -0.008),
        (0.832, 0.0085, 0.036, 0.2375, -0.01),
        (0.81, 0.008, 0.036, 0.2365, -0.011),
        (0.798, 0.002, 0.03, 0.235, -0.012),
    ]
    figure.pair(lambda: tube(pad, 6), "hand", lambda spot: times(figure.glove(spot), 1.5), "suit", 60, near=True)


def suit(figure, broad=1.0, limbs=1.0, waist=1.0, sides=14, thighs=1.0, hips=None):
    """What all races wear under their armour. `thighs` are slimmer where plates close round them."""
    b, w, n = 0.92 * broad, 0.94 * waist, 0.92 * limbs
    h = 0.94 * (hips or waist)
    t = n * thighs
    body = [
        (1.53, 0.056, 0.06, 0, -0.012),
        (1.48, 0.064, 0.068, 0, -0.008),
        (1.45, 0.12 * b, 0.08 * b, 0, -0.004),
        (1.4, 0.158 * b, 0.1 * b, 0, 0),
        (1.28, 0.155 * b, 0.106 * b, 0, 0.002),
        (1.14, 0.132 * w, 0.096 * w, 0, 0),
        (1.05, 0.128 * w, 0.094 * w, 0, 0),
        (0.95, 0.155 * h, 0.108 * h, 0, -0.004),
        (0.87, 0.15 * h, 0.108 * h, 0, -0.006),
        (0.81, 0.08, 0.07, 0, -0.004),
    ]
    figure.put(
        tube(body, sides + 2),
        chain(("neck", 1.5), ("chest", 1.26), ("spine", 1.08), ("pelvis", 0), soft=0.05),
        figure.suit,
        "suit",
        60,
    )
    figure.pair(
        lambda: tube(
            [
                (1.48, 0.018, 0.02, 0.204, 0),  # round: a raised arm shows its end
                (1.465, 0.042 * n, 0.045 * n, 0.206, 0),
                (1.43, 0.056 * n, 0.06 * n, 0.208, 0),
                (1.34, 0.054 * n, 0.057 * n, 0.21, 0),
                (1.2, 0.046 * n, 0.048 * n, 0.21, 0),
                (1.15, 0.044 * n, 0.047 * n, 0.21, 0),
                (1.1, 0.046 * n, 0.05 * n, 0.21, 0),
                (1.02, 0.044 * n, 0.048 * n, 0.21, 0),
                (0.91, 0.03 * n, 0.036 * n, 0.21, 0),
                (0.875, 0.016, 0.022, 0.212, 0),
            ],
            sides - 4,
        ),
        lambda s: chain(("upper_arm_" + s, 1.14), ("forearm_" + s, 0.875), ("hand_" + s, 0), soft=0.035),
        lambda spot: (figure.glove if spot.at[1] < 0.95 else figure.deep)(spot),
        "suit",
        60,
    )
    figure.pair(
        lambda: tube(
            [
                (0.96, 0.06 * n, 0.075 * n, 0.1, 0),
                (0.89, 0.086 * n, 0.1 * n, 0.102, 0),
                (0.83, 0.083 * t, 0.096 * t, 0.102, 0),
                (0.76, 0.08 * t, 0.092 * t, 0.102, 0),
                (0.6, 0.064 * t, 0.072 * t, 0.1, 0),
                (0.53, 0.056 * n, 0.06 * n, 0.1, 0.002),
                (0.48, 0.055 * n, 0.06 * n, 0.1, 0),
                (0.4, 0.058 * n, 0.066 * n, 0.1, -0.008),
                (0.28, 0.052 * n, 0.06 * n, 0.1, -0.01),
                (0.14, 0.038, 0.043, 0.1, 0),
                (0.08, 0.038, 0.043, 0.1, 0),
            ],
            sides - 2,
        ),
        lambda s: chain(("thigh_" + s, 0.5), ("shin_" + s, 0.1), ("foot_" + s, -1), soft=0.05),
        figure.suit,
        "suit",
        60,
    )
    # From the collar bones to the arms.
    figure.pair(
        lambda: Shape().tube(
            [(0.04, 1.405, 0), (0.13, 1.42, 0), (0.205, 1.425, 0), (0.24, 1.41, 0)],
            [0.065, 0.06, 0.062 * n, 0.03 * n],
            sides=8,
        ),
        lambda s: lambda p: [("shoulder_" + s, 1.0)] if abs(p[0]) < 0.15 else [("upper_arm_" + s, 1.0)],
        lambda spot: (figure.suit if abs(spot.at[0]) < 0.1 else figure.deep)(spot),
        "suit",
        60,
    )


def sleeves(figure, rings, deep, smooth=50, folds=0.0, cuff=0.0):
    """Over the forearms, down to an open hem: the first-person view looks `deep` metres into them. The folds, as a
    share of the width, deepen towards the cuff, which is smooth and `cuff` metres high."""
    hem, wide, thick, x, z = rings[-1]
    lining = [(hem, wide - 0.008, thick - 0.008, x, z), (hem + deep, 0.7 * wide, 0.7 * thick, x, z)]

    def cloth(spot):
        out = copysign(1, spot.at[0]) * (abs(spot.at[0]) - x)
        across = out * spot.normal[0] + (spot.at[2] - z) * spot.normal[2]
        inside = spot.at[1] > hem + 0.001 and (across < 0 or spot.normal[1] < -0.9)
        if inside:
            return times(figure.deep(spot), 0.3)
        return figure.deep(spot) if spot.at[1] < hem + cuff - 0.001 else figure.armour(spot)

    sides = 20 if folds else 12

    def folded():
        shape = tube(rings + lining, sides)
        for i, v in enumerate(shape.bm.verts):
            if v.co.y < hem + cuff:
                continue
            out = folds * cos(pi / 2 * (i % sides)) * (rings[0][0] - v.co.y) / (rings[0][0] - hem)
            v.co.x += out * (v.co.x - x)
            v.co.z += out * (v.co.z - z)
        return shape

    figure.pair(folded, "forearm", cloth, smooth=smooth)


def boots(figure, paint=None, wide=1.0, high=0.16):
    """The sole ends before the toes, so that a foot can roll."""
    sole = [
        (0.1 + x * wide, z)
        for x, z in (
            (-0.046, -0.07),
            (0.046, -0.07),
            (0.056, 0.02),
            (0.06, 0.1),
            (0.042, 0.158),
            (-0.03, 0.162),
            (-0.05, 0.1),
            (-0.048, 0.02),
        )
    ]
    figure.pair(lambda: Shape().prism(sole, 0.0, 0.03).bevel(0.006, sharp=40), "foot", figure.suit, "suit", 30)
    levels = [
        (0.028, 0.1 * wide, 0.245, 0.1, 0.052),
        (0.055, 0.108 * wide, 0.25, 0.1, 0.05),
        (0.085, 0.1 * wide, 0.2, 0.1, 0.024),
        (0.12, 0.092 * wide, 0.13, 0.1, -0.004),
        (high, 0.09 * wide, 0.11, 0.1, -0.006),
    ]
    figure.pair(lambda: block(levels, 0.42, 3, 0.006), "foot", paint or figure.deep, smooth=45)


def limbs(figure, wide=1.0, long=1.0, corner=0.35, paint=None, thighs=True, arms=True):
    """Plates on forearms, thighs, knees and shins."""
    w = wide
    if arms:
        figure.pair(
            lambda: block(
                [
                    (0.9, 0.074 * w, 0.084 * w, 0.214, 0),
                    (0.93, 0.09 * w, 0.1 * w, 0.216, 0),
                    (1.04, 0.112 * w, 0.12 * w, 0.218, 0),
                    (1.085, 0.104 * w, 0.112 * w, 0.218, -0.002),
                ],
                corner,
            ),
            "forearm",
            paint,
        )
        # Round at the hinge: it closes the elbow however far that is bent.
        rings = [
            [(0.21 + x * w, 1.14 + r * w * cos(tau * i / 8), r * w * sin(tau * i / 8)) for i in range(8)]
            for x, r in ((-0.052, 0.036), (-0.03, 0.06), (0.03, 0.06), (0.052, 0.036))
        ]
        figure.pair(lambda: Shape().loft(rings), "forearm", figure.deep, smooth=60, near=True)
    if thighs:
        figure.pair(
            lambda: block(
                [
                    (0.83 - 0.25 * long, 0.144 * w, 0.154 * w, 0.1 + 0.006 * w, 0.007 * w),
                    (0.86 - 0.22 * long, 0.168 * w, 0.178 * w, 0.1 + 0.007 * w, 0.007 * w),
                    (0.78, 0.192 * w, 0.202 * w, 0.1 + 0.011 * w, 0.004 * w),
                    (0.835, 0.182 * w, 0.19 * w, 0.1 + 0.012 * w, 0.002 * w),
                ],
                corner,
            ),
            "thigh",
            paint,
        )
    figure.pair(
        lambda: block(
            [
                (0.455, 0.066 * w, 0.05, 0.1, 0.06),
                (0.5, 0.092 * w, 0.064, 0.1, 0.062),
                (0.55, 0.07 * w, 0.05, 0.1, 0.056),
            ],
            0.3,
            1,
        ),
        "shin",
        figure.deep,
    )
    figure.pair(
        lambda: block(
            [
                (0.155, 0.02 + 0.078 * w, 0.02 + 0.09 * w, 0.1, 0.0),
                (0.19, 0.018 + 0.096 * w, 0.018 + 0.108 * w, 0.1, 0.0),
                (0.37, 0.142 * w, 0.156 * w, 0.1, -0.002),
                (0.435, 0.13 * w, 0.142 * w, 0.1, 0.0),
            ],
            corner,
        ),
        "shin",
        paint,
    )


def belt(figure, wide=1.0, paint=None):
    figure.put(
        block(
            [
                (0.93, 0.32 * wide, 0.236),
                (0.95, 0.338 * wide, 0.25),
                (1.0, 0.318 * wide, 0.236),
                (1.015, 0.296 * wide, 0.22),
            ],
            0.45,
            3,
            0.006,
        ),
        "pelvis",
        paint or figure.deep,
    )


def ridge(a, y):
    return abs(sin(5.5 * a + 0.5 * sin(3 * a) + 0.35 * y)) ** 0.7


def pleats(a, y, deep=0.17):
    """Cloth that hangs: broad ridges with narrow valleys, deeper towards the floor."""
    return 1 + deep * min(1, max(0, (1.35 - y) / 0.9)) * (1.4 * ridge(a, y) - 0.9)


def hood(profile, sides=26):
    """Its skin comes back inside, so that one looks into the dark. `profile`: (z, half width, half height, height of
    the middle, height of the peak above that) from behind to the rim and back in."""
    rows = []
    for z, wide, high, middle, peak in profile:
        row = []
        for i in range(sides):
            a = pi / 2 + tau * i / sides
            top = max(0, sin(a))
            # The brow stands out, the cheeks fall back.
            ahead = z + (0.03 * sin(a) - 0.012) * (z > 0.1)
            row.append((wide * cos(a) * (1 - 0.2 * top**3), middle + high * sin(a) + peak * top**6, ahead))
        rows.append(row)
    return Shape().loft(rows)


def in_hood(spot, eyes):
    """Whether a spot looks at the face, whose eyes are at this height."""
    way = (-spot.at[0], eyes - spot.at[1])
    return spot.at[2] > -0.01 and spot.normal[0] * way[0] + spot.normal[1] * way[1] > 0 or spot.normal[2] > 0.9


def mantle(torn, wide=1.0, long=1.0):
    """Lies round the neck and over the shoulders. `torn`: how much higher its rim is, all the way round."""
    rows = []
    for y, aside, deep, low in (
        (1.54, 0.08, 0.08, 0),
        (1.505, 0.2, 0.142, 0.02),
        (1.46, 0.298, 0.178, 0.06),
        (1.33, 0.325, 0.205, 0.1),
        (1.335, 0.307, 0.189, 0.1),
        (1.45, 0.2, 0.14, 0.04),
    ):
        row = []
        for i, hem in enumerate(torn):
            a = tau * i / len(torn)
            out = 1 + (0.07 if y < 1.4 else 0.04) * sin(7 * a + 1) * (y < 1.5)
            # It hangs lower over the chest and the back than over the arms.
            height = y - low * abs(sin(a)) ** 1.5 + hem * (low == 0.1)
            row.append((wide * aside * out * cos(a), 1.54 - long * (1.54 - height), deep * out * sin(a) - 0.005))
        rows.append(row)
    return Shape().loft(rows)


def on_shoulders(p):
    """A raised arm takes its side of the mantle along."""
    share = 0.85 * smooth((abs(p[0]) - 0.13) / 0.12)
    return [("chest", 1 - share), ("upper_arm_l" if p[0] > 0 else "upper_arm_r", share)]
