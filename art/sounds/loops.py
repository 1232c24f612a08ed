"""Loops: air, hums, the turning layer. Made on a ring, so that the end runs into the start."""

from lab import *

LONG = 24


def bed(g, seconds, bottom, top, gusts=0.3, hz=0.25, slope=2):
    """Air that moves."""
    n = count(seconds)
    x = ring(g.standard_normal(n), hump(bottom, top, slope))
    return level(x * slow(g, n, hz, gusts))


def around(out, x, at, side=0.0):
    """Lays a sound into the ring; `side` is -1 left to 1 right."""
    places = (count(at) + np.arange(len(x))) % len(out)
    out[places, 0] += x * np.sqrt((1 - side) / 2)
    out[places, 1] += x * np.sqrt((1 + side) / 2)


def air(g, *beds, seconds=LONG):
    """(strength, bottom Hz, top Hz, gusts) for each; both ears hear different air."""
    return np.stack(
        [sum(strong * bed(g, seconds, bottom, top, gusts) for strong, bottom, top, gusts in beds) for _ in range(2)], 1
    )


def scattered(g, out, many, strong, recipe, least=0.0):
    """Lays `many` of the recipe's sounds into the ring, near and far."""
    for i in range(many):
        far = g.random()
        x = peak(recipe(g)) * strong * (1 - 0.75 * far)
        if far > 0.4:
            x = wet(g, low(x, 6000 - 4000 * far, 1), 0.8, 1.5)
        around(out, x, LONG * (i + 0.9 * g.random()) / many + least, 1.6 * g.random() - 0.8)


def bird(g):
    hz = 2200 + 1800 * g.random()
    song = []
    for i in range(g.integers(2, 6)):
        long = 0.06 + 0.08 * g.random()
        path = glide(
            long, (0, hz * (0.9 + 0.3 * g.random())), (long / 2, hz * 1.25), (long, hz * (0.8 + 0.4 * g.random()))
        )
        song.append((1, tone(long, path, SOFT, attack=0.01) * np.hanning(count(long)), 0.13 * i))
    return mix(*song)


def water(g, hz):
    """It laps at something."""
    long = 0.7
    return moving(
        g, long, [(0, hz, 0), (0.12, hz * 2.2, 1), (0.3, hz * 1.4, 0.4), (0.42, hz * 2.6, 0.7), (long, hz, 0)], 0.6
    )


def drop(g):
    hz = 700 + 900 * g.random()
    return tone(0.14, glide(0.14, (0, hz), (0.14, hz * 1.7)), fall=0.16, attack=0.003)


def knock(hz, fall, kind="plate", top=5000):
    return lambda g: rung(
        push(g, 0.004, 0.5),
        body(g, hz * (0.8 + 0.5 * g.random()), 40, (fall, fall / 6), top=top, kind=kind),
        fall * 1.3,
    )


def creak(g):
    return grains(g, 1.2, 45 * np.hanning(count(1.2)), 380 + 200 * g.random(), 0.035, 0.1, 0.4)


def forest(g):
    x = air(g, (0.3, 160, 800, 0.4), (0.3, 1800, 5500, 0.9))  # far trees, then near leaves
    scattered(g, x, 20, 3.0, bird)
    scattered(g, x, 5, 2.6, creak)
    scattered(g, x, 9, 2.0, lambda g: moving(g, 1.5, [(0, 2200, 0), (0.6, 3800, 1), (1.5, 2600, 0)], 0.7))
    return x


def lagoon(g):
    x = air(g, (0.25, 150, 700, 0.3))
    for ear in range(2):  # waves, each as long as a fifth of the ring
        t = np.arange(len(x)) / len(x)
        wave = (0.5 + 0.5 * np.sin(2 * np.pi * (5 * t - 0.08 * ear) + 0.5 * np.sin(2 * np.pi * 2 * t))) ** 2
        x[:, ear] += 1.0 * wave * bed(g, LONG, 400, 3200, 0.15) + 0.12 * (1 - wave) * bed(g, LONG, 2500, 7000, 0.2)
    scattered(g, x, 40, 2.6, drop)
    scattered(g, x, 9, 2.6, lambda g: water(g, 380))
    return x


def crucible(g):
    x = air(g, (0.35, 80, 300, 0.3), (0.2, 400, 1800, 0.8))
    for _ in range(2):
        hiss = grains(g, LONG, 9, 2300, 0.02, 0.6)
        around(x, 2.6 * hiss, 12 * g.random(), 0.9 - 1.8 * (_ == 0))
    scattered(g, x, 8, 3.4, knock(190, 1.4))
    scattered(g, x, 12, 2.4, knock(700, 0.7))  # hammers, far off
    scattered(g, x, 5, 2.2, lambda g: moving(g, 2.0, [(0, 3500, 0), (0.1, 3200, 1), (2.0, 1800, 0)], 0.7))
    return x


def canyon(g):
    x = air(g, (0.3, 150, 600, 0.6), (0.08, 2500, 6000, 0.7))
    for ear in range(2):  # wind that finds a gap
        for hz in (430, 610, 880):
            x[:, ear] += 0.45 * level(
                ring(g.standard_normal(len(x)), hump(hz * 0.94, hz * 1.06, 4)) * slow(g, len(x), 0.3, 1.1)
            )
    scattered(g, x, 11, 1.5, lambda g: tone(1.6, 1500 + 2200 * g.random(), GLASS, fall=1.6))
    return x


def mycelium(g):
    x = air(g, (0.45, 90, 420, 0.5), (0.1, 700, 2200, 0.8))
    scattered(g, x, 30, 2.8, lambda g: low(drop(g), 1800))
    scattered(g, x, 6, 2.4, creak)
    scattered(g, x, 8, 2.4, lambda g: moving(g, 1.6, [(0, 300, 0), (0.7, 900, 1), (1.6, 350, 0)], 0.5))
    return x


def regolith(g):
    """Next to nothing: a far hum in the ground, machines, dust that trickles."""
    x = air(g, (0.35, 90, 420, 0.3), (0.14, 700, 2600, 0.6))
    for hz, strong in ((98, 0.08), (147, 0.08), (294, 0.07), (441, 0.05)):
        x += strong * np.sin(2 * np.pi * round(hz * LONG) / LONG * times(LONG))[:, None]
    scattered(g, x, 12, 2.0, lambda g: grains(g, 0.7, 260 * np.hanning(count(0.7)), 4300, 0.006))
    scattered(g, x, 6, 2.4, knock(260, 1.0))
    return x


def dark(g):
    x = air(g, (0.45, 70, 260, 0.6), (0.14, 350, 1600, 1.0))
    scattered(g, x, 7, 3.0, creak)
    scattered(g, x, 6, 2.4, knock(210, 1.6, "lump", 3000))
    scattered(g, x, 7, 2.2, lambda g: moving(g, 2.2, [(0, 500, 0), (1.0, 1300, 1), (2.2, 600, 0)], 0.3))
    return x


def hum(g, parts, noise=(400, 2500), air_=0.3, throb=0.0, seconds=6, grit=0.0):
    """Tones that fit into the ring: (Hz, strength)."""
    t = times(seconds)
    out = []
    for _ in range(2):
        x = sum(strong * np.sin(2 * np.pi * round(hz * seconds) / seconds * t + 6 * g.random()) for hz, strong in parts)
        x = level(x) * (1 + throb * np.sin(2 * np.pi * round(throb and 1.5 * seconds) / seconds * t))
        x = x + air_ * bed(g, seconds, *noise, 0.3, 1.5)
        if grit:
            n = count(seconds)
            sparks = (g.random(n) < 130 / RATE) * g.lognormal(0, 0.5, n)
            x = x + grit * level(ring(sparks, hump(2500, 8000)))
        out.append(x)
    return np.stack(out, 1)


def blade(g):
    parts = [(92 * n + d, n**-0.55) for n in range(1, 22) for d in (-0.4, 0.4)]
    return hum(g, parts, (1200, 5000), 0.2, 0.12, grit=0.12)


def lava(g):
    """It boils, slowly."""
    out = []
    for _ in range(2):
        x = 0.8 * bed(g, 6, 150, 900, 0.5, 3) + 0.7 * bed(g, 6, 2500, 9000, 0.5, 5)
        n = len(x)
        for _ in range(34):
            hz = 170 + 320 * g.random()
            gulp = tone(0.16, glide(0.16, (0, hz), (0.16, hz * 1.8)), SOFT, fall=0.2, attack=0.015) * (
                0.7 + 1.8 * g.random()
            )
            x[(g.integers(n) + np.arange(len(gulp))) % n] += gulp
        out.append(x)
    return np.stack(out, 1)


def turning(g):
    """Thousands of small slips in bursts ring in the stone, over a rumble."""
    n = count(6)
    rumble = level(ring(g.standard_normal(n), hump(35, 90, 3)) * slow(g, n, 1.5, 0.35))
    bursts = slow(g, n, 4, 1.1)
    burst_rate = 190 * bursts / np.mean(bursts)
    stone = np.zeros(n)
    answer = rung(np.array([1.0]), body(g, 85, 60, (0.5, 0.07), top=5000, kind="lump", dull=0.4), 0.6)
    stone[: len(answer)] = answer
    groan = sum(
        np.sin(2 * np.pi * round(hz * 6) / 6 * times(6) + 2 * np.sin(2 * np.pi * times(6) / 3 + hz)) / (k + 1)
        for k, hz in enumerate((62, 93, 139, 208))
    )
    out = []
    for _ in range(2):
        slips = (g.random(n) < burst_rate / RATE) * g.lognormal(0, 0.9, n) * np.sign(g.standard_normal(n))
        ringing = level(np.fft.irfft(np.fft.rfft(slips) * np.fft.rfft(stone), n))
        ringing = level(ring(ringing, lambda f: np.minimum((f / 300) ** 0.5, 1) / (1 + (f / 1500) ** 2) ** 0.25))
        grit = level(ring(g.standard_normal(n), hump(900, 4200)) * slow(g, n, 14, 0.6) * bursts**0.7)
        x = 0.4 * rumble + 1.5 * ringing + 0.3 * grit + 0.25 * level(groan)
        out.append(np.tanh(level(x) * 0.45))
    return np.stack(out, 1)


RECIPES = {
    "amb_forest": forest,
    "amb_lagoon": lagoon,
    "amb_crucible": crucible,
    "amb_canyon": canyon,
    "amb_mycelium": mycelium,
    "amb_regolith": regolith,
    "amb_dark_room": dark,
    "sword_hum": blade,
    "veil_hum": lambda g: hum(
        g,
        [(hz, 1 / (1 + i / 3)) for i, hz in enumerate((165, 166, 247, 331, 332, 495, 663, 990, 1320))],
        (700, 3500),
        0.4,
        0.2,
    ),
    "guardian_hum": lambda g: hum(
        g,
        [(58 * n + d, n**0.1 / (1 + (n / 10) ** 2)) for n in range(1, 20) for d in (0, 0.5)],
        (250, 1400),
        0.45,
        0.35,
    ),
    "lava_sizzle": lava,
    "twist_rotate": turning,
}

if __name__ == "__main__":
    make(RECIPES)
