#include "qv_base/ron/write.hpp"

#include <gtest/gtest.h>

#include "qv_base/ron/documents.hpp"
#include "qv_base/ron/read.hpp"

namespace qv_base::ron {
namespace {

using namespace sample;

struct Shelf {
    std::string name;
    std::int8_t row = 0;
    double price = 0;
    std::optional<Fruit> favourite;
    std::optional<Size> size;
    std::map<Fruit, std::uint64_t> counts;
    std::vector<Act> acts;
    std::vector<std::vector<std::vector<std::vector<std::uint8_t>>>> deep;
    friend bool operator==(const Shelf&, const Shelf&) = default;
};
QV_RECORD(Shelf, name, row, price, favourite, (size), counts, acts, deep)

}  // namespace

TEST(Ron, WritesADocumentThatReadsBack) {
    Shelf shelf{.name = "\"a\"\n", .row = -3, .price = 2, .counts = {{Fruit::pear, 7}}};
    shelf.acts = {Nothing{}, Move{1, Fruit::apple}, Put{{0.5f, 1}, 3}};
    shelf.deep = {{{{1, 2}}}};
    const std::string text = R"(#![enable(implicit_some)]
(
    name: "\"a\"\n",
    row: -3,
    price: 2.0,
    favourite: None,
    counts: {
        Pear: 7,
    },
    acts: [
        Nothing,
        Move(1, Apple),
        Put(
            at: (0.5, 1.0),
            mark: 3,
        ),
    ],
    deep: [
        [
            [
                [1, 2],
            ],
        ],
    ],
)
)";
    EXPECT_EQ(write(shelf), text);
    EXPECT_EQ(read<Shelf>(text), shelf);
}

}  // namespace qv_base::ron
