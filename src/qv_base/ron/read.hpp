#pragma once

#include <cstdint>
#include <expected>
#include <optional>
#include <string>
#include <string_view>

#include "qv_base/fields.hpp"

// Documents in RON, a text form of records: (speed: 4.5, weapons: [Pistol, Rifle], trait: Some(WallPhase)).
namespace qv_base::ron {

// What is wrong with a document and where: line and column count from 1, columns in characters.
struct Error {
    std::uint32_t line = 1;
    std::uint32_t column = 1;
    std::string message;

    friend bool operator==(const Error&, const Error&) = default;
};
// "3:14: Expected comma"
std::string to_string(const Error& error);

// Nothing in a document may nest deeper than this.
inline constexpr std::uint32_t deepest_nesting = 128;

// Reads a whole document into a value described by a field list; the first fault ends the reading.
std::optional<Error> read_into(std::string_view text, const Type& type, void* value);

//     auto weapons = ron::read<WeaponsConfig>(text);
//     if (!weapons) return report(weapons.error());
template <class T>
std::expected<T, Error> read(std::string_view text) {
    T value{};
    if (auto error = read_into(text, type_of<T>, &value)) return std::unexpected(std::move(*error));
    return value;
}

}  // namespace qv_base::ron
