#include "qv_game/menu/pages/settings.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <utility>

#include "engine/render/scene.hpp"
#include "qv_base/table.hpp"
#include "qv_game/words.hpp"

namespace qv_game {

using qv_show::Page;

namespace {

// The rows of a tab; every tab ends with two buttons. A phone has no window, but touch buttons to arrange.
std::vector<SettingsRow> rows_of(std::size_t tab, bool fingers) {
    std::vector<SettingsRow> rows;
    for (std::size_t i = 0; i < value_row_count; ++i) {
        const auto row = static_cast<SettingsRow>(i);
        const auto stands_on = rule_of(row).tab;
        const bool here = fingers ? stands_on == static_cast<SettingsTab>(tab) && row != SettingsRow::window
                                  : (stands_on == SettingsTab::game) == (tab == 1);
        if (here) rows.push_back(row);
    }
    if (fingers && tab == 2) rows.push_back(SettingsRow::controls);
    rows.insert(rows.end(), {SettingsRow::reset, SettingsRow::back});
    return rows;
}
std::size_t tab_count(const Choices& choices) { return choices.fingers ? 3 : 2; }

Reply open_tab(SettingsPage& page, const Choices& choices, std::size_t tab) {
    page.tab = tab;
    page.row = rows_of(tab, choices.fingers).front();
    return {.sound = select_sound};
}

Reply choose_value(Choices& choices, SettingsRow row, int value) {
    const auto before = choices.settings.levels;
    if (value < 0 || !choices.settings.choose(row, static_cast<std::uint8_t>(value))) return {.sound = error_sound};
    if (choices.settings.levels == before) return {.sound = select_sound};
    set_language(choices.settings.language());
    choices.keep();
    return {.sound = select_sound};
}

void reset(Choices& choices, std::size_t tab) {
    const Levels usual = choices.settings.usual();
    for (const SettingsRow row : rows_of(tab, choices.fingers))
        if (row > SettingsRow::preset && row < SettingsRow::reset && row != SettingsRow::language)
            choices.settings.choose(row, value_of(usual, row));
    choices.keep();
}

std::string usual_preset(const Choices& choices) {
    return value_texts(SettingsRow::preset)[static_cast<std::size_t>(choices.settings.card.preset)];
}

// What Reset restores on the game's tab.
std::string usual_game(const Choices& choices) {
    const Levels usual = choices.settings.usual();
    const auto usual_text = [&](SettingsRow row) { return value_texts(row)[value_of(usual, row)]; };
    return fmt::format("{} · {}", usual_text(SettingsRow::camera), usual_text(SettingsRow::sensitivity));
}

std::string hint_of(const Choices& choices, SettingsRow row) {
    const Levels levels = choices.settings.now();
    if (row == SettingsRow::shadows && levels.lighting == 0) return say("set.hint.shadows.needs");
    if (row == SettingsRow::reset) return say("set.hint.reset", say("set.card_preset", usual_preset(choices)));
    const SettingsRule& rule = rule_of(row);
    const auto& hints = choices.fingers && !rule.phone_hints.empty() ? rule.phone_hints : rule.hints;
    const auto hint = hints[std::min<std::size_t>(value_of(levels, row), hints.size() - 1)];
    return row == SettingsRow::fog ? say(hint, static_cast<int>(engine::render::Haze{}.end))
                                   : say(hint, frame_limit(levels));
}

constexpr int slider_steps = 31;

}  // namespace

std::optional<Reply> take(SettingsPage& page, Choices& choices, const Action& action) {
    const std::vector<SettingsRow> rows = rows_of(page.tab, choices.fingers);
    const int now = value_of(choices.settings.now(), page.row);
    switch (action.act) {
        case Act::up:
        case Act::down: {
            const auto at = static_cast<int>(std::ranges::find(rows, page.row) - rows.begin());
            page.row = rows[static_cast<std::size_t>(stepped(at, way_of(action.act), static_cast<int>(rows.size())))];
            return Reply{.sound = move_sound};
        }
        case Act::look: return open_tab(page, choices, (page.tab + 1) % tab_count(choices));
        case Act::left:
        case Act::right: return choose_value(choices, page.row, now + way_of(action.act));
        case Act::enter: {
            if (page.row == SettingsRow::back) return Reply{.sound = back_sound, .closes = true};
            if (page.row == SettingsRow::reset) return reset(choices, page.tab), Reply{.sound = select_sound};
            if (page.row == SettingsRow::controls) return Reply{.sound = select_sound, .opens = Page::arrange};
            const int count =
                page.row == SettingsRow::preset ? custom_preset : static_cast<int>(value_texts(page.row).size());
            return choose_value(choices, page.row, (now + 1) % count);
        }
        case Act::back: return Reply{.sound = back_sound, .closes = true};
        case Act::point:
        case Act::click: {
            if (action.at.row == qv_show::settings_tab_row) {
                if (action.act == Act::point || action.at.index == page.tab) return Reply{};
                return open_tab(page, choices, action.at.index);
            }
            const auto row = static_cast<SettingsRow>(action.at.row);
            const bool moved_here = std::exchange(page.row, row) != row;
            if (action.act == Act::point) return Reply{.sound = moved_here ? move_sound : ""};
            if (row >= SettingsRow::reset) return take(page, choices, {Act::enter});
            if (action.at.index == qv_show::settings_slider)
                return choose_value(choices, row, static_cast<int>(action.share * (slider_steps - 1) + 0.5f));
            if (action.at.index == 0) return Reply{.sound = move_sound};
            return choose_value(choices, row, action.at.index - 1);
        }
        default: return std::nullopt;
    }
}

namespace {

std::string label_of(SettingsRow row) {
    const bool aims = current_hands() != Hands::keys && row == SettingsRow::sensitivity;
    return say(aims ? "phone.set.sens" : rule_of(row).title);
}

void put_phone_words(qv_show::SettingsView& shown, const SettingsPage& page, const Choices& choices) {
    const bool game = page.tab == 2;
    const Levels usual = choices.settings.usual();
    const auto usual_text = [&](SettingsRow row) { return value_texts(row)[value_of(usual, row)]; };
    shown.usual = say("phone.set.reset_line", words(game ? "set.tab.game" : "phone.set.tab.graphics"),
                      page.tab == 0 ? usual_preset(choices)
                      : game        ? usual_game(choices)
                             : fmt::format("{} · {}", usual_text(SettingsRow::frames), usual_text(SettingsRow::fov)));
    shown.hint = say(page.over_match ? "phone.set.pause" : "phone.set.hint");
    shown.tabs = {say("phone.sec.picture"), say("phone.sec.display"), say("set.tab.game")};
    shown.buttons[0] = say("phone.set.reset");
    if (!game) return;
    shown.controls_heading = say("phone.set.controls");
    shown.controls = say("set.row.controls");
    shown.controls_hint = say("set.hint.controls");
    shown.controls_row = static_cast<std::size_t>(SettingsRow::controls);
}

std::string idle_card_text(const engine::gpu::InstalledCard& card) {
    // Debian installs none of these packages by itself.
    struct Help {
        std::string_view maker, package, key;
    };
    constexpr qv_base::Table<engine::gpu::Maker, Help> helps{
        {{"NVIDIA", "nvidia-driver", "set.idle_card"},
         {"AMD", "firmware-amd-graphics", "set.idle_card.or_newer"},
         {"Intel", "firmware-misc-nonfree", "set.idle_card.or_newer"}}};
    const Help& help = helps[card.maker];
    if (card.runs) return say("set.idle_card.mesa", help.maker, "mesa-vulkan-drivers");
    return say(help.key, help.maker, help.package);
}

}  // namespace

qv_show::SettingsView view(const SettingsPage& page, const Choices& choices) {
    qv_show::SettingsView shown{
        .title = say("set.title"),
        .card = choices.card,
        .idle_card = choices.idle_card ? idle_card_text(*choices.idle_card) : "",
        .hint = say("set.hint"),
        .tabs = {say("set.tab.graphics"), say("set.tab.game")},
        .tab = page.tab,
        .buttons = {say("set.row.reset"), say("set.row.back")},
        .button_rows = {static_cast<std::size_t>(SettingsRow::reset), static_cast<std::size_t>(SettingsRow::back)},
        .focus = static_cast<std::size_t>(page.row),
        .over_match = page.over_match};
    if (page.row >= SettingsRow::reset) shown.button_hint = hint_of(choices, page.row);
    if (page.row == SettingsRow::reset && page.tab == 1) shown.button_hint = say("set.hint.reset", usual_game(choices));
    const Levels levels = choices.settings.now();
    if (choices.fingers) put_phone_words(shown, page, choices);
    for (std::size_t tab = 0; tab < shown.tabs.size(); ++tab) {
        const auto has_value = [](SettingsRow row) { return row < SettingsRow::reset; };
        const auto rows = std::ranges::count_if(rows_of(tab, choices.fingers), has_value);
        shown.most_rows = std::max(shown.most_rows, static_cast<std::size_t>(rows));
    }
    for (const SettingsRow row : rows_of(page.tab, choices.fingers)) {
        if (row >= SettingsRow::reset) break;
        qv_show::SettingsView::Row& line = shown.rows.emplace_back(
            qv_show::SettingsView::Row{.number = static_cast<std::size_t>(row),
                                       .label = label_of(row),
                                       .hint = hint_of(choices, row),
                                       .note = rule_of(row).next_match ? say("set.next_match") : "",
                                       .values = value_texts(row),
                                       .value = value_of(levels, row)});
        if (row == SettingsRow::preset && line.value != custom_preset) line.values.pop_back();
        if (row != SettingsRow::sensitivity) continue;
        line.slider = static_cast<float>(line.value) / (slider_steps - 1);
        line.values = {line.values[line.value]};
    }
    return shown;
}

}  // namespace qv_game
