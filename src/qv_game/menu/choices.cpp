#include "qv_game/menu/choices.hpp"

#include <array>
#include <charconv>

#include "qv_match/names.hpp"
#include "qv_sim/config/traits.hpp"

namespace qv_game {

void Choices::keep() {
    if (folder) machine->write([to = *folder, kept = settings] { save_settings(to, kept); });
}
void Choices::keep_name() {
    if (folder) machine->write([to = *folder, name = settings.name] { save_name(to, name); });
}

void Choices::randomize_seed() {
    const auto before = typed_seed();
    std::optional<std::uint64_t> drawn;
    for (int i = 0; i < 4 && (!drawn || drawn == before); ++i) drawn = random_seed();
    if (drawn == before) drawn = (*before & 0xFFFF) + 1;
    seed = std::to_string(*drawn);
    seed_is_random = true;
}

std::optional<std::uint64_t> Choices::typed_seed() const {
    std::uint64_t value = 0;
    const char* end = seed.data() + seed.size();
    const auto read = std::from_chars(seed.data(), end, value);
    if (seed.empty() || read.ec != std::errc() || read.ptr != end) return {};
    return value;
}

qv_film::Scenario Choices::scenario(GameMode game) const {
    constexpr std::array pilots{qv_film::Pilot::Easy, qv_film::Pilot::Normal, qv_film::Pilot::Hard};
    const auto traits = qv_sim::config::traits_of(game);
    return {.seed = typed_seed().value_or(random_seed()),
            .mode = game,
            .size = traits.multiplayer         ? static_cast<std::uint8_t>(cube + 2)
                    : game == GameMode::Single ? std::uint8_t{10}
                                               : std::uint8_t{2},
            .team_size = traits.largest_team > 1 && duo ? std::uint8_t{2} : std::uint8_t{1},
            .race = hero,
            .bots = pilots[bots]};
}

bool add_to_name(std::string& name, char32_t letter) {
    if (letter >= 0x80 || name.size() >= qv_match::longest_name) return false;
    std::string longer = name + static_cast<char>(letter);
    // A space at the end is fine, as more may follow.
    const bool blank = letter == ' ' && !name.empty() && name.back() != ' ';
    if (!blank && qv_match::clean_name(longer) != longer) return false;
    name = std::move(longer);
    return true;
}

}  // namespace qv_game
