// Texts as parts of addresses.
#pragma once

#include <string>
#include <string_view>

namespace zr
{
// All but letters, digits and !'()*-._~ become "%" and two hexadecimal digits.
std::string percentEncoded(std::string_view bytes);
} // namespace zr
