#include "qv_game/battle/match_sky.hpp"

#include <algorithm>
#include <span>
#include <utility>

#include "engine/render/sky_light.hpp"
#include "engine/scene/components.hpp"
#include "qv_base/log.hpp"
#include "qv_game/camera/grading.hpp"
#include "qv_game/camera/match_camera.hpp"
#include "qv_game/client_state.hpp"
#include "qv_show/poster/cover.hpp"
#include "qv_show/sky/comet.hpp"
#include "qv_show/sky/objects.hpp"
#include "qv_show/sky/sky.hpp"
#include "qv_sim/geom/shape.hpp"

namespace qv_game {

namespace {

using engine::Transform;
using engine::Vec3;
using engine::ecs::View;
using engine::ecs::Write;

constexpr qv_base::Log log{"qv_game::battle"};
constexpr float constant_harmonic = 0.282095f;
constexpr std::size_t few_stars = 2500;

float luminance(Vec3 colour) { return dot(colour, {0.2126f, 0.7152f, 0.0722f}); }

// Half of the sky's hue, half white.
Vec3 tint_of(Vec3 average) {
    for (std::size_t i = 0; i < 3; ++i) average[i] = std::max(average[i], 0.000001f);
    const Vec3 mixed = average * (0.5f / luminance(average)) + Vec3{0.5f, 0.5f, 0.5f};
    return mixed * (1 / luminance(mixed));
}

// More from one side, and as much less from the other.
void add_light_gradient(engine::render::Ambient& light, Vec3 towards, Vec3 more) {
    constexpr float linear_harmonic = 0.488603f;
    for (std::size_t i = 0; i < 3; ++i) light.harmonics[1 + i] += more * (towards[(i + 1) % 3] / linear_harmonic);
}

PaintedSky painted(const qv_show::sky::Pattern& pattern, std::uint32_t side) {
    PaintedSky sky{.faces = qv_show::sky::paint(pattern, side),
                   .comet = qv_show::sky::comet_picture(),
                   .stars = qv_show::sky::stars_of(pattern)};
    sky.average = engine::render::light_of(sky.faces, 1).harmonics[0] * constant_harmonic;
    return sky;
}

void compute_sky_light(MatchSky& sky, bool lamps) {
    sky.lamps = lamps;
    const Vec3 colour = lamps ? tint_of(*sky.average) : Vec3{1, 1, 1};
    sky.light = colour * (lamps ? lamplit_sky : even_sky);
    if (lamps)
        log.info("lighting: light of the sky of seed {}: colour {:.2f} {:.2f} {:.2f} at {} cd/m2", *sky.painted,
                 colour.x, colour.y, colour.z, lamplit_sky);
}

void paint_sky(ClientState& state) {
    MatchSky& sky = state.sky;
    if (!sky.seed || std::exchange(sky.painted, sky.seed) == sky.seed) return;
    sky.pattern = qv_show::sky::pattern_of(qv_show::sky::seed_of_match(*sky.seed));
    std::uint32_t side = 1024;
    if (const auto& cover = state.launch.play()->cover) {
        const cli::Size size = state.launch.args.size;
        sky.pattern = qv_show::poster::sky_of(*cover, static_cast<float>(size.width) / static_cast<float>(size.height));
        side = 2048;
    }
    log.info("sky: match seed {}: {}", *sky.seed, qv_show::sky::text_of(sky.pattern));
    sky.coming = state.machine().make([pattern = sky.pattern, side] { return painted(pattern, side); });
}

}  // namespace

void show_sky(ClientState& state, const View& view) {
    MatchSky& sky = state.sky;
    paint_sky(state);
    if (state.is_finished(sky.coming)) {
        PaintedSky painted = sky.coming.get();
        sky.average = painted.average;
        log.info("fx: the light of the sky is filtered; the filter is switched off");
        sky.lamps.reset();
        if (state.quality.sky) {
            set_sky_image(view, std::move(painted.faces));
            // Without a graphics card, all vertices pass through a single core.
            const std::span<const qv_show::sky::Star> stars = painted.stars;
            qv_show::sky::spawn_stars(view, state.quality.detailed_floors ? stars : stars.first(few_stars));
            qv_show::sky::clear_comets(view);
            qv_show::sky::spawn_comet(view, sky.pattern.comet, std::move(painted.comet));
        }
    }
    if (sky.average && sky.lamps != state.quality.lamps) compute_sky_light(sky, state.quality.lamps);
    if (!state.battle) return;
    const qv_show::TapeFrame& frame = state.battle->shown;
    const float seconds = std::max(frame.seconds(), 0.0f);
    qv_show::sky::place_comets(view, seconds);
    constexpr float pace = engine::radians(0.005f);  // a second: a few degrees in a match
    turn_sky(view, state.battle->eye.place.translation, engine::about_axis(sky.pattern.pole, pace * seconds));
}

void light_surroundings(ClientState& state, const View& view) {
    constexpr float from_above = 0.6f, from_aside = 0.3f;
    constexpr Vec3 far_star{0.53f, 0.31f, 0.79f};
    if (!state.battle || state.battle->sim() == nullptr || state.launch.play()->cover) return;  // it has its own
    // Under lamps, floors and walls reflect as much light as the stars seem to give in the dark.
    const Vec3 light = state.sky.light * (state.quality.lamps ? only_stars : state.sky.apparent_brightness);
    const Vec3 up = qv_sim::geom::up_at(state.battle->shown.shape, state.battle->eye.place.translation);
    auto ambient = engine::render::Ambient::even(light, 1);
    add_light_gradient(ambient, up, light * from_above);
    add_light_gradient(ambient, far_star - up * dot(far_star, up), light * from_aside);
    view.insert(engine::scene::Surroundings{ambient});

    // No floor of the Cube hides the sun, so it never shines from below the one that the viewer stands on.
    constexpr float lowest = 0.4f;
    const Vec3 sun = engine::normalized(Vec3{9, 30, 16}), risen = sun + up * std::max(lowest - dot(sun, up), 0.0f);
    view.each<engine::scene::Sun, Write<Transform>>(
        [&](const engine::scene::Sun&, Write<Transform> place) { place.set(engine::looking_at(risen, {})); });
}

}  // namespace qv_game
