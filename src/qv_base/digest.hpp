#pragma once

#include <string>

#include "qv_base/fields.hpp"
#include "qv_base/hash.hpp"

// Hashes and compares values by the field lists of their records (fields.hpp).
namespace qv_base {

void feed_into(Fnv1a& hash, const Type& type, const void* value);
std::string difference_of(const Type& type, const void* a, const void* b);

// Feeds a value as its bytes in memory, field by field: a few nanoseconds a field, and nothing is allocated.
template <class T>
void feed(Fnv1a& hash, const T& value) {
    feed_into(hash, type_of<T>, &value);
}

// Where two values first differ, and both contents: "fighters[3].place.x: 1.5, 1.25"; empty when they are the same to
// the last bit.
template <class T>
std::string first_difference(const T& a, const T& b) {
    const auto found = difference_of(type_of<T>, &a, &b);
    return found.starts_with('.') ? found.substr(1) : found;
}

}  // namespace qv_base
