#include "qv_base/build.hpp"

// The tests, and the half of an installation that root runs for them, are built as version 1 with a key of their own.
namespace qv_base::build {

const std::string_view version = "1.0.0";
const std::string_view online_host = "online.example";
const std::string_view update_key = "4v4qObcyZkKCfW2C1JdiLNbCl/54Jw6qQ2sB8Ia288s=";

}  // namespace qv_base::build
