"""Fighters and what they carry: blows, blades, shields, magazines, items."""

from catalogue import GUNS, SOUNDS
from impacts import flesh, splash
from lab import *
from steps import loose


def swing(g, hz, long=0.35, hum=0.0):
    """Something long goes through the air."""
    middle = long * 0.45
    air = moving(
        g, long, [(0, hz * 0.5, 0), (middle * 0.6, hz * 0.9, 0.5), (middle, hz * 1.3, 1), (long, hz * 0.5, 0)], 0.45
    )
    if not hum:
        return air
    path = glide(long, (0, 95), (middle, 150), (long, 88))
    buzz = sum(tone(long, path * (1 + 0.01 * k), [(n, n**-0.6) for n in range(1, 22)], attack=0.02) for k in range(3))
    return mix((1, air), (hum, peak(buzz) * np.interp(times(long), [0, middle, long], [0.2, 1, 0])))


def spark(g, long=0.4):
    """A blade of energy burns its way in."""
    crackle = grains(g, long, 1500 * np.exp(-times(long) / 0.1), 4200, 0.008, 0.7)
    return mix(
        (0.7, crackle),
        (0.8, moving(g, long, [(0, 2200, 1), (0.08, 4000, 0.6), (long, 6000, 0)], 0.9)),
        (0.4, swing(g, 900, long, 1.0)),
    )


def cloth(g, long, hz=1800):
    return moving(g, long, [(0, hz, 0), (long * 0.3, hz * 1.4, 1), (long, hz, 0)], 0.8)


def grunt(g, long, top, letters, breath=0.3):
    """A throat without words, behind a visor."""
    path = glide(long, (0, top * 0.9), (long * 0.2, top), (long, top * 0.55)) * slow(g, count(long), 40, 0.035)
    voice = choir(g, long, path, letters, throats=3, breath=breath, apart=0.03)
    t = times(long)
    return low(voice * (1 - np.exp(-t / 0.015)) * np.exp(-t / (long * 0.45)), 3800)


def cry(g):
    first, last = g.permutation(["a", "o", "e", "a"])[:2]
    long = 0.3 + 0.12 * g.random()
    return mix((1, grunt(g, long, 170 + 50 * g.random(), [(0, first), (long, last)])), (0.35, flesh(g)))


def click(g, hz=1400, fall=0.06, weight=0.4):
    steel = rung(push(g, 0.0012, 1.5), body(g, hz * 0.45, 90, (fall, fall / 2), top=12000, dull=-0.3), fall * 2 + 0.04)
    return mix((1, steel), (weight, thump(0.06, 260, 140, 0.01, 0.012)))


def slide(g, long, hz=2600):
    """Metal runs along metal."""
    rub = moving(g, long, [(0, hz * 0.7, 0), (long * 0.2, hz, 0.8), (long * 0.9, hz * 1.4, 1), (long, hz, 0)], 0.5)
    return mix((1, rub), (0.4, grains(g, long, 500, hz * 1.3, 0.008, 0.4)))


def reload(gun):
    long = SOUNDS["reload_" + gun].seconds[0] + 0.01
    heavy = {"pistol": 1700, "rifle": 1100, "assault": 1300, "shotgun": 900, "railgun": 750}[gun]

    def recipe(g):
        parts = [(0.25, cloth(g, 0.4), 0.05), (0.8, click(g, heavy), 0.12), (0.5, slide(g, 0.16), 0.16)]
        if gun == "shotgun":  # shell by shell
            for at in np.linspace(0.55, long - 0.75, 4):
                parts += [(0.7, click(g, heavy * 1.3, 0.05), at), (0.35, slide(g, 0.1), at + 0.03)]
        elif gun == "railgun":  # the coils fill
            whine = tone(long - 1.1, glide(long - 1.1, (0, 180), (long - 1.1, 1500)), SOFT, attack=0.3)
            parts += [
                (1.0, click(g, 500, 0.16), 0.75),
                (0.12, whine, 0.85),
                (0.2, grains(g, long - 1.1, 120, 3500, 0.01), 0.85),
            ]
        else:
            parts += [
                (0.35, cloth(g, 0.3), long * 0.35),
                (0.4, slide(g, 0.12), long * 0.52),
                (1.0, click(g, heavy * 0.8, 0.08), long * 0.6),
            ]
        parts += [(0.55, slide(g, 0.11, 3000), long - 0.36), (1.0, click(g, heavy, 0.09), long - 0.24)]
        x = mix(*parts)[: count(long)]
        return np.pad(x, (0, count(long) - len(x)))

    return recipe


def shield(g, points, noise):
    """A shell of force: many close tones, as glass would sing in water."""
    long = points[-1][0]
    path = glide(long, *points)
    glass = sum(
        tone(long, path * ratio * (1 + 0.006 * g.standard_normal()), attack=0.015) * strength
        for ratio, strength in ((1, 1), (1.5, 0.7), (2.01, 0.6), (3.02, 0.45), (4.5, 0.3))
        for _ in range(3)
    )
    shape = np.interp(times(long), [0, long * 0.25, long], [0.2, 1, 0])
    return mix(
        (0.6, peak(glass) * shape), (noise, moving(g, long, [(t, 5 * hz, 1 - t / long) for t, hz in points], 0.8))
    )


def melody(hz, gap, partials=SOFT, fall=0.35, long=0.4):
    return mix(*[(1, tone(long, tone_, partials, fall=fall), i * gap) for i, tone_ in enumerate(hz)])


def pickup(*weights):
    """Takes something up: cloth, then steel of its weight."""
    return lambda g: mix((0.4, cloth(g, 0.25)), *[(0.9, click(g, hz), 0.08 + 0.09 * i) for i, hz in enumerate(weights)])


def grass(g, opens):
    path = [(0, 2800, 0), (0.1, 4200, 1), (0.35, 3200, 0.5), (0.6, 2600, 0)]
    x = mix((1, moving(g, 0.6, path, 0.9)), (0.7, grains(g, 0.6, 300 * np.hanning(count(0.6)), 4200, 0.02)))
    return x if opens else x[::-1]


def water(g, down):
    """Under, and up again."""
    path = [(0, 1800, 0.2), (0.06, 1500, 1), (0.3, 600, 0.5), (0.9, 250, 0)]
    x = mix((1, moving(g, 0.9, path, 0.8)), (0.7, splash(g, 300, 260)))
    return x if down else mix((0.7, x[::-1][: count(0.85)]), (0.8, splash(g, 500, 480), 0.4))


def heat(g, up):
    """Plates that warm, and plates that cool and tick."""
    ends = ((0, 700, 0.2), (0.5, 3200, 1), (0.9, 5200, 0)) if up else ((0, 5200, 1), (0.4, 2600, 0.5), (0.9, 1300, 0))
    ticks = grains(g, 0.9, 28, 2600, 0.025, 0.4)
    return mix((0.9, moving(g, 0.9, ends, 0.7)), (0.6, ticks))


def blade(g, on):
    """A blade of energy comes out of its grip, or goes back."""
    ends = ((0, 60), (0.12, 240), (0.55, 110)) if on else ((0, 110), (0.3, 190), (0.5, 45))
    long = ends[-1][0]
    buzz = sum(
        tone(long, glide(long, *ends) * (1 + 0.012 * k), [(n, n**-0.5) for n in range(1, 26)]) for k in range(3)
    )
    rush = (
        [(0, 900, 0.3), (0.1, 4500, 1), (long, 2200, 0)]
        if on
        else [(0, 3500, 0.8), (long * 0.7, 900, 0.5), (long, 500, 0)]
    )
    shape = np.interp(times(long), [0, 0.03, long * 0.6, long], [0, 1, 0.7, 0])
    return mix((0.8, peak(buzz) * shape), (0.6, moving(g, long, rush, 0.7)), (0.3, click(g, 2200, 0.04)))


def steady(g, long, hz):
    return tone(long, hz, ((1, 1), (3, 0.25), (5, 0.1)), attack=0.003) * np.interp(
        times(long), [0, long * 0.8, long], [1, 1, 0]
    )


RECIPES = {
    "jump": lambda g: mix(
        (0.8, cloth(g, 0.25, 1300)), (0.7, loose(1500, 0.03, 900)(g, 1)), (0.3, grunt(g, 0.2, 150, [(0, "u")]), 0.02)
    ),
    "land": lambda g: mix(
        (1, loose(900, 0.04, 900)(g, 1)),
        (0.7, loose(1600, 0.04, 900)(g, 1), 0.05),
        (0.5, thump(0.2, 120, 55, 0.03, 0.05)),
        (0.4, cloth(g, 0.3, 1500), 0.03),
    ),
    "hurt": cry,
    "death": lambda g: mix(
        (1, grunt(g, 0.75, 170, [(0, "a"), (0.3, "o"), (0.75, "u")], 0.5)),
        (0.6, cloth(g, 0.4, 900), 0.35),
        (0.6, loose(700, 0.05, 900)(g, 1), 0.55),
        (0.5, thump(0.2, 100, 50, 0.03, 0.05), 0.55),
    ),
    "ram_hit": lambda g: mix(
        (1, flesh(g)),
        (0.7, rung(push(g, 0.004, 0.8), body(g, 260, 60, (0.25, 0.05), top=6000), 0.6)),
        (0.4, thump(0.3, 150, 65, 0.03, 0.05)),
    ),
    "strike_swing": lambda g: swing(g, 1100, 0.3),
    "strike_hit": lambda g: mix((1, flesh(g)), (0.45, click(g, 520, 0.1))),
    "sword_swing": lambda g: swing(g, 1500, 0.42, 0.7),
    "sword_hit": spark,
    **{"reload_" + gun: reload(gun) for gun in GUNS},
    "grenade_pin": lambda g: mix((0.4, slide(g, 0.08, 3600)), (1, click(g, 2100, 0.1, 0.1), 0.07)),
    "grenade_throw": lambda g: mix((1, swing(g, 800, 0.3)), (0.4, cloth(g, 0.3))),
    "grenade_bounce": lambda g: mix(
        (1, click(g, 900, 0.16, 0.25)), (0.35, click(g, 940, 0.1, 0.15), 0.13 + 0.03 * g.random())
    ),
    "grenade_beep": lambda g: steady(g, 0.1, 1850),
    "grenade_beep_last": lambda g: steady(g, 0.32, 2480),
    "sword_ignite": lambda g: blade(g, True),
    "sword_retract": lambda g: blade(g, False),
    "weapon_switch": lambda g: mix(
        (0.5, cloth(g, 0.25)), (0.9, click(g, 1500), 0.1), (0.6, click(g, 1900, 0.05), 0.19)
    ),
    "dry_fire": lambda g: click(g, 2100, 0.05, 0.3),
    "shield_open": lambda g: shield(g, ((0, 180), (0.15, 420), (0.55, 460)), 0.5),
    "shield_close": lambda g: shield(g, ((0, 460), (0.2, 380), (0.5, 130)), 0.4),
    "shield_hit": lambda g: mix(
        (0.7, shield(g, ((0, 900), (0.05, 560), (0.45, 520)), 0.8)), (0.6, thump(0.15, 300, 120, 0.02, 0.04))
    ),
    "phase_through": lambda g: mix(
        (1, moving(g, 0.8, [(0, 300, 0), (0.35, 3800, 1), (0.5, 900, 0.6), (0.8, 250, 0)], 0.5)),
        (0.3, shield(g, ((0, 700), (0.35, 240), (0.8, 800)), 0.2)),
    ),
    "medkit_heal": lambda g: mix(
        (0.7, moving(g, 0.5, [(0, 5000, 1), (0.12, 4200, 0.7), (0.5, 3000, 0)], 0.5)),
        (0.5, melody((523, 659, 784), 0.13, SOFT, 0.5), 0.12),
    ),
    "pickup_weapon": pickup(900, 1300),
    "pickup_assault": pickup(800, 1100, 1500),
    "pickup_ammo": pickup(1800, 2300, 2000, 2600),
    "home_regen": lambda g: mix(
        (0.6, melody((392, 494, 587, 784), 0.09, SOFT, 0.7, 0.6)),
        (0.4, moving(g, 0.8, [(0, 2000, 0), (0.3, 4000, 1), (0.8, 6000, 0)], 0.6)),
    ),
    "grass_hide": lambda g: grass(g, False),
    "grass_reveal": lambda g: grass(g, True),
    "water_dive": lambda g: water(g, True),
    "water_surface": lambda g: water(g, False),
    "robot_heat": lambda g: heat(g, True),
    "robot_cool": lambda g: heat(g, False),
}

if __name__ == "__main__":
    make(RECIPES)
