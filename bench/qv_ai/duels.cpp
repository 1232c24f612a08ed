// Shows where bots fight in each room layout. In every room four simple minds hunt each other between its gates and its
// things; one that has lost half of its health falls and starts again.
//
//   bench_qv_ai_duels [SEEDS [SHEET.ppm [FOLDER]]]
//
// The sheet shows where they walk (light), fall (red) and shoot from (yellow). FOLDER replaces the built-in
// configuration.

#include <algorithm>
#include <array>
#include <cstdlib>
#include <fmt/format.h>
#include <numeric>
#include <span>
#include <vector>

#include "../qv_sim/room_picture.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/scenario.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/nav/path.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/setup.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/worldgen/rooms.hpp"

namespace {

using namespace qv_sim;
using qv_base::Vec2;
using qv_base::Vec3;

constexpr std::size_t rooms = 24, squad = 4, variants = 4, layouts = config::biome_count * variants;
constexpr sim::Tick round_length = 60 * config::ticks_per_second;

// On the Cube 2×2×2 no room is turned against its template, so the same square means the same place in every match.
constexpr std::size_t side = 20;
struct Heat {
    std::array<int, side * side> walked{}, fallen{}, shot_from{};
    std::array<int, arena::marker_count> visits{};
    float distance = 0;  // from the shooters to the fallen
};

std::size_t square(Vec2 at) {
    const auto index = [](float x) { return static_cast<std::size_t>(std::clamp(x, 0.0f, side - 1.0f)); };
    return index(at.y) * side + index(at.x);
}

struct Mind {
    qv_cube::Room room = 0;
    std::size_t layout = 0;
    nav::Search way;
    std::size_t next = 0;  // of the points on its way
    sim::Tick until = 0;   // then it thinks again
    float strafe = 1;
};

struct Match {
    sim::Sim sim;
    rng::Stream stream;
    std::vector<Mind> minds;
    std::vector<sim::Command> commands;

    Vec2 place(const sim::Fighter& fighter) const {
        const Vec3 at = arena::room_coords(site(sim), minds[fighter.number].room, fighter.motion.position);
        return {at.x, at.y};
    }

    std::span<const sim::Fighter> squad_of(const sim::Fighter& fighter) const {
        return std::span(sim.fighters).subspan(fighter.number / squad * squad, squad);
    }

    const sim::Fighter* nearest_seen(const sim::Fighter& fighter) const {
        const sim::Fighter* nearest = nullptr;
        const auto distance = [&](const sim::Fighter& f) {
            return length(f.motion.position - fighter.motion.position);
        };
        for (const sim::Fighter& other : squad_of(fighter))
            if (&other != &fighter && (!nearest || distance(other) < distance(*nearest)) &&
                arena::line_clear(site(sim), arena::For::Sight, game::eyes(sim, fighter), game::eyes(sim, other)))
                nearest = &other;
        return nearest;
    }

    // Starts in the gate that is furthest from the others, with a full rifle.
    void start(const sim::Fighter& fighter) {
        constexpr auto rifle = config::Weapon::AutoRifle;
        const std::uint32_t magazine = sim.config->weapons.firearms.at(rifle).magazine;
        game::Loadout loadout{.in_hand = rifle};
        loadout.guns[std::size_t(rifle) - 1] = sim::Rounds{magazine, magazine};
        game::set_weapons(sim, fighter.number, loadout);
        constexpr std::array<Vec2, 4> gates = {{{2, 10}, {10, 2}, {18, 10}, {10, 18}}};
        const auto here = site(sim);
        const qv_cube::Room room = minds[fighter.number].room;
        const auto nearest_other = [&](Vec2 gate) {
            float nearest = side;
            for (const sim::Fighter& other : squad_of(fighter))
                if (&other != &fighter) nearest = std::min(nearest, length(place(other) - gate));
            return nearest;
        };
        const Vec3 from = arena::floor_point(here, room, *std::ranges::max_element(gates, {}, nearest_other));
        game::put_fighter(sim, fighter.number, from, arena::floor_point(here, room, {10, 10}) - from);
        game::set_health(sim, fighter.number, fighter.full_health);
        minds[fighter.number].until = 0;
    }

    // Leads to one of the others, to a thing, or to any place.
    void choose_way(const sim::Fighter& fighter, Mind& mind) {
        const auto& markers = sim.arena->layouts[mind.room].markers;
        const std::array goals = {place(stream.pick(squad_of(fighter))), stream.pick(markers),
                                  Vec2{stream.range(1, 19), stream.range(1, 19)}};
        constexpr nav::Weights weights{.lava = std::numeric_limits<float>::infinity()};
        const nav::Grid& grid = *sim.arena->grids[mind.room];
        const Vec2 goal = nav::nearest_free_point(grid, stream.pick(goals));
        nav::find_path(grid, weights, true, mind.way, place(fighter), goal);
        mind.next = 0;
        mind.until = sim.tick + 5 * config::ticks_per_second;
        mind.strafe = -mind.strafe;
    }

    sim::Command think(const sim::Fighter& fighter, const sim::Fighter* enemy) {
        Mind& mind = minds[fighter.number];
        const auto towards = [&](Vec3 to) { return geom::normalised(to - game::eyes(sim, fighter)).value_or(Vec3{}); };
        if (sim.tick >= mind.until || (!enemy && mind.next >= mind.way.points.size())) choose_way(fighter, mind);
        if (enemy) {
            mind.next = mind.way.points.size();
            return {.wish = {mind.strafe * 0.8f, 0}, .look = towards(game::middle(sim, *enemy)), .fire = true};
        }
        while (mind.next < mind.way.points.size() && length(mind.way.points[mind.next] - place(fighter)) < 0.4f)
            ++mind.next;
        if (mind.next >= mind.way.points.size()) return {};
        const Vec3 floor = arena::floor_point(site(sim), mind.room, mind.way.points[mind.next]);
        return {.wish = {0, 1}, .look = towards(floor + fighter.motion.up * game::eye_height(sim, false))};
    }

    void tick(std::vector<Heat>& heats) {
        for (const sim::Fighter& fighter : sim.fighters) {
            Heat& heat = heats[minds[fighter.number].layout];
            const sim::Fighter* enemy = nearest_seen(fighter);
            const Vec2 at = place(fighter);
            if (!fighter.in_play) continue;
            const bool falls = fighter.health < fighter.full_health / 2;
            if (falls && enemy) {
                ++heat.fallen[square(at)];
                ++heat.shot_from[square(place(*enemy))];
                heat.distance += length(place(*enemy) - at);
            }
            if (falls || fighter.room != minds[fighter.number].room) {
                start(fighter);
                continue;
            }
            ++heat.walked[square(at)];
            for (std::size_t i = 0; i < arena::marker_count; ++i)
                heat.visits[i] += length(sim.arena->layouts[fighter.room].markers[i] - at) < 1;
            commands[fighter.number] = think(fighter, enemy);
        }
        sim.step(commands);
        sim.events.clear();
    }
};

// A Cube whose rooms are the layouts from `first` on.
Match make_match(std::shared_ptr<const config::Config> config, std::size_t first, std::uint64_t seed) {
    std::vector<worldgen::Room> built;
    std::vector<std::optional<config::Biome>> biomes;
    for (std::size_t room = 0; room < rooms; ++room) {
        const std::size_t layout = first + room;
        biomes.push_back(static_cast<config::Biome>(layout / variants));
        built.push_back(worldgen::generate_room(2, *config, qv_cube::Room(room), *biomes.back(),
                                                static_cast<std::uint8_t>(layout % variants), seed));
    }
    auto arena = worldgen::make_arena(2, *config, std::move(built));
    Match match{.sim = *sim::Sim::with_teams({.config = config,
                                              .seed = seed,
                                              .mode = config::GameMode::Deathmatch,
                                              .rooms = biomes,
                                              .arena = std::move(arena)}),
                .stream = rng::Stream::from_seed(seed, 1)};
    match.minds.resize(match.sim.fighters.size());
    match.commands.resize(match.sim.fighters.size());
    return match;
}

void play(Match& match, std::size_t first, std::vector<Heat>& heats) {
    for (std::size_t room = 0; room < rooms; room += match.minds.size() / squad) {
        for (std::size_t i = 0; i < match.minds.size(); ++i) {
            match.minds[i].room = qv_cube::Room((room + i / squad) % rooms);
            match.minds[i].layout = first + match.minds[i].room;
            match.start(match.sim.fighters[i]);
        }
        for (sim::Tick tick = 0; tick < round_length && !match.sim.results; ++tick) match.tick(heats);
    }
}

// The worst three by three squares, as a share of all.
float worst_spot(const std::array<int, side * side>& squares) {
    int worst = 0;
    for (std::size_t v = 1; v + 1 < side; ++v)
        for (std::size_t u = 1; u + 1 < side; ++u) {
            int sum = 0;
            for (std::size_t i = 0; i < 9; ++i) sum += squares[(v + i / 3 - 1) * side + u + i % 3 - 1];
            worst = std::max(worst, sum);
        }
    return static_cast<float>(worst) / static_cast<float>(std::max(std::reduce(squares.begin(), squares.end()), 1));
}

void print_table(const config::Config& config, const std::vector<Heat>& heats) {
    fmt::print("{:<14} {:<14} {:>6} {:>8} {:>10} {:>10} {:>8} {:>8} {:>7}\n", "biome", "variant", "falls", "from",
               "deadliest", "best post", "unwalked", "firearm", "medkit");
    for (std::size_t i = 0; i < heats.size(); ++i) {
        const Heat& heat = heats[i];
        const int falls = std::reduce(heat.fallen.begin(), heat.fallen.end());
        fmt::print("{:<14} {:<14} {:6} {:7.1f}m {:9.0f}% {:9.0f}% {:8} {:8} {:7}\n",
                   qv_base::name_of(static_cast<config::Biome>(i / variants)),
                   config.templates[i / variants].variants[i % variants].name, falls,
                   heat.distance / static_cast<float>(std::max(falls, 1)), 100 * worst_spot(heat.fallen),
                   100 * worst_spot(heat.shot_from), std::ranges::count(heat.walked, 0),
                   heat.visits[std::size_t(arena::Marker::Firearm)], heat.visits[std::size_t(arena::Marker::Medkit)]);
    }
}

Color warmed(Color floor, const Heat& heat, Vec2 at) {
    const std::size_t i = square(at);
    const int walked = std::reduce(heat.walked.begin(), heat.walked.end()) / static_cast<int>(side * side) + 1;
    const auto blend = [&](Color to, float share) {
        for (std::size_t c = 0; c < 3; ++c)
            floor[c] = static_cast<unsigned char>(static_cast<float>(floor[c]) +
                                                  (static_cast<float>(to[c]) - static_cast<float>(floor[c])) * share);
    };
    const auto share = [](int count, int full) {
        return std::min(static_cast<float>(count) / static_cast<float>(full), 1.0f) * 0.8f;
    };
    const int falls = std::reduce(heat.fallen.begin(), heat.fallen.end()) / 40 + 1;
    blend({255, 255, 255}, share(heat.walked[i], 6 * walked));
    blend({255, 210, 0}, share(heat.shot_from[i], falls));
    blend({230, 0, 0}, share(heat.fallen[i], falls));
    return floor;
}

void draw_sheet(const config::Config& config, const std::vector<Heat>& heats, const std::string& path) {
    constexpr std::size_t pixels = 200, gap = 4, columns = 8;
    Picture picture(columns * (pixels + gap), layouts / columns * (pixels + gap));
    for (std::size_t i = 0; i < heats.size(); ++i) {
        const worldgen::Room room = worldgen::generate_room(2, config, 0, static_cast<config::Biome>(i / variants),
                                                            static_cast<std::uint8_t>(i % variants), 0);
        for (std::size_t y = 0; y < pixels; ++y)
            for (std::size_t x = 0; x < pixels; ++x) {
                const float scale = config.arena.room_flat_size / pixels;
                const Vec2 at{(static_cast<float>(x) + 0.5f) * scale, (static_cast<float>(y) + 0.5f) * scale};
                const bool stands = std::ranges::any_of(room.layout.pieces, [&](const arena::Piece& piece) {
                    return geom::contains(geom::footprint(piece.solid), at);
                });
                const Color color = color_at(room.layout, config.arena, at);
                picture.at(i % columns * (pixels + gap) + x, i / columns * (pixels + gap) + y) =
                    stands ? color : warmed(color, heats[i], at);
            }
    }
    picture.save(path);
}

}  // namespace

int main(int argc, char** argv) {
    auto config = config::shared();
    if (argc > 3) {
        auto read = config::read_folder(argv[3]);
        if (!read) return fmt::print("{}\n", config::to_text(read.error())), 1;
        config = share(std::move(*read));
    }
    std::vector<Heat> heats(layouts);
    for (std::uint64_t seed = 0; seed < (argc > 1 ? std::strtoull(argv[1], nullptr, 10) : 5); ++seed)
        for (std::size_t first = 0; first < layouts; first += rooms) {
            Match match = make_match(config, first, seed);
            play(match, first, heats);
        }
    print_table(*config, heats);
    if (argc > 2) draw_sheet(*config, heats, argv[2]);
}
