"""Writes binary glTF files: just what our models need."""

import json
import struct

FLOAT, BYTE, SHORT = 5126, 5121, 5123
SIZES = {FLOAT: ("f", 4), BYTE: ("B", 1), SHORT: ("H", 2)}
TYPES = {1: "SCALAR", 2: "VEC2", 3: "VEC3", 4: "VEC4", 16: "MAT4"}


class Glb:
    def __init__(self):
        self.json = {
            "asset": {"version": "2.0"},
            "scene": 0,
            "scenes": [{"nodes": []}],
            "nodes": [],
            "meshes": [],
            "materials": [],
            "skins": [],
            "animations": [],
            "accessors": [],
            "bufferViews": [],
        }
        self.bin = bytearray()

    def add(self, kind, item):
        """Gives the item's number in its list."""
        self.json[kind].append(item)
        return len(self.json[kind]) - 1

    def accessor(self, rows, component=FLOAT, normalized=False, bounds=False):
        """Rows of equal length, or plain numbers."""
        rows = [row if isinstance(row, (tuple, list)) else (row,) for row in rows]
        width = len(rows[0])
        letter, size = SIZES[component]
        self.bin += b"\0" * (-len(self.bin) % 4)
        start = len(self.bin)
        for row in rows:
            self.bin += struct.pack("<%d%s" % (width, letter), *row)
        view = self.add("bufferViews", {"buffer": 0, "byteOffset": start, "byteLength": len(self.bin) - start})
        accessor = {"bufferView": view, "componentType": component, "count": len(rows), "type": TYPES[width]}
        if normalized:
            accessor["normalized"] = True
        if bounds:
            accessor["min"] = [min(row[i] for row in rows) for i in range(width)]
            accessor["max"] = [max(row[i] for row in rows) for i in range(width)]
        return self.add("accessors", accessor)

    def triangles(self, vertices, indices, material):
        """A primitive; each vertex is (point, normal, linear colour), the colour with or without a fourth channel."""
        colours = [[round(65535 * min(max(c, 0), 1)) for c in (*colour, 1)[:4]] for _, _, colour in vertices]
        return {
            "attributes": {
                "POSITION": self.accessor([tuple(point) for point, _, _ in vertices], bounds=True),
                "NORMAL": self.accessor([tuple(normal) for _, normal, _ in vertices]),
                "COLOR_0": self.accessor(colours, SHORT, normalized=True),
            },
            "indices": self.accessor(indices, SHORT),
            "material": material,
        }

    def glowing(self, name, colour, strength):
        """A material that shines in a colour, its brightest channel as `strength`."""
        top = max(colour)
        self.json["extensionsUsed"] = ["KHR_materials_emissive_strength"]
        return self.add(
            "materials",
            {
                "name": name,
                "emissiveFactor": [round(c / top, 4) for c in colour],
                "pbrMetallicRoughness": {"metallicFactor": 0, "roughnessFactor": 0.6},
                "extensions": {"KHR_materials_emissive_strength": {"emissiveStrength": round(strength, 3)}},
            },
        )

    def write(self, path):
        document = {key: value for key, value in self.json.items() if value != []}
        self.bin += b"\0" * (-len(self.bin) % 4)
        document["buffers"] = [{"byteLength": len(self.bin)}]
        text = json.dumps(document, separators=(",", ":")).encode()
        text += b" " * (-len(text) % 4)
        total = 12 + 8 + len(text) + 8 + len(self.bin)
        with open(path, "wb") as file:
            file.write(struct.pack("<4sII", b"glTF", 2, total))
            file.write(struct.pack("<I4s", len(text), b"JSON") + text)
            file.write(struct.pack("<I4s", len(self.bin), b"BIN\0") + self.bin)
