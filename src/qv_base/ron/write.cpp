#include "qv_base/ron/write.hpp"

#include <cstddef>
#include <cstring>

#include "qv_base/invariant.hpp"
#include "qv_base/text.hpp"

namespace qv_base::ron {
namespace {

// Records and lists that nest deeper than this stand on one line.
constexpr int deepest_with_lines = 4;

const void* at(const void* record, const Field& field) { return static_cast<const std::byte*>(record) + field.offset; }

class Writer {
  public:
    std::string text;

    void write(const Type& type, const void* value) {
        switch (type.kind) {
            case Kind::boolean: text += *static_cast<const bool*>(value) ? "true" : "false"; return;
            case Kind::f32: return real(*static_cast<const float*>(value));
            case Kind::f64: return real(*static_cast<const double*>(value));
            case Kind::text: return quoted(*static_cast<const std::string*>(value));
            case Kind::enumeration:
                text += type.enumeration->name_of(static_cast<std::uint32_t>(unsigned_of(type, value)));
                return;
            case Kind::record: return record(*type.record, value);
            case Kind::variant: return variant(*type.variant, value);
            case Kind::optional: return optional(type, value);
            case Kind::list: return list(type, value);
            case Kind::array: return array(type, value);
            case Kind::map: return map(type, value);
            case Kind::written_as: return written_as(type, value);
            case Kind::any: return invariant(false, "a document is written from records alone");
            case Kind::i8:
            case Kind::i16:
            case Kind::i32:
            case Kind::i64: text += std::to_string(signed_of(type, value)); return;
            default: text += std::to_string(unsigned_of(type, value));
        }
    }

  private:
    int level_ = 0;

    static std::uint64_t unsigned_of(const Type& type, const void* value) {
        std::uint64_t number = 0;
        std::memcpy(&number, value, type.size);
        return number;
    }
    static std::int64_t signed_of(const Type& type, const void* value) {
        const std::uint32_t unused_bits = 64 - type.size * 8;
        return static_cast<std::int64_t>(unsigned_of(type, value) << unused_bits) >> unused_bits;
    }

    template <class Real>
    void real(Real value) {
        const std::string written = number_text(value);
        text += written;
        // The point distinguishes a float from a whole number.
        if (written.find_first_not_of("-0123456789") == written.npos) text += ".0";
    }

    void quoted(std::string_view value) {
        text += '"';
        for (const char c : value) {
            if (const auto i = std::string_view("\n\r\t\"\\").find(c); i != std::string_view::npos) {
                text += '\\';
                text += "nrt\"\\"[i];
            } else {
                text += c;
            }
        }
        text += '"';
    }

    // Entries between brackets: `next()` starts each, the destructor closes the bracket.
    struct Entries {
        Writer& writer;
        char closing;
        bool any = false;

        Entries(Writer& w, char opening, char end) : writer(w), closing(end) {
            writer.text += opening;
            ++writer.level_;
        }
        bool lines() const { return writer.level_ <= deepest_with_lines; }
        void next() {
            if (any) writer.text += lines() ? "," : ", ";
            if (lines()) writer.new_line();
            any = true;
        }
        ~Entries() {
            const bool last_line = any && lines();
            --writer.level_;
            if (last_line) {
                writer.text += ',';
                writer.new_line();
            }
            writer.text += closing;
        }
    };
    void new_line() { text += '\n' + std::string(static_cast<std::size_t>(level_) * 4, ' '); }

    void record(const Record& of, const void* value) {
        if (of.form == Form::tuple) return places(of, value);
        Entries entries(*this, '(', ')');
        for (const Field& field : of.fields) {
            const void* it = at(value, field);
            const bool absent = field.type->kind == Kind::optional && !field.type->optional->get(it);
            if (absent && field.may_miss) continue;
            entries.next();
            text += field.name;
            text += ": ";
            write(*field.type, it);
        }
    }

    void places(const Record& of, const void* value) {
        text += '(';
        for (const Field& field : of.fields) {
            if (&field != of.fields.data()) text += ", ";
            write(*field.type, at(value, field));
        }
        text += ')';
    }

    void variant(const VariantAccess& of, const void* value) {
        const Record& chosen = *of.alternatives[of.index(value)]->record;
        text += chosen.name;
        if (!chosen.fields.empty()) record(chosen, of.get(value));
    }

    void optional(const Type& type, const void* value) {
        const void* present = type.optional->get(value);
        if (!present)
            text += "None";
        else
            write(*type.element, present);
    }

    void list(const Type& type, const void* value) {
        Entries entries(*this, '[', ']');
        const auto* data = static_cast<const std::byte*>(type.list->data(value));
        for (std::size_t i = 0; i < type.list->size(value); ++i) {
            entries.next();
            write(*type.element, data + i * type.element->size);
        }
    }

    void array(const Type& type, const void* value) {
        text += '(';
        for (std::size_t i = 0; i < type.count; ++i) {
            if (i != 0) text += ", ";
            write(*type.element, static_cast<const std::byte*>(value) + i * type.element->size);
        }
        text += ')';
    }

    void map(const Type& type, const void* value) {
        struct Context {
            Writer& writer;
            const Type& type;
            Entries entries;
        } context{*this, type, {*this, '{', '}'}};
        type.map->each(value, &context, [](void* given, const void* key, const void* entry) {
            auto& it = *static_cast<Context*>(given);
            it.entries.next();
            it.writer.write(*it.type.key, key);
            it.writer.text += ": ";
            it.writer.write(*it.type.element, entry);
        });
    }

    void written_as(const Type& type, const void* value) {
        struct Context {
            Writer& writer;
            const Type& type;
        } context{*this, *type.element};
        type.written_as->write(value, &context, [](void* given, const void* written) {
            const auto& it = *static_cast<Context*>(given);
            it.writer.write(it.type, written);
        });
    }
};

}  // namespace

std::string write_value(const Type& type, const void* value) {
    Writer writer;
    writer.write(type, value);
    return std::move(writer.text);
}

std::string write_from(const Type& type, const void* value) {
    return "#![enable(implicit_some)]\n" + write_value(type, value) + '\n';
}

}  // namespace qv_base::ron
