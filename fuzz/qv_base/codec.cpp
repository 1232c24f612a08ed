#include "qv_base/codec.hpp"

#include <cstdlib>

#include "qv_base/ron/documents.hpp"

using namespace qv_base;

struct Parcel {
    std::uint64_t number = 0;
    std::int16_t floor = 0;
    std::string label;
    std::vector<ron::sample::Act> acts;
    std::map<ron::sample::Fruit, ron::sample::Size> fruit;
    std::optional<std::array<std::uint32_t, 2>> code;
    std::vector<std::vector<double>> table;
};
QV_RECORD(Parcel, number, floor, label, acts, fruit, code, table)

// Whatever the bytes, decoding ends with a value or a fault; a value that is encoded, decoded and encoded again gives
// the same bytes.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    ByteReader reader({data, size});
    const auto parcel = decode<Parcel>(reader);
    if (!parcel) return 0;
    Bytes bytes, again;
    encode(bytes, *parcel);
    ByteReader second(bytes, Varints::shortest);
    const auto copy = decode<Parcel>(second);
    if (!copy || !second.rest().empty()) std::abort();
    encode(again, *copy);
    if (again != bytes) std::abort();
    return 0;
}
