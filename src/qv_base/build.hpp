#pragma once

#include <string_view>

// Values set at build time. Empty: there is none.
namespace qv_base::build {

extern const std::string_view version;      // of the game, the server and their package
extern const std::string_view online_host;  // of the online service
extern const std::string_view update_key;   // whose signature a release must bear: Ed25519, 32 bytes in base64

}  // namespace qv_base::build
