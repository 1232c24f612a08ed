#include "qv_base/digest.hpp"

#include <cstring>

#include "qv_base/codec.hpp"
#include "qv_base/ron/write.hpp"

namespace qv_base {
namespace {

const std::byte* at(const void* start, std::size_t offset) { return static_cast<const std::byte*>(start) + offset; }

void feed_memory(Fnv1a& hash, const void* from, std::size_t size) {
    hash.bytes({static_cast<const std::uint8_t*>(from), size});
}

void feed_number(Fnv1a& hash, std::uint32_t number) { feed_memory(hash, &number, sizeof number); }

// Plain fields that lie side by side are fed in one go.
void feed_record(Fnv1a& hash, const Record& record, const void* value) {
    std::size_t start = 0, end = 0;
    for (const Field& field : record.fields) {
        if (field.type->plain && field.offset == end) {
            end += field.type->size;
            continue;
        }
        feed_memory(hash, at(value, start), end - start);
        start = end = field.offset;
        if (field.type->plain)
            end += field.type->size;
        else
            feed_into(hash, *field.type, at(value, field.offset));
    }
    feed_memory(hash, at(value, start), end - start);
}

void feed_elements(Fnv1a& hash, const Type& element, const void* first, std::size_t count) {
    if (element.plain) return feed_memory(hash, first, count * element.size);
    for (std::size_t i = 0; i < count; ++i) feed_into(hash, element, at(first, i * element.size));
}

struct Context {
    Fnv1a& hash;
    const Type& key;
    const Type& value;
};

std::string both(const Type& type, const void* a, const void* b) {
    return ": " + ron::write_value(type, a) + ", " + ron::write_value(type, b);
}

std::string in_record(const Record& record, const void* a, const void* b) {
    for (const Field& field : record.fields) {
        const auto found = difference_of(*field.type, at(a, field.offset), at(b, field.offset));
        if (!found.empty()) return '.' + std::string(field.name) + found;
    }
    return {};
}

std::string in_elements(const Type& element, const void* a, const void* b, std::size_t count) {
    for (std::size_t i = 0; i < count; ++i) {
        const auto found = difference_of(element, at(a, i * element.size), at(b, i * element.size));
        if (!found.empty()) return '[' + std::to_string(i) + ']' + found;
    }
    return {};
}

std::string in_list(const Type& type, const void* a, const void* b) {
    const std::size_t sizes[] = {type.list->size(a), type.list->size(b)};
    const auto found = in_elements(*type.element, type.list->data(a), type.list->data(b), std::min(sizes[0], sizes[1]));
    if (!found.empty() || sizes[0] == sizes[1]) return found;
    return ": " + std::to_string(sizes[0]) + " elements, " + std::to_string(sizes[1]);
}

}  // namespace

void feed_into(Fnv1a& hash, const Type& type, const void* value) {
    if (type.plain) return feed_memory(hash, value, type.size);
    switch (type.kind) {
        case Kind::record: return feed_record(hash, *type.record, value);
        case Kind::array: return feed_elements(hash, *type.element, value, type.count);
        case Kind::list: {
            const std::size_t count = type.list->size(value);
            feed_number(hash, static_cast<std::uint32_t>(count));
            return feed_elements(hash, *type.element, type.list->data(value), count);
        }
        case Kind::optional: {
            const void* present = type.optional->get(value);
            hash.byte(present != nullptr);
            if (present) feed_into(hash, *type.element, present);
            return;
        }
        case Kind::variant: {
            const std::size_t index = type.variant->index(value);
            hash.byte(static_cast<std::uint8_t>(index));
            return feed_into(hash, *type.variant->alternatives[index], type.variant->get(value));
        }
        case Kind::text: {
            const auto& text = *static_cast<const std::string*>(value);
            feed_number(hash, static_cast<std::uint32_t>(text.size()));
            return feed_memory(hash, text.data(), text.size());
        }
        case Kind::map: {
            feed_number(hash, static_cast<std::uint32_t>(type.map->size(value)));
            Context context{hash, *type.key, *type.element};
            return type.map->each(value, &context, [](void* given, const void* key, const void* entry) {
                const auto& it = *static_cast<Context*>(given);
                feed_into(it.hash, it.key, key);
                feed_into(it.hash, it.value, entry);
            });
        }
        default: {
            Context context{hash, *type.element, *type.element};
            return type.written_as->write(value, &context, [](void* given, const void* written) {
                const auto& it = *static_cast<Context*>(given);
                feed_into(it.hash, it.value, written);
            });
        }
    }
}

std::string difference_of(const Type& type, const void* a, const void* b) {
    if (type.plain && std::memcmp(a, b, type.size) == 0) return {};
    if (type.kind == Kind::record) return in_record(*type.record, a, b);
    if (type.kind == Kind::array) return in_elements(*type.element, a, b, type.count);
    if (type.kind == Kind::list) return in_list(type, a, b);
    if (type.kind == Kind::optional && type.optional->get(a) && type.optional->get(b))
        return difference_of(*type.element, type.optional->get(a), type.optional->get(b));

    Bytes bytes[2];
    encode_into(bytes[0], type, a);
    encode_into(bytes[1], type, b);
    return bytes[0] == bytes[1] ? "" : both(type, a, b);
}

}  // namespace qv_base
