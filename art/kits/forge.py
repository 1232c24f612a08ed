"""The Forge: six-sided and riveted; basalt, iron, slag that still glows."""

from math import cos, pi, sin, tau


from building import lumps, band, bars, disc, lids, on_sides
from kit import Kit, model
from kits import common
from paint import cast, mix, rgb, times
from shape import Shape, cracks, grain, ring, rounded

BASALT, IRON, SLAG, LIGHT = rgb("2f2d30"), rgb("55585e"), rgb("6a3a2a"), rgb("ff5914")

basalt = cast(times(BASALT, 1.5), edge=2.0, cloud=0.5)
iron = cast(IRON, edge=1.7, cloud=0.4)
slag = cast(SLAG, edge=1.5, cloud=0.7)
brick = cast(rgb("5c3b30"), edge=1.5, cloud=0.4)
black = cast(rgb("19181b"), edge=2.2, cloud=0.3)
glow = lambda spot: LIGHT


def prisms(places, radius, tops, low=0.0, start=pi / 6):
    shape = Shape()
    for (x, z), top in zip(places, tops):
        shape.lathe([(radius, low), (radius * 0.985, top)], 6, centre=(x, z), start=start)
    return shape


@model("BasaltColumn.post")
def columns(m):
    """Seven six-sided stones grown together."""
    r, y = m.radius, m.height
    inner = r * 0.385
    places = [(0, 0)] + [(0.62 * r * cos(a), 0.62 * r * sin(a)) for a in [tau * i / 6 for i in range(6)]]
    tops = [y] + [y * m.draw.uniform(0.92, 1.0) for _ in range(6)]
    body = prisms(places, inner, tops).bevel(0.025)
    m.part(
        "body",
        Shape()
        .lathe(
            [(0.985 * r, 0), (0.985 * r, y * 0.9), (0.9 * r, y * 0.92)],
            18,
            radius=lambda a, h: 1 - 0.05 * (0.5 + 0.5 * cos(6 * a + pi)),
        )
        .add(body),
        basalt,
        smooth=15,
    )
    cracks = Shape()
    for i in range(6):
        a = tau * (i + 0.5) / 6
        if (i + m.variant) % 2:
            path = [(0.945 * r * cos(a), y * t, 0.945 * r * sin(a)) for t in (0.0, 0.2, 0.38 + 0.1 * (i % 3))]
            cracks.tube(path, [0.045, 0.035, 0.006], sides=4)
    m.part("overlay", cracks, glow, "glow", 50)


@model("BasaltColumn.box")
def column_wall(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body = Shape().box((-x, 0, -z), (x, y * 0.93, z))
    for i in range(5):
        for k in range(3):
            px, pz = -x + 2 * x * (i + 0.5) / 5, -z + 2 * z * (k + 0.5) / 3
            body.prism(
                [
                    (px + x / 5 * a, pz + z / 3 * b)
                    for a, b in ((1, 0.5), (0, 1), (-1, 0.5), (-1, -0.5), (0, -1), (1, -0.5))
                ],
                y * 0.8,
                y * m.draw.uniform(0.94, 1),
            )
    m.part("body", body.bevel(0.025), basalt, smooth=15)
    cracks = on_sides(
        lambda s, deep, _: bars(
            s,
            [
                (-x + 2 * x * i / 5 - 0.014, 0, -x + 2 * x * i / 5 + 0.014, y * m.draw.uniform(0.2, 0.7))
                for i in range(1, 5)
            ],
            deep(-0.04, 0.008),
        ),
        z,
    )
    m.part("overlay", cracks, glow, "glow", 15)


def rivets(shape, points, z, deep):
    for px, py in points:
        shape.add(disc((px, py), 0.045, *deep(-0.02, 0.025), sides=6))
    return shape


@model("Furnace.box")
def furnace(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body = (
        Shape()
        .box((-x, 0, -z), (x, 0.35, z))
        .prism(rounded(1.96 * x, 1.96 * z, 0.3, 1), 0.35, y * 0.8)
        .prism(rounded(1.92 * x, 1.92 * z, 0.34, 1), y * 0.8, y, top=0.93)
    )
    m.part("body", body.bevel(0.035), brick, smooth=15)

    def arch(s, deep, wide, high, foot):
        return s.plate(
            [(-wide, foot), (wide, foot)]
            + [(wide * cos(a), foot + high * 0.55 + high * 0.45 * sin(a)) for a in [pi * i / 8 for i in range(9)]],
            *deep
        )

    m.part(
        "overlay",
        on_sides(lambda s, deep, _: arch(s, deep(-0.1, 0.05), 0.62, 1.3, 0.4), z * 0.98).bevel(0.02, sharp=50),
        iron,
        "metal",
        20,
    )
    m.part(
        "overlay", on_sides(lambda s, deep, _: arch(s, deep(0.0, 0.062), 0.44, 1.0, 0.5), z * 0.98), glow, "glow", 20
    )
    m.part(
        "overlay",
        on_sides(
            lambda s, deep, _: bars(
                s,
                [(-0.035 + 0.2 * i, 0.5, 0.035 + 0.2 * i, 1.46) for i in (-1, 0, 1)] + [(-0.44, 0.92, 0.44, 0.99)],
                deep(0.05, 0.09),
            ),
            z * 0.98,
        ),
        black,
        "metal",
        15,
    )
    straps = Shape()
    for low in (y * 0.62, y * 0.78):
        straps.loft([[(px, h, pz) for px, pz in rounded(1.99 * x, 1.99 * z, 0.3, 1)] for h in (low, low + 0.1)])
    m.part("overlay", straps, iron, "metal", 20)
    top = (
        Shape()
        .lathe(
            [
                (0.62 * min(x, z), -0.05),
                (0.5 * min(x, z), 0.45),
                (0.5 * min(x, z), 0.9),
                (0.58 * min(x, z), 0.95),
                (0.58 * min(x, z), 1.05),
                (0.4 * min(x, z), 1.05),
                (0.4 * min(x, z), 0.9),
            ],
            12,
        )
        .moved((0.3 * x, 0, -0.3 * x)[m.variant], y, 0)
    )
    m.part("crown", top, iron, "metal", 30)
    m.part(
        "crown",
        Shape()
        .lathe([(0.41 * min(x, z), 0.9), (0.41 * min(x, z), 0.96)], 12)
        .moved((0.3 * x, 0, -0.3 * x)[m.variant], y, 0),
        glow,
        "glow",
        20,
    )


@model("Anvil.box")
def anvil(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    side = [
        (-x * 0.98, 0),
        (x * 0.98, 0),
        (x * 0.97, y * 0.2),
        (x * 0.86, y * 0.34),
        (x * 0.86, y * 0.52),
        (x, y * 0.68),
        (x, y),
        (-x * 0.86, y),
        (-x, y * 0.93),
        (-x * 0.95, y * 0.72),
        (-x * 0.86, y * 0.52),
        (-x * 0.86, y * 0.34),
        (-x * 0.97, y * 0.2),
    ]
    m.part(
        "body",
        Shape().loft([[(px, py, pz) for px, py in side] for pz in (-z * 0.98, z * 0.98)]).bevel(0.035),
        iron,
        "metal",
        15,
    )
    tools = Shape().box((-0.5 * x, y - 0.02, -0.12), (0.3 * x, y + 0.012, 0.1))
    m.part("overlay", tools, glow, "glow", 15)
    hammer = (
        Shape()
        .box((0.4 * x, y - 0.01, -0.3 * z), (0.4 * x + 0.16, y + 0.14, 0.25 * z))
        .tube([(0.4 * x + 0.08, y + 0.06, 0.2 * z), (0.4 * x + 0.1, y + 0.05, 0.95 * z)], 0.03, sides=6)
    )
    if m.variant != 1:
        m.part("overlay", hammer.bevel(0.012, sharp=60), black, "metal", 30)
    m.part(
        "overlay",
        on_sides(
            lambda s, deep, _: rivets(s, [(px * x, y * 0.84) for px in (-0.7, -0.23, 0.23, 0.7)], z, deep), z * 0.98
        ),
        black,
        "metal",
        20,
    )


def hot(s):
    """Slag cools from above."""
    return mix(slag(s), rgb("a8381a"), 0.45 * max(0, 0.6 - s.normal[1]) * grain(s.at, 1.6, 7))


@model("SlagHeap.ball")
def slag_ball(m):
    r = m.radius
    body = Shape().ball((0, 0, 0), r, detail=2)
    for v in body.bm.verts:
        v.co *= 1.028 - 0.11 * grain(v.co, 2.0 / r, m.variant)
    body.bm.normal_update()
    veins = cracks(body, m.draw, 9, 4, 0.028, lambda v: v.co.y > 0)
    m.part("body", body, hot, smooth=25)
    m.part("overlay", veins, glow, "glow", 50)


@model("SlagHeap.box")
def slag_block(m):
    """Ladles were emptied here, one over the other."""
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body = lumps(m)
    veins = cracks(body, m.draw, 11, 4, 0.028, lambda v: 0.05 * y < v.co.y < 0.85 * y)
    m.part("body", body, hot, smooth=28)
    m.part("overlay", veins, glow, "glow", 50)
    foot = Shape()
    for i in range(7):
        a = tau * i / 7
        far = min(1 / max(abs(cos(a)), 0.01), 1 / max(abs(sin(a)), 0.01))
        foot.stone((1.02 * x * cos(a) * far, 0.05, 1.03 * z * sin(a) * far), m.draw.uniform(0.14, 0.27), m.draw, cuts=8)
    m.part("base", foot.grounded(-0.05), slag, smooth=15)


@model("SlagHeap.deco")
def small_slag(m):
    heap, hot = Shape(), Shape()
    for i in range(5):
        a, d = 2.4 * i + m.variant, 0.0 if i == 0 else 0.27
        (hot if i == 3 else heap).stone(
            (d * cos(a), 0.07, d * sin(a)), 0.24 if i == 0 else m.draw.uniform(0.1, 0.17), m.draw, cuts=7
        )
    m.part("body", heap.grounded(), slag, smooth=15)
    m.part("body", hot.grounded(), glow, "glow", 15)


@model("Pipe.log")
def pipe(m):
    long, r = m.size[0], m.size[1] / 2
    ends = (0.04 - long / 2, 0.3 - long / 2, long / 2 - 0.3, long / 2 - 0.04)  # inside the rings, whose lids lie before
    m.part(
        "body",
        Shape().lathe([(r * 0.99, x) for x in ends], 18).turned("z", 90).moved(y=r),
        iron,
        "metal",
        50,
    )
    rings, bolts = Shape(), Shape()
    for px in (-0.5 * long, -0.02 * long, 0.5 * long - 0.16):
        rings.add(band(r * 0.98, px, px + 0.16, 0.05, 18, soft=0.015))
        for _, bx, bz in ring(8, r + 0.01):
            bolts.lathe([(0.05, px - 0.025), (0.05, px + 0.185)], 5, centre=(bx, bz))
    m.part("overlay", rings.turned("z", 90).moved(y=r), black, "metal", 30)
    m.part("overlay", bolts.turned("z", 90).moved(y=r), cast(times(IRON, 1.4), edge=1.3), "metal", 30)
    m.part("overlay", lids(long, r).turned("z", 90).moved(y=r), cast(times(IRON, 1.5), edge=1.3), "metal", 30)
    if m.variant != 1:
        m.part(
            "overlay",
            band(r * 0.985, 0.22 * long, 0.22 * long + 0.05, 0.01, 18, soft=0.004).turned("z", 90).moved(y=r),
            glow,
            "glow",
            30,
        )
    at = (-0.26 * long, 2 * r, 0)
    valve = Shape().lathe([(0.13, -0.12), (0.13, 0.12), (0.06, 0.14), (0.06, 0.26)], 8, centre=(0, 0))
    wheel = [(0.24 * cos(a), 0.26, 0.24 * sin(a)) for a in [tau * i / 10 for i in range(11)]]
    valve.tube(wheel, 0.035, sides=5).tube([(-0.24, 0.26, 0), (0.24, 0.26, 0)], 0.025, sides=4)
    m.part("detail", valve.moved(*at), cast(rgb("8a2f1c"), edge=1.5), "metal", 50, at=at)


@model("Ember.deco")
def ember(m):
    coals, hot = Shape(), Shape()
    for i in range(6):
        a, d = 2.4 * i + m.variant, 0.07 + 0.055 * i
        (hot if i % 2 else coals).stone((d * cos(a), 0.045, d * sin(a)), m.draw.uniform(0.06, 0.11), m.draw, cuts=6)
    m.part("body", coals.grounded(), black, smooth=15)
    m.part("body", hot.grounded(), glow, "glow", 15)


@model("MineCart.box")
def cart(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    side = [(-x * 0.9, 0.2), (x * 0.9, 0.2), (x, y), (-x, y)]
    body = Shape().loft([[(px, py, pz * (0.93 if py < 0.3 else 1)) for px, py in side] for pz in (-z, z)]).bevel(0.03)
    body.box((-x * 0.97, 0.0, -z * 0.9), (x * 0.97, 0.3, z * 0.9))
    m.part("body", body, iron, "metal", 15)
    frame = on_sides(
        lambda s, deep, _: bars(
            s, [(-x * 0.99, y - 0.12, x * 0.99, y + 0.008), (-0.07, 0.32, 0.07, y - 0.1)], deep(-0.06, 0.02)
        ),
        z,
    )
    m.part("overlay", frame.bevel(0.01), black, "metal", 15)
    load, hot = Shape(), Shape()
    for i in range(11):
        px, pz = x * (-0.75 + 0.3 * (i % 6)), z * (-0.45 + 0.75 * (i // 6)) + m.draw.uniform(-0.1, 0.1)
        (hot if (i + m.variant) % 4 == 0 else load).stone(
            (px, y + 0.02, pz), m.draw.uniform(0.15, 0.24), m.draw, cuts=8
        )
    m.part("overlay", load, basalt, smooth=15)
    m.part("overlay", hot, glow, "glow", 15)
    wheels = Shape()
    for px in (-0.58 * x, 0.58 * x):
        for sz in (-1, 1):
            wheels.add(
                disc((px, 0.22), 0.22, *sorted((sz * z * 0.9, sz * (z + 0.03))), sides=14).bevel(0.015, sharp=60)
            )
    m.part("base", wheels, black, "metal", 30)


common.add(stone=times(BASALT, 1.9), crate=times(IRON, 1.3), trim=rgb("8a4a24"))
Kit("forge", LIGHT, "art/kits/forge.py").write()
