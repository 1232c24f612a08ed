"""Bodies in metres, made with Blender's mesh tools: plain masses first, then bevels that catch light."""

from bisect import bisect
from itertools import accumulate
from math import cos, pi, sin, sqrt, tau

import bmesh
import bpy
from mathutils import Matrix, Vector, noise

EDGE = 1  # the material number of faces that a bevel made
ROUND = 1.025  # how far a body may stick out of the round form that it fills


def grain(at, scale, seed=0):
    """Soft noise from 0 to 1."""
    return 0.5 + 0.5 * noise.noise(Vector(at) * scale + Vector((seed * 7.31, seed * 3.17, seed * 5.03)))


def signed_volume(body):
    """The volume that the faces of a body enclose, times six; below 0 if they face inwards."""
    middle = sum((face.calc_center_median() for face in body), Vector()) / len(body)
    return sum(
        (a.co - middle).dot((b.co - middle).cross(c.co - middle))
        for face in body
        for a, b, c in ((face.verts[0], face.verts[i], face.verts[i + 1]) for i in range(1, len(face.verts) - 1))
    )


class Shape:
    """Some bodies of one colouring. Every call adds to them and returns the shape. +y is up."""

    floor = None  # the height that bodies stand on, if they do

    def __init__(self):
        self.bm = bmesh.new()
        self.open = False  # sheets that know their outside

    def box(self, low, high):
        made = bmesh.ops.create_cube(self.bm, size=1.0)["verts"]
        for v in made:
            v.co = Vector([(v.co[i] + 0.5) * (high[i] - low[i]) + low[i] for i in range(3)])
        return self

    def loft(self, rings, caps=True, closed=True):
        """A surface over rings with equal numbers of points."""
        rows = [[self.bm.verts.new(point) for point in ring] for ring in rings]
        count = len(rows[0])
        for a, b in zip(rows, rows[1:]):
            for i in range(count if closed else count - 1):
                j = (i + 1) % count
                self.bm.faces.new((a[i], b[i], b[j], a[j]))
        if caps:
            self.bm.faces.new(rows[0])
            self.bm.faces.new(rows[-1][::-1])
        return self

    def lathe(self, profile, sides=16, centre=(0, 0), radius=lambda angle, y: 1.0, start=0.0):
        """Turned around an upright axis. `profile`: (radius, height) from the foot to the top."""
        rings = []
        for r, y in profile:
            angles = [start + tau * i / sides for i in range(sides)]
            rings.append(
                [(centre[0] + r * radius(a, y) * cos(a), y, centre[1] + r * radius(a, y) * sin(a)) for a in angles]
            )
        return self.loft(rings)

    def prism(self, outline, low, high, top=1.0):
        """Upright over an outline of (x, z); `top` makes it narrower or wider above."""
        return self.loft([[(x, low, z) for x, z in outline], [(x * top, high, z * top) for x, z in outline]])

    def plate(self, outline, low, high):
        """An outline of (x, y) between two values of z."""
        return self.loft([[(x, y, low) for x, y in outline], [(x, y, high) for x, y in outline]])

    def tube(self, path, radii, sides=6, flat=1.0, up=(0, 1, 0)):
        """Around a path. One radius for each point, or one for all; `flat` squeezes it along `up`."""
        path = [Vector(p) for p in path]
        radii = radii if isinstance(radii, (list, tuple)) else [radii] * len(path)
        rings = []
        for i, (point, r) in enumerate(zip(path, radii)):
            way = (path[min(i + 1, len(path) - 1)] - path[max(i - 1, 0)]).normalized()
            side = way.cross(Vector(up))
            side = side.normalized() if side.length > 0.05 else way.orthogonal().normalized()
            over = side.cross(way)
            rings.append(
                [point + (side * cos(tau * k / sides) + over * sin(tau * k / sides) * flat) * r for k in range(sides)]
            )
        return self.loft(rings)

    def ball(self, centre, radii, detail=2, rough=0.0, scale=1.5, seed=0):
        """An ellipsoid of 20 × 4^detail triangles, pushed in and out by `rough`."""
        radii = radii if isinstance(radii, (list, tuple)) else (radii,) * 3
        made = bmesh.ops.create_icosphere(self.bm, subdivisions=detail + 1, radius=1.0)["verts"]
        for v in made:
            out = 1 + rough * 2 * (grain(v.co, scale, seed) - 0.5)
            v.co = Vector([centre[i] + v.co[i] * radii[i] * out for i in range(3)])
        return self

    def dot(self, at, size):
        """A tiny octahedron: eight triangles."""
        x, y, z = at
        top, low = self.bm.verts.new((x, y + size, z)), self.bm.verts.new((x, y - size, z))
        waist = [self.bm.verts.new((x + size * a, y, z + size * b)) for a, b in ((1, 0), (0, 1), (-1, 0), (0, -1))]
        for i in range(4):
            self.bm.faces.new((top, waist[(i + 1) % 4], waist[i]))
            self.bm.faces.new((low, waist[i], waist[(i + 1) % 4]))
        return self

    def stone(self, centre, radii, draw, cuts=20, depth=0.9, uneven=0.03):
        """A ball cut by planes: broad faces, crisp edges. Fewer cuts reach deeper corners."""
        radii = radii if isinstance(radii, (list, tuple)) else (radii,) * 3

        def planes():
            for i in range(cuts):  # spread evenly, then shaken
                y = 1 - 2 * (i + 0.5) / cuts
                angle, flat = i * 2.39996 + draw.uniform(-0.25, 0.25), sqrt(max(0, 1 - y * y))
                way = Vector((flat * cos(angle), y + draw.uniform(-0.08, 0.08), flat * sin(angle))).normalized()
                yield way * depth * draw.uniform(1 - uneven, 1 + uneven), way

        def place(p):
            out = min(1, ROUND / p.length)
            return [centre[i] + p[i] * out * radii[i] for i in range(3)]

        return self.cut(2.4, planes(), place)

    def block(self, size, draw):
        """The same of a box that stands on the floor: its sides lean, its edges and upper corners are off."""

        def planes():
            for x, y, z in ((1, 0, 0), (-1, 0, 0), (0, 0, 1), (0, 0, -1), (0, 1, 0)):
                way = Vector([c + draw.uniform(-0.09, 0.09) for c in (x, y, z)]).normalized()
                yield way * 0.98, way
            for x, z in ((1, 1), (-1, 1), (-1, -1), (1, -1)):
                # Its broad sides are broken into large faces.
                way = Vector((x * draw.uniform(0.1, 0.32), draw.uniform(-0.2, 0.15), z)).normalized()
                yield Vector((x * draw.uniform(0.1, 0.5), draw.uniform(-0.3, 0.3), 0.98 * z)), way
                for corner in ((x, 0, z), (x, 1, z), (x, 1, 0) if x == z else (0, 1, z)):
                    way = Vector([c * draw.uniform(0.6, 1.4) for c in corner]).normalized()
                    yield way * way.dot(Vector(corner)) * draw.uniform(0.78, 0.92), way

        return self.cut(2.0, planes(), lambda p: (p.x * size[0] / 2, (p.y + 1) * size[1] / 2, p.z * size[2] / 2))

    def cut(self, size, planes, place):
        """What planes leave of a cube about the origin. A plane is (a point, its outward normal); `place` moves the
        corners."""
        rock = bmesh.new()
        bmesh.ops.create_cube(rock, size=size)
        for at, way in planes:
            everything = rock.verts[:] + rock.edges[:] + rock.faces[:]
            cut = bmesh.ops.bisect_plane(rock, geom=everything, plane_co=at, plane_no=way, clear_outer=True)
            bmesh.ops.holes_fill(rock, edges=[e for e in cut["geom_cut"] if isinstance(e, bmesh.types.BMEdge)])
        bmesh.ops.remove_doubles(rock, verts=rock.verts, dist=0.06)
        for v in rock.verts:
            v.co = Vector(place(v.co))
        mesh = bpy.data.meshes.new("rock")
        rock.to_mesh(mesh)
        rock.free()
        self.bm.from_mesh(mesh)
        bpy.data.meshes.remove(mesh)
        return self

    def add(self, other, matrix=None):
        """Copies of another shape's bodies."""
        mesh = bpy.data.meshes.new("copy")
        other.bm.to_mesh(mesh)
        if matrix is not None:
            mesh.transform(matrix)
        self.bm.from_mesh(mesh)
        bpy.data.meshes.remove(mesh)
        return self

    def moved(self, x=0, y=0, z=0):
        bmesh.ops.translate(self.bm, verts=self.bm.verts, vec=(x, y, z))
        return self

    def turned(self, axis, degrees, about=(0, 0, 0)):
        """`axis` is "x", "y", "z" or a direction."""
        axis = {"x": (1, 0, 0), "y": (0, 1, 0), "z": (0, 0, 1)}.get(axis, axis) if isinstance(axis, str) else axis
        turn = Matrix.Rotation(degrees * pi / 180, 3, Vector(axis))
        bmesh.ops.rotate(self.bm, verts=self.bm.verts, cent=about, matrix=turn)
        return self

    def push(self, where):
        """Every corner goes where `where` says."""
        for v in self.bm.verts:
            v.co = Vector(where(v.co.copy()))
        return self

    def bevel(self, width, sharp=30, segments=1, only=lambda edge: True):
        """Bevels all edges sharper than `sharp` degrees; the new faces are painted as edges. Edges on the floor stay:
        their bevels would face down, a dark line along the foot."""
        self.outwards()
        limit = sharp * pi / 180
        stands = lambda edge: self.floor is not None and all(abs(v.co.y - self.floor) < 0.002 for v in edge.verts)
        edges = [
            e
            for e in self.bm.edges
            if len(e.link_faces) == 2 and e.is_convex and e.calc_face_angle(0) > limit and only(e) and not stands(e)
        ]
        if edges:
            bmesh.ops.bevel(
                self.bm,
                geom=edges,
                offset=width,
                segments=segments,
                profile=0.6,
                affect="EDGES",
                clamp_overlap=True,
                material=EDGE,
            )
        return self

    def grounded(self, floor=0.0):
        """Nothing reaches below the floor."""
        return self.push(lambda p: (p.x, max(p.y, floor), p.z))

    def melt(self, voxel, triangles, relax=0):
        """Overlapping bodies become one surface of about this many triangles."""
        mesh = bpy.data.meshes.new("melt")
        self.bm.to_mesh(mesh)
        thing = bpy.data.objects.new("melt", mesh)
        bpy.context.scene.collection.objects.link(thing)
        remesh = thing.modifiers.new("remesh", "REMESH")
        remesh.mode, remesh.voxel_size = "VOXEL", voxel
        if relax:
            soft = thing.modifiers.new("soft", "SMOOTH")
            soft.iterations, soft.factor = relax, 0.5
        graph = bpy.context.evaluated_depsgraph_get()
        count = 2 * len(thing.evaluated_get(graph).to_mesh().polygons)
        fewer = thing.modifiers.new("fewer", "DECIMATE")
        fewer.ratio, fewer.use_collapse_triangulate = min(1, triangles / max(count, 1)), True
        graph = bpy.context.evaluated_depsgraph_get()
        self.bm.clear()
        self.bm.from_mesh(thing.evaluated_get(graph).to_mesh())
        bpy.data.objects.remove(thing)
        bpy.data.meshes.remove(mesh)
        return self

    def without_edges(self):
        """This shape without its bevels, and the bevels alone."""
        self.outwards()
        bevels = Shape().add(self)
        for shape, kept in ((self, 0), (bevels, EDGE)):
            bmesh.ops.delete(shape.bm, geom=[f for f in shape.bm.faces if f.material_index != kept], context="FACES")
            shape.open = True
        return self, bevels

    def outwards(self):
        """Turns the faces of closed bodies to the outside."""
        if self.open:
            return self
        bmesh.ops.recalc_face_normals(self.bm, faces=self.bm.faces)
        # That goes by the outermost face of each body, which misleads where a rim is ruffled.
        left = set(self.bm.faces)
        while left:
            body, ahead = [], [left.pop()]
            while ahead:
                face = ahead.pop()
                body.append(face)
                near = {other for edge in face.edges for other in edge.link_faces} & left
                left -= near
                ahead += near
            if signed_volume(body) < 0:
                bmesh.ops.reverse_faces(self.bm, faces=body)
        return self

    def triangles(self):
        return sum(len(f.verts) - 2 for f in self.bm.faces)


def rounded(width, depth, corner, steps=1):
    """The outline of a rectangle with cut or rounded corners, for `prism`."""
    points = []
    for x, z, first in ((1, 1, 0), (-1, 1, 1), (-1, -1, 2), (1, -1, 3)):
        for i in range(steps + 1):
            angle = (first + i / steps) * pi / 2
            points.append(
                (x * (width / 2 - corner) + corner * cos(angle), z * (depth / 2 - corner) + corner * sin(angle))
            )
    return points


def ring(count, radius=1.0, start=0.0):
    """Directions on a circle: (angle, x, z)."""
    return [(a, radius * cos(a), radius * sin(a)) for a in (start + tau * i / count for i in range(count))]


def on_faces(shape, draw, count, weight=lambda face: 1.0):
    """Random places on a shape, evenly spread: (point, normal)."""
    shape.bm.normal_update()
    faces = list(shape.bm.faces)
    sums = list(accumulate(f.calc_area() * max(0, weight(f)) for f in faces))
    chosen = [faces[bisect(sums, sums[-1] * (i + draw.random()) / count)] for i in range(count)]
    return [(f.calc_center_median(), f.normal.copy()) for f in chosen]
