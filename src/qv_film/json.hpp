#pragma once

#include <cstdint>
#include <expected>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// Reads JSON written by people: every value knows the line on which it begins.
namespace qv_film::json {

struct Value;
struct Member;
struct Number {
    std::string_view text;  // of the document
};
using List = std::vector<Value>;
using Object = std::vector<Member>;  // in the order of the document; no key occurs twice

struct Value {
    std::uint32_t line = 1;
    std::variant<std::monostate, bool, Number, std::string, List, Object> held;

    const Value* find(std::string_view key) const;  // of an object
};

struct Member {
    std::string key;
    Value value;
};

struct SyntaxError {
    std::uint32_t line = 1;
    std::uint32_t column = 1;  // in characters
    std::string message;
};

inline constexpr int deepest_nesting = 16;

// The text must outlive the value.
std::expected<Value, SyntaxError> read(std::string_view text);

}  // namespace qv_film::json
