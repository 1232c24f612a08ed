#pragma once

#include <optional>
#include <string>

#include "engine/ecs/view.hpp"
#include "engine/ui/tree.hpp"
#include "qv_show/scene.hpp"
#include "qv_show/sky/pattern.hpp"
#include "qv_sim/config/kinds.hpp"

// The cover of the game: six fighters of six races on a deck, the title, and behind them the Cube, a layer of it half
// turned, under the sky of a match. Or one fighter alone in front of the black hole.
namespace qv_show::poster {

struct Cover {
    bool title = true;
    std::string slogan;  // below the title
    std::optional<qv_sim::config::Race> hero;
    bool faces_left = false;
};

inline constexpr std::uint64_t cover_seed = 7;  // of the sky and of the Cube

Eye eye_of(const Cover& cover, float aspect, float cube_radius);
// The layer that turns on the cover.
Turning turning_of();
sky::Pattern sky_of(const Cover& cover, float aspect);
void show_cover(const engine::ecs::View& view, const Scene& scene, const Cover& cover, float aspect);
void write_slogan(engine::ui::Tree& tree, const Cover& cover);

}  // namespace qv_show::poster
