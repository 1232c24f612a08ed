"""Guardians, and the voices that speak of them: heavy, slow, not of flesh."""

from fighters import shield, spark, swing
from impacts import beam, flesh
from lab import *


def robe(g, long, hz=700):
    """Much heavy cloth in a hall."""
    return moving(
        g, long, [(0, hz * 0.6, 0), (long * 0.3, hz * 1.6, 1), (long * 0.7, hz * 1.1, 0.5), (long, hz, 0)], 0.9
    )


def throat(g, long, hz, letters, **more):
    x = choir(g, long, hz, letters, **{"throats": 5, "breath": 0.35, "apart": 0.02, **more})
    return x * np.interp(times(long), [0, 0.08 * long, 0.7 * long, long], [0, 1, 0.8, 0])


def grind(g, long, strength=900):
    """Stone against stone."""
    stone = body(g, 160, 60, (0.2, 0.04), top=6000, kind="lump", dull=0.6)
    slips = (g.random(count(long)) < strength / RATE) * g.lognormal(0, 1, count(long))
    return rung(slips, stone, long)


def rise(g):
    long = 1.4
    shape = np.interp(times(long), [0, 1.0, long], [0.2, 1, 0])
    return mix(
        (0.8, throat(g, long, glide(long, (0, 55), (1.0, 98), (long, 90)), [(0, "u"), (1.0, "a")])),
        (0.6, grind(g, long) * shape),
        (0.7, robe(g, long)),
    )


def thorns(g):
    """Points that come out all around, one after the other."""
    x = robe(g, 0.5)
    for i in range(9):
        point = rung(push(g, 0.0006, 1), body(g, 1300 + 160 * i, 14, (0.22, 0.05), top=12000), 0.3)
        x = mix((1, x), (0.4, point, 0.02 + 0.035 * i + 0.01 * g.random()))
    return mix((1, x), (0.6, flesh(g), 0.02))


def fall(g):
    long = 1.5
    cry = throat(g, long, glide(long, (0, 120), (0.3, 135), (long, 48)), [(0, "a"), (0.6, "o"), (long, "u")])
    return mix(
        (1, cry),
        (0.8, robe(g, 1.1), 0.4),
        (0.6, grind(g, 1.3) * np.exp(-times(1.3) / 0.4), 0.1),
        (0.7, thump(0.5, 90, 38, 0.06, 0.12), 1.0),
    )


def charging(g):
    long = 1.2
    path = glide(long, (0, 140), (long, 900))
    up = np.interp(times(long), [0, long * 0.95, long], [0.1, 1, 0])
    whine = sum(
        tone(long, path * (1 + 0.01 * g.standard_normal()), [(n, n**-0.7) for n in range(1, 12)]) for _ in range(5)
    )
    return mix(
        (0.7, peak(whine) * up),
        (0.7, moving(g, long, [(0, 500, 0.1), (long * 0.95, 5000, 1), (long, 5000, 0)], 0.6)),
        (0.4, grains(g, long, 500 * up, 3500, 0.012)),
    )


def dissolve(g):
    """It settles into dust that rings."""
    long = 1.5
    dust = moving(g, long, [(0, 900, 0.5), (0.4, 2600, 1), (long, 6000, 0)], 0.9)
    glitter = grains(g, long, 170 * np.interp(times(long), [0, 0.5, long], [0.3, 1, 0]), 3300, 0.09, 0.45)
    return mix((1, dust), (0.7, glitter), (0.3, throat(g, long, glide(long, (0, 70), (long, 52)), [(0, "u")])))


def call(long, paths, letters, throats=16):
    """Voices without words, far above, in a long hall."""

    def recipe(g):
        x = sum(
            choir(g, long, glide(long, *path), letters, throats=throats // len(paths), breath=0.06) for path in paths
        )
        x = peak(x) * np.interp(times(long), [0, 0.25, long - 0.5, long], [0, 1, 0.8, 0])
        return np.stack([wet(g, x, 0.7, 2.2, bright=0.6) for _ in range(2)], 1)

    return recipe


def hall(recipe, share=0.4):
    return lambda g: wet(g, recipe(g), share, 1.2)


RECIPES = {
    "guardian_rise": hall(rise),
    "guardian_strike": hall(
        lambda g: mix(
            (0.9, swing(g, 600, 0.5)),
            (1, flesh(g), 0.18),
            (0.6, grind(g, 0.4) * np.exp(-times(0.4) / 0.1), 0.18),
            (0.6, thump(0.4, 120, 42, 0.05, 0.1), 0.18),
        )
    ),
    "guardian_shield_hit": hall(
        lambda g: mix(
            (0.8, shield(g, ((0, 520), (0.05, 330), (0.8, 300)), 0.7)),
            (0.7, rung(push(g, 0.002, 1), body(g, 260, 60, (0.7, 0.12), top=8000), 0.8)),
        )
    ),
    "guardian_thorns": hall(thorns),
    "guardian_death": hall(fall),
    "guardian_beam": hall(
        lambda g: mix((1, beam(g, 0.9, 110, 0.9)), (0.5, spark(g, 0.6)), (0.4, thump(0.3, 200, 60, 0.04, 0.1)))
    ),
    "guardian_charge": hall(charging, 0.3),
    "guardian_dissolve": hall(dissolve, 0.5),
    # The Eclipse begins and ends: the same four tones up and down.
    "voice_keepers": call(
        3.3,
        [
            ((0, 110), (1.2, 110), (1.5, 131), (3.3, 131)),
            ((0, 165), (1.2, 165), (1.5, 196), (3.3, 196)),
            ((0, 220), (1.2, 220), (1.5, 233), (3.3, 233)),
        ],
        [(0, "u"), (1.2, "o"), (1.8, "a"), (3.3, "a")],
    ),
    "voice_keepers_end": call(
        3.0,
        [
            ((0, 131), (1.0, 131), (1.4, 110), (3.0, 110)),
            ((0, 196), (1.0, 196), (1.4, 165), (3.0, 165)),
            ((0, 262), (1.0, 262), (1.4, 220), (3.0, 220)),
        ],
        [(0, "a"), (1.2, "o"), (3.0, "u")],
    ),
    "voice_guardian": call(
        2.4,
        [((0, 98), (0.5, 117), (2.4, 92)), ((0, 196), (0.5, 233), (2.4, 185))],
        [(0, "o"), (0.5, "a"), (2.4, "o")],
        8,
    ),
    "voice_guardian_many": call(
        2.9,
        [
            ((0, 98), (0.5, 117), (2.9, 92)),
            ((0, 147), (0.9, 175), (2.9, 139)),
            ((0, 196), (1.3, 247), (2.9, 185)),
            ((0, 294), (1.5, 330), (2.9, 277)),
        ],
        [(0, "o"), (0.8, "a"), (2.9, "e")],
        20,
    ),
    "voice_guardian_enter": call(
        2.0,
        [((0, 87), (0.25, 139), (2.0, 82)), ((0, 123), (0.25, 196), (2.0, 117))],
        [(0, "u"), (0.3, "a"), (2.0, "u")],
        8,
    ),
}

if __name__ == "__main__":
    make(RECIPES)
