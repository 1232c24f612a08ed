"""The Mycelium: swollen and gilled; pale stems, ochre caps, a little light from within."""

from math import atan2, cos, pi, sin, tau

from mathutils import Vector

from growth import roots, threads, trunk
from kit import Kit, model
from kits import common
from paint import cast, mix, rgb, times
from shape import Shape, grain, on_faces

STEM, CAP, ROOT, LIGHT = rgb("b3a98a"), rgb("b08428"), rgb("5b4630"), rgb("e6ff59")

stem = cast(STEM, edge=1.2, cloud=0.4, foot=0.4, scale=1.6)
root = cast(ROOT, edge=1.5, cloud=0.6, foot=0.55)
glow = lambda spot: LIGHT


def cap_paint(colour, size):
    """Darker towards the rim, with pale flakes."""

    def paint(spot):
        flakes = grain(spot.at, 3.2 / size, 3) > 0.66
        c = times(colour, 0.65 + 0.5 * max(0, spot.normal[1]) + 0.3 * grain(spot.at, 0.9 / size, 5))
        return mix(c, times(STEM, 0.9), 0.55 * flakes * max(0, spot.normal[1]))

    return paint


CAPS = (CAP, rgb("9a5a2a"), rgb("a89a3a"))


def mushroom_cap(shape, gills, centre, wide, high, lean=0.0, sides=22, flat=0.0):
    """A dome with a rolled rim, and gills below it."""
    x, y, z = centre
    profile = [
        (0.16, -0.1),
        (0.55, -0.05),
        (0.9, -0.16),
        (1.0, -0.12),
        (1.0, 0.02),
        (0.9, 0.36 - flat),
        (0.68, 0.68 - flat),
        (0.38, 0.9 - flat),
        (0.02, 1.0 - flat),
    ]
    one = Shape().lathe([(wide * w, high * h) for w, h in profile], sides)
    shape.add(one.turned("z", lean).moved(x, y, z))
    count = sides
    under = Shape()
    for i in range(count):
        a = tau * (i + 0.5) / count
        c, s = cos(a), sin(a)
        under.bm.faces.new(
            [
                under.bm.verts.new(p)
                for p in (
                    (0.2 * wide * c, -0.12 * high, 0.2 * wide * s),
                    (0.86 * wide * c, -0.16 * high, 0.86 * wide * s),
                    (0.8 * wide * c, -0.34 * high, 0.8 * wide * s),
                    (0.2 * wide * c, -0.3 * high, 0.2 * wide * s),
                )
            ]
        )
    gills.add(under.turned("z", lean).moved(x, y, z))


@model("MushroomStem.post")
def mushroom(m):
    r, y = m.radius, m.height
    swell = lambda a, h: 1 - 0.03 * (0.5 + 0.5 * sin(5 * a + 2 * h))
    # It ends in a bud: low ones have no other cap, tall ones hide it in theirs.
    profile = [
        (1.02, 0),
        (1.0, 0.3),
        (0.95, 0.7),
        (0.92, 0.8),
        (1.02, 0.81),
        (0.97, 0.94),
        (0.8, 0.985),
        (0.02, 1),
    ]
    bud = cap_paint(CAPS[m.variant], r)
    m.part(
        "body",
        Shape().lathe([(r * wide, y * high) for wide, high in profile], 24, radius=swell),
        lambda spot: (bud if spot.height > 0.805 * y else stem)(spot),
        smooth=60,
    )
    cap, gills = Shape(), Shape()
    mushroom_cap(
        cap,
        gills,
        (0, y + 0.08 * r, 0),
        (2.05, 1.85, 2.2)[m.variant] * r,
        (1.5, 1.65, 1.2)[m.variant] * r,
        (3, -4, 0)[m.variant],
        26,
    )
    m.part("crown", cap, cap_paint(CAPS[m.variant], r), smooth=55)
    m.part("crown", gills, lambda s: times(STEM, 0.55), "foliage", normals=lambda p: Vector((p.x, -0.5 * r, p.z)))
    spots = Shape()
    for i in range(7):
        a = tau * i / 7
        spots.ball((1.3 * r * cos(a), y - 0.1 * r, 1.3 * r * sin(a)), 0.055 * r, detail=0)
    m.part("crown", spots, glow, "glow", 60)
    collar = (
        Shape()
        .lathe(
            [(0.97 * r, -0.12), (1.22 * r, -0.5 * r), (1.16 * r, -0.52 * r), (0.94 * r, -0.3 * r)],
            20,
            radius=lambda a, h: 1 + 0.04 * sin(6 * a),
        )
        .moved(y=y)
    )
    m.part("crown", collar, stem, smooth=50)
    m.part("base", roots(m, 6, 1.55, 0.55 * r), root, smooth=60)


@model("MushroomStem.deco")
def small_mushrooms(m):
    stems, caps = Shape(), Shape()
    for i, (x, z, high) in enumerate(((0, 0, 0.78), (0.22, 0.1, 0.46), (-0.16, 0.18, 0.34))):
        high *= 1 - 0.08 * m.variant
        stems.tube([(x, -0.02, z), (x * 1.1, high * 0.8, z * 1.1)], [0.06 * high + 0.02, 0.045 * high + 0.012], sides=5)
        caps.lathe(
            [(0.02, high * 0.76), (0.3 * high, high * 0.72), (0.22 * high, high * 0.92), (0.01, high)],
            6,
            centre=(x * 1.1, z * 1.1),
        )
    m.part("body", stems, stem, smooth=60)
    m.part("body", caps, cap_paint(CAPS[m.variant], 0.25), smooth=60)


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
    veins = Shape()
    for i in range(7):
        a = tau * (i + 0.5) / 7
        veins.tube(
            [
                (1.01 * r * cos(a) * cos(b), 1.01 * r * sin(b), 1.01 * r * sin(a) * cos(b))
                for b in (-0.4, 0.0, 0.4, 0.8, 1.2, 1.45)
            ],
            [0.07, 0.07, 0.06, 0.05, 0.04, 0.03],
            sides=4,
        )
    m.part("overlay", veins, root, smooth=60)
    pores = Shape()
    for at, normal in on_faces(body, m.draw, 26, lambda f: max(0, f.normal.y)):
        pores.ball(at, m.draw.uniform(0.05, 0.11), detail=0)
    m.part("overlay", pores, glow, "glow", 60)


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
            mix(rgb("cfc5a4"), rgb("a8926a"), grain(s.at, 1.4, 2)), (0.55 + 0.45 * min(1, s.height / 0.6)) * 0.85
        ),
        smooth=60,
    )
    bumps = Shape()
    for at, normal in on_faces(body, m.draw, 34, lambda f: max(0.0, f.normal.y + 0.1)):
        bumps.ball(at - normal * 0.02, m.draw.uniform(0.04, 0.09), detail=0)
    m.part("overlay", bumps, cast(rgb("a08a5c"), edge=1, cloud=0.4), smooth=60)


@model("GiantRoot.box")
def root_block(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body = Shape()
    for i in range(4):
        sx, sz = (1, 1, -1, -1)[i], (1, -1, -1, 1)[i]
        path = []
        for k in range(7):
            t = k / 6
            a = 0.16 * sin(2.2 * t * pi + i)
            path.append((sx * x * (0.53 + a * 0.22), y * t, sz * z * (0.53 - a * 0.2)))
        body.loft(
            [
                [(px + 0.49 * x * cos(q), py, pz + 0.49 * z * sin(q)) for q in [tau * j / 10 for j in range(10)]]
                for px, py, pz in path
            ]
        )
    body.box((-x * 0.8, 0.0, -z * 0.8), (x * 0.8, y * 0.985, z * 0.8))
    body.box((-x * 0.98, 0.0, -z * 0.55), (x * 0.98, y * 0.95, z * 0.55)).box(
        (-x * 0.55, 0.0, -z * 0.98), (x * 0.55, y * 0.95, z * 0.98)
    )
    body.push(lambda p: (min(max(p.x, -x), x), min(max(p.y, 0), y), min(max(p.z, -z), z)))
    m.part("body", body, root, smooth=50)
    m.part("overlay", threads(m, body, 5, 0.045, y), stem, smooth=60)


@model("GiantRoot.log")
def lying_root(m):
    long, r = m.size[0], m.size[1] / 2
    knots = lambda a, h: 1 - 0.09 * (0.5 + 0.5 * sin(4 * a + 2.4 * h + m.variant))
    profile = [(0.93, -0.5), (1.02, -0.44), (1.025, -0.2), (1.02, 0.05), (1.025, 0.3), (1.0, 0.45), (0.9, 0.5)]
    body = Shape().lathe([(r * w, long * (h + 0.5)) for w, h in profile], 26, radius=knots)
    web = threads(m, body, 4, 0.05, long)
    for shape in (body, web):
        shape.moved(y=-long / 2).turned("z", 90).moved(y=r)
    m.part("body", body, root, smooth=60)
    m.part("overlay", web, stem, smooth=60)
    caps, gills = Shape(), Shape()
    for i in range(4):
        px, pz = long * (0.2 * i - 0.3), 0.4 * r * (-1) ** i
        mushroom_cap(caps, gills, (px, 1.85 * r, pz), 0.17 + 0.05 * (i % 2), 0.2, 0, 9)
    m.part("overlay", caps, cap_paint(CAPS[m.variant], 0.2), smooth=55)


@model("GlowCap.deco")
def glow_cap(m):
    stems, caps = Shape(), Shape()
    for i in range(4):
        a, d = 2.4 * i + m.variant, 0.0 if i == 0 else 0.24
        high = (0.56, 0.34, 0.26, 0.4)[i]
        x, z = d * cos(a), d * sin(a)
        stems.tube([(x, -0.02, z), (x, high * 0.8, z)], [0.035, 0.022], sides=4)
        caps.lathe([(0.24 * high + 0.02, high * 0.72), (0.2 * high, high * 0.92), (0.01, high)], 7, centre=(x, z))
    m.part("body", stems, stem, smooth=60)
    m.part("body", caps, glow, "glow", 60)


@model("DeadTrunk.post")
def dead_trunk(m):
    r, y = m.radius, m.height
    body = trunk(m, 10, 0.11, top=0.98, twist=0.9, rings=4)
    m.part(
        "body",
        body,
        lambda s: times(mix(ROOT, STEM, 0.55 * grain((s.at[0] * 2, s.height * 0.5, s.at[2] * 2), 1.2)), 0.8),
        smooth=40,
    )
    m.part("base", roots(m, 6, 1.7, 0.8 * r), root, smooth=60)
    m.part("overlay", threads(m, body, 4, 0.035, y), stem, smooth=60)
    for i in range(5):  # shelves of fungus
        a, high = 2.1 * i + m.variant, y * (0.25 + 0.14 * i)
        at = (0.96 * r * cos(a), high, 0.96 * r * sin(a))
        shelf = (
            Shape().lathe([(0.02, -0.05), (0.3 * r + 0.06, -0.02), (0.32 * r + 0.06, 0.03), (0.02, 0.1)], 12).moved(*at)
        )
        m.part("detail", shelf, cap_paint(CAPS[(m.variant + i) % 3], 0.3), smooth=60, at=at)


common.add(stone=rgb("8a7f66"), crate=times(ROOT, 1.1), trim=CAP, growth=rgb("7a6a2a"))
Kit("mycelium", LIGHT, "art/kits/mycelium.py").write()
