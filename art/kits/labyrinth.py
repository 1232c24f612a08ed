"""The Labyrinth: heavy and Greek; tan stone, dark earth, bronze."""

from math import cos, hypot, pi, sin, tau

from building import OVERLAP, bars, coals, courses, disc, fluted, meander, on_sides
from kit import Kit, model
from kits import common
from paint import cast, mix, rgb, times
from shape import Shape, grain, ring, rounded

STONE, EARTH, BRONZE = rgb("a58a66"), rgb("5e4430"), rgb("8c6a3a")
RED, BLACK = rgb("8e3f28"), rgb("2e2826")  # what columns are painted

stone = cast(STONE, edge=1.4, cloud=0.45)
dark = cast(times(STONE, 0.45), edge=1.5, cloud=0.4)
bronze = cast(BRONZE, edge=1.7, cloud=0.3)


def painted(spot):
    """Some of it has flaked off."""
    return mix(cast(RED, edge=1.3, cloud=0.4, foot=0.7)(spot), stone(spot), 4 * (grain(spot.at, 1.3, 3) - 0.62))


def wainscot(top):
    """Paint as high as a fighter stands, so that Minotaurs stand out against it; bare stone above."""
    earth = cast(times(EARTH, 0.9), edge=1.5, cloud=0.45, foot=0.7)
    worn = lambda s: mix(earth(s), stone(s), 0.8 * min(1, max(0, 5 * (grain(s.at, 1.1, 3) - 0.66))))
    return lambda s: (worn if s.height < top + 0.012 else stone)(s)


SHORT = 0.05  # how much walls are shorter at each end: where one runs into another, it must not show on the far side


def coping(m, over=0.05, high=0.2, keys=6):
    """Light stone along the top, the Greek key below it. It ends with the wall: columns stand around its ends."""
    x, y, z = m.size[0] / 2 - SHORT, m.height, m.size[2] / 2
    m.part(
        "crown",
        Shape().box((-x, y - high, -z - over), (x, y + 0.03, z + over)).bevel(0.035),
        cast(times(STONE, 1.25), edge=1.35, cloud=0.3),
        smooth=15,
    )
    if keys:
        frieze = on_sides(
            lambda s, deep, _: bars(s, meander(-x * 0.96, y - high - 0.36, 1.94 * x, 0.27, keys), deep(0.0, 0.03)), z
        )
        m.part("crown", frieze, dark, smooth=10)


@model("MazeWall.box")
def maze_wall(m):
    size = (m.size[0] - 2 * SHORT, *m.size[1:])
    wall = courses(m.draw, size, 4, joints=(2, 1, 3)[m.variant], sink=0.015)
    m.part("body", wall.bevel(0.025), wainscot(0.75 * m.height), smooth=15)
    coping(m, keys=(6, 8, 0)[m.variant])


@model("MazeWall.post")
def maze_corner(m):
    r, y = m.radius, m.height
    body = Shape()
    for i in range(4):
        body.lathe(
            [
                (r * 0.985, y * i / 4),
                (r, y * i / 4 + 0.03),
                (r, y * (i + 1) / 4 - 0.03),
                (r * 0.985, y * (i + 1) / 4 + OVERLAP),
            ],
            16,
            start=0.2 * (i % 2) + m.variant,
        )
    m.part("body", body, wainscot(0.75 * y), smooth=25)
    m.part(
        "crown",
        Shape().lathe([(r, y - 0.2), (r + 0.05, y - 0.17), (r + 0.05, y + 0.01), (r, y + 0.035)], 16),
        cast(times(STONE, 1.25), edge=1.35),
        smooth=25,
    )


@model("MazeArch.box")
def maze_arch(m):
    """A gate that was walled up: the arch stands out of it."""
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    m.part(
        "body",
        courses(m.draw, (m.size[0] - 2 * SHORT, y, m.size[2] - 0.03), 5, joints=1, sink=0.01).bevel(0.025),
        dark,
        smooth=15,
    )

    def frame(s, deep, _):
        low, high = deep(-0.05, 0.02)
        for side in (-1, 1):
            s.box((min(side * x, side * x * 0.62), 0, low), (max(side * x, side * x * 0.62), y * 0.58, high))
        for i in range(7):  # the stones of the arch
            a0, a1 = pi * i / 7 + 0.015, pi * (i + 1) / 7 - 0.015
            inner, outer = x * 0.62, x * 0.98
            s.plate(
                [
                    (outer * cos(a0), y * 0.58 + 0.8 * outer * sin(a0)),
                    (outer * cos(a1), y * 0.58 + 0.8 * outer * sin(a1)),
                    (inner * cos(a1), y * 0.58 + 0.8 * inner * sin(a1)),
                    (inner * cos(a0), y * 0.58 + 0.8 * inner * sin(a0)),
                ],
                low,
                high + 0.02,
            )

    m.part("overlay", on_sides(frame, z).bevel(0.02), stone, smooth=15)
    coping(m, keys=0)


@model("MazeColumn.post")
def maze_column(m):
    r, y = m.radius, m.height
    flutes = fluted(12, 0.07)
    body = Shape().lathe([(r * 1.01, 0), (r * 1.0, y * 0.45), (r * 0.97, y - 0.5)], 24, radius=flutes)
    body.lathe(
        [(r * 0.94, y - 0.5), (r * 0.97, y - 0.46), (r * 0.97, y - 0.38), (r * 1.02, y - 0.22), (r * 1.02, y)], 24
    )
    capital = cast(BLACK, edge=1.5, cloud=0.3)
    m.part("body", body, lambda s: (capital if s.height > y - 0.49 else painted)(s), smooth=28)
    m.part(
        "base",
        Shape().lathe([(1.22 * r, 0), (1.22 * r, 0.16), (1.1 * r, 0.19), (1.15 * r, 0.27), (1.02 * r, 0.33)], 20),
        stone,
        smooth=35,
    )
    slab = 1.12 * r * (1 if m.variant < 2 else 0.96)
    m.part("crown", Shape().box((-slab, y - 0.03, -slab), (slab, y + 0.17, slab)).bevel(0.03), stone, smooth=15)


@model("MazeColumn.log")
def fallen_column(m):
    long, r = m.size[0], m.size[1] / 2
    body, flutes = Shape(), fluted(12, 0.11)
    cuts = (0, 0.34 + 0.1 * m.variant, 0.78, 1) if m.variant else (0, 0.45, 1)
    for i, (a, b) in enumerate(zip(cuts, cuts[1:])):
        low, high = long * (a - 0.5), long * (b - 0.5)
        drum = Shape().lathe(
            [(r * 0.95, low), (r * 1.01, low + 0.06), (r * 1.01, high - 0.06), (r * 0.95, high + OVERLAP)],
            24,
            radius=flutes,
            start=m.draw.random(),
        )
        body.add(drum)
    worn = lambda s: times(painted(s), 1.1 if hypot(s.at[1] - r, s.at[2]) > 0.93 * r else 0.6)  # dark in its flutes
    m.part("body", body.turned("z", 90).moved(y=r), worn, smooth=24)


def horns(shape, centre, wide, high, deep):
    """The horns of consecration: two points over a hollow."""
    x, y, z = centre
    outline = [
        (-wide, 0),
        (wide, 0),
        (wide * 1.02, high),
        (wide * 0.7, high * 0.52),
        (wide * 0.34, high * 0.3),
        (0, high * 0.24),
        (-wide * 0.34, high * 0.3),
        (-wide * 0.7, high * 0.52),
        (-wide * 1.02, high),
    ]
    return shape.plate([(x + px, y + py) for px, py in outline], z - deep, z + deep)


@model("MazeAltar.box")
def altar(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body = (
        Shape()
        .box((-x, 0, -z), (x, 0.24, z))
        .box((-x * 0.97, 0.24, -z * 0.97), (x * 0.97, y - 0.26, z * 0.97))
        .box((-x, y - 0.26, -z), (x, y, z))
    )
    m.part("body", body.bevel(0.035), stone, smooth=15)
    m.part(
        "crown",
        horns(Shape(), (0, y - 0.02, 0), 0.62 * x, 0.62, 0.13).bevel(0.03, sharp=25),
        cast(times(STONE, 1.25), edge=1.3),
        smooth=20,
    )
    if m.variant != 1:
        band_ = on_sides(lambda s, deep, _: bars(s, meander(-x * 0.9, 0.42, 1.84 * x, 0.34, 5), deep(-0.035, 0.0)), z)
        m.part("overlay", band_, dark, smooth=10)
    else:
        m.part(
            "overlay",
            on_sides(lambda s, deep, _: s.add(disc((0, y * 0.52), 0.3, *deep(-0.04, 0.01), sides=20)), z).bevel(
                0.012, sharp=50
            ),
            bronze,
            "metal",
            25,
        )


@model("MazeLabrys.box")
def labrys(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body = (
        Shape()
        .box((-x, 0, -z), (x, 0.3, z))
        .prism([(px * x * 0.97, pz * z * 0.97) for px, pz in ((-1, -1), (1, -1), (1, 1), (-1, 1))], 0.3, y, top=0.95)
    )
    m.part("body", body.bevel(0.035), stone, smooth=15)

    def axe(s, deep, _):
        low, high = deep(-0.02, 0.05)
        s.box((-0.045, 0.5, low), (0.045, y * 0.9, high))
        for side in (-1, 1):
            blade = [
                (0.03, 0.06),
                (0.3, 0.16),
                (0.62, 0.42),
                (0.7, 0.2),
                (0.72, 0),
                (0.7, -0.2),
                (0.62, -0.42),
                (0.3, -0.16),
                (0.03, -0.06),
            ]
            s.plate([(side * px * x * 0.95, y * 0.67 + py * 0.9) for px, py in blade], low, high)

    m.part("overlay", on_sides(axe, z).bevel(0.012, sharp=40), bronze, "metal", 20)
    m.part(
        "crown",
        horns(Shape(), (0, y - 0.03, 0), 0.4 + 0.08 * m.variant, 0.45, 0.1).bevel(0.025, sharp=25),
        stone,
        smooth=20,
    )


@model("MazeBrazier.post")
def brazier(m):
    r, y = m.radius, m.height
    body = Shape().lathe(
        [(r * 0.99, 0), (r * 0.97, y * 0.3), (r * 0.95, y * 0.62), (r * 1.01, y * 0.8), (r * 1.01, y)],
        16,
        radius=fluted(8, 0.04),
    )
    m.part("body", body, dark if m.variant == 2 else stone, smooth=28)
    m.part("base", Shape().prism(rounded(2.2 * r, 2.2 * r, 0.2), 0, 0.16).bevel(0.03), stone, smooth=15)
    rim = ((0.72, -0.14), (1.1, 0.03), (1.1, 0.08), (0.98, 0.08), (0.9, 0.02))
    bowl = Shape().loft([[(r * k * x, y + up, r * k * z) for _, x, z in ring(20)] for k, up in rim], caps=False)
    m.part("crown", bowl, bronze, "metal", 35)
    bed = Shape().lathe([(0.93 * r, y + 0.01), (0.5 * r, y + 0.035)], 10)
    m.part("crown", bed, lambda s: rgb("ff4a08"), "glow", 60)
    places = [(0.8 * r * (i / 11) ** 0.5 * cos(2.4 * i), 0.8 * r * (i / 11) ** 0.5 * sin(2.4 * i)) for i in range(11)]
    edge = [(0.92 * r * x, 0.92 * r * z) for _, x, z in ring(10)]
    load = coals(m.draw, edge, places, y + 0.025, 0.07)  # low: the camera may pass over them
    soot = cast(rgb("2a2420"), edge=1.5)
    m.part("crown", load, lambda s: mix(rgb("f0480c"), soot(s), (s.height - y - 0.02) / 0.035), smooth=12)


@model("MazeThread.deco")
def thread(m):
    """Somebody's way back."""
    ball = Shape().ball((0, 0.17, 0), 0.15, detail=0)
    for i in range(3):
        loop = [(0.165 * cos(a), 0.165 * sin(a), 0.03 * (i - 1)) for a in [tau * k / 7 for k in range(7)]]
        ball.add(Shape().tube(loop + loop[:1], 0.03, sides=3).turned("x", 47 * i).turned("y", 61 * i).moved(y=0.17))
    x, z, a = 0.0, 0.1, m.draw.uniform(0, 6)
    path = []
    for i in range(5):
        path.append((x, 0.015, z))
        a += m.draw.uniform(-0.9, 0.9)
        x, z = x + 0.1 * cos(a), z + 0.1 * sin(a)
    far = max(max(abs(p[0]), abs(p[2])) for p in path)
    ball.tube(
        [(p[0] * min(1, 0.5 / far), p[1], p[2] * min(1, 0.5 / far)) for p in path] + [(0.44, 0.015, -0.3)],
        0.013,
        sides=3,
    )
    m.part("body", ball.grounded(), cast(rgb("8a2a22"), edge=1.2, foot=0.8, cloud=0.3, scale=9), smooth=60)


@model("MazeSkull.deco")
def skull(m):
    """Of a bull, half in the dust."""
    head = Shape().loft(
        [
            [(px * w, y + py * h, z) for px, py in ((-1, -0.5), (-0.8, 0.7), (0, 1), (0.8, 0.7), (1, -0.5))]
            for z, y, w, h in (
                (-0.2, 0.15, 0.1, 0.08),
                (-0.12, 0.17, 0.16, 0.12),
                (0.05, 0.13, 0.12, 0.1),
                (0.24, 0.08, 0.07, 0.06),
                (0.33, 0.06, 0.05, 0.035),
            )
        ]
    )
    for side in (-1, 1):
        head.tube(
            [
                (side * 0.12, 0.24, -0.13),
                (side * 0.27, 0.26, -0.12),
                (side * 0.4, 0.32, -0.06),
                (side * (0.45 - 0.1 * (m.variant == 1)), 0.42, 0.02),
            ],
            [0.05, 0.044, 0.03, 0.004],
            sides=5,
        )
    m.part(
        "body",
        head.turned("y", 25 * (m.variant - 1)).moved(y=-0.1).grounded(-0.03),
        cast(rgb("cfc2a4"), edge=1.2, foot=0.5, cloud=0.4, scale=4),
        smooth=30,
    )
    holes = Shape()
    for side in (-1, 1):
        holes.ball((side * 0.1, 0.2, 0.0), (0.035, 0.04, 0.05), detail=0)
    m.part("body", holes.turned("y", 25 * (m.variant - 1)).moved(y=-0.1), cast(rgb("1d1812")), smooth=60)


common.add(stone=STONE, crate=times(EARTH, 1.1), trim=BRONZE)
Kit("labyrinth", rgb("ff4a08"), "art/kits/labyrinth.py").write()
