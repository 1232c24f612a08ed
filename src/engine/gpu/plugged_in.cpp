#include "engine/gpu/plugged_in.hpp"

#include <array>

#include "qv_base/files.hpp"

namespace engine::gpu {

std::optional<Maker> plugged_in(const std::filesystem::path& devices) {
    constexpr std::string_view shows_pictures = "0x03";
    constexpr std::array<std::string_view, 3> makers{"0x10de", "0x1002", "0x8086"};
    std::optional<Maker> found;
    std::error_code none;
    for (const auto& device : std::filesystem::directory_iterator(devices, none)) {
        const std::string kind = qv_base::read_file(device.path() / "class").value_or("");
        const std::string vendor = qv_base::read_file(device.path() / "vendor").value_or("");
        if (!kind.starts_with(shows_pictures)) continue;
        for (std::size_t i = 0; i < makers.size(); ++i)
            if (vendor.starts_with(makers[i]) && (!found || static_cast<std::size_t>(*found) > i))
                found = static_cast<Maker>(i);
    }
    return found;
}

}  // namespace engine::gpu
