#include "qv_game/party.hpp"

#include "evenings.hpp"

// Evenings among friends (tests/qv_game/party.hpp), many per second.
int main(int count, char** words) { return qv_game::Evenings{qv_game::test::hold_party}.main(count, words); }
