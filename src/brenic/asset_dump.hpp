#pragma once

#include <string>

namespace brenic::dumps {

// Every asset by its kind, in the order of their making: loaded ones by their paths, others by what they hold. No line
// has a number in it, so that two builds that make the same things give the same lines.
std::string asset_text();

}  // namespace brenic::dumps
