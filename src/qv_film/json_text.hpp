#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

#include "qv_base/id.hpp"

namespace qv_film {

// Writes JSON that is easy to read: one member per line, short lists of numbers on a single line.
struct JsonText {
    std::string text;

    // What `fill` writes becomes the members of an object, or the elements of a list, whose keys are left empty.
    template <class Fill>
    void object(std::string_view key, Fill fill) {
        open(key, '{');
        fill();
        close('}');
    }
    template <class Fill>
    void list(std::string_view key, Fill fill) {
        open(key, '[');
        fill();
        close(']');
    }

    void put(std::string_view key, std::string_view value);
    void put(std::string_view key, const char* value) { put(key, std::string_view(value)); }
    void put(std::string_view key, float value);  // null unless it is finite
    template <class Thing, class Number>
    void put(std::string_view key, qv_base::Id<Thing, Number> id) {
        put(key, id.value);
    }
    template <std::integral T>
    void put(std::string_view key, T value) {
        if constexpr (std::same_as<T, bool>)
            raw(key, value ? "true" : "false");
        else
            raw(key, std::to_string(value));
    }
    template <class T>
    void put(std::string_view key, const std::optional<T>& value) {
        if (value)
            put(key, *value);
        else
            raw(key, "null");
    }
    void numbers(std::string_view key, std::initializer_list<float> values);  // rounded to centimetres
    void raw(std::string_view key, std::string_view value);

  private:
    void open(std::string_view key, char bracket);
    void close(char bracket);
    void begin(std::string_view key);

    std::size_t depth_ = 0;
    bool first_ = true;  // of its object or list
};

float to_hundredths(float value);

// Puts a text on one line: control characters are written as \u000a.
std::string one_line(std::string_view text);

}  // namespace qv_film
