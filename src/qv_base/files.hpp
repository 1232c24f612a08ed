#pragma once

#include <expected>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <system_error>

namespace qv_base {

// The whole file. Its error's message() is in the system's words; a text that is not UTF-8 is an error too.
std::expected<std::string, std::error_code> read_file(const std::filesystem::path& path);
std::expected<std::string, std::error_code> read_text_file(const std::filesystem::path& path);

// Replaces a file atomically: whatever fails, it has either its old content or all of the new one. A link stays, and
// its target is replaced; a terminal or a pipe is written to.
std::error_code replace_file(const std::filesystem::path& path, std::string_view content, unsigned permissions = 0666);

// Creates the file and locks it for this program, until the last owner of the result goes or the program ends in any
// way. Null when another program has locked it, or when it can't be created.
std::shared_ptr<const void> lock_file(const std::filesystem::path& path);

}  // namespace qv_base
