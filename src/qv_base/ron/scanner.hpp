#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "qv_base/ron/read.hpp"

namespace qv_base::ron {

// A number as it is written; what it becomes depends on the field that takes it.
struct Number {
    std::string digits;       // without sign, underscores, prefix and suffix
    std::string_view suffix;  // "u8", "f32", or nothing
    int base = 10;
    bool negative = false;
    bool whole = true;  // no point, no exponent, no word like inf
};

// Walks over the text of a document, token by token. The first failure is kept in `error`. Whatever fails returns false
// or nothing, and then the reading must end.
class Scanner {
  public:
    // Skips the byte-order mark that some editors put in front.
    explicit Scanner(std::string_view document) : text_(document) {
        if (text_.starts_with("\xEF\xBB\xBF")) at_ = 3;
    }

    std::optional<Error> error;
    bool implicit_some = false;  // a bare value stands for Some(value)

    // Reads the extensions in front of the document.
    bool header();

    // The place of the next token, for a fault that is found later.
    std::size_t place();
    bool fail(std::string message) { return fail_at(place(), std::move(message)); }
    bool fail_at(std::size_t place, std::string message);

    bool at_end() { return place() == text_.size(); }
    bool next_is(char c);
    bool take(char c);                                // skips white space and comments first
    bool expect(char c, std::string_view complaint);  // take, or fail with the complaint

    // The next word, without taking it; empty when there is none.
    std::string_view peek_word();
    std::string_view take_word();
    bool take_word(std::string_view word);
    bool word_then_colon();  // a field's name stands here

    std::optional<Number> number();
    std::optional<std::string> string();
    std::optional<char32_t> character();

    // Counts as a level of nesting for as long as it exists.
    class Level {
      public:
        explicit Level(Scanner& scanner) : scanner_(scanner) { ++scanner_.depth_; }
        ~Level() { --scanner_.depth_; }
        Level(const Level&) = delete;
        Level& operator=(const Level&) = delete;

        bool too_deep() {
            return scanner_.depth_ > deepest_nesting &&
                   !scanner_.fail("Exceeded recursion limit: nothing may nest deeper than 128 levels");
        }

      private:
        Scanner& scanner_;
    };

    // Reads the entries of anything between brackets, after the opening one: entry, comma, entry, … close. A comma
    // after the last entry is fine.
    template <class Entry>
    bool entries(char close, Entry entry) {
        for (bool comma = true; !take(close); comma = take(',')) {
            if (at_end()) return fail(std::string("Expected closing `") + close + '`');
            if (!comma) return fail("Expected comma");
            if (!entry()) return false;
        }
        return true;
    }

  private:
    char here(std::size_t ahead = 0) const { return at_ + ahead < text_.size() ? text_[at_ + ahead] : '\0'; }
    bool starts(std::string_view token) const { return text_.substr(at_).starts_with(token); }
    bool skip_space();
    bool skip_block_comment();
    std::size_t word_length(std::size_t from) const;
    bool escape(std::string& into);
    std::optional<std::string> raw_string();

    std::string_view text_;
    std::size_t at_ = 0;
    std::uint32_t depth_ = 0;
};

}  // namespace qv_base::ron
