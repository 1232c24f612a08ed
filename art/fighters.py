"""The twelve races, each known by its outline and by the colour that its name has in every text; the Cybers' agents,
who stand in for any of them; and a dummy to try models with."""

import sys
from pathlib import Path

from armour import belt, boots, hand, suit, visor_band
from clips import CLIPS
from figure import Figure, block, write
from paint import rgb
from races.cult import cult, ring
from races.cybers import cybers, support
from races.geodes import geodes
from races.humans import humans
from races.isotopes import isotopes
from races.minotaurs import minotaurs
from races.mycelians import mycelians, beret, tricorne
from races.plants import plants, blossom, succulent
from races.quantums import quantums
from races.reptilians import reptilians
from races.robots import robots
from races.selenites import selenites
from shape import Shape

FOLDER = Path(__file__).parent.parent / "assets/models"


def testbot():
    """A dummy to try models with."""
    f = Figure("testbot", rgb("d98a2b"))
    suit(f, sides=12)
    hand(f)
    boots(f)
    belt(f)
    f.put(block([(1.12, 0.24, 0.2), (1.3, 0.34, 0.26), (1.45, 0.24, 0.2)], 0.45, 2, 0.01), "chest")
    f.put(Shape().ball((0, 1.68, 0), (0.105, 0.13, 0.115), detail=2), "head", smooth=60)
    f.glow(visor_band(1.69, 0.103, 0.119, 0.03), "head")
    return f


RACES = (
    humans,
    reptilians,
    robots,
    geodes,
    mycelians,
    selenites,
    plants,
    quantums,
    cybers,
    isotopes,
    cult,
    minotaurs,
    support,
)
WORN = {
    cult: {"ring": ring},
    mycelians: {"look_headwear_beret": beret, "look_headwear_tricorne": tricorne},
    plants: {"look_face_blossom": blossom, "look_face_succulent": succulent},
}

if __name__ == "__main__":
    chosen = sys.argv[sys.argv.index("--") + 1 :] if "--" in sys.argv else []
    for race in RACES:
        if chosen and race.__name__ not in chosen:
            continue
        worn = {name: make() for name, make in WORN.get(race, {}).items()}
        write(FOLDER / "fighters" / (race.__name__ + ".glb"), {race.__name__: race(), **worn}, CLIPS)
    if not chosen:
        clips = [clip for clip in CLIPS if clip[0] in ("Idle", "Run_F", "Fire_Rifle")]
        write(FOLDER / "spike/testbot.glb", {"testbot": testbot()}, clips)
