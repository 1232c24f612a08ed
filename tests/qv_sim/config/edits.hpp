#pragma once

#include <gtest/gtest.h>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "qv_sim/config/loader.hpp"

namespace qv_sim::config {

// One place of one built-in document, written differently.
struct Edit {
    std::string_view file;
    std::string_view from;  // stands in the document once
    std::string_view to;
};

// The configuration with the edits, or what a person is told about it.
inline std::expected<Config, std::string> read_with(const std::vector<Edit>& edits) {
    std::map<std::string_view, std::string> changed;
    for (const auto& [file, from, to] : edits) {
        auto& text = changed.try_emplace(file, embedded_document(file)).first->second;
        auto place = text.find(from);
        bool stands_once = place != text.npos && text.find(from, place + 1) == text.npos;
        EXPECT_TRUE(stands_once) << file << ": " << from;
        if (stands_once) text.replace(place, from.size(), to);
    }
    auto config = read([&](std::string_view file) -> std::string_view {
        auto found = changed.find(file);
        return found == changed.end() ? embedded_document(file) : found->second;
    });
    if (!config) return std::unexpected(to_text(config.error()));
    return std::move(*config);
}

// What an edit makes the reader say; an empty text when the document is still good.
struct EditCase {
    std::string_view from;
    std::string_view to;
    std::string_view told;
};

inline void expect_told(std::string_view file, std::initializer_list<EditCase> cases) {
    for (const auto& [from, to, told] : cases) {
        auto config = read_with({{file, from, to}});
        EXPECT_EQ(config ? "" : config.error(), told.empty() ? "" : std::string(file) + told.data())
            << from << " -> " << to;
    }
}

}  // namespace qv_sim::config
