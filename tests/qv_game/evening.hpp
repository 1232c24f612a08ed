#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace qv_game::test {

// What came of one that was drawn by chance and played in a world of its own.
struct Evening {
    std::vector<std::string> faults;
    std::map<std::string, int> counts;  // of what happened
    std::uint64_t digest = 0;           // of what the players saw, where it is made
};

}  // namespace qv_game::test
