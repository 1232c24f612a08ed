#include "qv_sim/config/checks.hpp"

#include <cmath>
#include <limits>

#include "qv_base/numbers.hpp"

namespace qv_sim::config {

namespace {

template <class Number>
bool nearly_whole(Number value) {
    return std::isfinite(value) && value >= Number(0.999) &&
           std::abs(value - qv_base::round_half_away(value)) <= Number(0.001);
}

bool finite_above_zero(float value) { return value > 0 && std::isfinite(value); }

}  // namespace

std::string shown(Ticks time) {
    return fmt::format("{} s ({} ticks)", shown(double(time.count) / ticks_per_second), time.count);
}

bool Rules::fails(std::string_view field, std::string message) {
    broken = ConfigError{.file = std::string(file_), .field = std::string(field), .message = std::move(message)};
    return false;
}

bool Rules::share(std::string_view field, float value, std::string_view code) {
    return holds(value > 0 && value <= 1, field, "must lie in (0, 1], got {} ({})", value, code);
}

bool Rules::unit_interval(std::string_view field, float value, std::string_view code) {
    return holds(value >= 0 && value <= 1, field, "must lie in [0, 1], got {} ({})", value, code);
}

bool Rules::positive(std::string_view field, float value, std::string_view code) {
    return holds(finite_above_zero(value), field, "must be a finite number above zero, got {} ({})", value, code);
}

bool Rules::length(std::string_view field, float metres, std::string_view code) {
    return positive(field, metres, code) &&
           holds(metres <= 100, field, "must not exceed 100 m, got {} ({})", metres, code);
}

bool Rules::speed(std::string_view field, float metres_per_second, std::string_view code) {
    return positive(field, metres_per_second, code) &&
           holds(metres_per_second <= 100, field, "must not exceed 100 m/s, got {} ({})", metres_per_second, code);
}

bool Rules::above_zero(std::string_view field, std::uint32_t value, std::string_view code) {
    return holds(value != 0, field, "must be above zero, got {} ({})", value, code);
}

bool Rules::longer_than_zero(std::string_view field, Ticks time, std::string_view code) {
    return holds(time != 0, field, "must be longer than zero ({})", code);
}

bool Rules::no_longer_than(Ticks longest, std::string_view field, Ticks time, std::string_view code) {
    return holds(time <= longest, field, "{} is more than {} ticks ({})", time, longest.count, code);
}

bool Rules::stamina_amount(std::string_view field, float points, std::string_view code) {
    return whole_sixtieths(field, double(points) * stamina_per_point, code);
}

bool Rules::stamina_rate(std::string_view field, float points_per_second, std::string_view code) {
    return whole_sixtieths(field, double(points_per_second) * stamina_per_point / ticks_per_second, code);
}

bool Rules::whole_sixtieths(std::string_view field, double sixtieths, std::string_view code) {
    return holds(nearly_whole(sixtieths) && sixtieths <= std::numeric_limits<std::uint32_t>::max(), field,
                 "must be a whole number above zero of 1/{} of a point (a tick of it for a rate), got {} of them ({})",
                 stamina_per_point, sixtieths, code);
}

bool Rules::health_fits(std::string_view field, std::uint32_t hp, std::string_view code) {
    return holds(hp <= most_health, field, "{} HP in hundredths does not fit ({})", hp, code);
}

bool Rules::regen(std::string_view section, const Regen& regen, std::string_view code) {
    return holds(nearly_whole(regen.hp * health_per_hp), fmt::format("{}.hp", section),
                 "must be a whole number of hundredths of an HP above zero, got {} ({})", regen.hp, code) &&
           longer_than_zero(fmt::format("{}.every", section), regen.every, code);
}

bool Rules::regen_within_health(std::string_view section, const Regen& regen, std::uint32_t max_health,
                                std::string_view code) {
    return holds(float(max_health) >= regen.hp, fmt::format("{}.hp", section),
                 "heals {} HP at once, more than max_health = {} HP ({})", regen.hp, max_health, code);
}

}  // namespace qv_sim::config
