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

inline constexpr float unbroken = std::numeric_limits<float>::infinity();

// The next character of a text in UTF-8, taken from its front. What is no UTF-8 reads as U+FFFD, byte by byte.
char32_t take_character(std::string_view& words);

// A letter as it is drawn: coverage, row after row from the top.
struct Letter {
    int left = 0, top = 0;  // of its first pixel, from the pen; `top` counts upwards from the baseline
    std::uint32_t width = 0, height = 0;
    std::vector<std::uint8_t> cover;
};

// A face, and a spare one for what it lacks. Letters stand side by side by their plain advances.
class Font {
  public:
    // What the first file lacks comes from the second. Both must live as long as the font.
    static std::expected<Font, std::string> read(std::span<const std::uint8_t> file,
                                                 std::span<const std::uint8_t> spare = {});
    Font(Font&&) noexcept;
    Font& operator=(Font&&) noexcept;
    ~Font();

    float advance(char32_t letter) const;  // at size 1
    bool has(char32_t letter) const;
    // The sum of the advances.
    float width(std::string_view words, float size) const;
    // Broken at blanks wherever a line would be wider than `wrap_at`. A line is as high as the size.
    Vec2 extent(std::string_view words, float size, float wrap_at = unbroken) const;
    // Cut with "…" where it is too wide.
    std::string fit(std::string_view words, float size, float width) const;
    // From the top of a line to the foot of its letters.
    float baseline(float size) const;

    // `pixels` is the size, `shift` what the pen stands right of a whole pixel. By one thread at a time.
    void draw(char32_t letter, float pixels, float shift, Letter& into) const;

  private:
    struct Inside;
    explicit Font(std::unique_ptr<Inside> inside);

    std::unique_ptr<Inside> inside_;
};

// The lines of a text, one after the other.
class Lines {
  public:
    Lines(const Font& font, std::string_view words, float size, float wrap_at = unbroken, float spacing = 0)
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

// The face of the whole interface, which the program carries with it.
const Font& sans();

}  // namespace engine::text
