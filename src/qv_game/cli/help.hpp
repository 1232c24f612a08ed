#pragma once

#include <CLI/CLI.hpp>
#include <memory>

namespace qv_game::cli {

// The parser's own formatter counts bytes, which misaligns Cyrillic, and never wraps lines.
std::shared_ptr<CLI::FormatterBase> help_format();

}  // namespace qv_game::cli
