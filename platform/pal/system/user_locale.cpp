#include "pal/user_locale.h"

#include "pal/system/places.h"

#include <algorithm>

namespace zr
{
std::string userLocale(const char* category)
{
    std::string name = environment("LC_ALL", environment(category, environment("LANG")));
    name.resize(std::min(name.find_first_of(".@"), name.size()));
    return name.empty() || name == "C" || name == "POSIX" ? "en_US" : name;
}
} // namespace zr
