"""What bullets and beams hit, and how that sounds."""

from lab import *


def chip(g, lowest, fall, grit, hz=2500, kind="lump", top=9000, dust=0.4, thud=0.25, length=0.4, soft=0.0012, dull=0.7):
    """A hard small thing strikes; splinters fly."""
    ring_ = rung(push(g, soft, 1.2), body(g, lowest, 60, fall, top=top, kind=kind, dull=dull), length)
    splinters = grains(g, length, grit * np.exp(-times(length) / 0.07), hz, 0.012, 0.6)
    cloud = painted(g, length, [(300, -8, 0.1), (1200, -2, 0.14), (4000, -2, 0.1), (12000, -10, 0.05)])
    return mix((1, ring_), (0.35, splinters, 0.004), (dust, cloud), (thud, thump(0.1, 190, 90, 0.02, 0.025)))


def leaves(g):
    rustle = moving(g, 0.4, [(0, 2500, 0), (0.01, 3000, 1), (0.12, 4200, 0.4), (0.4, 5500, 0)], 1)
    return mix((1, chip(g, 240, (0.08, 0.02), 500, 3500, dust=0.5)), (0.5, rustle))


def splash(g, drops=260, deep=420):
    """Water closes over what fell in: bubbles that rise in pitch."""
    spray = moving(g, 0.5, [(0, 900, 0), (0.008, 1800, 1), (0.1, 3600, 0.5), (0.5, 5200, 0)], 0.9)
    x = mix((0.8, spray), (0.4, grains(g, 0.5, drops * np.exp(-times(0.5) / 0.15), 1900, 0.03, 0.5)))
    for _ in range(5):
        hz = deep * (0.8 + 1.2 * g.random())
        bubble = tone(0.09, glide(0.09, (0, hz), (0.09, hz * 1.9)), fall=0.1, attack=0.006)
        x = mix((1, x), (0.3 * g.random() + 0.1, bubble, 0.02 + 0.22 * g.random()))
    return x


def lava(g):
    gulp = tone(0.3, glide(0.3, (0, 150), (0.1, 260), (0.3, 190)), SOFT, fall=0.3, attack=0.01)
    hiss = moving(g, 0.5, [(0, 1500, 0), (0.02, 3000, 1), (0.2, 4500, 0.5), (0.5, 6000, 0)], 0.9)
    return mix((0.4, gulp), (0.7, hiss), (0.5, grains(g, 0.5, 260 * np.exp(-times(0.5) / 0.2), 1700, 0.012)))


def veil(g):
    """A film that gives way and swings back."""
    swing = sum(
        tone(0.5, hz * glide(0.5, (0, 1.25), (0.08, 1), (0.5, 0.94)), fall=0.45) * g.random()
        for hz in 330 * 2 ** (np.arange(0, 3.2, 0.23) + 0.05 * g.random(14))
    )
    return mix((0.7, peak(swing)), (0.8, moving(g, 0.4, [(0, 3000, 1), (0.1, 1400, 0.5), (0.4, 700, 0)], 0.8)))


def ricochet(g, hz=2600):
    """It tumbles away, whistling."""
    path = glide(0.55, (0, hz * 1.25), (0.12, hz), (0.55, hz * 0.42))
    t = times(0.55)
    tumble = 1 + 0.6 * np.sin(2 * np.pi * np.cumsum(48 - 40 * t) / RATE)
    whistle = sum(tone(0.55, path * (1 + 0.013 * k * (1 + 0.3 * g.standard_normal())), fall=0.9) for k in range(-3, 4))
    air = moving(g, 0.55, [(0, hz * 1.2, 1), (0.12, hz, 0.8), (0.55, hz * 0.42, 0)], 0.22)
    return mix(
        (0.9, chip(g, 1100, (0.09, 0.03), 700, 4500, "plate")),
        (0.5, peak(whistle) * tumble * np.exp(-t / 0.2)),
        (0.9, air * tumble),
    )


def flesh(g, hard=0.0):
    slap = painted(g, 0.3, [(90, -3, 0.12), (250, 3, 0.14), (600, 3, 0.11), (1500, 0, 0.07), (5000, -6, 0.04)], 0.001)
    wet_ = moving(g, 0.22, [(0, 700, 0), (0.02, 1500, 1), (0.1, 900, 0.4), (0.22, 500, 0)], 0.6)
    x = mix((1, slap), (0.45, wet_, 0.01), (0.3, thump(0.15, 170, 75, 0.03, 0.035)))
    if hard:  # a helmet
        x = mix((1, x), (hard, rung(push(g, 0.001, 0.8), body(g, 620, 50, (0.25, 0.07), top=9000, dull=0.2), 0.4)))
    return x


def whiz(g):
    """A bullet goes past: a snap of air, then a tail that sinks."""
    snap = painted(g, 0.08, [(800, -6, 0.02), (2500, 0, 0.02), (8000, 0, 0.012)], 0.0002)
    past = moving(
        g, 0.34, [(0, 5200, 0), (0.05, 4600, 0.7), (0.075, 3600, 1), (0.13, 2000, 0.5), (0.34, 1100, 0)], 0.35
    )
    return mix((0.8, snap, 0.055), (1, past))


def beam(g, long, hz, sizzle=0.6):
    """Light that burns: a buzz that dies, and what it melts."""
    path = glide(long, (0, hz * 2.4), (0.03, hz), (long, hz * 0.7))
    buzz = sum(
        tone(
            long,
            path * (1 + 0.02 * g.standard_normal()),
            ((1, 1), (2, 0.6), (3, 0.5), (5, 0.3), (7, 0.2)),
            fall=long * 0.8,
            attack=0.001,
        )
        for _ in range(5)
    )
    melt = moving(g, long, [(0, 6000, 1), (0.05, 4200, 0.7), (long, 2500, 0)], 0.9)
    crackle = grains(g, long, 900 * np.exp(-times(long) / 0.1), 4200, 0.007, 0.6)
    return mix((0.5, peak(buzz)), (sizzle, melt), (0.5, crackle))


def stone(g):
    return chip(g, 420, (0.07, 0.02), 900, 3200, dust=0.7)


GROUND = {
    "forest": leaves,
    "lagoon": lambda g: mix((1, chip(g, 260, (0.05, 0.02), 1500, 4200, dust=0.9)), (0.3, splash(g, 80, 600))),
    "crucible": lambda g: chip(g, 520, (0.13, 0.03), 900, 2600, "plate", dust=0.5),
    "canyon": lambda g: chip(g, 380, (0.06, 0.02), 1600, 3600, dust=0.9),
    "mycelium": lambda g: mix((1, flesh(g)), (0.5, moving(g, 0.3, [(0, 1500, 1), (0.3, 2600, 0)], 0.9))),
    "regolith": lambda g: chip(g, 300, (0.05, 0.015), 2200, 5200, dust=1.2, thud=0.4),
}
THING = {
    "wood": lambda g: chip(g, 310, (0.1, 0.03), 350, 2200, "lump", 3500, dust=0.25, thud=0.3),
    "metal": lambda g: chip(g, 330, (0.4, 0.12), 350, 5200, "plate", 12000, dust=0.2, length=0.5, dull=0.1),
    "crystal": lambda g: chip(
        g, 1100, (0.5, 0.2), 300, 6500, "lump", 14000, dust=0.2, thud=0.1, length=0.5, soft=0.0004, dull=-0.1
    ),
    "water": splash,
    "lava": lava,
    "veil": veil,
}

RECIPES = {
    **{"impact_" + name: recipe for name, recipe in {**GROUND, **THING}.items()},
    "bullet_impact": stone,
    "bullet_ricochet": ricochet,
    "bullet_flesh": flesh,
    "bullet_whiz": whiz,
    "beam_impact": lambda g: mix((1, beam(g, 0.45, 190)), (0.5, stone(g))),
    "beam_ricochet": lambda g: mix((1, beam(g, 0.5, 420)), (0.5, ricochet(g, 3300))),
    "beam_hit": lambda g: mix((0.8, beam(g, 0.4, 150)), (0.8, flesh(g))),
    "hit_headshot": lambda g: flesh(g, 0.9),
    "skin_deflect": lambda g: mix(
        (1, chip(g, 420, (0.3, 0.08), 200, 4200, "plate", dust=0.15, dull=0.2)), (0.4, ricochet(g, 1900))
    ),
}

if __name__ == "__main__":
    make(RECIPES)
