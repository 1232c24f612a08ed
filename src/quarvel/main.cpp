#include "qv_game/client.hpp"

int main(int count, char** arguments) { return qv_game::run_client({arguments, static_cast<std::size_t>(count)}); }
