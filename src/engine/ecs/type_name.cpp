#include "engine/ecs/type_name.hpp"

#include <cctype>
#include <cstdlib>
#include <cxxabi.h>
#include <memory>

namespace engine::ecs {

namespace {

bool in_name(char c) { return std::isalnum(static_cast<unsigned char>(c)) != 0 || c == '_'; }

// Keeps the last part of a path, and parts before it that name a type.
std::string short_path(std::string_view path) {
    std::string out;
    while (!path.empty()) {
        std::size_t end = path.find("::");
        std::string_view part = path.substr(0, end);
        bool last = end == std::string_view::npos;
        if (last || (!part.empty() && std::isupper(static_cast<unsigned char>(part[0])) != 0)) {
            out += part;
            if (!last) out += "::";
        }
        path.remove_prefix(last ? path.size() : end + 2);
    }
    return out;
}

}  // namespace

std::string short_name(std::string_view full) {
    constexpr std::string_view unnamed_namespaces[] = {"(anonymous namespace)::", "{anonymous}::"};
    std::string out;
    for (std::size_t at = 0; at < full.size();) {
        for (std::string_view unnamed : unnamed_namespaces)
            if (full.substr(at).starts_with(unnamed)) at += unnamed.size();
        std::size_t end = at;
        while (end < full.size() && (in_name(full[end]) || full.substr(end).starts_with("::")))
            end += full[end] == ':' ? 2 : 1;
        if (end == at) {
            out += full[at++];
            continue;
        }
        out += short_path(full.substr(at, end - at));
        at = end;
    }
    return out;
}

std::string short_type_name(const std::type_info& type) {
    std::unique_ptr<char, decltype(&std::free)> readable(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                         &std::free);
    return short_name(readable ? readable.get() : type.name());
}

}  // namespace engine::ecs
