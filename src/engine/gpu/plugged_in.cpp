#include "engine/gpu/plugged_in.hpp"

#include <algorithm>
#include <array>

#include "qv_base/files.hpp"

namespace engine::gpu {

std::optional<InstalledCard> plugged_in(const std::filesystem::path& devices) {
    constexpr std::string_view shows_pictures = "0x03";
    constexpr std::array<std::string_view, 3> makers{"0x10de", "0x1002", "0x8086"};
    // These drivers don't start without firmware, and Mesa has long supported the oldest cards that they run.
    constexpr std::array<std::string_view, 2> drivers{"amdgpu", "xe"};
    std::optional<InstalledCard> found;
    std::error_code none;
    for (const auto& device : std::filesystem::directory_iterator(devices, none)) {
        const std::string kind = qv_base::read_file(device.path() / "class").value_or("");
        const std::string vendor = qv_base::read_file(device.path() / "vendor").value_or("").substr(0, 6);
        const auto maker = std::ranges::find(makers, vendor);
        if (!kind.starts_with(shows_pictures) || maker == makers.end()) continue;
        const InstalledCard card{
            static_cast<Maker>(maker - makers.begin()),
            std::ranges::count(drivers, std::filesystem::read_symlink(device.path() / "driver", none).filename()) > 0};
        if (!found || card.maker < found->maker) found = card;
    }
    return found;
}

}  // namespace engine::gpu
