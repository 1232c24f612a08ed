"""The twelve races, each told by its outline and by the colour that its name has in every text."""

from math import cos, pi, sin, tau
from pathlib import Path

from clips import CLIPS
from figure import Figure, belt, block, boots, chain, hand, limbs, skirt, suit, tube, write
from paint import cast, mix, rgb, times
from shape import Shape, ring, rounded

FOLDER = Path(__file__).parent.parent / "assets/models"


def colour(r, g, b, strength=0.72):
    """Of a name, as paint: a little deeper than light on a screen."""
    linear = rgb("%02x%02x%02x" % tuple(round(255 * c) for c in (r, g, b)))
    return times(linear, strength)


def visor_band(y, wide, z, high=0.05, sag=0.0):
    """A bright band over the front of a head."""
    path = [(wide * sin(a), z * cos(a)) for a in (-1.05, -0.7, -0.35, 0, 0.35, 0.7, 1.05)]
    rows = [[(x, y + dy - sag * (1 - abs(x) / wide), pz + push) for x, pz in path] for dy, push in ((-high / 2, -0.012), (-high / 2, 0.006), (high / 2, 0.004), (high / 2, -0.012))]
    shape = Shape()
    shape.loft(rows + rows[:1], caps=False, closed=False)
    return shape


def humans():
    f = Figure("humans", colour(0.42, 0.88, 0.42))
    suit(f)
    hand(f)
    boots(f)
    limbs(f, corner=0.22)
    belt(f)
    # A soldier: straight lines, a helmet with a brim, a square pack that shows over the shoulders.
    f.put(block([(1.17, 0.25, 0.2), (1.22, 0.31, 0.25), (1.36, 0.37, 0.27, 0, 0.004), (1.43, 0.33, 0.24), (1.455, 0.24, 0.2)], 0.2, 1, 0.012), "chest")
    f.put(block([(1.25, 0.13, 0.02, 0, 0.135), (1.33, 0.17, 0.024, 0, 0.14), (1.36, 0.15, 0.02, 0, 0.138)], 0.2, 1, 0.004), "chest", f.light, near=True)
    f.pair(lambda: block([(1.33, 0.13, 0.15, 0.235, 0), (1.36, 0.155, 0.175, 0.24, 0), (1.46, 0.155, 0.175, 0.238, 0), (1.5, 0.1, 0.13, 0.222, 0)], 0.16, 1, 0.012), "upper_arm")
    f.put(block([(1.12, 0.3, 0.1, 0, -0.17), (1.14, 0.33, 0.13, 0, -0.178), (1.5, 0.33, 0.13, 0, -0.178), (1.53, 0.29, 0.1, 0, -0.17)], 0.14, 1, 0.012), "chest", f.deep)
    f.put(block([(1.55, 0.36, 0.09, 0, -0.17), (1.635, 0.36, 0.09, 0, -0.17)], 0.45, 3, 0.01), "chest", f.steel)
    f.put(block([(1.55, 0.14, 0.17, 0, 0.01), (1.6, 0.18, 0.215, 0, 0.008), (1.69, 0.205, 0.245, 0, 0), (1.74, 0.2, 0.24, 0, -0.002)], 0.4, 2, 0.006), "head", f.suit, "suit")
    f.put(block([(1.715, 0.235, 0.275, 0, -0.006), (1.74, 0.245, 0.29, 0, -0.006), (1.79, 0.22, 0.26, 0, -0.008), (1.835, 0.12, 0.15, 0, -0.01)], 0.4, 3, 0.006), "head")
    f.put(block([(1.716, 0.24, 0.08, 0, 0.142), (1.738, 0.2, 0.06, 0, 0.135)], 0.3, 2, 0.004), "head")
    f.glow(visor_band(1.672, 0.108, 0.137, 0.05), "head")
    return f


def reptilians():
    f = Figure("reptilians", colour(0.42, 0.68, 1.0))
    suit(f, broad=0.96, waist=0.88)
    hand(f)
    limbs(f, 0.95, corner=0.45)
    boots(f, f.armour, 1.15)
    belt(f, 0.94)
    f.put(block([(1.14, 0.2, 0.17), (1.22, 0.28, 0.24, 0, 0.01), (1.36, 0.36, 0.27, 0, 0.012), (1.44, 0.3, 0.23, 0, 0), (1.475, 0.18, 0.16)], 0.48, 3, 0.01), "chest")
    for i in range(4):
        f.put(block([(1.16 + 0.07 * i, 0.13 + 0.02 * i, 0.03, 0, 0.1 + 0.014 * i), (1.215 + 0.07 * i, 0.15 + 0.02 * i, 0.03, 0, 0.118 + 0.012 * i)], 0.4, 1, 0.006), "chest", f.light, near=True)
    # Fins on the shoulders, and the head far ahead.
    f.pair(lambda: block([(1.34, 0.1, 0.12, 0.235, 0), (1.4, 0.14, 0.16, 0.24, 0), (1.47, 0.12, 0.14, 0.232, 0), (1.5, 0.06, 0.08, 0.215, 0)], 0.48, 2, 0.008), "upper_arm")
    f.pair(lambda: Shape().tube([(0.25, 1.43, -0.02), (0.33, 1.52, -0.07), (0.36, 1.64, -0.13)], [0.05, 0.036, 0.004], sides=6, flat=0.45), "upper_arm", f.light, smooth=30)
    f.pair(lambda: Shape().tube([(0.25, 1.08, -0.03), (0.31, 1.12, -0.08), (0.35, 1.2, -0.13)], [0.036, 0.026, 0.003], sides=6, flat=0.45), "forearm", f.light, smooth=30)
    skull = Shape().loft([[(x * w, y + dy * h, z) for x, dy in ((-1, -0.3), (-0.75, 0.7), (0, 1), (0.75, 0.7), (1, -0.3), (0.5, -1), (-0.5, -1))]
                          for z, y, w, h in ((-0.12, 1.67, 0.055, 0.05), (-0.07, 1.68, 0.1, 0.1), (0.04, 1.69, 0.112, 0.105), (0.13, 1.665, 0.088, 0.075), (0.23, 1.63, 0.06, 0.048), (0.275, 1.62, 0.036, 0.03))])
    f.put(skull.bevel(0.01, sharp=25), "head", smooth=35)
    f.put(Shape().loft([[(x * w, y + dy * h, z) for x, dy in ((-1, 1), (1, 1), (0.8, -1), (-0.8, -1))]
                        for z, y, w, h in ((-0.02, 1.6, 0.07, 0.03), (0.12, 1.585, 0.062, 0.024), (0.24, 1.585, 0.038, 0.015))]).bevel(0.006), "head", f.deep)
    for i in range(6):  # a crest from the brow down the neck
        a = 0.25 + 0.42 * i
        root = (0, 1.69 + 0.1 * cos(a), -0.11 * sin(a) + 0.02)
        tip = (0, 1.69 + (0.32 - 0.03 * i) * cos(a), -(0.3 - 0.02 * i) * sin(a) - 0.02)
        f.put(Shape().tube([root, [(p + q) / 2 for p, q in zip(root, tip)], tip], [0.05, 0.036, 0.004], sides=6, flat=0.4, up=(1, 0, 0)), "head" if i < 4 else "neck", f.light, smooth=30)
    for sign in (-1, 1):
        f.glow(Shape().box((min(sign * 0.06, sign * 0.1), 1.695, 0.07), (max(sign * 0.06, sign * 0.1), 1.72, 0.128)).turned("z", -14 * sign, (sign * 0.08, 1.7, 0)), "head")
    tail = [(0, 0.95, -0.09), (0, 0.84, -0.2), (0.05, 0.68, -0.3), (0.14, 0.52, -0.36), (0.27, 0.44, -0.37), (0.38, 0.45, -0.34)]
    f.put(Shape().tube(tail, [0.085, 0.082, 0.07, 0.052, 0.034, 0.006], sides=9), "pelvis", smooth=50)
    return f


def robots():
    f = Figure("robots", colour(1.0, 0.42, 0.36))
    suit(f, broad=0.9, limbs=0.8, waist=0.66)
    hand(f, f.steel)
    # A box on pistons: heavy hands and feet, thin joints, one eye.
    f.put(block([(1.13, 0.34, 0.24), (1.17, 0.42, 0.3, 0, 0.004), (1.43, 0.46, 0.32, 0, 0.004), (1.5, 0.4, 0.27, 0, 0)], 0.12, 1, 0.018), "chest")
    f.put(block([(1.22, 0.24, 0.03, 0, 0.158), (1.36, 0.27, 0.03, 0, 0.16)], 0.15, 1, 0.008), "chest", f.deep)
    for i in range(3):
        f.put(block([(1.235 + 0.04 * i, 0.17, 0.02, 0, 0.172), (1.255 + 0.04 * i, 0.17, 0.02, 0, 0.172)], 0.2, 1, 0), "chest", f.steel, near=True)
    f.put(block([(1.17, 0.3, 0.1, 0, -0.17), (1.42, 0.3, 0.1, 0, -0.17)], 0.15, 1, 0.014), "chest", f.steel)
    for x in (-0.075, 0.075):
        f.put(tube([(1.16, 0.024, 0.024, x, 0.03), (1.04, 0.024, 0.024, x, 0.03)], 8), "spine", f.steel)
        f.put(tube([(1.08, 0.034, 0.034, x, 0.03), (0.96, 0.034, 0.034, x, 0.03)], 8), "spine", f.steel)
    f.put(block([(0.86, 0.2, 0.18), (0.9, 0.34, 0.24), (1.0, 0.34, 0.24), (1.03, 0.28, 0.2)], 0.14, 1, 0.014), "pelvis")
    f.pair(lambda: block([(1.31, 0.12, 0.15, 0.27, 0), (1.34, 0.16, 0.2, 0.278, 0), (1.5, 0.16, 0.2, 0.278, 0), (1.53, 0.12, 0.16, 0.27, 0)], 0.12, 1, 0.016), "upper_arm")
    f.pair(lambda: block([(0.885, 0.13, 0.13, 0.22, 0), (0.91, 0.155, 0.16, 0.225, 0), (1.08, 0.165, 0.17, 0.23, 0), (1.11, 0.12, 0.13, 0.225, 0)], 0.12, 1, 0.014), "forearm")
    f.pair(lambda: block([(0.6, 0.12, 0.13, 0.112, 0), (0.62, 0.14, 0.15, 0.114, 0), (0.8, 0.14, 0.15, 0.116, 0)], 0.14, 1, 0.012), "thigh", f.steel)
    f.pair(lambda: block([(0.12, 0.17, 0.18, 0.115, 0), (0.16, 0.195, 0.205, 0.118, 0), (0.4, 0.165, 0.175, 0.112, 0), (0.44, 0.12, 0.13, 0.108, 0)], 0.12, 1, 0.014), "shin")
    f.pair(lambda: block([(0.0, 0.17, 0.235, 0.115, 0.045), (0.03, 0.19, 0.265, 0.118, 0.05), (0.09, 0.175, 0.2, 0.116, 0.02), (0.12, 0.13, 0.14, 0.112, 0)], 0.12, 1, 0.01), "foot", f.deep)
    f.put(tube([(1.6, 0.07, 0.07, 0, 0), (1.49, 0.08, 0.08, 0, 0)], 10), "neck", f.steel)
    f.put(block([(1.57, 0.17, 0.19), (1.59, 0.2, 0.22, 0, 0.004), (1.72, 0.2, 0.22, 0, 0.004), (1.76, 0.15, 0.16)], 0.16, 1, 0.014), "head")
    eye = Shape().loft([[(0.058 * cos(tau * i / 14), 1.658 + 0.058 * sin(tau * i / 14), z) for i in range(14)] for z in (0.1, 0.135)])
    f.put(eye.bevel(0.006, sharp=50), "head", f.steel)
    f.glow(Shape().loft([[(0.04 * cos(tau * i / 14), 1.658 + 0.04 * sin(tau * i / 14), z) for i in range(14)] for z in (0.12, 0.142)]), "head")
    f.put(tube([(1.9, 0.006, 0.006, 0.075, -0.05), (1.74, 0.01, 0.01, 0.075, -0.05)], 5), "head", f.steel, near=True)
    return f


def shard(root, tip, wide, sides=5, shift=0.3):
    """A crystal with a slanting point."""
    root, tip = [tuple(p) for p in (root, tip)]
    neck = tuple(a + (b - a) * 0.72 for a, b in zip(root, tip))
    return Shape().tube([root, neck, tip], [wide * 0.75, wide, wide * 0.06], sides=sides)


def geodes():
    f = Figure("geodes", colour(1.0, 0.66, 0.24))
    suit(f, broad=1.15, limbs=1.2, waist=1.2)
    hand(f)
    facets = dict(smooth=12)
    # A boulder that walks: broad facets, shards on the shoulders.
    def cut(levels, sides=7, start=0.2, squash=0.7):
        shape = Shape()
        rows = []
        for k, (y, wide, deep, x, z) in enumerate(levels):
            rows.append([(x + wide * cos(start + 0.24 * k + tau * i / sides), y, z + deep * sin(start + 0.24 * k + tau * i / sides)) for i in range(sides)])
        return shape.loft(rows).bevel(0.009, sharp=15)

    f.put(cut([(1.08, 0.17, 0.13, 0, 0), (1.2, 0.24, 0.18, 0, 0.01), (1.38, 0.28, 0.2, 0, 0), (1.5, 0.17, 0.13, 0, -0.01)], 9), "chest", **facets)
    f.put(cut([(0.84, 0.13, 0.11, 0, 0), (0.92, 0.21, 0.16, 0, 0), (1.02, 0.2, 0.15, 0, 0), (1.07, 0.15, 0.12, 0, 0)], 8), "pelvis", f.deep, **facets)
    f.pair(lambda: cut([(1.26, 0.07, 0.08, 0.265, 0), (1.36, 0.125, 0.125, 0.28, 0), (1.47, 0.115, 0.12, 0.275, 0), (1.55, 0.05, 0.05, 0.25, 0)], 6), "upper_arm", **facets)
    for root, tip, wide in (((0.24, 1.45, 0), (0.3, 1.82, -0.02), 0.05), ((0.3, 1.42, 0.03), (0.42, 1.7, 0.04), 0.042), ((0.25, 1.44, -0.07), (0.33, 1.68, -0.15), 0.04)):
        f.pair(lambda: shard(root, tip, wide), "upper_arm", f.light, **facets)
    f.pair(lambda: cut([(0.88, 0.05, 0.055, 0.22, 0), (0.95, 0.082, 0.085, 0.224, 0), (1.06, 0.09, 0.09, 0.228, 0), (1.12, 0.05, 0.055, 0.222, 0)], 6), "forearm", **facets)
    f.pair(lambda: cut([(0.55, 0.07, 0.075, 0.125, 0.01), (0.68, 0.112, 0.115, 0.135, 0.01), (0.8, 0.12, 0.12, 0.14, 0), (0.87, 0.08, 0.08, 0.13, 0)], 6), "thigh", **facets)
    f.pair(lambda: cut([(0.1, 0.075, 0.08, 0.115, 0), (0.2, 0.1, 0.105, 0.12, 0), (0.36, 0.11, 0.11, 0.122, 0), (0.47, 0.065, 0.07, 0.115, 0.01)], 6), "shin", **facets)
    boots(f, f.deep, 1.35)
    f.put(cut([(1.52, 0.08, 0.085, 0, 0.01), (1.6, 0.115, 0.125, 0, 0.01), (1.72, 0.12, 0.125, 0, 0), (1.81, 0.06, 0.065, 0, -0.01)], 7, start=0.12), "head", **facets)
    f.put(shard((0.02, 1.76, -0.02), (0.05, 1.93, -0.05), 0.045), "head", f.light, **facets)
    f.put(shard((-0.05, 1.75, -0.01), (-0.11, 1.88, -0.03), 0.034), "head", f.light, **facets)
    f.glow(visor_band(1.672, 0.108, 0.128, 0.038, 0.012), "head")
    f.glow(shard((0, 1.28, 0.17), (0, 1.4, 0.205), 0.032, 6), "chest")
    return f


def mycelians():
    f = Figure("mycelians", colour(0.98, 0.9, 0.32))
    suit(f, broad=0.86, limbs=0.84, waist=0.9)
    hand(f)
    boots(f, None, 0.95)
    limbs(f, 0.84, corner=0.48, thighs=False)
    # Gills hang down as a skirt, the cap is a beret or a tricorne of its own.
    for i in range(18):
        a = tau * (i + 0.5) / 18
        out = (cos(a), sin(a))
        gill = Shape().loft([[(out[0] * r - out[1] * s * w, y, out[1] * r + out[0] * s * w) for r, s in ((r0, -1), (r1, -1), (r1, 1), (r0, 1))]
                             for y, r0, r1, w in ((1.04, 0.1, 0.155, 0.016), (0.9, 0.12, 0.245, 0.02), (0.72, 0.2, 0.315, 0.015), (0.69, 0.24, 0.31, 0.008))])
        f.put(gill.bevel(0.004), skirt, f.armour if i % 2 else f.light, smooth=25)
    f.put(tube([(1.08, 0.14, 0.115, 0, 0), (1.05, 0.172, 0.145, 0, 0), (1.0, 0.175, 0.148, 0, 0), (0.98, 0.15, 0.13, 0, 0)], 18), "pelvis", f.deep)
    f.put(block([(1.14, 0.19, 0.16), (1.22, 0.25, 0.21), (1.36, 0.3, 0.24), (1.44, 0.25, 0.2), (1.47, 0.15, 0.15)], 0.48, 3, 0.01), "chest")
    f.pair(lambda: Shape().ball((0.225, 1.42, 0), (0.075, 0.08, 0.08), detail=1), "upper_arm", smooth=60)
    for x, y, r in ((0.05, 1.35, 0.026), (-0.06, 1.3, 0.02), (0.0, 1.24, 0.017)):
        f.put(Shape().ball((x, y, 0.115), (r, r, 0.02), detail=1), "chest", f.light, smooth=60, near=True)
    f.put(tube([(1.79, 0.07, 0.08, 0, 0), (1.74, 0.094, 0.106, 0, 0), (1.66, 0.1, 0.112, 0, 0), (1.58, 0.086, 0.095, 0, 0.004), (1.53, 0.06, 0.065, 0, 0)], 14), "head", f.deep, smooth=60)
    for sign in (-1, 1):
        f.glow(Shape().ball((sign * 0.042, 1.672, 0.098), (0.026, 0.034, 0.02), detail=1), "head")
    return f


def beret():
    f = mycelians_colours()
    cap = [(0.1, 1.76), (0.24, 1.775), (0.285, 1.81), (0.275, 1.85), (0.2, 1.905), (0.09, 1.935), (0.02, 1.94)]
    shape = Shape().lathe(cap, 20).push(lambda p: (p.x + 0.14 * (p.y - 1.76), p.y + 0.1 * p.x, p.z * 0.95 - 0.02))
    f.put(shape, "head", smooth=60)
    for x, y, z, r in ((0.02, 1.93, 0.07, 0.045), (0.17, 1.9, 0.0, 0.036), (-0.13, 1.86, 0.07, 0.032), (0.07, 1.92, -0.13, 0.038)):
        f.put(Shape().ball((x, y, z), (r, r * 0.5, r), detail=1), "head", f.light, smooth=60)
    for i in range(20):
        a = tau * i / 20
        f.put(Shape().loft([[(cos(a) * r - sin(a) * s * 0.004, y + 0.1 * cos(a) * r, sin(a) * r * 0.95 + cos(a) * s * 0.004 - 0.02) for r, s in ((0.1, -1), (0.25, -1), (0.25, 1), (0.1, 1))] for y in (1.748, 1.775)]),
              "head", f.deep, near=True)
    return f


def tricorne():
    f = mycelians_colours()
    crown = [(0.105, 1.765), (0.125, 1.79), (0.12, 1.87), (0.08, 1.92), (0.02, 1.93)]
    f.put(Shape().lathe(crown, 18), "head", smooth=60)
    rows = []
    for k, (out, up) in enumerate(((0.1, 0.0), (0.2, 0.012), (0.285, 0.03), (0.295, 0.05), (0.2, 0.04), (0.105, 0.03))):
        row = []
        for i in range(24):
            a = tau * i / 24 + pi / 2
            corner = 0.5 + 0.5 * cos(3 * (a - pi / 2))  # three corners, one ahead
            fold = (1 - corner) * (1 if k in (2, 3) else 0.3 if k in (1, 4) else 0)
            r = out * (1 - 0.45 * fold)
            row.append((r * cos(a), 1.765 + up + 0.13 * fold, r * sin(a)))
        rows.append(row)
    f.put(Shape().loft(rows + rows[:1], caps=False), "head", smooth=45)
    f.put(Shape().lathe([(0.122, 1.79), (0.13, 1.795), (0.13, 1.82), (0.122, 1.825)], 18), "head", f.deep)
    return f


def mycelians_colours():
    return Figure("mycelians", colour(0.98, 0.9, 0.32))


def selenites():
    f = Figure("selenites", colour(0.78, 0.86, 1.0, 1.0), "1a1d26")
    suit(f, broad=0.78, limbs=0.8, waist=0.8)
    hand(f)
    boots(f, None, 0.88)
    limbs(f, 0.78, corner=0.48)
    # Narrow and tall; a mantle falls from the shoulders to the calves.
    f.put(block([(1.1, 0.19, 0.17), (1.24, 0.25, 0.21), (1.37, 0.28, 0.22), (1.45, 0.22, 0.18), (1.5, 0.13, 0.14)], 0.48, 3, 0.01), "chest")
    belt(f, 0.84, f.armour)
    rows = []
    for y, wide, deep, thick in ((1.5, 0.12, 0.12, 0.03), (1.45, 0.2, 0.13, 0.03), (1.3, 0.235, 0.16, 0.022), (1.0, 0.215, 0.2, 0.018), (0.7, 0.205, 0.225, 0.016), (0.36, 0.2, 0.245, 0.012)):
        angles = [pi + (i / 12) * pi for i in range(13)]
        outer = [(wide * cos(a), y, deep * sin(a) * (1 + 0.07 * (i % 2))) for i, a in enumerate(angles)]
        inner = [((wide - thick) * cos(a), y, (deep - thick) * sin(a)) for a in reversed(angles)]
        rows.append(outer + inner)
    f.put(Shape().loft(rows), lambda p: [("chest", 1.0)] if p[1] > 1.1 else [("chest", min(1, max(0, (p[1] - 0.6) / 0.5))), ("pelvis", 1 - min(1, max(0, (p[1] - 0.6) / 0.5)))], f.light, smooth=45)
    f.put(tube([(1.55, 0.09, 0.1, 0, 0), (1.5, 0.15, 0.135, 0, 0), (1.45, 0.13, 0.12, 0, 0)], 16), "chest", f.deep)
    # The head is long, like an egg with a moon in front.
    f.put(tube([(2.03, 0.014, 0.02, 0, -0.045), (2.0, 0.046, 0.058, 0, -0.04), (1.92, 0.08, 0.1, 0, -0.025), (1.8, 0.1, 0.122, 0, -0.008), (1.69, 0.098, 0.116, 0, 0.004), (1.59, 0.07, 0.084, 0, 0.012), (1.54, 0.045, 0.055, 0, 0.01)], 16), "head", smooth=60)
    face = Shape().loft([[(0.062 * cos(tau * i / 14), 1.69 + 0.085 * sin(tau * i / 14), z - 0.02 * abs(cos(tau * i / 14))) for i in range(14)] for z in (0.1, 0.126)])
    f.glow(face, "head")
    crescent = [(0.082 * cos(a), 1.72 + 0.105 * sin(a)) for a in [0.1 + 2.94 * i / 10 for i in range(11)]] + [(0.066 * cos(a), 1.7 + 0.09 * sin(a)) for a in [3.04 - 2.94 * i / 10 for i in range(11)]]
    f.put(Shape().plate(crescent, 0.09, 0.132), "head", f.deep, near=True)
    return f


def plants():
    f = Figure("plants", colour(0.98, 0.36, 0.8), "14201a", "3f6b38")
    green = cast(rgb("4f8a44"), edge=1.4, cloud=0.2, scale=5, foot=1)
    suit(f, broad=0.8, limbs=0.78, waist=0.74)
    hand(f)
    boots(f, green, 0.9)
    limbs(f, 0.78, corner=0.48)
    f.put(block([(1.1, 0.15, 0.14), (1.22, 0.23, 0.2), (1.35, 0.28, 0.22), (1.43, 0.22, 0.18), (1.47, 0.13, 0.14)], 0.48, 3, 0.01), "chest")

    def leaf(root, out, length, wide, rise, drop):
        """From a point along a direction (x, z), up by `rise`, its tip down by `drop`."""
        side = (-out[1], out[0])
        rows = []
        for t, w in ((0, 0.3), (0.3, 0.9), (0.6, 1.0), (0.85, 0.55), (1, 0.04)):
            y = root[1] + rise * sin(t * pi * 0.75) - drop * t * t
            x, z = root[0] + out[0] * length * t, root[2] + out[1] * length * t
            rows.append([(x - side[0] * wide * w, y + 0.02 * w, z - side[1] * wide * w), (x, y - 0.008, z), (x + side[0] * wide * w, y + 0.02 * w, z + side[1] * wide * w), (x, y + 0.008, z)])
        return Shape().loft(rows)

    for i in range(9):  # a collar of leaves, and a short skirt
        a = tau * (i + 0.5) / 9
        f.put(leaf((0.07 * cos(a), 1.47, 0.06 * sin(a)), (cos(a), sin(a)), 0.33, 0.07, 0.09, 0.16), "chest", green, smooth=30)
    for i in range(8):
        a = tau * (i + 0.5) / 8
        f.put(leaf((0.11 * cos(a), 1.02, 0.09 * sin(a)), (cos(a), sin(a)), 0.15, 0.065, 0.02, 0.3), skirt, green, smooth=30)
    f.pair(lambda: leaf((0.23, 1.05, -0.02), (0.8, -0.6), 0.17, 0.045, 0.14, 0.0), "forearm", green, smooth=30)
    f.put(tube([(1.8, 0.05, 0.06, 0, -0.02), (1.75, 0.082, 0.09, 0, -0.02), (1.66, 0.09, 0.095, 0, -0.015), (1.57, 0.066, 0.072, 0, -0.01), (1.52, 0.045, 0.05, 0, -0.01)], 12), "head", green, smooth=60)
    return f


def blossom():
    f = plants_colours()
    for layer, (count, length, wide, z, tilt) in enumerate(((8, 0.26, 0.085, 0.045, 0.02), (8, 0.17, 0.062, 0.075, 0.05))):
        for i in range(count):
            a = tau * (i + 0.5 * layer) / count + pi / 2
            out, side = (cos(a), sin(a)), (-sin(a), cos(a))
            rows = []
            for t, w in ((0.12, 0.45), (0.45, 0.95), (0.75, 1.0), (0.93, 0.6), (1.0, 0.15)):
                at = (out[0] * length * t, 1.685 + out[1] * length * t, z + tilt * t - 0.05 * t * t)
                rows.append([(at[0] - side[0] * wide * w, at[1] - side[1] * wide * w, at[2] + 0.012), (at[0], at[1], at[2] - 0.01), (at[0] + side[0] * wide * w, at[1] + side[1] * wide * w, at[2] + 0.012), (at[0], at[1], at[2] + 0.006)])
            f.put(Shape().loft(rows), "head", f.armour if layer == 0 else f.light, smooth=30)
    f.glow(Shape().ball((0, 1.685, 0.085), (0.058, 0.058, 0.032), detail=2), "head")
    return f


def succulent():
    f = plants_colours()
    green = cast(rgb("5f9a6a"), edge=1.4, cloud=0.2, scale=5, foot=1)
    for layer, (count, length, wide, z) in enumerate(((9, 0.24, 0.06, 0.02), (8, 0.18, 0.05, 0.06), (6, 0.115, 0.036, 0.09))):
        for i in range(count):
            a = tau * (i + 0.5 * layer) / count + pi / 2
            at = lambda t, up: (cos(a) * length * t, 1.685 + sin(a) * length * t, z + up)
            f.put(Shape().tube([at(0.15, 0), at(0.5, 0.012), at(0.8, 0.03), at(1, 0.06)], [wide * 0.6, wide, wide * 0.75, 0.004], sides=6, flat=0.42, up=(0, 0, 1)), "head", green if layer < 2 else f.armour, smooth=40)
    f.glow(Shape().ball((0, 1.685, 0.105), (0.036, 0.036, 0.026), detail=1), "head")
    return f


def plants_colours():
    return Figure("plants", colour(0.98, 0.36, 0.8))


def quantums():
    f = Figure("quantums", colour(0.5, 0.47, 0.96), "12121c")
    suit(f, broad=0.68, limbs=0.66, waist=0.62)
    hand(f)
    boots(f, None, 0.82)
    # Thin; its plates float beside it, a hand's breadth apart.
    f.put(block([(1.16, 0.1, 0.13), (1.3, 0.2, 0.19), (1.42, 0.17, 0.17), (1.46, 0.1, 0.12)], 0.3, 1, 0.01), "chest")
    f.pair(lambda: block([(1.24, 0.035, 0.13, 0.335, 0), (1.3, 0.05, 0.2, 0.35, 0), (1.56, 0.05, 0.22, 0.365, 0), (1.67, 0.03, 0.08, 0.355, -0.03)], 0.25, 1, 0.01), "upper_arm")
    f.pair(lambda: block([(0.9, 0.03, 0.07, 0.292, 0), (0.94, 0.04, 0.11, 0.298, 0), (1.1, 0.04, 0.12, 0.302, 0), (1.15, 0.025, 0.05, 0.3, 0)], 0.25, 1, 0.008), "forearm")
    f.pair(lambda: block([(0.58, 0.03, 0.08, 0.185, 0), (0.64, 0.042, 0.15, 0.198, 0), (0.84, 0.042, 0.15, 0.208, 0), (0.9, 0.025, 0.06, 0.205, 0)], 0.25, 1, 0.008), "thigh")
    f.pair(lambda: block([(0.14, 0.05, 0.03, 0.1, 0.1), (0.2, 0.09, 0.04, 0.1, 0.105), (0.4, 0.1, 0.04, 0.1, 0.105), (0.5, 0.04, 0.03, 0.1, 0.1)], 0.25, 1, 0.008), "shin")
    f.put(block([(0.84, 0.06, 0.03, 0, 0.125), (0.9, 0.13, 0.04, 0, 0.13), (1.02, 0.15, 0.04, 0, 0.125)], 0.25, 1, 0.008), "pelvis", f.deep)
    f.put(block([(1.55, 0.09, 0.11), (1.62, 0.14, 0.165), (1.74, 0.15, 0.18), (1.8, 0.1, 0.12)], 0.35, 2, 0.01), "head", f.deep)
    f.pair(lambda: block([(1.6, 0.022, 0.09, 0.118, 0), (1.64, 0.028, 0.15, 0.125, 0), (1.82, 0.028, 0.16, 0.135, -0.01), (1.9, 0.016, 0.06, 0.135, -0.04)], 0.25, 1, 0.006), lambda s: (lambda p: [("head", 1.0)]))
    f.put(block([(1.86, 0.06, 0.06, 0, -0.02), (1.9, 0.1, 0.1, 0, -0.02), (1.96, 0.035, 0.035, 0, -0.02)], 0.25, 1, 0.006), "head", f.light)
    f.glow(Shape().box((-0.058, 1.705, 0.07), (0.02, 1.728, 0.096)), "head")
    f.glow(Shape().box((-0.02, 1.662, 0.07), (0.058, 1.685, 0.096)), "head")
    f.pair(lambda: Shape().box((0.322, 1.32, -0.07), (0.328, 1.54, -0.05)), "upper_arm", lambda spot: f.visor, "glow", near=True)
    return f


def coat(f, length, flare, paint, front=0.05):
    """Skirts of a coat, open in front, from the belt down to `length`."""
    rows = []
    top = 1.06
    for k in range(5):
        t = k / 4
        y = top + (length - top) * t
        wide, deep = 0.17 + flare * t, 0.135 + flare * 0.75 * t
        gap = front + 0.3 * t
        angles = [pi / 2 + gap + (tau - 2 * gap) * i / 18 for i in range(19)]
        outer = [(wide * cos(a), y, deep * sin(a)) for a in angles]
        inner = [((wide - 0.018) * cos(a), y, (deep - 0.018) * sin(a)) for a in reversed(angles)]
        rows.append(outer + inner)
    f.put(Shape().loft(rows), skirt, paint, smooth=45)


def cybers():
    f = Figure("cybers", colour(0.2, 0.92, 0.78), "15191b")
    suited(f, f.armour, f.deep)
    # A flat screen for a face, wider than a head.
    f.put(block([(1.56, 0.36, 0.07, 0, 0.03), (1.575, 0.39, 0.085, 0, 0.03), (1.81, 0.39, 0.085, 0, 0.03), (1.825, 0.36, 0.07, 0, 0.03)], 0.3, 2, 0.01), "head", f.deep)
    f.put(block([(1.59, 0.2, 0.1, 0, -0.05), (1.78, 0.2, 0.1, 0, -0.05)], 0.2, 1, 0.012), "head", f.steel)
    for low, high, left, right in ((1.7, 1.745, -0.11, -0.05), (1.7, 1.745, 0.05, 0.11), (1.62, 1.635, -0.09, 0.09)):
        f.glow(Shape().box((left, low, 0.07), (right, high, 0.078)), "head")
    f.put(block([(1.585, 0.35, 0.008, 0, 0.071), (1.8, 0.35, 0.008, 0, 0.071)], 0.3, 1, 0), "head", f.suit, "suit")
    return f


def suited(f, cloth, lapel):
    """A suit with lapels and a tie."""
    suit(f, broad=1.0, limbs=0.94, waist=0.95)
    hand(f)
    boots(f, f.deep, 0.92)
    coat(f, 0.7, 0.09, cloth, 0.2)
    f.put(block([(1.03, 0.33, 0.26), (1.16, 0.32, 0.25), (1.34, 0.4, 0.28), (1.44, 0.37, 0.24), (1.475, 0.2, 0.17)], 0.4, 2, 0.008), "chest", cloth)
    for sign in (-1, 1):
        out = [(sign * x, y) for x, y in ((0.01, 1.12), (0.075, 1.3), (0.12, 1.345), (0.095, 1.375), (0.075, 1.46), (0.045, 1.46))]
        f.put(Shape().plate(out, 0.125, 0.147).bevel(0.004), "chest", lapel, smooth=20)
    f.put(Shape().plate([(-0.045, 1.46), (0.045, 1.46), (0.005, 1.13), (-0.005, 1.13)], 0.125, 0.14), "chest", f.light)
    f.put(Shape().plate([(-0.02, 1.46), (0.02, 1.46), (0.012, 1.42), (0.022, 1.24), (0, 1.19), (-0.022, 1.24), (-0.012, 1.42)], 0.13, 0.152), "chest", f.suit, "suit", near=True)
    f.pair(lambda: block([(1.16, 0.11, 0.12, 0.215, 0), (1.34, 0.135, 0.15, 0.222, 0), (1.45, 0.14, 0.15, 0.22, 0), (1.49, 0.08, 0.1, 0.2, 0)], 0.4, 2, 0.008), "upper_arm", cloth)
    f.pair(lambda: block([(0.9, 0.085, 0.098, 0.214, 0), (1.0, 0.105, 0.112, 0.216, 0), (1.12, 0.108, 0.116, 0.216, 0)], 0.42, 2, 0.006), "forearm", cloth)
    f.pair(lambda: block([(0.885, 0.07, 0.08, 0.214, 0), (0.905, 0.075, 0.086, 0.214, 0)], 0.42, 2, 0.004), "forearm", f.light, near=True)
    f.pair(lambda: block([(0.54, 0.14, 0.155, 0.104, 0), (0.7, 0.165, 0.185, 0.106, 0), (0.84, 0.17, 0.19, 0.108, 0)], 0.42, 2, 0.006), "thigh", lapel)
    f.pair(lambda: block([(0.13, 0.12, 0.135, 0.102, 0), (0.3, 0.13, 0.145, 0.102, 0), (0.5, 0.135, 0.15, 0.102, 0)], 0.42, 2, 0.006), "shin", lapel)


def support():
    """Light grey, so that any tint takes."""
    f = Figure("support", rgb("b9bcc2"), "2a2c30")
    suited(f, f.armour, f.deep)
    f.put(tube([(1.84, 0.03, 0.035, 0, 0), (1.82, 0.07, 0.085, 0, 0), (1.74, 0.1, 0.115, 0, 0), (1.64, 0.098, 0.112, 0, 0.004), (1.57, 0.074, 0.086, 0, 0.008), (1.535, 0.05, 0.058, 0, 0.006)], 16), "head", smooth=60)
    f.glow(visor_band(1.69, 0.103, 0.119, 0.024), "head")
    return f


def isotopes():
    f = Figure("isotopes", colour(0.62, 1.0, 0.12), "1b1d14")
    # A suit against radiation: baggy, a wide hood with one round glass, tanks on the back.
    suit(f, broad=1.0, limbs=1.0, waist=1.1)
    hand(f, f.steel)
    boots(f, f.steel, 1.3, 0.24)
    f.put(tube([(1.5, 0.12, 0.12, 0, 0), (1.45, 0.2, 0.155, 0, 0), (1.36, 0.235, 0.185, 0, 0.004), (1.2, 0.245, 0.195, 0, 0.006), (1.08, 0.25, 0.2, 0, 0.004), (0.98, 0.235, 0.19, 0, 0), (0.92, 0.2, 0.16, 0, 0)], 18),
          chain(("chest", 1.26), ("spine", 1.08), ("pelvis", 0), soft=0.05), smooth=60)
    f.put(tube([(1.1, 0.24, 0.19, 0, 0), (1.085, 0.262, 0.212, 0, 0.004), (1.035, 0.262, 0.212, 0, 0.004), (1.02, 0.24, 0.19, 0, 0)], 18), "spine", f.steel)
    f.pair(lambda: tube([(1.47, 0.05, 0.06, 0.21, 0), (1.43, 0.095, 0.1, 0.222, 0), (1.3, 0.098, 0.1, 0.228, 0), (1.2, 0.085, 0.088, 0.226, 0), (1.14, 0.07, 0.075, 0.222, 0)], 12), "upper_arm", smooth=60)
    f.pair(lambda: tube([(1.15, 0.07, 0.075, 0.222, 0), (1.06, 0.085, 0.088, 0.224, 0), (0.95, 0.08, 0.084, 0.222, 0), (0.915, 0.06, 0.066, 0.218, 0)], 12), "forearm", smooth=60)
    f.pair(lambda: tube([(0.93, 0.1, 0.115, 0.115, 0), (0.82, 0.118, 0.128, 0.126, 0), (0.66, 0.115, 0.122, 0.126, 0), (0.53, 0.088, 0.094, 0.118, 0)], 14), "thigh", smooth=60)
    f.pair(lambda: tube([(0.53, 0.088, 0.094, 0.118, 0), (0.42, 0.106, 0.11, 0.122, 0), (0.3, 0.108, 0.112, 0.122, 0), (0.22, 0.09, 0.095, 0.116, 0)], 14), "shin", smooth=60)
    f.put(tube([(1.88, 0.05, 0.055, 0, -0.01), (1.86, 0.11, 0.115, 0, -0.008), (1.79, 0.158, 0.16, 0, 0), (1.68, 0.176, 0.176, 0, 0.004), (1.57, 0.17, 0.165, 0, 0.004), (1.5, 0.19, 0.16, 0, 0), (1.46, 0.2, 0.15, 0, 0)], 18), "head", smooth=60)
    disc = lambda r, z0, z1: Shape().loft([[(r * cos(tau * i / 18), 1.685 + r * sin(tau * i / 18), z) for i in range(18)] for z in (z0, z1)])
    f.put(disc(0.118, 0.12, 0.192).bevel(0.01, sharp=50), "head", f.steel)
    f.glow(disc(0.086, 0.17, 0.197), "head")
    for x in (-0.09, 0.09):  # tanks
        f.put(tube([(1.62, 0.02, 0.02, x, -0.235), (1.59, 0.062, 0.062, x, -0.235), (1.54, 0.075, 0.075, x, -0.235), (1.16, 0.075, 0.075, x, -0.235), (1.12, 0.055, 0.055, x, -0.235)], 12), "chest", f.steel, smooth=50)
        f.put(tube([(1.45, 0.077, 0.077, x, -0.235), (1.4, 0.078, 0.078, x, -0.235)], 12), "chest", f.deep, near=True)
        f.put(Shape().tube([(x, 1.6, -0.24), (x * 1.9, 1.66, -0.2), (x * 2.3, 1.58, -0.05), (x * 1.5, 1.55, 0.1)], 0.016, sides=6), "chest", f.deep, smooth=60, near=True)
    return f


def cult():
    f = Figure("cult", colour(1.0, 0.56, 0.66), "1c1218")
    suit(f, broad=0.86, limbs=0.86, waist=0.86)
    hand(f)
    boots(f, f.deep, 0.9)
    # A robe to the knee, wide sleeves, a pointed hood, a ring of light behind it.
    rows = []
    for y, wide, deep in ((1.5, 0.1, 0.1), (1.46, 0.18, 0.125), (1.36, 0.2, 0.155), (1.15, 0.175, 0.145), (1.02, 0.185, 0.155), (0.8, 0.25, 0.22), (0.6, 0.31, 0.275), (0.5, 0.33, 0.295), (0.49, 0.3, 0.27)):
        rows.append([(wide * cos(tau * i / 24) * (1 + 0.05 * (i % 2) * (y < 1)), y, deep * sin(tau * i / 24) * (1 + 0.05 * (i % 2) * (y < 1))) for i in range(24)])
    f.put(Shape().loft(rows), skirt, smooth=50)
    f.put(tube([(1.07, 0.17, 0.14, 0, 0), (1.05, 0.192, 0.162, 0, 0), (1.0, 0.196, 0.166, 0, 0), (0.98, 0.18, 0.15, 0, 0)], 18), "pelvis", f.deep)
    f.pair(lambda: tube([(1.47, 0.04, 0.05, 0.2, 0), (1.43, 0.085, 0.09, 0.212, 0), (1.25, 0.075, 0.08, 0.215, 0), (1.13, 0.072, 0.078, 0.215, 0)], 12), "upper_arm", smooth=60)
    f.pair(lambda: tube([(1.15, 0.07, 0.076, 0.215, 0), (1.0, 0.1, 0.115, 0.226, -0.01), (0.9, 0.125, 0.15, 0.236, -0.02), (0.895, 0.09, 0.11, 0.23, -0.015)], 12), "forearm", smooth=50)
    hood = [(2.02, 0.008, 0.01, 0, -0.12), (1.95, 0.05, 0.06, 0, -0.075), (1.86, 0.1, 0.115, 0, -0.03), (1.75, 0.138, 0.15, 0, 0), (1.62, 0.146, 0.155, 0, 0.01), (1.53, 0.14, 0.14, 0, 0), (1.46, 0.19, 0.14, 0, -0.01)]
    f.put(tube(hood, 16), "head", smooth=55)
    opening = [(0.085 * cos(tau * i / 14), 1.67 + 0.115 * sin(tau * i / 14)) for i in range(14)]
    f.put(Shape().plate(opening, 0.1, 0.163), "head", f.suit, "suit", smooth=20)
    for sign in (-1, 1):
        f.glow(Shape().ball((sign * 0.034, 1.685, 0.16), (0.018, 0.012, 0.012), detail=1), "head")
    halo = Shape()
    rows = [[((r) * cos(tau * i / 28), 1.74 + r * sin(tau * i / 28), z) for i in range(28)] for r, z in ((0.27, -0.155), (0.295, -0.155), (0.295, -0.175), (0.27, -0.175))]
    halo.loft(rows + rows[:1], caps=False)
    f.glow(halo, "head")
    return f


def minotaurs():
    f = Figure("minotaurs", colour(0.78, 0.6, 0.44), "1d1713", "8c6a3a")
    suit(f, broad=1.3, limbs=1.22, waist=1.08)
    hand(f)
    bronze = cast(rgb("a37a3e"), edge=1.6, cloud=0.2, scale=5, foot=1)
    bone_ = cast(rgb("d8ccb0"), edge=1.2, cloud=0.2, scale=5, foot=1)
    # All weight is above: a bull's neck, horns as wide as the shoulders, thin shins on hooves.
    f.put(block([(1.1, 0.24, 0.2), (1.2, 0.34, 0.28, 0, 0.012), (1.36, 0.46, 0.34, 0, 0.012), (1.47, 0.4, 0.3, 0, -0.015), (1.56, 0.2, 0.2, 0, -0.03)], 0.46, 3, 0.012), "chest")
    f.put(tube([(1.68, 0.08, 0.09, 0, 0.0), (1.58, 0.13, 0.13, 0, -0.025), (1.5, 0.18, 0.15, 0, -0.03)], 14), "neck", f.deep, smooth=60)
    f.pair(lambda: block([(1.28, 0.12, 0.14, 0.27, 0), (1.35, 0.18, 0.2, 0.29, 0), (1.48, 0.18, 0.2, 0.285, 0), (1.56, 0.09, 0.11, 0.25, 0)], 0.46, 3, 0.01), "upper_arm", bronze)
    f.pair(lambda: block([(0.9, 0.1, 0.11, 0.216, 0), (0.94, 0.13, 0.14, 0.22, 0), (1.06, 0.15, 0.155, 0.224, 0), (1.1, 0.12, 0.13, 0.222, 0)], 0.42, 2, 0.008), "forearm", bronze)
    belt(f, 1.1, bronze)
    for i in range(7):  # strips of leather
        a = pi / 2 + (i - 3) * 0.36
        x, z = 0.17 * cos(a), 0.135 * sin(a)
        f.put(block([(0.72, 0.05, 0.016, x * 1.25, z * 1.25), (0.94, 0.056, 0.016, x, z)], 0.2, 1, 0.004), "pelvis", f.deep)
    f.pair(lambda: block([(0.55, 0.13, 0.15, 0.116, 0), (0.66, 0.2, 0.22, 0.128, 0), (0.82, 0.22, 0.23, 0.132, -0.004), (0.88, 0.18, 0.19, 0.128, -0.004)], 0.46, 3, 0.01), "thigh")
    f.pair(lambda: tube([(0.5, 0.075, 0.085, 0.1, 0), (0.4, 0.085, 0.095, 0.1, -0.01), (0.28, 0.058, 0.064, 0.1, -0.012), (0.16, 0.05, 0.055, 0.1, 0)], 12), "shin", smooth=60)
    f.pair(lambda: Shape().lathe([(0.1, 0.19), (0.085, 0.24), (0.05, 0.26)], 10, centre=(0.1, 0)).lathe([(0.072, 0.12), (0.1, 0.19)], 10, centre=(0.1, 0)), "shin", f.deep, smooth=40)
    for gap in (-1, 1):  # cloven
        f.pair(lambda: Shape().prism([(0.1 + gap * 0.006, -0.07), (0.1 + gap * 0.058, -0.055), (0.1 + gap * 0.068, 0.03), (0.1 + gap * 0.05, 0.13), (0.1 + gap * 0.02, 0.162), (0.1 + gap * 0.006, 0.12)], 0, 0.11, top=1.0).push(
            lambda p: (0.1 + (p.x - 0.1) * (1 - 2.2 * p.y), p.y, p.z * (1 - 3.5 * p.y))).bevel(0.006, sharp=35), "foot", f.steel, smooth=35)
    head_rows = [(-0.09, 1.73, 0.085, 0.08), (0.0, 1.735, 0.118, 0.105), (0.1, 1.7, 0.1, 0.095), (0.19, 1.645, 0.072, 0.068), (0.235, 1.625, 0.07, 0.058), (0.25, 1.62, 0.05, 0.04)]
    f.put(Shape().loft([[(x * w, y + dy * h, z) for x, dy in ((-1, -0.2), (-0.8, 0.7), (0, 1), (0.8, 0.7), (1, -0.2), (0.6, -1), (-0.6, -1))] for z, y, w, h in head_rows]).bevel(0.01, sharp=25), "head", smooth=38)
    horn = [(0.08, 1.79, 0.0), (0.2, 1.815, -0.01), (0.31, 1.85, 0.01), (0.37, 1.94, 0.04), (0.37, 2.04, 0.075)]
    f.pair(lambda: Shape().tube(horn, [0.05, 0.046, 0.037, 0.023, 0.004], sides=9), lambda s: (lambda p: [("head", 1.0)]), bone_, smooth=55)
    f.pair(lambda: Shape().tube([(0.1, 1.74, -0.02), (0.19, 1.72, -0.03), (0.24, 1.69, -0.02)], [0.03, 0.036, 0.006], sides=6, flat=0.5), lambda s: (lambda p: [("head", 1.0)]), f.deep, smooth=50)
    for sign in (-1, 1):
        f.glow(Shape().ball((sign * 0.072, 1.735, 0.118), (0.018, 0.015, 0.022), detail=1), "head")
    f.put(Shape().tube([(0.03 * cos(a), 1.575 + 0.03 * sin(a), 0.25) for a in [pi * 0.15 - i * pi * 1.3 / 8 for i in range(9)]], 0.007, sides=5, up=(0, 0, 1)), "head", bronze, smooth=60, near=True)
    return f


def testbot():
    """A dummy to try models with."""
    f = Figure("testbot", rgb("d98a2b"))
    suit(f, sides=12)
    hand(f)
    boots(f)
    belt(f)
    f.put(block([(1.12, 0.24, 0.2), (1.3, 0.34, 0.26), (1.45, 0.24, 0.2)], 0.45, 2, 0.01), "chest")
    f.put(Shape().ball((0, 1.68, 0), (0.105, 0.13, 0.115), detail=2), "head", smooth=60)
    f.glow(visor_band(1.69, 0.103, 0.119, 0.03), "head")
    return f


RACES = (humans, reptilians, robots, geodes, mycelians, selenites, plants, quantums, cybers, isotopes, cult, minotaurs, support)
LOOKS = {mycelians: {"look_headwear_beret": beret, "look_headwear_tricorne": tricorne},
         plants: {"look_face_blossom": blossom, "look_face_succulent": succulent}}

if __name__ == "__main__":
    import sys
    chosen = sys.argv[sys.argv.index("--") + 1:] if "--" in sys.argv else []
    for race in RACES:
        if chosen and race.__name__ not in chosen:
            continue
        worn = {name: make() for name, make in LOOKS.get(race, {}).items()}
        write(FOLDER / "fighters" / (race.__name__ + ".glb"), {race.__name__: race(), **worn}, CLIPS)
    if not chosen:
        clips = [clip for clip in CLIPS if clip[0] in ("Idle", "Run_F", "Fire_Rifle")]
        write(FOLDER / "spike/testbot.glb", {"testbot": testbot()}, clips)
