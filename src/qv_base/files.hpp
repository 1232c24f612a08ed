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

// Puts a new file in the place of an old one in one step: whoever reads it, and whatever fails, finds either the old
// content or the new one, whole. A link stays, and what it names is replaced; a terminal or a pipe is written to.
std::error_code replace_file(const std::filesystem::path& path, std::string_view content, unsigned permissions = 0666);

// Makes the file and holds it for this program alone, until the last owner goes or the program ends in whatever way.
// None when another program holds it, or when there can't be such a file.
std::shared_ptr<const void> hold_file(const std::filesystem::path& path);

}  // namespace qv_base
