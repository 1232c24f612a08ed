#include "qv_sim/state/events.hpp"

#include <algorithm>
#include <array>

#include "qv_sim/sim/event_fields.hpp"
#include "qv_sim/state/wire.hpp"

// An event is encoded as a tag and then its fields, in the order of its field list. The encoding of a field follows
// from its type; events that need another one have their own layout below.
namespace qv_sim::state {
namespace {

using qv_base::Kind;
using qv_base::Type;
using qv_base::type_of;

constexpr std::size_t kinds = std::variant_size_v<AnyEvent>;
static_assert(std::size(Events::info) == kinds);

constexpr std::uint8_t no_kind = 255;
constexpr auto kinds_by_tag = [] {
    std::array<std::uint8_t, 256> found;
    found.fill(no_kind);
    for (std::size_t kind = 0; kind < kinds; ++kind) found[Events::info[kind].number] = static_cast<std::uint8_t>(kind);
    return found;
}();
static_assert(std::ranges::count(kinds_by_tag, no_kind) == 256 - kinds, "every kind has a number of its own");
static_assert(kinds_by_tag[next_event_number] == no_kind && kinds_by_tag[next_event_number - 1] != no_kind,
              "next_event_number follows the last one taken");

// --- Fields ---

template <class E>
void by_table(Wire& wire, E& value, const qv_base::Table<E, std::uint8_t>& table) {
    auto byte = table[value];
    wire.fixed(byte);
    if (!wire.reads()) return;
    const auto at = std::ranges::find(table, byte);
    wire.require(at != table.end());
    if (at != table.end()) value = static_cast<E>(at - table.begin());
}

void phase(Wire& wire, MatchPhase& value) { by_table(wire, value, {{0, 1, 5, 2, 3, 4}}); }

void floor_item_kind(Wire& wire, ItemKind& value) {
    by_table(wire, value, item_codes);
    if (wire.reads()) wire.require(value != ItemKind::Sword);
}

template <class Set, class Member>
void members(Wire& wire, Set& set, void (Wire::*member)(Member&)) {
    auto count = static_cast<std::uint8_t>(set.size());
    wire.fixed(count);
    if (!wire.reads()) {
        for (Member it : set) (wire.*member)(it);
        return;
    }
    for (; count > 0 && wire.ok(); --count) {
        Member it{};
        (wire.*member)(it);
        if (wire.ok()) set.add(it);
    }
}

// A network match has at most 24 fighters, so 32 bits hold any set of them.
void audience(Wire& wire, Audience& value) {
    wire.kind(value.kind);
    if (value.kind == AudienceKind::fighter) wire.fighter(value.fighter);
    if (value.kind == AudienceKind::out_of_play_for) wire.fixed(value.ticks);
    if (value.kind != AudienceKind::set) return;
    wire.as<std::uint32_t>(value.set.words[0]);
    wire.require_valid(value.set);
}

void optional_audience(Wire& wire, std::optional<Audience>& value) {
    constexpr std::uint8_t all = 255;
    if (wire.reads() ? wire.next() == all : !value) {
        auto byte = all;
        wire.fixed(byte);
        return value.reset();
    }
    if (!value) value.emplace();
    audience(wire, *value);
}

void line(Wire& wire, Line& value) {
    wire.kind(value.slot);
    wire.kind(value.style);
    wire.fixed(value.from);
    wire.fixed(value.until);
    audience(wire, value.audience);
    wire.fixed(value.number_count);
    wire.require(value.number_count <= line_number_limit);
    for (std::size_t i = 0; i < value.number_count && wire.ok(); ++i) {
        wire.kind(value.numbers[i].kind);
        wire.fixed(value.numbers[i].who);
        wire.fixed(value.numbers[i].value);
    }
    wire.fixed(value.text_length);
    wire.require(value.text_length <= line_text_limit);
    for (std::size_t i = 0; i < value.text_length && wire.ok(); ++i) wire.fixed(value.characters[i]);
    if (wire.ok()) wire.require_valid(value);
}

template <class T>
T& as(void* value) {
    return *static_cast<T*>(value);
}

// Types with their own encoding.
struct Special {
    const Type* type;
    void (*lay_out)(Wire& wire, void* value);
};
const Special specials[] = {
    {&type_of<FighterId>, [](Wire& wire, void* value) { wire.fighter(as<FighterId>(value)); }},
    {&type_of<Room>, [](Wire& wire, void* value) { wire.room(as<Room>(value)); }},
    {&type_of<Vec3>, [](Wire& wire, void* value) { wire.vector(as<Vec3>(value)); }},
    {&type_of<Cause>, [](Wire& wire, void* value) { wire.cause(as<Cause>(value)); }},
    {&type_of<Struck>, [](Wire& wire, void* value) { wire.struck(as<Struck>(value)); }},
    {&type_of<Move>, [](Wire& wire, void* value) { wire.move(as<Move>(value)); }},
    {&type_of<MatchPhase>, [](Wire& wire, void* value) { phase(wire, as<MatchPhase>(value)); }},
    {&type_of<std::optional<FighterId>>,
     [](Wire& wire, void* value) { wire.optional_fighter(as<std::optional<FighterId>>(value)); }},
    {&type_of<RoomSet>, [](Wire& wire, void* value) { members(wire, as<RoomSet>(value), &Wire::room); }},
    {&type_of<FighterSet>, [](Wire& wire, void* value) { members(wire, as<FighterSet>(value), &Wire::fighter); }},
};

void lay_out_field(Wire& wire, const qv_base::Field& field, void* value) {
    const Type& type = *field.type;
    if (const auto it = std::ranges::find(specials, &type, &Special::type); it != std::end(specials))
        return it->lay_out(wire, value);
    switch (type.kind) {
        case Kind::boolean: return wire.flag(as<bool>(value));
        case Kind::enumeration:
            wire.fixed(as<std::uint8_t>(value));
            return wire.require(!type.enumeration->name_of(as<std::uint8_t>(value)).empty());
        case Kind::u8: return wire.fixed(as<std::uint8_t>(value));
        case Kind::u16: return wire.as<std::uint32_t>(as<std::uint16_t>(value));
        default:
            qv_base::invariant(type.size == 4, "an event's numbers have four bytes");
            return wire.fixed(as<std::uint32_t>(value));
    }
}

template <class Kind>
void lay_out_fields(Wire& wire, Kind& event) {
    for (const auto& field : type_of<Kind>.record->fields)
        lay_out_field(wire, field, reinterpret_cast<std::byte*>(&event) + field.offset);
}

// --- Kinds of events with a layout of their own ---

void lay_out_event(Wire& wire, PickedUp& event) {
    wire.fighter(event.fighter);
    wire.as<std::uint32_t>(event.item);
    wire.kind(event.kind);
    wire.fixed(event.amount);
    wire.bits({&event.new_weapon, &event.gone});
}

void lay_out_event(Wire& wire, AbilityEffect& event) {
    std::uint8_t count = 1;
    wire.fighter(event.fighter);
    wire.fixed(count);
    wire.require(count == 1);
    wire.kind(event.thing);
    wire.fixed(event.number);
    wire.vector(event.point);
}

void lay_out_event(Wire& wire, FallenDied& event) {
    wire.fighter(event.fighter);
    wire.kind(event.how);
    if (event.how != FallenEnd::finished) return event.cause.reset();
    if (!event.cause) event.cause.emplace();
    wire.cause(*event.cause);
}

void lay_out_event(Wire& wire, LineWithdrawn& event) {
    wire.kind(event.slot);
    optional_audience(wire, event.audience);
}

void lay_out_event(Wire& wire, LineSaid& event) {
    wire.length_prefixed([&](Wire& inner) { line(inner, event.line); });
}

template <class Kind>
concept FloorItemEvent = requires(Kind event) {
    event.kind;
    event.item;
}
&&!requires(Kind event) { event.fighter; };

void lay_out_event(Wire& wire, FloorItemEvent auto& event) {
    if constexpr (requires { event.room; })
        wire.room(event.room);
    else
        wire.as<std::uint32_t>(event.guardian);
    wire.as<std::uint32_t>(event.item);
    floor_item_kind(wire, event.kind);
    wire.fixed(event.amount);
}

void lay_out_event(Wire& wire, auto& event) { lay_out_fields(wire, event); }

void lay_out(Wire& wire, Event& event) {
    std::visit([&](auto& kind) { lay_out_event(wire, kind); }, static_cast<AnyEvent&>(event));
}

}  // namespace

void write_event(const Event& event, std::vector<std::uint8_t>& out) {
    out.push_back(Events::info[event.index()].number);
    auto wire = Wire::writing(out);
    Event copy = event;
    lay_out(wire, copy);
}

std::optional<std::vector<Event>> read_events(std::span<const std::uint8_t> bytes, const Limits& limits) {
    std::vector<Event> events;
    auto wire = Wire::reading(bytes, limits);
    while (!wire.done()) {
        std::uint8_t tag = 0;
        wire.fixed(tag);
        const auto kind = kinds_by_tag[tag];
        if (kind == no_kind || !wire.ok()) return std::nullopt;
        Event event;
        type_of<AnyEvent>.variant->emplace(&event, kind);
        lay_out(wire, event);
        if (!wire.ok()) return std::nullopt;
        events.push_back(event);
    }
    return events;
}

bool is_sent_to(const Event& event, FighterId fighter) {
    const auto sent_to = Events::info[event.index()].sent_to;
    if (sent_to == SentTo::nobody) return false;
    return std::visit(
        [=]<class Kind>(const Kind& it) {
            // Players are told of a grenade that drops from their own dead hand, and only of bullets that hit somebody.
            if constexpr (std::is_same_v<Kind, GrenadeThrown>) return it.fighter != fighter || it.velocity == Vec3{};
            if constexpr (std::is_same_v<Kind, BulletEnd>) return it.struck.kind > StruckKind::piece;
            if constexpr (requires { it.fighter; }) return sent_to == SentTo::all || it.fighter != fighter;
            return true;
        },
        static_cast<const AnyEvent&>(event));
}

}  // namespace qv_sim::state
