#include "qv_sim/mode/tutor.hpp"

namespace qv_sim::mode {

void watch_student(Sim&, TickContext&) {}
void carry_out_lesson(Sim&, TickContext&) {}

}  // namespace qv_sim::mode
