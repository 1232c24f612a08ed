#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "qv_film/happening.hpp"
#include "qv_film/run.hpp"
#include "qv_film/scenario.hpp"
#include "qv_sim/sim/event.hpp"

namespace qv_film {

// The part of a film that is shown. What comes before it is still played.
struct Part {
    Tick from = 0, to = 0;

    bool has(Tick tick) const { return tick >= from && tick <= to; }
};
// From milliseconds that somebody typed. The error is a text for people.
std::expected<Part, std::string> shown_part(const Film& film, std::optional<std::uint32_t> from,
                                            std::optional<std::uint32_t> to);

// A match played without a window, tick by tick.
struct Playback {
    static std::expected<Playback, std::string> of(const Scenario& scenario, const qv_match::RuleSet& rules);
    static std::expected<Playback, std::string> of(const FilmPtr& film, const qv_match::RuleSet& rules);

    void step();
    void finish();  // after the last tick that counts: reports what is still open

    const sim::Sim& match() const { return started.host.sim; }
    const FilmRun& run() const { return *started.film; }  // of a film only
    std::string name_of(sim::FighterId fighter) const;
    std::string name_of_guardian(sim::GuardianId guardian) const;

    Started started;
    std::vector<Happening> happened;  // since the caller last cleared it
    std::map<sim::HelperId, Tick> helpers_since;

  private:
    // What darkness, lava or an ultimate take from a fighter tick by tick is added up and reported once a second.
    struct SlowHarm {
        sim::Damaged sum;
        Tick from = 0, last = 0;
    };
    void add_slow_harm(const sim::Damaged& damaged);
    void report_slow_harm(const std::function<bool(const SlowHarm&)>& is_over);

    void report_events(Tick tick);
    void report_charges(Tick tick);
    void report_notes();
    void report_sounds(Tick tick);

    std::vector<const Entry*> sounds_;  // of the film
    std::vector<SlowHarm> slow_harm_;
    std::size_t notes_reported_ = 0;
    std::vector<bool> reloading_;  // by fighter
    std::vector<sim::GuardianId> charging_;
};

}  // namespace qv_film
