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

// The last two bytes are the version of the format. The field lists may change without it: only programs of the same
// build exchange matches.
constexpr std::array<std::uint8_t, 6> header = {'Q', 'V', 'S', 'N', 29, 0};

// The last fields of a match are optional parts: only written if they hold something, behind a tag that says which.
struct Part {
    std::string_view field;
    std::uint8_t tag;
};
constexpr Part parts[] = {{"drop_orders", 252}, {"laid", 254}, {"staged", 253}, {"biomes", 1}};

// The size of the teams is its own tag. It is left out when there are no teams.
constexpr std::string_view team_size = "team_size";
constexpr bool is_team_size(std::uint8_t tag) { return tag > 1 && tag < 250; }

const Part* part_of(const Field& field) {
    const auto* part = std::ranges::find(parts, field.name, &Part::field);
    return part == std::end(parts) ? nullptr : part;
}

bool holds_something(const Field& field, const void* value) {
    return field.type->list ? field.type->list->size(value) > 0 : field.type->optional->get(value) != nullptr;
}

void write_field(qv_base::Bytes& bytes, const Field& field, const void* value) {
    if (field.name == team_size && !is_team_size(*static_cast<const std::uint8_t*>(value))) return;
    if (const auto* part = part_of(field)) {
        if (!holds_something(field, value)) return;
        bytes.push_back(part->tag);
    }
    qv_base::encode_into(bytes, *field.type, value);
}

void read_field(qv_base::ByteReader& reader, const Field& field, void* value) {
    const std::uint8_t next = reader.rest().empty() ? 0 : reader.rest().front();
    if (field.name == team_size && !is_team_size(next)) return;
    if (const auto* part = part_of(field)) {
        if (next != part->tag) return;
        reader.take(1);
    }
    qv_base::decode_from(reader, *field.type, value);
}

std::span<const Field> fields() { return qv_base::type_of<Sim>.record->fields; }

}  // namespace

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

std::vector<std::uint8_t> save(const Sim& sim) {
    std::vector<std::uint8_t> bytes;
    bytes.reserve(1 << 14);
    bytes.assign(header.begin(), header.end());
    for (const auto& field : fields())
        write_field(bytes, field, reinterpret_cast<const std::byte*>(&sim) + field.offset);
    return bytes;
}

std::vector<std::uint8_t> save_for(const Sim& sim, FighterId fighter, const FighterSet& known) {
    return save(redacted_for(sim, fighter, known));
}

std::expected<SavedMatch, std::string_view> read_match(std::span<const std::uint8_t> bytes) {
    const auto shared = std::min(bytes.size(), header.size());
    if (!std::ranges::equal(bytes.first(shared), std::span(header).first(shared)))
        return std::unexpected("bad encoding");
    if (shared < header.size()) return std::unexpected("unexpected end");

    qv_base::ByteReader reader(bytes.subspan(header.size()));
    SavedMatch saved;
    for (const auto& field : fields())
        read_field(reader, field, reinterpret_cast<std::byte*>(&saved.sim) + field.offset);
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
