#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "qv_film/json.hpp"

namespace qv_film {

// What a person wrote wrongly, and where. Readers of a record throw it; whoever reads the list goes on with the next
// record.
struct Fault {
    std::uint32_t line = 1;
    std::string path;
    std::string message;
};

using Words = std::span<const std::string_view>;

// A value of the document with its way from the root, such as world.actors[1].race.
struct Node {
    const json::Value& value;
    std::string path;

    [[noreturn]] void fail(std::string message) const;

    // ---- Of an object ----
    void allow(Words keys) const;  // it is one, and has no other keys
    std::optional<Node> find(std::string_view key) const;
    Node at(std::string_view key) const;  // it must be there

    // ---- Of a list ----
    std::vector<Node> elements() const;
    std::vector<Node> list(std::string_view key) const;  // the elements under a key; none when it is missing

    // ---- Plain values ----
    float number() const;
    float number_from(float least, float most, std::string_view otherwise) const;
    std::uint64_t whole(std::uint64_t most) const;
    std::optional<std::uint64_t> whole() const;  // none: it is no such number
    bool flag() const;
    const std::string& word() const;
    // One of some words, whatever the case of its letters: `no race "elf"; races: …`.
    std::size_t word_of(Words words, std::string_view what, std::string_view plural) const;

    bool is(std::string_view word) const;  // this word, whatever the case of its letters
    bool is_text() const { return std::holds_alternative<std::string>(value.held); }
    bool is_list() const { return std::holds_alternative<json::List>(value.held); }
};

std::string joined(Words words);

}  // namespace qv_film
