#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "qv_film/film.hpp"
#include "qv_film/playback.hpp"
#include "qv_film/scenario.hpp"
#include "qv_match/rules.hpp"

// Films and matches as text, without a window. The texts are for the standard output or a file.
namespace qv_film {

struct Output {
    std::string text;
    int exit_code = 0;
};

// All that is wrong with the text of a film, or may look wrong when it plays.
Output check(std::string_view text, std::string_view name, const qv_match::RuleSet& rules);

// What happens, one event per line.
Output events(const FilmPtr& film, const qv_match::RuleSet& rules, Part shown);

// The world as JSON: every `step` seconds and whenever the text orders something; or only at one moment.
Output world(const FilmPtr& film, const qv_match::RuleSet& rules, Part shown, float step,
             std::optional<std::uint32_t> moment = {});

// The rooms from above, with the ways that actors and the camera take, as SVG.
Output map(const FilmPtr& film, const qv_match::RuleSet& rules, Part shown);

// Of any match: its events up to a tick, or to its end; and its programme.
Output match_events(const Scenario& scenario, const qv_match::RuleSet& rules, std::optional<Tick> until);
Output timeline(const Scenario& scenario, const qv_match::RuleSet& rules);

}  // namespace qv_film
