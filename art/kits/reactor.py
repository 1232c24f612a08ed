"""The Reactor: tubes and lids; lead, worn white, and stripes that warn."""

from math import atan2, cos, pi, sin, tau

from mathutils import Vector

from building import band, bars, disc, lids, on_sides
from kit import Kit, model
from kits import common
from paint import cast, mix, rgb, times
from shape import Shape, ring, rounded

LEAD, WHITE, HAZARD, LIGHT = rgb("5a6068"), rgb("9fa49d"), rgb("b8a400"), rgb("ffc733")

lead = cast(LEAD, edge=1.6, cloud=0.4)
white = cast(WHITE, edge=1.25, cloud=0.35)
dark = cast(times(LEAD, 0.35), edge=2.0, cloud=0.3)
glow = lambda spot: LIGHT


def outwards(spot):
    """How much a place on a post faces away from its axis, from 0 to 1."""
    return Vector((spot.at[0], 0, spot.at[2])).normalized().dot(spot.normal)


def stripes(width=0.24, paint=HAZARD):
    """Slanting bars of yellow and black."""
    yellow, black = cast(paint, edge=1.3, cloud=0.3), cast(rgb("1b1a16"), edge=1.6, cloud=0.2)
    return yellow, black


def hazard_band(m, radius, low, high, count=10, out=0.012, role="overlay"):
    """Yellow and black fields around a post."""
    yellow, black = stripes()
    for paint, first in ((yellow, 0), (black, 1)):
        fields = Shape()
        for i in range(first, 2 * count, 2):
            a0, a1, slant = tau * i / (2 * count), tau * (i + 1) / (2 * count), tau / (2 * count) * 0.9
            outline = []
            for r in (radius * 0.97, radius + out):
                outline.append(
                    [
                        (r * cos(a0), low, r * sin(a0)),
                        (r * cos(a1), low, r * sin(a1)),
                        (r * cos(a1 + slant), high, r * sin(a1 + slant)),
                        (r * cos(a0 + slant), high, r * sin(a0 + slant)),
                    ]
                )
            fields.loft(outline)
        m.part(role, fields, paint, smooth=20)


def hazard_bar(m, left, right, low, high, z, count=8):
    """The same on flat sides."""
    yellow, black = stripes()
    step = (right - left) / count
    for paint, first in ((yellow, 0), (black, 1)):

        def fields(s, deep, _, first=first):
            for i in range(first, count, 2):
                x = left + step * i
                slant = min(0.5 * step, right - x - step)
                s.plate(
                    [(x, low), (x + step, low), (x + step + slant, high), (x + min(0.5 * step, right - x), high)],
                    *deep(-0.03, 0.012)
                )

        m.part("overlay", on_sides(fields, z), paint, smooth=15)


def trefoil(shape, x, y, r, low, high):
    """Three blades around a dot."""
    shape.add(disc((x, y), r * 0.2, low, high, 10))
    for i in range(3):
        a = pi / 2 + tau * i / 3
        outer = [(x + r * cos(a + d), y + r * sin(a + d)) for d in (-0.52, -0.26, 0, 0.26, 0.52)]
        inner = [(x + r * 0.32 * cos(a + d), y + r * 0.32 * sin(a + d)) for d in (0.52, 0, -0.52)]
        shape.plate(outer + inner, low, high)
    return shape


@model("FuelAssembly.post")
def fuel(m):
    """A bundle of rods, as high as it was in the core."""
    r, y = m.radius, m.height
    lobes = lambda a, h: 1 - 0.09 * abs(cos(5 * a))
    shell = cast(WHITE, edge=1.2, cloud=0.3, foot=0.5)

    def beside_rods(spot):
        """Every other groove holds a rod, whose light falls on its sides."""
        a = atan2(spot.at[2], spot.at[0])
        return mix(shell(spot), LIGHT, 0.8 * max(0, cos(5 * a)) ** 1.5)

    rows = [(r * 1.01, 0.0), (r * 1.01, y * 0.5), (r * 1.01, y)]
    m.part("body", Shape().lathe(rows, 40, radius=lobes), beside_rods, "metal", 50)
    for k in range(3):
        low = y * (0.24 + 0.26 * k)
        m.part("overlay", band(r, low, low + 0.2, 0.03, 20), lead, "metal", 30)
    glass, fire = Shape(), Shape()
    glass.open = fire.open = True
    for i in range(5):
        a = tau * i / 5
        tube = [(0.925 * r + 0.035 * cos(b), 0.06 * sin(b)) for b in [pi * (k / 5 - 0.5) for k in range(6)]]
        edges = [(x * cos(a) - z * sin(a), x * sin(a) + z * cos(a)) for x, z in tube]
        for shape, part in ((glass, edges[:3]), (fire, edges[2:4]), (glass, edges[3:])):
            shape.loft([[(x, h, z) for x, z in part] for h in (0.2, y - 0.1)], caps=False, closed=False)
    m.part("overlay", glass, lambda s: mix(rgb("8a3400"), rgb("ffd050"), 1.6 * outwards(s) - 0.6), smooth=80)
    m.part("overlay", fire, glow, "glow", 60)
    m.part("base", Shape().lathe([(1.18 * r, 0), (1.18 * r, 0.2), (1.05 * r, 0.3)], 12).bevel(0.025), dark, smooth=20)
    head = (
        Shape()
        .lathe([(1.04 * r, y - 0.15), (1.04 * r, y + 0.06), (0.6 * r, y + 0.16), (0.6 * r, y + 0.26)], 12)
        .bevel(0.02)
    )
    head.tube(
        [
            (-0.45 * r, y + 0.2, 0),
            (-0.45 * r, y + 0.5, 0),
            (0, y + 0.58, 0),
            (0.45 * r, y + 0.5, 0),
            (0.45 * r, y + 0.2, 0),
        ],
        0.06,
        sides=5,
        up=(0, 0, 1),
    )
    m.part("crown", head, lead, "metal", 30)


@model("RodFragment.log")
def fragment(m):
    long, r = m.size[0], m.size[1] / 2
    body = Shape().lathe(
        [(r * 0.95, -long / 2), (r * 1.02, -long / 2 + 0.06), (r * 1.02, long / 2 - 0.14), (r * 0.9, long / 2)],
        18,
        radius=lambda a, h: 1 - 0.05 * abs(cos(3 * a)),
    )
    m.part("body", body.turned("z", 90).moved(y=r), white, "metal", 40)
    m.part(
        "overlay",
        Shape()
        .add(band(r, -long * 0.2, -long * 0.2 + 0.18, 0.02, 14))
        .add(band(r, long * 0.2, long * 0.2 + 0.18, 0.02, 14))
        .turned("z", 90)
        .moved(y=r),
        lead,
        "metal",
        30,
    )
    plates, pellets = Shape(), []
    for end in (-1, 1):
        plates.lathe([(r * 0.8, end * (long / 2 - 0.01)), (r * 0.78, end * (long / 2 + 0.02))], 14)
        pellets += [(px, end, pz) for _, px, pz in ring(6, 0.5 * r)]
    m.part("overlay", plates.turned("z", 90).moved(y=r), lead, "metal", 30)
    rim = lambda s: mix(rgb("8a3400"), rgb("ffd050"), (abs(s.at[0]) - long / 2) / 0.04)
    # A turn by 90 degrees puts the lower end at +x.
    for role, places, at in (("overlay", pellets + [(0, 1, 0)], None), ("detail", [(0, -1, 0)], (long / 2, r, 0))):
        rims, cores = Shape(), Shape()
        rims.open = cores.open = True
        for px, end, pz in places:
            wide, narrow = [
                [(px + x, end * (long / 2 + out), pz + z) for _, x, z in ring(8, radius * r)]
                for radius, out in ((0.19, 0.0), (0.11, 0.04))
            ]
            rims.loft([wide, narrow][::end], caps=False)
            cores.bm.faces.new([cores.bm.verts.new(p) for p in narrow[::-end]])
        m.part(role, rims.turned("z", 90).moved(y=r), rim, smooth=60, at=at)
        m.part(role, cores.turned("z", 90).moved(y=r), glow, "glow", 20, at=at)


@model("RodFragment.deco")
def small_fragment(m):
    rods, hot = Shape(), Shape()
    for i in range(3):
        a, x, z = m.draw.uniform(0, 180), m.draw.uniform(-0.15, 0.15), 0.2 * (i - 1)
        long = m.draw.uniform(0.22, 0.42)
        rods.add(Shape().lathe([(0.06, -long), (0.06, long)], 7).turned("z", 90).turned("y", a / 4).moved(x, 0.06, z))
        hot.add(
            Shape()
            .lathe([(0.045, -long - 0.006), (0.045, long + 0.006)], 6)
            .turned("z", 90)
            .turned("y", a / 4)
            .moved(x, 0.06, z)
        )
    m.part("body", rods.grounded(), white, "metal", 40)
    m.part("body", hot.grounded(0.004), glow, "glow", 40)


@model("ControlConsole.box")
def console(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    side = [(-z, 0), (z, 0), (z, y * 0.6), (z * 0.45, y * 0.97), (z * 0.3, y), (-z, y)]
    body = Shape().loft([[(px, py, pz) for pz, py in side] for px in (-x, x)])
    m.part("body", body.bevel(0.03), white, smooth=15)
    slope = (z * 0.725, y * 0.785)
    turn = -47

    def on_slope(shape, left, low, right, high, out):
        box = Shape().box((left, low, -0.01), (right, high, out)).turned("x", turn).moved(0, slope[1], slope[0])
        shape.add(box)

    panel, keys, screen = Shape(), Shape(), Shape()
    on_slope(panel, -x * 0.9, -0.22, x * 0.9, 0.2, 0.012)
    on_slope(screen, -x * 0.8, -0.02, -x * 0.1, 0.16, 0.022)
    on_slope(screen, 0.04, 0.04, x * 0.8, 0.16, 0.022)
    for i in range(9):
        for k in range(2):
            if (i * 7 + k * 3 + m.variant) % 4:
                on_slope(
                    keys, -x * 0.78 + 0.14 * i, -0.17 + 0.07 * k, -x * 0.78 + 0.14 * i + 0.09, -0.125 + 0.07 * k, 0.035
                )
    m.part("overlay", panel, dark, smooth=15)
    m.part("overlay", keys, cast((HAZARD, rgb("a8321f"), WHITE)[m.variant], edge=1.3), smooth=15)
    m.part("overlay", screen, glow, "glow", 10)
    m.part(
        "overlay",
        on_sides(lambda s, deep, sign: bars(s, [(-x * 0.8, 0.12, x * 0.8, y * 0.5)], deep(-0.04, 0.012)), z).bevel(
            0.01
        ),
        lead,
        smooth=15,
    )


@model("ReactorLid.post")
def lid(m):
    r, y = m.radius, m.height
    body = Shape().lathe([(r * 1.0, 0), (r * 1.015, 0.06), (r * 1.015, y * 0.72), (r * 0.95, y)], 28)
    m.part("body", body, lead, smooth=25)
    hazard_band(m, r * 1.012, y * 0.24, y * 0.5, 14)
    bolts = Shape()
    for _, px, pz in ring(14, 0.84 * r):
        bolts.lathe([(0.13, y - 0.03), (0.13, y + 0.07), (0.09, y + 0.1)], 6, centre=(px, pz))
    m.part("crown", bolts, white, "metal", 25)
    cap = Shape().lathe([(0.62 * r, y - 0.03), (0.6 * r, y + 0.1), (0.42 * r, y + 0.16), (0.1 * r, y + 0.2)], 20)
    m.part("crown", cap, white, smooth=25)
    for i in range(6):
        a = tau * i / 6
        cell = Shape().lathe(
            [(0.09 * r, y + 0.1), (0.08 * r, y + 0.19)], 6, centre=(0.42 * r * cos(a), 0.42 * r * sin(a))
        )
        m.part("crown", cell, glow if i % 3 == m.variant else dark, "glow" if i % 3 == m.variant else "body", 20)


def wheel(m, centre, radius, role="detail", turned=0):
    """A valve to turn, facing +z."""
    x, y, z = centre
    rim = [(x + radius * cos(tau * i / 12), y + radius * sin(tau * i / 12), z) for i in range(13)]
    shape = Shape().tube(rim, 0.035, sides=5, up=(0, 0, 1))
    for i in range(3):
        a = tau * i / 3 + 0.5
        shape.tube([(x, y, z), (x + radius * cos(a), y + radius * sin(a), z)], 0.025, sides=4, up=(0, 0, 1))
    shape.tube([(x, y, z - 0.14), (x, y, z + 0.03)], 0.05, sides=6)
    m.part(role, shape.turned("y", turned, (x, y, 0)), cast(rgb("a8321f"), edge=1.4, cloud=0.2), "metal", 50, at=centre)


@model("CoolantPump.box")
def pump(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body = Shape().box((-x, 0, -z), (x, 0.2, z))
    rings = []
    for px, k in ((-x, 0.93), (-x * 0.93, 1.0), (x * 0.55, 1.0), (x * 0.62, 0.93), (x, 0.93)):
        rings.append(
            [
                (px, 0.16 + (y - 0.16) * (0.5 + 0.5 * k * sy), z * k * sz)
                for sy, sz in ((-1, -1), (-1, 1), (0.35, 1), (1, 0.55), (1, -0.55), (0.35, -1))
            ]
        )
    m.part("body", body.loft(rings).bevel(0.03), white, smooth=25)
    flange = Shape()
    for px in (-0.78 * x, -0.1 * x, 0.5 * x):
        flange.box((px - 0.05, 0.3, -z - 0.012), (px + 0.05, y * 0.62, z + 0.012))
    flange.bevel(0.01)
    for px in (-x, x):  # vents
        for low in (0.42 * y, 0.54 * y, 0.66 * y):
            flange.box((px - 0.015, low, -0.5 * z), (px + 0.015, low + 0.06 * y, 0.5 * z))
    m.part("overlay", flange, lead, "metal", 15)
    hazard_bar(m, -x * 0.98, x * 0.98, 0.03, 0.17, z, 10)
    wheel(m, (-0.45 * x, y * 0.55, z + 0.1), 0.26 + 0.03 * m.variant)
    gauge = disc((0.2 * x, y * 0.55), 0.13, z - 0.05, z + 0.05, 12)
    m.part("detail", gauge, dark, smooth=25, at=(0.2 * x, y * 0.55, z))
    m.part(
        "detail", disc((0.2 * x, y * 0.55), 0.1, z + 0.04, z + 0.058, 12), glow, "glow", 25, at=(0.2 * x, y * 0.55, z)
    )


@model("PipeRun.log")
def pipe_run(m):
    long, r = m.size[0], m.size[1] / 2
    body = Shape().lathe([(r * 0.99, x) for x in (0.03 - long / 2, long / 2 - 0.03)], 22)  # inside the outer flanges
    m.part("body", body.turned("z", 90).moved(y=r), (white, lead, white)[m.variant], smooth=50)
    flanges = Shape()
    for px in (-0.5 * long, -0.16 * long, 0.18 * long, 0.5 * long - 0.14):
        flanges.add(band(r, px, px + 0.14, 0.045, 16, soft=0.012))
    m.part("overlay", flanges.turned("z", 90).moved(y=r), lead if m.variant != 1 else white, "metal", 30)
    m.part("overlay", lids(long, r).turned("z", 90).moved(y=r), lead, "metal", 30)
    yellow, black = stripes()
    m.part(
        "overlay",
        band(r, 0.0, 0.1, 0.012, 18, soft=0.005)
        .add(band(r, -0.3, -0.2, 0.012, 18, soft=0.005))
        .turned("z", 90)
        .moved(y=r),
        yellow,
        smooth=30,
    )
    wheel(m, (0.32 * long, r * 1.1, r + 0.12), 0.24 + 0.04 * m.variant)


@model("Barrel.post")
def barrel(m):
    r, y = m.radius, m.height
    yellow, _ = stripes()
    body = Shape().lathe([(r * 0.98, 0), (r * 0.98, y)], 20)
    for k in (0.0, 0.31, 0.62, 0.94):
        body.lathe(
            [(r * 0.98, y * k), (r * 1.02, y * k + 0.02), (r * 1.02, y * k + 0.05), (r * 0.98, y * k + 0.07)], 20
        )
    m.part("body", body, (yellow, white, yellow)[m.variant], "metal", 40)
    sign = Shape()
    for i in range(3):
        blades = trefoil(Shape(), 0, y * 0.5, 0.2, 0.93 * r, 0.98 * r + 0.012)
        sign.add(blades.push(lambda p: (p.z * sin(p.x / r), p.y, p.z * cos(p.x / r))).turned("y", 120 * i))
    m.part("overlay", sign, cast(rgb("1b1a16")), smooth=20)
    leak = Shape().lathe([(r * 0.9, y - 0.02), (r * 0.9, y + 0.01), (r * 0.84, y + 0.01), (r * 0.84, y - 0.02)], 18)
    m.part("overlay", leak, glow if m.variant == 2 else lead, "glow" if m.variant == 2 else "metal", 30)


@model("Barrel.box")
def barrels(m):
    """Four by the pallet, two pallets high, bound together."""
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body, yellow = Shape(), stripes()[0]
    for floor in range(2):
        low = y * floor / 2
        body.box((-x, low, -z), (x, low + 0.12, z))
        for sx in (-1, 1):
            for sz in (-1, 1):
                rings = [
                    [
                        (sx * x / 2 + px, h, sz * z / 2 + pz)
                        for px, pz in rounded(0.985 * x * k, 0.985 * z * k, 0.34 * z, 3)
                    ]
                    for h, k in ((low + 0.12, 0.97), (low + 0.17, 1), (low + y / 2 - 0.05, 1), (low + y / 2, 0.96))
                ]
                body.loft(rings)
    m.part("body", body, (yellow, white, lead)[m.variant], smooth=35)
    straps = Shape()
    for low in (y * 0.28, y * 0.76):
        straps.loft(
            [
                [(px, h, pz) for px, pz in rounded(1.985 * x + 0.02, 1.985 * z + 0.02, 0.34 * z + 0.01, 3)]
                for h in (low, low + 0.09)
            ],
            caps=False,
        )
    m.part("overlay", straps, dark, smooth=40)
    sign = on_sides(lambda s, deep, _: trefoil(s, -x / 2, y * 0.63 + 0.06, 0.2, *deep(-0.05, -0.003)), z)
    m.part("overlay", sign, cast(rgb("1b1a16")), smooth=20)


@model("LeadScreen.box")
def screen(m):
    x, y, z = m.size[0] / 2, m.height, m.size[2] / 2
    body = Shape().box((-x, 0, -z), (x, 0.28, z)).prism(rounded(2 * x * 0.985, 2 * z * 0.96, 0.1, 1), 0.28, y)
    m.part("body", body.bevel(0.035), lead, smooth=15)
    window = on_sides(lambda s, deep, _: bars(s, [(-0.62 * x, y * 0.6, 0.62 * x, y * 0.8)], deep(-0.06, 0.035)), z)
    m.part("overlay", window.bevel(0.012), white, smooth=15)
    m.part(
        "overlay",
        on_sides(lambda s, deep, _: bars(s, [(-0.5 * x, y * 0.635, 0.5 * x, y * 0.765)], deep(0.0, 0.042)), z),
        glow if m.variant == 0 else dark,
        "glow" if m.variant == 0 else "metal",
        15,
    )
    hazard_bar(m, -x * 0.98, x * 0.98, 0.06, 0.22, z, 8)
    for sx in (-1, 1):  # rings to lift it by
        px = sx * 0.6 * x
        loop = [(px + 0.09 * cos(a), y - 0.01 + 0.09 * sin(a), 0) for a in [pi * i / 6 for i in range(7)]]
        m.part("detail", Shape().tube(loop, 0.025, sides=5, up=(0, 0, 1)), white, "metal", 50, at=(px, y, 0))


common.add(stone=times(LEAD, 1.3), crate=times(WHITE, 0.8), trim=HAZARD)
Kit("reactor", LIGHT, "art/kits/reactor.py").write()
