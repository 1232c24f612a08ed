#include "qv_show/rooms/things/gleam.hpp"

#include "qv_sim/config/props.hpp"

namespace qv_show {

namespace {

using qv_sim::config::PropKind;

constexpr ThingLook mirror{{1, 0.6f, 0.14f}, 0.08f, 0, 0.35f}, dull{{0.68f, 0.44f, 0.2f}, 0.6f};

}  // namespace

const ThingLook* gleam_of(PropKind thing, bool mirrors_shots) {
    if (mirrors_shots) return &mirror;
    const bool is_crystal = thing == PropKind::Crystal || thing == PropKind::CrystalCluster || thing == PropKind::Shard;
    return is_crystal ? &dull : nullptr;
}

}  // namespace qv_show
