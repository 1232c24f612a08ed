#include "qv_server/program.hpp"

int main(int count, char** arguments) { return qv_server::run_program({arguments, static_cast<std::size_t>(count)}); }
