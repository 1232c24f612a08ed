#pragma once

#include <string>

namespace brenic::dumps {

// Every asset, grouped by kind and sorted: loaded ones by path, others by what they hold. Asset numbers are left out,
// so that two builds that make the same assets give the same lines.
std::string asset_text();

}  // namespace brenic::dumps
