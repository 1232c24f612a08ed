#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "qv_match/host.hpp"
#include "qv_net/server.hpp"
#include "qv_netplay/news.hpp"
#include "qv_netplay/seat_views.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/state/guardian_record.hpp"

namespace qv_netplay {

using qv_match::Host;
using qv_net::RoomCode;

// Sends the players of one match what happens in it: a state every few ticks, and with it the news since the last one.
// No player gets a byte of what it may not know.
class Authority {
  public:
    struct Settings {
        RoomCode room = 0;
        std::uint32_t seats = 0;  // a bit for each that has a player
        std::uint8_t state_interval = 3;
        bool visibility = true;
    };
    explicit Authority(const Settings& settings);

    // Once, when the match is built.
    void bind(Host& host);

    // Around every tick of the match.
    void before_tick(const sim::Sim& sim);
    void after_tick(const Host& host, qv_net::Server& server);

    // From now on a bot plays the seat, or its player again.
    void seat_changed(SeatNumber seat, bool player, const Host& host, qv_net::Server& server);
    void player_returned(SeatNumber seat);
    // Sends the whole match to players who have come back to it.
    void send_match(const Host& host, qv_net::Server& server);

    void update_players(const Host& host, qv_net::Server& server, Tick tick);
    Tick next_state() const { return qv_base::add_ticks(last_update_tick_, settings_.state_interval); }

    const std::vector<SeatView>& seats() const { return seats_; }

    struct Counters {
        std::uint64_t states = 0;
        std::uint64_t news = 0;
        std::uint64_t matches = 0;  // whole ones, for players who came back
    } counters;

  private:
    struct Note {
        Bytes exact;
        Bytes coarse;  // for those who may not know exactly where it happened
        Scope scope;
        std::uint32_t to = 0;  // a bit for each place in seats_
    };
    // Damage and healing that trickle in every tick are reported as one sum.
    struct Tally {
        sim::Event event;
        Tick tick = 0;
    };
    struct Audience {
        std::uint32_t seats = 0;
        Tick tick = 0;
    };

    std::uint32_t everybody() const;
    std::uint32_t all_but(sim::FighterId fighter) const;
    std::uint32_t only(sim::FighterId fighter) const;
    std::uint32_t recipients_of(const sim::Event& event) const;
    void note(Tick tick, AnyNews news, std::uint32_t to, Scope scope = {}, Bytes coarse = {});

    void note_event(const sim::Sim& sim, const sim::Event& event);
    void note_bullet_end(const sim::Sim& sim, const sim::BulletEnd& end);
    void note_grenade(const sim::Sim& sim, const sim::GrenadeThrown& thrown);
    bool tally(const sim::Event& event, Tick tick);
    void flush_tallies(sim::FighterId fighter = sim::no_fighter);  // no_fighter: all of them
    void note_bullets(const sim::Sim& sim);
    void note_guardians(const sim::Sim& sim);
    void note_results(const sim::Sim& sim);

    bool reaches(const sim::Sim& sim, const SeatView& seat, std::size_t place, const Scope& scope);
    void send_notes(const sim::Sim& sim, qv_net::Server& server);
    void show_grenades(const sim::Sim& sim, qv_net::Server& server, Tick tick);
    void show_world(const sim::Sim& sim, qv_net::Server& server, Tick tick);
    void show_fighters(const sim::Sim& sim, qv_net::Server& server, Tick tick);
    void send_news(SeatView& seat, qv_net::Server& server, qv_net::ByteView news);

    Settings settings_;
    std::vector<SeatView> seats_;
    std::vector<Note> notes_;
    std::vector<Tally> tallies_;
    std::vector<sim::Bullet> bullets_;  // in the air before the tick
    std::uint32_t first_new_shot_ = 0;
    std::map<std::uint32_t, Audience> shots_;                                     // who saw them
    std::map<std::uint32_t, Audience> grenades_;                                  // who knows them
    std::map<qv_sim::sim::GuardianId, qv_sim::state::GuardianRecord> guardians_;  // as last sent
    bool results_sent_ = false;
    Tick last_update_tick_ = 0;
};

}  // namespace qv_netplay
