"""Which sounds the game has, and the limits of each kind."""

import re
from dataclasses import dataclass
from pathlib import Path

CONFIG = Path(__file__).parent.parent.parent / "assets/config"
GROUNDS = ["forest", "lagoon", "crucible", "canyon", "mycelium", "regolith"]
GUNS = ["pistol", "rifle", "assault", "shotgun", "railgun"]


@dataclass
class Kind:
    category: str  # whose volume setting it follows
    kind: str
    files: int
    seconds: tuple  # the shortest and the longest
    lufs: float  # of the loudest 0.4 s
    range: int  # metres; 0: heard as it is, by both ears
    looped: bool = False
    pitched: bool = False  # may hold a tone


def _all():
    sounds = {}

    def add(names, *kind, **more):
        for name in names.split() if isinstance(names, str) else names:
            sounds[name] = Kind(*kind, **more)

    def each(family, names):
        return [family + name for name in names]

    add(each("shot_", [*GUNS, "charged"]), "Weapon", "Shot", 4, (0.7, 1.6), -14, 90)
    add("grenade_blast", "Weapon", "Shot", 3, (1.5, 2.5), -11, 120)
    things = ["wood", "metal", "crystal", "water", "lava", "veil"]
    add([*each("impact_", GROUNDS + things), "bullet_impact"], "Bullet", "Impact", 4, (0.15, 0.5), -22, 35)
    add(
        "bullet_ricochet bullet_flesh bullet_whiz beam_impact beam_ricochet beam_hit hit_headshot skin_deflect",
        "Bullet",
        "Impact",
        3,
        (0.2, 0.6),
        -20,
        40,
    )
    add(each("step_", [*GROUNDS, "water"]), "Footstep", "Foley", 5, (0.2, 0.4), -27, 25)
    add("jump land death ram_hit strike_swing strike_hit", "Fighter", "Foley", 3, (0.2, 0.9), -21, 30)
    add("hurt", "Fighter", "Foley", 6, (0.2, 0.49), -21, 30)  # shorter than the pause between two cries
    add("sword_swing sword_hit", "Weapon", "Foley", 3, (0.2, 0.9), -21, 30)

    text = (CONFIG / "weapons.ron").read_text()
    for gun in GUNS:
        kind = "AutoRifle" if gun == "assault" else gun.title()
        time = float(re.search(rf"\b{kind}: \(.*?reload_time: ([\d.]+)", text, re.S)[1])
        add("reload_" + gun, "Weapon", "Foley", 1, (time - 0.02, time + 0.02), -25, 15)

    add(
        "grenade_pin grenade_throw grenade_bounce sword_ignite sword_retract weapon_switch dry_fire",
        "Weapon",
        "Foley",
        2,
        (0.1, 0.6),
        -23,
        25,
    )
    add("grenade_beep grenade_beep_last", "Weapon", "Signal", 2, (0.1, 0.6), -23, 25, pitched=True)
    add("shield_open shield_close shield_hit", "Fighter", "Signal", 2, (0.1, 0.6), -23, 25, pitched=True)
    add(
        each("guardian_", ["rise", "strike", "shield_hit", "thorns", "death", "beam", "charge", "dissolve"]),
        "Event",
        "Signal",
        2,
        (0.4, 1.5),
        -16,
        70,
    )
    add("twist_siren", "Event", "Signal", 1, (3, 3), -20, 0, pitched=True)
    add(
        "twist_lock veil_on veil_off blackout_warning blackout_flicker lights_out sudden_death_start "
        "sudden_death_tick countdown_tick countdown_last match_start phase_change victory defeat",
        "Event",
        "Signal",
        1,
        (0.1, 3),
        -20,
        0,
        pitched=True,
    )
    add(
        "phase_through medkit_heal pickup_weapon pickup_assault pickup_ammo home_regen grass_hide grass_reveal "
        "water_dive water_surface robot_heat robot_cool",
        "Fighter",
        "Foley",
        1,
        (0.1, 1),
        -22,
        30,
        pitched=True,
    )
    add(
        "track_warning track_live forge_ring current_shock tile_jump wormhole_jump nettle_sting vine_grab "
        "geiger_click irradiated spores_trip",
        "Event",
        "Signal",
        1,
        (0.1, 1),
        -22,
        30,
        pitched=True,
    )
    add(
        "voice_keepers voice_keepers_end voice_guardian voice_guardian_many voice_guardian_enter",
        "Event",
        "Signal",
        1,
        (2, 4),
        -18,
        0,
        pitched=True,
    )
    add("ui_select ui_back ui_digit ui_error ui_move", "Interface", "Interface", 1, (0.05, 0.2), -26, 0, pitched=True)
    add(each("amb_", [*GROUNDS, "dark_room"]), "Ambience", "Ambience", 1, (24, 24), -32, 0, looped=True)
    add(
        "veil_hum guardian_hum lava_sizzle twist_rotate",
        "Event",
        "Ambience",
        1,
        (6, 6),
        -26,
        0,
        looped=True,
        pitched=True,
    )
    add("sword_hum", "Weapon", "Ambience", 1, (6, 6), -26, 0, looped=True, pitched=True)
    return sounds


SOUNDS = _all()


def files(name):
    return [f"{name}_{i + 1}.ogg" for i in range(SOUNDS[name].files)]
