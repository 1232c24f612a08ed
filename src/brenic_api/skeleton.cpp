#include "brenic_api/skeleton.hpp"

#include <algorithm>
#include <charconv>

#include "qv_base/invariant.hpp"

namespace brenic_api {

std::vector<std::string_view> path_names(std::span<const Joint> joints, std::uint32_t joint) {
    std::vector<std::string_view> names;
    for (std::optional<std::uint32_t> at = joint; at; at = joints[*at].parent) {
        qv_base::invariant(*at < joints.size() && names.size() < joints.size(), "joints form a tree");
        names.push_back(joints[*at].name);
    }
    std::ranges::reverse(names);
    return names;
}

std::optional<std::uint8_t> split_lod_suffix(std::string_view name) {
    constexpr std::string_view mark = "_lod";
    std::size_t at = name.rfind(mark);
    if (at == std::string_view::npos) return {};
    std::string_view digits = name.substr(at + mark.size());
    if (digits.starts_with('+')) digits.remove_prefix(1);
    std::uint8_t level = 0;
    auto [end, fault] = std::from_chars(digits.data(), digits.data() + digits.size(), level);
    if (fault != std::errc() || end != digits.data() + digits.size()) return {};
    return level;
}

}  // namespace brenic_api
