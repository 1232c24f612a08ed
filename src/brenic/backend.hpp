#pragma once

#include <cstdint>
#include <expected>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/gpu/gpu.hpp"

// The choice of graphics backend: who made it, and which are tried in which order.
namespace brenic::backend {

// What --backend names.
enum class Option : std::uint8_t { none, vulkan, gl, dx12 };
std::string_view name_of(Option option);

enum class Source : std::uint8_t {
    option,       // --backend
    variable,     // PREFIX_BACKEND
    remembered,   // an earlier run found that only this one shows frames
    after_other,  // this run was started again because the other one failed
    nobody,
};

struct Choice {
    Option option = Option::none;
    Source source = Source::nobody;
    std::vector<std::string> notes;  // to log once the log is open
};

// `remembered`: the file that keeps what an earlier run found; --backend vulkan removes it.
// `variable`: the value of PREFIX_BACKEND, if it is set.
Choice choose(Option option, const std::optional<std::filesystem::path>& remembered, bool started_again,
              const std::optional<std::string>& variable);

// As printed in the start-up line.
std::string text_of(const Choice& choice, std::string_view prefix, const std::optional<std::string>& variable);

// The backends to try, in order. The error is for the player.
std::expected<std::vector<engine::gpu::Backend>, std::string> plan(const Choice& choice, std::string_view program,
                                                                   std::string_view prefix,
                                                                   const std::optional<std::string>& variable);

}  // namespace brenic::backend
