"""The Abode: tall, narrow and pointed; black stone, silver, rose, a cold light."""

from math import atan2, cos, pi, sin, tau

from mathutils import Vector
from mathutils.bvhtree import BVHTree

from building import bars, on_sides
from kit import Kit, model
from kits import common
from paint import cast, mix, rgb, times
from shape import Shape, grain, on_faces, rounded

BLACK, SILVER, ROSE, COLD = rgb("26212e"), rgb("8f8b9c"), rgb("b0647c"), rgb("9eb3ff")

stone = cast(BLACK, edge=2.6, cloud=0.5)
silver = cast(SILVER, edge=1.5, cloud=0.2)
rose = cast(ROSE, edge=1.4, cloud=0.3)
cold = lambda spot: COLD


def star(points, outer, inner, start=pi / 2):
    """The outline of a star, as (x, y)."""
    return [
        ((outer, inner)[i % 2] * cos(start + pi * i / points), (outer, inner)[i % 2] * sin(start + pi * i / points))
        for i in range(2 * points)
    ]


def at(outline, x, y):
    return [(x + px, y + py) for px, py in outline]


def pinnacle(shape, x, z, wide, foot, high, sides=4):
    return shape.lathe(
        [(wide, foot), (wide * 1.15, foot + 0.08), (wide * 0.7, foot + 0.2 * high), (0.01, foot + high)],
        sides,
        centre=(x, z),
        start=pi / 4,
    )


@model("DarkPylon.box")
def pylon(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body = (
        Shape()
        .prism(rounded(2 * x, 2 * z, 0.14), 0, 0.5)
        .prism(rounded(1.96 * x, 1.96 * z, 0.22), 0.5, y - 0.3, top=0.97)
    )
    body.prism(rounded(1.98 * x, 1.98 * z, 0.14), y - 0.3, y)
    m.part("body", body.bevel(0.035), stone, smooth=15)
    line = on_sides(lambda s, deep, _: bars(s, [(-0.025, 0.8, 0.025, y - 0.7)], deep(-0.05, 0.0)), z)
    line.add(on_sides(lambda s, deep, _: bars(s, [(-0.025, 0.8, 0.025, y - 0.7)], deep(-0.05, 0.0)), x).turned("y", 90))
    m.part("overlay", line, cold, "glow", 10)
    ribs = on_sides(
        lambda s, deep, _: bars(
            s, [(px - 0.05, 0.6, px + 0.05, y - 0.4) for px in (-0.42 * x, 0.42 * x)], deep(-0.06, 0.01)
        ),
        z,
    )
    m.part("overlay", ribs.bevel(0.012), silver, "metal", 15)
    spires = Shape()
    for sx in (-1, 1):
        for sz in (-1, 1):
            pinnacle(spires, sx * 0.76 * x, sz * 0.76 * z, 0.17 * x, y - 0.05, 0.75)
    pinnacle(spires, 0, 0, 0.42 * x, y - 0.05, 1.15 + 0.2 * m.variant)
    m.part("crown", spires, stone, smooth=15)


@model("AbodeObelisk.box")
def obelisk(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body = Shape().prism(rounded(2 * x, 2 * z, 0.12), 0, y, top=0.93)
    m.part("body", body.bevel(0.035), stone, smooth=15)
    m.part(
        "base",
        Shape()
        .box((-x * 1.12, 0, -z * 1.12), (x * 1.12, 0.14, z * 1.12))
        .box((-x * 1.05, 0.14, -z * 1.05), (x * 1.05, 0.26, z * 1.05))
        .bevel(0.025),
        stone,
        smooth=15,
    )
    m.part(
        "crown",
        Shape()
        .prism(rounded(1.86 * x, 1.86 * z, 0.11), -0.01, 0.1)
        .prism(rounded(1.8 * x, 1.8 * z, 0.11), 0.1, 0.95, top=0.03)
        .moved(y=y)
        .bevel(0.02, sharp=35),
        silver if m.variant == 1 else stone,
        "body",
        15,
    )
    signs = on_sides(
        lambda s, deep, _: s.plate(at(star(4 + m.variant * 2, 0.34, 0.1), 0, y * 0.68), *deep(-0.06, 0.0)), z
    )
    m.part("overlay", signs, cold, "glow", 10)
    door = on_sides(
        lambda s, deep, _: bars(
            s,
            [
                (-0.5 * x, 0.2, -0.42 * x, y * 0.42),
                (0.42 * x, 0.2, 0.5 * x, y * 0.42),
                (-0.5 * x, y * 0.42, 0.5 * x, y * 0.46),
            ],
            deep(-0.03, 0.015),
        ),
        z,
    )
    m.part("overlay", door.bevel(0.01), silver, "metal", 15)


@model("StarBanner.box")
def banner(m):
    """Ten houses, each under a star of its own."""
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body = Shape().prism(rounded(2 * x, 2 * z, 0.1), 0, 0.4).prism(rounded(1.96 * x, 1.96 * z, 0.1), 0.4, y)
    m.part("body", body.bevel(0.035), stone, smooth=15)
    points, cloth = 3 + m.variant, (rose, silver, cast(rgb("3d3560"), edge=1.5, cloud=0.3))[m.variant % 3]
    long = 0.5 if m.variant % 2 else 0.38
    flag = [
        (-0.78 * x, y - 0.04),
        (0.78 * x, y - 0.04),
        (0.78 * x, long + 0.3),
        (0.39 * x, long + (0.12 if m.variant % 4 < 2 else 0.3)),
        (0, long - (0.06 if m.variant % 4 < 2 else -0.42)),
        (-0.39 * x, long + (0.12 if m.variant % 4 < 2 else 0.3)),
        (-0.78 * x, long + 0.3),
    ]
    m.part(
        "overlay",
        on_sides(lambda s, deep, _: s.plate(flag, *deep(-0.03, 0.05)), z).bevel(0.012, sharp=40),
        cloth,
        smooth=15,
    )
    sign = star(points, 0.62, 0.62 * (0.3 + 0.045 * min(points, 10)))
    m.part(
        "overlay", on_sides(lambda s, deep, _: s.plate(at(sign, 0, y * 0.6), *deep(0.03, 0.065)), z), cold, "glow", 10
    )
    pole = Shape().tube(
        [(-x * 1.06, y - 0.04, sz * (z + 0.05)) for sz in (1,)] + [(x * 1.06, y - 0.04, z + 0.05)], 0.05, sides=6
    )
    pole.tube([(-x * 1.06, y - 0.04, -z - 0.05), (x * 1.06, y - 0.04, -z - 0.05)], 0.05, sides=6)
    for sx in (-1, 1):
        pinnacle(pole, sx * 0.9 * x, 0, 0.1, y - 0.03, 0.6)
    m.part("crown", pole, silver, "metal", 30)


@model("ColdLightBowl.post")
def bowl(m):
    r, y = m.radius, m.height
    flutes = lambda a, h: 1 - 0.05 * (0.5 + 0.5 * cos(8 * a))
    m.part(
        "body",
        Shape().lathe(
            [(r * 1.0, 0), (r * 0.96, y * 0.3), (r * 0.93, y * 0.55), (r * 1.02, y * 0.85), (r * 1.02, y)],
            24,
            radius=flutes,
        ),
        stone,
        smooth=40,
    )
    m.part(
        "base",
        Shape().lathe([(1.18 * r, 0), (1.18 * r, 0.1), (1.02 * r, 0.17)], 8, start=pi / 8).bevel(0.025),
        stone,
        smooth=15,
    )
    m.part(
        "crown",
        Shape().lathe(
            [
                (0.85 * r, y - 0.08),
                (1.16 * r, y + 0.12),
                (1.16 * r, y + 0.18),
                (1.03 * r, y + 0.18),
                (0.96 * r, y + 0.1),
            ],
            24,
        ),
        silver,
        "metal",
        30,
    )
    light = Shape()
    if m.variant == 0:
        light.lathe([(0.95 * r, y + 0.1), (0.6 * r, y + 0.135), (0.05 * r, y + 0.15)], 20)
    for i in range(3 + 2 * m.variant if m.variant else 0):
        a, d = 2.4 * i, 0.5 * r * (i > 0)
        light.lathe(
            [(0.12 * r, y + 0.08), (0.16 * r, y + 0.22), (0.01, y + 0.42 + 0.16 * (i == 0))],
            5,
            centre=(d * cos(a), d * sin(a)),
        )
    m.part("crown", light, cold, "glow", 20)


@model("HoodedStatue.post")
def statue(m):
    """One of the Keepers: a cloak in folds over a robe, its pointed hood drawn over the face."""
    r, y = m.radius, m.height
    deep = [m.draw.uniform(0.08, 0.15) if i % 2 else 0 for i in range(28)]
    fold = lambda a: deep[round(a / tau * 28) % 28]
    running_out = lambda h: min(1, max(0, (0.88 - h / y) / 0.4))  # towards the neck
    cut = [(0.92, 0.21), (1.01, 0.2), (1.0, 0.5), (0.97, 0.7), (0.78, 0.81), (0.67, 1.0)]
    cloak = Shape().lathe([(r * w, y * h) for w, h in cut], 28, radius=lambda a, h: 1 - fold(a) * running_out(h))
    robe = Shape().lathe([(r, 0), (0.96 * r, 0.25 * y)], 28, radius=lambda a, h: 1 - 0.8 * fold(a))

    def cloth(s):
        """Dark in its folds."""
        return times(stone(s), 1.15 - 5 * fold(atan2(s.at[2], s.at[0])) * running_out(s.height))

    m.part("body", robe, cloth, smooth=25)
    m.part("body", cloak, cloth, smooth=50)
    m.part("base", Shape().prism(rounded(2.2 * r, 2.2 * r, 0.3 * r), 0, 0.13).bevel(0.025), stone, smooth=15)
    hood = Shape().lathe([(r * 0.65, y - 0.08), (r * 0.54, y + 0.08), (r * 0.3, y + 0.22), (0.01, y + 0.4)], 12)
    hood.push(lambda p: (p.x, p.y, p.z - 0.45 * max(0, p.y - y)))
    m.part("crown", hood, stone, smooth=50)
    tree = BVHTree.FromBMesh(cloak.bm)

    def opening(share, out):
        """Lies on the front of the hood, pointed above."""
        places = []
        for i in range(10):
            up, aside = cos(tau * i / 10), sin(tau * i / 10)
            px, py = 0.21 * share * aside * (1 - 0.45 * max(0, up)), y * (0.87 + 0.115 * share * up)
            places.append(tree.ray_cast(Vector((px, py, 2 * r)), Vector((0, 0, -1)))[0] + Vector((0, 0, out)))
        return places

    face = Shape().loft([opening(*one) for one in ((1, -0.05), (1, 0.01), (0.5, 0.01), (0.05, 0.01))])
    m.part("overlay", face, lambda s: (0.002, 0.002, 0.004), smooth=15)
    rim = opening(1.08, 0.01)
    m.part("overlay", Shape().tube(rim + rim[:1], 0.04, sides=4, up=(0, 0, 1)), stone, smooth=60)
    sleeves = Shape()
    for sx in (-1, 1):
        arm = [(0.8 * r, 0.7 * y, 0.3 * r), (0.62 * r, 0.56 * y, 0.78 * r), (0.12 * r, 0.53 * y, 1.08 * r)]
        sleeves.tube([(sx * px, py, pz) for px, py, pz in arm], [0.13, 0.15, 0.12], sides=5)
    m.part("overlay", sleeves, stone, smooth=75)
    hands = Shape()
    if m.variant == 0:  # holds a star
        hands.plate(at(star(4, 0.2, 0.06), 0, y * 0.62), 1.02 * r, 1.12 * r)
    elif m.variant == 1:  # a book
        hands.box((-0.17, y * 0.55, 1.0 * r), (0.17, y * 0.69, 1.16 * r))
    else:  # a ring behind its head, which stands on its shoulders
        loop = [
            [(q * r * cos(tau * i / 20), y - 0.02 + q * r * sin(tau * i / 20), z * r) for i in range(20)]
            for q, z in ((0.7, -0.67), (0.78, -0.67), (0.78, -0.75), (0.7, -0.75))
        ]
        hands.loft(loop + loop[:1], caps=False)
    m.part("overlay", hands, silver if m.variant == 1 else cold, "metal" if m.variant == 1 else "glow", 20)


@model("StarAltar.box")
def altar(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body = (
        Shape()
        .box((-x, 0, -z), (x, 0.22, z))
        .prism(rounded(1.95 * x, 1.95 * z, 0.2), 0.22, y - 0.2)
        .box((-x, y - 0.2, -z), (x, y, z))
    )
    m.part("body", body.bevel(0.035), stone, smooth=15)
    big = star(8, min(0.42 * y, 0.8 * x), 0.3 * min(0.42 * y, 0.8 * x))
    m.part(
        "overlay", on_sides(lambda s, deep, _: s.plate(at(big, 0, y * 0.5), *deep(-0.06, 0.0)), z), silver, "metal", 10
    )
    small = star(4, 0.28, 0.07)
    m.part(
        "overlay", on_sides(lambda s, deep, _: s.plate(at(small, 0, y * 0.5), *deep(-0.01, 0.015)), z), cold, "glow", 10
    )
    for i in range(2 + m.variant):
        px = x * (-0.72 + 1.44 * i / (1 + m.variant))
        pz = z * m.draw.uniform(-0.5, 0.5)
        high = m.draw.uniform(0.22, 0.42)
        m.part(
            "detail",
            Shape().lathe([(0.1, 0), (0.1, 0.03), (0.055, 0.04), (0.05, high)], 8, centre=(px, pz)).moved(y=y),
            cast(rgb("b9b2c6"), edge=1.2),
            smooth=40,
            at=(px, y, pz),
        )
        m.part(
            "detail",
            Shape().lathe([(0.012, high), (0.026, high + 0.05), (0.004, high + 0.14)], 5, centre=(px, pz)).moved(y=y),
            cold,
            "glow",
            60,
            at=(px, y, pz),
        )


@model("NightOrb.ball")
def orb(m):
    r = m.radius
    ball = Shape().ball((0, 0, 0), r * 0.99, detail=2)

    def night(spot):
        cloud = max(0, grain(spot.at, 0.9, m.variant) - 0.45) * 2.4
        return mix(rgb("14111d"), rgb("5a3f8a") if m.variant else rgb("7a3f60"), cloud)

    m.part("body", ball, night, "metal", 60)
    stars = Shape()
    for at_, normal in on_faces(ball, m.draw, 46, lambda f: 1.0):
        stars.dot(at_, m.draw.choice((0.016, 0.024, 0.038)))
    m.part("overlay", stars, cold, "glow", 60)
    hoop = Shape()
    rows = [
        [(q * cos(tau * i / 32), h, q * sin(tau * i / 32)) for i in range(32)]
        for q, h in ((0.97 * r, -0.05), (1.05 * r, -0.05), (1.05 * r, 0.05), (0.97 * r, 0.05))
    ]
    hoop.loft(rows + rows[:1], caps=False).turned("x", 24 + 20 * m.variant)
    m.part("overlay", hoop, silver, "metal", 30)


@model("StarShards.deco")
def shards(m):
    glow, dull = Shape(), Shape()
    for i in range(5 + m.variant):
        a, d = 2.4 * i + m.variant, 0.12 + 0.07 * i
        high = m.draw.uniform(0.16, 0.34) * (1.7 if i == 0 else 1)
        one = (
            Shape()
            .lathe([(0.02, -0.02), (0.05 + 0.03 * (i == 0), 0.35 * high), (0.004, high)], 4)
            .turned("x", m.draw.uniform(-28, 28))
            .turned("z", m.draw.uniform(-28, 28))
        )
        (glow if i % 2 == 0 else dull).add(one.moved(d * cos(a), 0.0, d * sin(a)))
    m.part("body", glow.grounded(-0.02), cold, "glow", 10)
    m.part("body", dull.grounded(-0.02), silver, "metal", 10)


common.add(stone=times(BLACK, 1.5), crate=rgb("4a3040"), trim=SILVER)
Kit("abode", COLD, "art/kits/abode.py").write()
