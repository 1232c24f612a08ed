#include "qv_game/hud/marks.hpp"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <numbers>

#include "qv_game/hud/tags.hpp"
#include "qv_game/words.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/mode/lessons.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/grenades.hpp"

namespace qv_game {

using namespace qv_sim::sim;
using qv_show::MateView;
using qv_show::TagView;
using qv_show::Vec4;

namespace {

constexpr Vec4 danger{1, 0.16f, 0.1f, 1}, urgent{1, 0.22f, 0.16f, 1}, fallen{0.85f, 0.22f, 0.32f, 1};
constexpr float margin = 48;  // nearer to an edge a mark gives only the direction

Tick left_until(const Sim& sim, Tick end) { return end > sim.tick ? end - sim.tick : 0; }
Tick seconds_of(Tick ticks) { return (ticks + 59) / 60; }

// A warning is shown on its point or, if that is out of sight, on a ring around the middle, on the side to turn to.
TagView warning(const Scene& scene, Vec2 picture, Vec3 point, std::string_view text, Vec4 colour) {
    TagView tag{.colour = colour, .size = 18, .edge = colour};
    const auto at = project_to_picture(scene.eye, picture.x / picture.y, point);
    const Vec2 edge{margin / picture.x, margin / picture.y};
    if (at && at->x >= edge.x && at->x <= 1 - edge.x && at->y >= edge.y && at->y <= 1 - edge.y) {
        tag.at = *at;
        tag.text = fmt::format("{} ↓", text);
        return tag;
    }
    const qv_show::Body& own = scene.frame.fighters[scene.viewed];
    const Vec3 ahead = engine::rotate(scene.eye.place.rotation, {0, 0, -1}), way = point - own.feet;
    const Vec3 level = ahead - own.up * dot(ahead, own.up);
    const float bearing = std::atan2(dot(way, cross(level, own.up)), dot(way, level));
    const float ring = std::clamp(0.24f * std::min(picture.x, picture.y), 140.0f, 250.0f);
    constexpr std::string_view arrows[] = {"↑", "↗", "→", "↘", "↓", "↙", "←", "↖"};
    const auto eighth = static_cast<std::size_t>(std::lround(bearing / (std::numbers::pi_v<float> / 4)) + 8) % 8;
    tag.at = {0.5f + ring * std::sin(bearing) / picture.x, 0.5f - ring * std::cos(bearing) / picture.y};
    tag.text = fmt::format("{} {}", text, arrows[eighth]);
    return tag;
}

// Over the hand that holds a grenade.
Vec3 over_hand(const Scene& scene) {
    const engine::Transform& eye = scene.eye.place;
    if (scene.eye.near > 0.6f) return eye.translation + engine::rotate(eye.rotation, {0.28f, -0.095f, -0.6f});
    const qv_show::Body& own = scene.frame.fighters[scene.viewed];
    return own.feet + own.up * 1.35f + cross(own.facing, own.up) * 0.35f + own.facing * 0.12f;
}

template <class Do>
void each_mate(const Scene& scene, Do&& act) {
    const Sim& sim = scene.sim;
    if (sim.team_size < 2) return;
    for (const Fighter& fighter : sim.fighters)
        if (fighter.number != scene.viewed && fighter.team == sim.fighters[scene.viewed].team) act(fighter);
}

// On the point or, if that is out of sight, on the ring.
qv_show::MateMark mark_of(const Scene& scene, Vec2 picture, Vec2 ring, Vec3 point, Vec4 colour) {
    const float far = length(point - over(scene, scene.sim.fighters[scene.viewed]));
    qv_show::MateMark mark{.colour = colour, .text = say("unit.m", std::lround(far))};
    if (const auto at = project_to_picture(scene.eye, picture.x / picture.y, point)) {
        mark.at = *at;
        return mark;
    }
    const Vec3 seen = engine::rotate(engine::inverse(scene.eye.place.rotation), point - scene.eye.place.translation);
    const float angle = std::atan2(seen.x, seen.y);
    mark.at = {0.5f + ring.x * std::sin(angle), 0.5f - ring.y * std::cos(angle)};
    mark.turn = angle + std::numbers::pi_v<float>;
    return mark;
}

}  // namespace

Fuse fuse_of(Tick left) {
    if (left > 120) return {fmt::to_string(seconds_of(left)), {1, 0.97f, 0.92f, 1}};
    const Tick period = left <= 60 ? 15 : 30, phase = (period - left % period) % period;
    Vec4 colour = urgent;
    if (phase >= period / 2) colour.w = 0.3f;
    if (left >= 60) return {fmt::to_string(seconds_of(left)), colour};
    return {fmt::format("0.{}", std::clamp<Tick>((left + 5) / 6, 1, 9)), colour};
}

std::vector<TagView> grenade_marks(const Scene& scene, Vec2 picture) {
    const Sim& sim = scene.sim;
    const Fighter& viewer = sim.fighters[scene.viewed];
    const bool plays = scene.viewed == scene.player;
    std::vector<TagView> marks;
    if (!viewer.in_play || scene.eye.outside >= 0.5f) return marks;
    if (plays && viewer.hand.is_live() && viewer.hand.blast_at) {
        const Tick left = left_until(sim, *viewer.hand.blast_at);
        Fuse fuse = fuse_of(left);
        if (const auto at = project_to_picture(scene.eye, picture.x / picture.y, over_hand(scene)))
            marks.push_back({.at = *at, .text = fmt::to_string(seconds_of(left)), .colour = fuse.colour, .size = 18});
        marks.push_back({.at = {0.5f, 0.62f}, .text = std::move(fuse.text), .colour = fuse.colour, .size = 30});
    }
    const Vec3 middle = qv_sim::game::middle(sim, viewer);
    const float near = sim.config->weapons.grenade.warn_radius;
    for (const auto* grenades : {&sim.flying, &sim.lying})
        for (const Grenade& grenade : *grenades) {
            const Vec3 place = in_picture(scene.frame, grenade.position - grenade.velocity * (scene.frame.gap / 60));
            const Vec3 point = place + scene.frame.fighters[scene.viewed].up * 0.3f;
            if (grenade.owner != scene.viewed) {
                if (length(grenade.position - middle) < near)
                    marks.push_back(warning(scene, picture, point, words("hud.grenade_word"), danger));
            } else if (const auto at = project_to_picture(scene.eye, picture.x / picture.y, point); at && plays) {
                const Tick left = left_until(sim, grenade.blast_at);
                marks.push_back({.at = *at,
                                 .text = fmt::to_string(seconds_of(left)),
                                 .colour = left > 120 ? Vec4{1, 0.86f, 0.9f, 1} : urgent,
                                 .size = 18});
            }
        }
    return marks;
}

std::vector<MateView> mates_of(const Scene& scene, const Names& names) {
    std::vector<MateView> mates;
    each_mate(scene, [&](const Fighter& mate) {
        MateView row{
            .name = names(mate.number), .label = say("duo.partner"), .colour = qv_show::race_colour(mate.race)};
        const int points = (std::max(mate.health, 0) + 99) / 100;
        const float full = mate.fall ? static_cast<float>(scene.sim.config->modes.battle_royale.fallen.reserve) * 100
                                     : static_cast<float>(mate.full_health);
        row.bar = mate.in_play ? std::clamp(static_cast<float>(mate.health) / std::max(full, 1.0f), 0.0f, 1.0f) : 0;
        row.bar_colour = mate.fall ? fallen : qv_show::parts::health_colour(row.bar);
        row.state = !mate.in_play ? say("duo.dead")
                    : mate.fall   ? fmt::format("{} · {}", points, words("duo.down"))
                                  : fmt::to_string(points);
        mates.push_back(std::move(row));
    });
    return mates;
}

std::vector<qv_show::MateMark> mate_marks(const Scene& scene, Vec2 picture, Vec2 ring) {
    std::vector<qv_show::MateMark> marks;
    each_mate(scene, [&](const Fighter& mate) {
        if (!mate.is_standing() || !scene.frame.fighters[mate.number].known) return;
        marks.push_back(mark_of(scene, picture, ring, over(scene, mate), {0.35f, 1, 0.8f, 1}));
    });
    return marks;
}

std::optional<qv_show::MateMark> goal_mark(const Scene& scene, Vec2 picture, Vec2 ring) {
    const auto& lessons = scene.sim.mode->lessons;
    if (!lessons || !lessons->goal) return {};
    const qv_sim::arena::Site site{*scene.sim.arena, scene.frame.cube};
    const Vec3 goal = in_picture(scene.frame, floor_point(site, lessons->goal->room, lessons->goal->at));
    if (project_to_picture(scene.eye, picture.x / picture.y, goal)) return {};
    return mark_of(scene, picture, ring, goal, {1, 0.8f, 0.25f, 1});
}

void move_off_panels(std::span<const engine::ui::Rect> panels, Vec2 picture, std::vector<qv_show::MateMark>& marks) {
    constexpr float aside = 30, above = 38, below = 30;  // of a mark with its words
    for (qv_show::MateMark& mark : marks)
        for (const engine::ui::Rect& panel : panels) {
            const Vec2 at{mark.at.x * picture.x, mark.at.y * picture.y}, way = picture * 0.5f - at;
            const float left = panel.left - aside, right = panel.right() + aside;
            const float top = panel.top - below, bottom = panel.bottom() + above;
            if (at.x <= left || at.x >= right || at.y <= top || at.y >= bottom) continue;
            const float across = ((way.x >= 0 ? right : left) - at.x) / way.x;
            const float down = ((way.y >= 0 ? bottom : top) - at.y) / way.y;
            const float out = std::min({across, down, 1.0f});
            mark.at = mark.at + (Vec2{0.5f, 0.5f} - mark.at) * out;
        }
}

std::vector<TagView> help_marks(const Scene& scene, Vec2 picture) {
    std::vector<TagView> marks;
    each_mate(scene, [&](const Fighter& mate) {
        if (!mate.in_play || !mate.fall || !scene.frame.fighters[mate.number].known) return;
        const std::string text = fmt::format("{} {}", words("duo.help"),
                                             clock_text(seconds_of(left_until(scene.sim, mate.fall->term_end)) * 60));
        marks.push_back(warning(scene, picture, over(scene, mate), text, {1, 0.45f, 0.3f, 1}));
    });
    return marks;
}

std::optional<qv_show::DownView> down_of(const Scene& scene) {
    const auto& fall = scene.sim.fighters[scene.player].fall;
    if (!fall || scene.viewed != scene.player) return {};
    const bool crawls = scene.sim.config->modes.battle_royale.fallen.crawl > 0;
    return qv_show::DownView{say("duo.title"), clock_text(seconds_of(left_until(scene.sim, fall->term_end)) * 60),
                             say(fall->raised_for > 0 ? "duo.raised"
                                 : crawls             ? "duo.crawl"
                                                      : "duo.wait")};
}

std::optional<float> raised_share(const Scene& scene) {
    const Sim& sim = scene.sim;
    const Fighter& viewer = sim.fighters[scene.viewed];
    Tick raised = viewer.fall ? viewer.fall->raised_for : 0;
    for (const Fighter& fallen_one : sim.fighters)
        if (!viewer.fall && fallen_one.fall && fallen_one.fall->raiser == viewer.number && raised == 0)
            raised = fallen_one.fall->raised_for;
    if (raised == 0) return {};
    const Tick whole = std::max<Tick>(sim.config->modes.battle_royale.fallen.raise_time, 1);
    return std::min(static_cast<float>(raised) / static_cast<float>(whole), 1.0f);
}

}  // namespace qv_game
