#include "qv_game/cli/options.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <utility>

#include "qv_base/text.hpp"

namespace qv_game::cli {

namespace {

// The sections of the help, in their order. Options are listed in the order of their tables.
struct Section {
    std::string_view heading;
    std::vector<Option> (*options)();
};
constexpr Section sections[] = {
    {"Кадр и окно", picture_options},
    {"Обложка и картинки меню", poster_options},
    {"Что показать", scene_options},
    {"Сверка двух сборок", dump_options},
    {"Матч", match_options},
    {"Как выглядит матч", view_options},
    {"Что делает боец игрока", player_options},
    {"Телефон", phone_options},
    {"Камера, язык и сцены", camera_options},
    {"Печать и ролики", film_options},
    {"Звук и перепись", sound_options},
    {"Меню", menu_options},
    {"Реплей и настройки матча", replay_options},
    {"Просмотр моделей и неба", model_options},
    {"Просмотр моделей и неба", sky_options},
    {"Сеть", net_options},
};

}  // namespace

std::vector<Option> all_options() {
    std::vector<Option> all;
    for (const auto& [heading, options] : sections)
        for (Option& option : options()) {
            option.heading = heading;
            all.push_back(std::move(option));
        }
    return all;
}

std::optional<float> decimal(std::string_view typed) {
    std::string digits(typed);
    std::ranges::replace(digits, ',', '.');
    float number = 0;
    auto [end, fault] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    if (fault != std::errc() || end != digits.data() + digits.size()) return {};
    return number;
}

bool is_png(const std::filesystem::path& file) { return qv_base::lowered(file.extension().string()) == ".png"; }

std::string not_in_range(std::string_view typed, std::string_view lowest, std::string_view highest) {
    return fmt::format("«{}» — не целое число от {} до {}", typed, lowest, highest);
}

std::string not_a_word(std::string_view typed, std::span<const Word> words) {
    std::string all;
    for (const Word& word : words) all.append(all.empty() ? "" : ", ").append(word.word);
    return fmt::format("«{}» — нет такого слова; есть: {}", typed, all);
}

}  // namespace qv_game::cli
