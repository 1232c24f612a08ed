#include "qv_netplay/identity.hpp"

#include "qv_base/build.hpp"
#include "qv_base/hash.hpp"

namespace qv_netplay {

constexpr std::string_view spoken =
#include "spoken.inc"
    ;

qv_net::Identity identity_of(const qv_match::RuleSet& rules) {
    qv_base::Fnv1a build;
    for (const auto text : {qv_base::build::version, spoken})
        for (const char c : text) build.byte(static_cast<std::uint8_t>(c));
    return {build.value, rules.fingerprint};
}

}  // namespace qv_netplay
