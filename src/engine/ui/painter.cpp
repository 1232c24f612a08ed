#include "engine/ui/painter.hpp"

#include <algorithm>
#include <cmath>

namespace engine::ui {

namespace {

std::uint32_t packed(Vec4 colour) {
    const auto byte = [](float channel) {
        return static_cast<std::uint32_t>(std::lround(std::clamp(channel, 0.0f, 1.0f) * 255));
    };
    return byte(colour.x) | byte(colour.y) << 8 | byte(colour.z) << 16 | byte(colour.w) << 24;
}

constexpr gpu::VertexInput input(std::uint32_t location, gpu::Attribute attribute, std::uint32_t offset) {
    return {.location = location, .attribute = attribute, .offset = offset, .per_instance = true};
}

}  // namespace

Painter::Painter(gpu::Device& device, const text::Font& font)
    : device_(device),
      font_(font),
      letters_(device, font),
      smooth_(device.make_sampler({.mips = false, .wrap = gpu::Wrap::clamp})) {
    using gpu::Attribute;
    for (std::size_t kind = 0; kind < pipelines_.size(); ++kind)
        pipelines_[kind] = device.make_pipeline(
            {.vertex = "interface.vert",
             .fragment = "interface.frag",
             .inputs = {input(0, Attribute::f32x4, 0),
                        input(1, Attribute::f32x3, 16),
                        input(2, Attribute::f32x4, 28),
                        input(3, Attribute::f32x4, 44),
                        input(4, Attribute::u32x4, 60),
                        {.location = 5, .attribute = Attribute::f32x2, .stream = 1, .per_instance = true}},
             .constants = {{0, static_cast<int>(kind)}},
             .cull = gpu::Cull::none,
             .depth = gpu::Depth::none,
             .blend = gpu::Blend::premultiplied,
             .colour = gpu::Format::rgba8});
}

void Painter::draw(std::span<const Tree* const> trees, const scene::Uploads& uploads, const gpu::Texture& target) {
    collect(trees, uploads);
    if (letters_.full()) {  // of letters from earlier frames
        letters_.start_again();
        collect(trees, uploads);
    }
    if (stamps_.empty()) return;
    const Vec2 screen{static_cast<float>(target->shape.width), static_cast<float>(target->shape.height)};
    const gpu::VertexStream streams[] = {{device_.stage(gpu::bytes_of(stamps_)), sizeof(Stamp)},
                                         {device_.stage(gpu::bytes_of_value(screen)), 0}};
    device_.begin({.name = "interface", .colour = gpu::ColourTarget{.texture = target, .load = gpu::Load::keep}});
    device_.set_vertices(0, streams);
    for (std::size_t i = 0; i < runs_.size(); ++i) {
        const std::size_t end = i + 1 < runs_.size() ? runs_[i + 1].first : stamps_.size();
        device_.set(pipelines_[runs_[i].kind]);
        device_.set(1, group(runs_[i].picture));
        device_.draw({.count = 6,
                      .instances = static_cast<std::uint32_t>(end - runs_[i].first),
                      .first_instance = static_cast<std::uint32_t>(runs_[i].first)});
    }
    device_.end();
}

void Painter::collect(std::span<const Tree* const> trees, const scene::Uploads& uploads) {
    stamps_.clear();
    runs_.clear();
    const auto wear = [this](Kind kind, const render::Picture* picture = nullptr) {
        if (runs_.empty() || runs_.back().kind != kind || runs_.back().picture != picture)
            runs_.push_back({stamps_.size(), kind, picture});
    };
    for (const Tree* tree : trees)
        for (const Piece& piece : tree->pieces()) {
            if (piece.cut.width <= 0 || piece.cut.height <= 0) continue;
            if (piece.kind == Piece::Kind::words) {
                wear(Kind::letter);
                put_line(piece);
                continue;
            }
            Stamp stamp;
            if (piece.kind == Piece::Kind::box) {
                wear(Kind::box);
                stamp.border = {piece.border.left, piece.border.top, piece.border.right, piece.border.bottom};
            } else {
                const render::Picture* worn = uploads.picture(*piece.picture);
                if (worn == nullptr) continue;
                wear(Kind::picture, worn);
                stamp.border = {0, 0, 1, 1};
            }
            stamp.colours = {packed(piece.fill), packed(piece.edge)};
            put(piece, stamp);
        }
}

void Painter::put(const Piece& piece, Stamp stamp) {
    const Rect& place = piece.place;
    stamp.place = {place.left + place.width / 2, place.top + place.height / 2, place.width / 2, place.height / 2};
    stamp.form = {std::cos(piece.turn), std::sin(piece.turn), piece.corner};
    stamp.cut = {piece.cut.left, piece.cut.top, piece.cut.right(), piece.cut.bottom()};
    stamps_.push_back(stamp);
}

void Painter::put_line(const Piece& piece) {
    if (piece.shadow != Vec2{}) put_letters(piece, piece.shadow, {0, 0, 0, 0.8f * piece.fill.w});
    put_letters(piece, {}, piece.fill);
}

void Painter::put_letters(const Piece& piece, Vec2 shift, Vec4 colour) {
    const Vec2 middle{piece.place.left + piece.place.width / 2, piece.place.top + piece.place.height / 2};
    const float cosine = std::cos(piece.turn), sine = std::sin(piece.turn);
    const std::uint32_t fill = packed(colour);
    const float foot = std::round(piece.place.top + font_.baseline(piece.size) + shift.y);
    float pen = piece.place.left + shift.x;
    for (std::string_view rest = piece.words; !rest.empty();) {
        const char32_t character = text::take_character(rest);
        // Quarters of a pixel are as fine as the eye can see.
        const float fine = std::round(pen * 4) / 4, whole = std::floor(fine);
        const GlyphAtlas::Spot spot =
            letters_.find(character, piece.size, static_cast<std::uint32_t>((fine - whole) * 4));
        pen += font_.advance(character) * piece.size + piece.spacing;
        if (spot.width == 0) continue;
        const auto width = static_cast<float>(spot.width), height = static_cast<float>(spot.height);
        const auto u = static_cast<float>(spot.x), v = static_cast<float>(spot.y);
        constexpr float texel = 1.0f / GlyphAtlas::side;
        Vec2 at{whole + static_cast<float>(spot.left) + width / 2, foot - static_cast<float>(spot.top) + height / 2};
        if (piece.turn != 0) {
            const Vec2 from = at - middle;
            at = middle + Vec2{from.x * cosine - from.y * sine, from.x * sine + from.y * cosine};
        }
        stamps_.push_back({.place = {at.x, at.y, width / 2, height / 2},
                           .form = {cosine, sine, 0},
                           .border = {u * texel, v * texel, (u + width) * texel, (v + height) * texel},
                           .cut = {piece.cut.left, piece.cut.top, piece.cut.right(), piece.cut.bottom()},
                           .colours = {fill}});
    }
}

const gpu::Group& Painter::group(const render::Picture* picture) {
    if (groups_.size() > 256) groups_.clear();
    gpu::Group& found = groups_[picture ? picture->texture.get() : nullptr];
    if (!found) {
        std::vector<gpu::Binding> bindings{
            {.number = gpu::material_textures, .texture = letters_.texture(), .sampler = smooth_}};
        if (picture)
            bindings.push_back(
                {.number = gpu::material_textures + 1, .texture = picture->texture, .sampler = picture->sampler});
        found = device_.make_group(1, bindings);
    }
    return found;
}

}  // namespace engine::ui
