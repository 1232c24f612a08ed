#pragma once

#include <cmath>
#include <cstring>
#include <fmt/format.h>
#include <string>
#include <vector>

#include "qv_base/codec.hpp"
#include "qv_base/fields.hpp"
#include "qv_base/numbers.hpp"
#include "qv_base/ron/write.hpp"
#include "trials.hpp"

// Makes random changes to values, anywhere that their field lists lead to.
namespace qv_base {

// A number, a word or a text inside a value; also a list, an option and a variant themselves.
struct Place {
    std::string path;
    const Type* type;
    void* value;
};

inline void find_places(std::vector<Place>& places, const std::string& path, const Type& type, void* value) {
    auto* const bytes = static_cast<std::byte*>(value);
    const auto elements = [&](void* data, std::size_t count) {
        for (std::size_t i = 0; i < count; ++i)
            find_places(places, fmt::format("{}[{}]", path, i), *type.element,
                        static_cast<std::byte*>(data) + i * type.element->size);
    };
    switch (type.kind) {
        case Kind::record:
            for (const Field& field : type.record->fields)
                find_places(places, path.empty() ? std::string(field.name) : fmt::format("{}.{}", path, field.name),
                            *field.type, bytes + field.offset);
            return;
        case Kind::array: return elements(value, type.count);
        case Kind::map: {
            struct Context {
                std::vector<Place>& places;
                const std::string& path;
                const Type& type;
            } context{places, path, type};
            type.map->each(value, &context, [](void* given, const void* key, const void* entry) {
                const auto& it = *static_cast<Context*>(given);
                find_places(it.places, fmt::format("{}[{}]", it.path, ron::write_value(*it.type.key, key)),
                            *it.type.element, const_cast<void*>(entry));
            });
            return;
        }
        case Kind::list:
            places.push_back({path, &type, value});
            return elements(const_cast<void*>(type.list->data(value)), type.list->size(value));
        case Kind::optional:
            places.push_back({path, &type, value});
            if (const void* inside = type.optional->get(value))
                find_places(places, path, *type.element, const_cast<void*>(inside));
            return;
        case Kind::variant:
            places.push_back({path, &type, value});
            find_places(places, path, *type.variant->alternatives[type.variant->index(value)],
                        const_cast<void*>(type.variant->get(value)));
            return;
        default: places.push_back({path, &type, value});
    }
}

template <class T>
std::vector<Place> places_in(T& value, const std::string& path = "") {
    std::vector<Place> places;
    find_places(places, path, type_of<T>, &value);
    return places;
}

namespace altering {

using trials::any_of;
using trials::below;
using trials::Draws;

// A number near the old one, or one that is odd in some way.
inline double number(Draws& draws, double was) {
    constexpr double odd[] = {0,    1e-30, 0.001, 0.01, 0.1,   0.5, 1,   1.5, 2,    3,     4,   5,
                              8,    10,    16,    20,   45,    60,  90,  100, 180,  255,   360, 600,
                              1000, 3600,  -1,    1e4,  32767, 1e5, 1e6, 1e9, 1e30, 65535, 256, 4294967295};
    constexpr double factors[] = {0.01, 0.1, 0.25, 0.5, 0.8, 0.95, 1.05, 1.25, 2, 3, 5, 10, 100};
    return below(draws, 3) == 0 ? any_of(draws, odd) : was * any_of(draws, factors);
}

template <class Number>
void put(Draws& draws, void* value) {
    Number was{};
    std::memcpy(&was, value, sizeof(was));
    const double wanted = number(draws, static_cast<double>(was));
    Number now{};
    if constexpr (std::is_floating_point_v<Number>)
        now = static_cast<Number>(wanted);
    else if (below(draws, 4) == 0)
        now = saturate<Number>(static_cast<double>(was) + (draws() % 2 == 0 ? 1 : -1));
    else
        now = saturate<Number>(std::round(wanted));
    std::memcpy(value, &now, sizeof(now));
}

void alter(Draws& draws, const Type& type, void* value);

// Changes what is inside, a few times: a value that was just made has only the defaults of its struct.
inline void alter_inside(Draws& draws, const Type& type, void* value) {
    for (int i = 0; i < 3; ++i) {
        std::vector<Place> places;
        find_places(places, "", type, value);
        if (places.empty()) return;
        const Place& place = any_of(draws, places);
        alter(draws, *place.type, place.value);
    }
}

// Removes an element, or adds a copy of one.
inline void alter_list(Draws& draws, const Type& type, void* value) {
    const auto& list = *type.list;
    const auto element = [&](std::size_t i) {
        return static_cast<const std::byte*>(list.data(value)) + i * type.element->size;
    };
    const std::size_t count = list.size(value);
    std::vector<Bytes> kept(count);
    for (std::size_t i = 0; i < count; ++i) encode_into(kept[i], *type.element, element(i));
    if (count > 0 && draws() % 2 == 0)
        kept.erase(kept.begin() + static_cast<std::ptrdiff_t>(below(draws, count)));
    else if (count > 0)
        kept.push_back(any_of(draws, kept));
    list.clear(value);
    for (const Bytes& bytes : kept) {
        ByteReader reader(bytes);
        decode_from(reader, *type.element, list.add(value));
    }
    if (count == 0) alter_inside(draws, *type.element, list.add(value));
}

// A time is written in seconds and kept in whole ticks, so most numbers would be refused.
inline void alter_written(Draws& draws, const Type& type, void* value) {
    struct Context {
        Draws& draws;
        const Type& type;
        Bytes written;
    } context{draws, *type.element, {}};
    type.written_as->write(value, &context, [](void* given, const void* written) {
        auto& it = *static_cast<Context*>(given);
        encode_into(it.written, it.type, written);
    });
    std::string refusal;
    type.written_as->read(
        value, &context,
        [](void* given, void* written) {
            auto& it = *static_cast<Context*>(given);
            ByteReader reader(it.written);
            decode_from(reader, it.type, written);
            alter(it.draws, it.type, written);
            if (it.type.kind == Kind::f64) {
                auto& number = *static_cast<double*>(written);
                number = std::round(number * 60) / 60;
            }
            return true;
        },
        refusal);
}

inline void alter(Draws& draws, const Type& type, void* value) {
    switch (type.kind) {
        case Kind::boolean: *static_cast<bool*>(value) ^= true; return;
        case Kind::u8: return put<std::uint8_t>(draws, value);
        case Kind::u16: return put<std::uint16_t>(draws, value);
        case Kind::u32: return put<std::uint32_t>(draws, value);
        case Kind::u64: return put<std::uint64_t>(draws, value);
        case Kind::i8: return put<std::int8_t>(draws, value);
        case Kind::i16: return put<std::int16_t>(draws, value);
        case Kind::i32: return put<std::int32_t>(draws, value);
        case Kind::i64: return put<std::int64_t>(draws, value);
        case Kind::f32: return put<float>(draws, value);
        case Kind::f64: return put<double>(draws, value);
        case Kind::enumeration: {
            const std::uint32_t number = *type.enumeration->number_of(any_of(draws, type.enumeration->names).name);
            std::memcpy(value, &number, type.size);
            return;
        }
        case Kind::optional:
            if (type.optional->get(value))
                type.optional->reset(value);
            else
                alter_inside(draws, *type.element, type.optional->emplace(value));
            return;
        case Kind::variant: {
            const std::size_t other = below(draws, type.variant->alternatives.size());
            return alter_inside(draws, *type.variant->alternatives[other], type.variant->emplace(value, other));
        }
        case Kind::list: return alter_list(draws, type, value);
        case Kind::written_as: return alter_written(draws, type, value);
        default: return;  // texts make no difference to a match
    }
}

}  // namespace altering

// Swaps two values of a kind: where all must be different, no single change is possible.
inline std::string exchange(trials::Draws& draws, const std::vector<Place>& places, const Place& one) {
    std::vector<Place> alike;
    for (const Place& place : places)
        if (place.type == one.type) alike.push_back(place);
    const Place& other = trials::any_of(draws, alike);
    Bytes bytes[2];
    encode_into(bytes[0], *one.type, one.value);
    encode_into(bytes[1], *one.type, other.value);
    for (const auto& [to, from] : {std::pair{&one, 1}, {&other, 0}}) {
        ByteReader reader(bytes[from]);
        decode_from(reader, *one.type, to->value);
    }
    return fmt::format("{} and {} change places", one.path, other.path);
}

// Changes the value there, and returns a line with the new one.
inline std::string alter(trials::Draws& draws, const Place& place) {
    altering::alter(draws, *place.type, place.value);
    return fmt::format("{}: {}", place.path, ron::write_value(*place.type, place.value));
}

}  // namespace qv_base
