#pragma once

#include <string>
#include <string_view>
#include <typeinfo>

namespace engine::ecs {

// The name of a type without its namespaces; an inner type keeps the outer one: "Option<Camera>", "Shape::Round".
std::string short_type_name(const std::type_info& type);
// The same for a name that is already readable.
std::string short_name(std::string_view full);

}  // namespace engine::ecs
