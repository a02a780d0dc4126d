// Tiles of model space that the drawing keeps as sets with names.
#pragma once

#include "viewports/tile_sets.h"

namespace mviews
{
Refusal restore(const wchar_t* name);
bool toggle();                          // between one tile and the last several
int deleteSets(const wchar_t* pattern); // never the one in use; how many

std::wstring_view askArrangement(int pieces); // 2, 3 or 4; empty: cancelled
} // namespace mviews

// For modules that need the whole window for a while. True: the tiles are put aside, and one is shown;
// false: they come back. Answers whether there was anything to do.
bool zredSetWindowConfig(bool single);

// The tiles as the drawing has them, and back; 2: they aren't shown, the sheet is.
int zredVports2VportTableRecords();
int zredVportTableRecords2Vports();
