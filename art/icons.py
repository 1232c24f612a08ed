"""The icons of the kill feed: white, with a dark rim, 60 pixels high. Weapons are side views of their models."""

from math import cos, pi, radians, sin
from pathlib import Path

import numpy as np
from PIL import Image, ImageDraw
from scipy.ndimage import distance_transform_edt, gaussian_filter

from camera import Scene, View, fill, smaller

FOLDER = Path(__file__).parent.parent / "assets/menu/killfeed"
FINER, RIM = 8, 2.4  # samples per pixel; the width of the rim in pixels
WEAPONS = {
    "sword": "sword",
    "pistol": "pistol",
    "assault_rifle": "assault_rifle",
    "shotgun": "shotgun",
    "sniper_rifle": "rifle",
    "railgun": "railgun",
    "grenade": "grenade",
}


class Sheet:
    """White on nothing; places from 0 to 100, y down."""

    def __init__(self, wide=100):
        self.scale = 60 * FINER / 100
        self.image = Image.new("L", (round(wide * self.scale), 60 * FINER))
        self.draw = ImageDraw.Draw(self.image)

    def at(self, points):
        return [(x * self.scale, y * self.scale) for x, y in points]

    def shape(self, points, ink=255):
        self.draw.polygon(self.at(points), fill=ink)
        return self

    def dot(self, x, y, r, ink=255, high=None):
        self.draw.ellipse(self.at([(x - r, y - (high or r)), (x + r, y + (high or r))]), fill=ink)
        return self

    def line(self, points, width, ink=255):
        self.draw.line(self.at(points), fill=ink, width=round(width * self.scale), joint="curve")
        for x, y in (points[0], points[-1]):
            self.dot(x, y, width / 2, ink)
        return self

    def arc(self, x, y, r, start, end, width, ink=255):
        """Degrees from the right, clockwise."""
        steps = 24
        return self.line(
            [
                (x + r * cos(radians(a)), y + r * sin(radians(a)))
                for a in [start + (end - start) * i / steps for i in range(steps + 1)]
            ],
            width,
            ink,
        )


def polar(x, y, r, degrees):
    return (x + r * cos(radians(degrees)), y + r * sin(radians(degrees)))


def star(x, y, outer, inner, points, turn=-90):
    return [polar(x, y, (outer, inner)[i % 2], turn + 180 * i / points) for i in range(2 * points)]


def person(s, x=50, y=50, k=1.0, ink=255):
    """Head and shoulders."""
    s.dot(x, y - 22 * k, 13 * k, ink)
    return s.shape(
        [
            (x - 24 * k, y + 26 * k),
            (x - 22 * k, y + 4 * k),
            (x - 12 * k, y - 6 * k),
            (x + 12 * k, y - 6 * k),
            (x + 22 * k, y + 4 * k),
            (x + 24 * k, y + 26 * k),
        ],
        ink,
    )


def strike(s):
    s.shape([(24, 36), (70, 30), (82, 42), (82, 62), (70, 74), (30, 74), (22, 62)])
    for i in range(3):
        s.line([(38 + 13 * i, 33), (38 + 13 * i, 50)], 2.5, 0)
    s.line([(28, 56), (52, 56), (56, 62)], 3, 0)
    for a in (-60, -30, 0):
        s.line([polar(58, 44, 36, a), polar(58, 44, 46, a)], 5)


def darkness(s):
    s.dot(46, 50, 34).dot(60, 42, 29, 0)
    s.shape(star(74, 34, 13, 4, 4)).shape(star(66, 66, 8, 2.6, 4))


def sudden_death(s):
    s.dot(50, 40, 30, high=28).shape([(36, 58), (64, 58), (62, 82), (38, 82)])
    s.dot(38, 43, 8.5, 0).dot(62, 43, 8.5, 0).shape([(50, 52), (45, 62), (55, 62)], 0)
    for x in (44, 50, 56):
        s.line([(x, 72), (x, 82)], 2.2, 0)


def lava(s):
    s.shape([(50, 10), (66, 34), (78, 50), (74, 74), (50, 88), (26, 74), (22, 52), (34, 44), (38, 28)])
    s.shape([(50, 46), (60, 60), (58, 74), (50, 80), (41, 73), (40, 60)], 0)


def current(s):
    s.shape([(58, 8), (24, 54), (46, 54), (38, 92), (76, 42), (53, 42)])


def radiation(s):
    s.dot(50, 50, 8)
    for a in (-90, 30, 150):
        s.shape(
            [polar(50, 50, 40, a + d) for d in range(-30, 31, 6)]
            + [polar(50, 50, 14, a + d) for d in range(30, -31, -10)]
        )


def leaf(s, x, y, long, wide, turn, teeth=0):
    points = []
    for side in (1, -1):
        for i in range(13):
            t = i / 12 if side > 0 else 1 - i / 12
            w = wide * sin(pi * t**0.8) * (1 + (0.2 if teeth and i % 2 else 0))
            a = radians(turn)
            points.append((x + long * t * cos(a) - side * w * sin(a), y + long * t * sin(a) + side * w * cos(a)))
    s.shape(points)
    return s.line([polar(x, y, long * 0.12, turn), polar(x, y, long * 0.8, turn)], 2.5, 0)


def nettle(s):
    s.line([(50, 92), (50, 30)], 5)
    leaf(s, 50, 38, 34, 12, -90, True)
    for y, turn in ((62, -150), (62, -30), (84, -155), (84, -25)):
        leaf(s, 50, y, 40, 11, turn, True)


def vines(s):
    s.line([(50 + 20 * sin(i / 3.2), 92 - 4.2 * i) for i in range(20)], 8)
    leaf(s, 62, 72, 30, 10, -20), leaf(s, 36, 50, 28, 10, 200), leaf(s, 62, 34, 28, 10, -30)
    s.line([(28, 92), (34, 76), (26, 62)], 5)


def guardian(s, x=42):
    """A hood."""
    s.shape([(x, 8), (x + 20, 26), (x + 24, 52), (x + 34, 90), (x - 34, 90), (x - 24, 52), (x - 20, 26)])
    s.dot(x, 42, 12, 0, 15)
    s.dot(x - 5, 42, 2.6).dot(x + 5, 42, 2.6)


def guardian_blow(s):
    guardian(s, 40)
    for a in (-40, -10, 20):
        s.line([polar(62, 50, 14, a), polar(62, 50, 32, a)], 6)


def guardian_beam(s):
    guardian(s, 36)
    s.line([(64, 56), (94, 56)], 9).line([(68, 44), (84, 44)], 4).line([(68, 68), (84, 68)], 4)


def thorns(s):
    s.line([(14, 74), (38, 62), (62, 48), (88, 26)], 8)
    for x, y, a in ((26, 68, -110), (42, 59, 70), (54, 53, -115), (68, 44, 60), (76, 37, -120)):
        s.shape([polar(x, y, 7, a + 90), polar(x, y, 26, a), polar(x, y, 7, a - 90)])


def horns(s, y=0):
    for side in (-1, 1):
        s.line(
            [(50 + side * 16, 40 + y), (50 + side * 32, 36 + y), (50 + side * 40, 24 + y), (50 + side * 38, 12 + y)], 9
        )
    s.shape([(32, 34 + y), (68, 34 + y), (64, 60 + y), (58, 82 + y), (42, 82 + y), (36, 60 + y)])
    return s.dot(42, 48 + y, 3.6, 0).dot(58, 48 + y, 3.6, 0).dot(46, 74 + y, 2.4, 0).dot(54, 74 + y, 2.4, 0)


def ram(s):
    horns(s, 4)
    s.line([(8, 62), (22, 62)], 5).line([(4, 76), (24, 76)], 5).line([(78, 62), (92, 62)], 5).line(
        [(76, 76), (96, 76)], 5
    )


def ult_humans(s):
    """A breach into somebody's mind."""
    s.dot(50, 46, 32).shape([(34, 66), (66, 66), (64, 90), (36, 90)])
    s.arc(50, 44, 16, -200, 60, 4, 0)
    s.dot(50, 44, 6, 0)


def ult_reptilians(s):
    person(s, 36, 56, 0.95)
    person(s, 66, 50, 1.12, 0)
    person(s, 66, 50, 0.95)
    s.line([(58, 60), (74, 60)], 3, 0).line([(58, 68), (74, 68)], 3, 0)


def ult_robots(s):
    s.shape([(30, 46), (70, 46), (76, 70), (24, 70)]).line([(30, 70), (20, 90)], 7).line([(70, 70), (80, 90)], 7)
    s.shape([(38, 28), (60, 28), (60, 46), (38, 46)]).line([(58, 37), (92, 37)], 8)


def ult_geodes(s):
    s.shape([(50, 8), (78, 32), (70, 78), (50, 92), (30, 78), (22, 32)])
    s.line([(50, 10), (42, 40), (50, 90)], 2.5, 0).line([(22, 32), (42, 40), (78, 32)], 2.5, 0)


def ult_mycelians(s):
    for x, y, k in ((50, 50, 1.0), (20, 70, 0.55), (80, 70, 0.55)):
        s.shape([polar(x, y - 4 * k, 30 * k, a) for a in range(180, 361, 12)]).shape(
            [(x - 9 * k, y - 6 * k), (x + 9 * k, y - 6 * k), (x + 11 * k, y + 36 * k), (x - 11 * k, y + 36 * k)]
        )


def ult_selenites(s):
    s.dot(50, 50, 20)
    for i in range(12):
        s.line([polar(50, 50, 28, 30 * i), polar(50, 50, 42 if i % 2 else 36, 30 * i)], 5)


def ult_plants(s):
    s.line([(50, 10), (50, 44)], 10)
    for a, bend in ((150, 20), (120, 8), (90, 0), (60, -8), (30, -20)):
        s.line([(50, 42), polar(50, 42, 24, a), polar(50, 42, 48, a + bend)], 6.5)


def ult_quantums(s):
    s.line([(24, 50), (76, 50)], 5)
    s.dot(24, 50, 17).dot(76, 50, 17).dot(24, 50, 8, 0).dot(76, 50, 8, 0)
    s.arc(50, 50, 38, -130, -50, 5).arc(50, 50, 38, 50, 130, 5)


def ult_cybers(s):
    for x, k in ((22, 0.72), (78, 0.72), (50, 1.0)):
        person(s, x, 62, k * 1.12, 0)
        person(s, x, 62, k)


def ult_isotopes(s):
    s.shape(star(50, 50, 44, 24, 9)).dot(50, 50, 15, 0)
    for a in (-90, 30, 150):
        s.shape([(50, 50), polar(50, 50, 12, a - 28), polar(50, 50, 12, a + 28)])


def ult_cult(s):
    s.dot(50, 50, 27)
    s.dot(50, 50, 22, 0)
    for i in range(16):
        s.line([polar(50, 50, 32, 22.5 * i), polar(50, 50, 44 if i % 2 else 38, 22.5 * i)], 3.6)


def ult_minotaurs(s):
    horns(s)


def not_raised(s):
    person(s, 50, 56)
    s.line([(18, 18), (82, 88)], 12, 0)
    s.line([(18, 18), (82, 88)], 6)


def team_out(s):
    person(s, 32, 52, 0.86)
    person(s, 68, 52, 1.02, 0)
    person(s, 68, 52, 0.86)
    s.line([(14, 86), (86, 86)], 6)


def headshot(s):
    s.dot(50, 50, 24)
    s.arc(50, 50, 36, 0, 360, 5)
    for a in (0, 90, 180, 270):
        s.line([polar(50, 50, 30, a), polar(50, 50, 46, a)], 6)
    s.dot(50, 50, 7, 0)


def unknown(s):
    s.arc(50, 32, 20, -190, 70, 11).line([(53, 52), (50, 64)], 11).dot(50, 84, 7)


SIGNS = (strike, darkness, sudden_death, lava, current, radiation, nettle, vines, guardian_blow, guardian_beam, thorns, ram, ult_humans, ult_reptilians,
         ult_robots, ult_geodes, ult_mycelians, ult_selenites, ult_plants, ult_quantums, ult_cybers, ult_isotopes, ult_cult, ult_minotaurs, not_raised,
         team_out, headshot, unknown)  # fmt: skip


def rimmed(mask, light, finer):
    """White where the mask is, darker where `light` is low, with a dark rim around it."""
    far = distance_transform_edt(~mask)
    cover = smaller(mask[..., None].astype(float), finer)[..., 0]
    outline = smaller((far <= RIM * finer)[..., None].astype(float), finer)[..., 0]
    grey = smaller((mask * light)[..., None], finer)[..., 0] / np.maximum(cover, 1e-6)
    tint = 0.1 + (grey - 0.1) * cover / np.maximum(outline, 1e-6)
    return Image.fromarray((np.stack([tint, tint, tint, outline], -1).clip(0, 1) * 255 + 0.5).astype(np.uint8))


def shining(picture, blade):
    """With a soft light round the blade instead of a rim."""
    pixels = np.array(picture) / 255
    soft = smaller(gaussian_filter(blade.astype(float), 2.2 * FINER)[..., None], FINER)
    soft = np.clip(3.5 * soft, 0, 1)
    pixels[..., :3] += (1 - pixels[..., :3]) * soft
    pixels[..., 3:] = np.maximum(pixels[..., 3:] * (1 - soft), soft)
    return Image.fromarray((pixels * 255 + 0.5).astype(np.uint8))


def weapon(item, wide, high, margin=4):
    """From its right side, the muzzle to the right."""
    scene = Scene().model("items/" + item)
    points = np.concatenate([part[0] for part in scene.parts])
    low, top = points.min(0), points.max(0)
    middle = (low + top) / 2
    length, tall = top[2] - low[2], top[1] - low[1]
    span = tall * high / (high - 2 * margin)
    if wide:
        span = max(span, length * high / (wide - 2 * margin))
    else:
        wide = min(168, round(length / span * high) + 2 * margin)
        span = max(span, length * high / (wide - 2 * margin))
    view = View(middle + (-3, 0, 0), middle, span=span)
    _, normal, glow, depth = fill(scene, view, wide * FINER, high * FINER)
    mask = np.isfinite(depth)
    light = 0.78 + 0.22 * np.clip(normal @ np.array([-0.5, 0.85, 0.2]), 0, 1)
    steps = np.abs(np.diff(np.where(mask, depth, 3), axis=0, append=3)) + np.abs(
        np.diff(np.where(mask, depth, 3), axis=1, append=3)
    )
    seams = distance_transform_edt(~((steps > 0.004) & mask)) < 0.45 * FINER
    picture = rimmed(mask, np.where(seams, 0.45, light), FINER)
    return shining(picture, glow.max(2) > 0) if item == "sword" else picture


if __name__ == "__main__":
    (FOLDER / "large").mkdir(parents=True, exist_ok=True)
    for name, item in WEAPONS.items():
        weapon(item, None, 60).save(FOLDER / (name + ".png"), optimize=True)
        weapon(item, 168, 78, 6).save(FOLDER / "large" / (name + ".png"), optimize=True)
    for sign in SIGNS:
        sheet = Sheet()
        sign(sheet)
        mask = np.array(sheet.image) > 127
        rimmed(mask, np.ones_like(mask, float), FINER).save(FOLDER / (sign.__name__ + ".png"), optimize=True)
