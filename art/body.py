"""Bodies out of stacked rings: every limb is a skin over horizontal outlines."""

from math import cos, copysign, sin, sqrt, tau


def mix(a, b, t):
    return tuple(x + (y - x) * t for x, y in zip(a, b))


class Ring:
    """An outline at a height: centre, half width and half depth; `square` from 1 (an ellipse) to 0 (a box)."""

    def __init__(self, y, width, depth, x=0.0, z=0.0, square=0.75, colour=None):
        self.values = (x, y, z, width, depth, square)
        self.colour = colour


class Shape:
    """Triangles of one material, with colours and up to two bones for each vertex."""

    def __init__(self):
        self.positions, self.normals, self.colours, self.weights, self.triangles = [], [], [], [], []

    def loft(self, rings, colour, bones, sides, steps, arc=(0.0, 1.0), caps=True):
        """`bones(y)` gives [(bone, weight), …]. Rings run from top to bottom."""
        rows = []
        for i in range(len(rings) - 1):
            for step in range(steps):
                rows.append(self.between(rings, i, step / steps, colour))
        rows.append((rings[-1].values, rings[-1].colour or colour))
        first, closed = len(self.positions), arc == (0.0, 1.0)
        count = sides if closed else sides + 1
        for (x, y, z, width, depth, square), paint in rows:
            for i in range(count):
                angle = tau * (arc[0] + (arc[1] - arc[0]) * i / sides)
                c, s = sin(angle), cos(angle)  # starts in front, goes to the left hand
                px = x + width * copysign(abs(c) ** square, c)
                pz = z + depth * copysign(abs(s) ** square, s)
                self.vertex((px, y, pz), paint, bones(y))
        for row in range(len(rows) - 1):
            for i in range(count if closed else sides):
                a, b = first + row * count + i, first + row * count + (i + 1) % count
                self.triangles += [(a, a + count, b), (b, a + count, b + count)]
        if caps:
            for row, way in ((0, 1), (len(rows) - 1, -1)):
                (x, y, z, *_), paint = rows[row]
                middle = self.vertex((x, y, z), paint, bones(y))
                for i in range(count if closed else sides):
                    a, b = first + row * count + i, first + row * count + (i + 1) % count
                    self.triangles.append((middle, a, b) if way == 1 else (middle, b, a))

    @staticmethod
    def between(rings, i, t, colour):
        """Rings on a smooth curve; a colour changes at its ring."""
        p = [rings[max(0, min(len(rings) - 1, k))].values for k in (i - 1, i, i + 1, i + 2)]
        values = tuple(0.5 * (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * t * t +
                              (3 * b - a - 3 * c + d) * t ** 3) for a, b, c, d in zip(*p))
        return values, rings[i].colour or colour

    def vertex(self, position, colour, weights):
        self.positions.append(position)
        self.colours.append(colour)
        self.weights.append(weights)
        return len(self.positions) - 1

    def ball(self, centre, radii, colour, bone, sides, rows):
        """An ellipsoid."""
        x, y, z = centre
        rings = []
        for i in range(rows + 1):
            height = cos(i / rows * tau / 2)
            out = max(sqrt(max(0, 1 - height * height)), 0.02)
            rings.append(Ring(y + radii[1] * height, radii[0] * out, radii[2] * out, x, z, 1))
        self.loft(rings, colour, lambda _: [(bone, 1)], sides, 1)

    def finish(self):
        """Normals from the triangles around each vertex; corners at one place and of one colour share them."""
        sums = {}
        keys = [(tuple(round(v, 4) for v in p), c) for p, c in zip(self.positions, self.colours)]
        kept = []
        for a, b, c in self.triangles:
            u = [q - p for p, q in zip(self.positions[a], self.positions[b])]
            v = [q - p for p, q in zip(self.positions[a], self.positions[c])]
            n = (u[1] * v[2] - u[2] * v[1], u[2] * v[0] - u[0] * v[2], u[0] * v[1] - u[1] * v[0])
            if sum(k * k for k in n) < 1e-16:
                continue
            kept.append((a, b, c))
            for corner in (a, b, c):
                old = sums.get(keys[corner], (0, 0, 0))
                sums[keys[corner]] = tuple(p + q for p, q in zip(old, n))
        self.triangles = kept
        for key in keys:
            n = sums.get(key, (0, 1, 0))
            length = sqrt(sum(k * k for k in n)) or 1
            self.normals.append(tuple(k / length for k in n))
        return self


def between_bones(upper, lower, joint, reach):
    """Above `joint` all is the upper bone's, below it the lower's, with a soft change over twice `reach`."""

    def bones(y):
        share = min(max((y - joint) / (2 * reach) + 0.5, 0), 1)
        return [(upper, share), (lower, 1 - share)]

    return bones


def chain(*joints):
    """joints: (bone, its lower end), from top to bottom."""

    def bones(y):
        for (upper, end), (lower, _) in zip(joints, joints[1:]):
            if y > end - 0.04:
                return between_bones(upper, lower, end, 0.04)(y)
        return [(joints[-1][0], 1)]

    return bones
