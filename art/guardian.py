"""The guardian: a tall dark figure in a robe of starry sky."""

from math import atan2, cos, exp, pi, sin, tau
from pathlib import Path
from random import Random

from armour import hood, in_hood, mantle, on_shoulders, pleats, ridge
from clips import CLIPS, arms_down, bump, smooth, stand
from figure import Figure, block, chain, skirt, tube, write
from paint import mix, rgb, times
from shape import Shape, grain, on_faces
from skeleton import Pose

FILE = Path(__file__).parent.parent / "assets/models/guardian.glb"
SCALE = 1.35  # of a fighter: 2.43 m high
EYES = 1.635  # at 2.2 m


def sky(spot, clouds=2.6):
    """Far clouds over a nearly black night."""
    cloud = max(0, grain(spot.at, 2.1, 3) - 0.42) * clouds
    colour = mix(rgb("4a2a8c"), rgb("1d6a96"), grain(spot.at, 1.3, 8) * 1.6 - 0.3)
    return mix(rgb("0b0c18"), colour, cloud * cloud)


def night(spot):
    """Cloth: the ridges of its folds are lighter."""
    return times(sky(spot), 0.3 + 1.2 * ridge(atan2(spot.at[2], spot.at[0]), spot.at[1]))


def lining(spot):
    return 0, 0, 0


HOOD = (
    (-0.135, 0.02, 0.03, 1.66, 0),
    (-0.115, 0.07, 0.085, 1.655, 0.01),
    (-0.05, 0.112, 0.135, 1.645, 0.02),
    (0.04, 0.125, 0.15, 1.635, 0.028),
    (0.12, 0.118, 0.148, 1.63, 0.035),
    (0.172, 0.1, 0.138, 1.632, 0.045),
    (0.178, 0.09, 0.127, 1.632, 0.042),
    (0.16, 0.085, 0.12, 1.632, 0.03),
    (0.05, 0.09, 0.115, 1.635, 0.01),
    (0.0, 0.05, 0.08, 1.635, 0),
)


def coat(draw):
    """Open in front, torn below, longer behind. Each ring goes round outside and comes back inside."""
    count = 56
    torn = [draw.uniform(0.0, 0.05) + (0.0, 0.05, 0.2, 0.07)[i % 4] * draw.uniform(0.4, 1.1) for i in range(count)]
    rows = []
    for y, wide, deep, back in (
        (1.47, 0.17, 0.115, -0.005),
        (1.4, 0.212, 0.15, -0.005),
        (1.2, 0.196, 0.165, 0),
        (1.02, 0.2, 0.175, 0),
        (0.8, 0.24, 0.22, -0.01),
        (0.55, 0.285, 0.27, -0.03),
        (0.3, 0.33, 0.325, -0.055),
        (0, 0.385, 0.38, -0.085),
    ):
        outside, inside = [], []
        gap = 0.12 + 0.5 * max(0, 1.3 - y) / 1.3
        for i, hem in enumerate(torn):
            a = pi / 2 + gap + (tau - 2 * gap) * i / (count - 1)
            edge = max(0, 1 - min(i, count - 1 - i) / 4)  # the fronts fall outwards
            out, height = pleats(a, y) * (1 + 0.1 * edge * (y < 1.3)), y or 0.004 + hem
            outside.append((wide * out * cos(a), height, back + deep * out * sin(a)))
            inside.append(((wide - 0.014) * out * cos(a), height, back + (deep - 0.014) * out * sin(a)))
        rows.append(outside + inside[::-1])
    return Shape().loft(rows)


def under_robe():
    rows = []
    for y, wide, deep in (
        (1.48, 0.1, 0.09),
        (1.38, 0.18, 0.128),
        (1.2, 0.172, 0.142),
        (1.02, 0.176, 0.152),
        (0.7, 0.22, 0.2),
        (0.35, 0.27, 0.26),
        (0.012, 0.32, 0.315),
    ):
        angles = [tau * i / 40 for i in range(40)]
        rows.append([(wide * pleats(a, y, 0.07) * cos(a), y, deep * pleats(a, y, 0.07) * sin(a)) for a in angles])
    return Shape().loft(rows)


def drape(spot):
    """Dark under the hood, lighter where the mantle stands out."""
    if spot.at[1] > 1.515:
        return lining(spot)
    return times(sky(spot), 0.75 + 0.45 * sin(7 * atan2(spot.at[2], spot.at[0]) + 1))


def mask():
    """A narrow face without a mouth."""

    def carve(p):
        x, y, z = p[0] / 0.062, (p[1] - EYES) / 0.1, p[2]
        if z < 0.05:
            return p
        z += 0.014 * exp(-((x / 0.22) ** 2)) * (-0.75 < y < 0.35)  # the nose
        z += 0.01 * exp(-(((y - 0.38) / 0.14) ** 2))  # the brow
        z -= 0.016 * exp(-(((abs(x) - 0.55) / 0.3) ** 2) - ((y + 0.02) / 0.2) ** 2)  # the eyes lie deep
        z -= 0.012 * exp(-(((abs(x) - 0.6) / 0.25) ** 2) - ((y + 0.55) / 0.25) ** 2)  # hollow cheeks
        return p[0] * (1 - 0.28 * max(0, -y)), p[1], z

    return Shape().ball((0, EYES - 0.012, 0.045), (0.064, 0.106, 0.058), detail=2).push(carve)


def lit_by_eyes(spot):
    near = min((spot.at[0] - x) ** 2 + (spot.at[1] - EYES) ** 2 for x in (-0.03, 0.03))
    return mix((0.004, 0.004, 0.004), (0.2, 0.22, 0.34), 0.9 * exp(-near / 0.0009))


def sleeve():
    """Wide at the wrist: the part that hangs down from an outstretched arm lies behind a lowered one."""
    rows, sides = [], 22
    for y, wide, deep, x, z in (
        (1.47, 0.045, 0.05, 0.195, 0),
        (1.42, 0.078, 0.085, 0.205, 0),
        (1.28, 0.07, 0.078, 0.213, -0.002),
        (1.15, 0.068, 0.084, 0.215, -0.01),
        (1.06, 0.07, 0.115, 0.217, -0.035),
        (0.97, 0.076, 0.168, 0.22, -0.08),
        (0.9, 0.082, 0.22, 0.222, -0.125),
        (0.905, 0.072, 0.208, 0.222, -0.122),
        (1.0, 0.05, 0.11, 0.218, -0.05),
        (1.1, 0.035, 0.04, 0.214, 0),
    ):
        row = []
        for i in range(sides):
            a = tau * i / sides
            fold = 1 + 0.09 * sin(6 * a + 14 * y) * min(1, max(0, (1.2 - y) / 0.25))
            behind = max(0, -sin(a)) ** 2 * max(0, 1.05 - y) * 0.5  # its lowest end is a point
            row.append((x + wide * fold * cos(a), y + behind * 0.6, z + deep * fold * sin(a) - behind))
        rows.append(row)
    return Shape().loft(rows)


def hand(f):
    """Long fingers, half closed, on a thin arm in bands."""
    pale = f.steel

    def arm():
        rings = [(1.12, 0.036, 0.038, 0.212, 0)]
        for i in range(6):
            y, wide, deep = 1.06 - 0.034 * i, 0.033 - 0.0014 * i, 0.036 - 0.001 * i
            rings += [(y, wide, deep, 0.211, 0), (y - 0.026, wide - 0.004, deep - 0.004, 0.211, 0)]
        return tube(rings + [(0.862, 0.02, 0.028, 0.212, 0)], 9)

    def palm():
        levels = [(0.885, 0.036, 0.05), (0.85, 0.032, 0.07), (0.81, 0.028, 0.08), (0.795, 0.02, 0.074)]
        return block([(y, wide, deep, 0.212, 0.002) for y, wide, deep in levels], 0.4, 2, 0)

    def fingers():
        shape = Shape()
        for i, long in enumerate((0.95, 1.08, 1.03, 0.86)):
            z = 0.033 - 0.0215 * i
            spread = 0.35 * (z + 0.002)
            path = [(0.214, 0.806), (0.212, 0.765), (0.196, 0.728), (0.166, 0.703), (0.138, 0.7)]
            path = [(x, 0.806 + (y - 0.806) * long, z + spread * k / 2) for k, (x, y) in enumerate(path)]
            shape.tube(path, [0.0105, 0.0118, 0.0085, 0.0092, 0.0025], sides=6, up=(0, 0, 1))
        path = [(0.206, 0.862, 0.03), (0.192, 0.832, 0.062), (0.172, 0.796, 0.072), (0.152, 0.768, 0.062)]
        return shape.tube(path, [0.014, 0.0125, 0.0105, 0.003], sides=6, up=(0, 0, 1))

    f.pair(arm, "forearm", lambda spot: times(pale(spot), 0.45), "suit", 40, near=True)
    f.pair(palm, "hand", pale, "suit", 50)
    f.pair(fingers, "hand", pale, "suit", 60, near=True)


def figure():
    f = Figure("guardian", rgb("1a1c33"), "0a0a12", "7d7a96")
    f.visor = (0.86, 0.92, 1.0)
    draw = Random("stars")
    follows = lambda p: skirt(p, 0.3, 0.3)
    robe = coat(draw)
    f.put(robe, follows, night, "suit", 62)
    inner = under_robe()
    f.put(inner, follows, lambda spot: times(sky(spot, 4), 1.5), "suit", 62)
    torn = [draw.uniform(-0.015, 0.015) + (0.055, 0, -0.035, 0.01)[i % 4] for i in range(32)]
    f.put(mantle(torn), on_shoulders, drape, "suit", 62)
    f.pair(sleeve, lambda s: chain(("upper_arm_" + s, 1.14), ("forearm_" + s, 0)), sky, "suit", 62)
    hand(f)
    f.put(hood(HOOD), "head", lambda spot: lining(spot) if in_hood(spot, EYES) else sky(spot), "suit", 50)
    f.put(mask(), "head", lit_by_eyes, "suit", 70)
    for sign in (-1, 1):
        eye = Shape().ball((sign * 0.031, EYES, 0.096), (0.023, 0.0065, 0.009), detail=1)
        f.glow(eye.turned("z", sign * 20, (sign * 0.031, EYES, 0.096)), "head")
    stars = Shape()
    for cloth, count in ((robe, 100), (inner, 80)):
        for at, normal in on_faces(cloth, draw, count, lambda face: 1.0 if face.normal.y > -0.3 else 0.0):
            up = normal.cross((0, 1, 0)).cross(normal)  # faces are tall: not all stars in their middle
            stars.dot(at + up * draw.uniform(-0.1, 0.1), draw.choice((0.0022, 0.003, 0.003, 0.0045)))
    f.glow(stars, follows, near=True)
    return f


def point(t, push=0.0):
    """The right arm straight ahead: out of its hand comes the beam."""
    breath = sin(tau * t)
    pose = stand(breath, low=0.02).bend("chest", y=6).bend("neck", y=-6)
    pose.hand("r", (-0.2, 1.444 + 0.004 * breath, 0.63 - push), (0, 1, 0), (1, 0, 0), (-0.6, -1, 0))
    return pose.bend("upper_arm_l", x=-16, z=6).bend("forearm_l", x=-48)


def death(t):
    """It sinks down, until the robe is empty."""
    seconds = 2.2 * t
    sink, gone = smooth(seconds / 1.2), smooth((seconds - 1.2) / 0.85)
    pose = arms_down(Pose()).bend("spine", x=34 * sink).bend("chest", x=22 * sink).bend("neck", x=30 * sink)
    pose.both("upper_arm", x=-40 * sink, z=20 * sink)
    for side, sign in (("l", 1), ("r", -1)):
        pose.foot(
            side,
            (sign * (0.12 + 0.1 * sink), 0, 0.15 + 0.1 * sink),
            0,
            sign * (12 + 30 * sink),
            (sign * (0.4 + sink), 0, 1),
        )
    pose.flat = 1 - 0.93 * gone
    return pose.move(y=-0.02 - 0.52 * sink)


def reaching(clip):
    """Forearms held out, so that the sleeves hang."""
    return lambda t: clip(t).both("upper_arm", x=-16, z=6).both("forearm", x=-48).both("hand", x=12)


CHANGED = {
    "Aim_Rifle": (2.0, point, 5),
    "Fire_Rifle": (0.25, lambda t: point(0, 0.08 * bump(t, 0, 0.15, 1)), 30),
    "Death": (2.2, death, 20),
}

if __name__ == "__main__":
    for name, seconds, clip, rate in CLIPS[:2]:
        CHANGED[name] = seconds, reaching(clip), rate
    clips = [(name, *CHANGED.get(name, rest)) for name, *rest in CLIPS[:24]]
    write(FILE, {"guardian": figure()}, clips, SCALE)
