#include "qv_film/node.hpp"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <fmt/format.h>
#include <fmt/ranges.h>

#include "qv_base/text.hpp"

namespace qv_film {
namespace {

bool same_letters(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b, {}, qv_base::lower, qv_base::lower);
}

std::string path_to(const std::string& parent, std::string_view key) {
    return parent.empty() ? std::string(key) : fmt::format("{}.{}", parent, key);
}

}  // namespace

std::string joined(Words words) { return fmt::format("{}", fmt::join(words, ", ")); }

void Node::fail(std::string message) const { throw Fault{value.line, path, std::move(message)}; }

void Node::allow(Words keys) const {
    const auto* object = std::get_if<json::Object>(&value.held);
    if (!object) fail("must be an object { ... }");
    const json::Member* unknown = nullptr;  // the first in alphabetical order
    for (const json::Member& member : *object)
        if (std::ranges::find(keys, member.key) == keys.end() && (!unknown || member.key < unknown->key))
            unknown = &member;
    if (unknown) Node{unknown->value, path_to(path, unknown->key)}.fail("unknown field; here: " + joined(keys));
}

std::optional<Node> Node::find(std::string_view key) const {
    if (const auto* held = value.find(key)) return Node{*held, path_to(path, key)};
    return {};
}

Node Node::at(std::string_view key) const {
    if (!std::holds_alternative<json::Object>(value.held)) fail("must be an object { ... }");
    if (const auto* held = value.find(key)) return {*held, path_to(path, key)};
    fail(fmt::format("the field \"{}\" is missing", key));
}

std::vector<Node> Node::elements() const {
    const auto* list = std::get_if<json::List>(&value.held);
    if (!list) fail("must be a list [ ... ]");
    std::vector<Node> nodes;
    for (const auto& element : *list) nodes.push_back({element, fmt::format("{}[{}]", path, nodes.size())});
    return nodes;
}

std::vector<Node> Node::list(std::string_view key) const {
    const auto held = find(key);
    return held ? held->elements() : std::vector<Node>{};
}

float Node::number() const {
    const auto* number = std::get_if<json::Number>(&value.held);
    double read = 0;
    const bool fits =
        number &&
        std::from_chars(number->text.data(), number->text.data() + number->text.size(), read).ec == std::errc{};
    const auto narrow = static_cast<float>(read);
    if (!fits || !std::isfinite(narrow)) fail("must be a number");
    return narrow;
}

float Node::number_from(float least, float most, std::string_view otherwise) const {
    const float read = number();
    if (!(read >= least && read <= most)) fail(std::string(otherwise));
    return read;
}

std::optional<std::uint64_t> Node::whole() const {
    const auto* number = std::get_if<json::Number>(&value.held);
    if (!number) return {};
    std::uint64_t read = 0;
    const char* end = number->text.data() + number->text.size();
    const auto [stop, error] = std::from_chars(number->text.data(), end, read);
    return error == std::errc{} && stop == end ? std::optional(read) : std::nullopt;
}

std::uint64_t Node::whole(std::uint64_t most) const {
    const auto read = whole();
    if (!read || *read > most) fail(fmt::format("must be a whole number 0..={}", most));
    return *read;
}

bool Node::flag() const {
    const auto* flag = std::get_if<bool>(&value.held);
    if (!flag) fail("must be true or false");
    return *flag;
}

const std::string& Node::word() const {
    const auto* word = std::get_if<std::string>(&value.held);
    if (!word) fail("must be a word in quotes");
    return *word;
}

bool Node::is(std::string_view known) const { return is_text() && same_letters(known, word()); }

std::size_t Node::word_of(Words words, std::string_view what, std::string_view plural) const {
    const auto& written = word();
    const auto found = std::ranges::find_if(words, [&](std::string_view known) { return is(known); });
    if (found == words.end()) fail(fmt::format("no {} \"{}\"; {}: {}", what, written, plural, joined(words)));
    return static_cast<std::size_t>(found - words.begin());
}

}  // namespace qv_film
