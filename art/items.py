"""What fighters hold and pick up. The origin lies in the right hand's grip, the bore points along +z."""

from math import cos, sin, tau
from pathlib import Path

from bake import corners, solid_tree
from glb import Glb
from paint import cast, mix, rgb, times
from shape import Shape, rounded

MODELS = Path(__file__).parent.parent / "assets/models"

STEEL, DARK, RUBBER, WHITE = rgb("6c737e"), rgb("3d424a"), rgb("24262a"), rgb("d9dbd8")
BRASS = rgb("b98a3c")
SHINE = rgb("3f7dff")  # round a blade of light
COLOURS = {
    "sword": (0.88, 0.94, 1.0),
    "pistol": (1.0, 0.72, 0.12),
    "assault_rifle": (0.55, 1.0, 0.2),
    "shotgun": (1.0, 0.25, 0.5),
    "rifle": (0.15, 0.85, 1.0),
    "railgun": (0.49, 0.3, 1.0),
}


def linear(colour):
    return rgb("%02x%02x%02x" % tuple(round(255 * c) for c in colour))


class Thing:
    """One item in the making: shapes in some surfaces. What is a "magazine" moves when the weapon is loaded."""

    def __init__(self, name):
        self.name, self.pieces, self.shine = name, [], 1.5
        self.light = (0.12, None)  # how far shadows reach in its corners, and the floor
        self.colour = linear(COLOURS.get(name, (1, 1, 1)))
        self.steel = cast(STEEL, edge=1.8, cloud=0.2, scale=9, foot=1)
        self.dark = cast(DARK, edge=2.0, cloud=0.2, scale=9, foot=1)
        self.rubber = cast(RUBBER, edge=1.9, cloud=0.2, scale=14, foot=1)
        self.paint = cast(times(self.colour, 0.7), edge=1.5, cloud=0.15, scale=9, foot=1)

    def add(self, shape, paint, surface="metal", smooth=35):
        self.pieces.append((shape, paint, surface, smooth))

    def glow(self, shape):
        self.add(shape, lambda spot: self.colour, "glow")

    def baked(self, reach=0.12, floor=None):
        """Vertices and corners by surface."""
        moving = [piece[0] for piece in self.pieces if piece[2] == "magazine"]
        whole, alone, found = solid_tree([piece[0] for piece in self.pieces], floor), solid_tree(moving, floor), {}
        for shape, paint, surface, smooth in self.pieces:
            tree = alone if surface == "magazine" else whole
            vertices, indices = corners(shape, paint, smooth, tree, floor, reach=reach)
            points, all_indices = found.setdefault(surface, ([], []))
            all_indices += [len(points) + i for i in indices]
            points += vertices
        return found


def save(path, levels, sockets=()):
    """`levels`: things that become a mesh node each; the sockets, (name, place), hang below the first."""
    glb = Glb()
    metal = {"metallicFactor": 0.5, "roughnessFactor": 0.38}
    numbers = {
        "metal": glb.add("materials", {"name": "metal", "pbrMetallicRoughness": metal}),
        "matte": glb.add(
            "materials", {"name": "matte", "pbrMetallicRoughness": {"metallicFactor": 0, "roughnessFactor": 0.7}}
        ),
        "glow": glb.glowing("glow", levels[0].colour, levels[0].shine),
    }
    if any(piece[2] == "halo" for piece in levels[0].pieces):
        numbers["halo"] = glb.glowing("halo", SHINE, 4)
        halo = glb.json["materials"][numbers["halo"]]
        halo["alphaMode"], halo["pbrMetallicRoughness"]["baseColorFactor"] = "BLEND", [0, 0, 0, 0.3]
    if any(piece[2] == "magazine" for piece in levels[0].pieces):
        numbers["magazine"] = glb.add("materials", {"name": "magazine", "pbrMetallicRoughness": metal})
    report = []
    for thing in levels:
        found = thing.baked(*thing.light)
        mesh = glb.add(
            "meshes",
            {
                "name": thing.name,
                "primitives": [
                    glb.triangles(points, indices, numbers[surface]) for surface, (points, indices) in found.items()
                ],
            },
        )
        node = {"name": thing.name, "mesh": mesh}
        if thing is levels[0] and sockets:
            node["children"] = [
                glb.add("nodes", {"name": name, "translation": [round(v, 4) for v in at]}) for name, at in sockets
            ]
        glb.json["scenes"][0]["nodes"].append(glb.add("nodes", node))
        report.append("%d triangles" % sum(len(indices) // 3 for _, indices in found.values()))
    path.parent.mkdir(parents=True, exist_ok=True)
    glb.write(path)
    print("%s: %s, %d KB" % (path.name, ", ".join(report), path.stat().st_size // 1024))


def side(outline, half, bevel=0.004, middle=0.0, shape=None):
    """A plate seen from the side: an outline of (z, y), `half` metres wide to the left and to the right."""
    shape = shape or Shape()
    shape.loft([[(middle - half, y, z) for z, y in outline], [(middle + half, y, z) for z, y in outline]])
    return shape.bevel(bevel, sharp=20) if bevel else shape


def pipe(z0, z1, radius, y, x=0.0, sides=14, inner=0.0, rims=()):
    """A barrel along z; `inner` opens its muzzle; `rims`: (z, length, radius) of rings around it."""
    shape = Shape()

    def turned(profile):
        rings = [
            [(x + r * cos(tau * i / sides), y + r * sin(tau * i / sides), z) for i in range(sides)] for r, z in profile
        ]
        shape.loft(rings)

    bore = [(inner, z1), (inner, z1 - 0.03)] if inner else []
    turned([(radius * 0.9, z0), (radius, z0 + radius * 0.12), (radius, z1 - radius * 0.15), (radius * 0.86, z1)] + bore)
    for z, length, r in rims:
        turned([(r * 0.9, z), (r, z + r * 0.1), (r, z + length - r * 0.1), (r * 0.9, z + length)])
    return shape


def rim(z, radius, y, sides):
    """The shine round a lens."""
    rings = [
        [(r * cos(tau * i / sides), y + r * sin(tau * i / sides), at) for i in range(sides)]
        for r, at in ((radius, z - 0.001), (radius, z + 0.001), (0.9 * radius, z + 0.001), (0.9 * radius, z - 0.001))
    ]
    return Shape().loft(rings + rings[:1], caps=False)


def grip(thing, lean=0.26, length=0.115, top=0.03, width=0.0175):
    """What the fingers close round: 3.5 cm thick, ribbed in front."""
    shape, rows = Shape(), 6
    rings = []
    for k in range(rows * 2 + 1):
        t = k / (rows * 2)
        y = top - length * t
        rib = 0.0015 * (k % 2)
        deep = 0.0215 + 0.004 * t - rib
        middle = -lean * (top - y) + 0.004
        rings.append([(px * (width * 2), y, middle + pz * deep * 2) for px, pz in rounded(1, 1, 0.36, 3)])
    shape.loft(rings)
    thing.add(shape, thing.rubber, "matte", 50)
    foot = top - length
    z = -lean * length + 0.004
    thing.add(Shape().box((-0.019, foot - 0.009, z - 0.03), (0.019, foot + 0.003, z + 0.029)).bevel(0.004), thing.steel)


def guard(thing, reach=0.072, low=-0.028, top=0.026):
    """The trigger and its guard."""
    path = [
        (0, top, 0.02),
        (0, low + 0.006, 0.026),
        (0, low, 0.038),
        (0, low, reach - 0.014),
        (0, low + 0.012, reach),
        (0, top, reach + 0.004),
    ]
    thing.add(Shape().tube(path, 0.0042, sides=6, up=(1, 0, 0)), thing.dark, smooth=50)
    thing.add(
        Shape().tube(
            [(0, top, 0.042), (0, 0.006, 0.036), (0, -0.012, 0.039)], [0.004, 0.0036, 0.0028], sides=5, up=(1, 0, 0)
        ),
        thing.steel,
        smooth=50,
    )


def both_sides(make):
    """The same shape on the left and on the right."""
    shape = Shape()
    for sign in (-1, 1):
        make(shape, sign)
    return shape


def stripe(z0, z1, y0, y1, x, deep=0.002):
    """Thin plates on both flanks."""
    return both_sides(
        lambda s, sign: s.box((min(sign * x, sign * (x + deep)), y0, z0), (max(sign * x, sign * (x + deep)), y1, z1))
    )


def sight(thing, z, y, height=0.014, width=0.004):
    thing.add(Shape().box((-width, y, z - 0.008), (width, y + height, z + 0.008)).bevel(0.0015), thing.dark)


def notch(thing, z, y, height=0.012):
    for sign in (-1, 1):
        thing.add(
            Shape()
            .box(
                (min(sign * 0.004, sign * 0.011), y, z - 0.007),
                (max(sign * 0.004, sign * 0.011), y + height, z + 0.007),
            )
            .bevel(0.0015),
            thing.dark,
        )


def magazine(thing, z, top, low, long=0.045, half=0.014, lean=0.18):
    def along(inset, y0, y1):
        """The part of it between two heights."""
        first, last = z + inset + lean * (top - y0), z + inset + lean * (top - y1)
        wide = long - 2 * inset
        return [(first, y0), (first + wide, y0), (last + wide, y1), (last, y1)]

    thing.add(side(along(0, top, low), half, 0.004), thing.dark, "magazine")
    thing.add(side(along(-0.004, low + 0.004, low - 0.01), half + 0.004, 0.003), thing.steel, "magazine")
    band = along(0.009, top - 0.012, low + 0.018)
    thing.add(side(band, half + 0.0015, 0), thing.paint, "magazine")
    at = z + long / 2
    thing.add(pipe(at - 0.014, at + 0.014, 0.0055, top + 0.002, sides=8), cast(BRASS, foot=1), "magazine", 50)


def pistol():
    t = Thing("pistol")
    grip(t, length=0.088)
    guard(t)
    magazine(t, -0.019, 0.0, -0.065, long=0.03, half=0.011, lean=-0.26)
    frame = [(-0.055, 0.024), (0.215, 0.024), (0.225, 0.034), (0.225, 0.05), (-0.07, 0.05), (-0.07, 0.034)]
    t.add(side(frame, 0.0165), t.dark)
    slide = [
        (-0.1, 0.056),
        (-0.092, 0.05),
        (0.262, 0.05),
        (0.272, 0.06),
        (0.272, 0.082),
        (0.235, 0.1),
        (-0.066, 0.1),
        (-0.1, 0.088),
    ]
    t.add(side(slide, 0.0195, 0.005), t.steel)
    t.add(side([(0.02, 0.064), (0.2, 0.064), (0.222, 0.076), (0.206, 0.09), (0.035, 0.09)], 0.0218, 0.0025), t.paint)
    for i in range(5):  # to pull the slide by
        z = -0.084 + 0.0125 * i
        t.add(side([(z, 0.058), (z + 0.006, 0.058), (z + 0.009, 0.094), (z + 0.003, 0.094)], 0.0212, 0), t.dark)
    t.add(pipe(0.25, 0.3, 0.0145, 0.074, inner=0.0085), t.dark, smooth=40)
    t.glow(stripe(0.05, 0.19, 0.0745, 0.079, 0.0216))
    t.glow(Shape().box((-0.0025, 0.1, -0.05), (0.0025, 0.1018, 0.0)))
    sight(t, 0.225, 0.098)
    notch(t, -0.07, 0.098)
    return t, [("socket_muzzle", (0, 0.074, 0.3))]


def assault_rifle():
    t = Thing("assault_rifle")
    grip(t)
    guard(t)
    body = [
        (-0.15, 0.0),
        (-0.1, -0.01),
        (-0.062, 0.024),
        (0.17, 0.024),
        (0.19, 0.036),
        (0.19, 0.1),
        (0.15, 0.115),
        (-0.12, 0.115),
        (-0.16, 0.09),
        (-0.16, 0.02),
    ]
    t.add(side(body, 0.023, 0.006), t.steel)
    t.add(
        side([(-0.163, 0.006), (-0.146, 0.0), (-0.146, 0.1), (-0.16, 0.094)], 0.026, 0.004).push(
            lambda p: (p.x, p.y, max(p.z, -0.16))
        ),
        t.rubber,
        "matte",
    )
    t.add(side([(-0.1, 0.055), (0.12, 0.055), (0.15, 0.075), (0.13, 0.1), (-0.08, 0.1)], 0.0255, 0.003), t.paint)
    shroud = [(0.185, 0.036), (0.4, 0.03), (0.425, 0.045), (0.425, 0.092), (0.4, 0.106), (0.185, 0.106)]
    t.add(side(shroud, 0.021, 0.006), t.dark)
    for i in range(5):  # slots that show the hot barrel
        z = 0.215 + 0.038 * i
        t.glow(
            both_sides(
                lambda s, sign: s.loft(
                    [
                        [
                            (sign * x, y, z + dz + 0.35 * (y - 0.06))
                            for y, dz in ((0.058, 0), (0.058, 0.012), (0.086, 0.012), (0.086, 0))
                        ]
                        for x in (0.0195, 0.0222)
                    ]
                )
            )
        )
    t.add(pipe(0.41, 0.56, 0.0115, 0.07, inner=0.0075, rims=[(0.495, 0.058, 0.0165)]), t.steel, smooth=40)
    magazine(t, 0.085, 0.026, -0.105)
    t.add(Shape().box((-0.012, 0.112, -0.09), (0.012, 0.124, 0.36)).bevel(0.003), t.dark)  # the rail
    t.add(side([(-0.03, 0.122), (0.07, 0.122), (0.07, 0.15), (0.055, 0.162), (-0.03, 0.162)], 0.0165, 0.004), t.dark)
    t.add(pipe(-0.038, -0.028, 0.014, 0.143), t.steel, smooth=40)
    t.glow(Shape().box((-0.0085, 0.1345, -0.0405), (0.0085, 0.1375, -0.0375)))
    return t, [("socket_muzzle", (0, 0.07, 0.56))]


def shotgun():
    t = Thing("shotgun")
    grip(t)
    guard(t)
    body = [
        (-0.17, -0.018),
        (-0.125, -0.03),
        (-0.06, 0.022),
        (0.16, 0.022),
        (0.175, 0.034),
        (0.175, 0.112),
        (-0.06, 0.118),
        (-0.1, 0.1),
        (-0.18, 0.088),
        (-0.18, -0.008),
    ]
    t.add(side(body, 0.027, 0.007), t.steel)
    t.add(
        side([(-0.184, -0.012), (-0.165, -0.02), (-0.165, 0.094), (-0.18, 0.09)], 0.03, 0.004).push(
            lambda p: (p.x, p.y, max(p.z, -0.18))
        ),
        t.rubber,
        "matte",
    )
    for x in (-0.0225, 0.0225):  # two wide barrels side by side
        t.add(
            pipe(0.16, 0.67, 0.0235, 0.083, x=x, inner=0.018, rims=[(0.62, 0.045, 0.0265), (0.2, 0.02, 0.0262)]),
            t.dark,
            smooth=40,
        )
    t.add(Shape().box((-0.007, 0.098, 0.17), (0.007, 0.108, 0.65)).bevel(0.002), t.steel)
    t.add(pipe(0.16, 0.56, 0.0165, 0.042, rims=[(0.545, 0.022, 0.0195)]), t.steel, smooth=40)
    rings = []  # the pump
    for k in range(13):
        z = 0.27 + 0.16 * k / 12
        out = 1.0 if k % 2 else 0.91
        out = 0.8 if k in (0, 12) else out
        rings.append([(px * 0.074 * out, 0.044 + py * 0.066 * out, z) for px, py in rounded(1, 1, 0.32, 2)])
    t.add(Shape().loft(rings), t.paint, "matte", 25)
    t.glow(stripe(-0.045, 0.15, 0.062, 0.068, 0.0272))
    for i in range(4):  # shells at hand
        t.add(
            Shape().loft(
                [
                    [
                        (0.029 + 0.0095 * cos(a), y, 0.0 + 0.027 * i + 0.0095 * sin(a))
                        for a in [tau * k / 8 for k in range(8)]
                    ]
                    for y in (0.074, 0.108)
                ]
            ),
            t.paint,
            "matte",
            50,
        )
    for x in (-0.0115, 0.0115):  # and those that are loaded from below
        for z in (-0.015, 0.07):
            t.add(pipe(z + 0.01, z + 0.08, 0.0105, 0.045, x=x, sides=10), t.paint, "magazine", 50)
            t.add(pipe(z, z + 0.022, 0.0115, 0.045, x=x, sides=10), cast(BRASS, foot=1), "magazine", 50)
    sight(t, 0.635, 0.106, 0.012, 0.004)
    notch(t, 0.12, 0.112)
    return t, [("socket_muzzle", (0, 0.083, 0.67))]


def rifle():
    t = Thing("rifle")
    grip(t)
    guard(t)
    stock = [
        (-0.23, -0.045),
        (-0.205, -0.05),
        (-0.07, 0.02),
        (-0.05, 0.03),
        (-0.05, 0.09),
        (-0.085, 0.094),
        (-0.2, 0.084),
        (-0.23, 0.07),
    ]
    t.add(side(stock, 0.0185, 0.006), t.dark)
    t.add(
        side([(-0.16, 0.004), (-0.095, 0.038), (-0.095, 0.062), (-0.185, 0.055), (-0.185, -0.006)], 0.0205, 0.003),
        t.paint,
    )
    body = [(-0.06, 0.024), (0.26, 0.024), (0.285, 0.04), (0.285, 0.082), (0.26, 0.098), (-0.06, 0.098)]
    t.add(side(body, 0.0195, 0.006), t.steel)
    t.add(side([(0.27, 0.034), (0.47, 0.04), (0.485, 0.052), (0.47, 0.078), (0.27, 0.084)], 0.0165, 0.005), t.dark)
    t.add(
        pipe(0.26, 0.82, 0.0105, 0.066, inner=0.007, rims=[(0.735, 0.075, 0.0155), (0.55, 0.018, 0.0145)]),
        t.steel,
        smooth=40,
    )
    t.glow(stripe(0.06, 0.25, 0.06, 0.0655, 0.0196))
    t.glow(stripe(0.3, 0.45, 0.058, 0.062, 0.0167))
    magazine(t, 0.115, 0.026, -0.055, long=0.06, lean=0.05)
    # The scope: a tube with two bells on two feet.
    t.add(
        pipe(
            -0.035,
            0.2,
            0.0145,
            0.142,
            sides=16,
            rims=[(-0.05, 0.052, 0.0195), (0.155, 0.065, 0.0225), (0.07, 0.022, 0.0185)],
        ),
        t.dark,
        smooth=40,
    )
    for z in (0.02, 0.125):
        t.add(Shape().box((-0.0085, 0.095, z), (0.0085, 0.136, z + 0.02)).bevel(0.002), t.steel)
    t.glow(rim(-0.0505, 0.0135, 0.142, sides=16))
    t.glow(rim(0.2205, 0.017, 0.142, sides=16))
    t.add(
        Shape()
        .tube([(-0.018, 0.08, 0.05), (-0.045, 0.076, 0.045)], 0.0045, sides=6)
        .ball((-0.05, 0.0755, 0.044), 0.0095, detail=1),
        t.steel,
        smooth=50,
    )
    return t, [("socket_muzzle", (0, 0.066, 0.82))]


def railgun():
    t = Thing("railgun")
    grip(t)
    guard(t)
    body = [
        (-0.29, -0.03),
        (-0.24, -0.04),
        (-0.07, 0.02),
        (0.2, 0.02),
        (0.24, 0.04),
        (0.24, 0.12),
        (0.2, 0.14),
        (-0.1, 0.14),
        (-0.16, 0.11),
        (-0.31, 0.1),
        (-0.31, -0.015),
    ]
    t.add(side(body, 0.024, 0.007), t.steel)
    t.add(
        side([(-0.316, -0.024), (-0.29, -0.032), (-0.29, 0.106), (-0.31, 0.102)], 0.028, 0.004).push(
            lambda p: (p.x, p.y, max(p.z, -0.31))
        ),
        t.rubber,
        "matte",
    )
    t.add(side([(-0.09, 0.06), (0.14, 0.06), (0.175, 0.085), (0.15, 0.122), (-0.07, 0.122)], 0.0265, 0.003), t.paint)
    magazine(t, 0.1, 0.022, -0.06, long=0.07, half=0.016, lean=0)
    for low, high, tip in ((0.038, 0.062, 0.05), (0.098, 0.124, 0.11)):  # two rails, open between them
        t.add(
            side(
                [
                    (0.22, low),
                    (0.86, low + 0.004),
                    (0.91, tip),
                    (0.91, tip + 0.006),
                    (0.86, high - 0.002),
                    (0.22, high),
                ],
                0.0135,
                0.004,
            ),
            t.dark,
        )
    t.glow(Shape().box((-0.0035, 0.0775, 0.235), (0.0035, 0.0825, 0.84)))
    for i in range(5):  # coils hold the rails
        z = 0.29 + 0.115 * i
        outline = [(px * 0.046, 0.081 + py * 0.102) for px, py in rounded(1, 1, 0.2, 1)]
        hole = [(px * 0.026, 0.081 + py * 0.09) for px, py in rounded(1, 1, 0.2, 1)]
        ring = Shape()
        loops = [
            [(x, y, z) for x, y in outline],
            [(x, y, z + 0.028) for x, y in outline],
            [(x, y, z + 0.028) for x, y in hole],
            [(x, y, z) for x, y in hole],
        ]
        ring.loft(loops + loops[:1], caps=False)
        t.add(ring.bevel(0.0025, sharp=60), t.steel if i else t.paint, smooth=25)
    t.glow(stripe(-0.24, -0.13, 0.045, 0.051, 0.0242))
    t.add(pipe(-0.02, 0.13, 0.017, 0.168, sides=6, rims=[(-0.03, 0.02, 0.02)]), t.dark, smooth=20)
    t.add(Shape().box((-0.009, 0.136, 0.02), (0.009, 0.158, 0.09)).bevel(0.002), t.steel)
    t.glow(rim(-0.0305, 0.012, 0.168, sides=12))
    return t, [("socket_muzzle", (0, 0.08, 0.91))]


def sword():
    """A blade of light: a white core in the middle of its shine."""
    t = Thing("sword")
    t.shine = 5
    t.add(pipe(-0.078, 0.11, 0.019, 0.0, sides=16), t.rubber, "matte", 45)
    for z in (-0.08, -0.045, 0.05, 0.095):
        t.add(pipe(z, z + 0.03, 0.025, 0.0, sides=16), t.steel, smooth=25)
    t.glow(pipe(0.125, 1.015, 0.0115, 0.0, sides=12))
    for radius, end in ((0.019, 1.018), (0.027, 1.02)):
        t.add(pipe(0.127, end, radius, 0.0, sides=20), lambda spot: (0, 0, 0), "halo", 60)
    return t, [("socket_tip", (0, 0, 1.02))]


def cross(arm, wide):
    a, w = arm / 2, wide / 2
    return [(w, a), (w, w), (a, w), (a, -w), (w, -w), (w, -a), (-w, -a), (-w, -w), (-a, -w), (-a, w), (-w, w), (-w, a)]


def medkit():
    t = Thing("medkit")
    t.colour = linear((0.95, 0.08, 0.1))
    white = cast(WHITE, edge=1.15, cloud=0.1, foot=1)
    x, y, z = 0.25, 0.16, 0.19
    for low, high in ((-y, 0.045), (0.055, y - 0.02)):  # a case and its lid
        t.add(
            Shape().prism(rounded(2 * x - 0.012, 2 * z - 0.012, 0.05, 3), low, high).bevel(0.014, sharp=50, segments=2),
            white,
            "matte",
            40,
        )
    t.add(Shape().prism(rounded(2 * x - 0.03, 2 * z - 0.03, 0.045, 3), 0.03, 0.07), t.dark, smooth=40)
    for sx in (-1, 1):
        for sz in (-1, 1):  # corners that survive a fall
            t.add(
                Shape()
                .box(
                    (min(sx * x, sx * (x - 0.06)), -y, min(sz * z, sz * (z - 0.06))),
                    (max(sx * x, sx * (x - 0.06)), -y + 0.055, max(sz * z, sz * (z - 0.06))),
                )
                .bevel(0.015),
                t.rubber,
                "matte",
            )
    for sx in (-0.13, 0.13):  # latches
        t.add(Shape().box((sx - 0.022, 0.015, z - 0.012), (sx + 0.022, 0.085, z)).bevel(0.004), t.steel)
    handle = [
        (-0.085, y - 0.03, 0),
        (-0.08, y - 0.008, 0),
        (-0.06, y - 0.0085, 0),
        (0.06, y - 0.0085, 0),
        (0.08, y - 0.008, 0),
        (0.085, y - 0.03, 0),
    ]
    t.add(Shape().tube(handle, 0.0085, sides=8, up=(0, 0, 1)), t.dark, smooth=50)
    red = Shape()
    red.plate([(px, py - 0.055) for px, py in cross(0.15, 0.05)], z - 0.008, z)
    red.plate([(px, py - 0.055) for px, py in cross(0.15, 0.05)], -z, -z + 0.008)
    for sign in (-1, 1):
        red.loft([[(sign * h, py - 0.055, pz) for pz, py in cross(0.15, 0.05)] for h in (x - 0.008, x)])
    for sign in (-1, 1):
        red.loft([[(px + sign * 0.165, h, pz) for px, pz in cross(0.11, 0.036)] for h in (y - 0.022, y - 0.016)])
    t.glow(red)
    return t, []


def grenade():
    t = Thing("grenade")
    t.colour = linear((1.0, 0.24, 0.4))
    r = 0.085
    sides = 18

    def belt(shape, low, high, out, inner):
        """A ring of a ball between two heights."""
        wide = lambda h, k: k * (1 - (h / r) ** 2) ** 0.5 * r
        steps = [low + (high - low) * i / 4 for i in range(5)]
        return shape.lathe(
            [(wide(low, inner), low)] + [(wide(h, out), h) for h in steps] + [(wide(high, inner), high)], sides
        )

    t.add(Shape().ball((0, 0, 0), r * 0.9, detail=2), t.dark, smooth=60)
    for low, high in ((-0.074, -0.034), (-0.026, 0.026), (0.034, 0.07)):
        t.add(belt(Shape(), low, high, 0.985, 0.86), t.steel, smooth=35)
    for h in (-0.03, 0.03):
        t.glow(belt(Shape(), h - 0.0025, h + 0.0025, 0.945, 0.88))
    t.add(Shape().lathe([(0.02, 0.066), (0.024, 0.07), (0.024, 0.08), (0.018, 0.085)], 12), t.dark, smooth=35)
    t.add(Shape().lathe([(0.016, -0.085), (0.024, -0.08), (0.03, -0.07)], 12), t.dark, smooth=35)
    lever = [(0.0, 0.08, 0.0), (0.0, 0.076, 0.04), (0, 0.05, 0.0672), (0.0, 0.01, 0.0815), (0.0, -0.025, 0.0785)]
    t.add(
        Shape().tube(lever, [0.009, 0.009, 0.008, 0.0075, 0.006], sides=6, flat=0.3, up=(0, 1, 1)), t.steel, smooth=50
    )
    return t, []


def ammo():
    t = Thing("ammo")
    t.colour = linear((1.0, 0.72, 0.12))
    green = cast(rgb("4b5138"), edge=1.6, cloud=0.2, foot=1)
    x, y, z = 0.15, 0.1, 0.1
    t.add(Shape().box((-x + 0.006, -y, -z + 0.006), (x - 0.006, 0.03, z - 0.006)).bevel(0.01), green, "matte")
    rims = Shape()
    for low in (-y, 0.008):
        for sz in (-1, 1):
            rims.box((-x, low, min(sz * z, sz * (z - 0.014))), (x, low + 0.022, max(sz * z, sz * (z - 0.014))))
        for sx in (-1, 1):
            rims.box(
                (min(sx * x, sx * (x - 0.014)), low, -z + 0.014),
                (max(sx * x, sx * (x - 0.014)), low + 0.022, z - 0.014),
            )
    t.add(rims.bevel(0.004), t.dark)
    for row in range(3):  # rounds stand in rows
        for i in range(6):
            px, pz = -0.105 + 0.042 * i, -0.052 + 0.052 * row
            case = Shape().lathe([(0.0165, 0.02), (0.0165, 0.062), (0.012, 0.07)], 8, centre=(px, pz))
            t.add(case, cast(BRASS, cloud=0.1, foot=1), smooth=50)
            t.add(
                Shape().lathe([(0.0115, 0.068), (0.0115, 0.08), (0.006, 0.094), (0.002, 0.1)], 8, centre=(px, pz)),
                t.steel,
                smooth=60,
            )
    t.glow(
        both_sides(
            lambda s, sign: s.plate(
                [(px, -0.038 + py) for px, py in rounded(0.15, 0.014, 0.005)],
                min(sign * 0.093, sign * 0.0965),
                max(sign * 0.093, sign * 0.0965),
            )
        )
    )
    return t, []


def turret(detail):
    """A Robot that has folded itself into a gun: as wide and as high as a fighter."""
    t = Thing("turret_lod%d" % (1 - detail))
    t.colour, t.light = linear((1.0, 0.35, 0.12)), (0.5, 0.0)
    red = cast(rgb("a8281c"), edge=1.5, cloud=0.2, scale=3, foot=1)
    iron = cast(rgb("6c737e"), edge=1.7, cloud=0.25, scale=3, foot=0.6)
    dark = cast(rgb("34383f"), edge=1.8, cloud=0.2, scale=3, foot=0.6)
    break_edges = lambda shape, width: shape.bevel(width, sharp=25) if detail else shape
    sides = 16 if detail else 8
    # Four folded legs, the feet under the body.
    for i in range(4):
        leg = Shape().loft(
            [
                [(0.07 * sx, y, z + 0.05 * sz) for sx, sz in ((-1, -1), (1, -1), (1, 1), (-1, 1))]
                for y, z in ((0.52, 0.17), (0.3, 0.31), (0.12, 0.3), (0.1, 0.28))
            ]
        )
        foot = Shape().box((-0.1, 0, 0.2), (0.1, 0.11, 0.395))
        t.add(break_edges(leg, 0.014).turned("y", 90 * i + 45), iron, smooth=25)
        t.add(break_edges(foot, 0.02).turned("y", 90 * i + 45), dark, smooth=25)
    t.add(
        break_edges(Shape().lathe([(0.13, 0.1), (0.16, 0.42), (0.24, 0.5), (0.24, 0.58), (0.18, 0.62)], sides), 0.01),
        dark,
        smooth=30,
    )
    # The chest is still a chest: a box with red plates.
    chest = [
        (-0.25, 0.62),
        (0.25, 0.62),
        (0.33, 0.78),
        (0.33, 1.2),
        (0.25, 1.32),
        (-0.25, 1.32),
        (-0.33, 1.2),
        (-0.33, 0.78),
    ]
    t.add(break_edges(Shape().plate(chest, -0.2, 0.2), 0.025), iron, smooth=25)
    for sign in (-1, 1):
        plate = [
            (-0.2, 0.8),
            (0.2, 0.8),
            (0.27, 0.88),
            (0.27, 1.16),
            (0.2, 1.25),
            (-0.2, 1.25),
            (-0.27, 1.16),
            (-0.27, 0.88),
        ]
        t.add(
            break_edges(Shape().plate(plate, min(sign * 0.19, sign * 0.27), max(sign * 0.19, sign * 0.27)), 0.02),
            red,
            smooth=25,
        )
        t.add(
            break_edges(
                Shape().box(
                    (min(sign * 0.29, sign * 0.385), 0.84, -0.13), (max(sign * 0.29, sign * 0.385), 1.26, 0.13)
                ),
                0.025,
            ),
            red,
            smooth=25,
        )
    if detail:
        for sign in (-1, 1):
            for i in range(3):
                t.add(
                    Shape().box(
                        (-0.13, 0.9 + 0.075 * i, min(sign * 0.265, sign * 0.275)),
                        (0.13, 0.935 + 0.075 * i, max(sign * 0.265, sign * 0.275)),
                    ),
                    dark,
                )
    # A ring of eight barrels turns where the head was.
    t.add(
        break_edges(
            Shape().lathe(
                [(0.16, 1.3), (0.2, 1.36), (0.2, 1.42), (0.3, 1.48), (0.3, 1.7), (0.22, 1.78), (0.1, 1.8)], sides
            ),
            0.012,
        ),
        iron,
        smooth=30,
    )
    t.glow(Shape().lathe([(0.29, 1.505), (0.306, 1.51), (0.306, 1.528), (0.29, 1.533)], sides))
    for i in range(8):
        barrel = pipe(0.26, 0.385, 0.042, 1.6, sides=10 if detail else 5, inner=0.026 if detail else 0)
        t.add(barrel.turned("y", 45 * i), dark, smooth=40)
    eye = Shape().box((-0.07, 1.665, 0.285), (0.07, 1.7, 0.305))
    t.glow(eye)
    if detail:
        t.add(Shape().box((-0.09, 1.65, 0.25), (0.09, 1.715, 0.298)).bevel(0.01), red, smooth=25)
    return t


if __name__ == "__main__":
    for make in (sword, pistol, assault_rifle, shotgun, rifle, railgun, medkit, grenade, ammo):
        item, sockets = make()
        save(MODELS / "items" / (item.name + ".glb"), [item], sockets)
    muzzles = [("muzzle_%d" % i, (0.385 * sin(tau * i / 8), 1.6, 0.385 * cos(tau * i / 8))) for i in range(8)]
    save(MODELS / "turret.glb", [turret(1), turret(0)], muzzles)
