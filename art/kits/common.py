"""The seven kinds that every kit holds, in the masses of its biome."""

from math import sqrt

from kit import model
from paint import cast, grown_over, times
from shape import Shape, grain, ring, rounded


def add(stone, crate, trim, growth=None, dust=None, glow=False):
    """Linear colours: what is quarried, what is built, the bands around it, and what lies on top of stones."""
    quarried = cast(stone, edge=1.35, cloud=0.5)
    overgrown, over = quarried, growth or dust
    if over:
        overgrown = grown_over(quarried, cast(over, foot=0.8, edge=1.2), amount=0.8, scale=1.1, sharp=not dust)
    built, banded = cast(crate, edge=2.2, cloud=0.25), cast(trim, edge=2.0)

    @model("Boulder.ball")
    def boulder(m):
        r = m.radius
        rock = Shape().stone((0, 0, 0), r, m.draw, cuts=22 + 3 * m.variant, depth=0.975).bevel(0.03)
        m.part("body", rock, overgrown, smooth=20)

    @model("Rock.ball")
    def rock(m):
        r = m.radius
        m.part(
            "body",
            Shape().stone((0, 0, 0), r, m.draw, cuts=22 + m.variant, depth=0.985).bevel(0.025),
            overgrown,
            smooth=20,
        )

    @model("Slab.box")
    def slab(m):
        x, y, z = (s / 2 for s in m.size)
        broken = [
            (x * a, z * b)
            for a, b in ((1, 0.72), (0.8, 1), (-0.86, 1), (-1, 0.8), (-1, -0.9), (-0.9, -1), (0.75, -1), (1, -0.6))
        ]
        lower = Shape().prism(broken, 0, y * 1.05)
        upper = Shape().prism([(px * 0.985, pz * 0.97) for px, pz in broken], y * 1.05, 2 * y, top=0.97)
        if m.variant == 1:
            upper.turned("y", 180)
        body = lower.add(upper).bevel(0.03)
        m.part("body", body, overgrown, smooth=15)

    @model("Crate.box")
    def crate_(m):
        x, y, z = m.size[0] / 2, m.size[1], m.size[2] / 2
        inset = 0.06
        body = Shape().box((-x + inset, 0, -z + inset), (x - inset, y - 0.03, z - inset))
        posts, wide = Shape(), 0.2
        for sx in (-1, 1):
            for sz in (-1, 1):
                posts.box(
                    sorted_box(sx * x, sx * (x - wide), 0, sz * z, sz * (z - wide))[0],
                    sorted_box(sx * x, sx * (x - wide), y, sz * z, sz * (z - wide))[1],
                )
        for low, high in ((0.0, 0.16), (y - 0.16, y)):
            for sz in (-1, 1):
                posts.box((-x + wide, low, min(sz * z, sz * (z - 0.1))), (x - wide, high, max(sz * z, sz * (z - 0.1))))
            for sx in (-1, 1):
                posts.box((min(sx * x, sx * (x - 0.1)), low, -z + wide), (max(sx * x, sx * (x - 0.1)), high, z - wide))
        body.add(posts)
        m.part("body", body.bevel(0.022), built, smooth=15)
        bands, arrows = Shape(), Shape()
        if m.variant == 0:  # a lid
            bands.prism(rounded(2 * x - 0.5, 2 * z - 0.5, 0.1), y - 0.04, y + 0.012)
        for sz in (-1, 1):
            at = sz * (z - inset)
            if m.variant == 1:  # two straps
                for px in (-0.4 * x, 0.4 * x):
                    bands.box(
                        (px - 0.07, 0.16, min(at, at + sz * 0.045)), (px + 0.07, y - 0.16, max(at, at + sz * 0.045))
                    )
            else:  # a plate that says which side is up
                bands.plate(
                    [(px, y / 2 + py) for px, py in rounded(0.9 * x, 0.4 * y, 0.08)],
                    min(at, at + sz * 0.04),
                    max(at, at + sz * 0.04),
                )
                deep = sorted((at + sz * 0.02, at + sz * 0.046))
                for px in (-0.2 * x, 0.2 * x):
                    arrow = ((-0.04, -0.07), (0.04, -0.07), (0.04, 0.04), (0.11, 0.04))
                    arrow += ((0, 0.14), (-0.11, 0.04), (-0.04, 0.04))
                    arrows.plate([(px + ax * x, (0.5 + ay) * y) for ax, ay in arrow], *deep)
                arrows.box((-0.33 * x, 0.37 * y, deep[0]), (0.33 * x, 0.4 * y, deep[1]))
        m.part("overlay", bands.bevel(0.015), banded, material="metal", smooth=15)
        if m.variant != 1:
            m.part("overlay", arrows, lambda spot: times(crate, 0.3), smooth=15)
        if m.variant != 0:  # joints between its boards
            joints, count, end = Shape(), 5, x - 0.1
            joints.open = True
            for i in range(1, count):
                at = (2 * i / count - 1) * (z - 0.1)
                sides = (at + 0.007, at - 0.007)
                joints.loft([[(px, y - 0.026, pz) for pz in sides] for px in (-end, end)], caps=False, closed=False)
            m.part("overlay", joints, lambda spot: times(crate, 0.15), smooth=15)

    @model("Wall.box")
    def wall(m):
        x, y, z = m.size[0] / 2, m.size[1], m.size[2] / 2
        body = Shape().box((-x, 0, -z), (x, 0.3, z)).box((-x, 0.3, -z + 0.025), (x, y - 0.22, z - 0.025))
        body.box((-x, y - 0.22, -z), (x, y, z))
        m.part("body", body.bevel(0.03), quarried, smooth=15)
        panels, count = Shape(), 3 + m.variant
        for i in range(count):
            left = -x + 2 * x * (i + 0.12) / count
            for sz in (-1, 1):
                at = sz * (z - 0.025)
                panels.box(
                    (left, 0.5, min(at, at + sz * 0.035)),
                    (left + 2 * x * 0.76 / count, y - 0.42, max(at, at + sz * 0.035)),
                )
        m.part("overlay", panels.bevel(0.02), banded, smooth=15)

    @model("Pillar.post")
    def pillar(m):
        r, y = m.radius, m.height
        sides = 8 if m.variant == 0 else 12
        body = Shape().lathe([(r * 1.02, 0), (r * 1.01, y * 0.55), (r * 0.985, y)], sides, start=3.1416 / sides)
        m.part("body", body.bevel(0.035), quarried, smooth=15)
        plinth = (
            Shape()
            .prism(rounded(2.25 * r, 2.25 * r, 0.25 * r), 0, 0.24)
            .prism(rounded(2.1 * r, 2.1 * r, 0.3 * r), 0.24, 0.36)
        )
        m.part("base", plinth.bevel(0.03), quarried, smooth=15)
        head = (
            Shape()
            .prism(rounded(2.1 * r, 2.1 * r, 0.3 * r), -0.3, -0.14)
            .prism(rounded(2.3 * r, 2.3 * r, 0.25 * r), -0.14, 0.02)
        )
        m.part("crown", head.moved(y=y).bevel(0.03), quarried, smooth=15)
        bands = Shape()
        for share in (0.3, 0.62):
            bands.lathe(
                [
                    (r * 1.0, y * share),
                    (r * 1.05, y * share + 0.03),
                    (r * 1.05, y * share + 0.15),
                    (r * 1.0, y * share + 0.18),
                ],
                sides,
                start=3.1416 / sides,
            )
        m.part("overlay", bands, banded, material="metal", smooth=15)

    @model("Rock.deco")
    def rocks(m):
        heap = Shape()
        places = [(0, 0, 0.3)] + [
            (x, z, m.draw.uniform(0.1, 0.17)) for _, x, z in ring(2 + m.variant, 0.34, m.draw.random() * 6)
        ]
        for x, z, r in places:
            heap.stone((x, r * 0.5, z), (r * 1.15, r * 0.9, r), m.draw, cuts=9)
        m.part("body", heap.grounded(), overgrown, smooth=12)


def on_foot(ball, r):
    """Rooms put a ball anywhere between half sunk and hardly touching the floor, so it stands on a foot that goes
    straight down."""
    start = -0.3
    wide = sqrt(1 - start**2)

    def stand(p):
        y = p.y / p.length
        if y >= start:
            return p
        flat = sqrt(p.x**2 + p.z**2) or 1.0
        down = (start - y) / (1 + start)  # the lower half of this becomes the sole
        lumps = 1 - min(1, 2 * down) * (0.02 + 0.16 * grain((p.x / flat, 0, p.z / flat), 3.1, 4))
        out = r * wide * lumps * min(1, 2.4 * (1 - down))
        return (p.x / flat * out, r * (start - (1 + start) * min(1, 1.9 * down)), p.z / flat * out)

    return ball.push(stand)


def foot_stones(r, draw, count=8):
    """What broke off and lies round it."""
    stones = Shape()
    for _, x, z in ring(count, 0.95 * r, draw.random()):
        size = r * draw.uniform(0.14, 0.26)
        stones.stone((x, -r * draw.uniform(0.78, 0.9), z), (size, 1.2 * size, size), draw, cuts=8)
    return stones


def sorted_box(x0, x1, y, z0, z1):
    """The two corners of a box between these places."""
    return (min(x0, x1), 0, min(z0, z1)), (max(x0, x1), y, max(z0, z1))
