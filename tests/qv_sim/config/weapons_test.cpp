#include "qv_sim/config/weapons.hpp"

#include "qv_sim/config/edited.hpp"

namespace qv_sim::config {
namespace {

TEST(Weapons, EveryRuleReportsItsError) {
    expect_errors(
        "weapons.ron",
        {
            {"switch_time: 0.4", "switch_time: 0", "`switch_time`: must be longer than zero (R-WPN-05)"},
            {"max_magazines: 2", "max_magazines: 0", "`max_magazines`: must be above zero, got 0 (R-WPN-04)"},
            {"damage: 33", "damage: 0", "`sword.damage`: must be above zero, got 0 (table 9.1)"},
            {"arc: 100.0", "arc: 360.5", "`sword.arc`: must not exceed 360 degrees, got 360.5"},
            {"air_spread: 1.0", "air_spread: -1",
             "`air_spread`: must be a finite number of degrees, zero or above, got -1 (R-WPN-08)"},
            {"crouch_spread_factor: 0.8", "crouch_spread_factor: 0",
             "`crouch_spread_factor`: must lie in (0, 1], got 0 (R-WPN-08)"},
            {"[Pistol]", "[]", ""},
            {"[Pistol]", "[Sword]",
             "`starting_firearms[0]`: the sword is always carried and must not be listed (R-WPN-06)"},
            {"[Pistol]", "[Pistol, Pistol]",
             "`starting_firearms[1]`: Pistol is listed twice; one weapon per kind (R-WPN-01)"},
            {"below_eyes: 0.1", "below_eyes: inf",
             "`headshot.below_eyes`: must be a finite number of metres, zero or above, got inf (R-WPN-11)"},
            {"factor: 1.25,\n    )", "factor: 0.99,\n    )",
             "`headshot.factor`: must lie in [1, 10], got 0.99 (R-WPN-11)"},
            {"factor: 1.25,\n    )", "factor: 10,\n    )", ""},
            {"windup: 0.25", "windup: 1.0",
             "`strike.one_handed.interval`: 1 s (60 ticks) must be longer than the windup 1 s (60 ticks) (R-WPN-12)"},
            {"interval: 1.2", "interval: 5",
             "`strike.two_handed.interval`: 5 s (300 ticks) is more than 255 ticks (R-WPN-12)"},
            {"back_factor: 1.25", "back_factor: 0.5", "`strike.two_handed.back_factor`: 0.5 is below 1 (R-WPN-12)"},
            {"back_cone: 60.0", "back_cone: 0", "`strike.back_cone`: 0 is no angle in (0, 180] (R-WPN-12)"},
        });
}

TEST(Weapons, AFirearmFiresBulletsOrABeam) {
    expect_errors(
        "weapons.ron",
        {
            {"beam_range: Some(80.0),", "",
             "`firearms[Railgun].beam_range`: the railgun fires a beam and needs beam_range (R-WPN-09)"},
            {"bullet_speed: 90.0,", "beam_range: Some(10.0),",
             "`firearms[Pistol].beam_range`: Pistol launches bullets and must not have beam_range (R-WPN-03)"},
            {"beam_range: Some(80.0),", "beam_range: Some(80.0), bullet_speed: 5,",
             "`firearms[Railgun].bullet_speed`: a beam has no bullets: leave bullet_speed out, got 5 (R-WPN-09)"},
            {"beam_range: Some(80.0)", "beam_range: Some(201)",
             "`firearms[Railgun].beam_range`: must not exceed 200 m, got 201 (R-WPN-09)"},
            {"damage: 55,\n            pellets: 1", "damage: 55,\n            pellets: 2",
             "`firearms[Railgun].pellets`: a beam is one ray per shot, got 2 (R-WPN-09)"},
            {"bullet_speed: 90.0", "bullet_speed: 3001",
             "`firearms[Pistol].bullet_speed`: must not exceed 3000 m/s, got 3001 (R-WPN-03)"},
            {"spread: 0.25", "spread: 180", "`firearms[Rifle].spread`: must lie in [0, 180) degrees, got 180"},
            {"per_shot: 0.5, max: 3.0", "per_shot: 0.5, max: 0.25",
             "`firearms[AutoRifle].bloom.max`: must be a finite number of degrees not below per_shot = 0.5, got 0.25 "
             "(R-WPN-10)"},
            {"full_damage_range: 60.0", "full_damage_range: 61",
             "`firearms[Rifle].falloff.min_damage_range`: 60 m is closer than full_damage_range = 61 m"},
            {"spread: 14.0,\n            move_spread: 2.0", "spread: 170,\n            move_spread: 10",
             "`firearms[Shotgun].move_spread`: spread + bloom.max + move_spread + air_spread = 181 degrees; the widest "
             "cone must stay below 180 degrees (R-WPN-08, R-WPN-10)"},
            {"Shotgun: (", "Pistol: (", "`firearms`: Shotgun is missing (table 9.1)"},
            {"Shotgun: (", "Sword: (", "`firearms`: the sword is not a firearm and must not be listed"},
        });
}

TEST(Weapons, GrenadesKeepTheirBounds) {
    expect_errors(
        "weapons.ron",
        {
            {"max_carried: 2", "max_carried: 256",
             "`grenade.max_carried`: at most 255 grenades are carried, got 256 (R-GRN-01)"},
            {"swing_time: 0.3", "swing_time: 4.25", ""},
            {"swing_time: 0.3", "swing_time: 4.2666666667",
             "`grenade.swing_time`: 4.266666666666667 s (256 ticks) is more than 255 ticks (R-GRN-02)"},
            {"fuse: 5.0", "fuse: 60", ""},
            {"fuse: 5.0", "fuse: 60.5", "`grenade.fuse`: 60.5 s (3630 ticks) is more than 3600 ticks (R-GRN-02)"},
            {"speed: 20.0", "speed: 121", "`grenade.speed`: must not exceed 120 m/s, got 121 (R-GRN-03)"},
            {"damage: 100", "damage: 0", "`grenade.damage`: must be above zero, got 0 (R-GRN-04)"},
            {"warn_radius: 5.0", "warn_radius: NaN",
             "`grenade.warn_radius`: must be a finite number above zero, got NaN (R-GRN-06)"},
        });
}

TEST(Weapons, LootAddsUpToTheRooms) {
    constexpr std::string_view all = "{AutoRifle: 7, Shotgun: 7, Rifle: 6, Railgun: 4}";
    constexpr std::string_view none = "seeded_firearms: (kinds: [], counts: []),\n\n";
    constexpr std::string_view for_4 =
        "4: (room_firearms: {AutoRifle: 29, Shotgun: 27, Rifle: 24, Railgun: 16}, room_grenades: 48),";
    expect_errors(
        "weapons.ron",
        {
            {all, "{AutoRifle: 7, Shotgun: 6, Rifle: 7, Railgun: 4}", ""},
            {all, "{AutoRifle: 7, Shotgun: 7, Rifle: 6, Railgun: 5}",
             "`loot.room_firearms`: one firearm per room of Cube 2×2×2: the counts of room_firearms and "
             "seeded_firearms must add up to 24, got 25 (R-LOOT-01, R-SIZE-07)"},
            {none, "seeded_firearms: (kinds: [Railgun], counts: [4]),",
             "`loot.seeded_firearms.kinds[0]`: Railgun already has a fixed count in loot.room_firearms (R-LOOT-01)"},
            {none, "seeded_firearms: (kinds: [Pistol], counts: []),",
             "`loot.seeded_firearms.counts`: one count per kind: 1 kinds, 0 counts (R-LOOT-01)"},
            {none, "seeded_firearms: (kinds: [Pistol, Pistol], counts: []),",
             "`loot.seeded_firearms.kinds[1]`: Pistol is listed twice (R-LOOT-01)"},
            {for_4, "", "`loot.larger_cubes`: no table for Cube 4×4×4, which is built (R-SIZE-07)"},
            {"4: (room_firearms", "11: (room_firearms",
             "`loot.larger_cubes[11]`: no larger Cube has the edge 11: from 3 to 10 (R-SIZE-07)"},
            {"Railgun: 16}", "Railgun: 15}",
             "`loot.larger_cubes[4].room_firearms`: one firearm per room of Cube 4×4×4: the counts of room_firearms "
             "and seeded_firearms must add up to 96, got 95 (R-LOOT-01, R-SIZE-07)"},
            {"room_grenades: 12", "room_grenades: 24", ""},
            {"room_grenades: 12", "room_grenades: 25",
             "`loot.room_grenades`: Cube 2×2×2 has 24 rooms, got 25 rooms with a grenade (R-GRN-05)"},
            {"pickup_radius: 1.0", "pickup_radius: 0",
             "`loot.pickup_radius`: must be a finite number above zero, got 0 (R-LOOT-02)"},
            {"medkit_heal: 50", "medkit_heal: 0", "`loot.medkit_heal`: must be above zero, got 0 (R-LOOT-03)"},
            {"medkits_per_room: 1", "medkits_per_room: 3000",
             "`loot.medkits_per_room`: Cube 4×4×4 would begin with up to 288192 items, more than 32767 (R-LOOT-01)"},
        });
}

TEST(Weapons, AreReadInTheirOwnOrder) {
    auto weapons = shared()->weapons;
    EXPECT_EQ(weapons.firearms.begin()->first, Weapon::Pistol);
    EXPECT_EQ(weapons.firearm(Weapon::AutoRifle)->shot_interval, 20u);
    EXPECT_EQ(weapons.firearm(Weapon::Sword), nullptr);
    EXPECT_EQ(weapons.max_rounds(Weapon::Pistol), 24u);
    EXPECT_EQ(weapons.max_rounds(Weapon::Sword), std::nullopt);
    weapons.max_magazines = 4000000000;
    EXPECT_EQ(weapons.max_rounds(Weapon::Pistol), 4294967295u);
}

}  // namespace
}  // namespace qv_sim::config
