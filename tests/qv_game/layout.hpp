#pragma once

#include <algorithm>
#include <fmt/format.h>
#include <string>

#include "engine/ui/tree.hpp"

// Finds what is wrong with a finished page: its first text that can't be read, or nothing.
namespace qv_game::test {

using engine::Vec2;
using engine::ui::Piece;
using engine::ui::Rect;

inline bool covers(const Rect& outer, const Rect& inner, float slack) {
    return inner.left >= outer.left - slack && inner.top >= outer.top - slack &&
           inner.right() <= outer.right() + slack && inner.bottom() <= outer.bottom() + slack;
}
inline float shared(const Rect& a, const Rect& b) {
    const float width = std::min(a.right(), b.right()) - std::max(a.left, b.left);
    const float height = std::min(a.bottom(), b.bottom()) - std::max(a.top, b.top);
    return std::max(width, 0.0f) * std::max(height, 0.0f);
}

inline Rect seen_part(const Piece& piece) {
    const Rect &place = piece.place, &cut = piece.cut;
    const float left = std::max(place.left, cut.left), top = std::max(place.top, cut.top);
    return {left, top, std::min(place.right(), cut.right()) - left, std::min(place.bottom(), cut.bottom()) - top};
}

// Whether it is whole in its list, or in no list at all. What is scrolled away is not seen.
inline bool is_shown(const engine::ui::Tree& tree, const Piece& piece) {
    const bool in_list = piece.cut.height < tree.pixels().y;
    return !in_list || (piece.place.top >= piece.cut.top && piece.place.bottom() <= piece.cut.bottom());
}

// The full part of a bar comes right after its frame.
inline bool is_fill(std::span<const Piece> pieces, std::size_t at) {
    return at > 0 && pieces[at - 1].kind == Piece::Kind::box && pieces[at].edge.w == 0 &&
           covers(pieces[at - 1].place, pieces[at].place, 0) &&
           std::abs(pieces[at].place.height + 2 - pieces[at - 1].place.height) < 2.1f;
}

// The first text that leaves the window, or the innermost box in which it begins.
inline std::string cut_text(const engine::ui::Tree& tree) {
    const Vec2 pixels = tree.pixels();
    const auto pieces = tree.pieces();
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        const Piece& text = pieces[i];
        if (text.kind != Piece::Kind::words || text.words.empty() || text.turn != 0 || !is_shown(tree, text)) continue;
        if (!covers({0, 0, pixels.x, pixels.y}, text.place, 1)) return fmt::format("outside: {}", text.words);
        const Piece* box = nullptr;
        for (std::size_t j = 0; j < i; ++j) {
            const bool seen = pieces[j].kind == Piece::Kind::box && (pieces[j].fill.w > 0 || pieces[j].edge.w > 0);
            const Vec2 begin{text.place.left + 1, text.place.top + text.size / 2};
            const bool begins_in = pieces[j].place.holds(begin) && pieces[j].cut.holds(begin);
            // Bars grow under their texts.
            if (seen && begins_in && pieces[j].place.height >= text.size * 0.9f && !is_fill(pieces, j))
                box = &pieces[j];
        }
        if (box && text.place.right() > box->place.right() + 2) return fmt::format("cut: {}", text.words);
    }
    return "";
}

// A key of assets/lang that is shown instead of its text, like "menu.row.cube".
inline std::string missing_text(const engine::ui::Tree& tree) {
    const auto is_key = [](std::string_view words) {
        const auto fits = [](char c) { return c == '.' || c == '_' || (c >= 'a' && c <= 'z'); };
        return std::ranges::all_of(words, fits) && words.contains('.') && !words.contains("..") &&
               !words.starts_with('.') && !words.ends_with('.');
    };
    const auto found = std::ranges::find_if(tree.pieces(), is_key, &Piece::words);
    return found != tree.pieces().end() ? std::string(found->words) : "";
}

// The first text that is partly hidden by another text or a later box. A line at the end of a list may touch its last
// text.
inline std::string covered_text(const engine::ui::Tree& tree) {
    std::vector<const Piece*> texts;
    for (const Piece& piece : tree.pieces())
        if (piece.kind == Piece::Kind::words && !piece.words.empty() && is_shown(tree, piece)) texts.push_back(&piece);
    for (std::size_t i = 0; i < texts.size(); ++i)
        for (std::size_t j = i + 1; j < texts.size(); ++j) {
            const Rect &a = texts[i]->place, &b = texts[j]->place;
            const float least = std::min(a.width * a.height, b.width * b.height);
            if (shared(a, b) >= 0.15f * least + 1)
                return fmt::format("'{}' lies over '{}'", texts[i]->words, texts[j]->words);
        }
    for (const Piece* text : texts)
        for (const Piece* box = text; box != std::to_address(tree.pieces().end()); ++box)
            if (box->kind == Piece::Kind::box && box->fill.w > 0.3f && box->place.height > 4 &&
                shared(text->place, seen_part(*box)) >= 0.05f * text->place.width * text->place.height + 1)
                return fmt::format("hidden: {}", text->words);
    return "";
}

inline std::string text_in(const engine::ui::Tree& tree, const Rect& place) {
    for (const Piece& piece : tree.pieces())
        if (piece.kind == Piece::Kind::words && !piece.words.empty() && shared(place, piece.place) > 0)
            return std::string(piece.words);
    return "";
}

}  // namespace qv_game::test
