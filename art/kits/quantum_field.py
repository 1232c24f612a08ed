"""The Quantum Field: cut, shifted and floating; dark glass, pale stone, violet light."""

from math import cos, pi, sin, tau

from mathutils import Vector

from building import bars, on_sides
from kit import Kit, model
from kits import common
from paint import cast, mix, rgb, times
from shape import Shape, rounded

GLASS, PALE, VIOLET, LIGHT = rgb("2a2440"), rgb("9792b5"), rgb("5a34c0"), rgb("8c59ff")

glass = cast(times(GLASS, 1.3), edge=2.6, cloud=0.4)
pale = cast(PALE, edge=1.3, cloud=0.3)
violet = cast(VIOLET, edge=1.5, cloud=0.3)
deep_violet = cast(mix(GLASS, VIOLET, 0.35), edge=1.8, cloud=0.4)
glow = lambda spot: LIGHT


@model("FloatingMonolith.box")
def monolith(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    cut = (0.28, 0.4, 0.5)[m.variant]
    body = (
        Shape()
        .prism(rounded(2 * x, 2 * z, 0.14, 1), 0.22, y * cut)
        .prism(rounded(1.96 * x, 1.96 * z, 0.14, 1), y * cut + 0.07, y)
    )
    m.part("body", body.bevel(0.03), glass, "metal", 15)
    m.part(
        "overlay", Shape().prism(rounded(1.7 * x, 1.7 * z, 0.1, 1), y * cut + 0.01, y * cut + 0.06), glow, "glow", 15
    )
    signs = on_sides(
        lambda s, deep, _: bars(
            s,
            [
                (
                    x * (-0.6 + 0.5 * i),
                    y * (0.62 + 0.05 * ((i * 3 + m.variant) % 4)),
                    x * (-0.6 + 0.5 * i) + 0.05,
                    y * 0.9,
                )
                for i in range(3)
            ],
            deep(-0.04, 0.006),
        ),
        z,
    )
    m.part("overlay", signs, glow, "glow", 15)
    foot = Shape().prism(rounded(2.1 * x, 2.1 * z, 0.2, 1), 0, 0.09).bevel(0.025)
    m.part("base", foot, pale, smooth=15)
    m.part("base", Shape().prism(rounded(1.5 * x, 1.5 * z, 0.2, 1), 0.08, 0.11), glow, "glow", 15)


@model("QuantumColumn.post")
def column(m):
    """Discs that never quite agree on where the column is."""
    r, y = m.radius, m.height
    body, count = Shape(), 4 + m.variant
    for i in range(count):
        low, high = y * i / count, y * (i + 1) / count
        a, off = m.draw.uniform(0, tau), 0.03 * r
        out = r * 0.995
        body.lathe(
            [(out * 0.97, low + 0.005), (out, low + 0.04), (out, high - 0.06), (out * 0.97, high - 0.025)],
            20,
            centre=(off * cos(a), off * sin(a)),
            start=a,
        )
    m.part("body", body, (pale, glass, deep_violet)[m.variant], "metal" if m.variant == 1 else "body", 25)
    inner = Shape().lathe([(0.86 * r, 0.05), (0.86 * r, y - 0.04)], 14)
    m.part("overlay", inner, glow, "glow", 40)


@model("ShiftedArch.box")
def arch(m):
    """An arch that has slipped: one half stands higher than the other."""
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    low = 0.1 + 0.07 * m.variant
    body = Shape().box((-x, 0, -z * 0.96), (-0.02, y - low, z)).box((0.02, 0, -z), (x, y, z * 0.96))
    m.part("body", body.bevel(0.035), pale, smooth=15)

    def gate(s, deep, sign):
        for side in (-1, 1):
            rise = -low if side < 0 else 0.0
            points = (
                [(side * 0.03, 0.1)]
                + [(side * 0.62 * x, 0.1)]
                + [
                    (side * 0.62 * x * cos(a), y * 0.52 + rise + 0.6 * x * sin(a))
                    for a in [pi / 2 * i / 6 for i in range(7)]
                ]
            )
            points[-1] = (side * 0.03, points[-1][1])
            s.plate(points, *deep(-0.08, 0.012))

    m.part("overlay", on_sides(gate, z), glass, "metal", 15)
    m.part(
        "overlay",
        on_sides(lambda s, deep, _: bars(s, [(-0.018, 0.12, 0.018, y * 0.8)], deep(-0.05, 0.02)), z),
        glow,
        "glow",
        15,
    )

    def rim(s, deep, sign):
        for side in (-1, 1):
            rise = -low if side < 0 else 0.0
            path = [
                (side * 0.66 * x * cos(a), y * 0.52 + rise + 0.64 * x * sin(a), deep(0.0, 0.0)[0])
                for a in [pi / 2 * i / 6 for i in range(7)]
            ]
            s.tube([(side * 0.66 * x, 0.05, path[0][2])] + path, 0.05, sides=4)

    m.part("overlay", on_sides(rim, z), violet, smooth=40)


@model("SlitWall.box")
def slit_wall(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body, count = Shape(), 5 + m.variant
    for i in range(count):
        left, right = -x + 2 * x * i / count, -x + 2 * x * (i + 1) / count
        off = 0.02 * (i % 2)
        body.box((left + 0.014, 0, -z + off), (right - 0.014, y - 0.04 * ((i * 5) % 3), z - 0.02 + off))
    m.part("body", body.bevel(0.025), glass if m.variant != 1 else pale, "metal" if m.variant != 1 else "body", 15)
    light = Shape()
    for i in range(1, count):
        px = -x + 2 * x * i / count
        light.box((px - 0.016, 0.25, -z * 0.9), (px + 0.016, y - 0.35, z * 0.9))
    m.part("overlay", light, glow, "glow", 15)


@model("AtomModel.ball")
def atom(m):
    r = m.radius
    m.part(
        "body",
        Shape().ball((0, 0, 0), r * 0.985, detail=2),
        cast(times(GLASS, 1.2), edge=1.2, cloud=0.9, scale=0.9),
        "metal",
        60,
    )
    orbits, dots = Shape(), Shape()
    for i in range(3):
        tilt, turn = 62 * i + 12 * m.variant, 60 * i + 20
        rows = [
            [(q * cos(tau * k / 28), h, q * sin(tau * k / 28)) for k in range(28)]
            for q, h in ((0.975 * r, -0.035), (1.04 * r, -0.035), (1.04 * r, 0.035), (0.975 * r, 0.035))
        ]
        orbits.add(Shape().loft(rows + rows[:1], caps=False).turned("x", tilt).turned("y", turn))
        a = m.draw.uniform(0, tau)
        dots.add(
            Shape().ball((1.01 * r * cos(a), 0, 1.01 * r * sin(a)), 0.11, detail=1).turned("x", tilt).turned("y", turn)
        )
    m.part("overlay", orbits, pale, "metal", 30)
    m.part("overlay", dots, glow, "glow", 60)


@model("SplitCube.box")
def split_cube(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    gap, body = 0.05, Shape()
    cut = ((0.0, 0.5), (0.3, 0.4), (-0.25, 0.6))[m.variant]
    for sx, (left, right) in enumerate(((-x, cut[0] * x - gap / 2), (cut[0] * x + gap / 2, x))):
        for sy, (low, high) in enumerate(((0, y * cut[1] - gap / 2), (y * cut[1] + gap / 2, y))):
            k = 0.045 * ((sx + sy) % 2)
            body.box((left, low, -z + k), (right, high, z - 0.045 + k))
    m.part("body", body.bevel(0.045), (deep_violet, pale, glass)[m.variant], "body", 15)
    core = (
        Shape()
        .box((cut[0] * x - gap, 0.08, -z * 0.84), (cut[0] * x + gap, y - 0.08, z * 0.84))
        .box((-x * 0.9, y * cut[1] - gap, -z * 0.84), (x * 0.9, y * cut[1] + gap, z * 0.84))
    )
    m.part("overlay", core, glow, "glow", 15)


@model("PhaseCover.box")
def cover(m):
    """Low cover between two posts that hold it in this world."""
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body = Shape()
    for side in (-1, 1):
        body.prism(
            [(side * x * px, z * pz) for px, pz in ((1, -0.75), (1, 0.75), (0.9, 1), (0.72, 1), (0.72, -1), (0.9, -1))],
            0,
            y,
        )
    body.box((-x * 0.73, 0.0, -z * 0.93), (x * 0.73, y * 0.97, z * 0.93))
    m.part("body", body.bevel(0.03), glass, "metal", 15)
    m.part(
        "overlay",
        on_sides(
            lambda s, deep, _: bars(
                s,
                [(-x * 0.6, y * k, x * 0.6, y * k + 0.025) for k in (0.3, 0.5, 0.7)[: 2 + m.variant % 2]],
                deep(-0.05, 0.006),
            ),
            z * 0.93,
        ),
        glow,
        "glow",
        15,
    )
    plates = on_sides(
        lambda s, deep, _: bars(
            s, [(sx * x * 0.86 - 0.09, 0.15, sx * x * 0.86 + 0.09, y * 0.9) for sx in (-1, 1)], deep(-0.05, 0.012)
        ),
        z,
    )
    m.part("overlay", plates.bevel(0.01), pale, smooth=15)


@model("PointCloud.deco")
def points(m):
    """Where something might be."""
    cloud = Shape()
    for i in range(23):
        way = Vector((m.draw.gauss(0, 1), m.draw.gauss(0, 1), m.draw.gauss(0, 1))).normalized()
        far = 0.4 * m.draw.random() ** 0.4
        p, size = (way.x * far, 0.46 + way.y * far, way.z * far), m.draw.choice((0.014, 0.02, 0.032))
        if i == 0:
            p, size = (0, 0.03, 0), 0.03
        cloud.dot(p, size)
    m.part("body", cloud, glow, "glow", 10)


common.add(stone=times(PALE, 0.8), crate=GLASS, trim=VIOLET)
Kit("quantum_field", LIGHT, "art/kits/quantum_field.py").write()
