#include "qv_game/net/net_match.hpp"

#include "qv_game/net/net_play.hpp"

namespace qv_game {

const qv_match::Host* NetMatch::host() const {
    if (!play) return nullptr;
    const qv_match::Host* match = play->player.match();
    return match ? match : play->player.last_match();
}

qv_sim::sim::FighterId NetMatch::own() const { return play->player.replica()->own(); }

void NetMatch::watch(qv_sim::sim::FighterId fighter) const { play->player.watched = fighter.value; }

LinkState NetMatch::link() const {
    constexpr qv_net::Time silent_after = qv_net::second / 2;
    if (play->lost_at) return {LinkKind::returning, qv_net::since(*play->lost_at, play->now) / qv_net::second};
    const auto milliseconds = (std::uint64_t{play->player.link.clock().network_round_trip()} + 999) / 1000;
    // Before the first tick and after the last the server has little to say.
    const bool on = sim() && sim()->tick > 0 && !sim()->results;
    const bool silent = on && qv_net::since(play->heard_at, play->now) > silent_after;
    return {silent ? LinkKind::silent : LinkKind::round_trip, milliseconds};
}

std::optional<float> NetMatch::countdown() const {
    const auto& link = play->player.link;
    if (!link.match() || play->lost_at) return std::nullopt;
    const auto left = static_cast<std::int64_t>(link.match()->start().start_time) - link.clock().server_time(play->now);
    if (left <= 0) return std::nullopt;
    return static_cast<float>(left) / static_cast<float>(qv_net::second);
}

}  // namespace qv_game
