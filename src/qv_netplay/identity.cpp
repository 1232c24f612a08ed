#include "qv_netplay/identity.hpp"

#include "qv_base/build.hpp"
#include "qv_base/hash.hpp"

namespace qv_netplay {

qv_net::Identity identity_of(const qv_match::RuleSet& rules) {
    qv_base::Fnv1a build;
    for (const char c : qv_base::build::version) build.byte(static_cast<std::uint8_t>(c));
    return {build.value, rules.fingerprint};
}

}  // namespace qv_netplay
