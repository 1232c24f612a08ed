#include "qv_game/hud/bots.hpp"

#include <cmath>
#include <fmt/format.h>

#include "qv_game/hud/tags.hpp"
#include "qv_show/biomes.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/game/hiding.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace qv_game {

using namespace qv_sim::sim;
using qv_show::HudView;

namespace {

constexpr float farthest = 45;  // metres
constexpr Vec4 bot_colour{1, 0.3f, 0.95f, 1}, way_colour{0.3f, 0.09f, 0.285f, 1}, aim_colour{1, 0.85f, 0.2f, 1};

// Draws lines in the world onto the screen.
struct Sketch {
    HudView& hud;
    const Eye& eye;
    float aspect;

    void line(Vec3 from, Vec3 to, Vec4 colour) const {
        constexpr float near = -0.1f;
        const engine::Quat back = engine::inverse(eye.place.rotation);
        Vec3 a = engine::rotate(back, from - eye.place.translation),
             b = engine::rotate(back, to - eye.place.translation);
        if (a.z > near && b.z > near) return;
        // Clip what is behind the camera.
        if (a.z > near) a = b + (a - b) * ((near - b.z) / (a.z - b.z));
        if (b.z > near) b = a + (b - a) * ((near - a.z) / (b.z - a.z));
        hud.strokes.push_back({place(a), place(b), colour});
    }
    void circle(Vec3 middle, Vec3 side, Vec3 ahead, float radius, Vec4 colour) const {
        constexpr int corners = 16;
        const auto corner = [&](int i) {
            const float angle = static_cast<float>(i) * 2 * 3.14159265f / corners;
            return middle + (side * std::cos(angle) + ahead * std::sin(angle)) * radius;
        };
        for (int i = 0; i < corners; ++i) line(corner(i), corner(i + 1), colour);
    }

  private:
    Vec2 place(Vec3 seen) const {
        const float half = -seen.z * std::tan(eye.angle / 2);
        return {0.5f + seen.x / (2 * half * aspect), 0.5f - seen.y / (2 * half)};
    }
};

std::string text_of(const qv_ai::bot::Activity& activity, const Sim& sim) {
    std::string text(activity.name);
    if (activity.waiting) text += " · waiting";
    if (activity.room)
        text += fmt::format("\ngoal: {}, room {}", qv_show::look_of(sim.arena->layouts[*activity.room].biome).name,
                            *activity.room);
    return text;
}

}  // namespace

void put_bots(HudView& hud, const Battle& battle, const Scene& scene, float aspect) {
    const auto* host = std::get_if<qv_match::Host>(&battle.match);
    if (host == nullptr) return;
    const Sketch sketch{hud, scene.eye, aspect};
    const auto middle = [&](const qv_show::Body& body) { return body.feet + body.up * 0.9f; };
    for (const Fighter& fighter : scene.sim.fighters) {
        const auto& brain = host->brains[fighter.number];
        const qv_show::Body& body = scene.frame.fighters[fighter.number];
        if (!brain || !fighter.in_play || !body.known) continue;
        const Vec3 away = body.feet - scene.eye.place.translation;
        if (length(away) >= farthest || qv_sim::game::hidden_from(scene.sim, scene.player, fighter.number)) continue;
        const auto activity = brain->activity();
        if (!activity) continue;

        const Vec3 side =
            engine::normalized(cross(body.up, std::abs(body.up.x) > 0.5f ? Vec3{0, 1, 0} : Vec3{1, 0, 0}));
        sketch.circle(over(scene, fighter), side, cross(body.up, side), 0.45f, bot_colour);
        if (activity->aim) {
            const Vec3 aim = in_picture(scene.frame, *activity->aim);
            sketch.line(middle(body), aim, way_colour);
            constexpr Vec3 axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
            for (std::size_t i = 0; i < 3; ++i) sketch.circle(aim, axes[i], axes[(i + 1) % 3], 0.25f, aim_colour);
        }
        if (const auto target = activity->target;
            target && !qv_sim::game::hidden_from(scene.sim, fighter.number, *target))
            sketch.line(middle(body), middle(scene.frame.fighters[*target]), bot_colour);
        if (const auto at = project_to_picture(scene.eye, aspect, over(scene, fighter)))
            hud.tags.push_back({.at = *at, .text = text_of(*activity, scene.sim), .colour = {0.75f, 1, 0.8f, 1}});
    }
}

}  // namespace qv_game
