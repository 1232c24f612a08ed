#pragma once

#include <cstdint>
#include <optional>
#include <variant>

#include "engine/app/app.hpp"
#include "engine/math.hpp"
#include "qv_show/post_level.hpp"

// The sky of a match, seen from the middle of the Cube.
namespace qv_show::sky_view {

enum class Sight : std::uint8_t { hole, galaxy1, galaxy2, galaxy3, jet, comet };

struct Rules {
    std::uint64_t match_seed = 1;
    std::variant<engine::Vec3, Sight> look = engine::Vec3{0, 0, 1};
    std::optional<float> vertical_angle;  // radians; else as much as shows the whole object
    std::optional<PostLevel> post;
    bool moves = false;  // over time, for a window rather than a single picture
};

void add_sky_view(engine::app::App& app, const Rules& rules);

}  // namespace qv_show::sky_view
