#include "qv_game/cli/options.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <iterator>

#include "qv_base/invariant.hpp"

namespace qv_game::cli {

namespace {

// The help, from its top.
struct Section {
    std::string_view heading;
    std::vector<std::string_view> ids;
};
const std::vector<Section>& sections() {
    static const std::vector<Section> all{
        {"Кадр и окно", {"shot", "frames", "window", "size", "fx", "backend", "adapter", "view", "timeout"}},
        {"Обложка и картинки меню", {"poster", "slogan", "no_text", "hero", "facing", "card", "ability_picture"}},
        {"Что показать", {"scene", "seed", "race", "seat", "seed_entry", "running", "creation", "damage_flash"}},
        {"Сверка двух сборок", {"dump_schedule", "dump_assets", "dump_entities", "serial_update"}},
        {"Матч",
         {"pilots", "mode", "cube", "teams", "chapter", "step", "chapters_done", "arena", "at_tick", "autopilot",
          "follow"}},
        {"Как выглядит матч",
         {"debug_bots", "fog", "fps_limit", "graphics", "settings", "pause", "ability_cards", "turn_dialog", "fast",
          "capsules", "old_light", "wide_light", "old_surfaces", "surfaces", "grounds", "props", "show_forms",
          "effects"}},
        {"Что делает боец игрока", {"hold", "ability", "ult_charge", "show_crosshair"}},
        {"Телефон", {"phone", "arrange", "touch_layout", "phone_scroll", "phone_keyboard"}},
        {"Камера, язык и сцены", {"show_fps", "camera", "first_person", "lang", "stage"}},
        {"Печать и ролики",
         {"print_timeline", "print_events", "film", "film_frames", "film_fps", "film_sheet", "film_sheet_step",
          "film_from", "film_to", "film_check", "film_events", "film_map", "film_ms", "film_json", "film_step",
          "film_things"}},
        {"Звук", {"mute", "census", "volume", "audio_log"}},
        {"Меню",
         {"menu", "no_menu", "benchmark", "no_fps_limit", "probe", "menu_focus", "menu_fighters", "menu_look",
          "menu_update", "menu_exit", "no_update_check"}},
        {"Реплей и настройки матча", {"replay", "config", "plain"}},
        {"Просмотр моделей и неба",
         {"model", "lod", "clip", "upper", "blend", "anim_time", "weapon", "look", "sky_fov"}},
        {"Сеть", {"net",           "net_place",  "net_host",         "net_room_size",    "net_join",
                  "net_code",      "net_create", "net_rooms",        "net_pick_room",    "net_name",
                  "net_private",   "net_race",   "net_start_at",     "net_wait",         "net_build",
                  "short_match",   "net_freeze", "net_shot_waiting", "net_shot_results", "net_shot_host",
                  "net_rejoin",    "net_ticket", "net_cut",          "net_quit_at",      "net_rejoin_timeout",
                  "net_shot_state"}}};
    return all;
}

}  // namespace

std::vector<Option> all_options() {
    std::vector<Option> all, ordered;
    for (auto group : {picture_options, scene_options, dump_options, match_options, view_options, page_options,
                       film_options, net_options, machine_options, model_options, sky_options})
        std::ranges::move(group(), std::back_inserter(all));
    for (const auto& [heading, ids] : sections())
        for (const std::string_view id : ids) {
            const auto option = std::ranges::find(all, id, &Option::id);
            qv_base::invariant(option != all.end(), "the help names options that there are");
            ordered.push_back(*option);
            ordered.back().heading = heading;
        }
    qv_base::invariant(ordered.size() == all.size(), "every option has its place in the help");
    return ordered;
}

std::optional<float> decimal(std::string_view typed) {
    std::string digits(typed);
    std::ranges::replace(digits, ',', '.');
    float number = 0;
    auto [end, fault] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    if (fault != std::errc() || end != digits.data() + digits.size()) return {};
    return number;
}

bool is_png(const std::filesystem::path& file) {
    std::string ending = file.extension().string();
    for (char& c : ending)
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c + 32);
    return ending == ".png";
}

std::string not_in_range(std::string_view typed, std::string_view lowest, std::string_view highest) {
    return fmt::format("«{}» — не целое число от {} до {}", typed, lowest, highest);
}

std::string not_a_word(std::string_view typed, std::span<const Word> words) {
    std::string all;
    for (const Word& word : words) all.append(all.empty() ? "" : ", ").append(word.word);
    return fmt::format("«{}» — нет такого слова; есть: {}", typed, all);
}

}  // namespace qv_game::cli
