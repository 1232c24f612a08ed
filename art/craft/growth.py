"""What grows: trunks, roots, loose leaves, blades."""

from math import cos, sin, tau

from mathutils import Matrix, Vector
from mathutils.bvhtree import BVHTree

from paint import times
from shape import Shape, grain, on_faces, ring


def trunk(m, ridges, depth, top=0.97, twist=0.5, rings=5):
    """A post with deep furrows that wind up."""
    r, y = m.radius, m.height
    deep = [m.draw.uniform(0.5, 1) if i % 2 else 0 for i in range(ridges * 2)]

    def radius(angle, height):
        i = round(angle / tau * ridges * 2) % (ridges * 2)
        return 1 - depth * deep[i] * (0.75 + 0.5 * grain((i, height, m.variant), 0.9))

    profile = [(r * (1.0 + (top - 1) * k / rings), y * k / rings) for k in range(rings + 1)]
    return Shape().lathe(profile, ridges * 2, radius=radius).push(lambda p: wound(p, twist * p.y / max(y, 1)))


def wound(p, angle):
    return (p.x * cos(angle) - p.z * sin(angle), p.y, p.x * sin(angle) + p.z * cos(angle))


def rooted(paint, light=2.2):
    """Brightens the foot of a trunk: no light reaches it between its roots, and that darkness would spread up from
    there."""
    return lambda spot: times(paint(spot), light if spot.height < 0.01 else 1)


def roots(m, count, reach, height):
    """A skirt round the foot of a trunk that draws out into arms over the ground."""
    r, rings = m.radius, [[], [], [], []]
    # How high, then how far out an arm, its sides and the hollow between two arms are, and how broad the arm is.
    rows = ((-0.05 / height, reach, 1.16, 0.98, 0.36), (0.12, 1.28, 1.1, 0.96, 0.4), (0.42, 1.03, 0.95, 0.86, 0.3))
    for i in range(count):
        a = tau * (i + m.draw.uniform(-0.2, 0.2)) / count
        out, bend = m.draw.uniform(0.85, 1.15), m.draw.uniform(-0.3, 0.3)
        for points, (up, arm, side, hollow, broad) in zip(rings, (*rows, (1, 0.85, 0.8, 0.8, 0.3))):
            tip = (1 + (arm - 1) * out, a + bend * max(0, arm - 1))
            half = 0.5 * broad * tau / count
            for far, angle in ((side, a - half), tip, (side, a + half), (hollow, a + 0.5 * tau / count)):
                points.append((far * r * cos(angle), up * height, far * r * sin(angle)))
    return Shape().loft(rings, caps=False)


YEARS = ((1.0, 0.95), (0.84, 0.55), (0.7, 1.05), (0.5, 0.58), (0.34, 1.0), (0.08, 0.5))  # how far out, how light


def year_rings(m, at, over, wide, wood, sides=9):
    """What a saw left of a trunk."""
    turn = Vector((0, 1, 0)).rotation_difference(Vector(over)).to_matrix()
    off = Vector((0.15 * wide, 0, 0.08 * wide))  # the oldest ring lies beside the middle
    rows = [[Vector((x, 0, z)) * far + off * (1 - far) for _, x, z in ring(sides, wide)] for far, _ in YEARS]
    disc = Shape().loft([[Vector(at) + turn @ p for p in row] for row in rows], caps=False)
    disc.bm.verts.ensure_lookup_table()
    disc.bm.faces.new(list(disc.bm.verts)[: -sides - 1 : -1])
    disc.open = True
    light = {tuple(v.co): YEARS[i // sides][1] for i, v in enumerate(disc.bm.verts)}
    m.part("body", disc, lambda s: times(wood, light[tuple(s.at)]), smooth=40)


def threads(m, body, count, thick, tall, ridges=(0, 0), start=0.05, top=0.9):
    """Strands that climb an upright body, fork and cling to it. `ridges`: how many it has and how far they wind up:
    strands keep to the back of one, where nothing hollow lies below them."""
    shape, r = Shape(), m.radius
    tree = BVHTree.FromBMesh(body.bm)
    number, turn = ridges
    sway, reach = (0.1 * tau / number, 0.3 * tau / number) if number else (0.2, 0.6)

    def strand(angle, low, high, wide, steps):
        path = []
        for k in range(steps + 1):
            up = low + (high - low) * k / steps
            far = Vector((cos(angle(up)), 0, sin(angle(up))))
            found = tree.ray_cast(Vector((0, tall * up, 0)) + far * 4 * r, -far)[0]
            if found:
                path.append(found)
        if len(path) > 2:
            shape.tube(path, [wide * (1 - 0.7 * k / (len(path) - 1)) for k in range(len(path))], sides=3)

    for i in range(count):
        if number:
            a, bend = tau * (i * number // count) / number, turn
        else:
            a, bend = tau * (i + m.draw.uniform(-0.3, 0.3)) / count, m.draw.uniform(-0.7, 0.7)
        main = lambda up: a + bend * up + sway * sin(7 * up + 5 * a)
        high = m.draw.uniform(0.5, 1) * top
        strand(main, start, high, thick, 8)
        for side in (-1, 1):
            low, lean = start + (high - start) * m.draw.uniform(0.15, 0.6), side * m.draw.uniform(0.7, 1.2) * reach
            long = m.draw.uniform(0.12, 0.3)
            strand(lambda up: main(up) + lean * max(0, (up - low) / long) ** 0.7, low, low + long, 0.6 * thick, 4)
    return shape


def tiles(m, mass, count, length, wide=0.28, where=lambda face: 1.0, droop=lambda root, over: 0.0):
    """Leaves that lie on a mass like tiles, spread evenly at random; and which way each of their corners faces.
    `droop`: how far a leaf hangs down instead of standing off."""
    mass.outwards().bm.normal_update()
    loose, looks, tree, taken = Shape(), [], BVHTree.FromBMesh(mass.bm), []

    def leaf_at(face):
        middle, over = face
        aside = Vector([m.draw.uniform(-0.5, 0.5) for _ in range(3)])
        root, over = tree.find_nearest(middle + aside - over * aside.dot(over))[:2]
        hang = Vector((m.draw.gauss(0, 0.4) + 0.3 * root.x, -0.8, m.draw.gauss(0, 0.4) + 0.6 * root.z))
        lift = m.draw.uniform(0.15, 0.6) - droop(root, over)
        way = ((hang - over * hang.dot(over)).normalized() + over * lift).normalized()
        return root - way * 0.05, way, over

    spots = on_faces(mass, m.draw, 8 * count, where)
    m.draw.shuffle(spots)
    for i in range(count):
        offers = [leaf_at(spot) for spot in spots[8 * i : 8 * i + 8]]
        gap = lambda offer: min(((offer[0] + offer[1] * 0.5 * length - other).length for other in taken), default=0)
        root, way, over = max(offers, key=gap)
        taken.append(root + way * 0.5 * length)
        side, long = way.cross(over).normalized(), length * m.draw.uniform(0.8, 1.2)
        rims = [root + way * 0.42 * long + (side * s + over * 0.2) * wide * long for s in (1, -1)]
        a, b, c, d = (loose.bm.verts.new(p) for p in (root, rims[0], root + way * long, rims[1]))
        for face in ((a, b, c), (a, c, d)):
            loose.bm.faces.new(face)
        looks += [side.cross(way) + over + side * lean + Vector((0, 0.4, 0)) for lean in (0, 0.5, 0, -0.5)]
    keep_under(loose.bm)
    return loose, {tuple(v.co): look for v, look in zip(loose.bm.verts, looks)}


def keep_under(leaves):
    """A corner that comes through another leaf would be a dark speck on it, so it is cut off there."""
    tree, corners = BVHTree.FromBMesh(leaves), list(leaves.verts)
    for i in range(0, len(corners), 4):
        root, *others = (v.co for v in corners[i : i + 4])
        middle = root.lerp(others[1], 0.42)
        middle += (others[0] - root).cross(others[1] - root).normalized() * 0.001  # just off the leaf itself
        for corner in others:
            way = corner - middle
            if hit := tree.ray_cast(middle + way * 0.4, way, 0.58 * way.length)[0]:
                corner[:] = hit - way.normalized() * 0.01


def blossoms(m, mass, leaves, count, size, where, petal, heart):
    """Flowers on a mass, in front of all leaves around them; returns the places below them."""
    front, petals, hearts, feet, taken = BVHTree.FromBMesh(leaves.bm), Shape(), Shape(), [], []
    petals.open = hearts.open = True

    def rays(normal):
        side = normal.orthogonal().normalized()
        return [Matrix.Rotation(tau * k / 10, 3, normal) @ side for k in range(10)]

    def height(spot):
        at, normal = spot
        places = [at] + [at + way * far * size for way in rays(normal) for far in (0.5, 0.9)]
        return max(1 - (front.ray_cast(place + normal, -normal)[3] or 1) for place in places)

    def deepening(paint):
        """Dark down in the cup, light at its rim."""
        return lambda s: times(paint(s), 0.25 + min((s.at - foot).length for foot in feet) / size)

    spots = on_faces(mass, m.draw, 4 * count, where)
    for i in range(count):
        at, normal = min(spots[4 * i : 4 * i + 4], key=height)
        taken.append(at)
        foot, ways = at + normal * (height((at, normal)) + 0.005), rays(normal)
        feet.append(foot)
        for way in ways[::2]:
            middle, over = foot + (normal * 0.4 + way * 0.68) * size, normal.cross(way) * 0.45 * size
            corners = foot, middle - over, foot + (normal * 0.45 + way) * size, middle + over
            a, b, c, d = (petals.bm.verts.new(p) for p in corners)
            for face in ((a, b, c), (a, c, d)):  # folded along its middle
                petals.bm.faces.new(face)
        rim = [hearts.bm.verts.new(foot + (normal * 0.12 + way * 0.24) * size) for way in ways[1::2]]
        tip = hearts.bm.verts.new(foot + normal * 0.42 * size)
        for k in range(5):
            hearts.bm.faces.new((tip, rim[k], rim[(k + 1) % 5]))
    m.part("overlay", petals, deepening(petal), "foliage", 10)
    m.part("overlay", hearts, deepening(heart), "foliage", 80)
    return taken


def blades(m, count, length, width, spread, colour, bend=0.5, rows=3):
    """Leaves that rise from the middle and bend outwards."""
    shape = Shape()
    for i in range(count):
        a = tau * (i + m.draw.uniform(-0.3, 0.3)) / count
        out, side = Vector((cos(a), 0, sin(a))), Vector((-sin(a), 0, cos(a)))
        long, lean = length * m.draw.uniform(0.75, 1.0), spread * m.draw.uniform(0.7, 1.2)
        left, right = [], []
        for k in range(rows + 1):
            t = k / rows
            at = out * (0.03 + lean * t**1.4) + Vector((0, long * (t - bend * t * t), 0))
            half = width * (0.5 + 1.4 * t) * (1 - t) ** 0.8 + 0.004
            left.append(shape.bm.verts.new(at - side * half))
            right.append(shape.bm.verts.new(at + side * half))
        for k in range(rows):
            shape.bm.faces.new((left[k], right[k], right[k + 1], left[k + 1]))
    paint = lambda s: times(colour, 0.45 + 0.75 * min(1, s.height / length))
    m.part("body", shape, paint, material="foliage", normals=lambda p: Vector((p.x * 0.7, 0.8, p.z * 0.7)))
