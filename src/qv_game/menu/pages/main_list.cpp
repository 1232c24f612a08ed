#include "qv_game/menu/pages/main_list.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_base/build.hpp"
#include "qv_game/hud/lines.hpp"
#include "qv_game/words.hpp"
#include "qv_sim/config/guardian.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"

namespace qv_game {

using qv_show::Page;
using qv_show::PlayRow;

namespace {

struct Section {
    std::string_view name, note, phone_note;
    Page opens;
};
constexpr Section sections[] = {
    {"menu.section.play", "menu.section.play.note", "phone.note.play", Page::play_setup},
    {"menu.section.network", "LAN · IP", "LAN · IP", Page::network},
    {"menu.section.campaign", "menu.section.campaign.note", "menu.section.campaign.note", Page::heroes},
    {"menu.section.tutorial", "menu.section.tutorial.note", "menu.section.tutorial.note", Page::chapters},
    {"menu.section.training", "menu.section.training.note", "menu.section.training.note", Page::heroes},
    {"menu.section.settings", "menu.section.settings.note", "phone.note.settings", Page::settings},
    {"menu.section.quit", "menu.section.quit.note", "", Page::none},
};
constexpr int section_count = std::size(sections);
static_assert(section_count == MainList::quit + 1);  // by number

Reply type_name(Choices& choices, const Action& action) {
    std::string& name = choices.settings.name;
    const bool added = action.act == Act::type && add_to_name(name, action.letter);
    const bool removed = action.act != Act::type && !name.empty();
    if (removed) action.act == Act::erase ? name.pop_back() : name.clear();
    if (!added && !removed) return {.sound = error_sound};
    choices.keep_name();
    return {.sound = added ? digit_sound : back_sound};
}

}  // namespace

std::optional<Reply> take(MainList& page, Choices& choices, const Action& action) {
    switch (action.act) {
        case Act::up:
        case Act::down:
            page.focus = stepped(page.focus + 1, way_of(action.act), section_count + 1) - 1;
            page.takes_letters = page.focus < 0;
            return Reply{.sound = move_sound};
        case Act::point:
        case Act::click: {
            const int at = action.at.row - 1;
            const bool moved = std::exchange(page.focus, at) != at;
            if (action.act == Act::click) page.takes_letters = at < 0;
            if (action.act == Act::click && at >= 0) return take(page, choices, {Act::enter});
            return Reply{.sound = moved ? move_sound : ""};
        }
        case Act::enter:
            if (page.focus < 0 || page.takes_letters) {  // ends the name, wherever the mouse is
                page.focus = -1;
                return take(page, choices, {Act::down});
            }
            // Esc, which is easily hit by accident, always asks first. This item only asks if it would end a match of
            // friends.
            if (sections[page.focus].opens == Page::none) {
                if (choices.net.serves_friends) return Reply{.sound = select_sound, .opens = Page::exit_question};
                return Reply{.sound = back_sound, .requests = {Quit{}}};
            }
            return Reply{.sound = select_sound, .opens = sections[page.focus].opens};
        case Act::back: return Reply{.sound = select_sound, .opens = Page::exit_question};
        case Act::type:
        case Act::erase:
        case Act::clear:
            if (page.focus >= 0 && !page.takes_letters) return std::nullopt;
            page.takes_letters = true;
            return type_name(choices, action);
        default: return std::nullopt;
    }
}

qv_show::MainListView view(const MainList& page, const Choices& choices) {
    qv_show::MainListView shown{.subtitle = fmt::format("{} · v{}", words("menu.subtitle"), qv_base::build::version),
                                .name_label = say("menu.name"),
                                .hint = say(choices.fingers  ? page.focus < 0 ? "phone.hint.name" : "phone.hint.main"
                                            : page.focus < 0 ? "menu.hint.name"
                                                             : "menu.hint.main"),
                                .focus = page.focus};
    const std::string& name = choices.settings.name;
    const bool typing = (page.focus < 0 || page.takes_letters) && current_hands() == Hands::keys;
    if (!name.empty())
        shown.name = {typing ? name + "_" : name};
    else
        shown.name = {typing ? say("menu.name.type", "Player") : "Player", true};
    shown.name.typing = typing;
    for (const Section& section : sections)
        shown.sections.push_back({say(section.name), say(choices.fingers ? section.phone_note : section.note)});
    return shown;
}

// ---- play

namespace {

constexpr int play_rows = 7;

Reply set(auto& value, int to, int count) {
    if (to < 0 || to >= count) return {.sound = error_sound};
    value = static_cast<std::remove_reference_t<decltype(value)>>(to);
    return {.sound = select_sound};
}

Reply choose(Choices& choices, PlayRow row, int to) {
    if (row == PlayRow::cube) return set(choices.cube, to, 3);
    if (row == PlayRow::mode) return set(choices.mode, to, static_cast<int>(choices.modes.size()));
    if (row == PlayRow::teams) return set(choices.duo, to, 2);
    if (row == PlayRow::bots) return set(choices.bots, to, 3);
    return {.sound = error_sound};
}
int value(const Choices& choices, PlayRow row) {
    if (row == PlayRow::cube) return choices.cube;
    if (row == PlayRow::mode) return choices.mode;
    return row == PlayRow::teams ? choices.duo : choices.bots;
}

Reply type_seed(Choices& choices, const Action& action) {
    std::string& seed = choices.seed;
    if (action.act == Act::type) {
        if (action.letter < '0' || action.letter > '9') return {.sound = error_sound};
        if (choices.seed_is_random) seed.clear();
        if (seed.size() >= 10) return {.sound = error_sound};
        seed += static_cast<char>(action.letter);
    } else {
        if (seed.empty()) return {.sound = error_sound};
        action.act == Act::erase ? seed.pop_back() : seed.clear();
    }
    choices.seed_is_random = false;
    return {.sound = action.act == Act::type ? digit_sound : action.act == Act::erase ? back_sound : select_sound};
}

Reply click(PlaySetup& page, Choices& choices, const Action& action) {
    const std::size_t index = action.at.index;
    if (page.row == PlayRow::start || page.row == PlayRow::back) return *take(page, choices, {Act::enter});
    if (index == 0 || (page.row == PlayRow::seed && index == qv_show::seed_field)) return {.sound = move_sound};
    if (page.row != PlayRow::seed) return choose(choices, page.row, static_cast<int>(index) - 1);
    if (index == qv_show::random_chip) {
        choices.randomize_seed();
    } else {
        choices.settings.new_seed_after_match = !choices.settings.new_seed_after_match;
        choices.keep();
    }
    return {.sound = select_sound};
}

}  // namespace

std::string mode_line(const Choices& choices, GameMode mode, bool duo) {
    const auto& config = *choices.rules->config;
    if (mode == GameMode::Tutorial) return {};
    if (qv_sim::config::traits_of(mode).one_player) return say("mode.line.nobody");
    const std::string own = fmt::format("mode.line.{}", config.modes.key(mode));
    if (qv_sim::config::traits_of(mode).by_kills && words(own) == own) {
        const auto& rules = config.modes.deathmatch;
        const std::string kills =
            rules.kills <= 12 ? say(fmt::format("count.{}", rules.kills)) : fmt::to_string(rules.kills);
        return fmt::format("{} · {} · {}", say("mode.line.kills", kills), say("unit.min", rules.time_limit / 3600),
                           say("mode.line.respawn", say("unit.s", rules.respawn / 60)));
    }
    if (mode != GameMode::BattleRoyale) return say(own);
    return fmt::format("{} · {} · {}", words(duo ? "mode.line.last_pair" : "mode.line.last_alive"),
                       words(duo ? "menu.duo.line" : "mode.line.one_life"), words("mode.line.dark"));
}

std::string cube_line(const Choices& choices, GameMode mode, int size) {
    const std::string rooms = say("menu.cube.rooms", 6 * size * size);
    const bool guarded = qv_sim::config::traits_of(mode).guardians && size >= choices.rules->config->guardian.min_cube;
    return guarded ? fmt::format("{} · {}", rooms, words("battle.guardian")) : rooms;
}

std::optional<Reply> take(PlaySetup& page, Choices& choices, const Action& action) {
    const bool teams = qv_sim::config::traits_of(choices.modes[choices.mode]).largest_team > 1;
    switch (action.act) {
        case Act::up:
        case Act::down: {
            const auto next = [&](PlayRow row) {
                return static_cast<PlayRow>(stepped(static_cast<int>(row), way_of(action.act), play_rows));
            };
            page.row = next(page.row);
            if (page.row == PlayRow::teams && !teams) page.row = next(page.row);
            page.takes_letters = page.row == PlayRow::seed;
            return Reply{.sound = move_sound};
        }
        case Act::left:
        case Act::right: return choose(choices, page.row, value(choices, page.row) + way_of(action.act));
        case Act::enter:
            if (page.row == PlayRow::back && !page.takes_letters) return take(page, choices, {Act::back});
            return Reply{.sound = select_sound, .opens = Page::heroes};
        case Act::back: return Reply{.sound = back_sound, .closes = true};
        case Act::point:
        case Act::click: {
            const auto row = static_cast<PlayRow>(action.at.row);
            const bool moved = std::exchange(page.row, row) != row;
            if (action.act == Act::point) return Reply{.sound = moved ? move_sound : ""};
            page.takes_letters = row == PlayRow::seed;
            return click(page, choices, action);
        }
        case Act::type:
        case Act::erase:
            if (page.row != PlayRow::seed && !page.takes_letters) return std::nullopt;
            page.takes_letters = true;
            return type_seed(choices, action);
        case Act::clear: return type_seed(choices, action);
        default: return std::nullopt;
    }
}

qv_show::PlaySetupView view(const PlaySetup& page, const Choices& choices) {
    qv_show::PlaySetupView shown{.title = say("menu.play.title"),
                                 .subtitle = say("menu.play.subtitle"),
                                 .back = say("menu.back"),
                                 .start = say("menu.row.start"),
                                 .start_key = std::string(key_for("Next")),
                                 .hint = say(choices.fingers ? "phone.hint.play" : "menu.hint.play"),
                                 .labels = {say("menu.row.cube"), say("menu.row.mode"), say("menu.row.teams"),
                                            say("menu.row.bots"), say("menu.row.seed")},
                                 .teams = {say("menu.teams.solo"), say("menu.teams.duo")},
                                 .bots = {say("menu.bots.easy"), say("menu.bots.normal"), say("menu.bots.hard")},
                                 .mode_note = mode_line(choices, choices.modes[choices.mode], choices.duo),
                                 .seed_note = say("menu.seed.note"),
                                 .random = say("menu.random"),
                                 .new_seed = say("menu.seed.new"),
                                 .new_seed_on = choices.settings.new_seed_after_match,
                                 .teams_shown = qv_sim::config::traits_of(choices.modes[choices.mode]).largest_team > 1,
                                 .cube = choices.cube,
                                 .mode = choices.mode,
                                 .team = choices.duo,
                                 .bot = choices.bots,
                                 .focus = static_cast<int>(page.row)};
    for (int size = 2; size <= 4; ++size)
        shown.cubes.push_back({fmt::format("{0}×{0}×{0}", size), cube_line(choices, choices.modes[choices.mode], size),
                               choices.picture(fmt::format("menu/cube{}.png", size))});
    for (const GameMode mode : choices.modes) shown.modes.push_back(translate(choices.rules->config->modes.name(mode)));
    const bool typing = (page.row == PlayRow::seed || page.takes_letters) && current_hands() == Hands::keys;
    if (!choices.seed.empty())
        shown.seed = {typing ? choices.seed + "_" : choices.seed};
    else
        shown.seed = {typing ? say("menu.seed.type", words("menu.seed.random")) : say("menu.seed.random"), true};
    shown.seed.typing = typing;
    return shown;
}

}  // namespace qv_game
