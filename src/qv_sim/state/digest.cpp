#include "qv_sim/state/digest.hpp"

#include "qv_base/digest.hpp"
#include "qv_sim/sim/sim_fields.hpp"

namespace qv_sim::state {

std::uint64_t digest(const Sim& sim) {
    qv_base::Fnv1a hash;
    qv_base::feed(hash, sim);
    return hash.value;
}

std::string first_difference(const Sim& a, const Sim& b) { return qv_base::first_difference(a, b); }

}  // namespace qv_sim::state
