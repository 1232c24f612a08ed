"""The Lagoon: branched and washed; coral, blue reef stone, planks bleached by the sun."""

from math import atan2, copysign, cos, pi, sin, tau

from mathutils import Vector

from building import lumps
from growth import blades, roots
from kit import Kit, model
from kits import common
from paint import cast, grown_over, mix, rgb, times
from shape import Shape, grain

CORAL, REEF, PLANK, LIGHT = rgb("d2766a"), rgb("6f8a8c"), rgb("8a7a66"), rgb("4dccff")
TINTS = (CORAL, rgb("c89a5a"), rgb("b0628a"))

reef = grown_over(
    cast(REEF, edge=1.35, cloud=0.5, foot=0.5), cast(rgb("5f7a5a"), foot=0.8, edge=1.1), amount=0.55, scale=0.9
)
planks = cast(PLANK, edge=1.4, cloud=0.5, scale=2)
rope = cast(rgb("b5a37c"), edge=1.2, cloud=0.3)
glow = lambda spot: LIGHT


def coral(colour):
    """Pale in patches, darker in the folds. Lamps hang above, so what looks up must not be pale as well."""

    def paint(spot):
        c = mix(times(colour, 0.62), mix(colour, (0.9, 0.8, 0.7), 0.3), 0.35 + 0.7 * (grain(spot.at, 2.2, 3) - 0.3))
        c = times(c, 1 - 0.35 * max(0, spot.normal[1]))
        return times(c, 0.6 + 0.4 * min(1, max(0, spot.height / 0.5)))

    return paint


def branches(draw, root, way, length, wide, depth, shape):
    """A twig that parts in two; its ends are round."""
    way = way.normalized()
    tip = root + way * length
    if not depth:
        return shape.tube([root, tip, tip + way * wide * 0.45], [wide, wide * 0.8, wide * 0.4], sides=5)
    shape.tube([root, tip], [wide, wide * 0.76], sides=5)
    for sign in (-1, 1):
        side = way.cross(Vector((draw.uniform(-1, 1), 0.3, draw.uniform(-1, 1)))).normalized()
        branches(
            draw,
            tip - way * wide * 0.6,
            way + side * sign * 0.62 + Vector((0, 0.15, 0)),
            length * 0.72 + wide * 0.2,
            wide * 0.74,
            depth - 1,
            shape,
        )
    return shape


def folded_in(paint, height):
    """Dark in the hollows of the upper side."""
    return lambda s: times(paint(s), 0.6 if 0.02 < height - s.height < 0.06 and s.normal[1] > 0.5 else 1)


def growth_rings(height):
    """The upper side of a coral, as shares of its width and heights: low walls round ever smaller hollows."""
    return [(1 - 0.2 * k, height - 0.045 * (k % 2)) for k in range(1, 4)]


@model("Coral.ball")
def brain_coral(m):
    """Folds that wander over a ball."""
    r = m.radius

    def folded(a, h):
        return 1 - 0.055 * (0.5 + 0.5 * cos(9 * a + 3.5 * sin(4.2 * h / r + m.variant)))

    body = Shape().lathe(
        [(max(0.02, r * 1.02 * cos(b)), r * 1.02 * sin(b)) for b in [pi * (k / 12 - 0.5) for k in range(13)]],
        36,
        radius=folded,
    )
    paint = coral(TINTS[m.variant])
    deep = lambda s: (1 - folded(atan2(s.at[2], s.at[0]), s.at[1])) / 0.055
    m.part("body", body, lambda s: times(paint(s), 1.15 - 0.75 * deep(s)), smooth=55)
    twigs = Shape()
    for i in range(3):
        a = 2.1 * i + m.variant
        way = Vector((cos(a), 1.1, sin(a)))
        branches(m.draw, way.normalized() * r * 0.9, way, 0.42, 0.11, 2, twigs)
    m.part("overlay", twigs, coral(TINTS[(m.variant + 1) % 3]), smooth=75)


@model("Coral.box")
def coral_block(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body = Shape()
    cuts = [0] + sorted((k + m.draw.uniform(-0.3, 0.3)) / 4 for k in range(1, 4)) + [1]
    for i, (low, high) in enumerate(zip(cuts, cuts[1:])):  # ruffled tables, each grown over the one below

        def ruffled(h, wide, fold=0.012):
            out = []
            for k in range(32):
                a = tau * k / 32
                w = wide * (1 - 0.03 * (k % 2) - 0.02 * sin(3 * a + 2 * i + m.variant))
                px, pz = (copysign(abs(f(a)) ** 0.35, f(a)) for f in (cos, sin))
                out.append((x * px * w, y * (h + fold * (k % 2) * (0 < h < 1)), z * pz * w))
            return out

        rim = high - 0.3 * (high - low)
        table = [ruffled(low, 0.9), ruffled(rim, 1.0), ruffled(high, 0.97)]
        if high == 1:
            table += [ruffled(h / y, 0.97 * wide, 0) for wide, h in growth_rings(y)]
        body.loft(table)
    m.part("body", body, folded_in(coral(TINTS[m.variant]), y), smooth=50)
    twigs = Shape()
    for i in range(5):
        px, pz = x * (-0.7 + 0.35 * i), z * (0.5 if i % 2 else -0.5)
        branches(
            m.draw,
            Vector((px, y - 0.04, pz)),
            Vector((m.draw.uniform(-0.4, 0.4), 1, m.draw.uniform(-0.4, 0.4))),
            0.42,
            0.12,
            2 if i % 2 else 1,
            twigs,
        )
    m.part("overlay", twigs, coral(TINTS[(m.variant + 1) % 3]), smooth=75)


@model("Coral.post")
def coral_tree(m):
    r, y = m.radius, m.height
    ribs = lambda a, h: 1 - 0.055 * (0.5 + 0.5 * cos(8 * a + 2.2 * sin(1.6 * h + m.variant)))
    body = Shape().lathe(
        [
            (r * 1.0, 0),
            (r * 1.02, y * 0.15),
            (r * 1.0, y * 0.35),
            (r * 1.02, y * 0.55),
            (r * 0.99, y * 0.8),
            (r * 0.95, y),
        ]
        + [(0.95 * r * wide, h) for wide, h in growth_rings(y)],
        30,
        radius=ribs,
    )
    m.part("body", body, folded_in(coral(TINTS[m.variant]), y), smooth=55)
    arms = Shape()
    for i in range(6):
        a = tau * i / 6 + m.variant
        high = y * (0.55 + 0.42 * ((i * 0.618) % 1))
        branches(
            m.draw,
            Vector((0.88 * r * cos(a), high, 0.88 * r * sin(a))),
            Vector((cos(a), 0.9, sin(a))),
            0.75,
            0.2,
            2,
            arms,
        )
    m.part("overlay", arms, coral(TINTS[m.variant]), smooth=75)


@model("CoralFan.deco")
def fan(m):
    shape = Shape()

    def grow(root, a, length, depth):
        tip = (root[0] + length * sin(a), root[1] + length * cos(a), root[2] + 0.02 * depth)
        shape.tube([root, tip], [0.008 + 0.011 * depth, 0.006 + 0.009 * depth], sides=4 if depth > 1 else 3)
        if depth:
            for turn in (-0.42, 0.38):
                grow(tip, a + turn + m.draw.uniform(-0.1, 0.1), length * 0.78, depth - 1)

    grow((0, -0.02, 0), 0.05 * m.variant, 0.26, 3)
    m.part("body", shape, coral(TINTS[m.variant]), smooth=60)


@model("ReefRock.ball")
def reef_rock(m):
    m.part(
        "body",
        Shape().stone((0, 0, 0), m.radius, m.draw, cuts=24 + 2 * m.variant, depth=0.975).bevel(0.05, segments=1),
        reef,
        smooth=30,
    )
    growth = Shape()
    for i in range(5):
        a, up = 2.4 * i + m.variant, m.draw.uniform(0.25, 0.75)
        way = Vector((cos(a), up, sin(a))).normalized()
        branches(m.draw, way * m.radius * 0.8, way + Vector((0, 0.4, 0)), 0.5, 0.11, 1, growth)
    m.part("overlay", growth, coral(TINTS[m.variant]), smooth=75)


@model("ReefRock.box")
def reef_block(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    m.part("body", lumps(m, 400), reef, smooth=25)
    growth = Shape()
    for i in range(5):
        px, sz = x * m.draw.uniform(-0.7, 0.7), 1 if i % 2 else -1
        branches(
            m.draw,
            Vector((px, y * m.draw.uniform(0.4, 1.0), sz * z * 0.95)),
            Vector((0, 1, sz * 0.8)),
            0.3,
            0.08,
            1,
            growth,
        )
    m.part("overlay", growth, coral(TINTS[m.variant]), smooth=75)


@model("Pier.box")
def pier(m):
    """A piece of landing stage: planks on beams."""
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body, count = Shape().box((-x * 0.97, 0, -z * 0.92), (x * 0.97, y - 0.1, z * 0.92)), 8
    for i in range(count):
        left = -x + 2 * x * i / count
        body.box(
            (left + 0.012, y - 0.12, -z + 0.02 * (i % 3)),
            (left + 2 * x / count - 0.012, y - 0.015 * ((i * 5) % 3), z - 0.02 * ((i + 1) % 3)),
        )
    m.part("body", body.bevel(0.018), planks, smooth=15)
    posts = Shape()
    for px in (-0.86 * x, 0.0, 0.86 * x):
        for sz in (-1, 1):
            posts.lathe([(0.1, 0), (0.1, y + (0.22 if px else 0.0))], 8, centre=(px, sz * (z * 0.96)))
    m.part("overlay", posts.bevel(0.015, sharp=50), cast(times(PLANK, 0.7), edge=1.6, cloud=0.5), smooth=30)
    line = Shape()
    for sz in (-1, 1):
        line.tube(
            [
                (-0.86 * x, y + 0.12, sz * z),
                (-0.43 * x, y - 0.02, sz * (z + 0.05)),
                (0, y - 0.04, sz * (z + 0.05)),
                (0.43 * x, y - 0.02, sz * (z + 0.05)),
                (0.86 * x, y + 0.12, sz * z),
            ],
            0.022,
            sides=5,
        )
    if m.variant != 1:
        m.part("overlay", line, rope, smooth=60)


def frond(shape, root, a, length, wide, lift, drop, rows=6):
    """A palm leaf: a folded blade that hangs at its end."""
    out, side = (cos(a), sin(a)), (-sin(a), cos(a))
    points = []
    for k in range(rows + 1):
        t = k / rows
        x, z = root[0] + out[0] * length * t * (1 - 0.1 * t), root[2] + out[1] * length * t * (1 - 0.1 * t)
        y = root[1] + lift * sin(pi * min(1, t * 0.9)) - drop * t**2.2
        w = wide * (0.25 + 1.5 * t) * (1 - t) ** 0.62 + 0.01
        saw = 1.0 if k % 2 else 0.62
        points.append(
            [
                (x - side[0] * w * saw, y - 0.34 * w, z - side[1] * w * saw),
                (x, y, z),
                (x + side[0] * w * saw, y - 0.34 * w, z + side[1] * w * saw),
            ]
        )
    return shape.loft(points, caps=False, closed=False)


palm_green = lambda spot: times(
    mix(rgb("2f5c30"), rgb("566e34"), grain(spot.at, 0.9, 2)), 0.45 + 0.2 * max(0, spot.normal[1])
)


@model("Palm.post")
def palm(m):
    r, y = m.radius, m.height
    body, rings = Shape(), 8
    profile = []
    for i in range(rings):
        low, high = y * i / rings, y * (i + 1) / rings
        profile += [(r * 0.95, low + 0.01), (r * 1.02, high - 0.05)]
    m.part("body", body.lathe(profile, 14), cast(rgb("8a7458"), edge=1.3, cloud=0.4, foot=0.5), smooth=40)
    m.part("base", roots(m, 7, 1.7, 0.9 * r), cast(rgb("6f5c46"), edge=1.3, cloud=0.4), smooth=60)
    leaves = Shape()
    for i in range(12):
        a = tau * i / 12 + m.variant
        outer = i % 2 == 0
        frond(
            leaves,
            (0.4 * r * cos(a), y - 0.15 * r, 0.4 * r * sin(a)),
            a,
            r * (6.2 if outer else 5.0),
            0.95 * r,
            r * (1.3 if outer else 1.75),
            r * (4.2 if outer else 2.4),
        )
    m.part("crown", leaves, palm_green, "foliage", normals=lambda p: Vector((p.x * 0.25, 1.0, p.z * 0.25)))
    nuts = Shape()
    for i in range(5):
        a = tau * i / 5
        nuts.ball((0.95 * r * cos(a), y - 0.35 * r, 0.95 * r * sin(a)), 0.34 * r, detail=0)
    m.part("crown", nuts, cast(rgb("6a4a2a"), edge=1, cloud=0.4), smooth=60)


@model("Palm.deco")
def small_palm(m):
    leaves = Shape()
    for i in range(9):
        a = tau * i / 9 + m.variant
        frond(leaves, (0.02 * cos(a), 0.16, 0.02 * sin(a)), a, 0.5, 0.07, 0.34 if i % 2 else 0.24, 0.28, 4)
    trunk_ = Shape().lathe([(0.08, -0.02), (0.06, 0.2)], 7)
    m.part("body", leaves.grounded(0.005), palm_green, "foliage", normals=lambda p: Vector((p.x * 0.5, 1.0, p.z * 0.5)))
    m.part("body", trunk_, cast(rgb("8a7458"), edge=1.2), smooth=50)


@model("Reed.deco")
def reed(m):
    blades(m, 15, 0.92, 0.02, 0.2 + 0.05 * m.variant, times(rgb("7a8f4a"), 0.9), bend=0.1, rows=3)
    heads = Shape()
    for i in range(3):
        a, high = 2.1 * i + m.variant, 0.86 - 0.1 * i
        x, z = 0.09 * cos(a), 0.09 * sin(a)
        heads.tube([(x * 0.4, 0, z * 0.4), (x, high - 0.2, z)], 0.008, sides=3)
        heads.tube([(x, high - 0.21, z), (x * 1.05, high, z * 1.05)], 0.026, sides=5)
    m.part("body", heads, cast(rgb("6a4a2a"), edge=1, cloud=0.3), smooth=60)


@model("Boat.box")
def boat(m):
    """A broad ferry that was pulled ashore, its hold covered."""
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2

    def section(px, wide, low, high):
        return [
            (px, low, -0.82 * wide),
            (px, low + 0.3 * (high - low), -wide),
            (px, high, -wide),
            (px, high, wide),
            (px, low + 0.3 * (high - low), wide),
            (px, low, 0.82 * wide),
        ]

    rows = [
        section(-x, 0.86 * z, 0.08, y),
        section(-x * 0.93, 0.99 * z, 0.0, y * 0.98),
        section(0, z, 0.0, y * 0.95),
        section(x * 0.72, 0.99 * z, 0.0, y * 0.97),
        section(x * 0.9, 0.8 * z, 0.03, y),
        section(x, 0.45 * z, 0.14, y),
    ]
    m.part(
        "body",
        Shape().loft(rows).bevel(0.025),
        cast((rgb("7a5a44"), rgb("4f6f7a"), rgb("8a4a3c"))[m.variant], edge=1.6, cloud=0.4),
        smooth=25,
    )
    strakes = Shape()
    for low in (0.35, 0.68):
        for sz in (-1, 1):
            strakes.tube(
                [
                    (-x * 0.98, y * low, sz * 0.95 * z),
                    (-x * 0.9, y * low, sz * 1.0 * z),
                    (x * 0.72, y * low, sz * 1.0 * z),
                    (x * 0.92, y * low, sz * 0.78 * z),
                ],
                0.028,
                sides=4,
            )
    m.part("overlay", strakes, planks, smooth=50)
    deck = Shape()
    for i in range(7):
        px = -x * 0.88 + 0.22 * x * i
        deck.box((px, y * 0.93, -z * 0.84), (px + 0.2 * x, y * 0.93 + 0.075, z * 0.84))
    m.part("overlay", deck.bevel(0.012), planks, smooth=15)
    for sz in (-1, 1):  # oars
        at = (-0.1 * x, 0.93 * y + 0.09, sz * 0.55 * z)
        oar = (
            Shape()
            .tube([(at[0] - 0.9, at[1], at[2]), (at[0] + 0.6, at[1], at[2])], 0.026, sides=5)
            .box((at[0] + 0.58, at[1] - 0.012, at[2] - 0.08), (at[0] + 0.98, at[1] + 0.012, at[2] + 0.08))
        )
        m.part("detail", oar, rope, smooth=40, at=at)
    lantern = (x * 0.82, y, 0.0)
    m.part(
        "detail",
        Shape()
        .lathe([(0.07, 0), (0.07, 0.03), (0.02, 0.04), (0.02, 0.05)], 8)
        .lathe([(0.07, 0.24), (0.02, 0.32)], 8)
        .moved(*lantern),
        cast(rgb("3a3f42"), edge=1.8),
        "metal",
        40,
        at=lantern,
    )
    m.part("detail", Shape().lathe([(0.05, 0.045), (0.05, 0.235)], 8).moved(*lantern), glow, "glow", 40, at=lantern)


common.add(stone=REEF, crate=PLANK, trim=rgb("4f7a80"), growth=rgb("5f7a5a"))
Kit("lagoon", LIGHT, "art/kits/lagoon.py").write()
