"""Which sizes rooms use for a prop: read from assets/config/layouts."""

import re
from functools import cache
from pathlib import Path

FOLDER = Path(__file__).parents[2] / "assets/config/layouts"
FORMS = {"Box": "box", "Post": "post", "Log": "log", "Ball": "ball"}

# Stretches of what no room asks for yet.
UNSEEN = {
    "Rock.ball": (1.2, 1.2, 1.2),
    "Wall.box": (4.0, 2.4, 0.6),
    "CraterRim.box": (2.2, 1.4, 1.4),
    "Sandstone.post": (1.8, 3.0, 1.8),
    "BasaltColumn.box": (2.0, 2.6, 1.5),
    "RodFragment.log": (2.4, 0.8, 0.8),
    "MazeWall.post": (1.6, 3.0, 1.6),
    "MazeArch.box": (3.0, 3.2, 1.2),
    "MazeLabrys.box": (2.0, 2.4, 1.2),
    "SlagHeap.ball": (2.8, 2.8, 2.8),
    "FlyTrap.post": (1.8, 2.15, 1.8),
}


def stretch(form, numbers):
    """What the game makes of a collision shape."""
    if form == "box":
        long, wide = numbers["length"], numbers["width"]
        return (max(long, wide), numbers["height"], min(long, wide))
    wide = 2 * numbers["radius"]
    return {
        "post": (wide, numbers.get("height"), wide),
        "log": (numbers.get("length"), wide, wide),
        "ball": (wide, wide, wide),
    }[form]


@cache
def drawn():
    """ "Kind.form": [(smallest stretch, largest stretch, lift)], one for each item of a layout."""
    found = {}
    for path in sorted(FOLDER.glob("*.ron")):
        text = re.sub(r"//.*", "", path.read_text())
        for kind, rest in re.findall(r"prop:\s*(\w+)((?:(?!prop:).)*)", text, re.S):
            shape = re.match(r".*?\bshape:\s*(Box|Post|Log|Ball)\(((?:[^()]|\([^()]*\))*)\)", rest, re.S)
            if not shape:
                continue
            form, body = FORMS[shape[1]], shape[2]
            ranges = {
                name: (float(a), float(b)) for name, a, b in re.findall(r"(\w+):\s*\(([\d.]+),\s*([\d.]+)\)", body)
            }
            lift = re.search(r"lift:\s*(-?[\d.]+)", body)
            sizes = [stretch(form, {name: ends[i] for name, ends in ranges.items()}) for i in (0, 1)]
            found.setdefault("%s.%s" % (kind, form), []).append((*sizes, float(lift[1]) if lift else 0.5))
    return found


def sizes(name):
    """The smallest, the middle and the largest stretch of "Kind.form"."""
    if name.endswith(".deco"):
        return [(1.0, 1.0, 1.0)] * 3
    if name not in drawn():
        return [UNSEEN[name]] * 3
    low = tuple(min(item[0][i] for item in drawn()[name]) for i in range(3))
    high = tuple(max(item[1][i] for item in drawn()[name]) for i in range(3))
    middle = tuple(round((a + b) / 2, 2) for a, b in zip(low, high))
    return [low, middle, high]


def lift(name):
    """How many radii above the floor the middle of a ball lies, on average."""
    items = drawn().get(name)
    return sum(item[2] for item in items) / len(items) if items else 0.5
