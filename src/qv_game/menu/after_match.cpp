#include "qv_game/menu/after_match.hpp"

#include <charconv>
#include <fmt/format.h>

#include "qv_game/battle/matches.hpp"
#include "qv_game/hud/hints.hpp"
#include "qv_game/words.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_game {

namespace {

constexpr std::size_t most_digits = 10;

bool may_type(const Battle& battle) {
    const auto* host = std::get_if<qv_match::Host>(&battle.match);
    return host != nullptr && host->sim.results && !host->journal && battle.scenario.mode != GameMode::Tutorial;
}

std::string_view type(std::string& seed, Controls& controls) {
    std::string_view sound;
    for (const char letter : std::exchange(controls.text, {})) {
        const bool fits = letter >= '0' && letter <= '9' && seed.size() < most_digits;
        if (fits) seed += letter;
        sound = fits ? digit_sound : error_sound;
    }
    if (controls.take(Control::erase)) {
        sound = seed.empty() ? error_sound : back_sound;
        if (!seed.empty()) seed.pop_back();
    }
    if (controls.take(Control::clear)) {
        sound = seed.empty() ? error_sound : select_sound;
        seed.clear();
    }
    return sound;
}

}  // namespace

std::vector<Choice> choices_after(const ClientState& state) {
    using enum Control;
    const Battle& battle = *state.battle;
    const auto next = [&](std::string_view does) { return Choice{key_hint("Next", does), enter}; };
    const Choice menu{key_hint("Leave", words("end.menu")), leave};
    const auto* host = std::get_if<qv_match::Host>(&battle.match);
    if (host == nullptr) return {next(words("end.net"))};
    if (battle.film || host->script || host->journal) return {{say("end.replay_over"), {}}, menu};
    if (battle.scenario.mode == GameMode::Tutorial)
        return {next(words(is_course_done(state) ? "menu.section.play" : "end.chapter")), menu};
    if (state.seed_entry) return {next(words("end.entry")), {key_hint("Leave", words("end.back")), leave}};
    const bool known = state.launch.play() && state.launch.play()->seeded;
    std::vector<Choice> all{next(known ? say("end.next_seed", next_match(state).seed) : words("end.next"))};
    if (key_for("Seed") != no_key) all.push_back({key_hint("Seed", words("end.seed")), seed});
    all.push_back(menu);
    return all;
}

void point_at_choices(ClientState& state) {
    state.hovered.reset();
    if (!state.controls.pointer) return;
    const qv_show::Element at = qv_show::element_of(state.hud->under(*state.controls.pointer));
    const bool again = at.page == qv_show::Page::again;
    if (at.page != qv_show::Page::result && !again) return;
    state.hovered = at.row;
    if (!state.controls.take(Control::click)) return;
    const std::vector<Choice> choices = again ? std::vector{Choice{"", Control::enter}} : choices_after(state);
    if (at.row < choices.size() && choices[at.row].control)
        state.controls.all.pressed[Controls::index(*choices[at.row].control)] = true;
}

bool offers_next_match(const ClientState& state) {
    const cli::Play* play = state.launch.play();
    return play != nullptr && !play->menu && !state.unattended() && state.battle && is_player_out(*state.battle);
}

bool type_next_seed(ClientState& state) {
    Controls& controls = state.controls;
    std::optional<std::string>& seed = state.seed_entry;
    const auto hear = [&](std::string_view sound) {
        if (!sound.empty()) state.interface_sounds.push_back(sound);
    };
    if (!state.battle || !may_type(*state.battle)) {
        seed.reset();
        return false;
    }
    if (!seed) {
        if (!controls.take(Control::seed)) return false;
        seed.emplace();
        controls.text.clear();
        hear(select_sound);
        return true;
    }
    hear(type(*seed, controls));
    if (controls.take(Control::leave) || controls.take(Control::page_back)) {
        seed.reset();
        hear(back_sound);
    } else if (controls.take(Control::enter)) {
        qv_film::Scenario next = next_match(state);
        const char* end = seed->data() + seed->size();
        if (std::from_chars(seed->data(), end, next.seed).ptr != end || seed->empty()) {
            hear(error_sound);
            return true;
        }
        hear(select_sound);
        seed.reset();
        state.requests.push_back(StartMatch{next});
    }
    return true;
}

}  // namespace qv_game
