#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "engine/ui/tree.hpp"

namespace engine::ui {

inline constexpr float unlimited = -1;  // a size that nothing limits

struct Size {
    std::array<float, 2> along{unlimited, unlimited};  // x, y

    friend constexpr bool operator==(const Size&, const Size&) = default;
    float& operator[](std::size_t axis) { return along[axis]; }
    float operator[](std::size_t axis) const { return along[axis]; }
};

struct Node {
    Box box{};
    Id id = 0;
    int parent = -1, first = -1, last = -1, next = -1;
    bool has_words = false;
    std::size_t words_at = 0, words_size = 0;
    Words style{};
    int picture = -1;
    Rect place{};  // in units

    // A cache of the last few results of Layout::wanted.
    struct Answer {
        Size room, parent;
        bool stretched = false;
        Size wanted;
    };
    std::array<Answer, 4> answers{};
    std::uint8_t answered = 0;
};

// Gives every node its place.
class Layout {
  public:
    explicit Layout(const text::Font& font) : font_(font) {}

    void run(std::vector<Node>& nodes, std::string_view words);

  private:
    struct Item {  // a child in the flow; lengths along it
        int node = 0;
        float base = 0, least = 0, most = unlimited;
        float length = 0;
        bool settled = false;
    };

    Size wanted(int node, Size room, Size parent, bool stretched = false);
    Size given(const Node& node, Size room, Size parent, bool stretched) const;
    Size measure(const Node& node, Size room, Size parent, Size given);
    Size content(const Node& node, Size inner, Size given);
    float least_length(int node, std::size_t along, Size room, Size inner, bool stretched);
    void line_up(const Node& parent, Size inner, std::array<bool, 2> known);
    void settle(const Node& parent, float room, bool fills, std::span<Item> items);
    void place(int node, Rect rect);
    void place_flow(const Node& node, Rect inner);
    void place_pinned(const Node& parent, int node, Rect inner);
    const Node& node(int number) const { return (*nodes_)[static_cast<std::size_t>(number)]; }
    float baseline(int node) const;
    std::string_view words_of(const Node& node) const { return words_.substr(node.words_at, node.words_size); }

    const text::Font& font_;
    std::vector<Node>* nodes_ = nullptr;
    std::string_view words_;
    std::vector<Item> items_;  // a stack: each row or column takes a stretch of it while it is laid out
};

}  // namespace engine::ui
