"""What the grounds do to those who stand on them."""

from lab import *


def current(g, long, hz=100, strong=900):
    """Bare current: a buzz that tears."""
    tear = slow(g, count(long), 40, 0.9)
    buzz = press(tone(long, hz, [(n, n**-0.1) for n in range(1, 50)]) * tear, 3)
    return mix((0.6, buzz), (0.7, grains(g, long, strong * tear / np.mean(tear), 4300, 0.006, 0.6)))


def faded(x, attack=0.01, end=0.15):
    long = len(x) / RATE
    return x * np.interp(np.arange(len(x)) / RATE, [0, attack, long - end, long], [0, 1, 1, 0])


def rails(g):
    """The track hums before it bites."""
    hum = tone(0.9, glide(0.9, (0, 120), (0.9, 240)), [(n, n**-0.6) for n in range(1, 16)])
    return mix((0.8, peak(hum) * np.linspace(0.2, 1, len(hum))), (0.5, current(g, 0.9, 100, 250)))


def jump(g, low_, high_, long):
    """Space closes behind somebody."""
    suck = moving(g, long, [(0, low_, 0), (long * 0.6, high_, 1), (long * 0.66, low_ * 2, 0.6), (long, low_, 0)], 0.5)
    glass = sum(
        tone(long, glide(long, (0, low_), (long * 0.6, high_ / 3), (long, low_)) * ratio)
        for ratio in (1, 1.5, 2.02, 3.03)
    )
    return mix(
        (1, suck), (0.5, peak(glass) * np.hanning(count(long))), (0.4, thump(0.2, 220, 80, 0.03, 0.05), long * 0.6)
    )


def spores(g):
    """A sac bursts, dust comes out."""
    pop = painted(g, 0.15, [(120, -2, 0.06), (500, 3, 0.07), (2000, 0, 0.05), (8000, -8, 0.03)])
    return mix(
        (1, pop), (0.9, moving(g, 0.8, [(0, 900, 0), (0.05, 1800, 1), (0.3, 3200, 0.5), (0.8, 4500, 0)], 0.9), 0.01)
    )


def vines(g):
    """Fibres that tighten and creak."""
    creak = grains(g, 0.8, 70 * np.interp(times(0.8), [0, 0.4, 0.8], [0.5, 3, 0.3]), 620, 0.03, 0.25, 0.5)
    return mix((0.9, creak), (0.9, moving(g, 0.5, [(0, 1200, 0), (0.1, 2600, 1), (0.5, 1600, 0)], 0.8)))


def nettle(g):
    whip = moving(g, 0.16, [(0, 2500, 0), (0.04, 5500, 1), (0.16, 2800, 0)], 0.5)
    return mix((1, whip), (0.7, grains(g, 0.45, 500 * np.exp(-times(0.45) / 0.12), 5200, 0.008), 0.03))


RECIPES = {
    "track_warning": lambda g: faded(rails(g)),
    "track_live": lambda g: faded(
        mix((1, current(g, 0.9, 100, 1300)), (0.3, thump(0.2, 240, 90, 0.02, 0.05))), 0.002, 0.5
    ),
    "forge_ring": lambda g: wet(g, rung(push(g, 0.002, 0.7), body(g, 430, 40, (1.1, 0.2), top=9000), 0.95), 0.2, 0.9),
    "current_shock": lambda g: faded(current(g, 0.45, 120, 1800), 0.001, 0.2),
    "tile_jump": lambda g: jump(g, 300, 3800, 0.5),
    "wormhole_jump": lambda g: wet(g, jump(g, 140, 4800, 0.9), 0.4, 1.0),
    "nettle_sting": nettle,
    "vine_grab": vines,
    "geiger_click": lambda g: mix(
        *[
            (
                1 - 0.3 * i,
                rung(push(g, 0.0008, 3), body(g, 900, 60, (0.05, 0.03), top=9000, kind="lump", dull=0), 0.1),
                at,
            )
            for i, at in enumerate((0, 0.045, 0.075))
        ]
    ),
    "irradiated": lambda g: mix(
        (1, faded(grains(g, 0.9, 160, 2600, 0.008, 0.2), 0.01, 0.3)),
        (0.25, faded(tone(0.9, 466, [(n, 1 / n) for n in (1, 1.06, 2, 3, 5)], vibrato=0.02), 0.1, 0.4)),
    ),
    "spores_trip": spores,
}

if __name__ == "__main__":
    make(RECIPES)
