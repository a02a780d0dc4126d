// What a right click on the icon of the user's coordinate system offers.
#pragma once

#include <optional>

void showUcsIconMenu();                         // other systems
std::optional<int> askUcsWay(long long handle); // of UcsEdit; none: nothing was chosen
