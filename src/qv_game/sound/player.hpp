#pragma once

#include <future>
#include <memory>
#include <optional>
#include <vector>

#include "engine/sound/output.hpp"
#include "qv_game/sound/model.hpp"

namespace engine::ecs {
class View;
}
namespace qv_game {
struct Battle;
struct ClientState;
}  // namespace qv_game

namespace qv_game::sound {

// What the client's player hears.
struct Player {
    std::optional<Model> model;  // none while nobody listens
    std::vector<Order> orders;   // of this frame
    const Battle* heard = nullptr;
    std::optional<Tick> last;  // of that battle

    std::future<engine::sound::Voices> loading;     // the sounds are decoded in the background
    std::unique_ptr<engine::sound::Output> output;  // none in a silent run, and while sounds load
};

// All files of the sounds, by number and variant. Those that can't be decoded are silent, and logged.
engine::sound::Voices load_voices(const std::filesystem::path& folder, const std::vector<Sound>& sounds);

// Steps of the client's frame.
void open_sound(ClientState& state, const engine::ecs::View& view);
void hear_tick(ClientState& state, const engine::ecs::View& view);
void play_sounds(ClientState& state, const engine::ecs::View& view);

}  // namespace qv_game::sound
