#include "qv_film/script.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_film/json_text.hpp"
#include "qv_film/script_reader.hpp"

namespace qv_film {

void ScriptReader::read(const Node& document) {
    document.allow(std::array<std::string_view, 4>{"film", "world", "camera", "script"});
    read_head(document.at("film"));
    const Node world = document.at("world");
    read_world(world);
    keep([&] {
        for (const Node& node : world.list("rooms")) keep([&] { read_room(node); });
    });

    const auto actors = world.list("actors"), guardians = world.list("guardians");
    const std::size_t before = faults.size();
    for (std::size_t i = 0; i < actors.size(); ++i) keep([&] { read_actor(actors[i], i); });
    if (faults.size() == before) keep([&] { check_races(actors); });
    for (std::size_t i = 0; i < guardians.size(); ++i) keep([&] { read_guardian(guardians[i], film.guardians[i]); });
    keep([&] {
        for (const Node& node : world.list("items")) keep([&] { read_item(node); });
    });

    read_opening(document.at("camera"));
    keep([&] {
        for (const Node& node : document.list("script")) keep([&] { read_entry(node); });
    });
    std::ranges::stable_sort(film.entries, {}, &Entry::tick);
    std::ranges::stable_sort(film.shots, {}, &CameraShot::start);
}

std::expected<Film, Problems> read_film(std::string_view text, std::string_view name, const qv_match::RuleSet& rules) {
    const auto document = json::read(text);
    if (!document)
        return std::unexpected(Problems{fmt::format("{}: line {}, column {}: {}", name, document.error().line,
                                                    document.error().column, document.error().message)});
    ScriptReader reader{.rules = rules};
    reader.film.name = name.ends_with(".json") ? name.substr(0, name.size() - 5) : name;
    reader.keep([&] { reader.read({*document, ""}); });
    if (reader.faults.empty()) return std::move(reader.film);

    std::ranges::stable_sort(reader.faults, {}, &Fault::line);
    Problems problems;
    for (const Fault& fault : reader.faults)
        problems.push_back(one_line(fmt::format("{}: line {}: {}: {}", name, fault.line, fault.path, fault.message)));
    return std::unexpected(std::move(problems));
}

}  // namespace qv_film
