"""The Crystal Canyon: layered and split; sand, rust, amber."""

from math import cos, sin, tau

from mathutils import Vector

from kit import Kit, model
from kits import common
from paint import cast, layered, mix, rgb, times
from shape import Shape, grain

SAND, RUST, AMBER, LIGHT = rgb("c08a55"), rgb("a3603a"), rgb("e09a2c"), rgb("ffb333")

layers = layered(
    (SAND, times(RUST, 0.9), times(SAND, 0.85), mix(SAND, rgb("d8b080"), 0.6), RUST),
    0.34,
    tilt=0.05,
    edge=1.3,
    cloud=0.3,
    foot=0.5,
)


def amber(spot):
    """Clear above, deep inside, darker at the foot."""
    c = mix(
        times(AMBER, 0.5), mix(AMBER, rgb("ffd080"), 0.35), 0.15 + 0.7 * grain(spot.at, 0.9, 2) + 0.35 * spot.normal[1]
    )
    return times(c, 0.5 + 0.5 * min(1, max(0, spot.height / 1.2)))


def crystals(m, role, shape):
    """Clear facets with hard edges: the crystal stage draws the light in them."""
    m.part(role, shape, amber, "glow", 12)


def terraces(m, outline, steps, sink, rows=None):
    """A block washed into layers: hard ones stand out, soft ones lie back."""
    y, shape = m.height, Shape()
    levels = [0] + sorted(y * (k + m.draw.uniform(-0.25, 0.25)) / steps for k in range(1, steps)) + [y]
    for i, (low, high) in enumerate(zip(levels, levels[1:])):
        k = 1 - sink * (0.25 if i % 2 == 0 else 1.0) * m.draw.uniform(0.6, 1.0)
        shape.prism([(px * k, pz * k) for px, pz in outline], low, high, top=1 - 0.25 * sink)
    return shape.bevel(0.035)


def broken(x, z, draw):
    """A rectangle whose corners are off."""
    a = [draw.uniform(0.1, 0.3) for _ in range(8)]
    return [
        (x, z * (1 - a[0])),
        (x * (1 - a[1]), z),
        (-x * (1 - a[2]), z),
        (-x, z * (1 - a[3])),
        (-x, -z * (1 - a[4])),
        (-x * (1 - a[5]), -z),
        (x * (1 - a[6]), -z),
        (x, -z * (1 - a[7])),
    ]


@model("Sandstone.box")
def sandstone(m):
    m.part("body", terraces(m, broken(m.size[0] / 2, m.size[2] / 2, m.draw), 6, 0.055), layers, smooth=15)


@model("Sandstone.post")
def sand_pillar(m):
    r = m.radius
    outline = [
        (1.01 * r * cos(a) * k, 1.01 * r * sin(a) * k)
        for a, k in [(tau * i / 12, m.draw.uniform(0.96, 1.0)) for i in range(12)]
    ]
    m.part("body", terraces(m, outline, 7, 0.05), layers, smooth=20)


@model("Mesa.box")
def mesa(m):
    x, z = m.size[0] / 2, m.size[2] / 2
    m.part("body", terraces(m, broken(x, z, m.draw), 5, 0.045), layers, smooth=15)
    scree = Shape()
    for i in range(12):
        a = tau * i / 12 + m.draw.uniform(-0.2, 0.2)
        far = 1 / max(abs(cos(a)), abs(sin(a)))
        scree.stone(
            (1.05 * x * cos(a) * far, 0.08, 1.06 * z * sin(a) * far), m.draw.uniform(0.12, 0.32), m.draw, cuts=8
        )
    m.part("base", scree.grounded(-0.05), cast(times(RUST, 0.9), edge=1.3, cloud=0.4), smooth=15)


@model("Hoodoo.post")
def hoodoo(m):
    """A hard stone keeps the rain off the soft ones below it."""
    r, y = m.radius, m.height
    body, steps = Shape(), 8
    for i in range(steps):
        low, high = y * i / steps, y * (i + 1) / steps
        wide = r * (1.01 if i % 2 == 0 else 0.93) * (1 - 0.025 * (i > steps / 2))
        body.lathe(
            [(wide * 0.96, low), (wide, low + 0.07), (wide, high - 0.07), (wide * 0.95, high)],
            14,
            start=0.4 * i,
            radius=lambda a, h, i=i: 1 - 0.03 * (0.5 + 0.5 * sin(3 * a + i)),
        )
    m.part("body", body, layers, smooth=35)
    cap = (
        Shape()
        .stone((0.1 * r * (m.variant - 1), y + 0.28 * r, 0), (1.32 * r, 0.55 * r, 1.2 * r), m.draw, cuts=16)
        .bevel(0.035)
    )
    m.part("crown", cap, cast(times(RUST, 0.75), edge=1.4, cloud=0.4), smooth=18)


def crystal(shape, root, tip, wide, sides=6, turn=0.0, shoulder=0.8):
    """A prism with a point above its shoulder, which is cut aslant. Its root must lie deep: it ends in a flat cut."""
    root, tip = Vector(root), Vector(tip)
    way = tip - root
    side = way.orthogonal().normalized()
    over = way.normalized().cross(side)
    rows = []
    for t, w in ((0, 0.9), (0.3, 1.0), (shoulder, 0.94)):
        rows.append(
            [
                root
                + way * (t + 0.05 * cos(tau * i / sides + turn) * (t > 0.5))
                + (side * cos(tau * i / sides + turn) + over * sin(tau * i / sides + turn)) * wide * w
                for i in range(sides)
            ]
        )
    rows.append(
        [
            tip + (side * cos(tau * i / sides + turn) + over * sin(tau * i / sides + turn)) * wide * 0.12
            for i in range(sides)
        ]
    )
    return shape.loft(rows)


@model("Crystal.post")
def crystal_post(m):
    r, y = m.radius, m.height
    body = (
        Shape()
        .lathe([(r * 1.02, 0), (r * 1.028, y * 0.14), (r * 1.028, y * 0.84), (r * 0.9, y)], 9, start=m.variant)
        .push(
            lambda p: (
                p.x,
                p.y if p.y < 0.7 * y else min(y, p.y - 0.035 * y * (1 + p.x / r) * (p.y > 0.8 * y and p.y < 0.9 * y)),
                p.z,
            )
        )
    )
    crystals(m, "body", body)
    shards = Shape()
    for i in range(5):
        a = tau * i / 5 + m.variant
        root = (0.85 * r * cos(a), -0.3, 0.85 * r * sin(a))
        crystal(shards, root, (1.3 * r * cos(a), m.draw.uniform(0.14, 0.32) * y, 1.3 * r * sin(a)), 0.17 * r, 6, a)
    crystals(m, "overlay", shards)


@model("Crystal.box")
def crystal_wall(m):
    """Prisms side by side."""
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body, count = Shape(), 5
    for i in range(count):
        left, right = -x + 2 * x * i / count, -x + 2 * x * (i + 1) / count
        high = y * (1.0, 0.93, 0.98, 0.9, 0.96)[(i + m.variant) % 5]
        middle, half = (left + right) / 2, (right - left) / 2 * 1.02
        outline = [
            (middle + half * px, z * pz)
            for px, pz in (
                (-1, -0.72),
                (-0.55, -1),
                (0.55, -1),
                (1, -0.72),
                (1, 0.72),
                (0.55, 1),
                (-0.55, 1),
                (-1, 0.72),
            )
        ]
        body.loft(
            [
                [
                    (min(max(px, -x), x), h + (0 if k == 0 else 0.05 * (px - middle) * (-1) ** i), pz)
                    for px, pz in outline
                ]
                for k, h in enumerate((0, high - 0.03))
            ]
        )
    crystals(m, "body", body)
    spikes = Shape()
    for i in range(6):
        px, sz = x * m.draw.uniform(-0.85, 0.85), 1 if i % 2 else -1
        crystal(
            spikes,
            (px, -0.3, sz * z * 0.8),
            (px + m.draw.uniform(-0.2, 0.2), m.draw.uniform(0.2, 0.45) * y, sz * z * 1.25),
            0.13,
            6,
            i,
        )
    crystals(m, "overlay", spikes)


@model("CrystalCluster.ball")
def cluster(m):
    r = m.radius
    core = Shape().stone((0, 0, 0), r, m.draw, cuts=26, depth=0.985, uneven=0.03)
    crystals(m, "body", core)
    spikes = Shape()
    for group in range(3):
        a, y = tau * group / 3 + m.variant + m.draw.uniform(-0.3, 0.3), (0.95, 0.82, 0.75)[group]
        flat = (1 - y * y) ** 0.5
        heart = Vector((flat * cos(a), y, flat * sin(a)))
        side = heart.orthogonal().normalized()
        for i in range(3):  # a tall one, and small ones that lean away from it
            b = 2.2 * i + a
            aside = (side * cos(b) + heart.cross(side) * sin(b)) * (0.24 if i else 0)
            high, wide = (m.draw.uniform(1.12, 1.25), 0.085) if i else (m.draw.uniform(1.4, 1.5), 0.125)
            tip = (heart + aside * 1.7).normalized() * high * r
            crystal(spikes, (heart + aside).normalized() * r * 0.8, tip, r * wide, 5, a + i, shoulder=0.62)
    crystals(m, "overlay", spikes)


@model("Shard.deco")
def shard(m):
    shape = Shape()
    for i in range(4):
        a, d = 2.4 * i + m.variant, 0.14 * (i > 0) + 0.04 * i
        high = 0.72 if i == 0 else m.draw.uniform(0.2, 0.42)
        crystal(
            shape,
            (d * cos(a), -0.03, d * sin(a)),
            ((d + 0.1) * cos(a), high, (d + 0.1) * sin(a)),
            0.05 + 0.07 * high,
            5,
            a,
        )
    crystals(m, "body", shape.grounded(-0.04))


common.add(stone=mix(SAND, RUST, 0.35), crate=rgb("6b4a30"), trim=AMBER)
Kit("crystal_canyon", LIGHT, "art/kits/crystal_canyon.py").write()
