#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "qv_base/numbers.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_film {

using qv_base::Tick;

struct Playback;

// Something that happened in a film: as fields for programs, as a line for people.
struct Happening {
    Tick tick = 0;
    std::string event;
    std::string line;
    std::string who, by, weapon, sound;  // empty if it has none
    std::optional<float> damage;         // HP
    std::optional<std::uint32_t> rounds;
};

// What is reported of an event; none for most events.
std::optional<Happening> happening_of(const Playback& film, const qv_sim::sim::Event& event);

}  // namespace qv_film
