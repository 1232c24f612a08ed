#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/geom/solid.hpp"

// What a film can furnish a room with: whatever the templates of the biomes hold.
namespace qv_film {

struct ThingKind {
    qv_sim::config::PropKind kind{};
    std::optional<qv_sim::geom::Solid> solid;  // at (0, 0), its sides along u and v; none for a small thing
    float size = 0;                            // of a small thing, metres

    std::string_view name() const { return qv_base::name_of(kind); }
};

// In the order of PropKind, each in the mean size of its first template.
std::vector<ThingKind> thing_kinds(const qv_sim::config::Config& config);
const ThingKind* find_thing(std::span<const ThingKind> kinds, qv_sim::config::PropKind kind);

// The biome that a thing belongs to; none for those of all biomes.
std::optional<qv_sim::config::Biome> biome_of(qv_sim::config::PropKind kind);

// The five names that are most like a word.
std::vector<std::string_view> nearest_names(std::string_view word, std::span<const std::string_view> names);

// The list of things and sounds, for authors of films.
std::string list_things(const qv_sim::config::Config& config);

}  // namespace qv_film
