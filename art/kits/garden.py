"""The Blooming Garden: buds and spirals; everything grew, nothing was built."""

from math import atan2, cos, pi, sin, tau

import bmesh
from mathutils import Matrix, Vector
from mathutils.bvhtree import BVHTree

from building import on_sides
from growth import blossoms, tiles
from kit import Kit, model
from kits import common
from paint import cast, flat, mix, rgb, times
from shape import Shape, grain, on_faces, ring, rounded

STALK, PETAL, LIGHT, BARK = rgb("4a7a3c"), rgb("c2267c"), rgb("ff4fb8"), rgb("6a5638")

stalk = cast(STALK, edge=1.4, cloud=0.5, foot=0.45)


def shone_through(paint):
    """Brighter from below, where the light shines through."""
    return lambda spot: times(paint(spot), 1 + 2.5 * max(0, -spot.normal[1]))


def leafy(colour, **rules):
    return shone_through(cast(colour, **rules))


leaf = leafy(rgb("4a8f22"), edge=1.3, cloud=0.5)


def leaves(count, start):
    """The paint of a wreath: dark between its leaves, bright along their ribs and towards their tips."""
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


class Wall:
    """Where the outside of a body is, seen from `turn` degrees round it."""

    def __init__(self, body, turn=0):
        body.outwards().bm.normal_update()
        self.tree, self.turn = BVHTree.FromBMesh(body.bm), Matrix.Rotation(turn * pi / 180, 3, "Y")

    def at(self, x, y, out=0.0):
        point, normal = self.tree.ray_cast(self.turn @ Vector((x, y, 9)), self.turn @ Vector((0, 0, -1)))[:2]
        return point + normal * out

    def depth(self, x, y):
        return (self.turn.transposed() @ self.at(x, y)).z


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
    for k in range(28):  # in pieces so short that none cuts into the stalk
        a, h = 0.3 * k + m.variant, 0.15 + (y - 0.9) * k / 27
        vine.append((1.03 * r * cos(a), h, 1.03 * r * sin(a)))
    thick = [0.075 * min(1, 0.25 + 0.2 * k, 0.1 + 0.1 * (27 - k)) for k in range(28)]
    m.part("overlay", Shape().tube(vine, thick, sides=3), cast(rgb("6a9a2c"), edge=1.3), smooth=70)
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
    profile = [(0.93, 0), (1.0, 0.12), (1.025, 0.3), (1.02, 0.5), (0.96, 0.7), (0.93, 0.86), (0.99, 1.0)]
    body = Shape().lathe([(r * w, y * h) for w, h in profile], 30, radius=ribs)
    m.part("body", body, (stalk, petal, cast(rgb("7a9a4a"), edge=1.3, cloud=0.4))[m.variant], smooth=60)
    m.part("overlay", drips(m, body, 7), nectar(y), "metal", 75)
    lip = [(0.92, -0.04), (1.17, 0.03), (1.12, 0.14), (0.94, 0.08)]
    rings = [[(r * w * px, y + h, r * w * pz) for _, px, pz in ring(20)] for w, h in lip]
    m.part("crown", Shape().loft(rings + rings[:1], caps=False), pale, smooth=60)
    pool = Shape().lathe([(0.97 * r, y + 0.07), (0.1 * r, y + 0.09)], 12)
    m.part("crown", pool, nectar(y), "metal", 60)


def nectar(top):
    """Thin and dark where it runs, bright in its drops."""
    return lambda s: mix(rgb("d81f86"), rgb("ff9ad2"), 0.2 + 0.9 * (top - s.height) / top)


def drips(m, pot, count):
    """What ran over joins under the lip; each tongue clings to the pot and ends in a drop."""
    shape, y, wall = Shape(), m.height, BVHTree.FromBMesh(pot.bm)
    shape.open = True
    pitch = tau / count
    # How far down, how wide and how thick it is.
    tongue = ((0, 0.5, 0.08), (0.1, 0.3, 0.055), (0.3, 0.14, 0.03), (0.66, 0.1, 0.03), (0.82, 0.14, 0.06))
    tongue += ((0.92, 0.145, 0.07), (0.98, 0.085, 0.055), (1, 0.02, 0.0))
    for i in range(count):
        middle, long = pitch * i + m.variant, y * (0.2 + 0.42 * ((0.618 * (i + 3 * m.variant)) % 1))
        rows = []
        for down, wide, thick in tongue:
            row = []
            for side, out in ((1, -0.01), (0.5, thick), (-0.5, thick), (-1, -0.01)):
                a = middle + side * wide * pitch
                away = Vector((cos(a), 0, sin(a)))
                row.append(wall.ray_cast(away * 9 + Vector((0, 0.985 * y - down * long, 0)), -away)[0] + away * out)
            rows.append(row)
        rows[0] = [point + Vector((0, 0.08, 0)) for point in rows[0]]  # its upper edge hides in the lip
        shape.loft(rows, caps=False, closed=False)
    return shape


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
    body = Shape().box((-x, 0, -z), (x, y, z))
    bmesh.ops.subdivide_edges(body.bm, edges=body.bm.edges, cuts=3, use_grid_fill=True)
    soft = 0.25

    def clipped(p):
        """Round along its edges, uneven everywhere."""
        core = Vector((min(max(p.x, soft - x), x - soft), min(p.y, y - soft), min(max(p.z, soft - z), z - soft)))
        way = p - core
        return core + way.normalized() * min(way.length, soft) * (1 - 0.25 * grain(p, 2.6, m.variant))

    m.part("body", body.push(clipped), lambda s: times(rgb("3f8020"), 0.9 + 0.9 * grain(s.at, 3.1, 6)), "foliage", 60)
    over_edge = lambda root, over: 0.75 * max(abs(root.x / x), abs(root.z / z)) ** 4 * max(0, over.y)
    leaves_, ways = tiles(m, body, 480, 0.42, where=lambda f: f.normal.y > -0.5, droop=over_edge)
    beyond = lambda p: max(abs(p[0]) - x, p[1] - y, abs(p[2]) - z)

    def lit(s):
        """Bright towards their tips."""
        return times(mix(rgb("2c6a14"), rgb("5fa02a"), 0.35 + 2.2 * beyond(s.at)), 0.55 + 0.7 * grain(s.at, 1.7, 4))

    m.part("overlay", leaves_, lit, "foliage", normals=lambda p: ways[tuple(p)])
    upright = lambda f: max(0, f.normal.y) + 0.4 * abs(f.normal.z)
    taken = blossoms(m, body, leaves_, 7, 0.18, upright, petal, flat(rgb("d9b04a")))
    spikes = Shape()
    free = lambda f: f.normal.y > -0.5 and all((f.calc_center_median() - at).length > 0.4 for at in taken)
    for at, normal in on_faces(body, m.draw, 12, free):
        tip = at + normal * 0.3 + Vector((m.draw.uniform(-0.06, 0.06), 0.05, 0))
        spikes.tube([at - normal * 0.05, tip], [0.036, 0.003], sides=3)
    m.part("overlay", spikes, cast(rgb("8a7a5a"), edge=1.2), smooth=40)


def door(wall, x, low, wide, high):
    """Planks in an arch, bent as the wall is."""
    top = lambda px: low + high * (0.6 + 0.4 * (1 - min(1, abs(px / wide)) ** 2) ** 0.5)
    planks, count = Shape(), 4
    planks.open = True
    for i in range(count):
        sides = [wide * (2 * (i + k) / count - 1) for k in (1, 0)]
        rows = [[(px, low + (top(px) - low) * t / 5) for px in sides] for t in range(6)]
        planks.loft([[wall.at(x + px, h, 0.045 + 0.01 * (i % 2)) for px, h in row] for row in rows], False, False)
    post = [(wide, low + 0.22 * high * k) for k in range(3)]
    arch = [(-px, h) for px, h in post] + [(wide * k, top(wide * k)) for k in (-1, -0.85, -0.5, 0, 0.5, 0.85, 1)]
    frame = Shape().tube([wall.at(x + px, h, 0.03) for px, h in arch + post[::-1]], 0.055, sides=4, up=(0, 0, 1))
    return planks, frame.ball(wall.at(x + 0.6 * wide, low + 0.5 * high, 0.07), 0.045, detail=0)


def window(wall, x, y, size):
    """A round pane in a ring that reaches into the wall, and the cross before it."""
    edge = ring(12)[::-1]
    front = max(wall.depth(x + 1.2 * size * px, y + 1.2 * size * py) for _, px, py in edge)
    frame, pane = Shape(), Shape()
    rims = ((1.25, -0.15), (1.25, 0.04), (1, 0.04), (0.97, 0.005))
    frame.loft([[(x + size * w * px, y + size * w * py, front + z) for _, px, py in edge] for w, z in rims], caps=False)
    for wide, high in ((size, 0.018), (0.018, size)):
        frame.box((x - wide, y - high, front), (x + wide, y + high, front + 0.025))
    pane.bm.faces.new([pane.bm.verts.new((x + size * px, y + size * py, front + 0.01)) for _, px, py in edge[::-1]])
    frame.open = pane.open = True
    return [shape.push(lambda p: wall.turn @ p) for shape in (frame, pane)]


wood = cast(BARK, edge=1.5, cloud=0.3)


def built_in(m, entrance, windows):
    planks, frame = entrance
    m.part("overlay", planks, lambda s: times(wood(s), 1.25), smooth=20)
    m.part("overlay", frame, wood, smooth=60)
    for rim, pane in windows:
        m.part("overlay", rim, wood, smooth=40)
        m.part("overlay", pane, glow, "glow", 20)


@model("PodHouse.post")
def pod(m):
    """Somebody lives here."""
    r, y = m.radius, m.height
    flat = lambda a: min(1, max(0, 5 * abs(a - pi / 2) - 1.5))  # where the door is
    ribs = lambda a, h: 1 - 0.04 * (0.5 + 0.5 * cos(9 * a) * flat(a))
    profile = [(r * 0.95, 0), (r * 1.02, y * 0.2), (r * 1.025, y * 0.5), (r * 0.99, y * 0.75), (r * 0.9, y)]
    body = Shape().lathe(profile, 36, radius=ribs)
    skins = (cast(rgb("8a9a5a"), edge=1.2, cloud=0.4), cast(rgb("a8875a"), edge=1.2, cloud=0.4), stalk)
    m.part("body", body, skins[m.variant], smooth=60)
    windows = [window(Wall(body, turn), 0, y * 0.56, 0.2) for turn in (100, 205, 270)]
    built_in(m, door(Wall(body), 0, 0.05, 0.42, 1.75), windows)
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
    """A gourd that somebody has hollowed out."""
    long, r = m.size[0], m.size[1] / 2
    ribs = lambda a, h: 1 - 0.06 * max(0, cos(8 * a))
    half = [(0.4, 0.5), (0.78, 0.46), (0.96, 0.36), (1.025, 0.13)]
    profile = [(w, -h) for w, h in half] + half[::-1]
    body = Shape().lathe([(r * w, long * h) for w, h in profile], 24, radius=ribs).turned("z", 90).moved(y=r)
    skins = (cast(rgb("a8875a"), edge=1.2, cloud=0.4), stalk, cast(rgb("8a9a5a"), edge=1.2, cloud=0.4))

    def skin(spot):
        """Dark between its ribs, and green towards its stalk."""
        x, y, z = spot.at
        groove = max(0, cos(8 * atan2(z, y - r)))
        return times(mix(skins[m.variant](spot), stalk(spot), -0.4 - 1.6 * x / long), 1 - 0.3 * groove)

    m.part("body", body, skin, smooth=60)
    windows = [window(Wall(body, turn), 0.22 * long, r * 1.15, 0.17) for turn in (0, 180)]
    built_in(m, door(Wall(body), -0.1 * long, 0.42 * r, 0.36, 1.15 * r), windows)
    steps, sunk = Shape(), -0.06  # the floor is round
    for high, deep in ((0.2, 1.05), (0.41, 0.85)):
        steps.box((-0.1 * long - 0.42, sunk, 0.45 * r), (-0.1 * long + 0.42, high * r, deep * r))
    m.part("overlay", steps, lambda s: times(wood(s), 1.25), smooth=20)
    end = -long / 2
    stem = [(end + 0.1, r, 0), (end - 0.12, r + 0.02, 0), (end - 0.3, r + 0.16, 0.05)]
    ends = Shape().tube(stem, [0.13, 0.08, 0.1]).ball((-end, r, 0), (0.05, 0.16, 0.16), detail=0)
    m.part("overlay", ends, wood, smooth=60)
    m.part(
        "overlay",
        petals(6, 0.75 * r, 0.36 * r, 0.05, 0.13, 0, 0.05, 0.03).turned("z", 90).moved(end, r, 0),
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
            (y * 0.3, 1, 1),
            (y * 0.5, 0.92, 0.92),  # its neck
            (y * 0.6, 0.98, 0.97),
            (y * 0.8, 0.98, 0.97),
            (y * 0.94, 0.9, 0.88),
            (y, 0.78, 0.72),
        )
    ]
    m.part("body", Shape().loft(rows), stone, smooth=60)

    def round_back(h, wide, out, from_middle, to_side):
        """A path from its back round a corner to its side."""
        px, pz = x * wide + out, z * wide + out
        corner = rounded(2 * px, 2 * pz, 0.2 * z, 3)[12:]
        return [(a, h, b) for a, b in ((from_middle * x, -pz), *corner, (px, to_side * z))]

    coat = Shape()
    for high, wide in ((0.4, 0.96), (0.66, 0.98), (0.78, 0.98)):
        stripe = round_back(y * high, wide, -0.003, 0.3, -0.1)
        for sx in (-1, 1):
            path = [(sx * px, h, pz) for px, h, pz in stripe]
            coat.tube(path, [0.002, 0.011, 0.012, 0.012, 0.011, 0.002], sides=4, flat=3)
    m.part("overlay", coat, lambda s: times(stone(s), 0.45), smooth=80)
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
        # Haunches and hind paws.
        face.ball((sx * (x - 0.03), 0.21 * y, -0.36 * z), (0.09, 0.2 * y, 0.5 * z), detail=1)
        face.ball((sx * (x - 0.01), 0.07, 0.16 * z), (0.08, 0.08, 0.3 * z), detail=1)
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
    corner = rounded(2 * x + 0.14, 2 * z + 0.14, 0.4 * z, 3)[:4]
    tail = [(-0.1 * x, 0.36 * y, -0.7 * z), *round_back(0.1, 1, 0.07, 0.3, 0), *((px, 0.1, pz) for px, pz in corner)]
    thick = [0.09, *[0.1] * 7, 0.09, 0.085, 0.05]
    m.part("detail", Shape().tube(tail, thick, sides=7), stone, smooth=70, at=(x, 0.1, 0))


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
