// JSON as event files hold it: objects whose members stand in the order of their names.
#pragma once

#include <map>
#include <string>
#include <variant>

#include "runtime/ZrString.h"

using EventMetadata = std::map<ZrString, std::variant<ZrString, long long, bool>>;

ZrString onOneLine(const EventMetadata& members);     // empty when there are none
ZrString asOnlyElement(const EventMetadata& members); // of a list, a line for each member
