#include "qv_sim/state/save.hpp"

#include <algorithm>
#include <array>

#include "qv_base/codec.hpp"
#include "qv_sim/sim/rewind.hpp"
#include "qv_sim/sim/sim_fields.hpp"
#include "qv_sim/state/fits.hpp"
#include "qv_sim/state/hide.hpp"

namespace qv_sim::state {
namespace {

using qv_base::ByteFault;
using qv_base::Field;

// The last two bytes are the version of the format: raise it when the field list of any record in a match changes.
constexpr std::array<std::uint8_t, 6> header = {'Q', 'V', 'S', 'N', 29, 0};

std::string_view text_of(ByteFault fault) {
    switch (fault) {
        case ByteFault::end: return "unexpected end";
        case ByteFault::overlong_varint:
        case ByteFault::varint_overflow:
        case ByteFault::varint_too_long: return "bad varint";
        case ByteFault::bad_option: return "bad option";
        case ByteFault::bad_boolean: return "bad bool";
        default: return "bad value";
    }
}

// Behind the core follow these parts of a match, each with a tag in front and only when there is something in it. All
// fields of a match that stand in no part belong to the core.
struct Part {
    std::uint8_t tag;
    std::array<std::string_view, 3> fields;
};
constexpr Part parts[] = {
    {252, {"drop_orders", "respawns", "relocations"}},
    {254, {"laid"}},
    {253, {"staged"}},
    {1, {"biomes"}},
};
// The size of the teams is a tag itself; a fighter alone needs none.
constexpr std::string_view team_size = "team_size";
constexpr std::uint8_t most_in_a_team = 249;

const qv_base::Record& record() { return *qv_base::type_of<Sim>.record; }

bool is_core(const Field& field) {
    const auto holds = [&](const Part& part) { return std::ranges::count(part.fields, field.name) > 0; };
    return field.name != team_size && std::ranges::none_of(parts, holds);
}

const void* value_of(const Sim& sim, const Field& field) {
    return reinterpret_cast<const std::byte*>(&sim) + field.offset;
}
void* value_of(Sim& sim, const Field& field) { return reinterpret_cast<std::byte*>(&sim) + field.offset; }

bool is_empty(const Sim& sim, const Field& field) {
    const void* value = value_of(sim, field);
    return field.type->list ? field.type->list->size(value) == 0 : !field.type->optional->get(value);
}

template <class Visit>
void each_field(const Part& part, const Visit& visit) {
    for (const auto name : part.fields)
        if (const auto* field = qv_base::field_named(record(), name)) visit(*field);
}

void write_part(qv_base::Bytes& bytes, const Sim& sim, const Part& part) {
    bool holds_something = false;
    each_field(part, [&](const Field& field) { holds_something |= !is_empty(sim, field); });
    if (!holds_something) return;
    bytes.push_back(part.tag);
    each_field(part, [&](const Field& field) { qv_base::encode_into(bytes, *field.type, value_of(sim, field)); });
}

void read_part(qv_base::ByteReader& reader, Sim& sim, const Part& part) {
    if (reader.rest().empty() || reader.rest().front() != part.tag) return;
    reader.fixed<std::uint8_t>();
    each_field(part, [&](const Field& field) { qv_base::decode_from(reader, *field.type, value_of(sim, field)); });
}

void read_team_size(qv_base::ByteReader& reader, Sim& sim) {
    if (reader.rest().empty()) return;
    const auto next = reader.rest().front();
    if (next > 1 && next <= most_in_a_team) sim.team_size = reader.fixed<std::uint8_t>();
}

}  // namespace

std::vector<std::uint8_t> save(const Sim& sim) {
    std::vector<std::uint8_t> bytes;
    bytes.reserve(1 << 14);
    bytes.assign(header.begin(), header.end());
    for (const auto& field : record().fields)
        if (is_core(field)) qv_base::encode_into(bytes, *field.type, value_of(sim, field));
    if (sim.team_size > 1) bytes.push_back(sim.team_size);
    for (const auto& part : parts) write_part(bytes, sim, part);
    return bytes;
}

std::vector<std::uint8_t> save_for(const Sim& sim, FighterId fighter, const FighterSet& known) {
    return save(seen_by(sim, fighter, known));
}

std::expected<SavedMatch, std::string_view> read_match(std::span<const std::uint8_t> bytes) {
    const auto shared = std::min(bytes.size(), header.size());
    if (!std::ranges::equal(bytes.first(shared), std::span(header).first(shared)))
        return std::unexpected("bad encoding");
    if (shared < header.size()) return std::unexpected("unexpected end");

    qv_base::ByteReader reader(bytes.subspan(header.size()));
    SavedMatch saved;
    for (const auto& field : record().fields)
        if (is_core(field)) qv_base::decode_from(reader, *field.type, value_of(saved.sim, field));
    read_team_size(reader, saved.sim);
    for (const auto& part : parts) read_part(reader, saved.sim, part);
    if (!reader.ok()) return std::unexpected(text_of(reader.fault()));
    if (!reader.rest().empty()) return std::unexpected("bad encoding");
    return saved;
}

bool restore(Sim& sim, SavedMatch saved) {
    if (!fits(sim, saved.sim)) return false;
    saved.sim.config = sim.config;
    saved.sim.numbers = sim.numbers;
    saved.sim.arena = sim.arena;
    saved.sim.rewind = std::move(sim.rewind);
    sim = std::move(saved.sim);
    return true;
}

}  // namespace qv_sim::state
