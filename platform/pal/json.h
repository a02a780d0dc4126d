// What other programs tell as JSON.
#pragma once

#include <optional>
#include <string>

namespace zr
{
// None: this is no JSON object, or it holds no text under that name.
std::optional<std::string> textMember(const std::string& json, const std::string& name);
} // namespace zr
