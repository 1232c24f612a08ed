#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <variant>
#include <vector>

#include "qv_base/fields.hpp"

namespace qv_base::ron {

// A part of a document without a fixed type. A record field of this type accepts any value.
//
// Records and maps become `Entries` in the byte order of their keys; a repeated key keeps its last value. `()` and None
// are nothing, Some(x) is x, other names without a payload are text.
struct Value {
    using List = std::vector<Value>;
    using Entries = std::map<std::string, Value, std::less<>>;

    // Whole numbers are unsigned unless they are below zero.
    std::variant<std::monostate, bool, std::uint64_t, std::int64_t, double, std::string, List, Entries> is;

    friend bool operator==(const Value&, const Value&) = default;
};

class Scanner;
// Reads one value of any form.
bool read_value(Scanner& scanner, Value& value);

}  // namespace qv_base::ron

template <>
struct qv_base::Container<qv_base::ron::Value> {
    static consteval Type describe() { return {.kind = Kind::any, .size = sizeof(ron::Value)}; }
};
