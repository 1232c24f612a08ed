#include "qv_game/net/link_words.hpp"

#include <cmath>

#include "engine/scene/drawing.hpp"
#include "engine/ui/overlay.hpp"
#include "qv_game/client_state.hpp"
#include "qv_game/words.hpp"
#include "qv_netplay/replica.hpp"
#include "qv_show/parts.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace qv_game {

using namespace qv_show::parts;

namespace {

constexpr qv_net::Time news_last = 6 * qv_net::second;
constexpr qv_net::Time bot_takes_over = 5 * qv_net::second;

// What has happened since the last frame.
void hear(LinkWords& link, const NetMatch& match) {
    const NetPlay& play = *match.play;
    const auto tell = [&](std::string text, bool own) { link.news.push_back({std::move(text), play.now, own}); };
    const qv_match::Host& host = *match.host();

    const auto& seats = play.player.replica()->seat_news;
    if (link.heard > seats.size()) link.heard = 0;  // the match has been taken up anew
    for (; link.heard < seats.size(); ++link.heard) {
        const auto& it = seats[link.heard];
        if (host.seat_of(match.own()) != it.seat)
            tell(say(it.player ? "rejoin.is_back" : "rejoin.lost_link",
                     say("rejoin.seat_name", it.seat + 1, host.seat_names[it.seat])),
                 false);
    }

    const auto lost = std::exchange(link.lost_at, play.lost_at);
    if (lost && !play.lost_at) {
        const auto away = play.now - *lost;
        const bool lives = host.sim.fighters[match.own()].is_alive();
        tell(lives ? std::string(words("rejoin.back")) : say("rejoin.fell", words("rejoin.back")), true);
        if (away > bot_takes_over) tell(say("rejoin.bot_played", (away - bot_takes_over) / qv_net::second), true);
    }
    while (!link.news.empty() && play.now - link.news.front().at > news_last) link.news.pop_front();
}

void line(Tree& tree, std::string_view text, bool alarm) {
    tree.box(
        {.padding = sides(10, 4), .fill = alarm ? engine::Vec4{0.45f, 0.1f, 0.05f, 0.75f} : black(0.45f), .corner = 6},
        [&] { tree.text(text, {.size = 15, .colour = alarm ? ink : dim, .wraps = false}); });
}

void notice(Tree& tree, std::string_view title, std::string_view text) {
    tree.box({.width = all, .along = Place::centre, .pin = Pin{.left = units(0), .top = share(0.3f)}}, [&] {
        tree.box(panel({.flow = Flow::column, .padding = sides(24, 16), .gap = 6, .across = Place::centre}), [&] {
            tree.text(title, {.size = 22, .wraps = false});
            tree.text(text, {.size = 15, .colour = dim, .wraps = false});
        });
    });
}

void draw(const LinkWords& link, const NetMatch& match) {
    const LinkState state = match.link();
    constexpr std::string_view keys[] = {"link.ping", "link.waiting", "link.rejoining"};
    Tree& tree = *link.tree;
    tree.box(
        {.flow = Flow::column, .gap = 4, .across = Place::start, .pin = Pin{.left = units(14), .bottom = units(34)}},
        [&] {
            for (const auto& news : link.news) line(tree, news.text, false);
            line(tree, say(keys[static_cast<std::size_t>(state.kind)], state.amount),
                 state.kind != LinkKind::round_trip);
        });
    if (state.kind == LinkKind::returning)
        notice(tree, words("rejoin.lost"), say("rejoin.trying", state.amount, words("rejoin.leave")));
    else if (const auto left = match.countdown())
        notice(tree, words("net.sub.starting"), say("unit.s", static_cast<int>(std::ceil(*left))));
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
        link.news.clear();
        link.lost_at.reset();
        return;
    }
    hear(link, *match);
    const auto& canvas = *view.get<engine::scene::Canvas>();
    const qv_show::Vec2 pixels{static_cast<float>(canvas.width), static_cast<float>(canvas.height)};
    link.tree->begin(pixels, menu_unit(pixels));
    draw(link, *match);
    link.tree->end();
    trees.insert(trees.begin(), link.tree.get());
}

}  // namespace qv_game
