#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>

namespace engine::gpu {

enum class Maker : std::uint8_t { nvidia, amd, intel };

// Who made the graphics card that this machine has, whether or not a driver can use it. Of several the first as listed
// above; none where nobody's is known, as in a virtual machine.
std::optional<Maker> plugged_in(const std::filesystem::path& devices = "/sys/bus/pci/devices");

}  // namespace engine::gpu
