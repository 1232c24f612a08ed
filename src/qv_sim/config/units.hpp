#pragma once

#include <cstdint>
#include <expected>
#include <string>

#include "qv_base/fields.hpp"
#include "qv_base/numbers.hpp"

// Values that a document writes in one unit and a match counts in another.
namespace qv_sim::config {

inline constexpr std::uint32_t ticks_per_second = 60;
inline constexpr std::uint32_t stamina_per_point = 60;  // a match counts stamina in sixtieths of a point
inline constexpr std::int32_t health_per_hp = 100;      // and health in hundredths of an HP

// A time: written in seconds, held in ticks. Rules use it as the plain number of ticks that it is.
struct Ticks {
    qv_base::Tick count = 0;

    constexpr operator qv_base::Tick() const { return count; }
    friend constexpr bool operator==(Ticks, Ticks) = default;
};
double seconds(Ticks time);
std::expected<Ticks, std::string> ticks_of(double seconds);
QV_WRITTEN_AS(Ticks, double, seconds, ticks_of)

// A probability: written from 0 to 1, held in thousandths.
struct Chance {
    std::uint16_t thousandths = 0;

    friend constexpr bool operator==(Chance, Chance) = default;
};
double share(Chance chance);
std::expected<Chance, std::string> chance_of(double share);
QV_WRITTEN_AS(Chance, double, share, chance_of)

// An amount of health given or taken once every period.
struct Regen {
    float hp = 0;
    Ticks every;

    friend constexpr bool operator==(const Regen&, const Regen&) = default;
};
QV_RECORD(Regen, hp, every)

}  // namespace qv_sim::config
