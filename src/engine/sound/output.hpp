#pragma once

#include <memory>
#include <span>
#include <string>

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

    // The device's name, or why there is none.
    const std::string& device() const { return device_; }

  private:
    struct Playing;
    std::unique_ptr<Playing> playing_;
    std::string device_;
};

}  // namespace engine::sound
