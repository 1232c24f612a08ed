#pragma once

#include <concepts>
#include <cstdint>
#include <fmt/format.h>
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

#include "qv_base/text.hpp"
#include "qv_sim/config/errors.hpp"
#include "qv_sim/config/kinds.hpp"
#include "qv_sim/config/units.hpp"

// The rules that a configuration must satisfy. Each check returns whether its rule holds, and the first that fails
// records its error. So a document is checked by one chain,
//
//     return rules.positive("width", door.width, "R-DOOR-01") &&
//            rules.holds(door.width < wall, "width", "{} m is wider than the wall (R-DOOR-01)", door.width);
//
// which stops at the first broken rule: a rule may rely on those before it.
namespace qv_sim::config {

// How a value is shown in a message: numbers in their shortest form without exponent, times as "2.5 s (150 ticks)".
inline std::string shown(float value) { return qv_base::number_text(value); }
inline std::string shown(double value) { return qv_base::number_text(value); }
std::string shown(Ticks time);
template <std::integral T>
T shown(T value) {
    return value;
}
inline std::string_view shown(std::string_view text) { return text; }
template <class Kind>
requires std::is_enum_v<Kind> std::string_view shown(Kind kind) { return qv_base::name_of(kind); }

// Times that a match counts down in one byte.
inline constexpr Ticks longest_in_a_byte{255};
inline constexpr std::uint32_t most_health = std::numeric_limits<std::int32_t>::max() / health_per_hp;

class Rules {
  public:
    // Sets the document that the next rules are about.
    Rules& of(std::string_view file) {
        file_ = file;
        return *this;
    }

    bool share(std::string_view field, float value, std::string_view code);          // in (0, 1]
    bool unit_interval(std::string_view field, float value, std::string_view code);  // in [0, 1]
    bool positive(std::string_view field, float value, std::string_view code);       // finite and above zero
    // The upper limits of these two keep the numbers of a match in range.
    bool length(std::string_view field, float metres, std::string_view code);            // above zero, at most 100 m
    bool speed(std::string_view field, float metres_per_second, std::string_view code);  // above zero, at most 100 m/s
    bool above_zero(std::string_view field, std::uint32_t value, std::string_view code);
    bool longer_than_zero(std::string_view field, Ticks time, std::string_view code);
    bool no_longer_than(Ticks longest, std::string_view field, Ticks time, std::string_view code);

    // Stamina is counted in sixtieths of a point: an amount must be a whole number of them, and so must what a rate
    // moves in one tick.
    bool stamina_amount(std::string_view field, float points, std::string_view code);
    bool stamina_rate(std::string_view field, float points_per_second, std::string_view code);
    bool whole_sixtieths(std::string_view field, double sixtieths, std::string_view code);

    // Health is counted in hundredths of an HP, in a signed 32-bit integer.
    bool health_fits(std::string_view field, std::uint32_t hp, std::string_view code);
    bool regen(std::string_view section, const Regen& regen, std::string_view code);
    bool regen_within_health(std::string_view section, const Regen& regen, std::uint32_t max_health,
                             std::string_view code);

    // Any other rule, with its own message.
    template <class... Args>
    bool holds(bool passes, std::string_view field,
               fmt::format_string<decltype(shown(std::declval<const Args&>()))...> message, const Args&... args) {
        return passes || fails(field, fmt::format(message, shown(args)...));
    }

    // Puts the section of the rule that just failed in front of its field, as "reactor.rings[2]." before "damage".
    // Returns false.
    template <class... Args>
    bool prefix_error(fmt::format_string<decltype(shown(std::declval<const Args&>()))...> section,
                      const Args&... args) {
        broken->field.insert(0, fmt::format(section, shown(args)...));
        return false;
    }

    std::optional<ConfigError> broken;

  private:
    bool fails(std::string_view field, std::string message);

    std::string_view file_;
};

}  // namespace qv_sim::config
