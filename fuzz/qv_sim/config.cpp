#include <cstddef>
#include <cstdint>
#include <string_view>
#include <utility>

#include "qv_base/ron/read.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/config/validate.hpp"
#include "qv_sim/state/random_play.hpp"

// Untrusted documents. The text is tried as each document of a configuration, with the built-in ones for the others. If
// it passes the checks, a match must be playable with it. Use assets/config as the corpus.
namespace {

using namespace qv_sim;
using namespace qv_sim::config;

void play(const Documents& documents) {
    auto match = *sim::Sim::with_teams({.config = share(documents), .seed = 1});
    auto copy = match;
    state::play(match, 20);
    state::play_copy(copy, 20);
}

template <class Document>
void try_as(std::string_view text, Document& document, const Documents& config) {
    auto read = qv_base::ron::read<Document>(text);
    if (!read) return;
    auto built_in = std::exchange(document, std::move(*read));
    if (!validate(config)) play(config);
    document = std::move(built_in);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static Documents config = embedded();
    std::string_view text(reinterpret_cast<const char*>(data), size);
    try_as(text, config.flow, config);
    try_as(text, config.arena, config);
    try_as(text, config.fighter, config);
    try_as(text, config.weapons, config);
    try_as(text, config.biomes, config);
    try_as(text, config.races, config);
    try_as(text, config.perception, config);
    try_as(text, config.templates[0], config);
    try_as(text, config.guardian, config);
    if (auto course = qv_base::ron::read<CourseConfig>(text)) {
        Rules rules;
        check(*course, config.arena, rules);
    }
    if (auto modes = qv_base::ron::read<ModesConfig>(text)) {
        Rules rules;
        check(*modes, rules);
    }
    return 0;
}
