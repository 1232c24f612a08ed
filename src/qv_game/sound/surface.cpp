#include "qv_game/sound/surface.hpp"

#include <algorithm>

#include "qv_show/biomes.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_game::sound {

namespace {

using qv_sim::config::PropKind, qv_sim::config::ZoneKind;

// Everything else sounds like the room's own rock.
std::string_view hit_on(const qv_sim::arena::Piece& piece, std::string_view rock) {
    using enum PropKind;
    constexpr PropKind wood[] = {Crate, TreeTrunk, FallenLog, Stump, Pier, Palm, Boat, GiantRoot, DeadTrunk};
    constexpr PropKind metal[] = {Anvil,        Pipe,           MineCart,      Antenna,     Module,     Rover,
                                  ServerRack,   Capacitor,      FanCooler,     Radiator,    SolarArray, SolarTree,
                                  FuelAssembly, RodFragment,    ReactorLid,    CoolantPump, PipeRun,    Barrel,
                                  LeadScreen,   ControlConsole, BarrierEmitter};
    if (piece.material == qv_sim::arena::Material::Crystal) return "impact_crystal";
    if (std::ranges::count(wood, piece.prop)) return "impact_wood";
    if (std::ranges::count(metal, piece.prop)) return "impact_metal";
    return piece.prop == Bush ? "bullet_impact" : rock;
}

std::string_view hit_on_floor(const Sim& sim, Room room, Vec3 point, std::string_view rock) {
    const auto* zone = qv_sim::game::zone_at(sim, room, point);
    if (zone != nullptr && zone->kind == ZoneKind::Water) return "impact_water";
    if (zone != nullptr && zone->kind == ZoneKind::Lava) return "impact_lava";
    return rock;
}

}  // namespace

std::string_view step_at(const Sim& sim, Room room, Vec3 point) {
    const auto* zone = qv_sim::game::zone_at(sim, room, point);
    if (zone != nullptr && zone->kind == ZoneKind::Water) return "step_water";
    return qv_show::look_of(qv_sim::game::biome_of(sim, room)).step;
}

std::string_view hit_at(const Sim& sim, Vec3 point, Struck struck) {
    const Room room = qv_sim::arena::room_under(site(sim), point);
    const std::string_view rock = qv_show::look_of(qv_sim::game::biome_of(sim, room)).impact;
    switch (struck.kind) {
        case StruckKind::floor: return hit_on_floor(sim, room, point, rock);
        case StruckKind::cut_plane: return "impact_veil";
        case StruckKind::seam_wall:
        case StruckKind::fence: return "impact_metal";
        case StruckKind::piece: {
            const auto& pieces = sim.arena->layouts[room].pieces;
            return struck.number < pieces.size() ? hit_on(pieces[struck.number], rock) : rock;
        }
        case StruckKind::fighter:
        case StruckKind::guardian:
        case StruckKind::helper: return "bullet_flesh";
        // Shields report hits in events of their own.
        case StruckKind::photon_shield:
        case StruckKind::guardian_shield:
        case StruckKind::nothing: break;
    }
    return {};
}

}  // namespace qv_game::sound
