#include "qv_game/camera/around.hpp"

#include "qv_sim/map/veils.hpp"

namespace qv_game {

NearbyArena::NearbyArena(const Sim& sim, const TapeFrame& shown, Vec3 spot)
    : frame(shown), site{*sim.arena, shown.cube} {
    if (!frame.turning) return;
    const auto& move = frame.turning->move;
    site.veils = qv_sim::map::veils_beside(frame.cube.size, move.axis, move.layer);
    rides = turns(frame, spot);
}

Vec3 NearbyArena::in_match(Vec3 point) const {
    return rides ? engine::rotate(engine::inverse(rotation(*frame.turning)), point) : point;
}

engine::Quat NearbyArena::layer_rotation() const {
    return rides ? rotation({frame.turning->move, frame.turning->done}) : engine::Quat{};
}

float NearbyArena::free_distance(Vec3 from, Vec3 to, float radius) const {
    const auto hit = sweep_sphere(site, in_match(from), in_match(to), radius);
    return hit ? hit->distance : distance(from, to);
}

}  // namespace qv_game
