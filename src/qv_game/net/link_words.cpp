#include "qv_game/net/link_words.hpp"

#include <algorithm>
#include <cmath>

#include "engine/scene/drawing.hpp"
#include "engine/ui/overlay.hpp"
#include "qv_base/table.hpp"
#include "qv_game/client_state.hpp"
#include "qv_game/net/net_play.hpp"
#include "qv_game/words.hpp"
#include "qv_netplay/replica.hpp"
#include "qv_show/screen_parts.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace qv_game {

using namespace qv_show::parts;

namespace {

constexpr qv_net::Time news_lifetime = 6 * qv_net::second;
constexpr qv_net::Time notice_duration = qv_net::second;  // once the seat is back, long enough to read it
constexpr qv_net::Tick seat_news_ticks = 300;             // a returning player gets older changes, too

std::string return_line(qv_net::Tick bot_played, bool lives) {
    const auto line = bot_played > 0 ? say("rejoin.bot_played", std::max<qv_net::Tick>((bot_played + 30) / 60, 1))
                                     : say("rejoin.back");
    return lives ? line : say("rejoin.fell", line);
}

// What has happened since the last frame.
void hear(LinkWords& link, const NetMatch& match) {
    const NetPlay& play = *match.play;
    const auto tell = [&](std::string text, bool own) { link.news.push_back({std::move(text), play.now, own}); };
    const qv_match::Host& host = *match.host();

    const auto& replica = *play.player.replica();
    if (std::exchange(link.start_tick, replica.start_tick()) != replica.start_tick()) link.heard = 0;
    for (; link.heard < replica.seat_news.size(); ++link.heard) {
        const auto& it = replica.seat_news[link.heard];
        if (host.seat_of(match.own()) != it.seat) {
            if (host.sim.tick <= it.tick + seat_news_ticks)
                tell(say(it.player ? "rejoin.is_back" : "rejoin.lost_link",
                         say("rejoin.seat_name", it.seat + 1, host.seat_names[it.seat])),
                     false);
        } else if (!it.player) {
            link.bot_since = it.tick;
        } else if (link.bot_since) {
            link.bot_played += it.tick - *std::exchange(link.bot_since, {});
            link.returning = true;  // also after a restart of the program
        }
    }

    if (play.lost_at) {
        link.returning = true;
        link.back_at.reset();
    } else if (link.returning && !play.player.awaits_state()) {
        if (!link.back_at) link.back_at = play.now;
        if (play.now - *link.back_at >= notice_duration) {
            tell(return_line(std::exchange(link.bot_played, 0), host.sim.fighters[match.own()].is_alive()), true);
            link.returning = false;
            link.back_at.reset();
        }
    }
    while (!link.news.empty() && play.now - link.news.front().at > news_lifetime) link.news.pop_front();
}

void news_line(Tree& tree, std::string_view text) {
    tree.box(
        {.padding = sides(10, 4), .border = {3, 0, 0, 0}, .fill = black(0.5f), .edge = faded(blue, 0.85f), .corner = 4},
        [&] { tree.text(text, {.size = 15, .wraps = false}); });
}

void link_line(Tree& tree, std::string_view text, bool alarm) {
    tree.box(
        {.padding = sides(10, 4), .fill = alarm ? engine::Vec4{0.45f, 0.1f, 0.05f, 0.75f} : black(0.45f), .corner = 6},
        [&] { tree.text(text, {.size = 15, .colour = alarm ? ink : dim, .wraps = false}); });
}

void notice(Tree& tree, std::string_view title, std::string_view text, engine::Vec4 colour = blue) {
    tree.box({.width = all, .along = Place::centre, .pin = Pin{.left = units(0), .top = share(0.28f)}}, [&] {
        engine::ui::Box box =
            panel({.flow = Flow::column, .padding = sides(36, 22), .gap = 10, .across = Place::centre});
        box.border = sides(2);
        box.edge = faded(colour, 0.85f);
        tree.box(box, [&] {
            tree.text(title, {.size = 34, .wraps = false});
            tree.text(text, {.size = 18, .colour = dim, .wraps = false});
        });
    });
}

void draw(const LinkWords& link, const NetMatch& match, const Pin& place, bool fingers) {
    const LinkState state = match.link();
    constexpr qv_base::Table<LinkKind, std::string_view> keys{{"link.ping", "link.waiting", "link.rejoining"}};
    constexpr int most_news = 3;
    Tree& tree = *link.tree;
    tree.box({.flow = Flow::column, .gap = 4, .across = Place::start, .pin = place}, [&] {
        const auto others = std::ranges::count(link.news, false, &LinkWords::News::own);
        auto older = others - most_news;
        for (const auto& news : link.news)
            if (!news.own && older-- <= 0) news_line(tree, news.text);
        link_line(tree, say(keys[state.kind], state.amount), state.kind != LinkKind::round_trip);
    });
    if (state.kind == LinkKind::returning)
        notice(tree, words("rejoin.lost"),
               say("rejoin.trying", state.amount, words(fingers ? "phone.leave" : "rejoin.leave")), red);
    else if (link.returning)
        notice(tree, words("rejoin.returning"), words("rejoin.detail"));
    else if (const auto left = match.countdown())
        notice(tree, words("net.sub.starting"), say("unit.s", static_cast<int>(std::ceil(*left))));
}

// Above the hint of the keys, however many lines that takes. On a phone, where a thumb covers that corner, below the
// left column.
Pin place_beside(const engine::ui::Tree& hud, qv_show::Vec2 pixels, float unit) {
    using qv_show::id_of, qv_show::Page;
    if (const auto column = hud.where(id_of(Page::hint, 1)))
        return {.left = units(column->left / unit), .top = units(column->bottom() / unit + 6)};
    const auto hint = hud.where(id_of(Page::hint, 0));
    return {.left = units(14), .bottom = units(hint ? (pixels.y - hint->top) / unit + 6 : 14)};
}

}  // namespace

void show_link(ClientState& state, const engine::ecs::View& view) {
    LinkWords& link = state.link;
    auto overlay = view.write<engine::ui::Overlay>();
    if (!overlay) return;
    auto& trees = overlay->unmarked().trees;
    std::erase(trees, link.tree.get());
    const NetMatch* match = state.battle ? std::get_if<NetMatch>(&state.battle->match) : nullptr;
    if (match == nullptr || match->sim() == nullptr || match->play->player.replica() == nullptr) {
        link = {.tree = std::move(link.tree)};
        return;
    }
    hear(link, *match);
    const auto& canvas = *view.get<engine::scene::Canvas>();
    const qv_show::Vec2 pixels{static_cast<float>(canvas.width), static_cast<float>(canvas.height)};
    link.tree->begin(pixels, menu_unit(pixels));
    draw(link, *match, place_beside(*state.hud, pixels, menu_unit(pixels)),
         std::holds_alternative<Phone>(state.device));
    link.tree->end();
    trees.insert(trees.begin(), link.tree.get());
}

}  // namespace qv_game
