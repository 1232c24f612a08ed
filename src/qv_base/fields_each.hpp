#pragma once

// The preprocessor's part of the field lists (fields.hpp).

// clang-format off

// QV_EACH_(m, a, b, c) becomes m(a), m(b), m(c), for up to 160 names. The preprocessor has no loop: eight steps are
// written out, and the whole is scanned again and again until no step is left.
#define QV_EACH_(m, ...) QV_AGAIN1_(QV_STEP1_(m, __VA_ARGS__))
#define QV_STEP1_(m, x, ...) m(x) __VA_OPT__(, QV_STEP2_(m, __VA_ARGS__))
#define QV_STEP2_(m, x, ...) m(x) __VA_OPT__(, QV_STEP3_(m, __VA_ARGS__))
#define QV_STEP3_(m, x, ...) m(x) __VA_OPT__(, QV_STEP4_(m, __VA_ARGS__))
#define QV_STEP4_(m, x, ...) m(x) __VA_OPT__(, QV_STEP5_(m, __VA_ARGS__))
#define QV_STEP5_(m, x, ...) m(x) __VA_OPT__(, QV_STEP6_(m, __VA_ARGS__))
#define QV_STEP6_(m, x, ...) m(x) __VA_OPT__(, QV_STEP7_(m, __VA_ARGS__))
#define QV_STEP7_(m, x, ...) m(x) __VA_OPT__(, QV_STEP8_(m, __VA_ARGS__))
#define QV_STEP8_(m, x, ...) m(x) __VA_OPT__(, QV_NEXT_STEP_ QV_PARENTHESES_ (m, __VA_ARGS__))
#define QV_NEXT_STEP_() QV_STEP1_
#define QV_PARENTHESES_ ()
#define QV_AGAIN1_(...) QV_AGAIN2_(QV_AGAIN2_(QV_AGAIN2_(QV_AGAIN2_(__VA_ARGS__))))
#define QV_AGAIN2_(...) QV_AGAIN3_(QV_AGAIN3_(QV_AGAIN3_(QV_AGAIN3_(__VA_ARGS__))))
#define QV_AGAIN3_(...) __VA_ARGS__

// QV_FIELD_(x) and QV_FIELD_((x)): a field that a document must name, and one that it may leave out.
#define QV_FIELD_(x) QV_JOIN_(QV_FIELD_, QV_SECOND_(QV_PROBE_ x, required, ~))(x)
#define QV_PROBE_(...) ~, may_miss
#define QV_SECOND_(...) QV_SECOND_OF_(__VA_ARGS__)
#define QV_SECOND_OF_(first, second, ...) second
#define QV_JOIN_(a, b) QV_JOIN_NOW_(a, b)
#define QV_JOIN_NOW_(a, b) a##b
#define QV_FIELD_required(x) QV_PASTE_(QV_FIELD_, QV_SECOND_(QV_PASTE_(QV_NAMED_, x), listed, ~))(x)
#define QV_FIELD_listed(x) QV_FIELD_AS_(x, false)
#define QV_FIELD_left_out(x) ::qv_base::LeftOut{}
#define QV_NAMED_left_out(x) ~, left_out
#define QV_PASTE_(a, b) QV_PASTE_NOW_(a, b)
#define QV_PASTE_NOW_(a, b) a##b
#define QV_FIELD_may_miss(x) QV_FIELD_OPENED_ x
#define QV_FIELD_OPENED_(x) QV_FIELD_AS_(x, true)
#define QV_FIELD_AS_(x, may_miss) \
    ::qv_base::Field{#x, &::qv_base::type_of<decltype(Self_::x)>, offsetof(Self_, x), may_miss}

// A structured binding needs as many names as its struct has fields, so the compiler notices a missing one.
#define QV_ALL_FIELDS_(...) QV_PASTE_(QV_ALL_FIELDS_, QV_SECOND_(~, __VA_OPT__(some,) none, ~))(__VA_ARGS__)
#define QV_ALL_FIELDS_none() \
    static void names_every_field(Self_&) { static_assert(std::is_empty_v<Self_>, "a list names every field"); }
#define QV_ALL_FIELDS_some(...) \
    static void names_every_field(Self_& it_) { [[maybe_unused]] auto& [QV_EACH_(QV_BOUND_, __VA_ARGS__)] = it_; }
#define QV_BOUND_(x) QV_JOIN_(QV_BOUND_, QV_SECOND_(QV_PROBE_ x, required, ~))(x)
#define QV_BOUND_required(x) QV_PASTE_(QV_BOUND_, QV_SECOND_(QV_PASTE_(QV_NAMED_, x), listed, ~))(x)
#define QV_BOUND_listed(x) x##_
#define QV_BOUND_left_out(x) QV_INNER_##x
#define QV_INNER_left_out(x) x##_
#define QV_BOUND_may_miss(x) QV_BOUND_OPENED_ x
#define QV_BOUND_OPENED_(x) x##_

// clang-format on
