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

}  // namespace

std::vector<std::uint8_t> save(const Sim& sim) {
    std::vector<std::uint8_t> bytes;
    bytes.reserve(1 << 14);
    bytes.assign(header.begin(), header.end());
    qv_base::encode(bytes, sim);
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
    if (!qv_base::decode_from(reader, qv_base::type_of<Sim>, &saved.sim))
        return std::unexpected(text_of(reader.fault()));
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
