#include "qv_game/input/device.hpp"

#include <algorithm>
#include <utility>

namespace qv_game {

namespace {

// Some systems report a touch as a mouse event, too.
constexpr float echo = 1;  // seconds
// Smaller motions come from a mouse or a pad that nobody is using.
constexpr float nudge = 2, drift = 0.3f;

std::optional<Hands> moving(const engine::window::Input& heard) {
    if (!heard.touches.empty()) return Hands::fingers;
    const bool pad = std::ranges::any_of(heard.pads, [](const engine::window::Pad& one) {
        return one.buttons.pressed.any() || length(one.left) > drift || length(one.right) > drift;
    });
    if (pad) return Hands::pad;
    const bool keys = heard.keys.pressed.any() || heard.buttons.pressed.any() || length(heard.motion) > nudge;
    return keys ? std::optional(Hands::keys) : std::nullopt;
}

}  // namespace

void mouse_to_touch(engine::window::Input& heard) {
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

void let_go(Phone& phone, Menu& menu) {
    phone.fingers.down.clear();
    phone.pages.taps.let_go();
    if (auto* page = menu.open() ? std::get_if<Arrange>(&menu.pages.back()) : nullptr) page->down.clear();
}

void switch_device(Device& device, Menu& menu, const engine::window::Input& heard, float finger, float seconds) {
    const std::optional<Hands> now = moving(heard);
    if (Phone* phone = std::get_if<Phone>(&device)) {
        phone->untouched = now == Hands::fingers ? 0 : phone->untouched + seconds;
        if (phone->emulated || !now || phone->untouched < echo) return;
        device = Computer{};
        use_phone_pages(menu, false);
    } else if (now == Hands::fingers) {
        device = Phone{.pages = {.scale = finger}};
        return use_phone_pages(menu, true);
    }
    Computer& computer = std::get<Computer>(device);
    // Somebody who plugs one in is about to play with it.
    if (now || heard.pads.empty() || heard.pads.size() > computer.pads)
        computer.pad = !heard.pads.empty() && now != Hands::keys;
    computer.pads = heard.pads.size();
}

}  // namespace qv_game
