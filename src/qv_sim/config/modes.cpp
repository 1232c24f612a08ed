#include "qv_sim/config/modes.hpp"

#include "qv_sim/config/tutorial.hpp"

namespace qv_sim::config {

bool TutorialConfig::operator==(const TutorialConfig& other) const {
    bool same_course = course == other.course || (course && other.course && *course == *other.course);
    return same_course && key == other.key && name == other.name && shot_every == other.shot_every &&
           shot_damage == other.shot_damage;
}

}  // namespace qv_sim::config
