#pragma once

#include <cstdint>
#include <string>

namespace qv_sim::config {

// Why a configuration is refused. A fault in the text of a document has a line, a broken rule has a field; a file that
// can't be read has neither.
struct ConfigError {
    std::string file;        // relative to its folder: "match.ron", "layouts/forest.ron"
    std::uint32_t line = 0;  // from 1
    std::uint32_t column = 0;
    std::string field;  // "races[Humans].ultimate.gap"
    std::string message;

    bool operator==(const ConfigError&) const = default;
};

// The error as one line for people to read.
std::string to_text(const ConfigError& error);

}  // namespace qv_sim::config
