#pragma once

#include <cstdint>
#include <expected>
#include <limits>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math.hpp"

namespace engine::text {

inline constexpr float no_wrap = std::numeric_limits<float>::infinity();

// Removes the first character from a UTF-8 text and returns it. Invalid bytes read as U+FFFD, one by one.
char32_t take_character(std::string_view& words);

// A rasterised letter: its coverage, row after row from the top.
struct Glyph {
    int left = 0, top = 0;  // of its first pixel, from the pen; `top` counts upwards from the baseline
    std::uint32_t width = 0, height = 0;
    std::vector<std::uint8_t> cover;
};

// A font with a fallback for missing characters. Letters are placed by their advances alone, without kerning.
class Font {
  public:
    // Characters that the first file lacks come from the second. Both must live as long as the font.
    static std::expected<Font, std::string> read(std::span<const std::uint8_t> file,
                                                 std::span<const std::uint8_t> fallback = {});
    Font(Font&&) noexcept;
    Font& operator=(Font&&) noexcept;
    ~Font();

    float advance(char32_t letter) const;  // at size 1
    bool has(char32_t letter) const;
    // The sum of the advances.
    float width(std::string_view words, float size) const;
    // The size of the text, wrapped at spaces to lines of at most `wrap_at`. A line is as high as `size`.
    Vec2 extent(std::string_view words, float size, float wrap_at = no_wrap) const;
    // Shortened with "…" if it is too wide.
    std::string fit(std::string_view words, float size, float width) const;
    // From the top of a line to its baseline.
    float baseline(float size) const;

    // `pixels` is the size, `shift` the pen's offset to the right of a whole pixel. Not thread-safe.
    void draw(char32_t letter, float pixels, float shift, Glyph& into) const;

  private:
    struct Inside;
    explicit Font(std::unique_ptr<Inside> inside);

    std::unique_ptr<Inside> inside_;
};

// The lines of a text, one after the other.
class Lines {
  public:
    Lines(const Font& font, std::string_view words, float size, float wrap_at = no_wrap, float spacing = 0)
        : font_(font), rest_(words), size_(size), wrap_at_(wrap_at), spacing_(spacing) {}

    // False after the last. An empty text has one empty line.
    bool next();
    std::string_view words() const { return words_; }
    float width() const { return width_; }

  private:
    float measure(std::string_view words) const;

    const Font& font_;
    std::string_view rest_, words_{};
    float size_, wrap_at_, spacing_, width_ = 0;
    bool done_ = false;
};

// The font of the whole interface, embedded in the program.
const Font& sans();

}  // namespace engine::text
