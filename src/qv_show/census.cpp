#include "qv_show/census.hpp"

#include <algorithm>
#include <fmt/ranges.h>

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

constexpr std::string_view names[] = {"room root", "floor",     "wall",    "room thing",   "lamp", "haze",
                                      "pivot",     "turn face", "fighter", "fighter part", "item", "decoy",
                                      "turret",    "guardian",  "pool",    "veil",         "sky",  "camera",
                                      "mark",      "ui",        "scene",   "untagged"};

bool is_drawn(const World& world, Entity entity) {
    return world.has<scene::Drawn>(entity) || world.has<scene::Lamp>(entity) || world.has<scene::Sun>(entity);
}

// The kind of the entity or of its nearest ancestor that has one.
CensusKind kind_of(const World& world, Entity entity) {
    for (Entity above = entity; above != Entity{}; above = world.parent(above)) {
        if (const auto* kind = world.get<CensusKind>(above))
            return *kind == CensusKind::fighter && above != entity ? CensusKind::fighter_part : *kind;
        if (world.has<scene::Camera>(above)) return CensusKind::camera;
        if (world.has<scene::Sun>(above)) return CensusKind::sky;
    }
    return is_drawn(world, entity) ? CensusKind::untagged : CensusKind::scene;
}

// The components by which one finds the code that creates the entity.
std::string signature(const World& world, Entity entity) {
    constexpr std::string_view common[] = {"ChildOf", "Children", "Place", "Shown", "Transform", "Visibility"};
    std::vector<std::string> own = world.component_names(entity);
    std::erase_if(own, [&](const std::string& name) { return std::ranges::find(common, name) != std::end(common); });
    return fmt::format("{}", fmt::join(own, "+"));
}

void log_untagged(const World& world, const std::vector<Entity>& untagged) {
    constexpr std::size_t most = 8;
    std::map<std::string, std::size_t> counts;
    for (const Entity entity : untagged) {
        Entity top = entity;
        while (world.parent(top) != Entity{}) top = world.parent(top);
        ++counts[top == entity ? signature(world, entity)
                               : fmt::format("{} under {}", signature(world, entity), signature(world, top))];
    }
    std::vector<std::pair<std::string, std::size_t>> order(counts.begin(), counts.end());
    std::ranges::stable_sort(order, std::greater{}, &std::pair<std::string, std::size_t>::second);
    for (const auto& [what, count] : std::span(order).first(std::min(order.size(), most)))
        log.info("  untagged {}: {}", count, what);
}

}  // namespace

void Census::count(const World& world) {
    for (auto& [entity, one] : known_) one.seen = false;
    for (const Entity entity : world.entities()) {
        if (!world.has<scene::Place>(entity)) continue;
        auto [found, fresh] = known_.try_emplace(entity);
        found->second.seen = true;
        if (!fresh) continue;
        found->second.kind = kind_of(world, entity);
        ++created_[static_cast<std::size_t>(found->second.kind)];
    }
    std::erase_if(known_, [&](const auto& entry) {
        if (!entry.second.seen) ++removed_[static_cast<std::size_t>(entry.second.kind)];
        return !entry.second.seen;
    });
}

void Census::log_counts(const World& world, const Scene& scene, std::string_view moment) const {
    struct Row {
        std::size_t alive = 0, outside = 0, start = 0, drawn = 0, hidden = 0;
    };
    std::array<Row, kinds> rows;
    std::vector<Entity> untagged;
    const rooms::Wanted wanted = rooms::wanted_rooms(scene);
    for (const auto& [entity, one] : known_) {
        Row& row = rows[static_cast<std::size_t>(one.kind)];
        ++row.alive;
        if (one.at_start) ++row.start;
        if (const auto* in = world.get<rooms::InRoom>(entity); in != nullptr && !wanted.set.has(in->room))
            ++row.outside;
        if (!is_drawn(world, entity)) continue;
        ++row.drawn;
        if (const auto* shown = world.get<scene::Shown>(entity); shown != nullptr && !shown->visible) ++row.hidden;
        if (one.kind == CensusKind::untagged) untagged.push_back(entity);
    }
    log.info("census {}: {} entities = {} counted + {} other; untagged drawn {}", moment, world.size(), known_.size(),
             world.size() - known_.size(), untagged.size());
    log_untagged(world, untagged);
    log.info("  {:13} {:>6} {:>7} {:>7} {:>7} {:>6} {:>6} {:>6}", "kind", "alive", "created", "removed", "outside",
             "start", "drawn", "hidden");
    for (std::size_t kind = 0; kind < kinds; ++kind)
        if (const Row& row = rows[kind]; created_[kind] > 0)
            log.info("  {:13} {:>6} {:>7} {:>7} {:>7} {:>6} {:>6} {:>6}", names[kind], row.alive, created_[kind],
                     removed_[kind], row.outside, row.start, row.drawn, row.hidden);
    if (!untagged.empty()) log.error("census {}: {} drawn entities of no kind", moment, untagged.size());
}

void Census::follow(const engine::ecs::View& view, const Scene& scene) {
    const World& world = view.world();
    count(world);
    if (!started_) {
        started_ = true;
        outside_ = scene.eye.outside >= 1;
        for (auto& [entity, one] : known_) one.at_start = true;
        return log_counts(world, scene, "start");
    }
    if (scene.eye.outside >= 1 && !outside_) log_counts(world, scene, "overview");
    if (scene.eye.outside <= 0 && outside_) log_counts(world, scene, "near again");
    if (scene.eye.outside >= 1) outside_ = true;
    if (scene.eye.outside <= 0) outside_ = false;
    if (scene.sim.results && !over_) log_counts(world, scene, "end");
    over_ = static_cast<bool>(scene.sim.results);
}

}  // namespace qv_show
