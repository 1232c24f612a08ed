#include "qv_base/codec.hpp"

#include <gtest/gtest.h>

#include "qv_base/digest.hpp"
#include "qv_base/ron/documents.hpp"

namespace qv_base {
namespace {

using ron::sample::Fruit, ron::sample::Act, ron::sample::Move, ron::sample::Put, ron::sample::Size;

struct Cargo {
    std::uint8_t holds = 0;
    std::uint64_t mass = 0;
    std::int32_t drift = 0;
    float speed = 0;
    Vec3 place;
    std::string name;
    std::optional<std::uint16_t> port;
    std::vector<Act> acts;
    std::map<Fruit, Size> fruit;
    BitSet<64> crew;
    int seen = 0;
    friend bool operator==(const Cargo&, const Cargo&) = default;
};
QV_RECORD(Cargo, holds, mass, drift, speed, place, name, port, acts, fruit, crew, left_out(seen))

Cargo loaded() {
    Cargo cargo{.holds = 200, .mass = 1ull << 63, .drift = -1, .speed = 1, .place = {1, 2, 3}, .name = "é"};
    cargo.port = 300;
    cargo.acts = {Move{2, Fruit::pear}, Put{{1, 2}, {}}};
    cargo.fruit[Fruit::pear] = {1, {90}};
    cargo.crew.add(7);
    return cargo;
}

}  // namespace

TEST(Codec, WritesVarintsInTheirShortestForm) {
    const struct {
        std::uint64_t value;
        Bytes bytes;
    } cases[] = {{0, {0}},
                 {127, {127}},
                 {128, {0x80, 1}},
                 {16384, {0x80, 0x80, 1}},
                 {0xFFFF'FFFF, {0xFF, 0xFF, 0xFF, 0xFF, 0x0F}},
                 {zigzag(std::int32_t{-2147483647 - 1}), {0xFF, 0xFF, 0xFF, 0xFF, 0x0F}},
                 {zigzag(std::int32_t{-1}), {1}},
                 {1ull << 63, {0x80, 0x80, 0x80, 0x80, 0x80, 0x80, 0x80, 0x80, 0x80, 1}}};
    for (const auto& [value, expected] : cases) {
        Bytes bytes;
        ByteWriter{bytes}.varint(value);
        EXPECT_EQ(bytes, expected);
        EXPECT_EQ(ByteReader(bytes, Varints::shortest).varint<std::uint64_t>(), value);
    }
}

TEST(Codec, RefusesBrokenVarints) {
    const auto fault = [](Bytes bytes, Varints how = Varints::any_length) {
        ByteReader reader(bytes, how);
        reader.varint<std::uint32_t>();
        return reader.fault();
    };
    EXPECT_EQ(fault({0x80, 0}), ByteFault::none);
    EXPECT_EQ(fault({0x80, 0}, Varints::shortest), ByteFault::overlong_varint);
    EXPECT_EQ(fault({0xFF, 0xFF, 0xFF, 0xFF, 0x10}), ByteFault::varint_overflow);
    EXPECT_EQ(fault({0xFF, 0xFF, 0xFF, 0xFF, 0x8F}), ByteFault::varint_too_long);
    EXPECT_EQ(fault({0x80}), ByteFault::end);

    const Bytes wide{0xFF, 0xFF, 0x04};
    ByteReader narrow(wide);
    narrow.varint<std::uint16_t>();
    EXPECT_EQ(narrow.fault(), ByteFault::varint_overflow);
}

TEST(Codec, CarriesEveryKindOfValue) {
    const Cargo cargo = loaded();
    Bytes bytes;
    encode(bytes, cargo);
    ByteReader reader(bytes);
    EXPECT_EQ(decode<Cargo>(reader), cargo);
    EXPECT_TRUE(reader.rest().empty());

    // holds, mass, drift, then the float 1.0
    EXPECT_EQ(Bytes(bytes.begin(), bytes.begin() + 16),
              (Bytes{200, 0x80, 0x80, 0x80, 0x80, 0x80, 0x80, 0x80, 0x80, 0x80, 1, 1, 0, 0, 0x80, 0x3F}));

    for (std::size_t size = 0; size < bytes.size(); ++size) {
        ByteReader cut({bytes.data(), size});
        EXPECT_EQ(decode<Cargo>(cut).error(), ByteFault::end);
    }
}

TEST(Codec, RefusesValuesOutsideTheirType) {
    const auto fault = [](auto value, Bytes bytes) {
        ByteReader reader(bytes);
        return decode<decltype(value)>(reader).error();
    };
    EXPECT_EQ(fault(true, {2}), ByteFault::bad_boolean);
    EXPECT_EQ(fault(std::optional<bool>(), {2, 0}), ByteFault::bad_option);
    EXPECT_EQ(fault(Fruit(), {2}), ByteFault::bad_enumeration);
    EXPECT_EQ(fault(Act(), {3}), ByteFault::bad_enumeration);
    EXPECT_EQ(fault(std::string(), {1, 0xFF}), ByteFault::bad_text);
    EXPECT_EQ(fault(ron::sample::Beats(), {0, 0, 0, 0, 0, 0, 0xF0, 0xBF}), ByteFault::refused);
    EXPECT_EQ(fault(std::vector<std::uint64_t>(), {0x80, 0x80, 0x80, 0x80, 0x80, 0x20}), ByteFault::end);
}

TEST(Digest, TellsTwoValuesApart) {
    const Cargo cargo = loaded();
    const auto digest = [](const Cargo& it) {
        Fnv1a hash;
        feed(hash, it);
        return hash.value;
    };
    EXPECT_EQ(digest(cargo), digest(loaded()));
    EXPECT_EQ(first_difference(cargo, loaded()), "");

    const std::pair<void (*)(Cargo&), const char*> changes[] = {
        {[](Cargo& it) { it.place.y = 2.5f; }, "place.y: 2.0, 2.5"},
        {[](Cargo& it) { it.port.reset(); }, "port: 300, None"},
        {[](Cargo& it) { std::get<Move>(it.acts[0]).steps = 3; }, "acts[0]: Move(2, Pear), Move(3, Pear)"},
        {[](Cargo& it) { it.acts.pop_back(); }, "acts: 2 elements, 1"},
        {[](Cargo& it) { it.crew.add(8); }, "crew[0]: 128, 384"},
        {[](Cargo& it) { it.name = "e"; }, "name: \"é\", \"e\""},
    };
    for (const auto& [change, found] : changes) {
        Cargo changed = cargo;
        change(changed);
        EXPECT_NE(digest(changed), digest(cargo)) << found;
        EXPECT_EQ(first_difference(cargo, changed), found);
    }
}

}  // namespace qv_base
