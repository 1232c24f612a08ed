#pragma once

#include <cstdint>
#include <future>
#include <optional>
#include <string>
#include <variant>

#include "qv_game/net/actions.hpp"
#include "qv_game/net/notices.hpp"

namespace qv_game {

// Asks the system for the address of a server by its name. That may take long, so nobody waits for it.
class NameLookup {
  public:
    void begin(const LookUpName& asked);
    std::optional<std::variant<NameFound, NameNotFound>> answer();

  private:
    using Answer = std::variant<NameFound, NameNotFound>;
    std::future<Answer> answer_;  // to the last question; those before it are of no interest any more
};

}  // namespace qv_game
