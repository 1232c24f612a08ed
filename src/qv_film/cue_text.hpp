#pragma once

#include <string>

#include "qv_film/film.hpp"

namespace qv_film {

// An entry of a film's script in a few English words, for programs and their authors.
std::string cue_text(const Film& film, const Entry& entry);

}  // namespace qv_film
