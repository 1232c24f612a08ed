#pragma once

#include <expected>
#include <string>
#include <string_view>
#include <vector>

#include "qv_film/film.hpp"
#include "qv_match/rules.hpp"

namespace qv_film {

using Problems = std::vector<std::string>;  // one line each: "duel.json: line 9: world.actors[1].race: no race …"

// Reads the text of a film. The error lists all mistakes at once, by line.
std::expected<Film, Problems> read_film(std::string_view text, std::string_view name, const qv_match::RuleSet& rules);

}  // namespace qv_film
