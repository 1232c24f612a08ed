#pragma once

#include <gtest/gtest.h>
#include <string>
#include <string_view>

#include "qv_sim/config/loader.hpp"

namespace qv_sim::config {

// The error after one edit of the built-in documents; empty if they still make a configuration. `was` must be in the
// file exactly once.
inline std::string error_after_edit(std::string_view file, std::string_view was, std::string_view is) {
    std::string text(embedded_document(file));
    auto at = text.find(was);
    if (at == text.npos || text.find(was, at + 1) != text.npos) return "not once in the file: " + std::string(was);
    text.replace(at, was.size(), is);
    auto config = read([&](std::string_view name) { return name == file ? text : embedded_document(name); });
    return config ? "" : to_text(config.error());
}

struct Edit {
    std::string_view was, is;
    std::string told;  // after the name of the file; empty when the edit is fine
};

inline void expect_errors(std::string_view file, std::initializer_list<Edit> edits) {
    for (const auto& [was, is, told] : edits)
        EXPECT_EQ(error_after_edit(file, was, is), told.empty() ? "" : std::string(file) + ": " + told)
            << was << " -> " << is;
}

}  // namespace qv_sim::config
