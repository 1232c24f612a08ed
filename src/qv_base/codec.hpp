#pragma once

#include <expected>

#include "qv_base/bytes.hpp"
#include "qv_base/fields.hpp"

// Values as bytes, by the field lists of their records (fields.hpp). Nothing but the values is written, in the order of
// the lists: whole numbers as varints, those of one byte and floats as they are, a byte 0 or 1 in front of an optional,
// the count in front of a list, text or map, the number in front of a variant.
namespace qv_base {

void encode_into(Bytes& bytes, const Type& type, const void* value);
bool decode_from(ByteReader& reader, const Type& type, void* value);

template <class T>
void encode(Bytes& bytes, const T& value) {
    encode_into(bytes, type_of<T>, &value);
}

// Reads the next value; what follows it stays with the reader.
template <class T>
std::expected<T, ByteFault> decode(ByteReader& reader) {
    T value{};
    if (!decode_from(reader, type_of<T>, &value)) return std::unexpected(reader.fault());
    return value;
}

}  // namespace qv_base
