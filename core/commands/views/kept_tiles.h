// Tiles of model space that the drawing keeps as sets with names.
#pragma once

#include "viewports/tile_sets.h"

namespace mviews
{
Refusal restore(const wchar_t* name);
bool toggle();                        // between one tile and the last several
int deleteSets(const wchar_t* typed); // never the one in use; how many

std::wstring_view askArrangement(int pieces); // 2, 3 or 4; empty: cancelled
} // namespace mviews
