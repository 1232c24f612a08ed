#pragma once

#include <cstdint>
#include <expected>
#include <optional>
#include <string>
#include <string_view>

namespace qv_update {

// One package of a release, as latest.json has it: only the types have been checked.
struct Entry {
    std::string version, name, sha256, signatures;
    std::uint64_t size = 0;
};

struct Description {
    std::string app;
    std::optional<Entry> entry;  // of the package that was asked for
};

// Reads latest.json in one pass, skipping other packages.
std::expected<Description, std::string> read_description(std::string_view json, std::string_view package);

}  // namespace qv_update
