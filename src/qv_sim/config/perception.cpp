#include "qv_sim/config/perception.hpp"

#include "qv_sim/config/validate.hpp"

namespace qv_sim::config {

bool check(const PerceptionConfig& perception, Rules& rules) {
    return rules.positive("fov", perception.fov, "R-BOT-02") &&
           rules.holds(perception.fov <= 360, "fov", "a field of view of {}° is wider than a full turn (R-BOT-02)",
                       perception.fov) &&
           rules.positive("sight_range", perception.sight_range, "R-BOT-02") &&
           rules.longer_than_zero("sight_period", perception.sight_period, "R-BOT-02") &&
           rules.positive("hearing_range", perception.hearing_range, "R-BOT-02") &&
           rules.holds(perception.hearing_error >= 0 && perception.hearing_error < 90, "hearing_error",
                       "must lie in [0, 90) degrees, got {} (R-BOT-02)", perception.hearing_error);
}

}  // namespace qv_sim::config
