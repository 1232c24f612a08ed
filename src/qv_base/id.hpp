#pragma once

#include <compare>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <limits>

#include "qv_base/invariant.hpp"

namespace qv_base {

// The number of a thing of one kind: a type of its own for each kind, so that they can't be mixed up.
//
//     using FighterId = qv_base::Id<struct NumberedFighter, std::uint8_t>;
//
//     FighterId fighter = 3;              // a number written in the code
//     FighterId(i)                        // a computed number is converted explicitly
//     sim.fighters[fighter]               // as an index it is its number
//     fighter < count, fighter == 3       // compares with numbers and its own kind only
template <class Kind, std::unsigned_integral Number>
struct Id {
    Number value = 0;

    constexpr Id() = default;
    template <std::integral From>
    explicit constexpr Id(From from) : value(static_cast<Number>(from)) {}
    consteval Id(std::int64_t written) : value(static_cast<Number>(written)) {
        invariant(written >= 0 && written <= std::numeric_limits<Number>::max(), "a number fits its kind of thing");
    }
    template <class Other, class OtherNumber>
    requires(!std::same_as<Other, Kind>) Id(Id<Other, OtherNumber>)
    = delete;

    constexpr std::size_t index() const { return value; }
    constexpr operator std::size_t() const { return value; }
    constexpr Id& operator++() {
        ++value;
        return *this;
    }
    constexpr Id operator++(int) {
        const Id before = *this;
        ++value;
        return before;
    }

    friend constexpr bool operator==(Id, Id) = default;
    friend constexpr auto operator<=>(Id, Id) = default;
    template <std::integral Other>
    friend constexpr bool operator==(Id id, Other other) {
        return static_cast<std::int64_t>(id.value) == static_cast<std::int64_t>(other);
    }
    template <std::integral Other>
    friend constexpr std::strong_ordering operator<=>(Id id, Other other) {
        return static_cast<std::int64_t>(id.value) <=> static_cast<std::int64_t>(other);
    }
};

template <class A, class B, class NumberA, class NumberB>
requires(!std::same_as<A, B>) bool operator==(Id<A, NumberA>, Id<B, NumberB>) = delete;
template <class A, class B, class NumberA, class NumberB>
requires(!std::same_as<A, B>) std::strong_ordering operator<=>(Id<A, NumberA>, Id<B, NumberB>) = delete;

// How fmt and the log write it.
template <class Kind, class Number>
constexpr unsigned format_as(Id<Kind, Number> id) {
    return id.value;
}

}  // namespace qv_base
