#pragma once

#include <cstdint>
#include <expected>
#include <string>

#include "qv_base/fields.hpp"
#include "qv_base/ron/scanner.hpp"

namespace qv_base::ron {

// The bits of a whole number that a field of this kind can hold, or why it can't.
std::expected<std::uint64_t, std::string> whole_of(const Number& number, Kind kind);

// For float and double; whole numbers are accepted, too.
template <class Real>
std::expected<Real, std::string> real_of(const Number& number);

}  // namespace qv_base::ron
