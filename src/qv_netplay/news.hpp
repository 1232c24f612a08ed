#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <variant>
#include <vector>

#include "qv_base/bytes.hpp"
#include "qv_match/spec.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/state/soundness.hpp"

// What a player is sent besides states, once and in order. Each piece takes at most 127 bytes.
namespace qv_netplay {

namespace sim = qv_sim::sim;
using qv_base::Tick;
using qv_match::SeatNumber;

inline constexpr std::size_t most_directions = 24;
inline constexpr std::size_t most_rows = 6;

struct EventNews {
    sim::Event event;
};
// Bullets of one shot as they leave the muzzle.
struct BulletNews {
    std::uint32_t shot = 0;
    sim::FighterId shooter = sim::no_fighter;
    qv_sim::config::Weapon weapon{};
    sim::Vec3 from;
    std::vector<sim::Vec3> directions;
};
// The end of a bullet that the player was told of.
struct BulletEndNews {
    std::uint32_t shot = 0;
    sim::Event event;
};
struct ItemNews {
    sim::Item item;
};
struct ItemGone {
    sim::ItemId item = 0;
};
// A part of the results: the match is over when `total` rows have arrived.
struct ResultNews {
    std::optional<sim::FighterId> winner;
    Tick end = 0;
    std::uint8_t total = 0;
    std::vector<sim::ResultRow> rows;
};
struct SeatNews {
    SeatNumber seat = 0;
    bool player = false;  // else a bot plays it from now on
};
struct GuardianNews {
    sim::Guardian guardian;
};
struct GrenadeNews {
    sim::Grenade grenade;
};
struct WorldNews {
    std::uint8_t part = 0;
    qv_base::Bytes bytes;
};

using AnyNews = std::variant<EventNews, BulletNews, BulletEndNews, ItemNews, ItemGone, ResultNews, SeatNews,
                             GuardianNews, GrenadeNews, WorldNews>;
struct News {
    Tick tick = 0;  // when it happened
    AnyNews what;
};

qv_base::Bytes write_news(const News& news);
// None when the bytes make no sense in a match with these limits.
std::optional<News> read_news(std::span<const std::uint8_t> bytes, const qv_sim::state::Limits& limits);

// Records are mostly zeros: a run of them becomes a zero and the run's length.
qv_base::Bytes pack_zeros(std::span<const std::uint8_t> bytes);
std::optional<qv_base::Bytes> unpack_zeros(std::span<const std::uint8_t> packed, std::size_t most);

}  // namespace qv_netplay
