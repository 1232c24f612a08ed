"""The Forest: round and twisted; old ruins under moss."""

from math import cos, floor, hypot, sin, tau

import bmesh
from mathutils import Vector

from building import OVERLAP
from growth import blades, blossoms, rooted, roots, tiles, trunk, year_rings
from kit import Kit, model
from kits import common
from paint import cast, flat, grown_over, mix, rgb, times
from shape import Shape, grain, ring

BARK, WOOD, LEAF, RUIN = rgb("6f5640"), rgb("a5825a"), rgb("427b30"), rgb("9a978e")
MOSS = rgb("46562c")

ruin = cast(RUIN, edge=1.45, cloud=0.5, foot=0.45)
mossy_ruin = grown_over(ruin, cast(MOSS, foot=0.9), amount=0.7, scale=0.9)


def bark(seed=0, moss=1.0):
    """Lighter on its ridges, mossy on one side near the ground."""

    def paint(spot):
        c = times(BARK, 0.6 + 0.9 * grain((spot.at[0] * 2, spot.height * 0.5, spot.at[2] * 2), 1.4, seed))
        side = max(0, spot.normal[0] * 0.5 + spot.normal[2] * 0.7 + 0.25 + 0.5 * spot.normal[1])
        return mix(c, MOSS, moss * side * max(0, 1.1 - spot.height / 3.0) * 1.6 * grain(spot.at, 1.6, 9))

    return paint


def foliage(spot):
    """Darker below and inside; never so light that lamps overexpose it."""
    warm = mix(LEAF, rgb("5f8a2a"), 0.9 * max(0, grain(spot.at, 0.9, 4) - 0.2))
    return times(warm, 0.42 + 0.4 * max(0, 0.45 + 0.75 * spot.normal[1]))


def crown(m, masses, triangles, leaves, voxel):
    """Balls of leaves melted into one mass, with loose leaves on it."""
    mass = Shape()
    for centre, radii in masses:
        mass.ball(centre, radii, detail=2, rough=0.12, seed=m.variant)
    mass.melt(voxel, triangles)
    for v in mass.bm.verts:
        v.co += v.normal * 0.16 * (grain(v.co, 1.9, m.variant) - 0.5)
    return mass, *tiles(m, mass, leaves, 0.8, 0.33, droop=lambda root, over: 0.15)


@model("TreeTrunk.post")
def tree(m):
    r, y = m.radius, m.height
    # Its upper end lies in the shadow of the crown.
    shaded = lambda s: times(bark(m.variant)(s), 1 - 0.7 * min(1, max(0, (s.height - y) / r + 2.2)))
    body = trunk(m, 11, 0.13).push(lambda p: (p.x, y * (1 - (1 - min(1, p.y / y)) ** 1.5), p.z))
    m.part("body", body, rooted(shaded), smooth=40)
    boughs = Shape()  # they stay when the crown gives way to the camera
    for a, x, z in ring(5, 1.0, m.variant + 0.4):
        path = ((0.6, 2.3), (1.1, 1.4), (1.9, 0.7))  # how far out, how far below the top
        boughs.tube([(k * r * x, y - low * r, k * r * z) for k, low in path], [0.36 * r, 0.3 * r, 0.14 * r], sides=6)
    # Their roots lie in the dark, too.
    m.part("overlay", boughs, lambda s: times(shaded(s), 2.4 if hypot(s.at[0], s.at[2]) < r else 1), smooth=60)
    m.part("base", roots(m, 7, 1.7, 1.4 * r), bark(m.variant, 0.5), smooth=70)
    # Wide and low: room lamps hang close above the highest trunks.
    masses = [((0, y + 0.15 * r, 0), (2.0 * r, 1.15 * r, 2.0 * r))]
    for i, (a, x, z) in enumerate(ring(6, 1.0, m.variant)):
        out, lift = r * m.draw.uniform(1.7, 2.3), m.draw.uniform(-0.75, 0.1)
        size = r * m.draw.uniform(1.0, 1.45)
        masses.append(((x * out, y + lift * r, z * out), (size, size * 0.72, size)))
    mass, loose, ways = crown(m, masses, 230, 265, 0.2 * r)
    m.part("crown", mass, foliage, material="foliage", smooth=40)
    m.part("crown", loose, lambda s: times(foliage(s), 1.1), material="foliage", normals=lambda p: ways[tuple(p)])


def log_rings(m, ridges=8, depth=0.13):
    """What a log along x is lofted from: round ridges of bark between narrow furrows."""
    length, r = m.size[0], m.size[1] / 2
    rim = []  # angles, and how deep the bark is there
    for i in range(ridges):
        start, wide = tau * (i + m.draw.uniform(0, 0.25)) / ridges, 0.55 * tau / ridges * m.draw.uniform(0.9, 1.1)
        rim += [(start + wide * share, 0.015 * (share != 0.5)) for share in (0, 0.5, 1)]
        rim.append((start + 1.25 * wide, depth * m.draw.uniform(0.6, 1)))
    rings = []
    for x, far in ((-0.5, 0.9), (-0.49, 1), (0.05, 1), (0.49, 1), (0.5, 0.9)):
        sway = 0.12 * (x == 0.05)
        points = [(a + sway, r * (far - deep * (0.8 + 0.4 * grain((a, x, 1), 0.8)))) for a, deep in rim]
        rings.append([Vector((x * length, r + out * cos(a), out * sin(a))) for a, out in points])
    return rings


def shelves(m, length, r):
    """Fungus in two groups, the larger ones below; dark where it grows, pale along its rim."""
    fungus, half = Shape(), [(sin(0.3 * k), cos(0.3 * k)) for k in range(-6, 7, 2)]
    places = ((-0.2, -0.1, 0.2), (-0.16, 0.2, 0.15), (-0.24, 0.38, 0.1), (0.14, 0.05, 0.17), (0.18, 0.33, 0.11))
    for along, up, wide in places:
        x, y, z = length * along, r + r * sin(up), 0.95 * r * cos(up)
        layers = [(wide * k, y + wide * h) for k, h in ((0.8, -0.2), (1, 0), (0.6, 0.2))]
        fungus.loft([[(x + k * px, high, z + k * pz) for px, pz in half] for k, high in layers])
    far = lambda s: (hypot(s.at[1] - r, s.at[2]) - r) / 0.18
    m.part("overlay", fungus, lambda s: mix(rgb("7a4a2a"), rgb("e0c08a"), far(s)), smooth=60)


def moss_on(m, rings, x, long, first, last):
    """A thin cushion on a log, from the crest of one ridge of its bark to that of another. It has corners on each edge
    of the bark, so that none comes through; its ragged rim sinks in."""
    r = m.size[1] / 2

    def bark_at(x, corner):
        a, b = next((a, b) for a, b in zip(rings, rings[1:]) if x <= b[0].x)
        k, share = floor(corner), (x - a[0].x) / (b[0].x - a[0].x)
        left, right = (a[i % len(a)].lerp(b[i % len(b)], share) for i in (k, k + 1))
        return left.lerp(right, corner - k)

    rows, count = [], 8 * (last - first) + 2  # two for each corner of the bark
    for i in range(count + 1):
        side = i in (0, count)
        corner = 4 * first + 0.5 + i / 2 + side * m.draw.uniform(-0.4, 0.4)
        widest = long * (1 - 0.75 * (2 * i / count - 1) ** 2)
        thick = 0.02 + 0.04 * (1 < i < count - 1)
        reach = [widest * m.draw.uniform(0.7, 1.2) for _ in range(2)]
        rows.append([])
        for u in (-1, -0.6, 0, 0.6, 1):
            at = bark_at(x + u * reach[u > 0], corner)
            out = (at - Vector((at.x, r, 0))).normalized()
            rows[-1].append(at + out * r * (-0.02 if side or abs(u) == 1 else thick * m.draw.uniform(0.6, 1.4)))
    return Shape().loft(rows, caps=False, closed=False)


@model("FallenLog.log")
def fallen_log(m):
    length, r = m.size[0], m.size[1] / 2
    furrowed = lambda s: times(bark(m.variant + 3, 0.8)(s), 1 - 4 * max(0, 0.97 - hypot(s.at[1] - r, s.at[2]) / r))
    rings = log_rings(m)
    m.part("body", Shape().loft(rings), furrowed, smooth=40)
    for end in (-1, 1):
        year_rings(m, (end * (length / 2 + 0.006), r, 0), (end, 0, 0), 0.78 * r, WOOD)
    moss = Shape()
    for x, long, first, last in ((-0.26, 0.19, -1, 1), (0.1, 0.13, -1, 0), (0.32, 0.13, 0, 1)):
        shift = m.draw.choice((0, 0, -1))
        moss.add(moss_on(m, rings, x * length, long * length, first + shift, last + shift))
    moss.open = True
    if m.variant == 1:
        shelves(m, length, r)
    stub = Shape()
    for i in range(2):  # snapped boughs, thick where they grow
        x, a = length * (i - 0.5) * m.draw.uniform(0.3, 0.75), m.draw.uniform(-0.9, 0.9)
        up, side = Vector((0, cos(a), sin(a))), Vector((m.draw.choice((-1, 1)), 0, 0))
        path = [(0.8, 0), (1.05, 0.05), (1.3, 0.16), (1.42, 0.24)]
        points = [Vector((x, r, 0)) + (up * high + side * far) * r for high, far in path]
        stub.tube(points, [0.34 * r, 0.19 * r, 0.15 * r, 0.05 * r], sides=6)
    m.part("overlay", moss, cast(MOSS, cloud=1.2, scale=6, foot=0.8), material="foliage", smooth=60)
    snapped = lambda s: mix(bark(m.variant, 0)(s), WOOD, 12 * (hypot(s.at[1] - r, s.at[2]) / r - 1.33))
    m.part("overlay", stub, snapped, smooth=50)


@model("Stump.post")
def stump(m):
    r, y = m.radius, m.height
    body = trunk(m, 9, 0.1, top=0.97, twist=0.15, rings=2)
    m.part("body", body, rooted(bark(m.variant + 5)), smooth=40)
    year_rings(m, (0, y + 0.006, 0), (0, 1, 0), 0.82 * r, WOOD, sides=8)
    m.part("base", roots(m, 5, 1.75, min(0.9 * y, 0.9 * r)), bark(m.variant + 5, 0.5), smooth=70)


@model("RuinWall.box")
def ruin_wall(m):
    """Courses of large blocks, each a little out of line, the top worn."""
    x, y, z = m.size[0] / 2, m.size[1], m.size[2] / 2
    body, rows = Shape(), 4
    for row in range(rows):
        low, high = y * row / rows, y * (row + 1) / rows
        split = m.draw.uniform(-0.35, 0.35) * x if row % 2 == m.variant % 2 else None
        spans = [(-x, split), (split, x)] if split is not None else [(-x, x)]
        for left, right in spans:
            sink = [m.draw.uniform(0, 0.025) for _ in range(4)]
            drop = (
                m.draw.uniform(0.02, 0.1)
                if row == rows - 1 and (split is None or left == -x) == (m.variant != 1)
                else -OVERLAP
            )
            body.box(
                (left + (sink[0] if left == -x else -OVERLAP), low, -z + sink[1]),
                (right - (sink[2] if right == x else 0), high - drop, z - sink[3]),
            )
    body.bevel(0.045)
    # Moss thins out towards the edges.
    tops = [face for face in body.bm.faces if face.normal.y > 0.9 and face.calc_center_median().y > 0.9 * y]
    bare = {tuple(v.co) for face in tops for v in face.verts}
    bmesh.ops.inset_individual(body.bm, faces=tops, thickness=0.1)
    for face in tops:
        for v in face.verts:
            v.co += Vector((m.draw.uniform(-0.12, 0.12), 0.012, m.draw.uniform(-0.04, 0.04)))
    m.part("body", body, lambda s: (ruin if tuple(s.at) in bare else mossy_ruin)(s), smooth=15)


@model("RuinColumn.post")
def ruin_column(m):
    """Drums of a fallen temple, one shifted."""
    r, y = m.radius, m.height
    body, drums = Shape(), 3
    flute = lambda a, h: 1 - 0.06 * (round(a / tau * 24) % 2)
    for i in range(drums):
        low, high = y * i / drums, y * (i + 1) / drums
        size = r * (0.985 - 0.012 * i)
        shift = 0.012 * r * (i == m.variant)
        chip = 0.05 if i == drums - 1 else 0.0
        body.lathe(
            [(size * 0.95, low), (size, low + 0.05), (size, high - 0.05), (size * (0.95 - chip), high + OVERLAP)],
            24,
            centre=(shift, 0),
            radius=flute,
            start=m.draw.random() * 0.2,
        )
    m.part("body", body, mossy_ruin, smooth=25)
    plinth = Shape().lathe([(1.2 * r, 0), (1.2 * r, 0.16), (1.08 * r, 0.26), (1.0 * r, 0.3)], 16)
    blocks = Shape()
    for _, px, pz in ring(2, 1.35 * r, m.variant * 2.1):
        blocks.stone((px, 0.12, pz), (0.3, 0.2, 0.24), m.draw, cuts=9)
    m.part("base", plinth.bevel(0.03).add(blocks), mossy_ruin, smooth=20)


@model("Bush.ball")
def bush(m):
    r = m.radius
    mass = Shape().ball((0, 0, 0), r * 1.05, detail=1)
    for v in mass.bm.verts:
        v.co *= 1 - 0.09 * grain(v.co, 2.4 / r, m.variant)
    common.on_foot(mass, r)
    loose, ways = tiles(m, mass, 360, 0.45, 0.36)
    m.part("body", mass, lambda s: times(foliage(s), 0.8), material="foliage", smooth=45)
    m.part(
        "overlay",
        loose,
        lambda s: times(foliage(s), 1.1),
        material="foliage",
        normals=lambda p: ways[tuple(p)],
    )
    if m.variant == 2:  # in bloom
        blossoms(m, mass, loose, 16, 0.1, lambda f: f.normal.y + 0.6, flat(rgb("e8dfb8")), flat(rgb("c9962e")))


@model("Fern.deco")
def fern(m):
    blades(m, 13 + m.variant, 0.9, 0.1, 0.42, times(LEAF, 0.95), bend=0.45, rows=4)


@model("GrassTuft.deco")
def grass(m):
    blades(m, 26, 0.8, 0.022, 0.2 + 0.05 * m.variant, times(rgb("6a8a34"), 0.8), bend=0.15, rows=3)


@model("Bush.deco")
def small_bush(m):
    mass = Shape()
    for x, y, z, size in ((0, 0.34, 0, 0.33), (0.24, 0.24, 0.1, 0.22), (-0.2, 0.25, -0.14, 0.24)):
        mass.ball((x, y, z), (size, size * 0.95, size), detail=1, rough=0.1, seed=m.variant)
    mass.melt(0.08, 44).grounded()
    loose = tiles(m, mass, 76, 0.19, 0.32)[0].grounded()
    m.part("body", mass, lambda s: times(foliage(s), 0.85), material="foliage", smooth=50)
    m.part(
        "body", loose, lambda s: times(foliage(s), 1.25), material="foliage", normals=lambda p: p - Vector((0, 0.1, 0))
    )


@model("Well.post")
def well(m):
    r, y = m.radius, m.height
    body, courses = Shape(), 4
    for i in range(courses):
        low, high = y * i / courses, y * (i + 1) / courses
        out = lambda a, h, i=i: 1 - 0.035 * (round((a / tau + 0.04 * i) * 9) % 2)
        body.lathe([(r * 0.96, low), (r * 0.99, low + 0.04), (r * 0.99, high - 0.04), (r * 0.95, high)], 18, radius=out)
    m.part("body", body, mossy_ruin, smooth=20)
    water = Shape().lathe([(r * 0.68, y - 0.02), (r * 0.68, y + 0.012)], 18)
    m.part("overlay", water, lambda s: rgb("16241f"), material="metal", smooth=20)
    rim = Shape()
    for i in range(9):  # coping stones
        a0, a1 = tau * (i + 0.04) / 9, tau * (i + 0.96) / 9
        outline = [(1.06 * r * cos(a), 1.06 * r * sin(a)) for a in (a0, (a0 + a1) / 2, a1)]
        outline += [(0.68 * r * cos(a), 0.68 * r * sin(a)) for a in (a1, a0)]
        rim.prism(outline, y - 0.03, y + 0.13 + 0.02 * (i % 2))
    m.part("crown", rim.bevel(0.025), mossy_ruin, smooth=15)
    wood = Shape()
    if m.variant != 1:  # a frame with a windlass
        for s in (-1, 1):
            wood.box((s * 0.86 * r - 0.07, y, -0.08), (s * 0.86 * r + 0.07, y + 1.15, 0.08))
        wood.tube([(-0.9 * r, y + 0.95, 0), (0.9 * r, y + 0.95, 0)], 0.1, sides=8)
        wood.tube([(0, y + 0.95, 0), (0, y + 0.3, 0)], 0.025, sides=4).lathe([(0.13, y + 0.1), (0.16, y + 0.34)], 8)
        m.part("crown", wood.bevel(0.015), cast(BARK, edge=1.8), smooth=25)


common.add(stone=RUIN, crate=times(rgb("6b5138"), 0.9), trim=rgb("3f3a30"), growth=MOSS)
Kit("forest", rgb("bfff4d"), "art/kits/forest.py").write()
