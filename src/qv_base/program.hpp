#pragma once

#include <expected>
#include <filesystem>
#include <optional>
#include <string>

namespace qv_base {

// The file of the running program; after an upgrade under it, the place where the new one lies.
std::expected<std::filesystem::path, std::string> program_path();

// What the file "package" beside the program says: who installs the program puts it there. None: a portable copy.
std::optional<std::string> package_name();

// Puts /dev/null in the place of an input or output that whoever started the program had closed. Otherwise the next
// file or connection gets its number, and all that the program prints.
void open_standard_files();

}  // namespace qv_base
