"""The guardian: a tall dark figure in a robe of starry sky."""

from math import cos, sin, tau
from pathlib import Path
from random import Random

from armour import hand
from clips import CLIPS, arms_down, bump, smooth, stand
from figure import Figure, skirt, tube, write
from paint import mix, rgb
from shape import Shape, grain, on_faces
from skeleton import Pose

FILE = Path(__file__).parent.parent / "assets/models/guardian.glb"
SCALE = 1.35  # of a fighter: 2.43 m high


def night(spot):
    """Clouds of a far sky over nearly black cloth."""
    cloud = max(0, grain(spot.at, 2.1, 3) - 0.42) * 2.6
    colour = mix(rgb("4a2a8c"), rgb("1d6a96"), grain(spot.at, 1.3, 8) * 1.6 - 0.3)
    return mix(rgb("0b0c18"), colour, cloud * cloud)


def figure():
    f = Figure("guardian", rgb("1a1c33"), "0a0a12")
    f.visor = (0.86, 0.92, 1.0)
    folds = lambda a, y: 1 + 0.06 * sin(9 * a + 2 * y) * min(1, max(0, (1.25 - y) / 0.6))
    robe, draw = Shape(), Random("stars")
    sides = 36
    torn = [draw.uniform(0.05, 0.14) if i % 3 else 0.001 + draw.uniform(0, 0.015) for i in range(sides)]  # the hem
    rows = []
    for y, wide, deep in (
        (1.5, 0.1, 0.1),
        (1.46, 0.2, 0.125),
        (1.38, 0.215, 0.155),
        (1.2, 0.19, 0.155),
        (1.02, 0.2, 0.17),
        (0.8, 0.235, 0.21),
        (0.55, 0.275, 0.255),
        (0.3, 0.315, 0.3),
        (0, 0.36, 0.35),
        (0, 0.345, 0.335),
        (0.5, 0.25, 0.23),
    ):
        rows.append(
            [
                (wide * cos(a) * folds(a, y), y or torn[i], deep * sin(a) * folds(a, y))
                for i, a in enumerate(tau * i / sides for i in range(sides))
            ]
        )
    robe.loft(rows)
    f.put(robe, lambda p: skirt(p, 0.3, 0.3), night, "suit", smooth=70)
    f.pair(
        lambda: tube(
            [
                (1.48, 0.04, 0.05, 0.2, 0),
                (1.43, 0.085, 0.09, 0.21, 0),
                (1.25, 0.07, 0.078, 0.213, 0),
                (1.14, 0.07, 0.08, 0.213, 0),
            ],
            14,
        ),
        "upper_arm",
        night,
        "suit",
        70,
    )
    f.pair(
        lambda: tube(
            [
                (1.16, 0.068, 0.078, 0.213, 0),
                (1.02, 0.09, 0.12, 0.22, -0.02),
                (0.92, 0.115, 0.19, 0.228, -0.06),
                (0.89, 0.12, 0.22, 0.23, -0.075),
                (0.9, 0.08, 0.16, 0.225, -0.05),
            ],
            16,
        ),
        "forearm",
        night,
        "suit",
        70,
    )
    hand(f, f.steel)
    hood = [
        (1.8, 0.012, 0.015, 0, -0.09),
        (1.785, 0.055, 0.07, 0, -0.055),
        (1.74, 0.1, 0.12, 0, -0.02),
        (1.65, 0.128, 0.14, 0, 0.0),
        (1.56, 0.13, 0.13, 0, 0),
        (1.47, 0.19, 0.14, 0, -0.01),
    ]
    f.put(tube(hood, 20), "head", night, "suit", 70)
    opening = [(0.078 * cos(tau * i / 18), 1.635 + 0.1 * sin(tau * i / 18)) for i in range(18)]
    f.put(Shape().plate(opening, 0.09, 0.148), "head", lambda spot: (0.001, 0.001, 0.003), "suit", 20)
    for sign in (-1, 1):  # eyes at 2.2 m
        eye = Shape().ball((sign * 0.034, 1.635, 0.146), (0.026, 0.013, 0.012), detail=1)
        f.glow(eye.turned("z", sign * 14, (sign * 0.034, 1.635, 0.146)), "head")
    rim = Shape()
    rows = [
        [(r * 0.8 * cos(tau * i / 28), 1.635 + r * 1.02 * sin(tau * i / 28), z) for i in range(28)]
        for r, z in ((0.1, 0.135), (0.112, 0.135), (0.112, 0.152), (0.1, 0.152))
    ]
    f.put(rim.loft(rows + rows[:1], caps=False), "head", f.steel, smooth=40)
    stars = Shape()
    for at, normal in on_faces(robe, draw, 130, lambda face: 1.0 if face.normal.y > -0.3 else 0.0):
        shift = [draw.uniform(-0.03, 0.03) for _ in range(3)]
        at = at + normal * 0.004 + normal.orthogonal() * shift[0]
        stars.ball(at, draw.choice((0.004, 0.005, 0.006, 0.01)), detail=0)
    f.glow(stars, lambda p: skirt(p, 0.3, 0.3), near=True)
    return f


def point(t, push=0.0):
    """The right arm straight ahead: out of its hand comes the beam."""
    breath = sin(tau * t)
    pose = stand(breath, low=0.02).bend("chest", y=6).bend("neck", y=-6)
    pose.hand("r", (-0.2, 1.444 + 0.004 * breath, 0.63 - push), (0, 1, 0), (1, 0, 0), (-0.6, -1, 0))
    return pose.bend("upper_arm_l", z=6, x=10)


def death(t):
    """It sinks into itself; then nobody is in the robe any more."""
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


CHANGED = {
    "Aim_Rifle": (2.0, point, 5),
    "Fire_Rifle": (0.25, lambda t: point(0, 0.08 * bump(t, 0, 0.15, 1)), 30),
    "Death": (2.2, death, 20),
}

if __name__ == "__main__":
    clips = [(name, *CHANGED.get(name, rest)) for name, *rest in CLIPS[:24]]
    write(FILE, {"guardian": figure()}, clips, SCALE)
