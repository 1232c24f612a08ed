#include "qv_base/build.hpp"

namespace qv_base::build {

const std::string_view version = QUARVEL_VERSION;
const std::string_view online_host = QUARVEL_ONLINE_HOST;
const std::string_view update_key = QUARVEL_UPDATE_KEY;

}  // namespace qv_base::build
