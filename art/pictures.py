"""The pictures of the menus: avatars and abilities. (art/icons.py draws the icons of the kill feed.)

The game itself draws the pictures of Cubes: quarvel --poster assets/menu/cube3.png --card 3
"""

from pathlib import Path

import numpy as np

from camera import Scene, View, matrix, save, shoot
from skeleton import turn

MENU = Path(__file__).parent.parent / "assets/menu"

# The colours of the races' names.
RACES = {
    "humans": (0.42, 0.88, 0.42), "reptilians": (0.42, 0.68, 1.0), "robots": (1.0, 0.42, 0.36),
    "geodes": (1.0, 0.66, 0.24), "mycelians": (0.98, 0.9, 0.32), "selenites": (0.78, 0.86, 1.0),
    "plants": (0.98, 0.36, 0.8), "quantums": (0.5, 0.47, 0.96), "cybers": (0.2, 0.92, 0.78),
    "isotopes": (0.62, 1.0, 0.12), "cult": (1.0, 0.56, 0.66), "minotaurs": (0.78, 0.6, 0.44),
}  # fmt: skip
LOOKS = {"mycelians": "beret", "plants": "blossom"}


def glow_behind(colour, at=(0.5, 0.42), wide=0.62, dark=0.02, bright=0.2):
    """A soft light in the middle of the dark."""
    colour = np.array(colour) ** 2.2

    def ground(x, y):
        far = np.hypot(x - at[0], y - at[1])[..., None] / wide
        return dark * colour + bright * colour * np.exp(-(far**2) * 2.2)

    return ground


def avatar(race, worn, name):
    """Head and shoulders, looking past the viewer."""
    scene = Scene().model("fighters/" + race, clip="Idle", worn=worn)
    high = {"selenites": 1.76, "minotaurs": 1.7, "cult": 1.72}.get(race, 1.66)
    view = View(
        (0.75, high + 0.12, 2.0), (0.0, high, 0.02), 27 if race not in ("minotaurs", "geodes", "mycelians") else 30
    )
    save(shoot(scene, view, 256, 256, glow_behind(RACES[race]), RACES[race]), MENU / "avatars" / (name + ".png"))


def ball(radius, centre, rings=24):
    """Points, normals and triangles."""
    a, b = np.meshgrid(np.linspace(0, 2 * np.pi, rings * 2 + 1), np.linspace(-np.pi / 2, np.pi / 2, rings + 1))
    normals = np.stack([np.cos(a) * np.cos(b), np.sin(b), np.sin(a) * np.cos(b)], -1).reshape(-1, 3)
    wide = rings * 2 + 1
    corner = (np.arange(rings)[:, None] * wide + np.arange(rings * 2)).reshape(-1)
    triangles = np.concatenate(
        [np.stack([corner, corner + wide, corner + 1], 1), np.stack([corner + 1, corner + wide, corner + wide + 1], 1)]
    )
    return normals * radius + np.array(centre), normals, triangles


def box(scene, low, high, colour, glow=(0, 0, 0), place=None, bevel=0.0):
    """A block; its edges are cut when it has a bevel."""
    low, high = np.array(low, float), np.array(high, float)
    for axis in range(3):
        for side in (0, 1):
            normal = np.zeros(3)
            normal[axis] = 1 if side else -1
            u, v = (axis + 1) % 3, (axis + 2) % 3
            points = np.zeros((4, 3))
            points[:, axis] = (high if side else low)[axis]
            points[:, u] = [low[u] + bevel, high[u] - bevel, high[u] - bevel, low[u] + bevel]
            points[:, v] = [low[v] + bevel, low[v] + bevel, high[v] - bevel, high[v] - bevel]
            scene.add(
                points,
                np.repeat(normal[None], 4, 0),
                np.repeat([colour], 4, 0).astype(float),
                np.array([[0, 1, 2], [0, 2, 3]]),
                glow,
                place,
            )
    return scene


def bar(scene, start, end, width, colour):
    """A straight line of light."""
    start, end = np.array(start, float), np.array(end, float)
    way = (end - start) / np.linalg.norm(end - start)
    side = np.cross(way, (0, 1, 0) if abs(way[1]) < 0.9 else (1, 0, 0))
    side /= np.linalg.norm(side)
    place = np.eye(4)
    place[:3, 0], place[:3, 1], place[:3, 2], place[:3, 3] = side, np.cross(way, side), way, start
    return box(scene, (-width, -width, 0), (width, width, np.linalg.norm(end - start)), (0, 0, 0), colour, place)


def hoop(scene, radius, height, width, colour, centre=(0, 0), count=72, gap=0):
    for i in range(count):
        if gap and i % gap == 0:
            continue
        a, b = (2 * np.pi * k / count for k in (i, i + 1))
        bar(scene, (centre[0] + radius * np.cos(a), height, centre[1] + radius * np.sin(a)),
            (centre[0] + radius * np.cos(b), height, centre[1] + radius * np.sin(b)), width, colour)  # fmt: skip
    return scene


def floor(scene, radius=2.4, colour=(0.028, 0.03, 0.04), tile=0.3):
    """A round floor of small plates that fade towards its rim."""
    count = int(radius / tile)
    for x in range(-count, count + 1):
        for z in range(-count, count + 1):
            far = np.hypot(x, z) * tile / radius
            if far < 1:
                shade = np.array(colour) * (1 - far**2) * (0.85 + 0.15 * ((x * 7 + z * 3) % 3))
                low = np.array([x * tile, -0.05, z * tile]) - tile * 0.48
                box(scene, (low[0], -0.05, low[2]), (low[0] + tile * 0.96, -0.001, low[2] + tile * 0.96), shade)
    return scene


def ability(name, colour, scene, view, bright=0.2):
    save(
        shoot(scene, view, 512, 512, glow_behind(colour, (0.5, 0.45), 0.7, 0.03, bright), colour),
        MENU / "abilities" / (name + ".png"),
    )


PHOTONS = (0.25, 0.75, 1.3)


def honeycomb(who, radius, ahead, columns):
    """The cells of a photon shield: their middles and their rims. It is bent round somebody who looks `ahead`."""
    for column in columns:
        for row in range(7):
            a, y = ahead + column * 0.21 + 0.1 * (row % 2), 0.25 + row * 0.27
            middle = who + np.array([radius * np.sin(a), y, radius * np.cos(a)])
            side = np.array([np.cos(a), 0, -np.sin(a)])
            yield middle, [
                middle + 0.135 * (np.cos(k) * np.array([0, 1, 0]) + np.sin(k) * side) for k in np.pi / 3 * np.arange(7)
            ]


def shield():
    """A wall of light between the fighter and a shot."""
    scene = Scene().model("fighters/humans", clip="Aim_Pistol").held("pistol", "Aim_Pistol")
    floor(scene, colour=(0.06, 0.095, 0.125))  # his suit is black
    for _, rim in honeycomb(np.zeros(3), 1.25, 0, range(-4, 5)):
        for p, q in zip(rim, rim[1:]):
            bar(scene, p, q, 0.006, PHOTONS)
    ability("shield", (0.3, 0.75, 1.0), scene, View((2.9, 1.9, 2.6), (0.1, 1.02, 0.45), 38), bright=0.8)


def heal():
    light = (0.25, 1.2, 0.4)
    scene = floor(Scene().model("fighters/plants", clip="Idle", worn="blossom"))
    for radius, height in ((0.62, 0.02), (0.74, 0.5), (0.68, 1.05), (0.5, 1.6)):
        hoop(scene, radius, height, 0.012, light, gap=6 if height > 0.1 else 0)
    for i, (x, y, z) in enumerate(
        ((0.78, 1.35, 0.3), (-0.75, 0.95, 0.35), (0.6, 0.62, 0.62), (-0.55, 1.75, 0.2), (0.25, 2.15, 0.1))
    ):
        s = 0.1 - 0.012 * i
        box(
            box(scene, (x - s, y - s / 3, z - 0.02), (x + s, y + s / 3, z + 0.02), (0, 0, 0), light),
            (x - s / 3, y - s, z - 0.02),
            (x + s / 3, y + s, z + 0.02),
            (0, 0, 0),
            light,
        )
    ability("heal", (0.35, 1.0, 0.5), scene, View((1.2, 1.75, 3.9), (0, 1.08, 0), 36))


def scan():
    """Rooms from above, and whoever is in them."""
    light, found = (0.2, 0.9, 1.2), (1.4, 0.25, 0.15)
    scene = Scene()
    for x in range(3):
        for z in range(3):
            low = (x * 2.1 - 3.1, 0, z * 2.1 - 3.1)
            middle = x == 1 and z == 1
            box(scene, low, (low[0] + 2.0, 0.05, low[2] + 2.0), (0.1, 0.16, 0.2) if middle else (0.045, 0.06, 0.08))
            for a, b in (((0, 0), (1, 0)), ((1, 0), (1, 1)), ((1, 1), (0, 1)), ((0, 1), (0, 0))):
                for height in (0.06, 0.55):
                    bar(scene, (low[0] + 2 * a[0], height, low[2] + 2 * a[1]), (low[0] + 2 * b[0], height, low[2] + 2 * b[1]), 0.012 if middle else 0.006,
                        light if middle else (0.08, 0.3, 0.42))  # fmt: skip
    for radius in (0.5, 1.3, 2.2):
        hoop(scene, radius, 0.08, 0.014, light)
    for x, z, colour in ((0, 0, (0.4, 1.3, 0.4)), (1.9, -1.5, found), (-2.2, 0.6, found), (0.7, 2.3, found)):
        points, normals, triangles = ball(0.15, (x, 0.62, z), 10)
        scene.add(points, normals, np.zeros_like(points), triangles, colour)
        bar(scene, (x, 0.05, z), (x, 0.5, z), 0.03, colour)
    ability("scan", (0.25, 0.8, 1.0), scene, View((3.6, 6.2, 6.0), (0, 0, 0.1), 42))


def ammo():
    scene = Scene().model("items/ammo", matrix(turn(0, 24), (0, 0.1, 0)))
    scene.model("items/assault_rifle", matrix(turn(0, 100, 0), (-0.28, 0.29, -0.2)) @ matrix(turn(0, 0, 12), (0, 0, 0)))
    floor(scene, 0.9, (0.05, 0.035, 0.018), 0.12)
    ability("ammo", (1.0, 0.72, 0.2), scene, View((0.4, 0.5, 1.15), (0.0, 0.17, 0), 36))


def ascetic():
    """Needs nothing; a ring of light grows behind him."""
    scene = floor(Scene().model("fighters/selenites", clip="Idle"))
    light = (1.3, 1.0, 0.35)
    for radius, width in ((0.62, 0.012), (0.78, 0.03)):
        for i in range(72):
            if radius > 0.7 and i > 50:
                continue
            a, b = (np.pi / 2 - 2 * np.pi * k / 72 for k in (i, i + 1))
            bar(
                scene,
                (radius * np.cos(a), 1.3 + radius * np.sin(a), -0.5),
                (radius * np.cos(b), 1.3 + radius * np.sin(b), -0.5),
                width,
                light,
            )
    ability("ascetic", (1.0, 0.8, 0.35), scene, View((0.55, 1.25, 3.6), (0, 0.98, 0), 36))


def eraser():
    """A ring grows round the fighter, and a foe's shield falls to pieces within it."""
    scene, draw, reach, violet = floor(Scene(), 3.4), np.random.default_rng(4), 1.42, np.array((0.5, 0.28, 1.3))
    here, foe = np.array((-0.78, 0, 0.2)), np.array((1.12, 0, -0.35))
    scene.model("fighters/quantums", matrix(turn(0, 38), here), clip="Idle")
    aims = matrix(turn(0, -62), foe)
    scene.model("fighters/robots", aims, clip="Aim_Pistol").held("pistol", "Aim_Pistol", place=aims)
    for radius, width in ((reach, 0.026), (reach - 0.15, 0.008)):
        hoop(scene, radius, 0.02, width, violet, here[::2])
    for middle, rim in honeycomb(foe, 1.05, -0.62, range(-5, 4)):
        if np.hypot(*(middle - here)[::2]) > reach:
            for p, q in zip(rim, rim[1:]):
                bar(scene, p, q, 0.006, PHOTONS)
            continue
        for _ in range(7):
            p, s = middle + draw.normal(0, 0.1, 3) + (draw.uniform(-0.3, 0), 0.1, 0), draw.uniform(0.008, 0.026)
            box(scene, p - s, p + s, (0.1, 0.08, 0.3), 0.6 * violet)
    ability("eraser", (0.55, 0.4, 1.0), scene, View((0.15, 2.1, 5.5), (0.12, 0.9, 0), 36.5))


# The six faces that a solved Cube shows, as its sky colours them.
FACES = {
    (0, 1): (0.16, 0.5, 0.18),
    (0, 0): (0.08, 0.32, 0.78),
    (1, 1): (0.84, 0.84, 0.82),
    (1, 0): (0.92, 0.45, 0.06),
    (2, 1): (0.93, 0.8, 0.12),
    (2, 0): (0.72, 0.09, 0.07),
}


def room(scene, low, high, axis, end, colour, place, seed):
    """A floor in the colour of its face, with what stands on it, and a lamp in the middle."""
    draw = np.random.default_rng([axis, end, *seed])
    box(scene, low, high, colour * 0.45, colour * 0.05, place)
    u, v = (axis + 1) % 3, (axis + 2) % 3
    wide = high[u] - low[u]
    for i in range(9):
        middle, size = draw.uniform(0.12, 0.88, 2), draw.uniform(0.035, 0.085) * wide
        a, b = low.copy(), high.copy()
        for k, at in ((u, middle[0]), (v, middle[1])):
            a[k], b[k] = low[k] + wide * at - size, low[k] + wide * at + size
        tall = draw.uniform(0.05, 0.2) * wide
        if end:
            a[axis], b[axis] = high[axis], high[axis] + tall
        else:
            a[axis], b[axis] = low[axis] - tall, low[axis]
        lit = i == 0
        box(scene, a, b, colour * draw.uniform(0.7, 1.5), (colour * 0.9 + 0.35) * lit, place)


def cube(size, turned=0.0, side=2.0):
    """Blocks with a plate for every room; `turned` degrees of its top layer."""
    scene, step = Scene(), side / size
    for x in range(size):
        for y in range(size):
            for z in range(size):
                if 0 < x < size - 1 and 0 < y < size - 1 and 0 < z < size - 1:
                    continue
                place = matrix(turn(0, turned if y == size - 1 else 0), (0, 0, 0))
                low = np.array([x, y, z]) * step - side / 2
                gap = 0.012 * side
                box(scene, low + gap / 2, low + step - gap / 2, (0.02, 0.022, 0.03), place=place)
                for axis, at in enumerate((x, y, z)):
                    for end in (0, 1):
                        if at != (size - 1) * end:
                            continue
                        inset = np.full(3, 0.1 * step)
                        a, b = low + inset, low + step - inset
                        a[axis], b[axis] = (
                            (low[axis] + step - gap, low[axis] + step + 0.012)
                            if end
                            else (low[axis] - 0.012, low[axis] + gap)
                        )
                        room(scene, a, b, axis, end, np.array(FACES[axis, end]) ** 2.2, place, (x, y, z))
    return scene


def stars(x, y):
    """A far sky."""
    draw = np.random.default_rng(7)
    high, wide = x.shape
    picture = np.zeros((high, wide, 3)) + np.array([0.004, 0.006, 0.014])
    for colour, at, size in (((0.05, 0.02, 0.11), (0.25, 0.35), 0.35), ((0.01, 0.05, 0.1), (0.8, 0.65), 0.4)):
        picture += np.array(colour) * np.exp(-(((x - at[0]) ** 2 + (y - at[1]) ** 2) / size**2) * 3)[..., None]
    for _ in range(420):
        i, k, bright = draw.integers(high - 3), draw.integers(wide - 3), draw.random() ** 5 * 2.2 + 0.08
        picture[i : i + 3, k : k + 3] += bright * np.array([0.85, 0.92, 1.0])
    return picture


def world_twist():
    scene = cube(3, 34)
    for height in (0.36, 1.02):
        hoop(scene, 1.62, height, 0.012, (0.3, 0.9, 1.3), gap=4)
    view = View((3.7, 3.1, 4.8), (0, 0, 0), 36)
    save(shoot(scene, view, 512, 512, stars, (0.4, 0.7, 1.0)), MENU / "abilities/world_twist.png")


if __name__ == "__main__":
    for race in RACES:
        avatar(race, LOOKS.get(race, ""), race)
    avatar("mycelians", "tricorne", "mycelians_headwear_tricorne")
    avatar("plants", "succulent", "plants_face_succulent")
    for make in (shield, heal, scan, ammo, ascetic, eraser, world_twist):
        make()
