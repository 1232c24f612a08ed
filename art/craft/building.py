"""What people put together: courses of stone, plates on walls, rings around posts."""

from math import cos, pi, sin, tau

from shape import Shape

OVERLAP = 0.004  # of stones in a wall: if they only touched, one could see between them


def courses(draw, size, rows, joints=1, sink=0.02, low=0.0):
    """A wall of long blocks, each a little out of line. Joints lie over the middle of a stone below."""
    x, height, z = size[0] / 2, size[1], size[2] / 2
    wall = Shape()
    for row in range(rows):
        bottom, top = low + (height - low) * row / rows, low + (height - low) * (row + 1) / rows
        cuts = (
            [-x]
            + [
                x * (2 * (k + (0.75 if row % 2 else 1.0)) / (joints + 1) - 1 + draw.uniform(-0.06, 0.06))
                for k in range(joints)
            ]
            + [x]
        )
        for left, right in zip(cuts, cuts[1:]):
            back = [draw.uniform(0, sink) for _ in range(2)]
            wall.box(
                (left, bottom, -z + back[0]),
                (right + (OVERLAP if right < x else 0), top + (OVERLAP if row < rows - 1 else 0), z - back[1]),
            )
    return wall


def on_sides(make, z):
    """`make(shape, low, high, sign)` for the front and the back at z: low and high are depths from 0 outwards."""
    shape = Shape()
    for sign in (1, -1):
        make(
            shape,
            lambda a, b, sign=sign: (min(sign * (z + a), sign * (z + b)), max(sign * (z + a), sign * (z + b))),
            sign,
        )
    return shape


def bars(shape, rectangles, depths):
    """Flat bars on a wall: (left, bottom, right, top) between two depths."""
    low, high = depths
    for left, bottom, right, top in rectangles:
        shape.box((left, bottom, low), (right, top, high))
    return shape


def meander(left, bottom, width, height, count):
    """The Greek key, as bars."""
    out, step, t = [], width / count, height * 0.17
    for i in range(count):
        x, w = left + i * step, step * 0.94
        out += [
            (x, bottom, x + t, bottom + height),
            (x + t, bottom + height - t, x + w - t, bottom + height),
            (x + w - t, bottom + t * 1.9, x + w, bottom + height),
            (x + t * 2.4, bottom + t * 1.9, x + w - t, bottom + t * 2.9),
            (x + t * 2.4, bottom + t * 2.9, x + t * 3.4, bottom + height - t * 2),
        ]
    return out


def band(radius, low, high, out=0.03, sides=16, start=0.0, soft=0.02):
    """A ring around a post."""
    return Shape().lathe(
        [(radius * 0.98, low), (radius + out, low + soft), (radius + out, high - soft), (radius * 0.98, high)],
        sides,
        start=start,
    )


def lids(long, radius, sides=10):
    """For both ends of an upright pipe with its middle at 0: a ring, and a hub in the hollow of the ring."""
    shape, steps = Shape(), ((0.84, 0), (0.8, 0.03), (0.62, 0.03), (0.58, 0.008), (0.24, 0.008), (0.2, 0.045))
    for end in (-1, 1):
        shape.lathe([(radius * wide, end * (long / 2 + high)) for wide, high in steps], sides)
    return shape


def disc(centre, radius, low, high, sides=16):
    """A round plate that looks along z."""
    x, y = centre
    return Shape().loft(
        [
            [(x + radius * cos(tau * i / sides), y + radius * sin(tau * i / sides), z) for i in range(sides)]
            for z in (low, high)
        ]
    )


def spokes(make, count, start=0.0):
    """Copies around the upright axis; `make(i)` gives one that lies towards +x."""
    shape = Shape()
    for i in range(count):
        shape.add(make(i).turned("y", -360 * i / count - start * 180 / pi))
    return shape


def fluted(count, depth):
    """For lathes with twice as many sides: every other corner lies deeper."""
    return lambda angle, height: 1 - depth * (round(angle / tau * count * 2) % 2)


def wave(count, depth):
    return lambda angle, height: 1 - depth * (0.5 + 0.5 * sin(count * angle))


def lumps(m, triangles=430):
    """A heap of soft masses that fills its box."""
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    heap = Shape().box((-x * 0.93, 0, -z * 0.93), (x * 0.93, y * 0.94, z * 0.93))
    for i in range(16):
        px, pz = x * (-0.62 + 0.42 * (i % 4)), z * (0.55 if i // 4 % 2 else -0.55)
        size = 0.5 * z * m.draw.uniform(0.9, 1.15)
        high = y * (0.2 + 0.6 * (i // 8)) + m.draw.uniform(-0.1, 0.1)
        heap.ball((px, high, pz), (size * 1.15, size * 0.8, size), detail=1)
    heap.melt(0.11, triangles)
    heap.push(lambda p: (min(max(p.x, -x), x), min(max(p.y, 0), y), min(max(p.z, -z), z)))
    heap.bm.normal_update()
    return heap


def cut(corners, side):
    """The part of a flat outline where `side` is above 0."""
    out = []
    for a, b in zip(corners, corners[1:] + corners[:1]):
        here, there = side(a), side(b)
        if here >= 0:
            out.append(a)
        if here * there < 0:
            out.append(tuple(x + (y - x) * (here / (here - there)) for x, y in zip(a, b)))
    return out


def coals(draw, outline, places, low, high):
    """Broken lumps that fill an outline of (x, z), each up to its neighbours, around `places`."""
    heap = Shape()
    for x, z in places:
        cell = outline
        for a, b in places:
            if (a, b) != (x, z):
                cell = cut(cell, lambda p: (x - a) * (2 * p[0] - x - a) + (z - b) * (2 * p[1] - z - b))
        rise, lean = high * draw.uniform(0.75, 1.2), (draw.uniform(-0.25, 0.25), draw.uniform(-0.25, 0.25))
        rings = []
        for share, up in ((0.95, 0), (0.87, 0.6), (0.58, 1)):
            ring = []
            for px, pz in cell:
                far = share * (draw.uniform(0.85, 1.07) if up else 1)
                dx, dz = far * (px - x), far * (pz - z)
                ring.append((x + dx, low + up * (rise + lean[0] * dx + lean[1] * dz), z + dz))
            rings.append(ring)
        heap.loft(rings)
    return heap
