"""Firearms and grenades: a wave of pressure, the gas behind it, the hall that answers."""

from lab import *


def crack(g, width):
    """One wave of pressure, up and under."""
    n = count(width * (0.9 + 0.2 * g.random()))
    return np.concatenate([np.linspace(1, -0.6, n), np.linspace(-0.6, 0, 2 * n)])


def worked(g, x, strong, steel=900, moves=((0.045, 1), (0.085, 0.8))):
    """Steel that rings at `steel` Hz runs back and forth after the shot: (second, strength) for each stroke."""
    part = body(g, steel, 40, (0.09, 0.03), top=9000)
    strokes = [(strong * hard, rung(push(g, 0.002, 1), part, 0.15), at + 0.006 * g.random()) for at, hard in moves]
    return mix((1, x), *strokes)


def shot(g, pitch=1.0, bright=0.0, deep=0.0, long=1.0, thud=0.4, drive=3.0, hall=0.45, fall=1.1, action=0.0):
    """`pitch` tells small bores from large ones; `bright` and `deep` are dB more above 2 kHz and below 150 Hz."""
    rows = [
        (50, -14 + deep, 0.26),
        (110, -4 + deep, 0.30),
        (250, 2, 0.38),
        (600, 6, 0.36),
        (1500, 3 + bright / 2, 0.24),
        (4000, -3 + bright, 0.14),
        (11000, -13 + bright, 0.07),
    ]
    blast = painted(g, 0.9 * max(long, 0.7), [(hz * pitch, loud, fades * long) for hz, loud, fades in rows], 0.0003)
    gas = peak(moving(g, 0.25, [(0, 5200, 0), (0.005, 4200, 1), (0.06, 2600, 0.35), (0.25, 1500, 0)], 0.8))
    push_ = thump(0.4, 190 * pitch, 75 * pitch, 0.03, 0.045 * long)
    x = mix((1.5, crack(g, 0.0004 / pitch)), (1, press(mix((1, blast), (thud, push_), (0.25, gas)), drive)))
    x = high(x, 70)  # small speakers lose what lies deeper
    if action:
        x = worked(g, x, action)
    return wet(g, x, hall, fall)


def rifle(g):
    """Dangerous from afar: a thin, hard crack, walls that answer late, and a bolt that a hand works."""
    x = shot(g, 1.4, 8, -8, long=0.45, thud=0.15, drive=4.5, hall=0.15, fall=0.5)
    far = low(high(x, 400), 2600)
    x = mix((1, x), (0.4, far, 0.17), (0.3, low(far, 1800), 0.31), (0.2, low(far, 1200), 0.52))
    return worked(g, x, 0.2, 1500, ((0.42, 1), (0.5, 0.5), (0.6, 0.9)))


def shotgun(g):
    """Dangerous near by: a broad, deep blow that ends at once, and the pump."""
    x = shot(g, 0.8, -4, 0, long=0.75, thud=0.6, drive=4, hall=0.25, fall=0.5)
    return worked(g, x, 0.4, 520, ((0.3, 1), (0.33, 0.6), (0.43, 0.9), (0.455, 0.7)))


def charge(g, deep):
    """Magnets that let go: a whip of current, then a tube that rings on."""
    fall = glide(0.9, (0, 5200), (0.03, 1500), (0.2, 420), (0.9, 190))
    buzz = tone(0.9, fall, ((1, 1), (2.01, 0.7), (3.02, 0.5), (5.05, 0.35)), fall=0.55, attack=0.0005)
    sparks = grains(g, 0.5, 900 * np.exp(-times(0.5) / 0.08), 5200, 0.006)
    tube = rung(push(g, 0.002, 1), body(g, 210, 50, (0.7, 0.12), top=6000), 0.9)
    x = mix((0.8, shot(g, bright=2, deep=deep, long=1.1, thud=0.7, hall=0)), (0.45, buzz), (0.3, sparks), (0.35, tube))
    return wet(g, high(press(x, 2.2), 70), 0.5, 1.3)


def blast(g):
    """A grenade: the blow, earth thrown up, what falls down again."""
    core = painted(
        g,
        2.2,
        [
            (35, -12, 1.2),
            (90, -5, 1.0),
            (220, 2, 1.0),
            (600, 8, 1.0),
            (1600, 6, 0.7),
            (4500, 2, 0.4),
            (12000, -8, 0.18),
        ],
        attack=0.0003,
    )
    blow = thump(0.8, 150, 48, 0.06, 0.14)
    t = times(1.6)
    rubble = grains(g, 1.6, 260 * np.exp(-((t - 0.55) ** 2) / 0.12), 1300, 0.02, 0.8)
    dust = moving(g, 1.6, [(0, 900, 0.2), (0.25, 1500, 0.6), (0.8, 2400, 0.3), (1.6, 3000, 0)], 1)
    x = high(mix((1.2, crack(g, 0.0007)), (1, press(mix((1, core), (0.45, blow)), 3.5))), 48)
    return wet(g, mix((1, x), (0.16, rubble, 0.12), (0.12, dust)), 0.5, 1.7)


RECIPES = {
    "shot_pistol": lambda g: shot(g, 1.45, -2, -2, long=0.5, thud=0.25, hall=0.4, fall=0.9, action=0.12),
    "shot_rifle": rifle,
    "shot_assault": lambda g: shot(g, 0.95, 2, -1, long=0.42, thud=0.6, drive=4, hall=0.3, fall=0.7, action=0.3),
    "shot_shotgun": shotgun,
    "shot_railgun": lambda g: charge(g, 0),
    "shot_charged": lambda g: charge(g, 5),
    "grenade_blast": blast,
}

if __name__ == "__main__":
    make(RECIPES)
