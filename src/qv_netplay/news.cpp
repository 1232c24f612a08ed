#include "qv_netplay/news.hpp"

#include <algorithm>
#include <array>

#include "qv_sim/state/events.hpp"
#include "qv_sim/state/guardian_record.hpp"
#include "qv_sim/state/wire.hpp"
#include "qv_sim/state/world_parts.hpp"

namespace qv_netplay {
namespace {

using qv_base::ByteReader;
using qv_base::Bytes;
using qv_base::ByteWriter;
using qv_sim::state::item_codes;
using qv_sim::state::Limits;
using sim::Vec3;

void write(ByteWriter& out, Vec3 v) {
    for (const float part : {v.x, v.y, v.z}) out.fixed(part);
}
Vec3 read_point(ByteReader& in) {
    Vec3 v;
    for (float* part : {&v.x, &v.y, &v.z}) {
        *part = in.fixed<float>();
        if (!std::isfinite(*part)) in.fail(qv_base::ByteFault::refused);
    }
    return v;
}
void require(ByteReader& in, bool holds) {
    if (!holds) in.fail(qv_base::ByteFault::refused);
}
sim::FighterId read_fighter(ByteReader& in, const Limits& limits) {
    const sim::FighterId number(in.fixed<std::uint8_t>());
    require(in, number < limits.fighters);
    return number;
}
std::optional<sim::Event> read_event(ByteReader& in, const Limits& limits) {
    const auto events = qv_sim::state::read_events(in.take(in.rest().size()), limits);
    require(in, events && events->size() == 1);
    return in.ok() ? std::optional(events->front()) : std::nullopt;
}

// --- Writing ---

void write(ByteWriter& out, const EventNews& it) { qv_sim::state::write_event(it.event, out.bytes); }
void write(ByteWriter& out, const BulletNews& it) {
    out.varint(it.shot);
    out.fixed(it.shooter);
    out.fixed(it.weapon);
    write(out, it.from);
    const auto count = std::min(it.directions.size(), most_directions);
    out.fixed(static_cast<std::uint8_t>(count));
    for (std::size_t i = 0; i < count; ++i)
        for (const auto part : qv_sim::state::pack_direction(it.directions[i])) out.fixed(part);
}
void write(ByteWriter& out, const BulletEndNews& it) {
    out.varint(it.shot);
    qv_sim::state::write_event(it.event, out.bytes);
}
void write(ByteWriter& out, const ItemNews& it) {
    out.fixed(it.item.number);
    out.fixed(item_codes[it.item.kind]);
    out.varint(it.item.amount);
    write(out, it.item.point);
}
void write(ByteWriter& out, const ItemGone& it) { out.fixed(it.item); }
void write(ByteWriter& out, const ResultNews& it) {
    out.fixed(it.winner.value_or(sim::no_fighter));
    out.fixed(it.end);
    out.fixed(it.total);
    const auto count = std::min(it.rows.size(), most_rows);
    out.fixed(static_cast<std::uint8_t>(count));
    for (const auto& row : std::span(it.rows).first(count)) {
        out.fixed(row.fighter);
        out.fixed(row.place);
        out.fixed(static_cast<std::uint8_t>(row.fell.has_value()));
        out.fixed(row.fell.value_or(0));
        out.fixed(row.kills);
        out.fixed(row.deaths);
        out.fixed(row.damage);
        out.fixed(row.time);
    }
}
void write(ByteWriter& out, const SeatNews& it) {
    out.fixed(it.seat);
    out.fixed(static_cast<std::uint8_t>(it.player));
}
void write(ByteWriter& out, const GuardianNews& it) {
    const auto record = qv_sim::state::write_guardian(it.guardian);
    out.raw(record.data(), record.size());
}
void write(ByteWriter& out, const GrenadeNews& it) {
    out.varint(it.grenade.number);
    out.fixed(it.grenade.owner);
    out.fixed(it.grenade.blast_at);
    out.fixed(static_cast<std::uint8_t>(it.grenade.rest.has_value()));
    write(out, it.grenade.position);
    if (!it.grenade.rest) write(out, it.grenade.velocity);
}
void write(ByteWriter& out, const WorldNews& it) {
    out.fixed(it.part);
    out.raw(it.bytes.data(), std::min(it.bytes.size(), qv_sim::state::world_part_limit));
}

// --- Reading ---

void read(ByteReader& in, const Limits& limits, EventNews& it) {
    if (const auto event = read_event(in, limits)) it.event = *event;
}
void read(ByteReader& in, const Limits& limits, BulletNews& it) {
    it.shot = in.varint<std::uint32_t>();
    it.shooter = read_fighter(in, limits);
    const auto weapon = in.fixed<std::uint8_t>();
    require(in, weapon > 0 && weapon < qv_sim::config::weapon_count);
    it.weapon = static_cast<qv_sim::config::Weapon>(weapon);
    it.from = read_point(in);
    const auto count = in.fixed<std::uint8_t>();
    require(in, count <= most_directions);
    for (std::uint8_t i = 0; i < count && in.ok(); ++i) {
        const auto u = in.fixed<std::int16_t>(), v = in.fixed<std::int16_t>();
        it.directions.push_back(qv_sim::state::unpack_direction({u, v}));
    }
}
void read(ByteReader& in, const Limits& limits, BulletEndNews& it) {
    it.shot = in.varint<std::uint32_t>();
    if (const auto event = read_event(in, limits)) it.event = *event;
}
void read(ByteReader& in, const Limits&, ItemNews& it) {
    it.item.number = sim::ItemId(in.fixed<std::uint16_t>());
    const auto code = in.fixed<std::uint8_t>();
    const auto kind = std::ranges::find(item_codes, code);
    require(in, code != qv_sim::state::no_item_code && kind != item_codes.end());
    if (in.ok()) it.item.kind = static_cast<qv_sim::config::ItemKind>(kind - item_codes.begin());
    it.item.amount = in.varint<std::uint32_t>();
    it.item.point = read_point(in);
}
void read(ByteReader& in, const Limits&, ItemGone& it) { it.item = sim::ItemId(in.fixed<std::uint16_t>()); }
void read(ByteReader& in, const Limits& limits, ResultNews& it) {
    const sim::FighterId winner(in.fixed<std::uint8_t>());
    require(in, winner == sim::no_fighter || winner < limits.fighters);
    if (winner != sim::no_fighter) it.winner = winner;
    it.end = in.fixed<Tick>();
    it.total = in.fixed<std::uint8_t>();
    const auto count = in.fixed<std::uint8_t>();
    require(in, count <= most_rows && count <= it.total && it.total <= limits.fighters);
    for (std::uint8_t i = 0; i < count && in.ok(); ++i) {
        auto& row = it.rows.emplace_back();
        row.fighter = read_fighter(in, limits);
        row.place = in.fixed<std::uint8_t>();
        const bool fell = in.fixed<std::uint8_t>() != 0;
        const auto fell_at = in.fixed<Tick>();
        if (fell) row.fell = fell_at;
        row.kills = in.fixed<std::uint16_t>();
        row.deaths = in.fixed<std::uint16_t>();
        row.damage = in.fixed<std::int32_t>();
        row.time = in.fixed<Tick>();
    }
}
void read(ByteReader& in, const Limits& limits, SeatNews& it) {
    it.seat = in.fixed<std::uint8_t>();
    it.player = in.boolean();
    require(in, it.seat < limits.fighters);
}
void read(ByteReader& in, const Limits&, GuardianNews& it) {
    const auto guardian = qv_sim::state::read_guardian(in.take(in.rest().size()));
    require(in, guardian.has_value());
    if (guardian) it.guardian = *guardian;
}
void read(ByteReader& in, const Limits& limits, GrenadeNews& it) {
    it.grenade.number = in.varint<std::uint32_t>();
    it.grenade.owner = read_fighter(in, limits);
    it.grenade.blast_at = in.fixed<Tick>();
    const bool lies = in.boolean();
    it.grenade.position = read_point(in);
    if (lies)
        it.grenade.rest.emplace();
    else
        it.grenade.velocity = read_point(in);
}
void read(ByteReader& in, const Limits&, WorldNews& it) {
    it.part = in.fixed<std::uint8_t>();
    const auto bytes = in.take(in.rest().size());
    require(in, it.part < qv_sim::state::world_part_count && bytes.size() <= qv_sim::state::world_part_limit);
    it.bytes.assign(bytes.begin(), bytes.end());
}

template <std::size_t at = 0>
void choose(AnyNews& news, std::size_t index) {
    if constexpr (at < std::variant_size_v<AnyNews>) {
        if (index == at) return void(news.emplace<at>());
        choose<at + 1>(news, index);
    }
}

}  // namespace

Bytes write_news(const News& news) {
    Bytes bytes{static_cast<std::uint8_t>(news.what.index() + 1)};
    ByteWriter out{bytes};
    out.varint(news.tick);
    std::visit([&](const auto& it) { write(out, it); }, news.what);
    return bytes;
}

std::optional<News> read_news(std::span<const std::uint8_t> bytes, const Limits& limits) {
    ByteReader in(bytes, qv_base::Varints::shortest);
    const auto tag = in.fixed<std::uint8_t>();
    if (tag < 1 || tag > std::variant_size_v<AnyNews>) return std::nullopt;
    News news{in.varint<std::uint32_t>(), {}};
    choose(news.what, tag - 1u);
    std::visit([&](auto& it) { read(in, limits, it); }, news.what);
    if (!in.ok() || !in.rest().empty()) return std::nullopt;
    return news;
}

Bytes pack_zeros(std::span<const std::uint8_t> bytes) {
    Bytes packed;
    packed.reserve(bytes.size() + 1);
    for (std::size_t i = 0; i < bytes.size();) {
        if (bytes[i] != 0) {
            packed.push_back(bytes[i++]);
            continue;
        }
        std::uint8_t length = 0;
        for (; i < bytes.size() && bytes[i] == 0 && length < 255; ++i) ++length;
        packed.insert(packed.end(), {0, length});
    }
    return packed;
}

std::optional<Bytes> unpack_zeros(std::span<const std::uint8_t> packed, std::size_t most) {
    Bytes bytes;
    for (std::size_t i = 0; i < packed.size(); ++i) {
        if (packed[i] != 0) {
            bytes.push_back(packed[i]);
        } else {
            if (++i == packed.size() || packed[i] == 0) return std::nullopt;
            bytes.resize(bytes.size() + packed[i]);
        }
        if (bytes.size() > most) return std::nullopt;
    }
    return bytes;
}

}  // namespace qv_netplay
