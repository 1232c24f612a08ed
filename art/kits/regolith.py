"""The Regolith: craters and domes; grey dust, dark rock, white hulls with an orange line and blue windows."""

from math import cos, hypot, pi, sin, tau

import bmesh
from mathutils import Vector

from building import band, disc, on_sides
from kit import Kit, model
from kits import common
from paint import cast, mix, rgb
from shape import Shape, rounded

DUST, ROCK, HULL, LIGHT = rgb("9a9a98"), rgb("5c5f68"), rgb("dfe2e6"), rgb("bfe0ff")

rock = cast(ROCK, edge=1.35, cloud=0.5)
panel = cast(HULL, edge=1.15, cloud=0.1, foot=0.7, top=1.1)
dark = cast(rgb("4a4f57"), edge=1.6, cloud=0.2)
rubber = cast(rgb("2c2f34"), edge=1.6, cloud=0.2, foot=0.8)
orange = cast(rgb("e8701c"), edge=1.2, cloud=0.1, foot=0.8, top=1.1)
gold = cast(rgb("c8903a"), edge=1.4, cloud=0.4, scale=4)
glass = cast(rgb("5fb4e8"), edge=1.3, cloud=0.35, scale=0.8, foot=1)
glow = lambda spot: LIGHT


def dusty(under):
    """Dust lies on everything that faces up."""
    over = cast(DUST, edge=1.1, cloud=0.3, foot=0.8)
    return lambda spot: mix(
        under(spot), over(spot), max(0, spot.normal[1] * 1.5 - 0.55) + 0.25 * max(0, 0.5 - spot.height)
    )


def struck(stone, count, draw):
    """A stone that was hit here and there: a shallow bowl in some of its broad faces."""
    bm = stone.outwards().bm
    broad = sorted((f for f in bm.faces if f.normal.y > -0.2), key=lambda f: -f.calc_area())[: 2 * count]
    for face in draw.sample(broad, count):
        over, middle = face.normal.copy(), face.calc_center_median()
        middle += (draw.choice(face.verts[:]).co - middle) * draw.uniform(0, 0.4)
        side = (face.verts[0].co - middle).normalized()
        ahead = over.cross(side)
        to_edge = min((middle - v.co).cross(w.co - v.co).length / (w.co - v.co).length for v, w in pairs(face.verts[:]))
        turns = [tau * i / 11 for i in range(11)]
        rim = [(side * cos(a) + ahead * sin(a)) * (to_edge * draw.uniform(0.7, 0.9)) for a in turns]
        rings = [
            [bm.verts.new(middle + way * out - over * (to_edge * deep)) for way in rim]
            for out, deep in ((1, 0), (0.7, 0.12), (0.3, 0.17))
        ]
        for outer, inner in zip(rings, rings[1:]):
            for (a, b), (c, d) in zip(pairs(outer), pairs(inner)):
                bm.faces.new((a, b, d, c))
        bm.faces.new(rings[-1])
        edges = face.edges[:] + [bm.edges.get(pair) for pair in pairs(rings[0])]
        bm.faces.remove(face)
        bmesh.ops.triangle_fill(bm, edges=edges, normal=over, use_beauty=True)
    return stone


def pairs(ring):
    return list(zip(ring, ring[1:] + ring[:1]))


def struck_boulder(m, cuts, craters=5):
    body = common.on_foot(Shape().stone((0, 0, 0), m.radius, m.draw, cuts=cuts, depth=0.975, uneven=0.035), m.radius)
    m.part("body", struck(body.bevel(0.03), craters, m.draw), dusty(rock), smooth=20)
    m.part("overlay", common.foot_stones(m.radius, m.draw, 5), dusty(rock), smooth=15)


@model("CraterRim.ball")
def crater(m):
    struck_boulder(m, 18)


def surveyed(m):
    """Somebody measured this block: a mark in paint on both its broad sides."""
    y, z = m.height, m.size[2] / 2
    size = 0.2 * min(m.size[0], y)
    marks = Shape()
    for outline in (
        [(-1, 0.3), (0, 1.3), (1, 0.3), (1, -0.1), (0, 0.9), (-1, -0.1)],
        [(-1, -0.35), (1, -0.35), (1, -0.6), (-1, -0.6)],
        [(-1, -0.8), (0.2, -0.8), (0.2, -1.05), (-1, -1.05)],
    ):
        placed = [(size * px, 0.6 * y + size * py) for px, py in outline]
        marks.add(on_sides(lambda s, at, _: s.plate(placed, *at(-0.05, 0.008)), z))
    m.part("overlay", marks, orange, smooth=15)


@model("CraterRim.box")
def crater_wall(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body = broken_block(m, 0.09)
    m.part("body", body, dusty(rock), smooth=20)
    chips = Shape()
    for i in range(7):
        a = tau * i / 7
        chips.stone((1.12 * x * cos(a), 0.06, 1.15 * z * sin(a)), m.draw.uniform(0.12, 0.24), m.draw, cuts=8)
    m.part("base", chips.grounded(-0.05), dusty(rock), smooth=15)
    surveyed(m)


def broken_block(m, deep, cuts=15):
    """A box whose edges and corners broke off along planes."""
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body = Shape().box((-x, 0, -z), (x, y, z))
    for i in range(cuts):
        sx, sz = (1, -1, 1, -1)[i % 4], (1, 1, -1, -1)[i % 4]
        way = Vector(
            (sx * m.draw.uniform(0.1, 1), m.draw.choice((0, 0.15, 0.5, 0.9, 1.2)), sz * m.draw.uniform(0.1, 1))
        ).normalized()
        corner = Vector((sx * x, y if way.y > 0 else 0, sz * z))
        far = way.dot(corner) * (1 - deep * m.draw.uniform(0.8, 1.5))
        cut = bmesh.ops.bisect_plane(
            body.bm,
            geom=body.bm.verts[:] + body.bm.edges[:] + body.bm.faces[:],
            plane_co=way * far,
            plane_no=way,
            clear_outer=True,
        )["geom_cut"]
        bmesh.ops.holes_fill(body.bm, edges=[e for e in cut if isinstance(e, bmesh.types.BMEdge)])
    bmesh.ops.remove_doubles(body.bm, verts=body.bm.verts, dist=0.02)
    return body.bevel(0.03)


@model("MoonRock.ball")
def moon_rock(m):
    struck_boulder(m, 22 + 2 * m.variant, craters=(2, 5, 3)[m.variant])


@model("MoonRock.box")
def moon_block(m):
    m.part("body", broken_block(m, 0.1), dusty(rock), smooth=20)
    surveyed(m)


@model("Dome.ball")
def dome(m):
    """Half of it stands in the ground."""
    r = m.radius
    body = Shape().lathe(
        [(max(0.03, r * 1.005 * cos(b)), r * 1.005 * sin(b)) for b in [pi * (k / 12 - 0.5) for k in range(13)]], 24
    )
    m.part("body", body, panel, smooth=60)
    ribs = Shape()
    for i in range(8):
        a = tau * i / 8
        ribs.tube(
            [
                (1.004 * r * cos(a) * cos(b), 1.004 * r * sin(b), 1.004 * r * sin(a) * cos(b))
                for b in (-0.1, 0.13, 0.36, 0.59, 0.82, 1.05, 1.28, 1.48)
            ],
            0.05,
            sides=4,
        )
    m.part("overlay", ribs, dark, smooth=50)
    m.part("overlay", band(r * 0.995, 0.1, 0.3, 0.04, 24), orange, smooth=50)
    m.part(
        "overlay", Shape().lathe([(0.25 * r, 0.955 * r), (0.22 * r, 1.02 * r), (0.02, 1.03 * r)], 12), gold, "metal", 30
    )
    windows, frames = Shape(), Shape()
    for i in range(8):
        if (i + m.variant) % 3 == 0:
            continue
        a = tau * (i + 0.5) / 8

        def plate(shape, more, out):
            corners = ((-0.2 - more, 0.36 - more), (0.2 + more, 0.36 - more))
            corners += ((0.16 + more, 0.58 + more), (-0.16 - more, 0.58 + more))
            shape.loft(
                [
                    [(q * cos(a + d) * cos(b), q * sin(b), q * sin(a + d) * cos(b)) for d, b in corners]
                    for q in (0.96 * r, out * r)
                ]
            )

        plate(windows, 0, 1.04)
        plate(frames, 0.035, 1.034)
    m.part("overlay", frames, dark, smooth=20)
    m.part("overlay", windows, glow, "glow", 20)


@model("Antenna.post")
def antenna(m):
    r, y = m.radius, m.height
    m.part(
        "body", Shape().lathe([(r * 1.0, 0), (r * 0.99, y * 0.6), (r * 0.97, y)], 12).bevel(0.025), panel, "metal", 20
    )
    rings = Shape()
    for k in range(3):
        rings.add(band(r * 0.97, y * (0.2 + 0.26 * k), y * (0.28 + 0.26 * k), 0.025, 12))
    m.part("overlay", rings, orange, smooth=30)
    m.part("overlay", band(r * 0.97, y * 0.93, y * 0.945, 0.03, 12, soft=0.004), glow, "glow", 30)
    m.part("base", Shape().lathe([(1.7 * r, 0), (1.7 * r, 0.12), (1.15 * r, 0.4)], 12).bevel(0.025), dark, smooth=20)
    head = Shape().lathe([(0.8 * r, -0.02), (0.8 * r, 0.2 * r), (0.5 * r, 0.4 * r)], 12)
    for side in (-1, 1):  # a fork that the dish turns in
        low, high = sorted((side * 0.3 * r, side * 0.46 * r))
        head.plate([(-0.3 * r, 0.3 * r), (0.3 * r, 0.3 * r), (0.16 * r, 1.2 * r), (-0.16 * r, 1.2 * r)], low, high)
    m.part("crown", head.moved(y=y), panel, smooth=30)
    lean, axle = (48, -44, 54)[m.variant], y + 1.05 * r
    dish = Shape().lathe(
        [
            (0.25 * r, 0.1 * r),
            (1.5 * r, 0.45 * r),
            (2.3 * r, 1.1 * r),
            (2.26 * r, 1.15 * r),
            (1.7 * r, 0.67 * r),
            (0.02, 0.25 * r),
        ],
        18,
    )
    dish.turned("z", lean).moved(y=axle)
    ahead = (-sin(tau * lean / 360), cos(tau * lean / 360))

    def bowl(spot):  # dark behind: white, it looks like a mushroom from below
        return (panel if spot.normal[0] * ahead[0] + spot.normal[1] * ahead[1] > 0 else dark)(spot)

    m.part("crown", dish, bowl, "metal", 25)
    hub = Shape().lathe([(0.24 * r, -0.35 * r), (0.28 * r, 0), (0.75 * r, 0.2 * r)], 8)
    hub.tube([(0, 0, -0.5 * r), (0, 0, 0.5 * r)], 0.12 * r, sides=6)
    m.part("crown", hub.turned("z", lean).moved(y=axle), panel, smooth=40)
    feed = Shape().ball((0, 1.45 * r, 0), 0.2 * r, detail=0)
    for i in range(3):
        a = tau * i / 3
        feed.tube([(1.5 * r * cos(a), 0.5 * r, 1.5 * r * sin(a)), (0, 1.45 * r, 0)], 0.035, sides=3)
    m.part("crown", feed.turned("z", lean).moved(y=axle), gold, "metal", 60)


@model("Antenna.deco")
def small_antenna(m):
    feet = Shape()
    for i in range(3):
        a = tau * i / 3
        feet.tube([(0.05 * cos(a), 0.3, 0.05 * sin(a)), (0.3 * cos(a), 0.01, 0.3 * sin(a))], 0.02, sides=4)
    feet.tube([(0, 0.26, 0), (0, 0.62, 0)], 0.025, sides=5)
    m.part("body", feet.grounded(), dark, "metal", 50)
    dish = (
        Shape()
        .lathe([(0.02, 0), (0.18, 0.04), (0.28, 0.13), (0.27, 0.15), (0.02, 0.03)], 12)
        .turned("z", 40 - 70 * m.variant)
        .moved(0, 0.62, 0)
    )
    m.part("body", dish, panel, "metal", 45)
    m.part("body", Shape().dot((0.12 - 0.2 * m.variant, 0.83, 0), 0.03), glow, "glow")


@model("Module.box")
def module(m):
    """A room that was landed here: rounded, bolted, with a hatch."""
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    section = [(pz * 2 * z, 0.5 * y + py * y) for pz, py in rounded(1, 1, 0.17, 2)]
    rings = [
        [(px, 0.5 * y + (py - 0.5 * y) * k, pz * k) for pz, py in section]
        for px, k in ((-x, 0.93), (-x * 0.95, 1), (x * 0.95, 1), (x, 0.93))
    ]
    m.part("body", Shape().loft(rings), panel, smooth=45)
    frames = Shape()
    for px in (-0.86 * x, 0.86 * x):
        outer = [
            [(px + d, 0.5 * y + (py - 0.5 * y) * k, pz * k) for pz, py in section]
            for d, k in ((-0.05, 0.98), (-0.05, 1.015), (0.05, 1.015), (0.05, 0.98))
        ]
        frames.loft(outer + outer[:1], caps=False)
    m.part("overlay", Shape().prism(rounded(2.02 * x, 2.02 * z, 0.07), 0.22 * y, 0.29 * y), orange, smooth=20)
    panes, lights = Shape(), Shape()
    for long, deep, turned in ((x, z, 0), (z, x, 90)):  # a window in each of the four sides

        def plate(shape, wide, low, high, corner, out):
            outline = [(px, (low + high) / 2 + py) for px, py in rounded(wide, high - low, corner)]
            shape.add(on_sides(lambda s, at, _: s.plate(outline, *at(-0.06, out)), deep).turned("y", turned))

        plate(frames, 1.2 * long + 0.14, 0.6 * y - 0.07, 0.78 * y + 0.07, 0.08, 0.02)
        plate(panes, 1.2 * long, 0.6 * y, 0.78 * y, 0.06, 0.028)
        plate(lights, 1.1 * long, 0.745 * y, 0.765 * y, 0.005, 0.034)
    m.part("overlay", frames, dark, smooth=40)
    m.part("overlay", panes, glass, "metal", 30)
    m.part("overlay", lights, glow, "glow", 30)
    top = Shape().prism(rounded(0.9 * x, 0.8 * z, 0.08, 1), -0.02, 0.12).moved(0.2 * x, 0, 0)
    top.tube([(-0.5 * x, 0, 0.3 * z), (-0.5 * x, 0.75, 0.3 * z)], 0.03, sides=5)
    m.part("crown", top.moved(y=y), dark, smooth=30)


@model("Rover.box")
def rover(m):
    """A cabin on six wheels; it has stood here for a long time."""
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    wheel, wide = 0.4, 0.34
    floor = 2 * wheel + 0.03
    chassis = [(z - wide, 0.3), (z - wide, floor + 0.02), (wide - z, floor + 0.02), (wide - z, 0.3)]
    chassis += [(-0.45, 0.1), (0.45, 0.1)]
    m.part("body", Shape().loft([[(px, h, pz) for pz, h in chassis] for px in (-0.98 * x, 0.98 * x)]), dark, smooth=20)
    wheels, turns = Shape(), [tau * i / 12 for i in range(12)]
    rings = ((0.96 * wheel, z - wide), (wheel, z - 0.08), (0.58 * wheel, z), (0.48 * wheel, z - 0.06))
    for px in (-0.7 * x, 0, 0.7 * x):
        for sign in (-1, 1):
            wheels.loft([[(px + k * cos(a), wheel + k * sin(a), sign * far) for a in turns] for k, far in rings])

    def tyre(spot):
        hub = min(hypot(spot.at[0] - px, spot.at[1] - wheel) for px in (-0.7 * x, 0, 0.7 * x)) < 0.5 * wheel
        return (panel if hub and abs(spot.normal[2]) > 0.9 else rubber)(spot)

    m.part("body", wheels, tyre, smooth=30)

    def cabin(heights, paint):
        """Between heights, each with how far it reaches; its nose leans back."""
        lean = lambda px, h: px - (px > 0) * 0.5 * max(0, h - 0.72 * y)
        rows = [[(lean(px * k, h), h, pz * k) for px, pz in rounded(2 * x, 2 * z, 0.12)] for h, k in heights]
        m.part("body", Shape().loft(rows), paint, smooth=30)

    cabin(((floor, 0.96), (floor + 0.05, 0.995), (0.66 * y, 0.995)), panel)
    cabin(((0.66 * y, 0.995), (0.72 * y, 0.995)), orange)
    cabin(((0.72 * y, 0.995), (0.95 * y, 0.985), (y, 0.93)), panel)
    m.part(
        "crown",
        Shape().box((-x * 0.85, y - 0.03, -z * 0.8), (x * 0.2, y + 0.06, z * 0.8)).bevel(0.015),
        cast(rgb("1d3f7a"), edge=1.8, cloud=0.4),
        "metal",
        15,
    )
    mast = (
        Shape()
        .tube([(x * 0.55, y - 0.1, z * 0.4), (x * 0.55, y + 0.6, z * 0.4)], 0.04, sides=6)
        .box((x * 0.55 - 0.09, y + 0.56, z * 0.4 - 0.16), (x * 0.55 + 0.12, y + 0.76, z * 0.4 + 0.16))
    )
    m.part("detail", mast, panel, "metal", 30, at=(x * 0.55, y, z * 0.4))
    eyes = (
        Shape()
        .box((x * 0.55 + 0.11, y + 0.63, z * 0.4 - 0.11), (x * 0.55 + 0.135, y + 0.7, z * 0.4 - 0.04))
        .box((x * 0.55 + 0.11, y + 0.63, z * 0.4 + 0.04), (x * 0.55 + 0.135, y + 0.7, z * 0.4 + 0.11))
    )
    m.part("detail", eyes, glow, "glow", 20, at=(x * 0.55, y, z * 0.4))
    if m.variant:
        arm = Shape().tube(
            [(x * 0.95, 0.6, -z * 0.5), (x * 1.12, 0.85, -z * 0.5), (x * 1.25, 0.3, -z * 0.5)], 0.045, sides=6
        )
        m.part("detail", arm, gold, "metal", 50, at=(x * 0.95, 0.6, -z * 0.5))


@model("Dust.deco")
def dust(m):
    heap = Shape().lathe(
        [(0.5, -0.02), (0.34, 0.05), (0.16, 0.09 + 0.02 * m.variant), (0.02, 0.1 + 0.02 * m.variant)],
        12,
        radius=lambda a, h: 1 - 0.12 * sin(3 * a + m.variant),
    )
    for i in range(3):
        a = 2.1 * i + m.variant
        heap.stone((0.26 * cos(a), 0.06, 0.26 * sin(a)), m.draw.uniform(0.04, 0.08), m.draw, cuts=5)
    m.part("body", heap, cast(DUST, edge=1.1, cloud=0.5, scale=4, foot=0.8), smooth=40)


common.add(stone=ROCK, crate=rgb("c89450"), trim=HULL, dust=DUST)
Kit("regolith", LIGHT, "art/kits/regolith.py").write()
