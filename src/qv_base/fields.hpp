#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

#include "qv_base/bits.hpp"
#include "qv_base/fields_each.hpp"
#include "qv_base/id.hpp"
#include "qv_base/vec.hpp"

// Field lists: a record names its fields once, beside the struct, and everything that walks over the fields of a record
// follows that one list: documents are read and written by it (ron/read.hpp, ron/write.hpp), bytes (codec.hpp), digests
// and comparisons (digest.hpp).
//
//     struct BloomConfig {
//         float widest = 0;
//         float per_shot = 0;
//         Duration recovery;
//         float floor = 0.5f;
//     };
//     QV_RECORD(BloomConfig, widest, per_shot, recovery, (floor))
//
//     enum class Weapon : std::uint8_t { sword, pistol, auto_rifle };
//     QV_NAMES(Weapon, "Sword", "Pistol", "AutoRifle")
//
// The lists belong in the namespace of their type, without a semicolon. A list names every field of its struct, else it
// doesn't compile; what is to be neither written nor read, hashed nor compared is named as left_out(field). A field in
// parentheses may be left out of a document and then keeps what the struct's own initialiser gives; so may every
// std::optional without parentheses. A document must name all others.
//
// Fields are numbers, bool, std::string, enumerations with QV_NAMES, records, std::optional, std::vector, std::array,
// std::map, std::pair, BitSet, Id, Vec2, Vec3 and std::variant, nested as you like. What else there is:
//
//     QV_LENIENT(Goal, room, at)                  a record that skips fields which it does not know
//     QV_SETTINGS(ServerFile, bind, max_rooms)    a record whose fields may all be left out
//     QV_TUPLE(Point, u, v)                       fields by place: (1.0, 2.0) or Point(1.0, 2.0)
//     QV_RECORD_AS(Span, "", tuple, from, to)     the same without a name in front
//     QV_TUPLE(AbilityUsed, (ability))            parentheses let an option be written without Some
//     QV_RECORD(FillUlt)                          nothing but its name
//     QV_RECORD_AS(DiscArea, "Disc", strict, center, radius)   strict, lenient, settings or tuple under another name
//
//     struct Fighter : Person, Body {};           a record whose fields are those of its bases
//     QV_PART(Person, number, race)
//     QV_PART(Body, health)
//     QV_PARTS(Fighter, Person, Body)
//
//     using Area = std::variant<Room, RectArea, DiscArea>;     one of several records, told apart by name
//     QV_VARIANT(Area)
//
//     QV_NAMES(Race, "Humans", "Cult", {"Renegades", 1}, "Minotaurs")   a second name for number 1
//
// A type whose written form differs from the one in memory names that form and the conversions to and from it. The
// latter may refuse, with a text for the person who wrote the document:
//
//     double seconds(Duration);
//     std::expected<Duration, std::string> duration_of(double seconds);
//     QV_WRITTEN_AS(Duration, double, seconds, duration_of)
namespace qv_base {

struct Type;

enum class Kind : std::uint8_t {
    boolean,
    u8,
    u16,
    u32,
    u64,
    i8,
    i16,
    i32,
    i64,
    f32,
    f64,
    text,
    enumeration,
    record,
    variant,
    optional,
    list,
    array,
    map,
    written_as,
    any,  // ron::Value
};

struct Field {
    std::string_view name;
    const Type* type;
    std::uint32_t offset;
    bool may_miss;  // a document may leave it out
};

enum class Form : std::uint8_t { strict, lenient, settings, tuple };

struct Record {
    std::string_view name;
    Form form;
    std::span<const Field> fields;

    // Whether the fields are plain and fill a record of this size without a gap.
    constexpr bool plain(std::size_t size) const;
};

// A name of an enumeration; without a number it is one more than the name before.
struct Name {
    std::string_view name;
    int number = -1;

    constexpr Name(const char* text) : name(text) {}
    constexpr Name(const char* text, int n) : name(text), number(n) {}
};

struct Enumeration {
    std::string_view name;
    std::span<const Name> names;

    // The number that a name stands for, and the first name of a number.
    std::optional<std::uint32_t> number_of(std::string_view name) const;
    std::string_view name_of(std::uint32_t number) const;
};

// Type-erased access to containers and converted values.
struct ListAccess {
    std::size_t (*size)(const void* list);
    const void* (*data)(const void* list);
    void (*clear)(void* list);
    void (*reserve)(void* list, std::size_t count);
    void* (*add)(void* list);  // the new last element, as its struct initialises it
};
struct OptionalAccess {
    const void* (*get)(const void* optional);  // null when absent
    void* (*emplace)(void* optional);
    void (*reset)(void* optional);
};
struct VariantAccess {
    std::string_view name;
    std::span<const Type* const> alternatives;
    std::size_t (*index)(const void* variant);
    const void* (*get)(const void* variant);
    void* (*emplace)(void* variant, std::size_t index);
};
struct MapAccess {
    using Entry = void (*)(void* context, const void* key, const void* value);
    using Fill = bool (*)(void* context, void* part);

    std::size_t (*size)(const void* map);
    void (*clear)(void* map);
    void (*each)(const void* map, void* context, Entry entry);  // in ascending order of the keys
    // Fills a fresh key, then a fresh value, and puts them in; a repeated key keeps the later value.
    bool (*put)(void* map, void* context, Fill key, Fill value);
};
struct WrittenAsAccess {
    using See = void (*)(void* context, const void* written);
    using Fill = bool (*)(void* context, void* written);

    void (*write)(const void* value, void* context, See see);
    // False when `fill` failed; a refusal of the conversion leaves its text in `refusal`.
    bool (*read)(void* value, void* context, Fill fill, std::string& refusal);
};

// The description of a type: enough to walk over any value of it.
struct Type {
    Kind kind;
    bool plain = false;              // every byte in memory belongs to a number, none is padding
    std::uint32_t size;              // of a value in memory
    std::uint32_t count = 0;         // elements of an array
    const Type* element = nullptr;   // of lists, arrays and optionals; the value of a map; the written form
    const Type* key = nullptr;       // of a map
    const Record* record = nullptr;  // the one that fits `kind` is set, here and below
    const Enumeration* enumeration = nullptr;
    const ListAccess* list = nullptr;
    const OptionalAccess* optional = nullptr;
    const VariantAccess* variant = nullptr;
    const MapAccess* map = nullptr;
    const WrittenAsAccess* written_as = nullptr;
};

constexpr bool Record::plain(std::size_t size) const {
    std::size_t end = 0;
    for (const Field& field : fields) {
        if (!field.type->plain || field.offset != end) return false;
        end += field.type->size;
    }
    return end == size;
}

template <class T>
consteval Type describe();

// The description of T, for whatever walks over a T.
template <class T>
inline constexpr Type type_of = describe<T>();

// The name of an enumeration's value as documents write it.
template <class E>
std::string_view name_of(E value) {
    return type_of<E>.enumeration->name_of(static_cast<std::uint32_t>(value));
}

// The field of a record with this name, or null.
const Field* field_named(const Record& record, std::string_view name);

// ---- From here on: how the lists are made. To use them you need not read on. ----

struct LeftOut {};

template <class... F>
consteval auto field_list(F... fields) {
    std::array<Field, (0 + ... + std::is_same_v<F, Field>)> list{};
    std::size_t count = 0;
    [[maybe_unused]] const auto add = [&]<class Entry>(Entry entry) {
        if constexpr (std::is_same_v<Entry, Field>) list[count++] = entry;
    };
    (add(fields), ...);
    return list;
}

template <std::size_t... counts>
consteval auto joined(const std::array<Field, counts>&... lists) {
    std::array<Field, (0 + ... + counts)> list{};
    auto* to = list.data();
    ((to = std::copy(lists.begin(), lists.end(), to)), ...);
    return list;
}

// Whether a struct has fields besides those of the parts that it derives from.
template <class T, class... Parts>
concept HasMoreThan = requires(Parts... parts) {
    T{parts..., {}};
};

// The lists are templates, so that only files that use one pay for it: hundreds include their headers.
// clang-format off
#define QV_DESCRIBED_(T)                                                                                           \
    [[maybe_unused]] constexpr std::type_identity<T##Description_<T>> qv_description(const T*) { return {}; }

#define QV_RECORD_AS(T, written_name, written_form, ...)                                                           \
    template <class Self_>                                                                                         \
    struct T##Description_ {                                                                                       \
        static constexpr auto list = ::qv_base::field_list(__VA_OPT__(QV_EACH_(QV_FIELD_, __VA_ARGS__)));          \
        static constexpr ::qv_base::Record it{written_name, ::qv_base::Form::written_form, list};                  \
        QV_ALL_FIELDS_(__VA_ARGS__)                                                                                \
    };                                                                                                             \
    QV_DESCRIBED_(T)
#define QV_RECORD(T, ...) QV_RECORD_AS(T, #T, strict __VA_OPT__(,) __VA_ARGS__)
#define QV_LENIENT(T, ...) QV_RECORD_AS(T, #T, lenient __VA_OPT__(,) __VA_ARGS__)
#define QV_SETTINGS(T, ...) QV_RECORD_AS(T, #T, settings __VA_OPT__(,) __VA_ARGS__)
#define QV_TUPLE(T, ...) QV_RECORD_AS(T, #T, tuple __VA_OPT__(,) __VA_ARGS__)

#define QV_PART(T, ...)                                                                                            \
    template <class Self_>                                                                                         \
    struct T##Fields_ {                                                                                            \
        static constexpr auto list = ::qv_base::field_list(QV_EACH_(QV_FIELD_, __VA_ARGS__));                      \
    };                                                                                                             \
    struct T##Names_ {                                                                                             \
        using Self_ = T;                                                                                           \
        QV_ALL_FIELDS_(__VA_ARGS__)                                                                                \
    };
#define QV_PARTS(T, ...)                                                                                           \
    template <class Self_>                                                                                         \
    struct T##Description_ {                                                                                       \
        static_assert(!::qv_base::HasMoreThan<Self_, __VA_ARGS__>, "every field stands in a part");                \
        static constexpr auto list = ::qv_base::joined(QV_EACH_(QV_FIELDS_OF_, __VA_ARGS__));                      \
        static constexpr ::qv_base::Record it{#T, ::qv_base::Form::strict, list};                                  \
        static void names_every_field(Self_&) {}                                                                   \
    };                                                                                                             \
    QV_DESCRIBED_(T)
#define QV_FIELDS_OF_(Part) Part##Fields_<Self_>::list

#define QV_NAMES(T, ...)                                                                                           \
    template <class>                                                                                               \
    struct T##Description_ {                                                                                       \
        static constexpr ::qv_base::Name list[] = {__VA_ARGS__};                                                   \
        static constexpr ::qv_base::Enumeration it{#T, list};                                                      \
    };                                                                                                             \
    QV_DESCRIBED_(T)

#define QV_VARIANT(T)                                                                                              \
    template <class>                                                                                               \
    struct T##Description_ {                                                                                       \
        static constexpr ::qv_base::VariantName it{#T};                                                            \
    };                                                                                                             \
    QV_DESCRIBED_(T)

#define QV_WRITTEN_AS(T, Written, to_written, from_written)                                                        \
    template <class Self_>                                                                                         \
    struct T##Description_ {                                                                                       \
        using Written_ = Written;                                                                                  \
        static constexpr auto it = ::qv_base::access_written_as<Self_, Written, to_written, from_written>;         \
    };                                                                                                             \
    QV_DESCRIBED_(T)
// clang-format on

struct VariantName {
    std::string_view name;
};

template <class T, class Written, auto to_written, auto from_written>
inline constexpr WrittenAsAccess access_written_as = {
    [](const void* value, void* context, WrittenAsAccess::See see) {
        const Written written = to_written(*static_cast<const T*>(value));
        see(context, &written);
    },
    [](void* value, void* context, WrittenAsAccess::Fill fill, std::string& refusal) {
        Written written{};
        if (!fill(context, &written)) return false;
        auto made = from_written(std::move(written));
        if (!made) {
            refusal = std::move(made.error());
            return false;
        }
        *static_cast<T*>(value) = std::move(*made);
        return true;
    },
};

template <class T>
concept Described = requires {
    qv_description(static_cast<const T*>(nullptr));
};

template <class T>
using DescriptionOf = typename decltype(qv_description(static_cast<const T*>(nullptr)))::type;

template <class T>
struct Container;

template <class T>
struct Container<std::vector<T>> {
    using List = std::vector<T>;
    static constexpr ListAccess access = {
        [](const void* list) { return static_cast<const List*>(list)->size(); },
        [](const void* list) -> const void* { return static_cast<const List*>(list)->data(); },
        [](void* list) { static_cast<List*>(list)->clear(); },
        [](void* list, std::size_t count) { static_cast<List*>(list)->reserve(count); },
        [](void* list) -> void* { return &static_cast<List*>(list)->emplace_back(); },
    };
    static consteval Type describe() {
        static_assert(!std::is_same_v<T, bool>, "a vector<bool> has no elements in memory");
        return {.kind = Kind::list, .size = sizeof(List), .element = &type_of<T>, .list = &access};
    }
};

template <class T, std::size_t n>
struct Container<std::array<T, n>> {
    static consteval Type describe() {
        return {.kind = Kind::array,
                .plain = type_of<T>.plain,
                .size = sizeof(std::array<T, n>),
                .count = n,
                .element = &type_of<T>};
    }
};

template <std::size_t n, class Member>
struct Container<BitSet<n, Member>> {
    static consteval Type describe() { return type_of<decltype(BitSet<n, Member>::words)>; }
};

template <class Thing, class Number>
struct Container<Id<Thing, Number>> {
    static consteval Type describe() { return type_of<Number>; }
};

template <class T>
struct Container<std::optional<T>> {
    using Optional = std::optional<T>;
    static constexpr OptionalAccess access = {
        [](const void* optional) -> const void* {
            const auto& it = *static_cast<const Optional*>(optional);
            return it ? &*it : nullptr;
        },
        [](void* optional) -> void* { return &static_cast<Optional*>(optional)->emplace(); },
        [](void* optional) { static_cast<Optional*>(optional)->reset(); },
    };
    static consteval Type describe() {
        return {.kind = Kind::optional, .size = sizeof(Optional), .element = &type_of<T>, .optional = &access};
    }
};

template <class K, class V>
struct Container<std::map<K, V>> {
    using Map = std::map<K, V>;
    static constexpr MapAccess access = {
        [](const void* map) { return static_cast<const Map*>(map)->size(); },
        [](void* map) { static_cast<Map*>(map)->clear(); },
        [](const void* map, void* context, MapAccess::Entry entry) {
            for (const auto& [key, value] : *static_cast<const Map*>(map)) entry(context, &key, &value);
        },
        [](void* map, void* context, MapAccess::Fill fill_key, MapAccess::Fill fill_value) {
            K key{};
            V value{};
            if (!fill_key(context, &key) || !fill_value(context, &value)) return false;
            static_cast<Map*>(map)->insert_or_assign(std::move(key), std::move(value));
            return true;
        },
    };
    static consteval Type describe() {
        return {.kind = Kind::map, .size = sizeof(Map), .element = &type_of<V>, .key = &type_of<K>, .map = &access};
    }
};

template <class A, class B>
struct Container<std::pair<A, B>> {
    using Self_ = std::pair<A, B>;
    static constexpr auto list = field_list(QV_FIELD_(first), QV_FIELD_(second));
    static constexpr Record it{"", Form::tuple, list};
    static consteval Type describe() {
        return {.kind = Kind::record, .plain = it.plain(sizeof(Self_)), .size = sizeof(Self_), .record = &it};
    }
};

template <class... Alternative>
struct Container<std::variant<Alternative...>> {
    using Variant = std::variant<Alternative...>;
    static constexpr const Type* alternatives[] = {&type_of<Alternative>...};
    static constexpr void* (*emplaces[])(void*) = {
        [](void* variant) -> void* { return &static_cast<Variant*>(variant)->template emplace<Alternative>(); }...};
    static constexpr VariantAccess access = {
        DescriptionOf<Variant>::it.name,
        alternatives,
        [](const void* variant) { return static_cast<const Variant*>(variant)->index(); },
        [](const void* variant) {
            return std::visit([](const auto& it) -> const void* { return &it; }, *static_cast<const Variant*>(variant));
        },
        [](void* variant, std::size_t index) { return emplaces[index](variant); },
    };
    static consteval Type describe() { return {.kind = Kind::variant, .size = sizeof(Variant), .variant = &access}; }
};

template <class T>
consteval Kind number_kind() {
    if (std::is_same_v<T, bool>) return Kind::boolean;
    if (std::is_same_v<T, float>) return Kind::f32;
    if (std::is_same_v<T, double>) return Kind::f64;
    switch (sizeof(T)) {
        case 1: return std::is_signed_v<T> ? Kind::i8 : Kind::u8;
        case 2: return std::is_signed_v<T> ? Kind::i16 : Kind::u16;
        case 4: return std::is_signed_v<T> ? Kind::i32 : Kind::u32;
        default: return std::is_signed_v<T> ? Kind::i64 : Kind::u64;
    }
}

template <class T>
consteval Type describe() {
    if constexpr (std::is_arithmetic_v<T>) {
        return {.kind = number_kind<T>(), .plain = true, .size = sizeof(T)};
    } else if constexpr (std::is_same_v<T, std::string>) {
        return {.kind = Kind::text, .size = sizeof(T)};
    } else if constexpr (requires { Container<T>::describe(); }) {
        return Container<T>::describe();
    } else {
        static_assert(Described<T>, "this type has no field list: write QV_RECORD, QV_NAMES, … beside it (fields.hpp)");
        using Description = DescriptionOf<T>;
        using It = std::remove_cvref_t<decltype(Description::it)>;
        if constexpr (std::is_same_v<It, Record>) {
            static_assert(&Description::names_every_field != nullptr);
            return {.kind = Kind::record,
                    .plain = Description::it.plain(sizeof(T)),
                    .size = sizeof(T),
                    .record = &Description::it};
        } else if constexpr (std::is_same_v<It, Enumeration>)
            return {.kind = Kind::enumeration, .plain = true, .size = sizeof(T), .enumeration = &Description::it};
        else
            return {.kind = Kind::written_as,
                    .size = sizeof(T),
                    .element = &type_of<typename Description::Written_>,
                    .written_as = &Description::it};
    }
}

QV_TUPLE(Vec2, x, y)
QV_TUPLE(Vec3, x, y, z)

}  // namespace qv_base
