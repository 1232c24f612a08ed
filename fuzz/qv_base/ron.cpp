#include <cstdlib>

#include "qv_base/ron/documents.hpp"
#include "qv_base/ron/read.hpp"
#include "qv_base/ron/write.hpp"

using namespace qv_base::ron;

// Whatever the text, reading ends with a value or a fault; a value that is written and read again stays the same.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    static_cast<void>(read<sample::Basket>(text));
    if (const auto act = read<std::vector<sample::Act>>(text)) {
        const std::string written = write(*act);
        const auto again = read<std::vector<sample::Act>>(written);
        if (!again || write(*again) != written) std::abort();
    }
    return 0;
}
