#include "qv_game/input/device.hpp"

#include <algorithm>
#include <utility>

namespace qv_game {

namespace {

// Some systems tell of a touch as if the mouse had done it, too.
constexpr float echo = 1;  // seconds

}  // namespace

void make_finger(engine::window::Input& heard) {
    using engine::window::Touch;
    constexpr std::uint64_t mouse = ~std::uint64_t{0};
    constexpr auto left = static_cast<std::size_t>(engine::window::Button::left);
    const auto buttons = std::exchange(heard.buttons, {});
    heard.motion = {};
    if (!heard.pointer) return;
    const auto touch = [&](Touch::Stage stage) { heard.touches.push_back({mouse, stage, *heard.pointer}); };
    if (buttons.pressed[left]) touch(Touch::Stage::began);
    if (buttons.held[left] && heard.pointer_moved) touch(Touch::Stage::moved);
    if (buttons.released[left]) touch(Touch::Stage::ended);
}

void follow_hands(Device& device, Menu& menu, const engine::window::Input& heard, float finger, float seconds) {
    Phone* phone = std::get_if<Phone>(&device);
    if (!heard.touches.empty()) {
        if (!phone) {
            device = Phone{.pages = {.scale = finger}};
            use_fingers(menu, true);
        } else {
            phone->untouched = 0;
        }
        return;
    }
    if (!phone || phone->asked_for) return;
    phone->untouched += seconds;
    const bool others =
        heard.keys.pressed.any() || heard.buttons.pressed.any() ||
        std::ranges::any_of(heard.pads, [](const engine::window::Pad& pad) { return pad.buttons.pressed.any(); });
    if (!others || phone->untouched < echo) return;
    device = Computer{};
    use_fingers(menu, false);
}

}  // namespace qv_game
