#pragma once

#include <stdexcept>
#include <string_view>

namespace qv_base {

// What can't happen has happened. A program prints the text and ends; a server ends the one match that threw it.
struct InvariantBroken : std::logic_error {
    using std::logic_error::logic_error;
};

[[noreturn]] void invariant_broken(std::string_view what);

// States what is true here: invariant(team < teams.size(), "a fighter's team exists").
constexpr void invariant(bool holds, std::string_view what) {
    if (!holds) [[unlikely]]
        invariant_broken(what);
}

}  // namespace qv_base
