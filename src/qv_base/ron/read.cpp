#include "qv_base/ron/read.hpp"

#include <cstring>
#include <utility>

#include "qv_base/ron/number.hpp"
#include "qv_base/ron/scanner.hpp"
#include "qv_base/ron/value.hpp"
#include "qv_base/text.hpp"

namespace qv_base::ron {
namespace {

std::string quoted(std::string_view name) { return '`' + std::string(name) + '`'; }

// ", expected one of `a`, `b`"
template <class Named>
std::string expected_names(std::span<const Named> all) {
    std::string text = ", expected one of ";
    for (const auto& it : all) text += (&it == all.data() ? "" : ", ") + quoted(it.name);
    return text;
}

std::string elements(std::size_t count) {
    if (count == 0) return "zero elements";
    return count == 1 ? "one element" : std::to_string(count) + " elements";
}

// What an error says that a tuple should have been, with more detail for points.
std::string tuple_text(const Record& of) {
    const std::string size = std::to_string(of.fields.size());
    const bool point = !of.name.empty() && of.fields[0].type->kind == Kind::f32;
    return point ? "a sequence of " + size + " f32 values" : "a tuple of size " + size;
}

class Reader {
  public:
    explicit Reader(std::string_view text) : scan_(text) {}

    std::optional<Error> document(const Type& type, void* value) {
        if (scan_.header() && read(type, value) && !scan_.at_end()) scan_.fail("Unexpected trailing characters");
        return std::move(scan_.error);
    }

  private:
    Scanner scan_;

    bool read(const Type& type, void* value) {
        if (type.kind == Kind::any) return read_value(scan_, *static_cast<Value*>(value));
        Scanner::Level level(scan_);
        if (level.too_deep()) return false;
        switch (type.kind) {
            case Kind::boolean: return boolean(*static_cast<bool*>(value));
            case Kind::f32: return real(*static_cast<float*>(value));
            case Kind::f64: return real(*static_cast<double*>(value));
            case Kind::text: return text(*static_cast<std::string*>(value));
            case Kind::enumeration: return enumeration(type, value);
            case Kind::record: return record(*type.record, value);
            case Kind::variant: return variant(*type.variant, value);
            case Kind::optional: return optional(type, value);
            case Kind::list: return list(type, value);
            case Kind::array: return array(type, value);
            case Kind::map: return map(type, value);
            case Kind::written_as: return written_as(type, value);
            default: return whole(type, value);
        }
    }

    bool boolean(bool& value) {
        value = scan_.peek_word() == "true";
        return scan_.take_word("true") || scan_.take_word("false") || scan_.fail("Expected boolean");
    }

    bool whole(const Type& type, void* value) {
        const std::size_t place = scan_.place();
        const auto number = scan_.number();
        if (!number) return scan_.fail("Expected integer");
        const auto bits = whole_of(*number, type.kind);
        if (!bits) return scan_.fail_at(place, bits.error());
        std::memcpy(value, &*bits, type.size);
        return true;
    }

    template <class Real>
    bool real(Real& value) {
        const std::size_t place = scan_.place();
        const auto number = scan_.number();
        if (!number) return scan_.fail("Expected float");
        const auto read = real_of<Real>(*number);
        if (!read) return scan_.fail_at(place, read.error());
        value = *read;
        return true;
    }

    bool text(std::string& value) {
        auto read = scan_.string();
        if (!read) return scan_.fail("Expected string");
        value = std::move(*read);
        return true;
    }

    template <class Named>
    bool unknown_variant(std::string_view of, std::string_view found, std::span<const Named> all) {
        if (found.empty()) return scan_.fail("Expected identifier");
        return scan_.fail("Unexpected variant named " + quoted(found) + " in enum " + quoted(of) + expected_names(all));
    }

    bool enumeration(const Type& type, void* value) {
        const auto word = scan_.peek_word();
        const auto number = type.enumeration->number_of(word);
        if (!number) return unknown_variant(type.enumeration->name, word, type.enumeration->names);
        scan_.take_word();
        std::memcpy(value, &*number, type.size);
        return true;
    }

    bool record(const Record& of, void* value) {
        const auto name = scan_.peek_word();
        if (!name.empty()) {
            if (name != of.name) return scan_.fail("Expected struct " + quoted(of.name) + " but found " + quoted(name));
            scan_.take_word();
        }
        return record_body(of, value, [&] { return tuple_text(of); });
    }

    // From the opening parenthesis on. `expectation` says what a tuple of another length should have been.
    template <class Expectation>
    bool record_body(const Record& of, void* value, Expectation expectation) {
        if (!scan_.take('('))
            return scan_.fail("Expected opening `(`" + (of.name.empty() ? "" : " for struct " + quoted(of.name)));
        if (of.form == Form::tuple) return places(of, value, expectation);
        return named_fields(of, value);
    }

    bool named_fields(const Record& of, void* record) {
        std::uint64_t seen[3] = {};
        const auto bit = [&](std::size_t i) { return std::uint64_t{1} << i % 64; };

        const bool read = scan_.entries(')', [&] {
            const auto name = scan_.peek_word();
            if (name.empty()) return scan_.fail("Expected identifier");
            const Field* field = field_named(of, name);
            if (!field) return unknown_field(of, name);

            const auto i = static_cast<std::size_t>(field - of.fields.data());
            if (seen[i / 64] & bit(i)) return field_fault("Unexpected duplicate field named ", *field, of);
            seen[i / 64] |= bit(i);
            scan_.take_word();
            return scan_.expect(':', "Expected colon") && this->read(*field->type, at(record, *field));
        });
        if (!read) return false;

        for (std::size_t i = 0; i < of.fields.size(); ++i) {
            const Field& field = of.fields[i];
            const bool may_miss = field.may_miss || of.form == Form::settings || field.type->kind == Kind::optional;
            if (!(seen[i / 64] & bit(i)) && !may_miss) return field_fault("Unexpected missing field named ", field, of);
        }
        return true;
    }

    bool field_fault(std::string what, const Field& field, const Record& of) {
        return scan_.fail(what + quoted(field.name) + " in " + quoted(of.name));
    }

    bool unknown_field(const Record& of, std::string_view name) {
        if (of.form != Form::lenient)
            return scan_.fail("Unexpected field named " + quoted(name) + " in " + quoted(of.name) +
                              expected_names(of.fields));
        scan_.take_word();
        Value skipped;
        return scan_.expect(':', "Expected colon") && read_value(scan_, skipped);
    }

    template <class Expectation>
    bool places(const Record& of, void* record, Expectation expectation) {
        return tuple(of.fields.size(), expectation, [&](std::size_t i) {
            const Field& field = of.fields[i];
            const bool before = std::exchange(scan_.implicit_some, scan_.implicit_some || field.may_miss);
            const bool done = read(*field.type, at(record, field));
            scan_.implicit_some = before;
            return done;
        });
    }

    template <class Expectation, class Element>
    bool tuple(std::size_t size, Expectation expectation, Element element) {
        for (std::size_t i = 0; i < size; ++i) {
            if (scan_.next_is(')')) return scan_.fail("Expected " + expectation() + " but found " + elements(i));
            if (!element(i)) return false;
            if (!scan_.take(',') && i + 1 < size && !scan_.next_is(')')) return scan_.fail("Expected comma");
        }
        return scan_.expect(')', "Expected closing `)`");
    }

    bool variant(const VariantAccess& of, void* value) {
        const auto word = scan_.peek_word();
        for (std::size_t i = 0; i < of.alternatives.size(); ++i) {
            const Record& alternative = *of.alternatives[i]->record;
            if (alternative.name != word) continue;
            scan_.take_word();
            void* chosen = of.emplace(value, i);
            if (alternative.fields.empty()) return true;
            return record_body(alternative, chosen, [&] {
                return "tuple variant " + std::string(of.name) + "::" + std::string(word) + " with " +
                       elements(alternative.fields.size());
            });
        }
        struct Named {
            std::string_view name;
        };
        std::vector<Named> names;
        for (const Type* it : of.alternatives) names.push_back({it->record->name});
        return unknown_variant(of.name, word, std::span<const Named>(names));
    }

    bool optional(const Type& type, void* value) {
        if (scan_.take_word("None")) return type.optional->reset(value), true;
        if (scan_.take_word("Some")) {
            if (!scan_.expect('(', "Expected opening `(`")) return false;
            if (!read(*type.element, type.optional->emplace(value))) return false;
            scan_.take(',');
            return scan_.expect(')', "Expected closing `)`");
        }
        if (!scan_.implicit_some) return scan_.fail("Expected option");
        return read(*type.element, type.optional->emplace(value));
    }

    bool list(const Type& type, void* value) {
        if (!scan_.expect('[', "Expected opening `[`")) return false;
        type.list->clear(value);
        return scan_.entries(']', [&] { return read(*type.element, type.list->add(value)); });
    }

    bool array(const Type& type, void* value) {
        if (!scan_.expect('(', "Expected opening `(`")) return false;
        return tuple(
            type.count, [&] { return "a tuple of size " + std::to_string(type.count); },
            [&](std::size_t i) {
                return read(*type.element, static_cast<std::byte*>(value) + i * type.element->size);
            });
    }

    struct Part {
        Reader& reader;
        const Type& key;
        const Type& value;
    };

    bool map(const Type& type, void* value) {
        if (!scan_.expect('{', "Expected opening `{`")) return false;
        type.map->clear(value);
        Part part{*this, *type.key, *type.element};
        return scan_.entries('}', [&] {
            return type.map->put(
                value, &part,
                [](void* context, void* key) {
                    auto& it = *static_cast<Part*>(context);
                    return it.reader.read(it.key, key) && it.reader.scan_.expect(':', "Expected colon");
                },
                [](void* context, void* entry) {
                    auto& it = *static_cast<Part*>(context);
                    return it.reader.read(it.value, entry);
                });
        });
    }

    bool written_as(const Type& type, void* value) {
        const std::size_t place = scan_.place();
        Part part{*this, *type.element, *type.element};
        std::string refusal;
        const auto fill = [](void* context, void* written) {
            auto& it = *static_cast<Part*>(context);
            return it.reader.read(it.value, written);
        };
        return type.written_as->read(value, &part, fill, refusal) || scan_.fail_at(place, std::move(refusal));
    }

    static void* at(void* record, const Field& field) { return static_cast<std::byte*>(record) + field.offset; }
};

}  // namespace

std::optional<Error> read_into(std::string_view text, const Type& type, void* value) {
    if (const auto fault = utf8_fault(text)) {
        Scanner scanner(text);
        scanner.fail_at(*fault, "Expected valid UTF-8");
        return std::move(scanner.error);
    }
    return Reader(text).document(type, value);
}

}  // namespace qv_base::ron
