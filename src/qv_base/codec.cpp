#include "qv_base/codec.hpp"

#include <algorithm>
#include <cstring>

#include "qv_base/invariant.hpp"

namespace qv_base {
namespace {

template <class T>
T as(const void* value) {
    T copy;
    std::memcpy(&copy, value, sizeof(T));
    return copy;
}

template <class T>
bool put(ByteReader& reader, void* value, T number) {
    if (reader.ok()) std::memcpy(value, &number, sizeof(T));
    return reader.ok();
}

std::uint32_t enumeration_number(const Type& type, const void* value) {
    std::uint32_t number = 0;
    std::memcpy(&number, value, type.size);
    return number;
}

// Written as they are in memory, so an array of them is copied in one piece.
bool is_raw(Kind kind) {
    return kind == Kind::boolean || kind == Kind::u8 || kind == Kind::i8 || kind == Kind::f32 || kind == Kind::f64;
}

void encode_row(Bytes& bytes, const Type& element, const void* first, std::size_t count) {
    if (is_raw(element.kind)) return ByteWriter{bytes}.raw(first, count * element.size);
    for (std::size_t i = 0; i < count; ++i)
        encode_into(bytes, element, static_cast<const std::byte*>(first) + i * element.size);
}

// What a callback through a container needs.
template <class Stream>
struct Context {
    Stream& stream;
    const Type& key;
    const Type& value;
};

bool decode_enumeration(ByteReader& reader, const Type& type, void* value) {
    const auto number = reader.varint<std::uint32_t>();
    if (reader.ok() && type.enumeration->name_of(number).empty()) return reader.fail(ByteFault::bad_enumeration);
    if (reader.ok()) std::memcpy(value, &number, type.size);
    return reader.ok();
}

bool decode_variant(ByteReader& reader, const Type& type, void* value) {
    const auto index = reader.varint<std::uint32_t>();
    if (!reader.ok()) return false;
    if (index >= type.variant->alternatives.size()) return reader.fail(ByteFault::bad_enumeration);
    return decode_from(reader, *type.variant->alternatives[index], type.variant->emplace(value, index));
}

bool decode_optional(ByteReader& reader, const Type& type, void* value) {
    if (reader.present()) return decode_from(reader, *type.element, type.optional->emplace(value));
    type.optional->reset(value);
    return reader.ok();
}

bool decode_list(ByteReader& reader, const Type& type, void* value) {
    // A false count may cost this much memory, no more.
    constexpr std::size_t most_reserved = 1 << 20;
    const std::size_t count = reader.count();
    type.list->clear(value);
    type.list->reserve(value, std::min(count, most_reserved / type.element->size));
    for (std::size_t i = 0; i < count; ++i)
        if (!decode_from(reader, *type.element, type.list->add(value))) return false;
    return reader.ok();
}

bool decode_map(ByteReader& reader, const Type& type, void* value) {
    Context<ByteReader> context{reader, *type.key, *type.element};
    type.map->clear(value);
    for (std::size_t left = reader.count(); left != 0; --left) {
        const bool read = type.map->put(
            value, &context,
            [](void* given, void* key) {
                const auto& it = *static_cast<Context<ByteReader>*>(given);
                return decode_from(it.stream, it.key, key);
            },
            [](void* given, void* entry) {
                const auto& it = *static_cast<Context<ByteReader>*>(given);
                return decode_from(it.stream, it.value, entry);
            });
        if (!read) return false;
    }
    return reader.ok();
}

bool decode_written_as(ByteReader& reader, const Type& type, void* value) {
    Context<ByteReader> context{reader, *type.element, *type.element};
    std::string refusal;
    const auto fill = [](void* given, void* written) {
        const auto& it = *static_cast<Context<ByteReader>*>(given);
        return decode_from(it.stream, it.value, written);
    };
    return type.written_as->read(value, &context, fill, refusal) || reader.fail(ByteFault::refused);
}

}  // namespace

void encode_into(Bytes& bytes, const Type& type, const void* value) {
    ByteWriter writer{bytes};
    const auto* start = static_cast<const std::byte*>(value);
    switch (type.kind) {
        case Kind::boolean:
        case Kind::u8:
        case Kind::i8:
        case Kind::f32:
        case Kind::f64: return writer.raw(value, type.size);
        case Kind::u16: return writer.varint(as<std::uint16_t>(value));
        case Kind::u32: return writer.varint(as<std::uint32_t>(value));
        case Kind::u64: return writer.varint(as<std::uint64_t>(value));
        case Kind::i16: return writer.signed_varint(as<std::int16_t>(value));
        case Kind::i32: return writer.signed_varint(as<std::int32_t>(value));
        case Kind::i64: return writer.signed_varint(as<std::int64_t>(value));
        case Kind::text: return writer.text(*static_cast<const std::string*>(value));
        case Kind::enumeration: return writer.varint(enumeration_number(type, value));
        case Kind::record:
            for (const Field& field : type.record->fields) encode_into(bytes, *field.type, start + field.offset);
            return;
        case Kind::variant: {
            const std::size_t index = type.variant->index(value);
            writer.varint(index);
            return encode_into(bytes, *type.variant->alternatives[index], type.variant->get(value));
        }
        case Kind::optional: {
            const void* present = type.optional->get(value);
            writer.fixed<std::uint8_t>(present != nullptr);
            if (present) encode_into(bytes, *type.element, present);
            return;
        }
        case Kind::list: {
            const std::size_t count = type.list->size(value);
            writer.varint(count);
            return encode_row(bytes, *type.element, type.list->data(value), count);
        }
        case Kind::array: return encode_row(bytes, *type.element, value, type.count);
        case Kind::map: {
            writer.varint(type.map->size(value));
            Context<Bytes> context{bytes, *type.key, *type.element};
            return type.map->each(value, &context, [](void* given, const void* key, const void* entry) {
                const auto& it = *static_cast<Context<Bytes>*>(given);
                encode_into(it.stream, it.key, key);
                encode_into(it.stream, it.value, entry);
            });
        }
        case Kind::written_as: {
            Context<Bytes> context{bytes, *type.element, *type.element};
            return type.written_as->write(value, &context, [](void* given, const void* written) {
                const auto& it = *static_cast<Context<Bytes>*>(given);
                encode_into(it.stream, it.value, written);
            });
        }
        case Kind::any: invariant(false, "a free value of a document has no byte form");
    }
}

bool decode_from(ByteReader& reader, const Type& type, void* value) {
    auto* start = static_cast<std::byte*>(value);
    switch (type.kind) {
        case Kind::boolean: return put(reader, value, reader.boolean());
        case Kind::u8:
        case Kind::i8: return put(reader, value, reader.fixed<std::uint8_t>());
        case Kind::f32: return put(reader, value, reader.fixed<float>());
        case Kind::f64: return put(reader, value, reader.fixed<double>());
        case Kind::u16: return put(reader, value, reader.varint<std::uint16_t>());
        case Kind::u32: return put(reader, value, reader.varint<std::uint32_t>());
        case Kind::u64: return put(reader, value, reader.varint<std::uint64_t>());
        case Kind::i16: return put(reader, value, reader.signed_varint<std::int16_t>());
        case Kind::i32: return put(reader, value, reader.signed_varint<std::int32_t>());
        case Kind::i64: return put(reader, value, reader.signed_varint<std::int64_t>());
        case Kind::text: *static_cast<std::string*>(value) = reader.text(); return reader.ok();
        case Kind::enumeration: return decode_enumeration(reader, type, value);
        case Kind::record:
            for (const Field& field : type.record->fields)
                if (!decode_from(reader, *field.type, start + field.offset)) return false;
            return reader.ok();
        case Kind::variant: return decode_variant(reader, type, value);
        case Kind::optional: return decode_optional(reader, type, value);
        case Kind::list: return decode_list(reader, type, value);
        case Kind::array:
            for (std::size_t i = 0; i < type.count; ++i)
                if (!decode_from(reader, *type.element, start + i * type.element->size)) return false;
            return reader.ok();
        case Kind::map: return decode_map(reader, type, value);
        case Kind::written_as: return decode_written_as(reader, type, value);
        case Kind::any: invariant(false, "a free value of a document has no byte form");
    }
    return false;
}

}  // namespace qv_base
