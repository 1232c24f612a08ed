"""Triangle corners, with the light that reaches them baked into their colours."""

from math import cos, radians, sin, sqrt

import bmesh
from mathutils import Vector
from mathutils.bvhtree import BVHTree

from paint import Spot, times
from shape import EDGE

DARKEST = 0.32  # the share of its colour that a corner keeps where no light reaches
REACH = 1.6  # metres within which things shade each other


def sky(count=48):
    out = []
    for i in range(count):
        z = 1 - (i + 0.5) / count
        flat, angle = sqrt(max(0, 1 - z * z)), i * 2.399963
        out.append(Vector((flat * cos(angle), flat * sin(angle), z)))
    return out


SKY = sky()


def solid_tree(shapes, floor):
    """All shapes, and the floor that they stand on."""
    points, faces = [], []
    for shape in shapes:
        first = len(points)
        shape.bm.verts.index_update()
        points += [v.co.copy() for v in shape.bm.verts]
        faces += [[first + v.index for v in f.verts] for f in shape.bm.faces]
    if floor is not None:
        first = len(points)
        points += [Vector((x, floor - 0.001, z)) for x, z in ((-30, -30), (-30, 30), (30, 30), (30, -30))]
        faces.append([first, first + 1, first + 2, first + 3])
    return BVHTree.FromPolygons(points, faces)


def open_share(tree, point, normal, reach):
    """How much of the sky above a surface is open, from 0 to 1."""
    side = normal.orthogonal().normalized()
    other = normal.cross(side)
    lit = total = 0.0
    start = point + normal * 0.01
    for way in SKY:
        total += way.z
        hit = tree.ray_cast(start, side * way.x + other * way.y + normal * way.z, reach)
        lit += way.z if hit[0] is None else way.z * 0.9 * (hit[3] / reach) ** 0.7
    return lit / total


def corners(shape, paint, smooth, tree, floor=0.0, reach=REACH, normals=None):
    """(vertices, triangle corners); a vertex is (point, normal, colour). Faces that meet at less than `smooth` degrees
    share their normals; `normals` gives them another source, for loose leaves."""
    bm, limit = shape.bm, cos(radians(smooth))
    if normals is None:
        shape.outwards()
    bm.normal_update()
    bmesh.ops.triangulate(bm, faces=bm.faces[:])
    bm.normal_update()
    areas = {f: f.calc_area() for f in bm.faces}
    numbers, vertices, indices = {}, [], []
    for face in bm.faces:
        if areas[face] < 1e-9:
            continue
        for v in face.verts:
            if normals:
                normal = Vector(normals(v.co)).normalized()
            else:
                normal = Vector()
                for near in v.link_faces:
                    if near.normal.dot(face.normal) >= limit:
                        normal += near.normal * areas[near]
                normal.normalize()
            edge = face.material_index == EDGE
            key = (v.index, edge, *(round(c, 3) for c in normal))
            if key not in numbers:
                light = open_share(tree, v.co, normal, reach)
                colour = paint(Spot(v.co, normal, edge, v.co.y - (floor or 0)))
                numbers[key] = len(vertices)
                shade = DARKEST + (1 - DARKEST) * light
                vertices.append((v.co.copy(), normal, (*times(colour[:3], shade), *colour[3:])))
            indices.append(numbers[key])
    return vertices, indices
