"""Shows what each sound is like without hearing it: measures it, names broken rules, draws waves and spectrograms.

listen.py [-o SHEET.png] [NAME...]
"""

import sys

from itertools import combinations, product

import numpy as np
import soundfile

from catalogue import GUNS, SOUNDS, files
from lab import OUT, RATE, count, loudness

BANDS = (80, 250, 800, 2500, 8000)


def heard(file):
    x, rate = soundfile.read(OUT / file)
    assert rate == RATE, file
    return x


def power(x):
    return np.abs(np.fft.rfft(x)) ** 2, np.fft.rfftfreq(len(x), 1 / RATE)


def semitone(x):
    """The greatest share of the energy that one semitone holds."""
    energy, hz = power(x)
    inside = hz > 30
    at = np.round(24 * np.log2(hz[inside] / 30)).astype(int)
    half = np.bincount(at, energy[inside])
    return np.max(half[1:] + half[:-1]) / np.sum(energy)


def fall(x, by):
    """Milliseconds from the loudest moment until it is `by` dB quieter."""
    strong = np.sqrt(np.convolve(x**2, np.ones(480) / 480, "same"))
    top = np.argmax(strong)
    under = np.nonzero(strong[top:] < strong[top] * 10 ** (-by / 20))[0]
    return under[0] / RATE * 1000 if len(under) else np.nan


def seam(x):
    """How much more there is above 2.5 kHz where the loop closes than elsewhere, as a factor."""
    from lab import high

    bright = high(np.concatenate([x, x]), 2500, 4)
    window = count(0.002)
    strong = np.sqrt(np.convolve(bright**2, np.ones(window) / window, "same"))
    here = np.max(strong[len(x) - window : len(x) + window])
    return here / np.quantile(strong[window:-window], 0.999)


def shape(x):
    """How loud each octave is in each twentieth of a second, in dB below the loudest."""
    step = RATE // 20
    x = np.pad(x, (0, max(0, 24 * step - len(x))))[: 24 * step].reshape(24, step)
    energy, hz = np.abs(np.fft.rfft(x * np.hanning(step))) ** 2, np.fft.rfftfreq(step, 1 / RATE)
    octaves = np.stack([energy[:, (hz >= low) & (hz < 2 * low)].sum(1) for low in 62.5 * 2.0 ** np.arange(8)])
    return np.maximum(10 * np.log10(octaves / np.max(octaves) + 1e-9), -50)


def alike(names):
    """Pairs of sounds that differ no more than the variants of one of them do."""
    shapes = {name: [shape(heard(file)) for file in files(name)] for name in names}
    apart = lambda pairs: np.mean([np.mean(np.abs(a - b)) for a, b in pairs])
    own = {name: apart(combinations(shapes[name], 2)) for name in names}
    for a, b in combinations(names, 2):
        far = apart(product(shapes[a], shapes[b]))
        print(f"{a} and {b}: {far:.1f} dB apart, their variants {own[a]:.1f} and {own[b]:.1f}")
        if far < 1.5 * max(own[a], own[b]):
            yield f"{a} and {b} can't be told apart"


def judge(name, file):
    kind = SOUNDS[name]
    x = heard(file)
    long, channels, loud, top = len(x) / RATE, 1 if x.ndim == 1 else 2, loudness(x), np.max(np.abs(x))
    mono = x if x.ndim == 1 else x.mean(1)
    energy, hz = power(mono)
    share = lambda low, high: np.sum(energy[(hz >= low) & (hz < high)]) / np.sum(energy)
    strong = np.abs(mono)
    attack = (np.argmax(strong) - np.nonzero(strong > 0.1 * np.max(strong))[0][0]) / RATE * 1000
    tone, above = semitone(mono), share(250, 24000)
    faults = [
        fault
        for fault, broken in {
            "channels": channels != (1 if kind.range else 2),
            "length": not kind.seconds[0] - 0.011 <= long <= kind.seconds[1] + 0.011,
            "loudness": abs(loud - kind.lufs) > 1,
            "clips": top > 0.95,
            "a tone": tone > 0.2 and not kind.pitched,
            "only bass": above < 1 / 3,
            "a seam": kind.looped and seam(mono) > 1.3,
        }.items()
        if broken
    ]
    bands = " ".join(f"{10 * np.log10(share(a, b) + 1e-9):5.0f}" for a, b in zip((20, *BANDS), (*BANDS, 24000)))
    falls = " ".join(f"{fall(mono, by):5.0f}" for by in (10, 20, 40))
    row = f"{file[:-4]:24} {long:5.2f} s {loud:6.1f} {20 * np.log10(top):6.1f} {attack:5.0f} {falls}  {bands}  "
    row += f"{tone:.2f}  {above:.2f}"
    return row, faults


def sheet(path, names):
    import matplotlib

    matplotlib.use("Agg")
    import matplotlib.pyplot as plot

    rows = -(-len(names) // 4)
    picture, axes = plot.subplots(rows * 2, 4, figsize=(20, 2.6 * rows), squeeze=False, height_ratios=[1, 2] * rows)
    for axis in axes.flat:
        axis.axis("off")
    for i, name in enumerate(names):
        x = heard(files(name)[0])
        x = x if x.ndim == 1 else x.mean(1)
        wave, lines = axes[i // 4 * 2][i % 4], axes[i // 4 * 2 + 1][i % 4]
        wave.plot(np.arange(len(x)) / RATE, x, lw=0.4)
        wave.set_title(f"{name}  {len(x) / RATE:.2f} s", fontsize=8)
        wave.set_xlim(0, len(x) / RATE)
        wave.set_ylim(-1, 1)
        lines.specgram(x / np.max(np.abs(x)), NFFT=1024, Fs=RATE, noverlap=896, vmin=-130, vmax=-30)
        lines.set_yscale("symlog", linthresh=200)
        lines.set_ylim(20, 20000)
    plot.subplots_adjust(0.01, 0.01, 0.99, 0.98, 0.03, 0.12)
    plot.savefig(path, dpi=60)


if __name__ == "__main__":
    words = sys.argv[1:]
    picture = None
    if words[:1] == ["-o"]:
        picture, words = words[1], words[2:]
    names = [name for name in SOUNDS if not words or any(name.startswith(word) for word in words)]
    print(
        "sound, length, LUFS, peak dB, ms to the peak, ms to -10 -20 -40 dB, dB in 20-80-250-800-2k5-8k-24k Hz, "
        "share of one semitone, share above 250 Hz"
    )
    bad = 0
    for name in names:
        for file in files(name):
            row, faults = judge(name, file)
            bad += bool(faults)
            print(row, *(["!!", ", ".join(faults)] if faults else []))
    for fault in alike([name for name in names if name in ["shot_" + gun for gun in GUNS]]):
        bad += 1
        print("!!", fault)
    print(f"{bad} with faults")
    if picture:
        sheet(picture, names)
    sys.exit(bad > 0)
