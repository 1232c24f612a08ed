#pragma once

#include <cstdint>
#include <expected>
#include <optional>
#include <string>
#include <string_view>

namespace qv_update {

// One package of a release, as latest.json has it: nothing of it is checked yet but the types.
struct Entry {
    std::string version, name, sha256, signatures;
    std::uint64_t size = 0;
};

struct Description {
    std::string app;
    std::optional<Entry> entry;  // of the package that was asked for
};

// Reads latest.json in one pass; of other packages it only sees that they are there.
std::expected<Description, std::string> read_description(std::string_view json, std::string_view package);

}  // namespace qv_update
