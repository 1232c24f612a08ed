#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace brenic_api {

struct Joint {
    std::optional<std::uint32_t> parent;
    std::string_view name;
};

// The names from the root down to the joint, which identify it in every model with the same skeleton.
std::vector<std::string_view> path_names(std::span<const Joint> joints, std::uint32_t joint);

// The level of detail at the end of a node's name: 1 for "barrel_lod1".
std::optional<std::uint8_t> split_lod_suffix(std::string_view name);

}  // namespace brenic_api
