#include "qv_base/ron/read.hpp"

#include <gtest/gtest.h>

#include "qv_base/ron/documents.hpp"

namespace qv_base::ron {

using namespace sample;

TEST(Ron, ReadsEveryKindOfField) {
    const auto basket = read<Basket>(R"(
        /* a comment /* in a comment */ */
        Basket(
            weight: -0x1_0i16, // hexadecimal
            label: "a\tb\u{e4}\x41 ü",
            fruit: { Birne: 1, Apple: 2, Pear: 3 },
            acts: [Nothing, Move(7, Pear,), Put(colour: Red(1, [2]), at: Vec2(1, 2.5), mark: Some(4))],
            span: (-inf, 1e3),
            code: (1, 2u8, 0b11),
            size: Some((age: 0.5, width: 3)),
            open: false,
            rest: (b: [1, -2, 3.0, None], a: {3: 'x'}),
        ) // the end
    )");
    ASSERT_TRUE(basket) << to_string(basket.error());

    Basket expected{.label = "a\tbäA ü", .weight = -16, .fruit = {{Fruit::apple, 2}, {Fruit::pear, 3}}};
    expected.acts = {Nothing{}, Move{7, Fruit::pear}, Put{{1, 2.5}, 4}};
    expected.span = {-INFINITY, 1000.0f};
    expected.code = {1, 2, 3};
    expected.size = Size{3, {30}};
    expected.open = false;
    const Value::List list{{std::uint64_t{1}}, {std::int64_t{-2}}, {3.0}, {}};
    expected.rest.is = Value::Entries{{"a", {Value::Entries{{"3", {std::string("x")}}}}}, {"b", {list}}};
    EXPECT_EQ(*basket, expected);
}

TEST(Ron, LeavesDefaultsWhereAFieldIsMissing) {
    EXPECT_EQ(read<Basket>(R"((label: r#"a"b"#))"), (Basket{.label = "a\"b"}));
    EXPECT_EQ(read<Basket>("\xEF\xBB\xBF(label: \"a\")"), (Basket{.label = "a"})) << "after a byte-order mark";
}

TEST(Ron, TakesBareOptionalValuesOnlyWhenTheDocumentSaysSo) {
    const std::string bare = "(label: \"\", size: (width: 1, age: 1))";
    EXPECT_EQ(read<Basket>(bare).error().message, "Expected option");
    EXPECT_EQ(read<Basket>("#![enable(implicit_some)]\n" + bare)->size->age.count, 60u);
}

TEST(Ron, NamesTheFirstFaultAndItsPlace) {
    const struct {
        const char* text;
        std::uint32_t line, column;
        const char* message;
    } cases[] = {
        {"(width: 1,\n  depth: 2)", 2, 3, "Unexpected field named `depth` in `Size`, expected one of `width`, `age`"},
        {"(width: 1, width: x)", 1, 12, "Unexpected duplicate field named `width` in `Size`"},
        {"(width: 1)", 1, 11, "Unexpected missing field named `age` in `Size`"},
        {"Sise(width: 1)", 1, 1, "Expected struct `Size` but found `Sise`"},
        {"[]", 1, 1, "Expected opening `(` for struct `Size`"},
        {"(width 1)", 1, 8, "Expected colon"},
        {"(width: 1 age: 1)", 1, 11, "Expected comma"},
        {"(width: 1, age: 1", 1, 18, "Expected closing `)`"},
        {"(width: 1, /*ü*/ age: -1)", 1, 23, "no such time"},
        {"(width: 1, age: 1) x", 1, 20, "Unexpected trailing characters"},
        {"(width: \xff)", 1, 9, "Expected valid UTF-8"},
        {"(width: /* )", 1, 9, "Unclosed block comment"},
    };
    for (const auto& [text, line, column, message] : cases)
        EXPECT_EQ(read<Size>(text).error(), (Error{line, column, message})) << text;
}

// As a full disk or a broken connection leaves it.
TEST(Ron, RefusesADocumentCutOffAnywhere) {
    const std::string_view whole = R"(/* a */ (label: r#"b"#, size: Some((width: 1, age: 1)), rest: {'c': "\u{e4}"}))";
    ASSERT_TRUE(read<Basket>(whole));
    for (std::size_t size = 0; size < whole.size(); ++size)
        EXPECT_FALSE(read<Basket>(whole.substr(0, size))) << whole.substr(0, size);
}

TEST(Ron, RefusesValuesOfAnotherKind) {
    const struct {
        const char* field;
        const char* message;
    } cases[] = {
        {"code: (1, 256, 3)", "Integer 256 is out of bounds, from 0 to 255"},
        {"code: (1, -1, 3)", "Integer -1 is out of bounds, from 0 to 255"},
        {"code: (1, 2.0, 3)", "Expected integer, found 2.0"},
        {"code: (1u32, 2, 3)", "Expected integer of type `u8`, found one of type `u32`"},
        {"code: (1, 2, 3, 4)", "Expected closing `)`"},
        {"weight: -32769", "Integer -32769 is out of bounds, from -32768 to 32767"},
        {"span: (1)", "Expected a tuple of size 2 but found one element"},
        {"acts: [Put(at: ())]", "Expected a sequence of 2 f32 values but found zero elements"},
        {"acts: [Move(1)]", "Expected tuple variant Act::Move with 2 elements but found one element"},
        {"acts: [Put(mark: None)]", "Unexpected missing field named `at` in `Put`"},
        {"acts: [Jump]", "Unexpected variant named `Jump` in enum `Act`, expected one of `Nothing`, `Move`, `Put`"},
        {"fruit: {apple: 1}",
         "Unexpected variant named `apple` in enum `Fruit`, expected one of `Apple`, `Pear`, `Birne`"},
        {"label: 1", "Expected string"},
        {"label: \"a\\u{d800}\"", "This escape names no character"},
        {"open: 1", "Expected boolean"},
    };
    for (const auto& [field, message] : cases)
        EXPECT_EQ(read<Basket>('(' + std::string(field) + ')').error().message, message) << field;
}

TEST(Ron, LimitsItsNesting) {
    const auto nested = [](int levels) {
        return "(label: \"\", rest: " + std::string(levels, '[') + std::string(levels, ']') + ')';
    };
    EXPECT_TRUE(read<Basket>(nested(127)));
    EXPECT_TRUE(read<Basket>(nested(128)).error().message.starts_with("Exceeded recursion limit"));
}

}  // namespace qv_base::ron
