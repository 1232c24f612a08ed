#include "qv_game/cli/options.hpp"

#include <fmt/format.h>
#include <iterator>

namespace qv_game::cli {

std::vector<Option> all_options() {
    std::vector<Option> all;
    for (auto group : {picture_options, scene_options, dump_options, match_options, view_options, page_options,
                       film_options, net_options, machine_options, model_options, sky_options})
        std::ranges::move(group(), std::back_inserter(all));
    return all;
}

std::optional<float> decimal(std::string_view typed) {
    float number = 0;
    auto [end, fault] = std::from_chars(typed.data(), typed.data() + typed.size(), number);
    if (fault != std::errc() || end != typed.data() + typed.size()) return {};
    return number;
}

std::string not_in_range(std::string_view typed, std::string_view lowest, std::string_view highest) {
    return fmt::format("'{}' is not a whole number from {} to {}", typed, lowest, highest);
}

std::string not_a_word(std::string_view typed, std::span<const Word> words) {
    std::string all;
    for (const Word& word : words) all.append(all.empty() ? "" : ", ").append(word.word);
    return fmt::format("'{}' is none of: {}", typed, all);
}

}  // namespace qv_game::cli
