#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "qv_film/json.hpp"

namespace qv_film {

// A mistake in the text, and where it is. Readers of a record throw it; readers of a list catch it and go on.
struct Fault {
    std::uint32_t line = 1;
    std::string path;
    std::string message;
};

using Words = std::span<const std::string_view>;

// A value of the document with its path from the root, such as world.actors[1].race.
struct Node {
    const json::Value& value;
    std::string path;

    [[noreturn]] void fail(std::string message) const;

    // ---- Of an object ----
    void allow(Words keys) const;  // fails unless it is one, without other keys
    std::optional<Node> find(std::string_view key) const;
    Node at(std::string_view key) const;  // fails if it is missing

    // ---- Of a list ----
    std::vector<Node> elements() const;
    std::vector<Node> list(std::string_view key) const;  // the elements under a key; none when it is missing

    // ---- Plain values ----
    float number() const;
    float number_from(float least, float most, std::string_view otherwise) const;
    std::uint64_t whole(std::uint64_t most) const;
    std::optional<std::uint64_t> whole() const;  // none if it isn't a whole number
    bool flag() const;
    const std::string& word() const;
    // The index of one of these words, ignoring case; fails with `no race "elf"; races: …`.
    std::size_t word_of(Words words, std::string_view what, std::string_view plural) const;

    bool is(std::string_view word) const;  // this word, ignoring case
    bool is_text() const { return std::holds_alternative<std::string>(value.held); }
    bool is_list() const { return std::holds_alternative<json::List>(value.held); }
};

std::string joined(Words words);

}  // namespace qv_film
