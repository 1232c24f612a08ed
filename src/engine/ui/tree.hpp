#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "engine/asset/handle.hpp"
#include "engine/asset/image.hpp"
#include "engine/math.hpp"
#include "engine/text/font.hpp"

// Boxes, words and pictures in rows and columns. A screen writes its whole tree in every frame.
//
// Lengths are in units of the interface, colours sRGB with alpha. The layout is that of a CSS flexbox without wrapping;
// widths include border and padding.
namespace engine::ui {

using Id = std::uint64_t;  // 0: none

struct Rect {
    float left = 0, top = 0, width = 0, height = 0;

    friend constexpr bool operator==(const Rect&, const Rect&) = default;
    constexpr float right() const { return left + width; }
    constexpr float bottom() const { return top + height; }
    constexpr bool holds(Vec2 p) const { return p.x >= left && p.x < right() && p.y >= top && p.y < bottom(); }
};
struct Sides {
    float left = 0, top = 0, right = 0, bottom = 0;
};
struct Length {
    enum Kind : std::uint8_t { automatic, units, share } kind = automatic;
    float value = 0;
};
struct Pin {  // from the parent's edges
    Length left{}, top{}, right{}, bottom{};
};

constexpr Length units(float value) { return {Length::units, value}; }
constexpr Length share(float value) { return {Length::share, value}; }  // of the parent; 1 is all of it
inline constexpr Length all = share(1);
constexpr Sides sides(float every) { return {every, every, every, every}; }
constexpr Sides sides(float across, float down) { return {across, down, across, down}; }

enum class Flow : std::uint8_t { row, column };
enum class Place : std::uint8_t { start, centre, end, stretch, baseline, between };

struct Box {
    Flow flow = Flow::row;
    Length width{}, height{}, min_width{}, max_width{}, min_height{}, basis{};
    Sides padding{}, margin{}, border{};
    float gap = 0, grow = 0, shrink = 1;
    Place along = Place::start, across = Place::stretch;
    std::optional<Place> self{};
    std::optional<Pin> pin{};         // out of the flow
    std::optional<float> scrolled{};  // clips its content, which is scrolled up by this
    Vec4 fill{}, edge{};
    float corner = 0;
    Vec2 shift{};  // these three transform the finished picture, not the layout
    float turn = 0, scale = 1;
};

struct Words {
    float size = 15;
    Vec4 colour{0.95f, 0.96f, 1, 1};
    Place align = Place::start;
    bool wraps = true;
    float spacing = 0;  // between letters
    float leading = 0;  // between lines, which are as high as the size
    Vec2 shadow{1.5f, 1.5f};
};

// A part of the finished picture, in pixels.
struct Piece {
    enum class Kind : std::uint8_t { box, words, picture } kind = Kind::box;
    Id id = 0;
    Rect place{};  // before rotation about its own centre
    float turn = 0;
    Rect cut{};  // nothing shows outside
    Vec4 fill{}, edge{};
    Sides border{};
    float corner = 0;
    // Of words: one line, which begins at the left edge.
    std::string_view words{};
    float size = 0, spacing = 0;
    Vec2 shadow{};
    // Of a picture.
    const asset::Handle<asset::Image>* picture = nullptr;
};

class Tree {
  public:
    explicit Tree(const text::Font& font = text::sans());
    ~Tree();
    Tree(const Tree&) = delete;
    Tree& operator=(const Tree&) = delete;

    void begin(Vec2 pixels, float unit);  // `unit`: in pixels
    template <class Inside>
    requires requires(Inside& inside) { inside(); }
    void box(const Box& box, Inside&& inside, Id id = 0) {
        const int outer = open(box, id);
        inside();
        close(outer);
    }
    void box(const Box& box, Id id = 0) { close(open(box, id)); }
    void text(std::string_view words, const Words& = {}, const Box& = {}, Id = 0);  // copied
    void picture(const asset::Handle<asset::Image>& picture, Vec4 tint, const Box&, Id = 0);
    void end();  // computes the layout

    Vec2 pixels() const;
    float unit() const;
    Vec2 size() const { return pixels() * (1 / unit()); }  // in units

    // The rest describes the finished picture, in pixels, and is valid until the next `begin`.
    std::optional<Rect> where(Id id) const;
    Id under(Vec2 pixel) const;  // the frontmost one with an id
    // By how much the content of a scrolled box is longer than the box, in units.
    float overflow(Id id) const;
    std::span<const Piece> pieces() const;  // back to front

  private:
    int open(const Box& box, Id id);
    void close(int outer);

    struct Inside;
    std::unique_ptr<Inside> inside_;
};

}  // namespace engine::ui
