#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace qv_base {

// Numbers as people read them: the shortest decimal form that reads back to the same value, without an exponent and
// without ".0"; "NaN", "inf" and "-inf".
std::string number_text(float value);
std::string number_text(double value);

// The place of the first byte that breaks UTF-8 (overlong forms and surrogates break it too), if there is one.
std::optional<std::size_t> utf8_fault(std::string_view text);

void append_utf8(std::string& text, char32_t character);

// Strips white space from both ends, including that of Unicode.
std::string_view trimmed(std::string_view text);

// ASCII letters only, whatever the locale.
constexpr char lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 'a' - 'A') : c; }
std::string lowered(std::string_view text);

// What stands before, between and after the placeholders "{}": one piece more than there are placeholders.
std::vector<std::string_view> pieces_around_placeholders(std::string_view text);

}  // namespace qv_base
