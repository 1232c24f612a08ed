"""The skeleton that all fighters share. A pose says where hands and feet are; the joints between follow."""

from math import acos, cos, radians, sin, sqrt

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
# Name, bone, place and turn. What is put into a hand untransformed lies in its fist: a grip between the fingers, the
# bore along the forearm, or a blade past the thumb, as the clip wants it.
SOCKETS = [
    ("socket_head", "head", (0, 0.27, 0), (0, 0, 0)),
    ("socket_hand_r", "hand_r", (0.02, -0.078, 0.008), (90, 0, 0)),
    ("socket_chest", "chest", (0, 0.05, -0.16), (0, 0, 0)),
]
NAMES = [name for name, _, _ in BONES]
PLACES = {name: place for name, _, place in BONES}
PARENTS = {name: parent for name, parent, _ in BONES}

ANKLE, BALL, HEEL = 0.09, 0.15, -0.075  # of a foot: the joint's height, where it rolls in front and behind


def add(a, b):
    return tuple(x + y for x, y in zip(a, b))


def sub(a, b):
    return tuple(x - y for x, y in zip(a, b))


def times(a, s):
    return tuple(x * s for x in a)


def dot(a, b):
    return sum(x * y for x, y in zip(a, b))


def cross(a, b):
    return (a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0])


def unit(a):
    return times(a, 1 / (sqrt(dot(a, a)) or 1))


def product(a, b):
    ax, ay, az, aw = a
    bx, by, bz, bw = b
    return (
        aw * bx + ax * bw + ay * bz - az * by,
        aw * by - ax * bz + ay * bw + az * bx,
        aw * bz + ax * by - ay * bx + az * bw,
        aw * bw - ax * bx - ay * by - az * bz,
    )


def inverse(q):
    return (-q[0], -q[1], -q[2], q[3])


def rotate(q, v):
    t = times(cross(q[:3], v), 2)
    return add(add(v, times(t, q[3])), cross(q[:3], t))


def turn(x=0, y=0, z=0):
    """Degrees about the axes: first z, then x, then y."""
    qx = (sin(radians(x) / 2), 0, 0, cos(radians(x) / 2))
    qy = (0, sin(radians(y) / 2), 0, cos(radians(y) / 2))
    qz = (0, 0, sin(radians(z) / 2), cos(radians(z) / 2))
    return product(qy, product(qx, qz))


def from_axes(x, y, z):
    """The turn that brings the three axes there."""
    m = x[0] + y[1] + z[2]
    if m > 0:
        s = sqrt(m + 1) * 2
        return ((y[2] - z[1]) / s, (z[0] - x[2]) / s, (x[1] - y[0]) / s, s / 4)
    if x[0] >= y[1] and x[0] >= z[2]:
        s = sqrt(1 + x[0] - y[1] - z[2]) * 2
        return (s / 4, (y[0] + x[1]) / s, (z[0] + x[2]) / s, (y[2] - z[1]) / s)
    if y[1] >= z[2]:
        s = sqrt(1 + y[1] - x[0] - z[2]) * 2
        return ((y[0] + x[1]) / s, s / 4, (z[1] + y[2]) / s, (z[0] - x[2]) / s)
    s = sqrt(1 + z[2] - x[0] - y[1]) * 2
    return ((z[0] + x[2]) / s, (z[1] + y[2]) / s, s / 4, (x[1] - y[0]) / s)


def hanging(down, sideways):
    """The turn of a limb that points `down` and whose hinge lies along `sideways`."""
    y = unit(times(down, -1))
    x = unit(sub(sideways, times(y, dot(sideways, y))))
    return from_axes(x, y, cross(x, y))


class Pose(dict):
    """Turns of bones in degrees, summed up. `lift` moves the pelvis, `feet` and `hands` say where limbs end."""

    def __init__(self):
        super().__init__()
        self.lift, self.feet, self.hands, self.knees = (0, 0, 0), {}, {}, {}
        self.flat = 1.0  # the height of the whole body, as a share of its own
        self.bore = 90  # degrees from the thumb to where the thing in the right hand points

    def bend(self, bone, x=0, y=0, z=0):
        self[bone] = add(self.get(bone, (0, 0, 0)), (x, y, z))
        return self

    def both(self, limb, x=0, y=0, z=0):
        self.bend(limb + "_l", x, y, z)
        return self.bend(limb + "_r", x, -y, -z)

    def move(self, x=0, y=0, z=0):
        self.lift = add(self.lift, (x, y, z))
        return self

    def foot(self, side, at, pitch=0, yaw=0, knee=None):
        """`at`: the ball of the foot on the floor's height; a positive pitch lifts the heel, a negative one the toes."""
        self.feet[side] = (at, pitch, yaw, knee)
        return self

    def kneel(self, side, height, ahead):
        """The knee is there, the shin lies behind it."""
        self.knees[side] = (height, ahead)
        return self

    def hand(self, side, at, thumb, palm, elbow=None, free=False):
        """Where the fist closes, which way its thumb and its palm look. It moves with the chest unless it is free."""
        self.hands[side] = (at, thumb, palm, elbow, free)
        return self


def bent(root, target, upper, lower, hint):
    """Where the joint of a limb of two bones lies, and where its end comes."""
    way = sub(target, root)
    far = min(max(sqrt(dot(way, way)), abs(upper - lower) + 1e-4), upper + lower - 1e-4)
    way = unit(way)
    side = unit(sub(hint, times(way, dot(hint, way))))
    angle = acos(min(1, max(-1, (far * far + upper * upper - lower * lower) / (2 * far * upper))))
    return add(root, add(times(way, upper * cos(angle)), times(side, upper * sin(angle)))), add(root, times(way, far))


def solve(pose):
    """The turn of every bone relative to its parent."""
    world, at, local = {"root": (0, 0, 0, 1)}, {"root": (0, 0, 0)}, {"socket_hand_r": turn(pose.bore)}

    def place(bone, turned=None):
        parent = PARENTS[bone]
        local[bone] = turned or turn(*pose.get(bone, (0, 0, 0)))
        world[bone] = product(world[parent], local[bone])
        at[bone] = add(at[parent], rotate(world[parent], local_place(bone)))
        if bone == "pelvis":
            at[bone] = add(at[bone], pose.lift)

    def put(bone, wanted):
        place(bone, product(inverse(world[PARENTS[bone]]), wanted))

    for bone in NAMES[1:6]:
        place(bone)
    for side, sign in (("l", 1), ("r", -1)):
        shoulder, upper, fore, hand = ("%s_%s" % (part, side) for part in ("shoulder", "upper_arm", "forearm", "hand"))
        place(shoulder)
        if side in pose.hands:
            target, thumb, palm, elbow, free = pose.hands[side]
            carried = (lambda v: v) if free else (lambda v: rotate(world["chest"], v))
            if not free:
                target = add(at["chest"], carried(sub(target, PLACES["chest"])))
            z = unit(carried(thumb))
            x = unit(times(carried(palm), -sign))
            x = unit(sub(x, times(z, dot(x, z))))
            turned = from_axes(x, cross(z, x), z)
            wrist = sub(target, rotate(turned, (-sign * 0.02, -0.078, 0)))
            root = add(at[shoulder], rotate(world[shoulder], local_place(upper)))
            elbow, wrist = bent(root, wrist, 0.28, 0.26, carried(elbow or (sign * 0.55, -1, -0.35)))
            # A hinge that keeps the twist of the arm even between shoulder and hand.
            hinge = unit(cross(sub(wrist, elbow), sub(elbow, root)))
            put(upper, hanging(sub(elbow, root), hinge))
            put(fore, hanging(sub(wrist, elbow), add(hinge, x) if dot(hinge, x) > -0.3 else hinge))
            put(hand, turned)
        else:
            for bone in (upper, fore, hand):
                place(bone)
    for side, sign in (("l", 1), ("r", -1)):
        thigh, shin, foot = ("%s_%s" % (part, side) for part in ("thigh", "shin", "foot"))
        hip = add(at["pelvis"], rotate(world["pelvis"], local_place(thigh)))
        if side in pose.knees:
            down, along = pose.knees[side][0] - hip[1], pose.knees[side][1] - hip[2]
            put(thigh, hanging((sign * sqrt(max(0.41**2 - down**2 - along**2, 0.0)), down, along), (1, 0, 0)))
            put(shin, hanging((0, 0.1, -1), (1, 0, 0)))
            put(foot, turn(158))
            continue
        if side not in pose.feet:
            for bone in (thigh, shin, foot):
                place(bone)
            continue
        (x, y, z), pitch, yaw, knee = pose.feet[side]
        turned = turn(pitch, yaw)
        roll = BALL if pitch > 0 else HEEL
        ahead = rotate(turn(0, yaw), (0, 0, 1))
        # The joint above the sole, while the foot rolls over its ball or its heel.
        pivot = add((x, y, z), times(ahead, roll - BALL))
        ankle = add(pivot, rotate(turned, (0, ANKLE, -roll)))
        hint = knee or add(ahead, (sign * 0.12, 0, 0))
        joint, end = bent(hip, ankle, 0.41, 0.41, hint)
        hinge = unit(cross((0, 1, 0), hint))
        put(thigh, hanging(sub(joint, hip), hinge))
        put(shin, hanging(sub(end, joint), hinge))
        put(foot, turned)
    return local


def local_place(name):
    parent = PARENTS[name]
    return sub(PLACES[name], PLACES[parent]) if parent else PLACES[name]


def add_to(glb, clips, scale=1.0):
    """Adds nodes, skin and clips; returns the node numbers by name and the skin's number."""
    nodes = {}
    for name, _, _ in BONES:
        nodes[name] = glb.add("nodes", {"name": name, "translation": [round(scale * v, 5) for v in local_place(name)]})
    for name, _, place, turned in SOCKETS:
        node = {"name": name, "translation": [scale * v for v in place]}
        if any(turned):
            node["rotation"] = list(turn(*turned))
        nodes[name] = glb.add("nodes", node)
    for name, parent in [(n, p) for n, p, *_ in BONES + SOCKETS if p]:
        glb.json["nodes"][nodes[parent]].setdefault("children", []).append(nodes[name])
    inverse_bind = [(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, *(-scale * v for v in place), 1) for _, _, place in BONES]
    skin = glb.add(
        "skins",
        {
            "joints": [nodes[name] for name in NAMES],
            "inverseBindMatrices": glb.accessor(inverse_bind),
            "skeleton": nodes["root"],
        },
    )
    for clip in clips:
        add_clip(glb, nodes, scale, *clip)
    return nodes, skin


def add_clip(glb, nodes, scale, name, seconds, pose_at, rate=15):
    keys = max(2, round(seconds * rate) + 1)
    shares = [i / (keys - 1) for i in range(keys)]
    poses = [pose_at(share) for share in shares]
    turns = [solve(pose) for pose in poses]
    times_ = glb.accessor([seconds * share for share in shares], bounds=True)
    still_time = glb.accessor([0.0], bounds=True)
    samplers, channels = [], []

    def channel(bone, path, values):
        # What stands still needs only one key, but blending has to see that.
        still = all(abs(a - b) < 1e-5 for value in values for a, b in zip(value, values[0]))
        samplers.append(
            {"input": still_time if still else times_, "output": glb.accessor(values[:1] if still else values)}
        )
        channels.append({"sampler": len(samplers) - 1, "target": {"node": nodes[bone], "path": path}})

    for bone in NAMES[1:] + ["socket_hand_r"]:
        values = [turned[bone] for turned in turns]
        for i in range(1, len(values)):  # the shorter way round
            if dot(values[i], values[i - 1]) < 0:
                values[i] = times(values[i], -1)
        channel(bone, "rotation", values)
    rest = local_place("pelvis")
    channel("pelvis", "translation", [times(add(rest, pose.lift), scale) for pose in poses])
    if any(pose.flat != 1 for pose in poses):
        channel("root", "scale", [(1.0, pose.flat, 1.0) for pose in poses])
    glb.add("animations", {"name": name, "samplers": samplers, "channels": channels})
