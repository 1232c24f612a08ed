#include "qv_sim/config/units.hpp"

#include <cmath>
#include <fmt/format.h>
#include <limits>

#include "qv_sim/config/checks.hpp"

namespace qv_sim::config {

double seconds(Ticks time) { return double(time.count) / ticks_per_second; }

std::expected<Ticks, std::string> ticks_of(double seconds) {
    if (!std::isfinite(seconds)) return std::unexpected("duration must be a finite number of seconds");
    if (seconds < 0) return std::unexpected(fmt::format("duration must not be negative, got {} s", shown(seconds)));
    double ticks = seconds * ticks_per_second;
    double whole = qv_base::round_half_away(ticks);
    if (std::abs(ticks - whole) > 0.0001)
        return std::unexpected(fmt::format("{} s is {} ticks, not a whole number of ticks ({} ticks per second)",
                                           shown(seconds), shown(ticks), ticks_per_second));
    if (whole > std::numeric_limits<qv_base::Tick>::max())
        return std::unexpected(fmt::format("duration of {} s is too long", shown(seconds)));
    return Ticks{qv_base::saturate<qv_base::Tick>(whole)};
}

double share(Chance chance) { return chance.thousandths / 1000.0; }

std::expected<Chance, std::string> chance_of(double share) {
    if (!(share >= 0 && share <= 1))
        return std::unexpected(fmt::format("a chance must be from 0 to 1, got {}", shown(share)));
    double thousandths = share * 1000;
    double whole = qv_base::round_half_away(thousandths);
    if (std::abs(thousandths - whole) > 0.000001)
        return std::unexpected(
            fmt::format("a chance is kept in thousandths, {} is not a whole number of them", shown(share)));
    return Chance{qv_base::saturate<std::uint16_t>(whole)};
}

}  // namespace qv_sim::config
