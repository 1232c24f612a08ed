#pragma once

#include "qv_show/effects/moment.hpp"

// What one sees of a blow, of a skin that breaks, of guardians that are hurt, and of helpers that end.
namespace qv_show::effects {

void show_harm(const Moment& moment, const Event& event);

// The darkness of a guardian falls in on itself, and its light gets out.
void collapse(const Moment& moment, const Body& guardian);

}  // namespace qv_show::effects
