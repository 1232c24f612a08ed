#pragma once

#include <array>
#include <cstdint>
#include <expected>
#include <string>

#include "qv_film/film.hpp"
#include "qv_film/scenario.hpp"
#include "qv_match/rules.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/sim/setup.hpp"

// The match that a film plays in.
namespace qv_film {

// Whose home each face is if the text doesn't say: drawn from the seed.
std::array<Race, 6> random_faces(const qv_sim::config::RacesConfig& races, std::uint64_t seed);

// Without its rooms: enough to know who can play in it.
qv_sim::sim::MatchSetup film_setup(const Film& film, const qv_match::RuleSet& rules);

// With everybody in place and ready for the first tick.
std::expected<Started, std::string> start_film(const FilmPtr& film, const qv_match::RuleSet& rules);

}  // namespace qv_film
