#pragma once

#include <memory>
#include <span>

#include "engine/sound/voices.hpp"

namespace engine::sound {

// Voices that are heard. Without a device all goes on in silence. Sound servers start late or anew, and headsets are
// pulled out: a device is opened as soon as that can be done.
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
};

}  // namespace engine::sound
