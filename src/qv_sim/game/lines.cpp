#include "qv_sim/game/lines.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_base/invariant.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {

namespace {

std::size_t placeholders(std::string_view text) {
    std::size_t count = 0;
    for (auto at = text.find("{}"); at != text.npos; at = text.find("{}", at + 2)) ++count;
    return count;
}

Line line_of(const Sim& sim, const LineOrder& order) {
    const auto count = placeholders(order.text);
    if (count != order.numbers.size())
        qv_base::invariant_broken(fmt::format("Orders::say: one {{}} per live number in {}", order.text));
    if (order.text.size() > line_text_limit || count > line_number_limit)
        qv_base::invariant_broken(
            fmt::format("Orders::say: {} is longer than {} bytes or has more than {} live numbers", order.text,
                        line_text_limit, line_number_limit));
    Line line{.slot = order.slot,
              .style = order.style,
              .number_count = static_cast<std::uint8_t>(count),
              .text_length = static_cast<std::uint8_t>(order.text.size()),
              .from = order.from.value_or(sim.tick),
              .until = order.until,
              .audience = order.audience};
    if (line.from >= line.until)
        qv_base::invariant_broken(
            fmt::format("Orders::say: {} is gone at {} before it is shown at {}", order.text, line.until, line.from));
    std::ranges::copy(order.text, line.characters.begin());
    std::ranges::copy(order.numbers, line.numbers.begin());
    return line;
}

bool is_out(const Fighter& fighter) { return !fighter.in_play; }

bool is_in_audience(const Sim& sim, const Audience& audience, std::optional<FighterId> reader) {
    if (audience.kind == AudienceKind::everyone) return true;
    if (!reader) return false;
    const auto& fighter = sim.fighters[*reader];
    switch (audience.kind) {
        case AudienceKind::fighter: return audience.fighter == *reader;
        case AudienceKind::out_of_play: return is_out(fighter);
        case AudienceKind::out_of_play_for:
            return is_out(fighter) && fighter.died_at &&
                   qv_base::ticks_between(*fighter.died_at, sim.tick) >= audience.ticks;
        case AudienceKind::in_the_dark: return fighter.is_alive() && !sim.lit.has(fighter.room);
        case AudienceKind::set: return audience.set.has(*reader);
        case AudienceKind::everyone: break;
    }
    return true;
}

}  // namespace

Audience everyone_but(const Sim& sim, FighterId fighter) {
    Audience audience{.kind = AudienceKind::set};
    for (const auto& other : sim.fighters)
        if (other.number != fighter) audience.set.add(other.number);
    return audience;
}

void say(Sim& sim, const LineOrder& order) {
    const Line line = line_of(sim, order);
    show_line(sim, line);
    sim.events.push_back(LineSaid{line});
}

void withdraw(Sim& sim, LineSlot slot, std::optional<Audience> audience) {
    remove_line(sim, slot, audience);
    sim.events.push_back(LineWithdrawn{slot, audience});
}

void show_line(Sim& sim, const LineOrder& order) { show_line(sim, line_of(sim, order)); }

// A line that starts later leaves an earlier one with its slot and audience in place until then.
void show_line(Sim& sim, const Line& line) {
    const bool for_good = line.from <= sim.tick && line.until == qv_base::never;
    std::erase_if(sim.lines, [&](const Line& other) {
        if (other.until <= sim.tick) return true;
        if (other.slot != line.slot || other.audience != line.audience) return false;
        return for_good || other.from >= line.from;
    });
    sim.lines.push_back(line);
}

void show_text_line(Sim& sim, LineSlot slot, std::string_view text) {
    std::size_t length = std::min(text.size(), line_text_limit);
    const auto goes_on = [](char c) { return (static_cast<unsigned char>(c) & 0xC0) == 0x80; };
    while (length < text.size() && length > 0 && goes_on(text[length])) --length;
    Line line{.slot = slot, .text_length = static_cast<std::uint8_t>(length), .from = sim.tick};
    std::ranges::copy(text.substr(0, length), line.characters.begin());
    show_line(sim, line);
}

void remove_line(Sim& sim, LineSlot slot, std::optional<Audience> audience) {
    std::erase_if(sim.lines,
                  [&](const Line& line) { return line.slot == slot && (!audience || line.audience == *audience); });
}

std::vector<const Line*> lines_for(const Sim& sim, std::optional<FighterId> fighter) {
    std::vector<const Line*> lines;
    for (const auto& line : sim.lines) {
        if (line.from > sim.tick || line.until <= sim.tick || !is_in_audience(sim, line.audience, fighter)) continue;
        const auto same_slot = std::ranges::find(lines, line.slot, [](const Line* other) { return other->slot; });
        if (same_slot == lines.end())
            lines.push_back(&line);
        else if (line.from >= (*same_slot)->from)
            *same_slot = &line;
    }
    std::ranges::sort(lines, {}, [](const Line* line) { return line->slot; });
    return lines;
}

}  // namespace qv_sim::game
