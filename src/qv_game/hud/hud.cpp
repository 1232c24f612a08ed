#include "qv_game/hud/hud.hpp"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

#include "engine/scene/drawing.hpp"
#include "engine/ui/overlay.hpp"
#include "qv_game/frame.hpp"
#include "qv_game/hud/facing.hpp"
#include "qv_game/hud/feed.hpp"
#include "qv_game/hud/marks.hpp"
#include "qv_game/hud/tags.hpp"
#include "qv_game/menu/lessons.hpp"
#include "qv_game/words.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/game/lines.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_game {

using namespace qv_sim::sim;
using qv_show::HudLine;
using qv_show::HudView;
using qv_show::Vec4;
using qv_show::parts::faded;
using qv_sim::config::Weapon;

namespace {

constexpr std::string_view weapon_keys[] = {"weapon.sword",   "weapon.pistol", "weapon.auto_rifle",
                                            "weapon.shotgun", "weapon.rifle",  "weapon.railgun"};
constexpr std::string_view weapon_pictures[] = {"sword",   "pistol",       "assault_rifle",
                                                "shotgun", "sniper_rifle", "railgun"};
constexpr std::string_view ultimate_names[] = {"Neural breach", "Statue and clone", "Turret",  "Reflection",
                                               "Illusions",     "White light",      "Roots",   "Entanglement",
                                               "Support team",  "Outburst",         "Eclipse", "Corrida Time"};

std::string text(std::string_view key) { return std::string(words(key)); }

float share_of(double part, double whole) {
    return whole > 0 ? static_cast<float>(std::clamp(part / whole, 0.0, 1.0)) : 0;
}

std::array<HudView::Bar, 3> bars_of(const Sim& sim, const Fighter& fighter) {
    const float health = share_of(fighter.health, fighter.full_health);
    const int points = (std::max(fighter.health, 0) + 99) / 100;
    const double full = sim.config->fighter.stamina_full * 60;
    const float charge = share_of(fighter.ultimate.charge, qv_sim::game::full_bar(sim));
    const bool runs = fighter.ultimate.until > sim.tick;
    const std::string ultimate = match_words(ultimate_names[static_cast<std::size_t>(fighter.race)]);
    const Vec4 violet = qv_show::parts::violet;
    return {
        {{fighter.fall ? fmt::format("{} · {}", points, words("duo.down")) : fmt::to_string(points), health,
          qv_show::parts::health_colour(health)},
         {fighter.winded ? text("hud.winded") : fmt::to_string(fighter.stamina / 60), share_of(fighter.stamina, full),
          fighter.winded ? Vec4{0.6f, 0.45f, 0.2f, 1} : Vec4{0.25f, 0.55f, 0.9f, 1}},
         {runs || charge >= 1 ? fmt::format("Q · {}", ultimate) : "", runs ? 1 : charge,
          runs || charge >= 1 ? violet : faded(violet, 0.7f)}}};
}

// The first three that hold.
std::vector<HudLine> statuses_of(const Sim& sim, const Fighter& fighter) {
    using qv_sim::config::Race;
    constexpr Vec4 good{0.45f, 0.92f, 0.52f, 1}, bad{1, 0.48f, 0.38f, 1};
    const auto seconds = [&](Tick until) { return (until - sim.tick + 59) / 60; };
    std::vector<HudLine> lines;
    const auto add = [&](std::string words_now, Vec4 colour) { lines.push_back({std::move(words_now), colour}); };
    if (fighter.exposed) add(text(fighter.race == Race::Reptilians ? "status.exposed_water" : "status.exposed"), bad);
    if (fighter.forging) add(text("status.forge"), good);
    if (fighter.daze.until > sim.tick) add(say("status.dazed", seconds(fighter.daze.until)), bad);
    if (fighter.concealed) {
        const Tick cover = sim.config->biomes.forest.conceal_time;
        const Tick left = cover > fighter.cover_spent ? cover - fighter.cover_spent : 0;
        add(fighter.race == Race::Reptilians ? text("status.hidden_no_attacks")
                                             : say("status.hidden", (left + 59) / 60),
            good);
    }
    if (fighter.hot_until && *fighter.hot_until > sim.tick)
        add(say("status.heated_left", seconds(*fighter.hot_until)), good);
    if (fighter.race == Race::Geodes && fighter.skin_ready_at > sim.tick)
        add(say("status.skin", seconds(fighter.skin_ready_at)), good);
    if (fighter.race == Race::Selenites && fighter.phase_ready_at > sim.tick)
        add(say("status.phase", seconds(fighter.phase_ready_at)), good);
    if (lines.size() > 3) lines.resize(3);
    return lines;
}

qv_show::WeaponsView weapons_of(const ClientState& state, const Sim& sim, const Fighter& fighter) {
    const auto in_hand = static_cast<std::size_t>(fighter.in_hand);
    qv_show::WeaponsView weapons{
        .name = text(weapon_keys[in_hand]), .rounds = "∞", .grenades = fighter.grenades, .grenade_key = "G"};
    if (const auto* gun = fighter.gun(fighter.in_hand); gun && *gun) {
        weapons.rounds = fmt::format("{} / {}", (*gun)->loaded, (*gun)->reserve);
        weapons.empty = (*gun)->loaded == 0;
    }
    const auto& config = sim.config->weapons;
    if (fighter.switch_left > 0) {
        weapons.status = words("battle.switching");
        weapons.progress = 1 - share_of(fighter.switch_left, config.switch_time);
    } else if (fighter.reload_left > 0 && in_hand > 0) {
        weapons.status = words("battle.reloading");
        weapons.progress = 1 - share_of(fighter.reload_left, config.firearm(fighter.in_hand)->reload_time);
    }
    for (std::size_t i = 0; i < weapons.slots.size(); ++i)
        weapons.slots[i] = {
            .picture = state.menu.choices.picture(fmt::format("menu/killfeed/large/{}.png", weapon_pictures[i])),
            .carried = i == 0 || fighter.guns[i - 1].has_value(),
            .in_hand = i == in_hand};
    return weapons;
}

qv_show::CrosshairView crosshair_of(const Scene& scene, const Fighter& fighter, float height,
                                    std::span<const Happened> log) {
    qv_show::CrosshairView cross{.marker = marker_of(scene, log)};
    if (fighter.in_hand != Weapon::Sword) {
        const float cone = engine::radians(qv_sim::game::shot_cone(scene.sim, fighter, fighter.in_hand)) / 2;
        cross.gap = std::max(4.0f, std::tan(cone) / std::tan(scene.eye.angle / 2) * height / 2);
    }
    const Tick left = fighter.cooling[static_cast<std::size_t>(fighter.in_hand)];
    const Tick pause =
        fighter.in_hand == Weapon::Sword ? 0 : scene.sim.config->weapons.firearm(fighter.in_hand)->shot_interval;
    if (pause >= 18 && left > 0) cross.ready = 1 - share_of(left, pause);
    return cross;
}

// The face under the fighter as it sees it: what lies ahead is above.
qv_show::MapView map_of(const Scene& scene, const Fighter& fighter) {
    const Sim& sim = scene.sim;
    const qv_cube::Cube& cube = sim.cube;
    const int size = cube.size;
    const qv_cube::Face face = qv_cube::face_of(cube, fighter.room);
    const auto [normal, forward, right] = facing_of(face, engine::rotate(scene.eye.place.rotation, {0, 0, -1}));
    const auto colour = [&](std::optional<Room> room) {
        if (!room) return Vec4{0.8f, 0.84f, 0.92f, 0.32f};
        Vec4 c = qv_show::biome_colour(sim.arena->layouts[*room].biome);
        const float light = sim.lit.has(*room) ? 1 : 0.3f;
        return Vec4{c.x * light, c.y * light, c.z * light, 1};
    };
    qv_show::MapView map{.size = size};
    const auto last = static_cast<float>(size - 1);
    for (int row = 0; row < size; ++row)
        for (int column = 0; column < size; ++column) {
            const Vec3 middle = normal * last + right * static_cast<float>(2 * column + 1 - size) +
                                forward * static_cast<float>(size - 1 - 2 * row);
            const auto room = room_at(cube, face, middle);
            const std::string_view letters = room ? qv_show::biome_letters(sim.arena->layouts[*room].biome) : "";
            map.cells.push_back({colour(room), std::string(named("biome.letters", letters)), room == fighter.room});
        }
    const std::pair<Vec3, Vec3> sides[] = {
        {right * -1.0f, forward * -1.0f}, {forward, right}, {right, forward * -1.0f}, {forward * -1.0f, right}};
    for (std::size_t i = 0; i < 4; ++i)
        for (int k = 0; k < size; ++k)
            map.neighbours[i].push_back(colour(
                room_at(cube, face_towards(sides[i].first),
                        (normal + sides[i].first) * last + sides[i].second * static_cast<float>(2 * k + 1 - size))));
    return map;
}

// ---- lines of the match

constexpr HudLine styles[] = {{"", qv_show::parts::ink, {}},
                              {"", {1, 0.85f, 0.3f, 1}, {1, 0.75f, 0.1f, 1}},
                              {"", {0.55f, 0.9f, 1, 1}, {0.35f, 0.85f, 1, 1}},
                              {"", {1, 0.3f, 0.25f, 1}, {0.9f, 0.1f, 0.1f, 1}}};

void put_lines(HudView& hud, const Scene& scene, const Names& names, std::string& mode, std::string& end) {
    for (const Line* line : qv_sim::game::lines_for(scene.sim, scene.viewed)) {
        HudLine shown = styles[static_cast<std::size_t>(line->style)];
        shown.text = text_of(*line, scene.sim, scene.viewed, names);
        switch (line->slot) {
            case LineSlot::banner: hud.banner = shown; break;
            case LineSlot::standing: hud.standing = shown.text; break;
            case LineSlot::phase:
                if (hud.map) hud.map->phase = shown.text;
                break;
            case LineSlot::darkness:
                hud.alert = HudLine{fmt::format("{}\n{}", words("hud.dark"), words("hud.dark_hint")), styles[3].colour,
                                    styles[3].edge};
                break;
            case LineSlot::own_return: hud.death.push_back(shown.text); break;
            case LineSlot::end: end = shown.text; break;
            case LineSlot::mode: mode = shown.text; break;
            case LineSlot::alert: hud.alert = shown; break;
            case LineSlot::lesson: hud.lesson = shown; break;
        }
    }
}

// ---- tables

qv_show::BoardView::Row row_of(const Scene& scene, const Names& names, FighterId fighter,
                               std::vector<std::string> numbers, std::string place) {
    const Fighter& own = scene.sim.fighters[scene.player];
    const bool mine = fighter == scene.player,
               mate = !mine && scene.sim.team_size > 1 && scene.sim.fighters[fighter].team == own.team;
    qv_show::BoardView::Row row{
        .cells = {std::move(place), mine ? say("battle.you_dot", names(fighter)) : names(fighter)},
        .colour = mine   ? qv_show::parts::gold
                  : mate ? Vec4{0.35f, 1, 0.8f, 1}
                         : qv_show::parts::ink,
        .fill = mine   ? Vec4{1, 0.8f, 0.2f, 0.22f}
                : mate ? Vec4{0.35f, 1, 0.8f, 0.14f}
                       : Vec4{}};
    std::ranges::move(numbers, std::back_inserter(row.cells));
    return row;
}

bool counts_deaths(const Sim& sim, const Battle& battle) {
    (void)sim;
    return battle.scenario.mode == qv_film::GameMode::Deathmatch;
}

qv_show::BoardView board_of(const ClientState& state, const Scene& scene, const Names& names, std::string title) {
    qv_show::BoardView board{
        .title = std::move(title),
        .columns = {text("col.place"), text("col.fighter"), text("col.kills"), text("col.status")}};
    const bool deaths = counts_deaths(scene.sim, *state.battle);
    if (deaths) board.columns.push_back(text("col.deaths"));
    std::vector<const Fighter*> order;
    for (const Fighter& fighter : scene.sim.fighters) order.push_back(&fighter);
    std::ranges::stable_sort(order, [](const Fighter* a, const Fighter* b) {
        return std::pair(a->in_play, a->kills) > std::pair(b->in_play, b->kills);
    });
    constexpr std::size_t most = 24;
    for (std::size_t i = 0; i < order.size(); ++i) {
        const Fighter& fighter = *order[i];
        const bool own = fighter.number == scene.player;
        if (i >= most && !own) continue;
        if (board.rows.size() == most) board.rows.pop_back();
        std::vector<std::string> numbers{fmt::to_string(fighter.kills), text(fighter.fall      ? "board.down"
                                                                             : fighter.in_play ? "board.alive"
                                                                                               : "board.dead")};
        if (deaths) numbers.push_back(fmt::to_string(fighter.deaths));
        board.rows.push_back(row_of(scene, names, fighter.number, std::move(numbers), fmt::to_string(i + 1)));
    }
    return board;
}

qv_show::ResultView result_of(const ClientState& state, const Scene& scene, const Names& names, std::string subtitle) {
    const Sim& sim = scene.sim;
    const Results& results = *sim.results;
    const Fighter& own = sim.fighters[scene.player];
    const auto mine = std::ranges::find(results.rows, scene.player, &ResultRow::fighter);
    const int place = mine == results.rows.end() ? 0 : mine->place;
    const bool won = results.winner && (*results.winner == scene.player ||
                                        (sim.team_size > 1 && sim.fighters[*results.winner].team == own.team));
    qv_show::ResultView shown{.subtitle = std::move(subtitle),
                              .next = fmt::format("{} · {}", words("end.next"), words("end.menu"))};
    if (state.battle->scenario.mode == qv_film::GameMode::Tutorial) {
        shown.title = {std::exchange(shown.subtitle, {}), qv_show::parts::gold};
        shown.next = fmt::format("{} · {}", say("lesson.keys.done", "Enter"), words("end.menu"));
    } else if (!results.winner)
        shown.title = {text("end.draw")};
    else if (won)
        shown.title = {text(sim.team_size > 1 ? "end.team_won" : "end.victory"), qv_show::parts::gold};
    else
        shown.title = {say(sim.team_size > 1 ? "end.team_place" : "end.place", place), qv_show::parts::red};
    shown.tag = say(
        "hud.match_tag", sim.seed, names(scene.player),
        named("race", std::array{"Human", "Reptilian", "Robot", "Geode", "Mycelian", "Selenite", "Plant", "Quantum",
                                 "Cyber", "Isotope", "Cult Keeper", "Minotaur"}[static_cast<std::size_t>(own.race)]));
    const bool deaths = counts_deaths(sim, *state.battle);
    shown.board.columns = {text("col.place"), text("col.fighter"), text("col.kills"),
                           text(deaths ? "col.deaths" : "col.damage"), text(deaths ? "col.damage" : "col.time")};
    for (const ResultRow& row : results.rows) {
        const std::string damage = fmt::to_string((row.damage + 50) / 100);
        shown.board.rows.push_back(
            row_of(scene, names, row.fighter,
                   {fmt::to_string(row.kills), deaths ? fmt::to_string(row.deaths) : damage,
                    deaths ? damage : clock_text(row.time / 60 * 60)},
                   results.winner == row.fighter ? fmt::format("★ {}", row.place) : fmt::to_string(row.place)));
    }
    return shown;
}

std::string hint_of(const ClientState& state, const Fighter& own) {
    if (!own.in_play || state.battle->watching.fighter)
        return fmt::format("{} · {}", words("watch.hint"), words("watch.again"));
    if (own.fall) return text("duo.crawl_hint");
    std::string hint;
    if (own.grenades > 0) hint += text("hud.grenade") + " · ";
    if (own.in_hand == Weapon::Rifle) hint += text("hud.scope") + " · ";
    if (own.in_hand != Weapon::Sword) hint += text("hud.strike") + " · ";
    using qv_sim::config::Race;
    const std::string_view key = own.race == Race::Selenites    ? "hud.keys.selenite"
                                 : own.race == Race::Reptilians ? "hud.keys.reptilian"
                                 : own.race == Race::Robots     ? "hud.keys.robot"
                                                                : "hud.keys";
    hint += words(key);
    // A key stays with what it does.
    constexpr std::string_view loose = " — ", tied = "\u00A0—\u00A0";
    for (std::size_t at = hint.find(loose); at != hint.npos; at = hint.find(loose, at + tied.size()))
        hint.replace(at, loose.size(), tied);
    return hint;
}

// ---- the frame rate

bool shows_frame_rate(const ClientState& state) {
    return state.readouts.frame_rate || (!state.unattended() && state.settings().now().show_fps == 0);
}

void count_frame(Readouts& readouts, const engine::ecs::View& world) {
    ++readouts.frames;
    readouts.seconds += world.get<engine::app::Clock>()->seconds();
    if (readouts.seconds < 0.5f) return;
    const auto frames = static_cast<float>(readouts.frames);
    const auto backend = world.get<engine::scene::Canvas>()->device->card().backend;
    readouts.rate = fmt::format("{} · {:.0f} fps · {:.1f} ms", engine::gpu::name_of(backend), frames / readouts.seconds,
                                readouts.seconds * 1000 / frames);
    readouts.frames = 0;
    readouts.seconds = 0;
}

}  // namespace

HudView view(const ClientState& state, const Scene& scene) {
    const Battle& battle = *state.battle;
    const Sim& sim = scene.sim;
    const Names names = names_of(battle);
    HudView hud;
    std::string mode, end;
    if (scene.viewed >= sim.fighters.size()) return hud;
    const Fighter& fighter = sim.fighters[scene.viewed];
    const bool near = scene.eye.outside < 0.5f;
    if (!sim.results) {
        hud.map = map_of(scene, fighter);
        hud.bars = bars_of(sim, fighter);
        hud.death = death_of(battle, scene);
    }
    put_lines(hud, scene, names, mode, end);
    if (sim.results) {
        hud = {.result = result_of(state, scene, names, end)};
        return hud;
    }
    if (hud.lesson) hud.lesson->text += "\n" + lesson_keys(sim);
    hud.seed = say("hud.seed", sim.seed);
    hud.hint = hint_of(state, sim.fighters[scene.player]);
    hud.feed = feed_of(state, scene);
    const Vec2 picture = state.hud->size();
    hud.tags = tags_of(scene, names, picture.x / picture.y);
    if (state.readouts.bots)
        std::ranges::move(bot_labels(battle, scene, picture.x / picture.y), std::back_inserter(hud.tags));
    hud.mates = mates_of(scene, names);
    if (fighter.in_play && scene.eye.outside < 0.5f) {
        std::ranges::move(grenade_marks(scene, picture), std::back_inserter(hud.tags));
        std::ranges::move(mate_marks(scene, picture), std::back_inserter(hud.tags));
        std::ranges::move(down_lines(scene), std::back_inserter(hud.death));
    }
    if (shows_frame_rate(state)) hud.frame_rate = state.readouts.rate;
    hud.notices = notices_of(scene, battle.log);
    if (scene.viewed != scene.player) hud.watching = say("watch.label", names(scene.viewed));
    if (fighter.is_alive()) {
        hud.statuses = statuses_of(sim, fighter);
        hud.weapons = weapons_of(state, sim, fighter);
        if (near) {
            hud.crosshair = crosshair_of(scene, fighter, 720, battle.log);
            hud.hurt = hurt_from(scene, battle.log);
        }
    }
    if (state.controls.held(Control::overview)) hud.board = board_of(state, scene, names, mode);
    return hud;
}

void switch_frame_rate(ClientState& state) {
    Levels levels = state.settings().now();
    levels.show_fps = shows_frame_rate(state) ? 1 : 0;
    state.readouts.frame_rate = false;
    state.settings().levels = levels;
    state.menu.choices.keep();
}

void show_hud(ClientState& state, const engine::ecs::View& world) {
    count_frame(state.readouts, world);
    auto& trees = world.write<engine::ui::Overlay>()->unmarked().trees;
    std::erase(trees, state.hud.get());
    const auto scene = scene_of(state, 0);
    if (!scene || state.battle->backdrop || state.battle->film || state.launch.args.poster || state.battle->created < 1)
        return;
    const auto& canvas = *world.get<engine::scene::Canvas>();
    const Vec2 pixels{static_cast<float>(canvas.width), static_cast<float>(canvas.height)};
    // As large as the menus on small windows; large ones give the fight more room.
    const float fit = std::min(pixels.x / 1280, pixels.y / 720);
    state.hud->begin(pixels, fit < 1 ? std::max(fit, 0.5f) : std::max(fit / 1.5f, 1.0f));
    qv_show::draw(*state.hud, view(state, *scene));
    state.hud->end();
    trees.insert(trees.begin(), state.hud.get());
}

}  // namespace qv_game
