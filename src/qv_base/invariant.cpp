#include "qv_base/invariant.hpp"

#include <string>

namespace qv_base {

void invariant_broken(std::string_view what) { throw InvariantBroken(std::string(what)); }

}  // namespace qv_base
