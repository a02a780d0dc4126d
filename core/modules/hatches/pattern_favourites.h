// Lists of patterns that a user likes, in files.
#pragma once

#include "runtime/status.h"
#include "runtime/ZrStringArray.h"

// Files with a name on each line. What is no pattern here is left out; eBadArgument: nothing was changed.
Zorv::ErrorStatus zredImportFavoriteHatchPatterns(const ZrString& path);

// False: the user gave up, or there is no such pattern.
bool promptForFavoriteHatchPatternName(ZrString& name);
bool promptForFavoriteHatchPatternFile(bool import, ZrString& path);

Zorv::ErrorStatus zredSaveFavoriteHatchPatterns(const ZrStringArray& names); // in place of those before
Zorv::ErrorStatus zredRemoveFavoriteHatchPattern(int index);                 // in the list as it is read
Zorv::ErrorStatus zredRemoveAllFavoriteHatchPatterns();

Zorv::ErrorStatus zredExportFavoriteHatchPatterns(const ZrString& path);

// Those of the file for all that a host's dialog has noted as used last.
Zorv::ErrorStatus zredGetPredefinedMRUHatchPatterns(ZrStringArray& names);
