// How steady the third-person camera is, for all fighters of matches of bots:
//
//     bench_qv_game_camera [MATCHES [TICKS]]
//
// Prints for a minute of one fighter's view how often the camera came a metre nearer or went a metre away within
// 0.15 s, how often it jumped a fifth nearer within one frame, how often it went to a side or back and forth, how often
// and how long the fighter's head and chest were out of the picture, how long a wall hid the crosshair or the fighter,
// how long they were seen through things that gave way, how long the camera was inside one, and what it costs.
#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <deque>
#include <fmt/core.h>
#include <utility>

#include "qv_game/battle/battle.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace {

using namespace qv_game;

constexpr std::size_t window = 9;  // frames
constexpr float steady = 0.94f;    // cosine: in faster turns, nobody notices how the camera moves

// Where the camera stands, as the fighter's eyes see it, and where it looks.
struct Place {
    Vec3 at, view;
};

// Counts a move once, however long it goes on.
struct Moves {
    std::deque<Place> last;
    int quiet = 0;

    template <class Far>
    bool begins(const Place& now, Far far) {
        last.push_back(now);
        if (last.size() > window + 1) last.pop_front();
        const bool moves = std::ranges::any_of(
            last, [&](const Place& then) { return dot(now.view, then.view) > steady && far(now.at, then.at); });
        const bool begins = moves && quiet == 0;
        quiet = moves ? static_cast<int>(window) : std::max(quiet - 1, 0);
        return begins;
    }
};

// Counts how often it comes and goes by more than a metre within two seconds.
struct Swells {
    float extreme = 0;  // in the current direction
    bool out = true;
    int since = 0;  // frames since it last turned back

    bool turns(float away) {
        ++since;
        if (out ? away > extreme : away < extreme) extreme = away;
        if (std::abs(away - extreme) < 1) return false;
        extreme = away;
        out = !out;
        return std::exchange(since, 0) < 120;
    }
};

struct Watched {
    FollowCamera camera;
    Moves nearer, aside;
    Swells swells;
    bool headless = false;
    float away = 0;
};

struct Counts {
    int frames = 0, nearer = 0, leaps = 0, aside = 0, swells = 0, head_goes = 0, no_head = 0, no_chest = 0, covers = 0;
    int no_crosshair = 0, no_fighter = 0, behind_wall = 0, open = 0, inside = 0;
    double distance = 0;
    std::chrono::duration<double, std::micro> work{};
};

void look(const Battle& battle, FighterId fighter, Watched& watched, Counts& counts) {
    const Sim& sim = *battle.sim();
    const Body& body = battle.shown.fighters[fighter];
    if (!sim.fighters[fighter].is_alive() || body.teleported) {
        watched = {};
        return;
    }
    const FollowWish wish{.viewed = fighter,
                          .view = body.facing,
                          .watched = true,
                          .angle = engine::radians(60),
                          .aspect = 16 / 9.0f,
                          .seconds = 1 / 60.0f};
    const auto start = std::chrono::steady_clock::now();
    const Eye eye = follow(watched.camera, sim, battle.shown, wish);
    const auto work = std::chrono::steady_clock::now() - start;
    const float last_away = std::exchange(watched.away, 0.0f);
    if (eye.outside > 0 || battle.shown.turning) return;
    const Vec3 at = eye.place.translation, eyes = body.feet + body.up * watched.camera.height;
    const Vec3 seen = engine::rotate(engine::inverse(eye.place.rotation), at - eyes);
    const Vec3 ahead = engine::rotate(eye.place.rotation, Vec3{0, 0, -1});
    const auto far = [](Vec3 a, Vec3 b) { return std::abs(length(a) - length(b)) > 1; };
    const auto to_side = [](Vec3 a, Vec3 b) { return length(Vec2{a.x - b.x, a.y - b.y}) > 0.7f; };
    ++counts.frames;
    counts.work += work;
    counts.distance += static_cast<double>(length(seen));
    counts.nearer += watched.nearer.begins({seen, ahead}, far);
    watched.away = length(seen);
    counts.leaps += watched.away < 0.8f * last_away;
    counts.aside += watched.aside.begins({seen, ahead}, to_side);
    counts.swells += watched.swells.turns(length(seen));
    const auto in_picture = [&](Vec3 point) {
        const Vec3 seen_at = engine::rotate(engine::inverse(eye.place.rotation), point - at);
        const float tall = std::tan(eye.angle / 2) * -seen_at.z;
        return std::abs(seen_at.y) < tall && std::abs(seen_at.x) < tall * wish.aspect;
    };
    const bool headless = !in_picture(eyes);
    counts.head_goes += headless && !watched.headless;
    watched.headless = headless;
    counts.no_head += headless;
    counts.covers += std::hypot(seen.x, seen.y - 0.1f) < 0.3f;
    counts.no_chest += !in_picture(eyes - body.up * 0.35f);
    const qv_sim::arena::Site site{*sim.arena, battle.shown.cube};
    const auto hides = [&](Vec3 point) { return sweep_sphere(site, point, at, 0.02f, false).has_value(); };
    const auto between = [&](Vec3 point) { return sweep_sphere(site, point, at, 0.02f).has_value(); };
    const Vec3 aimed = at + ahead * std::max(seen.z, 0.1f);
    counts.no_crosshair += hides(aimed);
    counts.no_fighter += hides(body.feet + body.up * 1.2f) && hides(body.feet + body.up * 1.65f);
    counts.open += between(aimed) || between(body.feet + body.up * 1.2f);
    counts.inside += sweep_sphere(site, at, at, 0.05f).has_value();
    const auto hit = sweep_sphere(site, eyes, at, 0.02f);
    counts.behind_wall += hit && hit->obstacle != qv_sim::arena::Obstacle::Prop;
}

}  // namespace

int main(int count, char** arguments) {
    const int matches = count > 1 ? std::atoi(arguments[1]) : 4, ticks = count > 2 ? std::atoi(arguments[2]) : 3600;
    Counts counts;
    for (int match = 0; match < matches; ++match) {
        qv_film::Scenario scenario;
        scenario.seed = static_cast<std::uint64_t>(match) + 1;
        scenario.mode = qv_film::GameMode::Deathmatch;
        scenario.autopilot = qv_film::Pilot::Normal;
        scenario.play_to = 360;
        auto battle = begin_battle(scenario, qv_match::RuleSet::shared()).value();
        std::vector<Watched> watched(battle->shown.fighters.size());
        for (int i = 0; i < ticks; ++i) {
            tick(*battle);
            show(*battle, 1);
            for (FighterId fighter = 0; fighter < watched.size(); ++fighter)
                look(*battle, fighter, watched[fighter], counts);
        }
    }
    const double minutes = counts.frames / 3600.0, percent = 100.0 / counts.frames;
    fmt::print(
        "{:.0f} minutes; each: a metre nearer or away {:.2f} times, leaps {:.2f}, aside {:.2f}, to and fro {:.2f}\n",
        minutes, counts.nearer / minutes, counts.leaps / minutes, counts.aside / minutes, counts.swells / minutes);
    fmt::print(
        "his head leaves the picture {:.2f} times and is out of it {:.2f} %, his chest {:.2f} %, covers the crosshair {:.2f} %\n",
        counts.head_goes / minutes, counts.no_head * percent, counts.no_chest * percent, counts.covers * percent);
    fmt::print("a wall hides the crosshair {:.2f} %, the fighter {:.2f} %; seen through things {:.1f} %\n",
               counts.no_crosshair * percent, counts.no_fighter * percent, counts.open * percent);
    fmt::print("the camera is {:.2f} m away, behind a wall {:.2f} %, in a thing {:.3f} %; its work takes {:.1f} us\n",
               counts.distance / counts.frames, counts.behind_wall * percent, counts.inside * percent,
               counts.work.count() / counts.frames);
}
