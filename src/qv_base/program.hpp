#pragma once

#include <expected>
#include <filesystem>
#include <optional>
#include <string>

namespace qv_base {

// The file of the running program; if it has been upgraded meanwhile, the new one.
std::expected<std::filesystem::path, std::string> program_path();

// The content of the file "package" next to the program, which its package installs. None: a portable copy.
std::optional<std::string> package_name();

// Opens /dev/null for standard input, output and error if the program was started without them. Otherwise the next file
// or socket would get such a number, and everything that the program prints.
void open_standard_files();

}  // namespace qv_base
