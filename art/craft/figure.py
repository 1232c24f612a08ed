"""Bodies that hang on the fighters' skeleton: a dark suit that bends, and armour of solid plates."""

from math import copysign, cos, sin, tau

import bmesh
import bpy
from mathutils import Matrix

import skeleton
from bake import corners, solid_tree
from glb import BYTE, Glb
from paint import cast, mix, rgb, times
from shape import Shape, rounded

LEFT, RIGHT = ("l", 1), ("r", -1)


def bone(name):
    return lambda p: [(name, 1.0)]


def chain(*joints, soft=0.045):
    """Bones from top to bottom, each with the height of its lower end; they blend softly."""

    def weights(p):
        for (upper, end), (lower, _) in zip(joints, joints[1:]):
            if p[1] > end - soft:
                share = min(max((p[1] - end) / (2 * soft) + 0.5, 0), 1)
                return [(upper, share), (lower, 1 - share)]
        return [(joints[-1][0], 1.0)]

    return weights


def tube(rings, sides=14):
    """A soft limb over (height, half width, half depth, x, z, squareness from 0 to 1)."""
    rows = []
    for y, wide, deep, x, z, *square in rings:
        power = 1 - 0.5 * (square[0] if square else 0.2)
        row = []
        for i in range(sides):
            a = tau * i / sides
            row.append(
                (
                    x + wide * copysign(abs(cos(a)) ** power, cos(a)),
                    y,
                    z + deep * copysign(abs(sin(a)) ** power, sin(a)),
                )
            )
        rows.append(row)
    return Shape().loft(rows)


def skirt(p, front=0.95, back=0.5):
    """What hangs from the belt follows the legs: a knee takes the front along, the back is left behind."""
    ahead = min(max(0.5 + p[2] / 0.2, 0), 1)
    low = min(max((0.98 - p[1]) / 0.3, 0), 1) * (back + (front - back) * ahead)
    left = min(max(0.5 + p[0] / 0.16, 0), 1)
    above = [("chest", 1.0)] if p[1] > 1.31 else [("spine", 1.0)] if p[1] > 1.1 else [("pelvis", 1.0)]
    return above if low == 0 else [("pelvis", 1 - low), ("thigh_l", low * left), ("thigh_r", low * (1 - left))]


def block(levels, corner=0.25, steps=2, bevel=0.008):
    """A cast plate over (height, width, depth, x, z): rectangles with round corners."""
    rows = []
    for y, wide, deep, *at in levels:
        x, z = at if at else (0, 0)
        rows.append([(x + px, y, z + pz) for px, pz in rounded(wide, deep, corner * min(wide, deep), steps)])
    shape = Shape().loft(rows)
    return shape.bevel(bevel, sharp=28) if bevel else shape


class Figure:
    def __init__(self, name, armour, suit="16181c", trim=None):
        """`armour` is a linear colour, the others are six hexadecimal digits."""
        self.name, self.pieces = name, []
        self.colour = armour
        self.armour = cast(armour, edge=1.35, cloud=0.12, scale=4, foot=1, top=1.1)
        self.light = cast(mix(armour, (1, 1, 1), 0.45), edge=1.2, cloud=0.1, scale=4, foot=1)
        self.deep = cast(times(armour, 0.35), edge=1.7, cloud=0.15, scale=4, foot=1)
        self.suit = cast(rgb(suit), edge=2.0, cloud=0.3, scale=7, foot=1)
        self.steel = cast(rgb(trim or "4a4f58"), edge=1.7, cloud=0.2, scale=6, foot=1)
        self.glove = cast(rgb("2c2f36"), edge=1.4, cloud=0.15, scale=7, foot=1)
        self.visor = mix(times(armour, 1 / max(armour)), (1, 1, 1), 0.3)

    def put(self, shape, bones, paint=None, surface="armour", smooth=38, near=False):
        """`near`: left out of the far level of detail."""
        self.pieces.append(
            (shape, bones if callable(bones) else bone(bones), paint or self.armour, surface, smooth, near)
        )
        return self

    def glow(self, shape, bones, near=False):
        return self.put(shape, bones, lambda spot: self.visor, "glow", 50, near)

    def pair(self, make, part, paint=None, surface="armour", smooth=38, near=False):
        """Made for the left side, at +x, and mirrored. `part` names the bone without its side, or gives weights for a
        side."""
        for side, sign in (LEFT, RIGHT):
            shape = make()
            if sign < 0:
                mirror(shape)
            self.put(shape, part(side) if callable(part) else "%s_%s" % (part, side), paint, surface, smooth, near)
        return self

    def level(self, far):
        """Vertices, corners and weights by surface."""
        pieces = [piece for piece in self.pieces if not (far and piece[5])]
        shapes = [piece[0] for piece in pieces]
        if far:
            total = sum(shape.triangles() for shape in shapes)
            shapes = [fewer(shape, min(1, far / total)) for shape in shapes]
        tree, found = solid_tree(shapes, None), {}
        for shape, (_, bones, paint, surface, smooth, _) in zip(shapes, pieces):
            vertices, indices = corners(shape, paint, smooth, tree, None, reach=0.14)
            points, all_indices, weights = found.setdefault(surface, ([], [], []))
            all_indices += [len(points) + i for i in indices]
            points += vertices
            weights += [bones(p) for p, _, _ in vertices]
        return found


def mirror(shape):
    bmesh.ops.transform(shape.bm, matrix=Matrix.Scale(-1, 4, (1, 0, 0)), verts=shape.bm.verts)
    bmesh.ops.reverse_faces(shape.bm, faces=shape.bm.faces)
    return shape


def fewer(shape, ratio):
    """A coarser copy."""
    mesh = bpy.data.meshes.new("fewer")
    shape.bm.to_mesh(mesh)
    thing = bpy.data.objects.new("fewer", mesh)
    bpy.context.scene.collection.objects.link(thing)
    change = thing.modifiers.new("fewer", "DECIMATE")
    change.ratio = ratio
    out = Shape()
    out.bm.from_mesh(thing.evaluated_get(bpy.context.evaluated_depsgraph_get()).to_mesh())
    bpy.data.objects.remove(thing)
    bpy.data.meshes.remove(mesh)
    return out


def write(path, figures, clips, scale=1.0):
    """`figures`: node name without its level → figure."""
    glb = Glb()
    nodes, skin = skeleton.add_to(glb, clips, scale)
    first = next(iter(figures.values()))
    surfaces = {
        "armour": glb.add(
            "materials", {"name": "armour", "pbrMetallicRoughness": {"metallicFactor": 0.12, "roughnessFactor": 0.42}}
        ),
        "suit": glb.add(
            "materials", {"name": "suit", "pbrMetallicRoughness": {"metallicFactor": 0, "roughnessFactor": 0.7}}
        ),
        "glow": glb.glowing("glow", first.visor, 1.5),
    }
    levels, counts = [], []
    for name, figure in figures.items():
        for far in (0, 1650 if figure is first else 280):  # triangles
            primitives, count = [], 0
            for surface, (vertices, indices, weights) in figure.level(far).items():
                one = glb.triangles(
                    [([scale * c for c in p], n, colour) for p, n, colour in vertices], indices, surfaces[surface]
                )
                one["attributes"].update(skinned(glb, weights))
                primitives.append(one)
                count += len(indices) // 3
            mesh = glb.add("meshes", {"primitives": primitives})
            levels.append(glb.add("nodes", {"name": "%s_lod%d" % (name, far > 0), "mesh": mesh, "skin": skin}))
            counts.append(count)
    top = glb.add("nodes", {"name": path.stem, "children": [nodes["root"]] + levels})
    glb.json["scenes"][0]["nodes"] = [top]
    path.parent.mkdir(parents=True, exist_ok=True)
    glb.write(path)
    print("%s: %s triangles, %d KB" % (path.name, ", ".join(map(str, counts)), path.stat().st_size // 1024))


def skinned(glb, weights):
    joints, shares = [], []
    for pairs in weights:
        pairs = [pair for pair in pairs if pair[1] > 0.002]
        share = [round(255 * weight) for _, weight in pairs]
        share[0] += 255 - sum(share)
        joints.append([skeleton.NAMES.index(name) for name, _ in pairs] + [0] * (4 - len(pairs)))
        shares.append(share + [0] * (4 - len(pairs)))
    return {"JOINTS_0": glb.accessor(joints, BYTE), "WEIGHTS_0": glb.accessor(shares, BYTE, True)}
