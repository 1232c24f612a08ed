#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fmt/format.h>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <stdexcept>

#include "qv_film/fragment.hpp"
#include "qv_film/json_text.hpp"
#include "qv_film/output.hpp"
#include "qv_film/playback.hpp"
#include "qv_film/scenario.hpp"
#include "qv_film/script.hpp"
#include "qv_film/solids.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_film {

namespace {

const qv_match::RuleSet& rules() { return qv_match::RuleSet::shared(); }

std::string text_of(const std::filesystem::path& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

FilmPtr film_of(std::string_view text, std::string_view name = "film") {
    auto film = read_film(text, name, rules());
    if (!film) throw std::runtime_error(film.error().front());
    return std::make_shared<const Film>(std::move(*film));
}

// Ann stands in the middle of an empty room and does what `script` says.
FilmPtr small_film(std::string_view script, std::string_view ann = "") {
    return film_of(fmt::format(R"({{"film": {{"length": 6}}, "world": {{"rooms": [{{"room": 14, "things": "clean"}}],
        "actors": [{{"name": "Ann", "race": "humans", "room": 14, "at": [10, 10]{}}}]}},
        "camera": {{"room": 14, "at": [2, 2, 3], "look": "Ann"}}, "script": [{}]}})",
                               ann, script));
}

std::string feed_of(const FilmPtr& film) { return events(film, rules(), {0, film->ticks}).text; }

}  // namespace

// tests/films holds films, and beside each the events that it must report.
TEST(Films, PlayAsTheyAlwaysDid) {
    std::size_t films = 0;
    for (const auto& entry : std::filesystem::directory_iterator("tests/films")) {
        if (entry.path().extension() != ".json") continue;
        auto told = entry.path();
        const auto film = film_of(text_of(entry.path()), told.stem().string());
        EXPECT_EQ(feed_of(film), text_of(told.replace_extension(".txt")));
        ++films;
    }
    EXPECT_GE(films, 3u);
}

TEST(Films, ReportWhatCouldNotBeDone) {
    const struct {
        std::string_view script, ann, told;
    } cases[] = {
        {R"({"t": 1, "who": "Ann", "do": "shoot", "at": [1, 1]})", R"(, "weapon": "none")",
         "shoot: актёр без оружия, выстрела нет"},
        {R"({"t": 1, "who": "Ann", "do": "reload"})", R"(, "weapon": "pistol")",
         "reload: обойма полна (12 из 12), перезарядки нет"},
        {R"({"t": 1, "who": "Ann", "do": "weapon", "weapon": "rifle"})", "", "weapon: оружия rifle нет при себе"},
        {R"({"t": 1, "who": "Ann", "do": "ability"})", "", "ability: умение не выбрано"},
        {R"({"t": 1, "who": "Ann", "do": "ability"})", R"(, "ability": "shield", "stamina": 0)",
         "ability shield: не сделано, нет выносливости"},
        {R"({"t": 1, "who": "Ann", "do": "ult"})", R"(, "ult": 40)", "ult: не заряжена, 4"},
        {R"({"t": 1, "who": "Ann", "do": "grenade"})", "", "grenade: гранат нет"},
        {R"({"t": 1, "who": "Ann", "do": "throw", "at": [1, 1]})", "", "throw: нет гранаты в руке"},
        {R"({"t": 1, "who": "Ann", "do": "grenade"}, {"t": 2, "who": "Ann", "do": "reload"})",
         R"(, "weapon": "pistol", "ammo": 5, "grenades": 1)", "reload: оружие опущено ради гранаты, перезарядки нет"},
        {R"({"t": 0, "who": "Ann", "do": "grenade"}, {"t": 0.5, "who": "Ann", "do": "pin"},
            {"t": 5.3, "who": "Ann", "do": "walk", "to": [2, 10]})",
         R"(, "health": 5, "grenades": 1)", "walk: погиб раньше, чем сделал"},
        {R"({"t": 1, "who": "Ann", "do": "run", "to": [90, 90]})", "",
         "нет пути в комнату 14 [90.0, 90.0]: точка в препятствии или вне пола"},
        {R"({"t": 5.9, "who": "Ann", "do": "walk", "to": [2, 10]})", "",
         "к концу ролика ещё в пути в комнату 14 [2.0, 10.0]"},
        {R"({"t": 1, "cube": "turn", "face": "XPos", "depth": 2, "way": "cw"})", "",
         "поворот не сделан: у Куба нет такого слоя"},
        {R"({"t": 1, "cube": "turn", "face": "XPos", "way": "cw"}, {"t": 2, "cube": "turn", "face": 3, "way": "ccw"})",
         "", "поворот не сделан: Куб ещё поворачивается до 7.000 с"},
    };
    for (const auto& [script, ann, told] : cases) {
        const auto feed = feed_of(small_film(script, ann));
        EXPECT_NE(feed.find(told), std::string::npos) << script << "\n" << feed;
    }
    const auto walk = feed_of(small_film(R"({"t": 1, "who": "Ann", "do": "run", "to": [2, 10]})"));
    EXPECT_EQ(walk.find("предупреждение"), std::string::npos) << walk;
}

TEST(Films, ThrowOneGrenadeAfterAnother) {
    const auto feed = feed_of(small_film(R"({"t": 0, "who": "Ann", "do": "grenade"},
        {"t": 1, "who": "Ann", "do": "throw", "at": [16, 10]}, {"t": 2, "who": "Ann", "do": "walk", "to": [6, 10]},
        {"t": 4, "who": "Ann", "do": "throw", "at": [16, 10]})",
                                         R"(, "grenades": 2)"));
    const auto first = feed.find("граната брошена");
    ASSERT_NE(first, std::string::npos) << feed;
    EXPECT_NE(feed.find("граната брошена", first + 1), std::string::npos) << feed;
}

TEST(Films, LetThoseWhoMeetPassEachOther) {
    constexpr std::string_view ann = R"({"name": "Ann", "race": "humans", "room": 14, "at": [4, 10]})";
    const struct {
        std::string_view where, others, ways;
    } cases[] = {
        {"in the open", R"("actors": [{}, {"name": "Bob", "race": "humans", "room": 14, "at": [16, 10]}])",
         R"({"t": 0, "who": "Ann", "do": "walk", "to": [16, 10]}, {"t": 0, "who": "Bob", "do": "run", "to": [4, 10]})"},
        {"in a gate", R"("actors": [{}, {"name": "Bob", "race": "humans", "room": 17, "at": [10, 10]}])",
         R"({"t": 0, "who": "Ann", "do": "walk", "to": [10, 10], "room": 17},
            {"t": 0, "who": "Bob", "do": "walk", "to": [4, 10], "room": 14})"},
        {"at a guardian", R"("actors": [{}], "guardians": [{"name": "Keeper", "room": 14, "at": [10, 10]}])",
         R"({"t": 0, "who": "Ann", "do": "walk", "to": [16, 10]})"},
    };
    for (const auto& [where, others, ways] : cases) {
        std::string world(others);
        world.replace(world.find("{}"), 2, ann);
        const auto feed = feed_of(film_of(fmt::format(
            R"({{"film": {{"length": 20}}, "world": {{"rooms": [{{"room": 14, "things": "clean"}},
                {{"room": 17, "things": "clean"}}], {}}},
                "camera": {{"room": 14, "at": [2, 2, 3], "look": "Ann"}}, "script": [{}]}})",
            world, ways)));
        EXPECT_EQ(feed.find("предупреждение"), std::string::npos) << where << "\n" << feed;
    }
}

TEST(Films, PushNoStandingActors) {
    for (const float to : {16.0f, 10.0f}) {
        const auto film = film_of(fmt::format(R"({{"film": {{"length": 9}}, "world": {{
            "rooms": [{{"room": 14, "things": "clean"}}],
            "actors": [{{"name": "Ann", "race": "humans", "room": 14, "at": [4, 10]}},
                       {{"name": "Bob", "race": "humans", "room": 14, "at": [10, 10]}}]}},
            "camera": {{"room": 14, "at": [2, 2, 3], "look": "Ann"}},
            "script": [{{"t": 0, "who": "Ann", "do": "walk", "to": [{}, 10]}}]}})",
                                              to));
        auto playback = Playback::of(film, rules());
        const auto place_of = [&](std::size_t actor) {
            return playback->match().fighters[playback->run().fighters[actor]].motion.position;
        };
        const auto ann = place_of(0), bob = place_of(1);
        while (playback->match().tick < film->ticks) playback->step();
        playback->finish();
        EXPECT_LT(distance(place_of(1), bob), 0.05f);
        EXPECT_NEAR(distance(place_of(0), ann), to - 4, 1.2f);
        EXPECT_TRUE(playback->run().notes.empty());
    }
}

TEST(Films, WriteFarPlacesInNumbersThatJsonKnows) {
    JsonText text;
    text.numbers("at", {1.234f, -1e38f, INFINITY});
    EXPECT_EQ(text.text, "\"at\": [1.23, -100000000000000000000000000000000000000.0, null]");
}

TEST(Films, WarnOfBadlyPlacedActors) {
    constexpr std::string_view text = R"({"film": {"length": 1},
"world": {"rooms": [{"room": 14, "things": [{"thing": "crate", "at": [5, 5]}]}], "actors": [
    {"name": "Ann", "race": "humans", "room": 14, "at": [5, 5]},
    {"name": "Bob", "race": "humans", "room": 14, "at": [5, 5.2]},
    {"name": "Cid", "race": "humans", "room": 14, "at": [0.05, 0.05]}]},
"camera": {"room": 14, "at": [2, 2, 3], "look": [9, 9]}})";
    const auto told = check(text, "film", rules());
    EXPECT_EQ(told.exit_code, 0);
    for (const auto* warning : {"line 3: world.actors[0].at: внутри объекта Crate (комната 14)\n",
                                "line 4: Ann и Bob стоят в одном месте: 0.20 м друг от друга\n",
                                "line 5: world.actors[2].at: движок поставил актёра на 0.85 м от заданной точки"})
        EXPECT_NE(told.text.find(warning), std::string::npos) << told.text;
    EXPECT_EQ(check("{", "film", rules()).exit_code, 1);
}

TEST(Films, HaveACameraThatCutsGlidesAndFollows) {
    const auto film = small_film(R"({"t": 1, "camera": "move", "to": [6, 2, 3], "over": 2},
                                    {"t": 4, "camera": "cut", "at": [1, 1, 1], "look": [9, 9, 1]},
                                    {"t": 5, "camera": "eyes"})");
    const auto playback = Playback::of(film, rules());
    const auto& match = playback->match();
    const auto moved = [&](float seconds) {
        const Vec3 start = point_in_room(*match.arena, match.cube, 14, {2, 2, 3});
        return distance(playback->run().camera(match, seconds).eye, start);
    };
    EXPECT_FLOAT_EQ(moved(0.5f), 0);
    EXPECT_NEAR(moved(2), 2, 1e-4);
    EXPECT_NEAR(moved(3.5f), 4, 1e-4);
    EXPECT_NEAR(moved(4), std::sqrt(6.0f), 1e-4);
    EXPECT_FALSE(playback->run().camera(match, 4).eyes);
    EXPECT_EQ(playback->run().camera(match, 5.5f).eyes, playback->run().fighters.front());
}

TEST(Films, AreTheSameBytesEveryTime) {
    const auto film = film_of(text_of("tests/films/guardian.json"));
    const Part all{0, film->ticks};
    EXPECT_EQ(world(film, rules(), all, 0.5f).text, world(film, rules(), all, 0.5f).text);
    EXPECT_EQ(map(film, rules(), all).text, map(film, rules(), all).text);

    const auto one = world(film, rules(), all, 0.5f, 7000).text;
    EXPECT_NE(one.find("\"tick\": 420,"), std::string::npos);
    EXPECT_EQ(one.find("\"tick\": 390,"), std::string::npos);
}

TEST(Films, HaveThingsThatOnlyPicturesKnow) {
    const auto film = film_of(text_of("tests/films/duel.json"));
    const auto playback = Playback::of(film, rules());
    const auto& arena = playback->match().arena;
    EXPECT_TRUE(arena->layouts[14].pieces.empty());
    const auto shown = shown_arena(arena, *film, *rules().config)->layouts[14].pieces;
    ASSERT_EQ(shown.size(), 2u);
    EXPECT_EQ(shown[0].prop, PropKind::Well);
    EXPECT_EQ(shown[1].prop, PropKind::Crate);
}

TEST(Films, ShowThePartThatIsAskedFor) {
    const auto film = small_film("");
    EXPECT_EQ(shown_part(*film, 9, 6000)->from, 1u);
    EXPECT_EQ(shown_part(*film, {}, 6001).error(), "--film-to 6001: the film ends at 6000 ms");
    EXPECT_EQ(shown_part(*film, 500, 500).error(),
              "--film-from 500: the part ends at 500 ms, the start must be before it");
    EXPECT_EQ(shown_part(*film, {}, 1).error(), "--film-from 0: the part ends at 1 ms, the start must be before it");
}

// What a player saw in a match can be kept as a film.
TEST(Fragments, ShowAMatchAgainInAFilm) {
    const auto seen = start({.seed = 11, .race = qv_sim::config::Race::Cybers, .bots = Pilot::Idle}, rules()).value();
    const auto& match = seen.host.sim;
    const auto& player = match.fighters[seen.host.seat_fighters[seen.player]];
    const std::string text = view_fragment(match, player.number, Sight{player.motion.position, player.motion.up});
    const auto line = [&](int n) {
        std::size_t from = 0;
        for (; n > 0; --n) from = text.find('\n', from) + 1;
        return text.substr(from, text.find('\n', from) - from);
    };
    const auto film = film_of(fmt::format(R"({{"film": {{"length": 1}}, "world": {{{}, "actors": [{{"name": "Ann",
        "race": "cybers", {}}}]}}, {}, "script": []}})",
                                          line(0), line(1), line(2)));
    const auto again = start({.script = film}, rules()).value();
    const auto& ann = again.host.sim.fighters[again.host.seat_fighters[0]];
    EXPECT_EQ(ann.room, player.room);
    EXPECT_EQ(again.host.sim.arena->layouts, match.arena->layouts);
    const auto here = site(match), there = site(again.host.sim);
    const auto in_room = [](const auto& site, const auto& fighter) {
        return qv_sim::arena::room_coords(site, fighter.room, fighter.motion.position);
    };
    EXPECT_LT(distance(in_room(here, player), in_room(there, ann)), 0.02f);
}

}  // namespace qv_film
