#!/usr/bin/env python3
"""Makes assets/models/fighters/*.glb: one armoured figure in the build and the colours of each race.

Two levels of detail hang on one skeleton. Run it again after a change here, in skeleton.py or in body.py.
"""

from pathlib import Path

import skeleton
from body import Ring, Shape, between_bones, chain, mix
from glb import BYTE, SHORT, Glb

# Linear colours: armour, cloth, trim, glow. `build`: width of body and limbs. `head`: what it wears on top.
RACES = {
    "humans": dict(armour=(0.42, 0.45, 0.5), cloth=(0.05, 0.07, 0.1), trim=(0.55, 0.2, 0.03), glow=(0.2, 0.75, 1)),
    "reptilians": dict(armour=(0.1, 0.3, 0.13), cloth=(0.03, 0.08, 0.05), trim=(0.45, 0.36, 0.08), glow=(1, 0.65, 0.1),
                       build=1.06, head="crest"),
    "robots": dict(armour=(0.5, 0.5, 0.52), cloth=(0.03, 0.03, 0.035), trim=(0.5, 0.05, 0.03), glow=(1, 0.15, 0.08),
                   build=1.08, head="antennas"),
    "geodes": dict(armour=(0.26, 0.2, 0.42), cloth=(0.07, 0.06, 0.12), trim=(0.55, 0.45, 0.8), glow=(0.75, 0.35, 1),
                   build=1.14, head="crystals"),
    "mycelians": dict(armour=(0.5, 0.36, 0.24), cloth=(0.13, 0.07, 0.05), trim=(0.6, 0.1, 0.07), glow=(0.3, 1, 0.65),
                      build=0.96, head="cap"),
    "selenites": dict(armour=(0.62, 0.63, 0.66), cloth=(0.12, 0.13, 0.17), trim=(0.15, 0.2, 0.42), glow=(0.75, 0.88, 1),
                      build=0.92),
    "plants": dict(armour=(0.12, 0.34, 0.06), cloth=(0.09, 0.06, 0.03), trim=(0.62, 0.2, 0.34), glow=(0.75, 1, 0.2),
                   build=0.95, head="leaves"),
    "quantums": dict(armour=(0.06, 0.07, 0.14), cloth=(0.02, 0.02, 0.04), trim=(0.1, 0.45, 0.6), glow=(0.15, 1, 0.95),
                     build=0.94),
    "cybers": dict(armour=(0.14, 0.15, 0.17), cloth=(0.04, 0.04, 0.05), trim=(0.6, 0.42, 0.03), glow=(1, 0.8, 0.1),
                   build=1.04, head="antennas"),
    "isotopes": dict(armour=(0.52, 0.48, 0.05), cloth=(0.05, 0.05, 0.04), trim=(0.04, 0.04, 0.04), glow=(0.45, 1, 0.1),
                     build=1.02),
    "cult": dict(armour=(0.16, 0.03, 0.035), cloth=(0.03, 0.015, 0.02), trim=(0.5, 0.38, 0.12), glow=(1, 0.1, 0.2),
                 build=0.98, head="horns"),
    "minotaurs": dict(armour=(0.26, 0.14, 0.07), cloth=(0.08, 0.05, 0.035), trim=(0.55, 0.45, 0.3), glow=(1, 0.4, 0.08),
                      build=1.2, head="horns"),
}


def torso(body, race, b, sides, steps):
    bones = chain(("chest", 1.26), ("spine", 1.08), ("pelvis", 0))
    cloth, armour, trim = race["cloth"], race["armour"], race["trim"]
    body.loft([Ring(1.52, 0.062, 0.066, z=-0.01), Ring(1.47, 0.075 * b, 0.078), Ring(1.42, 0.15 * b, 0.1),
               Ring(1.3, 0.165 * b, 0.115), Ring(1.15, 0.13 * b, 0.095), Ring(1.05, 0.13 * b, 0.095),
               Ring(0.94, 0.16 * b, 0.11), Ring(0.86, 0.13 * b, 0.095)], cloth, bones, sides, steps)
    # Chest and back plates, a belt, and a pack between the shoulders.
    body.loft([Ring(1.455, 0.12 * b, 0.092, z=0.005, square=0.6), Ring(1.4, 0.178 * b, 0.128, z=0.005, square=0.6),
               Ring(1.3, 0.182 * b, 0.142, z=0.008, square=0.6), Ring(1.21, 0.15 * b, 0.118, square=0.6, colour=trim),
               Ring(1.19, 0.145 * b, 0.112, square=0.6)], armour, lambda _: [("chest", 1)], sides, steps)
    body.loft([Ring(1.02, 0.145 * b, 0.106, square=0.6), Ring(0.99, 0.155 * b, 0.115, square=0.6),
               Ring(0.95, 0.163 * b, 0.12, square=0.6)], trim, lambda _: [("pelvis", 1)], sides, 1)
    body.loft([Ring(1.42, 0.07, 0.035, z=-0.135, square=0.4), Ring(1.39, 0.095, 0.05, z=-0.145, square=0.4),
               Ring(1.24, 0.085, 0.045, z=-0.135, square=0.4), Ring(1.21, 0.06, 0.03, z=-0.125, square=0.4)],
              mix(armour, cloth, 0.5), lambda _: [("chest", 1)], sides, 1)


def arm(body, race, b, sides, steps, side, x):
    cloth, armour, trim = race["cloth"], race["armour"], race["trim"]
    upper, lower, hand = ("upper_arm_" + side, "forearm_" + side, "hand_" + side)
    bones = chain((upper, 1.14), (lower, 0.88), (hand, 0))
    body.loft([Ring(1.47, 0.03, 0.035, x), Ring(1.43, 0.058 * b, 0.062 * b, x), Ring(1.3, 0.052 * b, 0.056 * b, x),
               Ring(1.15, 0.043 * b, 0.046 * b, x), Ring(1.06, 0.047 * b, 0.05 * b, x), Ring(0.9, 0.032 * b, 0.036 * b, x),
               Ring(0.86, 0.03, 0.036, x)], cloth, bones, sides, steps)
    outwards = 0.012 if x > 0 else -0.012
    body.loft([Ring(1.505, 0.03, 0.04, x), Ring(1.48, 0.068 * b, 0.078 * b, x + outwards),
               Ring(1.41, 0.084 * b, 0.09 * b, x + outwards), Ring(1.34, 0.078 * b, 0.082 * b, x + outwards, colour=trim),
               Ring(1.325, 0.07 * b, 0.074 * b, x + outwards)], armour, lambda _: [(upper, 1)], sides, steps)
    body.loft([Ring(1.1, 0.05 * b, 0.054 * b, x, square=0.6), Ring(1.06, 0.06 * b, 0.063 * b, x, square=0.6),
               Ring(0.94, 0.047 * b, 0.05 * b, x, square=0.6, colour=trim), Ring(0.925, 0.044 * b, 0.047 * b, x, square=0.6)],
              armour, lambda _: [(lower, 1)], sides, steps)
    body.loft([Ring(0.885, 0.024, 0.036, x), Ring(0.85, 0.031, 0.046, x, 0.004, 0.6), Ring(0.79, 0.029, 0.044, x, 0.01, 0.6),
               Ring(0.75, 0.02, 0.032, x, 0.016)], mix(cloth, armour, 0.25), lambda _: [(hand, 1)], sides, steps)


def leg(body, race, b, sides, steps, side, x):
    cloth, armour, trim = race["cloth"], race["armour"], race["trim"]
    upper, lower, foot = ("thigh_" + side, "shin_" + side, "foot_" + side)
    bones = chain((upper, 0.5), (lower, 0.09), (foot, -1))
    body.loft([Ring(0.95, 0.06, 0.07, x), Ring(0.88, 0.088 * b, 0.1 * b, x), Ring(0.7, 0.076 * b, 0.088 * b, x),
               Ring(0.52, 0.056 * b, 0.062 * b, x), Ring(0.36, 0.058 * b, 0.066 * b, x, -0.01),
               Ring(0.14, 0.04 * b, 0.046 * b, x), Ring(0.08, 0.038, 0.044, x)], cloth, bones, sides, steps)
    body.loft([Ring(0.83, 0.08 * b, 0.09 * b, x, 0.012, 0.6), Ring(0.78, 0.092 * b, 0.103 * b, x, 0.01, 0.6),
               Ring(0.64, 0.078 * b, 0.088 * b, x, 0.01, 0.6)], armour, lambda _: [(upper, 1)], sides, steps)
    body.loft([Ring(0.56, 0.034, 0.03, x, 0.055), Ring(0.52, 0.05 * b, 0.042, x, 0.05), Ring(0.45, 0.036, 0.03, x, 0.052)],
              trim, between_bones(upper, lower, 0.5, 0.05), sides, steps)
    body.loft([Ring(0.43, 0.056 * b, 0.062 * b, x, 0.004, 0.6), Ring(0.38, 0.07 * b, 0.077 * b, x, 0, 0.6),
               Ring(0.17, 0.052 * b, 0.058 * b, x, 0.004, 0.6, trim), Ring(0.15, 0.049 * b, 0.055 * b, x, 0.004, 0.6)],
              armour, lambda _: [(lower, 1)], sides, steps)
    body.loft([Ring(0.145, 0.036, 0.045, x, -0.005), Ring(0.1, 0.05, 0.085, x, 0.025, 0.6), Ring(0.05, 0.056, 0.132, x, 0.05, 0.6),
               Ring(0.0, 0.058, 0.138, x, 0.052, 0.6)], mix(armour, cloth, 0.6), lambda _: [(foot, 1)], sides, steps)


def head(body, glow, race, sides, steps):
    bones = lambda _: [("head", 1)]
    armour, trim = race["armour"], race["trim"]
    body.loft([Ring(1.845, 0.02, 0.025), Ring(1.83, 0.066, 0.078, z=-0.004), Ring(1.77, 0.1, 0.118),
               Ring(1.69, 0.104, 0.122, z=0.002, colour=mix(armour, trim, 0.3)), Ring(1.61, 0.088, 0.108, z=0.008),
               Ring(1.545, 0.062, 0.078, z=0.008), Ring(1.53, 0.05, 0.06, z=0.004)], armour, bones, sides, steps)
    # The visor lies over the front of the helmet.
    glow.loft([Ring(1.755, 0.103, 0.123), Ring(1.735, 0.108, 0.128, z=0.002), Ring(1.69, 0.108, 0.13, z=0.003),
               Ring(1.665, 0.104, 0.127, z=0.004)], race["glow"], bones, sides, steps, arc=(-0.17, 0.17), caps=False)
    glow.loft([Ring(1.375, 0.012, 0.01, z=0.14, square=1), Ring(1.355, 0.03, 0.014, z=0.142, square=1),
               Ring(1.325, 0.012, 0.01, z=0.142, square=1)], race["glow"], lambda _: [("chest", 1)], sides, steps)


def spike(body, colour, base, tip, width, sides):
    """A cone from one point up or down to another."""
    top, low = (tip, base) if tip[1] > base[1] else (base, tip)
    wide_top = base is top
    body.loft([Ring(top[1], width if wide_top else 0.003, width if wide_top else 0.003, top[0], top[2], 1),
               Ring(low[1], 0.003 if wide_top else width, 0.003 if wide_top else width, low[0], low[2], 1)],
              colour, lambda _: [("head", 1)], sides, 1)


def headgear(body, glow, race, sides):
    kind, trim, armour = race.get("head"), race["trim"], race["armour"]
    few = max(5, sides // 3)
    for x in (-1, 1):
        if kind == "horns":
            spike(body, trim, (0.075 * x, 1.77, 0.0), (0.17 * x, 1.83, 0.03), 0.03, few)
            spike(body, trim, (0.16 * x, 1.81, 0.025), (0.185 * x, 1.97, 0.07), 0.022, few)
        if kind == "antennas":
            spike(body, trim, (0.09 * x, 1.76, -0.04), (0.1 * x, 1.95, -0.07), 0.012, few)
        if kind == "leaves":
            spike(body, armour, (0.045 * x, 1.8, -0.02), (0.11 * x, 2.0, -0.08), 0.035, few)
    if kind == "leaves":
        spike(body, trim, (0, 1.81, 0), (0, 2.03, -0.02), 0.035, few)
    if kind == "crest":
        for i in range(5):
            spike(body, trim, (0, 1.83 - 0.035 * i, -0.015 - 0.028 * i), (0, 1.93 - 0.04 * i, -0.07 - 0.035 * i), 0.022, few)
    if kind == "crystals":
        for x, z, height in ((0, 0, 0.2), (0.06, 0.02, 0.12), (-0.065, -0.01, 0.14), (0.02, -0.07, 0.13)):
            spike(glow, race["glow"], (x, 1.79, z), (1.7 * x, 1.81 + height, 1.7 * z), 0.032, 5)
    if kind == "cap":
        body.loft([Ring(1.97, 0.03, 0.03, square=1), Ring(1.93, 0.13, 0.13, square=1), Ring(1.85, 0.215, 0.215, square=1),
                   Ring(1.82, 0.2, 0.2, square=1), Ring(1.83, 0.09, 0.1, square=1)], trim, lambda _: [("head", 1)], sides, 3)


def figure(race, sides, steps):
    body, glow = Shape(), Shape()
    b = race.get("build", 1.0)
    torso(body, race, b, sides, steps)
    for side, sign in (("l", 1), ("r", -1)):
        arm(body, race, b, sides, steps, side, sign * 0.21)
        leg(body, race, b, sides, steps, side, sign * 0.1)
    head(body, glow, race, sides, steps)
    headgear(body, glow, race, sides)
    return body.finish(), glow.finish()


def primitive(glb, shape, material):
    def bytes_of(values):
        return [min(255, max(0, round(255 * v))) for v in values]

    joints, weights = [], []
    for pairs in shape.weights:
        pairs = [p for p in pairs if p[1] > 0.002]
        share = bytes_of([weight for _, weight in pairs])
        share[0] += 255 - sum(share)
        joints.append([skeleton.NAMES.index(bone) for bone, _ in pairs] + [0] * (4 - len(pairs)))
        weights.append(share + [0] * (4 - len(pairs)))
    return {"attributes": {"POSITION": glb.accessor(shape.positions, bounds=True), "NORMAL": glb.accessor(shape.normals),
                           "COLOR_0": glb.accessor([bytes_of(c) + [255] for c in shape.colours], BYTE, True),
                           "JOINTS_0": glb.accessor(joints, BYTE), "WEIGHTS_0": glb.accessor(weights, BYTE, True)},
            "indices": glb.accessor([i for t in shape.triangles for i in t], SHORT), "material": material}


def make(name, race, folder):
    glb = Glb()
    nodes, skin = skeleton.add_to(glb)
    suit = glb.add("materials", {"name": "suit", "pbrMetallicRoughness": {"metallicFactor": 0.25, "roughnessFactor": 0.55}})
    glow = glb.add("materials", {"name": "glow", "emissiveFactor": race["glow"],
                                 "pbrMetallicRoughness": {"metallicFactor": 0, "roughnessFactor": 0.2},
                                 "extensions": {"KHR_materials_emissive_strength": {"emissiveStrength": 3.5}}})
    levels = []
    for level, (sides, steps) in enumerate(((20, 3), (8, 1))):
        body, lights = figure(race, sides, steps)
        mesh = glb.add("meshes", {"primitives": [primitive(glb, body, suit), primitive(glb, lights, glow)]})
        levels.append(glb.add("nodes", {"name": "%s_lod%d" % (name, level), "mesh": mesh, "skin": skin}))
    top = glb.add("nodes", {"name": name, "children": [nodes["root"]] + levels})
    glb.json["scenes"][0]["nodes"] = [top]
    glb.json["extensionsUsed"] = ["KHR_materials_emissive_strength"]
    glb.write(folder / (name + ".glb"))


if __name__ == "__main__":
    target = Path(__file__).parent.parent / "assets/models/fighters"
    target.mkdir(parents=True, exist_ok=True)
    for race_name, rules in RACES.items():
        make(race_name, rules, target)
