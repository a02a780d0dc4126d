// Patterns that the user likes, in his profile: first of those that panels offer. For modules and hosts.
// Lists that are read are appended to; eNotApplicable: there is none.
#pragma once

#include "runtime/status.h"
#include "runtime/ZrStringArray.h"

Zorv::ErrorStatus zredGetFavoriteHatchPatterns(ZrStringArray& names);
Zorv::ErrorStatus zredSaveFavoriteHatchPatterns(const ZrStringArray& names); // in place of those before
Zorv::ErrorStatus zredRemoveFavoriteHatchPattern(int index);                 // in the list as it is read
Zorv::ErrorStatus zredRemoveAllFavoriteHatchPatterns();

Zorv::ErrorStatus zredExportFavoriteHatchPatterns(const ZrString& path);

// Those of the file for all that a host's dialog has noted as used last.
Zorv::ErrorStatus zredGetPredefinedMRUHatchPatterns(ZrStringArray& names);
