"""The skeleton that all fighters share, and their 29 clips."""

from math import cos, pi, radians, sin, tau

# Name, parent, place in metres. A fighter looks along +z, its left hand is at +x; all limbs hang straight down.
BONES = [
    ("root", None, (0, 0, 0)),
    ("pelvis", "root", (0, 0.95, 0)),
    ("spine", "pelvis", (0, 1.08, 0)),
    ("chest", "spine", (0, 1.26, 0)),
    ("neck", "chest", (0, 1.49, -0.01)),
    ("head", "neck", (0, 1.57, 0)),
    ("shoulder_l", "chest", (0.07, 1.43, 0)),
    ("upper_arm_l", "shoulder_l", (0.21, 1.42, 0)),
    ("forearm_l", "upper_arm_l", (0.21, 1.14, 0)),
    ("hand_l", "forearm_l", (0.21, 0.88, 0)),
    ("shoulder_r", "chest", (-0.07, 1.43, 0)),
    ("upper_arm_r", "shoulder_r", (-0.21, 1.42, 0)),
    ("forearm_r", "upper_arm_r", (-0.21, 1.14, 0)),
    ("hand_r", "forearm_r", (-0.21, 0.88, 0)),
    ("thigh_l", "pelvis", (0.1, 0.91, 0)),
    ("shin_l", "thigh_l", (0.1, 0.5, 0)),
    ("foot_l", "shin_l", (0.1, 0.09, 0)),
    ("thigh_r", "pelvis", (-0.1, 0.91, 0)),
    ("shin_r", "thigh_r", (-0.1, 0.5, 0)),
    ("foot_r", "shin_r", (-0.1, 0.09, 0)),
]
SOCKETS = [
    ("socket_head", "head", (0, 0.27, 0)),
    ("socket_hand_r", "hand_r", (0, -0.07, 0.02)),
    ("socket_chest", "chest", (0, 0.05, -0.16)),
]
NAMES = [name for name, _, _ in BONES]


def product(a, b):
    ax, ay, az, aw = a
    bx, by, bz, bw = b
    return (aw * bx + ax * bw + ay * bz - az * by, aw * by - ax * bz + ay * bw + az * bx,
            aw * bz + ax * by - ay * bx + az * bw, aw * bw - ax * bx - ay * by - az * bz)


def turn(x=0, y=0, z=0):
    """Degrees about the axes: first z, then x, then y."""
    qx = (sin(radians(x) / 2), 0, 0, cos(radians(x) / 2))
    qy = (0, sin(radians(y) / 2), 0, cos(radians(y) / 2))
    qz = (0, 0, sin(radians(z) / 2), cos(radians(z) / 2))
    return product(qy, product(qx, qz))


class Pose(dict):
    """Turns of bones in degrees, summed up; `lift` moves the pelvis."""

    def __init__(self):
        super().__init__()
        self.lift = (0, 0, 0)

    def bend(self, bone, x=0, y=0, z=0):
        old = self.get(bone, (0, 0, 0))
        self[bone] = (old[0] + x, old[1] + y, old[2] + z)
        return self

    def both(self, limb, x=0, y=0, z=0):
        self.bend(limb + "_l", x, y, z)
        return self.bend(limb + "_r", x, -y, -z)

    def move(self, x=0, y=0, z=0):
        self.lift = tuple(a + b for a, b in zip(self.lift, (x, y, z)))
        return self


def smooth(t):
    t = min(max(t, 0), 1)
    return t * t * (3 - 2 * t)


def bump(t, start, top, end):
    """Rises from `start` to `top`, falls until `end`."""
    return smooth((t - start) / (top - start)) if t < top else 1 - smooth((t - top) / (end - top))


def stand(breath=0):
    pose = Pose().both("upper_arm", z=7).both("forearm", x=-14).both("thigh", z=3).both("foot", z=-3)
    return pose.bend("chest", x=1.5 * breath).both("upper_arm", x=-1.5 * breath)


def crouch(pose, depth=1.0):
    pose.both("thigh", x=-58 * depth).both("shin", x=96 * depth).both("foot", x=-38 * depth)
    return pose.bend("spine", x=16 * depth).bend("neck", x=-12 * depth).move(y=-0.24 * depth, z=-0.05 * depth)


def stride(pose, phase, swing, knee, lean=0, side=0, arms=1.0):
    """One cycle while `phase` grows by a turn; a negative swing walks backwards."""
    for limb, offset in (("l", 0), ("r", pi)):
        p = phase + offset
        pose.bend("thigh_" + limb, x=-swing * sin(p) * (1 - side), z=swing * sin(p) * side * 0.6)
        pose.bend("shin_" + limb, x=knee * max(0, sin(p + (1.2 if swing > 0 else 1.9))) + 6)
        pose.bend("foot_" + limb, x=8 * sin(p))
        pose.bend("upper_arm_" + limb, x=0.8 * abs(swing) * sin(p) * arms)
        pose.bend("forearm_" + limb, x=-abs(swing) * 0.9 * arms)
    pose.bend("spine", x=lean).bend("pelvis", y=5 * sin(phase)).bend("chest", y=-8 * sin(phase))
    return pose.move(y=-0.03 + 0.025 * cos(2 * phase))


def aim(pose, item):
    if item == "pistol":
        pose.bend("upper_arm_r", x=-80, z=14).bend("forearm_r", x=-8)
        pose.bend("upper_arm_l", x=-76, z=-26).bend("forearm_l", x=-14)
    elif item == "rifle":
        pose.bend("upper_arm_r", x=-42, z=10).bend("forearm_r", x=-72, y=18)
        pose.bend("upper_arm_l", x=-66, z=-24).bend("forearm_l", x=-26)
        pose.bend("chest", y=12).bend("neck", y=-10, x=6)
    else:
        pose.bend("upper_arm_r", x=-38, z=-8).bend("forearm_r", x=-62).bend("hand_r", x=-22)
        pose.bend("upper_arm_l", x=-12).bend("forearm_l", x=-30)
    return pose


def recoil(item, strength):
    return lambda t: aim(stand(), item).bend("chest", x=-strength * bump(t, 0, 0.12, 1)).bend(
        "upper_arm_r", x=-strength * bump(t, 0, 0.1, 0.9)).move(z=-0.002 * strength * bump(t, 0, 0.12, 1))


def reload(t):
    reach = bump(t, 0.05, 0.4, 0.95)
    pose = aim(stand(), "rifle").bend("upper_arm_l", x=44 * reach, z=10 * reach).bend("forearm_l", x=-42 * reach)
    return pose.bend("neck", x=14 * reach).bend("forearm_r", x=-10 * reach)


def melee(t):
    back, cut = bump(t, 0, 0.3, 0.45), bump(t, 0.3, 0.52, 1)
    pose = aim(stand(), "sword").bend("upper_arm_r", x=-95 * back - 25 * cut, z=-30 * back + 42 * cut)
    return pose.bend("chest", y=-26 * back + 34 * cut, x=10 * cut).bend("forearm_r", x=40 * cut)


def death(t):
    fall, knees = smooth(t / 0.8), smooth(t / 0.35)
    pose = stand().both("thigh", x=-50 * knees + 45 * fall).both("shin", x=85 * knees - 70 * fall)
    pose.bend("pelvis", x=-86 * fall).bend("neck", x=20 * fall).both("upper_arm", x=-30 * knees, z=46 * fall)
    return pose.move(y=-0.3 * knees - 0.52 * fall, z=-0.25 * fall)


def downed(t, crawl=0.0):
    p = tau * t
    pose = Pose().bend("pelvis", x=72).move(y=-0.45).bend("neck", x=-48)
    pose.both("thigh", x=-72).both("shin", x=82).both("upper_arm", x=-70).both("forearm", x=-6)
    for limb, side in (("l", 1), ("r", -1)):
        pose.bend("thigh_" + limb, x=24 * crawl * sin(p) * side).bend("upper_arm_" + limb, x=-24 * crawl * sin(p) * side)
    if crawl == 0:
        pose.bend("upper_arm_l", x=-52 - 8 * sin(p)).bend("chest", y=8)
    return pose


def strike(item, contact):
    return lambda t: aim(stand(), item).bend("upper_arm_r", x=32 * bump(t, 0, contact * 0.6, contact) -
                                             34 * bump(t, contact * 0.6, contact, 1)).bend(
        "chest", y=-22 * bump(t, 0, contact * 0.6, contact) + 30 * bump(t, contact * 0.6, contact, 1)).move(
        z=0.1 * bump(t, 0, contact, 1))


def wave(t):
    up = bump(t, 0, 0.2, 1) if t < 0.2 else 1 - smooth((t - 0.85) / 0.15)
    return stand().bend("upper_arm_l", z=142 * up).bend("forearm_l", z=(14 + 26 * sin(3 * tau * t)) * up, x=14 * up)


# Name, seconds, and the pose at 0..1 of the clip.
CLIPS = [
    ("Idle", 3.0, lambda t: stand(sin(tau * t))),
    ("Walk_F", 1.0, lambda t: stride(stand(), tau * t, 26, 42, 2)),
    ("Run_F", 0.64, lambda t: stride(stand(), tau * t, 46, 86, 12)),
    ("Run_B", 0.7, lambda t: stride(stand(), tau * t, -36, 58, -5)),
    ("Strafe_L", 0.7, lambda t: stride(stand(), tau * t, 34, 50, 4, 0.8, 0.4)),
    ("Strafe_R", 0.7, lambda t: stride(stand(), -tau * t, 34, 50, 4, 0.8, 0.4)),
    ("Crouch_Idle", 3.0, lambda t: crouch(stand(sin(tau * t)))),
    ("Crouch_Walk", 0.9, lambda t: stride(crouch(stand()), tau * t, 24, 24, 0, 0, 0.3)),
    ("Jump", 0.4, lambda t: crouch(stand(), 0.55 * (1 - smooth(t))).both("upper_arm", x=-70 * smooth(t))),
    ("Fall", 1.0, lambda t: stand().both("upper_arm", z=52 + 5 * sin(tau * t)).both("thigh", x=-22).both("shin", x=34)),
    ("Land", 0.35, lambda t: crouch(stand(), 0.7 * bump(t, -0.3, 0.2, 1)).both("upper_arm", z=24 * (1 - t))),
    ("Fire_Pistol", 0.3, recoil("pistol", 9)),
    ("Fire_Rifle", 0.25, recoil("rifle", 6)),
    ("Fire_Shotgun", 0.6, recoil("rifle", 16)),
    ("Reload", 1.8, reload),
    ("Melee", 0.6, melee),
    ("Hit", 0.35, lambda t: stand().bend("chest", x=-16 * bump(t, 0, 0.25, 1), y=12 * bump(t, 0, 0.25, 1))),
    ("Death", 1.4, death),
    ("Walk_B", 1.0, lambda t: stride(stand(), tau * t, -22, 34, -2)),
    ("Crouch_Strafe_L", 0.9, lambda t: stride(crouch(stand()), tau * t, 24, 20, 0, 0.8, 0.2)),
    ("Crouch_Strafe_R", 0.9, lambda t: stride(crouch(stand()), -tau * t, 24, 20, 0, 0.8, 0.2)),
    ("Aim_Pistol", 2.0, lambda t: aim(stand(sin(tau * t)), "pistol")),
    ("Aim_Rifle", 2.0, lambda t: aim(stand(sin(tau * t)), "rifle")),
    ("Hold_Sword", 2.0, lambda t: aim(stand(sin(tau * t)), "sword")),
    ("Downed", 2.0, downed),
    ("Downed_Crawl", 1.2, lambda t: downed(t, 1)),
    ("Strike_Pistol", 0.6, strike("pistol", 0.25 / 0.6)),
    ("Strike_Rifle", 0.9, strike("rifle", 0.5)),
    ("Wave", 1.5, wave),
]


def local_place(name):
    _, parent, place = BONES[NAMES.index(name)]
    above = BONES[NAMES.index(parent)][2] if parent else (0, 0, 0)
    return tuple(a - b for a, b in zip(place, above))


def add_to(glb, scale=1.0):
    """Adds nodes, skin and clips; gives the node numbers by name and the skin's number."""
    nodes = {}
    for name, _, _ in BONES:
        nodes[name] = glb.add("nodes", {"name": name, "translation": [scale * v for v in local_place(name)]})
    for name, _, place in SOCKETS:
        nodes[name] = glb.add("nodes", {"name": name, "translation": [scale * v for v in place]})
    for name, parent in [(n, p) for n, p, _ in BONES + SOCKETS if p]:
        glb.json["nodes"][nodes[parent]].setdefault("children", []).append(nodes[name])
    inverse = [(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, *(-scale * v for v in place), 1) for _, _, place in BONES]
    skin = glb.add("skins", {"joints": [nodes[name] for name in NAMES], "inverseBindMatrices": glb.accessor(inverse),
                             "skeleton": nodes["root"]})
    for name, seconds, pose_at in CLIPS:
        add_clip(glb, nodes, name, seconds, pose_at, scale)
    return nodes, skin


def add_clip(glb, nodes, name, seconds, pose_at, scale):
    keys = max(2, round(seconds * 15) + 1)
    shares = [i / (keys - 1) for i in range(keys)]
    poses = [pose_at(share) for share in shares]
    times = glb.accessor([seconds * share for share in shares], bounds=True)
    samplers, channels = [], []

    def channel(bone, path, values):
        # What stands still needs one key; blending still has to see it.
        still = all(abs(a - b) < 1e-6 for value in values for a, b in zip(value, values[0]))
        sampler = {"input": still_time if still else times, "output": glb.accessor(values[:1] if still else values)}
        samplers.append(sampler)
        channels.append({"sampler": len(samplers) - 1, "target": {"node": nodes[bone], "path": path}})

    still_time = glb.accessor([0.0], bounds=True)
    for bone in NAMES[1:]:
        channel(bone, "rotation", [turn(*pose.get(bone, (0, 0, 0))) for pose in poses])
    rest = local_place("pelvis")
    channel("pelvis", "translation", [tuple(scale * (a + b) for a, b in zip(rest, pose.lift)) for pose in poses])
    glb.add("animations", {"name": name, "samplers": samplers, "channels": channels})
