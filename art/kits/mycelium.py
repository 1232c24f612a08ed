"""The Mycelium: swollen and gilled; pale stems, ochre caps, a little light from within."""

from math import atan2, cos, pi, sin, tau

from mathutils import Matrix, Vector
from mathutils.bvhtree import BVHTree

from growth import rooted, threads, trunk, wound, year_rings
from kit import Kit, model
from kits import common
from paint import cast, mix, rgb, times
from shape import Shape, grain, on_faces

STEM, CAP, ROOT, LIGHT = rgb("b3a98a"), rgb("b08428"), rgb("5b4630"), rgb("e6ff59")
SOIL = (0.4, 0.28, 0.16)

stem = cast(STEM, edge=1.2, cloud=0.4, foot=0.4, scale=1.6)
pale = cast(STEM, edge=1.2, cloud=0.4, foot=0.85, scale=1.6)  # at the foot, the roots continue it
root = cast(ROOT, edge=1.5, cloud=0.6, foot=0.55)


def shining(share):
    """For what glows, from dim at 0 to all of its light: below an eighth of white, that fades with the paint."""
    share = min(max(share, 0), 1)
    return times(mix(rgb("b4f020"), LIGHT, share), 0.08 + 0.2 * share)


def cap_paint(colour, size):
    """Darker towards the rim, with pale flakes, and pale below."""

    def paint(spot):
        if spot.normal[1] < -0.5:
            return times(STEM, 0.8)
        flakes = grain(spot.at, 3.2 / size, 3) > 0.66
        c = times(colour, 0.65 + 0.5 * max(0, spot.normal[1]) + 0.3 * grain(spot.at, 0.9 / size, 5))
        return mix(c, times(STEM, 0.9), 0.55 * flakes * max(0, spot.normal[1]))

    return paint


CAPS = (CAP, rgb("9a5a2a"), rgb("a89a3a"))


def around(rows, sides):
    """An open skin around the upright axis. `rows`: for each ring (radius, height) by the number of the corner, from
    the inside of its lower end to the top."""
    skin = Shape()
    skin.open = True
    turns = [tau * i / sides for i in range(sides)]
    rings = [[(at(i)[0] * cos(a), at(i)[1], at(i)[0] * sin(a)) for i, a in enumerate(turns)] for at in rows]
    return skin.loft(rings, caps=False)


def foot(m, body, sides, wide, paint, turn=0):
    """The post swells where it comes out of the ground. `sides`, `turn`: of its body, on which this lies above."""
    r, tree = m.radius, BVHTree.FromBMesh(body.bm)

    def row(t):
        high = 0.7 * r * (1 - t)

        def at(i):
            a = tau * i / sides + turn * high / m.height
            way = Vector((cos(a), 0, sin(a)))
            far = tree.ray_cast(way * 2 * r + Vector((0, high + 0.01, 0)), -way)[3]
            return (2 * r - far) * (1.003 + wide * (0.3 + 1.4 * grain(way, 2.6, m.variant)) * t**2.2), high

        return at

    skin = around([row(t) for t in (1, 0.8, 0.5, 0)], sides).push(lambda p: wound(p, turn * p.y / m.height))
    # It runs out into the ground, in colour and in light.
    low = lambda p: 1 - min(p[1] / (0.6 * r), 1)
    normal = lambda p: Vector((p.x, 0, p.z)).normalized() + Vector((0, 1.3 * low(p) ** 1.6, 0))
    m.part("base", skin, lambda s: mix(paint(s), SOIL, 0.95 * low(s.at) ** 1.3), normals=normal)


def mushroom_cap(shape, centre, wide, high, sides):
    """A dome with a rolled rim."""
    profile = [(0.2, -0.1), (0.9, -0.16), (1.0, -0.08), (0.9, 0.36), (0.6, 0.76), (0.02, 1.0)]
    shape.add(Shape().lathe([(wide * w, high * h) for w, h in profile], sides).moved(*centre))


@model("MushroomStem.post")
def mushroom(m):
    r, y = m.radius, m.height
    swell = lambda a, h: 1 - 0.03 * (0.5 + 0.5 * sin(5 * a + 2 * h))
    # It ends in a bud: low ones have no other cap, tall ones hide it in theirs.
    profile = [
        (1.0, 0),
        (1.0, 0.22),
        (0.95, 0.7),
        (0.92, 0.845),
        (1.02, 0.86),
        (0.97, 0.95),
        (0.8, 0.987),
        (0.02, 1),
    ]
    bud = cap_paint(CAPS[m.variant], r)
    body = Shape().lathe([(r * wide, y * high) for wide, high in profile], 24, radius=swell)
    m.part("body", body, rooted(lambda spot: (bud if spot.height > 0.85 * y else pale)(spot), 3.1), smooth=60)
    wide, high, lean = (2.05, 1.85, 2.2)[m.variant] * r, (1.5, 1.65, 1.2)[m.variant] * r, (3, -4, 0)[m.variant]
    dome = [(0.93, -0.16), (1.0, -0.1), (1.0, 0.04), (0.9, 0.38), (0.68, 0.7), (0.38, 0.91), (0.02, 1.0)]
    cap = around([lambda i, w=w, h=h: (w * wide, h * high) for w, h in dome], 26).turned("z", lean).moved(y=y)
    m.part("crown", cap, bud, smooth=55)
    # Gills run from the rim down the stem: every other corner lies in a fold.
    fold = lambda w, h, deep: lambda i: (w - 0.4 * deep * (i % 2), h + deep * (i % 2))
    folds = [
        fold(0.88 * r, -1.1 * r, 0.0),
        fold(1.12 * r, -0.68 * r, 0.09 * r),
        fold(0.46 * (wide + r), -0.27 * r, 0.09 * r),
        fold(0.95 * wide, -0.15 * high, 0.0),
    ]
    gills = around(folds, 88).turned("z", lean).moved(y=y)
    gills.bm.verts.index_update()
    deep = {tuple(v.co) for v in gills.bm.verts if v.index % 2}
    m.part("crown", gills, lambda s: times(STEM, 0.3 if tuple(s.at) in deep else 0.95), smooth=50)
    foot(m, body, 24, 0.2, pale)


def little_mushrooms(m, places, paint, material, light=times(STEM, 1.6)):
    stems, caps = Shape(), Shape()
    stems.open = True
    for x, z, high in places:
        rows = [lambda i, w=w, h=h: (w, h) for w, h in ((0.03 + 0.045 * high, 0), (0.015 + 0.025 * high, 0.78 * high))]
        stems.add(around(rows, 5).moved(x, 0, z))
        caps.lathe([(0.25 * high + 0.02, 0.7 * high), (0.19 * high, 0.9 * high), (0, high)], 8, centre=(x, z))
    pale = lambda s: mix(times(STEM, 2.2), light, 2.5 * s.height - 0.1)
    m.part("body", stems, pale, normals=lambda p: Vector((p.x, 0.5, p.z)))  # thin flesh is lit all through
    m.part("body", caps, paint, material, 60)


@model("MushroomStem.deco")
def small_mushrooms(m):
    high = 0.78 - 0.06 * m.variant
    places = ((0, 0, high), (0.24, 0.11, 0.6 * high), (-0.18, 0.2, 0.44 * high))
    little_mushrooms(m, places, cap_paint(CAPS[m.variant], 0.25), "body")


def veins(body, r):
    """Low ridges that wander up a ball of ten rows and fork. They turn where its skin does, so that they lie on it."""
    shape, tree = Shape(), BVHTree.FromBMesh(body.bm)
    shape.open = True

    def on_skin(a, b, out):
        way = Vector((cos(a) * cos(b), sin(b), sin(a) * cos(b)))
        return tree.ray_cast(Vector(), way)[0] + way * out * r

    def vein(angle, low, high, wide):
        rows = []
        for k in range(low, high + 1):
            b, t = pi * (k / 10 - 0.5), (k - low) / (high - low)
            half = wide * (1.05 - t) / cos(b)
            ridge = 0.014 * min(1, 4 - 4 * t)
            rows.append([on_skin(angle(t) + side * half, b, ridge - 0.016 * abs(side)) for side in (-1, 0, 1)])
        shape.loft(rows, caps=False, closed=False)

    for i in range(7):
        main = lambda t: tau * (i + 0.5) / 7 + 0.14 * sin(5 * t + 2 * i)
        vein(main, 3, 9, 0.05)
        side = 0.4 * (-1) ** i
        vein(lambda t: main((2 + 3 * t) / 6) + side * t, 5, 8, 0.03)
    return shape


@model("SporeSac.ball")
def sac(m):
    r = m.radius
    lobes = lambda a, h: 1 - 0.05 * (0.5 + 0.5 * cos(7 * a)) * max(0, 1 - abs(h) / r)
    body = Shape().lathe(
        [(max(0.02, r * 1.015 * cos(b)), r * 1.015 * sin(b)) for b in [pi * (k / 10 - 0.5) for k in range(11)]],
        28,
        radius=lobes,
    )
    skin = rgb("a89a4a")
    m.part(
        "body",
        body,
        lambda s: mix(times(skin, 0.75), times(STEM, 0.8), 0.8 * (0.5 + 0.5 * cos(7 * atan2(s.at[2], s.at[0])))),
        smooth=60,
    )
    m.part("overlay", veins(body, r), lambda s: mix(times(ROOT, 0.8), skin, 0.35), smooth=75)
    pores = Shape()
    pores.open = True
    dome = around([lambda i: (1, -0.3), lambda i: (0.8, 0.35), lambda i: (0.05, 0.6)], 7)
    for at, normal in on_faces(body, m.draw, 18, lambda f: max(0, f.normal.y)):
        stand = Vector((0, 1, 0)).rotation_difference(normal).to_matrix().to_4x4()
        pores.add(dome, Matrix.Translation(at) @ stand @ Matrix.Scale(m.draw.uniform(0.05, 0.12), 4))
    m.part("overlay", pores, lambda s: shining(2 * Vector(s.at).normalized().dot(s.normal) - 0.8), "glow", 75)


@model("Puffball.ball")
def puffball(m):
    r = m.radius
    body = Shape().ball((0, 0, 0), r * 1.0, detail=2)
    for v in body.bm.verts:
        v.co *= 1.015 - 0.05 * grain(v.co, 1.6 / r, m.variant)
    m.part(
        "body",
        body,
        lambda s: times(
            mix(rgb("cfc5a4"), rgb("a8926a"), grain(s.at, 1.4, 2)), (1.6 - 0.6 * min(1, s.height / 0.6)) * 0.85
        ),
        smooth=60,
    )
    bumps = Shape()
    for at, normal in on_faces(body, m.draw, 34, lambda f: max(0.0, f.normal.y + 0.1)):
        bumps.ball(at - normal * 0.02, m.draw.uniform(0.04, 0.09), detail=0)
    m.part("overlay", bumps, cast(rgb("a08a5c"), edge=1, cloud=0.4), smooth=60)


@model("GiantRoot.box")
def root_block(m):
    """Roots that have grown together side by side, and wind up."""
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    count, turn = 9, (0.5, -0.4, 0.6)[m.variant]
    deep = [m.draw.uniform(0.13, 0.24) for _ in range(count)]
    furrow = lambda i: deep[i // 5] if i % 5 == 0 else 0.045 if i % 5 in (1, 4) else 0

    def ring(t, wide):
        points = []
        for i in range(5 * count):
            a = tau * (i / 5 - 0.5) / count + turn * t
            out = wide * (1 - furrow(i)) / (abs(cos(a)) ** 6 + abs(sin(a)) ** 6) ** (1 / 6)
            points.append((x * out * cos(a), y * t, z * out * sin(a)))
        return points

    rows = ((0, 1), (0.2, 0.985), (0.4, 1), (0.6, 0.98), (0.8, 0.995), (0.93, 0.98), (0.98, 0.9), (1, 0.7), (1, 0.02))
    body = Shape().loft([ring(t, wide) for t, wide in rows])
    bark = lambda s: times(root(s), 0.85 + 0.6 * grain((s.at[0] * 3, s.height * 0.6, s.at[2] * 3), 1.2, m.variant))
    m.part("body", body, bark, smooth=50)
    m.part("overlay", threads(m, body, 5, 0.045, y, (count, turn)), stem, smooth=60)


@model("GiantRoot.log")
def lying_root(m):
    long, r = m.size[0], m.size[1] / 2
    knots = lambda a, h: 1 - 0.09 * (0.5 + 0.5 * sin(4 * a + 2.4 * h + m.variant))
    profile = [(0.93, -0.5), (1.02, -0.44), (1.025, -0.2), (1.02, 0.05), (1.025, 0.3), (1.0, 0.45), (0.9, 0.5)]
    body = Shape().lathe([(r * w, long * (h + 0.5)) for w, h in profile], 20, radius=knots)
    web = threads(m, body, 4, 0.05, long)
    for shape in (body, web):
        shape.moved(y=-long / 2).turned("z", 90).moved(y=r)
    m.part("body", body, root, smooth=60)
    for end in (-1, 1):
        year_rings(m, (end * (long / 2 + 0.006), r, 0), (end, 0, 0), 0.76 * r, rgb("9c7a52"), sides=8)
    m.part("overlay", web, stem, smooth=60)
    caps, tree = Shape(), BVHTree.FromBMesh(body.bm)
    for i in range(4):
        above = Vector((long * (0.2 * i - 0.3), 3 * r, 0.4 * r * (-1) ** i))
        at, normal = tree.ray_cast(above, Vector((0, -1, 0)))[:2]
        cap = Shape()
        mushroom_cap(cap, (0, 0, 0), 0.17 + 0.05 * (i % 2), 0.2, 9)
        stand = Vector((0, 1, 0)).rotation_difference(normal).to_matrix().to_4x4()
        caps.add(cap, Matrix.Translation(at) @ stand)
    m.part("overlay", caps, cap_paint(CAPS[m.variant], 0.2), smooth=55)


@model("GlowCap.deco")
def glow_cap(m):
    places = []
    for i, high in enumerate((0.56, 0.34, 0.26, 0.4)):
        a, d = 2.4 * i + m.variant, 0.0 if i == 0 else 0.24
        places.append((d * cos(a), d * sin(a), high))
    little_mushrooms(m, places, lambda s: shining(1.6 * s.normal[1] - 0.4), "glow", LIGHT)


@model("DeadTrunk.post")
def dead_trunk(m):
    r, y = m.radius, m.height
    body = trunk(m, 10, 0.11, top=0.98, twist=0.9, rings=4)
    bark = lambda s: times(mix(ROOT, STEM, 0.55 * grain((s.at[0] * 2, s.height * 0.5, s.at[2] * 2), 1.2)), 0.8)
    m.part("body", body, rooted(bark, 2.6), smooth=40)
    foot(m, body, 20, 0.25, bark, 0.9)
    m.part("overlay", threads(m, body, 4, 0.035, y, (10, 0.9)), stem, smooth=60)
    for i in range(5):  # shelves of fungus
        a, high = 2.1 * i + m.variant, y * (0.25 + 0.14 * i)
        at = (0.96 * r * cos(a), high, 0.96 * r * sin(a))
        profile = [(0.02, -0.1), (0.33 * r + 0.06, -0.02), (0.27 * r + 0.05, 0.07), (0.02, 0.13)]
        shelf = Shape().lathe(profile, 12).moved(*at)
        m.part("detail", shelf, cap_paint(CAPS[(m.variant + i) % 3], 0.3), smooth=60, at=at)


common.add(stone=rgb("8a7f66"), crate=times(ROOT, 1.1), trim=CAP, growth=rgb("7a6a2a"))
Kit("mycelium", LIGHT, "art/kits/mycelium.py").write()
