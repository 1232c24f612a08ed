#pragma once

#include <string>

#include "qv_base/fields.hpp"

namespace qv_base::ron {

std::string write_from(const Type& type, const void* value);
std::string write_value(const Type& type, const void* value);  // the value alone, no header

// The whole document of a record: its first line enables bare optional values, then come the fields, one per line. An
// absent optional is written as None, or left out where the field list has it in parentheses.
template <class T>
std::string write(const T& value) {
    return write_from(type_of<T>, &value);
}

}  // namespace qv_base::ron
