#pragma once

#include <cstddef>

#include "qv_base/fields.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/line.hpp"
#include "qv_sim/sim/struck.hpp"

// Whether values that came from outside name things that exist. What a field may hold follows from its type.
namespace qv_sim::state {

struct Limits {
    std::size_t fighters = 0;
    std::uint8_t size = 0;  // of the Cube
};
Limits limits_of(const Sim& sim);

bool is_valid(const Limits& limits, const qv_base::Type& type, const void* value);
bool is_valid(const Limits& limits, const Struck& struck);
bool is_valid(const Limits& limits, const Line& line);  // also that its text can be shown

template <class T>
bool is_valid(const Limits& limits, const T& value) {
    return is_valid(limits, qv_base::type_of<T>, &value);
}

}  // namespace qv_sim::state
