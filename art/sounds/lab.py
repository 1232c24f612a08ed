"""What sounds are made of. Nothing is recorded: noise, bodies that ring, rooms that echo."""

import hashlib
import shutil
import subprocess
import sys
import tempfile
from pathlib import Path

import numpy as np
import soundfile
from scipy.signal import butter, fftconvolve, lfilter, resample, sosfilt

from catalogue import SOUNDS, files

RATE = 48000
OUT = Path(__file__).parent.parent.parent / "assets/audio"


def count(seconds):
    return int(round(seconds * RATE))


def times(seconds):
    return np.arange(count(seconds)) / RATE


def generator(name):
    return np.random.default_rng(int.from_bytes(hashlib.sha256(name.encode()).digest()[:8], "little"))


# ---- filters


def low(x, hz, order=2):
    return sosfilt(butter(order, hz / (RATE / 2), "low", output="sos"), x)


def high(x, hz, order=2):
    return sosfilt(butter(order, hz / (RATE / 2), "high", output="sos"), x)


def ring(x, shape):
    """Filters on a ring: what leaves the end comes in at the start, so that loops close."""
    hz = np.fft.rfftfreq(len(x), 1 / RATE)
    return np.fft.irfft(np.fft.rfft(x) * shape(np.maximum(hz, 1)), len(x))


def hump(bottom, top, slope=2):
    return lambda f: 1 / np.sqrt((1 + (bottom / f) ** (2 * slope)) * (1 + (f / top) ** (2 * slope)))


def level(x):
    return x / (np.sqrt(np.mean(x**2)) + 1e-12)


def peak(x):
    return x / (np.max(np.abs(x)) + 1e-12)


# ---- noise


def bands(g, n, lowest=30, highest=16000, per_octave=3):
    """Noise in bands of equal loudness, which add up without gaps."""
    hz = np.fft.rfftfreq(n, 1 / RATE)
    octave = np.log2(np.maximum(hz, 1))
    spectrum = np.fft.rfft(g.standard_normal(n))
    step = 1 / per_octave
    for centre in np.arange(np.log2(lowest), np.log2(highest), step):
        away = np.abs(octave - centre) / step
        share = np.where(away < 1, np.cos(np.minimum(away, 1) * np.pi / 2), 0)
        yield 2.0**centre, level(np.fft.irfft(spectrum * share, n))


def painted(g, seconds, rows, attack=0.0004):
    """A burst: rows of (Hz, dB, seconds until it is 60 dB down); interpolated between them."""
    t = times(seconds)
    at = np.log2([row[0] for row in rows])
    out = np.zeros(len(t))
    for hz, noise in bands(g, len(t), rows[0][0], rows[-1][0] * 1.01):
        loud = 10 ** (np.interp(np.log2(hz), at, [row[1] for row in rows]) / 20)
        fall = np.exp(np.interp(np.log2(hz), at, np.log([row[2] for row in rows])))
        out += loud * noise * np.exp(-6.91 * t / fall) * (1 - np.exp(-t / max(attack, 0.6 / hz)))
    return peak(out)


def moving(g, seconds, path, octaves=0.6):
    """Noise whose pitch moves: path of (second, Hz, loudness)."""
    t = times(seconds)
    when = [p[0] for p in path]
    centre = np.interp(t, when, np.log2([p[1] for p in path]))
    loud = np.interp(t, when, [p[2] for p in path])
    out = np.zeros(len(t))
    for hz, noise in bands(g, len(t), 40, 15000):
        out += noise * np.exp(-0.5 * ((np.log2(hz) - centre) / octaves) ** 2)
    return peak(out * loud)


def slow(g, n, hz, depth):
    """A strength that wanders and comes back to where it began."""
    wander = ring(g.standard_normal(n), lambda f: (f <= max(hz, RATE / n * 1.5)) * 1.0)
    return np.exp(depth * wander / (np.std(wander) + 1e-12))


# ---- bodies


def body(g, lowest, partials, fall, spread=0.02, top=9000, kind="plate", dull=1.0):
    """The partials of something that rings: (Hz, strength, seconds until it is 60 dB down)."""
    if kind == "plate":
        side = 1 / (1.3 + 0.5 * g.random())
        ratios = np.sort([m * m + (n / side) ** 2 for m in range(1, 14) for n in range(1, 14)])
    elif kind == "bar":
        ratios = np.array([(2 * n + 1) ** 2 for n in range(1, 40)], float)
    else:  # a lump: close together, none stands out
        ratios = np.cumsum(0.25 + g.random(120) * 0.5) + 0.7
    hz = ratios / ratios[0] * lowest
    hz = (hz * (1 + spread * g.standard_normal(len(hz))))[:partials]
    hz = hz[hz < top]
    high_up = np.log(np.maximum(hz / lowest, 1)) / np.log(top / lowest)
    strength = (0.35 + 0.65 * g.random(len(hz))) / (1 + 2.5 * high_up) ** dull
    falls = fall[0] * (fall[1] / fall[0]) ** high_up
    return list(zip(hz, strength * np.sqrt(falls[-1] / falls), falls))  # what rings long doesn't drown the rest


def push(g, seconds, grit=0.5):
    """What strikes a body: a short push with grit in it."""
    n = max(count(seconds), 8)
    x = np.hanning(n) ** 1.5 + grit * g.standard_normal(n) * np.hanning(n)
    return x / np.sum(np.abs(x))


def rung(pulse, partials, seconds):
    t = times(seconds)
    out = np.zeros(len(t))
    for hz, strength, fall in partials:
        out += strength * np.exp(-6.91 * t / fall) * np.sin(2 * np.pi * hz * t)
    return peak(fftconvolve(pulse, out)[: len(t)])


def thump(seconds, top, bottom, drop, fall, attack=0.001):
    """A push of air: a low tone that sinks."""
    t = times(seconds)
    hz = bottom + (top - bottom) * np.exp(-t / drop)
    return np.sin(2 * np.pi * np.cumsum(hz) / RATE) * np.exp(-t / fall) * (1 - np.exp(-t / attack))


def grains(g, seconds, per_second, pitch, fall, spread=0.5, strength=0.9):
    """Many small things that click, crackle or drip. `per_second` may change over time."""
    n = count(seconds)
    rate = np.broadcast_to(per_second, n)
    out = np.zeros(n + count(fall * 2))
    for at in np.nonzero(g.random(n) < rate / RATE)[0]:
        t = times(fall * (0.5 + g.random()))
        hz = pitch * 2 ** (spread * g.standard_normal())
        click = np.sin(2 * np.pi * min(hz, 15000) * t + g.random() * 6) * np.exp(-6.91 * t / t[-1])
        out[at : at + len(t)] += click * g.lognormal(0, strength)
    return peak(out[:n])


def tone(seconds, hz, partials=((1, 1),), fall=None, attack=0.004, vibrato=0.0):
    """A clear tone. `hz` may be a path over time; partials are (ratio, strength)."""
    t = times(seconds)
    phase = 2 * np.pi * np.cumsum(np.broadcast_to(hz, len(t)) * (1 + vibrato * np.sin(2 * np.pi * 5.5 * t))) / RATE
    out = sum(
        strength * np.sin(ratio * phase) * (np.exp(-6.91 * t * ratio**0.5 / fall) if fall else 1)
        for ratio, strength in partials
    )
    return out * (1 - np.exp(-t / attack))


def glide(seconds, *points):
    """A path of (second, Hz), even to the ear."""
    return 2 ** np.interp(times(seconds), [p[0] for p in points], np.log2([p[1] for p in points]))


BELL = ((0.5, 0.25), (1, 1), (1.19, 0.3), (1.5, 0.25), (2, 0.55), (2.74, 0.28), (3.76, 0.16), (5.4, 0.08))
GLASS = ((1, 1), (2.32, 0.5), (4.25, 0.3), (6.63, 0.16), (9.4, 0.08))
SOFT = ((1, 1), (2, 0.25), (3, 0.1))


# ---- throats

VOWELS = {  # Hz and strength of what a throat lets through
    "a": ((730, 1), (1090, 0.6), (2440, 0.25), (3400, 0.12)),
    "o": ((450, 1), (800, 0.5), (2600, 0.1), (3300, 0.07)),
    "u": ((310, 1), (760, 0.25), (2300, 0.05), (3200, 0.03)),
    "e": ((500, 1), (1750, 0.45), (2450, 0.3), (3350, 0.15)),
    "i": ((290, 1), (2200, 0.3), (2950, 0.25), (3500, 0.15)),
}


def choir(g, seconds, hz, vowels, throats=9, breath=0.05, apart=0.012, highest=5000):
    """Many throats: `vowels` are (second, letter)."""
    n = count(seconds)
    hz = np.broadcast_to(hz, n)
    order = [VOWELS[letter] for _, letter in vowels]
    when = [second for second, _ in vowels]
    formants = [
        [np.interp(times(seconds), when, [vowel[k][part] for vowel in order]) for part in (0, 1)] for k in range(4)
    ]
    out = np.zeros(n)
    for _ in range(throats):
        own = hz * 2 ** (apart * g.standard_normal()) * slow(g, n, 4, 0.004)
        late = g.random() * 0.05
        phase = 2 * np.pi * np.cumsum(own) / RATE + 6 * g.random()
        for k in range(1, int(highest / np.min(hz)) + 1):
            pitch = own * k
            through = sum(strength * np.exp(-0.5 * ((pitch - at) / (60 + at * 0.07)) ** 2) for at, strength in formants)
            out += (through + 0.01) * k**-0.35 * np.sin(k * phase) * np.clip((times(seconds) - late) / 0.08, 0, 1)
    air = ring(g.standard_normal(n), hump(900, 5000)) * slow(g, n, 6, 0.4)
    return peak(out) + breath * peak(air)


# ---- putting together


def late(x, seconds):
    return np.concatenate([np.zeros(count(seconds)), x])


def mix(*parts):
    """(strength, sound) or (strength, sound, second) for each part."""
    placed = [part[0] * (late(part[1], part[2]) if len(part) > 2 else part[1]) for part in parts]
    out = np.zeros(max(map(len, placed)))
    for part in placed:
        out[: len(part)] += part
    return out


def press(x, drive):
    return np.tanh(peak(x) * drive) / np.tanh(drive)


def room(g, fall, size=(20, 12, 20), bright=0.45):
    """The reverb of a hall: up to two reflections along each axis, then a tail that loses its highs first."""
    source, ear = np.array((7, 1.5, 8)), np.array((12, 1.6, 11))
    straight = np.linalg.norm(source - ear)
    out = np.zeros(count(fall))
    steps = range(-2, 3)
    for image in [(i, j, k) for i in steps for j in steps for k in steps if (i, j, k) != (0, 0, 0)]:
        place = [n * side + (at if n % 2 == 0 else side - at) for n, side, at in zip(image, size, source)]
        far = np.linalg.norm(place - ear)
        at = count((far - straight) / 343)
        if at < len(out):
            out[at] += 0.75 ** sum(map(abs, image)) * straight / far * (1 if g.random() < 0.5 else -1)
    tail = painted(
        g,
        fall,
        [
            (63, -8, fall * 1.1),
            (250, 0, fall),
            (1000, -1, fall * 0.9),
            (4000, -5, fall * bright),
            (12000, -12, fall * bright * 0.5),
        ],
        attack=0.03,
    )
    return low(out, 6000, 1) + 0.16 * tail


def wet(g, x, share, fall=1.0, **hall):
    answer = fftconvolve(x, room(g, fall, **hall))
    answer *= share * np.sqrt(np.sum(x**2) / (np.sum(answer**2) + 1e-12))
    answer[: len(x)] += x
    return answer


def wide(g, x, share=0.25, fall=0.8):
    """For both ears: the same sound in two halls."""
    return np.stack([wet(generator(str(g.random())), x, share, fall) for _ in range(2)], 1)


def both(x):
    return np.stack([x, x], 1) if x.ndim == 1 else x


# ---- loudness (ITU-R BS.1770 at 48 kHz)


def loudness(x):
    """The loudest 0.4 s. Shorter sounds count as if padded with silence."""
    y = lfilter([1.53512485958697, -2.69169618940638, 1.19839281085285], [1, -1.69065929318241, 0.73248077421585], x, 0)
    y = lfilter([1, -2, 1], [1, -1.99004745483398, 0.99007225036621], y, 0) ** 2
    power = y if y.ndim == 1 else y.sum(1)
    window = count(0.4)
    power = np.concatenate([[0], np.cumsum(np.pad(power, (0, max(0, window - len(power)))))])
    return -0.691 + 10 * np.log10(np.max(power[window:] - power[:-window]) / window + 1e-12)


def softly(x, top=0.74):
    """Keeps all samples below `top`. Those below half of it don't change, so that loud sounds keep their body."""
    knee = top / 2
    over = np.abs(x) > knee
    x[over] = np.sign(x[over]) * (knee + (top - knee) * np.tanh((np.abs(x[over]) - knee) / (top - knee)))
    return x


def ended(x, longest, floor=-55):
    """Cut off where it can no longer be heard, with a short fade-out."""
    strong = np.abs(x) if x.ndim == 1 else np.max(np.abs(x), 1)
    heard = np.nonzero(strong > np.max(strong) * 10 ** (floor / 20))[0][-1] + count(0.01)
    x = x[: min(heard, count(longest))].copy()
    way = min(count(0.25 if longest > 1 else 0.05), len(x) // 4)
    out = np.linspace(1, 0, way) ** 2
    x[-way:] *= out if x.ndim == 1 else out[:, None]
    return x


def finished(name, x):
    kind = SOUNDS[name]
    if kind.range == 0:
        x = both(x)
    if not kind.looped:
        x = ended(np.apply_along_axis(high, 0, x, 28), kind.seconds[1])
        if len(x) < count(kind.seconds[0]):
            x = np.pad(x, [(0, count(kind.seconds[0]) - len(x))] + [(0, 0)] * (x.ndim - 1))
    for _ in range(3):  # limiting makes it a little quieter again
        x = softly(x * 10 ** ((kind.lufs - loudness(np.concatenate([x, x[: count(0.4)]]) if kind.looped else x)) / 20))
    return x


# ---- files


def write(file, x):
    with tempfile.TemporaryDirectory() as folder:
        soundfile.write(folder + "/sound.wav", x, RATE, "PCM_16")
        serial = int.from_bytes(hashlib.sha256(file.encode()).digest()[:3], "little")
        subprocess.run(["oggenc", "-Q", "-q", "3", "-s", str(serial), folder + "/sound.wav"], check=True)
        shutil.copy(folder + "/sound.ogg", OUT / file)


def manifest():
    """Writes the list from which the game knows its sounds: all whose files are there."""
    text = "(\n    format: 1,\n    sounds: [\n"
    for name, kind in SOUNDS.items():
        there = [file for file in files(name) if (OUT / file).exists()]
        if not there:
            continue
        text += f'        (id: "{name}", category: {kind.category}, class: {kind.kind}, '
        text += f"channels: {1 if kind.range else 2}, looped: {str(kind.looped).lower()}, range: {kind.range:.1f}, "
        text += "variants: [\n"
        for file in there:
            text += f'            (file: "{file}", duration: {soundfile.info(OUT / file).duration:.4f}),\n'
        text += "        ]),\n"
    (OUT / "manifest.ron").write_text(text + "    ],\n)\n")


def make(recipes):
    """`recipes` has a function for each name, which makes the sound from a random generator. Names on the command line
    choose some."""
    OUT.mkdir(exist_ok=True)
    asked = [name for name in sys.argv[1:] if name != "--"]
    for name, recipe in recipes.items():
        if asked and not any(name.startswith(word) for word in asked):
            continue
        kind = SOUNDS[name]
        for i, file in enumerate(files(name)):
            x = recipe(generator(file))
            if kind.files > 1:  # no two alike, not even in pitch
                pitch = 1 + 0.03 * (2 * i / (kind.files - 1) - 1)
                x = np.pad(x, (0, len(x) // 4))  # or its end would run into its start
                x = resample(x, int(len(x) / pitch))
            write(file, finished(name, x))
    manifest()
