#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "qv_base/count.hpp"
#include "qv_base/numbers.hpp"

namespace qv_game::sound {

using qv_base::Tick;

enum class Category : std::uint8_t { Weapon, Bullet, Footstep, Fighter, Event, Ambience, Interface };
inline constexpr std::size_t category_count = qv_base::count_of<Category>();

struct Variant {
    std::string file;
    Tick ticks = 1;  // how long it sounds
};

struct Sound {
    std::string id;
    std::vector<Variant> variants;
    float range = 0;       // metres, beyond which nobody hears it
    bool spatial = false;  // comes from a place; others sound in the middle of the head
    bool looped = false;
    Category category{};
};

// The sounds that the manifest of a folder names and whose files exist. Known sounds that are missing are logged; a
// match can always be played, at worst in silence.
std::vector<Sound> load_manifest(const std::filesystem::path& folder, std::uint32_t ticks_a_second,
                                 std::span<const std::string_view> known);

}  // namespace qv_game::sound
