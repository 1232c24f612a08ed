#include "qv_show/sky_view.hpp"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

#include "engine/asset/library.hpp"
#include "engine/scene/components.hpp"
#include "qv_base/log.hpp"
#include "qv_show/sky/comet.hpp"
#include "qv_show/sky/objects.hpp"
#include "qv_show/sky/sky.hpp"
#include "qv_show/sky/stars.hpp"

namespace qv_show::sky_view {

namespace {

namespace scene = engine::scene;
using engine::Vec3;
using engine::app::Phase;
using engine::ecs::View;
using sky::Galaxy;
using sky::Pattern;

constexpr qv_base::Log log{"qv_show::sky"};

struct Aim {
    Vec3 towards;
    float vertical_angle;
    std::string text;
};

Aim aim_at(const Pattern& pattern, Sight sight) {
    constexpr float margin = 2.3f;  // of the radius, so that there is some sky around
    const auto galaxy = [&](std::size_t number) {
        const Galaxy& one = pattern.galaxies[std::min(number, pattern.galaxies.size() - 1)];
        return Aim{one.towards, one.radius * one.extent() * margin,
                   fmt::format("galaxy {}", &one - pattern.galaxies.data() + 1)};
    };
    switch (sight) {
        case Sight::hole: return {pattern.hole.towards, pattern.hole.radius * margin, "the black hole"};
        case Sight::comet: return {sky::comet_middle(pattern.comet, 0), pattern.comet.radius * margin, "the comet"};
        case Sight::jet: {
            const auto with_jet =
                std::ranges::find_if(pattern.galaxies, [](const Galaxy& one) { return one.jet.has_value(); });
            if (with_jet == pattern.galaxies.end()) log.warning("sky: no galaxy of this sky has a jet");
            return galaxy(
                with_jet == pattern.galaxies.end() ? 0 : static_cast<std::size_t>(with_jet - pattern.galaxies.begin()));
        }
        default: return galaxy(static_cast<std::size_t>(sight) - static_cast<std::size_t>(Sight::galaxy1));
    }
}

Aim aim_of(const Pattern& pattern, const Rules& rules) {
    if (const Sight* sight = std::get_if<Sight>(&rules.look)) return aim_at(pattern, *sight);
    const Vec3 towards = engine::normalized(std::get<Vec3>(rules.look));
    return {towards, engine::radians(90), fmt::format("({:.3g}, {:.3g}, {:.3g})", towards.x, towards.y, towards.z)};
}

void build(const View& view, const Rules& rules) {
    const Pattern pattern = sky::pattern_of(sky::seed_of_match(rules.match_seed));
    log.info("sky: match seed {}: {}", rules.match_seed, sky::text_of(pattern));
    const Aim aim = aim_of(pattern, rules);
    const float angle =
        std::clamp(rules.vertical_angle.value_or(aim.vertical_angle), engine::radians(5), engine::radians(150));
    log.info("sky: looking at {}, {:.0f}° high", aim.text, angle / engine::radians(1));

    scene::Camera camera;
    camera.sky = view.write<engine::asset::Library>()->edit().make<engine::asset::Image>(
        [pattern] { return sky::paint(pattern); });
    camera.lens.vertical_angle = angle;
    camera.lens.sky = engine::render::Sky{.brightness = sky::brightness};
    camera.lens.bloom = bloom_of(view, rules.post);
    const Vec3 up = std::abs(aim.towards.y) > 0.999f ? Vec3{0, 0, 1} : Vec3{0, 1, 0};
    view.spawn(engine::looking_at({}, aim.towards, up), std::move(camera));
    sky::spawn_stars(view, sky::stars_of(pattern));
    sky::spawn_comet(view, pattern.comet, sky::comet_picture());
}

}  // namespace

void add_sky_view(engine::app::App& app, const Rules& rules) {
    app.add(Phase::startup, "build_sky_view", [rules](const View& view) { build(view, rules); });
    if (rules.moves) app.add<sky::move_comets>(Phase::update);
}

}  // namespace qv_show::sky_view
