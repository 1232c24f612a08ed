"""The Cube turns, its lights go out, the match begins and ends."""

from impacts import veil
from lab import *


def siren(g):
    """Two calls over the whole Cube, then room for the sound of the stone."""
    long = 3.0
    path = glide(long, (0, 220), (0.6, 440), (1.3, 440), (1.5, 230), (2.1, 466), (2.6, 466), (long, 330))
    horn = [(n, np.exp(-(((n - 3) / 4) ** 2)) * n**-0.3) for n in range(1, 14)]
    x = sum(tone(long, path * (1 + 0.006 * k), horn, attack=0.12) for k in (-1, 0, 1))
    shape = np.interp(times(long), [0, 0.2, 1.3, 1.5, 1.8, 2.5, long], [0, 1, 0.9, 0.35, 1, 0.9, 0])
    x = mix((1, press(x, 1.6) * shape), (0.12, moving(g, long, [(0, 900, 0.4), (1.5, 1500, 1), (long, 900, 0)], 1)))
    return wide(g, x, 0.6, 1.8)


def lock(g):
    """A layer as heavy as a house falls into its place."""
    stone = rung(push(g, 0.008, 0.7), body(g, 130, 90, (0.7, 0.09), top=6000, kind="lump", dull=0.1), 1.2)
    bolt = rung(push(g, 0.002, 1), body(g, 240, 90, (0.4, 0.08), top=8000, dull=0.2), 0.8)
    grit = grains(g, 0.8, 900 * np.exp(-times(0.8) / 0.16), 2300, 0.015, 0.7)
    x = mix((1, stone), (0.35, thump(0.7, 130, 50, 0.04, 0.1)), (1.0, bolt, 0.03), (0.8, grit, 0.01), (0.7, bolt, 0.17))
    return wide(g, high(press(x, 1.8), 90), 0.45, 1.6)


def curtain(g, on):
    long = 1.0
    path = [(0, 500, 0), (0.35, 1600, 1), (long, 4500, 0)] if on else [(0, 4200, 1), (0.4, 1500, 0.8), (long, 400, 0)]
    pitches = ((0, 160), (0.6, 330), (long, 330)) if on else ((0, 330), (0.4, 290), (long, 120))
    film = sum(tone(long, glide(long, *pitches) * ratio, attack=0.05) for ratio in (1, 1.49, 2.02, 3.01, 4.03))
    x = mix((0.8, moving(g, long, path, 0.7)), (0.5, peak(film) * np.hanning(count(long))), (0.4, veil(g), 0.15))
    return wide(g, x, 0.4, 1.2)


def lamps(g, pattern, hz=100):
    """Tubes that buzz; `pattern` is (second, strength)."""
    long = pattern[-1][0]
    shape = np.interp(times(long), *zip(*pattern))
    buzz = tone(long, hz, [(n, n**-0.25 * (0.4 + g.random())) for n in range(1, 34)]) * shape
    ticks = grains(g, long, 90 * np.minimum(np.abs(np.gradient(shape)) * RATE / 8, 5), 3400, 0.012)
    return mix((0.7, peak(buzz)), (0.7, ticks))


def bells(g, *notes, long=1.6, partials=BELL, low_=0.0):
    """(Hz, second, strength)"""
    x = mix(*[(strong, tone(long, hz, partials, fall=long), at) for hz, at, strong in notes])
    if low_:
        x = mix((1, peak(x)), (low_, thump(0.8, 120, 45, 0.05, 0.2)))
    return wide(g, peak(x), 0.45, 1.6)


def out_(g):
    """The current goes: a relay, a hum that sinks, nothing."""
    long = 1.4
    sink = tone(long, glide(long, (0, 100), (0.2, 92), (long, 24)), [(n, n**-0.1) for n in range(1, 26)], fall=2.2)
    relay = rung(push(g, 0.0015, 1), body(g, 520, 50, (0.35, 0.06), top=9000), 0.5)
    return wide(
        g, mix((0.8, peak(sink)), (1, relay), (0.35, thump(0.4, 160, 65, 0.03, 0.06)), (0.8, relay, 0.09)), 0.5, 1.8
    )


def wood(g, hz, deep=0.0):
    """A dry stroke on a hollow block."""
    x = rung(push(g, 0.0015, 0.6), [(hz, 1, 0.12), (hz * 2.76, 0.5, 0.06), (hz * 5.4, 0.25, 0.03)], 0.2)
    return mix((1, x), (deep, thump(0.35, 140, 55, 0.03, 0.08))) if deep else x


RECIPES = {
    "twist_siren": siren,
    "twist_lock": lock,
    "veil_on": lambda g: curtain(g, True),
    "veil_off": lambda g: curtain(g, False),
    "blackout_warning": lambda g: wide(
        g,
        lamps(g, [(0, 0), (0.05, 1), (0.5, 0.8), (0.55, 0.1), (0.65, 1), (1.0, 0.9), (1.04, 0), (1.15, 0.7), (1.5, 0)]),
        0.3,
    ),
    "blackout_flicker": lambda g: wide(
        g,
        lamps(g, [(0, 0), (0.01, 1), (0.06, 0.9), (0.07, 0), (0.11, 0), (0.12, 0.8), (0.2, 0.6), (0.21, 0), (0.3, 0)]),
        0.3,
    ),
    "lights_out": out_,
    "sudden_death_start": lambda g: bells(
        g, (294, 0, 1), (311, 0.02, 0.8), (440, 0.45, 0.9), (466, 0.46, 0.8), (220, 0.9, 1), long=1.9, low_=0.3
    ),
    "sudden_death_tick": lambda g: wood(g, 620, 0.5),
    "countdown_tick": lambda g: wood(g, 880),
    "countdown_last": lambda g: mix((0.8, wood(g, 1175, 0.3)), (0.4, tone(0.6, 1175, SOFT, fall=0.7))),
    "match_start": lambda g: bells(
        g, (294, 0, 0.7), (440, 0.14, 0.8), (587, 0.28, 1), (880, 0.28, 0.35), long=1.5, low_=0.5
    ),
    "phase_change": lambda g: bells(g, (392, 0, 0.8), (587, 0.16, 1), long=1.2),
    "victory": lambda g: bells(
        g,
        (294, 0, 0.8),
        (370, 0.16, 0.8),
        (440, 0.32, 0.9),
        (587, 0.5, 1),
        (740, 0.5, 0.6),
        (880, 0.52, 0.5),
        long=2.2,
        low_=0.3,
    ),
    "defeat": lambda g: bells(
        g, (440, 0, 0.8), (349, 0.28, 0.8), (294, 0.56, 0.9), (220, 0.9, 1), (147, 0.9, 0.6), long=1.9
    ),
}

if __name__ == "__main__":
    make(RECIPES)
