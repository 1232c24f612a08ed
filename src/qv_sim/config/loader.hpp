#pragma once

#include <expected>
#include <filesystem>
#include <functional>
#include <memory>
#include <string_view>

#include "qv_sim/config/documents.hpp"
#include "qv_sim/config/errors.hpp"

// A configuration is a set of texts: ten documents and the layouts of twelve biomes. The set is read and checked as a
// whole, and rejected as a whole at the first error.
namespace qv_sim::config {

// Returns the text of a file by its name in the folder, such as "match.ron" or "layouts/forest.ron".
using Texts = std::function<std::string_view(std::string_view file)>;

std::expected<Documents, ConfigError> read(const Texts& texts);

// Reads a folder that replaces the built-in set. All of its files must be there.
std::expected<Documents, ConfigError> read_folder(const std::filesystem::path& folder);

// The set that is built into the programs; its texts are assets/config.
std::string_view embedded_document(std::string_view file);
Documents embedded();

// The same, read once and shared by all callers.
std::shared_ptr<const Config> shared();

}  // namespace qv_sim::config
