#pragma once

#include <span>

namespace qv_server {

int run_program(std::span<const char* const> arguments);

}  // namespace qv_server
