// Patterns that the user likes, in his profile: first of those that panels offer. For modules and hosts.
// Lists that are read are appended to; eNotApplicable: there is none.
#pragma once

#include "runtime/status.h"
#include "runtime/ZrStringArray.h"

inline constexpr const wchar_t* favouritePatterns = L"HatchFavorites"; // a list in the profile
// eNotApplicable: there are none.
Zorv::ErrorStatus readPatternNames(const wchar_t* list, ZrStringArray& names);
Zorv::ErrorStatus zredGetFavoriteHatchPatterns(ZrStringArray& names);
