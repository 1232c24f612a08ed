#include "qv_sim/game/tracks.hpp"

#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {
namespace {

using config::Biome;
using config::ZoneKind;

constexpr std::uint8_t quarters = 4;

bool has_track(const Sim& sim, Room room, std::uint8_t quarter) {
    return std::ranges::any_of(sim.arena->layouts[room].zones, [&](const arena::Zone& zone) {
        return zone.kind == ZoneKind::Track && quarter_of(sim, zone) == quarter;
    });
}

void report_track_changes(Sim& sim) {
    for (std::uint8_t quarter = 0; quarter < quarters; ++quarter) {
        const auto current = current_at(sim, sim.tick, quarter);
        if (!current || current->since != 0) continue;
        for (std::size_t i = 0; i < sim.arena->layouts.size(); ++i) {
            const auto room = Room(i);
            if (biome_of(sim, room) == Biome::ServerRoom && has_track(sim, room, quarter))
                sim.events.push_back(TrackChanged{room, quarter, current->state});
        }
    }
}

// Rounded so that the hundredths of every second add up exactly.
std::int32_t share_of_tick(std::uint32_t hp_per_second, Tick tick) {
    const auto until = [&](std::uint64_t ticks) {
        return ticks * hp_per_second * config::health_per_hp / config::ticks_per_second;
    };
    return qv_base::saturate<std::int32_t>(until(std::uint64_t{tick} + 1) - until(tick));
}

void hurt_on_track(Sim& sim, const Fighter& fighter) {
    if (fighter.zone != ZoneKind::Track || !fighter.is_standing() || is_host(sim, fighter, Biome::ServerRoom)) return;
    const auto& track = sim.arena->layouts[fighter.room].zones[fighter.zone_piece];
    const auto current = current_at(sim, sim.tick, quarter_of(sim, track));
    if (!current || current->state != TrackState::live) return;
    const std::int32_t amount = share_of_tick(sim.config->biomes.server_room.damage, current->since);
    if (amount == 0) return;
    sim.damage.push_back({.target = fighter.number,
                          .amount = amount,
                          .from = fighter.motion.position,
                          .cause = by_nobody(CauseKind::live_track)});
}

}  // namespace

std::optional<Current> current_at(const Sim& sim, Tick tick, std::uint8_t quarter) {
    const auto& [warning, live, off, damage, charge, share] = sim.config->biomes.server_room;
    const Tick cycle = qv_base::add_ticks(qv_base::add_ticks(warning, live), off);
    const auto delay = static_cast<Tick>(std::uint64_t{cycle} * quarter / quarters);
    if (cycle == 0 || tick <= delay) return std::nullopt;
    const Tick phase = (tick - delay - 1) % cycle;
    if (phase < warning) return Current{TrackState::warning, phase};
    if (phase - warning < live) return Current{TrackState::live, phase - warning};
    return Current{TrackState::off, phase - warning - live};
}

std::uint8_t quarter_of(const Sim& sim, const arena::Zone& track) {
    const Vec2 center = geom::center(track.shape);
    const float half = sim.arena->shape.room_size / 2;
    if (center.x >= half) return center.y >= half ? 2 : 1;
    return center.y >= half ? 3 : 0;
}

void run_tracks(Sim& sim) {
    report_track_changes(sim);
    for (const auto& fighter : sim.fighters) hurt_on_track(sim, fighter);
}

}  // namespace qv_sim::game
