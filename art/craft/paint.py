"""How surfaces are coloured: functions from a spot to a linear colour."""

from collections import namedtuple

from shape import grain

# A place in metres, which way it faces, whether it lies on a bevel, and its height above the floor.
Spot = namedtuple("Spot", "at normal edge height")


def rgb(text):
    """From six hexadecimal digits (sRGB) to linear light."""
    channels = [int(text[i : i + 2], 16) / 255 for i in (0, 2, 4)]
    return tuple(c / 12.92 if c <= 0.04045 else ((c + 0.055) / 1.055) ** 2.4 for c in channels)


def mix(a, b, share):
    share = min(max(share, 0), 1)
    return tuple(x + (y - x) * share for x, y in zip(a, b))


def times(colour, factor):
    return tuple(c * factor for c in colour)


def cast(colour, edge=1.9, foot=0.55, cloud=0.3, scale=1.3, seed=0, top=1.25):
    """Poured in one piece: light edges, a dark foot, soft clouds, and a little lighter above."""

    def paint(spot):
        c = times(colour, 1 - cloud / 2 + cloud * grain(spot.at, scale, seed))
        c = times(c, 1 + (top - 1) * max(0, spot.normal[1]))
        if spot.edge:
            c = times(c, edge)
        return times(c, foot + (1 - foot) * min(max(spot.height / 0.5, 0), 1))

    return paint


def layered(colours, thickness, tilt=0.08, **rules):
    """Bands of stone one above the other."""
    plain = cast((1, 1, 1), **rules)

    def paint(spot):
        bend = 0.6 * grain(spot.at, 0.7, 5) + tilt * spot.at[0]
        colour = colours[int((spot.height + bend) / thickness) % len(colours)]
        return tuple(a * b for a, b in zip(colour, plain(spot)))

    return paint


def grown_over(under, over, amount=1.0, scale=1.5, seed=9, sharp=True):
    """`over` lies where the ground faces up, in patches. `sharp`: the fourth channel says how bare the ground is, and
    the game draws a green edge between the two."""

    def paint(spot):
        share = amount * (max(0, spot.normal[1]) * 1.6 - 0.7 + 1.3 * (grain(spot.at, scale, seed) - 0.4))
        share = min(max(share * 2.2, 0), 1)
        return mix(under(spot), over(spot), share) + ((1 - share,) if sharp else ())

    return paint


def flat(colour):
    return lambda spot: colour
