#include "engine/ui/layout.hpp"

#include <algorithm>
#include <cmath>

namespace engine::ui {

namespace {

constexpr std::size_t x = 0, y = 1;

float resolved(Length length, float of) {
    if (length.kind == Length::units) return length.value;
    if (length.kind == Length::share && of != unlimited) return length.value * of;
    return unlimited;
}
float both(const Sides& s, std::size_t axis) { return axis == x ? s.left + s.right : s.top + s.bottom; }
float first(const Sides& s, std::size_t axis) { return axis == x ? s.left : s.top; }
float edges(const Box& b, std::size_t axis) { return both(b.padding, axis) + both(b.border, axis); }
Length length_of(const Box& b, std::size_t axis) { return axis == x ? b.width : b.height; }
std::size_t flow_of(const Box& b) { return b.flow == Flow::row ? x : y; }

float least_of(const Box& b, std::size_t axis, float of) {
    return resolved(axis == x ? b.min_width : b.min_height, of);
}
float most_of(const Box& b, std::size_t axis, float of) { return axis == x ? resolved(b.max_width, of) : unlimited; }

float bounded(float length, float least, float most) {
    if (most != unlimited) length = std::min(length, most);
    return std::max(length, least);
}
float reduced(float length, float by) { return length == unlimited ? unlimited : std::max(length - by, 0.0f); }

float offset(Place place, float room) { return place == Place::centre ? room / 2 : place == Place::end ? room : 0; }

}  // namespace

void Layout::run(std::vector<Node>& nodes, std::string_view words) {
    nodes_ = &nodes;
    words_ = words;
    items_.clear();
    if (!nodes.empty()) place(0, nodes[0].place);
}

// The size that a node takes in the given room. Shares are of `parent`; a stretched node is as wide as the room,
// whatever it asks for.
Size Layout::wanted(int number, Size room, Size parent, bool stretched) {
    Node& asked = (*nodes_)[static_cast<std::size_t>(number)];
    for (std::size_t i = 0; i < std::min<std::size_t>(asked.answered, asked.answers.size()); ++i) {
        const Node::Answer& answer = asked.answers[i];
        if (answer.room == room && answer.parent == parent && answer.stretched == stretched) return answer.wanted;
    }
    const Size size = measure(asked, room, parent, given(asked, room, parent, stretched));
    asked.answers[asked.answered % asked.answers.size()] = {room, parent, stretched, size};
    asked.answered = static_cast<std::uint8_t>(asked.answered < 252 ? asked.answered + 1 : 4);
    return size;
}

// The part of its size that is known without measuring its content.
Size Layout::given(const Node& asked, Size room, Size parent, bool stretched) const {
    const Box& box = asked.box;
    const float width = stretched ? bounded(room[x], least_of(box, x, parent[x]), most_of(box, x, parent[x]))
                                  : resolved(box.width, parent[x]);
    return {{width, resolved(box.height, parent[y])}};
}

Size Layout::measure(const Node& node, Size room, Size parent, Size given) {
    const Box& box = node.box;
    Size size = given;
    if (size[x] == unlimited || size[y] == unlimited) {
        Size inner;
        for (const std::size_t axis : {x, y}) {
            float limit = size[axis];
            if (limit == unlimited) {
                const float most = most_of(box, axis, parent[axis]);
                limit = room[axis] == unlimited ? most : most == unlimited ? room[axis] : std::min(room[axis], most);
            }
            inner[axis] = reduced(limit, edges(box, axis));
        }
        const Size held = content(node, inner, given);
        for (const std::size_t axis : {x, y})
            if (size[axis] == unlimited) size[axis] = held[axis] + edges(box, axis);
    }
    for (const std::size_t axis : {x, y})
        size[axis] = std::max(bounded(size[axis], least_of(box, axis, parent[axis]), most_of(box, axis, parent[axis])),
                              edges(box, axis));
    return size;
}

Size Layout::content(const Node& node, Size inner, Size given) {
    Size sum{{0, 0}};
    if (node.has_words) {
        const float wrap = node.style.wraps && inner[x] != unlimited ? inner[x] : text::no_wrap;
        for (text::Lines lines(font_, words_of(node), node.style.size, wrap, node.style.spacing); lines.next();) {
            sum[x] = std::max(sum[x], lines.width());
            sum[y] += node.style.size + (sum[y] > 0 ? node.style.leading : 0);
        }
        return sum;
    }
    // Only a given height can be shared among the children.
    const Size room{{inner[x], given[y] == unlimited ? unlimited : inner[y]}};
    const std::size_t along = flow_of(node.box), across = 1 - along, from = items_.size();
    line_up(node, room, {given[x] != unlimited, given[y] != unlimited});
    for (std::size_t i = from; i < items_.size(); ++i) {
        const Item item = items_[i];
        const Sides& margin = this->node(item.node).box.margin;
        Size own = room;
        own[along] = item.length;
        own[across] = reduced(room[across], both(margin, across));
        sum[along] += item.length + both(margin, along) + (i > from ? node.box.gap : 0);
        sum[across] = std::max(sum[across], wanted(item.node, own, room, along == x)[across] + both(margin, across));
    }
    items_.resize(from);
    return sum;
}

// Nothing shrinks below its content, unless that can be scrolled.
float Layout::least_length(int number, std::size_t along, Size room, Size inner, bool stretched) {
    const Node& child = node(number);
    const Box& box = child.box;
    if (const float least = least_of(box, along, inner[along]); least != unlimited) return least;
    if (box.scrolled || inner[along] == unlimited) return edges(box, along);
    Size fixed = given(child, room, inner, stretched);
    if (along == x) room[x] = 0;
    const float asked = fixed[along];
    fixed[along] = unlimited;
    const float held = measure(child, room, inner, fixed)[along];
    return asked == unlimited ? held : std::min(held, asked);
}

// Pushes the children in the flow onto the stack, each with its length.
void Layout::line_up(const Node& parent, Size inner, std::array<bool, 2> known) {
    const std::size_t along = flow_of(parent.box), across = 1 - along, from = items_.size();
    const bool scrolls = parent.box.scrolled.has_value();
    const auto room_for = [&](const Box& box) {
        Size room;
        room[across] = reduced(inner[across], both(box.margin, across));
        return room;
    };
    const auto is_stretched = [&](const Box& box) {
        return along == y && known[x] && box.width.kind == Length::automatic &&
               box.self.value_or(parent.box.across) == Place::stretch;
    };
    float sum = 0;
    for (int number = parent.first; number >= 0; number = node(number).next) {
        const Box& box = node(number).box;
        if (box.pin) continue;
        Item item{.node = number, .base = resolved(box.basis, inner[along]), .most = most_of(box, along, inner[along])};
        const bool from_basis = item.base != unlimited && (known[along] || box.grow == 0);
        // Without room to share, each child is as long as its content.
        if (!from_basis) item.base = wanted(number, room_for(box), inner, is_stretched(box))[along];
        if (from_basis) item.least = least_length(number, along, room_for(box), inner, is_stretched(box));
        sum += item.base + both(box.margin, along) + (items_.size() > from ? parent.box.gap : 0);
        items_.push_back(item);
    }
    // It takes long to find out how far the others can shrink, and few rows need it.
    if (inner[along] != unlimited && !scrolls && sum > inner[along])
        for (std::size_t i = from; i < items_.size(); ++i) {
            const int number = items_[i].node;
            const Box& box = node(number).box;
            const float least = least_length(number, along, room_for(box), inner, is_stretched(box));
            items_[i].least = least;
        }
    settle(parent, scrolls ? unlimited : inner[along], known[along], std::span(items_).subspan(from));
}

// Distributes the room that is left over or missing. Without `fills` no child grows.
void Layout::settle(const Node& parent, float room, bool fills, std::span<Item> items) {
    const std::size_t along = flow_of(parent.box);
    const auto box_of = [&](const Item& item) -> const Box& { return node(item.node).box; };
    float fixed = 0, sum = 0;  // margins and gaps; all lengths
    for (Item& item : items) {
        item.length = bounded(item.base, item.least, item.most);
        fixed += both(box_of(item).margin, along) + (&item != items.data() ? parent.box.gap : 0);
        sum += item.length;
    }
    const bool grows = fixed + sum < room;
    if (room == unlimited || (grows && !fills)) return;
    const auto weight = [&](const Item& item) { return grows ? box_of(item).grow : box_of(item).shrink * item.base; };
    for (Item& item : items)
        item.settled = weight(item) == 0 || (grows ? item.base > item.length : item.base < item.length);
    for (std::size_t round = 0; round < items.size(); ++round) {
        float left = room - fixed, weights = 0, strayed = 0;
        for (const Item& item : items) {
            left -= item.settled ? item.length : item.base;
            weights += item.settled ? 0 : weight(item);
        }
        if (weights <= 0) return;
        const auto wished = [&](const Item& item) { return item.base + left * weight(item) / weights; };
        for (Item& item : items) {
            if (item.settled) continue;
            item.length = bounded(wished(item), item.least, item.most);
            strayed += item.length - wished(item);
        }
        if (std::abs(strayed) < 0.001f) return;
        // Children that would have exceeded their limits stay there, and the others share the rest again.
        for (Item& item : items)
            if (!item.settled) item.settled = strayed > 0 ? item.length > wished(item) : item.length < wished(item);
    }
}

void Layout::place(int number, Rect rect) {
    Node& placed = (*nodes_)[static_cast<std::size_t>(number)];
    placed.place = rect;
    if (placed.first < 0) return;
    const Box& box = placed.box;
    const Rect inner{rect.left + box.border.left + box.padding.left, rect.top + box.border.top + box.padding.top,
                     std::max(rect.width - edges(box, x), 0.0f), std::max(rect.height - edges(box, y), 0.0f)};
    place_flow(placed, inner);
    for (int child = placed.first; child >= 0; child = node(child).next)
        if (node(child).box.pin) place_pinned(placed, child, inner);
}

void Layout::place_flow(const Node& parent, Rect inner) {
    const Box& box = parent.box;
    const std::size_t along = flow_of(box), across = 1 - along, from = items_.size();
    const Size room{{inner.width, inner.height}};
    line_up(parent, room, {true, true});
    const std::size_t count = items_.size() - from;
    float left = room[along], foot = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const Item& item = items_[from + i];
        const Box& held = node(item.node).box;
        left -= item.length + both(held.margin, along) + (i > 0 ? box.gap : 0);
        if (held.self.value_or(box.across) == Place::baseline)
            foot = std::max(foot, baseline(item.node) + held.margin.top);
    }
    const bool spread = box.along == Place::between && count > 1 && left > 0;
    const float gap = box.gap + (spread ? left / static_cast<float>(count - 1) : 0);
    float at = offset(box.along, left) - box.scrolled.value_or(0);
    for (std::size_t i = 0; i < count; ++i) {
        const Item item = items_[from + i];
        const Box& held = node(item.node).box;
        const Place how = held.self.value_or(box.across);
        const float free = reduced(room[across], both(held.margin, across));
        Size own;
        own[along] = item.length;
        own[across] = across == x ? free : unlimited;
        const bool stretched = how == Place::stretch && length_of(held, across).kind == Length::automatic;
        const float breadth =
            stretched ? bounded(free, least_of(held, across, room[across]), most_of(held, across, room[across]))
                      : wanted(item.node, own, room, along == x)[across];
        const float aside =
            how == Place::baseline ? foot - baseline(item.node) - held.margin.top : offset(how, free - breadth);
        std::array<float, 2> corner{inner.left, inner.top}, size{};
        corner[along] += at + first(held.margin, along);
        corner[across] += aside + first(held.margin, across);
        size[along] = item.length;
        size[across] = breadth;
        at += item.length + both(held.margin, along) + gap;
        place(item.node, {corner[x], corner[y], size[x], size[y]});
    }
    items_.resize(from);
}

void Layout::place_pinned(const Node& parent, int number, Rect inner) {
    const Box &outer = parent.box, &box = node(number).box;
    const std::array starts{box.pin->left, box.pin->top}, ends{box.pin->right, box.pin->bottom};
    // Pins are measured from the border, the flow from the padding.
    const std::array frame_at{parent.place.left + outer.border.left, parent.place.top + outer.border.top};
    const Size frame{{std::max(parent.place.width - both(outer.border, x), 0.0f),
                      std::max(parent.place.height - both(outer.border, y), 0.0f)}};
    const std::array inner_at{inner.left, inner.top}, inner_size{inner.width, inner.height};
    const auto distance = [](Length pin, float of) {
        return pin.kind == Length::automatic ? 0 : pin.kind == Length::units ? pin.value : pin.value * of;
    };
    Size room;
    for (const std::size_t axis : {x, y})
        room[axis] = std::max(frame[axis] - distance(starts[axis], frame[axis]) - distance(ends[axis], frame[axis]) -
                                  both(box.margin, axis),
                              0.0f);
    Size size = wanted(number, room, frame);
    std::array<float, 2> at{};
    for (const std::size_t axis : {x, y}) {
        const bool from_start = starts[axis].kind != Length::automatic, from_end = ends[axis].kind != Length::automatic;
        if (from_start && from_end && length_of(box, axis).kind == Length::automatic) size[axis] = room[axis];
        const float taken = size[axis] + both(box.margin, axis), before = first(box.margin, axis);
        if (from_start) {
            at[axis] = frame_at[axis] + distance(starts[axis], frame[axis]) + before;
        } else if (from_end) {
            at[axis] = frame_at[axis] + frame[axis] - distance(ends[axis], frame[axis]) - taken + before;
        } else {
            const Place how = axis == flow_of(outer) ? outer.along : box.self.value_or(outer.across);
            at[axis] = inner_at[axis] + offset(how, inner_size[axis] - taken) + before;
        }
    }
    place(number, {at[x], at[y], size[x], size[y]});
}

// From the top of a box to the baseline of its first line; without text, to its lower edge.
float Layout::baseline(int number) const {
    float down = 0;
    for (int at = number; at >= 0; at = node(at).first) {
        const Box& box = node(at).box;
        down += box.border.top + box.padding.top;
        if (node(at).has_words) return down + font_.baseline(node(at).style.size);
    }
    return down + resolved(node(number).box.height, 0);
}

}  // namespace engine::ui
