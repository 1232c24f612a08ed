#include "engine/ui/tree.hpp"

#include <algorithm>
#include <cmath>

#include "engine/ui/layout.hpp"

namespace engine::ui {

namespace {

Rect overlap(const Rect& a, const Rect& b) {
    const float left = std::max(a.left, b.left), top = std::max(a.top, b.top);
    return {left, top, std::max(std::min(a.right(), b.right()) - left, 0.0f),
            std::max(std::min(a.bottom(), b.bottom()) - top, 0.0f)};
}

// How the boxes around a thing transform it: scaled, rotated, then shifted.
struct Moved {
    float scale = 1, turn = 0;
    Vec2 by{};

    Vec2 rotated(Vec2 p) const {
        if (turn == 0) return p;
        const float c = std::cos(turn), s = std::sin(turn);
        return {p.x * c - p.y * s, p.x * s + p.y * c};
    }
    Vec2 point(Vec2 p) const { return rotated(p * scale) + by; }
    Rect rect(const Rect& r) const {
        const Vec2 middle = point({r.left + r.width / 2, r.top + r.height / 2});
        return {middle.x - r.width * scale / 2, middle.y - r.height * scale / 2, r.width * scale, r.height * scale};
    }
};

// Both edges fall on whole pixels, so that neighbours still touch.
Rect snapped(const Rect& r) {
    const float left = std::round(r.left), top = std::round(r.top);
    return {left, top, std::round(r.right()) - left, std::round(r.bottom()) - top};
}
float line_width(float width) { return width > 0 ? std::max(std::round(width), 1.0f) : 0; }

// The upright rectangle around a rotated one.
Rect around(const Rect& r, float turn) {
    if (turn == 0) return r;
    const float c = std::abs(std::cos(turn)), s = std::abs(std::sin(turn));
    const float width = r.width * c + r.height * s, height = r.width * s + r.height * c;
    return {r.left + (r.width - width) / 2, r.top + (r.height - height) / 2, width, height};
}

}  // namespace

struct Tree::Inside {
    const text::Font& font;
    Layout layout;
    Vec2 pixels{};
    float unit = 1;
    int open = 0;
    std::vector<Node> nodes{};
    std::string words{};
    std::vector<asset::Handle<asset::Image>> pictures{};
    std::vector<Vec4> tints{};
    std::vector<Piece> pieces{};
    std::vector<std::pair<Id, Rect>> named{};  // back to front, clipped to what shows
    std::vector<std::pair<Id, float>> overflow{};

    explicit Inside(const text::Font& its_font) : font(its_font), layout(its_font) {}

    int add(const Box& box, Id id) {
        const int number = static_cast<int>(nodes.size());
        Node& node = nodes.emplace_back();
        node.box = box;
        node.id = id;
        node.parent = open;
        Node& parent = nodes[static_cast<std::size_t>(open)];
        if (parent.first < 0)
            parent.first = number;
        else
            nodes[static_cast<std::size_t>(parent.last)].next = number;
        parent.last = number;
        return number;
    }

    void show(int number, Moved moved, Rect cut);
    float overflow_of(const Node& node) const;
    void show_words(const Node& node, const Moved& moved, const Rect& cut);
};

Tree::Tree(const text::Font& font) : inside_(std::make_unique<Inside>(font)) {}
Tree::~Tree() = default;

void Tree::begin(Vec2 pixels, float unit) {
    Inside& in = *inside_;
    in.pixels = pixels;
    in.unit = unit;
    in.open = 0;
    in.nodes.clear();
    in.words.clear();
    in.pictures.clear();
    in.tints.clear();
    in.pieces.clear();
    in.named.clear();
    in.overflow.clear();
    in.nodes.emplace_back().place = {0, 0, pixels.x / unit, pixels.y / unit};
}

int Tree::open(const Box& box, Id id) {
    const int outer = inside_->open;
    inside_->open = inside_->add(box, id);
    return outer;
}
void Tree::close(int outer) { inside_->open = outer; }

void Tree::text(std::string_view words, const Words& style, const Box& box, Id id) {
    Inside& in = *inside_;
    Node& node = in.nodes[static_cast<std::size_t>(in.add(box, id))];
    node.has_words = true;
    node.words_at = in.words.size();
    node.words_size = words.size();
    node.style = style;
    in.words += words;
}

void Tree::picture(const asset::Handle<asset::Image>& picture, Vec4 tint, const Box& box, Id id) {
    Inside& in = *inside_;
    in.nodes[static_cast<std::size_t>(in.add(box, id))].picture = static_cast<int>(in.pictures.size());
    in.pictures.push_back(picture);
    in.tints.push_back(tint);
}

void Tree::end() {
    Inside& in = *inside_;
    in.layout.run(in.nodes, in.words);
    in.show(0, {.scale = in.unit}, {0, 0, in.pixels.x, in.pixels.y});
}

void Tree::Inside::show(int number, Moved moved, Rect cut) {
    const Node& node = nodes[static_cast<std::size_t>(number)];
    const Box& box = node.box;
    if (box.scale != 1 || box.turn != 0 || box.shift != Vec2{}) {
        const Vec2 middle{node.place.left + node.place.width / 2, node.place.top + node.place.height / 2};
        const Vec2 there = moved.point(middle + box.shift);
        moved.scale *= box.scale;
        moved.turn += box.turn;
        moved.by = there - moved.rotated(middle * moved.scale);
    }
    const bool upright = moved.turn == 0;
    const Rect seen = upright ? snapped(moved.rect(node.place)) : moved.rect(node.place);
    if (node.id) named.emplace_back(node.id, overlap(around(seen, moved.turn), cut));
    const Sides lines{line_width(box.border.left * moved.scale), line_width(box.border.top * moved.scale),
                      line_width(box.border.right * moved.scale), line_width(box.border.bottom * moved.scale)};
    const bool edged = box.edge.w > 0 && lines.left + lines.top + lines.right + lines.bottom > 0;
    if (box.fill.w > 0 || edged)
        pieces.push_back({.id = node.id,
                          .place = seen,
                          .turn = moved.turn,
                          .cut = cut,
                          .fill = box.fill,
                          .edge = edged ? box.edge : Vec4{},
                          .border = edged ? lines : Sides{},
                          .corner = box.corner * moved.scale});
    if (node.picture >= 0)
        pieces.push_back({.kind = Piece::Kind::picture,
                          .id = node.id,
                          .place = seen,
                          .turn = moved.turn,
                          .cut = cut,
                          .fill = tints[static_cast<std::size_t>(node.picture)],
                          .corner = box.corner * moved.scale,
                          .picture = &pictures[static_cast<std::size_t>(node.picture)]});
    if (node.has_words) show_words(node, moved, cut);
    if (box.scrolled) cut = overlap(cut, around(seen, moved.turn));
    if (box.scrolled && node.id) overflow.emplace_back(node.id, overflow_of(node));
    for (int held = node.first; held >= 0; held = nodes[static_cast<std::size_t>(held)].next) show(held, moved, cut);
}

float Tree::Inside::overflow_of(const Node& node) const {
    float end = 0;
    for (int held = node.first; held >= 0; held = nodes[static_cast<std::size_t>(held)].next) {
        const Node& child = nodes[static_cast<std::size_t>(held)];
        if (!child.box.pin) end = std::max(end, child.place.bottom() + child.box.margin.bottom);
    }
    const float inner = node.place.bottom() - node.box.padding.bottom - node.box.border.bottom;
    return std::max(end + *node.box.scrolled - inner, 0.0f);
}

void Tree::Inside::show_words(const Node& node, const Moved& moved, const Rect& cut) {
    const Box& box = node.box;
    const Words& style = node.style;
    const float left = node.place.left + box.border.left + box.padding.left;
    const float room = node.place.right() - box.border.right - box.padding.right - left;
    float top = node.place.top + box.border.top + box.padding.top;
    const std::string_view text = std::string_view(words).substr(node.words_at, node.words_size);
    // Where a unit is many pixels, a shadow that grew as much would detach from small letters, and they would look
    // double.
    const float shadow_scale = std::min(moved.scale, std::max(1.0f, style.size * moved.scale / 26));
    for (text::Lines lines(font, text, style.size, style.wraps ? room : text::no_wrap, style.spacing); lines.next();
         top += style.size + style.leading) {
        const float free = room - lines.width();
        const float aside = style.align == Place::centre ? free / 2 : style.align == Place::end ? free : 0;
        if (!lines.words().empty())
            pieces.push_back({.kind = Piece::Kind::words,
                              .id = node.id,
                              .place = moved.rect({left + aside, top, lines.width(), style.size}),
                              .turn = moved.turn,
                              .cut = cut,
                              .fill = style.colour,
                              .words = lines.words(),
                              .size = style.size * moved.scale,
                              .spacing = style.spacing * moved.scale,
                              .shadow = style.shadow * shadow_scale});
    }
}

Vec2 Tree::pixels() const { return inside_->pixels; }
float Tree::unit() const { return inside_->unit; }
std::span<const Piece> Tree::pieces() const { return inside_->pieces; }

std::optional<Rect> Tree::where(Id id) const {
    for (const auto& [name, rect] : inside_->named)
        if (name == id) return rect;
    return std::nullopt;
}

float Tree::overflow(Id id) const {
    const auto found = std::ranges::find(inside_->overflow, id, &std::pair<Id, float>::first);
    return found == inside_->overflow.end() ? 0 : found->second;
}

Id Tree::under(Vec2 pixel) const {
    const auto& named = inside_->named;
    const auto found = std::find_if(named.rbegin(), named.rend(), [&](const auto& n) { return n.second.holds(pixel); });
    return found == named.rend() ? 0 : found->first;
}

}  // namespace engine::ui
