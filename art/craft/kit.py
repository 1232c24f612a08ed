"""One prop kit: models in metres at the size that rooms use on average, written in the unit form of their shape."""

import json
import sys
from pathlib import Path
from random import Random

from mathutils import Vector

import layouts
from bake import corners, solid_tree
from glb import Glb
from shape import Shape

ASSETS = Path(__file__).parents[2] / "assets"
CONTRACT = json.loads((ASSETS / "models/kits/contract.json").read_text())
ANCHORS = {"origin": (0, 0, 0), "top": (0, 1, 0)}
SURFACES = {"kit_body": (0.0, 0.85), "kit_foliage": (0.0, 0.95), "kit_metal": (0.55, 0.45), "kit_glow": (0.0, 0.6)}
SHOWN_GLOW = 0.35  # of the file's emission reaches the picture

MAKERS = {}
Shape.floor = 0.0


def model(name):
    """Marks the function that makes "Kind.form". It gets a Model for each variant."""

    def keep(function):
        MAKERS[name] = function
        return function

    return keep


class Model:
    """One variant in the making. All places are metres, from the origin of the unit form."""

    def __init__(self, kind, variant):
        self.kind, self.variant = kind, variant
        self.form = kind["form"]
        self.name = "%s.%s.%d" % (kind["kind"], self.form, variant)
        self.draw = Random(self.name)
        family = "%s.%s" % (kind["kind"], self.form)
        self.size = layouts.sizes(family)[1]
        self.floor = -layouts.lift(family) * self.size[1] / 2 if self.form == "ball" else 0.0
        self.parts = []

    @property
    def radius(self):
        return min(self.size[0], self.size[2]) / 2

    @property
    def height(self):
        return self.size[1]

    def part(self, role, shape, paint, material="body", smooth=32, at=None, normals=None):
        """`at`: where a detail is pinned. Shapes of one role and place become one part."""
        anchor = CONTRACT["roles"][role]["anchor"]
        place = ANCHORS[anchor] if anchor in ANCHORS else tuple(at[i] / self.size[i] for i in range(3))
        self.parts.append((role, place, shape, paint, "kit_" + material, smooth, normals))
        return self

    def scale(self, role):
        kept = min(self.size[0], self.size[2])
        return [self.size[i] if way == "stretch" else kept for i, way in enumerate(CONTRACT["roles"][role]["scale"])]


class Kit:
    def __init__(self, biome, glow, script, strength=1.3):
        """`glow`: the linear colour of all that glows, its brightest channel shown as `strength`."""
        self.biome, self.glb = biome, Glb()
        self.glb.json["asset"]["extras"] = {"kit": biome, "script": script, "seed": 0, "contract": CONTRACT["version"]}
        for name, (metallic, roughness) in SURFACES.items():
            if name == "kit_glow":
                self.glb.glowing(name, glow, strength / SHOWN_GLOW)
                continue
            item = {"name": name, "pbrMetallicRoughness": {"metallicFactor": metallic, "roughnessFactor": roughness}}
            if name == "kit_foliage":
                item["doubleSided"] = True
            self.glb.add("materials", item)

    def write(self):
        """Makes all models of the contract that have a maker. Names on the command line, after "--", choose some."""
        chosen = sys.argv[sys.argv.index("--") + 1 :] if "--" in sys.argv else []
        if unknown := set(chosen) - {kind["kind"] for kind in CONTRACT["kinds"]}:
            sys.exit("%s: no model is called %s" % (self.biome, ", ".join(sorted(unknown))))
        for kind in CONTRACT["kinds"]:
            name = "%s.%s" % (kind["kind"], kind["form"])
            if kind["home"] not in ("common", self.biome) or (chosen and kind["kind"] not in chosen):
                continue
            if name not in MAKERS:
                print("%s: nothing makes %s" % (self.biome, name))
                continue
            for variant in range(kind["variants"]):
                one = Model(kind, variant)
                MAKERS[name](one)
                self.add(one)
        path = ASSETS / ("models/kits/%s.glb" % self.biome)
        self.glb.write(path)
        print(
            "%s: %d models, %d KB" % (path.name, len(self.glb.json["scenes"][0]["nodes"]), path.stat().st_size // 1024)
        )

    def add(self, one):
        tree = solid_tree([part[2] for part in one.parts], one.floor)
        groups = {}
        for role, place, shape, paint, material, smooth, normals in one.parts:
            baked = corners(shape, paint, smooth, tree, one.floor, normals=normals)
            groups.setdefault((role, place), []).append((material, *baked))
        children, count = [], {}
        for (role, place), pieces in groups.items():
            number = count.get(role, 0)
            count[role] = number + 1
            name = "%s.%s%s" % (one.name, role, ".%d" % number if number else "")
            scale, anchor = one.scale(role), [place[i] * one.size[i] for i in range(3)]
            mesh = self.glb.add(
                "meshes",
                {
                    "name": name,
                    "primitives": [
                        self.primitive(material, vertices, indices, scale, anchor)
                        for material, vertices, indices in merged(pieces)
                    ],
                },
            )
            node = {"name": name, "mesh": mesh, "extras": {"role": role}}
            if any(place):
                node["translation"] = [round(c, 5) for c in place]
            if role in one.kind.get("canopy", []):
                node["extras"]["canopy"] = True
            children.append(self.glb.add("nodes", node))
        self.glb.json["scenes"][0]["nodes"].append(
            self.glb.add(
                "nodes",
                {
                    "name": one.name,
                    "children": children,
                    "extras": {
                        "kind": one.kind["kind"],
                        "form": one.form,
                        "variant": one.variant,
                        "design_size": list(one.size),
                    },
                },
            )
        )

    def primitive(self, material, vertices, indices, scale, anchor):
        # The game turns normals by the inverse of the stretch.
        fitted = [
            (
                [(p[i] - anchor[i]) / scale[i] for i in range(3)],
                Vector([n[i] * scale[i] for i in range(3)]).normalized(),
                colour,
            )
            for p, n, colour in vertices
        ]
        return self.glb.triangles(fitted, indices, list(SURFACES).index(material))


def merged(pieces):
    """One list of vertices and triangles for each material."""
    found = {}
    for material, vertices, indices in pieces:
        points, corners_ = found.setdefault(material, ([], []))
        corners_ += [len(points) + i for i in indices]
        points += vertices
    return [(material, points, corners_) for material, (points, corners_) in found.items()]
