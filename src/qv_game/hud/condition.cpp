#include "qv_game/hud/condition.hpp"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

#include "qv_base/table.hpp"
#include "qv_game/hud/lines.hpp"
#include "qv_game/words.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/fighters/eyes/own_eyes.hpp"
#include "qv_show/happened.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/ability_card.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/stamina.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/game/wall_phase.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_game {

using qv_sim::config::Ability;
using qv_sim::config::Race;
using qv_sim::config::RaceTrait;
using qv_sim::config::ZoneKind;
namespace rules = qv_sim::game;

namespace {

constexpr Tick lately = 30;
constexpr Vec4 good{0.16f, 0.5f, 0.26f, 1}, bad{0.62f, 0.18f, 0.12f, 1}, waits{0.2f, 0.36f, 0.56f, 1};
constexpr Vec4 fallen{0.85f, 0.22f, 0.32f, 1}, asleep{0.8f, 0.84f, 0.92f, 0.5f};

float share_of(double part, double whole) {
    return whole > 0 ? static_cast<float>(std::clamp(part / whole, 0.0, 1.0)) : 0;
}
Tick left_until(const Sim& sim, Tick end) { return end > sim.tick ? end - sim.tick : 0; }
Tick seconds_of(Tick ticks) { return (ticks + 59) / 60; }

// For other players, a server only sends that something is on, not when it ends.
std::string with_time_left(const Sim& sim, std::string title, Tick end) {
    return end == qv_base::never ? title : say("abil.timed", title, seconds_of(left_until(sim, end)));
}

bool was_healed(const Sim& sim, FighterId fighter, std::span<const TimedEvent> log, auto&& counts) {
    return std::ranges::any_of(log, [&](const TimedEvent& happened) {
        const auto* healed = std::get_if<Healed>(&happened.event);
        return healed && healed->fighter == fighter && happened.tick + lately > sim.tick && counts(healed->source);
    });
}

// Statuses are added group by group, the most urgent first.
struct Statuses {
    const Sim& sim;
    const Fighter& fighter;
    std::vector<HudBar> lines{};

    void add(std::string words_now, Vec4 colour, float share = 1) {
        lines.push_back({std::move(words_now), share, colour});
    }
    bool has(RaceTrait trait) const { return rules::has_trait(sim, fighter, trait); }

    // Without this, players would blame the keyboard. A fighter who stands as a turret has chosen to.
    void held() {
        const auto under = [&](EffectKind kind) { return rules::has_effect(sim, fighter.number, kind); };
        if (rules::is_on_knees(sim, fighter.number)) return add(say("status.knees"), bad);
        const bool turret = fighter.race == Race::Robots && fighter.ultimate.until > sim.tick;
        if (under(EffectKind::rooted) && !turret)
            add(say(under(EffectKind::no_attack) ? "status.held" : "status.rooted"), bad);
    }

    void ground() {
        const bool home = rules::is_at_home(sim, fighter);
        if (fighter.zone == ZoneKind::Spores)
            home ? add(say("status.spores_immune"), good) : add(say("status.spores"), bad);
        if (fighter.zone == ZoneKind::Lava)
            home || has(RaceTrait::LavaProof) ? add(say("status.lava_immune"), good) : add(say("status.lava"), bad);
        if (fighter.zone == ZoneKind::Water)
            has(RaceTrait::WaterWalker) ? add(say("status.water_immune"), good) : add(say("status.water"), bad);
        const auto& exposures = sim.biomes->radiation.exposures;
        if (fighter.number < exposures.size() && exposures[fighter.number].left > 0) add(say("status.radiation"), bad);
        if (const Tick left = left_until(sim, fighter.daze.until))
            add(say("status.dazed", seconds_of(left)), bad,
                share_of(left, sim.config->biomes.mycelium.hallucination_duration));
    }

    void cover() {
        const auto& biomes = sim.config->biomes;
        const bool dives = has(RaceTrait::WaterWalker);
        if (!dives && !has(RaceTrait::GrassCover)) return;
        const Tick most = dives ? biomes.lagoon.dive_time : biomes.forest.conceal_time;
        const Tick left = most > fighter.cover_spent ? most - fighter.cover_spent : 0;
        // Any attack exposes a fighter, but that only matters where he could hide.
        if (fighter.exposed && fighter.zone == (dives ? ZoneKind::Water : ZoneKind::Grass))
            add(say(dives ? "status.exposed_water" : "status.exposed"), bad);
        if (fighter.concealed && dives) add(say("status.hidden_no_attacks"), good);
        if (fighter.concealed && !dives) add(say("status.hidden", seconds_of(left)), good, share_of(left, most));
        if (left == 0 && !dives && fighter.zone == ZoneKind::Grass && !fighter.exposed)
            add(say("status.cover_spent"), bad);
        if (left == 0 && dives && fighter.zone == ZoneKind::Water && fighter.crouched)
            add(say("status.out_of_breath"), bad);
        if (fighter.concealed && dives) add(say("status.breath", seconds_of(left)), waits, share_of(left, most));
    }

    void lava() {
        if (!rules::is_hot(sim, fighter)) return;
        const Tick left = left_until(sim, *fighter.hot_until);
        if (fighter.zone == ZoneKind::Lava || fighter.hot_until == qv_base::never)
            add(say("status.heated"), good);
        else
            add(say("status.heated_left", seconds_of(left)), good, share_of(left, sim.config->biomes.forge.heat_time));
        if (fighter.forging) add(say("status.forge"), good);
    }

    void race() {
        const bool home = rules::is_at_home(sim, fighter);
        if (has(RaceTrait::CrystalSkin) && home) {
            const Tick left = left_until(sim, fighter.skin_ready_at);
            if (left == 0)
                add(say("status.skin_ready"), good);
            else
                add(say("status.skin", seconds_of(left)), waits,
                    1 - share_of(left, sim.config->biomes.crystal_canyon.skin_cooldown));
        }
        if (has(RaceTrait::SporeDecoy) && home) {
            const bool doubled = std::ranges::count(sim.biomes->decoys, fighter.number, &Decoy::fighter) > 0;
            doubled ? add(say("status.decoy"), good) : add(say("status.no_decoy"), waits);
        }
        if (!has(RaceTrait::WallPhase)) return;
        if (const Tick left = left_until(sim, fighter.phase_ready_at))
            return add(say("status.phase", seconds_of(left)), waits,
                       1 - share_of(left, sim.config->biomes.regolith.phase_cooldown));
        const auto walls = std::ranges::count(rules::phase_sides(sim, fighter.number), true);
        if (walls > 0) add(walls == 1 ? say("status.phase_one") : say("status.phase_walls", walls), good);
    }
};

std::uint32_t cost_of(const Sim& sim, Ability ability) {
    const rules::StaminaNumbers& costs = *sim.numbers->stamina;
    switch (ability) {
        case Ability::Shield: return costs.shield_to_raise;
        case Ability::Heal: return costs.heal_to_turn_on;
        case Ability::Scan: return costs.scan_cost;
        case Ability::Ammo: return costs.ammo_cost;
        case Ability::Eraser: return costs.eraser_cost;
        case Ability::WorldTwist: return costs.turn_cost;
        case Ability::Ascetic: return 0;
    }
    return 0;
}

bool is_ability_active(const Sim& sim, const Fighter& fighter) {
    return fighter.shield.phase != ShieldPhase::closed || fighter.held.on || fighter.held.end > sim.tick;
}

}  // namespace

std::array<HudBar, 3> bars_of(const Sim& sim, const Fighter& fighter) {
    const double reserve = static_cast<double>(sim.config->modes.battle_royale.fallen.reserve) * 100;
    const float health = share_of(fighter.health, fighter.fall ? reserve : fighter.full_health);
    const int points = (std::max(fighter.health, 0) + 99) / 100;
    const Vec4 violet = parts::violet;
    const Tick runs = left_until(sim, fighter.ultimate.until);
    const float charge = share_of(fighter.ultimate.charge, rules::full_bar(sim));
    return {{{fighter.fall ? fmt::format("{} · {}", points, words("duo.down")) : fmt::to_string(points), health,
              fighter.fall ? fallen : parts::health_colour(health)},
             {fighter.winded ? say("hud.winded") : fmt::to_string(fighter.stamina / 60),
              share_of(fighter.stamina, sim.numbers->stamina->full),
              fighter.winded ? Vec4{0.6f, 0.45f, 0.2f, 1} : Vec4{0.25f, 0.55f, 0.9f, 1}},
             {"", runs > 0 ? share_of(runs, sim.config->races.race(fighter.race).ultimate.time) : charge,
              runs > 0 || charge >= 1 ? violet : parts::faded(violet, 0.7f)}}};
}

Vec4 standing_colour(const Sim& sim, const Fighter& fighter) {
    if (!qv_sim::config::traits_of(sim.mode->kind).by_kills) return parts::ink;
    int most = 0;
    for (const Fighter& other : sim.fighters)
        if (other.number != fighter.number) most = std::max<int>(most, other.kills);
    if (fighter.kills > most) return parts::gold;
    return most + 1 >= static_cast<int>(sim.config->modes.deathmatch.kills) ? parts::red : parts::ink;
}

std::vector<HudBar> statuses_of(const Sim& sim, const Fighter& fighter, std::span<const TimedEvent> log) {
    constexpr std::size_t most = 3;
    if (!rules::has_biome_features(sim)) return {};
    Statuses found{sim, fighter};
    found.held();
    found.ground();
    found.cover();
    if (was_healed(sim, fighter.number, log, [](HealSource source) { return source != HealSource::medkit; }))
        found.add(say("status.healing"), good);
    found.lava();
    found.race();
    if (found.lines.size() > most) found.lines.resize(most);
    return std::move(found.lines);
}

bool is_healed_at_home(const Sim& sim, FighterId fighter, std::span<const TimedEvent> log) {
    return was_healed(sim, fighter, log, [](HealSource source) { return source == HealSource::home; });
}

bool lacks_stamina(const Sim& sim, const Fighter& fighter) {
    return fighter.ability && fighter.is_standing() && !is_ability_active(sim, fighter) &&
           fighter.stamina < cost_of(sim, *fighter.ability);
}

std::optional<AbilityView> ability_of(const Sim& sim, const Fighter& fighter, bool denied) {
    if (!fighter.ability || fighter.ability == Ability::Ascetic) return {};
    const std::string title = translate(rules::ability_card(*sim.config, *fighter.ability).title);
    const float strength = share_of(fighter.stamina, cost_of(sim, *fighter.ability));
    AbilityView view{.key = std::string(key_for("Ability")),
                     .bar = {title, strength, strength < 1 ? asleep : parts::blue}};
    if (denied) {
        view.denied = true;
        view.bar.text = say("abil.denied", title);
    } else if (fighter.held.end > sim.tick) {
        const bool scans = fighter.ability == Ability::Scan;
        const Tick left = left_until(sim, fighter.held.end);
        view.bar = {with_time_left(sim, title, fighter.held.end),
                    share_of(left, scans ? sim.config->fighter.scan.time : sim.config->fighter.eraser.time),
                    parts::gold};
    } else if (is_ability_active(sim, fighter)) {
        view.bar = {title, share_of(fighter.stamina, sim.numbers->stamina->full), parts::gold};
    } else if (const Tick rests = left_until(sim, fighter.twist_ready_at)) {
        view.bar = {say("abil.timed", title, seconds_of(rests)),
                    1 - share_of(rests, sim.config->modes.player_turn.rest), asleep};
    }
    return view;
}

std::string ultimate_name(const Fighter& fighter) {
    constexpr qv_base::Table<Race, std::string_view> names{{"Neural breach", "Statue and clone", "Turret", "Reflection",
                                                            "Illusions", "White light", "Roots", "Entanglement",
                                                            "Support team", "Outburst", "Eclipse", "Corrida Time"}};
    return translate(names[fighter.race]);
}

std::optional<UltimateView> ultimate_of(const Sim& sim, const Fighter& fighter, bool ultimate_pressed) {
    constexpr Tick beat = 30;
    const std::string key(key_for("Ultimate"));
    if (fighter.ultimate.until > sim.tick)
        return UltimateView{key, with_time_left(sim, ultimate_name(fighter), fighter.ultimate.until), parts::violet};
    if (const float charge = share_of(fighter.ultimate.charge, rules::full_bar(sim)); charge < 1) {
        if (!ultimate_pressed) return {};
        return UltimateView{key, say("abil.charging", ultimate_name(fighter), static_cast<int>(100 * charge)),
                            parts::faded(parts::violet, 0.4f)};
    }
    const float pulse = 1 - std::abs(2 * static_cast<float>(sim.tick % beat) / beat - 1);
    return UltimateView{key, ultimate_name(fighter), {0.8f + 0.2f * pulse, 0.45f + 0.45f * pulse, 1, 1}};
}

Vec4 ultimate_glow(const Scene& scene, const Fighter& fighter) {
    constexpr float strength = 0.32f, fades_out = 40;  // ticks
    if (!fighter.is_standing() || !fighters::is_in_first_person(scene, fighter.number)) return {};
    const auto left = static_cast<float>(left_until(scene.sim, fighter.ultimate.until));
    const auto home = scene.sim.config->races.race(fighter.race).home_biome;
    return engine::with_w(look_of(home).light, strength * std::min(left / fades_out, 1.0f));
}

}  // namespace qv_game
