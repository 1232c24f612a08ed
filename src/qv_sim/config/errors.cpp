#include "qv_sim/config/errors.hpp"

#include <fmt/format.h>

namespace qv_sim::config {

std::string to_text(const ConfigError& error) {
    if (error.line) return fmt::format("{}:{}:{}: {}", error.file, error.line, error.column, error.message);
    if (!error.field.empty()) return fmt::format("{}: `{}`: {}", error.file, error.field, error.message);
    return fmt::format("{}: {}", error.file, error.message);
}

}  // namespace qv_sim::config
