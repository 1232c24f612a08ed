#pragma once

#include <optional>

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::fighters {

// A fighter next to a page, as the player has dressed it.
struct Hero {
    qv_sim::config::Race race{};
    qv_match::Look look;
    qv_sim::config::Weapon weapon{};
    engine::Transform stage;  // the hero stands at its centre and looks along +z

    friend bool operator==(const Hero& a, const Hero& b) { return a.race == b.race && a.look == b.look; }
};
void show_hero(const engine::ecs::View& view, const Scene& scene, const std::optional<Hero>& hero);

}  // namespace qv_show::fighters
