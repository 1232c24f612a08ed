#include "qv_game/input/device.hpp"

namespace qv_game {

namespace {

// Some systems tell of a touch as if the mouse had done it, too.
constexpr float echo = 1;  // seconds

}  // namespace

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
    const bool others = heard.keys.pressed.any() || heard.buttons.pressed.any();
    if (!others || phone->untouched < echo) return;
    device = Computer{};
    use_fingers(menu, false);
}

}  // namespace qv_game
