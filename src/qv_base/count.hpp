#pragma once

#include <cstddef>
#include <string_view>

namespace qv_base {

// Whether an enumeration has a name for this value: if not, the compiler prints it as a cast number.
template <auto value>
consteval bool has_name() {
    const std::string_view text = __PRETTY_FUNCTION__;
    const char first = text[text.find_last_of(":)") + 1];
    return first < '0' || first > '9';
}

// How many values an enumeration has that are numbered from 0 on: `count_of<Weapon>()`.
template <class Enumeration, std::size_t so_far = 0>
consteval std::size_t count_of() {
    if constexpr (has_name<static_cast<Enumeration>(so_far)>())
        return count_of<Enumeration, so_far + 1>();
    else
        return so_far;
}

}  // namespace qv_base
