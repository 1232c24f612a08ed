#include "qv_show/kits/kit.hpp"

#include <cstdint>

// Whatever a file contains, reading it ends in an error or in a kit whose parts can be placed.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    auto kit = qv_show::kits::read_kit({data, size});
    if (!kit) return 0;
    for (const auto& model : kit->models)
        for (const auto& part : model.parts) qv_show::kits::placed(part, {1, 2, 3});
    return 0;
}
