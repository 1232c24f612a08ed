#include "qv_game/monkey.hpp"

#include "evenings.hpp"

// Evenings of players who have no idea what they are doing (tests/qv_game/monkey.hpp), thousands of frames a second.
// After a change to the pages it finds faults that nobody has thought of.
int main(int count, char** words) { return qv_game::Evenings{qv_game::test::let_monkeys_play}.main(count, words); }
