#include "qv_base/fields.hpp"

namespace qv_base {

std::optional<std::uint32_t> Enumeration::number_of(std::string_view wanted) const {
    int number = -1;
    for (const auto& it : names) {
        number = it.number < 0 ? number + 1 : it.number;
        if (it.name == wanted) return static_cast<std::uint32_t>(number);
    }
    return std::nullopt;
}

std::string_view Enumeration::name_of(std::uint32_t wanted) const {
    int number = -1;
    for (const auto& it : names) {
        number = it.number < 0 ? number + 1 : it.number;
        if (static_cast<std::uint32_t>(number) == wanted) return it.name;
    }
    return {};
}

const Field* field_named(const Record& record, std::string_view name) {
    for (const auto& field : record.fields)
        if (field.name == name) return &field;
    return nullptr;
}

}  // namespace qv_base
