#include <cstdlib>

#include "qv_update/release.hpp"

using namespace qv_update;

// Whatever a server writes, nothing that isn't signed is offered.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static const Plan plan =
        plan_for("debian", {}, "1.0.0", "online.example", "4v4qObcyZkKCfW2C1JdiLNbCl/54Jw6qQ2sB8Ia288s=").value();
    const auto release = read_release({reinterpret_cast<const char*>(data), size}, plan);
    if (release && *release) std::abort();
    return 0;
}
