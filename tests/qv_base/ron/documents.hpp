#pragma once

#include <expected>

#include "qv_base/fields.hpp"
#include "qv_base/numbers.hpp"
#include "qv_base/ron/value.hpp"

// Records with one of everything that a document can hold.
namespace qv_base::ron::sample {

struct Beats {
    std::uint32_t count = 0;
    friend bool operator==(Beats, Beats) = default;
};
inline double seconds(Beats beats) { return beats.count / 60.0; }
inline std::expected<Beats, std::string> beats_of(double seconds) {
    if (!(seconds >= 0)) return std::unexpected("no such time");
    return Beats{saturate<std::uint32_t>(round_half_away(seconds * 60))};
}
QV_WRITTEN_AS(Beats, double, seconds, beats_of)

enum class Fruit : std::uint8_t { apple, pear };
QV_NAMES(Fruit, "Apple", "Pear", {"Birne", 1})

struct Size {
    float width = 0;
    Beats age;
    friend bool operator==(const Size&, const Size&) = default;
};
QV_RECORD(Size, width, age)

struct Nothing {
    friend bool operator==(Nothing, Nothing) = default;
};
QV_RECORD(Nothing)
struct Move {
    std::uint8_t steps = 0;
    Fruit to = Fruit::apple;
    friend bool operator==(Move, Move) = default;
};
QV_TUPLE(Move, steps, to)
struct Put {
    Vec2 at;
    std::optional<std::uint32_t> mark;
    friend bool operator==(const Put&, const Put&) = default;
};
QV_LENIENT(Put, at, mark)
using Act = std::variant<Nothing, Move, Put>;
QV_VARIANT(Act)

struct Basket {
    std::string label;
    std::int16_t weight = 0;
    std::map<Fruit, std::uint32_t> fruit;
    std::vector<Act> acts;
    std::pair<float, float> span;
    std::array<std::uint8_t, 3> code{};
    std::optional<Size> size;
    bool open = true;
    Value rest;
    friend bool operator==(const Basket&, const Basket&) = default;
};
QV_RECORD(Basket, label, (weight), (fruit), (acts), (span), (code), size, (open), (rest))

}  // namespace qv_base::ron::sample
