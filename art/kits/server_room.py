"""The Server Room: slots and fins; graphite, steel and small green lights."""

from math import cos, pi, sin, tau

from building import band, bars, disc, on_sides
from kit import Kit, model
from kits import common
from paint import cast, rgb, times
from shape import Shape, ring, rounded

GRAPHITE, STEEL, LIGHT, COPPER = rgb("3a434a"), rgb("7d868c"), rgb("1affb3"), rgb("a8683a")

graphite = cast(times(GRAPHITE, 1.8), edge=2.4, cloud=0.3)
steel = cast(STEEL, edge=1.4, cloud=0.3)
black = cast(rgb("1d2226"), edge=2.2, cloud=0.2)
copper = cast(COPPER, edge=1.4, cloud=0.2)
glow = lambda spot: LIGHT


@model("ServerRack.box")
def rack(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    m.part(
        "body",
        Shape().box((-x, 0, -z), (x, 0.12, z)).box((-x * 0.98, 0.12, -z * 0.97), (x * 0.98, y, z * 0.97)).bevel(0.025),
        graphite,
        "metal",
        15,
    )
    bays, lights, rows = Shape(), Shape(), 6 + m.variant // 2

    def drawers(s, deep, sign):
        for i in range(rows):
            low, high = 0.2 + (y - 0.28) * i / rows, 0.2 + (y - 0.28) * (i + 0.8) / rows
            s.box((-x * 0.88, low, deep(-0.05, -0.005)[0]), (x * 0.88, high, deep(-0.05, -0.005)[1]))
            for k in range(m.draw.randrange(2, 5)):
                left = -x * 0.8 + 0.085 * k if m.draw.random() < 0.6 else x * 0.8 - 0.085 * k
                lights.box(
                    (left - 0.02, low + 0.06, deep(-0.02, 0.006)[0]), (left + 0.02, low + 0.095, deep(-0.02, 0.006)[1])
                )
            if i % 2 == 0:  # a handle
                s.box(
                    (x * 0.3, (low + high) / 2 - 0.02, deep(-0.02, 0.012)[0]),
                    (x * 0.6, (low + high) / 2 + 0.02, deep(-0.02, 0.012)[1]),
                )

    m.part("overlay", on_sides(drawers, z), black, "metal", 15)
    m.part("overlay", lights, glow, "glow", 10)
    top = Shape().box((-x * 0.8, -0.02, -z * 0.7), (x * 0.8, 0.1, z * 0.7))
    for i in range(3 + m.variant):
        px = -x * 0.6 + 0.2 * i
        top.tube(
            [(px, 0.08, -z * 0.4), (px, 0.24, -z * 0.2), (px + 0.05, 0.24, z * 0.2), (px + 0.05, 0.08, z * 0.4)],
            0.035,
            sides=5,
            up=(1, 0, 0),
        )
    m.part("crown", top.moved(y=y).bevel(0.012, sharp=50), steel, "metal", 40)


@model("Capacitor.post")
def capacitor(m):
    r, y = m.radius, m.height
    m.part(
        "body",
        Shape().lathe(
            [
                (r * 0.98, 0),
                (r * 1.015, 0.06),
                (r * 1.015, y * 0.12),
                (r * 0.975, y * 0.14),
                (r * 0.975, y * 0.86),
                (r * 1.01, y * 0.88),
                (r * 1.01, y - 0.05),
                (r * 0.95, y),
            ],
            24,
        ),
        (graphite, cast(rgb("1f4a44"), edge=1.8, cloud=0.2), cast(rgb("3a4a5a"), edge=1.6, cloud=0.2))[m.variant],
        "metal",
        30,
    )
    stripe = Shape()
    for i in range(3):
        a = tau * i / 3
        stripe.loft(
            [
                [
                    (q * cos(a + d), h, q * sin(a + d))
                    for q, d in ((0.95 * r, -0.1), (r * 0.992, -0.1), (r * 0.992, 0.1), (0.95 * r, 0.1))
                ]
                for h in (y * 0.2, y * 0.8)
            ]
        )
    m.part("overlay", stripe, steel, "metal", 25)
    m.part("overlay", band(r * 0.972, y * 0.47, y * 0.5, 0.02, 24, soft=0.004), glow, "glow", 40)
    top = Shape().lathe([(0.9 * r, -0.02), (0.86 * r, 0.05)], 20)
    for sx in (-1, 1):
        top.lathe([(0.16 * r, 0.02), (0.16 * r, 0.2), (0.11 * r, 0.24)], 10, centre=(sx * 0.42 * r, 0))
    m.part("crown", top.moved(y=y), copper, "metal", 35)


@model("GiantChip.box")
def chip(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body = (
        Shape()
        .prism(rounded(2 * x, 2 * z, 0.12, 1), y * 0.12, y * 0.9)
        .prism(rounded(1.96 * x, 1.96 * z, 0.12, 1), 0, y * 0.12)
        .prism(rounded(1.92 * x, 1.92 * z, 0.12, 1), y * 0.9, y)
    )
    m.part("body", body.bevel(0.02), cast(rgb("1c2124"), edge=2.6, cloud=0.2), smooth=15)
    legs = Shape()
    for sign in (-1, 1):
        for i in range(8):
            px = x * (-0.84 + 1.68 * i / 7)
            legs.box(
                (px - 0.07, 0, min(sign * (z - 0.05), sign * (z + 0.012))),
                (px + 0.07, y * 0.55, max(sign * (z - 0.05), sign * (z + 0.012))),
            )
        for i in range(6):
            pz = z * (-0.8 + 1.6 * i / 5)
            legs.box(
                (min(sign * (x - 0.05), sign * (x + 0.012)), 0, pz - 0.07),
                (max(sign * (x - 0.05), sign * (x + 0.012)), y * 0.55, pz + 0.07),
            )
    m.part("overlay", legs, steel, "metal", 15)
    traces = Shape()
    for i in range(5):
        px = x * (-0.6 + 0.3 * i)
        long = z * m.draw.uniform(0.35, 0.85)
        traces.box((px - 0.014, y - 0.02, -long), (px + 0.014, y + 0.008, long * m.draw.uniform(-0.3, 0.8)))
    m.part("overlay", traces, glow, "glow", 10)
    m.part("overlay", Shape().prism(rounded(0.9 * x, 0.9 * z, 0.08, 1), y - 0.02, y + 0.013), graphite, "metal", 15)


@model("FanCooler.box")
def fan(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    m.part("body", Shape().prism(rounded(2 * x, 2 * z, 0.16, 1), 0, y).bevel(0.03), graphite, "metal", 15)
    r = min(0.86 * y / 2, 0.8 * x)

    def blades(s, deep, sign):
        for i in range(7):
            a = tau * i / 7 + 0.3 * m.variant
            outline = [
                (0.16 * r * cos(a - 0.3), 0.16 * r * sin(a - 0.3)),
                (0.9 * r * cos(a + 0.1), 0.9 * r * sin(a + 0.1)),
                (0.9 * r * cos(a + 0.62), 0.9 * r * sin(a + 0.62)),
                (0.16 * r * cos(a + 0.5), 0.16 * r * sin(a + 0.5)),
            ]
            s.plate([(px, y / 2 + py) for px, py in outline], *deep(-0.1, 0.009))
        s.add(disc((0, y / 2), 0.2 * r, *deep(-0.1, 0.02), sides=12))

    def hole(s, deep, sign):
        s.add(disc((0, y / 2), 0.94 * r, *deep(-0.12, 0.004), sides=24))

    def frame(s, deep, sign):
        low, high = deep(-0.05, 0.014)
        rows = [
            [(q * cos(tau * i / 24), y / 2 + q * sin(tau * i / 24), h) for i in range(24)]
            for q, h in ((0.92 * r, low), (r, low), (r, high), (0.92 * r, high))
        ]
        s.loft(rows + rows[:1], caps=False)

    m.part("overlay", on_sides(hole, z), black, smooth=20)
    m.part("overlay", on_sides(blades, z), steel, "metal", 20)
    m.part("overlay", on_sides(frame, z), steel, "metal", 40)
    m.part(
        "overlay",
        on_sides(lambda s, deep, _: s.add(disc((0, y / 2), 0.07 * r, *deep(0.0, 0.026), sides=10)), z),
        glow,
        "glow",
        20,
    )


@model("Radiator.box")
def radiator(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    count = 9 + 2 * m.variant
    body = Shape().box((-x, 0.04, -z * 0.9), (x, y - 0.04, z * 0.9))
    for i in range(count):
        left = -x + 2 * x * i / count
        body.box((left + 0.02, 0, -z), (left + 2 * x / count - 0.05, y, z))
    m.part("body", body.bevel(0.016), steel if m.variant == 1 else graphite, "metal", 15)
    pipes = on_sides(
        lambda s, deep, _: bars(s, [(-x, y * k, x, y * k + 0.1) for k in (0.16, 0.76)], deep(-0.06, 0.013)), z
    )
    m.part("overlay", pipes.bevel(0.012), copper, "metal", 15)
    m.part(
        "overlay",
        on_sides(lambda s, deep, _: bars(s, [(-x * 0.97, y * 0.5, x * 0.97, y * 0.5 + 0.03)], deep(-0.06, 0.008)), z),
        glow,
        "glow",
        15,
    )


@model("SolarArray.box")
def array(m):
    """Panels on a desk of steel, towards a sun that is far away."""
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    side = [(-z, 0), (z, 0), (z, y * 0.76), (-z * 0.5, y), (-z, y)]
    m.part(
        "body", Shape().loft([[(px, py, pz) for pz, py in side] for px in (-x, x)]).bevel(0.03), graphite, "metal", 15
    )

    def sheet(shape, left, right, back, front, low, high):
        """Lies on the slope: shares of its width and depth from its middle, metres above it."""
        rise = lambda pz: y - (pz + 0.5 * z) / (1.5 * z) * 0.24 * y
        outline = [(left * x, back * z), (right * x, back * z), (right * x, front * z), (left * x, front * z)]
        shape.loft([[(px, rise(pz) + up, pz) for px, pz in outline] for up in (low, high)])

    cells, seams, columns = Shape(), Shape(), 4 + m.variant
    sheet(cells, -0.94, 0.94, -0.45, 0.92, -0.02, 0.013)
    sheet(seams, -0.94, 0.94, 0.215, 0.255, 0.01, 0.018)
    for i in range(1, columns):
        middle = 0.94 * (2 * i / columns - 1)
        sheet(seams, middle - 0.01, middle + 0.01, -0.45, 0.92, 0.01, 0.018)
    m.part("overlay", cells, cast(rgb("1d3f7a"), edge=1.3, cloud=0.4, scale=3), "metal", 15)
    m.part("overlay", seams, graphite, "metal", 15)
    m.part(
        "overlay",
        on_sides(lambda s, deep, _: bars(s, [(-x * 0.9, 0.2, x * 0.9, 0.23)], deep(-0.05, 0.01)), z),
        glow,
        "glow",
        15,
    )


@model("SolarTree.post")
def solar_tree(m):
    r, y = m.radius, m.height
    m.part(
        "body",
        Shape().lathe([(r * 1.0, 0), (r * 0.985, 0.5 * y), (r * 0.97, y)], 12, start=0.1).bevel(0.03),
        graphite,
        "metal",
        15,
    )
    m.part(
        "overlay",
        band(r, y * 0.3, y * 0.3 + 0.06, 0.02, 12, 0.1, soft=0.005).add(
            band(r, y * 0.62, y * 0.62 + 0.06, 0.02, 12, 0.1, soft=0.005)
        ),
        glow,
        "glow",
        30,
    )
    m.part(
        "base",
        Shape().lathe([(1.25 * r, 0), (1.25 * r, 0.14), (1.05 * r, 0.26)], 12, start=0.1).bevel(0.025),
        steel,
        "metal",
        20,
    )
    for i in range(6):  # leaves that drink light
        a = tau * i / 6 + m.variant
        high = y * (0.86 + 0.13 * (i % 2))
        root = (0.9 * r * cos(a), high, 0.9 * r * sin(a))
        arm = Shape().tube(
            [(0.6 * r * cos(a), high - 0.3, 0.6 * r * sin(a)), root, (1.5 * r * cos(a), high + 0.17, 1.5 * r * sin(a))],
            0.07,
            sides=5,
        )
        m.part("detail", arm, steel, "metal", 40, at=root)
        leaf = (
            Shape()
            .prism([(0.2, -0.35), (1.3, -0.5), (1.65, 0), (1.3, 0.5), (0.2, 0.35)], -0.03, 0.03)
            .bevel(0.012, sharp=50)
            .turned("z", 14)
            .turned("y", -a * 180 / pi)
        )
        m.part(
            "detail",
            leaf.moved(1.1 * r * cos(a), high + 0.15, 1.1 * r * sin(a)),
            cast(rgb("1d3f7a"), edge=2.4, cloud=0.4),
            "metal",
            15,
            at=root,
        )


@model("WireCocoon.ball")
def cocoon(m):
    """A ball wound of thick cables and one thin light, with a loose end on the floor."""
    r, turns, sides = m.radius, 11, 24
    tints = [rgb(t) for t in ("4d575f", "30373d", "3d464d", "262b30", "7a4a2a", "4d575f", "30373d", "424b52")]
    rows, colours = [(0.02, -r)], [tints[0]]
    for i in range(1, 2 * turns):  # hollows between cables, and their backs
        b, out = pi * (i / (2 * turns) - 0.5), r * (1.01 if i % 2 else 0.945)
        rows.append((out * cos(b), out * sin(b)))
        colours.append(tints[i // 2 % 8] if i % 2 else times(tints[1], 0.25))
    rows.append((0.02, r))
    body = Shape().lathe(rows, sides)
    tilt, turned = m.draw.uniform(35, 65), 120 * m.variant
    body.turned("x", tilt).turned("y", turned)
    colours = {tuple(v.co): colours[min(i // sides, len(colours) - 1)] for i, v in enumerate(body.bm.verts)}
    m.part("body", body, lambda s: times(colours[tuple(s.at)], 1.8), smooth=75)
    b = pi * (8 / (2 * turns) - 0.5)
    deep = 0.975 * r
    line = [[(x, deep * sin(at), z) for _, x, z in ring(sides, deep * cos(at))] for at in (b - 0.03, b + 0.03)]
    light = Shape().loft(line, caps=False)
    light.open = True
    m.part("overlay", light.turned("x", tilt).turned("y", turned), glow, "glow", 75)
    turn, low = m.draw.uniform(0, 360), m.floor + 0.1
    path = [(far * r, low, aside) for far, aside in ((0.5, 0), (0.8, 0), (0.98, 0.2), (1.06, 0.6), (1.0, 1.1))]
    end = Shape().tube(path, 0.1, sides=5).tube([path[-1], (0.98 * r, low, 1.3)], 0.14, sides=6).turned("y", turn)
    m.part("detail", end, black, smooth=75, at=(0, m.floor, 0))


common.add(stone=times(GRAPHITE, 2.2), crate=times(STEEL, 0.7), trim=rgb("14806a"))
Kit("server_room", LIGHT, "art/kits/server_room.py").write()
