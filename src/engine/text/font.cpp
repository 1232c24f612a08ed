#include "engine/text/font.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <ft2build.h>
#include <unordered_map>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_OUTLINE_H

#include "qv_base/invariant.hpp"

namespace engine::text {

std::string_view embedded_font(std::string_view path);

namespace {

constexpr char32_t unknown = 0xFFFD;
constexpr std::string_view ellipsis = "…";
// The height of capitals at size 1. Fonts are scaled to it, so that they can be mixed in one line.
constexpr float capital = 0.715f;

}  // namespace

char32_t take_character(std::string_view& words) {
    const auto byte = [&](std::size_t i) { return static_cast<std::uint8_t>(words[i]); };
    const std::uint8_t lead = byte(0);
    const std::size_t more = lead < 0x80   ? 0
                             : lead < 0xC2 ? 4
                             : lead < 0xE0 ? 1
                             : lead < 0xF0 ? 2
                             : lead < 0xF5 ? 3
                                           : 4;
    bool whole = more < words.size() && more < 4;
    for (std::size_t i = 1; whole && i <= more; ++i) whole = (byte(i) & 0xC0) == 0x80;
    if (!whole) {
        words.remove_prefix(1);
        return unknown;
    }
    char32_t letter = more == 0 ? lead : lead & (0x3F >> more);
    for (std::size_t i = 1; i <= more; ++i) letter = letter << 6 | (byte(i) & 0x3F);
    words.remove_prefix(more + 1);
    return letter;
}

struct Font::Inside {
    struct Entry {
        std::uint32_t glyph = 0;
        float advance = 0;
        FT_Face face = nullptr;
        float scale = 1;
    };

    FT_Library library = nullptr;
    FT_Face face = nullptr, fallback = nullptr;
    std::array<Entry, 0x500> common{};  // Latin, Greek and Cyrillic
    std::unordered_map<char32_t, Entry> others;
    Entry missing;

    ~Inside() {
        if (face) FT_Done_Face(face);
        if (fallback) FT_Done_Face(fallback);
        if (library) FT_Done_FreeType(library);
    }

    // Adds the font's characters, except those that an earlier one has already.
    std::expected<void, std::string> take(std::span<const std::uint8_t> file, FT_Face& into) {
        if (FT_New_Memory_Face(library, file.data(), static_cast<FT_Long>(file.size()), 0, &into))
            return std::unexpected("this is no font that FreeType can read");
        if (!FT_IS_SCALABLE(into)) return std::unexpected("the font has no outlines");

        FT_Load_Char(into, 'H', FT_LOAD_NO_SCALE);
        const auto units = static_cast<float>(into->units_per_EM);
        const auto height = static_cast<float>(into->glyph->metrics.horiBearingY);
        const float scale = height > 0 ? capital * units / height : 1;
        std::vector<FT_Fixed> advances(static_cast<std::size_t>(into->num_glyphs));
        if (FT_Get_Advances(into, 0, static_cast<FT_UInt>(advances.size()), FT_LOAD_NO_SCALE, advances.data()))
            return std::unexpected("the font does not say how wide its letters are");
        const auto entry = [&](FT_UInt glyph) {
            // Rounded to 1/2048, so that sums are exact in any order.
            const float advance = std::round(scale * static_cast<float>(advances[glyph]) / units * 2048) / 2048;
            return Entry{glyph, advance, into, scale};
        };
        if (!missing.face) missing = entry(0);
        FT_UInt glyph = 0;
        for (FT_ULong letter = FT_Get_First_Char(into, &glyph); glyph;
             letter = FT_Get_Next_Char(into, letter, &glyph)) {
            if (glyph >= advances.size()) continue;
            if (letter >= common.size())
                others.try_emplace(static_cast<char32_t>(letter), entry(glyph));
            else if (!common[letter].glyph)
                common[letter] = entry(glyph);
        }
        return {};
    }

    const Entry& find(char32_t letter) const {
        if (letter < common.size()) return common[letter].glyph ? common[letter] : missing;
        const auto found = others.find(letter);
        return found == others.end() ? missing : found->second;
    }
};

Font::Font(std::unique_ptr<Inside> inside) : inside_(std::move(inside)) {}
Font::Font(Font&&) noexcept = default;
Font& Font::operator=(Font&&) noexcept = default;
Font::~Font() = default;

std::expected<Font, std::string> Font::read(std::span<const std::uint8_t> file,
                                            std::span<const std::uint8_t> fallback) {
    auto inside = std::make_unique<Inside>();
    if (FT_Init_FreeType(&inside->library)) return std::unexpected("FreeType does not start");
    if (auto taken = inside->take(file, inside->face); !taken) return std::unexpected(taken.error());
    if (fallback.empty()) return Font(std::move(inside));
    if (auto taken = inside->take(fallback, inside->fallback); !taken) return std::unexpected(taken.error());
    return Font(std::move(inside));
}

float Font::advance(char32_t letter) const { return inside_->find(letter).advance; }
bool Font::has(char32_t letter) const { return inside_->find(letter).glyph != 0; }

float Font::width(std::string_view words, float size) const {
    float sum = 0;
    while (!words.empty()) sum += advance(take_character(words));
    return sum * size;
}

Vec2 Font::extent(std::string_view words, float size, float wrap_at) const {
    Vec2 sum;
    for (Lines lines(*this, words, size, wrap_at); lines.next(); sum.y += size) sum.x = std::max(sum.x, lines.width());
    return sum;
}

std::string Font::fit(std::string_view words, float size, float room) const {
    if (width(words, size) <= room) return std::string(words);
    float used = width(ellipsis, size);
    std::string_view rest = words;
    while (!rest.empty()) {
        std::string_view after = rest;
        used += advance(take_character(after)) * size;
        if (used > room) break;
        rest = after;
    }
    return std::string(words.substr(0, words.size() - rest.size())).append(ellipsis);
}

float Font::baseline(float size) const {
    const FT_Face face = inside_->fallback ? inside_->fallback : inside_->face;
    const auto units = static_cast<float>(face->units_per_EM);
    const float up = static_cast<float>(face->ascender) / units;
    const float down = static_cast<float>(-face->descender) / units;
    return size * (up + (1 - up - down) / 2);
}

void Font::draw(char32_t letter, float pixels, float shift, Glyph& into) const {
    const auto& [glyph, advance, face, scale] = inside_->find(letter);
    FT_Set_Char_Size(face, 0, std::lround(pixels * scale * 64), 72, 72);
    into = {};
    // Vertical strokes stay where the advances put them; horizontal ones snap to rows of pixels.
    if (FT_Load_Glyph(face, glyph, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP)) return;
    FT_Outline_Translate(&face->glyph->outline, std::lround(shift * 64), 0);
    if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_LIGHT)) return;
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    into = {face->glyph->bitmap_left, face->glyph->bitmap_top, bitmap.width, bitmap.rows, {}};
    into.cover.resize(std::size_t{bitmap.width} * bitmap.rows);
    for (std::uint32_t row = 0; row < bitmap.rows; ++row)
        std::copy_n(bitmap.buffer + static_cast<std::ptrdiff_t>(row) * bitmap.pitch, bitmap.width,
                    into.cover.begin() + row * bitmap.width);
}

namespace {

// Where the word that begins at `at` ends. A number is kept together with a short word behind it, its unit: "8 m".
std::size_t word_end(std::string_view text, std::size_t at) {
    const std::size_t end = std::min(text.find(' ', at), text.size());
    if (end == at || end == text.size() || text[end - 1] < '0' || text[end - 1] > '9') return end;
    std::string_view unit = text.substr(end + 1);
    unit = unit.substr(0, unit.find_first_of(" .,:;"));
    for (int letters = 0; letters < 3 && !unit.empty(); ++letters) take_character(unit);
    return unit.empty() ? std::min(text.find(' ', end + 1), text.size()) : end;
}

}  // namespace

float Lines::measure(std::string_view words) const {
    float sum = 0;
    while (!words.empty()) sum += font_.advance(take_character(words)) * size_ + spacing_;
    return sum;
}

bool Lines::next() {
    if (done_) return false;
    const std::string_view paragraph = rest_.substr(0, rest_.find('\n'));
    std::size_t end = 0;
    if (wrap_at_ == no_wrap) {
        end = paragraph.size();
        width_ = measure(paragraph);
    } else {
        const float blank = font_.advance(' ') * size_ + spacing_;
        width_ = 0;
        for (std::size_t at = 0; at <= paragraph.size();) {
            const std::size_t stop = word_end(paragraph, at);
            const float word = measure(paragraph.substr(at, stop - at));
            const float wider = at == 0 ? word : width_ + blank + word;
            // A box that was made as wide as its text must not wrap it because of rounding.
            if (at > 0 && wider > wrap_at_ + 0.01f) break;
            width_ = wider;
            end = stop;
            at = stop + 1;
        }
    }
    words_ = paragraph.substr(0, end);
    done_ = end == rest_.size();
    rest_.remove_prefix(std::min(end + 1, rest_.size()));  // also the space or newline
    if (end == paragraph.size()) return true;
    // Drops the dot between two hints if the line breaks there.
    constexpr std::string_view last = " ·", first = "· ";
    if (rest_.starts_with(first)) {
        rest_.remove_prefix(first.size());
    } else if (words_.ends_with(last)) {
        words_.remove_suffix(last.size());
        width_ = measure(words_);
    }
    return true;
}

const Font& sans() {
    static const Font font = [] {
        const auto file = [](std::string_view name) {
            const std::string_view bytes = embedded_font(name);
            return std::span(reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size());
        };
        auto read = Font::read(file("Play-Regular.ttf"), file("DejaVuSans.ttf"));
        qv_base::invariant(read.has_value(), "the interface's own font can be read");
        return std::move(*read);
    }();
    return font;
}

}  // namespace engine::text
