// Who works on a drawing, as the file beside it says.
#pragma once

#include "runtime/ZrString.h"

// Each output may be null; they are empty when there is no such file (false).
bool zredGetWhoHasInfo(const wchar_t* drawingPath, ZrString* userName, ZrString* machineName,
                       ZrString* dateTime);
// "anna on drafting-2", or "somebody else".
ZrString whoHas(const wchar_t* drawingPath);
