"""The 29 clips of the fighters' skeleton."""

from math import cos, pi, radians, sin, sqrt, tau

from skeleton import Pose, add, rotate, times, turn, unit


def smooth(t):
    t = min(max(t, 0), 1)
    return t * t * (3 - 2 * t)


def bump(t, start, top, end):
    """Rises from `start` to `top`, falls until `end`."""
    return smooth((t - start) / (top - start)) if t < top else 1 - smooth((t - top) / (end - top))


def between(t, keys):
    """A smooth path through (time, tuple of numbers), in order."""
    for (t0, a), (t1, b) in zip(keys, keys[1:]):
        if t <= t1:
            share = smooth((t - t0) / (t1 - t0))
            return tuple(p + (q - p) * share for p, q in zip(a, b))
    return keys[-1][1]


def planted(pose, width=0.15, ahead=0.13, yaw=15):
    """Both soles on the ground, the left foot a little ahead."""
    pose.foot("l", (width, 0, 0.15 + ahead), 0, yaw)
    return pose.foot("r", (-width, 0, 0.15 - ahead), 0, -yaw)


def arms_down(pose, breath=0):
    return pose.both("upper_arm", z=8, x=4 - 1.5 * breath).both("forearm", x=-16).both("hand", x=-4)


def stand(breath=0, low=0.016):
    pose = planted(arms_down(Pose(), breath)).move(y=-low - 0.004 * breath)
    return pose.bend("chest", x=1.5 * breath).bend("neck", x=-breath)


def crouch(pose, depth=1.0):
    pose.bend("pelvis", x=14 * depth).bend("spine", x=14 * depth).bend("chest", x=8 * depth).bend("neck", x=-26 * depth)
    return pose.move(y=-0.33 * depth, z=-0.07 * depth)


def stride(
    t, seconds, speed, towards, share, height, pose=None, lift=0.12, heel=38, width=0.1, arms=0.0, bob=0.02, lean=0.0
):
    """One cycle. A foot is on the ground for a `share` of it and goes back as fast as the fighter moves `towards`
    (degrees from ahead to the left hand); then it swings."""
    pose = pose or Pose()
    way = rotate(turn(0, towards), (0, 0, 1))
    reach = speed * seconds * share / 2
    yaw = {90: 48, -90: -48}.get(towards, 0)
    for side, sign, phase in (("l", 1, 0.0), ("r", -1, 0.5)):
        p = (t + phase) % 1
        if p < share:
            s = p / share
            along, up = reach * (1 - 2 * s), 0.0
            pitch = heel * smooth((s - 0.6) / 0.4)
        else:
            s = (p - share) / (1 - share)
            # Leaves and comes down as fast as the ground goes by.
            slope = -2 * reach * (1 - share) / share
            along = hermite(-reach, reach, slope, slope, s)
            up = lift * sin(pi * s)
            pitch = heel * (1 - smooth(s / 0.75)) + 0.5 * heel * sin(pi * s) * (towards == 0)
        foot = add((sign * width, up, 0.06), times(way, along))
        if towards in (90, -90):  # one leg passes in front of the other
            foot = add(foot, (0, 0, sign * 0.13 * (1 if towards > 0 else -1)))
        pose.foot(side, foot, pitch, yaw)
    wave = cos(tau * t - tau * share / 2)
    turned = sin(tau * (t - share / 2) + pi / 2)
    straight = cos(towards * pi / 180)
    pose.bend("pelvis", y=-9 * turned * straight, x=lean * 0.4).bend("spine", x=lean * 0.6, y=4 * turned * straight)
    pose.bend("chest", y=11 * turned * straight * (1 if arms else 0.5)).bend(
        "neck", x=-lean * 0.6, y=-6 * turned * straight
    )
    pose.both("upper_arm", z=9).both("forearm", x=-20 - 60 * arms)
    pose.bend("upper_arm_l", x=8 + 48 * arms * wave * straight).bend("upper_arm_r", x=8 - 48 * arms * wave * straight)
    return pose.move(y=height - 0.95 - bob * cos(2 * tau * (t - share / 2)))


def hermite(a, b, slope_a, slope_b, t):
    return (
        (2 * t**3 - 3 * t * t + 1) * a
        + (t**3 - 2 * t * t + t) * slope_a
        + (3 * t * t - 2 * t**3) * b
        + (t**3 - t * t) * slope_b
    )


def grip(pose, at, ahead=(0, 0, 1), up=(0, 1, 0), elbow=None):
    """The right hand holds a thing whose bore points ahead."""
    palm = (
        up[1] * ahead[2] - up[2] * ahead[1],
        up[2] * ahead[0] - up[0] * ahead[2],
        up[0] * ahead[1] - up[1] * ahead[0],
    )
    return pose.hand("r", add(at, times(unit(up), -0.008)), up, palm, elbow)


def blade(pose, at, way, back=(0, 0.75, -0.75), elbow=None):
    """The right hand holds a thing that points the given way past its thumb, the knuckles looking away from `back`."""
    pose.bore = 15
    lean = radians(pose.bore)
    way, back = unit(way), unit(back)
    ahead = add(times(way, sin(lean)), times(back, -cos(lean)))
    return grip(pose, at, ahead, add(times(way, cos(lean)), times(back, sin(lean))), elbow)


ROUND_FIST = (0.014, -0.03, 0.004)  # where the left hand closes round the right one, from a pistol


def aim(pose, item, back=0.0, up=0.0):
    """`back` pushes the weapon towards the shoulder, `up` lifts its muzzle; both in metres."""
    pose.bend("spine", x=7).bend("neck", x=-6)
    if item == "pistol":
        at = (-0.035, 1.5 + 0.3 * up, 0.5 - back)
        grip(pose, at, (0, up * 2.2, 1))
        return pose.hand("l", add(at, ROUND_FIST), (-0.1, 1, 0.25), (-1, 0, -0.1)).bend("neck", x=2)
    if item == "rifle":  # the stock at the shoulder
        at = (-0.14, 1.385 + 0.2 * up, 0.25 - back)
        grip(pose, at, (0.1, up * 1.6, 1), (-0.08, 1, 0), elbow=(-0.9, -0.8, -0.3))
        pose.hand("l", add(at, (0.03, 0.035 + 0.25 * up, 0.3)), (0.8, 0.15, 0.6), (-0.25, 1, 0), elbow=(0.6, -1, 0))
        return pose.bend("chest", y=-14).bend("neck", y=12, x=7, z=-6)
    blade(pose, (-0.24, 1.1, 0.33), (0.12, 0.75, 0.75))  # its tip ahead and up
    return pose.bend("upper_arm_l", x=-10, z=10).bend("forearm_l", x=-34).bend("chest", y=-8).bend("neck", y=8)


def shot(item, push, rise):
    return (
        lambda t: aim(stand(), item, push * bump(t, 0, 0.12, 1), rise * bump(t, 0, 0.18, 1))
        .bend("chest", x=-60 * push * bump(t, 0, 0.15, 1))
        .move(z=-0.3 * push * bump(t, 0, 0.15, 1))
    )


def reload(t):
    """The left hand takes the magazine out, fetches another from the belt and pushes it in."""
    tilt = bump(t, 0, 0.15, 1) if t < 0.15 else 1 - smooth((t - 0.82) / 0.18)
    pose = stand().bend("neck", x=14 * tilt, y=-6 * tilt)
    at = between(
        t,
        [(0, (-0.14, 1.385, 0.25)), (0.15, (-0.12, 1.27, 0.3)), (0.82, (-0.12, 1.27, 0.3)), (1, (-0.14, 1.385, 0.25))],
    )
    grip(pose, at, (0.1 + 0.25 * tilt, 0.35 * tilt, 1), (-0.08 - 0.3 * tilt, 1, 0), elbow=(-0.9, -0.8, -0.3))
    magazine = (0.05, -0.1, 0.12)
    left = between(
        t,
        [
            (0, (0.055, 0.02, 0.3)),
            (0.18, magazine),
            (0.28, (0.07, -0.2, 0.12)),
            (0.48, (0.3, -0.28, -0.18)),
            (0.68, (0.06, -0.22, 0.1)),
            (0.78, magazine),
            (0.84, magazine),
            (1, (0.055, 0.02, 0.3)),
        ],
    )
    pose.hand("l", add(at, left), (0.3, 0.3 * tilt, 1), (-0.4 * tilt, 1, 0), elbow=(0.8, -1, 0))
    return pose


def melee(t):
    """Over the right shoulder and down to the left hip."""
    at = between(
        t,
        [
            (0, (-0.24, 1.1, 0.33)),
            (0.28, (-0.36, 1.62, -0.02)),
            (0.52, (0.1, 1.2, 0.52)),
            (0.68, (0.28, 0.95, 0.3)),
            (1, (-0.24, 1.1, 0.33)),
        ],
    )
    way = between(
        t,
        [
            (0, (0.12, 0.75, 0.75)),
            (0.28, (-0.1, 0.5, -0.85)),
            (0.52, (0.3, 0.2, 0.95)),
            (0.68, (0.9, -0.4, 0.2)),
            (1, (0.12, 0.75, 0.75)),
        ],
    )
    over = between(
        t,
        [
            (0, (0, 0.75, -0.75)),
            (0.28, (0, -0.85, -0.5)),
            (0.52, (-0.3, 0.95, 0)),
            (0.68, (0.1, 0.6, 0.8)),
            (1, (0, 0.75, -0.75)),
        ],
    )
    cut, back = bump(t, 0.26, 0.6, 1), bump(t, 0, 0.28, 0.5)
    pose = blade(stand(low=0.05), at, way, over, elbow=(-1, -0.4, -0.2))
    pose.bend("pelvis", y=12 * cut - 8 * back).bend("chest", y=26 * cut - 24 * back, x=10 * cut).bend(
        "neck", y=-30 * cut + 24 * back
    )
    return pose.bend("upper_arm_l", x=20 * cut - 12, z=14).bend("forearm_l", x=-40)


def strike(item, contact, seconds):
    """Back, then forward until it touches."""
    k = contact / seconds

    def pose_at(t):
        back, hit = bump(t, 0, 0.55 * k, k), bump(t, 0.5 * k, k, 1)
        pose = stand(low=0.04)
        if item == "pistol":  # with the foot of its grip
            at = between(
                t,
                [
                    (0, (-0.035, 1.5, 0.5)),
                    (0.55 * k, (-0.3, 1.72, 0.1)),
                    (k, (-0.02, 1.42, 0.58)),
                    (1, (-0.035, 1.5, 0.5)),
                ],
            )
            grip(
                pose,
                at,
                (0.2 * back, 0.5 * back + 1.1 * hit, 1 - 0.7 * hit),
                (0, 1 - 0.6 * hit, -0.4 * back - 0.9 * hit),
            )
            pose.hand(
                "l",
                between(
                    t,
                    [
                        (0, add((-0.035, 1.5, 0.5), ROUND_FIST)),
                        (0.5 * k, (0.22, 1.3, 0.35)),
                        (0.9, (0.2, 1.3, 0.35)),
                        (1, add((-0.035, 1.5, 0.5), ROUND_FIST)),
                    ],
                ),
                (-0.1, 1, 0.25),
                (-1, 0, -0.1),
            )
        else:  # with the stock: the butt swings up and ahead
            at = between(
                t,
                [
                    (0, (-0.14, 1.385, 0.25)),
                    (0.55 * k, (-0.26, 1.2, 0.08)),
                    (k, (-0.1, 1.38, 0.42)),
                    (1, (-0.14, 1.385, 0.25)),
                ],
            )
            ahead = (0.1 + 0.3 * back + 0.25 * hit, 0.25 * back + 1.15 * hit, 1 - 1.15 * hit)
            grip(pose, at, ahead, (-0.08, 1 - 0.9 * hit, -0.25 * back - 0.95 * hit), elbow=(-0.9, -0.7, -0.3))
            pose.hand("l", add(at, times(ahead, 0.3)), ahead, (-0.2, 1 - 0.7 * hit, -0.8 * hit), elbow=(0.7, -1, 0))
        pose.bend("chest", y=20 * hit - 22 * back, x=8 * hit).bend("neck", y=20 * back - 18 * hit)
        return pose.move(z=0.07 * hit - 0.03 * back)

    return pose_at


def death(t):
    """The knees give way, then it falls on its face."""
    knees, fall = smooth(t / 0.32), min(max((t - 0.2) / 0.42, 0), 1) ** 2
    rest = 0.02 * bump(t, 0.62, 0.7, 0.85)  # the fall ends with a jolt
    pose = Pose().bend("pelvis", x=14 * knees * (1 - fall) + 88 * fall, z=3 * fall)
    pose.bend("spine", x=22 * knees * (1 - fall), y=-4 * fall).bend("neck", x=16 * knees * (1 - fall) + 2 * fall)
    pose.bend("head", y=65 * fall)
    height = 0.95 - 0.46 * knees
    pose.move(y=height + (0.15 + rest - height) * fall - 0.95, z=0.1 * knees + 0.1 * fall)
    for side, sign, aside, bent in (("l", 1, 0.36, 0.26), ("r", -1, 0.17, 0.0)):
        at = between(
            t,
            [
                (0, (sign * 0.11, 0, 0.15)),
                (0.32, (sign * 0.13, 0, -0.2)),
                (0.62, (sign * aside, 0.11, bent - 0.82)),
            ],
        )
        pose.foot(side, at, 60 * knees + 105 * fall, sign * 20 * fall, (sign * (0.1 + fall), 0, 1 - fall))
    hang = (0.24, 0.82, 0.06)
    for side, sign, end in (("l", 1, (0.42, 0.05, 0.86)), ("r", -1, (0.44, 0.05, 0.3))):
        at = between(t, [(0, hang), (0.32, (0.26, 0.42, 0.3)), (0.62, end)])
        palm = between(t, [(0, (-1, 0, 0)), (0.62, (0, -1 if side == "l" else 1, 0))])
        pose.hand(
            side,
            (sign * at[0], at[1], at[2]),
            between(t, [(0, (0, 0, 1)), (0.62, (-sign, 0, 0.3 if side == "l" else -0.3))]),
            (sign * palm[0], palm[1], palm[2]),
            (sign, -0.3 * (1 - fall), -0.4 * (1 - fall)),
            free=True,
        )
    return pose


def on_all_fours(t, crawl):
    """Knees and hands on the ground; crawling, they go back as the fighter moves."""
    reach = 0.5 * 1.5 * 0.5 * 0.5  # speed × seconds × share / 2
    # The hip rises and sinks over the knee that bears it, 6 cm outside of it.
    bearing = reach * (1 - 4 * (t % 0.5)) if crawl else 0.0
    height = 0.0742 + sqrt(0.41**2 - 0.06**2 - bearing**2)
    pose = Pose().bend("pelvis", x=84).bend("chest", x=4).bend("neck", x=-62).move(y=height - 0.95, z=-0.3)
    for side, sign, phase in (("l", 1, 0.0), ("r", -1, 0.5)):

        def along(p):
            if p < 0.5:
                return reach * (1 - 4 * p), 0.0
            s = (p - 0.5) * 2
            return hermite(-reach, reach, -2 * reach, -2 * reach, s), 0.05 * sin(pi * s)

        knee, up = along((t + phase) % 1) if crawl else (0.0, 0.0)
        hand, raised = along((t + phase + 0.5) % 1) if crawl else (0.0, 0.0)
        pose.kneel(side, 0.07 + up, knee - 0.3398)
        if crawl or side == "r":
            pose.hand(
                side,
                (sign * 0.2, 0.045 + raised, 0.25 + hand),
                (-sign * 0.4, 0, 1),
                (0, -1, 0),
                (sign * 0.8, 0, -0.6),
                free=True,
            )
    if not crawl:  # asks for help
        beg = 0.05 * sin(tau * t)
        pose.hand("l", (0.58, 0.74 + beg, 0.42), (0.5, 1, 0.2), (-0.3, 0.8, 0.5), (0.6, -1, -0.4), free=True).bend(
            "chest", y=10, z=6
        )
    return pose


def wave(t):
    up = smooth(t / 0.2) * (1 - smooth((t - 0.82) / 0.18))
    pose = stand().bend("neck", y=6 * up, z=3 * up)
    side = 0.13 * sin(3 * tau * t)
    at = between(up, [(0, (0.245, 0.81, 0.05)), (0.5, (0.42, 1.25, 0.2)), (1, (0.36 + side, 1.98, 0.08))])
    return pose.hand(
        "l",
        at,
        between(up, [(0, (0, 0, 1)), (1, (-1, 0.15 - 2 * side, 0))]),
        between(up, [(0, (-1, 0, 0)), (1, (0, 0, 1))]),
        (1, -0.6, 0),
    )


def jump(t):
    push = 1 - smooth(t / 0.45)
    pose = crouch(arms_down(Pose()), 0.75 * push)
    tuck = smooth((t - 0.45) / 0.55)
    for side, sign, more in (("l", 1, 1.0), ("r", -1, 0.55)):
        pose.foot(
            side,
            (sign * 0.12, 0.02 + 0.2 * tuck * more, 0.15 + 0.12 * tuck * (more - 0.7)),
            30 * smooth(t / 0.5),
            sign * 8,
        )
    return (
        pose.both("upper_arm", x=-62 * smooth(t), z=16 * smooth(t))
        .both("forearm", x=-30 * smooth(t))
        .move(y=0.03 * (1 - push))
    )


def fall(t):
    sway = sin(tau * t)
    pose = Pose().both("upper_arm", z=48 + 6 * sway, x=-14).both("forearm", x=-34).bend("spine", x=7).bend("neck", x=6)
    pose.foot("l", (0.15, 0.2 + 0.015 * sway, 0.2), 18, 8)
    return pose.foot("r", (-0.14, 0.1 - 0.015 * sway, -0.02), 32, -8)


def land(t):
    deep = bump(t, -0.3, 0.2, 1)
    pose = planted(crouch(arms_down(Pose()), 0.8 * deep), 0.14)
    return pose.both("upper_arm", z=30 * deep, x=-16 * deep).both("forearm", x=-26 * deep).move(y=-0.02 * (1 - deep))


def hit(t):
    jolt = bump(t, 0, 0.22, 1)
    return (
        stand()
        .bend("chest", x=-15 * jolt, y=13 * jolt)
        .bend("neck", x=-10 * jolt)
        .both("forearm", x=-22 * jolt)
        .move(z=-0.03 * jolt, y=-0.02 * jolt)
    )


RUN, FAST = 40, 30  # keys a second: feet on the ground need many

# Name, seconds, the pose at 0..1 of the clip, keys a second.
CLIPS = [
    ("Idle", 3.0, lambda t: stand(sin(tau * t)), 5),
    ("Walk_F", 0.64, lambda t: stride(t, 0.64, 3.0, 0, 0.42, 0.905, arms=0.35, lean=3, bob=-0.028), RUN),
    (
        "Run_F",
        0.56,
        lambda t: stride(t, 0.56, 6.0, 0, 0.235, 0.875, lift=0.3, heel=62, arms=1.0, bob=0.035, lean=15, width=0.08),
        RUN,
    ),
    (
        "Run_B",
        0.52,
        lambda t: stride(t, 0.52, 4.8, 180, 0.29, 0.87, lift=0.2, heel=24, arms=0.6, bob=0.025, lean=-2),
        RUN,
    ),
    ("Strafe_L", 0.4, lambda t: stride(t, 0.4, 6.0, 90, 0.24, 0.855, lift=0.14, heel=24, bob=0.02, lean=5), RUN),
    ("Strafe_R", 0.4, lambda t: stride(t, 0.4, 6.0, -90, 0.24, 0.855, lift=0.14, heel=24, bob=0.02, lean=5), RUN),
    ("Crouch_Idle", 3.0, lambda t: planted(crouch(arms_down(Pose(), sin(tau * t))), 0.16, 0.12, 18), 5),
    (
        "Crouch_Walk",
        0.52,
        lambda t: stride(
            t, 0.52, 3.0, 0, 0.48, 0.64, crouch(Pose()).move(y=0.33), bob=0.01, width=0.13, heel=30, lift=0.1
        ),
        RUN,
    ),
    ("Jump", 0.4, jump, FAST),
    ("Fall", 1.0, fall, 8),
    ("Land", 0.35, land, FAST),
    ("Fire_Pistol", 0.3, shot("pistol", 0.05, 0.12), FAST),
    ("Fire_Rifle", 0.25, shot("rifle", 0.03, 0.05), FAST),
    ("Fire_Shotgun", 0.6, shot("rifle", 0.075, 0.2), 20),
    ("Reload", 1.8, reload, 15),
    ("Melee", 0.6, melee, FAST),
    ("Hit", 0.35, hit, 20),
    ("Death", 1.4, death, 20),
    ("Walk_B", 0.64, lambda t: stride(t, 0.64, 2.4, 180, 0.46, 0.905, heel=22, arms=0.25, bob=-0.028), RUN),
    (
        "Crouch_Strafe_L",
        0.5,
        lambda t: stride(t, 0.5, 3.0, 90, 0.45, 0.64, crouch(Pose()).move(y=0.33), bob=0.01, heel=16, lift=0.08),
        RUN,
    ),
    (
        "Crouch_Strafe_R",
        0.5,
        lambda t: stride(t, 0.5, 3.0, -90, 0.45, 0.64, crouch(Pose()).move(y=0.33), bob=0.01, heel=16, lift=0.08),
        RUN,
    ),
    ("Aim_Pistol", 2.0, lambda t: aim(stand(sin(tau * t)), "pistol"), 5),
    ("Aim_Rifle", 2.0, lambda t: aim(stand(sin(tau * t)), "rifle"), 5),
    ("Hold_Sword", 2.0, lambda t: aim(stand(sin(tau * t)), "sword"), 5),
    ("Downed", 2.0, lambda t: on_all_fours(t, False), 8),
    ("Downed_Crawl", 0.5, lambda t: on_all_fours(t, True), RUN),
    ("Strike_Pistol", 0.6, strike("pistol", 0.25, 0.6), FAST),
    ("Strike_Rifle", 0.9, strike("rifle", 0.45, 0.9), 20),
    ("Wave", 1.5, wave, 20),
]
