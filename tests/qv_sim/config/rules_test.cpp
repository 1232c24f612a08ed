#include "qv_sim/config/edited.hpp"

namespace qv_sim::config {
namespace {

// clang-format off
TEST(Rules, TheCourseOfAMatch) {
    expect_errors("match.ron", {
        {"scramble_duration: 5.0", "scramble_duration: 0.0", "`scramble_duration`: must be longer than zero (R-FLOW-02)"},
        {"[5, 6]", "[]", "`scramble_move_counts`: needs at least one allowed scramble length (R-FLOW-02)"},
        {"[5, 6]", "[0]", "`scramble_move_counts[0]`: must be from 1 to 6 quarter turns, got 0 (R-FLOW-02)"},
        {"[5, 6]", "[6, 5]", "`scramble_move_counts[1]`: lengths must be ascending without repeats, got 5 after 6"},
        {"scramble_duration: 5.0", "scramble_duration: 0.1", "`scramble_move_counts[0]`: scramble_duration of 6 ticks does not split into 5 whole-tick moves (R-TWIST-06)"},
        {"event_interval: 30.0", "event_interval: 0.0", "`event_interval`: must be longer than zero (R-FLOW-03)"},
        {"twist_warning: 3.0", "twist_warning: 0.0", "`twist_warning`: must be longer than zero (R-TWIST-02)"},
        {"twist_rotation: 3.0", "twist_rotation: 27.0", "`sizes[4].event_interval`: twist_warning + twist_rotation = 30 s (1800 ticks) must fit in 20 s (1200 ticks) (R-TWIST-02)"},
        {"twist_rotation: 3.0", "twist_rotation: 27.5", "`twist_rotation`: twist_warning + twist_rotation = 30.5 s (1830 ticks) must fit in event_interval = 30 s (1800 ticks) (R-TWIST-02)"},
        {"blackout_flash_lead: 5.0", "blackout_flash_lead: 0.0", "`blackout_flash_lead`: must be longer than zero (R-DARK-01)"},
        {"blackout_flash_lead: 5.0", "blackout_flash_lead: 31.0", "`blackout_flash_lead`: 31 s (1860 ticks) must not exceed event_interval = 30 s (1800 ticks) (R-DARK-01)"},
        {"blackout_flash_lead: 5.0", "blackout_flash_lead: 21.0", "`sizes[4].event_interval`: must not be shorter than blackout_flash_lead = 21 s (1260 ticks) (R-DARK-01)"},
        {"[5, 5, 8, 8, 10, 15, 15]", "[5, 5, 8, 8, 10, 15]", "`darkness_damage`: needs one value per blackout step: 7, got 6 (R-DARK-02)"},
        {"[5, 5, 8, 8, 10, 15, 15]", "[5, 5, 0, 8, 10, 15, 15]", "`darkness_damage[2]`: must be above zero, got 0 (R-DARK-02)"},
        {"sudden_death_delay: 30.0", "sudden_death_delay: 0", "`sudden_death_delay`: must be longer than zero (R-FLOW-07)"},
        {"sudden_death_damage: 10", "sudden_death_damage: 0", "`sudden_death_damage`: must be above zero, got 0 (R-FLOW-07)"},
        {"4: (event_interval", "2: (event_interval", "`sizes[2]`: must name a Cube larger than 2x2x2, got 2 (R-SIZE-08)"},
        {"event_interval: 30.0", "event_interval: 71582788.25", "`event_interval`: a match of 700 events would last 50107951812 s, more than 35791394 s (R-FLOW-03)"},
        {"end_delay: 2.0", "end_delay: 0.0", ""},
    });
}

TEST(Rules, TheArena) {
    expect_errors("arena.ron", {
        {"room_flat_size: 20.0", "room_flat_size: NaN", "`room_flat_size`: must be a finite number above zero, got NaN (R-ARENA-01)"},
        {"wall_height: 4.0", "wall_height: 0.0", "`wall_height`: must be a finite number above zero, got 0 (R-ARENA-03)"},
        {"gate_center_offset: 10.0", "gate_center_offset: 0.0", "`gate_center_offset`: must be a finite number above zero, got 0 (R-ARENA-04)"},
        {"room_flat_size: 20.0", "room_flat_size: 14.5", "`room_flat_size`: a floor of 14.5 m has no room for a spawn point and items: at least 15 m (R-ARENA-01)"},
        {"edge_radius: 8.0", "edge_radius: 1000", "`edge_radius`: must not exceed 100 m, got 1000 (R-ARENA-01)"},
        {"gravity: 20.0", "gravity: -20.0", "`gravity`: must be a finite number above zero, got -20 (R-GRAV-02)"},
        {"gate_center_offset: 10.0", "gate_center_offset: 17.5", ""},
        {"gate_center_offset: 10.0", "gate_center_offset: 2.4", "`gate_width`: a gate 5 m wide centred 2.4 m from the face centre does not fit on a seam 20 m long (R-ARENA-03, R-ARENA-04)"},
    });
}

TEST(Rules, TheFighter) {
    expect_errors("fighter.ron", {
        {"max_health: 100", "max_health: 0", "`max_health`: must be above zero, got 0 (R-FTR-03)"},
        {"max_health: 100", "max_health: 21474837", "`max_health`: 21474837 HP in hundredths does not fit (R-FTR-03)"},
        {"run_speed: 6.0", "run_speed: inf", "`run_speed`: must be a finite number above zero, got inf (R-FTR-04)"},
        {"run_speed: 6.0", "run_speed: 100.5", "`run_speed`: must not exceed 100 m/s, got 100.5 (R-FTR-04)"},
        {"walk_speed_factor: 0.5", "walk_speed_factor: 1.5", "`walk_speed_factor`: must lie in (0, 1], got 1.5 (R-FTR-08)"},
        {"knees_speed: 0.8", "knees_speed: 0", "`knees_speed`: must be a finite number above zero, got 0 (R-RACE-12)"},
        {"stamina_run_cost: 4.0", "stamina_run_cost: 4.5", "`stamina_run_cost`: must be a whole number above zero of 1/60 of a point (a tick of it for a rate), got 4.5 of them (R-FTR-09)"},
        {"stamina_run_again: 8.0", "stamina_run_again: 200.0", ""},
        {"stamina_run_again: 8.0", "stamina_run_again: 201.0", "`stamina_run_again`: 201 points is more than stamina_full = 200 (R-FTR-09)"},
        {"ability_choice_time: 5.0", "ability_choice_time: 0.0", "`ability_choice_time`: must be longer than zero (R-ABIL-02)"},
        {"wave_time: 1.5", "wave_time: 4.25", ""},
        {"wave_time: 1.5", "wave_time: 4.2666666667", "`wave_time`: must last at most 255 ticks, got 256 (R-FTR-10)"},
        {"stamina_to_raise: 20.0", "stamina_to_raise: 300.0", "`shield.stamina_to_raise`: 300 points is more than stamina_full = 200 (R-SHLD-01)"},
        {"width: 1.2", "width: 0.0", "`shield.width`: must be a finite number above zero, got 0 (R-SHLD-02)"},
        {"stamina_per_hp: 1.0", "stamina_per_hp: 0.0", "`shield.stamina_per_hp`: must be a whole number above zero of 1/60 of a point (a tick of it for a rate), got 0 of them (R-SHLD-03)"},
        {"close_time: 0.25", "close_time: 5.0", "`shield.close_time`: 5 s (300 ticks) is more than 255 ticks (R-SHLD-04)"},
        {"health_per_second: 10", "health_per_second: 0", "`heal.health_per_second`: must be above zero, got 0 (R-ABIL-03)"},
        {"stamina_cost: 70.0", "stamina_cost: 200.5", "`scan.stamina_cost`: 200.5 points is more than stamina_full = 200 (R-ABIL-04)"},
        {"stamina_cost: 100.0", "stamina_cost: 201.0", "`ammo.stamina_cost`: 201 points is more than stamina_full = 200 (R-ABIL-07)"},
        {"ult_cost_percent: 50", "ult_cost_percent: 25", ""},
        {"ult_cost_percent: 50", "ult_cost_percent: 24", "`eraser.ult_cost_percent`: 24 % is less than stamina_cost_percent = 25 % (R-ABIL-09)"},
        {"grenade_fee_percent: 5", "grenade_fee_percent: 101", "`eraser.grenade_fee_percent`: 101 % is more than the full stamina (R-ABIL-09)"},
        {"radius_end: 10.0", "radius_end: NaN", "`eraser.radius_end`: NaN m is less than radius_start = 1 m (R-ABIL-09)"},
        {"full_time: 300.0", "full_time: 3600.0", ""},
        {"full_time: 300.0", "full_time: 3601.0", "`ultimate.full_time`: 3601 s (216060 ticks) is more than 216000 ticks (R-ULT-02)"},
        {" kill_percent: 20", " kill_percent: 101", "`ultimate.kill_percent`: 101 % is more than the whole bar (R-ULT-02)"},
        {"capsule_height: 1.8", "capsule_height: 0.7", "`capsule_height`: a capsule 0.7 m high cannot have radius 0.4 m (R-FTR-04)"},
        {" eye_height: 1.6", " eye_height: 1.9", "`eye_height`: eyes at 1.9 m are above the capsule top at 1.8 m (R-FTR-04)"},
        {"crouch_height: 1.2", "crouch_height: 1.9", "`crouch_height`: must lie between two capsule radii (0.8 m) and capsule_height (1.8 m), got 1.9 m (R-FTR-08)"},
        {"crouch_eye_height: 1.0", "crouch_eye_height: 1.3", "`crouch_eye_height`: eyes at 1.3 m are above the crouched capsule top at 1.2 m (R-FTR-08)"},
        {" regen: (hp: 1.0", " regen: (hp: 1.005", "`regen.hp`: must be a whole number of hundredths of an HP above zero, got 1.005 (R-BIOME-02)"},
        {"home_regen: (hp: 1.0", "home_regen: (hp: 150", "`home_regen.hp`: heals 150 HP at once, more than max_health = 100 HP (R-BIOME-02)"},
    });
}

TEST(Rules, TheSenses) {
    expect_errors("perception.ron", {
        {"fov: 110.0", "fov: 360", ""},
        {"fov: 110.0", "fov: 360.5", "`fov`: a field of view of 360.5° is wider than a full turn (R-BOT-02)"},
        {"sight_period: 0.1", "sight_period: 0.0", "`sight_period`: must be longer than zero (R-BOT-02)"},
        {"hearing_error: 15.0", "hearing_error: 90", "`hearing_error`: must lie in [0, 90) degrees, got 90 (R-BOT-02)"},
    });
}

TEST(Rules, TheGuardians) {
    expect_errors("guardian.ron", {
        {"min_cube: 3", "min_cube: 1", "`min_cube`: a Cube has an edge of 2 or more, got 1 (R-GRD-01)"},
        {"[1, 2]", "[]", "`alive`: must be a list of 1 to 255 numbers from 1 to 16, got [] (R-GRD-01)"},
        {"[1, 2]", "[1, 17]", "`alive`: must be a list of 1 to 255 numbers from 1 to 16, got [1, 17] (R-GRD-01)"},
        {" health: 200", " health: 21474837", "`health`: 21474837 HP in hundredths does not fit (R-GRD-02)"},
        {"decay: (hp: 1.0", "decay: (hp: 250", "`decay.hp`: heals 250 HP at once, more than max_health = 200 HP (R-GRD-02)"},
        {"strike_interval: 1.0", "strike_interval: 4.3", "`strike_interval`: 4.3 s (258 ticks) is longer than 255 ticks (R-GRD-02)"},
        {"strike_windup: 0.4", "strike_windup: 1.1", "`strike_windup`: 1.1 s (66 ticks) is longer than strike_interval = 1 s (60 ticks) (R-GRD-02)"},
        {"beam_hold_max: 3.0", "beam_hold_max: 0.5", ""},
        {"beam_hold_max: 3.0", "beam_hold_max: 0.4", "`beam_hold_max`: 0.4 s (24 ticks) must be no shorter than beam_hold_min = 0.5 s (30 ticks) and at most 65535 ticks (R-GRD-02)"},
        {"beam_interval: 3.0", "beam_interval: 0.5", "`beam_interval`: 0.5 s (30 ticks) must be no shorter than beam_charge = 1 s (60 ticks) and at most 65535 ticks (R-GRD-02)"},
        {"hand_height: 1.95", "hand_height: 2.5", "`hand_height`: 2.5 m is above the top of the capsule, 2.43 m (R-GRD-02)"},
        {"hand_reach: 0.85", "hand_reach: -0.0", ""},
        {"hand_reach: 0.85", "hand_reach: -0.1", "`hand_reach`: must be a length of 0 or more, got -0.1 (R-GRD-02)"},
        {"capsule_radius: 0.5", "capsule_radius: 1.3", "`capsule_height`: 2.43 m is not taller than two radii of 1.3 m (R-GRD-02)"},
        {"tube_radius: 0.85", "tube_radius: 0.5", "`tube_radius`: the tube of 0.5 m must stand around the capsule of 0.5 m (R-GRD-03)"},
        {"shield_lower: 0.1", "shield_lower: 0.4", "`shield_lower`: must lie in [0, shield_raise = 0.4), got 0.4 (R-GRD-03)"},
    });
}

TEST(Rules, TheRaces) {
    expect_errors("races.ron", {
        {"fighters_per_race: 4", "fighters_per_race: 5", "`fighters_per_race`: must be from 1 to 4, got 5 (R-FTR-01)"},
        {"        Minotaurs: (", "        Humans: (", "`races`: Minotaurs is not named; every race has a home biome (R-BIOME-01)"},
        {"home_biome: Garden", "home_biome: Forest", "`races[Plants].home_biome`: Forest is already home to Humans; each biome is home to exactly one race (R-BIOME-01)"},
        {"        Cult: (", "        Renegades: (", ""},
        {", gap: 1.5", "", "`races[Humans].ultimate.gap`: must be a finite number above zero, got 0 (R-ULT-05)"},
        {"shot_factor: 1.6", "shot_factor: 4.01", "`races[Reptilians].ultimate.shot_factor`: must lie in [1, 4], got 4.01 (R-ULT-05)"},
        {"damage: 25, radius: 15.0", "damage: 25, radius: 15.0, gap: -1.0", ""},
        {"period_most: 1.2", "period_most: 0.3", "`races[Mycelians].ultimate.period_most`: must not be below period, got 18 < 24 ticks (R-ULT-05)"},
        {"harm_share: 0.5, shot_factor", "harm_share: 0.0, shot_factor", "`races[Reptilians].ultimate.harm_share`: must lie in (0, 1], got 0 (R-ULT-05)"},
        {"harm_share: 0.5, damage", "harm_share: 0.0, damage", ""},
        {"stamina_outburst: 0.33)), ultimate", "stamina_outburst: 1.01)), ultimate", "`races[Mycelians].radiation_proof.stamina_outburst`: must lie in [0, 1], got 1.01 (R-RACE-13)"},
        {"time: 3.0", "time: 0.0", ""},
    });
}

TEST(Rules, TheGameModes) {
    expect_errors("modes.ron", {
        {R"("br")", R"("BR")", "`battle_royale.key`: `BR` is not a short name: lowercase Latin letters, digits and hyphens (R-MODE-11)"},
        {R"("dm")", R"("br")", "`deathmatch.key`: `br` is the short name of battle_royale already"},
        {R"("single")", R"("menu-card")", ""},
        {R"("Training")", R"(" \u{a0} ")", "`training.name`: a mode needs a name to be shown by"},
        {"term: 30.0", "term: 0.0", "`battle_royale.fallen.term`: must be longer than zero (R-DUO-08)"},
        {"reserve: 100", "reserve: 21474837", "`battle_royale.fallen.reserve`: 21474837 HP do not fit the health of the engine (R-DUO-06)"},
        {"raise_radius: 1.5", "raise_radius: 0.0", "`battle_royale.fallen.raise_radius`: 0 is no distance above zero (R-DUO-07)"},
        {"raised_stamina: (1, 3)", "raised_stamina: (0, 0)", "`battle_royale.fallen.raised_stamina`: (0, 0) is no share from 0 to 1 (R-DUO-07)"},
        {"crawl: 0.5", "crawl: -0.5", "`battle_royale.fallen.crawl`: -0.5 is no share of a walk (R-DUO-05)"},
        {"crawl_lava: 0.5", "crawl_lava: NaN", "`battle_royale.fallen.crawl_lava`: NaN is no share of a crawl (R-DUO-05)"},
        {"shot_every: 2.0", "shot_every: 0", "`tutorial.shot_every`: a scripted shooter needs a pause between its shots"},
        {"shot_damage: 25", "shot_damage: 101", "`tutorial.shot_damage`: a share of the damage from 1 to 100 percent"},
        {"longest: 480.0", "longest: 0.0", "`player_turn.longest`: must be longer than zero (R-PTWIST-08)"},
        {" rest: 60.0", " rest: 0.0", "`player_turn.rest`: must be longer than zero (R-ABIL-10)"},
        {"fighters_per_race: 2", "fighters_per_race: 3", "`deathmatch.fighters_per_race`: must be from 1 to 2, got 3: the fighters of the 12 races fill 24 start rooms at most (R-FTR-01, R-FTR-02)"},
        {"kills: 10", "kills: 0", "`deathmatch.kills`: must be above zero, got 0 (R-MODE-03)"},
        {"time_limit: 600.0", "time_limit: 86401.0", "`deathmatch.time_limit`: 86401 s (5184060 ticks) is longer than the longest match, 86400 s (5184000 ticks) (R-MODE-04)"},
        {"respawn: 3.0", "respawn: 0.0", "`deathmatch.respawn`: must be longer than zero (R-MODE-05)"},
        {"start_twists: 3", "start_twists: 0", "`deathmatch.start_twists`: must be above zero, got 0 (R-MODE-08)"},
        {"start_twists: 3", "start_twists: 7", "`deathmatch.start_time`: 3 s (180 ticks) does not split into 7 whole-tick twists (R-TWIST-06, R-MODE-08)"},
        {"restock: 30.0", "restock: 0.0", "`deathmatch.restock`: must be longer than zero (R-MODE-10)"},
    });
}

// clang-format on

}  // namespace
}  // namespace qv_sim::config
