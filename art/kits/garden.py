"""The Blooming Garden: buds and spirals; everything grew, nothing was built."""

from math import atan2, cos, pi, sin, tau

import bmesh
from mathutils import Vector

from building import on_sides
from growth import leaf_cloud
from kit import Kit, model
from kits import common
from paint import cast, mix, rgb, times
from shape import Shape, grain, on_faces, ring, rounded

STALK, PETAL, LIGHT, BARK = rgb("4a7a3c"), rgb("c2267c"), rgb("ff4fb8"), rgb("6a5638")

stalk = cast(STALK, edge=1.4, cloud=0.5, foot=0.45)


def shone_through(paint):
    """From below it is as bright as in the shade."""
    return lambda spot: times(paint(spot), 1 + 2.5 * max(0, -spot.normal[1]))


def leafy(colour, **rules):
    return shone_through(cast(colour, **rules))


leaf = leafy(rgb("4a8f22"), edge=1.3, cloud=0.5)


def leaves(count, start):
    """Of a wreath: dark between its leaves, bright along their ribs and towards their tips."""
    deep, bright = rgb("1f5a14"), rgb("6fb02a")

    def paint(spot):
        x, z = spot.at[0], spot.at[2]
        off_rib = abs((atan2(z, x) - start) * count / tau % 1 - 0.5) * 2
        return mix(deep, bright, off_rib**1.5 * (0.25 + 0.3 * (x * x + z * z) ** 0.5))

    return shone_through(paint)


petal = leafy(times(PETAL, 0.8), edge=1.4, cloud=0.35, foot=0.7)
pale = cast(rgb("d9a0c0"), edge=1.2, cloud=0.3, foot=0.6)
glow = lambda spot: LIGHT


def petals(count, length, wide, rise, droop, start=0.0, root=0.1, thick=0.02, foot=0.0):
    """A wreath of petals around the upright axis, its middle at `foot`."""
    shape = Shape()
    for i in range(count):
        a = start + tau * i / count
        out, side = (cos(a), sin(a)), (-sin(a), cos(a))
        rows = []
        for t, w in ((0, 0.35), (0.3, 0.8), (0.62, 1.0), (0.87, 0.62), (1.0, 0.08)):
            far = root + (length - root) * t
            y = foot + rise * sin(t * pi * 0.62) - droop * t * t
            x, z = out[0] * far, out[1] * far
            rows.append(
                [
                    (x - side[0] * wide * w, y + 0.5 * thick * w + 0.06 * wide * w, z - side[1] * wide * w),
                    (x, y - thick, z),
                    (x + side[0] * wide * w, y + 0.5 * thick * w + 0.06 * wide * w, z + side[1] * wide * w),
                    (x, y + thick, z),
                ]
            )
        shape.loft(rows)
    return shape


def loose(shape, at, a, length, wide, lift=0.03):
    """One petal as a single sheet."""
    out, side = (cos(a), sin(a)), (-sin(a), cos(a))
    rows = []
    for t, w in ((0, 0.3), (0.55, 1.0), (1.0, 0.35)):
        x, y, z = at[0] + out[0] * length * t, at[1] + lift * sin(3 * t), at[2] + out[1] * length * t
        rows.append(
            [
                (x - side[0] * wide * w, y + 0.3 * wide * w, z - side[1] * wide * w),
                (x, y, z),
                (x + side[0] * wide * w, y + 0.3 * wide * w, z + side[1] * wide * w),
            ]
        )
    return shape.loft(rows, caps=False, closed=False)


@model("GiantBud.ball")
def bud(m):
    r = m.radius

    fold = lambda a, h: 1 - 0.045 * (0.5 + 0.5 * sin(6 * a + 3.2 * h / r + m.variant))
    body = Shape().lathe(
        [(max(0.02, r * 1.01 * cos(b)), r * 1.01 * sin(b)) for b in [pi * (k / 12 - 0.5) for k in range(13)]],
        36,
        radius=fold,
    )

    def paint(spot):
        fold = 0.5 + 0.5 * sin(6 * atan2(spot.at[2], spot.at[0]) + 3.2 * spot.at[1] / r + m.variant)
        c = mix(times(PETAL, 1.0), times(PETAL, 0.3), fold)
        return mix(c, rgb("d9a0c0"), 0.6 * max(0, spot.at[1] / r - 0.55) * 2)

    m.part("body", body, paint, smooth=60)
    sepals = Shape()
    for i in range(6):
        a = tau * i / 6
        path = [
            (cos(a) * 1.012 * r * cos(b), 1.012 * r * sin(b), sin(a) * 1.012 * r * cos(b))
            for b in (-0.75, -0.45, -0.1, 0.2, 0.42)
        ]
        sepals.tube(
            path, [0.2 * r, 0.27 * r, 0.24 * r, 0.13 * r, 0.01 * r], sides=5, flat=0.12, up=(cos(a), 0.2, sin(a))
        )
    m.part("overlay", sepals, stalk, smooth=60)


@model("FlowerStalk.post")
def flower(m):
    r, y = m.radius, m.height
    ribs = lambda a, h: 1 - 0.055 * (0.5 + 0.5 * cos(8 * a + 1.1 * h))
    m.part("body", Shape().lathe([(r * 1.02, y * k / 5) for k in range(6)], 32, radius=ribs), stalk, smooth=60)
    vine = []
    for k in range(28):
        a, h = 0.45 * k + m.variant, 0.2 + (y - 1.0) * k / 27
        wide = r * ribs(a, h) + 0.03
        vine.append((wide * cos(a), h, wide * sin(a)))
    m.part("overlay", Shape().tube(vine, 0.06, sides=3), cast(rgb("6a9a2c"), edge=1.3), smooth=60)
    m.part("base", petals(7, 2.3 * r, 0.5 * r, 0.5 * r, 0.75 * r, m.variant, 0.7 * r, 0.03, 0.12), leaf, "foliage", 40)
    big = petals(8, 3.5 * r, 0.95 * r, 1.35 * r, 1.2 * r, 0, 0.5 * r, 0.05, y + 0.1)
    small = petals(7, 2.3 * r, 0.7 * r, 1.35 * r, 0.35 * r, 0.3, 0.4 * r, 0.04, y + 0.25)
    m.part("crown", big, petal, "foliage", 45)
    m.part("crown", small, pale if m.variant != 1 else petal, "foliage", 45)
    heart = Shape().ball((0, y + 0.4 * r, 0), (0.85 * r, 0.55 * r, 0.85 * r), detail=1)
    m.part("crown", heart, cast(rgb("b58a2c"), edge=1.2, cloud=0.5, scale=4), smooth=60)
    dust = Shape()
    for _, px, pz in ring(9, 0.62 * r):
        dust.dot((px, y + 0.8 * r, pz), 0.08 * r)
    m.part("crown", dust, glow, "glow", 60)


@model("NectarJar.post")
def jar(m):
    r, y = m.radius, m.height
    ribs = lambda a, h: 1 - 0.04 * (0.5 + 0.5 * cos(10 * a))
    body = [(0.93, 0), (1.0, 0.12), (1.025, 0.3), (1.02, 0.5), (0.96, 0.7), (0.93, 0.86), (0.99, 1.0)]
    m.part(
        "body",
        Shape().lathe([(r * w, y * h) for w, h in body], 30, radius=ribs),
        (stalk, petal, cast(rgb("7a9a4a"), edge=1.3, cloud=0.4))[m.variant],
        smooth=60,
    )
    drips = Shape()
    for i in range(7):
        a, long = tau * i / 7 + m.variant, m.draw.uniform(0.15, 0.45) * y
        path = [
            (1.0 * r * cos(a), y * 0.98, 1.0 * r * sin(a)),
            (0.975 * r * cos(a), y * 0.84, 0.975 * r * sin(a)),
            (1.0 * r * cos(a), y * 0.9 - long, 1.0 * r * sin(a)),
        ]
        drips.tube(path, [0.06, 0.05, 0.035], sides=5)
    m.part("overlay", drips, glow, "glow", 60)
    lip = [(0.86, -0.03), (1.12, 0.02), (1.2, 0.09), (1.12, 0.15), (0.92, 0.1)]
    m.part("crown", Shape().lathe([(r * w, y + h) for w, h in lip], 24), pale, smooth=60)
    m.part("crown", Shape().lathe([(0.95 * r, y + 0.05), (0.9 * r, y + 0.085), (0.02, y + 0.09)], 18), glow, "glow", 60)
    sprig = petals(3, 1.5 * r, 0.16 * r, 0.3, 0.35, 2.2 * m.variant, 1.0 * r, 0.02, y + 0.08)
    m.part("crown", sprig, leaf, "foliage", 45)


@model("FlyTrap.post")
def trap(m):
    r, y = m.radius, m.height
    ribs = lambda a, h: 1 - 0.05 * (0.5 + 0.5 * cos(7 * a + 2 * h))
    m.part(
        "body",
        Shape().lathe(
            [(r * 0.97, 0), (r * 1.02, y * 0.25), (r * 0.97, y * 0.6), (r * 0.95, y * 0.85), (r * 0.99, y)],
            28,
            radius=ribs,
        ),
        stalk,
        smooth=60,
    )
    m.part("base", petals(6, 1.9 * r, 0.45 * r, 0.4 * r, 0.55 * r, 0.4, 0.8 * r, 0.03, 0.1), leaf, "foliage", 40)
    jaws, inside, teeth = Shape(), Shape(), Shape()
    open_ = (38, 52, 26)[m.variant]
    for side in (1, -1):
        for shape, out, rim in ((jaws, 1.0, 1.0), (inside, 0.9, 0.93)):
            rows = []
            for k in range(6):
                b = pi / 2 * k / 5
                rows.append(
                    [
                        (
                            1.25 * r * out * cos(b) * cos(a),
                            0.5 * r * sin(b) * out - (0.05 if out < 1 else 0),
                            1.05 * r * out * cos(b) * sin(a),
                        )
                        for a in [tau * i / 16 for i in range(16)]
                    ]
                )
            half = Shape().loft(rows)
            shape.add(
                half.turned("x", 180 if side < 0 else 0)
                .turned("z", side * (90 - open_ / 2))
                .moved(-side * 0.12 * r, y + 1.0 * r, 0)
            )
        for i in range(9):
            a = pi * (i + 0.5) / 9 - pi / 2
            one = Shape().tube(
                [
                    (1.22 * r * cos(a), 0, 1.02 * r * sin(a)),
                    (1.3 * r * cos(a), -0.2 * r, 1.08 * r * sin(a)),
                    (1.22 * r * cos(a), -0.42 * r, 1.0 * r * sin(a)),
                ],
                [0.05, 0.035, 0.004],
                sides=4,
            )
            teeth.add(
                one.turned("x", 180 if side < 0 else 0)
                .turned("z", side * (90 - open_ / 2))
                .moved(-side * 0.12 * r, y + 1.0 * r, 0)
            )
    m.part("crown", jaws, stalk, smooth=50)
    m.part("crown", inside, petal, smooth=50)
    m.part("crown", teeth, cast(rgb("d9d6b0"), edge=1.1), smooth=60)


@model("ThornHedge.box")
def thorns(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body = Shape().box((-x * 0.985, 0, -z * 0.96), (x * 0.985, y * 0.98, z * 0.96))
    bmesh.ops.subdivide_edges(body.bm, edges=body.bm.edges, cuts=4, use_grid_fill=True)

    def bumpy(p):
        n = 0.055 * (grain(p, 2.6, m.variant) - 0.5)
        return (p.x + (0.6 * n if abs(p.x) < x * 0.97 else -abs(n)), p.y if p.y < 0.1 else p.y + n, p.z * (1 + 0.5 * n))

    thicket = lambda s: times(rgb("3a7420"), 0.3 + 0.9 * grain(s.at, 3.1, 6))
    m.part("body", body.push(bumpy), thicket, "foliage", 50)
    m.part(
        "overlay",
        leaf_cloud(m, body, 380, 0.5, spread=0.32),
        lambda s: times(rgb("4a8f22"), 0.35 + 0.9 * grain(s.at, 2.2, 4)),
        "foliage",
        normals=lambda p: Vector((p.x * 0.2, 0.5, p.z)),
    )
    spikes = Shape()
    for at, normal in on_faces(body, m.draw, 20, lambda f: 1.0 if f.normal.y > -0.5 else 0):
        spikes.tube(
            [at - normal * 0.05, at + normal * 0.2 + Vector((m.draw.uniform(-0.06, 0.06), 0.05, 0))],
            [0.036, 0.003],
            sides=4,
        )
    m.part("overlay", spikes, cast(rgb("8a7a5a"), edge=1.2), smooth=40)
    bloom = Shape()
    for at, normal in on_faces(body, m.draw, 7, lambda f: max(0, f.normal.y) + 0.4 * abs(f.normal.z)):
        for k in range(6):
            a = tau * k / 6
            side = normal.orthogonal().normalized()
            way = side * cos(a) + normal.cross(side) * sin(a)
            over = normal.cross(way) * 0.07
            tip = at + normal * 0.16 + way * 0.17
            bloom.bm.faces.new(
                [
                    bloom.bm.verts.new(p)
                    for p in (
                        at + normal * 0.06,
                        at + normal * 0.12 + way * 0.1 + over,
                        tip,
                        at + normal * 0.12 + way * 0.1 - over,
                    )
                ]
            )
    m.part("overlay", bloom, petal, "foliage", normals=lambda p: Vector((p.x * 0.2, 0.6, p.z)))


def door(shape, x, y, wide, high, low, top):
    outline = [(x - wide, y), (x + wide, y)] + [
        (x + wide * cos(a), y + high * 0.55 + high * 0.45 * sin(a)) for a in [pi * i / 8 for i in range(9)]
    ]
    return shape.plate(outline, low, top)


def panes(at, size, z):
    """What lies before a round window that looks along z: a ring and a cross of wood."""
    x, y = at
    bars = Shape().tube(
        [(x + size * cos(a), y + size * sin(a), z) for a in [tau * i / 12 for i in range(13)]], 0.035, sides=3
    )
    bars.box((x - 0.02, y - size, z - 0.015), (x + 0.02, y + size, z + 0.015))
    return bars.box((x - size, y - 0.02, z - 0.015), (x + size, y + 0.02, z + 0.015))


@model("PodHouse.post")
def pod(m):
    """Somebody lives here."""
    r, y = m.radius, m.height
    ribs = lambda a, h: 1 - 0.04 * (0.5 + 0.5 * cos(9 * a))
    m.part(
        "body",
        Shape().lathe(
            [(r * 0.95, 0), (r * 1.02, y * 0.2), (r * 1.025, y * 0.5), (r * 0.99, y * 0.75), (r * 0.9, y)],
            36,
            radius=ribs,
        ),
        (cast(rgb("8a9a5a"), edge=1.2, cloud=0.4), cast(rgb("a8875a"), edge=1.2, cloud=0.4), stalk)[m.variant],
        smooth=60,
    )
    m.part(
        "overlay",
        door(Shape(), 0, 0.05, 0.42, 1.75, 0.9 * r, 1.04 * r).bevel(0.02, sharp=50),
        cast(BARK, edge=1.5, cloud=0.3),
        smooth=20,
    )
    windows, wood = Shape(), Shape().ball((0.27, 0.95, 1.05 * r), 0.045, detail=0)
    for a in (100, 205, 270):
        one = Shape().loft(
            [
                [(0.2 * cos(tau * i / 12), y * 0.56 + 0.2 * sin(tau * i / 12), z) for i in range(12)]
                for z in (0.9 * r, 1.03 * r)
            ]
        )
        windows.add(one.turned("y", a))
        wood.add(panes((0, y * 0.56), 0.21, 1.03 * r).turned("y", a))
    m.part("overlay", windows, glow, "glow", 20)
    m.part("overlay", wood, cast(BARK, edge=1.5, cloud=0.3), smooth=40)
    start = 0.2 * m.variant
    roof = petals(9, 1.5 * r, 0.62 * r, 0.62 * r, 0.85 * r, start, 0.1 * r, 0.05, y + 0.3)
    m.part("crown", roof, leaves(9, start) if m.variant != 1 else petal, "foliage", 45)
    m.part(
        "crown",
        Shape().lathe(
            [(0.75 * r, y - 0.1), (0.6 * r, y + 0.45), (0.16 * r, y + 0.85), (0.05 * r, y + 1.15), (0.01, y + 1.3)], 14
        ),
        stalk,
        smooth=60,
    )


@model("PodHouse.log")
def lying_pod(m):
    long, r = m.size[0], m.size[1] / 2
    ribs = lambda a, h: 1 - 0.045 * (0.5 + 0.5 * cos(8 * a))
    profile = [(0.86, -0.5), (0.99, -0.4), (1.025, -0.15), (1.025, 0.15), (0.99, 0.4), (0.86, 0.5)]
    m.part(
        "body",
        Shape().lathe([(r * w, long * h) for w, h in profile], 32, radius=ribs).turned("z", 90).moved(y=r),
        (cast(rgb("a8875a"), edge=1.2, cloud=0.4), stalk, cast(rgb("8a9a5a"), edge=1.2, cloud=0.4))[m.variant],
        smooth=60,
    )
    lights = on_sides(
        lambda s, deep, sign: s.loft(
            [
                [(px + 0.17 * cos(tau * i / 12), r * 1.15 + 0.17 * sin(tau * i / 12), h) for i in range(12)]
                for h in deep(-0.15, 0.012)
            ]
        )
        if (px := 0.22 * long * sign)
        else None,
        r,
    )
    m.part("overlay", lights, glow, "glow", 20)
    wood = Shape()
    for sign in (-1, 1):
        wood.add(panes((0.22 * long * sign, r * 1.15), 0.18, sign * (r + 0.012)))
    m.part("overlay", wood, cast(BARK, edge=1.5, cloud=0.3), smooth=40)
    m.part(
        "overlay",
        door(Shape(), -0.1 * long, 0.1, 0.36, 1.35, 0.8 * r, 1.03 * r).bevel(0.02, sharp=50),
        cast(BARK, edge=1.5),
        smooth=20,
    )
    m.part(
        "overlay",
        petals(6, 0.9 * r, 0.4 * r, 0.2, 0.0, 0, 0.05, 0.03).turned("z", 90).moved(-long / 2 + 0.06, r, 0),
        leaf,
        "foliage",
        45,
    )


@model("CatStatuette.box")
def cat(m):
    """A cat that has made itself comfortable in a block of stone."""
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    stone = (
        cast(rgb("8f8a80"), edge=1.3, cloud=0.4),
        cast(rgb("4a4654"), edge=1.6, cloud=0.4),
        cast(rgb("b08a5a"), edge=1.3, cloud=0.4),
    )[m.variant]
    rows = [
        [(px, h, pz) for px, pz in rounded(2 * x * w, 2 * z * d, 0.2 * z, 3)]
        for h, w, d in (
            (0, 0.97, 0.95),
            (0.08, 1, 1),
            (y * 0.5, 1, 1),
            (y * 0.86, 0.97, 0.97),
            (y * 0.96, 0.92, 0.9),
            (y, 0.84, 0.8),
        )
    ]
    m.part("body", Shape().loft(rows), stone, smooth=50)
    face = on_sides(
        lambda s, deep, sign: s.plate([(-0.05, y * 0.66), (0.05, y * 0.66), (0, y * 0.62)], *deep(-0.05, 0.015))
        if sign > 0
        else None,
        z,
    )
    for sx in (-1, 1):
        face.ball((sx * 0.14, y * 0.6, z - 0.02), (0.15, 0.1, 0.045), detail=1)
        face.ball((sx * 0.26 * 1.2, 0.12, z - 0.02), (0.2, 0.13, 0.05), detail=1)
        for i in (-1, 0, 1):
            face.tube(
                [(sx * 0.2, y * 0.61 + 0.02 * i, z + 0.005), (sx * 0.52, y * 0.62 + 0.07 * i, z + 0.01)], 0.009, sides=3
            )
    m.part("overlay", face, stone, smooth=60)
    eyes = Shape()
    for sx in (-1, 1):
        eyes.plate(
            [
                (sx * 0.27 + 0.09 * cos(a), y * 0.76 + 0.055 * sin(a) * (1 if m.variant else 0.4))
                for a in [tau * i / 10 for i in range(10)]
            ],
            z - 0.05,
            z + 0.008,
        )
    m.part("overlay", eyes, glow, "glow", 20)
    for sx in (-1, 1):
        at = (sx * 0.6 * x, y * 0.96, 0.2 * z)
        ear = (
            Shape()
            .lathe([(0.2, -0.08), (0.16, 0.08), (0.01, 0.34)], 4, centre=(0, 0))
            .push(lambda p: (p.x, p.y, p.z * 0.5))
            .moved(*at)
        )
        m.part("detail", ear, stone, smooth=30, at=at)
    tail = [(x * 0.7, 0.1, -z * 0.95), (x * 1.05, 0.12, -z * 0.6), (x * 1.1, 0.1, z * 0.3), (x * 0.7, 0.1, z * 1.08)]
    m.part("detail", Shape().tube(tail, [0.09, 0.09, 0.085, 0.06], sides=7), stone, smooth=60, at=(x, 0.1, 0))


@model("FallenPetals.deco")
def fallen(m):
    shape = Shape()
    for i in range(22):
        a, d = 2.4 * i + m.variant, 0.06 + 0.018 * i
        loose(
            shape,
            (d * cos(a), 0.01 + 0.02 * m.draw.random(), d * sin(a)),
            m.draw.uniform(0, 6),
            m.draw.uniform(0.1, 0.17),
            0.05,
        )
    m.part(
        "body",
        shape,
        lambda s: mix(petal(s), pale(s), 0.9 * (grain(s.at, 2.0, m.variant) > 0.5)),
        "foliage",
        normals=lambda p: Vector((p.x, 1, p.z)),
    )


common.add(stone=rgb("8a8f84"), crate=BARK, trim=STALK, growth=times(rgb("4a6a38"), 0.9))
Kit("garden", LIGHT, "art/kits/garden.py").write()
