#pragma once

#include <CLI/CLI.hpp>
#include <memory>

namespace qv_game::cli {

// The parser's own help counts bytes, which puts Cyrillic out of line, and never breaks one.
std::shared_ptr<CLI::FormatterBase> help_format();

}  // namespace qv_game::cli
