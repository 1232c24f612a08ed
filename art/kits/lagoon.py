"""The Lagoon: branched and washed; coral, blue reef stone, planks bleached by the sun."""

from bisect import bisect
from itertools import accumulate
from math import atan2, cos, dist, pi, sin, tau

from mathutils import Matrix, Vector
from mathutils.bvhtree import BVHTree

from building import fluted
from growth import blades, roots, wound
from kit import Kit, model
from kits import common
from paint import cast, grown_over, mix, rgb, times
from shape import Shape, grain, on_faces, rounded

CORAL, REEF, PLANK, LIGHT = rgb("d2766a"), rgb("6f8a8c"), rgb("8a7a66"), rgb("4dccff")
TINTS = (CORAL, rgb("e8862e"), rgb("b0628a"))

reef = grown_over(
    cast(REEF, edge=1.35, cloud=0.5, foot=0.5), cast(rgb("5f7a5a"), foot=0.8, edge=1.1), amount=0.55, scale=0.9
)
planks = cast(PLANK, edge=1.4, cloud=0.5, scale=2)
rope = cast(rgb("b5a37c"), edge=1.2, cloud=0.3)
glow = lambda spot: LIGHT


def coral(colour):
    """Pale in patches, darker in the folds. Lamps hang above, so what faces up must not be pale as well."""

    def paint(spot):
        c = mix(times(colour, 0.62), mix(colour, (0.9, 0.8, 0.7), 0.3), 0.35 + 0.7 * (grain(spot.at, 2.2, 3) - 0.3))
        c = times(c, 1 - 0.35 * max(0, spot.normal[1]))
        return times(c, 0.6 + 0.4 * min(1, max(0, spot.height / 0.5)))

    return paint


def staghorn(shape, draw, root, way, length, wide, twigs):
    """A coral that bends upwards, wide at its foot and round at its tips; its twigs come out of it on all sides."""
    way, up = way.normalized(), Vector((0, 1, 0))
    path = [root - way * 0.5 * wide, root + way * 0.3 * length, root + (way * 0.6 + up * 0.1) * length]
    path.append(root + (way * 0.9 + up * 0.25) * length)
    path.append(path[3] + (path[3] - path[2]).normalized() * 0.7 * wide)
    shape.tube(path, [1.4 * wide, wide, 0.9 * wide, 0.85 * wide, 0.3 * wide], sides=5)
    turn = draw.uniform(0, tau)
    for i in range(twigs):
        share, a = 1.2 + 1.5 * i / twigs, turn + 2.4 * i
        low, high = path[int(share)], path[int(share) + 1]
        foot = low + (high - low) * (share % 1)
        side = way.orthogonal().normalized()
        out = (side * cos(a) + way.cross(side) * sin(a) + way * 0.4 + up * 0.4).normalized()
        long, thin = length * draw.uniform(0.42, 0.62), 0.72 * wide
        tip = foot + (out * 0.85 + up * 0.2) * long
        ends = [foot, foot + out * 0.5 * long, tip, tip + (out + up * 0.5).normalized() * 0.7 * thin]
        shape.tube(ends, [thin, 0.95 * thin, 0.85 * thin, 0.3 * thin], sides=5)
    return shape


def heads(m, rock, where):
    """Corals that grow on a stone as low ribbed knobs, a large one with a small one beside it."""
    shape, hollows, tree = Shape(), set(), BVHTree.FromBMesh(rock.bm)

    def overhang(spot):
        """How deep the stone lies below the rim of a coral there: none may jut out over an edge."""
        at, normal = spot
        side = normal.orthogonal().normalized() * 0.35 * m.radius
        rim = [at + normal + Matrix.Rotation(tau * i / 6, 3, normal) @ side for i in range(6)]
        return max(tree.ray_cast(place, -normal)[3] or 9 for place in rim)

    spots = on_faces(rock, m.draw, 24, where)
    for half in (spots[:12], spots[12:]):
        foot, over = min(half, key=overhang)
        stand = Vector((0, 1, 0)).rotation_difference(over).to_matrix()
        size, a = m.radius * m.draw.uniform(0.22, 0.28), m.draw.uniform(0, tau)
        for ribs, aside, wide in ((6, 0, size), (5, 1.3 * size, 0.6 * size)):
            dome = ((0.95, -0.3), (1.1, 0.2), (0.8, 0.6), (0.25, 0.78))
            knob = Shape().lathe(dome, 2 * ribs, radius=fluted(ribs, 0.16))
            for v in knob.bm.verts:
                between = round(atan2(v.co.z, v.co.x) / tau * 2 * ribs) % 2
                v.co = foot + stand @ (v.co * wide + Vector((aside * cos(a), 0, aside * sin(a))))
                if between:
                    hollows.add(tuple(v.co))
            shape.add(knob)
    paint = coral(TINTS[m.variant])
    m.part("overlay", shape, lambda s: times(paint(s), 0.5 if tuple(s.at) in hollows else 1.1), smooth=75)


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
        staghorn(twigs, m.draw, way.normalized() * r * 0.95, way, 0.55, 0.085, 3 if i else 2)
    m.part("overlay", twigs, coral(TINTS[(m.variant + 1) % 3]), smooth=75)


def even_outline(x, z, count):
    """A rectangle with round corners, its points equally far from each other."""
    corners = rounded(2 * x, 2 * z, 0.35 * z, 4)
    corners.append(corners[0])
    far = [0, *accumulate(dist(p, q) for p, q in zip(corners, corners[1:]))]
    points = []
    for k in range(count):
        at = far[-1] * k / count
        i = bisect(far, at) - 1
        share = (at - far[i]) / (far[i + 1] - far[i])
        points.append([p + (q - p) * share for p, q in zip(corners[i], corners[i + 1])])
    return points


@model("Coral.box")
def coral_block(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body, creases = Shape(), set()
    cuts = [0] + sorted((k + m.draw.uniform(-0.3, 0.3)) / 4 for k in range(1, 4)) + [1]
    edge = even_outline(x, z, 32)
    for i, (low, high) in enumerate(zip(cuts, cuts[1:])):  # ribbed tables, each grown over the one below

        def ribbed(h, wide, deep=0.06):
            row = []
            for k, (px, pz) in enumerate(edge):
                between = (k + i) % 2
                inwards = wide - 0.02 * (1 + sin(3 * tau * k / 32 + 2 * i + m.variant)) - between * deep / min(x, z)
                row.append(Vector((px * inwards, y * h, pz * inwards)))
                if between and deep:
                    creases.add(tuple(row[-1]))
            return row

        table = [ribbed(low, 0.94), ribbed(high - 0.4 * (high - low), 1.02), ribbed(high, 0.97)]
        if high == 1:
            table += [ribbed(h / y, 0.97 * wide, 0) for wide, h in growth_rings(y)]
        body.loft(table)
    paint = folded_in(coral(TINTS[m.variant]), y)
    m.part("body", body, lambda s: times(paint(s), 0.5 if tuple(s.at) in creases else 1.05), smooth=80)
    twigs = Shape()
    for i in range(5):
        px, pz = x * (-0.7 + 0.35 * i), z * (0.5 if i % 2 else -0.5)
        way = Vector((m.draw.uniform(-0.4, 0.4), 1, m.draw.uniform(-0.4, 0.4)))
        staghorn(twigs, m.draw, Vector((px, y - 0.04, pz)), way, 0.6 if i % 2 else 0.45, 0.085, 2 if i % 2 else 1)
    m.part("overlay", twigs, coral(TINTS[(m.variant + 1) % 3]), smooth=75)


@model("Coral.post")
def coral_tree(m):
    """Eight pillars grown together, each round at its end; younger corals stand on them."""
    r, y = m.radius, m.height
    lobes = lambda a, h: (0.84, 0.97, 1.01, 0.97)[round(a / tau * 32) % 4]
    wind = lambda p: wound(p, 0.22 * p.y + 0.2 * sin(1.3 * p.y + m.variant))
    ends = [(0.97, 0.92), (0.88, 0.98), (0.68, 1.0), (0.4, 0.975), (0.12, 0.93)]
    profile = [(r, y * k / 4) for k in range(4)] + [(r * wide, y * h) for wide, h in ends]
    body = Shape().lathe(profile, 32, radius=lobes)
    creases = set()
    for v in body.bm.verts:
        between = round(atan2(v.co.z, v.co.x) / tau * 32) % 4 == 0
        v.co = wind(v.co)
        if between:
            creases.add(tuple(v.co))
    paint = coral(TINTS[m.variant])
    m.part("body", body, lambda s: times(paint(s), 0.45 if tuple(s.at) in creases else 1.1), smooth=60)
    young = Shape()
    for i in range(5):
        a = tau * i / 5 + m.variant
        foot = Vector((0.62 * r * cos(a), 0.97 * y, 0.62 * r * sin(a)))
        staghorn(young, m.draw, foot, Vector((0.5 * cos(a), 1, 0.5 * sin(a))), m.draw.uniform(0.8, 1.3), 0.14, 3)
    m.part("overlay", young, coral(TINTS[(m.variant + 1) % 3]), smooth=75)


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
    rock = Shape().stone((0, 0, 0), m.radius, m.draw, cuts=24 + 2 * m.variant, depth=0.975).bevel(0.05, segments=1)
    m.part("body", rock, reef, smooth=30)
    heads(m, rock, lambda f: f.normal.y > 0.1)


@model("ReefRock.box")
def reef_block(m):
    rock = Shape().block(m.size, m.draw).bevel(0.05, sharp=12)
    m.part("body", rock, reef, smooth=12)
    # None on its ends, where the next block of a row would bury all but a splinter of them.
    heads(m, rock, lambda f: f.normal.y > -0.1 and abs(f.normal.x) < 0.5 and f.calc_center_median().y > 0.3 * m.height)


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
    line = Shape()  # above the planks: down the side its thin shadow would fray
    for sz in (-1, 1):
        line.tube(
            [
                (-0.86 * x, y + 0.12, sz * z),
                (-0.43 * x, y + 0.03, sz * (z - 0.04)),
                (0, y + 0.03, sz * (z - 0.04)),
                (0.43 * x, y + 0.03, sz * (z - 0.04)),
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
    m.part("base", roots(m, 9, 1.3, 0.8 * r), cast(rgb("8a7458"), edge=1.3, cloud=0.4), smooth=70)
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
    """A broad ferry that was pulled ashore, its hold covered. Its bow looks along -x."""
    x, y, z = -m.size[0] / 2, m.height, m.size[2] / 2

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
        section(x * 0.72, 0.98 * z, 0.0, y * 0.97),
        section(x * 0.9, 0.78 * z, 0.03, y * 0.99),
        section(x, 0.52 * z, 0.1, y),
    ]
    paint = cast((rgb("7a5a44"), rgb("4f6f7a"), rgb("8a4a3c"))[m.variant], edge=1.6, cloud=0.4)
    m.part("body", Shape().loft(rows).bevel(0.025), paint, smooth=40)
    bow = [section(x * 0.99, 0.53 * z, 0.1, y), section(x * 1.28, 0.03 * z, 0.55 * y, 1.18 * y)]
    m.part("overlay", Shape().loft(bow).bevel(0.02), paint, smooth=40)
    strakes = Shape()
    for low in (0.35, 0.68):
        for sz in (-1, 1):
            strakes.tube(
                [
                    (-x * 0.98, y * low, sz * 0.95 * z),
                    (-x * 0.9, y * low, sz * 1.0 * z),
                    (x * 0.72, y * low, sz * 0.99 * z),
                    (x * 0.9, y * (low + 0.03), sz * 0.79 * z),
                    (x, y * (low + 0.08), sz * 0.53 * z),
                    (x * 1.26, y * (low + 0.25), sz * 0.06 * z),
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
