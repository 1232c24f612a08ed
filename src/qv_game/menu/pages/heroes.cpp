#include "qv_game/menu/pages/heroes.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_base/log.hpp"
#include "qv_film/words.hpp"
#include "qv_game/hud/hints.hpp"
#include "qv_game/menu/hero_texts.hpp"
#include "qv_game/menu/pages/cards.hpp"
#include "qv_game/menu/pages/main_list.hpp"
#include "qv_game/words.hpp"
#include "qv_show/biomes.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/config/tutorial.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace qv_game {

using qv_show::Page;

namespace {

constexpr qv_base::Log log{"qv_game::menu"};

constexpr int races = qv_sim::config::race_count;

std::span<const qv_match::LookSlot> slots_of(std::size_t race) {
    return qv_match::looks().slots_of(static_cast<Race>(race));
}

Reply dress(HeroSelect& page, Choices& choices, std::size_t slot, int step) {
    page.slot = slot;
    qv_match::looks().pick(choices.settings.looks, static_cast<Race>(page.race), slot, step);
    choices.keep();
    return {.sound = select_sound};
}

std::optional<Reply> take_looks(HeroSelect& page, Choices& choices, const Action& action) {
    const auto count = static_cast<int>(slots_of(page.race).size());
    switch (action.act) {
        case Act::up:
        case Act::down:
            page.slot = static_cast<std::size_t>(stepped(static_cast<int>(*page.slot), way_of(action.act), count));
            return Reply{.sound = move_sound};
        case Act::left:
        case Act::right: return dress(page, choices, *page.slot, way_of(action.act));
        case Act::enter:
        case Act::look:
        case Act::back: page.slot.reset(); return Reply{.sound = back_sound};
        default: return std::nullopt;
    }
}

Reply start(HeroSelect& page, Choices& choices) {
    choices.hero = choices.settings.hero = static_cast<Race>(page.race);
    choices.keep();
    if (page.in_room) {
        log.info("menu: the hero {} for the network room", qv_film::word_of(static_cast<Race>(page.race)));
        return {.sound = select_sound, .requests = {choose_race(choices)}, .closes = true};
    }
    qv_film::Scenario scenario = choices.scenario(page.mode);
    scenario.chapter = page.chapter;
    scenario.step = page.step;
    const bool seeded = qv_sim::config::traits_of(page.mode).multiplayer;
    if (seeded && !choices.seed.empty() && choices.settings.new_seed_after_match) choices.randomize_seed();
    page.begins = true;
    return {.sound = select_sound, .requests = {StartMatch{scenario}}};
}

std::string_view start_word(const HeroSelect& page) { return page.in_room ? "hero.done" : "hero.fight"; }

std::string hint_of(const HeroSelect& page, bool fingers) {
    if (fingers) return say("phone.hint.hero", words(start_word(page)));
    return say(slots_of(page.race).empty() ? "menu.hint.hero.plain" : "menu.hint.hero",
               words(page.in_room ? "hero.enter.done" : "hero.enter.fight"));
}

}  // namespace

HeroSelect hero_select(const Choices& choices, GameMode mode) {
    return {.mode = mode, .race = static_cast<std::size_t>(choices.hero.value_or(Race::Humans))};
}

std::optional<Reply> take(HeroSelect& page, Choices& choices, const Action& action) {
    if (page.slot)
        if (auto reply = take_looks(page, choices, action)) return reply;
    const auto select = [&](int race) {
        return Reply{.sound = std::exchange(page.race, static_cast<std::size_t>(race)) != page.race ? move_sound : ""};
    };
    const int race = static_cast<int>(page.race);
    switch (action.act) {
        case Act::up:
        case Act::down: return select((race + races / 2) % races);
        case Act::left:
        case Act::right: return select(stepped(race, way_of(action.act), races));
        case Act::look:
            if (slots_of(page.race).empty()) return Reply{.sound = error_sound};
            page.slot = 0;
            return Reply{.sound = select_sound};
        case Act::enter: return start(page, choices);
        case Act::back: return Reply{.sound = back_sound, .closes = true};
        case Act::click: {
            const std::size_t row = action.at.row;
            if (row == qv_show::hero_back) return take(page, choices, {Act::back});
            if (row == qv_show::hero_fight) return start(page, choices);
            if (row == qv_show::hero_looks) return take(page, choices, {Act::look});
            if (row >= qv_show::hero_slot) {
                if (action.at.index == 0) return page.slot = row - qv_show::hero_slot, Reply{.sound = move_sound};
                return dress(page, choices, row - qv_show::hero_slot, action.at.index == 1 ? -1 : 1);
            }
            page.slot.reset();
            return select(static_cast<int>(row));
        }
        case Act::point: return Reply{};
        default: return std::nullopt;
    }
}

qv_show::HeroesView view(const HeroSelect& page, const Choices& choices) {
    const Hero& hero = hero_of(static_cast<Race>(page.race));
    qv_show::HeroesView shown{.title = say("hero.title"),
                              .subtitle = page.in_room ? "" : mode_line(choices, page.mode, choices.duo),
                              .back = say("menu.back"),
                              .hint = hint_of(page, choices.fingers),
                              .fight = say(page.begins ? "hero.loading" : start_word(page)),
                              .looks = say("hero.looks"),
                              .looks_title = say("hero.looks.title"),
                              .done = say("hero.done"),
                              .not_played = say("hero.not_played"),
                              .chosen = page.race,
                              .name = hero.name.now(),
                              .team = hero.title.now(),
                              .about = hero.about.now(),
                              .ult_name = hero.ult_name.now()};
    const auto& catalog = qv_match::looks();
    for (int i = 0; i < races; ++i) {
        const auto race = static_cast<Race>(i);
        const qv_match::Look look = catalog.look_of(choices.settings.looks, race);
        shown.races.push_back(
            {.name = hero_of(race).name.now(),
             .avatar = choices.picture(
                 catalog.avatar_of(look, race).value_or(fmt::format("menu/avatars/{}.png", qv_film::word_of(race)))),
             .colour = qv_show::race_colour(race)});
    }
    const auto biome = choices.rules->config->races.race(static_cast<Race>(page.race)).home_biome;
    const std::string_view home = named("biome", qv_show::look_of(biome).name);
    shown.facts = {{say("hero.strengths"), hero.strengths.now()},
                   {fmt::format("{} · {}", words("hero.ult"), hero.ult_name.now()), hero.ult.now()},
                   {fmt::format("{} · {}", words("hero.home"), home), hero.home.now()}};
    shown.has_looks = !slots_of(page.race).empty();
    if (!page.slot) return shown;
    shown.slot = *page.slot;
    const qv_match::Look look = catalog.look_of(choices.settings.looks, static_cast<Race>(page.race));
    const auto slots = slots_of(page.race);
    const auto named_now = [](const qv_match::LookTitle& title) {
        return current_language() == Language::russian ? title.ru : title.en;
    };
    for (std::size_t i = 0; i < slots.size(); ++i)
        shown.slots.push_back(
            {named_now(slots[i].title), named_now(slots[i].variants[slots[i].variant_of(look, i)].title)});
    return shown;
}

// ---- the tutorial

namespace {

const std::vector<qv_sim::config::Chapter>& chapters(const Choices& choices) {
    return choices.rules->config->modes.tutorial.course->chapters;
}

bool is_done(const Choices& choices, const qv_sim::config::Chapter& chapter) {
    const auto& progress = choices.settings.tutorial;
    return progress && std::ranges::count(progress->done, chapter.id) > 0;
}

std::optional<std::uint16_t> last_played(const Choices& choices) {
    const auto& all = chapters(choices);
    const auto& progress = choices.settings.tutorial;
    if (!progress || !progress->last) return {};
    const auto last = std::ranges::find(all, progress->last->chapter, &qv_sim::config::Chapter::id);
    if (last == all.end()) return {};
    return static_cast<std::uint16_t>(last - all.begin());
}

}  // namespace

CourseStart start_of(const Chapters& page, const Choices& choices) {
    if (page.row > 0) return {.chapter = static_cast<std::uint16_t>(page.row - 1)};
    const auto next = next_chapter(choices);
    const auto last = last_played(choices);
    if (!last || next != last) return {.chapter = next.value_or(0)};
    const std::uint32_t step = choices.settings.tutorial->last->step;
    return {*last, step < chapters(choices)[*last].steps.size() ? static_cast<std::uint16_t>(step) : std::uint16_t{0}};
}

std::optional<std::uint16_t> next_chapter(const Choices& choices) {
    const auto& all = chapters(choices);
    const std::size_t from = last_played(choices).value_or(0);
    for (std::size_t i = 0; i < all.size(); ++i)
        if (const std::size_t next = (from + i) % all.size(); !is_done(choices, all[next]))
            return static_cast<std::uint16_t>(next);
    return {};
}

std::optional<Reply> take(Chapters& page, Choices& choices, const Action& action) {
    const int count = static_cast<int>(chapters(choices).size()) + 1;
    switch (action.act) {
        case Act::up:
        case Act::down: page.row = stepped(page.row, way_of(action.act), count); return Reply{.sound = move_sound};
        case Act::enter: return Reply{.sound = select_sound, .opens = Page::heroes};
        case Act::back: return Reply{.sound = back_sound, .closes = true};
        case Act::point:
        case Act::click: {
            if (action.at.row == count) return action.act == Act::click ? take(page, choices, {Act::back}) : Reply{};
            const bool moved = std::exchange(page.row, action.at.row) != action.at.row;
            if (action.act == Act::click) return take(page, choices, {Act::enter});
            return Reply{.sound = moved ? move_sound : ""};
        }
        default: return std::nullopt;
    }
}

qv_show::ChaptersView view(const Chapters& page, const Choices& choices) {
    qv_show::ChaptersView shown{.title = say("tut.title"),
                                .subtitle = say("tut.subtitle"),
                                .back = say("menu.back"),
                                .hint = say(choices.fingers ? "tut.phone_hint" : "tut.hint"),
                                .focus = static_cast<std::size_t>(page.row),
                                .abilities = view(Cards{}, choices).cards};
    if (!choices.fingers) {
        for (const std::string_view action : {"Move", "Run", "Jump", "Crouch", "Fire", "Weapon", "Reload", "Strike",
                                              "Grenade", "Ultimate", "Overview", "View", "Wave"})
            shown.keys.append(shown.keys.empty() ? "" : " · ").append(key_hint(action));
        shown.abilities_title = key_hint("Ability");
    }
    const auto& all = chapters(choices);
    const CourseStart next = start_of({}, choices);
    shown.rows.push_back(
        {say("tut.continue"), say("tut.continue_line", translate(all[next.chapter].title), next.step + 1)});
    for (const auto& chapter : all)
        shown.rows.push_back({translate(chapter.title),
                              chapter.steps.size() == 1 ? say("tut.one_step") : say("tut.steps", chapter.steps.size()),
                              is_done(choices, chapter)});
    return shown;
}

}  // namespace qv_game
