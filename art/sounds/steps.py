"""Boots on each ground: heel, then toe, and what lies between."""

from lab import *


def boot(g, ground, weight=0.3, between=0.085):
    """`ground` gives what one contact sounds like, by its strength."""
    toe = between * (0.85 + 0.3 * g.random())
    x = mix((1, ground(g, 1.0)), (0.62, ground(g, 0.7), toe), (weight, thump(0.09, 130, 75, 0.015, 0.022)))
    return wet(g, x, 0.1, 0.4)


def loose(hz, fall, many, spread=0.5, grain=0.012, bed=0.5):
    """Ground of many small things that shift under the sole."""

    def contact(g, strong):
        n = times(0.22)
        push_ = np.exp(-n / fall) * (1 - np.exp(-n / 0.006))
        crunch = grains(g, 0.22, many * push_, hz, grain, spread)
        under = painted(
            g, 0.22, [(120, -10, 0.05), (350, -2, fall * 2), (hz, 0, fall * 2.5), (hz * 4, -9, fall * 1.5)], 0.004
        )
        return mix((1, crunch), (bed * strong, under))

    return contact


def plate(g, strong):
    """An iron plate with a grate on it."""
    big = rung(push(g, 0.0022, 1.2), body(g, 240, 70, (0.22, 0.05), top=7500, dull=0.3), 0.35)
    grate = rung(push(g, 0.0012, 1.8), body(g, 700, 24, (0.14, 0.04), top=7500, dull=0.5), 0.3)
    return mix(
        (1, big), (0.6, grate), (0.15 * strong, painted(g, 0.1, [(500, -6, 0.05), (3000, 0, 0.05), (9000, -8, 0.03)]))
    )


def spongy(g, strong):
    """Felt that gives way and sucks at the sole."""
    press_ = painted(
        g, 0.25, [(110, -4, 0.09), (300, 3, 0.12), (800, 1, 0.1), (2500, -7, 0.07), (8000, -18, 0.04)], 0.006
    )
    suck = moving(g, 0.2, [(0, 500, 0), (0.05, 900, 0.6), (0.1, 1700, 1), (0.2, 2300, 0)], 0.4)
    return mix((1, press_), (0.4 * strong, suck, 0.03))


def puddle(g, strong):
    spray = moving(g, 0.3, [(0, 700, 0), (0.01, 1300, 1), (0.08, 2600, 0.6), (0.3, 4200, 0)], 0.9)
    x = mix((1, spray), (0.5, grains(g, 0.28, 300 * np.exp(-times(0.28) / 0.1), 1700, 0.025, 0.5)))
    hz = 380 + 300 * g.random()
    return mix(
        (1, x), (0.4 * strong, tone(0.08, glide(0.08, (0, hz), (0.08, hz * 1.8)), fall=0.09, attack=0.005), 0.04)
    )


def twigs(g, strong):
    earth = loose(2600, 0.035, 1500, 0.7, 0.009, 0.9)(g, strong)
    if g.random() < 0.4:
        twig = rung(push(g, 0.0008, 1), body(g, 900, 14, (0.03, 0.01), kind="bar"), 0.08)
        earth = mix((1, earth), (0.5, twig, 0.02 + 0.04 * g.random()))
    return earth


RECIPES = {
    "step_forest": lambda g: boot(g, twigs, 0.35),
    "step_lagoon": lambda g: boot(g, loose(3400, 0.03, 3500, 0.35, 0.006, 0.9), 0.3),
    "step_crucible": lambda g: boot(g, plate, 0.15),
    "step_canyon": lambda g: boot(g, loose(2000, 0.028, 1300, 0.6, 0.011, 0.8), 0.35),
    "step_mycelium": lambda g: boot(g, spongy, 0.25, 0.1),
    "step_regolith": lambda g: boot(g, loose(4600, 0.045, 5000, 0.4, 0.004, 1.2), 0.4, 0.1),
    "step_water": lambda g: boot(g, puddle, 0.2, 0.11),
}

if __name__ == "__main__":
    make(RECIPES)
