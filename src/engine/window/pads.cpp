#include "engine/window/pads.hpp"

#include <SDL.h>
#include <algorithm>
#include <cmath>

namespace engine::window {

namespace {

// Dead zones: sticks don't rest exactly at 0, and worn ones don't reach their edge.
constexpr float rest = 0.15f, edge = 0.95f;
constexpr float pulled = 0.5f, let_go = 0.4f;  // of a trigger's travel; apart, so that a shaky finger fires only once

float share(SDL_GameController* pad, SDL_GameControllerAxis axis) {
    return std::max(static_cast<float>(SDL_GameControllerGetAxis(pad, axis)) / 32767, -1.0f);
}

Vec2 tilt(Vec2 stick) {
    const float far = std::hypot(stick.x, stick.y);
    if (far <= rest) return {};
    return stick * (std::min((far - rest) / (edge - rest), 1.0f) / far);
}

void read_trigger(Pad& pad, PadButton trigger, float way) {
    pad.buttons.set(static_cast<std::size_t>(trigger), way > (pad.held(trigger) ? let_go : pulled));
}

void add(int device, std::vector<Pad>& pads) {
    SDL_GameController* opened = SDL_GameControllerOpen(device);
    if (opened == nullptr) return;
    const auto number = static_cast<std::uint32_t>(SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(opened)));
    if (std::ranges::find(pads, number, &Pad::number) != pads.end()) return;
    const char* name = SDL_GameControllerName(opened);
    pads.push_back({.number = number, .name = name != nullptr ? name : ""});
}

}  // namespace

void read_pads(const SDL_Event& event, std::vector<Pad>& pads) {
    if (event.type == SDL_CONTROLLERDEVICEADDED) return add(event.cdevice.which, pads);
    // These events all begin with their type, their time and the pad's number.
    const bool told = event.type == SDL_CONTROLLERDEVICEREMOVED || event.type == SDL_CONTROLLERAXISMOTION ||
                      event.type == SDL_CONTROLLERBUTTONDOWN || event.type == SDL_CONTROLLERBUTTONUP;
    if (!told) return;
    const auto pad = std::ranges::find(pads, static_cast<std::uint32_t>(event.cdevice.which), &Pad::number);
    SDL_GameController* opened = SDL_GameControllerFromInstanceID(event.cdevice.which);
    if (pad == pads.end() || opened == nullptr) return;
    switch (event.type) {
        case SDL_CONTROLLERDEVICEREMOVED:
            SDL_GameControllerClose(opened);
            pads.erase(pad);
            break;
        case SDL_CONTROLLERAXISMOTION:
            pad->left = tilt({share(opened, SDL_CONTROLLER_AXIS_LEFTX), share(opened, SDL_CONTROLLER_AXIS_LEFTY)});
            pad->right = tilt({share(opened, SDL_CONTROLLER_AXIS_RIGHTX), share(opened, SDL_CONTROLLER_AXIS_RIGHTY)});
            read_trigger(*pad, PadButton::left_trigger, share(opened, SDL_CONTROLLER_AXIS_TRIGGERLEFT));
            read_trigger(*pad, PadButton::right_trigger, share(opened, SDL_CONTROLLER_AXIS_TRIGGERRIGHT));
            break;
        default:
            // Some pads have more buttons, which nothing uses.
            if (event.cbutton.button <= SDL_CONTROLLER_BUTTON_DPAD_RIGHT)
                pad->buttons.set(event.cbutton.button, event.type == SDL_CONTROLLERBUTTONDOWN);
    }
}

}  // namespace engine::window
