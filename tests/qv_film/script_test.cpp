#include "qv_film/script.hpp"

#include <fmt/format.h>
#include <fmt/ranges.h>
#include <gtest/gtest.h>

namespace qv_film {

namespace {

std::string problems_of(std::string_view text) {
    const auto film = read_film(text, "duel.json", qv_match::RuleSet::shared());
    return film ? "" : fmt::format("{}", fmt::join(film.error(), "\n"));
}

// What is wrong with these parts of a film that is otherwise right.
std::string problem(std::string_view head, std::string_view world = "", std::string_view actor = "",
                    std::string_view script = "") {
    return problems_of(fmt::format(R"({{"film": {{{}}},
"world": {{{}
"actors": [{{"name": "Ann", "race": "humans", "room": 14, "at": [10, 10]{}}}]}},
"camera": {{"room": 14, "at": [2, 2, 3], "look": "Ann"}},
"script": [{}]}})",
                                   head, world, actor, script));
}
std::string in_world(std::string_view world) { return problem(R"("length": 6)", world); }
std::string in_actor(std::string_view actor) { return problem(R"("length": 6)", "", actor); }
std::string in_script(std::string_view entry) { return problem(R"("length": 6)", "", "", entry); }

}  // namespace

TEST(FilmScript, ReportsAllErrorsByLine) {
    EXPECT_EQ(problems_of("{\n  \"film\": [1,\n}"), "duel.json: line 3, column 1: a value was expected");
    EXPECT_EQ(problems_of("[]"), "duel.json: line 1: : must be an object { ... }");
    EXPECT_EQ(problems_of(std::string(20, '[')), "duel.json: line 1, column 17: nested deeper than 16");
    EXPECT_EQ(problem(R"("length": 6)", R"("rooms": [{"room": 99}],)", R"(, "ammo": 3)",
                      R"({"t": 1, "who": "Bob", "do": "stop"}, {"t": 7, "who": "Ann", "do": "stop"})"),
              "duel.json: line 2: world.rooms[0].room: a room is a number 0..24\n"
              "duel.json: line 3: world.actors[0].ammo: the sword and empty hands have no rounds\n"
              "duel.json: line 5: script[0].who: no actor \"Bob\"; actors: Ann\n"
              "duel.json: line 5: script[1].t: seconds from 0 to the length 6");
}

TEST(FilmScript, RefusesWhatDoesNotFit) {
    const struct {
        std::string found, message;
    } cases[] = {
        {problem(R"("length": 600.01)"), "film.length: seconds, above 0 and at most 600"},
        {problem(R"("length": 1e39)"), "film.length: must be a number"},
        {problem(R"("length": 6, "fps": 0)"), "film.fps: frames a second, 1 to 240"},
        {problem(R"("length": 6, "size": [15, 100])"), "film.size: [width, height] in pixels, 16 to 7680 by 4320"},
        {problem(R"("length": 6, "Hud": true)"), "film.Hud: unknown field; here: length, fps, size, hud"},
        {in_world(R"("cube": 5,)"), "world.cube: an edge of the Cube this build plays: 2 to 4"},
        {in_world(R"("faces": ["humans", "humans", "cult", "robots", "geodes", "plants"],)"),
         "world.faces[1]: a race stands on one face only"},
        {in_world(R"("dress": [[4, "cult"], [4, "cult"]],)"), "world.dress[1][0]: this room is dressed above already"},
        {in_world(R"("rooms": [{"room": 3, "things": "As-is"}],)"),
         "world.rooms[0].things: \"as-is\", \"clean\" or a list of things [{\"thing\": ..., \"at\": [u, v]}]"},
        {in_world(R"("rooms": [{"room": 3, "things": [{"thing": "crat", "at": [5, 5]}]}],)"),
         "world.rooms[0].things[0].thing: no thing \"crat\"; the nearest: Crate, "},
        {in_world(R"("rooms": [{"room": 3, "things": [{"thing": "Crate", "at": [0, 5]}]}],)"),
         "world.rooms[0].things[0].at: Crate here does not fit on the flat floor of its room"},
        {in_world(R"("items": [{"item": "sword", "room": 3, "at": [1, 1]}],)"),
         "world.items[0].item: items: pistol, auto-rifle, shotgun, rifle, railgun, medkit, grenade"},
        {in_world(R"("items": [{"item": "pistol", "rounds": 0, "room": 3, "at": [1, 1]}],)"),
         "world.items[0].rounds: 1 to 24 rounds"},
        {in_actor(R"(, "look": "Ann")"), "world.actors[0].look: an actor does not look at itself"},
        {in_actor(R"(, "look": [1, 1], "facing": 3)"),
         "world.actors[0].facing: either \"look\" or \"facing\", not both"},
        {in_actor(R"(, "weapon": "pistol", "ammo": 25)"), "world.actors[0].ammo: must be a whole number 0..=24"},
        {in_actor(R"(, "ability": "fly")"),
         "world.actors[0].ability: no ability \"fly\"; abilities: shield, heal, scan, ammo, ascetic, eraser"},
        {in_actor(R"(, "wear": {"hat": "red"})"), "world.actors[0].wear.hat: no slot \"hat\" for Humans; slots: none"},
        {in_script(R"({"t": 1, "who": "Ann", "sound": "hurt"})"),
         "script[0]: an entry has one of \"who\", \"camera\", \"sound\" or \"cube\""},
        {in_script(R"({"t": 1, "who": "Ann", "do": "fly"})"),
         "script[0].do: no command \"fly\"; commands: walk, run, "},
        {in_script(R"({"t": 1, "who": "Ann", "do": "set"})"),
         "script[0]: set needs at least one of \"health\", \"stamina\", \"ult\""},
        {in_script(R"({"t": 1, "who": "Ann", "do": "turn", "at": "Ann"})"), "script[0].at: not at itself"},
        {in_script(R"({"t": 1, "sound": "hurt", "every": 1})"),
         "script[0].every: repeats over \"for\" seconds: give it"},
        {in_script(R"({"t": 1, "sound": "hurt", "volume": 2.1})"),
         "script[0].volume: times its usual loudness, 0 to 2"},
        {in_script(R"({"t": 1, "camera": "zoom"})"), "script[0].camera: a camera command: cut, move, look or eyes"},
        {in_script(R"({"t": 1, "cube": "turn", "face": "XPos"})"),
         "script[0]: cw or ccw, looking at the face from outside"},
    };
    for (const auto& [found, message] : cases)
        EXPECT_NE(found.find(message), std::string::npos) << found << "\n" << message;
}

TEST(FilmScript, KnowsHowManyOfARaceCanPlay) {
    const auto with = [](std::string_view actors) {
        return problems_of(fmt::format(R"({{"film": {{"length": 6}}, "world": {{"actors": [{}
            {{"name": "Z", "race": "humans", "room": 14, "at": [1, 1]}}]}},
            "camera": {{"room": 14, "at": [2, 2, 3], "look": "Z"}}}})",
                                       actors));
    };
    std::string crowd;
    for (int i = 0; i < 4; ++i)
        crowd += fmt::format(R"({{"name": "{}", "race": "humans", "room": 1, "at": [1, 1]}},)", i);
    EXPECT_NE(with(crowd).find("a film has 4 fighters of this race; races of the faces: geodes, humans, mycelians, "
                               "reptilians, robots, selenites (4 of each)"),
              std::string::npos);
    EXPECT_NE(with(R"({"name": "P", "race": "plants", "room": 1, "at": [1, 1]},)")
                  .find("(4 of each); a world of other races is the field world.faces, as F3 shows it"),
              std::string::npos);
}

}  // namespace qv_film
