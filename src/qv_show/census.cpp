#include "qv_show/census.hpp"

#include <algorithm>

#include "engine/scene/components.hpp"
#include "qv_base/log.hpp"
#include "qv_show/rooms/in_room.hpp"
#include "qv_show/rooms/reach.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show {

namespace {

using engine::ecs::Entity;
using engine::ecs::World;
namespace scene = engine::scene;

constexpr qv_base::Log log{"qv_show::census"};

// Found by a component that the entity, or one above it, has; the first that fits.
struct Kind {
    std::string_view component, name;
};
constexpr std::array<Kind, 13> all_kinds{{{"Camera", "camera"},
                                          {"Sun", "sky"},
                                          {"CometView", "sky"},
                                          {"Haze", "haze"},
                                          {"CutView", "turn face"},
                                          {"Lamp", "lamp"},
                                          {"InRoom", "room thing"},
                                          {"Figure", "fighter"},
                                          {"Disc", "mark"},
                                          {"BlockView", "block"},
                                          {"ModelRoot", "item"},
                                          {"RoomViews", "pool"},
                                          {"", "scene"}}};

std::uint8_t kind_of(const World& world, Entity entity) {
    for (; entity != Entity{}; entity = world.parent(entity)) {
        const std::vector<std::string> names = world.component_names(entity);
        for (std::size_t kind = 0; kind + 1 < all_kinds.size(); ++kind)
            if (std::ranges::binary_search(names, all_kinds[kind].component)) return static_cast<std::uint8_t>(kind);
    }
    return static_cast<std::uint8_t>(all_kinds.size() - 1);
}

}  // namespace

void Census::count(const World& world) {
    for (auto& [entity, one] : known_) one.seen = false;
    for (const Entity entity : world.entities()) {
        auto [found, fresh] = known_.try_emplace(entity);
        found->second.seen = true;
        if (!fresh) continue;
        found->second.kind = kind_of(world, entity);
        ++created_[found->second.kind];
    }
    std::erase_if(known_, [&](const auto& entry) {
        if (!entry.second.seen) ++removed_[entry.second.kind];
        return !entry.second.seen;
    });
}

void Census::tell(const World& world, const Scene& scene, std::string_view moment) const {
    struct Row {
        std::size_t alive = 0, outside = 0, start = 0, drawn = 0, hidden = 0;
    };
    std::array<Row, kinds> rows;
    const rooms::Wanted wanted = rooms::wanted_rooms(scene);
    for (const auto& [entity, one] : known_) {
        Row& row = rows[one.kind];
        ++row.alive;
        if (one.at_start) ++row.start;
        if (const auto* in = world.get<rooms::InRoom>(entity); in != nullptr && !wanted.set.has(in->room))
            ++row.outside;
        if (world.get<scene::Drawn>(entity) == nullptr) continue;
        ++row.drawn;
        if (const auto* shown = world.get<scene::Shown>(entity); shown != nullptr && !shown->visible) ++row.hidden;
    }
    log.info("census {}: {} entities", moment, known_.size());
    log.info("  {:13} {:>6} {:>7} {:>7} {:>7} {:>6} {:>6} {:>6}", "kind", "alive", "created", "removed", "outside",
             "start", "drawn", "hidden");
    for (std::size_t kind = 0; kind < kinds; ++kind)
        if (const Row& row = rows[kind]; created_[kind] > 0)
            log.info("  {:13} {:>6} {:>7} {:>7} {:>7} {:>6} {:>6} {:>6}", all_kinds[kind].name, row.alive,
                     created_[kind], removed_[kind], row.outside, row.start, row.drawn, row.hidden);
}

void Census::follow(const engine::ecs::View& view, const Scene& scene) {
    const World& world = view.world();
    count(world);
    if (!started_) {
        started_ = true;
        outside_ = scene.eye.outside >= 1;
        for (auto& [entity, one] : known_) one.at_start = true;
        return tell(world, scene, "start");
    }
    if (scene.eye.outside >= 1 && !outside_) tell(world, scene, "overview");
    if (scene.eye.outside <= 0 && outside_) tell(world, scene, "near again");
    if (scene.eye.outside >= 1) outside_ = true;
    if (scene.eye.outside <= 0) outside_ = false;
    if (scene.sim.results && !over_) tell(world, scene, "end");
    over_ = static_cast<bool>(scene.sim.results);
}

}  // namespace qv_show
