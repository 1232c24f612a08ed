#include "qv_game/monkey.hpp"

#include "own_folder.hpp"
#include "qv_game/cli/parse.hpp"
#include "qv_game/layout.hpp"
#include "qv_game/net/hosted_game.hpp"
#include "qv_game/unseen_client.hpp"
#include "qv_netplay/world.hpp"
#include "qv_show/phone/icons.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_game::test {
namespace {

using engine::ui::Id, engine::ui::Tree;
using engine::window::Key, engine::window::PadButton, engine::window::Touch;
using qv_net::Time, qv_net::second;
using qv_show::NetRow, qv_show::Page, qv_show::id_of;

constexpr const char* online_host = "play-1.example";  // where another monkey may host a game

template <class... Kinds>
bool is(const Menu::AnyPage& page) {
    return (std::holds_alternative<Kinds>(page) || ...);
}

std::string place_of(const ClientState& state) {
    constexpr const char* pages[] = {"main",  "play",  "heroes", "chapters", "network", "settings",
                                     "pause", "exit?", "cards",  "turns",    "arrange"};
    static_assert(std::size(pages) == std::variant_size_v<Menu::AnyPage>);
    std::string text;
    for (const auto& page : state.menu.pages) text += fmt::format("{} ", pages[page.index()]);
    if (state.menu.open() && is<NetworkPage>(state.menu.pages.back()))
        text += fmt::format("{} ", static_cast<int>(state.menu.choices.net.screen));
    if (state.coming.valid()) text += "coming ";
    if (!state.battle || state.battle->backdrop) return text + (state.battle ? "cube" : "nothing");
    const Battle& battle = *state.battle;
    const bool net = std::holds_alternative<NetMatch>(battle.match);
    text += net ? "net" : qv_base::name_of(battle.scenario.mode);
    if (const Sim* sim = battle.sim())
        text += sim->results ? " over" : sim->fighters[battle.player].in_play ? "" : " dead";
    return text;
}

// States that are fine for a moment, but not for long.
std::string_view nonsense(const ClientState& state) {
    const Menu& menu = state.menu;
    const Battle* match = state.battle && !state.battle->backdrop ? state.battle.get() : nullptr;
    const bool net = match && std::holds_alternative<NetMatch>(match->match);
    const bool over = match && (!match->sim() || match->sim()->results);  // or the next one takes its place
    const bool rests = !state.coming.valid() && state.requests.empty();
    const bool main = menu.open() && !is<Pause, Cards, Turns>(menu.pages.front());
    if (rests && menu.waits) return "the menu waits for nothing";
    if (!match && !menu.open()) return "neither a page nor a match";
    if (menu.pages.size() > 5) return "pages over pages";
    if (!match && menu.open() && !main) return "a page of the fight without one";
    if (rests && match && main) return "the menu over a match";
    if (over && menu.open() && is<Cards, Turns>(menu.pages.back())) return "a page of the fight after its end";
    if (net != (menu.choices.net.screen == NetGame::Screen::battle) && !over) return "the network is elsewhere";
    if (std::holds_alternative<Phone>(state.device) != menu.choices.fingers) return "pages for other hands";
    const auto& sound = state.audio.model->mixer();
    if (!match && std::ranges::any_of(sound.voices, [&](const auto& voice) {
            return sound.sounds[voice.sound].category != sound::Category::Interface;
        }))
        return "one hears a match that is gone";
    return "";
}

class Monkey {
  public:
    Monkey(qv_netplay::test::World& world, std::string folder, bool draws)
        : machine_(world.add_machine()),
          dice_{machine_->random()},
          folder_(std::move(folder)),
          draws_(draws),
          sociable_(world.seed % 2 == 0) {
        world.names[online_host] = machine_->address();
        start();
    }

    Time next_frame = 0;
    std::uint64_t digest = 0;            // of all that he has read
    std::map<std::string, int> matches;  // how often he was there
    std::function<void(std::string_view what)> fault;
    std::function<void(std::string_view place, std::string_view done)> tell;

    void frame(Time now) {
        if (client_->has_ended() || dice_.once_in(3000)) start();
        if (dice_.once_in(1000)) machine_->cut_until = now + dice_.below(20) * second;
        act();
        const std::string_view broken = play_frame(now);
        watch();
        if (!broken.empty()) fault(fmt::format("{}: {} ({})", broken, place_, done_));
        // While there is nothing to do, time passes quickly.
        const bool waits = state().battle && state().battle->created < 1;
        if (dice_.once_in(20)) pace_ = 1 + dice_.below(dice_.once_in(3) ? 15 : 3);
        next_frame = now + (waits ? 15 : pace_) * second / 60;
    }

  private:
    ClientState& state() { return client_->state(); }
    engine::window::Input& input() { return client_->input(); }

    void start() {
        constexpr const char* sizes[] = {"1280x720", "1920x1080", "1280x590", "2560x1080", "800x600"};
        constexpr const char* languages[] = {"en", "ru"};
        const bool phone = dice_.once_in(4);
        std::vector<const char*> options{"--mute", "--size", sizes[dice_.below(phone ? 4 : 5)], "--lang",
                                         dice_.one_of(languages)};
        if (phone) options.insert(options.end(), {"--phone", "1.5"});
        cli::Launch launch = cli::check_launch(cli::parse(options).value()).value();
        launch.rules = quick_rules();
        setenv("XDG_CONFIG_HOME", folder_.c_str(), 1);
        if (client_ && !client_->has_ended()) machine_->crash(client_);
        client_.reset();
        client_ = std::make_unique<UnseenClient>(first_state(launch, machine_), draws_);
        state().menu.choices.net.online_host = dice_.once_in(4) ? online_host : "";
        hands_ = static_cast<Hands>(dice_.below(3));
        fingers_.clear();
    }

    // Returns which promise the page in front has broken.
    std::string_view play_frame(Time now) {
        const Menu& menu = state().menu;
        const auto& keys = input().keys.pressed;
        const auto pressed = [&](Key key) { return keys.count() == 1 && keys[static_cast<std::size_t>(key)]; };
        const auto& buttons = input().buttons;
        const auto rests = [](const engine::window::Pad& pad) { return pad.buttons.held.none(); };
        const bool alone = menu.open() && !menu.waits && client_->window().focused && input().touches.empty() &&
                           (buttons.pressed | buttons.released).none() && std::ranges::all_of(input().pads, rests);
        const bool enters = alone && pressed(Key::enter) && !is<Arrange>(menu.pages.back()),
                   leaves = alone && pressed(Key::escape);
        const auto* list = menu.open() ? std::get_if<MainList>(&menu.pages.back()) : nullptr;
        const bool writes = enters && list != nullptr && view(*list, menu.choices).name.typing;
        const auto heard = [&] {
            const auto& sound = state().audio.model;
            return sound ? sound->mixer().next_voice + sound->mixer().dropped : 0;
        };
        const auto before = heard();
        client_->frame(std::chrono::microseconds(now - last_frame_));
        last_frame_ = now;
        if (enters && writes && !(menu.open() && is<MainList>(menu.pages.back())))
            return "Enter did more than to end the name";
        if ((enters || leaves) && heard() == before && place_of(state()) == place_)
            return enters ? "Enter does nothing" : "Esc does nothing";
        return "";
    }
    void watch() {
        see(*state().hud);
        if (state().menu.open()) see(*state().menu.tree);
        if (const std::string now = place_of(state()); now != place_) {
            place_ = now;
            been_here_ = 0;
            tell(place_, done_);
            if (!state().menu.open()) ++matches[place_];
        }
        if (++been_here_ == 5) read();
        const bool stands = state().menu.choices.net.screen == NetGame::Screen::connecting ||
                            state().menu.choices.net.screen == NetGame::Screen::starting || state().coming.valid();
        if (!stands) rests_since_ = last_frame_;
        if (last_frame_ - rests_since_ > 150 * second)
            fault(fmt::format("{} waits for ever", place_)), rests_since_ = last_frame_;
        if (client_->entities() > (draws_ ? 15'000 : 50) && !std::exchange(grown_, true))
            fault(fmt::format("{} things of old matches", client_->entities()));
        const std::string_view odd = nonsense(state());
        odd_for_ = odd.empty() || odd != odd_ ? 0 : odd_for_ + 1;
        odd_ = odd;
        // Between a match and the menu lies one frame.
        if (odd_for_ == (odd.starts_with("neither") ? 2 : 10)) fault(fmt::format("{}: {} ({})", odd, place_, done_));
        if (state().menu.open() && is<MainList>(state().menu.pages.back())) homeward_ = 0;
        const bool tries = homeward_ > 0 && client_->window().focused;  // otherwise the game gets no input
        if (tries && ++homeward_ == 3000) fault(fmt::format("no way home: {}", place_));
    }
    // Dialogs and a phone's keyboard may hide what is under them, and the marks of a fight may hide each other.
    void read() {
        const Menu& menu = state().menu;
        const auto* phone = std::get_if<Phone>(&state().device);
        if (!menu.open() || is<ExitQuestion>(menu.pages.back()) || (phone && phone->pages.is_typing)) return;
        const NetGame& net = menu.choices.net;
        // Typed text may look like a key, like "max.x", and may end with a caret; a phone's field shows only the
        // beginning of a long address.
        const auto is_typed = [&](const std::string& text) {
            const auto shows = [&](const std::string& typed) { return text == typed || text == typed + '_'; };
            return shows(menu.choices.settings.name) || shows(net.address) ||
                   (net.address.size() >= 20 && text.ends_with(net.address)) ||
                   (net.room && std::ranges::any_of(net.room->members, shows, &qv_net::RoomMember::name));
        };
        for (const std::string& text : {missing_text(*menu.tree), cut_text(*menu.tree), covered_text(*menu.tree)})
            if (!text.empty() && !is_typed(text)) {
                const Vec2 size = menu.tree->pixels();
                fault(fmt::format("{}: {} ({}×{}{})", text, place_, size.x, size.y, phone ? ", fingers" : ""));
            }
    }
    void see(const Tree& tree) {
        for (const engine::ui::Piece& piece : tree.pieces()) {
            if (piece.words.empty()) continue;
            for (const float edge : {piece.place.left, piece.place.top}) mix(std::bit_cast<std::uint32_t>(edge));
            for (const char letter : piece.words) mix(static_cast<std::uint8_t>(letter));
        }
    }
    void mix(std::uint64_t value) { digest = (digest ^ value) * 0x100000001B3; }

    // Preferably at the worst moments: when things begin or end.
    void act() {
        using enum NetGame::Screen;
        const auto screen = state().menu.choices.net.screen;
        const bool open = state().menu.open(), fights = state().battle && !state().battle->backdrop;
        const bool meets = open && is<NetworkPage>(state().menu.pages.back());  // friends need time to come
        const bool changes = !meets && (state().coming.valid() || been_here_ < 10);
        if (dice_.once_in(400)) hands_ = static_cast<Hands>(dice_.below(3));
        if (dice_.once_in(300)) client_->window().focused = !dice_.once_in(4);
        if (dice_.once_in(200)) machine_->work_duration = second / 20 << dice_.below(6);
        if (homeward_ == 0 && dice_.once_in(changes ? 100 : 500)) homeward_ = 1;
        if (fights && dice_.once_in(screen == battle ? 10 : 30)) change_the_match();
        let_go();
        const bool waits = homeward_ == 0 && (screen == connecting || screen == starting || (screen == room && meets));
        if (!dice_.once_in(waits ? 30 : meets ? 8 : 2)) return;
        const Tree& tree = open ? *state().menu.tree : *state().hud;
        if (open && is<Pause>(state().menu.pages.back()) && !dice_.once_in(4))
            return choose(tree, id_of(Page::pause, homeward_ > 0 ? 2 : 0));  // leave it or go on
        if (dice_.once_in(homeward_ > 0 ? 2 : meets ? 100 : 12)) return go_back();
        const bool is_typing =
            std::ranges::any_of(tree.pieces(), [](const auto& it) { return it.words.ends_with('_'); });
        if (is_typing && dice_.once_in(2)) return type();
        if (dice_.once_in(open ? 2 : 10)) return choose(tree, something(tree));
        if (hands_ == Hands::keys) use_keys();
        if (hands_ == Hands::pad) use_pad();
        if (hands_ == Hands::fingers) touch(Touch::Stage::began, somewhere());
    }

    // An element of the page, preferably one that starts something.
    Id something(const Tree& tree) {
        constexpr auto of_net = [](NetRow row) { return id_of(Page::network, static_cast<std::size_t>(row)); };
        const auto& room = state().menu.choices.net.room;
        const bool alone = room && room->members.size() < 2;
        const std::pair<Id, int> begins[] = {
            {id_of(Page::main_list, (sociable_ ? MainList::network : MainList::play) + 1), 3},
            {id_of(Page::main_list, MainList::name + 1), 4},
            {id_of(Page::play_setup, static_cast<std::size_t>(qv_show::PlayRow::start)), 3},
            {id_of(Page::heroes, qv_show::hero_fight), 2},
            {id_of(Page::offer, 0), 3},
            {of_net(NetRow::rejoin), 3},
            {of_net(NetRow::room), 2},
            {of_net(NetRow::game), 2},
            {of_net(NetRow::host), 4},
            {of_net(NetRow::start), alone ? 10 : 1}};
        for (const auto& [id, times] : begins)
            if (homeward_ == 0 && dice_.once_in(times) && tree.where(id)) return id;
        std::vector<Id> ids;
        for (const auto& piece : tree.pieces())
            if (piece.id != 0 && (ids.empty() || ids.back() != piece.id)) ids.push_back(piece.id);
        return ids.empty() ? 0 : dice_.one_of(ids);
    }
    void choose(const Tree& tree, Id id) {
        const auto place = tree.where(id);
        if (!place) return;
        const auto element = qv_show::element_of(id);
        done_ = fmt::format("chose {} {} {}", static_cast<int>(element.page), element.row, element.index);
        const Vec2 at{place->left + place->width * (dice_.below(9) + 0.5f) / 9, place->top + place->height / 2};
        if (hands_ == Hands::fingers) return touch(Touch::Stage::began, at);
        input().pointer = at;
        input().pointer_moved = true;
        input().buttons.set(0, true);
    }
    void go_back() {
        if (hands_ == Hands::keys) press(Key::escape);
        if (hands_ == Hands::pad) press(dice_.once_in(2) ? PadButton::b : PadButton::start);
        if (hands_ == Hands::fingers) {
            const Tree& tree = state().menu.open() ? *state().menu.tree : *state().hud;
            // One button among so many would rarely be hit.
            for (const NetRow way : {NetRow::back, NetRow::leave})
                if (const Id id = id_of(Page::network, static_cast<std::size_t>(way));
                    tree.where(id) && dice_.once_in(4))
                    return choose(tree, id);
            choose(tree, something(tree));
        }
    }

    Vec2 somewhere() {
        const auto& window = client_->window();
        return {dice_.below(static_cast<int>(window.width)) * 1.0f,
                dice_.below(static_cast<int>(window.height)) * 1.0f};
    }
    void press(Key key) {
        done_ = fmt::format("key {}", static_cast<int>(key));
        input().keys.set(static_cast<std::size_t>(key), true);
    }
    void press(PadButton button) {
        done_ = fmt::format("pad {}", static_cast<int>(button));
        if (input().pads.empty()) input().pads.resize(1);
        input().pads.front().buttons.set(static_cast<std::size_t>(button), true);
    }
    void touch(Touch::Stage stage, Vec2 at) {
        if (stage == Touch::Stage::began) fingers_.push_back({++last_finger_, stage, at});
        input().touches.push_back({last_finger_, stage, at});
    }
    // The mouse slips now and then.
    void type() {
        constexpr const char* texts[] = {"7", "a", "Ж", "é", "中", "127.0.0.1", "{key:Jump}", "%s", " ", "\b"};
        if (dice_.once_in(3)) {
            input().pointer = somewhere();
            input().pointer_moved = true;
        } else if (dice_.once_in(3)) {
            press(Key::enter);
        } else {
            input().text = dice_.one_of(texts);
        }
    }
    void use_keys() {
        if (dice_.once_in(10)) return type();
        if (dice_.once_in(3)) input().motion = {dice_.below(400) - 200.0f, dice_.below(200) - 100.0f};
        if (dice_.once_in(4)) return input().buttons.set(dice_.below(engine::window::button_count), true);
        using enum Key;
        constexpr Key usual[] = {enter,       enter, escape, arrow_up, arrow_down, arrow_left,
                                 arrow_right, e,     q,      tab,      f,          backspace};
        press(dice_.once_in(2)   ? dice_.one_of(usual)
              : dice_.once_in(4) ? static_cast<Key>(224 + dice_.below(8))
                                 : static_cast<Key>(4 + dice_.below(96)));
    }
    void use_pad() {
        if (dice_.once_in(100)) return input().pads.clear();
        press(static_cast<PadButton>(dice_.below(engine::window::pad_button_count)));
        input().pads.front().left = {dice_.below(3) - 1.0f, dice_.below(3) - 1.0f};
        input().pads.front().right = {dice_.below(3) - 1.0f, dice_.below(3) - 1.0f};
    }
    // Lets go of each thing that is held, after some frames.
    void let_go() {
        const auto loosen = [&](auto& switches) {
            for (std::size_t i = 0; i < switches.held.size(); ++i)
                if (switches.held[i] && dice_.once_in(5)) switches.set(i, false);
        };
        loosen(input().keys);
        loosen(input().buttons);
        for (auto& pad : input().pads) loosen(pad.buttons);
        std::erase_if(fingers_, [&](Touch& finger) {
            const bool goes = dice_.once_in(5);
            finger.stage = goes ? Touch::Stage::ended : Touch::Stage::moved;
            if (dice_.once_in(3))
                finger.position = finger.position + Vec2{dice_.below(100) - 50.0f, dice_.below(100) - 50.0f};
            input().touches.push_back(finger);
            return goes;
        });
    }

    // Brings at once what a match would take minutes for: death, victory, defeat of all, a full bar, another ability.
    void change_the_match() {
        if (!state().battle || state().battle->backdrop) return;
        Sim* sim = state().battle->host() ? &state().battle->host()->sim : nullptr;
        for (const auto* service : machine_->services())  // the match that friends play here
            for (const auto& [code, room] : static_cast<const HostedGame*>(service)->server().net().rooms())
                if (const auto* host = static_cast<const HostedGame*>(service)->server().match(code); host && !sim)
                    sim = const_cast<Sim*>(&host->sim);
        if (sim == nullptr) return;
        auto& own = sim->fighters[state().battle->player];
        const int what = dice_.below(5);
        for (const auto& fighter : sim->fighters)
            if (what == 2 || (what < 2 && (&fighter == &own) == (what == 0)))
                sim->damage.push_back({.target = fighter.number, .amount = 10'000'000});
        // The last ability turns the Cube, which the campaign's never does.
        if (what > 2) own.ability = static_cast<qv_sim::config::Ability>(dice_.below(sim->cube.size > 4 ? 6 : 7));
        if (what > 2) own.ultimate.charge = 1'000'000'000;
        done_ = fmt::format("change {}", what);
    }

    std::shared_ptr<qv_netplay::test::WorldMachine> machine_;
    Dice dice_;
    std::string folder_;
    bool draws_, sociable_;
    std::unique_ptr<UnseenClient> client_;
    Time last_frame_ = 0, rests_since_ = 0;
    bool grown_ = false;
    std::size_t pace_ = 1;
    Hands hands_ = Hands::keys;
    std::vector<Touch> fingers_;
    std::uint64_t last_finger_ = 0;
    std::string place_, done_;
    int been_here_ = 0;
    std::string_view odd_;
    int odd_for_ = 0, homeward_ = 0;  // frames
};

}  // namespace

Evening let_monkeys_play(std::uint64_t seed, bool tells) {
    const OwnFolder folder;
    qv_show::phone::icons();             // painted once for all
    const bool draws = seed % 50 == 49;  // pictures take long
    const long frames = draws ? 400 : seed == 0 ? 100 : 5000;
    qv_netplay::test::World world(seed);
    Evening evening;
    long frame = 0;
    std::vector<std::unique_ptr<Monkey>> players;
    for (std::size_t i = 0; i < 1 + seed % 3; ++i) {
        Monkey& player = *players.emplace_back(
            std::make_unique<Monkey>(world, fmt::format("{}/{}", folder.path.string(), i), draws));
        const auto note = [seed, &frame, i](std::string_view what) {
            return fmt::format("evening {}, frame {}, player {}: {}", seed, frame, i, what);
        };
        player.fault = [&, note](std::string_view what) { evening.faults.push_back(note(what)); };
        player.tell = [&, note, tells](std::string_view place, std::string_view done) {
            if (tells) fmt::print("{}\n", note(fmt::format("{}  ({})", place, done)));
        };
    }
    for (frame = 1; frame <= frames; ++frame) {
        Monkey& next = **std::ranges::min_element(players, {}, [](const auto& it) { return it->next_frame; });
        if (next.next_frame > world.now) world.run(next.next_frame - world.now);
        next.frame(world.now);
    }
    for (const auto& player : players) {
        evening.digest = qv_base::mix64(evening.digest ^ player->digest);
        for (const auto& [place, times] : player->matches) evening.counts[place] += times;
    }
    evening.counts["frames"] = static_cast<int>(frames);
    if (tells) fmt::print("the players have read {:016x}\n", evening.digest);
    set_language(Language::english);
    set_hands(Hands::keys);
    return evening;
}

}  // namespace qv_game::test
