#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>

namespace engine::gpu {

enum class Maker : std::uint8_t { nvidia, amd, intel };

struct PluggedIn {
    Maker maker{};
    // By the kernel, which has its firmware, too. If a processor draws all the same, Mesa is older than the card.
    bool runs = false;
};

// The graphics card that this machine has, whether or not anything can draw with it. Of several the first by maker, as
// listed above; none where nobody's is known, as in a virtual machine.
std::optional<PluggedIn> plugged_in(const std::filesystem::path& devices = "/sys/bus/pci/devices");

}  // namespace engine::gpu
