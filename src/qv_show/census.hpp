#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string_view>

#include "engine/ecs/view.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/scene.hpp"

// Counts the entities of each kind in the scene, to find leaks. It logs them when the match has loaded, when the whole
// Cube comes into view, when the camera is back at a fighter, and at the end.
namespace qv_show {

class Census {
  public:
    // Call it once a frame, as soon as the scene is complete.
    void follow(const engine::ecs::View& view, const Scene& scene);

  private:
    static constexpr std::size_t kinds = static_cast<std::size_t>(CensusKind::untagged) + 1;
    struct Known {
        CensusKind kind{};
        bool at_start = false, seen = false;
    };
    void count(const engine::ecs::World& world);
    void log_counts(const engine::ecs::World& world, const Scene& scene, std::string_view moment) const;

    std::map<engine::ecs::Entity, Known> known_;  // all that have a scene::Place
    std::array<std::uint64_t, kinds> created_{}, removed_{};
    bool started_ = false, outside_ = false, over_ = false;
};

}  // namespace qv_show
