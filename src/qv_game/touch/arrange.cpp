#include "qv_game/touch/arrange.hpp"

#include <algorithm>
#include <cmath>

#include "qv_game/words.hpp"

namespace qv_game {

using engine::window::Touch;
using enum Touch::Stage;

namespace {

constexpr std::size_t smaller = 4, larger = 5, reset = 6, done = 7;
constexpr int step = 10;  // percent

constexpr std::string_view names[touch_button_count] = {"edit.joystick",
                                                        "key.the fire button",
                                                        "key.the fire button",
                                                        "key.the Jump button",
                                                        "key.the Crouch button",
                                                        "key.the Reload button",
                                                        "key.the Strike button",
                                                        "key.the Scope button",
                                                        "key.the ability button",
                                                        "edit.ult",
                                                        "edit.grenade",
                                                        "edit.weapons",
                                                        "edit.map",
                                                        "key.the View button",
                                                        "key.the hand button"};
// All others show their pictures.
constexpr bool is_labelled(std::size_t button) { return names[button].starts_with("edit."); }

Vec2 middle_of(const Rect& place) { return {place.left + place.width / 2, place.top + place.height / 2}; }

// The built-in arrangement never changes; a player's begins as a copy of it.
Arrangement* own(const Arrange& page, Choices& choices) {
    TouchChoice& touch = choices.settings.touch;
    if (touch.chosen == 0) return nullptr;
    auto& arrangement = touch.own[touch.chosen - 1u];
    if (!arrangement) arrangement = *page.usual;
    return &*arrangement;
}

Reply resize(Arrange& page, Choices& choices, int by) {
    Arrangement* arrangement = page.picked ? own(page, choices) : nullptr;
    if (!arrangement) return {.sound = error_sound};
    std::uint8_t& size = (*arrangement)[static_cast<std::size_t>(*page.picked)].size;
    const std::uint8_t to = clamped_size(*page.picked, size + by);
    if (to == size) return {.sound = error_sound};
    size = to;
    choices.keep();
    return {.sound = select_sound};
}

std::optional<TouchButton> under(const Arrangement& arrangement, const TouchArea& area, Vec2 at) {
    for (std::size_t i = touch_button_count; i-- > 0;)
        if (place_of(area, arrangement, static_cast<TouchButton>(i)).holds(at)) return static_cast<TouchButton>(i);
    return {};
}

}  // namespace

const Arrangement& current_arrangement(const TouchChoice& touch, const TouchArea& area) {
    const bool is_own = touch.chosen > 0 && touch.own[touch.chosen - 1u];
    return is_own ? *touch.own[touch.chosen - 1u] : default_arrangement(area);
}

std::optional<Reply> take(Arrange& page, Choices& choices, const Action& action) {
    if (action.act == Act::back || (action.act == Act::click && action.at.row == done))
        return Reply{.sound = back_sound, .closes = true};
    if (action.act != Act::click) return std::nullopt;
    TouchChoice& touch = choices.settings.touch;
    switch (action.at.row) {
        case smaller: return resize(page, choices, -step);
        case larger: return resize(page, choices, step);
        case reset:
            if (touch.chosen == 0) return Reply{.sound = error_sound};
            touch.own[touch.chosen - 1u].reset();
            break;
        default: touch.chosen = static_cast<std::uint8_t>(action.at.row);
    }
    page.picked.reset();
    choices.keep();
    return Reply{.sound = select_sound};
}

void drag(Arrange& page, Choices& choices, std::span<const Touch> touches, const TouchArea& area) {
    page.usual = &default_arrangement(area);
    const auto now = [&]() -> const Arrangement& { return current_arrangement(choices.settings.touch, area); };
    for (const Touch& touch : touches) {
        auto finger = std::ranges::find(page.down, touch.finger, &Arrange::Finger::number);
        if (touch.stage == began && finger == page.down.end()) {
            if (page.down.empty()) {
                page.picked = under(now(), area, touch.position);
                if (page.picked) page.grip = middle_of(place_of(area, now(), *page.picked)) - touch.position;
            }
            page.down.push_back({touch.finger, touch.position});
            if (page.down.size() == 2 && page.picked) {
                page.apart = length(page.down[1].at - page.down[0].at);
                page.size = now()[static_cast<std::size_t>(*page.picked)].size;
            }
            continue;
        }
        if (finger == page.down.end()) continue;
        const bool moved = finger->at != touch.position;
        finger->at = touch.position;
        Arrangement* arrangement = page.picked && moved ? own(page, choices) : nullptr;
        if (arrangement) {
            TouchPlace& place = (*arrangement)[static_cast<std::size_t>(*page.picked)];
            if (page.down.size() >= 2 && page.apart > 0) {
                const float wide = length(page.down[1].at - page.down[0].at) / page.apart;
                place.size =
                    clamped_size(*page.picked, static_cast<int>(std::lround(wide * static_cast<float>(page.size))));
            } else if (page.down.size() == 1) {
                place = place_at(area, *page.picked, place.size, touch.position + page.grip);
            }
        }
        if (touch.stage != ended && touch.stage != cancelled) continue;
        page.down.erase(finger);
        // When one of two fingers is lifted, the other doesn't go on dragging.
        if (!page.down.empty()) page.down.clear();
        if (choices.settings.touch.chosen > 0) choices.keep();
    }
}

qv_show::phone::ArrangeView view(const Arrange& page, const Choices& choices, const TouchArea& area) {
    const TouchChoice& touch = choices.settings.touch;
    const Arrangement& arrangement = current_arrangement(touch, area);
    qv_show::phone::ArrangeView shown{.safe = area.safe};
    for (std::size_t i = 0; i < touch_button_count; ++i) {
        using enum TouchButton;
        const auto button = static_cast<TouchButton>(i);
        const bool angular =
            button == joystick || button == ability || button == grenade || button == weapons || button == map;
        shown.frames[i] = {.place = place_of(area, arrangement, button),
                           .label = is_labelled(i) ? say(names[i]) : "",
                           .round = !angular,
                           .picked = page.picked == button};
    }
    constexpr std::string_view choice_keys[] = {"edit.default", "edit.layout1", "edit.layout2", "edit.layout3"};
    for (std::size_t i = 0; i < 4; ++i) shown.items[i] = {say(choice_keys[i]), touch.chosen == i};
    const bool fixed = touch.chosen == 0;
    shown.items[smaller] = {"−", false, !fixed && page.picked};
    shown.items[larger] = {"+", false, !fixed && page.picked};
    shown.items[reset] = {say("edit.reset"), false, !fixed};
    shown.items[done] = {say("edit.done")};
    if (fixed)
        shown.hint = say("edit.fixed");
    else if (page.picked) {
        const auto picked = static_cast<std::size_t>(*page.picked);
        const std::string_view name = names[picked];
        shown.hint = say("edit.picked", name.starts_with("key.") ? named("key", name.substr(4)) : words(name),
                         clamped_size(*page.picked, arrangement[picked].size));
    } else
        shown.hint = say("edit.note");
    return shown;
}

}  // namespace qv_game
