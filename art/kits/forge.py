"""The Forge: six-sided and riveted; basalt, iron, slag that still glows."""

from math import cos, pi, sin, tau

import bmesh
from mathutils import Vector

from building import band, bars, coals, cut, disc, lids, lumps, on_sides
from kit import Kit, model
from kits import common
from paint import cast, mix, rgb, times
from shape import Shape, grain, on_faces, ring, rounded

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


def crack(at, normal, along, reach, wide, seed, forks=False):
    """A line that wanders over a skin and thins out to nothing: says for a place how far it is from the line's middle,
    and how wide the line is there. A fork has one end only."""
    along = (along - normal * along.dot(normal)).normalized()
    across = normal.cross(along)
    bend = lambda p: 0.5 * grain(p, 1.9, seed) + 0.16 * grain(p, 6, seed)

    def line(p):
        way = p - at
        thin = 1 - (way.length / reach) ** 2
        if forks:
            thin = min(thin, 0.5 + 6 * way.dot(along) / reach)
        return way.dot(across) + bend(p) - bend(at), wide * (0.35 + 1.3 * grain(p, 2.6, seed + 1)) * thin

    return line


def seams(m, skin, lines, rock):
    """Cracks in a skin, with heat in their depth: bright in the middle, dark red where they meet the rock."""
    heat, shapes = {}, (Shape(), Shape())
    faces = [[(v.co.copy(), v.normal.copy()) for v in f.verts] for f in skin.bm.faces]
    for shape in shapes:
        shape.open = True
    for number, line in enumerate(lines):
        known = {}
        for face in faces:
            corners = [(p, n, *line(p)) for p, n in face]
            for low, high in ((-3, -0.6), (-1, 0), (0, 1), (0.6, 3)):  # the rock's glow reaches under the heat
                piece = cut(cut(corners, lambda c: c[2] - low * c[3]), lambda c: high * c[3] - c[2])
                bright = 0 in (low, high)
                row = []
                for p, n, off, wide in piece:
                    spot = p + n * (0.004 + 0.0012 * number + 0.005 * bright)
                    key = (bright, *(round(c, 3) for c in spot))
                    if key not in known:
                        known[key] = shapes[bright].bm.verts.new(spot)
                        heat[tuple(known[key].co)] = min(abs(off) / max(wide, 1e-4), 3)
                    if known[key] not in row:
                        row.append(known[key])
                if len(row) > 2 and not shapes[bright].bm.faces.get(row):
                    shapes[bright].bm.faces.new(row)
    far = lambda spot: heat[tuple(spot.at)]
    m.part("overlay", shapes[0], lambda s: mix(rgb("c02a08"), rock(s), (far(s) - 1) / 2), smooth=28)
    m.part("overlay", shapes[1], lambda s: mix(rgb("ffd070"), rgb("c02a08"), far(s)), "glow", 50)


def climbing(m, feet, rock):
    """Cracks that climb from the ground between stones; a foot is (place, which way it looks, height)."""
    skin, lines = Shape(), []
    for number, (foot, normal, high) in enumerate(feet):
        foot, normal = Vector(foot), Vector(normal)
        side = Vector((0, 1, 0)).cross(normal)
        rows = [
            [skin.bm.verts.new(foot + side * aside + Vector((0, high * k, 0))) for aside in (-0.18, 0.18)]
            for k in (0, 0.2, 0.45, 0.7, 1)
        ]
        for (a, b), (d, c) in zip(rows, rows[1:]):
            skin.bm.faces.new((a, b, c, d))

        def line(p, foot=foot, normal=normal, side=side, high=high, seed=number + m.variant):
            way = p - foot
            thin = 1 - (way.y / high) ** 2 - 10 * abs(way.dot(normal))
            bend = 0.2 * (grain((0, p.y, seed), 2.3) - 0.5) + 0.1 * (grain((0, p.y, seed), 7) - 0.5)
            return way.dot(side) + bend, 0.03 * thin * (0.3 + 1.4 * grain((3, p.y, seed), 4))

        lines.append(line)
    skin.bm.normal_update()
    seams(m, skin, lines, rock)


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
    feet = []
    for i in (m.variant, m.variant + 3):
        a = tau * (i + 0.5) / 6
        way = Vector((cos(a), 0, sin(a)))
        feet.append((0.935 * r * way, way, y * m.draw.uniform(0.3, 0.7)))
    climbing(m, feet, basalt)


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
    feet = [
        ((x * (0.4 * i - 1), 0, side * z), (0, 0, side), y * m.draw.uniform(0.25, 0.6))
        for i, side in ((1 + m.variant, 1), (4 - m.variant, -1))
    ]
    climbing(m, feet, basalt)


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
    inside, fire = Shape(), Shape()
    inside.open = fire.open = True
    vault = [(0.44 * cos(a), 1.05 + 0.45 * sin(a)) for a in [pi * i / 8 for i in range(9)]]
    flames = [(0.43, 0.72), (0.31, 0.98), (0.22, 0.74), (0.06, 1.16), (-0.05, 0.8), (-0.2, 1.04), (-0.29, 0.76)]
    for shape, top, out in ((inside, vault, 0.055), (fire, flames + [(-0.4, 0.9)], 0.065)):
        for side in (1, -1):
            outline = [(px, py, side * (z * 0.98 + out)) for px, py in [(-0.44, 0.5), (0.44, 0.5)] + top]
            shape.bm.faces.new([shape.bm.verts.new(p) for p in outline[::side]])
    m.part("overlay", inside, lambda s: mix(rgb("ff6a14"), rgb("4a1006"), (s.height - 0.5) / 0.9), smooth=20)
    m.part("overlay", fire, glow, "glow", 20)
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


def slag_seams(m, body, low, high):
    """A crack on each side, two of them forked."""
    skin, lines = Shape().add(body), []
    broad = [e for e in skin.bm.edges if e.calc_length() > 0.6]
    bmesh.ops.subdivide_edges(skin.bm, edges=broad, cuts=1)  # no crack runs straight for long
    bmesh.ops.triangulate(skin.bm, faces=skin.bm.faces[:])
    for i, side in enumerate(((0, 0, 1), (1, 0, 0), (0, 0, -1), (-1, 0, 0))):
        here = lambda f: f.normal.dot(Vector(side)) > 0.7 and low < f.calc_center_median().y < high
        at, normal = on_faces(skin, m.draw, 1, here)[0]
        along = Vector((m.draw.uniform(-1, 1), m.draw.choice((-1, 1)), m.draw.uniform(-1, 1)))
        seed = 10 * m.variant + i
        lines.append(crack(at, normal, along, m.draw.uniform(0.5, 0.78), 0.034, seed))
        if i % 2 == m.variant % 2:
            aside = along.normalized() + 1.2 * m.draw.choice((-1, 1)) * normal.cross(along).normalized()
            lines.append(crack(at, normal, aside, 0.5, 0.024, seed + 5, forks=True))
    seams(m, skin, lines, hot)


@model("SlagHeap.ball")
def slag_ball(m):
    r = m.radius
    body = Shape().ball((0, 0, 0), r, detail=2)
    for v in body.bm.verts:
        v.co *= 1.028 - 0.11 * grain(v.co, 2.0 / r, m.variant)
    slag_seams(m, body, 0, 0.7 * r)
    m.part("body", body, hot, smooth=25)


@model("SlagHeap.box")
def slag_block(m):
    """Ladles were emptied here, one over the other."""
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body = lumps(m, 330)
    slag_seams(m, body, 0.2 * y, 0.8 * y)
    m.part("body", body, hot, smooth=28)
    foot = Shape()
    for i in range(7):
        a = tau * i / 7
        far = min(1 / max(abs(cos(a)), 0.01), 1 / max(abs(sin(a)), 0.01))
        foot.stone((1.02 * x * cos(a) * far, 0.05, 1.03 * z * sin(a) * far), m.draw.uniform(0.14, 0.27), m.draw, cuts=8)
    m.part("base", foot.grounded(-0.05), slag, smooth=15)


def embers(m, wide):
    """What glows below a heap and between its stones."""
    return Shape().stone((0, 0, 0), (wide, 0.045, wide), m.draw, cuts=6).grounded()


@model("SlagHeap.deco")
def small_slag(m):
    heap = Shape()
    for i in range(4):
        a, d = 2.4 * i + m.variant, 0.0 if i == 0 else 0.27
        heap.stone((d * cos(a), 0.07, d * sin(a)), 0.24 if i == 0 else m.draw.uniform(0.1, 0.17), m.draw, cuts=7)
    heap.grounded()
    m.part("body", heap, lambda s: mix(rgb("e03a0c"), slag(s), s.height / 0.1 + s.normal[1]), smooth=15)
    m.part("body", embers(m, 0.3), glow, "glow", 60)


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


def burning(spot):
    """Coal over embers: black above, and red from below."""
    return mix(rgb("ff4a10"), black(spot), spot.height / 0.07 + 0.6 * spot.normal[1])


@model("Ember.deco")
def ember(m):
    coals = Shape()
    for i in range(5):
        a, d = 2.4 * i + m.variant, (0.1, 0.15, 0.17, 0.2, 0.34)[i]
        size = m.draw.uniform(0.07, 0.11)
        coals.stone((d * cos(a), 0.45 * size, d * sin(a)), (size, 0.8 * size, size), m.draw, cuts=6)
    m.part("body", coals.grounded(), burning, smooth=15)
    m.part("body", embers(m, 0.2), glow, "glow", 60)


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
    bed = rounded(1.88 * x, 1.82 * z, 0.08)
    places = [
        (x * (-0.72 + 0.48 * i + 0.2 * (row - 1) + m.draw.uniform(-0.07, 0.07)), z * (0.6 * (row - 1)))
        for row in range(3)
        for i in range(4)
    ]
    load = coals(m.draw, bed, places, y + 0.01, 0.13)
    m.part("overlay", load, lambda s: mix(rgb("ff4a10"), black(s), (s.height - y) / 0.06), smooth=15)
    m.part("overlay", Shape().prism(bed, y - 0.02, y + 0.015), glow, "glow", 15)
    wheels = Shape()
    for px in (-0.58 * x, 0.58 * x):
        for sz in (-1, 1):
            wheels.add(
                disc((px, 0.22), 0.22, *sorted((sz * z * 0.9, sz * (z + 0.03))), sides=14).bevel(0.015, sharp=60)
            )
    m.part("base", wheels, black, "metal", 30)


common.add(stone=times(BASALT, 1.9), crate=times(IRON, 1.3), trim=rgb("8a4a24"))
Kit("forge", LIGHT, "art/kits/forge.py").write()
