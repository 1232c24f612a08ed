#include "qv_sim/state/guardian_record.hpp"

#include "qv_sim/game/guardians.hpp"
#include "qv_sim/sim/guardian_fields.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/state/wire.hpp"

namespace qv_sim::state {
namespace {

void lay_out_guardian(Wire& wire, Guardian& it) {
    wire.fixed(it.number);
    wire.vector(it.motion.position);
    wire.hundredths(it.motion.velocity);
    wire.direction(it.motion.facing);
    wire.fixed(it.health);
    wire.fixed(it.stamina);
    wire.shield(it.shield);
    wire.fixed(it.swing_left);
    wire.fixed(it.swing_rest);
    wire.fixed(it.beam_charge);
    wire.direction(it.aim);
    wire.fixed(it.beam_rest);
    if (!wire.reads()) return;
    wire.require(it.health >= 0);
    if (it.beam_charge == 0) it.aim = {};
}

// A guardian that rises from the floor does nothing else.
bool is_active(const Guardian& it) {
    return it.motion.velocity != Vec3{} || it.shield.phase != ShieldPhase::closed || it.swing_left > 0 ||
           it.beam_charge > 0;
}

void stand_on_ground(const Sim& sim, Guardian& guardian) {
    guardian.motion.up = geom::up_at(sim.arena->shape, guardian.motion.position);
    guardian.room = arena::room_under(site(sim), guardian.motion.position);
}

}  // namespace

GuardianRecord write_guardian(const Guardian& guardian) { return write_record<44>(guardian, lay_out_guardian); }

std::optional<Guardian> read_guardian(std::span<const std::uint8_t> record) {
    return read_record(record, {}, Guardian{}, lay_out_guardian);
}

void put_guardian(Sim& sim, const Guardian& seen) {
    auto* guardian = game::find_guardian(sim, seen.number);
    if (!guardian) guardian = &sim.guardians->all.emplace_back();
    const auto state = guardian->state;
    *guardian = seen;
    guardian->state = is_active(seen) ? GuardianState::hunts : state;
    stand_on_ground(sim, *guardian);
}

void extrapolate_guardians(Sim& sim) {
    constexpr float tick = 1.0f / 60;
    for (auto& guardian : sim.guardians->all) {
        guardian.motion.position += guardian.motion.velocity * tick;
        stand_on_ground(sim, guardian);
    }
}

}  // namespace qv_sim::state
