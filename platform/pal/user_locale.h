// The language and country that the user's desktop asks for, as "de_AT".
#pragma once

#include <string>

namespace zr
{
// Category: "LC_TIME", "LC_MESSAGES" … "en_US" when nothing is said.
std::string userLocale(const char* category);
} // namespace zr
