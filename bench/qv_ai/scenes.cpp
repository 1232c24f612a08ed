// Shows from above how a bot plays: two pictures a second of the room that it is in, and beside them what it is doing.
//
//   bench_qv_ai_scenes OUT.ppm GAME SIZE SEED FIGHTER [FROM [PICTURES [PILOT]]]
//
//   GAME      br, duo or dm
//   FROM      the second of the match to begin with (20)
//   PICTURES  how many (40)
//   PILOT     easy, normal, hard (the default)
//
// The bot is white, its mate blue, enemies that it sees are red, others grey; lines show where they look, dots where
// they walked. Shots are yellow.

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <fmt/format.h>
#include <string_view>
#include <vector>

#include "../qv_sim/room_picture.hpp"
#include "contest.hpp"
#include "qv_ai/profile/document.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/site.hpp"

namespace {

using namespace qv_sim;
using namespace qv_sim::sim;
using qv_base::Vec2;
using qv_base::Vec3;

constexpr std::size_t pixels = 230, gap = 4, columns = 8;
constexpr Tick period = 30;

// The room of the bot and what lies around it, at one place of the sheet. Beyond an edge of the Cube the picture goes
// on as if the floor were flat, and shows what lies below.
struct View {
    Picture& sheet;
    const Sim& sim;
    Room room;
    std::size_t left, top;

    static constexpr float margin = 7;  // metres
    float scale() const { return pixels / (sim.config->arena.room_flat_size + 2 * margin); }
    Vec2 place(Vec3 point) const {
        const Vec3 at = arena::room_coords(site(sim), room, point);
        return {at.x + margin, at.y + margin};
    }
    void dot(Vec2 at, float radius, Color color) const {
        const int size = static_cast<int>(std::ceil(radius * scale()));
        for (int y = -size; y <= size; ++y)
            for (int x = -size; x <= size; ++x) {
                const int column = static_cast<int>(at.x * scale()) + x, row = static_cast<int>(at.y * scale()) + y;
                const bool outside = column < 0 || row < 0 || column >= int{pixels} || row >= int{pixels};
                if (!outside && x * x + y * y <= size * size)
                    sheet.at(left + static_cast<std::size_t>(column), top + static_cast<std::size_t>(row)) = color;
            }
    }
    void line(Vec2 from, Vec2 to, Color color) const {
        for (int i = 0; i <= 100; ++i) dot(from + (to - from) * (static_cast<float>(i) / 100), 0.01f, color);
    }
};

void draw_floor(const View& view) {
    const auto at_site = site(view.sim);
    const auto& arena = *view.sim.arena;
    const Vec3 corner = arena::floor_point(at_site, view.room, {0, 0});
    const Vec3 across = arena::world_direction(at_site, view.room, {1, 0, 0});
    const Vec3 along = arena::world_direction(at_site, view.room, {0, 1, 0});
    for (std::size_t y = 0; y < pixels; ++y)
        for (std::size_t x = 0; x < pixels; ++x) {
            const Vec3 point = corner + across * ((static_cast<float>(x) + 0.5f) / view.scale() - View::margin) +
                               along * ((static_cast<float>(y) + 0.5f) / view.scale() - View::margin);
            const Room room = arena::room_under(at_site, point);
            const Vec3 at = arena::room_coords(at_site, room, point);
            const bool on_edge = std::max(at.x, at.y) > arena.config.room_flat_size;
            const auto& layout = arena.layouts[room];
            Color color =
                on_edge ? floors[std::size_t(layout.biome)] : color_at(layout, arena.config, Vec2{at.x, at.y});
            for (auto& part : color)
                part = static_cast<unsigned char>(part * (view.sim.lit.has(room) ? room == view.room ? 1 : 0.8 : 0.3));
            view.sheet.at(view.left + x, view.top + y) = color;
        }
}

struct Walked {
    FighterId fighter;
    Vec3 at;
};

void draw_people(const View& view, const Fighter& hero, const Perception& seen, const std::vector<Walked>& walked,
                 const std::vector<Shot>& shots) {
    const auto color_of = [&](FighterId fighter) -> Color {
        if (fighter == hero.number) return {255, 255, 255};
        if (view.sim.fighters[fighter].team == hero.team) return {80, 170, 255};
        const bool sees = std::ranges::find(seen.fighters, fighter, &SeenFighter::number) != seen.fighters.end();
        return sees ? Color{255, 30, 30} : Color{130, 130, 130};
    };
    for (const auto& step : walked)
        if (distance(step.at, hero.motion.position) < 35) view.dot(view.place(step.at), 0.08f, color_of(step.fighter));
    for (const auto& shot : shots) {
        const Vec3 ahead = shot.eye + view.sim.fighters[shot.fighter].motion.facing * 12;
        view.line(view.place(shot.eye), view.place(ahead), {255, 230, 0});
    }
    for (const auto& fighter : view.sim.fighters) {
        if (!fighter.in_play) continue;
        const Vec2 at = view.place(fighter.motion.position);
        if (distance(fighter.motion.position, hero.motion.position) > 35) continue;
        view.line(at, view.place(fighter.motion.position + fighter.motion.facing * 2.5f), color_of(fighter.number));
        view.dot(at, 0.55f, {0, 0, 0});
        view.dot(at, 0.4f, color_of(fighter.number));
    }
    for (const auto& guardian : view.sim.guardians->all)
        if (distance(guardian.motion.position, hero.motion.position) < 35)
            view.dot(view.place(guardian.motion.position), 0.8f, {200, 0, 255});
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 6) return fmt::print("see the top of bench/qv_ai/scenes.cpp\n"), 2;
    const auto number = [&](int i, unsigned long otherwise) {
        return argc > i ? std::strtoul(argv[i], nullptr, 10) : otherwise;
    };
    const std::string_view game = argv[2], pilot = argc > 8 ? argv[8] : "hard";
    const auto size = static_cast<std::uint8_t>(number(3, 2));
    const auto seed = number(4, 0);
    const auto hero = static_cast<FighterId>(number(5, 0));
    const Tick from = static_cast<Tick>(number(6, 20) * 60);
    const std::size_t pictures = number(7, 40);
    const auto mode = game == "dm" ? config::GameMode::Deathmatch : config::GameMode::BattleRoyale;
    const auto config = config::shared();
    const auto& levels = qv_ai::profile::embedded().levels_for(config->modes.bots_key(mode), size);
    const auto level = qv_base::type_of<qv_ai::bot::Pilot>.enumeration->number_of(pilot);
    if (!level) return fmt::print("no such pilot\n"), 2;
    Contest contest({mode, size, static_cast<std::uint8_t>(game == "duo" ? 2 : 1)}, seed, [&](const Fighter& fighter) {
        return qv_ai::bot::brain_for(static_cast<qv_ai::bot::Pilot>(*level), config, levels, seed, fighter.number);
    });

    Picture sheet(columns * (pixels + gap), (pictures + columns - 1) / columns * (pixels + gap));
    std::vector<Walked> walked;
    std::vector<Shot> shots;
    for (std::size_t picture = 0; picture < pictures && !contest.is_over();) {
        contest.think();
        contest.step();
        const Sim& sim = contest.sim;
        if (sim.tick < from) continue;
        for (const auto& event : sim.events)
            if (const auto* shot = std::get_if<Shot>(&event)) shots.push_back(*shot);
        if (sim.tick % 3 == 0)
            for (const auto& fighter : sim.fighters)
                if (fighter.in_play) walked.push_back({fighter.number, fighter.motion.position});
        if ((sim.tick - from) % period != 0) continue;
        const Fighter& followed = sim.fighters[hero];
        const View view{sheet, sim, followed.room, picture % columns * (pixels + gap),
                        picture / columns * (pixels + gap)};
        draw_floor(view);
        draw_people(view, followed, contest.perceptions[hero], walked, shots);
        const auto activity = contest.brains[hero]->activity().value_or(qv_ai::bot::Activity{});
        const Vec2 where = view.place(followed.motion.position);
        fmt::print("{:>2},{} {:6.1f} s: room {} at {:.0f} {:.0f}, {} HP, {} {}{}, {}\n", picture / columns + 1,
                   picture % columns + 1, sim.tick / 60.0, followed.room, where.x - View::margin,
                   where.y - View::margin, followed.health / 100, activity.name, activity.detail,
                   activity.waiting ? ", waits" : "", qv_base::name_of(followed.in_hand));
        walked.clear();
        shots.clear();
        ++picture;
    }
    sheet.save(argv[1]);
}
