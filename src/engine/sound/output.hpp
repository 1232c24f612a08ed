#pragma once

#include <future>
#include <memory>
#include <span>
#include <thread>

#include "engine/sound/voices.hpp"

namespace engine::sound {

// Plays voices on a sound device, or silently without one. Sound servers may start late or restart, and headsets get
// unplugged, so a device is opened as soon as there is one. That may take half a minute, so a thread of its
// own does it.
class Output {
  public:
    explicit Output(Voices voices);
    ~Output();
    Output(const Output&) = delete;
    Output& operator=(const Output&) = delete;

    void take(std::span<const Order> orders);

  private:
    struct Playing;
    std::shared_ptr<Playing> playing_;
    std::future<void> ended_;
    std::jthread thread_;  // the only one that calls SDL's audio functions
};

}  // namespace engine::sound
