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
#define QV_FIELD_required(x) QV_FIELD_AS_(x, false)
#define QV_FIELD_may_miss(x) QV_FIELD_OPENED_ x
#define QV_FIELD_OPENED_(x) QV_FIELD_AS_(x, true)
#define QV_FIELD_AS_(x, may_miss) \
    ::qv_base::Field{#x, &::qv_base::type_of<decltype(Self_::x)>, offsetof(Self_, x), may_miss}

// clang-format on
