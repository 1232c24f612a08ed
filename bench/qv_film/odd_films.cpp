// Plays random films (trials.hpp says how to start and repeat it):
//
//     bench_qv_film_odd_films [SEED [COUNT]]
//
// Each record is added to the text, and removed again if the reader refuses it, which must say where and why. What is
// left must play to its end, in the same way every time, and be printed in every form.
#include "qv_base/log.hpp"
#include "qv_film/json.hpp"
#include "qv_film/output.hpp"
#include "qv_film/script.hpp"
#include "qv_film/sounds.hpp"
#include "qv_film/things.hpp"
#include "qv_film/words.hpp"
#include "qv_sim/config/odd_documents.hpp"

namespace {

using namespace qv_film;
using trials::any_of;
using trials::below;
using trials::Draws;
using trials::once_in;
using trials::require;

struct Writer {
    const qv_match::RuleSet& rules;
    double length = 10;
    std::size_t rooms = 24;
    std::array<std::string_view, 6> races{};
    std::vector<std::string> actors{}, guardians{};
    std::vector<ThingKind> things = thing_kinds(*rules.config);

    static std::string quoted(std::string_view word) { return fmt::format("\"{}\"", word); }
    // Mostly a number that makes sense.
    static double number(Draws& draws, double least, double most) {
        if (once_in(draws, 12)) return qv_base::altering::number(draws, most);
        return least + (most - least) * static_cast<double>(below(draws, 1001)) / 1000;
    }
    std::string point(Draws& draws) const {
        const double u = number(draws, 0, 20), v = number(draws, 0, 20);
        return once_in(draws, 3) ? fmt::format("[{}, {}, {}]", u, v, number(draws, 0, 6))
                                 : fmt::format("[{}, {}]", u, v);
    }
    std::string target(Draws& draws) const {
        return once_in(draws, 2) && !actors.empty() ? quoted(any_of(draws, actors)) : point(draws);
    }

    // A key takes the same kind of value in every record.
    std::string value_of(Draws& draws, std::string_view key) const {
        if (key == "room") return fmt::format("{}", below(draws, rooms));
        if (key == "to") return point(draws);
        if (key == "at" || key == "look") return target(draws);
        if (key == "for" || key == "over" || key == "every" || key == "t")
            return fmt::format("{}", number(draws, 0, length));
        if (key == "weapon") return quoted(any_of(draws, weapon_words));
        if (key == "arrow") return quoted(any_of(draws, arrow_words));
        if (key == "facing" || key == "turn") return fmt::format("{}", number(draws, -180, 360));
        if (key == "ability") return quoted(any_of(draws, ability_words));
        if (key == "blade") return quoted(any_of(draws, blade_words));
        if (key == "race") return quoted(any_of(draws, races));
        if (key == "carry") return fmt::format("[{}, {}]", value_of(draws, "weapon"), value_of(draws, "weapon"));
        if (key == "ride" || key == "light") return once_in(draws, 2) ? "true" : "false";
        if (key == "volume") return fmt::format("{}", number(draws, 0, 2));
        if (key == "thing") return quoted(any_of(draws, things).name());
        if (key == "sound") return quoted(any_of(draws, sound_names()));
        if (key == "way") return quoted(once_in(draws, 2) ? "cw" : "ccw");
        if (key == "face") return once_in(draws, 2) ? quoted(any_of(draws, face_words)) : value_of(draws, "room");
        if (key == "item") {
            constexpr std::string_view items[] = {"pistol",  "auto-rifle", "shotgun", "rifle",
                                                  "railgun", "medkit",     "grenade"};
            return quoted(any_of(draws, items));
        }
        if (key == "things") {
            std::string list;
            for (std::size_t i = below(draws, 6); i > 0; --i)
                list += record(draws, {"thing", "at"}, {"turn"}) + (i > 1 ? ", " : "");
            return once_in(draws, 3) ? quoted(once_in(draws, 2) ? "clean" : "as-is") : fmt::format("[{}]", list);
        }
        return fmt::format("{}", below(draws, 101));  // percent, rounds, depths
    }
    std::string record(Draws& draws, std::vector<std::string_view> must, std::vector<std::string_view> may,
                       std::string begun = "") const {
        for (const auto key : may)
            if (once_in(draws, 3)) must.push_back(key);
        for (const auto key : must)
            begun += fmt::format("{}\"{}\": {}", begun.empty() ? "" : ", ", key, value_of(draws, key));
        return '{' + begun + '}';
    }

    std::string entry(Draws& draws) const {
        const std::string t = fmt::format("\"t\": {}", value_of(draws, "t"));
        switch (below(draws, 10)) {
            case 0: return record(draws, {"at", "look"}, {"room", "ride"}, t + R"(, "camera": "cut")");
            case 1: return record(draws, {"to", "over"}, {"look", "room", "ride"}, t + R"(, "camera": "move")");
            case 2: return record(draws, {"sound"}, {"for", "every", "volume", "room", "at"}, t);
            case 3: return record(draws, {"face", "way"}, {"depth"}, t + R"(, "cube": "turn")");
            case 4:
                if (guardians.empty()) return t;
                return record(draws, {}, {},
                              fmt::format("{}, \"who\": \"{}\", \"do\": {}", t, any_of(draws, guardians),
                                          once_in(draws, 3)   ? R"("set", "health": 50)"
                                          : once_in(draws, 2) ? R"("turn", "at": )" + target(draws)
                                                              : R"("beam", "at": )" + target(draws)));
            default: break;
        }
        const VerbWords& verb = any_of(draws, verb_words);
        std::vector<std::string_view> must, may;
        for (const auto key : verb.keys)
            if (!key.empty()) (key == "room" || verb.word == "set" || key == "for" ? may : must).push_back(key);
        return record(draws, std::move(must), std::move(may),
                      fmt::format("{}, \"who\": \"{}\", \"do\": \"{}\"", t, any_of(draws, actors), verb.word));
    }
};

struct Text {
    std::string head;                                                                     // of the world
    std::vector<std::string> cameras{R"({"room": 3, "at": [2, 2, 3], "look": [9, 9]})"};  // the last one counts
    double length = 10;
    std::vector<std::string> rooms, actors, guardians, items, entries;

    std::string text() const {
        std::string world = head;
        for (const auto& [key, list] :
             {std::pair{"rooms", &rooms}, {"actors", &actors}, {"guardians", &guardians}, {"items", &items}})
            world += fmt::format(",\n\"{}\": [{}]", key, fmt::join(*list, ",\n"));
        return fmt::format("{{\"film\": {{\"length\": {}}},\n\"world\": {{{}}},\n\"camera\": {},\n\"script\": [{}]}}\n",
                           length, world, cameras.back(), fmt::join(entries, ",\n"));
    }
};

// Adds a record if the reader takes it.
bool add(Text& film, std::vector<std::string> Text::*list, std::string record, const qv_match::RuleSet& rules) {
    (film.*list).push_back(record);
    const auto read = read_film(film.text(), "film.json", rules);
    if (read) return true;
    for (const std::string& problem : read.error())
        require(problem.starts_with("film.json: line ") && !problem.ends_with(": "),
                fmt::format("refused without a reason: {}\n{}", record, problem));
    (film.*list).pop_back();
    return false;
}

void play(trials::Trial& trial) {
    qv_base::set_log_level("", qv_base::LogLevel::off);
    auto& draws = trial.draws;
    const bool odd = once_in(draws, 4);
    const auto rules =
        odd ? qv_match::RuleSet::of(share(qv_sim::config::odd_documents(trial))) : qv_match::RuleSet::shared();

    Writer writer{.rules = rules};
    Text film;
    const std::size_t edge = 2 + (once_in(draws, 3) ? 1 + below(draws, 2) : 0);
    writer.rooms = edge * edge * 6;
    film.length = writer.length = once_in(draws, 10) ? 600 : static_cast<double>(1 + below(draws, 400)) / 10;
    std::vector<std::string_view> races(std::begin(race_words), std::end(race_words));
    std::ranges::shuffle(races, draws);
    std::copy_n(races.begin(), 6, writer.races.begin());
    film.head = fmt::format("\"cube\": {}, \"seed\": {}, \"faces\": [\"{}\"]", edge, below(draws, 1000),
                            fmt::join(writer.races, "\", \""));

    const auto person = [&](Draws& own, std::string_view name, std::vector<std::string_view> may) {
        std::vector<std::string_view> must{"room"};
        if (may.size() > 4) must.push_back("race");
        return writer.record(own, must, std::move(may),
                             fmt::format("\"name\": \"{}\", \"at\": {}", name, writer.point(own)));
    };
    film.actors.push_back(fmt::format(R"({{"name": "Ann", "race": "{}", "room": 3, "at": [9, 9]}})", writer.races[0]));
    writer.actors.push_back("Ann");
    for (std::size_t i = below(draws, 8); i > 0; --i)
        if (auto own = trial.choice()) {
            std::string name = fmt::format("A{}", i);
            if (add(film, &Text::actors,
                    person(*own, name,
                           {once_in(*own, 2) ? "look" : "facing", "weapon", "carry", "ability", "ult", "stamina",
                            "health", "ammo", "grenades", "blade"}),
                    rules))
                writer.actors.push_back(std::move(name));
        }
    for (std::size_t i = below(draws, 4); i > 0; --i)
        if (auto own = trial.choice()) {
            std::string name = fmt::format("G{}", i);
            if (add(film, &Text::guardians, person(*own, name, {once_in(*own, 2) ? "look" : "facing", "health"}),
                    rules))
                writer.guardians.push_back(std::move(name));
        }
    for (std::size_t i = below(draws, 6); i > 0; --i)
        if (auto own = trial.choice())
            add(film, &Text::rooms, writer.record(*own, {"room"}, {"light", "things"}), rules);
    for (std::size_t i = below(draws, 6); i > 0; --i)
        if (auto own = trial.choice())
            add(film, &Text::items,
                writer.record(*own, {"item", "room"}, {"rounds"}, fmt::format("\"at\": {}", writer.point(*own))),
                rules);
    if (auto own = trial.choice())
        add(film, &Text::cameras,
            writer.record(*own, {"room", "look"}, {"ride"}, fmt::format("\"at\": {}", writer.point(*own))), rules);
    for (std::size_t i = below(draws, 60); i > 0; --i)
        if (auto own = trial.choice()) add(film, &Text::entries, writer.entry(*own), rules);

    const std::string text = film.text();
    fmt::print("{}", text);
    auto read = read_film(text, "film.json", rules);
    require(read.has_value(), "refused in the end");
    const auto shared = std::make_shared<const Film>(std::move(*read));
    const Part all{0, shared->ticks};
    const auto told = events(shared, rules, all);
    require(told.exit_code == 0, "accepted and not played: " + told.text);
    require(events(shared, rules, all).text == told.text, "played differently the second time");
    require(check(text, "film", rules).exit_code == 0, "the check refuses it");
    require(json::read(world(shared, rules, all, 0.5f).text).has_value(), "its world is no JSON");
    require(map(shared, rules, all).exit_code == 0, "no map");
}

}  // namespace

int main(int argc, char** argv) {
    qv_match::RuleSet::shared();
    return trials::run(argc, argv, play);
}
