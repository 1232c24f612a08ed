#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <string_view>

#include "qv_film/output.hpp"
#include "qv_film/script.hpp"

// The text of a film, read and played for a moment. Use tests/films as the corpus.

using namespace qv_film;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    auto film = read_film(text, "film.json", qv_match::RuleSet::shared());
    if (!film) return 0;
    constexpr qv_base::Tick moment = 120;
    film->ticks = std::min(film->ticks, moment);
    const auto shared = std::make_shared<const Film>(std::move(*film));
    events(shared, qv_match::RuleSet::shared(), {0, shared->ticks});
    return 0;
}
