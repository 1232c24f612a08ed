#pragma once

#include <array>

#include "qv_show/kits/kit.hpp"

// How well a body fills the unit form of its collision shape.
namespace qv_show::kits {

struct Fit {
    float outside = 0;                  // how far its farthest corner sticks out of the form
    float volume = 0;                   // the share of the form that it fills
    std::array<float, 3> silhouette{};  // the share of the form's outline along each axis
};

Fit fit_of(const Part& body, Form form, int grid);

}  // namespace qv_show::kits
