#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>

namespace engine::gpu {

enum class Maker : std::uint8_t { nvidia, amd, intel };

struct InstalledCard {
    Maker maker{};
    // The kernel has a driver and firmware for it. If rendering is still done in software, Mesa is older than the card.
    bool runs = false;
};

// The graphics card of this machine, whether or not anything can draw with it. If there are several, the first by
// maker, as listed above; none if no known maker's is found, as in a virtual machine.
std::optional<InstalledCard> plugged_in(const std::filesystem::path& devices = "/sys/bus/pci/devices");

}  // namespace engine::gpu
